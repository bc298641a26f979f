#pragma once

#include "foundation/amount.h"

#include <QAbstractListModel>
#include <QList>
#include <QString>

// How people see amounts: in whole coins, thousandths or millionths. A unit is its number in the settings. As a model,
// it lists the units for a combo box.
//
// Amounts are the same in all languages: "." before the decimals, a thin space between groups of three digits.
class MertuneUnits : public QAbstractListModel
{
    Q_OBJECT

public:
    enum Unit
    {
        VRX,
        mVRX,
        uVRX
    };
    enum SeparatorStyle
    {
        separatorNever,
        separatorStandard, // from five digits before the point on
        separatorAlways    // from four on
    };
    // The unit's number, as an int.
    static constexpr int UnitRole = Qt::UserRole;

    explicit MertuneUnits(QObject* parent);

    static QList<int> availableUnits();
    static bool valid(int unit);
    // Part of the names of pictures: "mvrx".
    static QString id(int unit);
    // "mVRX", or "mtVRX" on a test network.
    static QString name(int unit);
    static QString description(int unit);
    static qint64 factor(int unit);
    static int decimals(int unit);

    // With all decimals of the unit. A plus sign stands only before what is more than zero.
    static QString format(int unit, CAmount amount, bool plusSign = false,
                          SeparatorStyle separators = separatorStandard);
    static QString formatWithUnit(int unit, CAmount amount, bool plusSign = false,
                                  SeparatorStyle separators = separatorStandard);
    // For rich text: amount and unit stay on one line.
    static QString formatHtmlWithUnit(int unit, CAmount amount, bool plusSign = false,
                                      SeparatorStyle separators = separatorStandard);
    // The same with no more decimals than the user wants to see. The others are cut off, so that nobody sees more than
    // there is.
    static QString floorWithUnit(int unit, CAmount amount, bool plusSign = false,
                                 SeparatorStyle separators = separatorStandard);
    static QString floorHtmlWithUnit(int unit, CAmount amount, bool plusSign = false,
                                     SeparatorStyle separators = separatorStandard);

    // Reads what people type, with or without blanks between the digits. Signs are read too. False for any other text,
    // for more decimals than the unit has, and for more than 18 digits.
    static bool parse(int unit, const QString& text, CAmount* amountOut);

    // "Amount (VRX)"
    static QString getAmountColumnTitle(int unit);
    static CAmount maxMoney();

    int rowCount(const QModelIndex& parent) const override;
    QVariant data(const QModelIndex& index, int role) const override;

private:
    const QList<int> unitlist;
};
