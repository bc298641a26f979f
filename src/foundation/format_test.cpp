/*
 * Compares whole output strings with what is expected of each letter, flag, width and precision,
 * so that a change of a single character shows up. Literal texts have their arguments counted by
 * the compiler; mismatched ones go through RuntimeFormat to get as far as running, and FailureOf
 * turns their exception into a message to compare. The last tests cover what surrounds a call: the
 * state of the caller's stream and the global locale.
 */
#include "foundation/format.h"
#include "foundation/secure_memory.h"

#include <boost/filesystem/path.hpp>
#include <gtest/gtest.h>

#include <cfloat>
#include <cmath>
#include <functional>
#include <locale>
#include <sstream>

static_assert(!std::is_convertible_v<SecureString, textformat::Argument>, "a secret must not slip into a log line");

namespace {

// The underlying type is unsigned char, and 65 is the code of A. Argument promotes an
// enumeration's value to int before it picks a type, so Red prints as 65 instead of A.
enum class Colour : unsigned char
{
    Red = 65
};

// Gives the message of the exception that the call must throw. A call that returns yields its
// output behind a prefix, which matches no expected message and shows in the failure what came
// out.
std::string FailureOf(const std::function<std::string()>& format)
{
    try {
        return "no failure, but: " + format();
    } catch (const std::runtime_error& e) {
        return e.what();
    }
}

} // namespace

TEST(Format, PrintsEachTypeWholeWhateverTheLetter)
{
    EXPECT_EQ(FormatString("%d", int64_t{1} << 40), "1099511627776");
    EXPECT_EQ(FormatString("%d %i", INT64_MIN, UINT64_MAX), "-9223372036854775808 18446744073709551615");
    EXPECT_EQ(FormatString("%u %lu %zu %hhd", -5, -5, -5, 1000), "-5 -5 -5 1000");
    // Argument keeps the promoted size beside the sign-extended value: -5 as an int has 4 bytes
    // and prints 8 hex digits, while int64_t{-1} has 8 bytes and prints 16.
    EXPECT_EQ(FormatString("%x %X %o %x", -5, 0xabcU, 8, int64_t{-1}), "fffffffb ABC 10 ffffffffffffffff");
    EXPECT_EQ(FormatString("%s %d %s", 5, std::string("text"), 0.5), "5 text 0.5");
    EXPECT_EQ(FormatString("%s %s %d", true, false, true), "true false 1");
    EXPECT_EQ(FormatString("%s %d %c %c", 'A', 'A', 'A', 65), "A 65 A A");
    EXPECT_EQ(FormatString("%d %x", '\xe9', static_cast<unsigned char>(0xe9)), "-23 e9");
    EXPECT_EQ(FormatString("%s %d", Colour::Red, Colour::Red), "65 65") << "an enumeration of bytes is a number";
    // Length counts, not a terminator: 3 + 1 + 2 = 6 characters, with the zero byte kept and the
    // view ended after "vi".
    EXPECT_EQ(FormatString("%s|%s", std::string("a\0b", 3), std::string_view("view").substr(0, 2)),
              std::string("a\0b|vi", 6));
    EXPECT_EQ(FormatString("%s", boost::filesystem::path("/a \"b\"&c")), "\"/a &\"b&\"&&c\"");
    EXPECT_EQ(FormatString("%s %d %p", reinterpret_cast<void*>(0x1f), reinterpret_cast<int*>(0x1f), 255),
              "0x1f 0x1f ff");
    EXPECT_EQ(FormatString("%p", reinterpret_cast<const char*>(0x1f)), "0x1f");
}

