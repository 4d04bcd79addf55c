/*
 * Plays whole sessions of recording and checks cues, looks, palettes and groups together with the
 * light on stage. A test types levels, which wait in the programmer until Record or Update stores
 * them, and LetGo gives the lights back to the list, so that what follows doesn't store them
 * again. Much depends on the target that a command picks when none is typed: what was loaded or
 * recorded last, the cue being edited blind, or the cue where the list stands. Levels are compared
 * as text such as "1=10 2=20", which holds just what an item itself stores and not what tracks
 * into it.
 */
#include "core/ShowModified.h"
#include "effects/EffectOperations.h"
#include "playback/recording/Recording.h"
#include "programming/BlindEdit.h"
#include "programming/TypingOperator.h"
#include "values/FixtureSelection.h"
#include "values/ValueCommands.h"

using testing::ElementsAre;
using testing::EndsWith;

namespace {
class RecordCommandTest : public TypingOperator {
  protected:
    /// Fixture n comes on in cue n and tracks on; the list stands in cue 3.
    void RecordThreeCues() {
        // Cue 2 stores only fixture 2 and cue 3 only fixture 3, as the earlier ones track. Several
        // tests rely on these exact contents.
        Type("1 At 10 Enter Record Cue 1 Enter 2 At 20 Enter Record Cue 2 Enter 3 At 30 Enter Record Cue 3 Enter");
        LetGo();
        // A time of 0 skips the fade, so that the stage is at its levels at once.
        Type("Goto 3 At 0 Enter");
    }
    void PatchColourMixer() { Run("KX.SetFixtureType(101,'Generic','LED RGB','8 bit') KX.PatchFixture(101,201)"); }
    void SetColour(int red) {
        Run("KX.AttributeSetValue('101','color a'," + std::to_string(red) + ")");
        Pass(0ms);
    }
};
}  // namespace

TEST_F(RecordCommandTest, TheLineShowsWhatWillBeRecordedWhere) {
    // An empty list proposes cue 1, before any number is typed.
    Type("1 At 50 Enter Record");
    EXPECT_EQ(text(), "Record [Live-Sub ] (Cue 1)");
    EXPECT_EQ(session().live.feedback.heading, "---Record Cue---");
    EXPECT_EQ(session().live.feedback.target, "Main Cue List [ All ] ");
    Type("3.5 CueOnly");
    EXPECT_EQ(session().live.feedback.summary, "[Live-Sub ]  QONLY [All]");
    Type("Enter");
    EXPECT_EQ(lastMessage(), "Record [Live-Sub ] , All  QONLY,  Cue 3.5, Main Cue List");
    EXPECT_EQ(Levels(cue(3.5)), "1=50");
    // Times are kept in milliseconds.
    EXPECT_EQ(std::pair(cue(3.5).mibWaitMs, cue(3.5).mibFadeMs), std::pair(1000, 2000));
    Type("Record Record");
    EXPECT_EQ(Numbers(list()), "3.5 4") << "the key twice takes the next whole number";
    Type("Record +Col");
    EXPECT_THAT(text(), testing::StartsWith("Record Delta -Sub "));
    // Undo drops the open Record command first. With lights selected the next Record is selective,
    // and the number proposed is the one behind 4.
    Type("Undo 1 Thru 2 Record");
    EXPECT_EQ(text(), "1 thru 2 Selective Record [Selected](Cue 5)");
}

// Each answer meets the same question, and apart from the yes in its various forms, whatever is
// typed leaves the cue alone. A plain Enter replaces here, but after Clear and Record it merges,
// and Replace has to be named.
TEST_F(RecordCommandTest, OnlyYesChangesACueThatExists) {
    const struct {
        const char* answer;
        const char* levels;
    } cases[] = {
        {"Undo", "1=10"},
        {"Clear", "1=10"},
        {"5", "1=10"},
        {"Goto Load", "1=10"},
        {"Label 'x Enter", "1=10"},
        {"Enter", "2=20"},
        {"Replace Enter", "2=20"},
        {"Merge Enter", "1=10 2=20"},
        {"Record", "1=10"},
        {"Clear Record", "1=10"},
        {"Clear Record Enter", "1=10 2=20"},
        {"Clear Record Replace Enter", "2=20"},
    };
    for (const auto& [answer, levels] : cases) {
        // A new show for each answer, since some of them change the cue.
        NewShow();
        Type("1 At 10 Enter Record Delta Enter");
        LetGo();
        Type("2 At 20 Enter Record Delta 1 Enter");
        ASSERT_THAT(text(), EndsWith(" >> Item exists. Replace? << "));
        Type(answer);
        EXPECT_EQ(Levels(cue(1)), levels) << answer;
    }
}

TEST_F(RecordCommandTest, TheKeyTwiceAsksBeforeItWritesOverTheNextCue) {
    RecordThreeCues();
    // The list stands in cue 1, so the key twice means cue 2, which exists.
    Type("Goto 1 At 0 Enter 5 At 50 Enter Record Record");
    EXPECT_THAT(text(), EndsWith(" >> Item exists. Merge? << "));
    EXPECT_EQ(Levels(cue(2)), "2=20");
    // Index 1 is cue 2. With the list there, the next cue would now be 3, so this shows that the
    // target is kept from the moment of the question.
    list().GetItem(1)->Goto();  // a time event, or a cue that follows
    Type("Enter Enter");        // once more, as the stage has changed
    EXPECT_THAT(Levels(cue(2)), EndsWith("5=50")) << "the cue that was asked about";
}

