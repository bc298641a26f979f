#pragma once

#include "script/pubkey.h"

#include <variant>

class CScript;

// The name of a script that an output pays to without showing it: the Hash160 of its bytes.
class CScriptID : public num160
{
public:
    CScriptID() = default;
    explicit CScriptID(const num160& id) : num160(id) {}
    explicit CScriptID(const CScript& script);
};

struct CNoDestination
{
    friend auto operator<=>(const CNoDestination&, const CNoDestination&) = default;
};

// Whom an output pays, as an address can say it.
using CTxDestination = std::variant<CNoDestination, CKeyID, CScriptID>;
