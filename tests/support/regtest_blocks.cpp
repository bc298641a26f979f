#include "chaindata/chain_params.h"
#include "foundation/text.h"
#include "support/block_maker.h"
#include "support/record_hex.h"
#include "validation/proof_of_work.h"

#include <cstdio>

// varnex-test-blocks COUNT SPACING FORK SEED: makes the blocks 1 to COUNT of a chain of the regression-test network, at
// least so many seconds after each other, and prints the hash and the bytes of each on a line. The same numbers make
// the same blocks. Chains with other seeds share the blocks up to the height FORK. nodes.py calls it.

namespace {

// The work that a block takes depends on when the blocks before it came, and not in a steady way: a second more or less
// can make it a thousand times as much. This is the spacing after which the next block takes the least.
uint32_t ChooseSpacing(const CBlockIndex& indexPrev, uint32_t nMinSpacing)
{
    CBlockIndex index;
    index.pprev = const_cast<CBlockIndex*>(&indexPrev);
    index.nHeight = indexPrev.nHeight + 1;
    index.nBits = GetNextTargetBits(&indexPrev);
    uint256 easiest;
    uint32_t nBest = nMinSpacing;
    for (uint32_t nSpacing = nMinSpacing; nSpacing < nMinSpacing + 300; ++nSpacing) {
        index.nTime = indexPrev.nTime + nSpacing;
        const uint256 target = uint256().FromCompact(GetNextTargetBits(&index));
        if (target > easiest) {
            easiest = target;
            nBest = nSpacing;
        }
    }
    return nBest;
}

} // namespace

int main(int argc, char* argv[])
{
    if (argc != 5) {
        std::fputs("Usage: varnex-test-blocks COUNT SPACING FORK SEED\n", stderr);
        return 1;
    }
    const int nBlocks = ToInt(argv[1]);
    const auto nMinSpacing = static_cast<uint32_t>(ToInt(argv[2]));
    const int nForkHeight = ToInt(argv[3]);

    SelectNetworkParams(NET_REGTEST);
    CTestBlockMaker maker;
    uint256 hash = Params().HashGenesisBlock();
    for (int nHeight = 1; nHeight <= nBlocks; ++nHeight) {
        if (nHeight == nForkHeight + 1)
            maker.nSeed = static_cast<uint32_t>(ToInt(argv[4]));
        const uint32_t nSpacing =
            nHeight < Params().GetLastPowHeight() ? ChooseSpacing(*maker.Find(hash), nMinSpacing) : nMinSpacing;
        const std::shared_ptr<const CBlock> pblock = maker.Make(hash, {}, nSpacing);
        hash = pblock->GetHash();
        std::printf("%s %s\n", hash.ToText().c_str(), HexOf(*pblock).c_str());
    }
}
