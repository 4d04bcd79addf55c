/*
 * Lays the button pages of the right playlist over the mixed playback and works them by touch,
 * encoder D and typing. Show() decides which page is up, and the same cell or encoder then means
 * something else. The effect is read mainly from the playlist's status, so a test sees what was
 * stored and not only what a button shows. Several tests lock the playlist to see which changes
 * are then refused.
 */
#include "PlayedShow.h"
#include "bramble_ui/frame/strips/StripCode.h"
#include "bramble_ui/panels/playback/PanelPlayback_PlaylistButtons.h"
#include "bramble_ui/prompts/Prompt.h"

namespace {
constexpr int encoderD = 3;

/// The right playback's buttons, laid over the right half of the screen.
class PlaylistButtonsTest : public PlayedShow {
  protected:
    // The base class comes first, since the screen and the panel below must exist. The buttons are
    // built at 0 and then moved right by their own width of 348.
    void SetUp() override {
        PlayedShow::SetUp();
        BasePanel* const below = Panel(PanelId::MixedPlayback);
        buttons = new PanelPlayback_PlaylistButtons(1, &Screen(), QRectF(0, 0, 348, 320), below);
        buttons->build();
        buttons->setX(348);
    }
    void Show(int tool) { buttons->buttonDown(tool); }
    // The timer is called by hand, so that the ticks have taken effect before the next check.
    void TurnD(int ticks) {
        buttons->encoderTick(encoderD, ticks);
        buttons->timerInterrupt();
    }
    static PlaylistStatus Status() { return PlaylistApi::playlistStatus(1); }

    PanelPlayback_PlaylistButtons* buttons = nullptr;
};

TEST_F(PlaylistButtonsTest, ACellRunsOnlyTheKeyOfThePageThatIsShown) {
    // Runs backwards so that the transport page, which has the Go key, is the one left showing.
    for (int tool = StripCode::chase; tool >= StripCode::transport; --tool) {
        Show(tool);
        Screenshot(QString("playlist-buttons-%1").arg(tool - StripCode::transport));
    }
    const PlaylistStatus before = Status();
    Touch("Go", buttons);
    EXPECT_EQ(Lit(), QList{11});
    // Keys of other pages in the same cell would have changed the lock or the chase flags.
    EXPECT_EQ(Status().locked, before.locked);
    EXPECT_EQ(Status().chaseFlags, before.chaseFlags);
    Show(StripCode::options);
    Touch("Edit Lock", buttons);
    EXPECT_TRUE(Status().locked);
    EXPECT_EQ(Lit(), QList{11});
}

TEST_F(PlaylistButtonsTest, EncoderDStaysWithinEachPagesLimitsAndALockedListRefusesIt) {
    const struct {
        int tool;
        // A plain function pointer, to which a lambda without captures converts only if it returns
        // double itself. That is why the timecode one names its return type.
        double (*value)();
        int ticksUp;
        double lowest, highest;
    } cases[] = {
        {StripCode::options, [] { return Status().releaseTime; }, 500, 0, 500},
        {StripCode::timecode, []() -> double { return Status().timecodeSource; }, 9, 0, 4},
        {StripCode::rate, [] { return Status().rate; }, 500, 1, 400},
        {StripCode::chase, [] { return Status().crossfade; }, 500, 0, 100},
    };
    for (const auto& page : cases) {
        SCOPED_TRACE(page.tool - StripCode::transport);
        Show(page.tool);
        // Goes to the lower limit first, so that the turn up starts from a known value: the rate
        // goes from 1 by 500 ticks and is cut at 400.
        TurnD(-500);
        EXPECT_EQ(page.value(), page.lowest);
        TurnD(page.ticksUp);
        EXPECT_EQ(page.value(), page.highest);
        PlaylistApi::setPlaylistLocked(1, true);
        TurnD(-1);
        EXPECT_EQ(page.value(), page.highest);
        PlaylistApi::setPlaylistLocked(1, false);
    }
    // With shift a tick counts a tenth: the crossfade left at 100 goes down by three ticks to
    // 99.7.
    KeyDown(ConsoleKey::leftShift);
    TurnD(-3);
    EXPECT_NE(Find("99.7", buttons), nullptr);
}

TEST_F(PlaylistButtonsTest, NameAndValuesAreTyped) {
    Show(StripCode::options);
    Touch("name", buttons);
    // More backspaces than the old text has characters, so the entry is empty before the new text
    // comes.
    Type(QString(20, '\b') + "Encore\n");
    Touch(encoderD, buttons);
    Type(QString(9, '\b') + "7.5\n");
    Show(StripCode::rate);
    Touch(encoderD, buttons);
    Type(QString(9, '\b') + "128\n");
    EXPECT_EQ(Status().name, "Encore");
    EXPECT_EQ(Status().releaseTime, 7.5);
    EXPECT_EQ(Status().rate, 128);

    PlaylistApi::setPlaylistLocked(1, true);
    EXPECT_EQ(Button(encoderD)->opacity(), 1) << "its speed can be typed all the same";
    Show(StripCode::options);
    for (const QVariant& what : {QVariant("name"), QVariant(encoderD)}) {
        Touch(what, buttons);
        EXPECT_FALSE(prompt().isEntryOpen());
        EXPECT_LT(Find(what, buttons)->opacity(), 1) << "it looks as if it could be typed";
    }
    Screenshot("playlist-buttons-locked");
}

TEST_F(PlaylistButtonsTest, TheClockIsSetWhileItRunsAndTheResetTimeLeavesItAlone) {
    const int source = TimecodeSource::firstInternal + 1;
    Show(StripCode::timecode);
    // The name cell is missing until an internal clock is chosen. After that it opens the time of
    // the clock, as used below.
    EXPECT_EQ(Find("name", buttons), nullptr);
    TurnD(source);
    EXPECT_EQ(buttons->hintControlMode(), 32);
    Screenshot("playlist-buttons-clock");

    TouchAt(PlaceOf(buttons->items().last()));
    // Encoder A turns the hours, so two ticks are 7200000 ms. They go into the playlist's reset
    // time, and the clock itself stays at 0.
    Turn(0, 2);
    Touch("done");
    EXPECT_EQ(Status().timecodeTime, 2 * 3600'000);
    EXPECT_EQ(PlaylistApi::timecodeTime(source), 0);

    PlaylistApi::setTimecodeRunning(source, true);
    Touch("name", buttons);
    Turn(0, 1);
    Touch("done");
    Wait(2s);
    // One hour was set while the clock ran, and two seconds have passed since, give or take 200
    // ms.
    EXPECT_NEAR(PlaylistApi::timecodeTime(source), 3600'000 + 2000, 200);
}
}  // namespace
