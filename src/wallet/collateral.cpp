#include "wallet/collateral.h"

#include "foundation/log.h"
#include "script/standard.h"
#include "validation/chain_state.h"
#include "wallet/wallet.h"

#include <algorithm>

bool GetMasternodeVinAndKeys(CWallet& wallet, CTxIn& txin, CPubKey& pubkey, CKey& key, const std::string& strTxid,
                             const std::string& strOutputIndex)
{
    if (wallet.chain.fImporting || wallet.chain.reindexing)
        return false;
    LOCK(cs_main);
    LOCK(wallet.cs_wallet);
    const std::vector<COutput> candidates = wallet.ListAvailableOutputs({.type = OUTPUTS_COLLATERAL_ONLY});
    if (candidates.empty()) {
        LogFormat("CWallet::GetMasternodeVinAndKeys -- Could not locate any valid masternode vin\n");
        return false;
    }
    auto chosen = candidates.begin();
    if (!strTxid.empty()) {
        int nIndex;
        try {
            nIndex = std::stoi(strOutputIndex); // what follows the number does not matter
        } catch (const std::logic_error& error) {
            LogFormat("%s: %s on strOutputIndex\n", "GetMasternodeVinAndKeys", error.what());
            return false;
        }
        const COutPoint wanted(uint256(strTxid), static_cast<uint32_t>(nIndex));
        chosen = std::ranges::find(candidates, wanted, &COutput::GetOutPoint);
        if (chosen == candidates.end()) {
            LogFormat("CWallet::GetMasternodeVinAndKeys -- Could not locate specified masternode vin\n");
            return false;
        }
    }

    CTxDestination destination;
    ExtractScriptDestination(chosen->tx->vout[static_cast<size_t>(chosen->i)].scriptPubKey, destination);
    const auto* pKeyId = std::get_if<CKeyID>(&destination);
    if (pKeyId == nullptr) {
        LogFormat("CWallet::GetVinAndKeysFromOutput -- Address does not refer to a key\n");
        return false;
    }
    if (!wallet.FindKey(*pKeyId, key)) {
        LogFormat("CWallet::GetVinAndKeysFromOutput -- Private key for address is not known\n");
        return false;
    }
    txin = CTxIn(chosen->GetOutPoint());
    pubkey = key.DerivePubKey();
    return true;
}

namespace {

bool BurnFee(CWallet& wallet, CWalletTx& wtx, CPoolKeyReservation& changeKey, const uint256& hash, bool fQuickTX,
             CAmount nCoins, const char* pszFunction)
{
    CAmount nFee;
    std::string strReason;
    const CScript script = CScript() << OP_RETURN << std::span(hash.begin(), hash.size());
    if (wallet.CreateTransaction({{script, nCoins * UNITS_PER_COIN}}, wtx, changeKey, nFee, strReason,
                                 {.fQuickTX = fQuickTX}))
        return true;
    LogFormat("%s: Error - %s\n", pszFunction, strReason);
    return false;
}

} // namespace

bool GetBudgetSystemCollateralTX(CWallet& wallet, CWalletTx& wtx, CPoolKeyReservation& changeKey, const uint256& hash,
                                 bool fQuickTX)
{
    return BurnFee(wallet, wtx, changeKey, hash, fQuickTX, 50, "GetBudgetSystemCollateralTX");
}

bool GetCommunityVoteSystemCollateralTX(CWallet& wallet, CWalletTx& wtx, CPoolKeyReservation& changeKey,
                                        const uint256& hash, bool fQuickTX)
{
    return BurnFee(wallet, wtx, changeKey, hash, fQuickTX, 25, "GetCommunityVoteSystemCollateralTX");
}
