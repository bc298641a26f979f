#pragma once

#include <QObject>
#include <QPointer>
#include <QString>

class QSystemTrayIcon;
class QWidget;

// Tells people something while they look at other windows: through the desktop's notifications; on a desktop without
// them, beside the tray icon; without a tray, in a box, but only warnings and errors.
class Notificator : public QObject
{
    Q_OBJECT

public:
    enum Class
    {
        Information,
        Warning,
        Critical
    };

    // The tray icon may be null, and is not owned. Boxes belong to `parent`.
    Notificator(const QString& strProgramName, QSystemTrayIcon* pTrayIcon, QWidget* pParent);

public Q_SLOTS:
    // Returns at once, also when it shows a box.
    void notify(Class cls, const QString& title, const QString& text, int nMillisTimeout = 10000);

private:
    void NotifyWithoutDesktop(Class cls, const QString& title, const QString& text, int nMillisTimeout);

    const QString programName;
    const QPointer<QSystemTrayIcon> trayIcon;
    QWidget* const parent;
};
