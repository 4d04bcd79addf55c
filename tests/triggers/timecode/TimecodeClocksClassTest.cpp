/*
 * Tests the timecode clocks and the cues that run by them. Follow gives three cues their times and
 * has each write its number into the script variable `ran`, and Ran reads and empties it, so an
 * expected text gives the cues in their order. An internal clock is placed by JumpTo. An external
 * one is fed by Play and SendFrame with quarter frames from an imagined tape, whose position the
 * test keeps in `tape`.
 */
#include "AutomatedShow.h"
#include "playback/CopyingItems.h"
#include "triggers/timecode/TimecodeClocksClass.h"
#include "triggers/timecode/TimecodeTriggerTableClass.h"

namespace {
constexpr ClockId internal = ClockId::Internal(0);
constexpr ClockId external = ClockId::External(0);
constexpr int hour = 3600000;

class Timecode : public AutomatedShow {
  protected:
    Timecode() { Run("ran = ''"); }

    /// Gives the cues their times, and the list its clock.
    void Follow(int source, std::array<std::uint32_t, 3> times) {
        list->smpteSource = source;
        for (int number = 1; number <= 3; ++number) {
            Cue(number).smpteTimesMs.SetKey(times[static_cast<std::size_t>(number - 1)]);
            Cue(number).cueMacro.script = QString("ran = ran .. %1").arg(number);
        }
        // The fields above are written directly, so the trigger table has to be rebuilt to take
        // them in.
        timecodeTriggers.RebuildAll();
    }
    static std::string Ran() { return Run("print(ran) ran = ''"); }
    std::string JumpTo(int ms) {
        // Starts one loop period early, so that the tick brings the clock to the given time and a
        // cue at just that time runs.
        timecodeClocks.StartAt(internal, ms - loopPeriodMs);
        Tick();
        return Ran();
    }
    /// The eight pieces of the frame, at 25 a second, in which a time lies; or some of them.
    static void SendFrame(int ms, int first = 0, int end = 8) {
        // Frame, seconds, minutes and hours. Bit 5 beside the hours stands for 25 frames a second,
        // so one o'clock gives 21 in hex.
        const int fields[] = {ms % 1000 / 40, ms / 1000 % 60, ms / 60000 % 60, ms / hour | 1 << 5};
        QByteArray bytes;
        for (int piece = first; piece < end; ++piece) {
            // Each field goes out as two pieces, the low half first, with the number of the piece
            // in the upper four bits: 21 becomes 61 and 72.
            bytes.append('\xF1').append(static_cast<char>(piece << 4 | (fields[piece / 2] >> piece % 2 * 4 & 15)));
        }
        midiInput.Feed(0, bytes);
    }
    /// The sender's tape runs for so long; its frames may get lost or be off.
    void Play(int ms, bool isHeard = true, int error = 0) {
        // The tape moves by four loop periods and four ticks follow, so it keeps step with the
        // engine also while nothing is heard.
        for (const int end = tape + ms; tape < end; tape += 4 * loopPeriodMs) {
            if (isHeard) SendFrame(tape + error);
            for (int tick = 0; tick < 4; ++tick) Tick();
        }
    }

    int tape = hour;
};
}  // namespace

TEST(ClockId, KnowsTheFourNumberings) {
    // The engine counts external clocks from 0, cue lists and scripts from 1. One and the same
    // internal clock is 101, 101 and 102 to them, and 0 to macros.
    EXPECT_EQ(ClockId::FromEngine(3), ClockId::External(3));
    EXPECT_EQ(ClockId::FromCueList(1), external);
    EXPECT_EQ(ClockId::FromScript(1), external);
    for (const ClockId id : {ClockId::FromEngine(101), ClockId::FromCueList(101), ClockId::FromScript(102)}) {
        EXPECT_EQ(id, ClockId::FromMacro(0));
    }
    // Numbers just outside the ranges name no clock, and INT_MIN must not overflow when a base is
    // taken off.
    for (const ClockId none : {ClockId::FromEngine(4), ClockId::FromEngine(133), ClockId::FromCueList(0),
                               ClockId::FromCueList(117), ClockId::FromScript(INT_MIN), ClockId::FromMacro(-1)}) {
        EXPECT_FALSE(none);
    }
}

