#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <iosfwd>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

namespace boost::filesystem {
class path;
}

// Printf-style formatting by type: the conversion letter only chooses base, notation or case, and never
// reads an argument as something it is not. "%d" prints all 64 bits of a 64-bit number, and a text as text.
// The locale has no say.
//
// The compiler refuses a format text that does not match the number of its arguments. A text known only at run time,
// such as a translation, goes through RuntimeFormat and throws std::runtime_error, with a message that begins
// "textformat: ". A null pointer to characters ends the output where it would stand.
namespace textformat {

// One argument of any type that can be formatted. It refers to its value and is as short-lived as the call.
// Types of the system itself are turned into text by their own operations first.
class Argument
{
public:
    enum class Type : unsigned char
    {
        Character, // prints as one, under the number letters as its code
        Bool,
        Signed,
        Unsigned,
        Double,
        CString,
        String,
        Path,
        Pointer,
    };

    template<std::integral T>
    Argument(T n) : type(TypeOf<T>()), nSize(sizeof(+n)), nInteger(static_cast<uint64_t>(n))
    {}
    template<typename Enum>
        requires std::is_enum_v<Enum>
    Argument(Enum value) : Argument(+static_cast<std::underlying_type_t<Enum>>(value))
    {}
    Argument(std::floating_point auto d) : type(Type::Double), dValue(static_cast<double>(d)) {}
    Argument(const char* psz) : type(Type::CString), pValue(psz) {}
    Argument(std::string_view text) : type(Type::String), nSize(text.size()), pValue(text.data()) {}
    Argument(const std::string& text) : Argument(std::string_view(text)) {}
    Argument(const boost::filesystem::path& path) : type(Type::Path), pValue(&path) {}
    Argument(const void* p) : type(Type::Pointer), pValue(p) {}

    Type type;
    size_t nSize = 0; // of a text; of an integer, whose negative values print so many bytes in hex and octal
    union {
        uint64_t nInteger; // sign-extended
        double dValue;
        const void* pValue;
    };

private:
    template<typename T>
    static constexpr Type TypeOf()
    {
        if (std::same_as<T, bool>)
            return Type::Bool;
        if (std::same_as<T, char> || std::same_as<T, signed char> || std::same_as<T, unsigned char>)
            return Type::Character;
        return std::is_signed_v<T> ? Type::Signed : Type::Unsigned;
    }
};

void FormatArguments(std::ostream& stream, const char* format, std::span<const Argument> arguments);
std::string FormatArguments(const char* format, std::span<const Argument> arguments);

// Never defined: the compiler names them in its error.
void TheFormatTextHasAnUnknownConversion();
void TheFormatTextAsksForAnotherNumberOfArguments();

// As the formatter reads it.
consteval size_t CountArguments(const char* p)
{
    const auto Skip = [&p](std::string_view set) {
        const char* const start = p;
        while (set.find(*p) != set.npos)
            ++p;
        return static_cast<size_t>(p - start);
    };
    const auto SkipAsterisk = [&p] { return size_t{*p == '*' && ++p}; };
    size_t n = 0;
    for (; *p; ++p) {
        if (*p != '%' || *++p == '%')
            continue;
        Skip("#0- +");
        Skip("0123456789");
        n += SkipAsterisk();
        if (*p == '.' && ++p) {
            n += SkipAsterisk();
            Skip("-0123456789");
        }
        Skip("hlLjzt");
        if (std::string_view("diuoxXpeEfFgGsc").find(*p) == std::string_view::npos)
            TheFormatTextHasAnUnknownConversion();
        ++n;
    }
    return n;
}

struct RuntimeText
{
    const char* psz;
};

// A format text for that many arguments: a literal, or what RuntimeFormat makes.
template<size_t nArguments>
struct Text
{
    consteval Text(const char* pszIn) : psz(pszIn)
    {
        if (CountArguments(psz) != nArguments)
            TheFormatTextAsksForAnotherNumberOfArguments();
    }
    Text(RuntimeText text) : psz(text.psz) {}

    const char* psz;
};

} // namespace textformat

// For a text that the compiler cannot count: FormatString(RuntimeFormat(TranslateText("%d left")), n).
inline textformat::RuntimeText RuntimeFormat(const std::string& text)
{
    return {text.c_str()};
}

template<typename... Args>
std::string FormatString(textformat::Text<sizeof...(Args)> format, const Args&... args)
{
    const textformat::Argument arguments[] = {args...};
    return textformat::FormatArguments(format.psz, arguments);
}

// As FormatString, onto a stream, which keeps the format state that it had.
template<typename... Args>
void FormatToStream(std::ostream& stream, textformat::Text<sizeof...(Args)> format, const Args&... args)
{
    const textformat::Argument arguments[] = {args...};
    textformat::FormatArguments(stream, format.psz, arguments);
}
