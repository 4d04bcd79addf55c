/*
 * Plays looks over running cues and compares what the lamps show. Most tests set up a cue, add
 * looks with AddLook(), move them with Fade() and read the levels after the ticks that carry them
 * out; others go through bump buttons, page masters, DMX inputs and changes of a fixture's type.
 * Macros don't really run: the constructor puts a recorder in the place of runStoredMacro and the
 * destructor an empty function, so the texts in "ran" belong to one test. Levels are given in
 * percent here and in thousandths of a percent in the classes.
 */
#include "library/LibrarySupport.h"
#include "outputs/StreamingDevicesClass.h"
#include "outputs/protocols/NetworkSupervisorThread.h"
#include "playback/PlaybackTick.h"
#include "playback/RunningCues.h"
#include "playback/rooms/MemoryControl.h"
#include "playback/undo/Undo.h"
#include "values/FixtureClass.h"
#include "values/IntensityCommands.h"

namespace {
using testing::ElementsAre;
using testing::SizeIs;

struct LookPlaybackTest : RunningCuesTest {
    LookPlaybackTest() {
        runStoredMacro = [](const StoredMacroClass& macro, Handle) { ran.push_back(macro.message.toStdString()); };
        // The list is static, since the recorder captures nothing, and so it outlives a test and
        // has to be emptied.
        ran.clear();
    }
    ~LookPlaybackTest() override {
        runStoredMacro = [](const StoredMacroClass&, Handle) {};
    }

    LookClass& AddLook(int number, LookType type, const Values& values) {
        LookClass& look = *page.FindOrCreateItem(number * 1000);
        look.SetType(type);
        RowTableClass table = RowTableClass::RangeList(1);
        for (const auto& [attribute, value] : values) table.AddToRanges(attribute.value(), std::uint32_t(value));
        look.SetValues(table);
        return look;
    }
    /// A look of dimmers at levels in percent.
    LookClass& AddLook(int number, LookType type, const std::map<std::uint32_t, int>& levels) {
        Values values;
        for (const auto& [fixture, level] : levels) values[Intensity(fixture)] = level * 1000;
        return AddLook(number, type, values);
    }
    /// Moves the look at once, and returns what the dimmers show.
    std::vector<int> Fade(LookClass& look, int percent) {
        look.FadeLevel(percent * 1000, 0);
        Tick(2);
        return Levels();
    }
    /// What ran since the last time.
    static std::vector<std::string> TakeRan() { return std::exchange(ran, {}); }

    LookPageClass& page = *lookPagePool->CreateList("Memories");
    inline static std::vector<std::string> ran;
};
}  // namespace

TEST_F(LookPlaybackTest, LightAddsUpByTheHighestLevelAndAmongPrioritiesTheBestWins) {
    AddCue(1000, {{1, 40}, {2, 40}});
    list.Go(nullptr);
    Pass(1s);
    LookClass& look = AddLook(1, LookType::Additive, {{1, 100}, {3, 50}});
    // The look gives lamp 1 30 %, less than the cue's 40, so the cue shows. Lamp 3 gets 30 % of
    // 50, which is 15.
    EXPECT_THAT(Fade(look, 30), ElementsAre(40, 40, 15, 0));
    // A lower number is more important. With the cue list one higher, the look decides over lamp 1
    // although its 20 % is less light.
    list.priority = look.priority + 1;
    EXPECT_THAT(Fade(look, 20), ElementsAre(20, 40, 10, 0)) << "more important than the cue";
    list.priority = look.priority;
    EXPECT_THAT(Fade(look, 60), ElementsAre(60, 40, 30, 0));
    LookClass& other = AddLook(2, LookType::Additive, {{1, 80}, {3, 40}});
    EXPECT_THAT(Fade(other, 100), ElementsAre(80, 40, 40, 0));
    EXPECT_THAT(Fade(look, 0), ElementsAre(80, 40, 40, 0));
    EXPECT_THAT(Fade(other, 0), ElementsAre(40, 40, 0, 0));
    EXPECT_FALSE(look.run.levelFade) << "at nothing it costs nothing";
}

