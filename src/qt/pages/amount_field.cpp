/*
 * Lets people type an amount or step it with arrows, and choose its unit. The text in the line is
 * the only place where the amount is kept: value() parses it in the current unit, and setValue()
 * formats it back. The outer field passes its calls on to the spin box, while a change in the unit
 * box goes through unitChanged(), which has the same amount written in the new unit. Typing and
 * setValue() send valueChanged; emptying the field does not.
 */
#include "qt/pages/amount_field.h"

#include "qt/kit/fields.h"
#include "qt/kit/units.h"

#include <QAbstractSpinBox>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLineEdit>
#include <QLocale>
#include <QStyle>
#include <QStyleOptionSpinBox>

#include <algorithm>

// The text of an amount, with arrows.
class AmountSpinBox : public QAbstractSpinBox
{
    Q_OBJECT

public:
    explicit AmountSpinBox(QWidget* parent) : QAbstractSpinBox(parent)
    {
        setLocale(QLocale::c()); // amounts have a point in all languages
        setAlignment(Qt::AlignRight);
        // textEdited comes for what the user types and not for setText(), so setValue() has to
        // send the signal itself.
        connect(lineEdit(), &QLineEdit::textEdited, this, &AmountSpinBox::valueChanged);
    }

    CAmount value(bool* pValid) const { return parse(text(), pValid); }
    void setValue(CAmount amount)
    {
        lineEdit()->setText(Format(amount));
        Q_EMIT valueChanged();
    }
    void setDisplayUnit(int unit)
    {
        bool fValid = false;
        // Read before the unit changes, since the same text means another amount afterwards. 1.5
        // VRX is 150'000'000 here and is then written as 1 500.00000 in mVRX.
        const CAmount amount = value(&fValid);
        displayUnit = unit;
        // Text without an amount is cleared, for setValue() would turn an empty field into a zero.
        if (fValid)
            setValue(amount);
        else
            clear();
    }
    void setSingleStep(CAmount step) { singleStep = step; }

    // As wide as the largest amount.
    QSize minimumSizeHint() const override
    {
        // The font may come from a style sheet, so it has to be settled before the text is
        // measured.
        ensurePolished();
        QStyleOptionSpinBox option;
        initStyleOption(&option);
        // Measured in VRX whatever the unit is, so the width does not jump when the user picks
        // another.
        const QString largest =
            MertuneUnits::format(MertuneUnits::VRX, MertuneUnits::maxMoney(), false, MertuneUnits::separatorAlways);
        const QSize text(fontMetrics().horizontalAdvance(largest) + kTextMargins,
                         lineEdit()->minimumSizeHint().height());
        return style()->sizeFromContents(QStyle::CT_SpinBox, &option, text, this);
    }
    QSize sizeHint() const override { return minimumSizeHint(); }

    // Never "Acceptable": then the line writes the amount anew when the user leaves it.
    QValidator::State validate(QString& input, int& /*pos*/) const override
    {
        bool fValid = false;
        parse(input, &fValid);
        // Invalid makes the spin box refuse the key: of "1.2.3" the second point is not taken and
        // "1.23" remains. Empty text has to pass, or nobody could delete the last digit.
        return fValid || input.isEmpty() ? QValidator::Intermediate : QValidator::Invalid;
    }
    void fixup(QString& input) const override
    {
        bool fValid = false;
        const CAmount amount = parse(input, &fValid);
        if (!fValid)
            return;
        input = Format(amount);
        // Qt takes over mended text only if it is then Acceptable, which validate() never says, so
        // the line is set here.
        lineEdit()->setText(input);
    }
    void stepBy(int steps) override
    {
        // Without an amount value() is 0, so one step up from an empty line gives a single step.
        // Beyond either end the result stays at the bound.
        setValue(std::clamp<CAmount>(value(nullptr) + steps * singleStep, 0, MertuneUnits::maxMoney()));
    }

Q_SIGNALS:
    void valueChanged();

protected:
    StepEnabled stepEnabled() const override
    {
        if (isReadOnly())
            return StepNone;
        // Empty text has no valid amount and would get no arrow below, but the user may start from
        // it upwards.
        if (text().isEmpty())
            return StepUpEnabled;
        bool fValid = false;
        const CAmount amount = value(&fValid);
        StepEnabled steps = StepNone;
        if (fValid && amount > 0)
            steps |= StepDownEnabled;
        if (fValid && amount < MertuneUnits::maxMoney())
            steps |= StepUpEnabled;
        return steps;
    }