// Fixture 1 is lit in all three cues and fixture 2 in two, yet each cue names only the one it
// stores.
TEST_F(RecordCommandTest, LightsThatOnlyTrackIntoACueAreNotListedThere) {
    RecordThreeCues();
    EXPECT_EQ(Run("print(KX.GetProperty('cue', 0, '*', 'fixturesin'))"), "1\t2\t3");
}

// The command was begun as selective, so it may not fall back to the whole programmer once the
// selection is gone. It records nothing and makes no cue.
TEST_F(RecordCommandTest, SelectedLightsAreNotRecordedOnceTheyAreDeselected) {
    Type("7 At 50 Enter 7 Record");
    DeselectAllFixtures(liveBuffer);  // by touch, or with the pin
    Type("Cue 6 Enter");
    EXPECT_THAT(text(), EndsWith(" >> NOTHING TO RECORD <<*"));
    EXPECT_EQ(Numbers(list()), "");
}

TEST_F(RecordCommandTest, AGroupOfASelectionHoldsItsLights) {
    // 7 and 8 are set but not selected, and so they stay out. The group takes the selection 1 to
    // 3, each at 100.
    Type("7 Thru 8 At 50 Enter 1 Thru 3 Record Group 2 Enter");
    EXPECT_EQ(Levels(*page("Group").FindItemByNumber(2000)), "1=100 2=100 3=100");
    // The second Enter is the yes, after which the old lights are replaced and not joined.
    Type("1 Enter Record Group 2 Enter Enter");
    EXPECT_EQ(Levels(*page("Group").FindItemByNumber(2000)), "1=100");
}

// All three cues come from one command, so one Undo removes them all, and the light stays at 80
// throughout.
TEST_F(RecordCommandTest, ARangeLeavesTheLightUpAndIsTakenBackWhole) {
    Type("1 At 80 Enter Record 5 Thru 7 Enter");
    EXPECT_THAT(Stage(1), ElementsAre(80));
    EXPECT_EQ(Numbers(list()), "5 6 7");
    Type("Undo Record Enter");
    EXPECT_EQ(Numbers(list()), "");
    EXPECT_THAT(Stage(1), ElementsAre(80));
}

TEST_F(RecordCommandTest, ARangeLeavesTheLightUpInItsBlockCuesToo) {
    RecordThreeCues();
    // A block cue holds its own copy of what tracks into it, so recording over it could darken
    // lights that the other cues only track.
    Type("Cue 2 Block Enter");
    const std::vector<int> before = Stage();
    Type("Record 1 Thru 3 Enter Enter");
    // A second passes, so that a fade that was started by mistake would show.
    Pass(1s);
    EXPECT_EQ(Stage(), before);
}

TEST_F(RecordCommandTest, TimesFollowLinkAndLabelComeWithTheCue) {
    // The first number of a time is the delay and the second the fade. Up ends after 1 + 4 = 5
    // seconds and Down after 6, so the cue takes 6.
    Type("Record 1 Enter Record 2 Time 1 Thru 4 Down 6 ColorTime 1 Thru 4 Follow 2.5 Link 1 Label 'Dawn Enter");
    const auto& groups = cue(2).parts.front().groups;
    EXPECT_EQ(std::pair(groups[RunItemPartClass::Up].delay, groups[RunItemPartClass::Up].time), std::pair(1000, 4000));
    EXPECT_EQ(groups[RunItemPartClass::Down].time, 6000);
    EXPECT_FALSE(groups[RunItemPartClass::Colour].IsSet()) << "the same as the cue's own";
    EXPECT_EQ(cue(2).totalTime, 6000);
    EXPECT_EQ(cue(2).followTime, 2500);
    EXPECT_EQ(cue(2).loopTarget, cue(1).handle);
    // A link without a count gets the largest number that fits, so it goes on without an end.
    EXPECT_EQ(cue(2).loopCount, 0x7FFFFFFF);
    EXPECT_EQ(cue(2).label, "Dawn");
    // Recording over the cue without a label keeps the one it has.
    Type("Record 2 Enter Enter");
    EXPECT_EQ(cue(2).label, "Dawn");
}

TEST_F(RecordCommandTest, ValuesTrackThroughARangeAndCueOnlyEndsThem) {
    RecordThreeCues();
    // Only the first cue of the range stores the value. In cue 2 it replaces the 20 of fixture 2,
    // and since 70 tracks in from cue 1, nothing is left to store there.
    Type("2 At 70 Enter Record Delta 1 Thru 2.5 Enter Enter");
    EXPECT_EQ(Numbers(list()), "1 2 2.5 3");
    EXPECT_EQ(Levels(cue(1)), "1=10 2=70");
    EXPECT_EQ(Levels(cue(2)), "");
    LetGo();
    Type("1 At 90 Enter Record Delta 2.5 CueOnly Record Enter");
    EXPECT_EQ(Levels(cue(2.5)), "1=90");
    // Cue only writes the old level of fixture 1 into the next cue, so that 90 ends there. Undo
    // has to take back this second cue too.
    EXPECT_EQ(Levels(cue(3)), "1=10 3=30");
    // Undo with Delete looks only for a deletion, and so it doesn't touch the recording.
    Type("Undo Delete Enter");
    EXPECT_EQ(Levels(cue(2.5)), "1=90") << "nothing was deleted";
    Type("Undo Record Enter");
    EXPECT_EQ(Levels(cue(2.5)) + "|" + Levels(cue(3)), "|3=30");
}

