#pragma once

#include <QImage>
#include <QLabel>

class QMenu;

// Shows a QR code, which people save, copy, or drag to another program. In its place it can show a text; then there is
// nothing to save.
class QRImageWidget : public QLabel
{
    Q_OBJECT

public:
    explicit QRImageWidget(QWidget* parent = nullptr);

    // False, with nothing changed, when no code can hold the text.
    bool showCode(const QString& text);
    void showText(const QString& text);

    // For other programs. Null without a code.
    QImage exportImage() const;
    // Asks for the file, and tells when it cannot be written.
    void saveImage();
    void copyImage();

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    QMenu* const contextMenu;
    QImage code; // a pixel for each module
};