TEST(Format, PrintsFloatingNumbersInTheNotationOfTheLetter)
{
    EXPECT_EQ(FormatString("%f %.2f %.0f %F", 1.5, 3.14159, 2.5, 1.0f), "1.500000 3.14 2 1.000000");
    EXPECT_EQ(FormatString("%e %E %.1e", 1.5, 1.5, -1234.0), "1.500000e+00 1.500000E+00 -1.2e+03");
    EXPECT_EQ(FormatString("%g %s %.8g %G", 1234567.0, 1234567.0, 1234567.0, 1e-10),
              "1.23457e+06 1.23457e+06 1234567 1E-10");
    EXPECT_EQ(FormatString("%#g %#.0f", 1.5, 2.0), "1.50000 2.");
    EXPECT_EQ(FormatString("%f %F %5s", INFINITY, -INFINITY, NAN), "inf -INF   nan");
    EXPECT_EQ(FormatString("%.500f", DBL_MAX).size(), 309 + 1 + 500);
    EXPECT_EQ(FormatString("%c%c", 65.9, 1e300).size(), 2U);
}

TEST(Format, KeepsWidthSignAndPrecisionApart)
{
    EXPECT_EQ(FormatString("%5d|%-5d|%05d|%-05d|%0-5d", 42, 42, -42, 42, 42), "   42|42   |-0042|42   |42   ");
    EXPECT_EQ(FormatString("%+d|%+ d|% +d|%+d|%+u", 5, 5, 5, -5, 5U), "+5|+5|+5|-5|5");
    EXPECT_EQ(FormatString("% d|% d|% 5d|% 05d|% e|% s", 42, -42, 42, 42, 1.5, "a+b"),
              " 42|-42|   42| 0042| 1.500000e+00|a+b");
    // A precision pads an integer with zeros to a total width that includes the sign, so -5 gives
    // -05. An explicit width switches this off, and 7 is padded with spaces to 6.
    EXPECT_EQ(FormatString("%.3d|%.3d|%6.3d|%.3x", 7, -5, 7, 7), "007|-05|     7|007");
    EXPECT_EQ(FormatString("%#x|%#X|%#o|%#x|%#06x", 255, 255, 8, 0, 255), "0xff|0XFF|010|0|0x00ff");
    EXPECT_EQ(FormatString("%08.3f|%-8.3f|%+08.3f", -3.14159, 3.14159, 3.14159), "-003.142|3.142   |+003.142");
    EXPECT_EQ(FormatString("%5c|%-3s|%03s", 'A', "a", "a"), "    A|a  |00a");
    EXPECT_EQ(FormatString("%5s", boost::filesystem::path("x")), "    \"x\"") << "the width is that of the quote";
}

TEST(Format, CutsTextsToThePrecision)
{
    const char unterminated[] = {'a', 'b', 'c'};
    EXPECT_EQ(FormatString("%.3s", static_cast<const char*>(unterminated)), "abc") << "reads no further";
    EXPECT_EQ(FormatString("%5.3s|%5.3s|%-5.3s|", "abcdef", std::string("abcdef"), "abcdef"), "  abc|  abc|abc  |");
    EXPECT_EQ(FormatString("%.0s|%.s|%.10s|%.-2s", "abc", "abc", "abc", "abc"), "||abc|");
    // Numbers become text first and are cut then: -12 is cut to -1, and zeros fill it up to 5 in
    // front of the sign.
    EXPECT_EQ(FormatString("%.2s|%.3s|%05.2s", 12345, true, -12), "12|tru|000-1");
}

TEST(Format, TakesWidthAndPrecisionFromArguments)
{
    // A negative width argument means left alignment: -5 acts as in %-5d.
    EXPECT_EQ(FormatString("%*d|%*d|%0*d", 5, 42, -5, 42, 5, -42), "   42|42   |-0042");
    EXPECT_EQ(FormatString("%.*f|%*.*f|%.*s", 2, 3.14159, 6, 1, 3.14159, -1, "abc"), "3.14|   3.1|");
    EXPECT_EQ(FormatString("%*d|%*d", 2.9, 1, 'A' - 62L, 1), " 1|  1");
}

TEST(Format, TextsAreCountedByTheCompilerAsByTheFormatter)
{
    static_assert(textformat::CountArguments("") == 0);
    static_assert(textformat::CountArguments("100%% of %%s%%%s") == 1);
    static_assert(textformat::CountArguments("%+-08.3lf|%5.-2s|% zu|%#X%c") == 5);
    // An asterisk takes an argument of its own: 2 + 3 + 2.
    static_assert(textformat::CountArguments("%*d|%0*.*f|%.*s") == 7);
}

