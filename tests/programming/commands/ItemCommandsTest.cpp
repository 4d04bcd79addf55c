/*
 * Types commands that work on whole cues and looks (going to them, loading, deleting, recording,
 * changing their properties and viewing them) and checks the stage, the stored levels, the line's
 * text and the messages. The fixture records a small show through the same keys, so the tests
 * depend on recording as well. Commands run on Enter or on a closing keyword, deletions ask first,
 * and Pass moves time on for fades. Stage levels are in whole percent, and stored ones read as
 * fixture=level. Later steps rely on what earlier ones left in the list, the page and the undo
 * memory.
 */
#include "library/ProfileClass.h"
#include "programming/TypingOperator.h"

using testing::ElementsAre;
using testing::EndsWith;

namespace {
/// Fixture n comes on in cue n and tracks on; look 1 has fixture 5, look 2 fixture 6. Nothing plays.
class ItemCommandsTest : public TypingOperator {
  protected:
    ItemCommandsTest() {
        Type("1 At 10 Enter Record 1 Enter 2 At 20 Enter Record 2 Enter 3 At 30 Enter Record 3 Enter");
        // Cue 0 in no time darkens the stage, so the looks are recorded and the tests begin with
        // no cue running.
        Type("Goto 0 At 0 Enter");
        // Letting go empties the programmer between recordings. Otherwise look 2 would take in
        // fixture 5 along with 6.
        LetGo();
        Type("5 At 50 Enter Record Look 1 Enter");
        LetGo();
        Type("6 At 60 Enter Record Look 2 Enter");
        LetGo();
    }
    // Reads the first part only, and the cue must exist.
    static const TimingGroup& up(double number) { return cue(number).parts.front().groups[RunItemPartClass::Up]; }
};
}  // namespace

TEST_F(ItemCommandsTest, GotoRunsACueInTheTimeThatIsTyped) {
    // The typed 10 seconds replace the cue's own time. The fade also brings in fixture 1, which
    // tracks from cue 1, so both are near half their level after 4.9 seconds.
    Type("Cue 2 Follow 1 Enter Goto 2 At 10 Enter");
    EXPECT_EQ(lastMessage(), "Goto Cue 2, Main Cue List");
    Pass(4900ms);
    EXPECT_THAT(Stage(), ElementsAre(5, 10, 0)) << "halfway, and nothing follows";
    Type("Goto Goto");
    EXPECT_EQ(text(), "Assert Cue 2 Goto *");
    // AndFollow lets the cue's follow time count this time, so cue 3 has come on after the five
    // seconds and its index, counted from 0, is 2.
    Type("Goto 2 At 0 AndFollow Enter");
    Pass(5s);
    EXPECT_THAT(Stage(), ElementsAre(10, 20, 30));
    Type("Goto 8 Enter");
    EXPECT_EQ(list().GetCurrentIndex(), 2) << "there is no such cue";
    Type("2 Goto 0 At 0 Enter");
    EXPECT_THAT(Stage(), ElementsAre(10, 0, 30)) << "only the selected fixture is released";
    // With the cue named first, Goto acts at once and needs no Enter.
    Type("Cue 0 Goto");
    Pass(2s);
    EXPECT_THAT(Stage(), ElementsAre(0, 0, 0));
    EXPECT_EQ(list().GetCurrentIndex(), 0);

    session().selectedCue = cue(3).handle;
    // For looks the number after At is a level, not a time: 50 and 60 at half are 25 and 30.
    Type("Goto Look 1 + 2 At 50 Enter");
    EXPECT_THAT(Stage(6), ElementsAre(0, 0, 0, 0, 25, 30));
    Type("Goto Enter");
    EXPECT_EQ(text(), "Goto  Selected Cue: Cue 3*");
    EXPECT_EQ(list().GetCurrentIndex(), 2);
}

