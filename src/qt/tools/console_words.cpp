/*
 * Splits a console line into words and decides whether the line may be shown. The splitter goes
 * through the characters once, and its state says how the next one is to be read.
 * HideConsoleSecrets relies on the same splitter, so it sees the words just as a command would get
 * them.
 */
#include "qt/tools/console_words.h"

#include <QString>

#include <utility>

namespace {

// What the next character means.
enum class Place
{
    Between,
    InWord,
    InSingleQuotes,
    InDoubleQuotes,
    Escaped,
    EscapedInDoubleQuotes,
};

Place PlaceAfter(char c)
{
    switch (c) {
    case '"':
        return Place::InDoubleQuotes;
    case '\'':
        return Place::InSingleQuotes;
    case '\\':
        return Place::Escaped;
    default:
        return Place::InWord;
    }
}

// The number of words from which on a command has a secret among them.
struct SecretCommand
{
    const char* name;
    size_t nWords;
};

// The count includes the command: bip38encrypt has its secret in the third word, after the
// address. Names are in lower case, because the typed command is lowered before it is compared.
constexpr SecretCommand kSecretCommands[] = {
    {"walletpassphrase", 2}, {"walletpassphrasechange", 2}, {"encryptwallet", 2},      {"importprivkey", 2},
    {"bip38encrypt", 3},     {"bip38decrypt", 3},           {"signrawtransaction", 4},
};

} // namespace

bool splitConsoleCommand(std::vector<std::string>& words, std::string_view line)
{
    std::string word;
    Place place = Place::Between;
    for (const char c : line) {
        switch (place) {
        case Place::Between:
        case Place::InWord:
            if (c == ' ' || c == '\t' || c == '\n') {
                if (place == Place::InWord)
                    words.push_back(std::exchange(word, {}));
                // Further blanks in a row find no word to end. A closed pair of quotes leaves
                // InWord behind, which is how "" becomes an empty word.
                place = Place::Between;
            } else if (place = PlaceAfter(c); place == Place::InWord)
                word += c;
            break;
        case Place::InSingleQuotes:
            if (c == '\'')
                place = Place::InWord;
            else
                word += c;
            break;
        case Place::InDoubleQuotes:
            if (c == '"')
                place = Place::InWord;
            else if (c == '\\')
                place = Place::EscapedInDoubleQuotes;
            else
                word += c;
            break;
        case Place::Escaped:
            word += c;
            place = Place::InWord;
            break;
        case Place::EscapedInDoubleQuotes:
            // Before other characters the backslash stays: "\n" in quotes gives a backslash and an
            // n.
            if (c != '"' && c != '\\')
                word += '\\';
            word += c;
            place = Place::InDoubleQuotes;
            break;
        }
    }
    // An unfinished word is not appended, but the words before it stay in the list.
    if (place == Place::InWord)
        words.push_back(word);
    return place == Place::Between || place == Place::InWord;
}

std::string HideConsoleSecrets(const std::string& strLine)
{
    std::vector<std::string> words;
    const bool fWhole = splitConsoleCommand(words, strLine);
    // An unfinished last word counts as well: walletpassphrase "my sec gives 1 + 1 = 2 and is
    // hidden. As the table asks for at least 2 and this adds at most 1, words.front() exists
    // whenever it is read.
    const size_t nWords = words.size() + (fWhole ? 0 : 1);
    for (const auto& [name, nWordsWithSecret] : kSecretCommands)
        if (nWords >= nWordsWithSecret && QString::fromStdString(words.front()).toLower() == name)
            return words.front() + " (...)";
    return strLine;
}
