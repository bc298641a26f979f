/*
 * Sends a path to the first endpoint whose prefix fits and helps handlers at both ends of their
 * work: ParseRestResource reads hash and format before they look anything up, and BuildRestReply
 * writes what they found. Refusals leave as thrown RestErr. The table has no lock, so it must be
 * complete before the first dispatch.
 */
#include "rpc/rest.h"

#include "foundation/encodings.h"
#include "rpc/warmup.h"

#include <algorithm>
#include <vector>

namespace {

constexpr struct
{
    RestFormat format;
    std::string_view name;
} RestFormatNames[] = {{RestFormat::Binary, "bin"}, {RestFormat::Hex, "hex"}, {RestFormat::Json, "json"}};

// A static inside the function exists from the first call on, even when that comes during static
// initialization.
std::vector<CRestEndpoint>& RestHandlerTable()
{
    static std::vector<CRestEndpoint> table;
    return table;
}

RestFormat RestParseFormat(std::string_view name)
{
    // The comparison is exact: "JSON" is unknown.
    for (const auto& known : RestFormatNames)
        if (known.name == name)
            return known.format;
    return RestFormat::Undefined;
}

std::string RestFormatList()
{
    std::string list;
    for (const auto& known : RestFormatNames)
        list += (list.empty() ? "." : ", .") + std::string(known.name);
    return list;
}

} // namespace

void AddRestEndpoints(std::span<const CRestEndpoint> endpoints)
{
    // Entries are copied, but a prefix is a view, so its text must live on.
    RestHandlerTable().insert(RestHandlerTable().end(), endpoints.begin(), endpoints.end());
}

std::optional<CRestReply> RestDispatch(const std::string& path)
{
    if (std::string doing; GetRpcWarmupState(&doing))
        throw RestErr{503, "Service temporarily unavailable: " + doing};
    for (const CRestEndpoint& endpoint : RestHandlerTable())
        if (path.starts_with(endpoint.prefix))
            return endpoint.handler(path.substr(endpoint.prefix.size()));
    return std::nullopt;
}

CRestResource ParseRestResource(const std::string& resource)
{
    // What follows a second dot is ignored.
    const size_t nHashEnd = std::min(resource.find('.'), resource.size());
    // Without a dot, find returns npos and the minimum is the size: the whole resource is the
    // hash, and the format stays empty.
    const std::string strHash = resource.substr(0, nHashEnd);
    const std::string rest = nHashEnd < resource.size() ? resource.substr(nHashEnd + 1) : "";
    // The length is checked by itself because uint256 would also take fewer digits: a hash has 32
    // bytes, so 64 digits.
    if (strHash.size() != 2 * uint256::SIZE || !IsHexString(strHash))
        throw RestErr{400, "Invalid hash: " + strHash};
    // For "HASH.json.bin", `rest` is "json.bin" and "json" is looked up.
    return {strHash, uint256(strHash), RestParseFormat(rest.substr(0, rest.find('.')))};
}

CRestReply BuildRestReply(RestFormat format, std::span<const unsigned char> bytes,
                          const std::function<UniValue()>& ToJson)
{
    // ToJson is called for JSON alone, so the other formats do not pay for it. Without a default,
    // compilers can warn when a new format is forgotten here.
    switch (format) {
    case RestFormat::Binary:
        return {"application/octet-stream", std::string(bytes.begin(), bytes.end())};
    case RestFormat::Hex:
        return {"text/plain", HexEncode(bytes) + "\n"};
    case RestFormat::Json:
        return {"application/json", ToJson().write() + "\n"};
    case RestFormat::Undefined:
        break;
    }
    throw RestErr{404, "output format not found (available: " + RestFormatList() + ")"};
}
