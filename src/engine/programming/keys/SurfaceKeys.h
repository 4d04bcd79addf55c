#pragma once

#include "programming/keys/KeyCode.h"

class SessionClass;

/// A key by which a wheel, fader or button speaks. Its value, if it has one, waits in the command line's valueX.
struct SurfaceKey {
    SessionClass& session;
    int element;  ///< the number of the wheel or button
    KeyEvent event;

    bool isPress() const { return event == KeyEvent::Press; }
};

/// Wheels and button wings speak with keys of their own. Returns the key of the command line that one stands for; None
/// when it was dealt with here.
Key TranslateSurfaceKey(SessionClass& session, Key key, KeyEvent event);

// What the kinds of keys do; the table in SurfaceKeys.cpp says which kind calls which.

// --- Cue lists, in CueListKeys.cpp. The element is the list's place, from 1; for most, 0 is the session's list. ---

/// Tells the screen which list was chosen.
Key CollectListKey(const SurfaceKey& button);
Key PressListGo(const SurfaceKey& button);
Key PressListBack(const SurfaceKey& button);
Key PressListStepForward(const SurfaceKey& button);
Key PressListStepBack(const SurfaceKey& button);
Key PressListRelease(const SurfaceKey& button);

// --- Other things that play, in PlaybackKeys.cpp ---

/// A look of the channels or of a scene; the value's second byte says which page.
Key BumpFixedLook(const SurfaceKey& button);
/// The master of a cue list of the session's group.
Key MovePlaybackFader(const SurfaceKey& fader);
Key MoveGrandMaster(const SurfaceKey& fader);
Key SetTriggerInput(const SurfaceKey& contact);
