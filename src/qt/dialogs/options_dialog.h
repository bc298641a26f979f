#pragma once

#include <QDialog>
#include <QTimer>

#include <memory>

class OptionsModel;
class QDataWidgetMapper;

namespace Ui {
class OptionsDialog;
}

// Shows the settings of the wallet with windows, and stores them with OK.
class OptionsDialog : public QDialog
{
    Q_OBJECT

public:
    OptionsDialog(QWidget* parent, bool fEnableWallet);
    ~OptionsDialog() override;

    // Once. Not owned.
    void setModel(OptionsModel* pModel);

protected:
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    void FillLists();
    void setMapper();
    void ConnectRestartWarnings();
    void UpdateProxyFields();
    // What is wrong with them; empty when they can be used.
    QString FindProxyFault() const;
    // Tells it, and locks the OK button until it is mended.
    void doProxyIpChecks();
    void ShowStatus(const QString& text);
    void showRestartWarning();
    void AskForReset();
    void Store();

    const std::unique_ptr<Ui::OptionsDialog> ui;
    OptionsModel* model = nullptr;
    QDataWidgetMapper* const mapper;
    QTimer statusTime; // until the status goes away
};