TEST_F(LookPlaybackTest, HoldsLightsDownAndKeepsThemForItself) {
    AddCue(1000, {{1, 80}, {2, 80}});
    list.Go(nullptr);
    Pass(1s);
    // The 0 is not a level to go to: the look's own level scales the lamps that it names. At 50
    // the cue's 80 % becomes 40.
    LookClass& submaster = AddLook(1, LookType::Inhibitive, {{1, 0}});
    Tick();
    EXPECT_EQ(submaster.GetLevel(), full) << "a master rests at full";
    EXPECT_THAT(Fade(submaster, 50), ElementsAre(40, 80, 0, 0));
    EXPECT_THAT(Fade(submaster, 0), ElementsAre(0, 80, 0, 0));
    EXPECT_THAT(Fade(submaster, 100), ElementsAre(80, 80, 0, 0));
    // Back at full a submaster has no effect, and the lamp no longer lists it among its masters.
    EXPECT_TRUE(attributePool->Find(Intensity(1))->looks->masters.IsEmpty());

    LookClass& exclusive = AddLook(2, LookType::Exclusive, {{2, 100}});
    Tick();
    // The exclusive look is still at 0, and the cue's 80 % no longer reaches lamp 2.
    EXPECT_THAT(Levels(), ElementsAre(80, 0, 0, 0)) << "only this look lights the lamp";
    EXPECT_THAT(Fade(exclusive, 30), ElementsAre(80, 30, 0, 0));
    // Deleting the look gives the lamp back to the cue.
    page.DeleteLook(nullptr, exclusive.position);
    Tick();
    EXPECT_THAT(Levels(), ElementsAre(80, 80, 0, 0));
}

TEST_F(LookPlaybackTest, OtherValuesCrossOverWithTheLevelThereAndBack) {
    AttributeClass& zoom = Attribute(zoomId, 1);
    AddCue(list, 1000, {{Intensity(1), full}, {zoom.handle, 20000}});
    list.Go(nullptr);
    Pass(1s);
    LookClass& look = AddLook(1, LookType::Additive, Values{{zoom.handle, 80000}});
    constexpr struct {
        int mode;
        // The cue has 20 and the look 80. Mode 0 crosses with the level: at 75 it is 20 + 0.75 *
        // 60 = 65. Mode 1 shows 80 as soon as the look is up at all, and mode 2 only at 100.
        std::array<int, 6> values;
    } cases[] = {{0, {50, 65, 50, 56, 80, 20}}, {1, {80, 80, 80, 80, 80, 20}}, {2, {20, 20, 20, 20, 80, 20}}};
    for (const auto& [mode, values] : cases) {
        look.groupModes.fill(mode);
        std::array<int, 6> shown{};
        // The levels go up, back and up again, so a value that depended on the way there and not
        // on the level alone would show.
        std::ranges::transform(std::array{50, 75, 50, 60, 100, 0}, shown.begin(), [&](int level) {
            Fade(look, level);
            return zoom.finalValue / 1000;
        });
        EXPECT_EQ(shown, values) << mode;
    }
    LookClass& later = AddLook(2, LookType::Assertive, Values{{zoom.handle, 10000}, {Intensity(1), 30000}});
    Fade(look, 100);
    EXPECT_EQ(Fade(later, 100)[0], 30) << "an assertive look takes light down, too";
    EXPECT_EQ(zoom.finalValue, 10000);
    // The zoom goes back to the look below, which is still at 100, and not to the cue.
    Fade(later, 0);
    EXPECT_EQ(zoom.finalValue, 80000);
}

TEST_F(LookPlaybackTest, OthersTakeALampOverAndGiveItBackWithoutAStep) {
    AddCue(1000, {{1, 80}, {2, 80}});
    list.Go(nullptr);
    Pass(1s);
    Fade(AddLook(1, LookType::Inhibitive, {{1, 0}}), 50);
    Fade(AddLook(2, LookType::Assertive, {{2, 20}}), 50);
    Fade(AddLook(3, LookType::Additive, {{3, 60}}), 100);
    // Half of the cue's 80 under the submaster is 40. Half way from 80 to the assertive look's 20
    // is 50.
    EXPECT_THAT(Levels(), ElementsAre(40, 50, 60, 0));

    FixtureClass& held = *fixturePool->GetFixture(1);
    SetIntensity(session, held, 60000, LevelMode::Absolute, {.fadeMs = 1000});
    EXPECT_LE(FindGreatestStep(1s), 4) << "the submaster doesn't reach the programmer";
    EXPECT_EQ(Level(1), 60);
    // Back under the submaster the lamp returns to 40, over the time given here.
    held.ReleaseManualValues(liveBuffer, 1000, 0);
    EXPECT_LE(FindGreatestStep(1s), 4);
    EXPECT_EQ(Level(1), 40);

    AddLook(4, LookType::Assertive, {{3, 100}}).FadeLevel(full, 1000);
    EXPECT_LE(FindGreatestStep(1s), 4) << "from the light that the other look gives";
    EXPECT_EQ(Level(3), 100);
    // Without the cue the assertive look, still at half, goes from 0 towards 20 and gives lamp 2
    // its 10.
    list.Release(1000);
    EXPECT_LE(FindGreatestStep(1s), 4) << "a cue goes from under a look";
    EXPECT_THAT(Levels(), ElementsAre(0, 10, 100, 0));
}

