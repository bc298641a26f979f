#include "qt/kit/notificator.h"
#include "support/modal_windows.h"
#include "support/wait_until.h"

#include <QAbstractButton>
#include <QDBusConnection>
#include <QMessageBox>
#include <QProcess>
#include <QVariantMap>
#include <gtest/gtest.h>

#include <cstdlib>

namespace {

// A desktop that keeps what it is told to show.
class Desktop : public QObject
{
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.freedesktop.Notifications")

public:
    Desktop()
    {
        // The object comes before the service name, so whoever finds the name also finds something
        // that answers.
        EXPECT_TRUE(bus.registerObject("/org/freedesktop/Notifications", this, QDBusConnection::ExportAllInvokables));
        EXPECT_TRUE(bus.registerService("org.freedesktop.Notifications"));
    }
    // Qt lets go of the connection here, so it closes together with `bus` and the service name is
    // free again. Otherwise a later test would still find a desktop.
    ~Desktop() override { QDBusConnection::disconnectFromBus("desktop"); }

    // The parameter types have to match the arguments that the notificator sends, or the call is
    // answered with an error and ends in a box.
    Q_INVOKABLE uint Notify(const QString& program, uint, const QString& icon, const QString& title,
                            const QString& text, const QStringList&, const QVariantMap& hints, int nTimeout)
    {
        shown = QStringList{
            program, icon, title, text, QString::number(hints["urgency"].toInt()), QString::number(nTimeout)};
        return 1;
    }

    QStringList shown;

private:
    QDBusConnection bus = QDBusConnection::connectToBus(QDBusConnection::SessionBus, "desktop");
};

struct Notices : testing::Test
{
    // A session of their own, once for all: Qt connects to it once.
    static void SetUpTestSuite()
    {
        static QProcess daemon;
        daemon.start("dbus-daemon", {"--session", "--nofork", "--nopidfile", "--print-address"});
        ASSERT_TRUE(daemon.waitForReadyRead());
        // Has to be set before anything asks for the session bus, since Qt keeps its first
        // connection.
        setenv("DBUS_SESSION_BUS_ADDRESS", daemon.readLine().trimmed(), 1);
        // Registered after `daemon` was constructed, so it runs before its destructor.
        std::atexit([] {
            daemon.kill();
            daemon.waitForFinished();
        });
    }

    QWidget window;
    Notificator notificator{"Varnex-Qt", nullptr, &window};
};

} // namespace

TEST_F(Notices, GoToTheDesktop)
{
    const Desktop desktop;
    notificator.notify(Notificator::Critical, "Lost & found", "a <b>label</b>");
    EXPECT_TRUE(WaitUntil([&desktop] { return !desktop.shown.isEmpty(); }));
    EXPECT_EQ(desktop.shown,
              (QStringList{"Varnex-Qt", "dialog-error", "Lost & found", "a &lt;b&gt;label&lt;/b&gt;", "2", "10000"}));
}

TEST_F(Notices, ThatWarnAreBoxesWhenTheDesktopShowsNone)
{
    // No service is registered and the tray icon is null, so this notice is dropped and the one
    // box found below is the warning's.
    notificator.notify(Notificator::Information, "Received", "1 VRX");
    notificator.notify(Notificator::Warning, "Backups", "hold plain keys");
    const auto Box = [this] { return window.findChild<QMessageBox*>(); };
    ASSERT_TRUE(WaitUntil([&Box] { return Box(); }));
    EXPECT_EQ(window.findChildren<QMessageBox*>().size(), 1);
    EXPECT_EQ(Box()->text(), "hold plain keys");
    Box()->button(QMessageBox::Ok)->click();
    EXPECT_TRUE(WaitUntil([&Box] { return !Box(); }));
}

#include "notificator_test.moc"
