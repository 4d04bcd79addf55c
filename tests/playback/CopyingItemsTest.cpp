/*
 * Copies and moves cues and looks between lists and pages, then checks what the items record, what
 * reaches the stage and what undo brings back. The fixture gives each test the same small show of
 * two cue lists and two look pages. Item numbers and values are in thousandths, so 2500 is number
 * 2.5 and 40000 is 40 percent. Recorded results are read from the tracked cue state without
 * playing anything, whereas results on stage need a Pass or Tick between the change and the
 * reading of the levels. Where an item may be deleted and restored, it is looked up again by
 * handle or position.
 */
#include "RunningCues.h"
#include "playback/CopyingItems.h"
#include "playback/undo/Undo.h"
#include "values/AttributeCounts.h"
#include "values/FixtureClass.h"
#include "values/Programmer.h"

namespace {
using testing::ElementsAre;

struct CopyingTest : RunningCuesTest {
    // The expected states follow from these numbers: cue 3 of the main list shows 50, 20, 30, 0,
    // with the 50 tracking from cue 2 and the 20 from cue 1. AddCue without a list takes percent
    // by fixture number; with a list it takes raw thousandths by attribute.
    CopyingTest() {
        AddCue(1000, {{1, 10}, {2, 20}});
        AddCue(2000, {{1, 50}}).label = "Sunrise";
        AddCue(3000, {{3, 30}});
        other.priority = list.priority + 1;
        AddCue(other, 1000, {{Intensity(4), 40000}});
        AddCue(other, 5000, {{Intensity(2), 90000}});
        AddCue(other, 6000, {{Intensity(3), 60000}});
    }
    /// What the cue of a number shows of the dimmers when it runs, in percent.
    static std::vector<int> Shown(CueListClass& cues, int number) {
        std::vector<int> levels(4);
        const CueState state = *cues.GetCueState(cues.FindItemByNumber(number)->position);
        // The fixture number indexes the four levels directly, so it must be 1 to 4. A fixture
        // without a tracked value stays at 0. Other attributes would land in the same slot, so the
        // cues read here record intensities alone.
        for (const TrackedValue& value : state) levels[value.attribute.fixtureNumber() - 1] = value.value / 1000;
        return levels;
    }
    static std::vector<int> Numbers(const RunItemListClass& items) {
        std::vector<int> numbers;
        // The division drops the fraction, so a cue 5500 would appear as 5.
        for (int i = 0; i < items.GetItemCount(); ++i) numbers.push_back(items.GetItem(i)->number / 1000);
        return numbers;
    }
    // Levels come in percent and are stored in thousandths, one value per attribute. The look is
    // additive but stays dark until a test raises its level or presses its button.
    LookClass& AddLook(int number, const std::map<std::uint32_t, int>& levels) {
        LookClass& look = *page.FindOrCreateItem(number);
        look.SetType(LookType::Additive);
        RowTableClass values = RowTableClass::RangeList(1);
        for (const auto& [fixture, level] : levels)
            values.AddToRanges(Intensity(fixture).value(), std::uint32_t(level * 1000));
        look.SetValues(values);
        return look;
    }

    // These are initialised after the base class and before the constructor body, which is why the
    // body can already fill the other list.
    CueListClass& other = *cueListPool->CreateList("Other");
    LookPageClass& page = *lookPagePool->CreateList("Memories");
    LookPageClass& secondPage = *lookPagePool->CreateList("More");
};
}  // namespace

TEST_F(CopyingTest, ACopiedCueTakesThePlaceOfTheOneThatWasThere) {
    const Handle source = list.GetItemHandle(1);
    // Without options the copy takes just what cue 2 itself records, fixture 1 at 50, and its
    // label.
    ASSERT_TRUE(CopyOrMoveRunItem(&session, source, other.handle, 5000, {}));
    EXPECT_THAT(Numbers(other), ElementsAre(1, 5, 6));
    EXPECT_EQ(other.GetItem(1)->label, "Sunrise");
    // The 40 tracks in from cue 1 of the target list, while the 90 that the replaced cue had for
    // fixture 2 is gone. With keepsNext off, the new 50 tracks on into cue 6.
    EXPECT_THAT(Shown(other, 5000), ElementsAre(50, 0, 0, 40)) << "what the cue itself records";
    EXPECT_THAT(Shown(other, 6000), ElementsAre(50, 0, 60, 40));

    // With tracks the copy also brings the 20 that cue 2 shows from cue 1 of its own list, and the
    // 40 of fixture 4 must no longer track in from the target list.
    ASSERT_TRUE(CopyOrMoveRunItem(&session, source, other.handle, 5000, {.tracks = true}));
    EXPECT_THAT(Shown(other, 5000), ElementsAre(50, 20, 0, 0)) << "all that shows, and nothing else";

    // By now this is 50, 20, 60, 0. The new cue 4 adds fixture 3 at 30, and keepsNext must not let
    // that change the picture further on.
    const std::vector<int> before = Shown(other, 6000);
    ASSERT_TRUE(
        CopyOrMoveRunItem(&session, list.GetItemHandle(2), other.handle, 4000, {.tracks = true, .keepsNext = true}));
    EXPECT_THAT(Shown(other, 4000), ElementsAre(50, 20, 30, 0));
    EXPECT_EQ(Shown(other, 6000), before);
    ASSERT_TRUE(CopyOrMoveRunItem(&session, source, other.handle, 5500, {.tracks = true, .keepsNext = true}));
    // Position 4 is cue 6, as the list now runs 1, 4, 5, 5.5, 6. Equal sizes mean that it has its
    // own record for whatever it shows, with nothing left to track in.
    EXPECT_EQ(other.GetOwnState(4)->size(), other.GetCueState(4)->size()) << "the cue behind records all that it shows";
}

