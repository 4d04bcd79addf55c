/*
 * Reads a selection text from left to right, one signed number or range at a time, and hands the
 * patched fixtures in it to a callback. Selecting and deselecting are thin callbacks on that one
 * loop. Terms take effect in order, so in "1/5+8-3" fixture 3 is selected first and then
 * deselected.
 */
#include "values/SelectionText.h"

#include <algorithm>
#include <ranges>

#include "core/NumberText.h"
#include "values/FixtureClass.h"

void ForEachFixtureInSelectionText(const QString& text,
                                   const std::function<void(FixtureClass& fixture, bool leaves)>& callback) {
    qsizetype at = 0;
    while (at < text.size()) {
        const bool hasSign = text[at] == '+' || text[at] == '-';
        // Only the first term may go without a sign.
        if (!hasSign && at > 0) return;
        const bool leaves = text[at] == '-';
        if (hasSign) ++at;
        const bool isGroup = at < text.size() && text[at] == 'G';  // names no fixture
        if (isGroup) ++at;
        const std::optional<NumberRange> range = TakeNumberRange(text, at);
        if (!range) return;
        // Skipped only after its number has been read, so that the next term is found behind it.
        if (isGroup) continue;
        const auto visit = [&](FixtureClass* fixture) { callback(*fixture, leaves); };
        const auto fixtures =
            fixturePool->FindBetween(static_cast<std::uint32_t>(range->first), static_cast<std::uint32_t>(range->last));
        // A range typed backwards is visited backwards: "5/1" calls back for 5 first and 1 last.
        if (range->last < range->first) {
            std::ranges::for_each(fixtures | std::views::reverse, visit);
        } else {
            std::ranges::for_each(fixtures, visit);
        }
    }
}

void SelectFixturesFromText(Handle buffer, const QString& text) {
    ForEachFixtureInSelectionText(text, [buffer](FixtureClass& fixture, bool leaves) {
        leaves ? fixture.Deselect(buffer) : fixture.Select(buffer);
    });
}

void DeselectFixturesFromText(Handle buffer, const QString& text) {
    ForEachFixtureInSelectionText(text, [buffer](FixtureClass& fixture, bool) { fixture.Deselect(buffer); });
}
