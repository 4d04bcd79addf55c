/*
 * Moves the faders and presses the buttons of a simulated panel, then checks the light on the
 * fixtures, the button lamps and the keys handed to the screen. Positions run from 0 to 255 and
 * levels from 0 to 100000, so position 51 gives 20000, which Stage shows as 20, with fixture 1
 * first. The steps within a test build on each other: a fader's effect depends on where it and its
 * look stood before, so they can't be reordered freely.
 */
#include "programming/PanelOperator.h"
#include "triggers/VariableClass.h"

using testing::ElementsAre;

namespace {
class PanelKeysTest : public PanelOperator {
  protected:
    // Look has to be on the line before the page key, which carries the handle of the page as its
    // value.
    void ChoosePage(const QString& name) {
        Type("Look");
        Press(Key::SelectSubPage, page(name).handle);
    }
};
}  // namespace

// A fader whose look was changed by something else has no effect until it reaches or passes the
// look's level, so the light never jumps. The lamp shows MostlyOn while the two are apart and On
// once they have met.
TEST_F(PanelKeysTest, APageFaderTakesOverWhereItCrossesTheLevel) {
    Move(PageFader, 1, 128);
    EXPECT_EQ(Value(1), 50196) << "the first move acts at once";
    // Both ways start with the look at 60000. From below, 128 is 50 percent and falls short, while
    // 166 is past it and gives 65. From above, 179 is still 70 percent, and 153 is exactly 60,
    // which counts as met.
    const struct { int from, shortOfIt, across, level; } ways[] = {{51, 128, 166, 65}, {204, 179, 153, 60}};
    for (const auto& [from, shortOfIt, across, level] : ways) {
        Move(PageFader, 1, from);
        look(1).FadeLevel(60000, 0);
        Move(PageFader, 1, shortOfIt);
        EXPECT_EQ(Stage(1).front(), 60);
        EXPECT_EQ(panelDriver->GetPageButtonState(0), Lamp::MostlyOn);
        Move(PageFader, 1, across);
        EXPECT_EQ(Stage(1).front(), level);
        EXPECT_EQ(panelDriver->GetPageButtonState(0), Lamp::On);
    }
    // Elements count from 1 and a panel page has 48, so 0 and 49 lie just outside either end. They
    // must leave the stage as it was.
    for (const std::uint32_t nowhere : {0, 49, 255}) Move(PageFader, nowhere, 255);
    EXPECT_THAT(Stage(), ElementsAre(60, 0, 0));
}

// Fader 1 stands at 40 percent when the page changes, so it goes on moving the old look, here to
// 80. Fader 2 is at zero and takes the new page's look at once.
TEST_F(PanelKeysTest, AFaderKeepsItsLookOverAChangeOfPageUntilItIsHome) {
    AddLook(page("Sub Page 2"), 1, 4).FadeLevel(50000, 0);
    AddLook(page("Sub Page 2"), 2, 5);
    Move(PageFader, 1, 102);
    ChoosePage("Sub Page 2");
    Move(PageFader, 1, 204);
    Move(PageFader, 2, 255);
    EXPECT_THAT(Stage(5), ElementsAre(80, 0, 0, 50, 100));
    // Zero ends the hold on the old look. From then on the fader belongs to look 1 of the new
    // page, which stands at 50, so 20 percent does nothing and the way up to 255 crosses it.
    Move(PageFader, 1, 0);
    Move(PageFader, 1, 51);
    EXPECT_THAT(Stage(4), ElementsAre(0, 0, 0, 50)) << "the new look has to be met";
    Move(PageFader, 1, 255);
    EXPECT_THAT(Stage(4), ElementsAre(0, 0, 0, 100));
}

// An inhibitive look rests at the top, where it takes nothing away. Position 10 therefore hasn't
// met it and fixture 1 stays full; only after 255 does position 51 hold the fixture down to 20
// percent. Lamps count from 0, so index 3 belongs to fader 4.
TEST_F(PanelKeysTest, AnInhibitiveLookIsMetAtTheTop) {
    AddLook(page(), 4, 1).SetType(LookType::Inhibitive);
    look(1).FadeLevel(fullLevel, 0);
    Tick();
    Move(PageFader, 4, 10);
    EXPECT_EQ(Value(1), fullLevel);
    Move(PageFader, 4, 255);
    Move(PageFader, 4, 51);
    EXPECT_EQ(Value(1), 20000);
    EXPECT_EQ(panelDriver->GetPageButtonState(3), Lamp::SlowBlink);
}

