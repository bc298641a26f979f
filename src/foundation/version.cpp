/*
 * Splits a version number into its decimal pairs for display, and builds from that text the label
 * of this build and the name given to peers.
 */
#include "foundation/version.h"

#include "foundation/format.h"

const std::string ClientName = "Varnex Core";
const std::string ClientBuild = "v" + FormatClientVersion() + "-unk"; // the source revision is not known
const std::string ClientBuildDate = __DATE__ ", " __TIME__;

std::string FormatVersionNumber(int nVersion)
{
    // 2020101 splits into 2, 2, 1 and build 1.
    const int nBuild = nVersion % 100;
    const std::string release =
        FormatString("%d.%d.%d", nVersion / 1'000'000, nVersion / 10'000 % 100, nVersion / 100 % 100);
    return nBuild == 0 ? release : release + FormatString(".%d", nBuild);
}

std::string FormatClientVersion()
{
    return FormatVersionNumber(ClientVersionNumber);
}

std::string FormatUserAgent(const std::string& strName, int nVersion, const std::vector<std::string>& comments)
{
    std::string joined;
    // The first comment opens the parenthesis, so it is closed below on the same condition, that
    // there are comments.
    for (const std::string& comment : comments)
        joined += (joined.empty() ? "(" : "; ") + comment;
    return "/" + strName + ":" + FormatVersionNumber(nVersion) + (comments.empty() ? "" : joined + ")") + "/";
}
