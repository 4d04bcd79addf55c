/*
 * Works the memory editor: a fader or bump key chooses the memory, the edit key opens the form,
 * and done or cancel ends it. What was stored is then read back through MemoryApi or seen on the
 * lights. Other tests change pages, memories or the whole show while an edit is open, and check
 * that it follows its own memory or ends. The tests of the hold key let faders move while their
 * memories wait, and look at what the second press brings to the stage.
 */
#include "bramble_ui/frame/PanelInterfaces.h"
#include "bramble_ui/frame/strips/StripCode.h"
#include "bramble_ui/panels/playback/EditedShow.h"
#include "bramble_ui/panels/playback/MemoryForm.h"
#include "bramble_ui/prompts/Prompt.h"
#include "playback/looks/LookClass.h"
#include "playback/rooms/MemoryControl.h"

namespace {
class MemoryEditor : public EditedShow {
  protected:
    void SetUp() override {
        EditedShow::SetUp();
        TouchSubItem("Memory");
    }
    static PageablePanel& Pages() { return *Panel<PageablePanel>(PanelId::Scenes); }
};

TEST_F(MemoryEditor, DoneWritesTheSelectedMemoryAndCancelNothing) {
    const MemoryData first = MemoryApi::memoryData(0, 0);
    MemoryData wanted = MemoryApi::memoryData(0, 1);
    TouchAt(PlaceOf(&Slider(1)));
    // This touch does not take the form away from the memory of fader 2, as the name below shows.
    TouchAt(PlaceOf(&Slider(7)));
    EXPECT_EQ(Text(MemoryRows::name), "Warm wash");
    Screenshot("memory-editor");
    Press(ConsoleKey::edit);
    Enter(0, MemoryRows::bumpOn, "4");
    Touch("cancel");
    EXPECT_EQ(MemoryApi::memoryData(0, 1), wanted);

    Press(ConsoleKey::edit);
    // The radio group is offered only once the bump mode is Radio, and the bump-off delay is then
    // withdrawn. So the mode has to be chosen before the group is entered.
    EXPECT_FALSE(IsOffered(MemoryRows::radioGroup));
    Choose(0, MemoryRows::bumpMode, "Radio");
    EXPECT_FALSE(IsOffered(MemoryForm::bumpOffDelay));
    Enter(0, MemoryRows::radioGroup, "side");
    Enter(0, MemoryForm::priority, "3");
    Screenshot("memory-editor-editing");
    Press(ConsoleKey::edit);
    // The comparison comes after a restart, so the values must have been kept beyond the running
    // session. The group typed as "side" is stored in capitals.
    Restart();
    wanted.bumpMode = MemoryBump::radio;
    wanted.radioGroup = "SIDE";
    wanted.priority = 3;
    EXPECT_EQ(MemoryApi::memoryData(0, 1), wanted);
    EXPECT_EQ(MemoryApi::memoryData(0, 0), first);
}

TEST_F(MemoryEditor, DoneKeepsAPriorityAndABumpModeThatTheFormOnlyComesCloseTo) {
    // Values go straight into the look, because the form cannot show them exactly. Only the bump
    // time is edited, 4 seconds stored as 4000 ms, and Done must not write the form's nearest
    // priority and mode back over the real ones.
    LookClass& look = *MemoryControl::FindMemory(0, 0);
    for (const BumpMode mode : {BumpMode::ActionMomentary, BumpMode::ActionToggle, BumpMode::ActionRadio}) {
        look.priority = 75;
        look.bumpMode = mode;
        TouchAt(PlaceOf(&Slider(0)));
        Press(ConsoleKey::edit);
        Enter(0, MemoryRows::bumpOn, "4");
        Touch("done");
        EXPECT_EQ(look.bumpOnTime, 4000);
        EXPECT_EQ(look.priority, 75);
        EXPECT_EQ(look.bumpMode, mode);
    }
}

TEST_F(MemoryEditor, TheFormFollowsThePageAlsoWhileEditing) {
    TouchAt(PlaceOf(&Slider(0)));
    Pages().pageForward(1);
    Press(ConsoleKey::edit);
    EXPECT_EQ(Text(MemoryRows::name), "Mirror ball");
    // While the form is open paging back is not offered, although the panel stands one block on.
    // The aerial view and the bump keys still change the memory.
    EXPECT_FALSE(Pages().canPageBack());
    Panel<AerialViewPanel>(PanelId::Scenes)->showAerialView();
    Screenshot("memory-editor-aerial");
    TouchAt(PlaceOf(Panel(PanelId::Scenes), 0.1, 0.1));
    EXPECT_EQ(Text(MemoryRows::name), "House");
    Press(ConsoleKey::bump1 + 2);
    EXPECT_EQ(Text(MemoryRows::name), "Lectern");

    const int pages = MemoryApi::memoryPageCount();
    TouchTool("More");
    Touch("add");
    // The new page has the old count as its index. It is empty, so no memory is selected and the
    // form locks.
    EXPECT_EQ(playbackState().memoryPageIndex(), pages);
    EXPECT_EQ(Text(MemoryRows::name), "--No Memory Selected--");
    EXPECT_TRUE(Form().isLocked());
}

TEST_F(MemoryEditor, APageThatComesMeanwhileDoesNotGetTheNameOfItsNeighbour) {
    const QString name = MemoryApi::memoryPageName(0);
    TouchTool("More");
    Press(ConsoleKey::edit);
    TouchAt(PlaceOf(Find(StripCode::firstMemoryPage, Panel(PanelId::Scenes)), 0.5, 0.8));
    ASSERT_NE(Find("cancel"), nullptr) << "the form of its name";
    // Comes in front of the page whose name is being edited. Writing the name back by page number
    // would now rename Front.
    MemoryApi::addMemoryPage(0, "Front");
    Touch("done");
    EXPECT_EQ(MemoryApi::memoryPageName(0), "Front");
    EXPECT_EQ(MemoryApi::memoryPageName(1), name);
}

TEST_F(MemoryEditor, WhatOthersChangeIsShownAndOutlastsDone) {
    const double before = MemoryApi::memoryData(0, 0).bumpTime;
    TouchAt(PlaceOf(&Slider(0)));
    for (const char* const name : {"Renamed", "Again"}) {
        MemoryApi::recordMemory(0, 0, name);
        Refresh();
        EXPECT_EQ(Text(MemoryRows::name), name);
        // Only the first pass opens the edit. In the second one the memory is recorded anew under
        // the open form.
        if (Form().isLocked()) Press(ConsoleKey::edit);
        Turn(0, 3);
    }
    Touch("done");
    EXPECT_EQ(MemoryApi::memoryName(0, 0), "Again");
    // Three ticks from each pass: the first three must survive the second recording, while the
    // name that came from outside stays.
    EXPECT_EQ(MemoryApi::memoryData(0, 0).bumpTime, before + 6);
}

TEST_F(MemoryEditor, AnEditIsNotForTheSameMemoryOfTheShowThatIsOpenedNext) {
    ShowApi::saveFile();
    const QString show = ShowApi::currentShowPath();
    ASSERT_TRUE(ShowApi::saveCurrentShowAs("Later"));
    const QString later = ShowApi::currentShowPath();
    // In the later show the memory stands on page 1 now, in the earlier one still on page 0.
    MemoryApi::addMemoryPage(0, "Front");
    ShowApi::saveFile();
    const MemoryData before = MemoryApi::memoryData(1, 0);
    ShowApi::openShowFile(show);
    playbackState().setMemoryPage(0);
    Refresh();
    TouchAt(PlaceOf(&Slider(0)));
    Press(ConsoleKey::edit);
    Turn(0, 3);
    // Makes sure that there is an edit that could be carried over. Opening the other show must
    // drop it and not write it to the same memory there.
    ASSERT_TRUE(Form().hasEdits());
    ShowApi::openShowFile(later);
    EXPECT_EQ(MemoryApi::memoryData(1, 0), before);
    EXPECT_TRUE(Form().isLocked());
}

TEST_F(MemoryEditor, AnEditEndsWithItsMemoryAndLeavesTheOneThatCameInItsPlace) {
    MemoryApi::addMemoryPage(1, "Behind");
    MemoryApi::copyMemory(1, 0, {RecordSource::cue, 0, 3}, "Neighbour");
    TouchAt(PlaceOf(&Slider(0)));
    Press(ConsoleKey::edit);
    // Page 1 moves up, so the neighbour now has the page and number of the memory being edited. An
    // edit that went by position would land in it.
    MemoryApi::deleteMemoryPage(0);
    const MemoryData neighbour = MemoryApi::memoryData(0, 0);
    Refresh();
    Turn(0, 5);
    EXPECT_TRUE(Form().isLocked());
    TouchAt(PlaceOf(&Slider(1)));
    EXPECT_EQ(MemoryApi::memoryData(0, 0), neighbour);

    TouchAt(PlaceOf(&Slider(0)));
    Press(ConsoleKey::edit);
    // The entry is already open when its memory is deleted, so the typed 7 has no owner any more.
    Form().openEditorForEncoder(0);
    MemoryApi::deleteMemory(0, 0);
    Refresh();
    Type("7\n");
    EXPECT_FALSE(Form().hasEdits()) << "it was typed for the memory that has gone";
}

TEST_F(MemoryEditor, ActionsComeAndGoAndOneThatWasNotEditedStaysWhole) {
    constexpr int many = 17;
    for (int action = 0; action < many; ++action) MemoryApi::addMemoryAction(0, 0);
    MemoryApi::setMemoryAction(0, 0, 0, {0, 1, TwoSteps()});
    TouchAt(PlaceOf(&Slider(0)));
    Press(ConsoleKey::edit);
    Touch("add_action");
    // Column 0 is the memory and action n has column n + 1, so the new action, number 17 counted
    // from 0, is in column 18.
    ASSERT_EQ(Form().currentColumn(), many + 1);
    const int added = MemoryForm::firstRowOf(many);
    // The value belongs to triggers such as "Up Through", so the trigger has to be chosen first.
    EXPECT_FALSE(IsOffered(added + MemoryForm::triggerValue));
    Choose(many + 1, added + MemoryForm::trigger, "Up Through");
    Enter(many + 1, added + MemoryForm::triggerValue, "40");
    Choose(many + 1, added, "Tessary");
    Choose(many + 1, added + 1, "sACN Priority");
    Screenshot("memory-editor-action");
    Choose(1, MemoryForm::firstRowOf(0) + MemoryForm::trigger, "Bump Off");
    Touch("done");
    const MacroEntryClass last = *MemoryApi::memoryAction(0, 0, many);
    EXPECT_EQ(last.condition, 4);
    EXPECT_EQ(last.level, 40);
    EXPECT_EQ(Steps(last.macro), std::vector({int(MacroKind::sACNPriority), 100}));
    EXPECT_EQ(MemoryApi::memoryAction(0, 0, 0)->condition, 0);
    // Both steps are still there, although the editor cannot show more than one and another row of
    // this action was visited.
    EXPECT_EQ(Steps(MemoryApi::memoryAction(0, 0, 0)->macro), Steps(TwoSteps()));

    Press(ConsoleKey::edit);
    Form().selectColumn(1);
    Touch("del_action");
    // Read without a Done: the deletion works at once, and the action with level 40 has moved from
    // 17 to 16.
    EXPECT_EQ(MemoryApi::memoryAction(0, 0, many - 1)->level, 40);
    Press(ConsoleKey::bump1 + 1);
    EXPECT_EQ(Form().columnCount(), 1);
}

TEST_F(MemoryEditor, EditsOfAnActionOutlastTheAddingAndDeletingOfOthers) {
    TouchAt(PlaceOf(&Slider(0)));
    Press(ConsoleKey::edit);
    for (int action = 0; const char* const kind : {"Pause", "Go", "Release"}) {
        Touch("add_action");
        // The number goes up here, so below `action` is already the column of the action whose
        // first row is `first`.
        const int first = MemoryForm::firstRowOf(action++);
        Choose(action, first, "Playlist");
        Choose(action, first + 1, kind);
    }
    Choose(3, MemoryForm::firstRowOf(2) + MemoryForm::trigger, "Bump Off");
    Form().selectColumn(1);
    Touch("del_action");
    Touch("done");
    ASSERT_EQ(MemoryApi::memoryData(0, 0).actionCount, 2);
    // Pause was deleted before Done. What remains is Go, which lights 1 as the key goes down with
    // the memory's own 21, and Release on Bump Off, which puts the cue out.
    KeyDown(ConsoleKey::bump1);
    EXPECT_EQ(Lit(), QList({1, 21}));
    KeyUp(ConsoleKey::bump1);
    EXPECT_EQ(Lit(), QList<int>());
}

TEST_F(MemoryEditor, DeleteTakesTwoTouchesOnTheSameMemory) {
    const auto touchBadge = [] { TouchAt(Slider(0).mapToScene(15, 40)); };
    const auto touchDelete = [] { TouchAt(Slider(0).mapToScene(15, 78)); };
    MemoryApi::copyMemoryPage(0);
    TouchAt(PlaceOf(&Slider(0)));
    Press(ConsoleKey::edit);
    touchBadge();
    // The page turns between the two touches, so the delete touch finds another memory under the
    // same fader and must do nothing. The badge has to be touched again there.
    playbackState().setMemoryPage(1);
    touchDelete();
    EXPECT_TRUE(MemoryApi::isMemoryRecorded(1, 0));
    touchBadge();
    touchDelete();
    EXPECT_FALSE(MemoryApi::isMemoryRecorded(1, 0));
    EXPECT_TRUE(MemoryApi::isMemoryRecorded(0, 0));
}

TEST_F(MemoryEditor, AHoldEndsWithItsPageAndTheNextOneStaysDark) {
    MemoryApi::copyMemoryPage(0);
    MoveFader(ConsoleFader::memory1, 100);
    ASSERT_EQ(Lit(), QList({21}));
    Press(ConsoleKey::hold);
    // The copy moves to page 0, under a fader that is still up. The end of the hold must not light
    // it.
    MemoryApi::deleteMemoryPage(0);
    Press(ConsoleKey::hold);
    EXPECT_EQ(Lit(), QList<int>());
}

TEST_F(MemoryEditor, AHoldEndsWithItsShow) {
    Press(ConsoleKey::hold);
    MoveFader(ConsoleFader::memory1 + 1, 100);
    // The hold has to be over with the show: the drag lights 21 at once, and the fader moved
    // during the hold does not bring 22.
    ShowApi::openShowFile(ShowApi::currentShowPath());
    Refresh();
    Drag(PlaceOf(&Slider(0), 0.5, 0.8), PlaceOf(&Slider(0), 0.5, 0));
    EXPECT_EQ(Lit(), QList({21}));
}

TEST_F(MemoryEditor, FadersPlayAndWaitWhileHeld) {
    MoveFader(ConsoleFader::memory1, 100);
    EXPECT_EQ(Lit(), QList({21}));
    Press(ConsoleKey::hold);
    MoveFader(ConsoleFader::memory1, 0);
    MoveFader(ConsoleFader::memory1 + 1, 100);
    TouchTab(Tab::Select);
    MoveFader(ConsoleFader::memory1 + 2, 100);  // sets light 3
    TouchTab(Tab::Play);
    TouchSubItem("Memory");
    // During the hold the stage keeps 21. Light 3 comes from the third fader, which set a light on
    // the Select tab.
    EXPECT_EQ(Lit(), QList({3, 21}));
    Press(ConsoleKey::hold);
    Wait(10s);
    // After the hold the first two faders take effect, 21 out and 22 in. The third memory stays
    // dark, because its fader was moved for a light.
    EXPECT_EQ(Lit(), QList({3, 22}));

    // Memory 21 counted from 0 is the second one of the next block, so it comes under fader 2.
    AddMemory(21, "Moon", 23);
    Press(ConsoleKey::hold);
    Pages().pageForward(1);
    EXPECT_EQ(consoleDisplay->faderValue(ConsoleFader::memory1 + 1), 0) << "the memory that has come there is out";
}

TEST_F(MemoryEditor, AHoldLeavesTheLevelOfAButtonToThatButton) {
    MemoryApi::setMemoryBumpMode(0, 0, MemoryBump::toggle);
    MoveFader(ConsoleFader::memory1 + 1, 100);
    Press(ConsoleKey::bump1);
    EXPECT_EQ(Lit(), QList({21, 22}));
    // On and off again. The first memory was put up by its button while its fader is down, so the
    // end of the hold must not pull it to 0.
    for (int press = 0; press < 2; ++press) Press(ConsoleKey::hold);
    EXPECT_EQ(Lit(), QList({21, 22}));
    Press(ConsoleKey::bump1);
    Wait(4s);
    EXPECT_EQ(Value(21), 0);
    EXPECT_EQ(Value(22), fullLevel);
}

TEST_F(MemoryEditor, AHoldLeavesAloneWhatElseMovesAMemory) {
    const auto play = [](int memory, int level) { MemoryApi::setMemoryLevel(0, memory, level, 1); };
    play(0, fullLevel);
    Press(ConsoleKey::hold);
    play(1, fullLevel);
    // Long enough for the memory to move before the tab changes.
    Wait(2s);
    TouchSubItem("Mixed");  // the simulated faders go to their memories
    play(1, 0);
    Press(ConsoleKey::hold);
    Wait(10s);
    // Both keep the level that was last set from outside, one from before the hold and one changed
    // during it, whatever their faders read.
    EXPECT_EQ(Value(21), fullLevel);
    EXPECT_EQ(Value(22), 0);
}

TEST_F(MemoryEditor, AHoldLeavesAloneTheMemoriesWhoseRealFadersSetLights) {
    // Only reading is given here, as the faders stay where the hand leaves them.
    playbackState().setFaders({.read = [](ConsoleFaderId fader) { return consoleDisplay->faderValue(fader); }});
    Press(ConsoleKey::hold);
    TouchTab(Tab::Select);
    MoveFader(ConsoleFader::memory1, 100);  // sets light 1
    TouchTab(Tab::Play);
    MoveFader(ConsoleFader::memory1 + 1, 100);
    Press(ConsoleKey::hold);
    Wait(10s);
    // Fader 1 was moved for light 1, so its memory stays out. Fader 2 was moved for its memory,
    // which comes when the hold ends.
    EXPECT_EQ(Lit(), QList({1, 22}));
}

TEST_F(MemoryEditor, AHoldDoesNotCarryLevelsOverToOtherMemories) {
    MoveFader(ConsoleFader::memory1, 100);
    EXPECT_EQ(Lit(), QList({21}));
    playbackState().setFaders({});  // as with real faders, which stay where they are
    Press(ConsoleKey::hold);
    // Another memory comes under the fader that still stands at full. It was never raised, so only
    // 21 may be lit.
    Pages().pageForward(1);
    Press(ConsoleKey::hold);
    Wait(10s);
    EXPECT_EQ(Lit(), QList({21}));
}

TEST_F(MemoryEditor, AMemoryThatIsUpIsRenamedAndEditedBlindWithoutTheStageMoving) {
    MoveFader(ConsoleFader::memory1, 100);
    EXPECT_EQ(Lit(), QList({21}));
    TouchAt(PlaceOf(&Slider(0)));
    Press(ConsoleKey::edit);
    Enter(0, MemoryRows::name, "Foyer");
    Press(ConsoleKey::edit);
    // A short wait, so that a dip caused by writing the memory anew would still be seen.
    Pass(25ms);
    EXPECT_EQ(Value(21), fullLevel);

    Touch("blind");
    EXPECT_TRUE(ProgrammerApi::blindCaption().item.contains("Foyer"));
    // Fixture 8 is light 9. It goes into the memory and not to the stage, and shows only after the
    // fader has been down and up again.
    ProgrammerApi::setFixtureIntensity(8, 100);
    EXPECT_EQ(Lit(), QList({21}));
    ProgrammerApi::blindModeUpdateItem();
    EXPECT_EQ(Lit(), QList({21}));
    MoveFader(ConsoleFader::memory1, 0);
    EXPECT_EQ(Lit(), QList<int>());
    MoveFader(ConsoleFader::memory1, 100);
    EXPECT_EQ(Lit(), QList({9, 21})) << "it shows them when it next comes up";
}

TEST_F(MemoryEditor, TheCompactLayoutBumpsByTouchAndAsksBeforeDeleting) {
    editionFlag = true;
    Restart();
    AddMemory(0, "House", 21);
    TouchTab(Tab::Play);
    TouchSubItem("Memories");
    ASSERT_EQ(Items<GraphicsItemMemorySlider>().size(), 8);
    Screenshot("memory-editor-compact");
    // 1.2 lies below the slider's own area, where this layout has the place to bump.
    const QPointF bump = PlaceOf(&Slider(0), 0.5, 1.2);
    FingerDown(bump);
    EXPECT_EQ(Lit(), QList({21}));
    Pages().pageForward(1);
    // The finger lifts after the page has turned and must still release the memory that it bumped.
    FingerUp(bump);
    EXPECT_EQ(Lit(), QList<int>());

    Pages().pageBack(1);
    TouchAt(PlaceOf(&Slider(0)));
    Press(ConsoleKey::edit);
    Screenshot("memory-editor-compact-editing");
    Touch("del_memory");
    EXPECT_EQ(Message(), "Are you sure you want to delete House?");
    Touch("No");
    EXPECT_TRUE(MemoryApi::isMemoryRecorded(0, 0));
    Touch("del_memory");
    Touch("Yes");
    EXPECT_FALSE(MemoryApi::isMemoryRecorded(0, 0));
    EXPECT_TRUE(Items<GraphicsItemEditForm>().isEmpty());
}
}  // namespace
