/*
 * Translates scripts to text and back. Reading splits the text at white space and appends each
 * word as a number, raw bytes, a quoted push or an opcode, tried in that order. Writing walks the
 * instructions and falls back to raw hex wherever a name or number would not give back the same
 * bytes. A change to the words on one side therefore needs a matching change on the other.
 */
#include "script/script_text.h"

#include "chaindata/script.h"
#include "foundation/encodings.h"
#include "foundation/text.h"

#include <algorithm>
#include <map>
#include <stdexcept>

namespace {

constexpr std::string_view kPrefix = "OP_";

// The opcodes that a word can name. Pushes and small numbers are written in other ways.
std::map<std::string_view, ScriptOpcode> MakeOpcodesByName()
{
    std::map<std::string_view, ScriptOpcode> opcodes;
    for (unsigned code = OP_RESERVED; code <= OP_NOP10; ++code) {
        const auto opcode = static_cast<ScriptOpcode>(code);
        const std::string_view name = OpcodeName(opcode);
        if (!name.starts_with(kPrefix))
            continue;
        // The keys are views, not copies, so the names must outlive the map. Each opcode is
        // entered twice, as OP_DUP and as DUP.
        opcodes[name] = opcode;
        opcodes[name.substr(kPrefix.size())] = opcode;
    }
    return opcodes;
}

bool IsNumber(std::string_view word)
{
    // A minus sign is skipped, so "-" alone also passes, with no digits left to check. It is then
    // read as zero.
    return std::all_of(word.begin() + word.starts_with('-'), word.end(), IsDigit);
}

bool IsRawHex(std::string_view word)
{
    return word.starts_with("0x") && IsHexString(word.substr(2));
}

bool IsQuoted(std::string_view word)
{
    return word.size() >= 2 && word.front() == '\'' && word.back() == '\'';
}

void AppendWord(CScript& script, std::string_view word)
{
    static const std::map<std::string_view, ScriptOpcode> kOpcodes = MakeOpcodesByName();

    if (IsNumber(word)) {
        AppendNumber(script, ToInt64(std::string(word)));
    } else if (IsRawHex(word)) {
        const std::vector<unsigned char> bytes = ParseHexBytes(word.substr(2));
        script.insert(script.end(), bytes.begin(), bytes.end());
    } else if (IsQuoted(word)) {
        // Pushes what stands between the quotes. Words were split at white space before, so quoted
        // text cannot contain any.
        script << std::span(reinterpret_cast<const unsigned char*>(word.data()) + 1, word.size() - 2);
    } else if (const auto it = kOpcodes.find(word); it != kOpcodes.end()) {
        script << it->second;
    } else {
        throw std::runtime_error("script parse error");
    }
}

std::string HexWord(std::span<const unsigned char> bytes)
{
    return "0x" + HexEncode(bytes);
}

// `instruction` is all of it, `data` what it pushes.
std::string FormatInstruction(std::span<const unsigned char> instruction, std::span<const unsigned char> data)
{
    const auto opcode = static_cast<ScriptOpcode>(instruction[0]);
    // A push becomes two raw words, first the opcode with its length bytes and then the data, so
    // that an unusual choice of push opcode survives: 4c01ff is written as 0x4c01 0xff.
    if (!data.empty())
        return HexWord(instruction.first(instruction.size() - data.size())) + " " + HexWord(data);
    if (opcode == OP_0 || opcode == OP_1NEGATE || (opcode >= OP_1 && opcode <= OP_16))
        return OpcodeName(opcode);
    if (opcode >= OP_NOP && opcode <= OP_CHECKMULTISIGVERIFY)
        return OpcodeName(opcode) + kPrefix.size();
    // Also takes pushes of nothing in a longer form, such as 4c00, which must not turn into the
    // number 0.
    return HexWord(instruction);
}

} // namespace

CScript ParseScriptText(std::string_view text)
{
    static constexpr std::string_view kSeparators = " \t\n";

    CScript script;
    for (size_t begin = 0; (begin = text.find_first_not_of(kSeparators, begin)) != text.npos;) {
        // The last word may have no separator behind it; npos is then cut down to the end of the
        // text.
        const size_t end = std::min(text.find_first_of(kSeparators, begin), text.size());
        AppendWord(script, text.substr(begin, end - begin));
        begin = end;
    }
    return script;
}

std::string FormatScriptText(const CScript& script)
{
    const std::span<const unsigned char> bytes(script);
    std::string text;
    ScriptOpcode opcode;
    std::span<const unsigned char> data;
    for (size_t position = 0; position < bytes.size();) {
        if (!text.empty())
            text += ' ';
        const size_t begin = position;
        // From an instruction that cannot be read on, the rest becomes one raw word, since no
        // boundaries are known there: 614c gives NOP 0x4c.
        if (!script.ReadOp(position, opcode, data))
            return text + HexWord(bytes.subspan(begin));
        text += FormatInstruction(bytes.subspan(begin, position - begin), data);
    }
    return text;
}
