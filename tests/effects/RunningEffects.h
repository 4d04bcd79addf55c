/*
 * Gives effect tests a running console and the means to start effects, record them and watch what
 * the lights show. A test sets values, starts effects in the programmer and then either lets ticks
 * pass or records all of it into a cue or look, which empties the programmer. The watching
 * functions themselves move the console on, so two calls in a row see different ticks. Settings
 * and manual values are in thousandths, while the watching functions return whole percent.
 */
#pragma once

#include <gmock/gmock.h>

#include <algorithm>

#include "RunningConsole.h"
#include "effects/EffectOperations.h"
#include "effects/EffectsClass.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "playback/recording/Recording.h"
#include "values/AttributeCounts.h"
#include "values/Programmer.h"

/// A console on which effects are started, recorded and watched. Fixtures 1 to 100 are dimmers.
class RunningEffects : public RunningConsole {
  protected:
    using Settings = std::vector<EffectSetting>;
    static constexpr std::uint32_t wash = 201;  ///< after PatchWash: moves, and mixes colour

    static SessionState& session() { return *consoleSessionState; }
    static void SetLevels(std::uint32_t last, int percent, std::uint32_t first = 1) {
        for (std::uint32_t number = first; number <= last; ++number) {
            fixturePool->GetFixture(number)->intensity->SetManualValue(liveBuffer, percent * 1000);
        }
    }
    // Has to run before the wash is used. The library type is set first, because the assignments
    // and indices are rebuilt from it.
    void PatchWash() {
        FixtureClass& fixture = *fixturePool->AllocateFixture(Handle::Fixture(wash));
        fixture.libraryType = Handle(0x1B000000 + 2222);
        fixturePool->RebuildLibraryAssignments();
        fixturePool->UpdateFixtureIndices();
        Pass(0ms);
    }
    /// The next tick is the first of its cycle.
    static EffectsClass& Start(EffectType type, const QString& fixtures, const Settings& settings = {},
                               std::uint32_t attribute = intensityId) {
        // The defaults come first, so that the given settings win over them. The pool owns the
        // effect, and the reference is good until the effect is stopped.
        EffectsClass& effect = *CreateProgrammerEffect(session(), {type, attribute, fixtures});
        effect.ApplySimpleDefaults();
        effect.SetParameters(settings);
        return effect;
    }
    static constexpr EffectSetting timed{Fx::Cycle, Fx::Time};
    /// A cycle of so many ticks.
    static constexpr EffectSetting Lasts(int ticks) { return {Fx::Time, ticks * loopPeriodMs}; }

    void Ticks(int count) {
        for (int i = 0; i < count; ++i) Tick();
    }
    static int Percent(std::uint32_t fixture, std::uint32_t attribute = intensityId) {
        // Rounds to the nearest whole number, also for negative pan and tilt: -20000 becomes -20.
        return static_cast<int>(std::lround(Value(fixture, attribute) / 1000.0));
    }
    static std::vector<int> Levels(std::uint32_t last) {
        std::vector<int> levels;
        for (std::uint32_t number = 1; number <= last; ++number) levels.push_back(Percent(number));
        return levels;
    }
    /// What a fixture shows in each of the next ticks.
    std::vector<int> Watch(int ticks, std::uint32_t fixture = 1, std::uint32_t attribute = intensityId) {
        std::vector<int> values;
        for (int i = 0; i < ticks; ++i) {
            Tick();
            values.push_back(Percent(fixture, attribute));
        }
        return values;
    }
    /// The least and the greatest of those.
    std::pair<int, int> WatchRange(int ticks, std::uint32_t fixture = 1, std::uint32_t attribute = intensityId) {
        // Needs at least one tick, since an empty row has no least value.
        const auto [low, high] = std::ranges::minmax(Watch(ticks, fixture, attribute));
        return {low, high};
    }
    /// The first fixtures as "#..#" by whether they give light, once for each pattern that the next ticks show.
    std::string WatchPatterns(int ticks, std::uint32_t last) {
        std::string patterns;
        std::string before;
        for (int i = 0; i < ticks; ++i) {
            Tick();
            std::string now;
            // A light counts as on above 50, so one at exactly half is dark. The first tick always
            // adds a pattern, because there is none before it. After that, dimmers at 100, 0, 0
            // for ten ticks add "#.." once.
            for (const int level : Levels(last)) now += level > 50 ? '#' : '.';
            if (std::exchange(before, now) != now) patterns += (patterns.empty() ? "" : " ") + now;
        }
        return patterns;
    }

    void ClearAll() {
        // One clear may not take everything away. It is repeated until no value is held, with the
        // manual fade time in between for lights to go out, and at most four times, so that a
        // value that stays can't hang the test.
        for (int i = 0; i < 4 && CountAttributes(ValueFlag::Held) > 0; ++i) {
            ClearProgrammer(session());
            Pass(std::chrono::milliseconds(session().manualFadeMs));
        }
    }
    void EmptyProgrammer() {
        Pass(0ms);
        ClearAll();
        // Goes through a copy, because stopping an effect takes it out of the session's list.
        for (const Handle effect : std::vector(session().effects)) StopEffect(effect);
    }
    static RunItemWithAttributesClass& RecordChanges(const RunItemListClass& list, int number) {
        // Item numbers are kept in thousandths, so number 2 is passed as 2000.
        const RecordResult result =
            ::Record(session(), {.list = list.handle, .numbers = {number * 1000}, .from = RecordFrom::Changes});
        EXPECT_TRUE(result);
        return *FindRunItem(result.items.front());
    }
    /// Records the programmer with its effects, and empties it.
    CueClass& Record(CueListClass& list, int number, int fadeMs = 0) {
        Ticks(3);
        CueClass& cue = static_cast<CueClass&>(RecordChanges(list, number));
        // The total time is worked out from the groups, so it has to be updated after the fade
        // time is changed.
        cue.parts.front().groups[RunItemPartClass::Up].time = fadeMs;
        cue.UpdateTotalTime();
        // The cue is released and the programmer emptied, so recording leaves no light behind and
        // the next values start from nothing.
        list.Release(0);
        EmptyProgrammer();
        return cue;
    }
    LookClass& Record(LookPageClass& page, int number) {
        Ticks(3);
        LookClass& look = static_cast<LookClass&>(RecordChanges(page, number));
        look.SetType(LookType::Additive);
        // A recorded look starts with its fader down. Tests bring it up themselves.
        look.FadeLevel(0, 0);
        EmptyProgrammer();
        return look;
    }
    static std::int32_t AsValue(Handle handle) { return static_cast<std::int32_t>(handle.value()); }
};