    // A comma is a point for those who are used to it.
    bool event(QEvent* event) override
    {
        // Press and release are both translated, so that the box sees a matching pair for the
        // point.
        if (event->type() != QEvent::KeyPress && event->type() != QEvent::KeyRelease)
            return QAbstractSpinBox::event(event);
        const auto* const key = static_cast<QKeyEvent*>(event);
        if (key->key() != Qt::Key_Comma)
            return QAbstractSpinBox::event(event);
        QKeyEvent point(key->type(), Qt::Key_Period, key->modifiers(), ".", key->isAutoRepeat(),
                        static_cast<ushort>(key->count()));
        return QAbstractSpinBox::event(&point);
    }

private:
    static constexpr int kTextMargins = 8; // of the line, with the cursor

    QString Format(CAmount amount) const
    {
        return MertuneUnits::format(displayUnit, amount, false, MertuneUnits::separatorAlways);
    }
    CAmount parse(const QString& text, bool* pValid) const
    {
        CAmount amount = 0;
        const bool fValid =
            MertuneUnits::parse(displayUnit, text, &amount) && amount >= 0 && amount <= MertuneUnits::maxMoney();
        if (pValid)
            *pValid = fValid;
        // Also 0 for text that is no amount or is out of range. Only *pValid tells that from a
        // typed zero.
        return fValid ? amount : 0;
    }

    int displayUnit = MertuneUnits::VRX;
    // 0.001 VRX, as one VRX is 100'000'000.
    CAmount singleStep = 100'000;
};

MertuneAmountField::MertuneAmountField(QWidget* parent)
    : QWidget(parent), amountSpinBox(new AmountSpinBox(this)), unitComboBox(new QValueComboBox(this))
{
    unitComboBox->setModel(new MertuneUnits(this));
    auto* const row = new QHBoxLayout(this);
    row->setContentsMargins(0, 0, 0, 0);
    row->addWidget(amountSpinBox);
    row->addWidget(unitComboBox);
    row->addStretch(1);
    setFocusPolicy(Qt::TabFocus);
    // Whoever gives the focus to the field gives it to the line.
    setFocusProxy(amountSpinBox);

    amountSpinBox->installEventFilter(this);
    connect(amountSpinBox, &AmountSpinBox::valueChanged, this, &MertuneAmountField::valueChanged);
    connect(unitComboBox, qOverload<int>(&QComboBox::currentIndexChanged), this, &MertuneAmountField::unitChanged);
    // The model chose its first unit before the connection above existed, so its tool tip and unit
    // are set by hand.
    unitChanged(unitComboBox->currentIndex());
}

CAmount MertuneAmountField::value(bool* pValid) const
{
    return amountSpinBox->value(pValid);
}

void MertuneAmountField::setValue(CAmount amount)
{
    amountSpinBox->setValue(amount);
}

void MertuneAmountField::clear()
{
    amountSpinBox->clear();
    // After the text is gone: unitChanged() then finds no amount to write anew, and no
    // valueChanged is sent.
    unitComboBox->setCurrentIndex(0);
}

void MertuneAmountField::setValid(bool fValid)
{
    amountSpinBox->setStyleSheet(fValid ? "" : "background:#FF8080");
}

bool MertuneAmountField::validate()
{
    bool fValid = false;
    // A typed zero passes; an empty line does not.
    value(&fValid);
    setValid(fValid);
    return fValid;
}

void MertuneAmountField::setReadOnly(bool fReadOnly)
{
    amountSpinBox->setReadOnly(fReadOnly);
    unitComboBox->setEnabled(!fReadOnly);
}

void MertuneAmountField::setDisplayUnit(int unit)
{
    // The unit box leads, and the spin box follows through unitChanged(), so the two cannot show
    // different units.
    unitComboBox->setValue(unit);
}

void MertuneAmountField::setSingleStep(CAmount step)
{
    amountSpinBox->setSingleStep(step);
}

QWidget* MertuneAmountField::setupTabChain(QWidget* prev)
{
    setTabOrder(prev, amountSpinBox);
    setTabOrder(amountSpinBox, unitComboBox);
    return unitComboBox;
}

bool MertuneAmountField::eventFilter(QObject* object, QEvent* event)
{
    // Only looks on. The event is passed on below, so the spin box still gets its focus.
    if (event->type() == QEvent::FocusIn)
        setValid(true);
    return QWidget::eventFilter(object, event);
}

void MertuneAmountField::unitChanged(int idx)
{
    unitComboBox->setToolTip(unitComboBox->itemData(idx, Qt::ToolTipRole).toString());
    amountSpinBox->setDisplayUnit(unitComboBox->itemData(idx, MertuneUnits::UnitRole).toInt());
}

#include "amount_field.moc"
