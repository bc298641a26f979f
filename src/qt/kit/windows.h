#pragma once

#include <QSize>
#include <QString>

class QMessageBox;
class QWidget;

namespace GUIUtil {

// Where windows stand. Each has a key in the settings, such as "nWindow".

void saveWindowGeometry(const QString& key, const QWidget* widget);
// Puts the window where it was when it was saved. One that was not, or that nobody would see there, stands in the
// middle. None is larger than its screen.
void restoreWindowGeometry(const QString& key, const QSize& defaultSize, QWidget* widget);

// Whether another window covers one of its corners or its middle.
bool isObscured(const QWidget* window);

// Opens a message, which must belong to a window, once those are closed that came before it. It deletes itself then. Of
// two that open at once, a window manager may put the older one in front, which the newer one blocks.
void openInTurn(QMessageBox* box);

} // namespace GUIUtil
