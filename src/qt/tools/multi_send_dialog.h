#pragma once

#include <QDialog>
#include <QString>

#include <memory>

class WalletModel;

namespace Ui {
class MultiSendDialog;
}

// Whom the wallet gives a part of each reward. The wallet's settings are asked for again with each click.
class MultiSendDialog : public QDialog
{
    Q_OBJECT

public:
    // The model outlives it.
    MultiSendDialog(WalletModel& modelIn, QWidget* parent);
    ~MultiSendDialog() override;

private:
    void updateCheckBoxes();
    // The label goes with its address, unless the user has typed another.
    void updateLabel(const QString& address);
    void ChooseAddress();

    void View();
    void Add();
    void Delete();
    void Activate();
    void Deactivate();

    const std::unique_ptr<Ui::MultiSendDialog> ui;
    WalletModel& model;
    QString labelFromBook;
};
