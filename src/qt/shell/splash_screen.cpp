/*
 * Draws a picture once, and then paints the latest message of the node over it. The handlers of
 * the node's signals post each text to the thread of the windows, where showMessage keeps it and
 * asks for a repaint. The connections to the node's signals end with the splash, as it owns them;
 * those to a wallet's signal end with the token `alive`. Closing the window only requests the
 * shut-down, and slotFinish is what takes it away.
 */
#include "qt/shell/splash_screen.h"

#include "foundation/shutdown.h"
#include "foundation/ui_signals.h"
#include "foundation/version.h"
#include "qt/kit/network_style.h"
#include "qt/models/worker.h"
#include "wallet/wallet.h"

#include <QApplication>
#include <QCloseEvent>
#include <QFontMetrics>
#include <QPainter>
#include <QScreen>

#include <string>

namespace {

using ProgressSignal = decltype(CWallet::ShowProgress);

const QColor kGrey(100, 100, 100);

// Fractions are cut off: 15 * 0.75 = 11.25 gives 11 points.
QFont FontOfSize(double dSize)
{
    QFont font = QApplication::font();
    font.setPointSize(static_cast<int>(dSize));
    return font;
}

// The product, its version and whose it is, on the picture of the network.
QPixmap DrawPicture(const NetworkStyle& style, const QString& title)
{
    constexpr int kWidestTitle = 160;
    constexpr int kLeft = 14;
    QPixmap picture = style.splashImage;
    // The painter counts in logical pixels, so a picture 800 pixels wide at a ratio of 2 is 400
    // wide here.
    const QSize size = picture.size() / picture.devicePixelRatio();
    QPainter painter(&picture);
    painter.setPen(kGrey);
    // A title wider than 160 at 28 points shrinks all texts to three quarters, itself to 21
    // points.
    const double dFactor = QFontMetrics(FontOfSize(28)).horizontalAdvance(title) > kWidestTitle ? 0.75 : 1;
    const auto draw = [&](double dFontSize, int y, const QString& text) {
        painter.setFont(FontOfSize(dFontSize * dFactor));
        painter.drawText(kLeft, y, text);
    };
    draw(28, 400, title);
    draw(15, 417, SplashScreen::tr("Version %1").arg(QString::fromStdString(FormatClientVersion())));
    draw(10, 432, QString::fromUtf8("\u00a9 2026 The Varnex developers"));

    QFont font = FontOfSize(10 * dFactor);
    font.setBold(true);
    painter.setFont(font);
    // The text is to end 10 from the right edge, so its width is measured in the same bold font
    // that draws it.
    const int nSuffixWidth = painter.fontMetrics().horizontalAdvance(style.titleSuffix);
    painter.drawText(size.width() - nSuffixWidth - 10, size.height() - 25, style.titleSuffix);
    return picture;
}

// The handlers run on threads of the node, also while the splash is being deleted.

void PostMessage(const QPointer<SplashScreen>& splash, const std::string& strMessage)
{
    // The text is converted before it is posted, so the call has a copy and does not depend on the
    // node's string, which may be gone by then.
    CallInWindows(splash, [splash, message = QString::fromStdString(strMessage)] {
        splash->showMessage(message, Qt::AlignBottom | Qt::AlignHCenter, kGrey);
    });
}

auto ProgressHandler(const QPointer<SplashScreen>& splash)
{
    // "Verifying blocks..." with 57 becomes "Verifying blocks...57%".
    return [splash](const std::string& strTitle, int nPercent) {
        PostMessage(splash, strTitle + std::to_string(nPercent) + "%");
    };
}

} // namespace

SplashScreen::SplashScreen(const NetworkStyle& style)
{
    const QString title = tr("Varnex Core");
    pixmap = DrawPicture(style, title);
    setWindowTitle(title + " " + style.titleSuffix);
    setFixedSize(pixmap.size() / pixmap.devicePixelRatio());
    move(QGuiApplication::primaryScreen()->geometry().center() - rect().center());
    setAttribute(Qt::WA_DeleteOnClose);
    subscribeToCoreSignals();
}

void SplashScreen::subscribeToCoreSignals()
{
    const QPointer<SplashScreen> splash(this);
    connections.emplace_back(nodeUISignals.ShowInitMessage.connect(
        [splash](const std::string& strMessage) { PostMessage(splash, strMessage); }));
    connections.emplace_back(nodeUISignals.ProgressChanged.connect(ProgressHandler(splash)));
    // A wallet has its own signal, which can be connected only once the wallet is there. The
    // handler keeps a weak pointer, since a shared one would keep the token alive after the
    // splash.
    connections.emplace_back(
        nodeUISignals.WalletLoaded.connect([splash, alive = std::weak_ptr(alive)](CWallet* pWallet) {
            // The signal drops this slot when the token has gone, so nothing has to be
            // disconnected from a wallet by hand.
            pWallet->ShowProgress.connect(ProgressSignal::slot_type(ProgressHandler(splash)).track_foreign(alive));
        }));
}

void SplashScreen::slotFinish(QWidget*)
{
    hide();
    // The deletion waits for the event loop, so events of the splash that are being handled can
    // end first.
    deleteLater();
}

void SplashScreen::showMessage(const QString& message, int alignment, const QColor& color)
{
    curMessage = message;
    curAlignment = alignment;
    curColor = color;
    // This only schedules a repaint. Of several messages that come before it, the last is seen.
    update();
}

void SplashScreen::paintEvent(QPaintEvent*)
{
    constexpr int kMargin = 5;
    QPainter painter(this);
    painter.drawPixmap(0, 0, pixmap);
    painter.setPen(curColor);
    painter.drawText(rect().adjusted(kMargin, kMargin, -kMargin, -kMargin), curAlignment, curMessage);
}

void SplashScreen::closeEvent(QCloseEvent* event)
{
    RequestShutdown(); // the application sees it, and ends in order
    // An ignored event leaves the window open and undeleted in spite of WA_DeleteOnClose, so it
    // can show how the node stops.
    event->ignore();
}
