/*
 * Plays a handler that reads the resource, looks it up and then writes it, and checks which fault
 * the client hears of when a request has several.
 */
#include "foundation/encodings.h"
#include "rpc/rest.h"

#include <gtest/gtest.h>

namespace {

// Two more digits make a full hash. Parentheses matter: braces would make a string of two
// characters.
const std::string HASH(62, '0');

// A resource that exists is its own hash.
CRestReply Show(const std::string& resource)
{
    const CRestResource wanted = ParseRestResource(resource);
    // The hash 1 stands for a resource that does not exist. With "01.none" the format is wrong
    // too, but the missing resource is reported.
    if (wanted.hash == uint256(1))
        throw RestErr{404, wanted.strHash + " not found"};
    return BuildRestReply(wanted.format, wanted.hash, [] { return UniValue("json"); });
}

TEST(Rest, ChecksTheHashThenTheResourceThenTheFormat)
{
    // The bytes of a hash are stored lowest first, so one that ends in 0a begins with byte 10, the
    // line feed, in binary. The case with "0\0" gives its length, as the zero byte would otherwise
    // end the string.
    const struct
    {
        std::string resource;
        int status; // 200: the text is that of the reply
        std::string text;
    } cases[] = {
        {HASH + "0A.json", 200, "\"json\"\n"},
        {HASH + "0a.json.bin", 200, "\"json\"\n"},
        {HASH + "0a.hex", 200, "0a" + HASH + "\n"},
        {HASH + "0a.bin", 200, "\n" + std::string(31, '\0')},
        {HASH + "0a", 404, "output format not found (available: .bin, .hex, .json)"},
        {HASH + "0a.JSON", 404, "output format not found (available: .bin, .hex, .json)"},
        {HASH + "0a..json", 404, "output format not found (available: .bin, .hex, .json)"},
        {HASH + "0a.json?x=1", 404, "output format not found (available: .bin, .hex, .json)"},
        {HASH + "01.none", 404, HASH + "01 not found"},
        {HASH + "0.json", 400, "Invalid hash: " + HASH + "0"},
        {HASH + "0g.json", 400, "Invalid hash: " + HASH + "0g"},
        {HASH + std::string("0\0", 2) + ".json", 400, "Invalid hash: " + HASH + std::string("0\0", 2)},
        {".json", 400, "Invalid hash: "},
        {"", 400, "Invalid hash: "},
    };
    for (const auto& [resource, status, text] : cases) {
        try {
            EXPECT_EQ(Show(resource).body, text) << resource;
            // Also fails a case that should have been refused but got a reply.
            EXPECT_EQ(status, 200) << resource;
        } catch (const RestErr& error) {
            EXPECT_EQ(error.status, status) << resource;
            EXPECT_EQ(error.message, text) << resource;
        }
    }
}

} // namespace
