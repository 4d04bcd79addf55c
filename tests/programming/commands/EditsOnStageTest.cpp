/*
 * Records, updates and deletes cues, looks and palettes while they play, and checks that light,
 * colours and effects on stage carry on as expected. Tests build a small show by keys, bring an
 * item on stage, empty the programmer where the item alone is to be seen, then edit and look
 * again. Since fades and effects need time, the helpers let the show run between an action and a
 * reading.
 */
#include <random>

#include "effects/EffectOperations.h"
#include "effects/EffectsClass.h"
#include "playback/undo/UndoHistory.h"
#include "programming/TypingOperator.h"

namespace {
/// Cues and looks are edited while the show plays.
class EditsOnStageTest : public TypingOperator {
  protected:
    /// The list stands in cue 2 of three, each of which brings up one fixture.
    void StandInSecondCue() {
        // Cue 1 tracks into cue 2, so after the Goto the stage shows 10, 20 and 0. The programmer
        // is emptied first, or its own levels would still be on stage.
        Type("1 At 10 Enter Record Cue 1 Enter 2 At 20 Enter Record Cue 2 Enter 3 At 30 Enter Record Cue 3 Enter");
        LetGo();
        Type("Goto 2 At 0 Enter");
    }
    void StartWave(const std::string& fixtures) {
        Type(fixtures + " At 100 Enter");
        StartEffectOnSelection(session().state, EffectType::Wave, intensityId);
        Pass(0ms);
    }
    bool IsMoving(std::uint32_t fixture) {
        // Fades get two seconds to end, so that a difference over the next half second comes from
        // an effect. Each call thus moves the show on by 2.5 seconds.
        Pass(2s);
        const std::int32_t before = Value(fixture);
        Pass(500ms);
        return Value(fixture) != before;
    }
};
}  // namespace

TEST_F(EditsOnStageTest, TheStageShowsARecordingAtOnceAndAfterAGoto) {
    const struct {
        const char* keys;
        std::vector<int> stage;
        std::vector<int> afterGoto;
    } cases[] = {
        {"2 At 70 Enter Record 2 Enter Enter", {10, 70, 0}, {10, 70, 0}},
        {"2 At 70 Enter Record Delta 2 Record Enter", {10, 70, 0}, {10, 70, 0}},
        {"1 At 70 Enter Record Delta 1 Record Enter", {70, 20, 0}, {70, 20, 0}},  // merged into an earlier cue
        {"2 At 70 Enter Update Enter", {10, 70, 0}, {10, 70, 0}},
        {"1 At 70 Enter Update 1 Enter", {70, 20, 0}, {70, 20, 0}},
        {"2 At 70 Enter Update 3 Enter", {10, 20, 0}, {10, 20, 0}},
        {"2 At 70 Enter Cue 2 Record Enter", {10, 70, 0}, {10, 70, 0}},
        {"2 At 70 Enter Cue 2 Update Enter", {10, 70, 0}, {10, 70, 0}},
        {"2 At 70 Enter Record 2 Thru 4 Replace Enter", {10, 70, 0}, {10, 70, 0}},
        {"2 At 70 Enter Update Enter Undo Update Enter", {10, 20, 0}, {10, 20, 0}},
    };
    // Each row begins in a new show. Update 3 leaves the stage at 10, 20 and 0, because the change
    // goes to a cue that is not playing.
    for (const auto& [keys, stage, afterGoto] : cases) {
        NewShow();
        StandInSecondCue();
        Type(keys);
        // Without this the programmer would still hold the 70 percent, and the stage would not
        // tell what the cue recorded.
        LetGo();
        EXPECT_EQ(Stage(), stage) << keys;
        Type("Goto 2 At 0 Enter");
        EXPECT_EQ(Stage(), afterGoto) << keys;
    }
}

