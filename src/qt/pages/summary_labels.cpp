#include "qt/pages/summary_labels.h"

#include "qt/kit/desktop.h"

#include <QAction>
#include <QCoreApplication>
#include <QLabel>
#include <QtGlobal>

#include <utility>

void AddCopyActions(const QWidget& window)
{
    constexpr std::pair<const char*, const char*> kActions[] = {
        {"labelCoinControlQuantity", QT_TRANSLATE_NOOP("CoinControlDialog", "Copy quantity")},
        {"labelCoinControlAmount", QT_TRANSLATE_NOOP("CoinControlDialog", "Copy amount")},
        {"labelCoinControlFee", QT_TRANSLATE_NOOP("CoinControlDialog", "Copy fee")},
        {"labelCoinControlAfterFee", QT_TRANSLATE_NOOP("CoinControlDialog", "Copy after fee")},
        {"labelCoinControlBytes", QT_TRANSLATE_NOOP("CoinControlDialog", "Copy bytes")},
        {"labelCoinControlPriority", QT_TRANSLATE_NOOP("CoinControlDialog", "Copy priority")},
        {"labelCoinControlLowOutput", QT_TRANSLATE_NOOP("CoinControlDialog", "Copy dust")},
        {"labelCoinControlChange", QT_TRANSLATE_NOOP("CoinControlDialog", "Copy change")},
    };
    for (const auto& [name, text] : kActions) {
        auto* const label = window.findChild<QLabel*>(name);
        auto* const action = new QAction(QCoreApplication::translate("CoinControlDialog", text), label);
        label->addAction(action);
        QObject::connect(action, &QAction::triggered, label,
                         [label] { GUIUtil::setClipboard(label->text().section(' ', 0, 0).remove('~')); });
    }
}
