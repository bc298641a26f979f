/*
 * Lists the wallet's coins that can serve as a masternode's collateral, and makes transactions
 * that burn a fixed number of coins in the name of a hash. The two functions for the latter share
 * BurnFee and differ only in the amount and in the name that goes to the log.
 */
#include "wallet/collateral.h"

#include "foundation/log.h"
#include "script/standard.h"
#include "validation/chain_state.h"
#include "wallet/wallet.h"
#include "wallet/wallet_ledger.h"

#include <set>

std::vector<CCollateral> ListCollaterals(const CWallet& wallet)
{
    LOCK(cs_main);
    LOCK(wallet.cs_wallet);
    const std::set<COutPoint> held = wallet.ledger.ListHeldCoins();
    std::vector<CCollateral> collaterals;
    // The other settings keep their defaults, so unconfirmed and watch-only outputs are left out.
    // Locked ones are listed, which is why each entry says whether it is locked.
    for (const COutput& output : wallet.ledger.ListAvailableOutputs({.type = OUTPUTS_COLLATERAL_ONLY})) {
        const COutPoint out = output.GetOutPoint();
        OutputScriptKind kind;
        // The first solution is taken as the hash of a key only once the kind is known to be
        // OUTPUT_PUBKEYHASH; other kinds hold other things there.
        ScriptSolutions solutions;
        const CScript& script = output.tx->vout[out.n].scriptPubKey;
        // Peers accept no other kind: not what blocks pay to their makers, either.
        if (output.fSpendable && !held.contains(out) && MatchScriptTemplate(script, kind, solutions) &&
            kind == OUTPUT_PUBKEYHASH)
            collaterals.push_back({out, CKeyID(num160(solutions[0])), output.nDepth, wallet.ledger.IsLockedCoin(out)});
    }
    return collaterals;
}

namespace {

bool BurnFee(CWallet& wallet, CWalletTx& wtx, CPoolKeyReservation& changeKey, const uint256& hash, bool fQuickTX,
             CAmount nCoins, const char* pszFunction)
{
    CAmount nFee;
    std::string strReason;
    // An output that begins with OP_RETURN can never be spent, so its coins are gone for good, and
    // the hash ties the payment to what it is for.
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
