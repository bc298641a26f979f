#pragma once

#include "qt/kit/recipient.h"

#include <QStackedWidget>

#include <memory>

class WalletModel;

namespace Ui {
class SendCoinsEntry;
}

// One recipient of a payment: what the user types, or what a payment request asks for, which nobody can change.
class SendCoinsEntry : public QStackedWidget
{
    Q_OBJECT

public:
    explicit SendCoinsEntry(QWidget* parent);
    ~SendCoinsEntry() override;

    // Not owned. Without one, nothing is valid.
    void setModel(WalletModel* pModel);

    // Whether this can be paid. What is wrong turns red, until the user comes back to it.
    bool validate();
    SendCoinsRecipient getValue() const;
    void setValue(const SendCoinsRecipient& value);
    // Then the user types the amount.
    void setAddress(const QString& address);
    // Whether there is no address yet.
    bool isClear() const;

    // The Tab key comes here after `prev`. Returns the last one of the entry.
    QWidget* setupTabChain(QWidget* prev);

Q_SIGNALS:
    void removeEntry(SendCoinsEntry* entry);
    void payAmountChanged();

private:
    void clear();
    void updateLabel(const QString& address);
    void updateDisplayUnit();

    const std::unique_ptr<Ui::SendCoinsEntry> ui;
    WalletModel* model = nullptr;
    SendCoinsRecipient recipient; // as it came; the fields tell the rest
    QString labelFromBook;        // that the field has got for the address
};
