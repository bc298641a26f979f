/*
 * Drives the entry fields with key presses and focus changes, and judges them by their text and
 * style sheet. The address tests share a fixture that shows a window with the address field and a
 * second line, which is there to take the focus away. The amount field and the list of values are
 * tested on their own, without a window around them.
 */
#include "chaindata/chain_params.h"
#include "qt/kit/fields.h"

#include <QTest>
#include <QVBoxLayout>
#include <gtest/gtest.h>

namespace {

struct AddressField : testing::Test
{
    AddressField()
    {
        // The check goes by the selected network, and an earlier test may have left another one
        // selected.
        SelectNetworkParams(NET_MAIN);
        auto* const layout = new QVBoxLayout(&window);
        layout->addWidget(&field);
        layout->addWidget(&other);
        GUIUtil::setupAddressWidget(&field, &window);
        window.show();
        // Red depends on focus events, which come only while the window is active.
        EXPECT_TRUE(QTest::qWaitForWindowActive(&window));
        field.setFocus();
    }
    void Type(const QString& text) { QTest::keyClicks(&field, text); }
    bool IsRed() const { return field.styleSheet() == "background:#FF8080"; }

    const QString strAddress = "EJEuMT4hEECdDyCSnhFWpQwV3tJcQmStTN";
    // Declared before the fields, which the layout makes its children: they are destroyed first
    // and leave it, so it does not try to delete them.
    QWidget window;
    QValidatedLineEdit field{nullptr};
    QLineEdit other;
};

} // namespace

TEST_F(AddressField, RefusesKeysThatNoAddressHas)
{
    Type("0OIl-1a");
    field.insert(QString::fromUtf8("ä"));
    EXPECT_EQ(field.text(), "1a");
}

TEST_F(AddressField, DropsWhatComesAlongWithACopy)
{
    QString copied = " " + strAddress + "\n";
    copied.insert(5, QChar(0x200b)).insert(9, QChar(0xa0)).insert(12, QChar(0xfeff));
    field.insert(copied);
    EXPECT_EQ(field.text(), strAddress);
    // The blank is dropped from the text, so the cursor has to stay at 3 too, not move on to 4.
    field.setCursorPosition(3);
    Type(" ");
    EXPECT_EQ(field.cursorPosition(), 3);
}

TEST_F(AddressField, IsRedAfterAWrongAddressAndOnlyThen)
{
    Type(strAddress.left(20));
    EXPECT_FALSE(IsRed()); // still typing
    other.setFocus();
    EXPECT_TRUE(IsRed());
    field.setFocus();
    EXPECT_FALSE(IsRed());

    other.setFocus();
    field.setText(strAddress);
    other.setFocus();
    field.checkValidity();
    EXPECT_FALSE(IsRed());

    // Another character of the alphabet, and surely a different one: key by key the text is still
    // fine, and just the check for whole addresses can refuse it.
    field.setText(QString(strAddress).replace(10, 1, strAddress[10] == '2' ? '3' : '2'));
    field.checkValidity();
    EXPECT_TRUE(IsRed());
    field.setEnabled(false);
    EXPECT_FALSE(IsRed());
    field.setEnabled(true);
    EXPECT_TRUE(IsRed());
    field.clear();
    field.checkValidity();
    EXPECT_FALSE(IsRed());
}

TEST_F(AddressField, TakesNoAddressOfAnotherNetwork)
{
    SelectNetworkParams(NET_TESTNET);
    field.setText(strAddress);
    field.checkValidity();
    EXPECT_TRUE(IsRed());
}

TEST(AmountField, HasAPointInAllLanguages)
{
    QLocale::setDefault(QLocale::German);
    QLineEdit field;
    GUIUtil::setupAmountWidget(&field, &field);
    // Refused are "-", "e" and ",". After "1." the digits 5 and 1 to 7 fill eight decimals, so
    // "8", "x" and "9" are refused as well.
    QTest::keyClicks(&field, "-1e.5,12345678x9");
    EXPECT_EQ(field.text(), "1.51234567");
    QLocale::setDefault(QLocale::system());
}

TEST(ValueComboBox, GivesTheValueBehindTheText)
{
    QValueComboBox box(nullptr);
    int nChanges = 0;
    QObject::connect(&box, &QValueComboBox::valueChanged, [&nChanges] { ++nChanges; });
    // The first item of an empty list becomes the current one, which is the first of the two
    // changes counted below.
    box.addItem("default", "");
    box.addItem("Deutsch", "de");
    box.setValue("de");
    EXPECT_EQ(box.currentText(), "Deutsch");
    EXPECT_EQ(nChanges, 2);
    box.setValue("DE");
    EXPECT_EQ(box.currentIndex(), -1);
    EXPECT_FALSE(box.value().isValid());
}
