/*
 * Finds a coin of the wallet that can make the next block, then builds and signs what that block
 * needs. FindStake searches the candidates that RefreshCandidates has gathered, and holds no lock
 * meanwhile; MakeCoinStake takes the locks again and turns the find into a signed transaction. The
 * coin may be gone by then, so BuildCoinStake checks it anew. NoteOwnBlock remembers the coin and
 * time of a block, and FindStake counts these to limit repeats. Where both locks are taken,
 * cs_main comes before cs_wallet.
 */
#include "wallet/staking.h"

#include "chaindata/chain_params.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/options.h"
#include "foundation/settings.h"
#include "foundation/version.h"
#include "script/block_signature.h"
#include "script/signature_checker.h"
#include "script/signing.h"
#include "script/standard.h"
#include "staking/proof_of_stake.h"
#include "validation/chain_state.h"
#include "wallet/key_pool.h"
#include "wallet/wallet.h"
#include "wallet/wallet_database.h"
#include "wallet/wallet_ledger.h"

#include <algorithm>

namespace {

constexpr int64_t kStakeMinAge = 3'600; // seconds
constexpr int kStakeMinDepth = 10;
constexpr size_t kMaxCoinStakeSize = 150'000;
constexpr CAmount kCent = 1'000'000;
constexpr uint32_t kRememberedSeconds = 3'600; // the network's time may go back

// A reserved key of the wallet's pool.
class CReservedKey : public CMinerKey
{
public:
    explicit CReservedKey(CWallet& wallet) : reservation(wallet) {}
    bool Reserve(CPubKey& pubkey) override { return reservation.Reserve(pubkey); }
    bool Keep() override { return reservation.Keep(); }
    void Return() override { reservation.Return(); }

private:
    CPoolKeyReservation reservation;
};

// For who wonders what becomes of the coins.
template<typename... Args>
void LogCoinStake(textformat::Text<sizeof...(Args)> format, const Args&... args)
{
    if (fDebugEnabled && GetArgFlag("-printcoinstake", false))
        LogFormat(format, args...);
}

// What the first output of a stake with this coin pays to. The block is signed with its key, which it must show. Empty
// when the coin cannot stake.
CScript StakeScriptFor(const CWallet& wallet, const CScript& scriptPubKey, OutputScriptKind& kind)
{
    ScriptSolutions solutions;
    if (!MatchScriptTemplate(scriptPubKey, kind, solutions))
        return {};
    // This script shows the key already, so the stake pays to it unchanged.
    if (kind == OUTPUT_PUBKEY)
        return scriptPubKey;
    if (kind != OUTPUT_PUBKEYHASH) {
        LogCoinStake("CreateCoinStake : no support for kernel type=%d\n", kind);
        return {};
    }
    // The coin names only a hash. The wallet has to know the key behind it, and the new script
    // carries that key in full.
    CPubKey pubkey;
    if (!wallet.FindPubKey(CKeyID(num160(solutions[0])), pubkey)) {
        LogCoinStake("CreateCoinStake : failed to get key for kernel type=%d\n", kind);
        return {};
    }
    return CScript() << pubkey << OP_CHECKSIG;
}

} // namespace

std::unique_ptr<CMinerKey> CWalletStaker::NewMinerKey()
{
    return std::make_unique<CReservedKey>(wallet);
}

bool CWalletStaker::IsLocked() const
{
    return wallet.IsLocked();
}

CAmount CWalletStaker::GetBalance() const
{
    return wallet.GetBalance();
}

CAmount CWalletStaker::GetReserveBalance() const
{
    LOCK(wallet.cs_wallet);
    return wallet.settings.nReserveBalance;
}

uint32_t CWalletStaker::GetStakeHashInterval() const
{
    LOCK(wallet.cs_wallet);
    return wallet.nStakeHashInterval;
}

bool CWalletStaker::MintableCoins() const
{
    LOCK(cs_main);
    LOCK(wallet.cs_wallet);
    wallet.settings.RestoreReserve();
    // A balance equal to the reserve leaves nothing to stake. True promises no candidate: depth,
    // held coins and the kind of script are tested in RefreshCandidates, not here.
    if (wallet.GetBalance() <= wallet.settings.nReserveBalance)
        return false;
    const int64_t nNow = GetNetworkAdjustedTime();
    return std::ranges::any_of(wallet.ledger.ListAvailableOutputs(), [nNow](const COutput& output) {
        return output.fSpendable && nNow - output.tx->GetTxTime() > kStakeMinAge;
    });
}

