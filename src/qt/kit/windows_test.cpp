/*
 * Checks that a window's place and size survive saving and restoring, that message boxes wait for
 * each other and that a covered window is noticed. The geometry tests share the settings key
 * "nWindow", whose values each of them writes before reading, so their order does not matter.
 */
#include "qt/kit/windows.h"

#include <QApplication>
#include <QMessageBox>
#include <QPushButton>
#include <QScreen>
#include <QSettings>
#include <QStringList>
#include <QWidget>
#include <gtest/gtest.h>

namespace {

// What a window that was stored so becomes.
QRect Restored(const QVariant& position, const QVariant& size)
{
    QSettings settings;
    // The settings are written directly under the key plus "Pos" and "Size", so a test can store
    // values that no window ever had.
    settings.setValue("nWindowPos", position);
    settings.setValue("nWindowSize", size);
    QWidget widget;
    GUIUtil::restoreWindowGeometry("nWindow", QSize(300, 200), &widget);
    return {widget.pos(), widget.size()};
}

} // namespace

TEST(Windows, OpenWherePeopleSeeThem)
{
    const QRect screen = QGuiApplication::primaryScreen()->availableGeometry();
    EXPECT_EQ(Restored(QPoint(40, 30), QSize(400, 300)), QRect(40, 30, 400, 300));

    EXPECT_EQ(Restored({}, {}).size(), QSize(300, 200));
    for (const QRect& centred : {Restored({}, {}), Restored(QPoint(0, 0), QSize(400, 300)),
                                 Restored(QPoint(5000, 100), QSize(400, 300)), // on a monitor that is gone
                                 Restored(QPoint(100, -40), QSize(400, 300))}) {
        // QRect::center() rounds to whole pixels, so one pixel of difference in each direction is
        // allowed.
        EXPECT_LE((centred.center() - screen.center()).manhattanLength(), 2);
    }
    EXPECT_EQ(Restored(QPoint(0, 0), QSize(5000, 3000)), screen);
}

TEST(Windows, ComeBackAsTheyWereLeft)
{
    QWidget widget;
    widget.setGeometry(70, 60, 500, 400);
    GUIUtil::saveWindowGeometry("nWindow", &widget);
    QWidget next;
    GUIUtil::restoreWindowGeometry("nWindow", QSize(300, 200), &next);
    EXPECT_EQ(next.geometry(), widget.geometry());
}

TEST(Windows, TellOneThingAfterTheOther)
{
    QWidget widget;
    widget.show();
    for (const char* text : {"first", "second", "third"})
        GUIUtil::openInTurn(new QMessageBox(QMessageBox::Warning, "Varnex Core", text, QMessageBox::Ok, &widget));
    // Lists every visible box before closing the active one. Were two open at once, the result
    // would be "first, second" and the comparison would fail.
    const auto closeBox = [&widget] {
        QStringList texts;
        for (QMessageBox* box : widget.findChildren<QMessageBox*>())
            if (box->isVisible())
                texts << box->text();
        if (auto* box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget()))
            box->button(QMessageBox::Ok)->click();
        return texts.join(", ").toStdString();
    };
    EXPECT_EQ(closeBox(), "first");
    EXPECT_EQ(closeBox(), "second");
    EXPECT_EQ(closeBox(), "third");
    GUIUtil::openInTurn(new QMessageBox(QMessageBox::Warning, "Varnex Core", "fourth", QMessageBox::Ok, &widget));
    EXPECT_EQ(closeBox(), "fourth");
}

TEST(Windows, AreObscuredByOthers)
{
    QWidget widget;
    widget.setGeometry(10, 10, 300, 200);
    widget.show();
    EXPECT_FALSE(GUIUtil::isObscured(&widget));
    QWidget above;
    // The widget spans x 10 to 309 and y 10 to 209, so only its bottom right corner is covered and
    // its middle stays free.
    above.setGeometry(290, 190, 300, 200); // over one corner
    above.show();
    above.raise();
    EXPECT_TRUE(GUIUtil::isObscured(&widget));
}
