/*
 * Turns key presses into calls on the programmer, the grand masters, the soft keys and the
 * screen's key queue. A handler that returns Key::None ends the key there; otherwise the key, or
 * another in its place, goes on. Some keys mean something else right behind At, which is read from
 * the programmer's key memory and not from the line. PressClearValues tries the narrower meanings
 * first and clears the whole programmer last.
 */
#include <algorithm>

#include "playback/looks/LookPageClass.h"
#include "programming/SessionClass.h"
#include "programming/keys/KeyHandlers.h"
#include "programming/keys/OwnKeys.h"
#include "programming/line/EnablePredicates.h"
#include "records/ShowSettings.h"
#include "values/FixtureClass.h"
#include "values/Programmer.h"
#include "values/ValueCommands.h"
#include "values/ValuesTick.h"

// The keys that choose, change and let go of values.

namespace {
bool FollowsAt(const KeyPress& press) { return press.session.GetProgrammer().keys.previous.key == Key::At; }

/// Lets go of the selected fixtures' values that the last keyword of the line is about. Returns their number, and
/// nothing when the line doesn't end in a keyword for values or their times.
std::optional<int> ReleaseNamedValues(CmdLineClass& line) {
    // The range tests and the arithmetic below rest on the order of TokenId: the keywords for
    // values must stay together, from AttributeValue to SelectionSpecial.
    constexpr TokenId firstKeyword = TokenId::AttributeValue;
    constexpr std::uint32_t families[] = {positionFamily, colorFamily, goboFamily, beamFamily, controlFamily};
    SessionState& state = line.session().state;
    const TokenId last = line.GetLastTokenId();
    // Levels are dealt with ahead of the range test, so it doesn't matter where the ids of At lie.
    if (last == TokenId::At || last == TokenId::SelectionAt) return ReleaseSelectedFamilyValues(state, intensityFamily);
    if (last < firstKeyword || last > TokenId::SelectionSpecial) return {};
    if (last == TokenId::AttributeValue || last == TokenId::SelectionValue) {
        const auto attribute = static_cast<std::uint32_t>(line.lines().back().GetTokenValue(0));
        // Positions and mixed colours are set as a whole.
        if (IsPositionComponent(attribute)) return ReleaseSelectedFamilyValues(state, positionFamily);
        if (IsColorComponent(attribute)) return ReleaseSelectedFamilyValues(state, colorFamily);
        return ReleaseSelectedAttributeValues(state, attribute);
    }
    // A keyword between the single attributes and the families gives 0 and not nothing. The caller
    // then stops, where nothing would lead it to clear the whole programmer.
    if (last < TokenId::Position) return 0;
    // The keywords for a list of fixtures, and behind them those for the selection.
    const std::uint32_t index = static_cast<std::uint32_t>(last) - static_cast<std::uint32_t>(TokenId::Position);
    // Both groups of keywords follow the order of the families above. Position + 7 is in the
    // second group, and 7 % 5 = 2 gives the gobo family as Position + 2 does.
    return ReleaseSelectedFamilyValues(state, families[index % std::size(families)]);
}
}  // namespace

KeyStroke PressBlackout(const KeyPress& press) {
    if (showSettings == nullptr) return Key::None;
    const int index = IndexInRow(press.key, Key::BlackoutA, 2);
    const GrandMaster& master = showSettings->grandMasters[static_cast<std::size_t>(index)];
    // This mode follows press and release alike. The toggling one below takes the press alone, or
    // letting go would undo it at once.
    if (master.blackoutMode == GrandMaster::blackWhileHeld) SetGrandMasterBlackout(index, press.isPress);
    if (master.blackoutMode == GrandMaster::blackToggled && press.isPress)
        SetGrandMasterBlackout(index, !master.isBlackout);
    return Key::None;
}

