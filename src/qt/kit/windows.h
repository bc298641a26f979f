#pragma once

#include <QSize>
#include <QString>

class QWidget;

// Where windows stand. Each has a key in the settings, such as "nWindow".
namespace GUIUtil {

void saveWindowGeometry(const QString& key, const QWidget* widget);
// Puts the window where it was when it was saved. One that was not, or that nobody would see there, stands in the
// middle. None is larger than its screen.
void restoreWindowGeometry(const QString& key, const QSize& defaultSize, QWidget* widget);

// Whether another window covers one of its corners or its middle.
bool isObscured(const QWidget* window);

} // namespace GUIUtil
