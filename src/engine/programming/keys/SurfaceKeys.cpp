/*
 * Turns the codes of the surface's buttons, faders and wheels into keys for the line, or acts on
 * them at once. TranslateSurfaceKey splits a code into group, kind and element, finds the kind in
 * surfaceKeys and puts the handler's key in place of the old one, with Key::None when the work is
 * done. A wheel first tries the encoders, then leaves the turn to the screen or types a level on
 * the line. Modes, banks and pages live in the session, but wingRange is shared by all sessions.
 * IsPlayKey reads the same codes without the table, so the two must be kept in step.
 */
#include "programming/keys/SurfaceKeys.h"

#include <algorithm>
#include <cstdlib>

#include "programming/EffectEditing.h"
#include "programming/SessionClass.h"
#include "records/ShowSettings.h"
#include "values/FixtureClass.h"
#include "values/FixtureSelection.h"

namespace {
// Upper 16 bits of a surface key's code; below them come 8 bits of kind and 8 bits of element.
// Code 0x14321103 is kind 0x11, element 3, and goes to PressWingButton.
constexpr std::uint32_t surfaceGroup = 0x1432;
constexpr std::uint32_t contacts = 0x16;  ///< the kind of the trigger inputs' keys

// --- Wheels ---

enum class Wheel { Intensity, Attribute };

/// Whether a wheel that turns no encoder changes levels on the command line; the screen takes it otherwise.
bool TypesLevels(const SessionClass& session, const CmdLineClass& line, Wheel kind) {
    const Handle mode = session.state.currentBuffer;
    if ((session.surfaceMode & session.ScreenTakesPanelKeys) != 0 ||
        session.entryMode == SessionClass::EntryMode::Time) {
        return false;
    }
    // In the two patch modes the intensity wheel types nothing, and the attribute wheel only adds
    // to a command that has been begun.
    if (mode == outputPatchMode || mode == fixturePatchMode)
        return kind == Wheel::Attribute && !line.IsEmptyOrExecuted();
    // Elsewhere there must be something to act on: a line with content or a selected fixture.
    return !line.IsEmpty() || !GetSelectedFixtures(session.state.GetOutputBuffer()).empty();
}

/// The encoders that a wheel turns, a bit for each. The first wheel turns those whose keys are held.
int FindEncoders(const SurfaceKey& wheel) {
    constexpr int encoderCount = 4;
    // Element 0 has no encoder of its own and takes the mask of held ones, which may be 0. Element
    // 3 gives 1 << 2 = 4, and an element above 4 gives no encoder.
    if (wheel.element == 0) return wheel.session.GetProgrammer().encoders.held;
    return wheel.element <= encoderCount ? 1 << (wheel.element - 1) : 0;
}

/// False when the encoders hold no attribute, or are the screen's.
bool TurnEncoders(SessionClass& session, int encoders, int steps) {
    const Handle mode = session.state.currentBuffer;
    // Both refusals come before anything is changed, so TurnWheel can still hand the turn to the
    // screen.
    if ((session.surfaceMode & session.ScreenTakesPanelKeys) != 0) return false;
    if (mode == outputPatchMode || mode == fixturePatchMode) return false;
    bool isTurned = false;
    EffectsClass* const effect = FindEditedEffect(session);
    // Runs until no higher bit is left: a mask of binary 101 visits encoders 0, 1 and 2, and 1 is
    // skipped.
    for (int encoder = 0; encoders >> encoder != 0; ++encoder) {
        if (effect != nullptr && (encoders >> encoder & 1) != 0) {
            effect->AdjustParameterByEncoder(GetEffectSlot(session, encoder), steps, session.isShiftHeld);
            ProgrammerBlock& programmer = session.GetProgrammer();
            // An edited effect takes the turn in place of the attributes. What was typed is
            // dropped here, not finished as it is for an attribute.
            programmer.commandLine.Clear();
            programmer.isSelectionFinished = session.isEditingEffects = isTurned = true;
            continue;
        }
        // An encoder that is not in the mask gets 0 just like one without an attribute, so one
        // test skips both.
        const std::uint32_t attribute = (encoders >> encoder & 1) == 0 ? 0 : GetEncoderAttribute(session, encoder);
        if (attribute == 0) continue;
        // Sent once, ahead of the first change, so that a typed value is complete before the
        // attribute moves.
        if (!isTurned) session.GetProgrammer().commandLine.HandleKey(Key::FinishValue);
        isTurned = true;
        if (session.isFanning) {
            session.fan.Turn(session, attribute, steps, session.isShiftHeld);
        } else {
            AdjustSelectedAttribute(session, attribute, steps, session.isShiftHeld);
        }
    }
    return isTurned;
}

Key TurnWheel(const SurfaceKey& wheel, Wheel kind, int steps) {
    constexpr int farthestTurn = 1000;  // scripts turn wheels by any number
    SessionClass& session = wheel.session;
    CmdLineClass& line = session.GetProgrammer().commandLine;
    const int encoders = FindEncoders(wheel);
    // A release and a turn of no steps have no effect.
    if (steps == 0 || !wheel.isPress()) return Key::None;
    steps = std::clamp(steps, -farthestTurn, farthestTurn);
    if (TurnEncoders(session, encoders, steps)) return Key::None;
    // Levels are typed only for a wheel that stands for no encoder. One whose encoders hold no
    // attribute goes to the screen, even with fixtures selected.
    if (encoders != 0 || !TypesLevels(session, line, kind)) {
        session.QueueWheelMove(wheel.element, steps);
        return Key::None;
    }
    line.HandleKey(Key::FinishValue);
    if (session.isFanning) {
        session.fan.Turn(session, intensityId, steps, session.isShiftHeld);
        return Key::None;
    }
    // Read before the guard below lifts Shift; afterwards it would no longer show.
    const bool isFine = session.isShiftHeld;
    const ShiftReleased shiftReleased(session);
    // The turn is typed as an operator would enter it. Five steps down become Down, 0, 5, Enter;
    // with Shift they become Down, 0, Point, 5, Enter, which is half a unit.
    line.HandleKey(steps > 0 ? Key::Up : Key::Down);
    const int size = std::abs(steps);
    if (isFine) {  // tenths
        // 23 fine steps give 23 / 10 = 2 and 23 % 10 = 3, typed as 2.3.
        line.TypeNumber(size / 10);
        line.HandleKey(Key::Point);
        line.TypeNumber(size % 10);
    } else {
        line.HandleKey(Key::Digit0);  // a single digit would mean tens
        line.TypeNumber(size);
    }
    line.HandleKey(Key::Enter);
    return Key::None;
}

Key TurnIntensityWheel(const SurfaceKey& wheel) {
    // Only the low 8 bits count here, read as a signed number: 0xFF is one step back. The
    // attribute wheel uses its value whole.
    return TurnWheel(wheel, Wheel::Intensity, static_cast<std::int8_t>(wheel.value));
}
Key TurnAttributeWheel(const SurfaceKey& wheel) { return TurnWheel(wheel, Wheel::Attribute, wheel.value); }

// --- The trackball ---

Key RollTrackball(const SurfaceKey& ball) {
    const std::int32_t way = ball.value;
    if (ball.isPress()) {
        // One value holds both directions as signed 16-bit halves: 0x0001FFFF rolls by 1 and by
        // -1.
        ball.session.trackball.Roll(ball.session, static_cast<std::int16_t>(way >> 16), static_cast<std::int16_t>(way));
    }
    return Key::None;
}
Key PressTrackballButton(const SurfaceKey& button) {
    // Checked before the element is turned into the Button type. Releases are passed on too, with
    // their event.
    if (button.element < 1 || button.element > 3) return Key::None;
    return button.session.trackball.PressButton(button.session, Trackball::Button{button.element}, button.event);
}

// --- The wing of a hundred buttons ---

/// Buttons that are pressed while another one is held select all fixtures from that one on. There is one such wing,
/// whoever programs with it.
struct WingRange {
    int heldButton = 0;  ///< 0: none
    // Number of the fixture where the range starts; it stays fixed while the button is held.
    int firstFixture = 0;
    // Decided by the first button and kept for the whole range.
    bool isDeselecting = false;
} wingRange;

FixtureClass* FindFixture(int number) {
    return fixturePool == nullptr ? nullptr : fixturePool->GetFixture(static_cast<std::uint32_t>(number));
}

Key SelectByButton(const SurfaceKey& button) {
    SessionClass& session = button.session;
    const Handle buffer = session.state.GetOutputBuffer();
    // Page 2 and button 5 give fixture 205.
    const int number = session.wingFixturePage * 100 + button.element;
    FixtureClass* const fixture = FindFixture(number);
    // The screen is told of the button, the fixture's handle and its number, queued in this order
    // and for the release too. The selection below is still carried out.
    if (fixture != nullptr && (session.surfaceMode & session.ScreenTakesPanelKeys) != 0) {
        session.QueueKey(Key::LookButton1 + (button.element - 1), button.event);
        session.QueueKey(fixture->handle.value());
        session.QueueKey(static_cast<std::uint32_t>(number));
    }
    if (!button.isPress()) {
        // Only the release of the button that began the range ends it; the others may be let go
        // freely.
        if (wingRange.heldButton == button.element) wingRange.heldButton = 0;
        return Key::None;
    }
    // With no button held, this one begins a new selection and a range that so far holds just
    // itself. If its fixture is selected at that point, the range deselects.
    if (wingRange.heldButton == 0) {
        session.BeginNewSelection();
        wingRange = {button.element, number,
                     fixture != nullptr && fixture->TestSelectFlags(buffer, ValueFlag::Selected)};
    }
    const int step = number < wingRange.firstFixture ? -1 : 1;
    // Both ends are included and the range may run backwards: with 5 held, pressing 3 goes through
    // 5, 4 and 3 and stops at 2. The first button passes through here once, with its own number at
    // both ends.
    for (int n = wingRange.firstFixture; n != number + step; n += step) {
        FixtureClass* const inRange = FindFixture(n);
        // Numbers without a fixture are gaps in the range and do not end it.
        if (inRange == nullptr) continue;
        wingRange.isDeselecting ? inRange->Deselect(buffer) : inRange->Select(buffer);
    }
    return Key::None;
}

Key PressWingButton(const SurfaceKey& button) {
    constexpr int buttonCount = 100;
    constexpr int functionKeys = 12;
    SessionClass& session = button.session;
    if (button.element < 1 || button.element > buttonCount + functionKeys) return Key::None;
    if (button.element <= buttonCount) {
        // Buttons 1 to 100 become LookButton1 + 0 to + 99, which is the run that the
        // PressLookButton row in ownKeys covers.
        return session.isWingSelecting ? SelectByButton(button) : Key::LookButton1 + (button.element - 1);
    }
    const int function = button.element - buttonCount;
    // The first function key switches the hundred buttons between looks and fixtures, on the press
    // only.
    if (function == 1) {
        if (button.isPress()) session.isWingSelecting = !session.isWingSelecting;
        return Key::None;
    }
    if (session.isWingSelecting) {
        // Function keys 2 to 12 choose pages 0 to 10. Page 0 holds fixtures 1 to 100, and page 10
        // holds 1001 to 1100.
        session.wingFixturePage = function - 2;
        return Key::None;
    }
    const Key key = Key::FirstWingKey + function;
    // Functions 2, 5, 8 and 11 go on to the queue below; the others return as keys for the line.
    if (function % 3 != 2) return key;
    session.QueueKey(key, button.event);  // the screen's choice of pages
    return Key::None;
}

// --- The wing of twenty buttons, which shows one bank of the other wing at a time ---

constexpr struct {
    int element;
    // Which quarter of the hundred-button wing's columns the twenty buttons show. The last three
    // keys share bank 3.
    int bank;
    Key key;
} bankKeys[] = {
    {0x21, 0, Key::Group}, {0x22, 1, Key::Position}, {0x23, 2, Key::Color},
    {0x24, 3, Key::Gobo},  {0x25, 3, Key::Lens},     {0x26, 3, Key::Special},
};

Key PressSmallWingButton(const SurfaceKey& button) {
    constexpr int pageDown = 0x41;
    constexpr int pageUp = 0x42;
    constexpr int pageChoice = 0x43;
    constexpr int buttonCount = 20;
    constexpr int columns = 5;
    constexpr int bankCount = 4;
    SessionClass& session = button.session;
    for (const auto& [element, bank, key] : bankKeys) {
        if (element != button.element) continue;
        // The bank stays in the session and decides what the page keys and the twenty buttons mean
        // from now on.
        session.wingBank = bank;
        session.isWingSelecting = false;
        return key;
    }
    if (button.element == pageDown || button.element == pageUp) {
        const auto bank = static_cast<std::size_t>(session.wingBank);
        // Index of the last page. An empty list gives -1, which the max below raises to 0, so the
        // clamp keeps a valid range and page 0 remains.
        const int last = showSettings == nullptr ? 0 : static_cast<int>(showSettings->paletteLists[bank].size()) - 1;
        const int page = session.GetButtonWingPage(session.wingBank) + (button.element == pageUp ? 1 : -1);
        if (button.isPress()) session.SetButtonWingPage(session.wingBank, std::clamp(page, 0, std::max(last, 0)));
        return Key::None;
    }
    if (button.element == pageChoice) {
        // Banks 0 to 3 give offsets 2, 5, 8 and 11, the same keys that PressWingButton queues for
        // the screen.
        session.QueueKey(Key::FirstWingKey + (2 + 3 * session.wingBank), button.event);
        return Key::None;
    }
    if (button.element < 1 || button.element > buttonCount) return Key::None;
    session.isWingSelecting = false;
    const int row = (button.element - 1) / columns;
    // The wing's keys lie 20 to a row, made up of four banks of 5 columns. Button 7 in bank 1 is
    // in row 1, column 1, so it gives (1 + 4 * 1) * 5 + 1 = 26, the wing's button 27.
    return Key::LookButton1 + ((session.wingBank + bankCount * row) * columns + (button.element - 1) % columns);
}

// --- The encoders' keys ---

Key PushEncoder(const SurfaceKey& key) { return Key::Encoder1 + 2 * (key.element - 1); }
Key PressSecondEncoderKey(const SurfaceKey& key) { return PushEncoder(key) + 1; }

// Builds the row into the function, so that it fits the plain function pointer of the table.
template <PlaybackRow row>
Key PressInRow(const SurfaceKey& button) {
    return PressPlaybackButton(button, row);
}

// Swallows a kind that is known but has no use. Without a row the stroke would come back unchanged
// and go on as it is.
Key Ignore(const SurfaceKey&) { return Key::None; }

// clang-format off
constexpr struct {
    // Second lowest byte of the code. Faders and wheels lie above 0x80, and IsPlayKey relies on
    // that split.
    std::uint32_t kind;
    Key (*handle)(const SurfaceKey&);
} surfaceKeys[] = {
    // Buttons
    {0x03, PressLookPanelButton},
    {0x04, PressFirstRowButton},
    {0x05, BumpFixedLook},
    {0x06, PressInRow<PlaybackRow::Flash>},
    {0x07, PressInRow<PlaybackRow::Choose>},
    {0x08, PressInRow<PlaybackRow::Go>},
    {0x09, PressInRow<PlaybackRow::HaltOrBack>},
    {0x0A, Ignore},
    {0x0B, CollectListKey},
    {0x0C, PressListGo},
    {0x0D, PressListBack},
    {0x0E, PressListStepForward},
    {0x0F, PressListStepBack},
    {0x10, PressListRelease},
    {0x11, PressWingButton},
    {0x12, PressSmallWingButton},
    {0x13, PressTrackballButton},
    {0x14, PushEncoder},
    {0x15, PressSecondEncoderKey},
    {contacts, SetTriggerInput},

    // Faders and wheels
    {0x81, MovePageFader},
    {0x82, MoveWingFader},
    {0x83, MoveFixedPageFader},
    {0x85, MovePlaybackFader},
    {0x86, TurnIntensityWheel},
    {0x87, RollTrackball},
    {0x88, TurnAttributeWheel},
    {0x89, Ignore},  // a panel's four masters, which nothing in a show follows
    {0x8A, MoveGrandMaster},
    {0x8B, MoveRateFader},
    {0x8C, MoveCrossFader},
    {0x8D, MoveButtonPageMaster},
};
// clang-format on
}  // namespace

