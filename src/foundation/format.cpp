/*
 * Formats text in the manner of printf from arguments that carry their own type. Format alternates
 * between WriteLiteralText, which copies up to the next conversion, and ReadConversionSpec, which
 * parses it; TakeWidthAndPrecision then serves the '*'s, and PrintArgument appends the value and
 * pads it. The position in the format and the span of arguments only move forward, so arguments
 * are used up in the order width, precision, value. A malformed format or a wrong number of
 * arguments throws std::runtime_error.
 */
#include "foundation/format.h"

#include "foundation/text.h"

#include <boost/filesystem/path.hpp>

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <cstring>
#include <limits>
#include <locale>
#include <sstream>
#include <stdexcept>

namespace textformat {
namespace {

// What stands between a '%' and its letter.
struct ConversionSpec
{
    bool fAlternate = false; // '#': shows the base of an integer and the point of a floating number
    bool fLeft = false;
    // Not set together with fLeft: the code that sets one of them clears or respects the other.
    bool fZeroFill = false;
    bool fWidthGiven = false;
    bool fWidthFromArgument = false;
    bool fPrecisionGiven = false;
    bool fPrecisionFromArgument = false;
    // Empty, "+" or " ", and thus a view of a literal that outlives the conversion.
    std::string_view plus; // stands before positive numbers
    // Wider than the int32_t values it receives, so that negating the smallest of them cannot
    // overflow.
    int64_t nWidth = 0;
    int64_t nPrecision = 6;
    char letter = 0;