TEST_F(RecordCommandTest, UpdatePutsAChangeWhereTheLineSays) {
    RecordThreeCues();
    // Without a number the change goes into cue 3, where the list stands.
    Type("1 At 60 Enter Update Enter");
    EXPECT_EQ(Levels(cue(3)), "1=60 3=30");
    // Trackback looks for the cue that set the value: fixture 2 got its level in cue 2, so cue 3
    // gets nothing.
    Type("2 At 80 Enter Update Trackback Update");
    EXPECT_EQ(Levels(cue(2)), "2=80");
    EXPECT_EQ(Levels(cue(3)), "1=60 3=30");
    LetGo();
    EXPECT_THAT(Stage(), ElementsAre(60, 80, 30));

    // Cue 7 doesn't exist, and an update makes a new one only after a yes.
    Type("4 At 40 Enter Update 7 Enter");
    EXPECT_THAT(text(), EndsWith(" >> Create new item? << "));
    EXPECT_EQ(Numbers(list()), "1 2 3");
    Type("Enter");
    EXPECT_EQ(Levels(cue(7)), "4=40");
    Type("5 At 50 Enter Update 3 Thru 9 Enter");
    EXPECT_EQ(Numbers(list()), "1 2 3 7") << "a range is updated, never filled";
    EXPECT_EQ(Levels(cue(3)), "1=60 3=30 5=50");
    // Cue 8 lies behind the current cue, so the list must not jump to it.
    Type("Goto 2 Enter 6 At 60 Enter Update 8 Enter Enter");
    EXPECT_EQ(Levels(cue(8)), "6=60");
    EXPECT_EQ(list().GetCurrentItem()->number, 2000) << "what tracks into the new cue isn't on stage";
}

TEST_F(RecordCommandTest, UpdateMeansWhatWasLoadedUntilTheProgrammerIsEmpty) {
    RecordThreeCues();
    // Update writes at once into the loaded cue, with no Enter, although the list stands in cue 3.
    Type("Load 2 Enter 5 At 50 Enter Update");
    EXPECT_EQ(Levels(cue(2)), "2=20 5=50");
    Pass(2s);
    // The list is still in cue 3, and the new 50 of fixture 5 tracks into it from cue 2.
    EXPECT_THAT(Stage(5), ElementsAre(10, 20, 30, 0, 50)) << "the list plays it now";
    Type("Goto 1 Enter");
    LetGo();
    Pass(5s);
    Type("Load 3 Enter 4 At 40 Enter Update");
    Pass(5s);
    // The list is in cue 1 and gives only the 10. The 30 and 40 are held by the programmer, and
    // fixture 2 is dark since loading cue 3 brings only what it stores itself.
    EXPECT_THAT(Stage(5), ElementsAre(10, 0, 30, 40, 0)) << "it stays up though the list doesn't play it";
    Type("Goto 3 Enter");
    LetGo();
    Pass(5s);

    Type("Load 2 Enter");
    // With the programmer empty the loaded cue is forgotten, so Update alone stays open and
    // changes nothing.
    LetGo();
    Type("Update");
    EXPECT_FALSE(line().isExecuted());
    EXPECT_EQ(Levels(cue(2)), "2=20 5=50");

    Type("Undo 6 At 60 Enter Record Look 1 Delta Enter");
    LetGo();
    Type("Load Look 1 Enter 6 At 30 Enter");
    // Shift is held only around the key that needs it, so that the numbers are typed as usual.
    session().isShiftHeld = true;
    Type("Update");
    EXPECT_EQ(Levels(*page().GetItem(0)), "6=30");
    session().isShiftHeld = false;
    LetGo();
    session().isShiftHeld = true;
    // Empties the keys that were posted until now, so that the check sees only what Update posts.
    session().TakeKeys();
    Type("Update");
    EXPECT_THAT(session().TakeKeys(), ElementsAre(0x14520021, 0x14920021)) << "nothing is loaded: the screen asks";

    session().isShiftHeld = false;
    Type("Load 2 Enter 5 At 70 Enter");
    session().isShiftHeld = true;
    Type("Record Record");
    EXPECT_EQ(Levels(cue(2)), "2=20 5=70") << "Record twice at once is Update";
}

// A mark stores colours for a light that is still dark. Loading and updating such a cue must not
// change or drop them.
TEST_F(RecordCommandTest, ALoadedCueKeepsItsMarks) {
    PatchColourMixer();
    const Handle colour = Handle::Attribute(firstColorId, 101);
    SetColour(40);
    // Fixture 101 is dark in cue 2 and returns in cue 4 with another colour, so cue 3 can prepare
    // it.
    Type("101 At 50 Enter Record 1 Enter 101 At 0 Enter Record 2 Enter");
    SetColour(90);
    Type("101 At 50 Enter Record 4 Enter");
    LetGo();
    Type("101 Mark 3 Enter");
    LetGo();
    // Taken before the update. The table must be equal to it again once the one new level is
    // removed.
    const RowTableClass marked = cue(3).values;
    ASSERT_GE(marked.FindInRanges(colour.value()), 0);
    Type("Load 3 Enter 1 At 50 Enter Update");
    EXPECT_EQ(Levels(cue(3)), "1=50");
    RowTableClass values = cue(3).values;
    values.RemoveFromRanges(Handle::Attribute(intensityId, 1).value());
    EXPECT_EQ(values, marked);
}

