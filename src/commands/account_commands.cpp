/*
 * Hands out wallet addresses over RPC, files them under account names and books moves between
 * accounts. A command typically checks its parameters through its help object, fetches the node's
 * wallet and asserts that cs_wallet is held: whoever runs it must have taken the lock. Fresh keys
 * come out of the key pool through DrawKey, and SetLabel then ties the address to an account. The
 * address book also keeps one current receiving key for an account, which getaccountaddress and
 * setaccount share through AccountReceivingAddress. The table at the end ties names and flags to
 * the functions.
 */
#include "commands/groups.h"
#include "commands/help.h"
#include "commands/multisig.h"
#include "commands/node_wallet.h"
#include "commands/wallet_params.h"
#include "foundation/clock.h"
#include "rpc/json_rpc.h"
#include "rpc/parameters.h"
#include "script/address.h"
#include "script/standard.h"
#include "wallet/address_book.h"
#include "wallet/key_pool.h"
#include "wallet/wallet.h"
#include "wallet/wallet_history.h"
#include "wallet/wallet_ledger.h"

#include <univalue.h>

#include <algorithm>
#include <stdexcept>

// The commands that hand out addresses, and sort them into accounts.

namespace {

// Marked noreturn so that DrawKey may end with this call and without a return value.
[[noreturn]] void ThrowKeypoolRanOut()
{
    throw BuildRpcErrorObject(RPCErrorCode::KeypoolRanOut, "Error: Keypool ran out, please call keypoolrefill first");
}

// Takes a key out of the pool or throws, so callers need no check of their own. A key that was
// drawn counts as used, even if the command fails later on.
CPubKey DrawKey(CWallet& wallet) REQUIRES(wallet.cs_wallet)
{
    CPubKey pubkey;
    if (wallet.keyPool.DrawKeyFromPool(pubkey))
        return pubkey;
    // Keys are left, so the pool did not run dry and a refill would not help: the failure is put
    // down to writing.
    if (wallet.keyPool.GetKeyPoolSize() > 0)
        throw BuildRpcErrorObject(RPCErrorCode::WalletFailure,
                                  "Error: The new address cannot be written to the wallet: the disk may be full");
    ThrowKeypoolRanOut();
}

// Compares each output of each wallet transaction with the one script that an address of this key
// stands for. Confirmations don't matter: a payment that still waits for a block makes the address
// paid, too. The search is linear, so it takes longer as the wallet grows.
bool IsPaid(const CWalletLedger& ledger, const CKeyID& id)
{
    const CScript script = BuildScriptForDestination(id);
    return std::ranges::any_of(ledger.GetTransactions(), [&script](const auto& item) {
        return std::ranges::find(item.second.vout, script, &CTxOut::scriptPubKey) != item.second.vout.end();
    });
}

// Where the account receives: an address that nobody has paid yet. With `fForceNew` another one than before.
CKeyID AccountReceivingAddress(CWallet& wallet, const std::string& strAccount, bool fForceNew = false)
    REQUIRES(wallet.cs_wallet)
{
    // A key that isn't valid means that the account has none yet, and leads straight to drawing
    // one.
    const CPubKey before = wallet.addressBook.GetAccountKey(strAccount);
    if (!fForceNew && before.IsValid() && !IsPaid(wallet.ledger, before.GetID()))
        return before.GetID();
    // Drawing comes first because it may throw: label and account key are then still as they were.
    // Only after the label is set does the key become the account's current one. The former
    // address keeps its label, so later payments to it still belong to the account.
    const CPubKey pubkey = DrawKey(wallet);
    SetLabel(wallet, pubkey.GetID(), strAccount);
    if (!wallet.addressBook.SetAccountKey(strAccount, pubkey))
        throw BuildRpcErrorObject(RPCErrorCode::WalletFailure, "Error writing the account");
    return pubkey.GetID();
}

const CCommandHelp kGetNewAddressHelp{
    .usage = R"(getnewaddress ( "account" ))",
    .purpose = "Makes a new address, at which others can pay you. An account is the name that you give to some of your "
               "addresses, and getbalance tells what it has.",
    .arguments = {{"account", R"(string, optional, default="")"}},
    .result = {{"vrxaddress", "string"}},
    .examples = {{R"("household")"}},
};

// Draws a new key at each call and leaves the account's current receiving key alone, so
// getaccountaddress goes on telling the same address as before.
UniValue getnewaddress(const UniValue& params, bool fHelp)
{
    kGetNewAddressHelp.Check(params, fHelp);
    // The name is read before DrawKey, so that a name that is refused costs no key from the pool.
    const std::string strAccount = params.empty() ? "" : AccountFromJsonValue(params[0]);
    CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    const CKeyID id = DrawKey(wallet).GetID();
    SetLabel(wallet, id, strAccount);
    return CEncodedAddress(id).ToBase58();
}

const CCommandHelp kGetAccountAddressHelp{
    .usage = R"(getaccountaddress "account")",
    .purpose =
        "Tells at which address an account can be paid: the same one until somebody has paid it, then a new one.",
    .arguments = {{"account", "string, required", R"(a new name makes a new account; "" is the default one)"}},
    .result = {{"vrxaddress", "string"}},
    .examples = {{R"("household")"}},
};

// More than a lookup: it may draw a key and write to the wallet. Say "household" has address A:
// calls go on telling A until some wallet transaction pays it, and the next call then makes and
// tells B.
UniValue getaccountaddress(const UniValue& params, bool fHelp)
{
    kGetAccountAddressHelp.Check(params, fHelp);
    const std::string strAccount = AccountFromJsonValue(params[0]);
    CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    return CEncodedAddress(AccountReceivingAddress(wallet, strAccount)).ToBase58();
}

const CCommandHelp kGetRawChangeAddressHelp{
    .usage = "getrawchangeaddress",
    .purpose =
        "Makes a new address for the change of a transaction that you write with createrawtransaction. It belongs "
        "to no account. To be paid, use getnewaddress.",
    .result = {{"vrxaddress", "string"}},
};

// No SetLabel follows the draw: the change address gets no entry in the address book, where
// getnewaddress would make one.
UniValue getrawchangeaddress(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() > 1)
        kGetRawChangeAddressHelp.Throw();
    CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    return CEncodedAddress(DrawKey(wallet).GetID()).ToBase58();
}

