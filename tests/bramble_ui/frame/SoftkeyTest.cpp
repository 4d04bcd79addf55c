/*
 * Exercises softkeys by touching real buttons on a running screen and reading back the state of
 * playlist 0, the lamps and the log. The fixture makes a key and its button on first use, and a
 * timer tick carries the playlist's state to the buttons before they are touched or inspected.
 * Further tests cover keys with several buttons, the lists that group keys, and the tempo worked
 * out from taps. Steps within a test build on one another, so their order matters.
 */
#include <gmock/gmock.h>

#include "bramble_ui/RunningScreen.h"
#include "bramble_ui/frame/softkeys/PlaybackSoftkey.h"
#include "bramble_ui/frame/softkeys/SoftkeyList.h"
#include "bramble_ui/widgets/GraphicsItemIconButton.h"

using enum PlaybackSoftkey::Function;

namespace {
/// Keys of the left playback, each on a button in an empty main region.
class Softkeys : public RunningScreen {
  protected:
    PanelRows Panels() override { return {}; }

    GraphicsButton* NewButton() {
        // Ten buttons to a row at a pitch of 60, so that none overlap and a touch meets just one:
        // the twelfth is at (60, 60).
        const QRectF place(60.0 * (buttons_ % 10), 60.0 * (buttons_ / 10), 58, 58);
        ++buttons_;
        return new GraphicsItemIconButton(place, Screen().mainRegion());
    }
    GraphicsButton* On(PlaybackSoftkey::Function function) {
        if (!keys_.contains(function)) {
            keys_[function] = {new PlaybackSoftkey(function, 0, &Screen()), NewButton()};
            keys_[function].first->attachButton(keys_[function].second);
        }
        // Ticks the keys made so far, not just the one asked for, since a change through one key
        // can alter how another looks. Callers therefore need On() again for a fresh state; a
        // pointer kept from before shows the old one.
        for (const auto& [key, button] : std::as_const(keys_)) key->timerTick();
        return keys_[function].second;
    }
    void Use(PlaybackSoftkey::Function function) { TouchAt(PlaceOf(On(function))); }
    static PlaylistStatus Status() { return PlaylistApi::playlistStatus(0); }

  private:
    QMap<PlaybackSoftkey::Function, std::pair<PlaybackSoftkey*, GraphicsButton*>> keys_;
    int buttons_ = 0;
};
}  // namespace

TEST_F(Softkeys, PlayThePlaylistOfTheirSide) {
    for (const char* number : {"1", "2"}) Run(std::string("KX.RecordCue('Playlist 1', ") + number + ", 0)");
    Run("API.PlaylistRelease('Playlist 1', 0)");
    // After the release the next entry is set to the first cue, so that the first Go below lands
    // on entry 0 and not on a later one.
    PlaylistApi::setPlaylistNextEntry(0, 0);
    Wait(1s);
    for (const auto& [function, entry] :
         {std::pair(Go, 0), {Go, 1}, {StepBack, 0}, {StepFwd, 1}, {PlaybackSoftkey::Function::Restart, 0}}) {
        Use(function);
        Wait(5s);
        EXPECT_EQ(Status().currentEntry, entry) << static_cast<int>(function);
    }
    KeyDown(ConsoleKey::leftShift);
    Use(Go);
    KeyUp(ConsoleKey::leftShift);
    Wait(5s);
    EXPECT_EQ(Status().currentEntry, 0) << "with Shift it asserts";
    EXPECT_EQ(Lamp(ConsoleKey::leftGo).ledColor(), QColor(64, 192, 64));
    EXPECT_TRUE(Log().contains("\tSoftkey Step Fwd\n"));
    Use(PlaylistRelease);
    Wait(5s);
    EXPECT_EQ(Status().runState, RunState::released);
}

TEST_F(Softkeys, SetTheChaseAndShowIt) {
    PlaylistApi::setPlaylistChaseFlags(0, 0);
    // The flags build up from row to row. ChaseToggle flips 0x80 and, starting from 0, also brings
    // 0x20100. Random, forward and bounce replace one another as 0x800, 0x100 and 0x400, while
    // ChaseNeg swaps 0x20000 for 0x40000 and changes nothing the second time.
    const std::pair<PlaybackSoftkey::Function, int> steps[] = {
        {ChaseToggle, 0x20180}, {ChaseRnd, 0x20880}, {ChaseFwd, 0x20180},    {ChaseBounce, 0x20480},
        {ChaseNeg, 0x40480},    {ChaseNeg, 0x40480}, {ChaseToggle, 0x40400}, {ChaseToggle, 0x40480}};
    for (const auto& [function, flags] : steps) {
        Use(function);
        EXPECT_EQ(Status().chaseFlags, flags) << static_cast<int>(function);
    }
    EXPECT_TRUE(On(ChaseNeg)->isDown() && On(ChaseBounce)->isDown() && !On(ChaseFwd)->isDown());

    Use(Rate2X);
    Use(Rate4X);
    // The tick in On() lifts the 2X button. Had that run the key's action, the factor checked next
    // would no longer be 4.
    EXPECT_FALSE(On(Rate2X)->isDown());
    EXPECT_EQ(Status().rateFactor, 4) << "showing a state runs no action";
    // A second touch on the active rate goes back to the normal factor of 1.
    Use(Rate4X);
    EXPECT_EQ(Status().rateFactor, 1);

    Use(EditLock);
    Use(Solo);
    // Solo is touched after EditLock and leaves the flags as they were, while the lock's own key
    // stays enabled.
    EXPECT_EQ(Status().chaseFlags, 0x40480);
    EXPECT_TRUE(On(Lock)->isDown() && On(Lock)->isEnabled());
}

