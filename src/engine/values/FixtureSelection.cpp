/*
 * Collects the selected fixtures of a buffer, writes them as text and puts together new
 * selections. The state itself is in the fixtures and is read from them at each call. Only
 * SelectionDraft keeps a list of its own, which Apply turns into calls of Select and Deselect. A
 * draft starts empty, not with the present selection, so applying it deselects whatever wasn't
 * added.
 */
#include "values/FixtureSelection.h"

#include <algorithm>
#include <cstdlib>
#include <ranges>

#include "values/FixtureClass.h"
#include "values/ValueSources.h"

namespace {
/// In the order of their numbers.
std::vector<FixtureClass*> FindSelectedFixtures(Handle buffer) {
    std::vector<FixtureClass*> selected;
    if (fixturePool == nullptr) return selected;
    std::ranges::copy_if(fixturePool->fixtures(), std::back_inserter(selected), [buffer](const FixtureClass* fixture) {
        return fixture->TestSelectFlags(buffer, ValueFlag::Selected);
    });
    return selected;
}
}  // namespace

std::vector<FixtureClass*> GetSelectedFixtures(Handle buffer) {
    std::vector<FixtureClass*> fixtures = FindSelectedFixtures(buffer);
    // The sort is stable, so fixtures with the same order, such as 0, stay in the order of their
    // numbers.
    std::ranges::stable_sort(fixtures, {}, &FixtureClass::selectOrder);
    return fixtures;
}

void DeselectAllFixtures(Handle buffer) {
    for (FixtureClass* fixture : FindSelectedFixtures(buffer)) fixture->Deselect(buffer);
}

QString FormatSelectedFixtures(Handle buffer) {
    constexpr int enough = 15;
    const std::vector<FixtureClass*> fixtures = GetSelectedFixtures(buffer);
    const auto numberAt = [&](std::size_t i) { return static_cast<int>(fixtures[i]->number()); };
    QString text;
    for (std::size_t i = 0; i < fixtures.size();) {
        // The run that begins here goes up or down by one.
        std::size_t last = i;
        // The first two numbers of a run decide its direction: 1, 2, 3, 8 gives "1 thru 3+8", and
        // 5, 4, 3 gives "5 thru 3". Any other distance, or no next fixture, ends the run at once.
        const int step = i + 1 < fixtures.size() ? numberAt(i + 1) - numberAt(i) : 0;
        while (std::abs(step) == 1 && last + 1 < fixtures.size() && numberAt(last + 1) - numberAt(last) == step) ++last;
        if (i > 0) text += "+";
        // The length is tested only between runs, and the last run is written in full even when
        // the text is long by then.
        if (text.size() >= enough && last + 1 < fixtures.size()) return text + "...";
        text += QString::number(numberAt(i));
        if (last > i) text += " thru " + QString::number(numberAt(last));
        i = last + 1;
    }
    return text;
}

// --- SelectionDraft ---

SelectionDraft::SelectionDraft(Handle buffer) : buffer_(buffer) {
    if (fixturePool == nullptr) return;
    // Find searches by halves, so the entries must stay in the ascending order of numbers that the
    // pool gives.
    for (FixtureClass* fixture : fixturePool->fixtures()) entries_.push_back({fixture});
}

std::span<SelectionDraft::Entry> SelectionDraft::Find(std::uint32_t first, std::uint32_t last) {
    const auto number = [](const Entry& entry) { return entry.fixture->number(); };
    // The limits may come in either order and need not exist themselves: of 3 to 9 with only 4 and
    // 7 patched, these two are found.
    return {std::ranges::lower_bound(entries_, std::min(first, last), {}, number),
            std::ranges::upper_bound(entries_, std::max(first, last), {}, number)};
}

void SelectionDraft::Add(std::uint32_t first, std::uint32_t last, bool onlyLit, Handle look) {
    const auto add = [&](Entry& entry) {
        if (onlyLit && entry.fixture->GetIntensityLevel(buffer_) <= 0) return;
        // A fixture that was added before keeps its place, but takes the look of the latest call.
        if (entry.order == 0) entry.order = ++lastOrder_;
        entry.look = look;
    };
    const std::span<Entry> found = Find(first, last);
    if (last < first) {
        // Numbers given downwards are also selected downwards: 8 thru 5 begins with 8.
        std::ranges::for_each(found | std::views::reverse, add);
    } else {
        std::ranges::for_each(found, add);
    }
}

void SelectionDraft::Remove(std::uint32_t first, std::uint32_t last) {
    // lastOrder_ doesn't go back, so a fixture that is added again comes last.
    for (Entry& entry : Find(first, last)) entry.order = 0;
}

void SelectionDraft::Apply() const {
    std::vector<const Entry*> wanted;
    for (const Entry& entry : entries_) {
        if (entry.order == 0) entry.fixture->Deselect(buffer_);
        if (entry.order != 0) wanted.push_back(&entry);
    }
    // Select hands out the next sequence number with each call that succeeds, so the calls have to
    // follow the order of the draft.
    std::ranges::sort(wanted, {}, &Entry::order);
    for (const Entry* entry : wanted) {
        entry->fixture->Select(buffer_);
        // This has to follow Select, which sets selectGroup to 0 on a fixture that it newly
        // selects.
        entry->fixture->selectGroup = entry->look.value();
    }
}