// An update adds what was changed since loading and removes only what the operator released by
// hand. Lights that are missing from the programmer for another reason keep their values in the
// cue.
TEST_F(RecordCommandTest, UpdateKeepsWhatTheProgrammerDoesNotHoldOfTheLoadedItem) {
    const struct {
        const char* keys;
        // In the first two cases the colour filter or the selection keeps lights from being loaded
        // at all. In the third one, light 2 was loaded and then released, so it leaves the cue.
        const char* levels;
    } cases[] = {
        {"Load 1 +Col Enter", "1=10 2=20 3=30"},
        {"1 Load 1 Enter", "1=10 2=20 3=30"},
        {"Load 1 Enter 2 Enter Undo Undo", "1=10 3=30"},  // released on purpose
    };
    const auto loadInNewShow = [this](const char* keys) {
        NewShow();
        Type("1 At 10 Enter 2 At 20 Enter Record 1 Enter Record 2 Enter Goto 0 At 0 Enter");
        Type(keys);
    };
    for (const auto& [keys, levels] : cases) {
        loadInNewShow(keys);
        Type("3 At 30 Enter Update");
        EXPECT_EQ(Levels(cue(1)), levels) << keys;
    }

    loadInNewShow("Load 1 Enter 2 Enter");
    ParkValues(session().state, {intensityFamily});
    Type("3 At 30 Enter Update");
    EXPECT_EQ(Levels(cue(1)), "1=10 2=20 3=30") << "a parked light is not released";

    loadInNewShow("Load 1 Enter");
    // With this setting a cue that runs takes the lights over from the programmer. It is switched
    // off again before the update, so that it doesn't touch the cases after it.
    showSettings->console.cuesOverrideCaptured = true;
    Type("Goto 2 At 0 Enter");
    showSettings->console.cuesOverrideCaptured = false;
    Type("3 At 30 Enter Update");
    EXPECT_EQ(Levels(cue(1)), "1=10 2=20 3=30") << "another cue took the lights from the hand";

    loadInNewShow("Load 1 Enter");
    session().SwitchMode(blindBuffer);
    // Fixture 7 is merged into cue 1 from blind while live has the older content loaded. The
    // update must not write that older content back.
    Type("7 At 70 Enter Record Delta 1 Merge Enter");
    session().SwitchMode(liveBuffer);
    Type("3 At 30 Enter Update");
    EXPECT_EQ(Levels(cue(1)), "1=10 2=20 3=30 7=70") << "the cue got a light meanwhile";

    // Touch and scripts record without a typed command.
    for (const bool writesBack : {false, true}) {
        loadInNewShow("Goto 2 Enter Load 1 Enter 2 At 25 Enter");
        const UpdateSource source{cue(2).handle, UpdateRole::TheCue};
        EXPECT_TRUE(writesBack ? WriteBack(session().state, {&source, 1})
                               : Record(session().state, {.list = list().handle}));
        Pass(2s);
        Type("3 At 30 Enter Update");
        EXPECT_EQ(Levels(cue(1)), "1=10 2=20 3=30") << writesBack;
    }
}

TEST_F(RecordCommandTest, UpdateAloneNamesWhatWasLoadedOrRecordedLast) {
    // A line that ends with a star was carried out at once, because the target was loaded and
    // still counts. With "[Live-Sub ]" the line is still open and only proposes a target. The rows
    // show what takes over from a loaded cue: a recording of another cue does, one of a look or
    // palette doesn't, unless that look is loaded afterwards. Moving the list to an existing cue
    // also changes the proposal, but Goto 0 leaves it at the recorded cue.
    const std::pair<const char*, const char*> cases[] = {
        {"Load 1 Enter", "Update (Cue 1)*"},
        {"Record Look 4 Enter Load 1 Enter", "Update (Cue 1)*"},
        {"Load 1 Enter Record Look 4 Enter Load Look 4 Enter", "Update (Look 4)*"},
        {"Load 1 Enter Record Color 5 Enter", "Update (Cue 1)*"},  // which may refer to the new palette
        {"Load 1 Enter Record Delta 2 Enter Enter", "Update [Live-Sub ] (Cue 2)"},
        {"Load 1 Enter Cue 2 Record Enter", "Update [Live-Sub ] (Cue 2)"},
        {"Load 1 Enter Record Look 4 Enter", "Update [Live-Sub ] (Look 4) "},
        {"7 At 70 Enter Record Look 4 Enter", "Update [Live-Sub ] (Look 4) "},
        {"Load 1 Enter 6 At 60 Enter Update Goto 2 Enter", "Update [Live-Sub ] (Cue 1)"},
        {"8 At 0 Enter 6 At 60 Enter Record 4 Enter", "Update [Live-Sub ] (Cue 4)"},
        {"8 At 0 Enter 6 At 60 Enter Record 4 Enter Goto 1 Enter", "Update [Live-Sub ] (Cue 1)"},
        {"Load 1 Enter Record 4 Enter Goto 2 Enter", "Update [Live-Sub ] (Cue 2)"},
        {"Load 1 Enter Record 4 Enter Goto 0 Enter", "Update [Live-Sub ] (Cue 4)"},
        {"Load 1 Enter 6 At 60 Enter Update", "Update (Cue 1)*"},
    };
    for (const auto& [keys, line] : cases) {
        NewShow();
        RecordThreeCues();
        Type("Goto 3 Enter");
        Type(keys);
        Type("5 At 50 Enter Update");
        EXPECT_EQ(text(), line) << keys;
    }
    // Once the programmer is empty, neither loading nor recording counts any more, and the list's
    // own cue is proposed.
    LetGo();
    Type("5 At 55 Enter Update");
    EXPECT_EQ(text(), "Update [Live-Sub ] (Cue 3)") << "nothing is left of it in the programmer";
}

