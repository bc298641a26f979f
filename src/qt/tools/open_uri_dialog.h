#pragma once

#include <QDialog>
#include <QString>

#include <memory>

namespace Ui {
class OpenURIDialog;
}

// Asks for a payment link, or for the file of a payment request, which becomes a link to that file.
class OpenURIDialog : public QDialog
{
    Q_OBJECT

public:
    explicit OpenURIDialog(QWidget* parent);
    ~OpenURIDialog() override;

    // Once it is accepted, this can be read as a link.
    QString getURI() const;

public Q_SLOTS:
    void accept() override;

private:
    void ChooseFile();

    const std::unique_ptr<Ui::OpenURIDialog> ui;
};
