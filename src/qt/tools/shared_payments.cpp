/*
 * Carries a payment from a shared address through its owners' hands, as a CSharedPayment that
 * holds the transaction, the outputs it spends and whether it is fully signed. BuildSharedPayment
 * starts one; a co-owner gets it from hex with ReadSharedPayment, can check it with Describe and
 * adds signatures with SignSharedPayment. CommitSharedPayment takes it once fComplete is set.
 * Throughout, spent[i] must be the output that tx.vin[i] spends: the fee, the signing and the
 * verification rely on it.
 */
#include "qt/tools/shared_payments.h"

#include "chainstate/validation_state.h"
#include "foundation/locks.h"
#include "foundation/random.h"
#include "foundation/text.h"
#include "foundation/version.h"
#include "qt/kit/units.h"
#include "script/address.h"
#include "script/hex_forms.h"
#include "script/interpreter.h"
#include "script/keystore.h"
#include "script/signature_checker.h"
#include "script/signing.h"
#include "script/standard.h"
#include "validation/chain_state.h"
#include "validation/transaction_checks.h"
#include "wallet/key_pool.h"
#include "wallet/ownership.h"
#include "wallet/wallet.h"
#include "wallet/wallet_tx.h"

#include <QCoreApplication>
#include <QStringList>

#include <algorithm>
#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <numeric>
#include <set>
#include <stdexcept>
#include <utility>
#include <variant>

namespace {

// The texts are only marked for translation where they stand; whoever catches the error has to
// translate them.
[[noreturn]] void Fail(const char* text)
{
    throw std::runtime_error(text);
}

constexpr const char* kUnavailable = QT_TRANSLATE_NOOP("MultisigDialog", "Coins unavailable (unconfirmed/spent)");
constexpr const char* kTooLarge = QT_TRANSLATE_NOOP("MultisigDialog", "Transaction too large");
constexpr const char* kNotEnough =
    QT_TRANSLATE_NOOP("MultisigDialog", "Not enough VRX provided as input to complete transaction (including fee).");

CAmount SumOf(const std::vector<CTxOut>& outputs)
{
    // The start value sets the type of the sum: with a plain 0, each step would be cut down to an
    // int.
    return std::accumulate(outputs.begin(), outputs.end(), CAmount{0},
                           [](CAmount nSum, const CTxOut& txout) { return nSum + txout.nValue; });
}

// ---- Whose coins they are

struct CSharedScript
{
    CScript redeemScript;
    std::vector<CTxDestination> owners; // their keys
    int nRequired = 0;

