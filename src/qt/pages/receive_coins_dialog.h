#pragma once

#include "qt/kit/recipient.h"

#include <QDialog>
#include <QModelIndexList>

#include <memory>

class QMenu;
class WalletModel;

namespace GUIUtil {
class TableViewLastColumnResizingFixer;
}

namespace Ui {
class ReceiveCoinsDialog;
}

// The page where people ask to be paid, and see what they have asked for.
class ReceiveCoinsDialog : public QDialog
{
    Q_OBJECT

public:
    explicit ReceiveCoinsDialog(QWidget* parent = nullptr);
    ~ReceiveCoinsDialog() override;

    // Once. Not owned.
    void setModel(WalletModel* pModel);

    // A page stays open: these empty its form.
    void accept() override { clear(); }
    void reject() override { clear(); }

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    void clear();
    void updateDisplayUnit();

    void MakeRequest();
    // These fill in the address. False, after telling why, when there is none.
    bool ChooseAddress(SendCoinsRecipient& request);
    bool DrawAddress(SendCoinsRecipient& request);

    void ShowRequest(const SendCoinsRecipient& request);
    void ShowSelected();
    void RemoveSelected();
    QModelIndexList SelectedRows() const;

    const std::unique_ptr<Ui::ReceiveCoinsDialog> ui;
    QMenu* const contextMenu;
    WalletModel* model = nullptr;
    GUIUtil::TableViewLastColumnResizingFixer* columnFixer = nullptr;
};