void CWalletStaker::RefreshCandidates()
{
    cs_main.AssertHeld();
    wallet.cs_wallet.AssertHeld();
    const int64_t nNow = GetNetworkAdjustedTime();
    // What may be staked without touching the reserve; each coin taken lowers it. With a balance
    // of 1000 and a reserve of 300 it starts at 700: of coins of 500, 400 and 150, the first
    // leaves 200, the second is passed over, the third leaves 50. Below 0 no coin fits.
    CAmount nLeft = wallet.GetBalance() - wallet.settings.nReserveBalance;
    vCandidates.clear();
    const std::set<COutPoint> held = wallet.ledger.ListHeldCoins();
    for (const COutput& output : wallet.ledger.ListAvailableOutputs({.type = OUTPUTS_STAKABLE})) {
        const CWalletTx& wtx = *output.tx;
        const CTxOut& txout = wtx.vout[static_cast<size_t>(output.i)];
        const CBlockIndex* pindexFrom = nullptr;
        OutputScriptKind kind;
        // GetBlockDepth has to be asked before a coin is taken, as it also fills in pindexFrom,
        // which FindStake follows without a test for null.
        if (!output.fSpendable || txout.nValue > nLeft || nNow - wtx.GetTxTime() < kStakeMinAge ||
            output.nDepth < kStakeMinDepth || IsMine(wallet, txout.scriptPubKey) != OWN_SPENDABLE ||
            // A payment to the hash of a key of ours can stake: to compute the key for each would take seconds.
            (!txout.scriptPubKey.IsKeyHashPayment() && StakeScriptFor(wallet, txout.scriptPubKey, kind).empty()) ||
            held.contains(output.GetOutPoint()) || wtx.GetBlockDepth(&pindexFrom) == 0)
            continue;
        vCandidates.push_back({output.GetOutPoint(), txout, pindexFrom});
        nLeft -= txout.nValue;
    }
    // By the local clock, as FindStake measures the age of the list with the same one; only the
    // age of coins goes by the network's time.
    nCandidatesTime = GetTime();
}

std::optional<CStakingWallet::CStake> CWalletStaker::FindStake(const CBlockIndex& indexPrev, uint32_t nBits,
                                                               uint32_t nTime)
{
    // Copied under the lock, because the search below runs without one.
    uint32_t nDrift;
    {
        LOCK(cs_main);
        LOCK(wallet.cs_wallet);
        if (wallet.chain.fImporting || wallet.chain.reindexing)
            return std::nullopt; // the block would follow an old one, with a coin that may be spent since
        nDrift = wallet.nStakeHashDrift;
        wallet.settings.RestoreReserve();
        const int64_t nAge = GetTime() - nCandidatesTime; // below 0 after the clock was set back
        // A time of 0, as at the start and after MakeCoinStake, makes the age the whole clock
        // reading, far above the 300 seconds allowed by default.
        if (nAge < 0 || nAge > wallet.nStakeCandidateRefreshSeconds)
            RefreshCandidates();
    }
    if (nTime <= indexPrev.nTime)
        return std::nullopt; // the tip is dated ahead: its time has to come first
    // At an nTime of 10'000, stakes dated before 6'400 are forgotten.
    std::erase_if(vLastStakes, [nTime](const auto& stake) { return stake.second < nTime - kRememberedSeconds; });
    for (const CStakedOutput& candidate : vCandidates) {
        // The list may be minutes old. The coin's block must be an ancestor of indexPrev itself,
        // so the block found at its height is compared, not just the height.
        if (indexPrev.AncestorAt(candidate.pindexFrom->nHeight) != candidate.pindexFrom)
            continue; // another branch has won since
        const auto nFound = FindStakeTime(candidate, indexPrev, nBits, nTime, nDrift);
        // The time must be later than the median, not equal to it. The same coin at the same time
        // may come again until MAX_BLOCKS_OF_STAKE blocks with it are remembered; after that the
        // search moves on to the next candidate. The first that passes wins.
        if (nFound && *nFound > indexPrev.GetMedianTimePast() &&
            std::ranges::count(vLastStakes, std::pair(candidate.prevout, *nFound)) < MAX_BLOCKS_OF_STAKE) {
            LogCoinStake("CreateCoinStake : kernel found\n");
            return CStake{candidate, *nFound};
        }
    }
    return std::nullopt;
}

