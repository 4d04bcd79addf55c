/*
 * Starts effects on a test console, lets a fixed number of ticks pass and compares what the
 * fixtures show with values worked out by hand. A test sets base levels first, because most
 * effects work from them, then starts an effect, changes its settings while it runs and stops it
 * before the next case. Fixtures, effects, cue lists and look pages live in shared pools, so an
 * effect left running would change the case after it. Levels, angles and counts are given in
 * thousandths, times in milliseconds. The chase tests share a fixture with three recorded cues and
 * looks to step through.
 */
#include <QColor>
#include <QScopedValueRollback>
#include <set>

#include "RunningEffects.h"
#include "values/ColorMixing.h"

namespace {
using namespace Fx;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;
using EffectStepTest = RunningEffects;

TEST_F(EffectStepTest, WaveOnSelectionBreathesInTheOutputs) {
    SetLevels(4, 100);
    // The effect finds its lights through the selection in the live buffer, so they have to be
    // selected before it starts.
    for (const std::uint32_t number : {1, 2, 3, 4}) fixturePool->GetFixture(number)->Select(liveBuffer);
    Ticks(2);
    const Handle wave = StartEffectOnSelection(session(), EffectType::Wave, intensityId);
    // Reads the first four output channels, so this test follows the wave beyond the fixtures to
    // the bytes that are sent out.
    const auto bytes = [] {
        const auto levels = outputDevices->GetOutputLevels();
        return std::vector<int>(levels.begin(), levels.begin() + 4);
    };
    // Three steps of 255 either way allow for ticks that don't fall exactly on a quarter of the
    // cycle. The sum is done in int, so byte - 3 may go below zero.
    const auto near = [](int byte) { return testing::AllOf(testing::Ge(byte - 3), testing::Le(byte + 3)); };
    Ticks(2);
    // Four lights share one turn, 90 degrees apart: the first is in the middle and rising, the
    // second at the bottom, the third in the middle and falling, the fourth at the top. A quarter
    // of a cycle later each has moved on by one such place, so the first is at 255 and the third
    // at 0.
    EXPECT_THAT(bytes(), ElementsAre(near(131), near(0), near(124), near(255))) << "a quarter of a turn apart";
    Ticks(56);
    EXPECT_THAT(bytes(), ElementsAre(near(255), near(128), near(0), near(127))) << "a quarter of five seconds later";

    // Turns encoder 1 of page 0 down by 50, which leaves half of the wave's size. From a level of
    // 100 it then dips to 50 and no further, and 230 ticks are long enough to see both ends.
    AdjustEffectParameter(wave, 0, 1, -50);
    EXPECT_THAT(WatchRange(230), Pair(50, 100));
    EXPECT_EQ(GetEffectEncoderPages(wave).at(0).encoders[1].valueText, "50%");
    EXPECT_EQ(ListRunningEffects(intensityFamily).at(0).Describe(), "Wave 1/4 50%");
    EXPECT_THAT(ListRunningEffects(colorFamily), IsEmpty());
    // After a stop the light has to be back at its own 100, and neither the session nor the pools
    // may still hold an effect or a fade.
    StopEffect(wave);
    EXPECT_THAT(Watch(5), Each(100));
    EXPECT_THAT(session().effects, IsEmpty());
    EXPECT_EQ(effectPool->size(), 0);
    EXPECT_EQ(fadePool->activeCount(), 0);
}

TEST_F(EffectStepTest, WaveFunctionsHaveTheirShapes) {
    // A scale takes its share of the way that is open. RampDown at 50 % goes from 80 towards 40,
    // which is 5 a tick. AddValue works on the 20 that are left above 80: 80 % of them are 16, or
    // 2 a tick.
    const struct {
        Settings settings;
        std::vector<int> levels;
    } cases[] = {
        {{}, {40, 68, 80, 68, 40, 12, 0, 12}},
        {{{WaveFunction, Sawtooth}}, {40, 20, 0, 20, 40, 60, 80, 60}},
        {{{WaveFunction, Square}, {DutyCycle, 20000}}, {0, 0, 80, 80, 80, 80, 80, 80}},
        {{{WaveFunction, RampUp}}, {0, 10, 20, 30, 40, 50, 60, 70}},
        {{{WaveFunction, RampDown}, {Scale, 50000}}, {80, 75, 70, 65, 60, 55, 50, 45}},
        {{{WaveFunction, RampUp}, {Apply, AddValue}, {Scale, 80000}}, {80, 82, 84, 86, 88, 90, 92, 94}},
        {{{WaveFunction, RampUp}, {Size, HiLo}, {Low, 90000}, {High, 10000}}, {10, 20, 30, 40, 50, 60, 70, 80}},
        {{{WaveFunction, VariableSlope}, {SlopeMin, 0}, {SlopeMax, 100000}}, {0, 10, 20, 30, 40, 50, 60, 70}},
        {{{WaveFunction, RampUp}, {Offset, Span}, {OffsetStart, 100000}}, {22, 32, 42, 52, 62, 72, 2, 12}},
    };
    // The light stands at 80 and a cycle has 8 ticks, so the eight values are the wave at every
    // eighth of a turn. The sine has 40 + 40 * sin(45°) = 68 on its second tick. The ramp that
    // starts at 100 of 360 degrees begins at 80 * 100 / 360 = 22, gains 10 a tick and wraps from
    // 72 to 2.
    SetLevels(1, 80);
    for (const auto& [settings, levels] : cases) {
        EffectsClass& effect = Start(EffectType::Wave, "1", {timed, Lasts(8)});
        effect.SetParameters(settings);
        // One whole cycle goes by first. The ninth tick is at the start of a turn again, so the
        // watched values begin at phase 0.
        Ticks(8);
        EXPECT_EQ(Watch(8), levels) << "case " << &settings - &cases[0].settings;
        StopEffect(effect.handle);
    }
}

TEST_F(EffectStepTest, RateAndDirectionChangeWithoutAJump) {
    SetLevels(1, 100);
    EffectsClass& effect = Start(EffectType::Wave, "1", {{WaveFunction, RampUp}, {Rate, 10000}});
    // At a rate of 10 % the cycle of 5 seconds takes 50, so 25 seconds bring the ramp to 50. The
    // extra tick is the first one, which stands at phase 0.
    Ticks(1 + 25000 / loopPeriodMs);
    EXPECT_EQ(Percent(1), 50) << "a cycle may be longer than the program has run";
    effect.SetParameter(Rate, 100000);
    // At full rate one second is a fifth of the cycle and adds 20 to the 50. The ramp has to go on
    // from where it is, so the phase may not be worked out anew from the start time and the new
    // rate.
    Ticks(1 + 1000 / loopPeriodMs);
    EXPECT_EQ(Percent(1), 70);
    effect.SetParameter(Rate, 0);
    EXPECT_THAT(Watch(20), Each(70));
    // A negative rate runs the same ramp backwards: two seconds take 40 off the 70 at which it was
    // held.
    effect.SetParameter(Rate, -100000);
    Ticks(1 + 2000 / loopPeriodMs);
    EXPECT_NEAR(Percent(1), 30, 1);
}

TEST_F(EffectStepTest, PatternsSpreadSizesAndPhases) {
    // A square wave that is always low shows each size as its distance from full.
    const Settings low = {{WaveFunction, Square}, {DutyCycle, 100000}, {Low, 0}, {High, 100000}};
    // With a cycle of an hour the ramp practically stands still during a case. It starts at 270 of
    // 360 degrees, so a light without a further offset shows 75, and the others show their phase
    // as a level.
    const Settings ramp = {{WaveFunction, RampUp}, timed, {Time, 3600000}, {OffsetStart, 270000}};
    const struct {
        const char* fixtures;
        Settings base, settings;
        std::vector<int> levels;
    } cases[] = {
        {"1/6", low, {{Size, SizeIncrease}}, {100, 80, 60, 40, 20, 0}},
        {"6/1", low, {{Size, SizeIncrease}}, {0, 20, 40, 60, 80, 100}},
        {"1/6", low, {{Size, SizeHill}}, {100, 50, 0, 0, 50, 100}},
        {"1/2", low, {{Size, SizeValley}}, {0, 100, 100, 100, 100, 100}},
        {"1/6", low, {{Size, SizeHill}, {Low, 30000}, {Repeat, 6000}}, {70, 70, 70, 70, 70, 70}},
        {"1/6", ramp, {{Repeat, 2000}}, {75, 42, 8, 75, 42, 8}},
        {"1/6", ramp, {{Pattern, MirrorTimes}, {Repeat, 2000}}, {75, 42, 8, 8, 42, 75}},
        {"1/6", ramp, {{Pattern, Blocks}, {BlockSize, 2000}}, {75, 25, 75, 25, 75, 25}},
        {"1/6", ramp, {{Offset, Span}, {Span, 36000}}, {75, 65, 55, 45, 35, 25}},
    };
    SetLevels(6, 100);
    // Two repeats over six lights make groups of three, 120 degrees apart: 75, then 75 - 33 = 42,
    // then 8. Blocks of two are 180 degrees apart, hence 75 and 25. A span of 36 degrees takes 10
    // from one light to the next. Six repeats leave one light in each group, which gets the low
    // size of 30 and so shows 70.
    for (int index = 0; const auto& [fixtures, base, settings, levels] : cases) {
        EffectsClass& effect = Start(EffectType::Wave, fixtures, base);
        Ticks(3);
        // The settings reach an effect that is already running, so the sizes and phases have to be
        // spread again and not just at the start.
        effect.SetParameters(settings);
        Ticks(2);
        EXPECT_EQ(Levels(6), levels) << "case " << index++;
        StopEffect(effect.handle);
    }
}

TEST_F(EffectStepTest, LinearEffectsTravelEachAtItsOwnPace) {
    SetLevels(44, 100);
    // This second marquee, on forty lights, runs through all cases. The short one on four lights
    // must keep its own timing beside it.
    Start(EffectType::Marquee, "5/44");
    const struct {
        Settings settings;
        const char* patterns;
    } cases[] = {
        {{}, "#... .#.. ..#. ...#"},
        {{{LinearBlockSize, 2000}}, "##.. .##. ..## #..#"},
        {{{LinearFunction, BlockMove}, {LinearBlockSize, 2000}}, "##.. .##. ..##"},
        {{{LinearFunction, BlockBounce}}, "#... .#.. ..#."},
        {{{LinearFunction, VenetianBlind}}, "#### .### ..## ...# ...."},
    };
    for (const auto& [settings, patterns] : cases) {
        const Handle effect = Start(EffectType::Marquee, "1/4", settings).handle;
        Tick();
        // With the tick before it, this watches one second, in which the block passes once over
        // the four lights. A marquee of two wraps round and shows "#..#", while a moving block of
        // two stops at the end and has three places.
        EXPECT_EQ(WatchPatterns(1000 / loopPeriodMs - 1, 4), patterns);
        StopEffect(effect);
    }
}

TEST_F(EffectStepTest, IdleTimesFadesAndDurations) {
    SetLevels(2, 100);
    // The cycle has 100 ticks and begins only after the idle time. The 45 ticks and the next 51
    // take it to about the middle of the ramp.
    EffectsClass& effect = Start(EffectType::Wave, "1", {{WaveFunction, RampUp}, timed, Lasts(100), {Idle, IdleValue}});
    EXPECT_THAT(Watch(45), Each(100)) << "waits for a second, and isn't taken for an orphan meanwhile";
    Ticks(51);
    EXPECT_NEAR(Percent(1), 50, 1);

    // Fades of 200 ms make the light follow the sine late, so it turns round before it reaches
    // either end. The limits therefore exclude both 0 and 100 and a light that hardly moves.
    effect.SetParameters(Settings{{Idle, IdleNone}, {WaveFunction, Sine}, {UpFade, 200}, {DownFade, 200}});
    Ticks(100);
    const auto [low, high] = WatchRange(100);
    EXPECT_TRUE(low > 2 && low < 15 && high > 85 && high < 98) << "lags behind: " << low << " to " << high;

    // The effect has been running for more than two cycles by now, so the count of two has to
    // begin with this change. After 150 ticks it is in the second of them and still has 50 to go.
    effect.SetParameters(Settings{{Duration, Count}, {Count, 2000}, {ReleaseTime, 0}});
    Ticks(150);
    EXPECT_LT(WatchRange(50).first, 20);
    Ticks(2);
    EXPECT_THAT(Watch(100), Each(100));
    // An effect that has come to its end stays in the pool and leaves the light alone. Made
    // continuous, it has to start moving again.
    effect.SetParameter(Duration, Continuous);
    EXPECT_LT(WatchRange(100).first, 20);
}

TEST_F(EffectStepTest, RandomValuesAreDrawnOnceACycle) {
    SetLevels(1, 100);
    EffectsClass& effect = Start(EffectType::Wave, "1", {{WaveFunction, RandomLevel}, timed, Lasts(4)});
    Ticks(4);
    std::set<int> drawn;
    for (int cycle = 0; cycle < 20; ++cycle) {
        // Each window of 4 ticks lies exactly on one cycle, because the 4 ticks before the loop
        // were the first one. A level drawn more than once in a cycle would make low and high
        // differ.
        const auto [low, high] = WatchRange(4);
        EXPECT_EQ(low, high);
        drawn.insert(low);
    }
    EXPECT_GT(drawn.size(), 5U);

    effect.SetParameters(Settings{{Cycle, RandomTime}, {Repeat, 2000}});
    Tick();
    const double period = effect.cyclePeriod;
    // The period has to stay as it was drawn. If it were drawn anew on each tick, it would hardly
    // be the same 40 ticks later.
    Ticks(40);
    EXPECT_EQ(effect.cyclePeriod, period);
}

TEST_F(EffectStepTest, ShapesMoveAroundWhereTheLampPoints) {
    PatchWash();
    // The lamp points to pan -20 and tilt 10, and the expected ranges lie round that point. A
    // circle at 40 % reaches 8 to either side, which gives -28 to -12 and 2 to 18. CanCan leaves
    // pan at -20, PanCan leaves tilt at 10.
    fixturePool->GetFixtureAttribute(wash, panId)->SetManualValue(liveBuffer, -20000);
    fixturePool->GetFixtureAttribute(wash, tiltId)->SetManualValue(liveBuffer, 10000);
    const struct {
        EffectType type;
        Settings settings;
        std::pair<int, int> pan, tilt;
    } cases[] = {
        {EffectType::Circle, {{Scale, 40000}}, {-28, -12}, {2, 18}},
        {EffectType::Position, {{Shape, Ellipse}, {EllipseTilt, 20000}}, {-70, 30}, {0, 20}},
        {EffectType::Ballyhoo, {}, {-70, 30}, {-40, 60}},
        {EffectType::CanCan, {}, {-20, -20}, {-25, 45}},
        {EffectType::PanCan, {}, {-55, 15}, {10, 10}},
        {EffectType::Position, {{Shape, HorizontalEight}}, {-70, 30}, {-7, 27}},
        {EffectType::Position, {{Shape, VerticalEight}}, {-45, 5}, {-40, 60}},
        {EffectType::Bling, {{Scale, 20000}}, {-20, -20}, {0, 20}},
    };
    for (const auto& [type, settings, pan, tilt] : cases) {
        // The dimmer in the selection has no part in the pan and tilt that are checked, and its
        // presence mustn't disturb the wash.
        EffectsClass& effect = Start(type, "1+201", settings);
        Ticks(2);
        EXPECT_EQ(WatchRange(230, wash, panId), pan) << effect.GetTypeName().toStdString();
        EXPECT_EQ(WatchRange(230, wash, tiltId), tilt) << effect.GetTypeName().toStdString();
        if (type == EffectType::Bling) {
            EXPECT_THAT(WatchRange(230, wash), Pair(0, 100));
        }
        StopEffect(effect.handle);
    }
}

TEST_F(EffectStepTest, RainbowGoesRoundAndColorStepJumps) {
    PatchWash();
    const auto colour = [] { return QColor(ToRgb({Value(wash, 11), Value(wash, 12), Value(wash, 13)})); };
    const Handle rainbow = Start(EffectType::Rainbow, "201", {{Apply, HardValue}, timed, Lasts(36)}, 11).handle;
    // A cycle of 36 ticks turns the hue by 10 degrees a tick, so each 6 ticks add 60. The first
    // cycle and one tick pass first, which puts the rainbow at its start, and the hue at the start
    // isn't compared.
    Ticks(1 + 36);
    for (const int hue : {60, 120, 180, 240, 300}) {
        Ticks(6);
        EXPECT_NEAR(colour().hue(), hue, 1);
        EXPECT_GE(colour().saturation(), 254);
    }
    StopEffect(rainbow);

    for (const std::uint32_t id : {11, 12, 13}) {
        // A colour value carries its colour model in the same number as its level, so the model
        // has to be or-ed in. Green gets the full level and the other two get 0.
        const std::int32_t green = (id == 12 ? 100000 : 0) | static_cast<int>(ColorModel::Rgb);
        fixturePool->GetFixtureAttribute(wash, id)->SetManualValue(liveBuffer, green);
    }
    Start(EffectType::ColorStep, "201", {}, 11);
    Pass(1s);
    // The colour is still the green set by hand after one second and has jumped by 54 degrees
    // after three, from 120 to 66.
    EXPECT_NEAR(colour().hue(), 120, 1);
    Pass(2s);
    EXPECT_NEAR(colour().hue(), 120 - 54, 1);
}

TEST_F(EffectStepTest, EveryReadyMadeEffectOnLevelsMoves) {
    PatchWash();
    SetLevels(4, 100);
    using enum EffectType;
    for (const EffectType type : {Wave, Twinkle, Strobe, Marquee, FlashOn, FlashOff, Zoom}) {
        const bool isZoom = type == Zoom;
        const std::uint32_t attribute = isZoom ? zoomId : intensityId;
        // Zoom is tried on the wash from a middle value, so that it has room to move. The other
        // effects work on the dimmers, which are at 100.
        if (isZoom) fixturePool->GetFixtureAttribute(wash, zoomId)->SetManualValue(liveBuffer, 40000);
        EffectsClass& effect = Start(type, isZoom ? "201" : "1/4", {}, attribute);
        // The window is long enough for the slow effects and for those that don't move a light all
        // the time. Any change of 10 or more counts as movement.
        const auto [low, high] = WatchRange(1200, isZoom ? wash : 1, attribute);
        EXPECT_GE(high - low, 10) << effect.GetTypeName().toStdString();
        StopEffect(effect.handle);
    }
}

TEST_F(EffectStepTest, TheLaterEffectTakesALightOverAndClearEndsBoth) {
    SetLevels(2, 100);
    Start(EffectType::Wave, "1/2", {{Scale, 20000}});
    Ticks(5);
    Start(EffectType::Wave, "2");
    // Light 1 keeps the first wave, which takes no more than 20 off the 100. Light 2 goes the
    // whole way down, so the later wave has replaced the earlier one there and isn't added to it.
    EXPECT_THAT(WatchRange(230, 1), Pair(80, 100));
    EXPECT_THAT(WatchRange(230, 2), Pair(0, 100));
    ClearProgrammer(session());
    EXPECT_THAT(Watch(5), Each(100));
    EXPECT_THAT(effectPool->runningEffects, IsEmpty());
}

/// Three cues, or looks, that each light one of three dimmers.
struct ChaseTest : RunningEffects {
    // The list and the page below are created before this body runs. Each look holds its own
    // dimmer alone, so looks can add up. Each cue holds all three, two of them at 0, so a step
    // also puts out the light of the step before.
    ChaseTest() {
        for (int number = 1; number <= 3; ++number) {
            SetLevels(number, 100, number);
            Record(page, number);
            SetLevels(3, 0);
            SetLevels(number, 100, number);
            Record(list, number, 440);
        }
    }
    CueListClass& list = *cueListPool->CreateList("Steps");
    LookPageClass& page = *lookPagePool->CreateList("Buttons");
};

TEST_F(ChaseTest, StepsThroughCuesAndLooks) {
    const struct {
        Settings settings;
        const char* patterns;
    } cases[] = {
        {{}, "#.. .#. ..# #.. .#."},
        {{{Order, Backward}}, "..# .#. #.. ..# .#."},
        {{{Order, Bounce}}, "#.. .#. ..# .#. #.."},
        {{{Rate, -100000}}, "..# .#. #.. ..# .#."},
        {{{Rate, 50000}}, "#.. .#. ..#"},
        {{{Items, ItemRange}, {FirstItem, 2000}}, ".#. ..# .#. ..# .#."},
        {{{Span, 240000}}, "### ... ### ..."},
        {{{Source, FromLookPage}, {LookPage, AsValue(page.handle)}, timed, Lasts(20)},
         "#.. ##. .#. .## ..# #.# #.. ##. .#."},
    };
    // A step takes about 20 ticks, so 99 ticks show five of them, and three at half the rate.
    // Bounce turns at the ends without showing them twice. A range that begins with item 2 goes to
    // and fro between the second and third cue.
    for (const auto& [settings, patterns] : cases) {
        EffectsClass& chase = Start(EffectType::Chase, "1/3",
                                    {{Source, FromCueList}, {CueList, AsValue(list.handle)}, {XfadeStyle, SnapInZero}});
        chase.SetParameters(settings);
        Tick();
        EXPECT_EQ(WatchPatterns(98, 3), patterns);
        StopEffect(chase.handle);
        Tick();
    }
}

TEST_F(ChaseTest, FadesAlsoBackwardsAndNeverRepeatsAStepAtRandom) {
    EffectsClass& chase = Start(EffectType::Chase, "1/3", {{Source, FromCueList}, {Rate, -100000}, {Scale, 80000}});
    Ticks(11);
    // At rate -100 % the chase begins with the last cue. On the 11th tick half of the 20-tick step
    // is over, so the light is at half of the scaled level of 80.
    EXPECT_THAT(Levels(3), ElementsAre(0, 0, 40));
    chase.SetParameters(Settings{{Order, RandomOrder}, {XfadeStyle, SnapInZero}, {Rate, 1000000}});
    Tick();
    // At ten times the rate a step takes 2 ticks, so 200 ticks make 100 steps. A pattern has 3
    // characters and a space between it and the next, which gives 4 * 100 - 1. A cue played twice
    // in a row would show no change and make the text shorter.
    EXPECT_EQ(WatchPatterns(2 * 100 - 1, 3).size(), 4U * 100 - 1);
}

TEST_F(ChaseTest, GoesOnFromWhereItIsWhenItGetsAnotherList) {
    CueListClass& dark = *cueListPool->CreateList("Dark");
    SetLevels(3, 0);
    Record(dark, 1, 440);
    CueListClass& empty = *cueListPool->CreateList("Empty");
    // The hand puts the lights at 100 before the chase starts. If the chase let go for a single
    // tick, this value would show.
    const auto start = [&]() -> EffectsClass& {
        SetLevels(3, 100);
        return Start(EffectType::Chase, "1/3", {{Source, FromCueList}, {CueList, AsValue(list.handle)}});
    };
    const auto changeList = [&](EffectsClass& chase) {
        // After 18 ticks light 3 has come most of the way down from 100. The new list is dark, so
        // from here the light may only sink further, and a rise above its last level would be a
        // jump.
        Ticks(18);
        const int before = Percent(3);
        EXPECT_LT(before, 30);
        chase.SetParameter(CueList, AsValue(dark.handle));
        EXPECT_THAT(WatchRange(20, 3), Pair(0, testing::Le(before)));
    };
    start();
    // The same change is tried on a chase that was recorded into a look, and below on one in the
    // programmer. The recorded effect is found by its handle, which is the key in the look's
    // effects.
    LookClass& memory = Record(page, 4);
    memory.FadeLevel(100000, 0);
    changeList(*FindRunningEffect(Handle(memory.effects.KeyAt(0))));
    memory.FadeLevel(0, 0);

    EffectsClass& chase = start();
    for (const std::uint32_t number : {1, 2, 3}) fixturePool->GetFixture(number)->Select(liveBuffer);
    changeList(chase);
    // A list without cues gives the chase nothing to show, but the lights have to stay dark. The
    // selection made above must survive as well.
    chase.SetParameter(CueList, AsValue(empty.handle));
    EXPECT_THAT(WatchRange(3, 3), Pair(0, 0)) << "the hand's value doesn't flash";
    EXPECT_EQ(CountFixturesWithSelectFlags(liveBuffer, ValueFlag::Selected), 3);
}

TEST_F(ChaseTest, BumpChasesPressButtons) {
    const struct {
        Settings settings;
        const char* patterns;
    } cases[] = {
        {{}, "#.. .#. ..# #.. .#. ..#"},
        {{{BumpLevel, Negative}}, ".## #.# ##. .## #.# ##."},
        {{{BumpLevel, NegPos}}, ".## #.# ##. #.. .#. ..#"},
        {{{BumpType, BumpBuild}}, "#.. ##. ### ... #.. ##. ###"},
    };
    // Steps of 10 ticks give six within 59 ticks. Negative holds down all buttons except the
    // current one, NegPos goes round once that way and once the normal way, and build adds one
    // button after the other and goes dark before it begins again.
    for (const auto& [settings, patterns] : cases) {
        EffectsClass& chase = Start(EffectType::BumpChase, "", {{LookPage, AsValue(page.handle)}, timed, Lasts(10)});
        chase.SetParameters(settings);
        Tick();
        EXPECT_EQ(WatchPatterns(58, 3), patterns);
        StopEffect(chase.handle);
        // A chase that is stopped has to let go of the buttons it holds, or its last looks would
        // stay up.
        Ticks(3);
        EXPECT_THAT(Levels(3), Each(0));
    }
}

TEST_F(ChaseTest, BumpedLooksAreAsBrightAsTheOwnerOfTheChaseAndTheMastersStay) {
    Start(EffectType::BumpChase, "", {{LookPage, AsValue(page.handle)}, timed, Lasts(10)});
    LookPageClass& others = *lookPagePool->CreateList("Others");
    // Recording moves the chase from the programmer into this look, whose level then decides how
    // bright the bumped looks are.
    LookClass& owner = Record(others, 1);
    page.FadeMaster(50000, 0);
    page.GetItem(2)->FadeLevel(80000, 0);
    owner.FadeLevel(60000, 0);
    Ticks(5);
    // GetItem counts from 0, so item 2 is the third look. The chase presses the first look at the
    // owner's 60 %, which the page master of 50 % turns into 30. The third look's fader is at 80
    // and gives 40.
    EXPECT_THAT(Levels(3), ElementsAre(30, 0, 40));
    Ticks(10);
    EXPECT_THAT(Levels(3), ElementsAre(0, 30, 40));
    // A press by hand goes to full, which is 50 under the master, and wins over the 30 of the
    // chase.
    page.GetItem(1)->HandleBumpButton(true);
    Ticks(2);
    EXPECT_THAT(Levels(3), ElementsAre(0, 50, 40)) << "the operator's hand";
    Ticks(8);
    // The chase has gone on to the third look by now. Its 30 may not lower the 40 of the fader
    // there, and leaving the second look may not let go of the operator's button.
    EXPECT_THAT(Levels(3), ElementsAre(0, 50, 40)) << "what the operator has up stays up";
    page.GetItem(1)->HandleBumpButton(false);
    owner.FadeLevel(0, 0);
    Ticks(5);
    EXPECT_THAT(Levels(3), ElementsAre(0, 0, 40));
    EXPECT_EQ(page.GetMasterLevel(), 50000);
}

TEST_F(ChaseTest, MacroOfABumpedLookMayCloseTheShow) {
    page.GetItem(1)->buttonMacros.push_back({.condition = 1, .macro = {}});
    // Puts the real function back when the test ends, even if a check fails, because the variable
    // is shared with all other tests.
    const QScopedValueRollback<decltype(runStoredMacro)> macro(runStoredMacro);
    runStoredMacro = [](const StoredMacroClass&, Handle) { NewShow(); };
    Start(EffectType::BumpChase, "", {{LookPage, AsValue(page.handle)}, timed, Lasts(10)});
    // The second step presses the look with the macro, and the show is closed in the middle of
    // that tick. From then on the fixture's list and page are gone, so the page is looked for by
    // name.
    Ticks(20);
    EXPECT_EQ(lookPagePool->FindListByName("Buttons"), nullptr);
    EXPECT_THAT(effectPool->runningEffects, IsEmpty());
}

TEST_F(ChaseTest, ChasesRunFromTheirOwnListAndPage) {
    // No list is named here. The chase has to use the one in which it is recorded.
    Start(EffectType::Chase, "1/3", {{Source, FromCueList}, timed, Lasts(10), {XfadeStyle, SnapInZero}});
    Record(list, 4).Goto();
    Tick();
    // The cue that holds the chase is in the same list. After the first three steps it may come up
    // too, so only the beginning is compared.
    EXPECT_THAT(WatchPatterns(30, 3), testing::StartsWith("#.. .#. ..#"));

    Start(EffectType::BumpChase, "", {{LookPage, AsValue(page.handle)}, timed, Lasts(10)});
    CueListClass& other = *cueListPool->CreateList("Other");
    // Ends the first chase. Otherwise its light would mix with the patterns of the next one.
    list.Release(0);
    Record(other, 1).Goto();
    Tick();
    EXPECT_EQ(WatchPatterns(28, 3), "#.. .#. ..#") << "a cue without a value starts it too";
    other.Release(0);
    Ticks(5);
    EXPECT_THAT(effectPool->runningEffects, IsEmpty());

    Start(EffectType::BumpChase, "", {{LookPage, AsValue(page.handle)}, timed, Lasts(10)});
    LookClass& own = Record(page, 4);
    own.Bump(true);
    Tick();
    // The page now has a fourth look, which holds just the chase and gives no light. Its step
    // shows as "...", and pressing it must not end or restart the chase that it owns.
    EXPECT_EQ(WatchPatterns(48, 3), "#.. .#. ..# ... #..");
    // Deletes the page while a chase runs from one of its looks and holds another down. The page
    // and its looks may not be used after this.
    lookPagePool->DeleteList(page.handle);
    Ticks(5);
    EXPECT_THAT(Levels(3), Each(0));
    EXPECT_THAT(effectPool->runningEffects, IsEmpty());
}
}  // namespace
