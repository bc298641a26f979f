#pragma once

#include <QString>

class QMessageBox;
class QWidget;

// Boxes for messages of the node and of the models. `nStyle` is a MessageBoxStyle.

// Nobody can press a button on the platforms that show nothing: there, no box opens. But tests press them.
bool CanShowBoxes();
void ShowBoxesToTests();

// "Varnex Core - Error". `title` is empty for the usual one of the style.
QString BoxTitle(const QString& title, unsigned int nStyle);

// The caller opens it, and owns it when there is no parent.
QMessageBox* NewMessageBox(const QString& title, const QString& message, unsigned int nStyle,
                           QWidget* parent = nullptr);

// For what stops the program before there is a window: on standard error too. Returns when the user has read it.
void ShowStartError(const QString& message);
