#pragma once

#include <QString>
#include <QStringList>
#include <QTextEdit>
#include <QTimer>

// What the console has said, line by line: when, of which kind, and the text. Long replies come in portions, so that
// the windows go on meanwhile.
class ConsoleOutput : public QTextEdit
{
    Q_OBJECT

public:
    enum Category
    {
        Request = 2,
        Reply = 3,
        Error = 4,
    };

    explicit ConsoleOutput(QWidget* parent);

    void AddMessage(int category, const QString& text, bool fHtml = false);
    void Clear();

private:
    void AddNext();

    QStringList waiting; // rows in HTML
    QTimer nextTimer;
};
