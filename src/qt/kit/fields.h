#pragma once

#include <QComboBox>
#include <QFont>
#include <QLineEdit>
#include <QValidator>
#include <QVariant>

// A line that turns red when one leaves it with something wrong in it. Red goes away when one comes back or types.
//
// Besides the line's own validator, which refuses single keys, it may have a stricter one for what is complete.
class QValidatedLineEdit : public QLineEdit
{
    Q_OBJECT

public:
    explicit QValidatedLineEdit(QWidget* parent);

    void clear();
    // Not owned. Null removes it.
    void setCheckValidator(const QValidator* validator) { checkValidator = validator; }

public Q_SLOTS:
    void setValid(bool fValid);
    void setEnabled(bool fEnabled);
    void markValid() { setValid(true); }
    void checkValidity();

protected:
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;

private:
    bool valid = true;
    const QValidator* checkValidator = nullptr;
};

// A list to choose from whose value is the data behind the text, so that a QDataWidgetMapper can fill it. A value that
// it does not have leaves nothing chosen.
class QValueComboBox : public QComboBox
{
    Q_OBJECT
    Q_PROPERTY(QVariant value READ value WRITE setValue NOTIFY valueChanged USER true)

public:
    explicit QValueComboBox(QWidget* parent);

    QVariant value() const { return itemData(currentIndex(), role); }
    void setValue(const QVariant& value) { setCurrentIndex(findData(value, role)); }
    // Qt::UserRole at first.
    void setRole(int nRole) { role = nRole; }

Q_SIGNALS:
    void valueChanged();

private:
    int role = Qt::UserRole;
};

// Takes the characters that addresses are made of, and drops the blanks and invisible ones that come along when one
// copies them.
class MertuneAddressEntryValidator : public QValidator
{
    Q_OBJECT

public:
    using QValidator::QValidator;
    State validate(QString& input, int& pos) const override;
};

// Takes whole addresses of the selected network.
class MertuneAddressCheckValidator : public QValidator
{
    Q_OBJECT

public:
    using QValidator::QValidator;
    State validate(QString& input, int& pos) const override;
};

namespace GUIUtil {

// For addresses and keys.
QFont fixedPitchFont();

// Makes the field one for an address. Who gives `parent` the focus means this field.
void setupAddressWidget(QValidatedLineEdit* widget, QWidget* parent);
// Makes the field one for a plain number that is an amount.
void setupAmountWidget(QLineEdit* widget, QWidget* parent);

// Whether the user goes to the field that the event is for. A window may forget then what it has told him.
bool IsTurningToField(const QEvent& event);

} // namespace GUIUtil