    bool LetterIsOneOf(std::string_view letters) const { return letters.find(letter) != std::string_view::npos; }
    bool CutsToPrecision() const { return letter == 's' && fPrecisionGiven; }
};

[[noreturn]] void Fail(const char* reason)
{
    throw std::runtime_error(std::string("textformat: ") + reason);
}

[[noreturn]] void FailForMissingArgument()
{
    Fail("Too many conversion specifiers in format string");
}

// Writes up to the next conversion or the end, and moves `position` there.
void WriteLiteralText(std::string& output, const char*& position)
{
    for (;;) {
        const size_t nLength = std::strcspn(position, "%");
        output.append(position, nLength);
        position += nLength;
        // Stops at the end or at a real conversion. In "50%% of %d" it writes "50", then '%', then
        // " of ", and stops before "%d". Reading position[1] is within the string, since
        // position[0] is not its terminator.
        if (position[0] == '\0' || position[1] != '%')
            return;
        output += '%';
        position += 2;
    }
}

bool ApplyFlag(ConversionSpec& spec, char flag)
{
    switch (flag) {
    case '#':
        spec.fAlternate = true;
        return true;
    case '0':
        // Has no effect after '-': "%-05d" pads with spaces on the right.
        spec.fZeroFill = !spec.fLeft;
        return true;
    case '-':
        spec.fLeft = true, spec.fZeroFill = false;
        return true;
    case '+':
        spec.plus = "+";
        return true;
    case ' ':
        // '+' wins over ' ' in either order.
        spec.plus = spec.plus.empty() ? " " : spec.plus;
        return true;
    default:
        return false;
    }
}

int32_t ReadNumber(const char*& position)
{
    int64_t n = 0;
    // Capped in each round, so 10 * n + 9 fits into 64 bits however many digits follow, and all
    // digits are still consumed.
    for (; IsDigit(*position); ++position)
        n = std::min<int64_t>(10 * n + (*position - '0'), std::numeric_limits<int32_t>::max());
    return static_cast<int32_t>(n);
}

void ReadWidth(ConversionSpec& spec, const char*& position)
{
    spec.fWidthGiven = IsDigit(*position);
    spec.nWidth = ReadNumber(position);
    // Also accepted after digits; the argument then replaces the width they gave.
    if (*position == '*') {
        spec.fWidthGiven = spec.fWidthFromArgument = true;
        ++position;
    }
}

void ReadPrecision(ConversionSpec& spec, const char*& position)
{
    if (*position != '.')
        return;
    ++position;
    spec.fPrecisionGiven = true;
    if (*position == '*') {
        spec.fPrecisionFromArgument = true;
        ++position;
    } else if (*position == '-' && IsDigit(position[1])) {
        // A negative precision written in the format counts as 0, but its digits must be skipped
        // to reach the letter.
        ReadNumber(++position);
        spec.nPrecision = 0;
    } else {
        spec.nPrecision = ReadNumber(position);
    }
}

ConversionSpec ReadConversionSpec(const char*& position)
{
    // The literal text ends only at a '%' or at the end of the format, so here the format has
    // ended while arguments are left.
    if (*position != '%')
        Fail("Not enough conversion specifiers in format string");
    ++position;
    ConversionSpec spec;
    while (ApplyFlag(spec, *position))
        ++position;
    ReadWidth(spec, position);
    ReadPrecision(spec, position);
    position += std::strspn(position, "hlLjzt"); // the argument knows its own size

    spec.letter = *position;
    switch (spec.letter) {
    case 'a':
    case 'A':
        Fail("the %a and %A conversion specs are not supported");
    case 'n':
        Fail("%n conversion spec not supported");
    case '\0':
        Fail("Conversion spec incorrectly terminated by end of string");
    default:
        // Other letters are not checked: the argument's type decides how it prints, so an unknown
        // letter still shows an integer in decimal.
        ++position;
        return spec;
    }
}

const Argument& TakeArgument(std::span<const Argument>& arguments)
{
    if (arguments.empty())
        FailForMissingArgument();
    // Refers to the caller's array, not to the span, and so stays valid when the span is
    // shortened.
    const Argument& first = arguments.front();
    arguments = arguments.subspan(1);
    return first;
}

int64_t ToInteger(const Argument& argument)
{
    switch (argument.type) {
    case Argument::Type::Character:
    case Argument::Type::Bool:
    case Argument::Type::Signed:
    case Argument::Type::Unsigned:
        return static_cast<int64_t>(argument.nInteger);
    case Argument::Type::Double:
        // Converting a double that does not fit is undefined, hence the bound. NaN fails the
        // comparison as well and gives 0.
        return std::abs(argument.dValue) < 0x1p62 ? static_cast<int64_t>(argument.dValue) : 0;
    default:
        Fail("Cannot convert from argument type to integer for use as variable width or precision");
    }
}

// Completes the conversion with the arguments that its '*'s ask for.
void TakeWidthAndPrecision(ConversionSpec& spec, std::span<const Argument>& arguments)
{
    if (spec.fWidthFromArgument) {
        spec.nWidth = static_cast<int32_t>(ToInteger(TakeArgument(arguments)));
        // As in C, a negative width means left alignment: -8 becomes '-' with width 8.
        if (spec.nWidth < 0) {
            ApplyFlag(spec, '-');
            spec.nWidth = -spec.nWidth;
        }
    }
    if (spec.fPrecisionFromArgument)
        spec.nPrecision = static_cast<int32_t>(ToInteger(TakeArgument(arguments)));

    // For integers a precision without a width acts as a zero-filled width: "%.3d" prints 5 as
    // "005". When a width is given, the precision has no effect on them.
    if (spec.fPrecisionGiven && !spec.fWidthGiven && spec.LetterIsOneOf("diuoxXp")) {
        spec.nWidth = spec.nPrecision;
        spec.fLeft = false;
        spec.fZeroFill = true;
    }
}

// Changes ASCII letters only, whatever the locale. `nStart` protects the text that was there
// before.
void MakeUpperCase(std::string& text, size_t nStart)
{
    for (size_t i = nStart; i < text.size(); ++i)
        if (text[i] >= 'a' && text[i] <= 'z')
            text[i] -= 'a' - 'A';
}

// Each of these appends a number and returns the length of its sign or base prefix, behind which zeros fill
// up the width.

size_t AppendDigits(std::string& output, std::string_view prefix, uint64_t n, int nBase)
{
    // Enough for the longest case, 2^64 - 1 in octal with 22 digits; bases below 8 would need
    // more.
    std::array<char, 22> digits;
    const auto end = std::to_chars(digits.begin(), digits.end(), n, nBase).ptr;
    output += prefix;
    output.append(digits.begin(), end);
    return prefix.size();
}

size_t AppendInteger(std::string& output, const Argument& argument, const ConversionSpec& spec)
{
    const int nBase = spec.letter == 'o' ? 8 : spec.LetterIsOneOf("xXp") ? 16 : 10;
    if (nBase == 10) {
        const bool fSigned = argument.type == Argument::Type::Signed || argument.type == Argument::Type::Character;
        // The magnitude is passed as uint64_t, so even the smallest int64_t works: 2^63 fits.
        if (fSigned && static_cast<int64_t>(argument.nInteger) < 0)
            return AppendDigits(output, "-", -argument.nInteger, nBase);
        return AppendDigits(output, fSigned ? spec.plus : "", argument.nInteger, nBase);
    }
    const size_t nStart = output.size();
    // Keeps just the bytes of the argument's own type: for a one-byte -1 the mask is UINT64_MAX >>
    // 56 = 0xff, and "%x" prints "ff" instead of sixteen digits. nSize must be 1 to 8, as a shift
    // by 64 is undefined.
    const uint64_t nPattern = argument.nInteger & UINT64_MAX >> (64 - 8 * argument.nSize);
    const std::string_view prefix = !spec.fAlternate || nPattern == 0 ? "" : nBase == 8 ? "0" : "0x";
    AppendDigits(output, prefix, nPattern, nBase);
    // Starts at the prefix, so "%#X" prints 255 as "0XFF".
    if (spec.letter == 'X')
        MakeUpperCase(output, nStart);
    return prefix.size();
}

// For the forms that std::to_chars does not offer.
void AppendDoubleThroughStream(std::string& output, double d, const ConversionSpec& spec, std::chars_format notation)
{
    std::ostringstream stream;
    // Keeps the decimal point and the digits ungrouped whatever the global locale is.
    stream.imbue(std::locale::classic());
    stream.precision(spec.nPrecision);
    if (spec.fAlternate)
        stream.setf(std::ios::showpoint);
    // General notation has no flag of its own: it is what a stream does when neither of the two is
    // set.
    if (notation != std::chars_format::general)
        stream.setf(notation == std::chars_format::fixed ? std::ios::fixed : std::ios::scientific);
    stream << d;
    output += stream.str();
}

size_t AppendDouble(std::string& output, double d, const ConversionSpec& spec)
{
    const size_t nStart = output.size();
    // signbit also sees the sign of -0.0, which a comparison with 0 would miss. The digits are
    // made from the absolute value, so the sign can stand apart and zeros go behind it: "%06.1f"
    // prints -2.5 as "-002.5".
    const std::string_view sign = std::signbit(d) ? "-" : spec.plus;
    const auto notation = spec.LetterIsOneOf("fF")   ? std::chars_format::fixed
                          : spec.LetterIsOneOf("eE") ? std::chars_format::scientific
                                                     : std::chars_format::general;
    const int nPrecision = static_cast<int>(spec.nPrecision < 0 ? 6 : spec.nPrecision);
    // The largest double has 309 digits before the point, so the usual 6 decimals fit: 309 + 1 + 6
    // = 316. A "%.100f" of 1e308 needs 410 characters; to_chars then reports an error and the
    // stream takes over.
    std::array<char, 400> digits;
    const auto [end, error] = std::to_chars(digits.begin(), digits.end(), std::abs(d), notation, nPrecision);
    output += sign;
    if (spec.fAlternate || error != std::errc())
        AppendDoubleThroughStream(output, std::abs(d), spec, notation);
    else
        output.append(digits.begin(), end);
    if (spec.LetterIsOneOf("XEFG"))
        MakeUpperCase(output, nStart);
    return sign.size();
}

void AppendPath(std::string& output, const boost::filesystem::path& path)
{
    output += '"';
    // Quotes as boost does when it streams a path, with '&' as the escape character: a&b becomes
    // "a&&b" in quotes.
    for (const char c : path.native()) {
        if (c == '"' || c == '&')
            output += '&';
        output += c;
    }
    output += '"';
}

// A character stays one unless the letter asks for an integer; numbers and bools become characters
// only for 'c', so "%c" prints 65 as 'A'.
bool PrintsAsCharacter(const Argument& argument, const ConversionSpec& spec)
{
    switch (argument.type) {
    case Argument::Type::Character:
        return !spec.LetterIsOneOf("diuoxX");
    case Argument::Type::Bool:
    case Argument::Type::Signed:
    case Argument::Type::Unsigned:
    case Argument::Type::Double:
        return spec.letter == 'c';
    default:
        return false;
    }
}

// Appends the value without padding, of a text at most `nMaxLength` characters. Returns the length of its prefix.
size_t AppendValue(std::string& output, const Argument& argument, const ConversionSpec& spec, size_t nMaxLength)
{
    if (PrintsAsCharacter(argument, spec)) {
        output += static_cast<char>(ToInteger(argument));
        return 0;
    }
    switch (argument.type) {
    case Argument::Type::Bool:
        if (spec.letter == 's') {
            output += argument.nInteger ? "true" : "false";
            return 0;
        }
        // With other letters than 's' a bool prints as the number 0 or 1.
        [[fallthrough]];
    case Argument::Type::Character:
    case Argument::Type::Signed:
    case Argument::Type::Unsigned:
        return AppendInteger(output, argument, spec);
    case Argument::Type::Double:
        return AppendDouble(output, argument.dValue, spec);
    case Argument::Type::String:
        // For strings nSize is the length of the text, so zero bytes inside it are kept.
        output.append(static_cast<const char*>(argument.pValue), std::min(argument.nSize, nMaxLength));
        return 0;
    case Argument::Type::Path:
        AppendPath(output, *static_cast<const boost::filesystem::path*>(argument.pValue));
        return 0;
    case Argument::Type::CString:
        if (spec.letter != 'p') {
            const char* text = static_cast<const char*>(argument.pValue);
            // strnlen reads no further than the precision, so "%.5s" also works for five
            // characters without a terminator.
            output.append(text, strnlen(text, nMaxLength));
            return 0;
        }
        [[fallthrough]];
    case Argument::Type::Pointer:
        // Hexadecimal whatever the letter is; a null pointer prints as a bare "0".
        return AppendDigits(output, argument.pValue ? "0x" : "", reinterpret_cast<uintptr_t>(argument.pValue), 16);
    }
    return 0;
}

// Fills up the value that begins at `nStart` and counts as `nLength` characters.
void Pad(std::string& output, size_t nStart, size_t nPrefix, size_t nLength, const ConversionSpec& spec)
{
    // This also catches a negative width, and it keeps the unsigned subtraction below from
    // wrapping round.
    if (spec.nWidth <= static_cast<int64_t>(nLength))
        return;
    const size_t nMissing = spec.nWidth - nLength;
    if (spec.fLeft)
        output.append(nMissing, ' ');
    else if (spec.fZeroFill)
        output.insert(nStart + nPrefix, nMissing, '0');
    else
        output.insert(nStart, nMissing, ' ');
}

void PrintArgument(std::string& output, const Argument& argument, const ConversionSpec& spec)
{
    const size_t nStart = output.size();
    if (spec.CutsToPrecision()) {
        const size_t nMaxLength = std::max<int64_t>(spec.nPrecision, 0);
        AppendValue(output, argument, spec, nMaxLength);
        // AppendValue applies the limit only to strings. Numbers and paths arrive whole and are
        // cut here: "%.2s" prints 12345 as "12".
        output.resize(std::min(output.size(), nStart + nMaxLength));
        Pad(output, nStart, 0, output.size() - nStart, spec);
    } else {
        const size_t nPrefix = AppendValue(output, argument, spec, std::string::npos);
        // A path gives its width to the opening quote, as on any stream.
        const size_t nLength = argument.type == Argument::Type::Path ? 1 : output.size() - nStart;
        Pad(output, nStart, nPrefix, nLength, spec);
    }
}

bool IsNullText(const Argument& argument, const ConversionSpec& spec)
{
    return argument.type == Argument::Type::CString && !argument.pValue && spec.letter != 'p';
}

// Whether the output is whole: a null text cuts it off. When this throws, `output` holds what came before.
bool Format(std::string& output, const char* position, std::span<const Argument> arguments)
{
    // Takes what follows a null text, so that the rest of the format is still parsed and its
    // errors still throw.
    std::string dropped;
    std::string* target = &output;
    // Each round uses up one value and those for its '*'s, so the loop ends even if the format has
    // more conversions; these are noticed below.
    while (!arguments.empty()) {
        WriteLiteralText(*target, position);
        ConversionSpec spec = ReadConversionSpec(position);
        TakeWidthAndPrecision(spec, arguments);
        const Argument& argument = TakeArgument(arguments);
        if (IsNullText(argument, spec))
            target = &dropped;
        else
            PrintArgument(*target, argument, spec);
    }
    WriteLiteralText(*target, position);
    if (*position == '%')
        FailForMissingArgument();
    return target == &output;
}

} // namespace

std::string FormatArguments(const char* format, std::span<const Argument> arguments)
{
    // A null text just ends the returned string early; unlike the stream version, this one does
    // not tell.
    std::string output;
    Format(output, format, arguments);
    return output;
}

void FormatArguments(std::ostream& stream, const char* format, std::span<const Argument> arguments)
{
    std::string output;
    bool fWhole = true;
    try {
        fWhole = Format(output, format, arguments);
    } catch (...) {
        // What was formatted before the error still reaches the stream.
        stream.write(output.data(), static_cast<std::streamsize>(output.size()));
        throw;
    }
    stream.write(output.data(), static_cast<std::streamsize>(output.size()));
    // Set only after the writing, because a stream in a bad state would accept nothing more.
    if (!fWhole)
        stream.setstate(std::ios::badbit);
}

} // namespace textformat
