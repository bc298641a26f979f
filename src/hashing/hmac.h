#pragma once

#include "foundation/secure_memory.h"
#include "hashing/sha256.h"
#include "hashing/sha512.h"

// HMAC: a digest that only those who know the key can compute. Keyed once, it gives one code. It wipes
// itself, since the key can be a secret.
template<typename Hasher>
class CHmacHasher
{
public:
    static constexpr size_t OUTPUT_SIZE = Hasher::OUTPUT_SIZE;

    CHmacHasher(const unsigned char* key, size_t length)
    {
        unsigned char block[Hasher::BLOCK_SIZE] = {};
        if (length > sizeof block) {
            inner.Write(key, length).Finish(block);
            inner.Reset();
        } else {
            std::copy_n(key, length, block);
        }
        for (unsigned char& byte : block)
            byte ^= 0x36;
        inner.Write(block, sizeof block);
        for (unsigned char& byte : block)
            byte ^= 0x36 ^ 0x5c;
        outer.Write(block, sizeof block);
        CleanseMemory(block, sizeof block);
    }
    CHmacHasher(const CHmacHasher&) = default;
    CHmacHasher& operator=(const CHmacHasher&) = default;
    ~CHmacHasher()
    {
        CleanseMemory(&outer, sizeof outer);
        CleanseMemory(&inner, sizeof inner);
    }

    CHmacHasher& Write(const unsigned char* data, size_t length)
    {
        inner.Write(data, length);
        return *this;
    }
    CHmacHasher& Write(std::span<const unsigned char> data) { return Write(data.data(), data.size()); }

    // Writes the OUTPUT_SIZE bytes of the code.
    void Finish(unsigned char* out)
    {
        inner.Finish(out);
        outer.Write(out, OUTPUT_SIZE).Finish(out);
    }

private:
    Hasher outer;
    Hasher inner;
};

using CHmacSha256Hasher = CHmacHasher<CSha256Hasher>; // 32 bytes
using CHmacSha512Hasher = CHmacHasher<CSha512Hasher>; // 64 bytes
