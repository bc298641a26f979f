#include "wallet/wallet.h"

#include "wallet/address_book.h"
#include "wallet/wallet_database.h"
#include "wallet/wallet_history.h"
#include "wallet/wallet_ledger.h"

// What wallet.h only names.
struct CWallet::CParts
{
    CParts(const CWallet& wallet, CWalletWriter& writer)
        : addressBook(writer),
          ledger(wallet.chain, wallet.hooks, wallet, addressBook, wallet.settings),
          history(ledger, writer)
    {}

    CAddressBook addressBook;
    CWalletLedger ledger;
    CWalletHistory history;
};

CWallet::CWallet(CChainState& chainIn, CWalletHooks& hooksIn, CWalletDBEnvironment* pEnvironmentIn,
                 std::string strWalletFileIn)
    : chain(chainIn),
      hooks(hooksIn),
      pEnvironment(pEnvironmentIn),
      strWalletFile(std::move(strWalletFileIn)),
      writer(pEnvironment, strWalletFile),
      parts(std::make_unique<CParts>(*this, writer)),
      ledger(parts->ledger),
      history(parts->history),
      addressBook(parts->addressBook)
{}

CWallet::~CWallet()
{
    LOCK(cs_wallet);
    history.WriteGathered();
}

bool CWallet::SetAddressBookEntry(const CTxDestination& destination, const std::string& strName,
                                  const std::string& strPurpose)
{
    ChangeType change;
    {
        LOCK(cs_wallet);
        change = addressBook.GetEntries().contains(destination) ? CT_UPDATED : CT_NEW;
        if (!addressBook.SetEntry(destination, strName, strPurpose))
            return false;
    }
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
