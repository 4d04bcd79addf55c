/*
 * Turns ball movement and button presses either into mouse pointer input or into changes to the
 * selected fixtures. MovesPointer makes that choice for both Roll and PressButton, from the
 * session's surface mode and a flag that the mode button toggles. PressButton handles some presses
 * itself and returns Key::None; for others it returns a key for the caller. While the mode button
 * is held, the other buttons toggle the locks that Roll obeys.
 */
#include "programming/Trackball.h"

#include <QCursor>
#include <QMouseEvent>
#include <QWindow>

#include "library/AttributeFamily.h"
#include "programming/OnScreen.h"
#include "programming/SessionClass.h"

using namespace std::chrono_literals;

namespace {
void Click(bool isPress) {
    const QPoint place = QCursor::pos();
    QWindow* const window = QGuiApplication::topLevelAt(place);
    if (window == nullptr) return;
    const auto type = isPress ? QEvent::MouseButtonPress : QEvent::MouseButtonRelease;
    QCoreApplication::postEvent(window, new QMouseEvent(type, window->mapFromGlobal(place), place, Qt::LeftButton,
                                                        isPress ? Qt::LeftButton : Qt::NoButton, Qt::NoModifier));
}
}  // namespace

bool Trackball::MovesPointer(const SessionClass& session) const {
    return isForPointer_ || (session.surfaceMode & session.ScreenTakesPanelKeys) != 0;
}

void Trackball::Roll(SessionClass& session, int x, int y) const {
    if (MovesPointer(session)) return OnScreen([x, y] { QCursor::setPos(QCursor::pos() + QPoint(x, y)); });
    // Integer division drops the remainder, and none is kept: a roll of 3 gives 1, a roll of 1
    // gives nothing.
    const int pan = x / 2;
    const int tilt = y / 2;
    if (pan == 0 && tilt == 0) return;
    session.GetProgrammer().commandLine.HandleKey(Key::FinishValue);
    if (pan != 0 && !isPanLocked_) AdjustSelectedAttribute(session, panId, pan, session.isShiftHeld);
    if (tilt != 0 && !isTiltLocked_) AdjustSelectedAttribute(session, tiltId, tilt, session.isShiftHeld);
}

void Trackball::PressModeButton(const SessionClass& session, bool isPress) {
    constexpr auto shortPress = 166ms;
    const EngineTime now = GetEngineTimeMs();
    // Has to be worked out before the fields below are overwritten, since it judges the hold that
    // ends now.
    const bool isShort = isModeHeld_ && !hasLocked_ && now - heldSince_ < shortPress;
    isModeHeld_ = isPress && !session.isShiftHeld;
    heldSince_ = now;
    hasLocked_ = false;
    // With shift the press toggles at once and doesn't count as held, so its release can't toggle
    // back.
    if (isPress ? session.isShiftHeld : isShort) isForPointer_ = !isForPointer_;
}

Key Trackball::PressButton(const SessionClass& session, Button button, KeyEvent event) {
    const bool isPress = event == KeyEvent::Press;
    const bool isLeft = button == Button::Left;
    if (button == Button::Mode) {
        PressModeButton(session, isPress);
    } else if (MovesPointer(session)) {
        OnScreen([isPress] { Click(isPress); });
    } else if (isPress && isModeHeld_) {
        bool& isLocked = isLeft ? isPanLocked_ : isTiltLocked_;
        isLocked = !isLocked;
        hasLocked_ = true;
    } else if (isPress && session.isShiftHeld) {
        return isLeft ? Key::Previous : Key::Next;
    } else if (isPress) {
        return isLeft ? Key::PreviousFixture : Key::PreviousFixture + 1;
    }
    return Key::None;
}
