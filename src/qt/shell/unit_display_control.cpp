/*
 * Shows the current unit as an icon and offers the others in a menu. A choice goes to the options
 * model, and its change signal comes back to swap the icon, so the control keeps no unit of its
 * own.
 */
#include "qt/shell/unit_display_control.h"

#include "chaindata/chain_params.h"
#include "qt/kit/units.h"
#include "qt/models/options_model.h"

#include <QIcon>
#include <QMenu>
#include <QMouseEvent>

UnitDisplayStatusBarControl::UnitDisplayStatusBarControl(QWidget* parent) : QLabel(parent), menu(new QMenu(this))
{
    setToolTip(tr("Unit to show amounts in. Click to select another unit."));
    // The number of the unit travels in the action's data, where the handler of the menu reads it
    // back.
    for (const int unit : MertuneUnits::availableUnits())
        menu->addAction(MertuneUnits::name(unit))->setData(unit);
}

void UnitDisplayStatusBarControl::setOptionsModel(OptionsModel* model)
{
    connect(menu, &QMenu::triggered, model,
            [model](QAction* action) { model->setDisplayUnit(action->data().toInt()); });
    connect(model, &OptionsModel::displayUnitChanged, this, &UnitDisplayStatusBarControl::updateDisplayUnit);
    // The signal tells of later changes, so the present unit has to be drawn once here.
    updateDisplayUnit(model->getDisplayUnit());
}

void UnitDisplayStatusBarControl::mousePressEvent(QMouseEvent* event)
{
    menu->popup(event->globalPos());
}

void UnitDisplayStatusBarControl::updateDisplayUnit(int unit)
{
    const QString network = Params().GetNetworkId() == NET_MAIN ? "" : "t";
    setPixmap(QIcon(QString(":/icons/unit_%1%2").arg(network, MertuneUnits::id(unit))).pixmap(39, 16));
}