TEST_F(LookPlaybackTest, ALampThatOnlyAFadingLookLightsLeadsOnFromItsColour) {
    const AttributeClass& zoom = Attribute(zoomId, 1);
    LookClass& going = AddLook(1, LookType::Additive, Values{{Intensity(1), full}, {zoom.handle, 80000}});
    LookClass& other = AddLook(2, LookType::Additive, {{1, 100}});
    const auto findGreatestStep = [&] {
        std::int32_t greatest = 0;
        for (int i = 0; i < 50; ++i) {
            const std::int32_t before = zoom.finalValue;
            Tick();
            greatest = std::max(greatest, std::abs(zoom.finalValue - before));
        }
        return greatest;
    };
    // In the first round the other look already lights the lamp when the fading one comes up, so
    // the zoom crosses over with the level: 80 % of 80000 is 64000. In the second the lamp was
    // dark, and the zoom is at 80000 right away.
    for (const bool wasLit : {true, false}) {
        if (wasLit) Fade(other, 50);
        Fade(going, 80);
        Fade(other, 0);
        const int colour = zoom.finalValue;
        EXPECT_EQ(colour, wasLit ? 64000 : 80000);
        going.FadeLevel(0, 2000);
        Pass(1s);
        // The zoom belongs to a lamp that just gets darker, so it keeps its value. Following the
        // level down would show as a movement.
        EXPECT_EQ(zoom.finalValue, colour) << "as long as nothing else lights the lamp";
        // Turned round on its way out, the look leads the zoom on from where it stands to its own
        // value.
        going.FadeLevel(full, 1000);
        EXPECT_LE(findGreatestStep(), 4000) << wasLit;
        EXPECT_EQ(zoom.finalValue, 80000) << wasLit;
        going.FadeLevel(0, 2000);
        Pass(1s);
        // Now another look lights the lamp while the first goes. That look has no zoom, so the
        // zoom moves back to 0, again without a leap.
        other.FadeLevel(full, 1000);
        EXPECT_LE(findGreatestStep(), 4000) << wasLit;
        EXPECT_EQ(zoom.finalValue, 0) << wasLit;
        Fade(other, 0);
    }
}

TEST_F(LookPlaybackTest, ThePagesMasterScalesItsLooks) {
    LookClass& look = AddLook(1, LookType::Additive, {{1, 100}, {2, 50}});
    Fade(look, 80);
    page.FadeMaster(50000, 1000);
    Pass(1s);
    // Level and master multiply: 80 % at half master is 40, and lamp 2 has half of that.
    EXPECT_THAT(Levels(), ElementsAre(40, 20, 0, 0));
    page.FadeMaster(full, 0);
    Tick();
    EXPECT_THAT(Levels(), ElementsAre(80, 40, 0, 0));

    AddCue(1000, {{3, 60}, {4, 60}});
    list.Go(nullptr);
    Pass(1s);
    LookClass& assertive = AddLook(2, LookType::Assertive, {{3, 100}, {4, 20}});
    // For an assertive look the master works like its level: at 50 the lamps are half way between
    // the cue's 60 and the look's 100 and 20, which is 80 and 40.
    for (const auto& [master, levels] : {std::pair{100, std::pair(100, 20)}, {50, {80, 40}}, {0, {60, 60}}}) {
        page.FadeMaster(master * 1000, 0);
        Fade(assertive, 100);
        EXPECT_EQ(std::pair(Level(3), Level(4)), levels) << "at " << master << " it gives the rest back to the cue";
    }
    Fade(assertive, 0);
    list.Release(0);
    page.FadeMaster(full, 0);
    Tick();

    // A wall station's slider may be out in one tick and back in the next.
    Pass(100ms);
    // The look itself stays at 80 all the time, so its light has to be back as soon as the master
    // is.
    for (const int master : {0, full}) {
        page.FadeMaster(master, 0);
        Tick();
    }
    EXPECT_THAT(Levels(), ElementsAre(80, 40, 0, 0));
}