// Looks, pages and the whole show disappear while faders are up and a button is held. The controls
// must not reach for what is gone, and the panel has to end up on a page that exists.
TEST_F(PanelKeysTest, TheButtonsSurviveTheirLooksPagesAndShow) {
    Move(PageFader, 1, 255);
    page().DeleteLook(nullptr, 0);
    Move(PageFader, 1, 100);
    EXPECT_EQ(panelDriver->GetPageButtonState(0), Lamp::Off);
    AddLook(page("Sub Page 2"), 2, 5);
    lookPagePool->DeletePage(session().state, page().handle);
    // With its page deleted, the panel falls back to the remaining one, so button 2 lights fixture
    // 5 through look 2 there.
    Hold(LookButton, 2);
    EXPECT_THAT(Stage(5), ElementsAre(0, 0, 0, 0, 100));
    Move(MasterFader, 2, 255);
    NewShow();
    Tick();
    EXPECT_EQ(session().panelPage, page().handle);
    EXPECT_EQ(panelDriver->GetPageButtonState(1), Lamp::Off);
}

// The page has no look 4, so the fader falls through to the page's variables. Fader 4 sets the one
// at index 3, and position 128, a little over 50.1 percent, is stored as the whole number 50.
TEST_F(PanelKeysTest, AFaderWithoutALookMovesTheVariableOfItsNumber) {
    VariablePageClass& variables = *variablePagePool->CreatePage("Faders");
    for (int count = 0; count < 4; ++count) variables.CreateVariable();
    page().variablePage = variables.handle;
    Move(PageFader, 4, 128);
    EXPECT_EQ(variables.GetVariableAt(3)->value, "50");
}

TEST_F(PanelKeysTest, PageButtonsBumpOrGoToTheScreen) {
    AddLook(page(), 50, 4);
    Hold(LookButton, 2);
    EXPECT_THAT(Stage(4), ElementsAre(0, 100, 0, 0));
    Hold(LookButton, 2, false);
    Type("Look");
    // The next stretch of the page starts 48 looks further on, so button 2 now means look 50.
    Press(Key::SubPageUp);
    Hold(LookButton, 2);
    EXPECT_THAT(Stage(4), ElementsAre(0, 0, 0, 100));
    Hold(LookButton, 2, false);

    session().surfaceMode = SessionClass::ScreenTakesPanelKeys;
    // Drops the keys sent so far, because the comparison below expects nothing but those of the
    // one button.
    session().TakeKeys();
    Hold(LookButton, 2);
    EXPECT_THAT(session().TakeKeys(), ElementsAre(0x14530001, page().handle.value(), 48));
    EXPECT_EQ(Value(4), 0);
}

// A button remembers the look it lit, so letting go ends that one, whatever page is shown or
// command is being typed by then.
TEST_F(PanelKeysTest, AHeldPageButtonLetsGoOfItsOwnLook) {
    AddLook(page("Sub Page 2"), 2, 5);
    Hold(LookButton, 2);
    ChoosePage("Sub Page 2");
    Hold(LookButton, 2, false);
    EXPECT_THAT(Stage(5), ElementsAre(0, 0, 0, 0, 0));
    Hold(LookButton, 2);
    EXPECT_THAT(Stage(5), ElementsAre(0, 0, 0, 0, 100));
    // With Record on the line, a press would name a look to record. Letting go must still end the
    // bump that began earlier.
    Type("7 Full Record");
    Hold(LookButton, 2, false);
    EXPECT_THAT(Stage(5), ElementsAre(0, 0, 0, 0, 0));
    session().GetProgrammer().commandLine.Clear();
    // The look now takes two seconds to come up. The first press waits them out; the second, with
    // no release between, must find it at full without starting the fade again.
    page("Sub Page 2").GetItem(0)->bumpOnTime = 2000;
    for (int panel = 0; panel < 2; ++panel) {
        Hold(LookButton, 2);
        if (panel == 0) Pass(2s);
        EXPECT_THAT(Stage(5), ElementsAre(0, 0, 0, 0, 100)) << "another panel's button may light it already";
    }
}

TEST_F(PanelKeysTest, APageButtonNamesItsLookToRecord) {
    ChoosePage("Sub Page 2");
    Type("7 Full Record");
    Tap(LookButton, 5);
    const LookPageClass& second = page("Sub Page 2");
    ASSERT_EQ(Numbers(second), "5");
    EXPECT_EQ(Levels(*second.GetItem(0)), "7=100");

    // Look 5 exists by now, so recording to it raises a question. A second tap of the same button
    // leaves it open, and button 6 then names another look, which gets the 40 while look 5 keeps
    // its 100.
    Type("7 At 40 Enter Record");
    Tap(LookButton, 5);
    Tap(LookButton, 5);
    EXPECT_EQ(Levels(*second.GetItem(0)), "7=100") << "only Enter answers the question";
    Tap(LookButton, 6);
    EXPECT_EQ(Levels(*second.GetItem(0)) + "|" + Levels(*second.GetItem(1)), "7=100|7=40") << text();
}