TEST_F(ItemCommandsTest, LoadBringsValuesIntoTheProgrammer) {
    // Without State a cue brings only what it stores itself, so cue 3 gives 30 alone. State adds
    // what tracks into it, and a selection before Load filters that. At scales: 30 at 50 percent
    // is 15.
    const struct {
        const char* keys;
        std::vector<int> stage;
    } cases[] = {
        {"Load 3 Enter", {0, 0, 30, 0, 0, 0}},         {"Load 3 State Enter", {10, 20, 30, 0, 0, 0}},
        {"Load 3 Thru 2 Enter", {0, 20, 30, 0, 0, 0}}, {"1 + 3 Load 3 State Enter", {10, 0, 30, 0, 0, 0}},
        {"Load 3 +Col Enter", {0, 0, 0, 0, 0, 0}},     {"Load Look 1 Thru 2 Enter", {0, 0, 0, 0, 50, 60}},
        {"Cue 2 Load", {0, 20, 0, 0, 0, 0}},           {"Cue 3 At 5 Enter", {0, 0, 15, 0, 0, 0}},
        {"Cue 3 Enter", {0, 0, 30, 0, 0, 0}},
    };
    for (const auto& [keys, stage] : cases) {
        Type(keys);
        EXPECT_EQ(Stage(6), stage) << keys;
        // Without this the loaded values would stay and show up in the next case.
        LetGo();
    }
}

TEST_F(ItemCommandsTest, DeleteAsksFirstAndCanBeUndone) {
    // None of these may delete anything: they stop before confirming, or name a fixture that
    // doesn't exist, or a look without a number.
    for (const char* const keys : {"Delete 2 Enter Undo", "Delete 2 Enter Clear Clear Clear", "Delete Enter Enter",
                                   "Cue 2 Delete View Goto Load Undo", "Look 1 Delete Clear Undo",
                                   "999 Delete 2 Enter Enter", "Delete Look Enter Enter"}) {
        Type(keys);
        Press(Key::ClearLine);
        EXPECT_EQ(Numbers(list()) + "|" + Numbers(page()) + "|" + Levels(cue(2)), "1 2 3|1 2|2=20") << keys;
    }
    Type("Delete Enter");
    EXPECT_EQ(text(), "Delete  >> NOTHING TO DELETE <<*");
    Type("Delete 2 Enter");
    EXPECT_EQ(text(), "Delete  Cue 2 >> About to delete! Are you sure? << ");
    Type("Enter");
    EXPECT_EQ(text(), "Delete  Cue 2*");
    EXPECT_EQ(Numbers(list()) + "|" + Levels(cue(3)), "1 3|3=30");
    // Recordings and deletions are undone apart from each other. This takes back look 2 while cue
    // 2 stays deleted, and the deletion can still be undone further down.
    Type("Undo Record Enter");
    EXPECT_EQ(Numbers(list()) + "|" + Numbers(page()), "1 3|1") << "the last recording was a look";
    EXPECT_EQ(text(), "Undo Record Look 2, Sub Page 1*");
    Type("Undo Record Enter");
    EXPECT_THAT(text(), testing::EndsWith(" >> NOTHING TO UNDO <<*"));
    // Look 2 is recorded again because the range at the end needs two looks.
    Type("6 At 60 Enter Record Look 2 Enter");
    LetGo();
    Press(Key::ClearLine);
    Type("Undo Delete Enter");
    EXPECT_EQ(text(), "Undo Delete Cue 2, Main Cue List*");
    // Cue 3 had 20 for fixture 2 by tracking from cue 2. With CueOnly that value is written into
    // cue 3 before its source goes.
    Type("Delete 2 CueOnly Enter Enter");
    EXPECT_EQ(Levels(cue(3)), "2=20 3=30") << "the next cue looks as it did";
    Type("2 Delete 3 Enter Enter");
    EXPECT_EQ(Levels(cue(3)), "3=30") << "only the selected fixture";
    // When the items come before Delete, the question appears at once and a single Enter confirms
    // it.
    Type("Cue 1 Thru 3 Delete Enter");
    EXPECT_EQ(lastMessage(), "Deleted Cue 1, Main Cue List") << "from the last to the first";

    Type("Delete Look 1 Thru 9 Enter Enter");
    EXPECT_EQ(Numbers(page()), "");
    // One undo restores the whole range, so both looks are back before look 1 is deleted alone.
    Type("Undo Delete Enter Look 1 Delete Enter");
    EXPECT_EQ(Numbers(page()), "2");
    Type("Delete");
    // Items of this page can't be deleted, so all 144 must still be there after the confirmation.
    Press(Key::LookPage, channelLookPage);
    Type("1 Enter Enter");
    EXPECT_THAT(text(), testing::StartsWith("Unable to Delete "));
    EXPECT_EQ(lookPagePool->Find(channelLookPage)->GetItemCount(), 144);
}

