#pragma once

#include <string>
#include <utility>

// Why a transaction or block is refused, as peers are told it.
enum RejectCode : unsigned char
{
    REJECT_NONE = 0,
    REJECT_MALFORMED = 0x01,
    REJECT_INVALID = 0x10,
    REJECT_OBSOLETE = 0x11,
    REJECT_DUPLICATE = 0x12,
    REJECT_NONSTANDARD = 0x40,
    REJECT_INSUFFICIENT_FEE = 0x42,
    REJECT_CHECKPOINT = 0x43,
};

// What came of a check: valid until a rule is broken (invalid), or until the check itself fails (error).
//
// What marks it returns false, so that a check ends in one line: `return state.Invalid(100, REJECT_INVALID, "...")`.
class CValidationState
{
public:
    // A rule is broken. The ban score, which whoever sent this earns, adds up. An error stays an error, whatever is
    // found after it. `fCorruptionPossible` says that our copy may be damaged, and the original valid.
    bool Invalid(int nBanScoreEarned, RejectCode code, std::string strReason, bool fCorruptionPossibleIn = false)
    {
        rejectCode = code;
        strRejectReason = std::move(strReason);
        fCorruptionPossible = fCorruptionPossibleIn;
        if (mode != Mode::Error) {
            nBanScore += nBanScoreEarned;
            mode = Mode::Invalid;
        }
        return false;
    }
    bool Invalid(RejectCode code, std::string strReason) { return Invalid(0, code, std::move(strReason)); }

    // The check could not be made: no fault of what was checked. The first reason stays.
    bool Error(std::string strReason)
    {
        if (mode == Mode::Valid)
            strRejectReason = std::move(strReason);
        mode = Mode::Error;
        return false;
    }

    bool IsValid() const { return mode == Mode::Valid; }
    bool IsInvalid() const { return mode == Mode::Invalid; }
    bool IsError() const { return mode == Mode::Error; }

    int GetBanScore() const { return nBanScore; }
    RejectCode GetRejectCode() const { return rejectCode; }
    const std::string& GetRejectReason() const { return strRejectReason; }
    bool IsCorruptionPossible() const { return fCorruptionPossible; }

private:
    enum class Mode
    {
        Valid,
        Invalid,
        Error,
    };

    Mode mode = Mode::Valid;
    int nBanScore = 0;
    RejectCode rejectCode = REJECT_NONE;
    bool fCorruptionPossible = false;
    std::string strRejectReason;
};
