/*
 * Recognises the standard forms of output scripts, judges whether the node relays them, and builds
 * them from destinations or keys. FindTemplate tells the kind and collects the solutions, first by
 * the fixed layouts and then by trying one matcher after another. MatchScriptTemplate adds the
 * check of the multisig numbers, and the functions that judge a script or extract destinations
 * start from it. They read the solutions by position, so kind and solutions have to come from the
 * same match.
 */
#include "script/standard.h"

#include "chaindata/script.h"
#include "foundation/options.h"

#include <iterator>

std::atomic<uint32_t> nDataCarrierLimit = DEFAULT_DATA_CARRIER_BYTES;

namespace {

// Walks through a script. Each Take moves past the next instruction if it is the one asked for.
class CTemplateReader
{
public:
    CTemplateReader(const CScript& scriptIn, ScriptSolutions& solutionsIn) : script(scriptIn), solutions(solutionsIn)
    {
        // Loads the first instruction: the Take methods compare what is already loaded and then
        // read the next.
        Advance();
    }

    bool Take(ScriptOpcode wanted) { return opcode == wanted && Advance(); }
    bool TakeKey() { return TakeData(CPubKey::COMPRESSED_PUBLIC_KEY_SIZE, CPubKey::PUBLIC_KEY_SIZE); }
    bool TakeHash() { return TakeData(num160::SIZE, num160::SIZE); }
    bool TakeNumber()
    {
        // OP_0 passes as a number here, and MatchScriptTemplate refuses it as m later. OP_1NEGATE
        // does not pass.
        if (opcode != OP_0 && (opcode < OP_1 || opcode > OP_16))
            return false;
        solutions.push_back({static_cast<unsigned char>(NumberOfOpcode(opcode))});
        return Advance();
    }
    bool AtEnd() const { return fAtEnd; }

private:
    bool TakeData(size_t nMin, size_t nMax)
    {
        // Only the length of the data counts, not the form of the push: a hash of 20 bytes pushed
        // with a 0x4c in front is taken as well.
        if (data.size() < nMin || data.size() > nMax)
            return false;
        solutions.emplace_back(data.begin(), data.end());
        return Advance();
    }

    // An instruction that is cut off is none that anybody asks for.
    bool Advance()
    {
        // Noted before ReadOp moves the position, so it says that no instruction was left to load.
        // After one that is cut off it stays false, and no matcher accepts the script.
        fAtEnd = position == script.size();
        script.ReadOp(position, opcode, data);
        return true;
    }

    const CScript& script;
    ScriptSolutions& solutions;
    size_t position = 0;
    ScriptOpcode opcode;
    std::span<const unsigned char> data;
    bool fAtEnd;
};

bool MatchesKey(CTemplateReader reader)
{
    return reader.TakeKey() && reader.Take(OP_CHECKSIG) && reader.AtEnd();
}

bool MatchesKeyHash(CTemplateReader reader)
{
    return reader.Take(OP_DUP) && reader.Take(OP_HASH160) && reader.TakeHash() && reader.Take(OP_EQUALVERIFY) &&
           reader.Take(OP_CHECKSIG) && reader.AtEnd();
}

bool MatchesMultisig(CTemplateReader reader)
{
    if (!reader.TakeNumber())
        return false;
    // Stops at the first instruction without data of a key's length, which should be n. Whether n
    // is the number of keys found is checked in MatchScriptTemplate.
    while (reader.TakeKey())
        ;
    return reader.TakeNumber() && reader.Take(OP_CHECKMULTISIG) && reader.AtEnd();
}

OutputScriptKind FindTemplate(const CScript& script, ScriptSolutions& solutions)
{
    solutions.clear();
    // The layout is fixed to the byte, so the hash is cut out directly: it starts at 2, behind the
    // opcode and the length byte.
    if (script.IsP2SH()) {
        solutions.emplace_back(script.begin() + 2, script.begin() + 2 + num160::SIZE);
        return OUTPUT_SCRIPTHASH;
    }
    // OP_RETURN alone counts too. The solutions stay empty for this kind.
    if (!script.empty() && script[0] == OP_RETURN && script.HasOnlyPushes(1))
        return OUTPUT_NULLDATA;

    static constexpr struct
    {
        OutputScriptKind kind;
        bool (*Matches)(CTemplateReader);
    } kTemplates[] = {
        {OUTPUT_PUBKEYHASH, MatchesKeyHash},
        {OUTPUT_PUBKEY, MatchesKey},
        {OUTPUT_MULTISIG, MatchesMultisig},
    };
    for (const auto& [kind, Matches] : kTemplates) {
        // Each matcher gets a reader of its own that starts at the beginning, but all of them
        // write to the same solutions.
        if (Matches({script, solutions}))
            return kind;
        // A matcher that fails half way leaves what it took. The key of a script that lacks its
        // OP_CHECKSIG would otherwise stand in front of the next matcher's finds.
        solutions.clear();
    }
    return OUTPUT_NONSTANDARD;
}

bool GetSingleDestination(OutputScriptKind kind, const ScriptSolutions& solutions, CTxDestination& destination)
{
    switch (kind) {
    case OUTPUT_PUBKEY: {
        // The template looked at the length only. Bytes that are no valid key still make an
        // OUTPUT_PUBKEY, but one without a destination.
        const CPubKey pubkey(solutions[0]);
        if (pubkey.IsValid())
            destination = pubkey.GetID();
        return pubkey.IsValid();
    }
    case OUTPUT_PUBKEYHASH:
        destination = CKeyID(num160(solutions[0]));
        return true;
    case OUTPUT_SCRIPTHASH:
        destination = CScriptID(num160(solutions[0]));
        return true;
    default:
        return false;
    }
}

struct ScriptForDestination
{
    CScript operator()(const CNoDestination&) const { return {}; }
    CScript operator()(const CKeyID& id) const
    {
        return CScript() << OP_DUP << OP_HASH160 << id << OP_EQUALVERIFY << OP_CHECKSIG;
    }
    CScript operator()(const CScriptID& id) const { return CScript() << OP_HASH160 << id << OP_EQUAL; }
};

} // namespace

