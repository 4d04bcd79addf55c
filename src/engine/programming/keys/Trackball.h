#pragma once

#include "core/EngineClock.h"
#include "programming/keys/KeyCode.h"

class SessionClass;

/// The trackball of a surface, with its three buttons. It turns the pan and tilt of the selected fixtures, and its left
/// and right buttons step through the fixtures; or both are a mouse. A short press of the mode button, or one with
/// Shift, changes between the two; while it is held, the left and right buttons lock pan and tilt. Guarded by the
/// engine lock.
class Trackball {
  public:
    enum class Button { Left = 1, Right, Mode };

    void Roll(SessionClass& session, int x, int y) const;
    /// Returns the key that the button stands for, if any.
    Key PressButton(const SessionClass& session, Button button, KeyEvent event);

  private:
    void PressModeButton(const SessionClass& session, bool isPress);
    bool MovesPointer(const SessionClass& session) const;

    bool isForPointer_ = false;
    bool isPanLocked_ = false;
    bool isTiltLocked_ = false;
    bool isModeHeld_ = false;
    bool hasLocked_ = false;  ///< since the mode button is held
    EngineTime heldSince_;
};