TEST_F(LookPlaybackTest, ChannelsAndScenesPlayTheirFixtures) {
    // These pages have fixed handles, and their looks get no values: the look with number 1000
    // plays fixture 1.
    const auto add = [](Handle handle) {
        LookPageClass* const fixed = lookPagePool->CreateList("", handle);
        fixed->systemPage = true;
        fixed->FindOrCreateItem(1000)->SetType(LookType::Additive);
        return fixed;
    };
    LookPageClass* const channels = add(channelLookPage);
    LookPageClass* const a = add(firstSceneLookPage);
    LookPageClass* const b = add(Handle(firstSceneLookPage.value() + 1));
    a->FadeMaster(60000, 0);
    b->FadeMaster(40000, 0);
    // The master of 60 is applied twice, 0.6 * 0.6 = 36 %.
    EXPECT_EQ(Fade(*a->GetItem(0), 100)[0], 36);
    // The two scenes add up: 0.4 * 0.5 * 0.4 gives 8 %, on top of the 36 of the first.
    EXPECT_EQ(Fade(*b->GetItem(0), 50)[0], 44);
    b->FadeMaster(0, 0);
    Tick();
    EXPECT_EQ(Level(1), 36);
    channels->FadeMaster(50000, 0);
    // The channel would give 0.5 * 0.5 = 25 %. Against the scenes the higher level counts, so 36
    // stays until the master at 90 gives 81.
    EXPECT_EQ(Fade(*channels->GetItem(0), 100)[0], 36);
    channels->FadeMaster(90000, 0);
    Tick();
    EXPECT_EQ(Level(1), 81) << "its master counts twice";
}

TEST_F(LookPlaybackTest, FadesInItsOwnTimes) {
    LookClass& look = AddLook(1, LookType::Additive, {{1, 100}});
    look.upTime = 4000;
    look.downTime = 1000;
    look.FadeLevel(50000);
    // The times of a look are for the whole range, so half the range takes half of the 4000 ms.
    // The way down from 50 likewise takes 500 of 1000 ms.
    EXPECT_EQ(look.run.levelFade->movement.fadeMs, 2000);
    Pass(1s);
    EXPECT_NEAR(Level(1), 26, 1);
    Pass(1s);
    EXPECT_EQ(Level(1), 50);
    look.FadeLevel(0);
    EXPECT_EQ(look.run.levelFade->movement.fadeMs, 500);
    Pass(500ms);
    EXPECT_EQ(Level(1), 0);
    // A look that has come to rest at 0 keeps no fade.
    EXPECT_FALSE(look.run.levelFade);
}

TEST_F(LookPlaybackTest, AButtonPressedAgainOnItsWayOutLeadsOn) {
    LookClass& look = AddLook(1, LookType::Additive, {{1, 100}});
    look.bumpOnTime = look.bumpOffTime = 2000;
    look.Bump(true);
    Pass(2s);
    look.Bump(false);
    Pass(1s);
    look.FadeLevel(80000, 0);
    Tick();
    const int level = Level(1);
    // Half way through the 2000 ms the light is half way between the button's 100 and the fader's
    // 80.
    EXPECT_NEAR(level, 90, 2);
    look.Bump(true);
    Tick(2);
    // The button goes on from the light that is there, and starts neither at 0 nor at the fader's
    // level.
    EXPECT_NEAR(Level(1), level, 4);
}

TEST_F(LookPlaybackTest, AButtonLetGoOnItsWayInGoesOnWhileItsEndWaits) {
    LookClass& look = AddLook(1, LookType::Additive, {{1, 100}});
    look.bumpMode = BumpMode::TimedMomentary;
    look.bumpOnTime = look.bumpOffTime = 4000;
    look.bumpOffWait = 1000;
    look.Bump(true);
    Pass(1500ms);
    // Let go after 1500 of 4000 ms, at about 38 %. The end waits another 1000 ms and the light
    // rises on meanwhile: after 900 ms, 2400 in all, it is at 60.
    look.Bump(false);
    EXPECT_LE(FindGreatestStep(900ms), 2);
    EXPECT_NEAR(Level(1), 60, 3);
    EXPECT_LE(FindGreatestStep(4s), 2);
    EXPECT_EQ(Level(1), 0);
}