const CCommandHelp kSetAccountHelp{
    .usage = R"(setaccount "vrxaddress" "account")",
    .purpose = "Moves an address of yours to another account, with all that it has received.",
    .arguments = {{"vrxaddress", "string, required"}, {"account", R"(string, optional, default="")"}},
    .examples = {{R"("2LfKk7vwyRHLiZ6bEzG84XygCZjNrWybHeq", "household")"}},
};

// Works in a fixed order: refuse addresses of others, give the old account another receiving
// address if it would lose its current one, and only then change the label.
UniValue setaccount(const UniValue& params, bool fHelp)
{
    kSetAccountHelp.Check(params, fHelp);
    const CTxDestination destination = DestinationFromJsonValue(params[0]);
    const std::string strAccount = params.size() > 1 ? AccountFromJsonValue(params[1]) : "";
    CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    // Addresses that the wallet merely watches pass as well, since only OWN_NONE is refused.
    if (IsMine(wallet, destination) == OWN_NONE)
        throw BuildRpcErrorObject(RPCErrorCode::GeneralFailure, "setaccount can only be used with own address");
    // The old account must not go on receiving at an address that is no longer its own.
    if (const auto entry = wallet.addressBook.GetEntries().find(destination);
        entry != wallet.addressBook.GetEntries().end()) {
        // A copy, because AccountReceivingAddress writes to the address book while the name is
        // still needed.
        const std::string strOldAccount = entry->second.name;
        // The first call tells the old account's current address, and replaces it by itself if it
        // has been paid. If it is still the one being moved, the second call forces a new key.
        // Example: "a" receives at X, unpaid, and X goes to "b": the first call gives X, the
        // forced one makes Y for "a", and X is then labelled "b".
        if (CTxDestination(AccountReceivingAddress(wallet, strOldAccount)) == destination)
            AccountReceivingAddress(wallet, strOldAccount, true);
    }
    // Has to come last: the block above reads the old account from the entry that this call
    // overwrites.
    SetLabel(wallet, destination, strAccount);
    return {};
}

const CCommandHelp kGetAccountHelp{
    .usage = R"(getaccount "vrxaddress")",
    .purpose = "Tells to which account an address belongs.",
    .arguments = {{"vrxaddress", "string, required"}},
    .result = {{"account", "string", R"("" for the default one, and for addresses that your wallet doesn't know)"}},
    .examples = {{R"("2LfKk7vwyRHLiZ6bEzG84XygCZjNrWybHeq")"}},
};

UniValue getaccount(const UniValue& params, bool fHelp)
{
    kGetAccountHelp.Check(params, fHelp);
    const CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    // Only the address book is asked, not the key store, so a labelled address of somebody else
    // tells its label, too.
    return wallet.addressBook.GetName(DestinationFromJsonValue(params[0]));
}

