#pragma once

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QThread>

/// Serves the GUI thread's events until another thread or program has made something so; false when it never does.
template <class Condition>
bool WaitFor(const Condition& condition, int patienceMs = 30000) {
    for (const QDeadlineTimer end(patienceMs); !condition(); QThread::msleep(2)) {
        if (end.hasExpired()) return false;
        QCoreApplication::processEvents();
    }
    return true;
}
