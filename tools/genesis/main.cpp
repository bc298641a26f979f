/*
 * Searches the nonce for the first block of each of three networks and prints each result as a row
 * of a C++ table. The main function takes the header of a block, has all threads search for its
 * nonce, puts that into the header and only then prints the hash. The networks take their turns,
 * and the first one without a nonce ends the program with 1, after the rows that are already
 * printed.
 */
#include "chaindata/chain_params.h"
#include "foundation/format.h"

#include <algorithm>
#include <atomic>
#include <iostream>
#include <string_view>
#include <thread>
#include <vector>

// A raw string, so the backslashes in the commands reach the reader as they stand here.
static constexpr char kHelp[] =
    R"(varnex-genesis: does the proof of work of the first block of each network.

It prints the rows of the table kGenesisBlocks in src/chaindata/chain_params.cpp. They change with everything
that goes into those blocks: their time and target, the message, and the key that the output names.

To launch a public network:

1. Make a key pair for alerts and one for sporks on a machine that you trust, and keep the files secret:
       openssl ecparam -name secp256k1 -genkey -noout -out alert.pem
       openssl ec -in alert.pem -pubout -outform DER | tail -c 65 | od -An -v -tx1 | tr -d ' \n'
   The second line prints the public half.
2. In src/chaindata/chain_params.cpp, put the public halves into kMainAlertKey and kMainSporkKey, an address of
   yours into kMainCollateralCheckAddress, your seeds into vDnsSeeds, and the time of the launch into the first
   row of kGenesisBlocks.
3. In src/foundation/CMakeLists.txt, empty VARNEX_DEFAULT_PEERS. New configuration files tell nodes to connect to
   these addresses alone: such a node does not ask your seeds, and nobody can connect to it.
4. Build and run this program, replace the rows of the table by what it prints, and build again. A program whose
   table does not fit its blocks stops with an assertion as soon as it selects the network.
5. Once masternodes run, switch on what the community decides about: until then no budget is paid, though people can
   pay the fees for proposals. This prints the private half of the key for sporks as nodes read it:
       openssl ec -in spork.pem -outform DER | python3 -c 'if True:
       import hashlib, sys
       data = b"\x2e" + sys.stdin.buffer.read()[7:39]
       data += hashlib.sha256(hashlib.sha256(data).digest()).digest()[:4]
       number, text = int.from_bytes(data, "big"), ""
       while number:
           number, digit = divmod(number, 58)
           text = "123456789ABCDEFGHJKLMNPQRSTUVWXYZabcdefghijkmnopqrstuvwxyz"[digit] + text
       print(text)'
   A node whose varnex.conf has it as sporkkey=KEY, and which has peers, tells the network:
       varnex-cli spork SPORK_8_MASTERNODE_PAYMENT_ENFORCEMENT 1
       varnex-cli spork SPORK_9_MASTERNODE_BUDGET_ENFORCEMENT 1
       varnex-cli spork SPORK_13_ENABLE_SUPERBLOCKS 1
)";

// The smallest nonce whose hash is at or below the header's target; 2^32 when there is none.
static uint64_t FindNonce(const CBlockHead& head)
{
    const uint256 target = uint256().FromCompact(head.nBits);
    // The library may answer 0 when it does not know the number of cores.
    const unsigned nThreads = std::max(1U, std::thread::hardware_concurrency());
    // One more than the largest nonce of 32 bits: it bounds the search and, if it stays, says that
    // there is none.
    std::atomic<uint64_t> nFound{uint64_t{1} << 32};
    const auto search = [&](uint64_t nNonce, CBlockHead candidate) {
        // Each thread takes its own share: of four, the second tries 1, 5, 9 and so on. A find
        // only lowers the bound, so the others still try what is smaller, which makes the result
        // the smallest. With 64 bits the counter passes 2^32 instead of starting again at 0.
        for (; nNonce < nFound; nNonce += nThreads) {
            candidate.nNonce = static_cast<uint32_t>(nNonce);
            if (candidate.GetHash() > target)
                continue;
            // A failed exchange loads the present value into nBest. If 9 is found but another
            // thread has stored 5 meanwhile, 9 < 5 ends the loop and 5 stays.
            for (uint64_t nBest = nFound; nNonce < nBest && !nFound.compare_exchange_weak(nBest, nNonce);)
                ;
        }
    };
    std::vector<std::jthread> threads;
    for (unsigned i = 0; i < nThreads; ++i)
        threads.emplace_back(search, i, head);
    // Destroying a jthread joins it. This must come before the return, which would otherwise read
    // nFound while threads still search.
    threads.clear();
    return nFound;
}

int main(int argc, char* argv[])
{
    if (argc > 1) {
        // Asked for, the help is a success on standard output; any other argument gets it as an
        // error, with 2.
        const bool fHelp = std::string_view(argv[1]) == "--help";
        (fHelp ? std::cout : std::cerr) << kHelp;
        return fHelp ? 0 : 2;
    }
    for (const NetworkId network : {NET_MAIN, NET_TESTNET, NET_REGTEST}) {
        CBlockHead head = MakeGenesisBlock(network);
        const uint64_t nNonce = FindNonce(head);
        if (nNonce > 0xffffffff) {
            std::cerr << "No nonce reaches the target of this time: choose another one.\n";
            return 1;
        }
        // The search worked on copies, so the hash below is right only once the nonce is in this
        // header.
        head.nNonce = static_cast<uint32_t>(nNonce);
        std::cout << FormatString("    {%u, 0x%08x, %u, \"0x%s\"},\n", head.nTime, head.nBits, head.nNonce,
                                  head.GetHash().ToText());
    }
}