    // One key is enough to be an owner, even if more are required to pay. std::get would throw for
    // anything but a key id, so owners must come from a multisig script, as FindSharedScript makes
    // sure.
    bool IsOwner(const CKeyStore& keystore) const
    {
        return std::ranges::any_of(
            owners, [&](const CTxDestination& owner) { return keystore.ContainsKey(std::get<CKeyID>(owner)); });
    }
};

// Throws for coins that the wallet can spend alone: a co-owner may have added them to a payment.
CSharedScript FindSharedScript(const CWallet& wallet, const CScript& scriptPubKey)
{
    // The output holds only the hash of the redeem script. So the way goes from the output to the
    // hash, from there to the script that the wallet has stored, and from that to the keys and the
    // required number.
    CTxDestination destination;
    if (!ExtractScriptDestination(scriptPubKey, destination))
        Fail(QT_TRANSLATE_NOOP("MultisigDialog", "Could not find address for destination."));
    const auto* const pId = std::get_if<CScriptID>(&destination);
    if (!pId || IsMine(wallet, destination) == OWN_SPENDABLE)
        Fail(QT_TRANSLATE_NOOP("MultisigDialog", "Some of the coins do not belong to a shared address."));
    CSharedScript shared;
    // A script cannot be worked out from its hash: this wallet must have added or imported it
    // before.
    if (!wallet.GetRedeemScript(*pId, shared.redeemScript))
        Fail(QT_TRANSLATE_NOOP("MultisigDialog", "could not redeem"));

    OutputScriptKind kind;
    // A redeem script may be of another kind, where these keys and this number would not mean
    // co-owners.
    if (!ExtractScriptDestinations(shared.redeemScript, kind, shared.owners, shared.nRequired) ||
        kind != OUTPUT_MULTISIG)
        Fail(QT_TRANSLATE_NOOP("MultisigDialog", "Could not extract destinations from redeem script."));
    return shared;
}

// ---- New payments

std::vector<CTxOut> FindUnspent(const CChainState& chain, const std::vector<COutPoint>& coins)
{
    // A coin that is listed twice would count twice in the sum. The set drops repeats, so A, B, A
    // gives 2 < 3. An empty list must fail here, as BuildSharedPayment reads spent[0].
    if (coins.empty() || std::set(coins.begin(), coins.end()).size() < coins.size())
        Fail(kUnavailable);
    LOCK(cs_main);
    LOCK(chain.mempool.cs);
    const CCoinsViewMemPool view(chain.coinsTip.get(), chain.mempool);
    std::vector<CTxOut> found;
    for (const COutPoint& out : coins) {
        CUnspentOutputs outputs;
        // IsAvailable must hold before vout[out.n] may be read. FindSpender adds the coins that a
        // transaction in the mempool already spends.
        if (!view.ReadCoins(out.hash, outputs) || !outputs.IsAvailable(out.n) || chain.mempool.FindSpender(out))
            Fail(kUnavailable);
        found.push_back(outputs.vout[out.n]);
    }
    return found;
}

// tx is a copy, so the padding never reaches the real transaction. Growing the scripts also counts
// their longer length prefix: 300 bytes need a prefix of 3 bytes, where an empty script has 1.
size_t SizeWithScripts(CMutableTransaction tx, const std::vector<size_t>& scriptSigSizes)
{
    for (size_t i = 0; i < tx.vin.size(); ++i)
        tx.vin[i].scriptSig.resize(scriptSigSizes[i]);
    return SerialSizeOf(tx, STREAM_NETWORK, PROTOCOL_VERSION);
}

// For 2 of 3 compressed keys, the redeem script has 3 + 3 * 34 = 105 bytes, which makes 2 * 73 +
// 105 + 4 = 255 for an input.
size_t ScriptSigSizeOnceSigned(const CSharedScript& shared)
{
    constexpr size_t kSignatureSize = 73, kOtherBytes = 4;
    return static_cast<size_t>(shared.nRequired) * kSignatureSize + shared.redeemScript.size() + kOtherBytes;
}

// Else it is the last owner who learns that no node takes it.
void CheckSizeOnceSigned(const CMutableTransaction& tx, const std::vector<size_t>& scriptSigSizes)
{
    if (SizeWithScripts(tx, scriptSigSizes) > MAX_STANDARD_TX_SIZE)
        Fail(kTooLarge);
}

// The fee is that of much larger signatures than there will be: it is still enough when nodes ask for more by the time
// that all owners have signed.
CAmount FeeOf(const CMutableTransaction& tx, const CSharedScript& shared, const CFeePerKilobyte& feeRate)
{
    // For 2 of 3 this reckons with 450 * (3 + 2) = 2250 bytes for each input. One size does for
    // all of them, because BuildSharedPayment takes coins of a single script only.
    constexpr size_t kBytesPerKey = 450;
    const size_t nKeys = shared.owners.size() + static_cast<size_t>(shared.nRequired);
    return feeRate.FeeFor(SizeWithScripts(tx, std::vector(tx.vin.size(), kBytesPerKey * nKeys)));
}

// ---- Payments that others have sent

// What the inputs spend, whether it is still there or not.
std::vector<CTxOut> FindSpent(const CChainState& chain, const CTransaction& tx)
{
    std::vector<CTxOut> spent;
    for (const CTxIn& txin : tx.vin) {
        CTransaction txFrom;
        uint256 hashBlock;
        // The index comes from a text that someone has sent, so it is compared with the outputs
        // before one is read.
        if (!chain.GetTransaction(txin.prevout.hash, txFrom, hashBlock, true) || txin.prevout.n >= txFrom.vout.size())
            Fail(QT_TRANSLATE_NOOP("MultisigDialog", "txin could not be found"));
        // No block hash means that the transaction is not in a block yet.
        if (hashBlock.IsNull())
            Fail(QT_TRANSLATE_NOOP("MultisigDialog", "txin is unconfirmed"));
        spent.push_back(txFrom.vout[txin.prevout.n]);
    }
    return spent;
}

bool IsFinalNow(const CChainState& chain, const CTransaction& tx)
{
    LOCK(cs_main);
    return chain.IsTxFinalForNextBlock(tx);
}

// One input with too few signatures makes the whole payment unsigned. The checker needs the
// transaction and the index, since a signature is made for one input of one transaction.
bool IsSigned(const CTransaction& tx, const std::vector<CTxOut>& spent)
{
    for (uint32_t i = 0; i < tx.vin.size(); ++i)
        if (!VerifyInputScript(tx.vin[i].scriptSig, spent[i].scriptPubKey, STANDARD_SCRIPT_CHECKS,
                               TransactionSignatureChecker(tx, i)))
            return false;
    return true;
}

CKey ReadPrivateKey(const SecureString& text)
{
    CEncodedSecret secret;
    if (!secret.SetBase58Text(text))
        Fail(QT_TRANSLATE_NOOP("MultisigDialog", "Invalid private key"));
    const CKey key = secret.ToKey();
    // Text that decodes well can still hold a number that is no private key, such as zero.
    if (!key.IsValid())
        Fail(QT_TRANSLATE_NOOP("MultisigDialog", "Private key outside allowed range"));
    return key;
}

// ---- In words

std::map<CScript, CAmount> SumByScript(const std::vector<CTxOut>& outputs)
{
    // Adds up what goes to the same script, so that splitting an amount does not make it look
    // small: three outputs of 2 to A and one of 5 to B become 6 and 5.
    std::map<CScript, CAmount> sums;
    for (const CTxOut& txout : outputs)
        sums[txout.scriptPubKey] += txout.nValue;
    return sums;
}

std::vector<std::pair<CScript, CAmount>> LargestFirst(const std::map<CScript, CAmount>& sums)
{
    std::vector<std::pair<CScript, CAmount>> sorted(sums.begin(), sums.end());
    // Equal amounts stay in the order of the map, so the same payment is always described in the
    // same way.
    std::ranges::stable_sort(sorted, std::greater(), &std::pair<CScript, CAmount>::second);
    return sorted;
}

QString NameOf(const CScript& script)
{
    CTxDestination destination;
    return ExtractScriptDestination(script, destination)
               ? QString::fromStdString(CEncodedAddress(destination).ToBase58())
               : QCoreApplication::translate("MultisigDialog", "a script without an address");
}

} // namespace

