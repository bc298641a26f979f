#pragma once

#include <QObject>

// Filters for the application object, which change what all widgets do.

namespace GUIUtil {

// Breaks tool tips with lines of more than so many characters. Qt shows them in one line, however long.
class ToolTipToRichTextFilter : public QObject
{
    Q_OBJECT

public:
    ToolTipToRichTextFilter(int nSizeThreshold, QObject* parent) : QObject(parent), sizeThreshold(nSizeThreshold) {}

    bool eventFilter(QObject* object, QEvent* event) override;

private:
    const int sizeThreshold;
};

// The mouse wheel scrolls the page, and changes a field only when the user is in it. Else who scrolls past an amount
// changes it.
class WheelNeedsFocusFilter : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    bool eventFilter(QObject* object, QEvent* event) override;
};

} // namespace GUIUtil
