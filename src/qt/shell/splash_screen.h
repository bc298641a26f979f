#pragma once

#include <QColor>
#include <QPixmap>
#include <QString>
#include <QWidget>
#include <boost/signals2/connection.hpp>

#include <memory>
#include <vector>

struct NetworkStyle;

// Shows what the node is doing while it starts. Closing it stops the start.
class SplashScreen : public QWidget
{
    Q_OBJECT

public:
    explicit SplashScreen(const NetworkStyle& style);

public Q_SLOTS:
    // Makes room for the main window, for good.
    void slotFinish(QWidget* mainWindow);
    void showMessage(const QString& message, int alignment, const QColor& color);

protected:
    void paintEvent(QPaintEvent* event) override;
    void closeEvent(QCloseEvent* event) override;

private:
    void subscribeToCoreSignals();

    QPixmap pixmap;
    QString curMessage;
    QColor curColor;
    int curAlignment = 0;

    std::vector<boost::signals2::scoped_connection> connections;
    const std::shared_ptr<const void> alive = std::make_shared<int>(); // the wallet's signals let go of us with it
};
