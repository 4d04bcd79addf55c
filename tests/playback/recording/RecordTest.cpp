#include "../RunningCues.h"
#include "playback/PlaybackLinks.h"
#include "playback/Undo.h"
#include "playback/recording/Recording.h"
#include "values/FixtureClass.h"
#include "values/Programmer.h"

namespace {
using testing::ElementsAre;
using testing::IsEmpty;
using Outcome = RecordResult::Outcome;

struct RecordTest : RunningCuesTest {
    RecordTest() { settings.recordReassert = true; }

    /// As the operator sets a level, in percent.
    void Set(std::uint32_t fixture, int level, int fadeMs = 0) {
        attributePool->Find(Intensity(fixture))->SetManualValue(session.GetOutputBuffer(), level * 1000, {fadeMs});
    }
    RecordResult Into(int number, RecordRequest request = {}) {
        request.list = list.handle;
        request.numbers = {number};
        return Record(session, request);
    }
    std::vector<std::string> Recorded(int number) const {
        std::vector<std::string> texts;
        const CueClass* const cue = list.FindItemByNumber(number);
        if (cue == nullptr) return {"no cue"};
        cue->values.ForEachValue([&](RowTableClass::Cell attribute, RowTableClass::Row value) {
            texts.push_back(std::to_string(Handle(attribute).fixtureNumber()) + ":" + std::to_string(value[0] / 1000));
        });
        return texts;
    }
    bool IsHeld(std::uint32_t fixture) const {
        return attributePool->Find(Intensity(fixture))->TestManualFadeFlags(session.GetOutputBuffer(), ValueFlag::Held);
    }
    static inline const RecordRequest changes{.from = RecordFrom::Changes, .merges = true};
};
}  // namespace

TEST_F(RecordTest, TakesWhereTheLightLeadsAndLetsItGoOn) {
    Set(1, 80, 1000);
    Pass(500ms);
    const int halfWay = Level(1);
    EXPECT_TRUE(Into(1000));
    EXPECT_THAT(Recorded(1000), ElementsAre("1:80"));
    EXPECT_LE(FindGreatestStep(1s), 8) << "the list leads it on in the time that it still needs";
    EXPECT_GT(halfWay, 30);
    EXPECT_EQ(Level(1), 80);
    EXPECT_FALSE(IsHeld(1));
    EXPECT_FALSE(list.run.isReleased);
}

TEST_F(RecordTest, MastersThatHoldTheNewItemDownTooNeverCount) {
    CueListClass& other = *cueListPool->CreateList("Other");
    AddCue(1000, {{1, 100}}).Goto(0, 0);
    AddCue(other, 1000, {{Intensity(2), full}}).Goto(0, 0);
    list.FadeMaster({}, 50000, 0);
    other.FadeMaster({}, 50000, 0);
    settings.grandMasters[0].level = 30000;
    Pass(100ms);
    EXPECT_TRUE(Into(2000));
    EXPECT_THAT(Recorded(2000), ElementsAre("2:50")) << "light 1 tracks at full";
}

TEST_F(RecordTest, AnUpdateTakesEachChangeOnce) {
    AddCue(1000, {{1, 10}});
    AddCue(3000, {{1, 30}}).Goto(0, 0);
    AddCue(4000, {{1, 40}});
    Pass(0ms);
    Set(2, 50);
    EXPECT_TRUE(Into(4000, changes));
    Pass(1s);
    EXPECT_TRUE(IsHeld(2)) << "no cue on stage gives the light";
    EXPECT_EQ(Level(2), 50);
    EXPECT_EQ(Into(1000, changes).outcome, Outcome::NothingToStore);
    Set(3, 60);
    EXPECT_TRUE(Into(3000, changes));
    EXPECT_THAT(Recorded(3000), ElementsAre("1:30", "3:60"));
    Pass(0ms);
    EXPECT_FALSE(IsHeld(3));
    EXPECT_EQ(Level(3), 60);
}

TEST_F(RecordTest, RefusesWhatItCannotStore) {
    AddCue(1000, {{1, 10}});
    Set(2, 50);
    list.editLock = true;
    SetShowModified(false);
    EXPECT_EQ(Into(1000).outcome, Outcome::Locked);
    EXPECT_EQ(Record(session, {.list = Handle(0x08000199)}).outcome, Outcome::NoPlace);
    EXPECT_EQ(Record(session, {.item = Handle(0x7F000199)}).outcome, Outcome::Gone);
    EXPECT_THAT(Recorded(1000), ElementsAre("1:10"));
    EXPECT_FALSE(showModified.load());
}

TEST_F(RecordTest, WhatIsOnStageIsNotPlayedAgain) {
    static int macros;
    macros = 0;
    const auto before = std::exchange(runStoredMacro, [](const StoredMacroClass&, Handle) { ++macros; });
    CueClass& cue = AddCue(1000, {{1, 10}});
    cue.cueMacro.message = "Curtain";
    cue.Goto(0, 0);
    Pass(0ms);
    EXPECT_EQ(macros, 1);
    Set(2, 50);
    EXPECT_TRUE(Into(1000, changes));
    Set(3, 50);
    EXPECT_TRUE(Into(1000)) << "replaced";
    Set(4, 50);
    EXPECT_TRUE(WriteBack(session, FindUpdateSources(session, cue.handle)));
    Pass(0ms);
    EXPECT_THAT(Levels(), ElementsAre(10, 50, 50, 50));
    EXPECT_EQ(macros, 1);
    Set(1, 70);
    EXPECT_TRUE(Into(2000));
    EXPECT_EQ(macros, 1);
    list.SetCurrentIndex(1);
    EXPECT_TRUE(Into(1000));
    EXPECT_EQ(macros, 2) << "the list moves to the cue and runs it";
    runStoredMacro = before;
}

