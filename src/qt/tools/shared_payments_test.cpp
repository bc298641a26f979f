/*
 * Takes payments from shared addresses through building, passing on, signing, describing and
 * sending, with three owners' wallets on one test chain. A payment travels as hex: Build makes it
 * from coins that Fill gave to an address from Share, Sign reads it with one owner's wallet and
 * returns new hex, and CommitSharedPayment puts the finished one into the pool. Share has to come
 * before Fill, and Fill before Build, because each works with what the one before returned.
 * Failures are compared by their exact texts, which ErrorOf catches.
 */
#include "foundation/encodings.h"
#include "qt/kit/units.h"
#include "qt/models/models_for_tests.h"
#include "qt/tools/shared_addresses.h"
#include "qt/tools/shared_payments.h"
#include "script/address.h"
#include "script/hex_forms.h"
#include "script/standard.h"
#include "validation/transaction_checks.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdint>
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <utility>
#include <variant>
#include <vector>

namespace {

using testing::EndsWith;
using testing::HasSubstr;
using testing::StartsWith;

constexpr CAmount kCoin = UNITS_PER_COIN;

struct SharedPayments : testing::Test, CTestFolderChain
{
    // Makes a fresh compressed key, leaves the private half in the given wallet and returns the
    // public half. Two calls never share a key, so two addresses from Share differ even when their
    // owners are the same.
    static CPubKey NewPubKey(CWallet& of)
    {
        CKey key;
        key.GenerateRandom(true);
        EXPECT_TRUE(of.AddKey(key));
        return key.DerivePubKey();
    }
    // Every owner knows the address.
    static CScript Share(int nRequired, const std::vector<CWallet*>& of)
    {
        std::vector<std::string> keys;
        for (CWallet* owner : of)
            keys.push_back(HexEncode(NewPubKey(*owner)));
        // The first owner adds the address here and once more in the loop, so this relies on
        // AddSharedAddress accepting an address that the wallet already has. What comes back is
        // the redeem script, not the script of an output; callers wrap it in CScriptID to pay to
        // it.
        const CScript script = AddSharedAddress(*of[0], nRequired, keys, "");
        for (CWallet* owner : of)
            AddSharedAddress(*owner, nRequired, keys, "");
        return script;
    }
    // The address gets coins of 10, in one transaction.
    std::vector<COutPoint> Fill(const CScript& redeemScript, size_t nCoins = 1)
    {
        Give(std::vector<CTxDestination>(nCoins, CScriptID(redeemScript)), 10 * kCoin);
        // Give leaves its transaction as the last one in the block at the tip, so this must be
        // read before another block comes.
        const uint256 txid = chain->ReadBlock(*chain->chainActive.Tip())->vtx.back().GetHash();
        std::vector<COutPoint> coins;
        // The coins sit at outputs 1 to nCoins. With nCoins = 2 the result names outputs 1 and 2,
        // and a test that wants a missing coin can ask for output 3.
        for (size_t i = 1; i <= nCoins; ++i)
            coins.emplace_back(txid, static_cast<uint32_t>(i));
        return coins;
    }
    CSharedPayment Build(const std::vector<COutPoint>& coins, const std::vector<CTxOut>& outputs)
    {
        return BuildSharedPayment(*wallet, coins, outputs, chain->settings.relayPolicy.minRelayFeeRate);
    }
    // What the owner passes on.
    static std::string Sign(const CWallet& owner, const std::string& strHex,
                            const std::vector<SecureString>& privateKeys = {})
    {
        // Does what a co-owner does: reads the hex, signs, and passes on new hex. With no private
        // keys given, the wallet's own are used. The check in between makes sure that the next
        // reader finds the payment as complete as the signer did, since fComplete itself does not
        // travel in the hex.
        CSharedPayment payment = ReadSharedPayment(owner, strHex);
        SignSharedPayment(owner, privateKeys, payment);
        EXPECT_EQ(payment.fComplete, ReadSharedPayment(owner, TxToHex(payment.tx)).fComplete);
        return TxToHex(payment.tx);
    }
    // Reads with ann's wallet, whoever signed last.
    bool IsComplete(const std::string& strHex) const { return ReadSharedPayment(*wallet, strHex).fComplete; }
    // The secrets of all keys that the wallet has in the script.
    static std::vector<SecureString> SecretsOf(const CWallet& owner, const CScript& redeemScript)
    {
        OutputScriptKind kind;
        std::vector<CTxDestination> keys;
        int nRequired;
        EXPECT_TRUE(ExtractScriptDestinations(redeemScript, kind, keys, nRequired));
        std::vector<SecureString> secrets;
        // Keys of other owners are passed over, because FindKey fails for them. std::get throws if
        // a destination is not a key, so the script must be a plain multisig one. The secrets come
        // out as Base58, the form in which a user would type them.
        for (const CTxDestination& destination : keys)
            if (CKey key; owner.FindKey(std::get<CKeyID>(destination), key)) {
                CEncodedSecret secret;
                secret.SetFromKey(key);
                secrets.emplace_back(secret.ToBase58());
            }
        return secrets;
    }
    // Returns the error's text, or an empty one when nothing was thrown. Exceptions that are not a
    // std::runtime_error pass through and fail the test.
    static std::string ErrorOf(const std::function<void()>& function)
    {
        try {
            function();
            return "";
        } catch (const std::runtime_error& error) {
            return error.what();
        }
    }

