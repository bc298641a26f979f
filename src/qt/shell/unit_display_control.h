#pragma once

#include <QLabel>

class OptionsModel;
class QMenu;

// Shows the unit in which the windows show amounts. A click offers the others.
class UnitDisplayStatusBarControl : public QLabel
{
    Q_OBJECT

public:
    explicit UnitDisplayStatusBarControl(QWidget* parent);

    // Once, and not null. The control is of no use after it.
    void setOptionsModel(OptionsModel* model);

protected:
    void mousePressEvent(QMouseEvent* event) override;

private:
    void updateDisplayUnit(int unit);

    QMenu* const menu;
};
