/*
 * Turns a text into a QR code and keeps it at one pixel for each module; what is shown, saved,
 * copied or dragged is scaled up from that small image. showCode() replaces the kept image only
 * when the text could be encoded, and showText() drops it. A null image thus means that there is
 * nothing to export, and the save, copy, drag and menu handlers test for it first.
 */
#include "qt/pages/qr_image_widget.h"

#include "foundation/files.h"
#include "qt/kit/desktop.h"
#include "qt/kit/file_dialogs.h"

#include <QApplication>
#include <QBuffer>
#include <QClipboard>
#include <QContextMenuEvent>
#include <QDrag>
#include <QFileInfo>
#include <QImageWriter>
#include <QMenu>
#include <QMessageBox>
#include <QMimeData>
#include <QMouseEvent>
#include <QPixmap>
#include <qrencode.h>

#include <memory>

namespace {

constexpr int kShownSize = 300;
constexpr int kExportedSize = 256;
constexpr int kBorder = 4; // modules that stay white, for those who read it

// Null when the text is too long.
QImage DrawCode(const QString& text)
{
    // Version 0 lets the library choose the smallest symbol that holds the text. Level L, the
    // weakest error correction, leaves the most room for it.
    const std::unique_ptr<QRcode, decltype(&QRcode_free)> symbol(
        QRcode_encodeString(text.toUtf8().constData(), 0, QR_ECLEVEL_L, QR_MODE_8, 1), &QRcode_free);
    if (!symbol)
        return {};
    const int nWidth = symbol->width;
    // The border is added on both sides: a symbol of 21 modules gives an image of 29 by 29 pixels.
    QImage image(nWidth + 2 * kBorder, nWidth + 2 * kBorder, QImage::Format_RGB32);
    image.fill(Qt::white);
    // The modules lie row by row, and only the lowest bit of each tells black from white. At a
    // width of 21, module 45 is in column 3 of row 2 and is drawn at pixel (7, 6).
    for (int i = 0; i < nWidth * nWidth; ++i)
        if (symbol->data[i] & 1)
            image.setPixelColor(i % nWidth + kBorder, i / nWidth + kBorder, Qt::black);
    return image;
}

bool WriteImage(const QImage& image, const QString& filename)
{
    const QByteArray suffix = QFileInfo(filename).suffix().toLower().toLatin1();
    QBuffer bytes; // Qt's own files tell nothing of a full disk
    // A suffix that Qt cannot write, or none, gives PNG data under the name as it stands.
    return image.save(&bytes, QImageWriter::supportedImageFormats().contains(suffix) ? suffix.constData() : "png") &&
           WriteWholeFile(GUIUtil::qstringToPath(filename), bytes.data().toStdString());
}

} // namespace

QRImageWidget::QRImageWidget(QWidget* parent) : QLabel(parent), contextMenu(new QMenu(this))
{
    contextMenu->addAction(tr("&Save Image..."), this, &QRImageWidget::saveImage);
    contextMenu->addAction(tr("&Copy Image"), this, &QRImageWidget::copyImage);
}

bool QRImageWidget::showCode(const QString& text)
{
    const QImage drawn = DrawCode(text);
    if (drawn.isNull())
        return false;
    code = drawn;
    // Without a mode scaled() does not smooth, so the modules keep hard edges.
    setPixmap(QPixmap::fromImage(code.scaled(kShownSize, kShownSize)));
    return true;
}

void QRImageWidget::showText(const QString& text)
{
    code = {};
    setText(text);
}

QImage QRImageWidget::exportImage() const
{
    return code.isNull() ? code : code.scaled(kExportedSize, kExportedSize);
}

void QRImageWidget::saveImage()
{
    if (code.isNull())
        return;
    const QString filename = GUIUtil::getSaveFileName(this, tr("Save QR Code"), {}, tr("PNG Image (*.png)"));
    if (!filename.isEmpty() && !WriteImage(exportImage(), filename))
        QMessageBox::warning(this, tr("Save QR Code"), tr("The image could not be saved to %1.").arg(filename));
}

void QRImageWidget::copyImage()
{
    if (!code.isNull())
        QApplication::clipboard()->setImage(exportImage());
}

void QRImageWidget::mousePressEvent(QMouseEvent* event)
{
    if (event->button() != Qt::LeftButton || code.isNull())
        return QLabel::mousePressEvent(event);
    event->accept();
    auto* const picture = new QMimeData;
    picture->setImageData(exportImage());
    auto* const drag = new QDrag(this); // Qt deletes it
    drag->setMimeData(picture);
    // Returns only when the picture has been dropped or the drag was cancelled.
    drag->exec();
}

void QRImageWidget::contextMenuEvent(QContextMenuEvent* event)
{
    if (!code.isNull())
        contextMenu->popup(event->globalPos());
}