const char* TxOutTypeName(OutputScriptKind kind)
{
    // Indexed by kind, so the names have to keep the order of OutputScriptKind.
    static constexpr const char* kNames[] = {"nonstandard", "pubkey",   "pubkeyhash",
                                             "scripthash",  "multisig", "nulldata"};
    return kind < std::size(kNames) ? kNames[kind] : nullptr;
}

bool MatchScriptTemplate(const CScript& script, OutputScriptKind& kind, ScriptSolutions& solutions)
{
    kind = FindTemplate(script, solutions);
    if (kind != OUTPUT_MULTISIG)
        return kind != OUTPUT_NONSTANDARD;
    // The solutions are m, the keys and n: 2-of-3 gives five elements, and 3 + 2 fits. "2 key 1"
    // fails because m exceeds n, "1 key 2" because a key is missing.
    const size_t nRequired = solutions.front()[0], nKeys = solutions.back()[0];
    return nRequired >= 1 && nRequired <= nKeys && solutions.size() == nKeys + 2;
}

bool IsStandardScript(const CScript& script, OutputScriptKind& kind)
{
    ScriptSolutions solutions;
    if (!MatchScriptTemplate(script, kind, solutions))
        return false;
    // MatchScriptTemplate has made sure that n is the true number of keys, so this byte is enough
    // to hold the limit of three.
    if (kind == OUTPUT_MULTISIG)
        return solutions.back()[0] <= 3;
    if (kind == OUTPUT_NULLDATA)
        return GetArgFlag("-datacarrier", true) && script.size() <= nDataCarrierLimit;
    return true;
}

int SigArgsExpected(OutputScriptKind kind, const ScriptSolutions& solutions)
{
    switch (kind) {
    case OUTPUT_PUBKEY:
    case OUTPUT_SCRIPTHASH:
        return 1;
    case OUTPUT_PUBKEYHASH:
        return 2;
    case OUTPUT_MULTISIG:
        // One more than the signatures, as OP_CHECKMULTISIG takes an extra element from the stack:
        // 2-of-3 needs 3.
        return solutions.empty() || solutions[0].empty() ? -1 : solutions[0][0] + 1;
    default:
        return -1;
    }
}

bool ExtractScriptDestination(const CScript& script, CTxDestination& destination)
{
    OutputScriptKind kind;
    ScriptSolutions solutions;
    return MatchScriptTemplate(script, kind, solutions) && GetSingleDestination(kind, solutions, destination);
}

bool ExtractScriptDestinations(const CScript& script, OutputScriptKind& kind, std::vector<CTxDestination>& destinations,
                               int& nRequired)
{
    destinations.clear();
    ScriptSolutions solutions;
    if (!MatchScriptTemplate(script, kind, solutions) || kind == OUTPUT_NULLDATA)
        return false;
    if (kind != OUTPUT_MULTISIG) {
        nRequired = 1;
        CTxDestination destination;
        if (GetSingleDestination(kind, solutions, destination))
            destinations.push_back(destination);
        return !destinations.empty();
    }
    nRequired = solutions[0][0];
    // Leaves out m at the front and n at the back. Invalid keys are skipped while nRequired stays,
    // so there may be fewer destinations than keys, or even than required signatures.
    for (size_t i = 1; i + 1 < solutions.size(); ++i)
        if (const CPubKey pubkey(solutions[i]); pubkey.IsValid())
            destinations.push_back(pubkey.GetID());
    return !destinations.empty();
}

CScript BuildScriptForDestination(const CTxDestination& destination)
{
    return std::visit(ScriptForDestination(), destination);
}

CScript BuildMultisigScript(int nRequired, std::span<const CPubKey> keys)
{
    CScript script;
    // The two numbers are not compared here. With m above the number of keys the script is still
    // built, but MatchScriptTemplate refuses it.
    script << OpcodeOfNumber(nRequired);
    for (const CPubKey& key : keys)
        script << key;
    return script << OpcodeOfNumber(static_cast<int>(keys.size())) << OP_CHECKMULTISIG;
}
