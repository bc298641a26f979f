#include "wallet/wallet.h"

#include "wallet/address_book.h"
#include "wallet/wallet_database.h"

// What wallet.h only names.
struct CWallet::CParts
{
    explicit CParts(CWalletWriter& writer) : addressBook(writer) {}

    CAddressBook addressBook;
};

CWallet::CWallet(CChainState& chainIn, CWalletHooks& hooksIn, CWalletDBEnvironment* pEnvironmentIn,
                 std::string strWalletFileIn)
    : chain(chainIn),
      hooks(hooksIn),
      pEnvironment(pEnvironmentIn),
      strWalletFile(std::move(strWalletFileIn)),
      writer(pEnvironment, strWalletFile),
      parts(std::make_unique<CParts>(writer)),
      addressBook(parts->addressBook)
{}

CWallet::~CWallet()
{
    LOCK(cs_wallet);
    WriteGathered();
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