TEST_F(CopyingTest, MovedCuesKeepTheirListsPlaying) {
    list.Go(nullptr);
    list.Go(nullptr);
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(50, 20, 0, 0));
    const Handle first = list.GetItemHandle(0);
    const Handle current = list.GetItemHandle(1);
    EXPECT_FALSE(CopyOrMoveRunItem(&session, current, list.handle, 2000, {.moves = true})) << "it is there";
    ASSERT_TRUE(CopyOrMoveRunItem(&session, first, other.handle, 2000, {.moves = true}));
    // A move between cue lists keeps the handle, so whoever refers to the cue still finds it.
    EXPECT_EQ(other.GetItem(1)->handle, first);
    EXPECT_EQ(list.GetCurrentItem()->handle, current);
    Pass(1s);
    // Fixture 2 had its 20 from cue 1, which has left the list, so the running cue 2 loses it
    // without a Go.
    EXPECT_THAT(Levels(), ElementsAre(50, 0, 0, 0));
    ASSERT_TRUE(CopyOrMoveRunItem(&session, current, list.handle, 7000, {.moves = true}));
    EXPECT_THAT(Numbers(list), ElementsAre(3, 7));
    EXPECT_EQ(list.GetCurrentItem()->handle, current);
    Pass(1s);
    // The running cue now stands behind cue 3 and takes over its 30 by tracking.
    EXPECT_THAT(Levels(), ElementsAre(50, 0, 30, 0));
}

TEST_F(CopyingTest, ALightThatGoesBackToTheOtherListArrivesThereAlsoWhenCuesAreMovedMeanwhile) {
    other.FindItemByNumber(6000)->Goto(0, 0);
    list.FindItemByNumber(3000)->Goto(0, 0);
    Pass(0ms);
    ASSERT_EQ(Level(3), 30);
    // Cue 1 has nothing for fixture 3, so the light starts back from 30 to the 60 of the other
    // list, over one second.
    list.FindItemByNumber(1000)->Goto(1000, 1000);
    Pass(300ms);
    // Number 0.5 lies before the running cue 1. If its 30 tracked into cue 1, this list would hold
    // the light again and it would never reach 60; keepsNext prevents that.
    EXPECT_TRUE(CopyOrMoveRunItem(&session, list.GetItemHandle(2), list.handle, 500,
                                  {.moves = true, .tracks = true, .keepsNext = true}));
    // About 21 percent are still to go at this point, so a jump to the end would far exceed 3. The
    // measuring also lets the second go by, which is why no Pass follows.
    EXPECT_LE(FindGreatestStep(1s), 3);
    EXPECT_EQ(Level(3), 60);
}

TEST_F(CopyingTest, CuesAndLooksBecomeEachOther) {
    LookClass& look = AddLook(1000, {{4, 70}});
    look.buttonMacros.push_back({0, 1, {.message = "Hi", .script = {}, .steps = {}}});
    // With tracks the look becomes a cue that shows its 70 and nothing from cues 1 and 2. With
    // keepsNext cue 3 still shows what it did before.
    ASSERT_TRUE(CopyOrMoveRunItem(&session, look.handle, list.handle, 2500, {.tracks = true, .keepsNext = true}));
    EXPECT_THAT(Shown(list, 2500), ElementsAre(0, 0, 0, 70));
    EXPECT_THAT(Shown(list, 3000), ElementsAre(50, 20, 30, 0));
    EXPECT_EQ(list.FindItemByNumber(2500)->cueMacro.message, "Hi");

    const Handle cue = list.FindItemByNumber(2500)->handle;
    // Turning a cue into a look makes a new item, unlike a move between lists: the old handle is
    // dead afterwards, as the last check shows.
    ASSERT_TRUE(CopyOrMoveRunItem(&session, cue, page.handle, 2000, {.moves = true}));
    EXPECT_THAT(Numbers(list), ElementsAre(1, 2, 3));
    LookClass* const made = page.FindItemByNumber(2000);
    EXPECT_EQ(static_cast<int>(made->GetType()), 0) << "the operator chooses how it plays";
    made->SetType(LookType::Additive);
    made->HandleBumpButton(true);
    Tick(2);
    EXPECT_EQ(Level(1), 0);
    EXPECT_EQ(Level(4), 70);
    // The macro has survived both ways, from the look's button to the cue and back to a button.
    EXPECT_EQ(made->buttonMacros.at(0).macro.message, "Hi");
    EXPECT_FALSE(CopyOrMoveRunItem(&session, cue, page.handle, 3000, {})) << "it is gone";
}

