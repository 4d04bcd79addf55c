/*
 * Tests how a tick makes one final value of what cues, the programmer, looks, inputs, masters and
 * scripts want from an attribute. A test sets its sources, lets ticks pass and compares
 * finalValue, or sentValue where parking and overrides come in. What is written straight into a
 * field needs the active list or a full pass before the tick. Lower numbers are better priorities,
 * and values run from 0 to 100000.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "values/AttributeCounts.h"
#include "values/ValuesSupport.h"
#include "values/ValuesTick.h"

namespace {
using testing::ElementsAre;

// The members are made in this order: the attributes come from the fixture. Intensity is the
// attribute that adds light, and zoom stands for those that don't.
struct EvaluationTest : testing::Test, RunningShow {
    FixtureClass& fixture = Patch(1);
    AttributeClass& intensity = *fixture.GetIntensityAttribute();
    AttributeClass& zoom = *fixture.AddAttribute(zoomId);

    // Changes the state of the list only. A value that is already running shows it after the next
    // tick that evaluates its attribute.
    static void SetList(Handle list, std::int8_t priority, bool isHtp = false) {
        FindCueListState(list)->priority = priority;
        FindCueListState(list)->isHtp = isHtp;
    }
    /// Two cues, one a tick after the other.
    std::int32_t RunBoth(AttributeClass& attribute, std::int32_t first, std::int32_t second) {
        // The tick between the two cues gives them different start times. Without it the cases
        // that the latest cue wins would have nothing to decide by.
        RunCue(attribute, first);
        Tick();
        RunCue(attribute, second, 0, otherCue);
        Tick();
        return attribute.finalValue;
    }
    void SetLook(const LookLevel& level) {
        intensity.GetLooks().levels.Set(level);
        // The level went straight into the looks of the attribute, so the attribute is put on the
        // active list for the coming tick to evaluate it.
        attributePool->AddToActiveList(intensity);
        Tick();
    }
    static constexpr Handle look{0x7E000001};
};
}  // namespace

TEST_F(EvaluationTest, ChoosesBetweenCuesByPriorityTimeAndLevel) {
    struct {
        const char* name;
        std::int8_t firstPriority;
        bool isFirstHtp;
        std::int8_t secondPriority;
        bool isSecondHtp;
        std::int32_t first, second, winner;
    } const cases[] = {
        {"the latest", 70, false, 70, false, 80000, 30000, 30000},
        {"the best priority, not the latest", 60, false, 70, false, 80000, 30000, 80000},
        {"the highest of those that add light", 70, true, 70, true, 80000, 30000, 80000},
        {"the best priority among those too", 70, true, 60, true, 80000, 30000, 30000},
        {"the higher of both kinds, whatever the priority", 90, true, 10, false, 60000, 40000, 60000},
        {"the latest when both are as high", 70, true, 70, false, 50000, 50000, 50000},
    };
    // The cases share the two lists and run one after the other on the same attribute, so both
    // lists get priority and kind anew in each round. In the second case 60 beats 70, and 80000
    // stays although 30000 came later. In the fifth the highest-takes-precedence list wins with
    // 60000 over 40000 in spite of its priority of 90 against 10.
    for (const auto& c : cases) {
        SetList(cueList, c.firstPriority, c.isFirstHtp);
        SetList(otherList, c.secondPriority, c.isSecondHtp);
        EXPECT_EQ(RunBoth(intensity, c.first, c.second), c.winner) << c.name;
        Tick();
    }
    SetList(cueList, 70, true);
    SetList(otherList, 70, true);
    // The same settings that give an intensity 80000 give the zoom the later 30000. The value that
    // lost is kept in secondValue.
    EXPECT_EQ(RunBoth(zoom, 80000, 30000), 30000) << "only light adds up";
    EXPECT_EQ(zoom.secondValue, 80000);
}

TEST_F(EvaluationTest, TheProgrammerWinsByPriorityAndOtherwiseByTime) {
    RunCue(intensity, 30000);
    SetByHand(intensity, 60000);
    Tick();
    EXPECT_EQ(intensity.finalValue, 60000) << "of the usual priorities the programmer's is better";
    // The mask leaves the flags that concern the programmer, and of these just two may be set: the
    // value is held, and it has changed.
    EXPECT_EQ(intensity.lastFlags & ValueFlag::OfProgrammer, ValueFlag::Held | ValueFlag::Changed);

    const auto programmer = static_cast<std::int8_t>(PriorityOf(ValueSource::Programmer));
    // With the programmer's own priority the list draws level, so that time decides. The cue with
    // 20000 starts after the manual 60000 and wins, then the manual 70000 comes later still and
    // wins in turn.
    SetList(cueList, programmer);
    Tick();
    RunCue(intensity, 20000);
    Tick();
    EXPECT_EQ(intensity.finalValue, 20000) << "as good a cue wins when it started later";
    SetByHand(intensity, 70000);
    Tick();
    EXPECT_EQ(intensity.finalValue, 70000);

    // Releasing without any time uncovers the cue below at the next tick, which brings 20000 back.
    intensity.ReleaseManualValue(liveBuffer, 0, 0, true);
    Tick();
    EXPECT_EQ(intensity.finalValue, 20000);
    // The count goes through the whole pool and reads the flags of the last evaluation, so it
    // means something only after the tick above.
    EXPECT_EQ(CountAttributes(ValueFlag::Selected | ValueFlag::Held | ValueFlag::Changed), 0);
}

TEST_F(EvaluationTest, BlindValuesStayBlind) {
    // The manual value goes to the current buffer of the session. There it can be read through the
    // session's handle, while the final value stays 0 and another handle finds nothing.
    session.currentBuffer = blindBuffer;
    SetByHand(intensity, 60000);
    Tick(2);
    EXPECT_EQ(intensity.finalValue, 0);
    EXPECT_EQ(intensity.GetBufferValue(session.handle)->value, 60000);
    EXPECT_FALSE(intensity.GetBufferValue(Handle(0x18000002)));
}

TEST_F(EvaluationTest, LooksAndInputsCompeteWithCues) {
    RunCue(intensity, 50000);
    // The look has the priority 70, as good as the cue's, so the higher value wins: 40000 loses to
    // 50000, and 60000 beats it.
    SetLook({look, LookType::Additive, 70, 40000});
    EXPECT_EQ(intensity.finalValue, 50000) << "as good, but lower";
    SetLook({look, LookType::Additive, 70, 60000});
    EXPECT_EQ(intensity.finalValue, 60000);
    EXPECT_NE(intensity.lastFlags & ValueFlag::FromLook, 0u);
    // At priority 40 the exclusive look is better than the cue, and its level of 0 counts like any
    // other. It is not compared by height.
    SetLook({look, LookType::Exclusive, 40, 0});
    EXPECT_EQ(intensity.finalValue, 0) << "an exclusive look of a better priority takes the light away";
    intensity.GetLooks().levels.Remove(look);

    // Inputs add their light, whatever the priorities.
    fixture.inputLevel = 80000;
    attributePool->AddToActiveList(intensity);
    Tick();
    EXPECT_EQ(intensity.finalValue, 80000);
    // The manual 20000 takes over from an input of 80000 and a cue of 50000, since its priority is
    // better than both.
    SetByHand(intensity, 20000);
    Tick();
    EXPECT_EQ(intensity.finalValue, 20000);
    // An input as good as the programmer adds to it, also where a cue is brighter still.
    settings.priorities[static_cast<std::size_t>(ValueSource::InputLevel)] =
        settings.priorities[static_cast<std::size_t>(ValueSource::Programmer)];
    // The input now draws level with the programmer, so the higher of the two counts: 40000 over
    // 20000. The cue's 50000 is out of the contest, though it is the brightest.
    fixture.inputLevel = 40000;
    attributePool->AddToActiveList(intensity);
    Tick();
    EXPECT_EQ(intensity.finalValue, 40000);
    fixture.inputLevel = -1;

    // The channel page reaches the first 144 fixtures.
    for (const std::uint32_t number : {144, 145}) {
        AttributeClass& far = *Patch(number).GetIntensityAttribute();
        // Both fixtures get the same two levels. Number 144 comes up at 70000, and 145, one past
        // the end, stays dark.
        far.GetLooks().inputLevels = {30000, 70000};
        attributePool->AddToActiveList(far);
        Tick();
        EXPECT_EQ(far.finalValue, number == 144 ? 70000 : 0);
    }
}

TEST_F(EvaluationTest, MastersHoldTheLightDown) {
    RunCue(intensity, 80000);
    RunCue(zoom, 80000);
    // An inhibitive look scales what has won: half of 80000 is 40000. It is removed again before
    // the grand masters are tried, as both would multiply.
    intensity.GetLooks().masters.Set({look, LookType::Inhibitive, 70, 50000});
    Tick();
    EXPECT_EQ(intensity.finalValue, 40000);
    intensity.GetLooks().masters.Remove(look);

    settings.grandMasters[1].kind = 3;
    // The first master goes from full to half. After 6 ticks it stands at 75000, which makes 60000
    // of 80000, and after 11 at 50000, which makes 40000. The zoom at 80000 is not touched.
    FadeGrandMaster(0, 50000, 220);
    Tick(6);
    EXPECT_EQ(intensity.finalValue, 60000);
    Tick(5);
    EXPECT_EQ(intensity.finalValue, 40000);
    EXPECT_EQ(zoom.finalValue, 80000);
    EXPECT_NE(intensity.lastFlags & ValueFlag::UnderGrandMaster, 0u);

    // A blackout does not move the master, it only holds the light at 0. Lifting it gives 40000
    // again, from the 50000 where the master was left.
    SetGrandMasterBlackout(0, true);
    Tick(2);
    EXPECT_EQ(intensity.finalValue, 0);
    SetGrandMasterBlackout(0, false);
    Tick(2);
    EXPECT_EQ(intensity.finalValue, 40000) << "back to where the master stands";
    FadeGrandMaster(0, 100000, 0);

    // The second master takes down moving lights only, and values of a better priority than its own not at all.
    FadeGrandMaster(1, 0, 0);
    // The second master is at 0, but the fixture has no pan, so the full 80000 stays. The first
    // master was put back to 100000 for this.
    Tick(2);
    EXPECT_EQ(intensity.finalValue, 80000);
    // The field is written directly and tells nobody, so a full pass is asked for to evaluate the
    // attribute again. The same goes for the priority of the list below.
    fixture.hasPan = true;
    RequestFullPasses(1);
    Tick();
    EXPECT_EQ(intensity.finalValue, 0);
    SetList(cueList, 10);
    RequestFullPasses(1);
    Tick();
    EXPECT_EQ(intensity.finalValue, 80000);
}

TEST_F(EvaluationTest, AnInputThatOutshinesTheProgrammerIsAboveTheMastersOfLooks) {
    settings.priorities[static_cast<std::size_t>(ValueSource::InputLevel)] =
        settings.priorities[static_cast<std::size_t>(ValueSource::Programmer)];
    // Alone, the input of 80000 is halved to 40000. Beside a manual value of 60000 that halving
    // would leave it below the programmer, so the input passes whole.
    intensity.GetLooks().masters.Set({look, LookType::Inhibitive, 70, 50000});
    fixture.inputLevel = 80000;
    attributePool->AddToActiveList(intensity);
    Tick();
    EXPECT_EQ(intensity.finalValue, 40000) << "alone it counts as a look";
    SetByHand(intensity, 60000);
    Tick();
    EXPECT_EQ(intensity.finalValue, 80000) << "not darker than the programmer's value, which no such master reaches";
}

TEST_F(EvaluationTest, OperatorsFindTheirLamps) {
    FixtureClass& other = Patch(2);
    AttributeClass& otherIntensity = *other.GetIntensityAttribute();
    AttributeClass& pan = *fixture.AddAttribute(panId);
    intensity.highlightValue = 90000;
    zoom.highlightValue = pan.highlightValue = 50000;
    // Highlighting needs both: a selected fixture and the session's mode. The other fixture is not
    // selected and stays at 0, and pan ignores its highlight value so that the lamp does not move.
    fixture.Select(liveBuffer);
    session.highlightMode = SessionState::HighlightMode::Highlight;
    RequestFullPasses(1);
    Tick();
    EXPECT_EQ(intensity.finalValue, 90000);
    EXPECT_EQ(zoom.finalValue, 50000) << "also what nothing drives";
    EXPECT_EQ(pan.finalValue, 0) << "it stays where it points";
    EXPECT_EQ(otherIntensity.finalValue, 0);
    // No full pass is asked for here. The change of selection alone has to wake the attributes of
    // both fixtures, to let go of one and light the other.
    fixture.Deselect(liveBuffer);
    other.Select(liveBuffer);
    Tick();
    EXPECT_EQ(intensity.finalValue, 0);
    EXPECT_EQ(zoom.finalValue, 0);
    EXPECT_NE(otherIntensity.finalValue, 0);

    // Lowlight turns to those that are not selected: the first fixture goes down to 20000 although
    // its cue says 70000, and the selected one comes up in full. With the mode off the cue shows
    // again.
    session.highlightMode = SessionState::HighlightMode::Lowlight;
    productMode = true;
    RunCue(intensity, 70000);
    RequestFullPasses(1);
    Tick();
    EXPECT_EQ(intensity.finalValue, 20000);
    EXPECT_EQ(otherIntensity.finalValue, 100000);
    productMode = false;
    session.highlightMode = SessionState::HighlightMode::Off;
    RequestFullPasses(1);
    Tick();
    EXPECT_EQ(intensity.finalValue, 70000);

    session.doFlashesBlink = true;
    fixture.isFlashing = true;
    // The attribute is put on the active list once for three ticks. It has to stay active by
    // itself while it flashes, or the second and third phase would not be seen.
    attributePool->AddToActiveList(intensity);
    for (const bool phase : {true, false, true}) {
        blinkPhase = phase;
        Tick();
        EXPECT_EQ(intensity.finalValue, phase ? 80000 : 0);
    }
    fixture.isFlashing = false;
    Tick();
    EXPECT_EQ(intensity.finalValue, 70000);
}

TEST_F(EvaluationTest, ParkedAttributesSendTheirOwnValue) {
    RunCue(intensity, 70000);
    // The record is held by reference, so the writes below change the options of the attribute
    // directly, and each round needs a full pass to be seen.
    AttributeOptionRecord& options = *intensity.GetOptionRecord();
    options.parkValue = 30000;
    intensity.defaultValue = 10000;
    // The mode decides what is sent: 1 sends 0, 3 the default value, 4 the park value and 0 what
    // was evaluated. The final value is 70000 in all four, because parking comes after the
    // evaluation.
    for (const auto& [mode, sent] :
         {std::pair(1u, 0), std::pair(3u, 10000), std::pair(4u, 30000), std::pair(0u, 70000)}) {
        options.flags = mode;
        RequestFullPasses(1);
        Tick();
        EXPECT_EQ(intensity.sentValue, sent);
        EXPECT_EQ(intensity.finalValue, 70000);
    }
    options.flags = AttributeOptionRecord::hasOutputOverride;
    options.outputOverride = 55000;
    RequestFullPasses(1);
    Tick();
    EXPECT_EQ(intensity.sentValue, 55000);
}

TEST_F(EvaluationTest, FullPassesShowWhatOperatorsDoToLampsAtRest) {
    // Lets the attribute come to rest first. Nothing below puts it on the active list, so the full
    // passes alone have to bring the changes to light.
    Tick(5);
    FixtureClass& resting = *intensity.fixture;
    resting.isFlashing = true;
    RequestFullPasses(1);
    Tick();
    EXPECT_EQ(intensity.finalValue, 80000);
    resting.isFlashing = false;
    RequestFullPasses(1);
    Tick();
    EXPECT_EQ(intensity.finalValue, 0);

    AttributeOptionRecord& options = *intensity.GetOptionRecord();
    options.flags = 4;
    options.parkValue = 30000;
    RequestFullPasses(1);
    Tick();
    EXPECT_EQ(intensity.sentValue, 30000);
    options.flags = 0;
    // The record has no flags left, and the reference to it is not used after this. The output
    // must fall back to 0 and not keep the 30000 sent before.
    resting.CompactOptionRecords();
    RequestFullPasses(1);
    Tick();
    EXPECT_EQ(intensity.sentValue, 0);
}

TEST_F(EvaluationTest, OutputsHearWhatChangedAndNothingElse) {
    // As far apart as the short form of the list reaches, and one more.
    for (const int output : {71, 60, 64}) intensity.FeedOutput(output);
    // Output 64 is fed by both attributes. When both change in one tick it must still appear once.
    for (const int output : {64, 52}) zoom.FeedOutput(output);
    RunCue(intensity, 50000);
    Tick();
    // Taking the list also empties it, so what comes next has only the changes since. The outputs
    // were fed as 71, 60, 64 and come out sorted.
    EXPECT_THAT(changedOutputs.Take(), ElementsAre(60, 64, 71));
    RunCue(intensity, 60000);
    RunCue(zoom, 50000);
    Tick();
    EXPECT_THAT(changedOutputs.Take(), ElementsAre(52, 60, 64, 71)) << "each once, ascending";
    // Full passes evaluate everything again but change no value, so no output may be reported.
    RequestFullPasses(2);
    Tick(5);
    EXPECT_THAT(changedOutputs.Take(), ElementsAre());
}

TEST_F(EvaluationTest, ScriptsMixTheirColourIn) {
    std::map<std::uint32_t, AttributeClass*> colour;
    for (const std::uint32_t id : {11u, 12u, 13u, alphaId}) colour[id] = fixture.AddAttribute(id);
    const auto tag = static_cast<std::int32_t>(ColorModel::Rgb);
    for (const std::uint32_t id : {11, 12, 13}) RunCue(*colour[id], tag | (id == 11 ? 100000 : 0));
    Tick(2);
    // Writes into the buffer of the script's colour. The alpha attribute in the same buffer tells
    // how much of it covers the colour of the cues.
    const auto mix = [&](std::uint32_t id, std::int32_t value) {
        colour[id]->FindOrCreateFade(colorMixBuffer, manualSource).Start({.item = manualSource, .endValue = value});
    };
    for (const std::uint32_t id : {11, 12, 13}) mix(id, id == 13 ? 100000 : 0);
    mix(alphaId, 50000);
    Tick(3);
    // Half of the cue's red and half of the script's blue: red is 100000 * 0.5 + 0, blue 0 +
    // 100000 * 0.5, and green is 0 in both. With alpha at 0 the cue's red is whole again.
    EXPECT_EQ(colour[11]->finalValue, tag | 50000);
    EXPECT_EQ(colour[12]->finalValue, tag);
    EXPECT_EQ(colour[13]->finalValue, tag | 50000);
    mix(alphaId, 0);
    Tick(3);
    EXPECT_EQ(colour[11]->finalValue, tag | 100000) << "how much shows decides the components";
}

TEST_F(EvaluationTest, RunningEffectsFadeInAndOut) {
    struct Effects : EffectRunner {
        // Gives the same state for whatever effect is asked for, which will do for a test with a
        // single effect. Starts are noted, so that the test can tell one from many.
        EffectState* Find(Handle) override { return &state; }
        void Start(Handle effect) override {
            state.isRunning = true;
            started.push_back(effect);
        }
        void StepAll() override { ++steps; }
        EffectState state;
        std::vector<Handle> started;
        int steps = 0;
    } effects;
    // The runner lives in this test only, so the last line has to put noEffectRunner back before
    // the object goes.
    effectRunner = &effects;
    constexpr Handle effect(0x04000001);
    FadeClass& fade = intensity.FindOrCreateFade(liveBuffer, cueList);
    fade.Start({.item = cue, .endValue = 100000, .fadeMs = 1100, .effect = effect});
    Tick(25);
    // In 25 ticks the effect is started exactly once, although the fade was evaluated many times.
    ASSERT_THAT(effects.started, ElementsAre(effect));
    ASSERT_NE(fade.effectIn, nullptr);
    EXPECT_GT(effects.state.fadeCount, 0);
    // The runner here computes nothing, so the test itself puts the effect's value into the fade
    // that carries it.
    fade.effectIn->SetValueNow(60000);
    Tick();
    // After 26 ticks 572 of the 1100 ms have passed, which is 52 %, and 52 % of 60000 is 31200.
    EXPECT_NEAR(intensity.finalValue, 31200, 1) << "52 % of the way from nothing to the effect";
    Wait(1s);
    EXPECT_EQ(intensity.finalValue, 60000);

    // A start without an effect moves the old one to effectOut, where it lives on until the new
    // value has faded in. Then it has to be let go, and no fade may stay active.
    fade.Start({.item = cue, .endValue = 20000, .fadeMs = 1100});
    Tick(2);
    ASSERT_NE(fade.effectOut, nullptr);
    Wait(2s);
    EXPECT_EQ(fade.effectOut, nullptr);
    EXPECT_EQ(intensity.finalValue, 20000);
    EXPECT_EQ(fadePool->activeCount(), 0);
    effectRunner = &noEffectRunner;
}