TEST(TimecodeText, IsWrittenAndRead) {
    EXPECT_EQ(timecodeFormat(3723240, FrameRate::Fps25, true, true), "1:02:03.06 25");
    EXPECT_EQ(timecodeFormat(3723240, FrameRate::Fps30Drop, false, true), "1:02:03 30dr");
    EXPECT_EQ(timecodeParse(u"1:02:03.06", FrameRate::Fps25), 3723240);
    EXPECT_EQ(timecodeParse(u"1:30 or so", FrameRate::Fps30), 90000);
    // Frames become milliseconds by the rate: 15 of 24 are 625 ms. At 30 a second there is no
    // frame 30, so it is left out, and a number too large ends at INT_MAX.
    EXPECT_EQ(timecodeParse(u"10.15", FrameRate::Fps24), 10625);
    EXPECT_EQ(timecodeParse(u"10.30", FrameRate::Fps30), 10000);
    EXPECT_EQ(timecodeParse(u"99999999999999999999:0", FrameRate::Fps30), INT_MAX);
}

TEST_F(Timecode, AnInternalClockRunsCuesAndGoesRoundTheDay) {
    Follow(101, {1000, 1000, 2000});
    timecodeClocks.Start(internal);
    Pass(800ms);
    EXPECT_EQ(Ran(), "");
    Pass(200ms);
    EXPECT_EQ(Ran(), "12");
    timecodeClocks.Stop(internal);
    Pass(5s);
    EXPECT_EQ(Level(), 20);
    // Goes on from where it was stopped, at one second, so cue 3 is due after one more.
    timecodeClocks.Start(internal);
    Pass(1s);
    EXPECT_EQ(Ran(), "3");
    timecodeClocks.StartAt(internal, timecodeDay - 1000);
    // One second to midnight and 1.1 into the new day, which passes the cues at 1000 again.
    Pass(2100ms);
    EXPECT_EQ(Ran(), "12");
}

TEST_F(Timecode, AJumpRunsWhatItPassesOnlyWhenItIsShort) {
    list->smpteOffsetMs = hour;
    Follow(101, {10000, 12000, 20000});
    EXPECT_EQ(JumpTo(hour + 9000), "");
    // Four seconds forward count as short, so both cues passed are run. The eight seconds two
    // steps on are too many, and only the cue at the place of arrival runs.
    EXPECT_EQ(JumpTo(hour + 13000), "12");
    EXPECT_EQ(JumpTo(hour + 4000), "");
    EXPECT_EQ(JumpTo(hour + 12000), "2");
    EXPECT_EQ(JumpTo(hour + 19990), "");
    // The clock is just before cue 3. The new table must go on from the time last seen, or the cue
    // would be missed.
    timecodeTriggers.RebuildAll();
    Tick();
    EXPECT_EQ(Ran(), "3") << "a rebuild loses none";
    list->chaseFlags |= CueListData::Chase;
    timecodeTriggers.RebuildAll();
    EXPECT_EQ(JumpTo(hour + 12000), "") << "a chase runs its cues by itself";
}

TEST_F(Timecode, FollowsTheEditsOfTheShow) {
    Follow(101, {1000, 2000, 3000});
    JumpTo(500);
    // Neither this nor the deletion is followed by a rebuild here: the edits themselves must bring
    // the table up to date.
    CopyOrMoveRunItem(nullptr, Cue(1).handle, list->handle, 9000, {.moves = true});
    list->DeleteCue(nullptr, Cue(2).position, false);
    EXPECT_EQ(JumpTo(1500), "1");
    EXPECT_EQ(list->GetCurrentItem()->number, 9000);
    EXPECT_EQ(JumpTo(3500), "3");
}