// What counts is when a light was set, not whether its level differs. Fixture 8 is set to the same
// 40 again after loading and is stored, while fixture 9 was set before and stays out.
TEST_F(RecordCommandTest, ALoadedItemTakesWhatWasSetSinceAndNoLightChanges) {
    RecordThreeCues();
    Type("7 At 70 Enter Record Look 1 Delta Enter");
    for (const std::string item : {"2", "Look 1"}) {
        LetGo();
        Type("8 At 40 Enter 9 At 50 Enter Load " + item + " Enter");
        Pass(5s);
        Type("8 At 40 Enter 4 At 80 Enter");
        Pass(5s);
        // The stage is compared before and after the update, since storing the values must not
        // make any light move.
        const std::vector<int> stage = Stage(9);
        Type("Update");
        Pass(5s);
        EXPECT_EQ(Stage(9), stage) << item;
        EXPECT_EQ(item == "2" ? Levels(cue(2)) : Levels(*page().GetItem(0)),
                  item == "2" ? "2=20 4=80 8=40" : "4=80 7=70 8=40");
        Type("4 At 60 Enter Update");
        EXPECT_EQ(item == "2" ? Levels(cue(2)) : Levels(*page().GetItem(0)),
                  item == "2" ? "2=20 4=60 8=40" : "4=60 7=70 8=40")
            << "and so does the next update";
        Type("Record Delta 9 Enter");
        EXPECT_THAT(Levels(cue(9)), testing::HasSubstr("9=50")) << "it is still to be recorded";
        // Removes the extra cue and returns the list to cue 3, so that the look starts from the
        // same state as the cue did.
        Type("Delete 9 Enter Enter Goto 3 Enter");
    }
}

// With its state, the tracked levels of fixtures 1 and 2 are loaded too. They weren't changed, so
// the cue must not store them as its own.
TEST_F(RecordCommandTest, ACueThatWasLoadedWithItsStateTakesOnlyWhatWasChanged) {
    RecordThreeCues();
    const std::string before = Levels(cue(3));
    Type("Load 3 State Enter 9 At 50 Enter Update");
    EXPECT_EQ(Levels(cue(3)), before + " 9=50");
}

TEST_F(RecordCommandTest, UpdateAloneMeansThePlaylistThatRanLastAndNamesIt) {
    RecordThreeCues();
    CueListClass& other = *cueListPool->CreateList("Other");
    other.InsertCue(1000);
    // Started last, this list is the one that Update means. It isn't the main one, and so the line
    // adds its name.
    other.Go(nullptr);
    Type("9 At 50 Enter Update");
    EXPECT_THAT(text(), testing::HasSubstr("(Cue 1, Other)"));
    Pass(1s);
    // The main list now ran last, but the line has already named the other, and Enter has to keep
    // to that.
    list().GetItem(1)->Goto();  // a time event, or a cue that follows
    Type("Enter");
    EXPECT_EQ(Levels(*other.GetItem(0)), "9=50") << "what the line showed";

    // Recording cue 4 and going to cue 2 makes 2 the proposal. The jump to cue 4 comes after the
    // line has shown it, and so it changes nothing.
    Type("Load 1 Enter Record 4 Enter Goto 2 Enter 6 At 60 Enter Update");
    cue(4).Goto();
    Type("Enter");
    EXPECT_THAT(Levels(cue(2)), EndsWith("6=60"));
}

// Goes through the ways of changing a list: recording, updating, deleting, and setting times,
// labels, links and blocks, with the cue typed before or after the command.
TEST_F(RecordCommandTest, ALockedListRefusesAndSaysSo) {
    RecordThreeCues();
    list().editLock = true;
    for (const char* const keys :
         {"Record Enter", "Record Cue 9 Time 7 Enter", "Update Enter", "Delete 1 Enter", "Cue 1 Delete", "Cue 1 Update",
          "Cue 9 Record", "Cue 1 Time 9 Enter", "Cue 1 Label 'x Enter", "Cue 1 Link 2 Enter", "Cue 3 Block Enter",
          "Load 1 Enter Update"}) {
        Type("1 At 99 Enter");
        // Reset after the level is typed, so that only the refused command could set it.
        SetShowModified(false);
        Type(keys);
        EXPECT_THAT(text(), EndsWith(" >> LOCKED <<*")) << keys;
        EXPECT_FALSE(showModified) << keys;
    }
    Type("Cue 1 At 50 Enter");
    EXPECT_THAT(text(), testing::Not(EndsWith(" >> LOCKED <<*"))) << "it only lends its lights";
    Type("Record Look Enter");
    EXPECT_EQ(Numbers(page()), "1") << "looks have nothing to do with it";
}

TEST_F(RecordCommandTest, AProtectedPageKeepsItsLooks) {
    // A page that is there from the start. It needs more than two looks, so that look 2 exists and
    // both commands really have something to change.
    LookPageClass& gels = page("Rosco");
    const int count = gels.GetItemCount();
    ASSERT_GT(count, 2);
    for (const char* const keys : {"Look 2", "Record Look 2"}) {
        Type("1 At 50 Enter");
        Type(keys);
        Press(Key::LookPage, gels.handle);
        // The first command names the look and then deletes it, the second begins with Record and
        // ends with Enter.
        Type(keys[0] == 'L' ? "Delete" : "Enter");
        EXPECT_THAT(text(), EndsWith(" >> LOCKED <<*")) << keys;
        line().Clear();
    }
    // The message alone isn't enough: no look was removed, and the second one took no level from
    // fixture 1.
    EXPECT_EQ(gels.GetItemCount(), count);
    EXPECT_FALSE(gels.GetItem(1)->HasIntensityValues());
}