    // Members are made in this order, after the base classes: ann needs the base's wallet, the
    // list of all needs ben and cat, and both forms of the shop's address need shopsAddress.
    // Moving one above what it uses would read something not yet made.
    CWallet& ann = *wallet;
    const std::shared_ptr<CWallet> ben = Open("ben.dat"), cat = Open("cat.dat");
    const std::vector<CWallet*> all = {&ann, ben.get(), cat.get()};
    const CTxDestination shopsAddress = NewAddress(*Open("shop.dat"));
    const std::string strShop = CEncodedAddress(shopsAddress).ToBase58();
    const CScript shop = BuildScriptForDestination(shopsAddress);
};

} // namespace

TEST_F(SharedPayments, AreSignedInAnyOrder)
{
    const CScript address = Share(2, all);
    const std::vector<COutPoint> coins = Fill(address, 2);
    // Two coins were given but one is spent: 10 goes in, 1 goes to the shop, and the rest less the
    // fee of 23'690 goes back to the shared address.
    const CSharedPayment payment = Build({coins[0]}, {{kCoin, shop}});
    EXPECT_EQ(payment.GetFee(), 23'690);
    const std::string strHex = TxToHex(payment.tx);
    EXPECT_FALSE(IsComplete(strHex));
    // Nine pairs are tried. In the three where an owner follows himself, his second signature must
    // not count as another one, so the payment stays incomplete; the other six reach the two that
    // are needed. The third call signs again with the first owner and must neither complete nor
    // spoil anything.
    for (const CWallet* first : all)
        for (const CWallet* second : all) {
            const std::string strBoth = Sign(*second, Sign(*first, strHex));
            EXPECT_EQ(IsComplete(strBoth), first != second);
            EXPECT_EQ(IsComplete(Sign(*first, strBoth)), first != second) << "a third one changes nothing";
        }

    const std::string strSigned = Sign(*cat, Sign(*ben, strHex));
    CommitSharedPayment(*cat, ReadSharedPayment(*cat, strSigned));
    ASSERT_EQ(Pooled().size(), 1U);
    // The same payment cannot be sent twice. The line break at the end of the expected text shows
    // that a reason follows it.
    EXPECT_THAT(ErrorOf([&] { CommitSharedPayment(*cat, ReadSharedPayment(*cat, strSigned)); }),
                HasSubstr("Transaction rejected - Failed to commit\n"));
    // A coin counts as spent as soon as a payment in the pool uses it, before any block has that
    // payment.
    EXPECT_EQ(ErrorOf([&] { Build({coins[0]}, {{kCoin, shop}}); }), "Coins unavailable (unconfirmed/spent)");
    Confirm();
    EXPECT_TRUE(Pooled().empty());
}

TEST_F(SharedPayments, AreSignedByAllOfThreeAndWithTypedKeys)
{
    const CScript address = Share(3, all);
    const std::vector<COutPoint> coins = Fill(address, 3);
    const std::string strHex = TxToHex(Build(coins, {{25 * kCoin, shop}}).tx);
    // The order starts sorted because next_permutation goes upwards and reports false after the
    // last one. From here it yields all six orders; from a later start it would miss some.
    std::vector<size_t> order = {0, 1, 2};
    do {
        std::string strSigned = strHex;
        for (const size_t i : order) {
            EXPECT_FALSE(IsComplete(strSigned));
            strSigned = Sign(*all[i], strSigned);
        }
        EXPECT_TRUE(IsComplete(strSigned));
    } while (std::ranges::next_permutation(order).found);

    const std::string strByAnn = Sign(ann, strHex, SecretsOf(ann, address));
    std::vector<SecureString> others = SecretsOf(*ben, address);
    EXPECT_FALSE(IsComplete(Sign(ann, strByAnn, others))) << "typed keys are the only ones";
    others.push_back(SecretsOf(*cat, address)[0]);
    // Ben's and cat's typed keys make two signatures of three. Ann's wallet holds the third key
    // but must not add it when keys are typed, or this would be complete. The next line starts
    // from ann's signed hex, and there the same two keys suffice.
    EXPECT_FALSE(IsComplete(Sign(ann, strHex, others)));
    EXPECT_TRUE(IsComplete(Sign(ann, strByAnn, others)));
}

TEST_F(SharedPayments, TakeNothingThatIsNotShared)
{
    const CScript address = Share(2, all), foreign = Share(1, {ben.get(), cat.get()});
    // Both keys of this script are ann's, so it does not count as shared, although her wallet
    // knows the script and could sign alone.
    const CScript alone = BuildMultisigScript(1, std::vector{NewPubKey(ann), NewPubKey(ann)});
    ASSERT_TRUE(ann.AddCScript(alone));
    const COutPoint shared = Fill(address)[0];
    const CTxDestination own = NewPubKey(ann).GetID();
    const std::string strNotShared = "Some of the coins do not belong to a shared address.";
    for (const auto& [paid, error] : std::vector<std::pair<CTxDestination, std::string>>{
             {own, strNotShared}, {CScriptID(alone), strNotShared}, {CScriptID(foreign), "could not redeem"}}) {
        Give({paid}, 10 * kCoin);
        CMutableTransaction tx;
        // The good input comes first and the doubtful one second, so a check that stopped after
        // the first input would let the payment through.
        tx.vin = {CTxIn(shared), CTxIn(chain->ReadBlock(*chain->chainActive.Tip())->vtx.back().GetHash(), 1)};
        tx.vout = {{19 * kCoin, shop}};
        const std::string strHex = TxToHex(CTransaction(tx));
        EXPECT_EQ(ErrorOf([&] { Sign(ann, strHex); }), error);
        // Typed keys do not get round the check: for the script that is ann's alone, these are the
        // very keys that could sign the second input.
        EXPECT_EQ(ErrorOf([&] { Sign(ann, strHex, SecretsOf(ann, alone)); }), error);
        EXPECT_EQ(ErrorOf([&] { Build({tx.vin[1].prevout}, {}); }), error);
    }
}

// A signature covers the outputs. When ben sends the money elsewhere after ann has signed, hers no
// longer fits and is dropped when he signs, which leaves one signature of two. Cat's then
// completes the altered payment without ann.
TEST_F(SharedPayments, LoseTheSignaturesOfThoseWhoSignedSomethingElse)
{
    const CScript address = Share(2, all);
    const std::string strByAnn = Sign(ann, TxToHex(Build(Fill(address), {{kCoin, shop}}).tx));
    CTransaction signedByAnn;
    ASSERT_TRUE(TxFromHex(signedByAnn, strByAnn));
    CMutableTransaction tx(signedByAnn);
    for (CTxOut& txout : tx.vout)
        txout.scriptPubKey = BuildScriptForDestination(NewPubKey(*ben).GetID());
    const std::string strAltered = Sign(*ben, TxToHex(CTransaction(tx)));
    EXPECT_FALSE(IsComplete(strAltered));
    EXPECT_TRUE(IsComplete(Sign(*cat, strAltered)));
    // An incomplete payment is refused on commit, here with no further reason after the text.
    EXPECT_EQ(ErrorOf([&] { CommitSharedPayment(*ben, ReadSharedPayment(*ben, strAltered)); }),
              "Transaction rejected - Failed to commit");
}

TEST_F(SharedPayments, AreMadeFromWhatIsThere)
{
    const CScript address = Share(2, all);
    const std::vector<COutPoint> coins = Fill(address, 2);
    // The owners are the same, but Share makes new keys for them, so this coin belongs to a
    // different address and cannot be spent together with the others.
    const COutPoint other = Fill(Share(2, all))[0];
    const std::string strUnavailable = "Coins unavailable (unconfirmed/spent)";
    const std::string strNotEnough = "Not enough VRX provided as input to complete transaction (including fee).";
    // Sums of outputs must not wrap around. INT64_MAX twice plus 3 is 2^64 + 1, which would wrap
    // to 1 in 64 bits and look affordable with 20 coins at hand; the payment has to be refused as
    // too expensive instead.
    const struct
    {
        std::vector<COutPoint> coins;
        std::vector<CTxOut> outputs;
        std::string error;
    } cases[] = {
        {{}, {{kCoin, shop}}, strUnavailable},
        {{coins[0], coins[0]}, {{kCoin, shop}}, strUnavailable},
        {{coins[0], {coins[0].hash, 3}}, {{kCoin, shop}}, strUnavailable},
        {{{uint256(1), 0}, coins[0]}, {{kCoin, shop}}, strUnavailable},
        {{coins[0], other},
         {{kCoin, shop}},
         "Address mismatch! Inputs must originate from the same multisignature address."},
        {coins, {{20 * kCoin, shop}, {1, shop}}, strNotEnough},
        {coins, {{INT64_MAX, shop}, {INT64_MAX, shop}, {3, shop}}, strNotEnough},
        {coins, {{20 * kCoin, shop}}, "Not enough VRX provided to cover fee"},
        {{coins[0]}, {{10 * kCoin - 23'690, shop}}, "Not enough VRX provided to cover fee"},
        {{coins[0]}, {{10 * kCoin - 23'691, shop}}, ""},
        {coins, {{0, shop}}, ""},
        {coins, {}, ""},
    };
    // Two cases mark the limit of the fee. From a coin of 10, leaving 23'690 is exactly the fee
    // and is refused; leaving 23'691 works, so something must remain beyond the fee. A payment
    // without outputs is allowed too and sends everything back to the shared address.
    for (const auto& one : cases)
        EXPECT_EQ(ErrorOf([&] { Build(one.coins, one.outputs); }), one.error);

    CommitSharedPayment(ann, ReadSharedPayment(ann, Sign(*ben, Sign(ann, TxToHex(Build(coins, {{kCoin, shop}}).tx)))));
    const CTransaction pooled = Pooled().at(0);
    // The position of the change is not taken for granted. The payment is exactly 1 coin and the
    // change nearly 19, so the output that is not 1 coin is the change.
    const uint32_t nChange = pooled.vout[0].nValue == kCoin ? 1 : 0;
    const std::string strNext = TxToHex(Build({{pooled.GetHash(), nChange}}, {}).tx);
    // Build accepts the change of a payment that is still in the pool, but a co-owner cannot sign
    // for it until a block has it. After Confirm the same hex is signed without an error, and one
    // signature of two leaves it incomplete.
    EXPECT_EQ(ErrorOf([&] { Sign(ann, strNext); }), "txin is unconfirmed");
    Confirm();
    EXPECT_FALSE(IsComplete(Sign(ann, strNext)));
}

TEST_F(SharedPayments, AreNoLargerThanNodesTake)
{
    const CScript address = Share(2, {&ann, ben.get()});
    std::vector<COutPoint> coins = Fill(address, 400);
    EXPECT_EQ(ErrorOf([&] { Build(coins, {{kCoin, shop}}); }), "Transaction too large");
    CMutableTransaction tx; // by somebody whose program does not count the signatures
    // Without signatures an input takes 41 bytes, so 400 of them make only about 16'400. The size
    // must therefore be judged by what the signatures will add, and the payment refused before
    // anyone signs.
    for (const COutPoint& coin : coins)
        tx.vin.emplace_back(coin);
    tx.vout = {{kCoin, shop}};
    EXPECT_EQ(ErrorOf([&] { Sign(ann, TxToHex(CTransaction(tx))); }), "Transaction too large");
    coins.resize(380);
    const std::string strSigned = Sign(*ben, Sign(ann, TxToHex(Build(coins, {{kCoin, shop}}).tx)));
    // Hex has two characters for each byte, hence twice the limit. With 380 inputs the payment
    // still fits once both owners have signed.
    EXPECT_LE(strSigned.size(), 2 * MAX_STANDARD_TX_SIZE);
    EXPECT_EQ(ErrorOf([&] { CommitSharedPayment(ann, ReadSharedPayment(ann, strSigned)); }), "");
}

TEST_F(SharedPayments, AreReadWithCare)
{
    const CScript address = Share(2, all);
    const CSharedPayment payment = Build(Fill(address), {{kCoin, shop}, {2 * kCoin, shop}});
    const std::string strHex = TxToHex(payment.tx);
    // Each call alters a fresh copy of the same good payment, so a case differs from it by its own
    // change alone.
    const auto altered = [&](const std::function<void(CMutableTransaction&)>& alter) {
        CMutableTransaction tx(payment.tx);
        alter(tx);
        return TxToHex(CTransaction(tx));
    };
    const std::string strInvalid = "No node would accept this transaction.";
    const std::pair<std::string, std::string> cases[] = {
        {"", "Failed to decode transaction hex!"},
        {strHex.substr(2), "Failed to decode transaction hex!"},
        {strHex.substr(0, strHex.size() - 2), "Failed to decode transaction hex!"},
        {altered([](CMutableTransaction& tx) { tx.vout.resize(4'000, tx.vout[0]); }), "Transaction too large"},
        {altered([](CMutableTransaction& tx) { tx.vin.clear(); }), strInvalid},
        {altered([](CMutableTransaction& tx) { tx.vin.push_back(tx.vin[0]); }), strInvalid},
        {altered([](CMutableTransaction& tx) { tx.vout[0].nValue = -1; }), strInvalid},
        {altered([](CMutableTransaction& tx) {
             // A lock time counts only if some input is not final, so the sequence number has to
             // be lowered as well. Without this line the case would equal the next one, which is
             // accepted.
             tx.vin[0].nSequence = 0;
             tx.nLockTime = 1'000; // a height
         }),
         strInvalid},
        {altered([](CMutableTransaction& tx) { tx.nLockTime = 1'000; }), ""}, // which final inputs make void
        {altered([](CMutableTransaction& tx) { tx.vin[0].prevout.n = 2; }), "txin could not be found"},
        {altered([](CMutableTransaction& tx) { tx.vin[0].prevout.hash = uint256(1); }), "txin could not be found"},
        {altered([](CMutableTransaction& tx) { tx.vout[0].nValue = 10 * kCoin; }),
         "Not enough VRX provided as input to complete transaction (including fee)."},
    };
    for (const auto& one : cases)
        EXPECT_EQ(ErrorOf([&] { ReadSharedPayment(ann, one.first); }), one.second);

    // Hex copied from a message may carry a label and line breaks; the reader has to find the
    // transaction in it all the same.
    const std::string strBroken = "Tx Hex: " + strHex.substr(0, 75) + "\n" + strHex.substr(75) + "\n";
    const std::string strShared = CEncodedAddress(CScriptID(address)).ToBase58();
    // Both outputs to the shop are added up: 1 + 2 = 3. The fee is 24'030, that is 340 more than
    // for a payment with one output less, and 10 - 3 - 0.00024030 leaves 6.99975970 to go back.
    EXPECT_EQ(ReadSharedPayment(ann, strBroken).Describe(MertuneUnits::VRX).toStdString(),
              "From " + strShared + ": 10.00000000 tVRX\nFee: 0.00024030 tVRX\nTo " + strShop +
                  ": 3.00000000 tVRX\nBack to " + strShared + ": 6.99975970 tVRX");
}

// Puts a payment together by hand, with more money leaving than an honest look at its first lines
// would suggest. In total 101 comes in and 50 * 0.01 + 1 + 2 + 60 = 63.5 goes out, so the fee is
// 37.5. Describe must put large amounts above small ones and must name the 60 as paid to
// bensAlone, which ben can spend without ann, and not as money that goes back.
TEST_F(SharedPayments, SayFirstWhatACoOwnerWouldHide)
{
    const CScript together = BuildScriptForDestination(CScriptID(Share(2, {&ann, ben.get()})));
    const CScript bensAlone = BuildScriptForDestination(CScriptID(Share(1, {&ann, ben.get()})));
    CSharedPayment payment;
    payment.spent = {{kCoin, bensAlone}, {100 * kCoin, together}};
    CMutableTransaction tx;
    // Fifty small outputs to different keys stand before the large ones, so a text in the order of
    // the transaction would bury what matters.
    for (int i = 0; i < 50; ++i)
        tx.vout.emplace_back(kCoin / 100, BuildScriptForDestination(NewPubKey(*ben).GetID()));
    tx.vout.insert(tx.vout.end(), {{kCoin, together}, {2 * kCoin, shop}, {60 * kCoin, bensAlone}});
    payment.tx = CTransaction(tx);
    const auto nameOf = [](const CScript& script) {
        CTxDestination destination;
        EXPECT_TRUE(ExtractScriptDestination(script, destination));
        return CEncodedAddress(destination).ToBase58();
    };
    const std::string strText = payment.Describe(MertuneUnits::VRX).toStdString();
    EXPECT_THAT(strText, StartsWith("From " + nameOf(together) + ": 100.00000000 tVRX\nFrom " + nameOf(bensAlone) +
                                    ": 1.00000000 tVRX\nFee: 37.50000000 tVRX\nTo " + nameOf(bensAlone) +
                                    ": 60.00000000 tVRX\nTo " + strShop + ": 2.00000000 tVRX\nTo "));
    EXPECT_THAT(strText, EndsWith("\nBack to " + nameOf(together) + ": 1.00000000 tVRX"));
}

TEST_F(SharedPayments, NeedAnOwnerWithAnOpenWallet)
{
    const CScript address = Share(2, {&ann, ben.get()});
    const std::string strHex = TxToHex(Build(Fill(address), {{kCoin, shop}}).tx);
    // Cat gets the script but no key of it, so she passes the check for shared addresses and fails
    // for want of a key.
    ASSERT_TRUE(cat->AddCScript(address));
    const std::string strNoKey = "There is no key here that could sign this transaction.";
    EXPECT_EQ(ErrorOf([&] { Sign(*cat, strHex); }), strNoKey);
    // The typed key is from another address. Ann's wallet could sign, but it is not asked when
    // keys are typed.
    EXPECT_EQ(ErrorOf([&] { Sign(ann, strHex, SecretsOf(*cat, Share(1, {cat.get(), &ann}))); }), strNoKey);
    EXPECT_EQ(ErrorOf([&] { Sign(ann, strHex, {""}); }), "Invalid private key");

    const std::string strLocked = "Error: Your wallet is locked. Please enter the wallet passphrase first.";
    ASSERT_TRUE(ann.EncryptWallet("secret"));
    EXPECT_EQ(ErrorOf([&] { Sign(ann, strHex); }), strLocked);
    // An unlock with true as second argument is not enough to sign: the error stays the same until
    // the wallet is unlocked without it.
    ASSERT_TRUE(ann.UnlockWithPassphrase("secret", true));
    EXPECT_EQ(ErrorOf([&] { Sign(ann, strHex); }), strLocked);
    ASSERT_TRUE(ann.UnlockWithPassphrase("secret"));
    EXPECT_TRUE(IsComplete(Sign(ann, Sign(*ben, strHex))));
}

TEST_F(SharedPayments, MoveMoneyFromEveryAddressThatCanBeMade)
{
    struct CCase
    {
        const char* name;
        int nRequired;
        std::vector<std::pair<CWallet*, bool>> keys; // whose, and whether compressed
    };
    CWallet* const b = ben.get();
    // The first and third case are as large as such scripts get. Fifteen compressed keys take 15 *
    // 34 + 3 = 513 bytes and seven uncompressed ones 7 * 66 + 3 = 465, length bytes included; one
    // more key of its kind would pass the 520 bytes that Bitcoin allows for a pushed redeem
    // script.
    const CCase cases[] = {
        {"15 of 15", 15, std::vector(15, std::pair(&ann, true))},
        {"one of two", 1, {{b, true}, {&ann, true}}},
        {"of seven long keys", 7, std::vector(7, std::pair(b, false))},
        {"one has two of three", 2, {{&ann, true}, {b, true}, {&ann, false}}},
    };
    for (CCase one : cases) {
        // Gives the last key to whoever does not own the first, so both wallets have a part in
        // every address. In the last case ben thereby gets the second and third key, and ann keeps
        // one.
        one.keys.back().first = one.keys.front().first == &ann ? b : &ann;
        std::vector<std::string> keys;
        for (const auto& [owner, fCompressed] : one.keys) {
            CKey key;
            key.GenerateRandom(fCompressed);
            ASSERT_TRUE(owner->AddKey(key));
            keys.push_back(HexEncode(key.DerivePubKey()));
        }
        const CScript address = AddSharedAddress(ann, one.nRequired, keys, "");
        AddSharedAddress(*b, one.nRequired, keys, "");
        std::string strHex = TxToHex(Build(Fill(address, 2), {{kCoin, shop}}).tx);
        // Where ann's signature is already enough, as with one of two, ben signs a complete
        // payment, which must stay complete.
        strHex = Sign(*b, Sign(ann, strHex));
        EXPECT_TRUE(IsComplete(strHex)) << one.name;
        EXPECT_EQ(ErrorOf([&] { CommitSharedPayment(ann, ReadSharedPayment(ann, strHex)); }), "") << one.name;
        // Empties the pool, so the next case starts with nothing pending.
        Confirm();
    }
}
