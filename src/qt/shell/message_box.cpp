/*
 * Builds the boxes that tell messages, and decides whether one may open at all. The style number
 * carries icon and buttons as bits, while the title is chosen by the style as a whole. An error at
 * the start takes the same way, and goes to standard error first, so that it is told even where no
 * box can open.
 */
#include "qt/shell/message_box.h"

#include "foundation/ui_signals.h"
#include "qt/kit/texts.h"

#include <QGuiApplication>
#include <QMessageBox>

#include <cstdio>
#include <memory>

static bool fShowToTests = false;

bool CanShowBoxes()
{
    const QString strPlatform = QGuiApplication::platformName();
    return fShowToTests || (strPlatform != "offscreen" && strPlatform != "minimal");
}

void ShowBoxesToTests()
{
    fShowToTests = true;
}

QString BoxTitle(const QString& title, unsigned int nStyle)
{
    QString type = title;
    // The whole style has to match, not one bit of it: MSG_ICON_ERROR alone adds no kind to the
    // title.
    if (type.isEmpty() && nStyle == MSG_ERROR)
        type = QObject::tr("Error");
    else if (type.isEmpty() && nStyle == MSG_WARNING)
        type = QObject::tr("Warning");
    else if (type.isEmpty() && nStyle == MSG_INFORMATION)
        type = QObject::tr("Information");
    return QObject::tr("Varnex Core") + (type.isEmpty() ? "" : " - " + type);
}

QMessageBox* NewMessageBox(const QString& title, const QString& message, unsigned int nStyle, QWidget* parent)
{
    const auto icon = nStyle & MSG_ICON_ERROR     ? QMessageBox::Critical
                      : nStyle & MSG_ICON_WARNING ? QMessageBox::Warning
                                                  : QMessageBox::Information;
    // The bits go to Qt unchanged, so the button values of the styles must equal those of
    // QMessageBox.
    const QMessageBox::StandardButtons buttons(nStyle & MSG_BUTTON_MASK);
    auto* box = new QMessageBox(icon, BoxTitle(title, nStyle), GUIUtil::ShortText(message),
                                buttons ? buttons : QMessageBox::Ok, parent);
    // Otherwise Qt guesses the format, and a message with tags in it could appear as rich text.
    box->setTextFormat(Qt::PlainText);
    box->setTextInteractionFlags(Qt::TextSelectableByMouse);
    return box;
}

void ShowStartError(const QString& message)
{
    std::fprintf(stderr, "%s\n", message.toLocal8Bit().constData());
    if (CanShowBoxes())
        std::unique_ptr<QMessageBox>(NewMessageBox("", message, MSG_ICON_ERROR))->exec();
}
