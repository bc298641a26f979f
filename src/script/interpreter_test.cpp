#include "foundation/encodings.h"
#include "script/interpreter.h"
#include "script/signature_checker.h"

#include <gtest/gtest.h>

#include <sstream>

namespace {

ScriptOpcode OpcodeFromName(const std::string& name)
{
    for (unsigned code = 0; code <= 0xff; ++code)
        if (OpcodeName(static_cast<ScriptOpcode>(code)) == name)
            return static_cast<ScriptOpcode>(code);
    throw std::invalid_argument(name);
}

// "1 <0102> SIZE NOP*3 #4c01ff": opcodes by their names, data in angle brackets, raw bytes behind "#", and how often
// behind "*". Other numbers than -1 and 1 to 16 are pushed as data.
CScript Assemble(const std::string& text)
{
    CScript script;
    std::istringstream words(text);
    for (std::string word; words >> word;) {
        const size_t nStar = word.find('*');
        const int nTimes = nStar == std::string::npos ? 1 : std::stoi(word.substr(nStar + 1));
        word = word.substr(0, nStar);
        CScript one;
        if (word[0] == '#')
            one = CScript(ParseHexBytes(word.substr(1)));
        else if (word[0] == '<')
            one << ParseHexBytes(word.substr(1, word.size() - 2));
        else if (word[0] == '-' || std::isdigit(word[0]))
            one << OpcodeFromName(word);
        else
            one << OpcodeFromName("OP_" + word);
        for (int i = 0; i < nTimes; ++i)
            script.insert(script.end(), one.begin(), one.end());
    }
    return script;
}

} // namespace

TEST(Interpreter, Smoke)
{
    ScriptErrorCode error;
    EXPECT_TRUE(VerifyInputScript(Assemble("1 2"), Assemble("ADD 3 EQUAL"), 0, BaseSignatureChecker(), &error));
    EXPECT_EQ(error, SE_OK);
    EXPECT_FALSE(VerifyInputScript(Assemble("1 2"), Assemble("ADD 4 EQUALVERIFY"), 0, BaseSignatureChecker(), &error));
    EXPECT_EQ(error, SE_EQUALVERIFY);
}
