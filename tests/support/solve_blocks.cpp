#include "chaindata/block.h"
#include "script/hex_forms.h"
#include "support/record_hex.h"

#include <iostream>
#include <string>

// varnex-test-miner: does the work for blocks that a test has put together. It reads the bytes of a block from each
// line, as hex, and prints the block's hash and its bytes with the right merkle root and nonce. miner.py calls it.
int main()
{
    for (std::string line; std::getline(std::cin, line);) {
        CBlock block;
        if (!BlockFromHex(block, line))
            return 1;
        block.hashMerkleRoot = block.FillMerkleCache();
        CBlockHead head = block;
        for (const uint256 target = uint256().FromCompact(head.nBits); head.GetHash() > target;)
            ++head.nNonce;
        static_cast<CBlockHead&>(block) = head;
        std::cout << head.GetHash().ToHex() << ' ' << HexOf(block) << std::endl;
    }
}
