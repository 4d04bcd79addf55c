#pragma once

#include <QKeyEvent>

/// Watches the Shift key while the program starts, as a filter of the application's events. It takes no event.
class KeyHelper : public QObject {
  public:
    using QObject::QObject;

    bool isShiftHeld() const { return isShiftHeld_; }

    bool eventFilter(QObject*, QEvent* event) override {
        const bool isKey = event->type() == QEvent::KeyPress || event->type() == QEvent::KeyRelease;
        if (isKey && static_cast<QKeyEvent*>(event)->key() == Qt::Key_Shift) {
            isShiftHeld_ = event->type() == QEvent::KeyPress;
        }
        return false;
    }

  private:
    bool isShiftHeld_ = false;
};