TEST_F(LookPlaybackTest, AFaderPicksTheLevelUpWhereItMeetsIt) {
    LookClass& look = AddLook(1, LookType::Additive, {{1, 100}});
    look.FadeLevel(60000, 0);
    const auto move = [&](int percent) {
        // The last argument says that the level comes from a fader that may stand elsewhere. It
        // moves the look only once it has met the look's level.
        look.FadeLevel(percent * 1000, 0, 0, true);
        Tick();
        return Level(1);
    };
    // The fader at 30 hasn't met the level of 60. The move from 30 to 62 passes it, and from then
    // on the look follows.
    EXPECT_EQ(move(30), 60);
    EXPECT_EQ(move(62), 62);
    EXPECT_EQ(move(30), 30);
    // Raised by other means to 80 and then lowered to 10, the look stops at the 30 where the fader
    // stands.
    look.FadeLevel(80000, 0);
    EXPECT_EQ(Fade(look, 10)[0], 30) << "not below the fader";
    EXPECT_EQ(move(0), 0);
    // Moved away from the fader again, the look has to be met anew, so 5 does nothing.
    EXPECT_EQ(Fade(look, 80)[0], 80);
    EXPECT_EQ(move(5), 80) << "also after the look was off";

    Fade(look, 100);
    LookClass& submaster = AddLook(2, LookType::Inhibitive, {{1, 0}});
    // A submaster nobody has moved is at full. The fader at 100 meets it at once and 40 is
    // followed.
    for (const int percent : {100, 40}) {
        submaster.FadeLevel(percent * 1000, 0, 0, true);
        Tick();
        EXPECT_EQ(Level(1), percent) << "a master at rest is met at full";
    }
}

TEST_F(LookPlaybackTest, EveryButtonDoesWhatItsModeSays) {
    LookClass& look = AddLook(1, LookType::Additive, {{1, 100}});
    look.bumpLevel = 90000;
    // Trigger 1 runs a macro when the button goes on, and 0 when it goes off.
    for (const int on : {0, 1})
        look.buttonMacros.push_back({0, on, {.message = on ? "on" : "off", .script = {}, .steps = {}}});
    using enum BumpMode;
    // Pressed and released, twice.
    const struct {
        BumpMode mode;
        bool isShifted;
        std::vector<int> levels;
        std::vector<std::string> macros;
    } cases[] = {
        {BumpMomentary, false, {90, 0, 90, 0}, {"on", "off", "on", "off"}},
        {BumpMomentary, true, {90, 90, 0, 0}, {"on", "off"}},
        {Disabled, false, {0, 0, 0, 0}, {}},
        {BumpToggle, false, {90, 90, 0, 0}, {"on", "off"}},
        {BumpToggle, true, {90, 0, 90, 0}, {"on", "off", "on", "off"}},
        {BumpRadio, true, {90, 90, 0, 0}, {"on", "off"}},
        {ActionMomentary, false, {0, 0, 0, 0}, {"on", "off", "on", "off"}},
        {ActionMomentary, true, {0, 0, 0, 0}, {"on", "off"}},
        {ActionToggle, false, {0, 0, 0, 0}, {"on", "off"}},
        {ActionToggle, true, {0, 0, 0, 0}, {"on", "off", "on", "off"}},
        {ActionRadio, true, {0, 0, 0, 0}, {"on", "off"}},
    };
    for (const bool shiftMovesMeanwhile : {false, true}) {
        for (const auto& [mode, isShifted, levels, macros] : cases) {
            look.bumpMode = mode;
            std::vector<int> shown;
            for (const bool isPressed : {true, false, true, false}) {
                // Shift counts at the moment of the press. In the second round it is changed
                // before every release, and the results have to be the same.
                session.isShiftHeld = isShifted != (shiftMovesMeanwhile && !isPressed);
                look.HandleBumpButton(isPressed);
                Tick(2);
                shown.push_back(Level(1));
            }
            EXPECT_EQ(shown, levels) << int(mode) << isShifted << shiftMovesMeanwhile;
            EXPECT_EQ(TakeRan(), macros) << int(mode) << isShifted << shiftMovesMeanwhile;
            // Each case has to end with the button off, since the next one starts with the same
            // look.
            EXPECT_FALSE(look.IsBumped());
        }
    }
    EXPECT_EQ(LastMessage(), "..Off Look 1, Memories");
}