TEST_F(Timecode, QuarterFramesGiveTheTime) {
    EXPECT_EQ(timecodeClocks.FormatExternalTime(0, true, true), "");
    // The pieces say frame 4, but the result is frame 6: the eight of them take two frames to
    // send, and the time is that of their end.
    Midi("f104 f110 f123 f130 f142 f150 f161 f172");
    EXPECT_EQ(timecodeClocks.FormatExternalTime(0, true, true), "1:02:03.06 25");
    EXPECT_TRUE(timecodeClocks.IsRunning(external));
    Pass(100ms);
    EXPECT_FALSE(timecodeClocks.IsRunning(external));
    // Zero turns off the filter that otherwise holds back sudden jumps.
    showSettings->console.smpteFreewheelTimeMs = 0;
    SendFrame(17 * hour);
    // The 80 ms are the two frames of 40 ms that sending takes.
    EXPECT_EQ(timecodeClocks.GetTime(external), 17 * hour + 80) << "without the filter every frame is believed";
}

TEST_F(Timecode, AnExternalClockCarriesOnThroughADropOutAndBadFrames) {
    Follow(1, {hour + 1300, hour + 2500, hour + 10500});
    Play(1000);
    Play(700, false);
    // The clock doesn't reach 1300 while nothing is heard. The cue runs once the frames are back.
    EXPECT_EQ(Ran(), "");
    Play(300);
    EXPECT_EQ(Ran(), "1");
    // Frames eight seconds ahead would reach cue 3 at 10500 as well. That only 2 runs shows that
    // the clock ignored them.
    Play(800, true, 8000);
    EXPECT_EQ(Ran(), "2") << "by its own time";
    Play(500);
    EXPECT_NEAR(timecodeClocks.GetTime(external), tape, 100);

    // Now the tape really jumps. For the first 900 ms the clock holds to its own time, as with bad
    // frames, and then it gives in.
    tape = hour + 9000;
    Play(900);
    EXPECT_LT(timecodeClocks.GetTime(external), hour + 5000);
    Play(900);
    EXPECT_EQ(Ran(), "3") << "a jump that lasts is believed";
    Play(1100, false);
    SendFrame(5 * hour);
    EXPECT_EQ(timecodeClocks.GetTime(external), 5 * hour + 80) << "and any time after a silence";
}

TEST_F(Timecode, PiecesFromBeforeACableWasOutMakeNoTime) {
    for (int out = 0; out < 8; ++out) {
        for (int in = 1; in < 8; ++in) {
            Play(200);
            SendFrame(tape, 0, out);
            Pass(2s);
            tape += 25000;
            const int before = timecodeClocks.GetTime(external);
            // With out and in both 4, the pieces heard are 0 to 7 in order, yet they come from two
            // different times and must not be joined.
            SendFrame(tape, in);
            EXPECT_EQ(timecodeClocks.GetTime(external), before) << out << " " << in;
            SendFrame(tape);
            EXPECT_NEAR(timecodeClocks.GetTime(external), tape, 80);
        }
    }
}

TEST_F(Timecode, AnExternalClockGoesByFramesThatRunSlightlyOff) {
    Follow(1, {hour, hour + 60000, hour + 60300});
    for (int second = 0; second < 62; ++second) {
        Play(1000);
        // After a minute the tape has passed the cue at 60000, being at about 60080, is put back
        // to about 59880 and passes it again. The cue must still run once.
        tape += second % 10 == 9 ? -200 : 20;  // the sender's clock is fast, and is now and then set right
    }
    EXPECT_NEAR(timecodeClocks.GetTime(external), tape, 100);
    EXPECT_EQ(Ran(), "123") << "also the cue at the start, and none twice";
}

TEST_F(Timecode, ACueAtTheTimeOfAStartRuns) {
    Follow(101, {5000, 6000, 90000});
    timecodeClocks.StartAt(internal, 5000);
    Pass(0ms);
    EXPECT_EQ(Ran(), "1");
    timecodeClocks.StartAt(internal, 5000);
    Pass(0ms);
    EXPECT_EQ(Ran(), "1") << "the clock was set there, however near it was";
    timecodeClocks.Stop(internal);
    // Going on after a stop isn't setting the clock, so the cue at that very time doesn't run
    // again.
    timecodeClocks.Start(internal);
    Pass(0ms);
    EXPECT_EQ(Ran(), "");
}