TEST_F(RecordCommandTest, MarkLetsFixturesGetReadyInACue) {
    PatchColourMixer();
    // A mark needs a cue to go into and doesn't fall back to one of its own.
    Type("101 Mark Enter");
    EXPECT_EQ(session().live.feedback.summary, "No Cue Specified");
    EXPECT_THAT(text(), EndsWith(" >> NO CUE SPECIFIED <<*"));
    Type("101 Mark 4 Enter");
    // The intensity is put into the part for marks, and the colour is stored with it, so that the
    // light can get ready while it is dark.
    EXPECT_EQ(cue(4).GetPartId(Handle::Attribute(intensityId, 101)), RunItemPartClass::markPartId);
    EXPECT_GE(cue(4).values.FindInRanges(Handle::Attribute(firstColorId, 101).value()), 0);
}

TEST_F(RecordCommandTest, LooksTakeTheFirstFreeNumberAndTheirType) {
    // Looks 1, 2 and 4 leave a gap, and the next number proposed is 3 and not 5.
    Type("1 At 50 Enter Record Look 1 + 2 + 4 Enter Record Look");
    EXPECT_EQ(text(), "Record [Live-Sub ] (Look 3) ");
    Type("Inhibitive Label 'Low Enter");
    EXPECT_EQ(Numbers(page()), "1 2 3 4");
    EXPECT_EQ(page().GetItem(0)->GetType(), LookType::Additive);
    // Index 2 is look 3, the only one with a type of its own.
    EXPECT_EQ(page().GetItem(2)->GetType(), LookType::Inhibitive);
    EXPECT_EQ(lastMessage(), "Recorded Look, [Live-Sub ] , All 3 Low, Sub Page 1");
    LetGo();

    // With fixture 2 selected the recording holds only a part, so the question proposes to merge
    // and not to replace.
    Type("2 At 20 Enter 2 Record Look 1 Enter");
    EXPECT_THAT(text(), EndsWith(" >> Item exists. Merge? << "));
    Type("Enter");
    EXPECT_EQ(Levels(*page().GetItem(0)), "1=50 2=20");
    // Without a selection it replaces: look 1 loses fixture 1, and 5 and 6 are new. Undo brings
    // the old content back and removes the new looks.
    Type("Record Look 1 Thru 6 Enter Enter");
    EXPECT_EQ(Levels(*page().GetItem(0)), "2=20");
    Type("Undo Record Enter");
    EXPECT_EQ(Numbers(page()) + "|" + Levels(*page().GetItem(0)), "1 2 3 4|1=50 2=20") << "the whole range";

    Type("Record");
    Press(Key::LookPage, page("Sub Page 2").handle);
    Type("8 Enter Record");
    Press(Key::LookPage);
    Type("9 Enter");
    EXPECT_EQ(Numbers(page("Sub Page 2")), "8 9") << "the key alone is the page that was used last";
}

// A cue stores a reference to the palette instead of the colour. Changing the palette then changes
// the cue's light, while the cue itself stays as it is.
TEST_F(RecordCommandTest, CuesFollowThePaletteThatTheyWereRecordedFrom) {
    PatchColourMixer();
    Type("101 At 100 Enter");
    SetColour(40);
    Type("Record Color 5 Enter");
    const LookClass& palette = *page("Color").FindItemByNumber(5000);
    // Fixture 101 is at 100, but a colour palette takes no intensity.
    EXPECT_FALSE(palette.HasIntensityValues());
    Type("Record 1 Delta Enter");
    const auto recorded = [] {
        // Reads the first number of the colour in cue 1, so it may be called only once that cue
        // has a colour for 101. Here the number is the palette's handle and not a level.
        return cue(1).values.GetPayload(cue(1).values.FindInRanges(Handle::Attribute(firstColorId, 101).value()))[0];
    };
    EXPECT_EQ(recorded(), palette.handle.value());
    LetGo();
    Type("Goto 1 At 0 Enter");
    const std::int32_t before = Value(101, firstColorId);
    SetColour(90);
    const std::int32_t changed = Value(101, firstColorId);
    ASSERT_NE(changed, before);
    Type("Update Palettes Enter");
    // With the lights let go, the colour on stage can come only through the cue from the palette.
    LetGo();
    EXPECT_EQ(recorded(), palette.handle.value());
    EXPECT_EQ(Value(101, firstColorId), changed);

    EditBlind(session(), cue(1));
    Run("KX.AttributeSetValue('blind', 101, 'color a', 20)");
    Type("7 At 70 Enter Update");
    // Only palettes are to be written this time. Fixture 7 belongs to none, so it has to wait for
    // the second update.
    Press(Key::PalettesOnly);
    Type("Enter Update Enter");
    EXPECT_EQ(Levels(cue(1)), "7=70 101=100") << "what no palette took is still there for the cue";
}

TEST_F(RecordCommandTest, BlindRecordingsMergeChangesAndLeaveTheStage) {
    RecordThreeCues();
    Type("Cue 2 Preview");
    // Preview only posts keys for the screen, so the next lines open the blind buffer on cue 2
    // themselves.
    EXPECT_THAT(session().TakeKeys(), testing::IsSupersetOf({0x14700001U, 0x14700002U}));
    session().state.currentBuffer = blindBuffer;
    session().state.blindItem = cue(2).handle;
    Type("4 At 40 Enter Update");
    EXPECT_EQ(text(), "Update [Delta-Sub ] (Cue 2)");
    Type("Enter");
    EXPECT_EQ(Levels(cue(2)), "2=20 4=40");
    Type("5 At 50 Enter Record 2 Enter");
    EXPECT_EQ(Levels(cue(2)), "2=20 4=40 5=50") << "without a question, for nothing is lost";

    // Recording look 5 makes it the target of the next Update, although cue 2 was being edited.
    Type("6 At 60 Enter Record Look 5 Enter 7 At 70 Enter Update Enter");
    EXPECT_EQ(Levels(*page().GetItem(0)), "6=60 7=70");
    // Fixtures 4 to 7 stay dark, as everything since the preview was typed blind.
    EXPECT_THAT(Stage(7), ElementsAre(10, 20, 30, 0, 0, 0, 0));
}

