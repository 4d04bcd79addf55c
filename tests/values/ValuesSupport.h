/*
 * Gives value tests a running show: recorded items made up by the test, a session with two cue
 * lists, and a clock that moves only by ticks. A test fills the fields of items, starts fades with
 * RunCue or SetByHand and calls Tick, which advances the clock and then runs the engine once.
 * Items and session are reached through global pointers, which the constructors set and the
 * destructors reset, so only one such show may exist at a time.
 */
#pragma once

#include <map>
#include <set>

#include "EngineTick.h"
#include "core/ColorModel.h"
#include "outputs/StreamingDevicesClass.h"
#include "values/ChangedOutputs.h"
#include "values/CueListState.h"
#include "values/EffectRunner.h"
#include "values/RecordedItems.h"
#include "values/SessionState.h"
#include "values/ShowPools.h"

using namespace std::chrono_literals;

/// Cues and looks of a test, with the lists that hold them.
struct TestItems : RecordedItems {
    TestItems() { recordedItems = this; }
    ~TestItems() override { recordedItems = &noRecordedItems; }

    // Has three answers: nothing for an item without an entry in values, an empty value with the
    // item's colour if the entry lacks this attribute, else the value with the colour. An item
    // with only a colour still needs an entry in values.
    std::optional<Recorded> GetRecorded(Handle item, Handle attribute) override {
        const auto found = values.find(item);
        if (found == values.end()) return {};
        const auto value = found->second.find(attribute);
        if (value == found->second.end()) return Recorded{{}, Find(colours, item)};
        return Recorded{value->second, Find(colours, item)};
    }
    Handle GetParentList(Handle item) override {
        const auto found = lists.find(item);
        return found == lists.end() ? Handle() : found->second;
    }
    // Keeps the caller's times and replaces only the value.
    std::optional<Mark> FindMark(Handle, const AttributeClass&, Mark times) override {
        if (!mark) return {};
        times.value = *mark;
        return times;
    }
    std::optional<std::int32_t> GetValueBefore(Handle, const AttributeClass&) override { return valueBefore; }
    std::optional<std::int32_t> GetTrackedValue(Handle cue, const AttributeClass& attribute) override {
        return Find(values[cue], attribute.handle);
    }
    bool IsBlockCue(Handle cue) override { return cue == blockCue; }
    bool IsInCueList(Handle, std::uint32_t number) override { return number != missingFixture; }
    std::optional<std::int32_t> GetEffectLevel(Handle, Handle, AttributeFamily) override { return effectLevel; }
    void LevelMoved(FadeClass& fade) override { levels.push_back(fade.GetValue()); }
    void FadeEnded(FadeClass& fade) override { ended.push_back(fade.handle); }

    template <class Map>
    static std::optional<typename Map::mapped_type> Find(const Map& map, Handle key) {
        const auto found = map.find(key);
        return found == map.end() ? std::nullopt : std::optional(found->second);
    }

    std::map<Handle, std::map<Handle, std::int32_t>> values;  ///< item, then attribute
    std::map<Handle, QRgb> colours;
    std::map<Handle, Handle> lists;
    std::optional<std::int32_t> mark;
    std::optional<std::int32_t> valueBefore;
    std::optional<std::int32_t> effectLevel;
    Handle blockCue;
    std::uint32_t missingFixture = 0;  ///< that no cue has
    std::vector<std::int32_t> levels;
    std::vector<Handle> ended;
};

/// A show whose clock the test moves, tick by tick.
struct RunningShow : ShowPools {
    static constexpr Handle cueList{0x08000101};
    static constexpr Handle otherList{0x08000102};
    static constexpr Handle cue{0x7F000001};
    static constexpr Handle otherCue{0x7F000002};
    // Wait divides by this and rounds up: with a period of 20 ms, 50 ms would take (50 + 19) / 20
    // = 3 ticks.
    static constexpr auto tick = std::chrono::milliseconds(loopPeriodMs);

    // engineReady comes last, as it lets ticks work on the show; by then the session, the lists
    // and the time must be in place.
    RunningShow() {
        consoleSessionState = &session;
        session.handle = Handle(0x18000001);
        items.lists = {{cue, cueList}, {otherCue, otherList}};
        AddCueListState(cueList);
        AddCueListState(otherList);
        nowMs = GetEngineTimeMs();
        outputDevices.reset();  // the test takes the outputs that changed
        engineReady = true;
    }
    // Runs before the members and the ShowPools base go, so the show is still open while the lists
    // are removed. Outputs left over are taken so that the next test starts without them.
    ~RunningShow() {
        for (const Handle list : {cueList, otherList}) RemoveCueListState(list);
        consoleSessionState = nullptr;
        changedOutputs.Take();
    }

    void Tick(int count = 1) {
        for (int i = 0; i < count; ++i) {
            clock.Advance(tick);
            engineTick();
        }
    }
    /// Ticks until so much time has passed.
    void Wait(std::chrono::milliseconds time) { Tick(static_cast<int>((time + tick - 1ms) / tick)); }

    /// A cue of a list takes the attribute to a value.
    FadeClass& RunCue(AttributeClass& attribute, std::int32_t value, std::int32_t fadeMs = 0, Handle wanted = cue) {
        // The fade belongs to the cue's list, so cues of different lists keep separate fades on
        // one attribute. An item without a list makes at throw.
        FadeClass& fade = attribute.FindOrCreateFade(liveBuffer, items.lists.at(wanted));
        fade.Start({.item = wanted, .endValue = value, .fadeMs = fadeMs});
        return fade;
    }
    /// The operator types a value.
    FadeClass& SetByHand(AttributeClass& attribute, std::int32_t value, std::int32_t fadeMs = 0) {
        // Goes to the session's output buffer, where RunCue goes to the live one.
        FadeClass& fade = attribute.FindOrCreateFade(session.GetOutputBuffer(), manualSource);
        fade.Start({.item = manualSource, .endValue = value, .fadeMs = fadeMs});
        fade.state |= ValueFlag::Held | ValueFlag::Changed;
        return fade;
    }

    HeldClock clock;
    SessionState session;
    TestItems items;
};
