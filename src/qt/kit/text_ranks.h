#pragma once

#include <QString>

#include <vector>

namespace GUIUtil {

// Where each text stands in the order of all, without regard to case; equal ones share a place. A list that is sorted
// by its texts compares them a million times: with these numbers, that takes a tenth of the time.
std::vector<int> RankTexts(std::vector<QString> texts);

} // namespace GUIUtil
