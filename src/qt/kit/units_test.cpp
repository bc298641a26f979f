#include "chaindata/chain_params.h"
#include "qt/kit/units.h"

#include <QSettings>
#include <gtest/gtest.h>

#include <limits>
#include <optional>

namespace {

using U = MertuneUnits;
constexpr CAmount kMost = std::numeric_limits<CAmount>::max();
constexpr CAmount kLeast = std::numeric_limits<CAmount>::min();

struct Units : testing::Test
{
    Units() { SelectNetworkParams(NET_MAIN); }
};

// "_" stands for the thin space.
QString Plain(QString text)
{
    return text.replace(QChar(0x2009), '_');
}

std::optional<CAmount> Parse(int unit, const QString& text)
{
    CAmount amount = 0;
    return U::parse(unit, text, &amount) ? std::optional(amount) : std::nullopt;
}

} // namespace

TEST_F(Units, ShowAmountsWithAllTheirDecimals)
{
    struct
    {
        int unit;
        CAmount amount;
        bool plusSign;
        U::SeparatorStyle separators;
        const char* text;
    } const cases[] = {
        {U::VRX, 100'000'000, false, U::separatorStandard, "1.00000000"},
        {U::VRX, 12'345'678'901'234, false, U::separatorStandard, "123_456.78901234"},
        {U::VRX, 12'345'678'901'234, false, U::separatorNever, "123456.78901234"},
        {U::VRX, 123'456'789'012, false, U::separatorStandard, "1234.56789012"},
        {U::VRX, 123'456'789'012, false, U::separatorAlways, "1_234.56789012"},
        {U::VRX, 12'345'678'901, false, U::separatorAlways, "123.45678901"},
        {U::VRX, -5, true, U::separatorStandard, "-0.00000005"},
        {U::VRX, 5, true, U::separatorStandard, "+0.00000005"},
        {U::VRX, 0, true, U::separatorStandard, "0.00000000"},
        {U::mVRX, 100'000'000'000, false, U::separatorStandard, "1_000_000.00000"},
        {U::uVRX, 12'345, false, U::separatorStandard, "123.45"},
        {U::uVRX, kMost, false, U::separatorNever, "92233720368547758.07"},
        {U::uVRX, kLeast, false, U::separatorNever, "-92233720368547758.08"},
        {3, 1, false, U::separatorStandard, ""},
        {-1, 1, false, U::separatorStandard, ""},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Plain(U::format(c.unit, c.amount, c.plusSign, c.separators)), c.text);
}

TEST_F(Units, ReadAmountsAsPeopleTypeThem)
{
    struct
    {
        int unit;
        const char* text;
        std::optional<CAmount> amount;
    } const cases[] = {
        {U::VRX, "1 234.5", 123'450'000'000},
        {U::VRX, "1\u2009234.5", 123'450'000'000},
        {U::VRX, ".5", 50'000'000},
        {U::VRX, "5.", 500'000'000},
        {U::VRX, "-1", -100'000'000},
        {U::VRX, "9999999999.99999999", 999'999'999'999'999'999},
        {U::VRX, "12345678901", {}}, // longer than an amount
        {U::VRX, "1.123456789", {}}, // more decimals than there are
        {U::VRX, "1.2.3", {}},
        {U::VRX, "1.-5", {}},
        {U::VRX, ".-5", {}},
        {U::VRX, ".+5", {}},
        {U::VRX, "1,5", {}},
        {U::VRX, "1e5", {}},
        {U::VRX, "abc", {}},
        {U::VRX, "", {}},
        {U::mVRX, "0.00001", 1},
        {U::mVRX, "0.000001", {}},
        {U::uVRX, "123.45", 12'345},
        {3, "1", {}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Parse(c.unit, QString::fromUtf8(c.text)), c.amount) << c.text;
}

TEST_F(Units, NeverShowMoreThanThereIsWhenDecimalsAreCutOff)
{
    QSettings settings;
    settings.setValue("digits", "2");
    EXPECT_EQ(U::floorWithUnit(U::VRX, 199'999'999), "1.99 VRX");
    EXPECT_EQ(U::floorWithUnit(U::uVRX, 199'999'999), QString::fromUtf8("1\u2009999\u2009999.99 μVRX"));
    settings.setValue("digits", "8");
    EXPECT_EQ(U::floorWithUnit(U::VRX, 199'999'999), "1.99999999 VRX");
    settings.remove("digits");
}

TEST_F(Units, StayOnOneLineInRichText)
{
    EXPECT_EQ(
        U::formatHtmlWithUnit(U::mVRX, 1'234'500'000),
        "<span style='white-space: nowrap;'>12<span style='white-space: nowrap; font-size: 6pt'> </span>345.00000 "
        "mVRX</span>");
}

TEST_F(Units, AreNamedAfterTheNetwork)
{
    EXPECT_EQ(U::getAmountColumnTitle(U::mVRX), "Amount (mVRX)");
    EXPECT_EQ(U::getAmountColumnTitle(7), "Amount");
    EXPECT_EQ(U::formatWithUnit(7, 1), " ???");
    SelectNetworkParams(NET_REGTEST);
    EXPECT_EQ(U::getAmountColumnTitle(U::VRX), "Amount (tVRX)");
}

TEST_F(Units, ListThemselvesForAComboBox)
{
    const U units(nullptr);
    EXPECT_EQ(units.rowCount({}), 3);
    const QModelIndex second = units.index(1);
    EXPECT_EQ(second.data(), "mVRX");
    EXPECT_EQ(second.data(U::UnitRole), 1);
    EXPECT_EQ(Plain(second.data(Qt::ToolTipRole).toString()), "Milli-VRX (1 / 1_000)");
    EXPECT_FALSE(second.data(Qt::DecorationRole).isValid());
    EXPECT_FALSE(units.data({}, Qt::DisplayRole).isValid());
}
