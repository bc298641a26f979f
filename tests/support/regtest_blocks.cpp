#include "chaindata/chain_params.h"
#include "foundation/text.h"
#include "support/block_maker.h"
#include "support/record_hex.h"

#include <cstdio>

// varnex-test-blocks COUNT SPACING FORK SEED MORE: makes the blocks 1 to COUNT of a chain of the regression-test
// network, at least so many seconds after each other, and prints the hash and the bytes of each on a line. The same
// numbers make the same blocks. Chains with other seeds share the blocks up to the height FORK. With MORE, the last
// one, which has to be staked, creates so many coins beyond its reward. nodes.py calls it.

int main(int argc, char* argv[])
{
    if (argc != 6) {
        std::fputs("Usage: varnex-test-blocks COUNT SPACING FORK SEED MORE\n", stderr);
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
        const CAmount nMore = nHeight == nBlocks ? ToInt(argv[5]) * UNITS_PER_COIN : 0;
        const std::shared_ptr<const CBlock> pblock = nMore > 0
                                                         ? maker.MakeWithBudget(hash, nMore)
                                                         : maker.Make(hash, {}, maker.ChooseSpacing(hash, nMinSpacing));
        hash = pblock->GetHash();
        std::printf("%s %s\n", hash.ToText().c_str(), HexOf(*pblock).c_str());
    }
}
