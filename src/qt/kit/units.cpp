#include "qt/kit/units.h"

#include "chaindata/chain_params.h"

#include <QCoreApplication>
#include <QSettings>
#include <QStringList>

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>

namespace {

constexpr QChar kThinSpace{0x2009};
constexpr int kMaxDigits = 18; // always fit into an amount

struct UnitFacts
{
    const char* id;
    const char* name;
    const char* testName;
    const char* description;
    const char* testDescription;
    qint64 factor;
    int decimals;
};

constexpr std::array<UnitFacts, 3> kUnits{{
    {"vrx", "VRX", "tVRX", "VRX", "TestVRXs", 100'000'000, 8},
    {"mvrx", "mVRX", "mtVRX", "Milli-VRX (1 / 1\u2009000)", "Milli-TestVRX (1 / 1\u2009000)", 100'000, 5},
    {"uvrx", "\u03bcVRX", "\u03bctVRX", "Micro-VRX (1 / 1\u2009000\u2009000)",
     "Micro-TestVRX (1 / 1\u2009000\u2009000)", 100, 2},
}};
constexpr UnitFacts kUnknownUnit{"???", "???", "???", "???", "???", 100'000'000, 0};

const UnitFacts& FactsOf(int unit)
{
    return MertuneUnits::valid(unit) ? kUnits[static_cast<size_t>(unit)] : kUnknownUnit;
}

bool IsMainNetwork()
{
    return Params().GetNetworkId() == NET_MAIN;
}

void SeparateThousands(QString& digits, MertuneUnits::SeparatorStyle separators)
{
    const int nLongestWithout = separators == MertuneUnits::separatorAlways ? 3 : 4;
    if (separators == MertuneUnits::separatorNever || digits.size() <= nLongestWithout)
        return;
    for (int i = digits.size() - 3; i > 0; i -= 3)
        digits.insert(i, kThinSpace);
}

QString ToHtml(QString text)
{
    text.replace(kThinSpace, "<span style='white-space: nowrap; font-size: 6pt'> </span>");
    return "<span style='white-space: nowrap;'>" + text + "</span>";
}

} // namespace

MertuneUnits::MertuneUnits(QObject* parent) : QAbstractListModel(parent), unitlist(availableUnits()) {}

QList<int> MertuneUnits::availableUnits()
{
    return {VRX, mVRX, uVRX};
}

bool MertuneUnits::valid(int unit)
{
    return unit >= 0 && static_cast<size_t>(unit) < kUnits.size();
}

QString MertuneUnits::id(int unit)
{
    return FactsOf(unit).id;
}

QString MertuneUnits::name(int unit)
{
    return QString::fromUtf8(IsMainNetwork() ? FactsOf(unit).name : FactsOf(unit).testName);
}

QString MertuneUnits::description(int unit)
{
    return QString::fromUtf8(IsMainNetwork() ? FactsOf(unit).description : FactsOf(unit).testDescription);
}

qint64 MertuneUnits::factor(int unit)
{
    return FactsOf(unit).factor;
}

int MertuneUnits::decimals(int unit)
{
    return FactsOf(unit).decimals;
}

QString MertuneUnits::format(int unit, CAmount amount, bool plusSign, SeparatorStyle separators)
{
    if (!valid(unit))
        return {};
    // The smallest amount has no positive counterpart among the signed numbers.
    const uint64_t nAbsolute = amount < 0 ? 0 - static_cast<uint64_t>(amount) : static_cast<uint64_t>(amount);
    const auto nFactor = static_cast<uint64_t>(factor(unit));
    QString whole = QString::number(nAbsolute / nFactor);
    SeparateThousands(whole, separators);
    const QString sign = amount < 0 ? "-" : plusSign && amount > 0 ? "+" : "";
    return sign + whole + '.' + QString::number(nAbsolute % nFactor).rightJustified(decimals(unit), '0');
}

QString MertuneUnits::formatWithUnit(int unit, CAmount amount, bool plusSign, SeparatorStyle separators)
{
    return format(unit, amount, plusSign, separators) + ' ' + name(unit);
}

QString MertuneUnits::formatHtmlWithUnit(int unit, CAmount amount, bool plusSign, SeparatorStyle separators)
{
    return ToHtml(formatWithUnit(unit, amount, plusSign, separators));
}

QString MertuneUnits::floorWithUnit(int unit, CAmount amount, bool plusSign, SeparatorStyle separators)
{
    QString text = format(unit, amount, plusSign, separators);
    const int nShown = std::max(QSettings().value("digits").toInt(), 0);
    text.chop(std::max(decimals(unit) - nShown, 0));
    return text + ' ' + name(unit);
}

QString MertuneUnits::floorHtmlWithUnit(int unit, CAmount amount, bool plusSign, SeparatorStyle separators)
{
    return ToHtml(floorWithUnit(unit, amount, plusSign, separators));
}

bool MertuneUnits::parse(int unit, const QString& text, CAmount* amountOut)
{
    if (!valid(unit) || text.isEmpty())
        return false;
    QString cleaned = text;
    const QStringList parts = cleaned.remove(' ').remove(kThinSpace).split('.');
    const QString fraction = parts.value(1);
    // Behind the point, a sign would count as one of the whole.
    if (parts.size() > 2 || fraction.size() > decimals(unit) || fraction.contains('-') || fraction.contains('+'))
        return false;
    const QString digits = parts[0] + fraction.leftJustified(decimals(unit), '0');
    if (digits.size() > kMaxDigits)
        return false;
    bool fNumber = false;
    const CAmount amount = digits.toLongLong(&fNumber);
    if (amountOut)
        *amountOut = amount;
    return fNumber;
}

QString MertuneUnits::getAmountColumnTitle(int unit)
{
    const QString title = QCoreApplication::translate("QObject", "Amount");
    return valid(unit) ? title + " (" + name(unit) + ')' : title;
}

CAmount MertuneUnits::maxMoney()
{
    return Params().GetMaxMoney();
}

int MertuneUnits::rowCount(const QModelIndex& /*parent*/) const
{
    return unitlist.size();
}

QVariant MertuneUnits::data(const QModelIndex& index, int role) const
{
    if (index.row() < 0 || index.row() >= unitlist.size())
        return {};
    const int unit = unitlist[index.row()];
    switch (role) {
    case Qt::DisplayRole:
    case Qt::EditRole:
        return name(unit);
    case Qt::ToolTipRole:
        return description(unit);
    case UnitRole:
        return unit;
    default:
        return {};
    }
}
