/*
 * Filters the given arguments in two passes, first links and files, then the known switches, and
 * puts the new switch last.
 */
#include "qt/shell/restart.h"

#include <algorithm>
#include <iterator>

static constexpr const char* kRepairSwitches[] = {
    "-salvagewallet", "-rescan", "-zapwallettxes=1", "-zapwallettxes=2", "-upgradewallet", "-reindex", "-resync",
};

QStringList MakeRestartArguments(QStringList given, const QStringList& left, const QString& repairSwitch)
{
    // The last of equal arguments goes, as an earlier one may be the value of a Qt switch: "-style
    // fusion -min fusion" becomes "-style fusion -min".
    for (const QString& argument : left)
        if (!argument.startsWith('-'))
            given.removeAt(given.lastIndexOf(argument));
    const auto isRepairSwitch = [](const QString& argument) {
        return std::ranges::any_of(kRepairSwitches, [&](const char* known) { return argument == known; });
    };
    given.erase(std::remove_if(given.begin(), given.end(), isRepairSwitch), given.end());
    given.append(repairSwitch);
    return given;
}