KeyStroke PressEncoder(const KeyPress& press) {
    constexpr int encoderCount = 4;
    if (!press.isPress) return Key::None;
    const int key = IndexInRow(press.key, Key::Encoder1, 2 * encoderCount);
    // The first row has two keys for each encoder: index 5 is the second key of encoder 2, counted
    // from 0. Where the key isn't in that row, it is looked up in a row that holds second keys
    // alone, one for each encoder.
    const int encoder = key < 0 ? IndexInRow(press.key, Key::EncoderSecondKey1, encoderCount) : key / 2;
    const bool isSecond = key < 0 || key % 2 != 0;
    const std::uint32_t attribute = GetEncoderSubject(press.session, encoder);
    if (attribute == 0) return Key::None;
    // Shift with the second key toggles the attribute, except during effect editing, where it asks
    // for a value like the other presses.
    if (isSecond && press.session.isShiftHeld && !press.session.IsEffectEditActive()) {
        ToggleSelectedAttribute(press.session, attribute);
    } else {
        AskForValue(press.session, press.key, attribute);
    }
    return Key::None;
}

KeyStroke UseTool(const KeyPress& press) {
    if (!press.isPress) return Key::None;
    // Where the screen takes the panel's keys, it gets the press, and the line keeps what is half
    // typed. Otherwise the entry ends before the tool runs.
    if ((press.session.surfaceMode & SessionClass::ScreenTakesPanelKeys) != 0) {
        press.session.QueueKey(press.key, KeyEvent::Press);
        return Key::None;
    }
    press.line.EndEntry();
    return press.session.softKeys.RepeatTool();
}

KeyStroke ChooseOnScreen(const KeyPress& press) {
    // Without At before it, the key goes on with its ordinary meaning, press and release alike.
    // Behind At, the screen is asked for a cue or a look, and the release is swallowed.
    if (!FollowsAt(press)) return press.GoOn();
    if (!press.isPress) return Key::None;
    press.session.QueueKey(ValueOf(press.key == Key::Cue ? Key::AtCue : Key::AtLook));
    TakeBackLast(press.line);
    return Key::None;
}

KeyStroke PressChoosePalette(const KeyPress& press) {
    if (press.isPress) press.session.QueueKey(ValueOf(Key::AtLook));
    return Key::None;
}

KeyStroke ShowLive(const KeyPress& press) {
    if (press.isPress) press.session.softKeys.AskScreen(ScreenRequest::LiveDisplay);
    return Key::None;
}

KeyStroke PressFamily(const KeyPress& press) {
    if (!press.isPress) return Key::None;
    if (!FollowsAt(press)) return ChooseEncoderFamily(press.session, press.key);
    TakeBackLast(press.line);
    press.line.EndEntry();
    // The result of the search is used directly, so a key that is bound to this handler must have
    // its row in encoderFamilies.
    press.line.HandleKey({Key::AtPalette, std::ranges::find(encoderFamilies, press.key, &EncoderFamily::key)->family});
    return Key::None;
}

KeyStroke FindPalettePage(const KeyPress& press) {
    if (lookPagePool == nullptr) return Key::None;
    // The low byte of the key's value is a mask. The first page that fits it goes on as the value
    // of the same key; without one the key ends here.
    const std::vector<Handle> pages = lookPagePool->CollectPagesByMask(static_cast<std::uint8_t>(press.value));
    if (pages.empty()) return Key::None;
    return {press.key, static_cast<std::int32_t>(pages.front().value())};
}

KeyStroke PressClearValues(const KeyPress& press) {
    CmdLineClass& line = press.line;
    SessionState& state = press.session.state;
    if (line.IsEmptyOrExecuted()) return press.key;
    if (line.GetFirstTokenId() == TokenId::Output) return PressUndo(press);
    if (const std::optional<int> released = ReleaseNamedValues(line)) {
        // Nothing was released, so the line stays open as it is instead of being marked as done.
        if (*released == 0) return Key::None;
        line.FinishActiveValue();
        line.MarkExecuted();
        return Key::None;
    }
    line.FinishActiveValue();
    if (press.session.isShiftHeld) {
        RestoreClearedProgrammer(state);
    } else {
        ClearProgrammer(state);
    }
    return Key::None;
}
