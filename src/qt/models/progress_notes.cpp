/*
 * Keeps the notes that wait for a reader under one mutex, and shortens the list as each one comes.
 */
#include "qt/models/progress_notes.h"

#include <utility>

bool CProgressNotes::Add(const std::string& strTitle, int nPercent)
{
    const std::lock_guard lock(mutex);
    if (!waiting.empty() && waiting.back().nPercent > 0 && waiting.back().nPercent < 100)
        waiting.pop_back(); // nobody misses it
    // After 0 and 40, a 100 first removes the 40, then the 0, and is itself dropped.
    if (nPercent == 100 && !waiting.empty() && waiting.back().nPercent == 0)
        waiting.pop_back();
    else
        waiting.push_back({strTitle, nPercent});
    return !std::exchange(fNoted, true);
}

std::vector<CWorkProgress> CProgressNotes::Take()
{
    const std::lock_guard lock(mutex);
    fNoted = false;
    return std::exchange(waiting, {});
}
