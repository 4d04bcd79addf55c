/*
 * Hands the engine's calls over to the GUI thread: each method queues a lambda on this object and
 * returns without waiting for it, and the event loop later runs the lambda, which acts or emits a
 * signal.
 */
#include "bramble_ui/screen/QueuedScreenLink.h"

#include <QApplication>
#include <QCursor>
#include <QMouseEvent>
#include <QWindow>

namespace {
void click(bool isPress) {
    // The position is read when the lambda runs, so pointer moves queued earlier already count.
    const QPoint place = QCursor::pos();
    QWindow* const window = QGuiApplication::topLevelAt(place);
    if (window == nullptr) return;
    const auto type = isPress ? QEvent::MouseButtonPress : QEvent::MouseButtonRelease;
    QCoreApplication::postEvent(window, new QMouseEvent(type, window->mapFromGlobal(place), place, Qt::LeftButton,
                                                        isPress ? Qt::LeftButton : Qt::NoButton, Qt::NoModifier));
}
}  // namespace

void QueuedScreenLink::Beep() {
    queue([] { QApplication::beep(); });
}

void QueuedScreenLink::MovePointer(int x, int y) {
    queue([x, y] { QCursor::setPos(QCursor::pos() + QPoint(x, y)); });
}

void QueuedScreenLink::ClickPointer(bool isPress) {
    queue([isPress] { click(isPress); });
}

void QueuedScreenLink::ShowPowerPanel() {
    queue([this] { emit powerPanelRequested(); });
}

void QueuedScreenLink::RequestScreenShot() {
    queue([this] { emit screenShotRequested(); });
}

void QueuedScreenLink::PlaylistsReleased() {
    queue([this] { emit playlistsReleased(); });
}

void QueuedScreenLink::DomainChanged(const QString& name) {
    // The name is captured by value, since the caller's string may be gone when the lambda runs.
    queue([this, name] { emit domainChanged(name); });
}

void QueuedScreenLink::QuillnetOffsetWritten(int offset) {
    queue([this, offset] { emit quillnetOffsetWritten(offset); });
}
