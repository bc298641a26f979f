#include "chaindata/chain_params.h"
#include "foundation/text.h"
#include "support/block_maker.h"
#include "support/record_hex.h"

#include <cstdio>

// varnex-test-blocks COUNT SPACING FORK SEED: makes the blocks 1 to COUNT of a chain of the regression-test network, at
// least so many seconds after each other, and prints the hash and the bytes of each on a line. The same numbers make
// the same blocks. Chains with other seeds share the blocks up to the height FORK. nodes.py calls it.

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
        const std::shared_ptr<const CBlock> pblock = maker.Make(hash, {}, maker.ChooseSpacing(hash, nMinSpacing));
        hash = pblock->GetHash();
        std::printf("%s %s\n", hash.ToText().c_str(), HexOf(*pblock).c_str());
    }
}
