/*
 * Adds numbered frames to a layout and takes them away when their buttons are clicked. Add and
 * Remove both end in Update, which renumbers the labels and shows or hides the area. Fields that
 * hide what is typed are wiped before their frame goes, and again for the remaining frames when
 * the list ends.
 */
#include "qt/tools/frame_list.h"

#include "qt/kit/secret_fields.h"

#include <QFrame>
#include <QHBoxLayout>
#include <QIcon>
#include <QLabel>
#include <QLineEdit>
#include <QScrollArea>
#include <QToolButton>
#include <QVBoxLayout>

#include <utility>

namespace {

void WipePasswords(const QFrame& frame)
{
    // Searches all descendants, so Add need not be told which fields are secret.
    for (QLineEdit* field : frame.findChildren<QLineEdit*>())
        if (field->echoMode() == QLineEdit::Password)
            GUIUtil::WipeSecret(*field);
}

} // namespace

FrameList::FrameList(Kind kindIn, QVBoxLayout& listIn, QScrollArea& areaIn, QWidget& previousIn)
    : kind(std::move(kindIn)), list(listIn), area(areaIn), previous(previousIn)
{
    Update();
}

FrameList::~FrameList()
{
    // The frames must still exist here. A window that has the list as a member meets this, since
    // its members go before Qt deletes its children.
    for (const QFrame* frame : frames)
        WipePasswords(*frame);
}

QFrame& FrameList::Add(std::initializer_list<QWidget*> fields)
{
    auto* const frame = new QFrame;
    frame->setObjectName(kind.frame);
    frame->setFrameShape(QFrame::StyledPanel);
    frame->setFrameShadow(QFrame::Raised);
    frame->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    auto* const label = new QLabel;
    label->setObjectName(kind.label);
    auto* const button = new QToolButton;
    button->setObjectName(kind.deleteButton);
    button->setIcon(QIcon(":/icons/remove"));
    QObject::connect(button, &QToolButton::clicked, frame, [this, frame] { Remove(frame); });

    auto* const row = new QHBoxLayout(frame);
    row->setContentsMargins(6, 6, 6, 6);
    row->addWidget(label);
    for (QWidget* field : fields)
        row->addWidget(field);
    row->addWidget(button);
    // There must be at least one field, or this reads past the list.
    row->setStretchFactor(*fields.begin(), 1);

    // Found before the new frame joins the list, or back() would be the new one.
    QWidget* last = frames.empty() ? &previous : frames.back()->findChild<QWidget*>(kind.deleteButton);
    list.addWidget(frame);
    frames << frame;
    // Runs after addWidget, since Qt orders only widgets of the same window. With fields A and B
    // after P, the Tab key goes from P to A, to B, to the button.
    for (QWidget* field : fields)
        if (field->focusPolicy() != Qt::NoFocus)
            QWidget::setTabOrder(std::exchange(last, field), field);
    QWidget::setTabOrder(last, button);
    Update();
    // It has its place once Qt has laid it out.
    QMetaObject::invokeMethod(frame, [this, frame] { area.ensureWidgetVisible(frame); }, Qt::QueuedConnection);
    return *frame;
}

void FrameList::Remove(QFrame* frame)
{
    // Taken out first, so that neither Update nor the destructor touches a frame that is about to
    // be deleted.
    frames.removeOne(frame);
    list.removeWidget(frame);
    WipePasswords(*frame);
    frame->hide();
    frame->deleteLater(); // its button is still being clicked
    Update();
}

void FrameList::Update()
{
    // When the second of three goes, the third becomes number 2.
    for (int i = 0; i < frames.size(); ++i)
        frames[i]->findChild<QLabel*>(kind.label)->setText(kind.number.arg(i + 1));
    area.setHidden(kind.fHiddenWhenEmpty && frames.empty());
}
