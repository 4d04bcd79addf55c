#pragma once

#include <map>

#include "EngineTick.h"
#include "PlaybackSupport.h"
#include "core/EngineState.h"
#include "values/RecordedItems.h"
#include "values/SessionState.h"

using namespace std::chrono_literals;

/// A show with a few dimmers and a cue list, on a clock that the test moves tick by tick.
struct RunningCuesTest : PlaybackTest {
    static constexpr auto tick = std::chrono::milliseconds(loopPeriodMs);
    static constexpr int full = 100000;

    RunningCuesTest() {
        consoleSessionState = &session;
        consoleMessageLog = &messages;
        engineReady = true;
        SetShowModified(false);
        session.handle = Handle(0x18000001);
        settings.defaultItemTimeMs = 1000;
        for (std::uint32_t number = 1; number <= 4; ++number) Patch(number);
        Tick();
    }
    ~RunningCuesTest() override {
        consoleSessionState = nullptr;
        consoleMessageLog = nullptr;
        isMoveInBlackOff = false;
    }

    void Tick(int count = 1) {
        for (int i = 0; i < count; ++i) {
            clock.Advance(tick);
            engineTick();
        }
    }
    /// Ticks until so much time has passed, and what it moves has settled.
    void Pass(std::chrono::milliseconds time) { Tick(static_cast<int>(time / tick) + 3); }

    static Handle Intensity(std::uint32_t fixture) { return Handle::Attribute(intensityId, fixture); }
    static AttributeClass& Attribute(std::uint32_t id, std::uint32_t fixture) {
        return *fixturePool->GetFixture(fixture)->AddAttribute(id);
    }
    /// What the outputs get of a fixture's intensity, in percent.
    static int Level(std::uint32_t fixture) { return attributePool->Find(Intensity(fixture))->sentValue / 1000; }
    static std::vector<int> Levels() { return {Level(1), Level(2), Level(3), Level(4)}; }

    /// The most percent that a lamp moves from one tick to the next.
    int FindGreatestStep(std::chrono::milliseconds time) {
        int greatest = 0;
        std::vector<int> before = Levels();
        for (int i = 0; i < time / tick + 3; ++i) {
            Tick();
            const std::vector<int> now = Levels();
            for (std::size_t lamp = 0; lamp < now.size(); ++lamp) {
                greatest = std::max(greatest, std::abs(now[lamp] - before[lamp]));
            }
            before = now;
        }
        return greatest;
    }

    using Values = std::map<Handle, std::int32_t>;
    /// A cue that records these values.
    static CueClass& AddCue(CueListClass& list, int number, const Values& values) {
        CueClass& cue = *list.FindOrCreateItem(number);
        SetValues(cue, values);
        cue.UpdateTotalTime();
        return cue;
    }
    static void SetValues(CueClass& cue, const Values& values) {
        cue.values.Clear();
        for (const auto& [attribute, value] : values) cue.values.AddToRanges(attribute.value(), std::uint32_t(value));
        cue.SetChangedFlags();
    }
    /// A cue that takes dimmers to levels in percent.
    CueClass& AddCue(int number, const std::map<std::uint32_t, int>& levels) {
        Values values;
        for (const auto& [fixture, level] : levels) values[Intensity(fixture)] = level * 1000;
        return AddCue(list, number, values);
    }
    /// What an item records of the dimmers, as "fixture:percent".
    static std::vector<std::string> Recorded(const RunItemWithAttributesClass& item) {
        std::vector<std::string> texts;
        item.values.ForEachValue([&](RowTableClass::Cell attribute, RowTableClass::Row value) {
            texts.push_back(std::to_string(Handle(attribute).fixtureNumber()) + ":" + std::to_string(value[0] / 1000));
        });
        return texts;
    }
    QString LastMessage() const { return messages.entries().empty() ? QString() : messages.entries().back().text; }

    HeldClock clock;
    SessionState session;
    MessageLogClass messages{100};
    CueListClass& list = *cueListPool->CreateList("Main");
};
