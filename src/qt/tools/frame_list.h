#pragma once

#include <QList>
#include <QString>

#include <initializer_list>

class QFrame;
class QScrollArea;
class QVBoxLayout;
class QWidget;

// A list of fields that the user makes longer and shorter: frames with a number, what he fills in, and a button that
// takes the frame away. The window owns them.
class FrameList
{
public:
    struct Kind
    {
        QString frame, label, deleteButton; // the names of these widgets
        QString number;                     // the text of the label, with "%1" for the place in the list
        bool fHiddenWhenEmpty = false;      // the area
    };
    // The Tab key comes to the first frame after `previous`.
    FrameList(Kind kindIn, QVBoxLayout& listIn, QScrollArea& areaIn, QWidget& previousIn);
    ~FrameList(); // wipes the passwords; so does each frame that goes
    FrameList(const FrameList&) = delete;

    const QList<QFrame*>& GetFrames() const { return frames; }
    // Takes these widgets, for what stands between label and button. The first one gets the room that is left.
    QFrame& Add(std::initializer_list<QWidget*> fields);

private:
    void Remove(QFrame* frame);
    void Update();

    const Kind kind;
    QVBoxLayout& list;
    QScrollArea& area;
    QWidget& previous;
    QList<QFrame*> frames;
};
