/*
 * Stores imported keys and finds their coins, turning each failure of the wallet into an RPC error
 * object. ImportKeyWithCoins shows the full order: ExpectRescan, ImportKey, caches, label, Rescan.
 */
#include "commands/key_import.h"

#include "commands/wallet_params.h"
#include "foundation/assertion.h"
#include "rpc/json_rpc.h"
#include "validation/chain_state.h"
#include "wallet/address_book.h"
#include "wallet/wallet.h"
#include "wallet/wallet_ledger.h"

#include <algorithm>

void ExpectRescan(CWallet& wallet)
{
    if (!wallet.ExpectRescan())
        throw BuildRpcErrorObject(RPCErrorCode::WalletFailure, "Error writing to the wallet");
}

void Rescan(CWallet& wallet, const CBlockIndex* pindexStart, bool fUpdate)
{
    if (!wallet.RescanFromBlock(pindexStart, fUpdate))
        throw BuildRpcErrorObject(RPCErrorCode::WalletFailure,
                                  "The import is stored, but the search for its transactions is not complete. The next "
                                  "start of the node begins it anew.");
}

// A creation time of 0 or less is raised to 1, so the noted time is at least 1.
void ImportKey(CWallet& wallet, const CKey& key, int64_t nCreateTime)
{
    const CPubKey pubkey = key.DerivePubKey();
    ASSERT(key.VerifyPubKey(pubkey));
    // Before the key: it is stored with its time.
    wallet.NoteKeyTime(pubkey.GetID(), CKeyCreationInfo(std::max<int64_t>(1, nCreateTime)));
    if (!wallet.AddKeyWithPubKey(key, pubkey))
        throw BuildRpcErrorObject(RPCErrorCode::WalletFailure, "Error adding key to wallet");
}

bool ImportKeyWithCoins(CWallet& wallet, const CKey& key)
{
    cs_main.AssertHeld();
    wallet.cs_wallet.AssertHeld();
    const CKeyID id = key.DerivePubKey().GetID();
    // Comes before ExpectRescan, so that a key already held leaves no rescan pending.
    if (wallet.ContainsKey(id))
        return false;
    ExpectRescan(wallet);
    ImportKey(wallet, key);
    wallet.ledger.InvalidateAllTxCaches();
    // Writes the present name back: the label stays, while the address becomes one of the user's
    // own.
    SetLabel(wallet, id, wallet.addressBook.GetName(id));
    Rescan(wallet, wallet.chain.chainActive.Genesis());
    return true;
}