TEST_F(LookPlaybackTest, AButtonThatIsDisabledLetsGo) {
    LookClass& look = AddLook(1, LookType::Additive, {{1, 100}});
    look.SetBumpMode(BumpMode::BumpToggle);
    look.HandleBumpButton(true);
    Tick(2);
    EXPECT_EQ(Level(1), 100);
    // A disabled button could no longer be switched off by pressing it, so changing the mode has
    // to end its bump.
    look.SetBumpMode(BumpMode::Disabled);
    Tick(2);
    EXPECT_EQ(Level(1), 0);
}

TEST_F(LookPlaybackTest, RadioButtonsOfAGroupSwitchEachOtherOff) {
    LookClass& red = AddLook(1, LookType::Additive, {{1, 100}, {4, 20}});
    LookClass& blue = AddLook(2, LookType::Additive, {{2, 100}, {4, 60}});
    LookClass& alone = AddLook(3, LookType::Additive, {{3, 100}});
    // Radio buttons work within one group name, so this look stays on while the other two take
    // turns.
    alone.groupName = "Other";
    for (LookClass* look : {&red, &blue, &alone}) look->bumpMode = BumpMode::BumpRadio;
    const auto press = [&](LookClass& look) {
        look.HandleBumpButton(true);
        look.HandleBumpButton(false);
        Tick(3);
        return Levels();
    };
    EXPECT_THAT(press(red), ElementsAre(100, 0, 0, 20));
    EXPECT_THAT(press(alone), ElementsAre(100, 0, 100, 20));
    // Lamp 4 is in both looks and goes straight from red's 20 to blue's 60.
    EXPECT_THAT(press(blue), ElementsAre(0, 100, 100, 60));
    EXPECT_THAT(press(blue), ElementsAre(0, 100, 100, 60)) << "one of them stays on";
    EXPECT_THAT(press(red), ElementsAre(100, 0, 100, 20));
}

TEST_F(LookPlaybackTest, ATimedBumpEndsByItself) {
    LookClass& look = AddLook(1, LookType::Additive, {{1, 100}});
    look.bumpMode = BumpMode::TimedMomentary;
    look.bumpOnTime = 1000;
    look.bumpOffWait = 2000;
    look.HandleBumpButton(true);
    // Shift that is pressed later has no influence on a bump that already runs.
    session.isShiftHeld = true;
    Pass(500ms);
    EXPECT_NEAR(Level(1), 55, 4);
    // The button is never released. The wait of 2000 ms starts after the 1000 ms of coming up, so
    // at 2.5 s the light is still full and at 3.5 s it is gone.
    Pass(2s);
    EXPECT_EQ(Level(1), 100);
    Pass(1s);
    EXPECT_EQ(Level(1), 0);
}

TEST_F(LookPlaybackTest, MacrosRunWhenTheLevelPassesTheirs) {
    LookClass& look = AddLook(1, LookType::Additive, {{1, 100}});
    const char* const names[] = {"at", "leaves", "rises", "falls", "crosses"};
    // The triggers 2 to 6 stand for the five names in this order, all at a level of 50.
    for (int i = 0; i < 5; ++i)
        look.buttonMacros.push_back({50, i + 2, {.message = names[i], .script = {}, .steps = {}}});
    const auto move = [&](int percent) {
        Fade(look, percent);
        return TakeRan();
    };
    EXPECT_THAT(move(40), ElementsAre());
    EXPECT_THAT(move(60), ElementsAre("rises", "crosses"));
    EXPECT_THAT(move(50), ElementsAre("at", "falls", "crosses"));
    // Within a small distance the level still counts as being at 50, so a move to 51 doesn't leave
    // it.
    EXPECT_THAT(move(51), ElementsAre()) << "a fader hardly ever stands exactly there";
    EXPECT_THAT(move(70), ElementsAre("leaves"));
    // A slow fade stays near 50 for several ticks, and each macro must still run a single time.
    look.FadeLevel(0, 10000);
    Pass(10s);
    EXPECT_THAT(TakeRan(), ElementsAre("at", "falls", "crosses", "leaves")) << "once, not in every tick";

    move(60);
    look.bumpOffTime = 1000;
    look.Bump(true);
    look.Bump(false);
    Tick(2);
    // Drops what the moves up to here have run, so the check below sees the fall alone.
    TakeRan();
    // The fader drops to 0 while the button's light is still going out over 1000 ms. The macros
    // have to notice this under the bump, too.
    look.FadeLevel(0, 0);
    Pass(1s);
    EXPECT_THAT(TakeRan(), testing::IsSupersetOf({"falls", "crosses"})) << "also when the level falls under a bump";
}

