/*
 * Checks the signals with receivers of its own: a question yields the answer of the receiver
 * connected last, or false without one, and text comes back unchanged while nobody translates it.
 */
#include "foundation/translate.h"
#include "foundation/ui_signals.h"

#include <gtest/gtest.h>

TEST(UISignals, AQuestionThatNobodyReceivesIsDeclined)
{
    CNodeUISignals signals;
    EXPECT_FALSE(signals.ShowMessageBox("Rebuild?", "", MSG_ERROR | MSG_BUTTON_ABORT));
    const auto Answer = [](bool fAnswer) {
        return [fAnswer](const std::string&, const std::string&, uint32_t) { return fAnswer; };
    };
    signals.ShowMessageBox.connect(Answer(false));
    signals.ShowMessageBox.connect(Answer(true));
    EXPECT_TRUE(signals.ShowMessageBox("Rebuild?", "", MSG_ERROR)) << "the last receiver decides";
}

TEST(UISignals, TheirReceiverTranslatesEveryText)
{
    EXPECT_EQ(TranslateText("Error"), "Error");
    {
        // The connection ends with this block, so the global signal is left without this receiver
        // for the check below.
        const boost::signals2::scoped_connection connection =
            nodeUISignals.TranslateString.connect([](const char* text) { return std::string(text) + "!"; });
        EXPECT_EQ(TranslateText("Error"), "Error!");
    }
    EXPECT_EQ(TranslateText("Error"), "Error");
}