const CCommandHelp kGetAddressesByAccountHelp{
    .usage = R"(getaddressesbyaccount "account")",
    .purpose = "Lists the addresses of an account, and those of others that have this name in your address book.",
    .arguments = {{"account", "string, required", kAccountName}},
    .result = {{.kind = "array", .members = {{"vrxaddress", "string"}}}},
    .examples = {{R"("household")"}},
};

UniValue getaddressesbyaccount(const UniValue& params, bool fHelp)
{
    kGetAddressesByAccountHelp.Check(params, fHelp);
    const CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    UniValue addresses(UniValue::VARR);
    // Ownership isn't tested here, which is why labelled addresses of other people are in the
    // list. Commands that sum up money by these destinations have to test IsMine themselves, as
    // getreceivedbyaccount does.
    for (const CTxDestination& destination : wallet.addressBook.GetAccountDestinations(AccountFromJsonValue(params[0])))
        addresses.push_back(CEncodedAddress(destination).ToBase58());
    return addresses;
}

const CCommandHelp kAddMultisigAddressHelp{
    .usage = R"(addmultisigaddress nrequired ["key",...] ( "account" ))",
    .purpose = "Makes an address for money that several people share, and puts it into your wallet. Back that up "
               "afterwards: older backups can't spend what the address is paid. createmultisig shows the others what "
               "they need for it."
               "\nUnless all keys are yours, your wallet sees what the address is paid only after importaddress, and "
               "most commands count it only with includeWatchonly.",
    .arguments =
        {{"nrequired", "numeric, required", "how many of them have to sign a payment"},
         {"keys", "array, required", "one for each person", {{"key", "string", "public key, or an address of yours"}}},
         {"account", R"(string, optional, default="")"}},
    .result = {{"vrxaddress", "string", "to pay to"}},
    .examples = {{R"(2, ["2LfKk7vwyRHLiZ6bEzG84XygCZjNrWybHeq", "2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf"])"}},
};

UniValue addmultisigaddress(const UniValue& params, bool fHelp)
{
    kAddMultisigAddressHelp.Check(params, fHelp);
    // Read first, so that a refused name leaves the wallet without the new script.
    const std::string strAccount = params.size() > 2 ? AccountFromJsonValue(params[2]) : "";
    CWallet& wallet = NodeWallet().wallet;
    // The wallet is passed along so that a key may also be given as one of its own addresses,
    // which by itself holds only a hash of the public key.
    const CScript script = BuildMultisigRedeemScript(params[0].get_int(), params[1].get_array(), &wallet);
    // The address made below is only a hash of the script, and spending needs the script itself.
    // It is therefore stored before anything names the address: if that fails, no label and no
    // address are given out.
    if (!wallet.AddCScript(script))
        throw BuildRpcErrorObject(RPCErrorCode::WalletFailure, "Error adding script to wallet");
    const CScriptID id(script);
    // The purpose is stated as "send" here, while the other calls of SetLabel in these commands
    // leave it out.
    SetLabel(wallet, id, strAccount, "send");
    return CEncodedAddress(id).ToBase58();
}

const CCommandHelp kListAddressGroupingsHelp{
    .usage = "listaddressgroupings",
    .purpose = "Lists your addresses in groups. Everybody can see that those of a group belong together, because a "
               "payment has spent from them at once, or given its change to them.",
    .result = {{.kind = "array",
                .members = {{.kind = "array",
                             .members = {{.kind = "array",
                                          .members = {{"vrxaddress", "string"},
                                                      {"amount", "numeric", "VRX that it has now"},
                                                      {"account", "string, optional",
                                                       "its label, if it is in your address book"}}}}}}}},
};

UniValue listaddressgroupings(const UniValue&, bool fHelp)
{
    if (fHelp)
        kListAddressGroupingsHelp.Throw();
    // The only command of this group that asserts cs_main as well as cs_wallet.
    cs_main.AssertHeld();
    const CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    // Worked out once for all groups, so that the loops below need just a map lookup for each
    // address.
    const std::map<CTxDestination, CAmount> balances = wallet.ledger.GetBalancesByAddress();
    UniValue groups(UniValue::VARR);
    for (const std::set<CTxDestination>& group : wallet.ledger.GroupAddressesByOwnership()) {
        UniValue members(UniValue::VARR);
        for (const CTxDestination& destination : group) {
            UniValue member(UniValue::VARR);
            member.push_back(CEncodedAddress(destination).ToBase58());
            const auto balance = balances.find(destination);
            // An address that is missing from the balances is still listed, with 0, since the
            // groups and not the balances decide what appears.
            member.push_back(AmountToJsonValue(balance == balances.end() ? 0 : balance->second));
            // The third element is there only if the address book has an entry, so readers of the
            // result must expect arrays of two or three. An entry with an empty name still gives a
            // third element.
            if (const auto entry = wallet.addressBook.GetEntries().find(destination);
                entry != wallet.addressBook.GetEntries().end())
                member.push_back(entry->second.name);
            members.push_back(member);
        }
        groups.push_back(members);
    }
    return groups;
}