TEST_F(LookPlaybackTest, FollowsADmxInput) {
    networkThread = std::make_unique<NetworkSupervisorThread>();
    networkThread->Start();
    DmxInput& input = networkThread->FindDevice(ProtocolType::ArtNet)->input;
    LookClass& look = AddLook(1, LookType::Additive, {{1, 100}});
    look.inputAddress = 0x04000003;
    lookPool->MarkInputsChanged();
    Pass(1s);  // once a second the network learns which inputs matter
    const auto receive = [&](int byte) {
        // Every channel gets the same byte, so the test doesn't depend on how the address is
        // counted. 51 of 255 is 20 %, 204 is 80 %.
        input.Store({0, QByteArray(universeSize, static_cast<char>(byte))});
        dmxInputReceived = true;
        outputDevices->ApplyInput();
        FollowLookInputs();
        Tick(2);
        return Level(1);
    };
    EXPECT_EQ(receive(51), 20);
    EXPECT_THAT(outputDevices->lookInputs, ElementsAre(look.inputAddress));
    Fade(look, 70);
    EXPECT_EQ(receive(51), 70) << "the operator took it up; the input has to meet it";
    // On its way from 20 to 80 the input passes the look's 70 and so takes hold of it again.
    EXPECT_EQ(receive(204), 80);
    look.inputAddress = 0;
    lookPool->MarkInputsChanged();
    // Without an address the look keeps its level, even though the input falls to 0.
    EXPECT_EQ(receive(0), 80);
    networkThread.reset();
}

TEST_F(LookPlaybackTest, BeginsWithWhatStandsAtTheConsolesDmxInput) {
    networkThread = std::make_unique<NetworkSupervisorThread>();
    // The input already has its values before anything refers to it: 102 of 255 is 40 %.
    networkThread->FindDevice(ProtocolType::ConsoleDmx)->input.Store({0, QByteArray(universeSize, 102)});
    LookClass& look = AddLook(1, LookType::Additive, {{1, 100}});
    fixturePool->GetFixture(2)->inputChannel = 0x07000001;
    outputDevices->RebuildInputAttributeTable();
    // The second round has another address, so the look begins with that input anew. The order
    // also leaves the static flag at false.
    for (const bool isTakenUp : {true, false}) {
        MemoryControl::isTakenUp = isTakenUp;
        look.inputAddress = isTakenUp ? 0x07000002 : 0x07000003;
        lookPool->MarkInputsChanged();
        Pass(1s);  // once a second the network learns which inputs matter
        EXPECT_EQ(Level(1), isTakenUp ? 0 : 40);
        EXPECT_EQ(Level(2), 40) << "a light follows at once";
    }
    Fade(look, 0);
    page.DeleteLook(&session, look.position);
    ASSERT_EQ(TakeBack(session, LastEdit::Deletion), UndoResult::Done);
    Pass(1s);
    // The input still stands at 40 %. Taking the deletion back must bring the look back at its
    // level of then, and not start it from the input.
    EXPECT_EQ(Level(1), 0) << "the memory was out when it was deleted";
    networkThread.reset();
}

