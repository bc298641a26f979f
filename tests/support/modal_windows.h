#pragma once

#include <QAbstractButton>
#include <QApplication>
#include <QMessageBox>
#include <QStringList>
#include <QTimer>

// Calls `answer(window)` once a modal window of this kind is open: whoever opens it waits until somebody closes it.
template<typename Window, typename Answer>
void WhenAsked(Answer answer)
{
    auto* const timer = new QTimer(qApp);
    QObject::connect(timer, &QTimer::timeout, timer, [timer, answer] {
        if (auto* const window = qobject_cast<Window*>(QApplication::activeModalWidget())) {
            timer->stop();
            timer->deleteLater();
            answer(*window);
        }
    });
    timer->start(1);
}

// Does something that opens message boxes, and answers each; those without such a button, with OK. Returns their texts.
template<typename Act>
QStringList AnswerBoxes(QMessageBox::StandardButton answer, Act act)
{
    QStringList texts;
    QTimer asked;
    QObject::connect(&asked, &QTimer::timeout, [&] {
        if (auto* const box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget())) {
            texts << box->text();
            box->button(box->button(answer) ? answer : QMessageBox::Ok)->click();
        }
    });
    asked.start(1);
    act();
    return texts;
}
