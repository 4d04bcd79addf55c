#include "playback/cues/ValueStarts.h"

#include <algorithm>

#include "playback/cues/CueListClass.h"
#include "playback/cues/ValueMarks.h"
#include "values/AttributeRows.h"

namespace {
/// Every value that a list holds on stage. Those on their way out keep their place.
template <class Visit>
void ForEachValue(const Visit& visit) {
    fadePool->ForEach([&](FadeClass& fade) {
        if (!fade.IsOfCue() || fade.buffer != liveBuffer || fade.isFree || fade.isReleasing) return;
        if (fade.movement.item.kind() != HandleKind::Cue) return;  // none of the cues records it
        CueListClass* const list = cueListPool->Find(fade.movement.parent);
        if (fade.attribute != nullptr && list != nullptr) visit(fade, *list);
    });
}

/// The cue by which the value has its place. One that comes back in a later cue still has it by the earlier one.
Handle FindCueOf(const FadeClass& fade) {
    const CueClass* const cue = cuePool->Find(fade.movement.item);
    const Handle origin = cue == nullptr ? Handle() : FindReturning(*cue, fade.attribute->handle);
    return origin ? origin : fade.movement.item;
}

/// The cue whose value a list that is taken up again gives to the attribute: no lamp has got ready then.
Handle FindCueTakenUp(const FadeClass& fade, CueListClass& list) {
    if (!fade.IsOfLaterCue()) return FindCueOf(fade);
    const auto tracked = list.GetTracking().Find(fade.attribute->handle, list.run.currentIndex);
    return tracked ? list.GetItemHandle(tracked->source) : Handle();
}

using BegunValues = std::map<StartTime, int>;  ///< how many values of a cue began when

StartTime FindMostCommon(const BegunValues& begun) {
    const auto frequency = [](const auto& start) { return std::pair(start.second, start.first); };
    return std::ranges::max_element(begun, {}, frequency)->first;
}

void Note(ValueStarts& starts, const FadeClass& fade, const PlayedValue& value) {
    StartTime& start = starts[value];
    start = std::max(start, fade.start);
}

/// Another playlist or a memory has taken the attribute between the start of the value and that moment, or would get
/// there with the place of its list or with one that a later cue gives back.
bool IsTakenBetween(const FadeClass& value, StartTime moment, const ListStarts& lists,
                    const std::set<StartTime>& toCome) {
    const auto [first, last] = std::minmax(value.start, moment);
    if (first == last) return false;
    const auto next = toCome.upper_bound(first);
    if (next != toCome.end() && *next < last) return true;
    const AttributeClass& attribute = *value.attribute;
    for (const FadeClass* fade = attribute.firstFade; fade != nullptr; fade = fade->nextOfAttribute) {
        if (fade == &value || fade->buffer != liveBuffer || !fade->IsOfCue() || fade->start >= last) continue;
        const auto list = lists.find(fade->movement.parent);
        if ((list == lists.end() ? fade->start : list->second) > first) return true;
    }
    const auto isBetween = [&](const LookEntry& look) { return look.start > first && look.start < last; };
    return attribute.looks != nullptr && std::ranges::any_of(attribute.looks->entries.entries(), isBetween);
}

/// Of the cues by which the list came to its present one.
void AddPlayedCues(ValueStarts& starts, const CueListClass& list) {
    for (const auto& [cue, start] : list.run.playedCues) starts.try_emplace({cue}, start);
}

/// A later cue gives values their old places back.
bool HasReturnsToCome(const CueListClass& list) {
    if (list.run.playedCues.size() < 2) return false;
    for (int position = list.run.currentIndex + 1; position < list.GetItemCount(); ++position) {
        const CueClass* const cue = list.GetItem(position);
        if (cue != nullptr && HasReturning(*cue)) return true;
    }
    return false;
}

/// Of the cues by which a list came to its present one, where a later cue gives values their old places back.
ValueStarts FindPlayedCuesNeeded() {
    ValueStarts starts;
    cueListPool->ForEach([&](const CueListClass& list) {
        if (HasReturnsToCome(list)) AddPlayedCues(starts, list);
    });
    return starts;
}

/// A list that was taken up at its cue has come there by these, too.
void TakeUpPlayedCues(const ValueStarts& starts) {
    for (const auto& [value, start] : starts) {
        CueListClass* const list = value.attribute ? nullptr : GetCueListOfCue(value.cue);
        if (list == nullptr || list->run.isReleased) continue;
        std::vector<CueListRun::Played>& played = list->run.playedCues;
        if (std::ranges::find(played, value.cue, &CueListRun::Played::cue) != played.end()) continue;
        played.push_back({value.cue, start});
        std::ranges::sort(played, {}, &CueListRun::Played::start);
    }
}
}  // namespace

