#include "qt/models/wallet_coins.h"

#include "script/address.h"
#include "script/standard.h"
#include "validation/main_lock.h"
#include "wallet/wallet.h"

namespace {

std::string AddressOf(const CTxOut& txout)
{
    CTxDestination destination;
    return ExtractScriptDestination(txout.scriptPubKey, destination) ? CEncodedAddress(destination).ToBase58() : "";
}

CWalletCoin CopyOf(const CWalletTx& wtx, uint32_t n)
{
    const CTxOut& txout = wtx.vout[n];
    return {{wtx.GetHash(), n}, txout.nValue, AddressOf(txout), wtx.GetChainDepth(), wtx.GetTxTime()};
}

// The output itself, or when it is change, the one that brought the money into the wallet.
const CTxOut& FindOrigin(const CWallet& wallet, const CWalletTx* pWtx, uint32_t n)
{
    while (wallet.IsChange(pWtx->vout[n]) && !pWtx->vin.empty()) {
        const COutPoint& spent = pWtx->vin[0].prevout;
        const CWalletTx* pOlder = wallet.GetWalletTx(spent.hash);
        if (!pOlder || spent.n >= pOlder->vout.size() || wallet.GetInputOwnership(pWtx->vin[0]) == OWN_NONE)
            break;
        pWtx = pOlder;
        n = spent.n;
    }
    return pWtx->vout[n];
}

} // namespace

std::map<std::string, std::vector<CWalletCoin>> ListCoins(const CWallet& wallet)
{
    std::map<std::string, std::vector<CWalletCoin>> coins;
    const auto add = [&](const CWalletTx& wtx, uint32_t n) {
        if (const std::string strAddress = AddressOf(FindOrigin(wallet, &wtx, n)); !strAddress.empty())
            coins[strAddress].push_back(CopyOf(wtx, n));
    };
    LOCK(cs_main);
    LOCK(wallet.cs_wallet);
    for (const COutput& output : wallet.ListAvailableOutputs())
        if (output.fSpendable)
            add(*output.tx, static_cast<uint32_t>(output.i));
    for (const COutPoint& out : wallet.ListLockedCoins()) {
        const CWalletTx* pWtx = wallet.GetWalletTx(out.hash);
        if (pWtx && pWtx->GetChainDepth() >= 0 && out.n < pWtx->vout.size() &&
            IsMine(wallet, pWtx->vout[out.n].scriptPubKey) == OWN_SPENDABLE)
            add(*pWtx, out.n);
    }
    return coins;
}

std::vector<CWalletCoin> FindCoins(const CWallet& wallet, const std::vector<COutPoint>& outs)
{
    std::vector<CWalletCoin> coins;
    LOCK(cs_main);
    LOCK(wallet.cs_wallet);
    for (const COutPoint& out : outs) {
        const CWalletTx* pWtx = wallet.GetWalletTx(out.hash);
        if (pWtx && out.n < pWtx->vout.size() && pWtx->GetChainDepth() >= 0)
            coins.push_back(CopyOf(*pWtx, out.n));
    }
    return coins;
}
