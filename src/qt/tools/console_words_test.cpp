/*
 * Checks the splitting of console lines and the hiding of secrets with tables of a line and its
 * expected result. The lines are raw strings where quotes and backslashes would be hard to read
 * otherwise.
 */
#include "qt/tools/console_words.h"

#include <gtest/gtest.h>

#include <optional>

TEST(ConsoleWords, AreSplitAsTheConsoleTells)
{
    using Words = std::vector<std::string>;
    const struct
    {
        const char* line;
        // Without a value, the line must be refused for a quote or backslash left open; the words
        // gathered until then are not compared.
        std::optional<Words> words;
    } cases[] = {
        {"", Words{}},
        {" \t\n ", Words{}},
        {"  getblockhash \t 12\n", Words{"getblockhash", "12"}},
        {R"(a"b c"d e)", Words{"ab cd", "e"}},
        {R"(a "" '' b)", Words{"a", "", "", "b"}},
        {R"(a\ b)", Words{"a b"}},
        {R"("\"\\\n")", Words{R"("\\n)"}},
        {R"('\n "x')", Words{R"(\n "x)"}},
        {"\\\" \\'", Words{"\"", "'"}},
        {"gr\xc3\xbc\xc3\x9f"
         "e\r",
         Words{"gr\xc3\xbc\xc3\x9f"
               "e\r"}},
        {R"(a "b)", {}},
        {"a 'b", {}},
        {R"(a\)", {}},
        {R"("a\)", {}},
    };
    for (const auto& [line, expected] : cases) {
        Words words;
        EXPECT_EQ(splitConsoleCommand(words, line), expected.has_value()) << line;
        if (expected) {
            EXPECT_EQ(words, *expected) << line;
        }
    }
}

TEST(ConsoleWords, AreHiddenWithPassphrasesAndKeys)
{
    // The first word decides, in any case of letters, and so does the number of words:
    // signrawtransaction with three is shown, with four it is hidden. A lone unfinished word has
    // no complete command before it and is returned as it is.
    const struct
    {
        const char* line;
        const char* shown;
    } cases[] = {
        {"walletpassphrase secret 60", "walletpassphrase (...)"},
        {"  WalletPassphrase \"my secret", "WalletPassphrase (...)"},
        {"importprivkey KEY", "importprivkey (...)"},
        {"signrawtransaction 00 [] [\"KEY\"]", "signrawtransaction (...)"},
        {"signrawtransaction 00 []", "signrawtransaction 00 []"},
        {"bip38encrypt ADDRESS", "bip38encrypt ADDRESS"},
        {"help walletpassphrase", "help walletpassphrase"},
        {"walletpassphrase ", "walletpassphrase "},
        {"'unfinished", "'unfinished"},
        {" ", " "},
    };
    for (const auto& [line, shown] : cases)
        EXPECT_EQ(HideConsoleSecrets(line), shown);
}
