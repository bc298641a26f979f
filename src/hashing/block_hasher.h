#pragma once

#include "hashing/message_blocks.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <span>

// An incremental hash function of the kind that digests whole blocks and ends with the message's length.
//
// Construct, Write any number of times, Finish once; Reset before the next message. A plain value: it owns
// no memory and may be copied half-way. `Algorithm` brings the numbers and the compression function.
template<typename Algorithm>
class CBlockHasher
{
public:
    static constexpr size_t BLOCK_SIZE = Algorithm::BLOCK_SIZE;
    static constexpr size_t OUTPUT_SIZE = sizeof(typename Algorithm::State);

    CBlockHasher() : state(Algorithm::INITIAL_STATE) {}

    CBlockHasher& Write(const unsigned char* data, size_t length)
    {
        size_t fill = byteCount % BLOCK_SIZE;
        byteCount += length;
        FeedRunsOfBlocks(buffer.data(), fill, BLOCK_SIZE, data, length,
                         [this](const unsigned char* blocks, size_t n) { Algorithm::Compress(state, blocks, n); });
        return *this;
    }
    CBlockHasher& Write(std::span<const unsigned char> data) { return Write(data.data(), data.size()); }

    // Writes the OUTPUT_SIZE bytes of the digest.
    void Finish(unsigned char* out)
    {
        size_t fill = byteCount % BLOCK_SIZE;
        buffer[fill++] = 0x80;
        if (fill > BLOCK_SIZE - Algorithm::LENGTH_SIZE) {
            std::fill(buffer.begin() + fill, buffer.end(), 0);
            Algorithm::Compress(state, buffer.data(), 1);
            fill = 0;
        }
        std::fill(buffer.begin() + fill, buffer.end(), 0);
        WriteWord(buffer.data() + BLOCK_SIZE - 8, byteCount * 8);
        Algorithm::Compress(state, buffer.data(), 1);
        for (const auto word : state) {
            WriteWord(out, word);
            out += sizeof word;
        }
    }

    CBlockHasher& Reset()
    {
        state = Algorithm::INITIAL_STATE;
        byteCount = 0;
        return *this;
    }

private:
    template<typename Word>
    static void WriteWord(unsigned char* out, Word word)
    {
        if constexpr (Algorithm::ORDER == std::endian::big)
            WriteBigEndian(out, word);
        else
            WriteLittleEndian(out, word);
    }

    typename Algorithm::State state;
    std::array<unsigned char, BLOCK_SIZE> buffer; // the first `byteCount` modulo BLOCK_SIZE bytes wait here
    uint64_t byteCount = 0;
};