std::shared_ptr<const COutPoint>
CWalletStaker::MakeCoinStake(const CStake& stake, CAmount nReward,
                             const std::function<void(CMutableTransaction&)>& addPayees, CMutableTransaction& tx)
{
    LOCK(cs_main);
    LOCK(wallet.cs_wallet);
    // Whether this try succeeds or not, the next FindStake gathers its candidates afresh.
    nCandidatesTime = 0;
    // Cleared before building, so that after a failure no coin stays marked.
    wallet.ledger.SetCoinBeingStaked(nullptr); // by an earlier try
    if (!BuildCoinStake(stake, nReward, addPayees, tx))
        return nullptr;
    const auto staked = std::make_shared<const COutPoint>(stake.kernel.prevout);
    wallet.ledger.SetCoinBeingStaked(staked);
    return staked;
}

// Fills tx from scratch. After false it may be half built or unsigned and must not be used.
bool CWalletStaker::BuildCoinStake(const CStake& stake, CAmount nReward,
                                   const std::function<void(CMutableTransaction&)>& addPayees,
                                   CMutableTransaction& tx) const
{
    cs_main.AssertHeld();
    wallet.cs_wallet.AssertHeld();
    const CStakedOutput& kernel = stake.kernel;
    // FindStake let go of the locks, so since then the coin may have been spent, locked or held,
    // or the balance may have dropped too near the reserve.
    if (wallet.ledger.IsSpent(kernel.prevout.hash, kernel.prevout.n) || wallet.ledger.IsLockedCoin(kernel.prevout) ||
        wallet.ledger.ListHeldCoins().contains(kernel.prevout) ||
        kernel.txout.nValue > wallet.GetBalance() - wallet.settings.nReserveBalance)
        return false;

    OutputScriptKind kind;
    const CScript scriptStake = StakeScriptFor(wallet, kernel.txout.scriptPubKey, kind);
    if (scriptStake.empty())
        return false;
    LogCoinStake("CreateCoinStake : parsed kernel type=%d\n", kind);

    const CAmount nTotal = kernel.txout.nValue + nReward;
    tx.vin = {CTxIn(kernel.prevout)};
    // The empty output at index 0 marks a coinstake; the coin and its reward go to index 1.
    tx.vout = {CTxOut(0, {}), CTxOut(nTotal, scriptStake)};
    // Two smaller coins find a block more steadily than a large one.
    const uint64_t nMaxCoins = static_cast<uint64_t>(Params().GetMaxMoney() / UNITS_PER_COIN);
    // At the default of 2000, a total of 4000 coins stays whole, since its half has to exceed the
    // threshold. The cap at nMaxCoins keeps the multiplication from overflowing when a user sets a
    // huge threshold.
    if (static_cast<uint64_t>(nTotal / 2) > std::min(wallet.nStakeSplitThreshold, nMaxCoins) * UNITS_PER_COIN) {
        // The first half is rounded down to a multiple of kCent and the second takes the rest, so
        // nothing is lost. With a threshold of 0, a total of 9'500'001 gives 4'000'000 and
        // 5'500'001.
        tx.vout[1].nValue = nTotal / 2 / kCent * kCent;
        tx.vout.emplace_back(nTotal - tx.vout[1].nValue, scriptStake);
    }
    LogCoinStake("CreateCoinStake : added kernel type=%d\n", kind);
    // Must come before signing: SIGHASH_ALL covers all outputs, and a payee added later would make
    // the signature invalid.
    addPayees(tx);
    if (!SignTxInput(wallet, kernel.txout.scriptPubKey, tx, 0, SIGHASH_ALL))
        return ReportError("CreateCoinStake : failed to sign coinstake");
    return SerialSizeOf(tx, STREAM_NETWORK, PROTOCOL_VERSION) < kMaxCoinStakeSize ||
           ReportError("CreateCoinStake : exceeded coinstake size limit");
}

bool CWalletStaker::SignBlock(CBlock& block)
{
    return SignWithStakeKey(block, wallet);
}

void CWalletStaker::NoteOwnBlock(const CBlock& block)
{
    // BuildCoinStake puts the staked coin into the first input, so this is the pair that FindStake
    // counts. The list belongs to the staking thread and needs no lock; the ledger below does.
    if (block.IsStakeBlock())
        vLastStakes.emplace_back(block.vtx[1].vin[0].prevout, block.nTime);
    LOCK(wallet.cs_wallet);
    wallet.ledger.CountRelayRequests(block.GetHash());
}

bool CWallet::SetStakeSplitThreshold(uint64_t nThreshold)
{
    LOCK(cs_wallet);
    // Set before it is written, so the next stake uses it even if the record fails.
    nStakeSplitThreshold = nThreshold;
    return writer.WriteRecord([&](CWalletDB& db) { return db.WriteStakeSplitThreshold(nThreshold); });
}