TEST_F(PanelKeysTest, TheWingPlaysChannelsOrTheButtonPage) {
    Move(WingFader, 2, 255);
    Move(PageMaster, 0, 51);
    // 20 percent of 20 percent of 100000 is 4000.
    EXPECT_EQ(Value(2), 4000) << "the master of the channels counts twice";
    EXPECT_EQ(look(2).GetLevel(), 0);

    // The wing's faders now play looks of the page, under a master that counts once: 102 of 255 is
    // 40 percent. Fixture 2 goes dark, although its fader was never moved back.
    Press(Key::FadersOnButtonPage);
    Move(WingFader, 3, 255);
    Move(PageMaster, 0, 102);
    Hold(FirstRowButton, 1);
    EXPECT_THAT(Stage(), ElementsAre(40, 0, 40)) << "the channel's fader counts as pulled down";
}

TEST_F(PanelKeysTest, TwoScenesCrossOverAtTheirRate) {
    Move(FixedFader, 1, 0x100 | 255);
    Move(FixedFader, 2, 0x200 | 255);
    Move(CrossFader, 2, 255);
    EXPECT_THAT(Stage(2), ElementsAre(100, 100)) << "with one set of pages the scenes have no masters";
    Press(Key::TwoPageSets);
    Move(CrossFader, 2, 255);
    EXPECT_THAT(Stage(2), ElementsAre(100, 0));

    // The tolerance is one millisecond plus a hundred thousandth of the time, which matters only
    // for the very long one. The last position leaves the rate at 5070 ms for the steps below.
    for (const auto& [position, ms] : {std::pair(255, 0), {0, 578758725}, {191, 5070}}) {
        Move(RateFader, 2, position);
        EXPECT_NEAR(panelDriver->aRateMs, ms, 1 + ms / 100000);
    }
    // The second scene is up at once, while the first fades at the rate: it is still above half
    // directly after the moves and gone five seconds later.
    Move(CrossFader, 1, 0);
    Move(CrossFader, 2, 0);
    EXPECT_GT(Value(1), 50000);
    EXPECT_EQ(Value(2), fullLevel);
    Pass(5s);
    EXPECT_EQ(Value(1), 0);
}

TEST_F(PanelKeysTest, ThePlaybackRowsPlayTheListsOfTheGroup) {
    Type("4 Full Record 1 Time 0 Enter 5 Full Record 2 Time 0 Enter Goto 0 At 0 Enter");
    LetGo();
    CueListClass& first = list();
    CueListClass& second = *cueListPool->CreateList("Second");
    second.FindOrCreateItem(1000);
    first.groupStart = 1;
    Tap(GoButton, 1);
    Tap(GoButton, 1);
    // Go on playback 2 belongs to the second list, so the first stays on its second cue, index 1.
    Tap(GoButton, 2);
    EXPECT_EQ(first.GetCurrentIndex(), 1);
    Tap(BackButton, 1);
    EXPECT_EQ(first.GetCurrentIndex(), 0);
    Move(PlaybackFader, 1, 0);
    Hold(FlashButton, 1);
    EXPECT_EQ(Value(4), fullLevel);
    Hold(FlashButton, 1, false);
    EXPECT_EQ(Value(4), 0);

    session().TakeKeys();
    Hold(ChooseButton, 2);
    EXPECT_THAT(session().TakeKeys(), ElementsAre(0x14550001, second.handle.value()));
    // While Release is held down, a choose button releases its own list. The key then counts as
    // used, so letting it go doesn't release another list as well.
    line().ProcessKey(Key::Release);
    Tap(ChooseButton, 2);
    line().ProcessKey({Key::Release, KeyEvent::Release});
    EXPECT_TRUE(second.run.isReleased);
    EXPECT_FALSE(first.run.isReleased) << "the Release key has done its work";
    Tap(ChooseButton, 1);
    Press(Key::Release);
    EXPECT_TRUE(first.run.isReleased);
}

// With this setting, fader and flash button n play look n of the page, while the back and go
// buttons start at looks 25 and 37. Flash 1, fader 2 and Back 1 thus light fixtures 1, 2 and 4,
// and Go 1 adds fixture 5.
TEST_F(PanelKeysTest, ThePlaybacksCanBeMastersOfLooks) {
    showSettings->console.playbacksAsLookmasters = true;
    AddLook(page(), 25, 4);
    AddLook(page(), 37, 5);
    Move(PlaybackFader, 2, 51);
    Hold(FlashButton, 1);
    Hold(BackButton, 1);
    EXPECT_THAT(Stage(5), ElementsAre(100, 20, 0, 100, 0));
    Hold(GoButton, 1);
    EXPECT_EQ(Value(5), fullLevel);
    showSettings->console.playbacksAsLookmasters = false;  // the console would keep it
}

TEST_F(PanelKeysTest, WithoutHardwareThePanelsDoNothing) {
    panelDriver.reset();
    // Goes through the controls by value, so it relies on LookButton being the first and
    // PageMaster the last of an unbroken run.
    for (std::uint32_t control = LookButton; control <= PageMaster; ++control) Press(KeyOf(Control{control}, 1), 255);
    Press(Key::TwoPageSets);
    Pass(300ms);
    EXPECT_THAT(Stage(), ElementsAre(0, 0, 0));
}
