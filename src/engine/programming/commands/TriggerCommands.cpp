/*
 * Deletes variables or time events by the numbers typed, or the current one when none is typed.
 * Both commands wait for Enter, look up the page that the session shows, let FindNamedItems turn
 * numbers into handles, and delete those from the pool. The line counts as executed even if
 * nothing was deleted.
 */
#include <algorithm>

#include "core/ShowModified.h"
#include "programming/SessionClass.h"
#include "programming/commands/Commands.h"
#include "triggers/TimeEventClass.h"
#include "triggers/VariableClass.h"

// The commands that delete variables and time events, while the session shows those.

namespace {
/// The items of the page whose numbers are typed, or else the current one. They are all found before the first goes.
std::vector<Handle> FindNamedItems(const CmdLineClass& line, const ItemPageClass* page, Handle current) {
    // Without a page nothing is named, not even the current item.
    if (page == nullptr) return {};
    const TokenLineClass& keyword = line.lines().front();
    // The keyword stands alone, so the current item is meant.
    if (keyword.GetTokenCount() == 1) return {current};
    std::vector<Handle> items;
    for (const auto& [first, last] : keyword.CollectRanges(TokenId::Item)) {
        // Numbers begin at 1 and are cut to the page: with four items, "0 thru 9" gives 1 to 4.
        for (int number = std::max(first, 1); number <= last && number <= std::ssize(page->items); ++number) {
            items.push_back(page->items[static_cast<std::size_t>(number - 1)]);
        }
    }
    return items;
}

bool IsEntered(const CmdLineClass& line, const TokenLineClass* active) {
    return active == nullptr && line.key() == Key::Enter;
}
}  // namespace

void ExecuteDeleteVariables(CmdLineClass& line, TokenLineClass* active) {
    if (!IsEntered(line, active)) return;
    const SessionClass& session = line.session();
    const ItemPageClass* const page = PtrMapClass::Find(variablePagePool, session.currentVariablePage);
    for (const Handle variable : FindNamedItems(line, page, session.currentVariable)) {
        // The show counts as modified only if something was really deleted.
        if (variablePool->DeleteVariable(variable)) SetShowModified(true);
    }
    line.MarkExecuted();
}

void ExecuteDeleteTimeEvents(CmdLineClass& line, TokenLineClass* active) {
    if (!IsEntered(line, active)) return;
    const SessionClass& session = line.session();
    const ItemPageClass* const page = PtrMapClass::Find(timeEventPagePool, session.currentTimeEventPage);
    for (const Handle event : FindNamedItems(line, page, session.currentTimeEvent)) {
        if (timeEventPool->DeleteEvent(event)) SetShowModified(true);
    }
    // The schedule is rebuilt once, after all deletions. Without a page no event was named, so it
    // can stay.
    if (page != nullptr) timeEventPagePool->RebuildSchedule();
    line.MarkExecuted();
}
