#pragma once

#include <string>
#include <vector>

// Who this program is, to peers, users and files.
extern const std::string ClientName;
extern const std::string ClientBuild;     // "v2.2.1.1-" and what is known of the source revision
extern const std::string ClientBuildDate; // "Feb  7 2019, 19:51:09"

// Major, minor, revision and build, two decimal digits each. Also written into files.
inline constexpr int ClientVersionNumber = 2020101;

// The version of the peer protocol that this program speaks.
inline constexpr int PROTOCOL_VERSION = 70920;

std::string FormatVersionNumber(int nVersion);
std::string FormatClientVersion();
// "/Varnex Core:2.2.1.1(comment; comment)/"
std::string FormatUserAgent(const std::string& strName, int nVersion, const std::vector<std::string>& comments);
