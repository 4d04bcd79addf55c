#pragma once

#include <cstdint>
#include <map>
#include <mutex>
#include <vector>

#include "core/MessageLogClass.h"
#include "programming/EncoderCommands.h"
#include "programming/EncoderPages.h"
#include "programming/HeldBefore.h"
#include "programming/keys/Trackball.h"
#include "programming/line/CmdLineClass.h"
#include "programming/softkeys/SoftKeysClass.h"
#include "values/SessionState.h"

class CueListClass;
class FixtureClass;
class LookPageClass;
class RunItemWithAttributesClass;
struct ButtonWingPage;
struct EffectParameterDescriptor;

// The modes in which a session works on something else than values. One of them is then its current buffer, in place of
// the live, blind or look buffer.
inline constexpr Handle outputPatchMode(0x01003001);
inline constexpr Handle fixturePatchMode(0x01003002);
inline constexpr Handle variablesMode(0x0100300D);
inline constexpr Handle timeEventsMode(0x0100300F);
inline constexpr Handle routingMode(0x0100301D);

/// What commands tell the operator of the item that they are about, beside the line itself.
struct CommandFeedback {
    QString heading;
    QString summary;
    QString target;
};

/// The kinds of values that a look page or command is meant for, a letter each: "IPC"; or "All" or "Empty".
QString FormatFamilyFlags(std::uint8_t families);

struct ProgrammerBlockOfShow {
    std::vector<Handle> savedSelection;  ///< the fixtures that were selected when the command began
    /// Something was done with the selection; the next one takes its place.
    bool isSelectionFinished = false;
    std::uint8_t encoderFamily = 0;  ///< of the attributes on the encoders
    EncoderKeys encoders;
    CommandFeedback feedback;

    Handle recordedItem;                ///< on stage by a typed command, since an item was loaded last
    Handle cueAtRecording;              ///< on stage in its playlist then, when that item is a cue
    std::optional<Handle> cueAtUpdate;  ///< on stage when the picked item was updated last, if it was
    HeldBefore heldBefore;              ///< the picked item was loaded, or that one recorded
    bool isItemLoaded = false;          ///< the picked item is only looked at: its values are no changes
    bool holdsTracked = false;          ///< what the picked cue has from earlier ones was loaded too
};

/// What a session has twice, for its work on stage and for its blind work.
struct ProgrammerBlock : OfShow<ProgrammerBlockOfShow> {
    explicit ProgrammerBlock(SessionClass& session) : commandLine(session) {}

    CmdLineClass commandLine;
    KeyMemory keys;
    EngineTime effectKeyReleased;
};

/// What a session is occupied with in the open show.
struct SessionOfShow {
    enum class EntryMode { Level, Time };  ///< what a number without a keyword means

    EntryMode entryMode = EntryMode::Level;
    bool isEditingEffects = false;
    const EffectParameterDescriptor* currentEffectParameter = nullptr;  ///< that a value is typed for

    std::map<std::uint8_t, Handle> palettePages;  ///< the page last used for each family of attributes
    std::vector<Handle> palettes;  ///< the looks of the page that the palette keyword names, the best match first

    Handle currentCueList;
    Handle selectedCue;     ///< by View; Goto and Delete mean it when no number is typed
    int currentPart = -1;   ///< of cues, when none is typed: 1 is A, -1 all
    int playbackGroup = 0;  ///< of the cue lists on the playback faders
    Handle editedLook;
    Handle lookEditPage;      ///< the page of that look
    Handle panelPage;         ///< the look page on the panel's buttons; none: the first
    int panelPageOffset = 0;  ///< the looks of that page before the first button
    Handle currentVariablePage;
    Handle currentVariable;
    Handle currentTimeEventPage;
    Handle currentTimeEvent;
    std::uint32_t currentAttribute = 0;  ///< the id of the one that the encoders touched last

    EncoderFan fan;
    Trackball trackball;
    bool isFanning = false;             ///< the encoders spread their attributes over the selection
    EngineTime lastRemDim;              ///< when the other lights were dimmed last
    bool flashesWhilePatching = false;  ///< so that somebody at the lamps sees which ones are meant

    bool isWingSelecting = true;  ///< the button wing selects fixtures in place of playing looks
    int wingFixturePage = 0;      ///< its buttons are the fixtures from this hundred on
    int wingBank = 1;             ///< of the looks that the small wing shows
};

/// One programming session: the state of one control surface while an operator programs the show. Guarded by the
/// engine lock, but for the queue of keys, to which every thread may add.
class SessionClass : public OfShow<SessionOfShow> {
  public:
    /// What becomes of the keys of the surface.
    enum SurfaceMode : std::uint32_t {
        ScreenTakesAllKeys = 1,
        ScreenTakesPanelKeys = 2,
        PanelKeysActToo = 8,
    };

    explicit SessionClass(Handle handle);

