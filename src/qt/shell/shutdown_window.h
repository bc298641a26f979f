#pragma once

#include <QWidget>

// Stands in the place of the main window while the node stops. The user cannot close it.
class ShutdownWindow : public QWidget
{
    Q_OBJECT

public:
    explicit ShutdownWindow(QWidget* parent = nullptr);

    // Where `window` stands. The caller owns it; null without a window.
    static ShutdownWindow* showShutdownWindow(const QWidget* window);

protected:
    void closeEvent(QCloseEvent* event) override;
};
