/*
 * Builds scripts and takes them apart. The stream operators append instructions, and ReadOp
 * decodes them: counting, printing and the check for pushes walk a script by calling it again and
 * again with a position that it moves on. The data it hands out points into the script, which must
 * therefore stay alive and unchanged meanwhile.
 */
#include "chaindata/script.h"

#include "chaindata/script_number.h"
#include "foundation/assertion.h"
#include "foundation/encodings.h"

#include <cstdint>
#include <cstring>
#include <stdexcept>

// Bytes of the length that follows a push opcode.
static size_t LengthFieldSize(ScriptOpcode opcode)
{
    // The three opcodes follow each other, so the shift gives 1, 2 and 4 bytes.
    return opcode < OP_PUSHDATA1 || opcode > OP_PUSHDATA4 ? 0 : size_t{1} << (opcode - OP_PUSHDATA1);
}

CScript& CScript::operator<<(ScriptOpcode opcode)
{
    // The enum is wider than a byte; without this check 0x100 would be cut to 0 and written as
    // OP_0.
    if (opcode > 0xff)
        throw std::runtime_error("CScript::operator<<() : invalid opcode");
    push_back(static_cast<unsigned char>(opcode));
    return *this;
}

CScript& CScript::operator<<(std::span<const unsigned char> data)
{
    const size_t nSize = data.size();
    // Below 76 the length is itself the opcode. Empty data thus becomes the single byte 0, which
    // is OP_0.
    if (nSize < OP_PUSHDATA1) {
        push_back(static_cast<unsigned char>(nSize));
    } else {
        const ScriptOpcode opcode = nSize <= 0xff ? OP_PUSHDATA1 : nSize <= 0xffff ? OP_PUSHDATA2 : OP_PUSHDATA4;
        push_back(static_cast<unsigned char>(opcode));
        // The length goes least significant byte first: 256 is written as 4d 00 01.
        for (size_t i = 0; i < LengthFieldSize(opcode); ++i)
            push_back(static_cast<unsigned char>(nSize >> (8 * i)));
    }
    insert(end(), data.begin(), data.end());
    return *this;
}

CScript& CScript::operator<<(const CScriptNumber& number)
{
    return *this << number.ToBytes();
}

bool CScript::ReadOp(size_t& position, ScriptOpcode& opcode, std::span<const unsigned char>& data) const
{
    // The results are reset first and the position is written last, so each failing return leaves
    // what the header promises.
    opcode = OP_INVALIDOPCODE;
    data = {};
    if (position >= size())
        return false;
    const auto code = static_cast<ScriptOpcode>((*this)[position]);
    std::span<const unsigned char> rest = std::span(*this).subspan(position + 1);
    // OP_0 comes here too, as a push of length 0.
    if (code <= OP_PUSHDATA4) {
        uint32_t nLength = code;
        if (const size_t nFieldSize = LengthFieldSize(code); nFieldSize > 0) {
            if (rest.size() < nFieldSize)
                return false;
            // The copy fills only the first bytes of the number, so the rest must be zero.
            nLength = 0;
            std::memcpy(&nLength, rest.data(), nFieldSize);
            rest = rest.subspan(nFieldSize);
        }
        // Comparing with what is left, instead of adding to the position, keeps a length like
        // 0xffffffff from wrapping round.
        if (rest.size() < nLength)
            return false;
        data = rest.first(nLength);
        rest = rest.subspan(nLength);
    }
    opcode = code;
    position = size() - rest.size();
    return true;
}

unsigned CScript::CountSigOps(bool fAccurate) const
{
    unsigned nCount = 0;
    // No instruction comes before the first, so a check of several signatures at the very start
    // counts MAX_MULTISIG_KEYS.
    ScriptOpcode opcode, previous = OP_INVALIDOPCODE;
    std::span<const unsigned char> data;
    for (size_t position = 0; ReadOp(position, opcode, data); previous = opcode) {
        if (opcode == OP_CHECKSIG || opcode == OP_CHECKSIGVERIFY)
            ++nCount;
        else if (opcode == OP_CHECKMULTISIG || opcode == OP_CHECKMULTISIGVERIFY)
            nCount += fAccurate && previous >= OP_1 && previous <= OP_16 ? NumberOfOpcode(previous) : MAX_MULTISIG_KEYS;
    }
    return nCount;
}

