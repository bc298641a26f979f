/*
 * Searches the wallet's transactions, under the locks of chain and wallet, for one that burns the
 * fee for an object's hash.
 */
#include "governance/sent_fee.h"

#include "governance/budget_chain.h"
#include "validation/chain_state.h"
#include "wallet/wallet.h"
#include "wallet/wallet_ledger.h"

#include <algorithm>
#include <string>

uint256 FindSentFee(const CWallet& wallet, const uint256& hashObject, CAmount nAmount)
{
    const CScript script = CScript() << OP_RETURN << std::span(hashObject.begin(), hashObject.size());
    LOCK(cs_main);
    LOCK(wallet.cs_wallet);
    for (const auto& [txid, wtx] : wallet.ledger.GetTransactions()) {
        // Anybody can send us a coin with the hash. That is no fee.
        std::string strError;
        // The script must match exactly before PaysFee judges the payment. A negative depth means
        // neither in pool nor chain.
        if (std::ranges::find(wtx.vout, script, &CTxOut::scriptPubKey) != wtx.vout.end() &&
            PaysFee(wtx, hashObject, nAmount, strError) && wtx.GetChainDepth() >= 0)
            return txid;
    }
    return {};
}