TEST_F(EditsOnStageTest, TheEffectsOfCuesAndLooksRunOnThroughAnyRecording) {
    for (const char* const keys :
         {"Record 2 Enter", "Record 1 Record Enter", "Update Enter", "Cue 2 Record", "Cue 1 Update Enter",
          "Load Look 2 Enter Update", "Record Look 3 Enter", "Mark 5 Enter"}) {
        for (const Handle buffer : {liveBuffer, blindBuffer}) {
            NewShow();
            Type("7 At 70 Enter Record Look 2 Enter Undo Undo Undo");
            StartWave("2");
            Type("Record Look 1 Enter Undo Undo Undo");
            // From here fixture 1 waves by cue 1 and fixture 2 by look 1, so a recording that
            // disturbs either owner shows on one of the two.
            StartWave("1");
            Type("Record 1 Enter Goto 1 At 0 Enter Goto Look 1 Enter");
            ASSERT_TRUE(IsMoving(1) && IsMoving(2));
            session().state.currentBuffer = buffer;
            Type("5 At 50 Enter");
            Type(keys);
            EXPECT_TRUE(IsMoving(1)) << keys << (buffer == liveBuffer ? "" : ", blind");
            EXPECT_TRUE(IsMoving(2)) << keys << (buffer == liveBuffer ? "" : ", blind");
            session().state.currentBuffer = liveBuffer;
        }
    }
}

TEST_F(EditsOnStageTest, ARecordedEffectGoesOnInItsCue) {
    StartWave("1");
    Type("Record 1 Enter");
    EXPECT_TRUE(IsMoving(1));
    StartWave("2");
    Type("Update Enter");
    EXPECT_TRUE(IsMoving(1));
    EXPECT_TRUE(IsMoving(2));
    Type("3 At 30 Enter Record 2 Enter");
    EXPECT_TRUE(IsMoving(1));
    EXPECT_TRUE(IsMoving(2));
    // The jump goes from 0 straight to 2, so the wave does not pass through cue 1 and has to
    // arrive by tracking.
    Type("Goto 0 At 0 Enter Goto 2 At 0 Enter");
    EXPECT_TRUE(IsMoving(1)) << "it tracks, whatever level it had while the next cue was recorded";
}

TEST_F(EditsOnStageTest, AnUndoneEffectGoesOnUntilItIsReleased) {
    Type("3 At 30 Enter Record 1 Enter");
    for (const char* const keys : {"Record 5 Enter Undo Record Enter", "Update Enter Undo Update Enter"}) {
        StartWave("1");
        Type(keys);
        EXPECT_TRUE(IsMoving(1)) << keys;
        EXPECT_EQ(Value(3), 30000);
        // The undo took the wave out of the cue again, so emptying the programmer takes away what
        // kept it running, and the light falls to 0.
        EmptyProgrammer(session().state);
        EXPECT_FALSE(IsMoving(1)) << keys;
        EXPECT_EQ(Value(1), 0) << keys;
        EXPECT_TRUE(effectPool->runningEffects.empty()) << keys;
    }
}

TEST_F(EditsOnStageTest, AnEffectThatAMemoryLosesGoesOnUntilItIsReleased) {
    StartWave("1");
    Type("Record Look 1 Enter Undo Undo Undo Goto Look 1 Enter");
    EmptyProgrammer(session().state);
    ASSERT_TRUE(IsMoving(1));
    Type("2 At 50 Enter");
    int before = Value(1);
    Type("Record Look 1 Enter Enter");
    for (int tick = 0; tick < 100; ++tick) {
        Tick();
        // exchange() hands out the level of the tick before and stores the new one, so each tick
        // is measured against the last; a step above 10000, which is 10 percent, counts as a jump.
        EXPECT_LE(std::abs(Value(1) - std::exchange(before, Value(1))), 10000);
    }
    EXPECT_TRUE(IsMoving(1));
    // The look has lost the effect though the light still moves; the wave runs on until the
    // programmer is emptied.
    EXPECT_EQ(page().GetItem(0)->effects.RowCount(), 0);
    EmptyProgrammer(session().state);
    EXPECT_FALSE(IsMoving(1));
}

