#include "script/script_code.h"

#include <algorithm>

void RemoveInstruction(CScript& script, std::span<const unsigned char> instruction)
{
    // What is kept moves down over the gaps, once: strangers choose how many there are.
    auto keptEnd = script.begin();
    ScriptOpcode opcode;
    std::span<const unsigned char> data;
    for (size_t position = 0; position < script.size();) {
        const auto begin = script.begin() + position;
        if (!script.ReadOp(position, opcode, data))
            position = script.size();
        const auto end = script.begin() + position;
        if (!std::equal(begin, end, instruction.begin(), instruction.end()))
            keptEnd = keptEnd == begin ? end : std::copy(begin, end, keptEnd);
    }
    script.erase(keptEnd, script.end());
}
