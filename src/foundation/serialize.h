#pragma once

#include "foundation/uint256.h"

#include <algorithm>
#include <array>
#include <concepts>
#include <cstdint>
#include <cstring>
#include <ios>
#include <map>
#include <set>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

// How every record becomes bytes and comes back: on the wire, on disk and under the hash functions.
//
// A stream offers write(data, n) or read(data, n), GetStreamType() and GetVersion(). A record names its
// fields once, in the order of their bytes:
//
//     struct COutPoint
//     {
//         uint256 hash;
//         uint32_t n;
//         SERIALIZE_FIELDS(hash, n)
//     };
//
// or, when fields depend on each other, has the members Serialize(stream) const and Unserialize(stream).
// Reading throws std::ios_base::failure. It never allocates much more than what has really arrived,
// whatever length the bytes announce.

// What a stream is for.
enum StreamType : int
{
    STREAM_NETWORK = 1,
    STREAM_DISK = 2,
    STREAM_HASH = 4,
};

// No length or count in a record may be larger.
inline constexpr uint64_t MAX_SIZE = 0x2000000;

// Memory that a length may claim before the bytes behind it have arrived.
inline constexpr size_t MAX_BLIND_ALLOCATION = 5'000'000;

[[noreturn]] void ThrowStreamFailure(const char* text);

template<typename Stream, typename T>
void Serialize(Stream& stream, const T& value);

template<typename Stream, typename T>
void Unserialize(Stream& stream, T&& value);

#define SERIALIZE_FIELDS(...)                                                                                          \
    template<typename Stream>                                                                                          \
    void Serialize(Stream& stream) const                                                                               \
    {                                                                                                                  \
        SerializeMany(stream, __VA_ARGS__);                                                                            \
    }                                                                                                                  \
    template<typename Stream>                                                                                          \
    void Unserialize(Stream& stream)                                                                                   \
    {                                                                                                                  \
        UnserializeMany(stream, __VA_ARGS__);                                                                          \
    }

template<typename Stream, typename... Fields>
void SerializeMany(Stream& stream, const Fields&... fields)
{
    (::Serialize(stream, fields), ...);
}

template<typename Stream, typename... Fields>
void UnserializeMany(Stream& stream, Fields&&... fields)
{
    (::Unserialize(stream, std::forward<Fields>(fields)), ...);
}

// Compact size: lengths and counts in 1, 3, 5 or 9 bytes.

inline constexpr unsigned CompactSizeLength(uint64_t n)
{
    return n < 253 ? 1 : n <= 0xffff ? 3 : n <= 0xffffffff ? 5 : 9;
}

template<typename Stream>
void PutCompactSize(Stream& stream, uint64_t n)
{
    unsigned char bytes[9];
    const unsigned nLength = CompactSizeLength(n);
    if (nLength == 1) {
        bytes[0] = static_cast<unsigned char>(n);
    } else {
        bytes[0] = nLength == 3 ? 0xfd : nLength == 5 ? 0xfe : 0xff;
        std::memcpy(bytes + 1, &n, nLength - 1);
    }
    stream.write(bytes, nLength);
}

// Accepts only the shortest form, and at most MAX_SIZE.
template<typename Stream>
uint64_t ReadCompactSize(Stream& stream)
{
    unsigned char first;
    stream.read(&first, 1);
    if (first < 253)
        return first;
    const unsigned nLength = 1U << (first - 252);
    uint64_t n = 0;
    stream.read(&n, nLength);
    if (CompactSizeLength(n) != nLength + 1)
        ThrowStreamFailure("non-canonical ReadCompactSize()");
    if (n > MAX_SIZE)
        ThrowStreamFailure("ReadCompactSize() : size too large");
    return n;
}

// Var-int: groups of 7 bits, most significant first. One is taken off at every split, so that each number
// has exactly one encoding. Numbers are never negative.