TEST(Format, ReadsLiteralText)
{
    EXPECT_EQ(FormatString("100%% of %s%%", "it"), "100% of it%");
    // The compiler's count would refuse the dollar sign as a letter. At run time 1 is a width, the
    // dollar sign ends the conversion that prints x, and s remains as plain text.
    EXPECT_EQ(FormatString(RuntimeFormat("%1$s"), "x"), "xs") << "there are no numbered arguments";
}

TEST(Format, RefusesFormatsThatDoNotMatchTheirArguments)
{
    const std::string few = "textformat: Not enough conversion specifiers in format string";
    const std::string many = "textformat: Too many conversion specifiers in format string";
    const std::string ended = "textformat: Conversion spec incorrectly terminated by end of string";
    const std::string notIntegral =
        "textformat: Cannot convert from argument type to integer for use as variable width or precision";
    EXPECT_EQ(FailureOf([] { return FormatString(RuntimeFormat("100%%"), 1); }), few);
    EXPECT_EQ(FailureOf([] { return FormatString(RuntimeFormat("%d"), 1, 2); }), few);
    EXPECT_EQ(FailureOf([] { return FormatString(RuntimeFormat("%d %d"), 1); }), many);
    EXPECT_EQ(FailureOf([] { return FormatString(RuntimeFormat("%*d"), 5); }), many);
    // The argument is used up before the lone percent sign, so the shortage is reported and not
    // the broken end.
    EXPECT_EQ(FailureOf([] { return FormatString(RuntimeFormat("%d abc%"), 1); }), many);
    EXPECT_EQ(FailureOf([] { return FormatString(RuntimeFormat("abc%"), 1); }), ended);
    EXPECT_EQ(FailureOf([] { return FormatString(RuntimeFormat("%*d"), "x", 42); }), notIntegral);
    EXPECT_EQ(FailureOf([] { return FormatString(RuntimeFormat("%a"), 1.0); }),
              "textformat: the %a and %A conversion specs are not supported");
    EXPECT_EQ(FailureOf([] { return FormatString(RuntimeFormat("%n"), 1); }),
              "textformat: %n conversion spec not supported");
}

TEST(Format, EndsTheOutputAtANullText)
{
    const char* null = nullptr;
    EXPECT_EQ(FormatString("a%sb%d", null, 5), "a");
    EXPECT_EQ(FormatString("a%.5sb", null), "a");
    std::ostringstream stream;
    FormatToStream(stream, "a%sb", null);
    EXPECT_TRUE(stream.fail());
    EXPECT_EQ(stream.str(), "a");
}

TEST(Format, LeavesTheStateOfAStreamAlone)
{
    std::ostringstream stream;
    stream << std::left << std::hex;
    stream.width(10);
    stream.precision(3);
    stream.fill('*');
    FormatToStream(stream, "%d %f|", 42, 1.5);
    // The exception comes when the output has already reached the stream up to the missing
    // argument, and the state must be restored on this way out too.
    EXPECT_THROW(FormatToStream(stream, RuntimeFormat("%d and %d|"), 43), std::runtime_error);
    stream << 255;
    EXPECT_EQ(stream.str(), "42 1.500000|43 and ff********");
    EXPECT_EQ(stream.precision(), 3);
}

TEST(Format, IgnoresTheLocaleOfTheProcess)
{
    struct German : std::numpunct<char>
    {
        char do_decimal_point() const override { return ','; }
        char do_thousands_sep() const override { return '.'; }
        std::string do_grouping() const override { return "\3"; }
    };
    const std::locale old = std::locale::global(std::locale(std::locale::classic(), new German));
    const std::string text = FormatString("%d %f %#g", 1234567, 1234.5, 1234.5);
    // Other tests in this process share the global locale, so it goes back as soon as the text is
    // made.
    std::locale::global(old);
    EXPECT_EQ(text, "1234567 1234.500000 1234.50");
}
