/*
 * Makes or imports the redeem script of a shared address and stores it in a wallet. Both ways
 * build the script with MakeScript, refuse it if IsMine calls it spendable, and end in Store; the
 * import parses a text first and rescans the chain afterwards. cs_main is taken before cs_wallet,
 * and both are held from that check on, so it still holds when the script is stored.
 */
#include "qt/tools/shared_addresses.h"

#include "commands/multisig.h"
#include "commands/wallet_params.h"
#include "foundation/locks.h"
#include "foundation/text.h"
#include "script/standard.h"
#include "validation/chain_state.h"
#include "wallet/address_book.h"
#include "wallet/ownership.h"
#include "wallet/wallet.h"

#include <QCoreApplication>
#include <univalue.h>

#include <algorithm>
#include <iterator>
#include <sstream>
#include <stdexcept>
#include <variant>

namespace {

// An imported text comes with a null pKeystore, so its script cannot depend on what this wallet
// holds.
CScript MakeScript(int nRequired, const std::vector<std::string>& keys, const CKeyStore* pKeystore)
{
    UniValue values(UniValue::VARR);
    for (const std::string& key : keys)
        values.push_back(key);
    return BuildMultisigRedeemScript(nRequired, values, pKeystore);
}

// Without a word that was lost on the way, it would be another address: the others could not move money from there.
CScript ReadRedeemText(const std::string& strRedeem)
{
    std::istringstream stream(strRedeem);
    const std::vector<std::string> words(std::istream_iterator<std::string>(stream), {});
    if (words.empty())
        throw std::runtime_error(QT_TRANSLATE_NOOP("MultisigDialog", "Import box empty!"));
    // Three words are not keys: the required number, the count and OP_CHECKMULTISIG. "2 A B 2
    // OP_CHECKMULTISIG" has five words, so two keys. The min keeps the unsigned subtraction from
    // wrapping when there are fewer than three.
    const size_t nKeys = words.size() - std::min<size_t>(words.size(), 3);
    int nRequired;
    // nKeys == 0 comes first, because words.end()[-2] needs at least two words. A lost key shows
    // in the count: "2 B C 3 OP_CHECKMULTISIG" names three but holds two.
    if (nKeys == 0 || words.back() != "OP_CHECKMULTISIG" || words.end()[-2] != std::to_string(nKeys) ||
        !ParseInt32Strict(words[0], &nRequired))
        throw std::runtime_error(
            QT_TRANSLATE_NOOP("MultisigDialog", "This is not a whole redeem text. Please copy it again."));
    // Whether nRequired suits the number of keys is left to BuildMultisigRedeemScript, which
    // refuses 0 of 1 and 2 of 1.
    return MakeScript(nRequired, {words.begin() + 1, words.end() - 2}, nullptr);
}

void RequireOtherOwners(const CWallet& wallet, const CScript& script)
{
    if (IsMine(wallet, script) == OWN_SPENDABLE)
        throw std::runtime_error(QT_TRANSLATE_NOOP("MultisigDialog", "The wallet already contains this script"));
}

void Store(CWallet& wallet, const CScript& script, const std::string& strLabel) REQUIRES(wallet.cs_wallet)
{
    if (!wallet.AddCScript(script))
        throw std::runtime_error(QT_TRANSLATE_NOOP("MultisigDialog", "Failure: address invalid or already exists"));
    const CScriptID id(script);
    // Whoever has only watched the address can pay from it now.
    const CScript scriptPaid = BuildScriptForDestination(id);
    // These run in order and stop at the first failure. Without a watch entry, RemoveWatchScript
    // is not called and the step counts as done.
    if ((wallet.IsWatchOnlyScript(scriptPaid) && !wallet.RemoveWatchScript(scriptPaid)) ||
        !wallet.SetAddressBookEntry(id, strLabel.empty() ? wallet.addressBook.GetName(id) : strLabel, "receive") ||
        !wallet.AddMultiSigScript(script))
        throw std::runtime_error(QT_TRANSLATE_NOOP("MultisigDialog", "Failure: unable to add address as watch only"));
}

} // namespace

CScript AddSharedAddress(CWallet& wallet, int nRequired, const std::vector<std::string>& keys,
                         const std::string& strLabel)
{
    LOCK(cs_main);
    LOCK(wallet.cs_wallet);
    const CScript script = MakeScript(nRequired, keys, &wallet);
    RequireOtherOwners(wallet, script);
    Store(wallet, script, strLabel);
    return script;
}

CScript ImportSharedAddress(CWallet& wallet, const std::string& strRedeem, const std::string& strLabel)
{
    // A damaged text is refused here, before a lock is taken or anything is written.
    const CScript script = ReadRedeemText(strRedeem);
    LOCK(cs_main);
    LOCK(wallet.cs_wallet);
    RequireOtherOwners(wallet, script);
    // Has to come before Store: if the rescan below breaks off, the next start must know that one
    // is due. When this fails, the address is not stored at all.
    if (!wallet.ExpectRescan())
        throw std::runtime_error(QT_TRANSLATE_NOOP("MultisigDialog", "The wallet cannot be written."));
    Store(wallet, script, strLabel);
    // From the first block, as the script does not tell when it was first paid.
    if (!wallet.RescanFromBlock(wallet.chain.chainActive.Genesis(), true))
        throw std::runtime_error(QT_TRANSLATE_NOOP("MultisigDialog",
                                                   "The address is in the wallet, but some of its transactions may be "
                                                   "missing. The next start looks for them again."));
    wallet.ResubmitUnconfirmedToMempool();
    return script;
}

bool CanOthersPay(const CWallet& wallet, const CScript& redeemScript)
{
    OutputScriptKind kind;
    std::vector<CTxDestination> keys;
    int nRequired = 0;
    ExtractScriptDestinations(redeemScript, kind, keys, nRequired);
    // With 2 required, {own, other, other2} leaves two foreign keys and gives true, {own, own2,
    // other} leaves one and gives false. A foreign key that is listed twice counts twice, as each
    // place in the script can take a signature.
    return nRequired <= std::ranges::count_if(keys, [&](const CTxDestination& key) {
               return !wallet.ContainsKey(std::get<CKeyID>(key));
           });
}
