#include "qt/kit/notificator.h"

#include "qt/kit/windows.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCall>
#include <QDBusPendingCallWatcher>
#include <QIcon>
#include <QMessageBox>
#include <QSystemTrayIcon>
#include <QVariantMap>

#include <array>

namespace {

constexpr int kAnswerTimeout = 5000; // milliseconds that the desktop has to take a notice

struct ClassLook
{
    const char* icon;
    uchar nUrgency; // the last one stays until somebody has seen it
    QSystemTrayIcon::MessageIcon trayIcon;
    QMessageBox::Icon boxIcon;
};
constexpr std::array<ClassLook, 3> kClasses{{
    {"dialog-information", 1, QSystemTrayIcon::Information, QMessageBox::Information},
    {"dialog-warning", 1, QSystemTrayIcon::Warning, QMessageBox::Warning},
    {"dialog-error", 2, QSystemTrayIcon::Critical, QMessageBox::Critical},
}};

} // namespace

Notificator::Notificator(const QString& strProgramName, QSystemTrayIcon* pTrayIcon, QWidget* pParent)
    : QObject(pParent), programName(strProgramName), trayIcon(pTrayIcon), parent(pParent)
{}

void Notificator::notify(Class cls, const QString& title, const QString& text, int nMillisTimeout)
{
    if (!QDBusConnection::sessionBus().isConnected()) // it would not even answer that it is not there
        return NotifyWithoutDesktop(cls, title, text, nMillisTimeout);
    QDBusMessage call = QDBusMessage::createMethodCall(
        "org.freedesktop.Notifications", "/org/freedesktop/Notifications", "org.freedesktop.Notifications", "Notify");
    const uint nReplacedNotice = 0;
    // The text may have markup, and ours may come from strangers.
    call << programName << nReplacedNotice << kClasses[cls].icon << title << text.toHtmlEscaped() << QStringList()
         << QVariantMap{{"urgency", QVariant::fromValue(kClasses[cls].nUrgency)}} << nMillisTimeout;
    const QDBusPendingCall answer = QDBusConnection::sessionBus().asyncCall(call, kAnswerTimeout);
    auto* const watcher = new QDBusPendingCallWatcher(answer, this);
    connect(watcher, &QDBusPendingCallWatcher::finished, this, [=, this] {
        if (watcher->isError())
            NotifyWithoutDesktop(cls, title, text, nMillisTimeout);
        watcher->deleteLater();
    });
}

void Notificator::NotifyWithoutDesktop(Class cls, const QString& title, const QString& text, int nMillisTimeout)
{
    // A tray icon says that it takes messages also where there is no tray.
    if (trayIcon && QSystemTrayIcon::isSystemTrayAvailable()) {
        trayIcon->showMessage(title, text, kClasses[cls].trayIcon, nMillisTimeout);
    } else if (cls != Information) {
        auto* const box = new QMessageBox(kClasses[cls].boxIcon, title, text, QMessageBox::Ok, parent);
        box->setTextFormat(Qt::PlainText);
        GUIUtil::openInTurn(box);
    }
}
