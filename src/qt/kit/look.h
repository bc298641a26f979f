#pragma once

#include <QPixmap>
#include <QString>

class QApplication;

// Makes the resources of look/ known to Qt: ":/icons/send" and the like. Once, before the first window.
void LoadLook();

// All windows are light, whatever the desktop: their texts and pictures are dark. Also sets up what all tool tips and
// fields do.
void ApplyLook(QApplication& application);

// A picture at its own size, sharp on every screen.
QPixmap LoadPicture(const QString& strName);

namespace GUIUtil {

// The style sheet for windows that have one.
QString loadStyleSheet();

} // namespace GUIUtil
