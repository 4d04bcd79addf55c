/*
 * Sends the ball and its buttons either to the screen's pointer or to the selected fixtures;
 * MovesPointer makes that choice for both. Roll reads the locks that PressButton sets, and
 * PressModeButton tells from the time between press and release whether to change over.
 */
#include "programming/keys/Trackball.h"

#include "core/ScreenLink.h"
#include "library/AttributeFamily.h"
#include "programming/SessionClass.h"

using namespace std::chrono_literals;

bool Trackball::MovesPointer(const SessionClass& session) const {
    return isForPointer_ || (session.surfaceMode & session.ScreenTakesPanelKeys) != 0;
}

void Trackball::Roll(SessionClass& session, int x, int y) const {
    if (MovesPointer(session)) return screenLink->MovePointer(x, y);
    // The division drops the remainder towards zero: a step of 3 turns by 1, and a step of 1 or -1
    // does nothing.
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
    // Worked out before the fields below are overwritten, since a release needs the time and the
    // lock flag of its press. Let go after 100 ms without a lock, the button changes over; after
    // 200 ms it doesn't.
    const bool isShort = isModeHeld_ && !hasLocked_ && now - heldSince_ < shortPress;
    // A press with Shift changes over at once and doesn't count as held, so its release does
    // nothing more.
    isModeHeld_ = isPress && !session.isShiftHeld;
    heldSince_ = now;
    hasLocked_ = false;
    if (isPress ? session.isShiftHeld : isShort) isForPointer_ = !isForPointer_;
}

Key Trackball::PressButton(const SessionClass& session, Button button, KeyEvent event) {
    const bool isPress = event == KeyEvent::Press;
    const bool isLeft = button == Button::Left;
    if (button == Button::Mode) {
        PressModeButton(session, isPress);
    } else if (MovesPointer(session)) {
        screenLink->ClickPointer(isPress);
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
