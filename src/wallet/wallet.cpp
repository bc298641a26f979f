#include "wallet/wallet.h"

#include "wallet/wallet_database.h"

CWallet::CWallet(CChainState& chainIn, CWalletHooks& hooksIn, CWalletDBEnvironment* pEnvironmentIn,
                 std::string strWalletFileIn)
    : chain(chainIn),
      hooks(hooksIn),
      pEnvironment(pEnvironmentIn),
      strWalletFile(std::move(strWalletFileIn)),
      writer(pEnvironment, strWalletFile)
{}

CWallet::~CWallet()
{
    LOCK(cs_wallet);
    WriteGathered();
}
