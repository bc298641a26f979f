#pragma once

#include <QApplication>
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
