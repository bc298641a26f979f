/*
 * Gives the application its light colours and loads pictures and the style sheet from the
 * resources. LoadLook comes first, because the ":/" paths lead nowhere until the resources are
 * registered. ApplyLook then sets style, palettes and event filters for the whole application.
 */
#include "qt/kit/look.h"

#include "qt/kit/event_filters.h"

#include <QApplication>
#include <QFile>
#include <QImageReader>
#include <QPalette>
#include <QToolTip>
#include <QtGlobal>

namespace {

constexpr int kLongestToolTipLine = 80;

QPalette LightPalette()
{
    const QColor text("#26222e");
    const QColor faint("#98939f");
    const QColor accent("#5b4c7c");
    QPalette palette(QColor("#eeecf2"), QColor("#f5f4f7")); // works out the shades of frames and buttons
    // Setting a role without a group sets it for all groups, so the disabled colour has to come
    // second or it would be overwritten.
    for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText, QPalette::ToolTipText}) {
        palette.setColor(role, text);
        palette.setColor(QPalette::Disabled, role, faint);
    }
    palette.setColor(QPalette::PlaceholderText, faint);
    palette.setColor(QPalette::Base, Qt::white);
    palette.setColor(QPalette::AlternateBase, "#f7f6fa");
    palette.setColor(QPalette::ToolTipBase, "#fffdf0");
    palette.setColor(QPalette::Highlight, accent);
    palette.setColor(QPalette::Disabled, QPalette::Highlight, "#c9c5d2");
    palette.setColor(QPalette::HighlightedText, Qt::white);
    palette.setColor(QPalette::Link, "#4b3a99");
    palette.setColor(QPalette::LinkVisited, "#7a3a80");
    return palette;
}

} // namespace

void LoadLook()
{
    // Qt's macro does not work inside a namespace, so this function has to stay outside of one.
    Q_INIT_RESOURCE(look);
}

void ApplyLook(QApplication& application)
{
    QApplication::setStyle("Fusion");
    QApplication::setPalette(LightPalette());
    // Tool tips have a palette of their own, which the application's does not replace.
    QToolTip::setPalette(LightPalette());
    application.installEventFilter(new GUIUtil::ToolTipToRichTextFilter(kLongestToolTipLine, &application));
    application.installEventFilter(new GUIUtil::WheelNeedsFocusFilter(&application));
}

QPixmap LoadPicture(const QString& strName)
{
    QImageReader reader(strName);
    const qreal dScale = qApp->devicePixelRatio();
    // Scaled while it is read: at a ratio of 2, a picture of 100x50 is read as 200x100, and the
    // ratio set below makes it take up 100x50 again. Without that ratio it would show at twice its
    // size.
    reader.setScaledSize(reader.size() * dScale);
    QPixmap picture = QPixmap::fromImageReader(&reader);
    picture.setDevicePixelRatio(dScale);
    return picture;
}

QString GUIUtil::loadStyleSheet()
{
    QFile file(":/css/default");
    return file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
}