TEST_F(CopyingTest, LooksMoveWithTheirLevel) {
    LookClass& look = AddLook(1000, {{1, 100}});
    AddLook(2000, {{2, 100}}).FadeLevel(full, 0);
    look.FadeLevel(40000, 0);
    Tick(2);
    EXPECT_THAT(Levels(), ElementsAre(40, 100, 0, 0));
    // The object stays the same in a move within the page, so the reference is used further on,
    // and its level of 40 goes with it.
    ASSERT_TRUE(CopyOrMoveRunItem(&session, look.handle, page.handle, 2000, {.moves = true}));
    Tick(2);
    EXPECT_THAT(Levels(), ElementsAre(40, 0, 0, 0)) << "the look that was there has left the stage";
    // The look already has number 2, so this would copy it onto itself.
    EXPECT_FALSE(CopyOrMoveRunItem(&session, look.handle, page.handle, 2000, {}));
    look.bumpLevel = 50000;
    ASSERT_TRUE(CopyOrMoveRunItem(&session, look.handle, secondPage.handle, 9000, {}));
    EXPECT_THAT(Numbers(page), ElementsAre(2));
    secondPage.BumpLookByNumber(9000, true);
    Tick(2);
    // The original still gives 40 and the bumped copy 50. The higher one shows, not their sum, and
    // the 50 proves that bumpLevel was copied.
    EXPECT_THAT(Levels(), ElementsAre(50, 0, 0, 0));
    lookPagePool->DeleteList(secondPage.handle);
    Tick(2);
    EXPECT_THAT(Levels(), ElementsAre(40, 0, 0, 0)) << "looks leave the stage with their page";
}

TEST_F(CopyingTest, RoomsHaveCopiesOfTheirPages) {
    LookClass& look = AddLook(1000, {{1, 100}, {2, 100}});
    AddLook(2000, {{3, 100}});
    constexpr int firstRoom = 0x01009000;
    fixturePool->GetFixture(1)->room = firstRoom;
    fixturePool->GetFixture(2)->room = firstRoom + 1;
    const std::array pages = {page.handle};
    const auto sync = [&](int rooms) { return lookPagePool->SyncRoomPages(rooms, pages, true); };
    // The result tells whether anything had to change, so the same call is false the second time.
    EXPECT_TRUE(sync(3));
    EXPECT_FALSE(sync(3));
    // Rooms count from 0 here: index 1 is the room of fixture 2, which is why that one alone
    // lights up.
    LookPageClass* const second = lookPagePool->FindRoomPage(page.handle, 1);
    ASSERT_NE(second, nullptr);
    EXPECT_EQ(second->name, "Memories_#1");
    second->GetItem(0)->FadeLevel(full, 0);
    Tick(2);
    EXPECT_THAT(Levels(), ElementsAre(0, 100, 0, 0)) << "only the fixtures of the room";

    look.label = "Blue";
    page.DeleteLook(nullptr, 1);
    AddLook(3000, {{4, 50}});
    // The copy is updated in place, so the pointer from before stays in use. It takes over the new
    // label, the deletion and the new look, and with two rooms index 2 has no page any more.
    EXPECT_TRUE(sync(2));
    EXPECT_EQ(second->GetItem(0)->label, "Blue");
    EXPECT_THAT(Numbers(*second), ElementsAre(1, 3));
    EXPECT_EQ(lookPagePool->FindRoomPage(page.handle, 2), nullptr);
    // Without pages to copy the room pages go, leaving the two that the fixture made.
    EXPECT_TRUE(lookPagePool->SyncRoomPages(2, {}, true));
    EXPECT_EQ(lookPagePool->orderedLists.size(), 2u);
}

