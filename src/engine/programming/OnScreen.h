#pragma once

#include <QGuiApplication>
#include <utility>

/// Does something soon with what belongs to the GUI thread: the pointer, the windows, the bell. A console without a
/// screen has none of them.
template <class Act>
void OnScreen(Act&& act) {
    if (qobject_cast<QGuiApplication*>(QCoreApplication::instance()) == nullptr) return;
    QMetaObject::invokeMethod(QCoreApplication::instance(), std::forward<Act>(act), Qt::QueuedConnection);
}
