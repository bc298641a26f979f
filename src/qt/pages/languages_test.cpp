/*
 * Builds the receive page, the history and a payment request in each language found in the
 * resources, and collects what FindFaults reports about their windows. The wallet is made once,
 * but the windows anew for each translator, because their texts are looked up while they are
 * built.
 */
#include "qt/kit/look.h"
#include "qt/models/models_for_tests.h"
#include "qt/pages/date_period.h"
#include "qt/pages/receive_coins_dialog.h"
#include "qt/pages/receive_request_dialog.h"
#include "qt/pages/transactions_page.h"
#include "support/window_faults.h"

#include <QComboBox>
#include <QDir>
#include <QTranslator>
#include <gtest/gtest.h>

namespace {

// In the smallest main window.
QStringList FindFaultsOfPage(QWidget& page)
{
    page.resize(850, 450);
    page.show();
    QCoreApplication::processEvents();
    return FindFaults(page);
}

QStringList FindFaultsOfPages(WalletModel& model)
{
    ReceiveCoinsDialog receive;
    receive.setModel(&model);
    EXPECT_LE(receive.minimumSizeHint().height(), 450);

    TransactionsPage history(model);
    // Both signals are sent by hand, so that the page reacts as if coins were watched and a range
    // of days had been picked.
    Q_EMIT model.notifyWatchonlyChanged(true);
    Q_EMIT history.findChild<QComboBox*>("dateFilterBox")->activated(static_cast<int>(DatePeriod::Range));

    SendCoinsRecipient request;
    // Without a blank in 300 letters, the message offers no word boundary at which to wrap.
    request.message = QString(300, 'm');
    ReceiveRequestDialog tooLong(request, *model.getOptionsModel(), nullptr);
    tooLong.show();
    return FindFaultsOfPage(receive) + FindFaultsOfPage(history) + FindFaults(tooLong);
}

} // namespace

TEST(Pages, CanBeReadInAllLanguages)
{
    const CTestModels wallet;
    LoadLook();
    for (const QString& language : QDir(":/translations").entryList()) {
        // A translator leaves the application when it is destroyed, so the languages do not pile
        // up from turn to turn.
        QTranslator translator;
        EXPECT_TRUE(translator.load(language, ":/translations"));
        QCoreApplication::installTranslator(&translator);
        EXPECT_EQ(FindFaultsOfPages(*wallet.model).join('\n').toStdString(), "") << language.toStdString();
    }
}