ListStarts FindListStarts() {
    ListStarts starts;
    cueListPool->ForEach([&](const CueListClass& list) { starts[list.handle] = list.run.positionTime; });
    ForEachValue([&](const FadeClass& fade, const CueListClass& list) {
        if (fade.start <= list.run.positionTime || fade.IsOfLaterCue()) return;
        StartTime& start = starts[list.handle];
        start = std::max(start, fade.start);
    });
    return starts;
}

CueStarts FindCueStarts() {
    std::map<Handle, BegunValues> cues;
    ForEachValue([&](const FadeClass& fade, const CueListClass&) { ++cues[FindCueOf(fade)][fade.start]; });
    CueStarts starts;
    for (const auto& [cue, begun] : cues) starts[cue] = FindMostCommon(begun);
    return starts;
}

void PlaceNewValues(const RowTableClass& attributes, const CueStarts& cues) {
    ForEachAttributeIn(attributes, [&](const AttributeClass& attribute, RowTableClass::Row) {
        for (FadeClass* fade = attribute.firstFade; fade != nullptr; fade = fade->nextOfAttribute) {
            const CueListClass* const list = fade->IsOfCue() ? cueListPool->Find(fade->movement.parent) : nullptr;
            if (list == nullptr) continue;
            const auto cue = cues.find(FindCueOf(*fade));
            fade->MoveStart(cue == cues.end() ? list->run.positionTime : cue->second);
        }
    });
}

ValueStarts FindValueStarts(const std::set<PlayedValue>& single) {
    ValueStarts starts;
    ForEachValue([&](const FadeClass& fade, const CueListClass&) {
        const PlayedValue value{FindCueOf(fade), fade.attribute->handle};
        Note(starts, fade, single.contains(value) ? value : PlayedValue{value.cue});
    });
    cueListPool->ForEach([&](const CueListClass& list) { AddPlayedCues(starts, list); });
    return starts;
}

ValueStarts FindStartsUnderOthers(const ListStarts& lists) {
    ValueStarts starts = FindPlayedCuesNeeded();
    std::set<StartTime> toCome;
    for (const auto& [value, start] : starts) toCome.insert(start);
    std::map<Handle, BegunValues> cues;
    ForEachValue([&](const FadeClass& fade, CueListClass& list) {
        const StartTime present = lists.at(list.handle);
        if (fade.start >= present || !IsTakenBetween(fade, present, lists, toCome)) return;
        if (const Handle cue = FindCueTakenUp(fade, list)) cues[cue].try_emplace(fade.start);
    });
    if (cues.empty()) return starts;
    ForEachValue([&](const FadeClass& fade, const CueListClass&) {
        const auto found = cues.find(FindCueOf(fade));
        if (found != cues.end()) ++found->second[fade.start];
    });
    bool areAllAlike = true;
    for (const auto& [cue, begun] : cues) {
        starts[{cue}] = FindMostCommon(begun);
        areAllAlike &= begun.size() == 1;
    }
    if (areAllAlike) return starts;
    // A cue that was recorded while others covered it in part has some values over them and some under them.
    constexpr std::size_t most = 500;  // a state that is too long is lost
    ValueStarts own;
    ForEachValue([&](const FadeClass& fade, const CueListClass&) {
        const Handle cue = FindCueOf(fade);
        const auto ofCue = starts.find({cue});
        if (ofCue == starts.end() || own.size() == most || !IsTakenBetween(fade, ofCue->second, lists, toCome)) return;
        own[{cue, fade.attribute->handle}] = fade.start;
    });
    starts.merge(own);
    return starts;
}

void PlaceValues(const ValueStarts& starts) {
    ForEachValue([&](FadeClass& fade, const CueListClass& list) {
        const Handle cue = FindCueOf(fade);
        auto found = starts.find({cue, fade.attribute->handle});
        if (found == starts.end()) found = starts.find({cue});
        fade.MoveStart(found != starts.end() ? found->second : std::max(fade.start, list.run.positionTime));
    });
    TakeUpPlayedCues(starts);
}
