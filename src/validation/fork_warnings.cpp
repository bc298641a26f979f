/*
 * Keeps track of the refused block with the most work and of one long branch beside the active
 * chain, and turns them into warnings. Reports of refused blocks and branches update these two and
 * end in CheckForkWarningConditions, which drops what is out of date and sets or clears two flags.
 * GetWarnings later chooses its text from the flags, the node's own warning and the network
 * alerts.
 */
#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/settings.h"
#include "foundation/translate.h"
#include "validation/alert_notify.h"
#include "validation/alerts.h"
#include "validation/chain_state.h"
#include "validation/proof_of_work.h"

#include <cmath>

// Signs that the network does not agree: long branches beside our chain, or a longer one that we refuse.

namespace {

// Serves both ways: a branch is taken up while its tip is fewer than 72 blocks behind ours and
// dropped from 72 on.
constexpr int kRecentFork = 72; // blocks

void LogChainEnd(const char* pszWhat, const CBlockIndex* pindex)
{
    LogFormat("%s=%s  height=%d  log2_work=%.8g  date=%s\n", pszWhat, pindex->GetBlockHash().ToText(), pindex->nHeight,
              std::log2(pindex->nChainWork.ToDouble()), FormatDateTime("%Y-%m-%d %H:%M:%S", pindex->nTime));
}

} // namespace

void CChainState::NoteRefused(CBlockIndex* pindex)
{
    // With equal work the one noted first stays.
    if (bestRefusedIndex == nullptr || bestRefusedIndex->nChainWork < pindex->nChainWork)
        bestRefusedIndex = pindex;
}

void CChainState::InvalidChainFound(CBlockIndex* pindex)
{
    // Comes first, since the check at the end compares bestRefusedIndex with the tip.
    NoteRefused(pindex);
    // True when the best header is this block or descends from it, and so can no longer be
    // followed.
    if (bestHeaderIndex->AncestorAt(pindex->nHeight) == pindex)
        bestHeaderIndex = chainActive.Tip(); // a better branch will be the tip soon
    LogChainEnd("InvalidChainFound: invalid block", pindex);
    LogChainEnd("InvalidChainFound:  current best", chainActive.Tip());
    CheckForkWarningConditions();
}

// A block of this branch is invalid, or has to wait.
void CChainState::RefusedBranchFound(CBlockIndex* pindexBranchTip)
{
    NoteRefused(pindexBranchTip);
    CheckNewForkWarning(pindexBranchTip);
}

// Nobody follows a branch that waits and has fallen behind, so it says nothing about the network.
bool CChainState::IsHopeless(const CBlockIndex* pindexForkTip) const
{
    // Equal work counts as fallen behind.
    return pindexForkTip->nChainWork <= chainActive.Tip()->nChainWork &&
           waitingBlocks.WasRefused(pindexForkTip, chainActive);
}

void CChainState::CheckNewForkWarning(CBlockIndex* pindexForkTip)
{
    CBlockIndex* pindexFork = const_cast<CBlockIndex*>(chainActive.FindForkPoint(pindexForkTip));
    // With equal difficulty a branch needs 8 blocks after the fork, as 7 are not more than 7. One
    // already noted gives way to a higher tip only.
    if (pindexFork && !IsHopeless(pindexForkTip) &&
        (largeForkTip == nullptr || pindexForkTip->nHeight > largeForkTip->nHeight) &&
        pindexForkTip->nChainWork - pindexFork->nChainWork > GetBlockProofFromBits(pindexFork->nBits) * 7 &&
        chainActive.Height() - pindexForkTip->nHeight < kRecentFork) {
        largeForkTip = pindexForkTip;
        largeForkBase = pindexFork;
    }
    CheckForkWarningConditions();
}

void CChainState::CheckForkWarningConditions()
{
    if (IsInitialSync())
        return;
    const CBlockIndex* pindexTip = chainActive.Tip();
    // Resets the tip alone, so largeForkBase means something only while largeForkTip is set.
    if (largeForkTip && (pindexTip->nHeight - largeForkTip->nHeight >= kRecentFork || chainActive.Holds(largeForkTip) ||
                         IsHopeless(largeForkTip)))
        largeForkTip = nullptr;
    // At equal difficulty 6 blocks ahead are not enough, 7 are.
    const bool fRefusedIsLonger =
        bestRefusedIndex &&
        bestRefusedIndex->nChainWork > pindexTip->nChainWork + GetBlockProofFromBits(pindexTip->nBits) * 6;
    // The flags are cleared together, once neither sign is left.
    if (!largeForkTip && !fRefusedIsLonger) {
        largeForkFound = false;
        largeInvalidChainFound = false;
        return;
    }

    if (largeForkTip) {
        // The alert command runs when the flag is first set; the log line is written at each
        // check.
        if (!largeForkFound)
            RunAlertNotify("Warning: Large-work fork detected, forking after block " +
                           largeForkBase->GetBlockHash().ToText());
        LogFormat("CheckForkWarningConditions: Warning: Large valid fork found\n  forking the chain at height %d (%s)\n"
                  "  lasting to height %d (%s).\nChain state database corruption likely.\n",
                  largeForkBase->nHeight, largeForkBase->GetBlockHash().ToText(), largeForkTip->nHeight,
                  largeForkTip->GetBlockHash().ToText());
        largeForkFound = true;
    } else {
        LogFormat("CheckForkWarningConditions: Warning: Found invalid chain at least ~6 blocks longer than our best "
                  "chain.\nChain state database corruption likely.\n");
        largeInvalidChainFound = true;
    }
}

std::string CChainState::GetWarnings(const std::string& strPurpose) const
{
    ASSERT(strPurpose == "statusbar" || strPurpose == "rpc");
    std::string strWarning = settings.fTestSafeMode ? "testsafemode enabled" : "";
    int nPriority = 0;
    // A fork warning replaces the safe mode text.
    if (IsForkWarned()) {
        nPriority = 2000;
        strWarning =
            largeForkFound
                ? TranslateText("Warning: The network does not appear to fully agree! Some miners appear to be "
                                "experiencing issues.")
                : TranslateText("Warning: We do not appear to fully agree with our peers! You may need to "
                                "upgrade, or other nodes may need to upgrade.");
    }
    if (strPurpose == "rpc")
        return strWarning;

    // Skipped when a fork has already set 2000.
    if (const std::string strOwn = GetWarningText(); !strOwn.empty() && nPriority < 1000) {
        nPriority = 1000;
        strWarning = strOwn;
    }
    for (const CAlert& alert : networkAlerts.ListAlerts())
        if (alert.AppliesToMe() && alert.nPriority > nPriority) {
            nPriority = alert.nPriority;
            strWarning = alert.strStatusBar;
        }
    return strWarning;
}
