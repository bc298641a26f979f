/*
 * Types into an amount field with key events and checks the text shown, the amount and the
 * signals. The fixture finds the parts by their Qt base classes, since the spin box class is
 * defined in the .cpp file of the field. Leave() moves the focus to another line, and that makes
 * the field write its amount in full. For this the window has to be active, which the constructor
 * waits for.
 */
#include "chaindata/chain_params.h"
#include "qt/kit/look.h"
#include "qt/kit/units.h"
#include "qt/pages/amount_field.h"

#include <QAbstractSpinBox>
#include <QApplication>
#include <QComboBox>
#include <QLineEdit>
#include <QSignalSpy>
#include <QTest>
#include <QWheelEvent>
#include <gtest/gtest.h>

namespace {

struct AmountField : testing::Test
{
    // The references are bound to children of `field`, which is declared before them and so exists
    // by now.
    AmountField()
        : box(*field.findChild<QAbstractSpinBox*>()),
          line(*field.findChild<QLineEdit*>()),
          unit(*field.findChild<QComboBox*>())
    {
        SelectNetworkParams(NET_MAIN);
        window.show();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&window));
        box.setFocus();
    }
    void Type(const char* text)
    {
        // Clearing the line by program sends no valueChanged, so only the keys that follow are
        // counted.
        line.clear();
        QTest::keyClicks(&box, text);
    }
    void Leave() { other.setFocus(); }
    // The thin spaces between groups of digits become underscores, so that the expected texts can
    // be read.
    std::string Shown() const { return line.text().replace(QChar(0x2009), '_').toStdString(); }

    // Members are built in the order of their declaration, so the network is chosen before the
    // field is made.
    struct CNetwork
    {
        CNetwork() { SelectNetworkParams(NET_MAIN); }
    } network; // comes first
    QWidget window;
    MertuneAmountField field{&window};
    QLineEdit other{&window};
    QAbstractSpinBox& box;
    QLineEdit& line;
    QComboBox& unit;
};

} // namespace

