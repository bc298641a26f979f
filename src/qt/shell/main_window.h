#pragma once

#include <QMainWindow>
#include <QStringList>

struct NetworkStyle;

class MertuneGUI : public QMainWindow
{
    Q_OBJECT

public:
    explicit MertuneGUI(const NetworkStyle& style);

public Q_SLOTS:
    // For messages of the node, the models and the wallet's pages. `style` is a MessageBoxStyle.
    void message(const QString& title, const QString& text, unsigned int style);

Q_SIGNALS:
    void requestedRestart(QStringList arguments);

protected:
    void closeEvent(QCloseEvent* event) override;
};