const CCommandHelp kMoveHelp{
    .usage = R"(move "fromaccount" "toaccount" amount ( minconf "comment" ))",
    .purpose = "Notes in your wallet that money belongs to another account. Nobody is paid, and there is no fee. An "
               "account may give more than it has: it is below 0 then.",
    .arguments = {{"fromaccount", "string, required", kAccountName},
                  {"toaccount", "string, required", kAccountName},
                  {"amount", "numeric, required", "VRX"},
                  {"minconf", "numeric, optional, default=1", "changes nothing"},
                  kCommentHelp},
    .result = {{"true", "boolean"}},
    .examples = {{R"("household", "travel", 20, 1, "train tickets")"}},
};

// Builds both halves of the move, the debit first and the credit from it, and records them in one
// call. Neither account's balance is looked at, so a move may leave the giver below 0.
UniValue move(const UniValue& params, bool fHelp)
{
    kMoveHelp.Check(params, fHelp);
    constexpr size_t kMaxText = 65'500; // what can be read back, with room for the entry's other texts

    CAccountingRecord debit;
    debit.strAccount = AccountFromJsonValue(params[0]);
    debit.strOtherAccount = AccountFromJsonValue(params[1]);
    const CAmount nAmount = AmountFromJsonValue(params[2]);
    // The result is dropped on purpose: a move has no confirmations to compare it with.
    IntParam(params, 3, 1);
    if (params.size() > 4)
        debit.strComment = params[4].get_str().c_str(); // it ends at its first zero byte
    // Checking the debit is enough for both records, as the credit carries the same three texts
    // with the accounts swapped.
    for (const std::string* pText : {&debit.strAccount, &debit.strOtherAccount, &debit.strComment})
        if (pText->size() > kMaxText)
            throw BuildRpcErrorObject(RPCErrorCode::BadParameter, "Invalid parameter, text too long");
    debit.nCreditDebit = -nAmount;
    debit.nTime = GetNetworkAdjustedTime();

    // The copy shares time and comment. Moving 20 from "household" to "travel" gives a debit of
    // -20 for "household", with "travel" as the other account, and a credit of +20 the other way
    // round. They add up to 0, which keeps the total over all accounts unchanged.
    CAccountingRecord credit = debit;
    std::swap(credit.strAccount, credit.strOtherAccount);
    credit.nCreditDebit = nAmount;
    CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    // Both halves go in together, because one alone would make money appear or vanish in the
    // books.
    if (!wallet.history.RecordMove(debit, credit))
        throw BuildRpcErrorObject(RPCErrorCode::DatabaseFailure, "database error");
    return true;
}

// All entries require a wallet, which the functions count on when they call NodeWallet(). The two
// without RPC_OK_SAFE_MODE are listaddressgroupings and move. A new command needs its line here,
// or AccountCommands doesn't hand it out.
constexpr CRPCCommandEntry kAccountCommands[] = {
    {"wallet", "addmultisigaddress", addmultisigaddress, RPC_OK_SAFE_MODE | RPC_REQ_WALLET},
    {"wallet", "getaccount", getaccount, RPC_OK_SAFE_MODE | RPC_REQ_WALLET},
    {"wallet", "getaccountaddress", getaccountaddress, RPC_OK_SAFE_MODE | RPC_REQ_WALLET},
    {"wallet", "getaddressesbyaccount", getaddressesbyaccount, RPC_OK_SAFE_MODE | RPC_REQ_WALLET},
    {"wallet", "getnewaddress", getnewaddress, RPC_OK_SAFE_MODE | RPC_REQ_WALLET},
    {"wallet", "getrawchangeaddress", getrawchangeaddress, RPC_OK_SAFE_MODE | RPC_REQ_WALLET},
    {"wallet", "listaddressgroupings", listaddressgroupings, RPC_REQ_WALLET},
    {"wallet", "move", move, RPC_REQ_WALLET},
    {"wallet", "setaccount", setaccount, RPC_OK_SAFE_MODE | RPC_REQ_WALLET},
};

} // namespace

// The span only points to the table, which is constant and lives as long as the program.
std::span<const CRPCCommandEntry> AccountCommands()
{
    return kAccountCommands;
}
