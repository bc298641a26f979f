/*
 * Puts the wallet together from its parts and does what takes several of them or a notice to the
 * user interface. CParts owns the parts, and the references in CWallet point into it, so that
 * wallet.h can do without their headers. Changes to the address book are made under cs_wallet and
 * announced once it is released. GetKeyCreationTimes joins recorded times with what the ledger and
 * the chain show.
 */
#include "wallet/wallet.h"

#include "script/standard.h"
#include "validation/chain_state.h"
#include "wallet/address_book.h"
#include "wallet/key_pool.h"
#include "wallet/ownership.h"
#include "wallet/wallet_history.h"
#include "wallet/wallet_hooks.h"
#include "wallet/wallet_ledger.h"

#include <algorithm>

// What wallet.h only names.
struct CWallet::CParts
{
    CParts(CWallet& wallet, CWalletWriter& writer)
        : addressBook(writer),
          ledger(wallet.chain, wallet.hooks, wallet, addressBook, wallet.settings),
          history(ledger, writer),
          keyPool(wallet, writer, wallet.settings)
    {}

    // Built in this order, whatever the list above says: the ledger is handed the address book,
    // and the history the ledger.
    CAddressBook addressBook;
    CWalletLedger ledger;
    CWalletHistory history;
    CKeyPool keyPool;
};

// CParts reads chain, hooks and settings from the half-built wallet, so these must stay declared
// before parts, and parts before the references into it.
CWallet::CWallet(CChainState& chainIn, CWalletHooks& hooksIn, CWalletDBEnvironment* pEnvironmentIn,
                 std::string strWalletFileIn)
    : CWalletKeys(pEnvironmentIn, std::move(strWalletFileIn)),
      chain(chainIn),
      hooks(hooksIn),
      parts(std::make_unique<CParts>(*this, writer)),
      keyPool(parts->keyPool),
      addressBook(parts->addressBook),
      ledger(parts->ledger),
      history(parts->history)
{}

CWallet::~CWallet()
{
    LOCK(cs_wallet);
    // The parts are still alive here; they go only after this body.
    history.WriteGathered();
}

bool CWallet::SetAddressBookEntry(const CTxDestination& destination, const std::string& strName,
                                  const std::string& strPurpose)
{
    ChangeType change;
    {
        LOCK(cs_wallet);
        // Asked before SetEntry, after which the destination would be there in either case.
        change = addressBook.GetEntries().contains(destination) ? CT_UPDATED : CT_NEW;
        if (!addressBook.SetEntry(destination, strName, strPurpose))
            return false;
    }
    // Outside the lock, so that a listener can take cs_main and then cs_wallet in the usual order.
    // A failed change is not announced.
    NotifyAddressBookChanged(this, destination, strName, IsMine(*this, destination) != OWN_NONE, strPurpose, change);
    return true;
}

bool CWallet::DeleteAddressBookEntry(const CTxDestination& destination)
{
    {
        LOCK(cs_wallet);
        if (!addressBook.DeleteEntry(destination))
            return false;
    }
    NotifyAddressBookChanged(this, destination, "", IsMine(*this, destination) != OWN_NONE, "", CT_DELETED);
    return true;
}

void CWallet::CountMoneyAnew(const CScript* pOnlyPaidTo)
{
    // Mostly the address is new. To count everything again takes a wallet with a long history a good while.
    if (!pOnlyPaidTo || std::ranges::any_of(ledger.GetTransactions(), [pOnlyPaidTo](const auto& entry) {
            return std::ranges::find(entry.second.vout, *pOnlyPaidTo, &CTxOut::scriptPubKey) != entry.second.vout.end();
        }))
        ledger.InvalidateAllTxCaches();
}

bool CWallet::RenewKeyPool()
{
    return keyPool.NewKeyPool();
}

void CWallet::DropLostPoolKeys()
{
    keyPool.DropLostPoolKeys();
}

std::map<CKeyID, int64_t> CWallet::GetKeyCreationTimes() const
{
    constexpr int kSafeBlocks = 144;
    constexpr int64_t kMargin = 7'200;

    LOCK(cs_main);
    LOCK(cs_wallet);
    std::map<CKeyID, int64_t> times;
    std::map<CKeyID, const CBlockIndex*> firstUse; // of keys whose time nobody wrote down
    std::set<CKeyID> ids;
    ListKeyIds(ids);
    // The latest date assumed for a key without a record. On a chain shorter than 144 blocks it is
    // the first block; without any block such keys are left out of the result.
    const CBlockIndex* pindexSafe = chain.chainActive[std::max(0, chain.chainActive.Height() - kSafeBlocks)];
    for (const CKeyID& id : ids) {
        const auto info = mapKeyCreationInfo.find(id);
        if (info != mapKeyCreationInfo.end() && info->second.nCreateTime > 0)
            times[id] = info->second.nCreateTime;
        else if (pindexSafe)
            firstUse[id] = pindexSafe;
    }
    if (firstUse.empty())
        return times;

    for (const auto& [txid, wtx] : ledger.GetTransactions()) {
        const CBlockIndex* pindex = nullptr;
        if (wtx.GetBlockDepth(&pindex) == 0)
            continue;
        std::vector<CKeyID> found;
        for (const CTxOut& txout : wtx.vout)
            CollectKeys(*this, txout.scriptPubKey, found);
        // Use moves the block only downwards. With the tip at 1000 a key starts at 856: use in
        // block 900 changes nothing, use in 700 and 600 leaves 600.
        for (const CKeyID& id : found)
            if (const auto use = firstUse.find(id); use != firstUse.end() && pindex->nHeight < use->second->nHeight)
                use->second = pindex;
    }
    // Block times are only roughly right, so the answer is two hours early rather than too late.
    for (const auto& [id, pindex] : firstUse)
        times[id] = pindex->nTime - kMargin;
    return times;
}
