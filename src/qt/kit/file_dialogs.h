#pragma once

#include <QString>

class QWidget;

// Asking people for a file. Without a folder, they start among their documents. The result is empty when they cancel.
// A filter reads "Wallet Data (*.dat)"; several are separated by ";;".
namespace GUIUtil {

// A name without a suffix gets the one of the filter. Who chooses a file that exists is asked whether to replace it.
QString getSaveFileName(QWidget* parent, const QString& caption, const QString& folder, const QString& filter);
QString getOpenFileName(QWidget* parent, const QString& caption, const QString& folder, const QString& filter);

} // namespace GUIUtil
