/*
 * Checks Bip32ChildHash against published chain codes, for one hardened and one normal child. The
 * second case starts from the chain code that the first one yields.
 */
#include "hashing/bip32_hash.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

// uint256 reads its text with the last byte first, while BIP32 prints bytes in the order they are
// hashed, so they are turned round.
uint256 InMemoryOrder(const char* hex)
{
    uint256 bytes(hex);
    std::reverse(bytes.begin(), bytes.end());
    return bytes;
}

} // namespace

// The chain codes of m/0' and m/0'/1 in the first test vector of BIP32.
TEST(Bip32ChildHash, DerivesThePublishedChainCodes)
{
    const struct
    {
        const char* parentChainCode;
        uint32_t nChild;
        unsigned char header;
        const char* keyData;
        const char* chainCode;
    } cases[] = {
        {"873dff81c02f525623fd1fe5167eac3a55a049de3d314bb42ee227ffed37d508", 0x80000000, 0,
         "e8f32e723decf4051aefac8e2c93c9c5b214313817cdb01a1494b917c8436b35",
         "47fdacbd0f1097043b78c63c20c34ef4ed9a111d980047ad16282c7ae6236141"},
        {"47fdacbd0f1097043b78c63c20c34ef4ed9a111d980047ad16282c7ae6236141", 1, 3,
         "5a784662a4a20a65bf6aab9ae98a6c068a81c52e4b032c0fb5400c706cfccc56",
         "2a7857631386ba23dacac34180dd1983734e444fdbf774041578e9b6adb37c19"},
    };
    for (const auto& [parentChainCode, nChild, header, keyData, chainCode] : cases) {
        num512 out;
        Bip32ChildHash(InMemoryOrder(parentChainCode), nChild, header, InMemoryOrder(keyData).data(), out.data());
        // Skips 64 hex digits, the 32 bytes of the tweak, and compares only the chain code.
        EXPECT_EQ(out.ToHexInMemoryOrder().substr(64), chainCode) << nChild;
    }
}
