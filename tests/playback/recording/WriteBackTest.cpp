/*
 * Checks the update that sends levels set by hand back to the cues and looks that they came from.
 * FindUpdateSources lists the items in question, each with its role for the given cue, and
 * WriteBack stores into those it is handed, so a test can choose by passing fewer. Afterwards the
 * tests look at what was stored, at whether the lights are still held, and at the output, which
 * has to stay as the operator left it.
 */
#include "RecordTest.h"

// An update of all items at once: each changed value goes back to where it came from.

namespace {
using testing::ElementsAre;

struct WriteBackTest : RecordTest {
    bool Update(const CueClass& cue) { return bool(WriteBack(session, FindUpdateSources(session, cue.handle))); }
};
}  // namespace

TEST_F(WriteBackTest, ACueOnItsWayTakesAnUpdateAlong) {
    CueClass& cue = AddCue(1000, {{1, 50}});
    list.Go(nullptr);
    // The first round updates in the middle of the fade, the second while it is halted. In both
    // the new light has to be at its 40 % at once, and not fade in with the rest of the cue.
    for (const bool isHalted : {false, true}) {
        const std::uint32_t fixture = isHalted ? 3 : 2;
        Tick(10);
        if (isHalted) list.HaltOrBack();
        Set(fixture, 40);
        Tick(2);
        EXPECT_TRUE(Update(cue));
        Tick(2);
        EXPECT_FALSE(IsHeld(fixture));
        EXPECT_EQ(Level(fixture), 40) << isHalted;
    }
    // There is no second cue, so this takes the halted fade on to its end, with light 1 at 50 %.
    list.Go(nullptr);
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(50, 40, 40, 0));
}

TEST_F(WriteBackTest, ValuesGoWhereTheyCameFrom) {
    LookPageClass& page = *lookPagePool->CreateList("Levels");
    LookClass& look = *page.FindOrCreateItem(1000);
    look.values.AddToRanges(Intensity(1).value(), 30000);
    // A value in a cue can be the handle of a look in place of a level. Light 1 then gets the 30 %
    // of that look.
    const auto named = static_cast<std::int32_t>(look.handle.value());
    CueClass& first = AddCue(list, 1000, {{Intensity(1), named}, {Intensity(2), 20000}});
    CueClass& second = AddCue(2000, {{3, 40}});
    first.Goto(0, 0);
    Pass(0s);
    EXPECT_EQ(Level(1), 30) << "a cue may refer to a look";
    list.Go(nullptr);
    Pass(1s);
    // The four lights differ in their origin: 1 comes from the look, 2 from the first cue, 3 from
    // the second, and 4 from nowhere.
    for (const std::uint32_t fixture : {1, 2, 3, 4}) Set(fixture, 77);
    Tick(3);
    const std::vector<UpdateSource> all = FindUpdateSources(session, second.handle);
    const auto isSource = [](Handle item, std::uint32_t roles) {
        return testing::AllOf(testing::Field(&UpdateSource::item, item), testing::Field(&UpdateSource::roles, roles));
    };
    EXPECT_THAT(all, testing::UnorderedElementsAre(isSource(second.handle, UpdateRole::TheCue),
                                                   isSource(first.handle, UpdateRole::PlayingCue),
                                                   isSource(look.handle, UpdateRole::NamedByPlayingCue)));
    EXPECT_TRUE(WriteBack(session, all));
    EXPECT_THAT(Recorded(look), ElementsAre("1:77"));
    EXPECT_EQ(first.values.GetPayload(0)[0], look.handle.value()) << "the cue goes on to refer to it";
    EXPECT_THAT(Recorded(first), ElementsAre(testing::_, "2:77"));
    EXPECT_THAT(Recorded(second), ElementsAre("3:77", "4:77")) << "and what came from nowhere goes here";
    Tick(3);
    EXPECT_FALSE(IsHeld(1) || IsHeld(4));
    EXPECT_THAT(Levels(), ElementsAre(77, 77, 77, 77));

    Set(2, 88);
    Tick(3);
    // Light 2 comes from the first cue, but only the second is handed over, so it takes the 88 %.
    EXPECT_TRUE(WriteBack(session, std::vector{UpdateSource{second.handle, UpdateRole::TheCue}}));
    EXPECT_THAT(Recorded(second), ElementsAre("2:88", "3:77", "4:77")) << "unless that wasn't chosen";
}

TEST_F(WriteBackTest, ALightIsCorrectedInTheCueThatPutsItOutUnlessTheCurrentOneWasChosenToo) {
    AddCue(1000, {{1, 50}, {2, 50}});
    const CueClass& dark = AddCue(2000, {{1, 0}, {2, 0}});
    CueClass& current = AddCue(3000, {{3, 40}});
    current.Goto(0, 0);
    Pass(0s);
    Set(1, 30);
    Tick(2);
    // Light 1 has its zero from cue 2000, so the 30 % replaces that zero. The 50 % in cue 1000 is
    // no longer in effect.
    EXPECT_TRUE(WriteBack(session, std::vector{UpdateSource{dark.handle, UpdateRole::PlayingCue}}));
    EXPECT_THAT(Recorded(dark), ElementsAre("1:30", "2:0"));
    Set(2, 20);
    Tick(2);
    EXPECT_TRUE(Update(current));
    EXPECT_THAT(Recorded(current), ElementsAre("2:20", "3:40"));
}

TEST_F(WriteBackTest, ALightThatAMemoryTakesBackStaysWhereTheOperatorSetIt) {
    const LookClass& look = RaiseMemory(*lookPagePool->CreateList("Memories"));
    const CueClass& cue = AddCue(1000, {{1, 70}});
    list.Go(nullptr);
    Pass(1s);
    // The update comes halfway through this fade, which has to run on to 30 %. A drop of the
    // manual value would let the cue's 70 % through, and that would show as a step of more than 4.
    Set(1, 30, 1000);
    Pass(500ms);
    EXPECT_TRUE(Update(cue));
    EXPECT_THAT(Recorded(look), ElementsAre("1:30"));
    EXPECT_LE(FindGreatestStep(1s), 4);
    EXPECT_EQ(Level(1), 30) << "though a brighter cue lies under it";
    Clear();
    Pass(0ms);
    EXPECT_EQ(Level(1), 70);
    Set(1, 90, 1000);
    Pass(500ms);
    EXPECT_TRUE(Update(cue));
    EXPECT_LE(FindGreatestStep(1s), 4);
    EXPECT_EQ(Level(1), 90);
}

TEST_F(WriteBackTest, AnEarlierCueShowsItsNewValuesAtOnceUnlessALaterOneHasItsOwn) {
    AddCue(1000, {{1, 10}, {2, 10}, {3, 10}});
    CueClass& second = AddCue(2000, {{3, 20}});
    AddCue(3000, {{4, 30}});
    second.Goto(0, 0);
    Pass(0s);
    Set(1, 50);
    Tick(2);
    EXPECT_TRUE(Update(second));
    EXPECT_THAT(Recorded(1000), ElementsAre("1:50", "2:10", "3:10"));
    // Both lights are stored in cue 1000 while cue 2000 plays. Light 2 tracks through and shows
    // its 60 % from the list. Light 3 has 20 % of its own in cue 2000, so it stays held at 70 %
    // until the Clear.
    Set(2, 60);
    Set(3, 70);
    EXPECT_TRUE(Into(1000, changes));
    Tick(3);
    EXPECT_THAT(Levels(), ElementsAre(50, 60, 70, 0));
    EXPECT_TRUE(IsHeld(3)) << "the second cue would give another level";
    Clear();
    list.Go(nullptr);
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(50, 60, 20, 30));
}
