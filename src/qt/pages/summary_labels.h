#pragma once

class QWidget;

// The figures of the chosen coins, which two windows show in labels of the same names.

// Gives each figure of the window a menu that puts it on the clipboard, without "~" and unit.
void AddCopyActions(const QWidget& window);
