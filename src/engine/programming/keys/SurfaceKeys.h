#pragma once

#include "core/Handle.h"
#include "programming/keys/KeyCode.h"

class CueListClass;
class SessionClass;

/// A key that a wheel, fader or button of a surface sends.
struct SurfaceKey {
    SessionClass& session;
    int element;  ///< the number of the wheel or button
    KeyEvent event;
    std::int32_t value;

    bool isPress() const { return event == KeyEvent::Press; }
    /// The first byte of the value is where a fader stands, the second which of the fixed look pages is meant.
    int GetPosition() const { return value & 0xFF; }
    int GetPagePlace() const { return value >> 8 & 0xFF; }
};

/// Wheels and button wings send keys of their own. Returns the key of the command line that one stands for; None when
/// it was dealt with here.
KeyStroke TranslateSurfaceKey(SessionClass& session, const KeyStroke& stroke);
/// Go, Back, a blackout, the button of a memory, a fader or a contact. It may be pressed while somebody else types, and
/// leaves his line alone.
bool IsPlayKey(Key key);

// What the kinds of keys do; the table in SurfaceKeys.cpp says which kind calls which.

// --- Cue lists, in CueListKeys.cpp. The element is the list's place, from 1; for most, 0 is the session's list. ---

/// Tells the screen which list was chosen.
Key CollectListKey(const SurfaceKey& button);
Key PressListGo(const SurfaceKey& button);
Key PressListBack(const SurfaceKey& button);
Key PressListStepForward(const SurfaceKey& button);
Key PressListStepBack(const SurfaceKey& button);
Key PressListRelease(const SurfaceKey& button);

/// The playback panel has a column for each cue list of the session's group: a fader, and a button in each row.
inline constexpr int playbackCount = 12;
enum class PlaybackRow { Flash, Choose, HaltOrBack, Go };
void PlayListByButton(const SurfaceKey& button, PlaybackRow row, CueListClass& list);
/// What a list's master names as the one who moves it.
constexpr Handle SourceOfPlayback(int element) { return Handle(0x09000014 + static_cast<std::uint32_t>(element)); }

// --- The panels for looks, in PanelKeys.cpp ---

Key PressLookPanelButton(const SurfaceKey& button);
/// Belongs to the look that the fader above it moves.
Key PressFirstRowButton(const SurfaceKey& button);
/// A page button where the playbacks are masters of looks.
Key PressPlaybackButton(const SurfaceKey& button, PlaybackRow row);
Key MovePageFader(const SurfaceKey& fader);
/// A page fader or a channel's, as the operator has chosen.
Key MoveWingFader(const SurfaceKey& fader);
Key MoveFixedPageFader(const SurfaceKey& fader);
/// The time of the cross faders.
Key MoveRateFader(const SurfaceKey& fader);
/// The master of the channels or of a scene.
Key MoveCrossFader(const SurfaceKey& fader);
/// The master of the page that the wing's faders move.
Key MoveButtonPageMaster(const SurfaceKey& fader);

// --- Other things that play, in PlaybackKeys.cpp ---

/// A look of the channels or of a scene; the value's second byte says which page.
Key BumpFixedLook(const SurfaceKey& button);
/// The master of a cue list of the session's group; a page fader where the playbacks are masters of looks.
Key MovePlaybackFader(const SurfaceKey& fader);
Key MoveGrandMaster(const SurfaceKey& fader);
Key SetTriggerInput(const SurfaceKey& contact);