TEST_F(ItemCommandsTest, PartsAreCollapsedOrDeletedWithTheirFixtures) {
    for (const int part : {2, 3, 4}) {
        // Builds fixture numbers 12, 13 and 14, so each goes into the part that its last digit
        // names.
        Type("1" + std::to_string(part) + " At 80 Enter");
        Press(Key::AssignPart, part);
    }
    Type("Cue 1 Update Enter Cue 1");
    ASSERT_EQ(cue(1).parts.size(), 4U);
    Press(Key::CollapsePart);
    EXPECT_EQ(cue(1).parts.size(), 4U) << "the part is still to be chosen";
    // Collapsing removes the part but keeps its fixtures in the cue: 12 still has 80. Deleting
    // part 3 below takes fixture 13 with it.
    Press(Key::CollapsePart, 2);
    EXPECT_EQ(cue(1).FindPart(2), nullptr);
    EXPECT_EQ(Levels(cue(1)), "1=10 12=80 13=80 14=80");
    Type("Delete 1");
    Press(Key::DeletePart, 3);
    Type("Enter Enter");
    EXPECT_EQ(Levels(cue(1)), "1=10 12=80 14=80");
    Type("Cue 1");
    // Here -1 removes part 4, the only one left beside the first. Fixture 12 stays, as its part
    // was collapsed before.
    Press(Key::DeletePart, -1);
    Type("Enter");
    EXPECT_EQ(Levels(cue(1)), "1=10 12=80");
    EXPECT_EQ(cue(1).parts.size(), 1U);
    Type("Undo Delete Enter");
    // The undo has to bring back the part as well, not just the level of fixture 14.
    EXPECT_EQ(cue(1).GetPartId(Handle::Attribute(intensityId, 14)), 4);
}

TEST_F(ItemCommandsTest, TheCueCommandSetsProperties) {
    const auto times = [] { return std::pair(up(2).delay, up(2).time); };
    // The number before Thru is the delay and the one after it the time. Thru 4 alone keeps the
    // delay of 1000, but a single 5 sets it back to 0.
    Type("Cue 2 Time 1 Thru 3 Enter");
    EXPECT_EQ(times(), std::pair(1000, 3000));
    Type("Cue 2 Time Thru 4 Enter");
    EXPECT_EQ(times(), std::pair(1000, 4000));
    Type("Cue 2 Time 5 Enter");
    EXPECT_EQ(times(), std::pair(0, 5000));
    Type("Cue 1 Thru 2 Delay 2 Follow Enter");
    // The new delay of 2000 plus the time of 5000 from before.
    EXPECT_EQ(cue(2).totalTime, 7000);
    EXPECT_EQ(cue(1).followTime, -2);
    Type("Cue 1 Follow MIB Enter");
    EXPECT_EQ(cue(1).followTime, -1);
    EXPECT_TRUE(cue(1).mibSuppress);
    Type("Time 9 Enter");
    EXPECT_EQ(up(1).time, 9000) << "without a number it is the current cue";

    const Handle profile = profilePool->CollectProfilesOfKind(ProfileKind::Fade).back();
    // The check after setting it would prove little with the linear profile, so a different one is
    // required.
    ASSERT_NE(profile, linearProfile);
    Type("Cue 2");
    Press(Key{0x143100C5});  // Up Profile
    Press(Key::DimmerProfile, profile);
    Type("Enter");
    EXPECT_EQ(up(2).profile, profile);

    // Block writes the tracked levels of fixtures 1 and 2 into cue 3. Unblock removes them again,
    // since they equal what tracks in, and leaves 30.
    Type("Cue 3 Block Enter");
    EXPECT_EQ(Levels(cue(3)), "1=10 2=20 3=30");
    Type("Cue 3 Unblock Enter");
    EXPECT_EQ(Levels(cue(3)), "3=30");
    // RunNext makes cue 3 the next one, so Go from cue 1 skips cue 2.
    Type("Goto 1 At 0 Enter Cue 3 RunNext Go");
    EXPECT_EQ(list().GetCurrentIndex(), 2);
}