TEST_F(LookPlaybackTest, ACueStartsInTheTickInWhichAHighlightedLampLosesTheColourOfAMemory) {
    const TestLibrary library(
        "type 5 Generic Wash A\n1 \"Color A\"\n2 \"Color B\"\n3 \"Color C\"\n4 Intensity\n"
        "type 6 Generic Dimmer A\n1 Intensity\n");
    FixtureClass& lamp = *fixturePool->GetFixture(1);
    const auto setType = [&](int number) {
        lamp.libraryType = TestLibrary::Type(number).handle;
        fixturePool->RebuildLibraryAssignments();
    };
    const auto coloured = [](std::int32_t value) {
        Values values{{Intensity(1), full}};
        for (std::uint32_t id = firstColorId; id <= lastColorId; ++id) values[Handle::Attribute(id, 1)] = value;
        return values;
    };
    setType(5);
    AddCue(list, 1000, coloured(20000));
    LookClass& look = AddLook(1, LookType::Assertive, coloured(80000));
    // The plus makes plain function pointers of the two lambdas, since the list needs one type for
    // both. They start the cue in two ways: by Go and by taking over the stage.
    for (const auto start : {+[](CueListClass& cues) { cues.Go(nullptr); },
                             +[](CueListClass& cues) { cues.GetItem(0)->TakeOverStage(); }}) {
        setType(5);
        lamp.isHighlighted = false;
        RequestFullPasses(2);
        Fade(look, 0);
        Fade(look, 100);
        EXPECT_EQ(Attribute(firstColorId, 1).sentValue, 80000);
        lamp.isHighlighted = true;
        RequestFullPasses(2);
        Tick(2);
        // The type changes and the cue starts with no tick between, so one tick has to deal with a
        // highlighted lamp that loses its colours and with the cue that still names them.
        setType(6);
        start(list);
        Tick(2);
        EXPECT_THAT(lamp.attributes, SizeIs(1));
    }
}

TEST_F(LookPlaybackTest, ALampThatGetsItsTypeBackShowsWhatIsUp) {
    const TestLibrary library(
        "type 5 Generic Mover A\n1 Intensity\n2 Pan\n3 Tilt\n4 Zoom\n5 Cyan\n6 Magenta\n7 Yellow\n"
        "type 6 Generic Dimmer A\n1 Intensity\n");
    const auto setType = [&](int number) {
        fixturePool->GetFixture(1)->libraryType = TestLibrary::Type(number).handle;
        StreamingDevicesClass::BindFixtures();
        Tick(2);
    };
    const auto value = [](std::uint32_t id) { return Handle::Attribute(id, 1); };
    const auto shown = [&] {
        std::vector values{Level(1)};
        for (const std::uint32_t id : {panId, tiltId, zoomId, firstColorId, lastColorId}) {
            // The bits that tell the colour model are taken out, so the colours compare as plain
            // levels.
            values.push_back(Attribute(id, 1).sentValue & ~colorModelMask);
        }
        return values;
    };
    setType(5);
    CueListClass& later = *cueListPool->CreateList("Later");
    AddCue(list, 1000,
           {{value(panId), 20000},
            {value(tiltId), 30000},
            {value(zoomId), 10000},
            {value(firstColorId), 0},
            {value(lastColorId), 100000},
            {value(intensityId), 70000},
            {Intensity(3), 10000}});
    AddCue(list, 2000, {{Intensity(2), 50000}});
    AddCue(later, 1000, {{value(panId), 40000}, {value(firstColorId), 100000}, {value(lastColorId), 0}});
    LookClass& look = AddLook(1, LookType::Assertive, Values{{value(zoomId), 60000}});
    // The lamp gets its values from several sources: intensity and tilt from the first list, pan
    // and colours from the later one, and the zoom from the look.
    list.Go(nullptr);
    Pass(1s);
    later.Go(nullptr);
    Pass(1s);
    Fade(look, 100);
    list.Go(nullptr);  // goes on, and leaves the others what they have taken from it
    Pass(1s);
    const std::vector<int> before = shown();
    // The second cue sets lamp 2 alone. Pan stays at the 40000 of the later list and isn't taken
    // back to the first list's 20000.
    EXPECT_THAT(before, ElementsAre(70, 40000, 30000, 60000, 100000, 0));
    setType(6);
    // The dimmer type has nothing but an intensity. The other values leave the lamp, but have to
    // be found again in what is playing when the type comes back.
    EXPECT_EQ(Level(1), 70);
    setType(5);
    EXPECT_EQ(shown(), before);

    fixturePool->Remove(Handle::Fixture(1));  // deleted, and added again
    Tick(2);
    // The fixture comes back under the same handle, so cues and looks refer to it as before, and
    // it has to show the same values without any of them starting again.
    fixturePool->AllocateFixture(Handle::Fixture(1));
    setType(5);
    EXPECT_EQ(shown(), before);
}
