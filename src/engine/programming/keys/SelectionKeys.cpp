/*
 * Steps from fixture to fixture, switches highlight and dims what is not selected. Both stepping
 * handlers find their target through FindNeighbour, which starts from the programmer's
 * lastFixture. SelectNeighbour then changes the selection in the output buffer itself, while
 * TypeNeighbour sends keys and numbers to the line and leaves the selecting to it, which makes the
 * order of those keys matter.
 */
#include <algorithm>

#include "programming/SessionClass.h"
#include "programming/keys/KeyHandlers.h"
#include "programming/line/EnablePredicates.h"
#include "programming/line/KeywordTables.h"
#include "values/FixtureClass.h"
#include "values/FixtureSelection.h"
#include "values/IntensityCommands.h"
#include "values/Programmer.h"

// The keys that step through fixtures and show which ones are selected.

using namespace std::chrono_literals;

namespace {
/// The fixture before or behind the one that was selected last, round the ends of the list; null when there is none.
template <class Test>
FixtureClass* FindNeighbour(SessionClass& session, int step, const Test& test) {
    if (fixturePool == nullptr) return nullptr;
    const std::span<FixtureClass* const> fixtures = fixturePool->fixtures();
    const std::uint32_t last = session.state.GetProgrammer().lastFixture;
    // The search relies on the pool keeping its fixtures in ascending order of number.
    const auto place = std::ranges::lower_bound(fixtures, last, {}, &FixtureClass::number);
    const bool isThere = place != fixtures.end() && (*place)->number() == last;
    const std::ptrdiff_t count = std::ssize(fixtures);
    // When the last fixture is not in the list, a step on starts at -1 and tries index 0 first,
    // and a step back starts at 0 and tries the end of the list first.
    std::ptrdiff_t index = isThere ? place - fixtures.begin() : (step > 0 ? -1 : 0);
    // The last try is the starting fixture itself, so a list of one finds that one again. An empty
    // list never gets to the modulo.
    for (std::ptrdiff_t tries = 0; tries < count; ++tries) {
        // With 5 fixtures, a step back from index 0 gives (0 - 1 + 5) % 5 = 4.
        index = (index + step + count) % count;
        FixtureClass* const fixture = fixtures[static_cast<std::size_t>(index)];
        if (test(*fixture)) return fixture;
    }
    return nullptr;
}
}  // namespace

KeyStroke SelectNeighbour(const KeyPress& press) {
    if (!press.isPress) return Key::None;
    // Shift turns NextFixture round; NextTypedFixture goes forward with or without it.
    const bool isBack =
        press.key == Key::PreviousFixture || (press.key == Key::NextFixture && press.session.isShiftHeld);
    FixtureClass* const fixture =
        FindNeighbour(press.session, isBack ? -1 : 1, [](const FixtureClass& f) { return f.GetType() != nullptr; });
    // Asked before anything is deselected, so the old selection stays when there is no neighbour.
    if (fixture == nullptr) return Key::None;
    const Handle buffer = press.session.state.GetOutputBuffer();
    DeselectAllFixtures(buffer);
    fixture->Select(buffer);
    return Key::None;
}

KeyStroke TypeNeighbour(const KeyPress& press) {
    CmdLineClass& line = press.line;
    if (!press.isPress || IsRecordingCommandOpen(line)) return press.GoOn();
    const int step = press.key == Key::Next ? 1 : -1;
    // Shift has to be up for all the keys sent below, since Clear with Shift would take the
    // selection too.
    const ShiftReleased shiftReleased(press.session);
    const auto completeNumber = [&line] {  // a plus does it, and goes again
        line.HandleKey(Key::Plus);
        line.HandleKey(Key::Clear);
    };
    const TokenLineClass* const list = line.GetActiveLine();
    if (list != nullptr && list->GetTokenId(0) == TokenId::Output) {
        line.HandleKey(Key::Plus);
        // The plus just sent is the last token, so the number stands one before it: after output
        // 7, Next types 8. A step below 1 types nothing.
        const int next = list->GetTokenValue(list->GetTokenCount() - 2) + step;
        if (next > 0) line.TypeNumber(next);
        return Key::None;
    }
    const auto* const parser = list == nullptr ? nullptr : std::get_if<PV_FixtureClass>(&list->keyword.parser);
    const bool isList = parser != nullptr && parser->selects;
    // A number at the end is replaced, and after a plus one is added. With fixtures 5 and 6 next
    // to each other, Next turns "5" into "6" but "5 +" into "5 + 6".
    const bool takesPlace = isList && line.GetLastTokenId() != TokenId::Plus;
    // What is typed counts: the level, and the number from which the step goes.
    if (takesPlace) completeNumber();
    if (!isList) {
        // Anything else on the line is ended first and then cleared, so the new number starts a
        // line of its own.
        line.EndEntry();
        line.Clear();
    }
    const FixtureClass* const fixture = FindNeighbour(press.session, step, [](const FixtureClass&) { return true; });
    if (fixture == nullptr) return Key::None;
    // Takes the old number away only now that a neighbour is known to exist.
    if (takesPlace) line.HandleKey(Key::Clear);
    line.TypeNumber(static_cast<int>(fixture->number()));
    completeNumber();
    return Key::None;
}

KeyStroke PressHighlight(const KeyPress& press) {
    using Mode = SessionState::HighlightMode;
    // For outputs the key is exchanged for another on the press, and the release is dropped.
    if (press.line.GetFirstTokenId() == TokenId::Output) return press.isPress ? Key::HighlightOutput : Key::None;
    SessionState& state = press.session.state;
    if (!press.isPress) return Key::None;
    press.line.HandleKey(Key::FinishValue);
    const Mode wanted = press.session.isShiftHeld ? Mode::Lowlight : Mode::Highlight;
    // Asking for the mode that is already on turns it off; asking for the other one changes over
    // directly.
    SetHighlight(state, state.highlightMode == wanted ? Mode::Off : wanted);
    return Key::None;
}

KeyStroke DimRest(const KeyPress& press) {
    constexpr auto doublePress = 500ms;
    if (!press.isPress) return Key::None;
    press.line.EndEntry();
    SessionClass& session = press.session;
    const EngineTime now = GetEngineTimeMs();
    // The time is stored on each press, double or not. With presses at 0, 400 and 800 ms, both the
    // second and the third count as double.
    const bool isDouble = now - std::exchange(session.lastRemDim, now) <= doublePress;
    // A double press leaves the current cue list out by handing over an empty handle.
    const Handle cueList = isDouble ? Handle() : session.currentCueList;
    RemDim(session.state, session.state.GetOutputBuffer(), cueList, !session.isShiftHeld);
    return Key::None;
}
