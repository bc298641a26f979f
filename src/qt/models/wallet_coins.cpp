/*
 * Copies unspent outputs out of the wallet, so that callers can keep them without its locks. The
 * list groups them by address and traces change back to the coin it came from; the search takes
 * given outputs and returns those still there. Both hold cs_main and cs_wallet from the first look
 * to the last copy, since the helpers pass around pointers and references into the wallet's own
 * transactions.
 */
#include "qt/models/wallet_coins.h"

#include "script/address.h"
#include "script/standard.h"
#include "validation/main_lock.h"
#include "wallet/wallet.h"
#include "wallet/wallet_ledger.h"

#include <utility>
#include <variant>

namespace {

std::string AddressOf(const CTxOut& txout)
{
    CTxDestination destination;
    return ExtractScriptDestination(txout.scriptPubKey, destination) ? CEncodedAddress(destination).ToBase58() : "";
}

// False also when the script names no key id or the wallet lacks the key, so it does not prove
// that a key is compressed.
bool HasLongKey(const CWallet& wallet, const CScript& script)
{
    CTxDestination destination;
    const CKeyID* const pId =
        ExtractScriptDestination(script, destination) ? std::get_if<CKeyID>(&destination) : nullptr;
    if (!pId)
        return false;
    // What is at hand: to work out the other one takes longer than all the rest.
    CKey key;
    CPubKey pubkey;
    return wallet.IsEncrypted() ? wallet.FindPubKey(*pId, pubkey) && !pubkey.IsCompressed()
                                : wallet.FindKey(*pId, key) && !key.IsCompressed();
}

CWalletCoin CopyOf(const CWallet& wallet, const CWalletTx& wtx, uint32_t n)
{
    const CTxOut& txout = wtx.vout[n];
    return {.out = {wtx.GetHash(), n},
            .nAmount = txout.nValue,
            .strAddress = AddressOf(txout),
            .nDepth = wtx.GetChainDepth(),
            .nTime = wtx.GetTxTime(),
            .fShared = IsMine(wallet, txout.scriptPubKey) == OWN_MULTISIG,
            .fLongKey = HasLongKey(wallet, txout.scriptPubKey)};
}

// Null when it has gone.
const CWalletTx* FindUnspent(const CWalletLedger& ledger, const COutPoint& out)
{
    const CWalletTx* pWtx = ledger.GetWalletTx(out.hash);
    // The index is checked before IsSpent is asked about it. Depth 0 passes; a negative depth
    // counts as gone.
    return pWtx && out.n < pWtx->vout.size() && pWtx->GetChainDepth() >= 0 && !ledger.IsSpent(out.hash, out.n)
               ? pWtx
               : nullptr;
}

// The output itself, or when it is change, the one that brought the money into the wallet.
const CTxOut& FindOrigin(const CWalletTx* pWtx, uint32_t n)
{
    const CWalletLedger& ledger = pWtx->Ledger();
    // Only the first input is followed. If C:1 is change from spending B:0, and B:0 is change from
    // spending A:2, the result is A:2, provided that is not change itself. A parent that the
    // wallet lacks, or an input that is not its own, ends the walk at the output reached so far.
    while (ledger.IsChange(pWtx->vout[n]) && !pWtx->vin.empty()) {
        const COutPoint& spent = pWtx->vin[0].prevout;
        const CWalletTx* pOlder = ledger.GetWalletTx(spent.hash);
        if (!pOlder || spent.n >= pOlder->vout.size() || ledger.GetInputOwnership(pWtx->vin[0]) == OWN_NONE)
            break;
        pWtx = pOlder;
        n = spent.n;
    }
    return pWtx->vout[n];
}

} // namespace

std::set<COutPoint> OutPointsOf(const std::vector<CWalletCoin>& coins)
{
    std::set<COutPoint> outs;
    for (const CWalletCoin& coin : coins)
        outs.insert(coin.out);
    return outs;
}

std::map<std::string, std::vector<CWalletCoin>> ListCoins(const CWallet& wallet)
{
    std::map<std::string, std::vector<CWalletCoin>> coins;
    const auto add = [&](const CWalletTx& wtx, uint32_t n) {
        const CTxOut& origin = FindOrigin(&wtx, n);
        CWalletCoin coin = CopyOf(wallet, wtx, n);
        // The same object means that no step back was made, so the text need not be worked out
        // twice. A coin without an address to stand under is left out.
        if (const std::string strAddress = &origin == &wtx.vout[n] ? coin.strAddress : AddressOf(origin);
            !strAddress.empty())
            coins[strAddress].push_back(std::move(coin));
    };
    LOCK(cs_main);
    LOCK(wallet.cs_wallet);
    for (const COutput& output : wallet.ledger.ListAvailableOutputs())
        if (output.fSpendable)
            add(*output.tx, static_cast<uint32_t>(output.i));
    for (const COutPoint& out : wallet.ledger.ListLockedCoins()) {
        const CWalletTx* pWtx = FindUnspent(wallet.ledger, out);
        if (pWtx && (IsMine(wallet, pWtx->vout[out.n].scriptPubKey) & (OWN_SPENDABLE | OWN_MULTISIG)))
            add(*pWtx, out.n);
    }
    return coins;
}

// Keeps the order asked for but skips what has gone, so a result may not stand at the index of its
// request.
std::vector<CWalletCoin> FindCoins(const CWallet& wallet, const std::vector<COutPoint>& outs)
{
    std::vector<CWalletCoin> coins;
    LOCK(cs_main);
    LOCK(wallet.cs_wallet);
    for (const COutPoint& out : outs)
        if (const CWalletTx* pWtx = FindUnspent(wallet.ledger, out); pWtx && !wallet.ledger.IsLockedCoin(out))
            coins.push_back(CopyOf(wallet, *pWtx, out.n));
    return coins;
}