TEST_F(EditsOnStageTest, ALightThatAnotherMemoryKeepsStillStaysStillWhenOneLosesItsEffect) {
    StartWave("1");
    Type("Record Look 1 Enter Undo Undo Undo 1 At 80 Enter Record Look 2 Enter Undo Undo Undo");
    // With look 1 at half and look 2 at full, fixture 1 stands at the 80 percent of look 2 and the
    // wave does not show. When look 1 loses the wave, it must not come through either.
    page().GetItem(0)->FadeLevel(50000, 0);
    page().GetItem(1)->FadeLevel(fullLevel, 0);
    ASSERT_FALSE(IsMoving(1));
    Type("2 At 50 Enter Record Look 1 Enter Enter");
    EXPECT_FALSE(IsMoving(1));
    EXPECT_EQ(Value(1), 80000);
}

TEST_F(EditsOnStageTest, AnUpdatedEffectTakesThePlaceOfTheOneBefore) {
    const auto setRate = [](int percent) {
        effectPool->Find(effectPool->runningEffects.back())->SetParameter(Fx::Rate, percent * 1000);
    };
    const auto rates = [] {
        std::vector<int> percents;
        for (const Handle effect : effectPool->runningEffects) {
            percents.push_back(effectPool->Find(effect)->parameters[Fx::Rate] / 1000);
        }
        return percents;
    };
    StartWave("1");
    Type("Record 1 Enter Record 2 Enter");
    // The second update must replace the effect of the first: cue 2 keeps one row, at 300, and cue
    // 1 stays at the 100 it was recorded with.
    for (const int percent : {200, 300}) {
        setRate(percent);
        Type("Update Enter");
    }
    EXPECT_EQ(cue(2).effects.RowCount(), 1);
    // In one moment with the next cue the wave would go on there, and take its rate on in the cue's time.
    Type("Goto 0 At 0 Enter");
    Type("Goto 1 At 0 Enter");
    EXPECT_EQ(rates(), std::vector{100});
    Type("Goto 2 At 0 Enter");
    // The rate fades in the cue's time, so 300 is read when that has passed.
    Pass(std::chrono::milliseconds(cue(2).totalTime));
    EXPECT_EQ(rates(), std::vector{300});

    Type("Goto 0 At 0 Enter");
    StartWave("1");
    Type("Record Look 1 Enter Goto Look 1 Enter");
    StartWave("1");
    setRate(50);
    Type("Update Look 1 Enter");
    EmptyProgrammer(session().state);
    EXPECT_EQ(page().GetItem(0)->effects.RowCount(), 1);
    EXPECT_TRUE(IsMoving(1));
    EXPECT_EQ(rates(), std::vector{50});
}

TEST_F(EditsOnStageTest, OfARecordedRangeOnlyTheLastCueIsPlayed) {
    for (const char* const keys : {"Record 1 Thru 3 Replace Enter", "Cue 1 Thru 3 Record Enter"}) {
        NewShow();
        StandInSecondCue();
        // Set after the cues were built and played, so that the text collects just what the keys
        // run; "3" means that cue 3 alone ran its macro.
        Run("played = ''");
        for (const int n : {1, 2, 3}) cue(n).cueMacro.script = QString("played = played .. %1").arg(n);
        Type(keys);
        EXPECT_EQ(Run("print(played)"), Run("print('3')")) << keys;
    }
}

