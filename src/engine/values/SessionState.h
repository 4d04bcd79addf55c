#pragma once

#include <QString>
#include <array>
#include <vector>

#include "core/EngineClock.h"
#include "core/OfShow.h"
#include "core/RowTableClass.h"
#include "library/AttributeFamily.h"
#include "values/ValueSources.h"

/// What a programmer, the live or the blind one of a session, remembers of its values.
struct ProgrammerState {
    bool isChanged = false;
    std::uint32_t lastFamily = 0;  ///< of the attribute that was touched last
    Handle lastAttribute;
    Handle pickedItem;            ///< the look or cue that the operator loaded last
    bool holdsWholeItem = false;  ///< all of it was loaded, and no recording has taken any of it since
    /// The attributes that the operator has released since he loaded it. An update takes them out of it.
    RowTableClass released = RowTableClass::RangeList();
    std::uint32_t lastFixture = 0;  ///< the number of the fixture that was selected last
    /// The values that were cleared, newest first: runs of attributes with the value and the state that they had.
    std::array<RowTableClass, 4> cleared{RowTableClass::RangeList(2), RowTableClass::RangeList(2),
                                         RowTableClass::RangeList(2), RowTableClass::RangeList(2)};
};

/// What a programming session does with the values of the open show.
struct SessionStateOfShow {
    enum class HighlightMode { Off, Highlight, Lowlight };

    Handle currentBuffer = liveBuffer;
    Handle blindItem;        ///< the cue or look that is edited blind
    bool isPreview = false;  ///< keys have begun that edit, and the touch screen stays with whoever plays
    ProgrammerState live;
    ProgrammerState blind;

    HighlightMode highlightMode = HighlightMode::Off;
    bool doFlashesBlink = false;  ///< while a script flashes a fixture; else it is lit steadily
    bool isBlindEdited = false;
    bool isLearningTimecode = false;  ///< a cue that Go starts takes its trigger from the timecode
    std::vector<Handle> effects;      ///< that the session started
    Handle currentEffect;             ///< the one of them that the encoders change
    int currentEffectIndex = -1;      ///< its page of encoders; -1 before the first
    /// Values that a command put aside; the next clear brings them back.
    RowTableClass pendingRestore = RowTableClass::RangeList(2);
    std::vector<QString> recentSelections;
};

/// What the choice of values and the programmer need to know of a programming session. The session owns and fills it.
struct SessionState : OfShow<SessionStateOfShow> {
    Handle handle;
    bool isShiftHeld = false;         ///< by whoever types, on a command tile or a station; it changes typed keys
    bool isConsoleShiftHeld = false;  ///< the console's own key; it changes what is touched there
    std::int32_t manualFadeMs = 0;    ///< of values that are recalled or released
    std::int32_t manualDelayMs = 0;
    int selectionStamp = 0;
    int selectionOrder = 0;

    /// For what is touched, and for the soft keys, either key will do.
    bool IsShifted() const { return isShiftHeld || isConsoleShiftHeld; }
    bool IsBlind() const { return currentBuffer == blindBuffer || currentBuffer == blindBuffer2; }
    /// The operator sets up the next look over the stage, which shows through wherever he has set nothing.
    bool IsPinned() const { return IsBlind() && !blindItem; }
    /// The buffer that the session's values go to.
    Handle GetOutputBuffer() const { return IsBlind() ? handle : liveBuffer; }
    ProgrammerState& GetProgrammer() { return IsBlind() ? blind : live; }
    /// Remembers what the programmer did last, for the steps in which it is cleared.
    void NoteChange(Handle attribute, std::uint32_t families) {
        ProgrammerState& programmer = GetProgrammer();
        programmer.isChanged = true;
        programmer.lastAttribute = attribute;
        programmer.lastFamily = families;
        if (IsBlind()) isBlindEdited = true;
    }
    /// The operator lets go of an attribute. Whoever else takes it from the programmer doesn't note it here.
    void NoteRelease(Handle attribute) {
        ProgrammerState& programmer = GetProgrammer();
        if (programmer.pickedItem) programmer.released.AddToRanges(attribute.value());
    }
};

/// The console's own session, for which the values act; null while there is none. Guarded by the engine lock.
inline SessionState* consoleSessionState = nullptr;

/// The stage shows through this buffer.
inline bool IsPinned(Handle buffer) {
    const SessionState* const session = consoleSessionState;
    return session != nullptr && buffer == session->handle && session->IsPinned();
}
