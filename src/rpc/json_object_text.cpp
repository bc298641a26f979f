/*
 * Collects the members as finished JSON text, separated by commas and without the braces, which
 * AppendTo puts around them. That is why two objects can be merged by joining their texts. Keys
 * are not compared, so a key added twice appears twice.
 */
#include "rpc/json_object_text.h"

#include <univalue.h>

#include <algorithm>

static void AppendQuoted(std::string& text, std::string_view strQuoted)
{
    // These characters need no escape and are copied. Bytes from 0x80 on fail the test whether
    // char is signed or not, and go through UniValue like control characters.
    const bool fPlain =
        std::ranges::all_of(strQuoted, [](char c) { return c >= ' ' && c <= '~' && c != '"' && c != '\\'; });
    if (fPlain)
        (text += '"').append(strQuoted) += '"';
    else
        text += UniValue(std::string(strQuoted)).write();
}

void CJsonObjectText::BeginMember(std::string_view strKey)
{
    if (!strMembers.empty())
        strMembers += ',';
    AppendQuoted(strMembers, strKey);
    strMembers += ':';
}

void CJsonObjectText::AddText(std::string_view strKey, std::string_view strText)
{
    BeginMember(strKey);
    AppendQuoted(strMembers, strText);
}

void CJsonObjectText::AddNumber(std::string_view strKey, int64_t n)
{
    AddJson(strKey, std::to_string(n));
}

void CJsonObjectText::AddJson(std::string_view strKey, std::string_view strJson)
{
    BeginMember(strKey);
    strMembers += strJson;
}

void CJsonObjectText::AddMembers(const CJsonObjectText& other)
{
    // With either side empty, a comma would stand before the first member or after the last one.
    if (!strMembers.empty() && !other.strMembers.empty())
        strMembers += ',';
    strMembers += other.strMembers;
}
