/*
 * Finds the look behind a wing button and selects its fixtures, recalls its values or bumps it.
 * PressLookButton works out wing, page and place, tells the screen, and then either types the look
 * into an open recording command or hands it to PressLook. A bumped look is kept in heldLooks
 * under its key until the release takes it out again. TurnWingPage changes which page the next
 * press finds.
 */
#include <algorithm>
#include <map>

#include "core/OfShow.h"
#include "playback/looks/LookPageClass.h"
#include "programming/SessionClass.h"
#include "programming/keys/KeyHandlers.h"
#include "programming/keys/OwnKeys.h"
#include "programming/line/EnablePredicates.h"
#include "records/ShowSettings.h"
#include "values/FixtureClass.h"
#include "values/FixtureSelection.h"
#include "values/SelectionFilter.h"
#include "values/ValueCommands.h"

// The looks on the button wings.

using namespace std::chrono_literals;

namespace {
constexpr int wingCount = 4;
constexpr int wingColumns = 5;
// The 4 wings lie side by side, so a row runs across them with 20 buttons, and the 100 look
// buttons make 5 rows.
constexpr int buttonsInRow = wingCount * wingColumns;

/// What a button does with its look.
enum LookAction : int { SelectFixtures, RecallValues, SelectThenRecall, RecallAllValues, Bump };

void SelectFixturesOf(const LookClass& look, SessionClass& session) {
    session.BeginNewSelection();
    // A fixture that the look names but the pool doesn't have is skipped.
    for (int row = 0; row < look.fixtures.RowCount(); ++row) {
        FixtureClass* const fixture = fixturePool->GetFixture(look.fixtures.KeyAt(row));
        if (fixture != nullptr) fixture->Select(session.state.GetOutputBuffer());
    }
}

/// What each held button has switched on. Letting go reaches that look, whatever the wing shows or the line says by
/// then.
OfShow<std::map<Key, Handle>> heldLooks;

KeyStroke PressLook(const KeyPress& press, LookClass& look, int action, bool isDouble) {
    SessionClass& session = press.session;
    if (session.isShiftHeld && action != Bump) action = SelectFixtures;
    // An open command that begins with Select comes before the button's own action, even Bump. It
    // selects by the look's values and enters nothing in heldLooks, so the release has nothing to
    // end.
    if (!press.line.isExecuted() && press.line.GetFirstTokenId() == TokenId::Select) {
        SelectByValueReference(session.state.GetOutputBuffer(), look.handle, everything);
        press.line.Clear();
    } else if (action == Bump) {
        // The handle is kept and not a pointer: the release looks it up again, and a look that is
        // gone by then is simply not found.
        heldLooks[press.key] = look.handle;
        look.HandleBumpButton(true);
    } else if (action == SelectFixtures || (action == SelectThenRecall && !isDouble)) {
        // With SelectThenRecall the first press selects, and a second one soon enough falls
        // through to recalling the values.
        SelectFixturesOf(look, session);
    } else {
        ::RecallValues(session.state, {.item = look.handle, .withUnselected = action == RecallAllValues});
        session.GetProgrammer().isSelectionFinished = true;
    }
    return Key::None;
}
}  // namespace

void TypeLook(CmdLineClass& line, Handle page, int number) {
    if (IsQuestionOpen(line)) TakeBackLast(line);  // it was about another look
    line.HandleKey({Key::LookPage, static_cast<std::int32_t>(page.value())});
    line.HandleKey(Key::Look);
    line.TypeNumber(number);
    line.HandleKey(Key::Enter);
}

KeyStroke TurnWingPage(const KeyPress& press) {
    constexpr struct {
        Key key;
        int wing;
        int step;
    } keys[] = {
        {Key::WingANextPage, 0, 1},      {Key::WingAPreviousPage, 0, -1}, {Key::WingBPreviousPage, 1, -1},
        {Key::WingBNextPage, 1, 1},      {Key::WingCPreviousPage, 2, -1}, {Key::WingCNextPage, 2, 1},
        {Key::WingDPreviousPage, 3, -1}, {Key::WingDNextPage, 3, 1},
    };
    const auto* const turn = std::ranges::find(keys, press.key, [](const auto& row) { return row.key; });
    if (!press.isPress || turn == std::end(keys) || showSettings == nullptr) return Key::None;
    const int count = static_cast<int>(showSettings->paletteLists[static_cast<std::size_t>(turn->wing)].size());
    const int page = press.session.GetButtonWingPage(turn->wing) + turn->step;
    // Adding the count before the remainder wraps backwards too: page 0 less 1, of 4 pages, gives
    // (-1 + 4) % 4 = 3. The test also keeps an empty list from dividing by zero.
    if (count > 1) press.session.SetButtonWingPage(turn->wing, (page + count) % count);
    return Key::None;
}

KeyStroke PressLookButton(const KeyPress& press) {
    constexpr auto doublePress = 2000ms;
    SessionClass& session = press.session;
    CmdLineClass& line = press.line;
    const int button = IndexInRow(press.key, Key::LookButton1, 100);
    // Button 47 lies at 47 % 20 = 7 in its row, and 7 / 5 = 1 makes it the second wing.
    const ButtonWingPage* const chosen = session.FindButtonWingPage(button % buttonsInRow / wingColumns);
    const ButtonWingPage wingPage = chosen == nullptr ? ButtonWingPage() : *chosen;
    // The place counts along the rows of one wing. Button 47 is in row 47 / 20 = 2, column 47 % 5
    // = 2, so it has place 2 * 5 + 2 = 12 behind the page's offset.
    const int place = wingPage.lookOffset + button / buttonsInRow * wingColumns + button % wingColumns;
    // Three entries that belong together: the key, the page's handle and the place. They are
    // queued for press and release, even where the button does nothing here.
    session.QueueKey(press.key, press.isPress ? KeyEvent::Press : KeyEvent::Release);
    session.QueueKey(wingPage.lookPage.value());
    session.QueueKey(static_cast<std::uint32_t>(place));
    if (!press.isPress) {
        // Taking the entry out means that a second release of the key finds nothing. This comes
        // before the surface mode is looked at, so a bump ends even if the mode has changed since
        // the press.
        const auto held = heldLooks.extract(press.key);
        LookClass* const pressed = held ? PtrMapClass::Find(lookPool, held.mapped()) : nullptr;
        if (pressed != nullptr) pressed->HandleBumpButton(false);
        return Key::None;
    }
    const bool actsHere = (session.surfaceMode & session.ScreenTakesPanelKeys) == 0 ||
                          (session.surfaceMode & session.PanelKeysActToo) != 0;
    if (!actsHere) return Key::None;
    const LookPageClass* const page = PtrMapClass::Find(lookPagePool, wingPage.lookPage);
    // Places count from 0 and item numbers in thousandths from 1: place 12 is looked up as 13000.
    LookClass* const look = page == nullptr ? nullptr : page->FindItemByNumber((place + 1) * 1000);
    // Recording needs the page but not the look, so an empty place can be typed as the target.
    if (IsRecordingCommandOpen(line)) {
        if (page != nullptr) TypeLook(line, page->handle, place + 1);
        return Key::None;
    }
    const bool isDouble = session.GetProgrammer().keys.IsSamePressedWithin(doublePress);
    line.HandleKey(Key::FinishValue);
    return look == nullptr ? KeyStroke() : PressLook(press, *look, wingPage.action, isDouble);
}
