/*
 * Fills a dialog from one payment request, which is copied so that the caller's may go. The link
 * is formatted once, in the constructor, and then serves the code, the text and the copy button.
 * Only the text depends on the display unit, so it alone is written anew when the unit changes.
 * The options are held by reference and have to outlive the dialog.
 */
#include "qt/pages/receive_request_dialog.h"

#include "qt/kit/desktop.h"
#include "qt/kit/payment_link.h"
#include "qt/kit/texts.h"
#include "qt/kit/units.h"
#include "qt/models/options_model.h"
#include "ui_receive_request_dialog.h"

namespace {

constexpr int kMaxUriLength = 255; // above, cameras have trouble with the code

} // namespace

ReceiveRequestDialog::ReceiveRequestDialog(const SendCoinsRecipient& requested, const OptionsModel& optionsIn,
                                           QWidget* parent)
    : QDialog(parent, Qt::WindowSystemMenuHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint),
      ui(std::make_unique<Ui::ReceiveRequestDialog>()),
      info(requested),
      options(optionsIn)
{
    ui->setupUi(this);
    setWindowTitle(tr("Request payment to %1").arg(info.label.isEmpty() ? info.address : info.label));
    const QString uri = GUIUtil::formatMertuneURI(info);
    ShowCode(uri);
    ShowText(uri);
    // The lambda owns a copy of the link, and the connection ends with the dialog.
    connect(&options, &OptionsModel::displayUnitChanged, this, [this, uri] { ShowText(uri); });
    connect(ui->btnCopyURI, &QPushButton::clicked, this, [uri] { GUIUtil::setClipboard(uri); });
    connect(ui->btnCopyAddress, &QPushButton::clicked, this, [this] { GUIUtil::setClipboard(info.address); });
    connect(ui->btnSaveAs, &QPushButton::clicked, ui->lblQRCode, &QRImageWidget::saveImage);
}

ReceiveRequestDialog::~ReceiveRequestDialog() = default;

void ReceiveRequestDialog::ShowCode(const QString& uri)
{
    // A link of 255 characters still gets a code, one of 256 a warning.
    if (uri.size() > kMaxUriLength)
        ui->lblQRCode->showText(tr("Resulting URI too long, try to reduce the text for label / message."));
    else if (!ui->lblQRCode->showCode(uri))
        ui->lblQRCode->showText(tr("Error encoding URI into QR Code."));
    // After showText() there is no image, so one test covers both failures.
    ui->btnSaveAs->setDisabled(ui->lblQRCode->exportImage().isNull());
}

void ReceiveRequestDialog::ShowText(const QString& uri)
{
    QString html =
        "<html><font face='verdana, arial, helvetica, sans-serif'><b>" + tr("Payment information") + "</b><br>";
    // Puts the value in as it is, so callers must escape what users typed. Otherwise a label such
    // as "<b>Jim</b>" would act as markup.
    const auto addLine = [&html](const QString& name, const QString& value) {
        html += "<b>" + name + "</b>: " + value + "<br>";
    };
    addLine(tr("URI"),
            "<a style=\"color:#5B4C7C;\" href=\"" + uri.toHtmlEscaped() + "\">" + GUIUtil::HtmlEscape(uri) + "</a>");
    addLine(tr("Address"), GUIUtil::HtmlEscape(info.address));
    // Zero means that no amount was asked for, and the line is left out.
    if (info.amount != 0)
        addLine(tr("Amount"), MertuneUnits::formatWithUnit(options.getDisplayUnit(), info.amount));
    if (!info.label.isEmpty())
        addLine(tr("Label"), GUIUtil::HtmlEscape(info.label));
    if (!info.message.isEmpty())
        addLine(tr("Message"), GUIUtil::HtmlEscape(info.message));
    ui->outUri->setText(html);
}
