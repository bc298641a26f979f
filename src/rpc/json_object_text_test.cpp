/*
 * Adds the same members to a UniValue and to a CJsonObjectText and expects the same text from both
 * after each step. The library's output is the reference, so the escapes are not spelled out here.
 */
#include "rpc/json_object_text.h"

#include <gtest/gtest.h>
#include <univalue.h>

namespace {

std::string TextOf(const CJsonObjectText& object)
{
    // Text that is there already shows that AppendTo adds to it and does not replace it.
    std::string text = "before ";
    object.AppendTo(text);
    return text;
}

TEST(JsonObjectText, IsWhatTheLibraryWrites)
{
    UniValue expected(UniValue::VOBJ);
    CJsonObjectText object, others;
    EXPECT_EQ(TextOf(object), "before " + expected.write());
    object.AddMembers(others);
    // Each sample is key and value at once. '~' is the last character that is copied directly, and
    // \x7f the first after it that is not.
    for (const std::string text : {"", "plain ~", "\"quoted\"", "back\\slash", "line\n\t\x01\x7f", "\xc3\xa4"}) {
        expected.__pushKV(text, text);
        object.AddText(text, text);
        EXPECT_EQ(TextOf(object), "before " + expected.write());
    }
    expected.__pushKV("lowest", INT64_MIN);
    others.AddNumber("lowest", INT64_MIN);
    expected.__pushKV("yes", true);
    others.AddJson("yes", "true");
    object.AddMembers(others);
    EXPECT_EQ(TextOf(object), "before " + expected.write());
}

} // namespace
