#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// A JSON object that is written member by member, in their order. For answers with many thousands of them: UniValue
// takes several times as long. WrittenJson makes a value of the text.
class CJsonObjectText
{
public:
    void AddText(std::string_view strKey, std::string_view strText);
    void AddNumber(std::string_view strKey, int64_t n);
    void AddJson(std::string_view strKey, std::string_view strJson); // as it stands
    // All that the other one has.
    void AddMembers(const CJsonObjectText& other);

    void AppendTo(std::string& text) const { ((text += '{') += strMembers) += '}'; }

private:
    void BeginMember(std::string_view strKey);

    std::string strMembers;
};
