#pragma once

#include <concepts>
#include <cstdint>
#include <iosfwd>
#include <span>
#include <string>
#include <type_traits>

namespace boost::filesystem {
class path;
}

// Printf-style formatting by type: the conversion letter only chooses base, notation or case, and never
// reads an argument as something it is not. "%d" prints all 64 bits of a 64-bit number, and a text as text.
//
// Throws std::runtime_error, with a message that begins "textformat: ", when the format text does not match
// its arguments.
namespace textformat {

// One argument of any type that can be formatted. It refers to its value and is as short-lived as the call.
class Argument
{
public:
    enum class Type : unsigned char
    {
        SignedChar, // prints as a character, under the number letters as its code
        UnsignedChar,
        Bool,
        Signed,
        Unsigned,
        Double,
        CString,
        String,
        Path,
        Pointer,
    };

    Argument(char c) : type(Type::SignedChar), nWidth(1), nSigned(c) {}
    Argument(signed char c) : type(Type::SignedChar), nWidth(1), nSigned(c) {}
    Argument(unsigned char c) : type(Type::UnsignedChar), nWidth(1), nUnsigned(c) {}
    Argument(bool f) : type(Type::Bool), nWidth(1), nUnsigned(f) {}
    Argument(std::signed_integral auto n) : type(Type::Signed), nWidth(sizeof n), nSigned(n) {}
    Argument(std::unsigned_integral auto n) : type(Type::Unsigned), nWidth(sizeof n), nUnsigned(n) {}
    Argument(std::floating_point auto d) : type(Type::Double), dValue(static_cast<double>(d)) {}
    Argument(const char* psz) : type(Type::CString), pValue(psz) {}
    Argument(const std::string& str) : type(Type::String), pValue(&str) {}
    Argument(const boost::filesystem::path& path) : type(Type::Path), pValue(&path) {}
    Argument(const void* p) : type(Type::Pointer), pValue(p) {}
    template<typename Enum>
    requires std::is_enum_v<Enum> Argument(Enum value) : Argument(static_cast<std::underlying_type_t<Enum>>(value)) {}

    Type type;
    unsigned char nWidth = 0; // bytes of an integer: a negative one prints as many digits in hex and octal
    union {
        int64_t nSigned;
        uint64_t nUnsigned;
        double dValue;
        const void* pValue;
    };
};

void FormatArguments(std::ostream& stream, const char* format, std::span<const Argument> arguments);
std::string FormatArguments(const char* format, std::span<const Argument> arguments);

} // namespace textformat

template<typename... Args>
std::string FormatString(const char* format, const Args&... args)
{
    const textformat::Argument arguments[] = {args...};
    return textformat::FormatArguments(format, arguments);
}

// As FormatString, onto a stream, which keeps the format state that it had.
template<typename... Args>
void FormatToStream(std::ostream& stream, const char* format, const Args&... args)
{
    const textformat::Argument arguments[] = {args...};
    textformat::FormatArguments(stream, format, arguments);
}