TEST_F(CopyingTest, ItemsGoBackIntoTheProgrammer) {
    LookClass& look = AddLook(1000, {{1, 80}, {2, 60}});
    RowTableClass second = RowTableClass::RangeList();
    second.AddToRanges(Handle::Fixture(2).value());
    // Half of 60 gives 30, and the list of fixtures keeps fixture 1 out although the look has it
    // at 80.
    look.ApplyToProgrammer(liveBuffer, 50000, &second);
    Tick();
    EXPECT_THAT(Levels(), ElementsAre(0, 30, 0, 0));
    EXPECT_TRUE(fixturePool->GetFixture(2)->TestSelectFlags(liveBuffer, ValueFlag::Selected));
    look.LoadIntoProgrammer(liveBuffer, {});
    Tick();
    EXPECT_THAT(Levels(), ElementsAre(80, 60, 0, 0));
    EXPECT_EQ(LastMessage(), "Load Look 1, Memories");
    EXPECT_EQ(CountAttributes(ValueFlag::Changed), 2);
    // Looking at an item puts its values into the session's own buffer without marking them as
    // changed.
    look.LoadIntoProgrammer(session.handle, {.isLookedAt = true});
    EXPECT_FALSE(attributePool->Find(Intensity(1))->TestManualFadeFlags(session.handle, ValueFlag::Changed));
}

TEST_F(CopyingTest, ADeletedLookComesBackOnByItsButtonWhichPutsItOut) {
    AddLook(1000, {{1, 80}}).bumpMode = BumpMode::BumpToggle;
    const auto press = [this] {
        // The look is fetched anew for each press, because the deletion and its undo may put
        // another object there.
        page.GetItem(0)->HandleBumpButton(true);
        Tick(2);
        return Levels().front();
    };
    EXPECT_EQ(press(), 80);
    page.DeleteLook(&session, 0);
    Tick(2);
    EXPECT_EQ(TakeBack(session, LastEdit::Deletion), UndoResult::Done);
    for (int stage = 0; stage < 4; ++stage) ClearProgrammer(session);
    Tick(2);
    EXPECT_EQ(Levels().front(), 80);
    // The restored look still counts as switched on, so the first press puts it out.
    for (const int level : {0, 80, 0}) EXPECT_EQ(press(), level);
}

TEST_F(CopyingTest, EditsOfLooksCanBeUndone) {
    LookClass& look = AddLook(1000, {{1, 100}});
    look.label = "Sun";
    look.FadeLevel(full, 0);
    AddLook(2000, {{2, 100}}).FadeLevel(full, 0);
    AddLook(3000, {{4, 50}});
    // Handles are taken before the edits, since a reference to the page or look need not survive
    // them.
    const Handle first = page.GetItemHandle(0);
    const Handle pageHandle = page.handle;
    RowTableClass fixtures = RowTableClass::RangeList();
    fixtures.AddToRanges(Handle::Fixture(1).value());
    // Copies and moves are taken back as recordings, the rest as deletions. The page itself is
    // deleted last, because the edits before it still use the reference to it.
    const std::pair<LastEdit, std::function<void()>> edits[] = {
        {LastEdit::Deletion, [&] { page.DeleteLook(&session, 0); }},
        {LastEdit::Deletion, [&] { page.DeleteLook(&session, 0, &fixtures); }},
        {LastEdit::Recording, [&] { CopyOrMoveRunItem(&session, first, secondPage.handle, 7000, {.moves = true}); }},
        {LastEdit::Recording, [&] { CopyOrMoveRunItem(&session, first, pageHandle, 2000, {}); }},
        {LastEdit::Deletion, [&] { lookPagePool->DeletePage(session, pageHandle); }},
    };
    for (const auto& [kind, edit] : edits) {
        edit();
        Tick(2);
        EXPECT_EQ(TakeBack(session, kind), UndoResult::Done);
        edit();
        EXPECT_EQ(TakeBack(session, kind), UndoResult::Done) << "in the same tick, too";
        EXPECT_EQ(TakeBack(session, kind), UndoResult::Nothing) << "once";
        LookPageClass& restored = *lookPagePool->Find(pageHandle);
        EXPECT_EQ(restored.index, 0);
        EXPECT_THAT(Numbers(restored), ElementsAre(1, 2, 3));
        EXPECT_THAT(Numbers(secondPage), ElementsAre());
        EXPECT_EQ(restored.GetItemHandle(0), first);
        EXPECT_EQ(restored.GetItem(0)->label, "Sun");
        for (int stage = 0; stage < 4; ++stage) ClearProgrammer(session);  // it keeps out what went out with the edit
        Tick(2);
        // Looks 1 and 2 come back with their fader levels too. Look 3 was never raised, so fixture
        // 4 stays dark.
        EXPECT_EQ(Levels(), (std::vector{100, 100, 0, 0}));
    }
}