CAmount CSharedPayment::GetFee() const
{
    // The fee is not written in a transaction: it is what the outputs leave over. Inputs of 10 and
    // outputs of 7 and 2 make a fee of 1. It is negative when the outputs exceed the inputs, which
    // ReadSharedPayment refuses.
    return SumOf(spent) - SumOf(tx.vout);
}

QString CSharedPayment::Describe(int unit) const
{
    const auto line = [unit](const char* szText, const CScript& script, CAmount nAmount) {
        return QCoreApplication::translate("MultisigDialog", szText)
            .arg(NameOf(script), MertuneUnits::formatWithUnit(unit, nAmount));
    };
    // What matters most comes first: a co-owner may add hundreds of small payments, to hide a large one or the fee.
    const std::map<CScript, CAmount> from = SumByScript(spent);
    // Three lists, because the outputs come sorted by amount only, while the text puts those that
    // are paid ahead of those that return.
    QStringList taken, paid, returned;
    for (const auto& [script, nAmount] : LargestFirst(from))
        taken << line(QT_TRANSLATE_NOOP("MultisigDialog", "From %1: %2"), script, nAmount);
    taken << QCoreApplication::translate("MultisigDialog", "Fee: %1").arg(MertuneUnits::formatWithUnit(unit, GetFee()));
    // With 10 taken from A, 6 to A is "Back to", but 12 to A stands under "To" with the full 12,
    // not just the 2 on top.
    for (const auto& [script, nAmount] : LargestFirst(SumByScript(tx.vout)))
        // He may also have added coins of an address that he can empty alone. What comes to it on top is paid.
        if (const auto source = from.find(script); source != from.end() && nAmount <= source->second)
            returned << line(QT_TRANSLATE_NOOP("MultisigDialog", "Back to %1: %2"), script, nAmount);
        else
            paid << line(QT_TRANSLATE_NOOP("MultisigDialog", "To %1: %2"), script, nAmount);
    return (taken + paid + returned).join('\n');
}

