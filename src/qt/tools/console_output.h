#pragma once

#include <QString>
#include <QTextEdit>
#include <QTimer>

#include <deque>

// What the console has said: when, of which kind, and the text. Long replies come in portions, so that the windows go
// on meanwhile.
class ConsoleOutput : public QTextEdit
{
    Q_OBJECT

public:
    enum Category
    {
        Request,
        Reply,
        Error,
    };

    explicit ConsoleOutput(QWidget* parent);

    void AddMessage(Category category, const QString& text, bool fHtml = false);
    void Clear();

private:
    struct Message
    {
        QString style;
        QString text;
        bool fHtml;
        int nShown = 0; // of the text
    };

    void AddPortion();

    std::deque<Message> waiting; // the first may be shown in part
    QTimer nextTimer;
};
