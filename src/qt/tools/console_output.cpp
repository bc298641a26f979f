#include "qt/tools/console_output.h"

#include "qt/kit/texts.h"

#include <QIcon>
#include <QTime>

namespace {

constexpr int kPortion = 16'000; // some 10 ms

// Its name is that of the style and of the picture.
struct Style
{
    int category;
    const char* name;
    const char* icon;
};

constexpr Style kStyles[] = {
    {ConsoleOutput::Request, "cmd-request", ":/icons/tx_input"},
    {ConsoleOutput::Reply, "cmd-reply", ":/icons/tx_output"},
    {ConsoleOutput::Error, "cmd-error", ":/icons/tx_output"},
};

QString StyleName(int category)
{
    for (const Style& style : kStyles)
        if (style.category == category)
            return style.name;
    return "misc";
}

// Up to a line break, if there is one. The row of the next portion makes it.
QString TakePortion(QString& text)
{
    int nEnd = text.size();
    int nSkip = 0;
    if (nEnd > kPortion) {
        const int nBreak = text.lastIndexOf('\n', kPortion);
        nEnd = nBreak > 0 ? nBreak : kPortion;
        nSkip = nBreak > 0 ? 1 : 0;
    }
    const QString portion = text.left(nEnd);
    text.remove(0, nEnd + nSkip);
    return portion;
}

} // namespace

ConsoleOutput::ConsoleOutput(QWidget* parent) : QTextEdit(parent)
{
    setUndoRedoEnabled(false);
    connect(&nextTimer, &QTimer::timeout, this, &ConsoleOutput::AddNext);
}

void ConsoleOutput::AddMessage(int category, const QString& text, bool fHtml)
{
    const QString style = StyleName(category);
    QString head = "<td class=\"time\" width=\"65\">" + QTime::currentTime().toString() +
                   "</td><td class=\"icon\" width=\"32\"><img src=\"" + style + "\"></td>";
    QString rest = text;
    do {
        const QString portion = fHtml ? std::exchange(rest, {}) : GUIUtil::HtmlEscape(TakePortion(rest), true);
        waiting.append("<table><tr>" + head + "<td class=\"message " + style + "\" valign=\"middle\">" + portion +
                       "</td></tr></table>");
        head = "<td width=\"65\"></td><td width=\"32\"></td>";
    } while (!rest.isEmpty());
    if (!nextTimer.isActive())
        AddNext();
}

void ConsoleOutput::AddNext()
{
    append(waiting.takeFirst());
    if (waiting.isEmpty())
        nextTimer.stop();
    else
        nextTimer.start(0);
}

void ConsoleOutput::Clear()
{
    waiting.clear();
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
