#include "qt/dialogs/help_message_dialog.h"

HelpMessageDialog::HelpMessageDialog(QWidget* parent) : QDialog(parent) {}
