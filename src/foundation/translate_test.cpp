#include "foundation/translate.h"

#include <gtest/gtest.h>

TEST(Translate, KeepsTheTextWhenNobodyTranslates)
{
    EXPECT_EQ(TranslateText("Error"), "Error");
    SetTranslator([](const char* text) { return std::string("<") + text + ">"; });
    EXPECT_EQ(TranslateText("Error"), "<Error>");
    SetTranslator({});
    EXPECT_EQ(TranslateText("Error"), "Error");
}
