#pragma once

#include <initializer_list>
#include <string>
#include <vector>

class UniValue;

// What the help of a command tells of a value: an argument, an answer, or a member of one.
struct CHelpValue
{
    std::string name = "";
    // The type in JSON (string, numeric, boolean, object, array), then what there is to add: "numeric, optional,
    // default=1". An argument is needed when it says "required"; a member that says "optional" may be missing.
    std::string kind = "";
    std::string text = "";
    // Of an object; of an array, what it repeats, or the values of a row.
    std::vector<CHelpValue> members = {};
};

struct CHelpExample
{
    std::string args = "";    // as in a request: R"("text", 5)"
    std::string caption = ""; // a line above it
    std::string command = ""; // if it is another one
};

// The help of a command as data. How it looks, and how many parameters the command takes, follow from it.
struct CCommandHelp
{
    std::string usage; // the command's name first
    std::string purpose;
    bool fBreaksPurpose = true;  // false for a long line that stays whole
    bool fTakesSecrets = false;  // says who can read them
    bool fNeedsUnlocked = false; // says so when the wallet is encrypted
    std::vector<CHelpValue> arguments = {};
    std::vector<CHelpValue> result = {}; // several, if the answer has several forms
    // Each for the command line, and the last one as a request, too. There may be none.
    std::vector<CHelpExample> examples = {{}};
    std::string requestArgs = ""; // if they are not those of the last example
    std::string requestCaption = "";
    bool fRequest = true;
    std::string resultHeading = "Result:";
    std::string examplesHeading = "Examples:";

    // For the first line of a command: throws the text when somebody asks for it, and when there are fewer parameters
    // than are required, or more than there are arguments.
    void Check(const UniValue& params, bool fHelp) const;
    // For commands that take other numbers of parameters than that.
    [[noreturn]] void Throw() const;
};

// For members that several commands share, and others around them.
std::vector<CHelpValue> JoinHelp(std::initializer_list<std::vector<CHelpValue>> lists);
