#pragma once

#include "../RunningCues.h"
#include "playback/recording/Recording.h"
#include "values/FixtureClass.h"
#include "values/Programmer.h"

/// Cues and memories that are recorded while the dimmers play. As in a new show, a list goes to what it records.
struct RecordTest : RunningCuesTest {
    RecordTest() { settings.recordReassert = true; }

    /// As the operator sets a level, in percent.
    FadeClass& Set(std::uint32_t fixture, int level, int fadeMs = 0) const {
        return attributePool->Find(Intensity(fixture))
            ->SetManualValue(session.GetOutputBuffer(), level * 1000, {fadeMs});
    }
    void Clear() {
        for (int stage = 0; stage < 4; ++stage) ClearProgrammer(session);
    }
    /// A new memory that holds light 1 at 80 %, up at a level in percent, with nothing set by hand.
    LookClass& RaiseMemory(LookPageClass& page, int level = 100) {
        Set(1, 80);
        EXPECT_TRUE(Record(session, {.list = page.handle, .numbers = {1000}}));
        Clear();
        LookClass& look = *page.GetItem(0);
        look.FadeLevel(level * 1000, 0);
        Pass(0ms);
        return look;
    }
    RecordResult Into(int number, RecordRequest request = {}) {
        request.list = list.handle;
        request.numbers = {number};
        return Record(session, request);
    }
    using RunningCuesTest::Recorded;
    std::vector<std::string> Recorded(int number) const {
        const CueClass* const cue = list.FindItemByNumber(number);
        return cue == nullptr ? std::vector<std::string>{"no cue"} : Recorded(*cue);
    }
    bool IsHeld(std::uint32_t fixture) const {
        return attributePool->Find(Intensity(fixture))->TestManualFadeFlags(session.GetOutputBuffer(), ValueFlag::Held);
    }
    static inline const RecordRequest changes{.from = RecordFrom::Changes, .merges = true};
};