TEST_F(RecordCommandTest, InAnEditedCueALightThatWasOnlySelectedKeepsItsLevel) {
    RecordThreeCues();
    EditBlind(session(), cue(2));
    // Up adds ten to the level that the edit shows: fixture 1 goes from the 10 that tracks into
    // cue 2 to 20, fixture 2 from 20 to 30. Selecting and undoing must not have reset them to 0.
    Type("1 Enter 2 Enter Undo Undo 1 + 2 Up Enter Update Enter");
    EXPECT_EQ(Levels(cue(2)), "1=20 2=30");
}

// An update with a filter stores one family and keeps the rest of the edit for the next. The cue
// and the look have to behave alike.
TEST_F(RecordCommandTest, AnUpdateOfOneFamilyLeavesTheOtherChangesOfAnEdit) {
    PatchColourMixer();
    Type("1 + 101 At 50 Enter Record 1 Enter Record 2 Enter Record Look 1 Enter");
    LetGo();
    for (RunItemWithAttributesClass* item : std::vector<RunItemWithAttributesClass*>{&cue(1), page().GetItem(0)}) {
        EditBlind(session(), *item);
        Run("KX.AttributeSetValue('blind', 101, 'color a', 20)");
        Type("101 At 80 Enter Update +Col Enter");
        EXPECT_EQ(Levels(*item), "1=50 101=50");
        Type("Update Enter");
        EXPECT_EQ(Levels(*item), "1=50 101=80");
    }
    EditBlind(session(), cue(1));
    // The 90 goes into cue 1 and counts as stored. Cue 2 therefore gets only the 40, and had no
    // levels of its own, since it was recorded with the same ones as cue 1.
    Type("1 At 90 Enter Update +Int Enter 7 At 40 Enter Update 2 Enter");
    EXPECT_EQ(Levels(cue(1)) + "|" + Levels(cue(2)), "1=90 101=80|7=40") << "what was recorded isn't again";
}

TEST_F(RecordCommandTest, AfterAnUpdateOfOneFamilyAnEditedCueIsStillTheOneThatIsMeant) {
    PatchColourMixer();
    RecordThreeCues();
    EditBlind(session(), cue(2));
    Type("2 At 80 Enter Undo Undo Undo Undo");  // nothing is left of the edit
    Run("KX.AttributeSetValue('blind', 101, 'color a', 20)");
    // The filter leaves the colour behind. The plain Update after it has to go to cue 2 again and
    // not to cue 3, where the list stands.
    Type("2 At 90 Enter Update 2 +Int Enter 6 At 60 Enter Update Enter");
    EXPECT_EQ(Levels(cue(2)) + "|" + Levels(cue(3)), "2=90 6=60|3=30");
    // The colour was stored by the update before, so with the level nothing is left, and the edit
    // counts as finished.
    Type("2 At 70 Enter Update +Int Enter");
    EXPECT_FALSE(session().state.isBlindEdited) << "all was stored, and there is nothing to ask";
    Type("6 Up Enter Update Enter");
    EXPECT_EQ(Levels(cue(2)), "2=70 6=70") << "what wasn't touched is shown as it is";
}

// Effects are part of the edit but of no family that +Int stores, so they have to keep it open by
// themselves.
TEST_F(RecordCommandTest, AfterAnUpdateOfOneFamilyTheEffectsOfAnEditAreStillToBeStored) {
    RecordThreeCues();
    EditBlind(session(), cue(2));
    Type("2 Enter");
    StartEffectOnSelection(session().state, EffectType::WaveFunction, intensityId);
    Type("2 At 80 Enter Update +Int Enter");
    EXPECT_TRUE(session().state.isBlindEdited) << "the effect is still to be stored";
    Type("Update Enter");
    // Opened again, the cue already holds the effect, and an unchanged effect doesn't count as an
    // edit.
    EditBlind(session(), cue(2));
    Type("2 At 90 Enter Update +Int Enter");
    EXPECT_FALSE(session().state.isBlindEdited);
    // Stopping a stored effect is a change as well, and it is still to be stored after the level
    // was.
    DropHeldBackEffects();
    Type("2 At 80 Enter Update +Int Enter");
    EXPECT_TRUE(session().state.isBlindEdited) << "it was stopped";
}

TEST_F(RecordCommandTest, AfterAnUpdateOfOneFamilyAnEditedMemoryStillLosesWhatIsTakenOut) {
    PatchColourMixer();
    Type("1 + 2 + 101 At 50 Enter Record Look 1 Enter");
    LetGo();
    LookClass& look = *page().GetItem(0);
    EditBlind(session(), look);
    // Takes fixture 2 out of the look. The update with the colour filter must not forget this, as
    // only the plain one after it removes the level.
    Type("2 Enter Undo Undo");
    Run("KX.AttributeSetValue('blind', 101, 'color a', 20)");
    Type("Update +Col Enter Update Enter");
    EXPECT_EQ(Levels(look), "1=50 101=50");
    const int values = look.values.RowCount();
    // Replaces the look with its intensities alone, so the colour rows have to be gone. The next
    // update may not bring them back from the edit.
    Type("Record +Int Look 1 Enter Enter");
    EXPECT_LT(look.values.RowCount(), values);
    Type("1 At 60 Enter Update Enter");
    EXPECT_EQ(Levels(look), "1=60 101=50");
    EXPECT_LT(look.values.RowCount(), values) << "the colour was replaced";
}