CSharedPayment BuildSharedPayment(const CWallet& wallet, const std::vector<COutPoint>& coins,
                                  const std::vector<CTxOut>& outputs, const CFeePerKilobyte& feeRate)
{
    CSharedPayment payment;
    payment.spent = FindUnspent(wallet.chain, coins);
    // A reference into spent, which must not grow or shrink from here on.
    const CScript& scriptShared = payment.spent[0].scriptPubKey;
    if (std::ranges::count(payment.spent, scriptShared, &CTxOut::scriptPubKey) != std::ssize(coins))
        Fail(QT_TRANSLATE_NOOP("MultisigDialog",
                               "Address mismatch! Inputs must originate from the same multisignature address."));
    CAmount nChange = SumOf(payment.spent);
    for (const CTxOut& txout : outputs) {
        // Comparing with what is left, instead of adding up the outputs first, cannot overflow: of
        // 10, an output of 7 leaves 3, and a further 4 fails. A negative output would raise the
        // change.
        if (txout.nValue < 0 || txout.nValue > nChange)
            Fail(kNotEnough);
        nChange -= txout.nValue;
    }

    CMutableTransaction tx;
    for (const COutPoint& out : coins)
        tx.vin.emplace_back(out);
    tx.vout = outputs;
    // Anywhere, so that nobody can tell which output it is.
    const auto change =
        tx.vout.emplace(tx.vout.begin() + RandomIntBelow(static_cast<int>(tx.vout.size()) + 1), nChange, scriptShared);
    const CSharedScript shared = FindSharedScript(wallet, scriptShared);
    CheckSizeOnceSigned(tx, std::vector(tx.vin.size(), ScriptSigSizeOnceSigned(shared)));
    // The change output is in tx already, so its bytes are counted. Amounts have a fixed width, so
    // taking off the fee below does not alter the size.
    const CAmount nFee = FeeOf(tx, shared, feeRate);
    // Change that just equals the fee is refused as well, as it would leave an output of zero.
    if (nChange <= nFee)
        Fail(QT_TRANSLATE_NOOP("MultisigDialog", "Not enough VRX provided to cover fee"));
    // The iterator that emplace returned is still valid, since no output was added or removed
    // after it. A new one in between would break this.
    change->nValue -= nFee;
    payment.tx = CTransaction(std::move(tx));
    return payment;
}

