#pragma once

#include "chainstate/validation_state.h"
#include "foundation/log.h"

#include <string>
#include <utility>

// What whoever sent a refused block or transaction earns and is told. CValidationState tells more.
struct CRefusal
{
    int nBanScore;
    RejectCode code;
    std::string strReason;
    bool fCorruptionPossible = false;
};

// Marks `state` as invalid, and logs why in words of our own. Always false, so that a check ends in one line:
// `return Refuse(state, {100, REJECT_INVALID, "bad-cb-missing"}, "CheckBlock() : first tx is not coinbase");`
template<typename... Args>
bool Refuse(CValidationState& state, CRefusal refusal, textformat::Text<sizeof...(Args)> format, const Args&... args)
{
    state.Invalid(refusal.nBanScore, refusal.code, std::move(refusal.strReason), refusal.fCorruptionPossible);
    return ReportError(format, args...);
}