TEST_F(ItemCommandsTest, TheCueCommandRecordsAndClearsOwnTimes) {
    // Without a number the recording becomes a new cue after the last, here 4, with the time
    // already typed.
    Type("4 At 40 Enter Cue Time 7 Record Enter");
    EXPECT_EQ(Levels(cue(4)), "4=40");
    EXPECT_EQ(up(4).time, 7000);
    EXPECT_EQ(lastMessage(), "Recorded Live, All,  Cue 4, Main Cue List");
    for (const std::uint32_t fixture : {1U, 4U}) {
        cue(4).timingTable.AddToRanges(Handle::Attribute(intensityId, fixture).value(), std::array{0U, 9000U});
    }
    // The selected fixture limits the clearing to its own row, so the one for fixture 4 remains.
    Type("1 Cue 4");
    Press(Key::ClearIndependentTiming);
    Type("Enter");
    EXPECT_EQ(cue(4).timingTable.RowCount(), 1);
    Type("Cue 4");
    Press(Key::ClearIndependentTiming);
    Type("Enter");
    // With the 9000 ms rows gone, the cue's own 7000 decides the total again.
    EXPECT_EQ(cue(4).totalTime, 7000);
}

TEST_F(ItemCommandsTest, TheLookCommandRecordsNamesPatchesAndPreviews) {
    // A look without a number goes to the next free one, here 3. GetItem counts from 0, so that is
    // item 2.
    Type("7 At 70 Enter Look Record Enter");
    EXPECT_EQ(text(), "Look 3 Record*");
    EXPECT_EQ(Levels(*page().GetItem(2)), "7=70");
    // The 70 of fixture 7 is still in the programmer, so it is merged into look 1, which keeps its
    // 50 for fixture 5.
    Type("Look 1 Record");
    EXPECT_THAT(text(), EndsWith(" >> Are you sure? << "));
    Type("Enter");
    EXPECT_EQ(lastMessage(), "Updated Live, All,  Look 1, Sub Page 1");
    EXPECT_EQ(Levels(*page().GetItem(0)), "5=50 7=70");
    Type("Look 2 Label 'Sky Enter Enter Look 2");
    EXPECT_EQ(page().GetItem(1)->label, "Sky");
    Press(Key::FirstInput + 2);  // sACN
    Type("12 Enter Enter");
    // The low digits are the typed 12, which is 0x0C.
    EXPECT_EQ(page().GetItem(1)->inputAddress, 0x0500000CU);

    Type("Look 9 Preview");
    EXPECT_EQ(text(), "Look 9 Preview >> NO SUCH ITEM <<*") << "the next light goes on stage";
    Type("Look 2 Preview Enter");
    EXPECT_EQ(session().state.currentBuffer, lookEditBuffer);
    EXPECT_EQ(session().state.blind.pickedItem, page().GetItem(1)->handle);
    // Previewing has picked look 2, so Delete without a number now has something to name.
    Type("Delete Enter");
    EXPECT_THAT(text(), testing::StartsWith("Delete Look 2 >>"));
    Type("Enter");
    EXPECT_EQ(Numbers(page()), "1 3");
}

TEST_F(ItemCommandsTest, TheLookCommandTurnsThePanelsPages) {
    session().panelPageOffset = 912;
    // A step is 48, from 912 to 960. The second step up changes nothing because 960 is the end.
    for (const auto& [key, offset] : {std::pair(Key::SubPageUp, 960), {Key::SubPageUp, 960}, {Key::SubPageDown, 912}}) {
        Type("Look");
        Press(key);
        EXPECT_EQ(session().panelPageOffset, offset);
    }
    Type("Look");
    Press(Key::SelectSubPage, page("Sub Page 3").handle);
    EXPECT_EQ(text(), "Look  Select Sub Page 3 *");
    EXPECT_EQ(session().GetLookPage(), &page("Sub Page 3"));
}

TEST_F(ItemCommandsTest, ViewTellsTheScreenWhichItem) {
    // Discards the keys collected so far, so the comparison below sees only those of the three
    // views.
    session().TakeKeys();
    Type("View Cue 3 Enter View Look 2 Enter View Cue 9 Enter");
    EXPECT_THAT(session().TakeKeys(), ElementsAre(0x14520014, cue(3).handle.value(), 0x14920014, 0x14520014,
                                                  page().GetItem(1)->handle.value()));
    // Viewing also makes the cue the selected one, which Goto uses when no number follows.
    Type("View Cue 2 Enter Goto Enter");
    EXPECT_EQ(text(), "Goto  Selected Cue: Cue 2*");
}