TEST_F(RecordCommandTest, WhatTheMacroOfARecordedCueTypesComesAfterTheCommand) {
    RecordThreeCues();
    // The script types a level of its own when the recorded cue runs. If it cut into the Record
    // command, a cue with a wrong number or time could come out, so the list and the time are
    // checked too.
    cue(2).cueMacro.script = "KX.UIMacro('7@70{enter}')";
    Type("Record 2 Time 9 Enter Enter");
    EXPECT_EQ(Numbers(list()), "1 2 3");
    EXPECT_EQ(cue(2).totalTime, 9000);
    EXPECT_EQ(Value(7), 70000);
    // This script records the very cue that runs it, which would start the script again each time.
    cue(2).cueMacro.script = "KX.UIMacro('{record}2{enter}{enter}')";
    Type("Record 2 Enter Enter");
    EXPECT_TRUE(line().isExecuted()) << "it doesn't go round for ever";
}

TEST_F(RecordCommandTest, TheWidestRangesAreAnswered) {
    RecordThreeCues();
    // These only load or change items that exist, so a wide range costs little and is carried out.
    for (const char* const keys : {"Load 1 Thru 99999 Enter", "Load Look 1 Thru 9999999 Enter Undo Undo Undo Undo",
                                   "Update 1 Thru 99999 Enter", "Cue 1 Thru 99999 Time 2 Enter"}) {
        Type(keys);
        EXPECT_TRUE(line().isExecuted()) << keys;
    }
    for (const char* const keys :
         {"Record 1 Thru 99999 Enter", "Record 4 Thru 600 + 700 Thru 1300 Enter", "1 Mark 1 Thru 99999 Enter",
          "Record Look 1 Thru 9999 Enter", "Update Look 1 Thru 9999 Enter", "Look 1 Thru 9999 Record"}) {
        Type(keys);
        EXPECT_THAT(text(), EndsWith(" >> TOO MANY <<*")) << keys;
        EXPECT_EQ(Numbers(list()) + "|" + Numbers(page()), "1 2 3|") << keys;
    }
    // Cues 1 to 3 exist, so exactly a thousand are new, and that is still accepted.
    Type("Record 1 Thru 1003 Enter Enter");
    EXPECT_EQ(list().GetItemCount(), 1003) << "a thousand new ones";
    Type("Delete 2 Thru 99999 Enter Enter");
    EXPECT_EQ(Numbers(list()), "1");
}

// Builds a show with commands alone, plays it, saves and opens it and plays it again. Both runs
// must give the same cues and the same light at each step.
TEST_F(RecordCommandTest, ATypedShowRunsTheSameAfterItWasSavedAndOpened) {
    Type("1 Thru 4 At 100 Enter Record Group 1 Enter");
    LetGo();
    Type("9 At 45 Enter Record Look 1 Enter");
    LetGo();
    for (int n = 1; n <= 10; ++n) {
        const std::string number = std::to_string(n);
        // Adding a 0 to the number gives ten times the level: cue 3 brings fixture 3 to 30, cue 10
        // brings fixture 10 to 100.
        Type(number + " At " + number + "0 Enter Record " + number + " Time 0.5 Enter");
    }
    LetGo();
    // Fixture 4 goes into part 2, which gives cue 10 its second part. The update also brings the
    // whole group to 25 there.
    Type("Group 1 At 25 Enter 4");
    Press(Key::AssignPart, 2);
    Type("Cue 10 Update Enter Cue 1 Thru 2 Follow 1 Enter Cue 3 Link 2 Loop 1 Follow 1 Enter Cue 5 Label 'Storm Enter");
    // The deletion of cue 6 is taken back and that of cue 7 isn't, so 7 is missing from the
    // numbers and fixture 7 stays dark.
    Type("Delete 6 Enter Enter Undo Delete Enter Delete 7 Enter Enter");
    LetGo();
    const auto play = [this] {
        std::vector<std::pair<int, std::vector<int>>> seen;
        Type("Goto 0 At 0 Enter Go");
        for (int step = 0; step < 12; ++step) {
            // Slightly less than the follow time of one second, so that the looks at the stage
            // don't fall on the moment of a change.
            Pass(900ms);
            seen.emplace_back(list().GetCurrentItem()->number / 1000, Stage(10));
            // A follow time of -1 means that the cue waits for Go. Cues 1 to 3 follow by
            // themselves and must not be pushed on.
            if (list().GetCurrentItem()->followTime == -1) Type("Go");
        }
        return seen;
    };
    const auto before = play();
    // Cues 1, 2 and 3 are seen after 0.9, 1.8 and 2.7 seconds. At 3.6 the link has led back from 3
    // to 2.
    EXPECT_EQ(before[3].first, 2) << "the loop";
    EXPECT_THAT(before.back().second, ElementsAre(25, 25, 25, 25, 50, 60, 0, 80, 90, 100));
    const TestFolder folder;
    // Both calls return an error text, so an empty one is success. Without it the checks below
    // would only look at the show that was never reloaded.
    ASSERT_EQ(SaveShow(folder.path("typed.show")), "");
    ASSERT_EQ(OpenShow(QString(currentShowPath)), "");
    // The lists are built anew on opening, and the session has to point to one of the new ones.
    EXPECT_EQ(session().currentCueList, cueListPool->orderedLists.front());
    EXPECT_EQ(Numbers(list()), "1 2 3 4 5 6 8 9 10");
    EXPECT_EQ(cue(5).label, "Storm");
    EXPECT_EQ(cue(10).parts.size(), 2U);
    EXPECT_EQ(Levels(*page().GetItem(0)), "9=45");
    EXPECT_EQ(play(), before);
}