TEST_F(EditsOnStageTest, NoEffectOutlivesItsOwnerWhateverIsTyped) {
    constexpr EffectType types[] = {EffectType::Wave, EffectType::Marquee, EffectType::Chase, EffectType::BumpChase};
    // clang-format off
    constexpr const char* lines[] = {
        "# At 80 Enter", "# Thru # At 40 Enter", "Go", "Goto # Enter", "Goto 0 Enter", "Goto Look # Enter",
        "Record # Enter Enter", "Record # Record Enter", "Record Delta # CueOnly Enter Enter", "Cue # Thru # Record Enter",
        "Record Look # Enter Enter", "Update", "Update Enter", "Update Look # Enter Enter", "Load # Enter",
        "Load Look # Enter", "Delete # Enter Enter", "Delete Look # Enter Enter", "Undo Delete Enter", "Undo Record Enter",
        "Undo Undo",
    };
    // clang-format on
    for (unsigned seed = 1; seed <= 20; ++seed) {
        NewShow();
        std::mt19937 random(seed);
        for (int step = 0; step < 50; ++step) {
            std::string keys = lines[random() % std::size(lines)];
            // Each # draws its own number from 1 to 3, so a range may also run backwards, as in 3
            // Thru 1.
            for (char& c : keys) c = c == '#' ? static_cast<char>('1' + random() % 3) : c;
            Type(keys);
            // Drops whatever is unfinished, or it would run into the next line of keys.
            line().Clear();
            if (random() % 3 == 0) StartEffectOnSelection(session().state, types[random() % 4], intensityId);
        }
        // Programmer, cue list, undo records and looks are emptied in turn, so that none of them
        // holds on to an effect; the three seconds after that let the last fades end.
        EmptyProgrammer(session().state);
        list().Release(0);
        for (auto& [owner, record] : cuePool->undoHistory().records) record.Clear();
        Pass(0ms);
        for (int i = 0; i < page().GetItemCount(); ++i) page().GetItem(i)->FadeLevel(0, 0);
        Pass(3s);
        EXPECT_EQ(Stage(), std::vector(3, 0)) << "seed " << seed;
        EXPECT_THAT(effectPool->runningEffects, testing::IsEmpty()) << "seed " << seed;
        effectPool->ForEach([&](const EffectsClass& effect) {
            EXPECT_TRUE(effect.isFree || FindRunItem(effect.parentItem) != nullptr) << "seed " << seed;
        });
    }
}

TEST_F(EditsOnStageTest, ANewCueOfChangesBringsUpNothing) {
    StandInSecondCue();
    Type("4 At 40 Enter Cue 8 Update Enter");
    EXPECT_EQ(Numbers(list()), "1 2 3 8");
    EXPECT_EQ(Stage(4), (std::vector{10, 20, 0, 40})) << "cue 8 holds the light of cue 3 too";
}

