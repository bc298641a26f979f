#pragma once

#include "qt/pages/coin_summary.h"

class QWidget;
class WalletModel;

// The figures of the chosen coins, which two windows show in labels of the same names.

// Writes them into the window, and returns them.
CCoinSummary ShowSummary(const QWidget& window, const WalletModel& model, const CChosenCoins& coins,
                         const CPlannedPayment& payment);
// Gives each figure of the window a menu that puts it on the clipboard, without "~" and unit.
void AddCopyActions(const QWidget& window);