TEST_F(RecordTest, TheLastCueOfARangeShowsWhatTheFirstOneTook) {
    Set(1, 80);
    EXPECT_TRUE(Record(session, {.list = list.handle, .numbers = {5000, 6000, 7000}}));
    EXPECT_THAT(Recorded(5000), ElementsAre("1:80"));
    EXPECT_THAT(Recorded(7000), IsEmpty());
    Pass(1s);
    EXPECT_EQ(Level(1), 80);
    EXPECT_EQ(list.GetCurrentItem()->number, 7000);
}

TEST_F(RecordTest, AMemoryLeavesTheProgrammerAlone) {
    LookPageClass& page = *lookPagePool->CreateList("Memories");
    AddCue(1000, {{1, 40}}).Goto(0, 0);
    Pass(0ms);
    Set(2, 50);
    EXPECT_TRUE(Record(session, {.list = page.handle, .numbers = {1000}}));
    EXPECT_TRUE(IsHeld(2));
    LookClass& look = *page.GetItem(0);
    EXPECT_EQ(look.values.FindInRanges(Intensity(3).value()), -1);
    EXPECT_EQ(look.GetType(), LookType::Additive);
    look.FadeLevel(50000, 0);
    Pass(0ms);
    EXPECT_TRUE(Record(session, {.item = look.handle}));
    EXPECT_EQ(look.values.GetPayload(look.values.FindInRanges(Intensity(2).value()))[0], 50000u)
        << "its own level doesn't count";
    for (int stage = 0; stage < 4; ++stage) ClearProgrammer(session);
    EXPECT_EQ(Record(session, {.item = look.handle, .from = RecordFrom::Changes, .merges = true}).outcome,
              Outcome::NothingToStore);
}

TEST_F(RecordTest, ALightThatAMemoryLosesStaysUp) {
    LookPageClass& page = *lookPagePool->CreateList("Memories");
    Set(1, 80);
    EXPECT_TRUE(Record(session, {.list = page.handle, .numbers = {1000}}));
    for (int stage = 0; stage < 4; ++stage) ClearProgrammer(session);
    LookClass& look = *page.GetItem(0);
    look.FadeLevel(50000, 0);
    Pass(0ms);
    Set(2, 50);
    Pass(0ms);
    EXPECT_THAT(Levels(), ElementsAre(40, 50, 0, 0));
    EXPECT_TRUE(Record(session, {.item = look.handle, .withMemories = false}));
    EXPECT_EQ(look.values.FindInRanges(Intensity(1).value()), -1);
    Pass(0ms);
    EXPECT_THAT(Levels(), ElementsAre(40, 50, 0, 0));

    for (int stage = 0; stage < 4; ++stage) ClearProgrammer(session);
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(0, 25, 0, 0)) << "the memory alone";
    EXPECT_EQ(TakeBack(session, LastEdit::Recording), UndoResult::Done);
    Pass(0ms);
    EXPECT_THAT(Levels(), ElementsAre(40, 25, 0, 0));
}

TEST_F(RecordTest, ADeletedCueThatReturnsShowsItsLightAgain) {
    AddCue(1000, {{1, 10}});
    CueClass& cue = AddCue(2000, {{2, 20}});
    AddCue(3000, {{3, 30}}).Goto(0, 0);
    Pass(0ms);
    EXPECT_TRUE(list.DeleteCue(&session, cue.position, false));
    list.GetItem(1)->Goto(0, 0);
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(10, 0, 30, 0));
    EXPECT_EQ(TakeBack(session, LastEdit::Deletion), UndoResult::Done);
    list.GetItem(2)->Goto(0, 0);
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(10, 20, 30, 0));
}

TEST_F(RecordTest, AnUndoneRecordingLeavesDarkLightsToTheirCues) {
    AddCue(1000, {{1, 10}}).Goto(0, 0);
    AddCue(2000, {{2, 20}});
    Pass(0ms);
    Set(3, 30);
    EXPECT_TRUE(Into(5000)) << "light 2 is dark in it";
    Pass(1s);
    EXPECT_EQ(TakeBack(session, LastEdit::Recording), UndoResult::Done);
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(10, 0, 30, 0));
    EXPECT_FALSE(IsHeld(2));
    EXPECT_TRUE(IsHeld(3));
}

TEST_F(RecordTest, ARecordingIsTakenBackFromACueThatWasDeletedSince) {
    AddCue(1000, {{1, 10}}).Goto(0, 0);
    CueClass& cue = AddCue(2000, {{2, 20}});
    Pass(0ms);
    Set(3, 30);
    EXPECT_TRUE(Into(2000));
    EXPECT_TRUE(list.DeleteCue(&session, cue.position, false));
    EXPECT_EQ(TakeBack(session, LastEdit::Recording), UndoResult::Done);
    EXPECT_EQ(TakeBack(session, LastEdit::Deletion), UndoResult::Done);
    EXPECT_THAT(Recorded(2000), ElementsAre("2:20"));
}
