#pragma once

#include "qt/kit/recipient.h"

#include <QDialog>

#include <memory>

class OptionsModel;

namespace Ui {
class ReceiveRequestDialog;
}

// Shows what the user has asked for: as a QR code, as a payment link, and in words.
class ReceiveRequestDialog : public QDialog
{
    Q_OBJECT

public:
    ReceiveRequestDialog(const SendCoinsRecipient& requested, const OptionsModel& optionsIn, QWidget* parent);
    ~ReceiveRequestDialog() override;

private:
    void ShowCode(const QString& uri);
    void ShowText(const QString& uri);

    const std::unique_ptr<Ui::ReceiveRequestDialog> ui;
    const SendCoinsRecipient info;
    const OptionsModel& options;
};
