/*
 * Turns a script's text into a list of fixtures. ParseFixtureSetText picks one reading by the
 * characters that the text contains: numbers and ranges are gathered in a ChosenFixtures, while
 * looks, cues and "*" return their own list at once. Each reading takes its fixtures from
 * fixturePool and leaves out what isn't there, so a text that means nothing gives an empty list
 * and no error.
 */
#include "scripting/functions/FixtureSets.h"

#include <QStringList>
#include <algorithm>

#include "core/NumberText.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "programming/EngineSocketClass.h"
#include "programming/SessionClass.h"
#include "values/FixtureClass.h"

namespace {
bool IsDigit(QChar character) { return character >= '0' && character <= '9'; }

/// By number, or by place from 0; those that don't exist are left out.
class ChosenFixtures {
  public:
    explicit ChosenFixtures(bool isByNumber) : isByNumber_(isByNumber) {}

    void Add(int value) {
        FixtureClass* const fixture =
            isByNumber_ ? fixturePool->GetFixture(static_cast<std::uint32_t>(value)) : fixturePool->GetFixtureAt(value);
        if (fixture != nullptr) fixtures_.push_back(fixture);
    }
    /// A range may name a million, of which few exist; and a text may repeat it as often as it likes.
    void AddRange(const NumberRange& range) {
        // The limit is tested before a range is added, so the last one may still go beyond it.
        // Fixtures that are named twice stay in the list twice.
        if (fixtures_.size() > Handle::maxFixtureNumber) return;
        const auto all = fixturePool->fixtures();
        const auto [low, high] = std::minmax(range.first, range.last);
        // Ranges count places from 1, though Add counts them from 0. With 10 fixtures "3/5"
        // becomes subspan(2, 3), the third to the fifth, and "8/99" is cut to subspan(7, 3).
        const auto place = [&](int number) {
            return static_cast<std::size_t>(std::clamp<int>(number, 0, std::ssize(all)));
        };
        const auto found =
            isByNumber_ ? fixturePool->FindBetween(static_cast<std::uint32_t>(low), static_cast<std::uint32_t>(high))
                        : all.subspan(place(low - 1), place(high) - place(low - 1));
        // A range that is typed backwards keeps its direction: "5/3" gives the fifth, the fourth
        // and the third.
        if (range.first <= range.last) {
            fixtures_.insert(fixtures_.end(), found.begin(), found.end());
        } else {
            fixtures_.insert(fixtures_.end(), found.rbegin(), found.rend());
        }
    }
    std::vector<FixtureClass*> Take() { return std::move(fixtures_); }

  private:
    const bool isByNumber_;
    std::vector<FixtureClass*> fixtures_;
};

void ReadCommaList(const QString& text, ChosenFixtures& chosen) {
    for (const QString& field : text.split(',')) {
        if (!std::ranges::all_of(field, IsDigit)) return;
        chosen.Add(Saturate(field.toDouble()));
    }
}

void ReadRanges(const QString& text, ChosenFixtures& chosen) {
    qsizetype at = text.startsWith('+') ? 1 : 0;
    while (const std::optional<NumberRange> range = TakeNumberRange(text, at)) {
        chosen.AddRange(*range);
        // The size is tested before the character is read; at++ then steps over the "+". Any other
        // character ends the reading, and the ranges before it count.
        if (at >= text.size() || text[at++] != '+') return;
    }
}

template <class Test>
std::vector<FixtureClass*> FindFixtures(const Test& test) {
    std::vector<FixtureClass*> found;
    std::ranges::copy_if(fixturePool->fixtures(), std::back_inserter(found), test);
    return found;
}

// Keeps the order of the handles, where FindFixtures keeps that of the pool.
std::vector<FixtureClass*> FixturesInOrder(const std::vector<Handle>& handles) {
    std::vector<FixtureClass*> found;
    for (const Handle handle : handles) {
        if (FixtureClass* const fixture = fixturePool->GetFixture(handle.fixtureNumber())) found.push_back(fixture);
    }
    return found;
}

template <class List>
auto FindItem(const List& list, const QString& text) -> decltype(list.GetItem(0)) {
    // Digits alone are a place, so a label made only of digits is never compared.
    if (std::ranges::all_of(text, IsDigit)) return list.GetItem(text.toInt());
    if (text.startsWith('#')) {
        qsizetype at = 1;
        const std::optional<NumberRange> number = TakeNumberRange(text, at);
        // Numbers of items are in thousandths: "#2" looks for 2000.
        return number ? list.FindItemByNumber(number->first * 1000) : nullptr;
    }
    for (int position = 0; position < list.GetItemCount(); ++position) {
        if (list.GetItem(position)->label == text) return list.GetItem(position);
    }
    return nullptr;
}

std::vector<FixtureClass*> FindFixturesOfLook(const QStringList& fields) {
    const LookPageClass* const page = lookPagePool == nullptr ? nullptr : lookPagePool->FindListByName(fields[0]);
    const LookClass* const look = page == nullptr ? nullptr : FindItem(*page, fields[1]);
    if (look == nullptr) return {};
    // Without a recorded order an "S" is ignored, and the fixtures come in the order of the pool.
    // fields[1] is there because the caller has found a ":" in the text.
    const bool isAsRecorded = fields.size() > 2 && fields[2].contains('S') && !look->intensityOrder.empty();
    if (isAsRecorded) return FixturesInOrder(look->intensityOrder);
    return FindFixtures([look](const FixtureClass* fixture) { return look->HasFixture(fixture->handle); });
}

std::vector<FixtureClass*> FindFixturesOfCue(const QStringList& fields) {
    constexpr int lastCue = -1;
    if (cueListPool == nullptr) return {};
    const SessionClass* const console = ConsoleSession();
    CueListClass* list = cueListPool->FindListByName(fields[0]);
    // ">5" without a name before it means the cue list that is current on the console.
    if (fields[0].isEmpty()) list = console == nullptr ? nullptr : cueListPool->Find(console->currentCueList);
    if (list == nullptr) return {};
    const CueClass* const cue = FindItem(*list, fields[1]);
    const bool isAsRecorded =
        cue != nullptr && fields.size() > 2 && fields[2].contains('S') && !cue->intensityOrder.empty();
    if (isAsRecorded) return FixturesInOrder(cue->intensityOrder);
    // The cue only matters for its recorded order. Without that the whole list answers, whichever
    // cue was named.
    return FindFixtures(
        [list](const FixtureClass* fixture) { return list->CueStateHasFixture(fixture->number(), lastCue); });
}
}  // namespace

std::vector<FixtureClass*> ParseFixtureSetText(const QString& text) {
    if (fixturePool == nullptr) return {};
    const bool isByNumber = text.startsWith('#');
    const QString set = isByNumber ? text.sliced(1) : text;
    ChosenFixtures chosen(isByNumber);
    // The order of these tests is a rule: ":" and ">" come before "/" and "+", so that "Page:A/B"
    // is still looked up as a label.
    if (set.contains(',') || std::ranges::all_of(set, IsDigit)) {
        ReadCommaList(set, chosen);
    } else if (set.contains(':')) {
        return FindFixturesOfLook(set.split(':'));
    } else if (set.contains('>')) {
        return FindFixturesOfCue(set.split('>'));
    } else if (set.contains('/') || set.contains('+')) {
        ReadRanges(set, chosen);
    } else if (set == "*") {
        return FindFixtures([](const FixtureClass*) { return true; });
    }
    return chosen.Take();
}