KeyStroke TranslateSurfaceKey(SessionClass& session, const KeyStroke& stroke) {
    const std::uint32_t code = ValueOf(stroke.key);
    const auto* const found =
        std::ranges::find(surfaceKeys, code >> 8 & 0xFF, [](const auto& row) { return row.kind; });
    // The order of the shifts and the group test lets keys from elsewhere pass untouched, as does
    // an unknown kind; only then may found be read.
    if (code >> 16 != surfaceGroup || found == std::end(surfaceKeys)) return stroke;
    // The event stays with the new key, so a release is still a release. The value goes to the
    // handler and not into the new stroke.
    return {found->handle({session, static_cast<int>(code & 0xFF), stroke.event, stroke.value}), stroke.event};
}

bool IsPlayKey(Key key) {
    constexpr Key keys[] = {Key::GoA, Key::GoB, Key::HaltBackA, Key::HaltBackB, Key::BlackoutA, Key::BlackoutB};
    constexpr std::uint32_t buttons[] = {0x03, 0x04, 0x05, 0x06, 0x08, 0x09, 0x0C, 0x0D, contacts};
    constexpr std::uint32_t firstFader = 0x80;
    // A key from outside the surface counts only if it is one of the six listed.
    if (ValueOf(key) >> 16 != surfaceGroup) return std::ranges::find(keys, key) != std::end(keys);
    const std::uint32_t kind = ValueOf(key) >> 8 & 0xFF;
    const bool isWheel = kind >= 0x86 && kind <= 0x88;
    // Faders count by their range, without the wheels and the trackball at 0x86 to 0x88. Buttons
    // count only when listed, so a new kind of button that plays must be added to the list as well
    // as to surfaceKeys.
    return (kind >= firstFader && !isWheel) || std::ranges::find(buttons, kind) != std::end(buttons);
}