TEST_F(Softkeys, OfTheClockShowOnlyWhereThereIsOne) {
    // The last row leaves source 3 set, and the steps after the loop rely on it.
    for (const auto& [source, learns, runs] : {std::tuple(0, false, false), {1, true, false}, {3, true, true}}) {
        PlaylistApi::setPlaylistTimecodeSource(0, source);
        EXPECT_EQ(On(MTCLearn)->isVisible(), learns);
        EXPECT_EQ(On(TimecodeStart)->isVisible(), runs);
    }
    PlaylistApi::setPlaylistTimecodeTime(0, 3'661'500);
    // 3,661,500 ms are 1 h, 1 min, 1 s and a half; the half is shown as frame 15, at 30 frames to
    // the second.
    EXPECT_EQ(On(TimecodeResetTime)->text(), "1:01:01.15");
    Use(TimecodeReset);
    EXPECT_EQ(PlaylistApi::timecodeTime(3) / 1000, 3661);
    Use(TimecodeStart);
    EXPECT_TRUE(PlaylistApi::isTimecodeRunning(3));
    EXPECT_FALSE(On(TimecodeStop)->isDown());

    // Learning has to begin before the lock, because the locked key stays enabled only until
    // learning has ended.
    Use(MTCLearn);
    PlaylistApi::setPlaylistLocked(0, true);
    EXPECT_TRUE(On(MTCLearn)->isEnabled()) << "what was begun can be ended";
    Use(MTCLearn);
    EXPECT_FALSE(On(MTCLearn)->isEnabled());
}

TEST_F(Softkeys, KeepTrackOfTheirButtons) {
    PlaybackSoftkey key(AutoRun, 0);
    GraphicsButton *first = NewButton(), *second = NewButton();
    // The first button is attached twice on purpose; the single use counted below shows that one
    // touch still acts once.
    for (GraphicsButton* button : {first, first, second}) key.attachButton(button);
    int uses = 0;
    QObject::connect(&key, &Softkey::softkeyUsed, [&] { ++uses; });
    key.setDisabled(true);
    TouchAt(PlaceOf(first));
    EXPECT_FALSE(Status().autoRun || first->isDown());
    key.setDisabled(false);
    TouchAt(PlaceOf(first));
    EXPECT_EQ(uses, 1);
    delete first;
    // The key must have forgotten the deleted button by now, as this tick updates those still
    // attached.
    key.timerTick();
    EXPECT_TRUE(second->isDown());
    key.detachButton(second);
    TouchAt(PlaceOf(second));
    // A touch on the detached button would have toggled autoRun off again.
    EXPECT_TRUE(Status().autoRun);
    EXPECT_EQ(uses, 1);
}

TEST_F(Softkeys, StandInLists) {
    const PlaylistSoftkeys right(1);
    EXPECT_EQ(right.keys().last()->id(), 0x2115);
    EXPECT_THAT(right.categories().value("Timecode"), testing::ElementsAre(right.softkey(20), right.softkey(21)));

    ProgrammingSoftkeys& list = consoleDisplay->programmingSoftkeys;
    int changes = 0;
    QObject::connect(&list, &SoftkeyList::usedSoftkeysChanged, [&] { ++changes; });
    // Eight presses of six different keys: the repeats of 12 and 10 add no second entry to the
    // list of used keys.
    for (const int index : {10, 11, 12, 13, 14, 15, 12, 10}) list.softkey(index)->uiButtonDown();
    QStringList used;
    for (const Softkey* key : list.usedSoftkeys()) used += key->label();
    EXPECT_EQ(used.join(','), "Reset,Page Down,RemDim,Flip,Out,Full");
    EXPECT_EQ(changes, 7);

    list.softkey(9)->uiButtonDown();
    list.softkey(17)->uiButtonDown();
    EXPECT_EQ(Screen().currentTab(), Tab::Control) << "Next, then Int";
}

TEST(TapTempo, NeedsTwoIntervalsThatAgree) {
    TapTempo tempo;
    auto now = TapTempo::Clock::now();
    std::vector<int> rates;
    // The 9000 just places the first tap. A rate needs two intervals, the newer within half of the
    // older: 500 and 500 give 120, 500 and 750 average 625 and give 96. 1126 is 376 away from 750,
    // over the limit of 375, so there is none. 563 is exactly half of 1126 and passes, with 60000
    // / 844.5 = 71. Two intervals of 0 agree as well and yield 1 in place of a division by zero.
    for (const int interval : {9000, 500, 500, 750, 1126, 563, 0, 0})
        rates.push_back(tempo.tap(now += interval * 1ms).value_or(-1));
    EXPECT_THAT(rates, testing::ElementsAre(-1, -1, 120, 96, -1, 71, -1, 1));
}
