/*
 * Maps single keys to handler functions through two tables. HandleOwnKey searches ownKeys,
 * HandleKeyOfLine searches lineKeys, and both leave the work to HandleBy, which lets the handler's
 * result take the place of the stroke. A key without a row comes back unchanged. Undo has a row in
 * both tables: RefuseQuestion meets it in the first and passes it on when no question is open,
 * which leaves it for PressUndo in the second.
 */
#include "programming/keys/OwnKeys.h"

#include <algorithm>
#include <span>

#include "core/EngineState.h"
#include "programming/SessionClass.h"
#include "programming/keys/KeyHandlers.h"

namespace {
// One row serves a run of neighbouring key codes: with first at Encoder1 and a count of 8 it
// covers Encoder1 to Encoder1 + 7, which is two keys for each of four encoders. The codes in such
// a run must stay consecutive in the enum.
struct OwnKey {
    Key first;
    KeyStroke (*handle)(const KeyPress&);
    int count = 1;  ///< of keys that follow each other
};

// clang-format off
/// Keys that are looked at before the line; these hear of their release too.
constexpr OwnKey ownKeys[] = {
    // Cue lists
    {Key::GoA, PlayCueList},
    {Key::GoB, PlayCueList},
    {Key::HaltBackA, PlayCueList},
    {Key::HaltBackB, PlayCueList},
    {Key::StepBack, PlayCueList},
    {Key::StepBackA, PlayCueList},
    {Key::StepBackB, PlayCueList},
    {Key::StepForward, PlayCueList},
    {Key::StepForwardA, PlayCueList},
    {Key::StepForwardB, PlayCueList},
    {Key::FirstCue, PlayCueList},
    {Key::LastCue, PlayCueList},
    {Key::Release, PlayCueList},
    {Key::ReleaseA, PlayCueList},
    {Key::ReleaseB, PlayCueList},
    {Key::ReleaseAll, PlayCueList},
    {Key::PreviousListGroup, StepCueListGroupPage},
    {Key::NextListGroup, StepCueListGroupPage},

    // The selection
    {Key::Previous, TypeNeighbour},
    {Key::Next, TypeNeighbour},
    {Key::NextFixture, SelectNeighbour},
    {Key::PreviousFixture, SelectNeighbour},
    {Key::NextTypedFixture, SelectNeighbour},
    {Key::Highlight, PressHighlight},

    // Values, encoders and tools
    {Key::BlackoutA, PressBlackout},
    {Key::BlackoutB, PressBlackout},
    {Key::Encoder1, PressEncoder, 8},
    {Key::EncoderSecondKey1, PressEncoder, 4},
    {Key::Tool, UseTool},
    {Key::Look, ChooseOnScreen},
    {Key::Cue, ChooseOnScreen},
    {Key::ChoosePalette, PressChoosePalette},
    {Key::DisplayLive, ShowLive},
    {Key::Color, PressFamily},
    {Key::Position, PressFamily},
    {Key::Gobo, PressFamily},
    {Key::Lens, PressFamily},
    {Key::Special, PressFamily},

    // Effects
    {Key::Effects, ModifyEffects},
    {Key::ChaseEffects, ModifyEffects},

    // Variables
    {Key::Variable1, PressVariable, 12},
    {Key::FirstHoldingVariable, PressVariable, 12},
    {Key::Digit0, PressDigit, 10},

    // The button wings
    {Key::LookButton1, PressLookButton, 100},
    {Key::WingANextPage, TurnWingPage, 28},

    // What the panel's faders do
    {Key::FadersOnFixedPage, ChooseFaderUse},
    {Key::FadersOnButtonPage, ChooseFaderUse},
    {Key::OnePageSet, ChooseFaderUse},
    {Key::TwoPageSets, ChooseFaderUse},

    // Recording
    {Key::Record, PressRecord},
    {Key::Undo, RefuseQuestion},
};

/// Keys that are looked at when no selection stands before them.
constexpr OwnKey lineKeys[] = {
    {Key::Update, PressUpdate},
    {Key::Undo, PressUndo},
    {Key::Redo, PressRedo},
    {Key::RemDim, DimRest},
    {Key::ClearValues, PressClearValues},
    {Key::Select, FinishFirst},
    {Key::ChooseTool, FinishFirst},
    {Key::AtPalette, FindPalettePage},
};
// clang-format on

KeyStroke HandleBy(std::span<const OwnKey> keys, CmdLineClass& line, const KeyStroke& stroke) {
    // The first row that matches wins, so two rows whose runs overlap would depend on their order.
    const auto own = std::ranges::find_if(
        keys, [&stroke](const OwnKey& row) { return IndexInRow(stroke.key, row.first, row.count) >= 0; });
    if (own == keys.end()) return stroke;
    // The handler learns of press or release only through isPress and has to tell them apart
    // itself.
    return own->handle({line, line.session(), stroke.key, stroke.isPress(), stroke.value});
}
}  // namespace

// The value is finished on the press, before the key goes on, so that the next keyword does not
// meet a half typed number.
KeyStroke FinishFirst(const KeyPress& press) {
    if (press.isPress) press.line.HandleKey(Key::FinishValue);
    return press.GoOn();
}

// The guard needs a name: it lives to the end of the function and so still covers the Clear.
void TakeBackLast(CmdLineClass& line) {
    const ShiftReleased shiftReleased(line.session());  // with Shift the selection would go too
    line.HandleKey(Key::Clear);
}

// On the asserting console the keyword needs Shift; on the others it needs Shift to be up.
bool TypesKeyword(const SessionClass& session) {
    return session.isShiftHeld == (consolePersonality == personality::asserting);
}

KeyStroke HandleOwnKey(CmdLineClass& line, const KeyStroke& stroke) { return HandleBy(ownKeys, line, stroke); }
KeyStroke HandleKeyOfLine(CmdLineClass& line, const KeyStroke& stroke) { return HandleBy(lineKeys, line, stroke); }
