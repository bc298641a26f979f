/*
 * Installs each filter on the application, as the program would, and looks at the effect on
 * ordinary widgets. Tool tips are read back right after being set, and the wheel is turned over a
 * spin box inside a scrolling page, first without and then with the focus.
 */
#include "qt/kit/event_filters.h"

#include <QApplication>
#include <QScrollArea>
#include <QScrollBar>
#include <QSpinBox>
#include <QTest>
#include <QVBoxLayout>
#include <QWheelEvent>
#include <gtest/gtest.h>

namespace {

template<typename Filter>
struct Installed
{
    template<typename... Args>
    explicit Installed(Args... args) : filter(args..., nullptr)
    {
        qApp->installEventFilter(&filter);
    }
    Filter filter;
};

QString ToolTip(const QString& text)
{
    QWidget widget;
    widget.setToolTip(text);
    return widget.toolTip();
}

void TurnWheel(QWidget& widget)
{
    const QPointF centre = widget.rect().center();
    // An angle of -120 is one notch towards the user, which means one step down.
    QWheelEvent event(centre, widget.mapToGlobal(centre.toPoint()), {}, QPoint(0, -120), Qt::NoButton, Qt::NoModifier,
                      Qt::NoScrollPhase, false);
    // Qt hands an ignored wheel event on to the parent only if it seems to come from the window
    // system. sendEvent() would reset that mark, hence the direct call of notify().
    QSpontaneKeyEvent::setSpontaneous(&event);
    qApp->notify(&widget, &event);
}

} // namespace

TEST(ToolTips, AreBrokenIntoLinesThatFitTheScreen)
{
    const Installed<GUIUtil::ToolTipToRichTextFilter> filter(20);
    EXPECT_EQ(ToolTip("exactly twenty chars"), "exactly twenty chars");
    // With the next word the first line would have 21 characters, one too many, so it breaks
    // before it.
    EXPECT_EQ(ToolTip("more than twenty <of> them"),
              "<qt style='white-space:pre'>more&nbsp;than&nbsp;twenty<br>\n&lt;of&gt;&nbsp;them</qt>");
    EXPECT_EQ(ToolTip("one line<br/>and another"), "<qt style='white-space:pre'>one line<br/>and another</qt>");
    EXPECT_EQ(ToolTip("<qt>already rich and long</qt>"), "<qt>already rich and long</qt>");
}

TEST(Wheel, ScrollsThePageAndChangesOnlyTheFieldThatOneIsIn)
{
    const Installed<GUIUtil::WheelNeedsFocusFilter> filter;
    QScrollArea page;
    auto* const contents = new QWidget;
    // Much taller than the page, so there is something to scroll.
    contents->resize(100, 2000);
    auto* const layout = new QVBoxLayout(contents);
    auto* const field = new QSpinBox;
    field->setValue(50);
    layout->addWidget(field);
    page.setWidget(contents);
    page.resize(200, 100);
    page.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&page));
    // Takes the focus off the spin box, which may have received it when the window opened.
    page.setFocus();

    TurnWheel(*field);
    EXPECT_EQ(field->value(), 50);
    EXPECT_GT(page.verticalScrollBar()->value(), 0);
    field->setFocus();
    TurnWheel(*field);
    EXPECT_EQ(field->value(), 49);
}
