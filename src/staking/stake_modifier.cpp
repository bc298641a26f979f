#include "staking/stake_modifier.h"

#include "chaindata/chain_params.h"
#include "chainstate/block_index.h"
#include "foundation/assertion.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/options.h"
#include "hashing/hashing_stream.h"

#include <algorithm>
#include <map>
#include <span>
#include <string>
#include <tuple>
#include <vector>

namespace {

constexpr int64_t kSecondsInInterval = 60; // between two modifiers
constexpr int kBits = 64;                  // of a modifier, each from another block

// Of the block after the first one. All later modifiers hang on it, so it never changes.
constexpr uint64_t kFirstStakeModifier = 0x5661726e65783031;

// By height. There will be some when there is a chain.
const std::map<int32_t, uint32_t> mapChecksumCheckpoints;

// How much later a block may be than for the bit before. The sections grow from 20 to 60 seconds.
constexpr int64_t GetModifierSelectionSection(int nSection)
{
    return kSecondsInInterval * 63 / (63 + 2 * (63 - nSection));
}

constexpr int64_t SumOfSections()
{
    int64_t nSum = 0;
    for (int nSection = 0; nSection < kBits; ++nSection)
        nSum += GetModifierSelectionSection(nSection);
    return nSum;
}
static_assert(SumOfSections() == STAKE_MODIFIER_SELECTION_INTERVAL);

// Log lines about every step, for who compares two nodes.
bool IsPrintingWanted()
{
    return GetArgFlag("-printstakemodifier", false);
}

std::string TimeText(int64_t nTime)
{
    return FormatDateTime("%Y-%m-%d %H:%M:%S", nTime);
}

uint32_t GetStakeEntropyBit(const CBlockIndex& index)
{
    return static_cast<uint32_t>(index.GetBlockHash().Low64() & 1);
}

void LogEntropyBit(const CBlockIndex& index)
{
    LogFormat("GetStakeEntropyBit: nHeight=%u hashBlock=%s nEntropyBit=%u\n", index.nHeight,
              index.GetBlockHash().ToHex(), GetStakeEntropyBit(index));
}

struct CCandidate
{
    const CBlockIndex* pindex;
    uint256 hashSelection;
};

uint256 SelectionHash(const CBlockIndex& index, const uint256& hashProof, uint64_t nModifierPrev)
{
    CHashingStream stream(STREAM_HASH, 0);
    stream << hashProof << nModifierPrev;
    // The shift makes sure that staked blocks are preferred.
    return index.IsStakeBlock() ? stream.GetHash() >> 32 : stream.GetHash();
}

// The blocks up to `indexPrev` that are not before a time, ordered by time.
std::vector<CCandidate> CollectCandidates(const CBlockIndex& indexPrev, int64_t nTimeStart, uint64_t nModifierPrev)
{
    std::vector<CCandidate> vCandidates;
    vCandidates.reserve(kBits);
    for (const CBlockIndex* pindex = &indexPrev; pindex != nullptr && pindex->nTime >= nTimeStart;
         pindex = pindex->pprev)
        vCandidates.push_back({pindex, {}});
    std::sort(vCandidates.begin(), vCandidates.end(), [](const CCandidate& a, const CCandidate& b) {
        return std::tie(a.pindex->nTime, a.pindex->GetBlockHash()) <
               std::tie(b.pindex->nTime, b.pindex->GetBlockHash());
    });

    // The earliest decides for all.
    const bool fUpgraded = vCandidates.front().pindex->nHeight >= Params().GetStakeModifierUpgradeHeight();
    for (CCandidate& candidate : vCandidates) {
        const CBlockIndex& index = *candidate.pindex;
        const uint256 hashProof = index.IsStakeBlock() && !fUpgraded ? uint256() : index.GetBlockHash();
        candidate.hashSelection = SelectionHash(index, hashProof, nModifierPrev);
    }
    return vCandidates;
}

// The lowest selection hash up to the stop time wins. The first candidate takes part even when it is later.
std::vector<CCandidate>::iterator SelectBlockFromCandidates(std::vector<CCandidate>& vCandidates, int64_t nTimeStop)
{
    auto best = vCandidates.begin();
    for (auto it = best + 1; it != vCandidates.end() && it->pindex->nTime <= nTimeStop; ++it)
        if (it->hashSelection < best->hashSelection)
            best = it;
    return best;
}

// Draws the blocks since `nHeightFirst`: "-" mined or "=" staked, and "W" or "S" when they were selected.
void LogSelection(const CBlockIndex& indexPrev, int32_t nHeightFirst, std::span<const CBlockIndex* const> vSelected)
{
    std::string strMap(static_cast<size_t>(indexPrev.nHeight - nHeightFirst + 1), '-');
    const auto place = [&](const CBlockIndex& index) -> char& {
        return strMap[static_cast<size_t>(index.nHeight - nHeightFirst)];
    };
    for (const CBlockIndex* pindex = &indexPrev; pindex != nullptr && pindex->nHeight >= nHeightFirst;
         pindex = pindex->pprev)
        if (pindex->IsStakeBlock())
            place(*pindex) = '=';
    for (const CBlockIndex* pindex : vSelected)
        place(*pindex) = pindex->IsStakeBlock() ? 'S' : 'W';
    LogFormat("ComputeNextStakeModifier: selection height [%d, %d] map %s\n", nHeightFirst, indexPrev.nHeight, strMap);
}

uint64_t GenerateStakeModifier(const CBlockIndex& indexPrev, uint64_t nModifierPrev, bool fPrint)
{
    int64_t nTimeStop = indexPrev.nTime / kSecondsInInterval * kSecondsInInterval - STAKE_MODIFIER_SELECTION_INTERVAL;
    std::vector<CCandidate> vCandidates = CollectCandidates(indexPrev, nTimeStop, nModifierPrev);
    const int32_t nHeightFirst = indexPrev.nHeight - static_cast<int32_t>(vCandidates.size()) + 1;

    uint64_t nModifier = 0;
    std::vector<const CBlockIndex*> vSelected;
    for (int nRound = 0; nRound < kBits && !vCandidates.empty(); ++nRound) {
        nTimeStop += GetModifierSelectionSection(nRound);
        const auto it = SelectBlockFromCandidates(vCandidates, nTimeStop);
        const CBlockIndex& selected = *it->pindex;
        nModifier |= uint64_t{GetStakeEntropyBit(selected)} << nRound;
        if (fPrint) {
            LogFormat("SelectBlockFromCandidates: selection hash=%s\n", it->hashSelection.ToHex());
            LogEntropyBit(selected);
            LogFormat("ComputeNextStakeModifier: selected round %d stop=%s height=%d bit=%d\n", nRound,
                      TimeText(nTimeStop), selected.nHeight, GetStakeEntropyBit(selected));
            vSelected.push_back(&selected);
        }
        vCandidates.erase(it);
    }
    if (fPrint) {
        LogSelection(indexPrev, nHeightFirst, vSelected);
        LogFormat("ComputeNextStakeModifier: new modifier=%s time=%s\n", std::to_string(nModifier),
                  TimeText(indexPrev.nTime));
    }
    return nModifier;
}

bool HasGenerated(const CBlockIndex& index)
{
    return (index.nStakeFlags & STAKE_FLAG_MODIFIER_GENERATED) != 0;
}

struct CStakeModifier
{
    uint64_t nValue = 0;
    bool fGenerated = false; // or inherited from the block before
};

CStakeModifier ComputeNextStakeModifier(const CBlockIndex& indexPrev, bool fPrint)
{
    if (indexPrev.nHeight == 0)
        return {kFirstStakeModifier, true};

    const CBlockIndex* pindexLast = &indexPrev;
    while (pindexLast->pprev != nullptr && !HasGenerated(*pindexLast))
        pindexLast = pindexLast->pprev;
    if (!HasGenerated(*pindexLast)) { // the second block has one: the index is damaged
        ReportError("GetLastStakeModifier: no generation at genesis block");
        ReportError("ComputeNextStakeModifier: unable to get last modifier");
        return {};
    }
    if (fPrint)
        LogFormat("ComputeNextStakeModifier: prev modifier= %s time=%s\n",
                  std::to_string(pindexLast->nStakeModifierValue), TimeText(pindexLast->nTime));
    if (pindexLast->nTime / kSecondsInInterval >= indexPrev.nTime / kSecondsInInterval)
        return {pindexLast->nStakeModifierValue, false};
    return {GenerateStakeModifier(indexPrev, pindexLast->nStakeModifierValue, fPrint), true};
}

// Sums up the stakes and modifiers of all blocks up to this one.
uint32_t ComputeStakeModifierChecksum(const CBlockIndex& index)
{
    CHashingStream stream(STREAM_HASH, 0);
    stream << index.pprev->nStakeModifierChecksum << index.nStakeFlags << index.hashProofOfStake
           << index.nStakeModifierValue;
    return static_cast<uint32_t>((stream.GetHash() >> 224).Low64());
}

bool MatchesStakeModifierCheckpoint(int32_t nHeight, uint32_t nChecksum)
{
    const auto it = mapChecksumCheckpoints.find(nHeight);
    return it == mapChecksumCheckpoints.end() || it->second == nChecksum;
}

} // namespace

void SetStakeFields(CBlockIndex& index)
{
    ASSERT(index.pprev != nullptr);
    const bool fPrint = IsPrintingWanted();
    if (fPrint)
        LogEntropyBit(index);
    if (GetStakeEntropyBit(index))
        index.nStakeFlags |= STAKE_FLAG_ENTROPY_BIT;

    const CStakeModifier modifier = ComputeNextStakeModifier(*index.pprev, fPrint);
    index.nStakeModifierValue = modifier.nValue;
    if (modifier.fGenerated)
        index.nStakeFlags |= STAKE_FLAG_MODIFIER_GENERATED;

    index.nStakeModifierChecksum = ComputeStakeModifierChecksum(index);
    if (!MatchesStakeModifierCheckpoint(index.nHeight, index.nStakeModifierChecksum))
        LogFormat("AddToBlockIndex() : Rejected by stake modifier checkpoint height=%d, modifier=%s \n", index.nHeight,
                  std::to_string(index.nStakeModifierValue));
}