template<typename Stream, std::integral Int>
void PutVarInt(Stream& stream, Int value)
{
    auto n = static_cast<std::make_unsigned_t<Int>>(value);
    unsigned char bytes[(sizeof(Int) * 8 + 6) / 7];
    size_t nFirst = sizeof bytes;
    bytes[--nFirst] = n & 0x7f;
    while (n > 0x7f) {
        n = (n >> 7) - 1;
        bytes[--nFirst] = (n & 0x7f) | 0x80;
    }
    stream.write(bytes + nFirst, sizeof bytes - nFirst);
}

template<std::integral Int, typename Stream>
Int GetVarInt(Stream& stream)
{
    std::make_unsigned_t<Int> n = 0;
    for (;;) {
        unsigned char byte;
        stream.read(&byte, 1);
        n = (n << 7) | (byte & 0x7f);
        if ((byte & 0x80) == 0)
            return static_cast<Int>(n);
        ++n;
    }
}

// The encodings of the standard types.

namespace serialize_detail {

// Without a fixed type an enumeration has neither a fixed width nor room for whatever number a stranger sends.
template<typename T>
concept FixedEnum = std::is_enum_v<T> && requires { T{0}; };

template<typename T>
concept Number = std::integral<T> || FixedEnum<T> || std::same_as<T, float> || std::same_as<T, double>;

struct AnyStream;
template<typename T>
concept Record = requires(const T& value, AnyStream& stream) { value.template Serialize<AnyStream>(stream); };

template<unsigned BITS>
std::true_type IsFixedBytes(const base_uint<BITS>*);
template<size_t SIZE>
std::true_type IsFixedBytes(const std::array<unsigned char, SIZE>*);
template<size_t SIZE>
std::true_type IsFixedBytes(const std::array<char, SIZE>*);
std::false_type IsFixedBytes(const void*);

template<typename T, typename A>
std::true_type IsVector(const std::vector<T, A>*);
std::false_type IsVector(const void*);

template<typename A, typename B>
std::true_type IsPair(const std::pair<A, B>*);
std::false_type IsPair(const void*);

// Also true for what derives from the type.
template<typename T>
concept FixedBytes = decltype(IsFixedBytes(static_cast<T*>(nullptr)))::value;
template<typename T>
concept Vector = decltype(IsVector(static_cast<T*>(nullptr)))::value;
template<typename T>
concept Pair = decltype(IsPair(static_cast<T*>(nullptr)))::value;

// Strings, vectors of bytes, and what resembles them, such as a script.
template<typename T>
concept Bytes = std::integral<typename T::value_type> && sizeof(typename T::value_type) == 1 &&
                !std::same_as<typename T::value_type, bool> && requires(T& bytes) {
                    bytes.data();
                    bytes.resize(1);
                };

// Sets and maps.
template<typename T>
concept OrderedContainer = requires { typename T::key_compare; };

// What a set or map holds, but writable.
template<typename T>
struct ReadableElement
{
    using type = T;
};
template<typename A, typename B>
struct ReadableElement<std::pair<const A, B>>
{
    using type = std::pair<A, B>;
};

template<typename Stream, typename T>
void ReadBytes(Stream& stream, T& bytes, size_t nSize)
{
    bytes.clear();
    while (bytes.size() < nSize) {
        const size_t nDone = bytes.size();
        bytes.resize(nDone + std::min(nSize - nDone, MAX_BLIND_ALLOCATION));
        stream.read(bytes.data() + nDone, bytes.size() - nDone);
    }
}

template<typename Stream, typename T>
void ReadElements(Stream& stream, T& vector, size_t nCount)
{
    // Little at first, since the elements may be vectors too; what has arrived pays for more.
    constexpr size_t nAtFirst = MAX_BLIND_ALLOCATION / 64 / sizeof(typename T::value_type);
    vector.clear();
    vector.reserve(std::min(nCount, nAtFirst));
    for (; nCount > 0; --nCount)
        ::Unserialize(stream, vector.emplace_back());
}

} // namespace serialize_detail

