/*
 * Writes messages as table rows with time, picture and text, one after the other. AddMessage puts
 * a message into a queue and AddPortion shows the next piece of the first one; while something is
 * left, a timer calls AddPortion again, so the event loop runs between pieces. Clear sets up the
 * pictures and styles that the rows refer to, so it has to be called before the first message too.
 */
#include "qt/tools/console_output.h"

#include "qt/kit/texts.h"

#include <QIcon>
#include <QTime>
#include <QUrl>

#include <algorithm>

namespace {

constexpr int kPortion = 16'000; // some 10 ms

// Its name is that of the style and of the picture.
struct Style
{
    ConsoleOutput::Category category;
    const char* name;
    const char* icon;
};

// Needs an entry for each category, since StyleName uses what it finds without a check.
constexpr Style kStyles[] = {
    {ConsoleOutput::Request, "cmd-request", ":/icons/tx_input"},
    {ConsoleOutput::Reply, "cmd-reply", ":/icons/tx_output"},
    {ConsoleOutput::Error, "cmd-error", ":/icons/tx_output"},
};

QString StyleName(ConsoleOutput::Category category)
{
    return std::ranges::find(kStyles, category, &Style::category)->name;
}

// At a line break, if there is one: the next portion begins a line.
int EndOfPortion(const QString& text, int nBegin)
{
    const int nEnd = nBegin + kPortion;
    if (nEnd >= text.size())
        return text.size();
    // Searches backwards from the limit. With a break at 15,990 the first portion ends there; a
    // line longer than a portion is cut at 16,000.
    const int nBreak = text.lastIndexOf('\n', nEnd);
    return nBreak > nBegin ? nBreak : nEnd;
}

} // namespace

ConsoleOutput::ConsoleOutput(QWidget* parent) : QTextEdit(parent)
{
    setUndoRedoEnabled(false);
    connect(&nextTimer, &QTimer::timeout, this, &ConsoleOutput::AddPortion);
}

void ConsoleOutput::AddMessage(Category category, const QString& text, bool fHtml)
{
    waiting.push_back({StyleName(category), text, fHtml});
    // A running timer means that an earlier message is unfinished, and this one waits its turn.
    if (!nextTimer.isActive())
        AddPortion();
}

// The queue must not be empty: the timer runs only while something waits.
void ConsoleOutput::AddPortion()
{
    Message& message = waiting.front();
    const int nBegin = message.nShown;
    // HTML goes in one piece, as a cut could fall inside a tag.
    const int nEnd = message.fHtml ? message.text.size() : EndOfPortion(message.text, nBegin);
    const QString portion = message.text.mid(nBegin, nEnd - nBegin);
    // Later portions leave time and picture empty but keep the column widths, so the text stays
    // aligned.
    const QString time = nBegin == 0 ? QTime::currentTime().toString() : "";
    const QString icon = nBegin == 0 ? "<img src=\"" + message.style + "\">" : "";
    append("<table><tr><td class=\"time\" width=\"65\">" + time + "</td><td class=\"icon\" width=\"32\">" + icon +
           "</td><td class=\"message " + message.style + "\" valign=\"middle\">" +
           (message.fHtml ? portion : GUIUtil::HtmlEscape(portion, true)) + "</td></tr></table>");

    // The next row starts a new line anyway, so the break itself is skipped. An empty message ends
    // after one row.
    const bool fAtBreak = nEnd < message.text.size() && message.text[nEnd] == '\n';
    message.nShown = nEnd + (fAtBreak ? 1 : 0);
    if (message.nShown >= message.text.size())
        waiting.pop_front();
    if (waiting.empty())
        nextTimer.stop();
    else
        nextTimer.start(0);
}

void ConsoleOutput::Clear()
{
    waiting.clear();
    // A late tick would find the queue empty.
    nextTimer.stop();
    clear();
    for (const Style& style : kStyles)
        document()->addResource(QTextDocument::ImageResource, QUrl(style.name), QIcon(style.icon).pixmap(24, 24));
    document()->setDefaultStyleSheet(
        "table { }"
        "td.time { color: #808080; padding-top: 3px; } "
        "td.message { font-family: Courier, Courier New, Lucida Console, monospace; font-size: 12px; } "
        "td.cmd-request { color: #006060; } "
        "td.cmd-error { color: red; } "
        "b { color: #006060; } ");
}
