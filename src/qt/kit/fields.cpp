/*
 * Input fields and validators for addresses and amounts. Addresses are checked in two stages: the
 * entry validator filters characters while the user types, and the check validator judges the
 * whole text when the field loses the focus. QValidatedLineEdit shows the result as a red
 * background, which goes away again on entering the field or changing its text.
 */
#include "qt/kit/fields.h"

#include "script/address.h"

#include <QDoubleValidator>
#include <QFocusEvent>
#include <QLocale>

#include <algorithm>

namespace {

bool IsInvisible(QChar c)
{
    // The last two, the zero-width space and the byte order mark, are not spaces to Qt but can
    // come along when text is pasted.
    return c.isSpace() || c == QChar(0x200b) || c == QChar(0xfeff);
}

QString WithoutInvisible(QString text)
{
    // remove_if() only moves the kept characters to the front; truncate() cuts off what is left
    // behind them.
    text.truncate(static_cast<int>(std::remove_if(text.begin(), text.end(), IsInvisible) - text.begin()));
    return text;
}

// In Base58, the characters that look alike are missing.
bool IsBase58(QChar c)
{
    // Characters outside Latin-1 become 0, which lies in none of the ranges.
    const char letter = c.toLatin1();
    const bool fDigit = letter >= '1' && letter <= '9';
    const bool fCapital = letter >= 'A' && letter <= 'Z' && letter != 'I' && letter != 'O';
    const bool fSmall = letter >= 'a' && letter <= 'z' && letter != 'l';
    return fDigit || fCapital || fSmall;
}

} // namespace

QValidatedLineEdit::QValidatedLineEdit(QWidget* parent) : QLineEdit(parent)
{
    connect(this, &QLineEdit::textChanged, this, &QValidatedLineEdit::markValid);
}

void QValidatedLineEdit::clear()
{
    // Needed for a field that is already empty: clearing it sends no textChanged, and the colour
    // would stay.
    markValid();
    QLineEdit::clear();
}

void QValidatedLineEdit::setValid(bool fValid)
{
    if (fValid == valid)
        return;
    valid = fValid;
    setStyleSheet(valid ? "" : "background:#FF8080");
}

// Hides the function of QWidget, which is not virtual. Called through a pointer to a base class,
// the field would be switched without updating its colour.
void QValidatedLineEdit::setEnabled(bool fEnabled)
{
    if (fEnabled)
        checkValidity();
    else
        markValid();
    QLineEdit::setEnabled(fEnabled);
}

void QValidatedLineEdit::checkValidity()
{
    // A copy, because validators may change the text they are given.
    QString strText = text();
    int nPosition = 0;
    // An empty field is not marked, so whoever needs a value must test for that separately.
    setValid(strText.isEmpty() ||
             (hasAcceptableInput() &&
              (!checkValidator || checkValidator->validate(strText, nPosition) == QValidator::Acceptable)));
}

void QValidatedLineEdit::focusInEvent(QFocusEvent* event)
{
    markValid();
    QLineEdit::focusInEvent(event);
}

void QValidatedLineEdit::focusOutEvent(QFocusEvent* event)
{
    checkValidity();
    QLineEdit::focusOutEvent(event);
}

QValueComboBox::QValueComboBox(QWidget* parent) : QComboBox(parent)
{
    connect(this, qOverload<int>(&QComboBox::currentIndexChanged), this, &QValueComboBox::valueChanged);
}

QValidator::State MertuneAddressEntryValidator::validate(QString& input, int& pos) const
{
    // Intermediate lets the user empty the field without making the empty text acceptable.
    if (input.isEmpty())
        return Intermediate;
    // Comes before the input is changed, as pos counts in the old text. With "AB CD" and the
    // cursor at 3, the cleaned part before it is "AB", so the cursor goes to 2.
    pos = WithoutInvisible(input.left(pos)).size();
    input = WithoutInvisible(input);
    return std::all_of(input.cbegin(), input.cend(), IsBase58) ? Acceptable : Invalid;
}

QValidator::State MertuneAddressCheckValidator::validate(QString& input, int& /*pos*/) const
{
    // Judges the address as a whole, so it would fail for one that is still being typed.
    return CEncodedAddress(input.toStdString()).IsValid() ? Acceptable : Invalid;
}

QFont GUIUtil::fixedPitchFont()
{
    QFont font("Monospace");
    // Lets Qt choose another font of fixed width where there is none of that name.
    font.setStyleHint(QFont::Monospace);
    return font;
}

void GUIUtil::setupAddressWidget(QValidatedLineEdit* widget, QWidget* parent)
{
    // Giving the focus to the parent now puts it into the address field.
    parent->setFocusProxy(widget);
    widget->setFont(fixedPitchFont());
    widget->setPlaceholderText(QObject::tr("Enter a VRX address (e.g. %1)").arg("EQSo6TRFKLFgaYDLJCNbs3ysfV5xcfcJsQ"));
    // The parent owns both validators, as a line edit does not take ownership of them.
    widget->setValidator(new MertuneAddressEntryValidator(parent));
    widget->setCheckValidator(new MertuneAddressCheckValidator(parent));
}

void GUIUtil::setupAmountWidget(QLineEdit* widget, QWidget* parent)
{
    auto* validator = new QDoubleValidator(parent);
    validator->setDecimals(8);
    // Standard notation refuses exponents such as 1e5.
    validator->setNotation(QDoubleValidator::StandardNotation);
    validator->setLocale(QLocale::c()); // amounts have a point in all languages
    validator->setBottom(0);
    widget->setValidator(validator);
    widget->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
}

// A window that comes back to the front gives its field the focus again, but nobody has turned to that field.
bool GUIUtil::IsTurningToField(const QEvent& event)
{
    // The cast is valid only after the type has been compared. Reaching the field with the Tab key
    // counts as turning to it.
    return event.type() == QEvent::MouseButtonPress ||
           (event.type() == QEvent::FocusIn &&
            static_cast<const QFocusEvent&>(event).reason() != Qt::ActiveWindowFocusReason);
}
