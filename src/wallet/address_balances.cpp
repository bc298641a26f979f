/*
 * Sums the unspent value at each address of the wallet, and sorts its addresses into groups that
 * transactions link together. Both functions walk mapWallet afresh and include watch-only outputs.
 * The grouping merges sets through a map whose entries lead step by step to the leader of a group.
 */
#include "script/standard.h"
#include "validation/chain_state.h"
#include "wallet/crypto_keystore.h"
#include "wallet/wallet_ledger.h"

// What the wallet has at each of its addresses, and which of them were spent together.

std::map<CTxDestination, CAmount> CWalletLedger::GetBalancesByAddress() const
{
    std::map<CTxDestination, CAmount> balances;
    for (const auto& [txid, wtx] : mapWallet) {
        // A payment that spends the wallet's own coins counts at depth 0, others need one
        // confirmation; a negative depth fails either way.
        if (!wtx.IsTrusted() || (wtx.IsCoinbaseTx() && wtx.GetBlocksUntilMature() > 0) ||
            wtx.GetChainDepth() < (wtx.GetDebit(OWN_ALL) > 0 ? 0 : 1))
            continue;
        for (uint32_t n = 0; n < wtx.vout.size(); ++n) {
            CTxDestination destination;
            // Spent outputs add 0, so an emptied address still appears: 5 spent and 3 unspent give
            // 3.
            if (IsMine(keystore, wtx.vout[n].scriptPubKey) != OWN_NONE &&
                ExtractScriptDestination(wtx.vout[n].scriptPubKey, destination))
                balances[destination] += IsSpent(txid, n) ? 0 : wtx.vout[n].nValue;
        }
    }
    return balances;
}

std::set<std::set<CTxDestination>> CWalletLedger::GroupAddressesByOwnership() const
{
    // Each destination leads to another one of its group, and the last of them stands for all.
    std::map<CTxDestination, CTxDestination> leader;
    const auto leaderOf = [&leader](CTxDestination destination) {
        for (;;) {
            // A destination not seen before becomes its own leader.
            CTxDestination& next = leader.try_emplace(destination, destination).first->second;
            if (next == destination)
                return destination;
            next = leader.at(next); // shortens the way for the next one
            destination = next;
        }
    };

    for (const auto& [txid, wtx] : mapWallet) {
        std::vector<CTxDestination> group; // spent together, with what came back from it
        CTxDestination destination;
        for (const CTxIn& txin : wtx.vin)
            if (const CTxOut* pSpent = FindSpentOutput(txin);
                pSpent && IsMine(keystore, pSpent->scriptPubKey) != OWN_NONE &&
                ExtractScriptDestination(pSpent->scriptPubKey, destination))
                group.push_back(destination);
        for (const CTxOut& txout : wtx.vout) {
            if (IsMine(keystore, txout.scriptPubKey) == OWN_NONE ||
                !ExtractScriptDestination(txout.scriptPubKey, destination))
                continue;
            // Called for its side effect: an address that was never spent from still gets a group.
            leaderOf(destination);
            if (!group.empty() && IsChange(txout))
                group.push_back(destination);
        }
        // Joins leaders, not members, so earlier links come along: with A and B joined, spending B
        // with C unites all three.
        for (const CTxDestination& member : group)
            leader[leaderOf(member)] = leaderOf(group[0]);
    }

    std::map<CTxDestination, std::set<CTxDestination>> groups;
    // Walks a copy, because leaderOf rewrites entries of leader.
    for (const auto& [destination, next] : std::map(leader))
        groups[leaderOf(destination)].insert(destination);
    std::set<std::set<CTxDestination>> result;
    for (auto& [first, group] : groups)
        result.insert(std::move(group));
    return result;
}
