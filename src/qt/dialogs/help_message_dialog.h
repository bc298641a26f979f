#pragma once

#include <QDialog>

#include <memory>

namespace Ui {
class HelpMessageDialog;
}

// Tells about the program: its version and licence, or all options of its command line.
class HelpMessageDialog : public QDialog
{
    Q_OBJECT

public:
    HelpMessageDialog(QWidget* parent, bool fAbout);
    ~HelpMessageDialog() override;

private:
    void ShowLicense(const QString& version);
    void ShowOptions(const QString& version);

    const std::unique_ptr<Ui::HelpMessageDialog> ui;
};
