/*
 * Changes the selection by a rule: a filter, a pattern, a random order or the previous selection.
 * ExecuteSelect runs once the line has two parts and none is active, and reads the rule from the
 * second. It first settles whether a finished selection has to end, since some rules work on the
 * selection that exists, and then carries out the one branch that fits the rule. Everything works
 * on the session's output buffer.
 */
#include <QRandomGenerator>
#include <algorithm>

#include "programming/SessionClass.h"
#include "programming/commands/Commands.h"
#include "values/FixtureClass.h"
#include "values/FixtureSelection.h"
#include "values/Programmer.h"
#include "values/SelectionFilter.h"
#include "values/SelectionText.h"

// Selecting fixtures by a rule in place of their numbers.

namespace {

constexpr struct {
    TokenId rule;
    SelectionFilter filter;
} filters[] = {
    {TokenId::SelectLit, SelectionFilter::Lit},
    {TokenId::SelectGoingUp, SelectionFilter::GoingUp},
    {TokenId::SelectGoingDown, SelectionFilter::GoingDown},
    {TokenId::SelectCaptured, SelectionFilter::Captured},
    {TokenId::SelectInvert, SelectionFilter::Invert},
    {TokenId::SelectEven, SelectionFilter::Even},
    {TokenId::SelectOdd, SelectionFilter::Odd},
};

void SelectPrevious(SessionClass& session) {
    const Handle buffer = session.state.GetOutputBuffer();
    const QString present = FormatSelectionAsText(buffer);
    // The first remembered selection that differs from the present one is taken, so that the
    // command doesn't select again what is selected already. Without one nothing changes.
    const auto other = std::ranges::find_if(session.state.recentSelections,
                                            [&present](const QString& recent) { return recent != present; });
    if (other == session.state.recentSelections.end()) return;
    // The text is copied before the selection ends, so that it doesn't depend on the remembered
    // list staying as it is.
    const QString text = *other;
    session.EndFinishedSelection();
    SelectFixturesFromText(buffer, text);
}

/// "2 every 5" keeps the first two of every five, typed the other way round the last two; one number alone every so
/// manieth, beginning with the first. False when nothing can be kept or left out.
bool KeepPattern(Handle buffer, int first, int last) {
    // The larger number is the period, the smaller one how many are kept. "2 every 5" gives begin
    // 0 and keeps places 0 and 1 of each five; "5 every 2" gives begin 3 and keeps 3 and 4. Two
    // equal numbers, such as 3 and 3, keep one: the 1st, 4th and 7th fixture.
    const int period = std::max(first, last);
    const int kept = first == last ? 1 : std::min(first, last);
    const std::vector<FixtureClass*> fixtures = GetSelectedFixtures(buffer);
    // A period of 1 would leave out nothing, and 0 can't be divided by below.
    if (period < 2 || fixtures.empty()) return false;
    const int begin = first > last ? period - kept : 0;
    for (std::size_t i = 0; i < fixtures.size(); ++i) {
        const int place = static_cast<int>(i % static_cast<std::size_t>(period));
        if (place < begin || place >= begin + kept) fixtures[i]->Deselect(buffer);
    }
    return true;
}

// The same fixtures stay selected; they are merely numbered anew from 1 in a random order. With
// nothing selected the answer is false, and the line stays unexecuted.
bool Shuffle(SessionState& session) {
    std::vector<FixtureClass*> fixtures = GetSelectedFixtures(session.GetOutputBuffer());
    std::ranges::shuffle(fixtures, *QRandomGenerator::global());
    std::uint32_t order = 0;
    for (FixtureClass* fixture : fixtures) fixture->selectOrder = ++order;
    NextSequenceNumber(session.selectionStamp);
    return !fixtures.empty();
}
}  // namespace

void ExecuteSelect(CmdLineClass& line, TokenLineClass* active) {
    if (active != nullptr || line.lines().size() != 2) return;
    SessionClass& session = line.session();
    const Handle buffer = session.state.GetOutputBuffer();
    const TokenLineClass& keyword = line.lines().back();
    const TokenId rule = keyword.GetTokenId(0);
    // These two are for the selection that there is, even when it has just got a level.
    const bool needsSelection = rule == TokenId::SelectPattern || rule == TokenId::SelectRandomOrder;
    // This has to come before the call of EndFinishedSelection below, which is made for these two
    // rules as well.
    if (needsSelection) session.GetProgrammer().isSelectionFinished = false;
    // Invert needs the present selection to turn it round. SelectPrevious has to compare with it
    // first and ends it by itself.
    if (rule != TokenId::SelectInvert && rule != TokenId::SelectPrevious) session.EndFinishedSelection();

    bool isDone = true;
    if (rule == TokenId::SelectPrevious) SelectPrevious(session);
    if (rule == TokenId::SelectPattern)
        isDone = KeepPattern(buffer, keyword.GetTokenValue(1, 0), keyword.GetTokenValue(1, 1));
    if (rule == TokenId::SelectRandomOrder) isDone = Shuffle(session.state);
    // The pattern, the random order and the previous selection have no row here, so no filter runs
    // after them.
    const auto* const filter = std::ranges::find(filters, rule, [](const auto& row) { return row.rule; });
    if (filter != std::end(filters)) {
        FilterSelection(buffer, filter->filter, session.isShiftHeld ? session.currentCueList : Handle());
    }
    if (isDone) line.MarkExecuted();
}
