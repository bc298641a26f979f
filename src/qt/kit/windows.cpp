#include "qt/kit/windows.h"

#include <QApplication>
#include <QMessageBox>
#include <QScreen>
#include <QSettings>
#include <QWidget>

#include <algorithm>
#include <array>

void GUIUtil::saveWindowGeometry(const QString& key, const QWidget* widget)
{
    QSettings settings;
    settings.setValue(key + "Pos", widget->pos());
    settings.setValue(key + "Size", widget->size());
}

void GUIUtil::restoreWindowGeometry(const QString& key, const QSize& defaultSize, QWidget* widget)
{
    const QSettings settings;
    QPoint position = settings.value(key + "Pos").toPoint();
    QSize stored = settings.value(key + "Size").toSize();
    if (stored.isEmpty())
        stored = defaultSize;

    // The title bar is what people drag a window by.
    const QScreen* screen = QGuiApplication::screenAt(position + QPoint(stored.width() / 2, 0));
    const bool fCentre = position.isNull() || !screen;
    if (fCentre)
        screen = QGuiApplication::primaryScreen();
    const QSize size = stored.expandedTo(widget->minimumSizeHint()).boundedTo(screen->availableSize());
    if (fCentre)
        position = screen->availableGeometry().center() - QRect({}, size).center();
    widget->resize(size);
    widget->move(position);
}

bool GUIUtil::isObscured(const QWidget* window)
{
    const int nRight = window->width() - 1;
    const int nBottom = window->height() - 1;
    const std::array points{QPoint(0, 0), QPoint(nRight, 0), QPoint(0, nBottom), QPoint(nRight, nBottom),
                            QPoint(window->width() / 2, window->height() / 2)};
    return !std::all_of(points.begin(), points.end(), [window](const QPoint& point) {
        const QWidget* top = QApplication::widgetAt(window->mapToGlobal(point));
        return top && top->window() == window;
    });
}

void GUIUtil::openInTurn(QMessageBox* box)
{
    static constexpr const char* kInTurn = "inTurn"; // until it is closed
    const auto findFirst = [window = box->parentWidget()]() -> QMessageBox* {
        const auto boxes = window->findChildren<QMessageBox*>(QString(), Qt::FindDirectChildrenOnly);
        const auto first =
            std::ranges::find_if(boxes, [](const QMessageBox* each) { return each->property(kInTurn).toBool(); });
        return first == boxes.end() ? nullptr : *first;
    };
    const bool fOpen = !findFirst();
    box->setProperty(kInTurn, true);
    box->setAttribute(Qt::WA_DeleteOnClose);
    QObject::connect(box, &QDialog::finished, box, [box, findFirst] {
        box->setProperty(kInTurn, false);
        if (QMessageBox* next = findFirst())
            next->open();
    });
    if (fOpen)
        box->open();
}