template<typename Stream, typename T>
void Serialize(Stream& stream, const T& value)
{
    using namespace serialize_detail;
    if constexpr (Record<T>) {
        value.Serialize(stream);
    } else if constexpr (Number<T>) {
        stream.write(&value, sizeof value);
    } else if constexpr (FixedBytes<T>) {
        stream.write(value.data(), value.size());
    } else if constexpr (Bytes<T>) {
        PutCompactSize(stream, value.size());
        if (!value.empty())
            stream.write(value.data(), value.size());
    } else if constexpr (Pair<T>) {
        SerializeMany(stream, value.first, value.second);
    } else {
        static_assert(Vector<T> || OrderedContainer<T>, "This type has no encoding.");
        PutCompactSize(stream, value.size());
        for (const auto& element : value)
            ::Serialize(stream, element);
    }
}

template<typename Stream, typename T>
void Unserialize(Stream& stream, T&& value)
{
    using namespace serialize_detail;
    using Value = std::remove_reference_t<T>;
    static_assert(!std::is_const_v<Value>, "A constant cannot be read.");
    if constexpr (Record<Value>) {
        value.Unserialize(stream);
    } else if constexpr (std::same_as<Value, bool>) {
        unsigned char byte;
        stream.read(&byte, 1);
        value = byte != 0;
    } else if constexpr (Number<Value>) {
        stream.read(&value, sizeof value);
    } else if constexpr (FixedBytes<Value>) {
        stream.read(value.data(), value.size());
    } else if constexpr (Bytes<Value>) {
        ReadBytes(stream, value, ReadCompactSize(stream));
    } else if constexpr (Pair<Value>) {
        UnserializeMany(stream, value.first, value.second);
    } else if constexpr (OrderedContainer<Value>) {
        value.clear();
        for (uint64_t n = ReadCompactSize(stream); n > 0; --n) {
            typename ReadableElement<typename Value::value_type>::type element{};
            ::Unserialize(stream, element);
            value.insert(value.end(), std::move(element));
        }
    } else {
        static_assert(Vector<Value>, "This type has no encoding.");
        ReadElements(stream, value, ReadCompactSize(stream));
    }
}

// Fields in another encoding than their type's own: SERIALIZE_FIELDS(VarInt(nHeight), LimitedString(strName, 20)).

template<typename Int>
struct VarInt
{
    Int& n;
    explicit VarInt(Int& nIn) : n(nIn) {}

    template<typename Stream>
    void Serialize(Stream& stream) const
    {
        PutVarInt(stream, n);
    }
    template<typename Stream>
    void Unserialize(Stream& stream)
    {
        n = GetVarInt<Int>(stream);
    }
};

template<typename String>
struct LimitedString
{
    String& str;
    size_t nLimit;
    LimitedString(String& strIn, size_t nLimitIn) : str(strIn), nLimit(nLimitIn) {}

    template<typename Stream>
    void Serialize(Stream& stream) const
    {
        ::Serialize(stream, str);
    }
    template<typename Stream>
    void Unserialize(Stream& stream)
    {
        const uint64_t nSize = ReadCompactSize(stream);
        if (nSize > nLimit)
            ThrowStreamFailure("String length limit exceeded");
        serialize_detail::ReadBytes(stream, str, nSize);
    }
};

// Counts the bytes that would be written.
class CSerialSizeCounter
{
public:
    CSerialSizeCounter(int nType, int nVersion) : nStreamType(nType), nStreamVersion(nVersion) {}

    void write(const void*, size_t n) { nSize += n; }
    size_t size() const { return nSize; }
    int GetStreamType() const { return nStreamType; }
    int GetVersion() const { return nStreamVersion; }

private:
    size_t nSize = 0;
    int nStreamType;
    int nStreamVersion;
};

template<typename T>
size_t SerialSizeOf(const T& value, int nType, int nVersion)
{
    CSerialSizeCounter counter(nType, nVersion);
    Serialize(counter, value);
    return counter.size();
}