    /// The programmer that the operator works with.
    ProgrammerBlock& GetProgrammer() { return state.IsBlind() ? blind : live; }

    bool IsEditingLook() const { return state.currentBuffer == lookEditBuffer || state.currentBuffer == blindBuffer2; }
    /// Occupies the session with something else; what was being typed goes. But a half typed "Record" outlives the pin
    /// that comes or goes: the rest, "Cue 5 Enter", would bring up cue 5.
    void SwitchMode(Handle mode);

    // --- Cues and looks ---

    /// The current cue list, else the first one; null when the show has none.
    CueListClass* GetCueList() const { return FindCueList(currentCueList); }
    static CueListClass* FindCueList(Handle wanted);
    /// Whoever starts, asserts or pauses a list by hand works with it from then on: Record and Goto mean it.
    void WorkWith(const CueListClass& list);
    /// The cue or look that Update means from now on; it was just loaded.
    void PickItem(Handle item, bool isWhole = false);
    /// On stage, Update means this one from now on. Palettes and groups serve the item that the operator works on.
    void NoteRecorded(const RunItemWithAttributesClass& item);
    /// What Update means without a number: what was loaded or recorded last, as long as the programmer has any of it.
    /// None once the playlist has gone on from a recorded cue: then Update means the present one.
    Handle FindItemToUpdate() const;
    /// The programmer's values were recorded; the screen hears of it.
    void NoteRecording();

    // --- Codes for the screen; dropped when too many wait already ---

    void QueueKey(std::uint32_t code);
    void QueueKey(Key key, KeyEvent event);
    /// Adds the steps to those of the same wheel that still wait.
    void QueueWheelMove(int wheel, int steps);
    std::vector<std::uint32_t> TakeKeys();

    // --- The selection ---

    /// Puts the selected fixtures before the other recent selections, if they changed since the last time.
    void RememberSelection();
    /// Notes the selected fixtures as those that a command begins with.
    void SaveSelection();
    /// Ends a selection that something was done with; false when nothing was.
    bool EndFinishedSelection();
    /// The same, and frees the command line.
    void BeginNewSelection();
    /// The first selected fixture, or the first of those that have a type, if possible one with something for the
    /// encoders; null when there is none. Costs little while the selection stays, for it is asked after every key.
    FixtureClass* FindSelectedFixture();
    FixtureClass* FindSelectedFixtureWithType();

    // --- Pages ---

    /// The page whose looks the operator calls by number, or null.
    LookPageClass* GetLookPage() const;
    int GetButtonWingPage(int wing) const;
    /// A page that the show doesn't have is its first.
    void SetButtonWingPage(int wing, int page);
    /// The entry of the show's list that the wing is on, or null.
    ButtonWingPage* FindButtonWingPage(int wing);

    /// Ends with the last effect that the session runs.
    bool IsEffectEditActive() {
        if (state.effects.empty()) isEditingEffects = false;
        return isEditingEffects;
    }

    SessionState state;
    MessageLogClass messageLog;
    ProgrammerBlock live{*this};
    ProgrammerBlock blind{*this};
    SoftKeysClass softKeys{*this};

    std::uint32_t surfaceMode = 0;
    bool& isShiftHeld = state.isShiftHeld;
    bool isSecondModifierHeld = false;
    bool isMacroActing = false;          ///< keys and scripts come from a macro that something in the show started
    bool isLocked = false;               ///< hears nothing but the keys that unlock it
    std::vector<Key> heldKeys;           ///< went down while it was not locked, and are heard going up all the same
    bool areDigitsVariableKeys = false;  ///< a digit was pressed with Shift, and such a key is still down
    std::uint32_t heldVariables = 0;     ///< a bit for each whose digit is down
    int panelButtonCount = 24;

  private:
    /// Where the last search of the selection ended.
    struct FoundFixtures {
        std::array<int, 2> stamps{};  ///< of the selection and the patch
        Handle buffer;
        Handle first;
        Handle firstWithType;
    };
    const FoundFixtures& FindSelectedFixtures();

    struct Remembered {
        FoundFixtures found;
        std::array<int, 4> buttonWingPages{};
        std::pair<Handle, int> selection;  ///< the buffer, and the selection stamp at that time
    };
    OfShow<Remembered> remembered_;
    std::mutex keyMutex_;
    std::vector<std::uint32_t> keys_;
};

/// As long as one lives, Shift counts as released: for keys that are typed in the operator's place.
class [[nodiscard]] ShiftReleased {
  public:
    explicit ShiftReleased(SessionClass& session)
        : session_(session), wasHeld_(std::exchange(session.isShiftHeld, false)) {}
    ~ShiftReleased() { session_.isShiftHeld = wasHeld_; }
    ShiftReleased(const ShiftReleased&) = delete;
    ShiftReleased& operator=(const ShiftReleased&) = delete;

  private:
    SessionClass& session_;
    bool wasHeld_;
};