CSharedPayment ReadSharedPayment(const CWallet& wallet, std::string strHex)
{
    // Without a colon, rfind returns npos, and npos + 1 wraps to 0: nothing is erased then.
    strHex.erase(0, strHex.rfind(':') + 1); // "Tx Hex:", which stands on the same line
    std::erase_if(strHex, IsSpace);         // of lines that were broken on the way
    // Two digits make a byte. Checked before decoding, so that an overlong text costs no more
    // work.
    if (strHex.size() > 2 * MAX_STANDARD_TX_SIZE)
        Fail(kTooLarge);
    CSharedPayment payment;
    if (!TxFromHex(payment.tx, strHex))
        Fail(QT_TRANSLATE_NOOP("MultisigDialog", "Failed to decode transaction hex!"));
    // CheckTransaction needs nothing from the chain, so it comes before the inputs are looked up.
    // It refuses a transaction without inputs, or with the same one twice, which GetFee would
    // count double.
    CValidationState state;
    // One that waits for its time looks dead to those who have signed it, and is paid again.
    if (!CheckTransaction(payment.tx, state) || !IsFinalNow(wallet.chain, payment.tx))
        Fail(QT_TRANSLATE_NOOP("MultisigDialog", "No node would accept this transaction."));
    payment.spent = FindSpent(wallet.chain, payment.tx);
    if (payment.GetFee() < 0)
        Fail(kNotEnough);
    // Worked out from the signatures themselves, so a payment that comes back complete can be
    // committed without signing it again.
    payment.fComplete = IsSigned(payment.tx, payment.spent);
    return payment;
}

void SignSharedPayment(const CWallet& wallet, const std::vector<SecureString>& privateKeys, CSharedPayment& payment)
{
    CBasicKeyStore givenKeys;
    for (const SecureString& text : privateKeys)
        givenKeys.AddKey(ReadPrivateKey(text));
    // The cast gives both branches one type, so this refers to the wallet or to givenKeys itself
    // and not to a copy. That is why the scripts added in the loop below are seen when signing.
    const CKeyStore& keystore = privateKeys.empty() ? static_cast<const CKeyStore&>(wallet) : givenKeys;
    bool fOwner = false;
    std::vector<size_t> scriptSigSizes;
    // Goes through all coins before anything is signed: a single one that is not of a shared
    // address ends it by an exception.
    for (const CTxOut& txout : payment.spent) {
        const CSharedScript shared = FindSharedScript(wallet, txout.scriptPubKey);
        // Private keys come without scripts, and signing needs the redeem script behind the hash.
        // When the wallet signs, it uses its own.
        givenKeys.AddCScript(shared.redeemScript);
        fOwner |= shared.IsOwner(keystore);
        scriptSigSizes.push_back(ScriptSigSizeOnceSigned(shared));
    }
    // Asked ahead of the lock, so that someone without a key here is told so, and not asked for a
    // passphrase in vain.
    if (!fOwner)
        Fail(QT_TRANSLATE_NOOP("MultisigDialog", "There is no key here that could sign this transaction."));
    // Keys that were typed in do not need the wallet to be unlocked.
    if (privateKeys.empty() && (wallet.IsLocked() || wallet.IsOpenForStakingOnly()))
        Fail(QT_TRANSLATE_NOOP("MultisigDialog",
                               "Error: Your wallet is locked. Please enter the wallet passphrase first."));

    CMutableTransaction tx(payment.tx);
    CheckSizeOnceSigned(tx, scriptSigSizes);
    payment.fComplete = true;
    // With &= each input is still signed after one has stayed incomplete; && would skip the rest.
    // The signatures already in scriptSig are passed along to be joined with the new one: in a 2
    // of 3, the first owner leaves fComplete false and the second makes it true. SIGHASH_ALL
    // covers all inputs and outputs, so none may change once somebody has signed.
    for (uint32_t i = 0; i < tx.vin.size(); ++i)
        payment.fComplete &= SignTxInputWithOthers(keystore, payment.spent[i].scriptPubKey, tx, i, SIGHASH_ALL,
                                                   std::array{tx.vin[i].scriptSig});
    payment.tx = CTransaction(std::move(tx));
}

void CommitSharedPayment(CWallet& wallet, const CSharedPayment& payment)
{
    const std::string strFailed = "Transaction rejected - Failed to commit";
    if (!payment.fComplete)
        throw std::runtime_error(strFailed);
    CWalletTx wtx(payment.tx);
    // CommitTransaction takes a reservation, but no key is drawn for it here: the change goes back
    // to the shared address.
    CPoolKeyReservation noKey(wallet);
    std::string strReason;
    if (!wallet.CommitTransaction(wtx, noKey, strReason))
        throw std::runtime_error(strFailed + "\n" + strReason);
}