TEST_F(Timecode, ACueRunsAtItsTimeThoughGoWouldRunAnother) {
    Follow(101, {5000, 6000, 90000});
    const auto loop = [](CueClass& cue, const CueClass& target) {
        cue.loopTarget = target.handle;
        cue.loopCount = cue.loopCounter = 2;
    };
    const std::function<void()> reasons[] = {
        [&] { list->SetNextItem(Cue(3).handle); },
        [&] { loop(Cue(1), Cue(3)); },
        [&] {
            loop(Cue(2), Cue(1));
            Cue(1).followTime = 60000;
        },
    };
    for (const auto& arrange : reasons) {
        Cue(1).Goto();
        Tick();
        arrange();
        // Throws away what the preparation ran, so that only the jump counts.
        Ran();
        EXPECT_EQ(JumpTo(6000), "2") << &arrange - reasons;
        // Clears what the first two arrangements set. The loop and follow time of the third stay,
        // so a new arrangement has to go before it or clear them too.
        list->SetNextItem({});
        Cue(1).loopTarget = {};
    }
}

TEST_F(Timecode, ALoopIsWholeWhereTheClockLeftItOrLedBack) {
    Follow(101, {5000, 6000, 90000});
    Cue(2).loopTarget = Cue(1).handle;
    Cue(2).loopCount = 3;
    Cue(2).followTime = 60000;
    // First the clock leaves the loop for cue 3 with passes left, then it leads back to the loop's
    // own target. Both must end with a counter of 0, so that the loop is whole when it is next
    // reached.
    for (const auto& [passesLeft, time, cue] : {std::tuple(3, 90000, "3"), std::tuple(0, 5000, "1")}) {
        Cue(2).loopCounter = passesLeft;
        Cue(2).Goto();
        Tick();
        Ran();
        EXPECT_EQ(JumpTo(time), cue);
        EXPECT_EQ(Cue(2).loopCounter, 0) << cue;
    }
}

TEST_F(Timecode, ALearntCueRunsAtTheTimeOfItsGoWhateverTheOffset) {
    list->smpteOffsetMs = hour;
    Follow(101, {40000, 50000, 60000});
    SessionState learner;
    learner.isLearningTimecode = true;
    // The first time lies before the offset, so cue 1 keeps its 40000. The second is stored for
    // cue 2 without the offset, as 4000.
    for (const int time : {hour - 1000, hour + 4000}) {
        JumpTo(time);
        list->Go(&learner);
        Pass(0ms);
    }
    EXPECT_THAT(Cue(1).smpteTimesMs.cells(), testing::ElementsAre(40000))
        << "no time of the list lies before its offset";
    EXPECT_THAT(Cue(2).smpteTimesMs.cells(), testing::ElementsAre(4000));
    list->Release();
    // JumpTo also empties the text, which still holds the cues run by Go.
    JumpTo(hour + 3900);
    Pass(200ms);
    EXPECT_EQ(Ran(), "2");
}

TEST_F(Timecode, LearningGivesCuesTheTimesOfTheirGo) {
    Follow(101, {500, 50000, 60000});
    SessionState learner;
    learner.isLearningTimecode = true;
    for (const int time : {3000, 4000}) {
        JumpTo(time);
        list->Go(&learner);
        Pass(0ms);
        // One cue, run by Go. If the time just learnt set it off as well, there would be two
        // numbers.
        EXPECT_EQ(Ran().size(), 1U);
    }
    // The learnt time takes the place of the old one instead of being added to it.
    EXPECT_THAT(Cue(2).smpteTimesMs.cells(), testing::ElementsAre(4000));
    list->Release();
    JumpTo(100);
    Pass(2s);
    EXPECT_EQ(Ran(), "") << "the old time is gone";
    Pass(2s);
    EXPECT_EQ(Ran(), "12");

    const TestFolder folder;
    // The learnt times must have been stored with the show and be in the trigger table again after
    // loading.
    ReopenShow(folder);
    JumpTo(2900);
    Pass(100ms);
    EXPECT_EQ(Ran(), "1");
}