TEST_F(AmountField, TakesNothingButAmounts)
{
    const struct
    {
        const char* typed;
        int unit;
        const char* left; // when the user goes on
        CAmount value;
    } cases[] = {
        {"1.5", MertuneUnits::VRX, "1.50000000", 150'000'000},
        {"1,5", MertuneUnits::VRX, "1.50000000", 150'000'000},
        {"1000", MertuneUnits::VRX, "1_000.00000000", 100'000'000'000},
        {".", MertuneUnits::VRX, "0.00000000", 0},
        {"1.2.3", MertuneUnits::VRX, "1.23000000", 123'000'000},
        {"x1x", MertuneUnits::VRX, "1.00000000", 100'000'000},
        {"0.123456789", MertuneUnits::VRX, "0.12345678", 12'345'678},
        {"1.5", MertuneUnits::mVRX, "1.50000", 150'000},
        {"0.1234567", MertuneUnits::mVRX, "0.12345", 12'345},
        {"0.123", MertuneUnits::uVRX, "0.12", 12},
    };
    // A refused key is skipped and the rest still goes in: "x1x" loses both letters, and
    // "0.123456789" its ninth decimal, as VRX has eight. The finer units have fewer: five for mVRX
    // and two for uVRX.
    for (const auto& entered : cases) {
        field.setDisplayUnit(entered.unit);
        // The round before left the focus on the other line.
        box.setFocus();
        Type(entered.typed);
        Leave();
        EXPECT_EQ(Shown(), entered.left) << entered.typed;
        EXPECT_EQ(field.value(), entered.value) << entered.typed;
    }
    field.setDisplayUnit(MertuneUnits::VRX);
    field.setValue(MertuneUnits::maxMoney());
    const std::string strMost = Shown();
    box.setFocus();
    // A 9 after the first digit makes the number one digit longer and thus larger than the
    // maximum, so the key has to be refused.
    line.setCursorPosition(1);
    QTest::keyClicks(&box, "9");
    EXPECT_EQ(Shown(), strMost);
}

TEST_F(AmountField, KeepsTheAmountInAnotherUnit)
{
    QSignalSpy changes(&field, &MertuneAmountField::valueChanged);
    Type("1.5");
    // One for each key: "1", "." and "5".
    EXPECT_EQ(changes.size(), 3);
    unit.setCurrentIndex(MertuneUnits::mVRX);
    EXPECT_EQ(Shown(), "1_500.00000");
    EXPECT_EQ(field.value(), 150'000'000);
    // The new unit writes the amount anew, which sends one more signal although the amount is the
    // same.
    EXPECT_EQ(changes.size(), 4);
    // With an empty line there is nothing to convert, so the next change of unit sends no signal
    // and shows no zero.
    line.clear();
    unit.setCurrentIndex(MertuneUnits::VRX);
    EXPECT_EQ(Shown(), "");
    EXPECT_EQ(changes.size(), 4);
}

TEST_F(AmountField, IsRedWithoutAnAmountUntilTheUserComesBack)
{
    const auto isRed = [this] { return box.styleSheet().contains("background"); };
    Leave();
    EXPECT_FALSE(field.validate());
    EXPECT_TRUE(isRed());
    box.setFocus();
    EXPECT_FALSE(isRed());
    // Zero is an amount, unlike an empty line.
    Type("0");
    EXPECT_TRUE(field.validate());
}

TEST_F(AmountField, HasArrowsThatStayWithinBounds)
{
    // From an empty line there is no step down, so it does not become a zero.
    QTest::keyClick(&box, Qt::Key_Down);
    EXPECT_EQ(Shown(), "");
    QTest::keyClick(&box, Qt::Key_Up);
    EXPECT_EQ(Shown(), "0.00100000");
    // With this step, up from 100'000 would pass the maximum and stops there. The first step down
    // leaves 1, and the second would fall below zero and gives 0.
    field.setSingleStep(MertuneUnits::maxMoney() - 1);
    QTest::keyClick(&box, Qt::Key_Up);
    EXPECT_EQ(field.value(), MertuneUnits::maxMoney());
    QTest::keyClick(&box, Qt::Key_Down);
    QTest::keyClick(&box, Qt::Key_Down);
    EXPECT_EQ(field.value(), 0);
    field.setReadOnly(true);
    QTest::keyClick(&box, Qt::Key_Up);
    EXPECT_EQ(field.value(), 0);
    EXPECT_FALSE(unit.isEnabled());
}

TEST_F(AmountField, HasRoomForTheLargestAmount)
{
    // The width has to follow the font, so the largest amount is tried in several sizes.
    for (const int nPoints : {9, 12, 20}) {
        QFont font = field.font();
        font.setPointSize(nPoints);
        field.setFont(font);
        field.setValue(MertuneUnits::maxMoney());
        field.adjustSize();
        QTest::qWait(1);
        EXPECT_GE(line.width(), line.fontMetrics().horizontalAdvance(line.text()) + 4) << nPoints;
    }
}

TEST_F(AmountField, DoesNotChangeWhenSomebodyScrollsPast)
{
    LoadLook();
    ApplyLook(*qApp);
    QWidget page;
    MertuneAmountField passed(&page);
    QLineEdit typed(&page);
    page.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&page));
    // The focus is elsewhere, as it is for somebody who scrolls the page with the pointer over the
    // field.
    typed.setFocus();
    passed.setValue(5'000'000);
    for (QWidget* part : {static_cast<QWidget*>(passed.findChild<QAbstractSpinBox*>()),
                          static_cast<QWidget*>(passed.findChild<QComboBox*>())}) {
        // One notch of the wheel downwards. If it were taken, it would step the amount down or
        // pick the next unit.
        QWheelEvent wheel(QPointF(5, 5), part->mapToGlobal(QPoint(5, 5)), {}, {0, -120}, Qt::NoButton, Qt::NoModifier,
                          Qt::NoScrollPhase, false);
        QApplication::sendEvent(part, &wheel);
    }
    EXPECT_EQ(passed.value(), 5'000'000);
    EXPECT_EQ(passed.findChild<QComboBox*>()->currentIndex(), 0);
}
