#pragma once

#include "foundation/amount.h"

#include <QWidget>

class AmountSpinBox;
class QValueComboBox;

// Where people type an amount, in a unit that they choose beside it. Another unit writes the same amount anew.
//
// Nobody can type what is no amount. A field may be empty, though, and then has no value.
class MertuneAmountField : public QWidget
{
    Q_OBJECT
    Q_PROPERTY(qint64 value READ value WRITE setValue NOTIFY valueChanged USER true)

public:
    explicit MertuneAmountField(QWidget* parent = nullptr);

    // 0 without one, which *pValid tells.
    CAmount value(bool* pValid = nullptr) const;
    void setValue(CAmount amount);
    // Empty, in whole coins, and without a signal.
    void clear();

    // False paints it red, until the user comes back to it.
    void setValid(bool fValid);
    // Whether it has a value; without one it is red.
    bool validate();

    // Who cannot write cannot change the unit either.
    void setReadOnly(bool fReadOnly);
    void setDisplayUnit(int unit);
    void setSingleStep(CAmount step); // of the arrows

    // The Tab key comes here after `prev`. Returns the last one of the field.
    QWidget* setupTabChain(QWidget* prev);

    bool eventFilter(QObject* object, QEvent* event) override;

Q_SIGNALS:
    void valueChanged();

private:
    void unitChanged(int idx);

    AmountSpinBox* const amountSpinBox;
    QValueComboBox* const unitComboBox;
};