TEST_F(EditsOnStageTest, EveryLightKeepsItsColourWhenPalettesAreRecorded) {
    const auto setColour = [this](const std::string& lights, const std::string& colour) {
        // The letters a, b and c follow the digits: "100" sets a to 100 and b and c to 0. An empty
        // text sets nothing and just lets a second pass.
        for (std::size_t i = 0; i < colour.size(); ++i) {
            const std::string part(1, static_cast<char>('a' + i));
            Run("KX.AttributeSetValue('" + lights + "','color " + part + "'," + (colour[i] == '1' ? "100" : "0") + ")");
        }
        Pass(1s);
    };
    const auto shown = [] {
        std::string colours;
        for (const char* const light : {"1", "2"}) {
            for (const char part : {'a', 'b', 'c'}) {
                const std::string attribute = std::string("'color ") + part + "'";
                const std::string level =
                    Run("print(KX.AttributeGetValue('live'," + std::string(light) + "," + attribute + ",'+V'))");
                // 100 is tried before 0, and a level between them becomes a question mark, so a
                // half faded colour cannot pass as either.
                colours += level.starts_with("100") ? '1' : level.starts_with("0") ? '0' : '?';
            }
        }
        return colours.insert(3, " ");
    };
    const struct {
        const char* name;
        const char* palette;  ///< red, green and blue of both lights, which are on stage in a cue with that palette
        const char* hand;     ///< what light 1 is given then
        std::vector<const char*> keys;
        const char* colours;
        const char* played;  ///< when the cue is played again
    } cases[] = {
        {"replaced for one light", "100", "111", {"Record Color 1 Enter Enter"}, "111 100", "111 100"},
        {"made of each other",
         "100",
         "",
         {"1 At Color 1 Enter Record Color 2 Enter Record Color 1 Enter Enter"},
         "100 100",
         "100 100"},
        {"for the cue, behind a palette that was undone",
         "100",
         "010",
         {"Record Color 1 Enter Enter", "Undo Record Enter", "Update Enter"},
         "010 100",
         "010 100"},
        {"behind an update that was undone",
         "011",
         "100",
         {"Update Enter", "Undo Record Enter", "Record Color 2 Enter"},
         "100 011",
         "011 011"},
    };
    for (const auto& [name, palette, hand, keys, colours, played] : cases) {
        NewShow();
        Run("for n = 1, 2 do KX.SetFixtureType(n, 'Generic', 'Moving Wash', '8 bit') KX.PatchFixture(n, 101 + n * 40) "
            "end");
        Type("1 Thru 2 At 100 Enter");
        setColour("1/2", palette);
        Type("Record Color 1 Enter Record Cue 1 Enter");
        LetGo();
        setColour("1", hand);
        for (const char* const step : keys) {
            Type(step);
            Pass(1s);
        }
        EXPECT_EQ(shown(), colours) << name;
        LetGo();
        Type("Goto 0 At 0 Enter Goto 1 At 0 Enter");
        // Played again, the cue shows what it holds without the programmer. In the last case the
        // 100 was kept in palette 2 alone, so light 1 goes back to 011.
        EXPECT_EQ(shown(), played) << name << ", played again";
    }
}

TEST_F(EditsOnStageTest, ACueKeepsWhatItsPaletteHasNoMore) {
    const auto hold = [this](const char* attribute, const char* level) {
        Run("KX.AttributeSetValue('1','" + std::string(attribute) + "'," + level + ")");
        Pass(1s);
    };
    const auto shown = [] {
        return std::pair(std::stoi(Run("print(KX.AttributeGetValue('live',1,'zoom','+V'))")),
                         std::stoi(Run("print(KX.AttributeGetValue('live',1,'strobe','+V'))")));
    };
    Run("KX.SetFixtureType(1,'Generic','Moving Wash','8 bit') KX.PatchFixture(1,101)");
    Type("1 At 100 Enter");
    hold("zoom", "80");
    hold("strobe", "60");
    Run("KX.RecordLook('Other',1)");
    Type("Record Cue 1 Enter");
    LetGo();
    hold("zoom", "10");
    // Recorded again with zoom 10 alone, the palette loses the strobe; the cue then takes zoom 10
    // from the palette and keeps its own strobe of 60.
    Run("KX.RecordLook('Other',1)");
    LetGo();
    const auto playAgain = [this] {
        // The list is released and given five seconds, so that the values are brought up anew by
        // the cue instead of staying from before.
        Run("KX.CueListRelease('Playlist 1')");
        Pass(5s);
        Type("Goto 1 At 0 Enter");
        Pass(1s);
    };
    playAgain();
    EXPECT_EQ(shown(), std::pair(10, 60)) << "the zoom follows the palette";
    Type("Undo Record Enter");
    LetGo();
    playAgain();
    EXPECT_EQ(shown(), std::pair(80, 60));
    Type("1");
    Press(Key::Knockout);
    Type("Enter");
    // Merged like this, the palette has nothing left for fixture 1, so the cue falls back on its
    // own 80 and 60.
    Run("KX.RecordLook('Other',1,'merge')");
    LetGo();
    playAgain();
    EXPECT_EQ(shown(), std::pair(80, 60)) << "the light was knocked out of the palette alone";
}