unsigned CScript::CountRedeemSigOps(const CScript& scriptSig) const
{
    if (!IsP2SH())
        return CountSigOps(true);
    // This also makes sure that the loop below can read the answer to its end.
    if (!scriptSig.HasOnlyPushes())
        return 0;
    ScriptOpcode opcode;
    std::span<const unsigned char> data, redeemScript;
    // The last push wins. An opcode such as OP_1 carries no data here, so ending with one leaves
    // an empty script, which counts 0.
    for (size_t position = 0; scriptSig.ReadOp(position, opcode, data);)
        redeemScript = data;
    return CScript(redeemScript).CountSigOps(true);
}

bool CScript::IsP2SH() const
{
    // Only the direct push of 20 bytes matches; the same hash behind OP_PUSHDATA1 does not.
    return size() == 23 && (*this)[0] == OP_HASH160 && (*this)[1] == 20 && (*this)[22] == OP_EQUAL;
}

bool CScript::IsKeyHashPayment() const
{
    if (size() != 25 || (*this)[0] != OP_DUP || (*this)[1] != OP_HASH160 || (*this)[23] != OP_EQUALVERIFY ||
        (*this)[24] != OP_CHECKSIG)
        return false;
    // What lies between is one push.
    size_t position = 2;
    ScriptOpcode opcode;
    std::span<const unsigned char> data;
    // The push must fill the 21 bytes from 2 to 22 exactly, be it 20 bytes behind one length byte
    // or 19 behind OP_PUSHDATA1.
    return ReadOp(position, opcode, data) && position == 23;
}

bool CScript::HasOnlyPushes(size_t position) const
{
    ScriptOpcode opcode;
    std::span<const unsigned char> data;
    // OP_1NEGATE and OP_RESERVED lie below OP_16 and pass as pushes. With nothing left to read the
    // answer is true.
    while (position < size())
        if (!ReadOp(position, opcode, data) || opcode > OP_16)
            return false;
    return true;
}

std::string CScript::ToText() const
{
    std::string text;
    ScriptOpcode opcode;
    std::span<const unsigned char> data;
    for (size_t position = 0; position < size();) {
        if (!text.empty())
            text += ' ';
        if (!ReadOp(position, opcode, data))
            return text + "[error]";
        // Up to 4 bytes are read as a number without asking for the shortest form, so any such
        // data can be printed; longer data would make CScriptNumber throw.
        if (opcode > OP_PUSHDATA4)
            text += OpcodeName(opcode);
        else if (data.size() <= CScriptNumber::MAX_OPERAND_SIZE)
            text += std::to_string(CScriptNumber(data, false).ToInt());
        else
            text += HexEncode(data);
    }
    return text;
}

ScriptOpcode OpcodeOfNumber(int n)
{
    ASSERT(n >= 0 && n <= 16);
    // OP_1 to OP_16 are consecutive, OP_0 stands apart: 16 gives 0x50 + 16 = 0x60.
    return n == 0 ? OP_0 : static_cast<ScriptOpcode>(OP_1 - 1 + n);
}

int NumberOfOpcode(ScriptOpcode opcode)
{
    ASSERT(opcode == OP_0 || (opcode >= OP_1 && opcode <= OP_16));
    return opcode == OP_0 ? 0 : static_cast<int>(opcode) - (OP_1 - 1);
}

void AppendNumber(CScript& script, int64_t n)
{
    // Outside -1 to 16 the number is pushed as data: 17 becomes 01 11.
    if (n == -1)
        script << OP_1NEGATE;
    else if (n >= 0 && n <= 16)
        script << OpcodeOfNumber(static_cast<int>(n));
    else
        script << CScriptNumber(n);
}
