/*
 * Checks how an effect lives with the cue or look that stores it: how it starts, tracks, changes
 * hands, fades, ends, and goes through recording, undo, copying and saving. A test usually sets
 * levels, starts effects in the programmer, stores both with Record, plays the item with Goto or
 * FadeLevel and then steps the engine, reading levels in percent. The pool is seen in two ways:
 * runningEffects holds what plays now, while size() still counts an effect whose item is down.
 * Levels depend on the ticks gone by, so adding or moving a tick shifts what is expected.
 */
#include <QTemporaryDir>
#include <random>

#include "RunningEffects.h"
#include "effects/types/EffectTypeLibrary.h"
#include "playback/CopyingItems.h"
#include "playback/undo/Undo.h"
#include "values/ColorMixing.h"

namespace {
using namespace Fx;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

struct ItemEffectsTest : RunningEffects {
    /// A ramp of 100 ticks on the first dimmer, at full.
    void ProgramRamp(const Settings& settings = {}) {
        SetLevels(1, 100);
        // The settings of the caller come last and so replace the defaults: a test that passes
        // Sine gets no ramp.
        Start(EffectType::Wave, "1", {{WaveFunction, RampUp}, timed, Lasts(100)}).SetParameters(settings);
    }
    /// The greatest change from one tick to the next.
    int FindGreatestStep(int ticks) {
        // Reading the level before the first tick lets a jump on that very tick count.
        // std::exchange hands out the previous level while storing the new one: 10, 13, 12 gives
        // 3.
        int before = Percent(1);
        int greatest = 0;
        for (const int level : Watch(ticks))
            greatest = std::max(greatest, std::abs(level - std::exchange(before, level)));
        return greatest;
    }
    CueListClass& list = *cueListPool->CreateList("Play");
    LookPageClass& page = *lookPagePool->CreateList("Looks");
};

TEST_F(ItemEffectsTest, ComesWithItsCueTracksAndGoes) {
    ProgramRamp({{WaveFunction, Sine}, {OffsetStart, 90000}});
    CueClass& first = Record(list, 1, 1100);
    // This cue leaves light 1 alone, so the effect of the first cue has to track through it; the
    // third cue ends it by giving light 1 a plain level.
    SetLevels(2, 60, 2);
    CueClass& second = Record(list, 2, 1100);
    SetLevels(1, 30);
    CueClass& third = Record(list, 3, 1100);
    ASSERT_THAT(effectPool->runningEffects, IsEmpty());

    first.Goto();
    // A sine over 100 ticks changes by at most 50 * 2 * pi / 100, about 3.1, in a tick. The bound
    // of 4 leaves room for rounding but not for a jump.
    EXPECT_LE(FindGreatestStep(130), 4) << "fades in";
    second.Goto();
    EXPECT_LE(FindGreatestStep(100), 4) << "goes on where it is";
    EXPECT_THAT(WatchRange(100), Pair(0, 100));
    third.Goto();
    EXPECT_LE(FindGreatestStep(60), 6) << "fades out";
    EXPECT_THAT(Watch(5), Each(30));
    EXPECT_THAT(effectPool->runningEffects, IsEmpty());

    second.Goto(0);
    Tick();
    EXPECT_THAT(WatchRange(100), Pair(0, 100)) << "tracks into a cue that is run out of order";
    list.Release(500);
    Pass(1s);
    EXPECT_THAT(effectPool->runningEffects, IsEmpty());
    EXPECT_EQ(Percent(1), 0);
}

TEST_F(ItemEffectsTest, ACueWithADelayArrivesAlsoOutOfAnEffectThatStillComesIn) {
    ProgramRamp();
    CueClass& first = Record(list, 1, 2200);
    SetLevels(1, 30);
    CueClass& second = Record(list, 2, 440);
    second.parts.front().groups[RunItemPartClass::Up].delay = 500;
    first.Goto();
    Ticks(30);
    // The list goes on while the first cue still fades in, so the delayed fade has to land on 30
    // from a level that is itself moving.
    list.Go(nullptr);
    Ticks(130);
    EXPECT_EQ(Percent(1), 30);
}

TEST_F(ItemEffectsTest, TakesItsParametersInTheTimeThatIsAskedFor) {
    ProgramRamp({{Time, 2200}});
    CueClass& slow = Record(list, 1);
    ProgramRamp({{Time, 1100}});
    CueClass& fast = Record(list, 2, 5000);
    slow.Goto();
    Ticks(20);
    // The cue was recorded with 5 s; the 0 given here wins, and the new Time must hold after one
    // tick instead of gliding there.
    fast.Goto(0);
    Tick();
    EXPECT_EQ(FindRunningEffect(effectPool->runningEffects.front())->GetParameterValue(Time), 1100);
}

TEST_F(ItemEffectsTest, EqualEffectTakesOverWithoutARestart) {
    ProgramRamp();
    CueClass& first = Record(list, 1);
    ProgramRamp({{Scale, 50000}});
    CueClass& second = Record(list, 2, 440);
    SetLevels(2, 60, 2);
    CueClass& third = Record(list, 3);
    ProgramRamp({{WaveFunction, RampDown}});
    CueClass& fourth = Record(list, 4);

    first.Goto();
    Ticks(41);
    const std::vector<Handle> running = effectPool->runningEffects;
    // The ramp keeps its place: 40 ticks on it is at 80, and at half size, which hangs from the
    // top, that reads 50 + 80 / 2 = 90. Ten more ticks give 95. A restart would read about 70
    // here.
    second.Goto();
    EXPECT_LE(FindGreatestStep(40), 3);
    EXPECT_EQ(Percent(1), 90);
    third.Goto();
    Ticks(10);
    EXPECT_EQ(Percent(1), 95);
    EXPECT_EQ(effectPool->runningEffects, running);
    fourth.Goto();
    Ticks(11);
    EXPECT_EQ(Percent(1), 90) << "another function starts anew";
    EXPECT_THAT(effectPool->runningEffects, ElementsAre(testing::Ne(running.at(0))));
}

TEST_F(ItemEffectsTest, AnotherListTakesABallyhooOverInStep) {
    PatchWash();
    Start(EffectType::Position, QString::number(wash), {{Shape, Ballyhoo}});
    CueClass& first = Record(list, 1);
    Start(EffectType::Position, QString::number(wash), {{Shape, Ballyhoo}});
    CueClass& second = Record(*cueListPool->CreateList("Over"), 1);
    first.Goto();
    Ticks(50);
    const int before = Percent(wash, panId);
    second.Goto();
    Tick();
    EXPECT_NEAR(Percent(wash, panId), before, 5);
    // A pan that had merely stopped would pass the check above, so it must also go on moving.
    EXPECT_THAT(Watch(50, wash, panId), testing::Not(Each(before)));
}

TEST_F(ItemEffectsTest, ComesWithACueWhoseDelayOutlastsTheFadeBefore) {
    SetLevels(1, 50);
    CueClass& first = Record(list, 1, 500);
    ProgramRamp({{WaveFunction, Sine}});
    CueClass& second = Record(list, 2, 500);
    // The fade before takes 500 ms and this delay 1000, so the effect has to wait beyond the end
    // of that fade and still come in.
    second.parts.front().groups[RunItemPartClass::Up].delay = 1000;
    first.Goto();
    Ticks(5);
    second.Goto();
    Pass(2s);
    EXPECT_THAT(WatchRange(100), Pair(0, 100));
}

TEST_F(ItemEffectsTest, EndsAfterItsDurationAndRunsAgain) {
    ProgramRamp({{Duration, DurationTime}, {DurationTime, 1000}});
    CueClass& cue = Record(list, 1);
    // Running the same cue twice shows that an effect that ended by itself can start again. A ramp
    // that wrapped would fall by about 100 in one tick, far beyond the 3 allowed below.
    for (int run = 0; run < 2; ++run) {
        cue.Goto();
        Ticks(41);
        EXPECT_EQ(Percent(1), 40);
        EXPECT_LE(FindGreatestStep(60), 3);
        EXPECT_THAT(Watch(5), Each(100));
        EXPECT_THAT(effectPool->runningEffects, IsEmpty());
    }
}

TEST_F(ItemEffectsTest, ChangesByHandAreDroppedOrRecorded) {
    ProgramRamp();
    CueClass& cue = Record(list, 1);
    cue.Goto();
    Tick();
    EffectsClass& effect = *FindRunningEffect(effectPool->runningEffects.at(0));
    // Stop refuses while the effect is as its cue stores it. After a change by hand it answers
    // true and drops that change, and the effect plays on at its recorded size.
    EXPECT_FALSE(effect.Stop());
    effect.SetParameter(Scale, 20000);
    // At a size of 20% the ramp runs from 80 to 80 + 99 / 5 = 99.8, shown as 100, whereas the full
    // ramp ends at 99.
    EXPECT_THAT(WatchRange(100), Pair(80, 100));
    EXPECT_TRUE(effect.changed);
    EXPECT_TRUE(effect.Stop());
    EXPECT_THAT(WatchRange(100), Pair(0, 99));

    effect.SetParameter(Scale, 20000);
    ASSERT_TRUE(::Record(session(), {.item = cue.handle, .from = RecordFrom::Changes, .merges = true}));
    Ticks(2);
    cue.Goto();
    Pass(5s);
    EXPECT_THAT(WatchRange(100), Pair(80, 100));
    // The undo takes the change out of the cue, but the stage keeps showing it until the
    // programmer is emptied; then the recorded size returns.
    ASSERT_EQ(TakeBack(session(), LastEdit::Recording), UndoResult::Done);
    EXPECT_THAT(WatchRange(100), Pair(80, 100)) << "the stage stays";
    EmptyProgrammer();
    Pass(5s);
    EXPECT_THAT(WatchRange(100), Pair(0, 99));
    EXPECT_EQ(effectPool->size(), 1);
}

TEST_F(ItemEffectsTest, AnEffectThatACueTakesOverEndsInTheProgrammer) {
    const std::pair<EffectType, Settings> effects[] = {
        {EffectType::Wave, {}},
        {EffectType::Wave, {{Duration, DurationTime}, {DurationTime, 60000}}},
        {EffectType::BumpChase, {{LookPage, AsValue(page.handle)}}},
    };
    for (const auto& [type, settings] : effects) {
        SetLevels(2, 100);
        Start(type, "1/2", settings);
        Ticks(3);
        fixturePool->GetFixture(2)->intensity->ReleaseManualValue(liveBuffer, 0, 0, false);  // leaves the effect
        // Recording into a cue that isn't playing must leave the effect with the programmer; the
        // later recording, into the cue that takes the stage, moves it there.
        CueClass& elsewhere = *list.FindOrCreateItem(9000);
        ASSERT_TRUE(::Record(session(), {.item = elsewhere.handle, .from = RecordFrom::Changes, .merges = true}));
        Ticks(5);
        EXPECT_EQ(session().effects.size(), 1U) << "the cue isn't on stage";
        ASSERT_TRUE(::Record(session(), {.list = list.handle, .numbers = {1000}}));
        Ticks(5);
        EXPECT_THAT(session().effects, IsEmpty()) << static_cast<int>(type);
        EXPECT_EQ(effectPool->runningEffects.size(), 1U);
        list.Release(0);
        while (list.GetItemCount() > 0) list.DeleteItemAt(0);
        Pass(0ms);
        ClearAll();
    }
}

TEST_F(ItemEffectsTest, ALightThatIsTakenOutLeavesTheOthersInTheirPhases) {
    SetLevels(4, 100);
    // A fan of 360 degrees repeated every two lights puts lights 1 and 2, and 3 and 4, half a turn
    // apart: the levels of a pair add up to 100, and light 3 equals light 1.
    const Settings pairs{
        {Apply, HardValue}, {Pattern, RepeatTimes}, {Repeat, 2000}, {Offset, Fan}, {Fan, 360000}, timed, Lasts(100)};
    Start(EffectType::WaveFunction, "1/4", pairs);
    CueClass& cue = Record(list, 1);
    const auto play = [&] {
        list.Release(0);
        Ticks(3);  // the effect ends
        cue.Goto(0);
        Ticks(3);
    };
    const auto expectPairs = [&](int lastLit) {
        for (int tick = 0; tick < 100; ++tick) {
            Tick();
            EXPECT_NEAR(Percent(1) + Percent(2), 100, 2);
            if (lastLit > 2) EXPECT_EQ(Percent(3), Percent(1));
        }
    };
    for (const int taken : {4, 3}) {
        play();
        // Zero by hand takes the light out of the effect. Were the fan spread anew over those
        // left, three lights would no longer pair up.
        SetLevels(taken, 0, taken);
        Tick();
        ASSERT_TRUE(::Record(session(), {.item = cue.handle, .from = RecordFrom::Changes, .merges = true}));
        expectPairs(taken - 1);
        EmptyProgrammer();
        play();
        expectPairs(taken - 1);
        EXPECT_EQ(Percent(taken), 0);
    }
    EXPECT_EQ(ListRunningEffects(intensityFamily).at(0).fixtureText, "1/2") << "as the operator reads it";
    // This takes back just the last recording, the one without light 3, so light 3 must again move
    // with light 1.
    ASSERT_EQ(TakeBack(session(), LastEdit::Recording), UndoResult::Done);
    EmptyProgrammer();
    play();
    expectPairs(3);
}

TEST_F(ItemEffectsTest, AMemoryThatIsUpTakesTheSpacingOfANewEffectOnFewerLights) {
    const Settings fanned{{Apply, HardValue}, {Offset, Fan}, {Fan, 360000}, timed, Lasts(100)};
    SetLevels(3, 100);
    Start(EffectType::WaveFunction, "1/3", fanned);
    LookClass& look = Record(page, 1);
    look.FadeLevel(fullLevel, 0);
    Ticks(3);
    SetLevels(3, 0, 3);
    Start(EffectType::WaveFunction, "1/2", fanned);
    Tick();
    ASSERT_TRUE(::Record(session(), {.item = look.handle}));
    EmptyProgrammer();
    Ticks(3);
    for (int tick = 0; tick < 100; ++tick) {
        Tick();
        // Two lights over 360 degrees are 180 apart and add up to 100. At the 120 degrees of the
        // old three, the sum would swing between 50 and 150.
        EXPECT_NEAR(Percent(1) + Percent(2), 100, 2);
    }
}

TEST_F(ItemEffectsTest, AnUndoneRecordingLeavesEachLightWhereItIsInItsEffect) {
    const Settings fanned{{Apply, HardValue}, {Offset, Fan}, {Fan, 360000}, timed, Lasts(100)};
    SetLevels(3, 100);
    Start(EffectType::WaveFunction, "2/3", fanned);
    Record(list, 1).Goto(0);
    Ticks(30);
    SetLevels(3, 100);
    Start(EffectType::WaveFunction, "1/3", fanned);
    Ticks(3);
    ASSERT_TRUE(::Record(session(), {.list = list.handle}));
    Ticks(20);
    const std::vector<int> before = Levels(3);
    ASSERT_EQ(TakeBack(session(), LastEdit::Recording), UndoResult::Done);
    Tick();
    // A light moves by about 3 in a tick, so a tolerance of 5 lets it go on but not jump.
    for (std::size_t light = 0; light < before.size(); ++light) EXPECT_NEAR(Levels(3)[light], before[light], 5);
}

TEST_F(ItemEffectsTest, ARainbowGoesOnWithoutAStepBetweenWhiteAndColouredLamps) {
    PatchWash();
    const ColorTriple colours[] = {{100000, 100000, 100000}, {0, 0, 100000}, {100000, 0, 0}, {0, 100000, 100000}};
    for (int cue = 1; const ColorTriple& colour : colours) {
        for (const auto& [id, level] : {std::pair(11u, colour.a), std::pair(12u, colour.b), std::pair(13u, colour.c)}) {
            // The colour model shares the integer with the level, so it is ORed in here and must
            // be stripped before levels are compared.
            const std::int32_t value = level | static_cast<std::int32_t>(ColorModel::Rgb);
            fixturePool->GetFixtureAttribute(wash, id)->SetManualValue(liveBuffer, value);
        }
        Start(EffectType::Rainbow, QString::number(wash), {timed, Lasts(600)}, firstColorId);
        Record(list, cue++, 2000);
    }
    // The fixed seed and the plain modulo give the same sequence of cues on each run, so a failure
    // can be repeated.
    std::mt19937 random(1);
    std::array<std::int32_t, 3> before{};
    std::int32_t greatest = 0;
    for (int change = 0; change < 40; ++change) {
        list.GetItem(static_cast<int>(random() % std::size(colours)))->Goto();
        for (int tick = static_cast<int>(random() % 120); tick >= 0; --tick) {
            Tick();
            for (std::uint32_t part = 0; part < before.size(); ++part) {
                const std::int32_t now = WithoutColorModel(Value(wash, firstColorId + part));
                const std::int32_t step = std::abs(now - std::exchange(before[part], now));
                // The first cue comes up from dark and may step, so it isn't measured.
                if (change > 0) greatest = std::max(greatest, step);
            }
        }
    }
    EXPECT_LE(greatest, 8000) << "half of the circle in 2 s; the end of a fade may take two ticks in one";
}

TEST_F(ItemEffectsTest, FollowsTheLevelOfItsLook) {
    ProgramRamp({{WaveFunction, Sine}});
    LookClass& look = Record(page, 1);
    Start(EffectType::WaveFunction, "2", {timed, Lasts(100)});
    LookClass& fromNothing = Record(page, 2);

    look.FadeLevel(50000, 0);
    fromNothing.FadeLevel(100000, 0);
    Ticks(2);
    EXPECT_THAT(WatchRange(100, 1), Pair(0, 50));
    EXPECT_THAT(WatchRange(100, 2), Pair(0, 100));
    page.FadeMaster(50000, 0);
    Ticks(2);
    // The master multiplies: 50% of a look at 50% leaves a swing of 25.
    EXPECT_THAT(WatchRange(100, 1), Pair(0, 25));
    EXPECT_THAT(WatchRange(100, 2), Pair(0, 50));
    page.FadeMaster(fullLevel, 0);
    look.FadeLevel(0, 0);
    page.DeleteLook(&session(), fromNothing.position);
    Ticks(3);
    EXPECT_THAT(Levels(2), Each(0));
    EXPECT_THAT(effectPool->runningEffects, IsEmpty());
    // The deleted look took its effect with it; what remains belongs to the look that was merely
    // faded down.
    EXPECT_EQ(effectPool->size(), 1);
    EXPECT_EQ(fadePool->activeCount(), 0);

    ASSERT_EQ(TakeBack(session(), LastEdit::Deletion), UndoResult::Done);
    Ticks(3);
    EXPECT_THAT(WatchRange(100, 2), Pair(0, 100));
}

TEST_F(ItemEffectsTest, IsCopiedLoadedSavedAndDeletedWithItsItem) {
    ProgramRamp({{Scale, 40000}});
    // After OpenShow the items are looked up again by handle; the references list and page aren't
    // relied on from there.
    const Handle cue = Record(list, 1).handle;
    const Handle listHandle = list.handle;
    const Handle pageHandle = page.handle;
    ASSERT_TRUE(CopyOrMoveRunItem(nullptr, cue, pageHandle, 1000, {.withEffects = true}));
    Start(EffectType::Strobe, "9");

    const QTemporaryDir folder;
    ASSERT_EQ(SaveShow(folder.filePath("with effects.tsy")), "");
    ASSERT_EQ(OpenShow(QString(currentShowPath)), "");
    EXPECT_THAT(session().effects, IsEmpty());
    EXPECT_EQ(effectPool->size(), 2) << "the programmer's is not kept";

    const auto isRunning = [this] {
        Pass(3s);
        return WatchRange(100) == std::pair(60, 100);
    };
    cuePool->Find(cue)->Goto();
    EXPECT_TRUE(isRunning());
    // Deleting the list removes the cue's effect, and the copy in the look must not depend on it:
    // one effect is left and still runs.
    cueListPool->DeleteList(listHandle);
    EXPECT_FALSE(isRunning());
    EXPECT_EQ(effectPool->size(), 1);
    LookClass& look = *lookPagePool->Find(pageHandle)->GetItem(0);
    look.SetType(LookType::Additive);
    look.FadeLevel(100000, 0);
    EXPECT_TRUE(isRunning());
    look.FadeLevel(0, 0);
    look.LoadIntoProgrammer(liveBuffer, {});
    EXPECT_TRUE(isRunning());
    EXPECT_EQ(session().effects.size(), 1U);
}

TEST_F(ItemEffectsTest, DamagedEffectsDoNoHarm) {
    PatchWash();
    SetLevels(3, 50);
    CueClass& cue = Record(list, 1);
    SetLevels(3, 50);
    LookClass& look = Record(page, 1);
    const EffectTypeLibrary types = createBuiltinEffectTypes();
    const char* const texts[] = {"", "x", "1/3+201", "0+999+1", "2000000000/2000000009+1/3", "1+1+1"};
    // The two handles make some parameters point at real objects, even at the list that plays the
    // effect itself.
    const std::int32_t wild[] = {0, -1, 1, INT32_MAX, INT32_MIN, AsValue(list.handle), AsValue(page.handle)};
    std::mt19937 random(13);
    const auto pick = [&](const auto& choices) -> auto& { return choices[random() % std::size(choices)]; };
    for (int round = 0; round < 200; ++round) {
        const EffectsDLLBaseClass& type = *pick(types);
        StoredEffect stored{random() % 4 == 0 ? std::uint32_t(random() % 64) : intensityId,
                            round % 20 == 0 ? 0x03000107 : static_cast<std::uint32_t>(type.typeId), pick(texts)};
        for (const EffectParameterDescriptor& parameter : type.descriptors) {
            const bool isOption = !parameter.options.empty() && random() % 8 != 0;
            const std::int32_t value = isOption ? pick(parameter.options).value : pick(wild);
            if (random() % 4 != 0) stored.storedValues.SetKey(parameter.id, {static_cast<std::uint32_t>(value)});
        }
        cueEffects->SetEffects(cue, {stored});
        cueEffects->SetEffects(look, {stored});
        cue.SetChangedFlags();
        round % 2 == 0 ? void(cue.Goto()) : look.FadeLevel(100000, 0);
        for (const int level : Watch(8)) ASSERT_TRUE(level >= 0 && level <= 100) << level << " in round " << round;
        list.Release(0);
        look.FadeLevel(0, 0);
        Ticks(5);
        // Whatever the round did, nothing may be left lit or running, or the next one would start
        // from its remains.
        ASSERT_THAT(Levels(3), Each(0)) << "round " << round;
        ASSERT_THAT(effectPool->runningEffects, IsEmpty()) << "round " << round;
    }
}

TEST(EffectTypes, PagesAndPresetsNameWhatTheirTypeHas) {
    const EffectTypeLibrary types = createBuiltinEffectTypes();
    EXPECT_EQ(types.size(), 22U);
    for (const auto& type : types) {
        for (const EffectSetting& setting : type->simpleDefaults) EXPECT_NE(type->FindDescriptor(setting.id), nullptr);
        for (const EffectEncoderPage& page : type->pages) {
            for (const EffectEncoderAssignment& assignment : page.assignments) {
                if (type->typeId == EffectType::BumpChase && assignment.parameter == XfadeStyle) continue;
                EXPECT_NE(type->FindDescriptor(assignment.parameter), nullptr) << page.name.toStdString();
            }
        }
    }
    // An octal escape takes at most three digits, so \001 ends before the number that follows it.
    EXPECT_EQ(FindEffectType(EffectType::Chase)->GetPreset(0, 0)->text, "50331907\001167969025\001167969026\001");
    const EffectsDLLBaseClass& wave = *FindEffectType(EffectType::WaveFunction);
    EXPECT_EQ(wave.GetPreset(0, EffectPreset::Functions)->name, "Sine");
    // Flickers are counted before functions: three of them come first, so Sine, function 0, gets
    // index 3, and asking for flicker 3 alone finds nothing.
    EXPECT_EQ(wave.GetPreset(3, EffectPreset::Functions | EffectPreset::Flickers)->name, "Sine");
    EXPECT_FALSE(wave.GetPreset(3, EffectPreset::Flickers));
    EXPECT_EQ(FindEffectType(EffectType::Position)->FindDescriptor(Apply), nullptr);
}
}  // namespace
