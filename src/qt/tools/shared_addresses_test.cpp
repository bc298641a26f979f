/*
 * Tests shared addresses with two wallets on one chain: wallet makes the address, and friends is
 * mostly the one that imports its text. Keys are created in whichever wallet is to own them, so
 * each case decides who could sign. Failures go through ErrorOf, which turns a thrown
 * runtime_error into its text; the tables compare that text exactly, and an empty one means
 * success.
 */
#include "foundation/encodings.h"
#include "foundation/shutdown.h"
#include "qt/models/models_for_tests.h"
#include "qt/tools/shared_addresses.h"
#include "script/address.h"
#include "script/standard.h"
#include "support/full_disk.h"
#include "wallet/address_book.h"
#include "wallet/ownership.h"
#include "wallet/wallet_ledger.h"

#include <gtest/gtest.h>

#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

namespace {

struct SharedAddresses : testing::Test, CTestFolderChain
{
    static std::string NewKey(CWallet& of)
    {
        CKey key;
        // True asks for a compressed key, whose public key has 33 bytes. The script bytes and size
        // limits expected below count on that.
        key.GenerateRandom(true);
        EXPECT_TRUE(of.AddKey(key));
        return HexEncode(key.DerivePubKey());
    }
    template<typename Function>
    static std::string ErrorOf(const Function& function)
    {
        // Exceptions of another type are not caught, and fail the test.
        try {
            function();
            return "";
        } catch (const std::runtime_error& error) {
            return error.what();
        }
    }
    std::string LabelOf(const CScript& script) const { return wallet->addressBook.GetName(CScriptID(script)); }

    // Base classes are built before members, so Open can use what CTestFolderChain has set up.
    const std::shared_ptr<CWallet> friends = Open("friend.dat");
};

} // namespace

TEST_F(SharedAddresses, AreTheSameForAllOwners)
{
    const std::string own = NewKey(*wallet), other = NewKey(*friends);
    // The own key goes in as an address, so AddSharedAddress has to find the full public key in
    // the wallet.
    const std::string address = CEncodedAddress(CPubKey(ParseHexBytes(own)).GetID()).ToBase58();
    const CScript script = AddSharedAddress(*wallet, 2, {address, other}, "holiday");
    // 52 is OP_2, 21 pushes the 33 bytes of a key, and ae is OP_CHECKMULTISIG: two of two, in the
    // order given.
    EXPECT_EQ(HexEncode(script), "5221" + own + "21" + other + "52ae");
    EXPECT_NE(AddSharedAddress(*wallet, 2, {other, own}, ""), script) << "keys are never sorted";
    EXPECT_EQ(IsMine(*wallet, CScriptID(script)), OWN_MULTISIG);
    EXPECT_EQ(LabelOf(script), "holiday");
    // The same script once more, now from the hex of both keys. Storing it again must not fail,
    // nor clear the label.
    AddSharedAddress(*wallet, 2, {own, other}, "");
    EXPECT_EQ(LabelOf(script), "holiday");

    // Paid while friends does not know the script yet, so that only the rescan of the import can
    // find it.
    Give({CScriptID(script)}, 5 * UNITS_PER_COIN);
    EXPECT_TRUE(friends->ledger.GetTransactions().empty());
    // Gives Store a watch entry to remove; the import has to turn the watched address into
    // OWN_MULTISIG.
    ASSERT_TRUE(friends->AddWatchScript(BuildScriptForDestination(CScriptID(script))));
    EXPECT_EQ(ImportSharedAddress(*friends, "\n " + script.ToText() + "\n", ""), script);
    EXPECT_EQ(friends->ledger.GetTransactions().size(), 1U) << "what was paid before";
    EXPECT_EQ(IsMine(*friends, CScriptID(script)), OWN_MULTISIG);
}

TEST_F(SharedAddresses, TellWhenTheirMoneyIsNotFoundYet)
{
    const CScript script = AddSharedAddress(*wallet, 1, {NewKey(*wallet), NewKey(*friends)}, "");
    // Makes the rescan give up, while the steps before it still succeed.
    RequestShutdown();
    EXPECT_EQ(
        ErrorOf([&] { ImportSharedAddress(*friends, script.ToText(), ""); }),
        "The address is in the wallet, but some of its transactions may be missing. The next start looks for them "
        "again.");
    // The flag is global and would reach into later tests.
    fShutdownRequested = false;
    // The import has thrown, yet the address must be stored, as its message says.
    EXPECT_EQ(IsMine(*friends, CScriptID(script)), OWN_MULTISIG);
    // Writing fails for as long as this object lives, so the import already ends at ExpectRescan.
    const CFullDisk disk(0);
    EXPECT_EQ(ErrorOf([&] { ImportSharedAddress(*friends, script.ToText(), ""); }), "The wallet cannot be written.");
}

