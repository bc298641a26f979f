/*
 * Typed text and a chosen file end in the same field, and accept() closes the dialog only if the
 * trimmed text of that field parses as a link.
 */
#include "qt/tools/open_uri_dialog.h"

#include "qt/kit/fields.h"
#include "qt/kit/file_dialogs.h"
#include "qt/kit/payment_link.h"
#include "ui_open_uri_dialog.h"

#include <QUrl>

OpenURIDialog::OpenURIDialog(QWidget* parent)
    : QDialog(parent, Qt::WindowSystemMenuHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint),
      ui(std::make_unique<Ui::OpenURIDialog>())
{
    ui->setupUi(this);
    connect(ui->selectFileButton, &QPushButton::clicked, this, &OpenURIDialog::ChooseFile);
}

OpenURIDialog::~OpenURIDialog() = default;

QString OpenURIDialog::getURI() const
{
    return ui->uriEdit->text().trimmed(); // blanks come along when one copies a link
}

void OpenURIDialog::accept()
{
    if (GUIUtil::parseMertuneURI(getURI(), nullptr))
        QDialog::accept();
    else
        ui->uriEdit->setValid(false);
}

void OpenURIDialog::ChooseFile()
{
    // A cancelled choice gives an empty name, and the field keeps what it holds.
    const QString file = GUIUtil::getOpenFileName(this, tr("Select payment request file to open"), "", "");
    // The name is encoded twice: "%" becomes "%25" in the URL and "%2525" in the link, so decoding
    // the query once gives back a URL that is still valid.
    if (!file.isEmpty())
        ui->uriEdit->setText("varnex:?r=" + QUrl::toPercentEncoding(QUrl::fromLocalFile(file).toEncoded()));
}