TEST_F(SharedAddresses, AreNotImportedFromDamagedTexts)
{
    const std::string k1 = NewKey(*wallet), k2 = NewKey(*wallet), k3 = NewKey(*wallet);
    const std::string strCopyAgain = "This is not a whole redeem text. Please copy it again.";
    // The first rows are empty. The next ones take a whole 2 of 3 text and drop the first word, a
    // key, the count or the end, or add a word. Then come texts that are too short and a number
    // with a letter behind it. The last four have the right shape, so their errors come from
    // BuildMultisigRedeemScript; in the very last, the key lacks its first hex digit.
    const struct
    {
        std::string text, error;
    } cases[] = {
        {"", "Import box empty!"},
        {" \n", "Import box empty!"},
        {k1 + " " + k2 + " " + k3 + " 3 OP_CHECKMULTISIG", strCopyAgain},
        {"2 " + k2 + " " + k3 + " 3 OP_CHECKMULTISIG", strCopyAgain},
        {"2 " + k1 + " " + k2 + " " + k3 + " OP_CHECKMULTISIG", strCopyAgain},
        {"2 " + k1 + " " + k2 + " " + k3 + " 3", strCopyAgain},
        {"2 " + k1 + " " + k2 + " " + k3, strCopyAgain},
        {"2 " + k1 + " " + k2 + " " + k3 + " 3 OP_CHECKMULTISIG 3", strCopyAgain},
        {"3 OP_CHECKMULTISIG", strCopyAgain},
        {"OP_CHECKMULTISIG", strCopyAgain},
        {"1 0 OP_CHECKMULTISIG", strCopyAgain},
        {"2x " + k1 + " 1 OP_CHECKMULTISIG", strCopyAgain},
        {"0 " + k1 + " 1 OP_CHECKMULTISIG", "a multisignature address must require at least one key to redeem"},
        {"-1 " + k1 + " 1 OP_CHECKMULTISIG", "a multisignature address must require at least one key to redeem"},
        {"2 " + k1 + " 1 OP_CHECKMULTISIG", "not enough keys supplied (got 1 keys, but need at least 2 to redeem)"},
        {"1 " + k1.substr(1) + " 1 OP_CHECKMULTISIG", " Invalid public key: " + k1.substr(1)},
    };
    for (const auto& one : cases)
        EXPECT_EQ(ErrorOf([&] { ImportSharedAddress(*friends, one.text, "lost"); }), one.error) << one.text;
    // None of the refused texts may leave the label "lost" or a script behind.
    EXPECT_TRUE(friends->addressBook.GetEntries().empty());
    EXPECT_FALSE(friends->HasMultiSig());
}

TEST_F(SharedAddresses, TellWhetherTheOthersCanPayAlone)
{
    const std::string own = NewKey(*wallet), own2 = NewKey(*wallet), other = NewKey(*friends),
                      other2 = NewKey(*friends);
    // Seen from wallet, which holds own and own2. In {other, other2} it has no key at all, and the
    // last row repeats a foreign key.
    const struct
    {
        int nRequired;
        std::vector<std::string> keys;
        bool fAlone;
    } cases[] = {
        {2, {own, other}, false},       {3, {own, other, other2}, false}, {2, {own, own2, other}, false},
        {1, {own, other}, true},        {2, {own, other, other2}, true},  {2, {other, other2}, true},
        {2, {own, other, other}, true},
    };
    for (const auto& one : cases)
        EXPECT_EQ(CanOthersPay(*wallet, AddSharedAddress(*wallet, one.nRequired, one.keys, "")), one.fAlone);
}

TEST_F(SharedAddresses, AreRefusedWhereMoneyWouldBeLostOrNotShared)
{
    const std::string own = NewKey(*wallet), own2 = NewKey(*wallet), other = NewKey(*friends);
    // The address of a key that wallet does not hold, so it cannot find the public key for it.
    const std::string foreign = CEncodedAddress(NewAddress(*friends)).ToBase58();
    CPubKey uncompressed{ParseHexBytes(other)};
    ASSERT_TRUE(uncompressed.ToUncompressed());
    std::string strHybrid = HexEncode(uncompressed);
    // The hybrid form has the 65 bytes of the uncompressed one, but starts with 06 for an even y
    // and 07 for an odd one, where the compressed key has 02 and 03. The point stays right, so
    // only the form can be the reason for the refusal.
    strHybrid[1] = other[1] == '2' ? '6' : '7';
    // The sizes are 3 bytes plus 66 for each uncompressed or 34 for each compressed key: 3 + 8 *
    // 66 = 531 and 3 + 16 * 34 = 547 are over 520, while 3 + 15 * 34 = 513 fits.
    const struct
    {
        int nRequired;
        std::vector<std::string> keys;
        std::string error;
    } cases[] = {
        {2, {own, own2}, "The wallet already contains this script"},
        {1, {own, foreign}, "no full public key for address " + foreign},
        {1, {own, "zz"}, " Invalid public key: zz"},
        {1, {own, strHybrid}, " Invalid public key: " + strHybrid},
        {1, std::vector(8, HexEncode(uncompressed)), "redeemScript exceeds size limit: 531 > 520"},
        {1, std::vector(16, other), "redeemScript exceeds size limit: 547 > 520"},
        {1, std::vector(15, other), ""},
        {1, {own, HexEncode(uncompressed)}, ""},
    };
    for (const auto& one : cases)
        EXPECT_EQ(ErrorOf([&] { AddSharedAddress(*wallet, one.nRequired, one.keys, ""); }), one.error);
}
