/*
 * Edits effects the way an operator does, by keys, wheels and macros, and checks the soft key
 * labels, the stored parameters and the light that comes out. Press feeds keys to the command line
 * and lets time go by; Labels and Encoders join what the display shows into one string, so that
 * one comparison covers a whole page. The Effects key turns pages, so what is expected depends on
 * the presses before it.
 */
#include "RunningEffects.h"
#include "programming/SessionClass.h"

namespace {
using namespace Fx;

struct EffectEditingTest : RunningEffects {
    static SessionClass& console() { return *ConsoleSession(); }
    static CmdLineClass& line() { return console().GetProgrammer().commandLine; }
    // Each key is released before the 600 ms pass, so none is still held when the next one comes.
    void Press(std::initializer_list<Key> keys) {
        for (const Key key : keys) {
            line().ProcessKey(key);
            line().ProcessKey({key, KeyEvent::Release});
            Pass(600ms);
        }
    }
    static std::string Labels(SoftKeysClass::Row row, std::initializer_list<int> keys) {
        QStringList labels;
        for (const int key : keys) labels += console().softKeys.GetKeyLabel(row, key);
        return labels.join('|').toStdString();
    }
    static std::string Encoders() { return Labels(SoftKeysClass::Upper, {0, 1, 2, 3, 9}); }
};

TEST_F(EffectEditingTest, KeysTurnPagesAndTypeValues) {
    Press({Key::Effects});
    EXPECT_FALSE(console().IsEffectEditActive());
    EffectsClass& wave = Start(EffectType::WaveFunction, "1/4");
    EffectsClass& strobe = Start(EffectType::Strobe, "5");
    Press({Key::Effects});
    EXPECT_EQ(Encoders(), "Rate 100%|Size 100%|Offset 0°|Repeat 1x|Effects [1 of 2]");
    EXPECT_EQ(Labels(SoftKeysClass::Lower, {0, 1, 4, 6, 11}), "Function Sine||Cycle Rate|Idle None|Up-Fade 0s");

    // The second soft key picks Size and the digits add its value to the line, which waits for
    // Enter.
    Press({Key::UpperSoftKey1 + 1, Key::Digit0 + 4, Key::Digit0});
    EXPECT_THAT(line().GetText().toStdString(), testing::HasSubstr("Size 40"));
    Press({Key::Enter});
    Press({Key::LowerSoftKey1 + 11, Key::Digit0 + 1, Key::Point, Key::Digit0 + 5, Key::Enter});
    Pass(3s);
    // Percentages are kept in thousandths and times in milliseconds, so 40% is 40000 and 1.5 s is
    // 1500. The strobe keeps its size, since just the effect on display is edited.
    EXPECT_EQ(wave.parameters[Scale], 40000);
    EXPECT_EQ(wave.parameters[UpFade], 1500);
    EXPECT_EQ(strobe.parameters[Scale], 100000);

    // Three presses stay within the pages of the first effect; three more run on into the second.
    Press({Key::Effects, Key::Effects, Key::Effects});
    EXPECT_EQ(Encoders(), "Size Scale|Size 40%|Apply Add Value|Up-Fade 1.5s|Effects [1 of 2]");
    Press({Key::Effects, Key::Effects, Key::Effects});
    EXPECT_EQ(Encoders(), "Rate 100%|Size 100%||Repeat 1x|Effects [2 of 2]");
    Press({Key::ClearLine});
    EXPECT_FALSE(console().IsEffectEditActive());
    EXPECT_THAT(Encoders(), testing::StartsWith("+Patch"));
}

TEST_F(EffectEditingTest, WheelsChangeTheEffectOfACue) {
    SetLevels(1, 100);
    Start(EffectType::Wave, "1");
    Record(*cueListPool->CreateList("Play"), 1).Goto();
    Press({Key::Effects});
    Run("KX.Wheel(2, -30)");
    EXPECT_THAT(WatchRange(230), testing::Pair(30, 100));
    console().TakeKeys();
    Press({Key::EncoderSecondKey1});
    EXPECT_THAT(console().TakeKeys(), testing::Contains(Rate));
    // The wheel took 30 off the size, which lifts the low end to 30. That change lived in the
    // programmer, so clearing it gives the cue its full swing back.
    ClearProgrammer(session());
    EXPECT_THAT(WatchRange(230), testing::Pair(0, 100));
}

TEST_F(EffectEditingTest, AWheelDropsTheOpenLineAndDoesNotPassItOffAsDone) {
    const EffectsClass& wave = Start(EffectType::Wave, "1");
    Press({Key::Effects, Key::Record, Key::Cue, Key::Digit0 + 5});
    Run("KX.Wheel(2, -30) KX.Wheel(2, -10)");
    EXPECT_EQ(line().GetText(), "");
    // Both wheel turns count: 100 - 30 - 10 gives 60%, although the first one already dropped the
    // half typed line.
    EXPECT_EQ(wave.parameters[Scale], 60000);
}

TEST_F(EffectEditingTest, TheLowerKeysOfferThePresetsThatFitTheSelection) {
    const auto offered = [] { return Labels(SoftKeysClass::Lower, {0, 2, 3, 11}); };
    SetLevels(2, 100);
    Run("KX.UIMacro('1{enter}')");
    Press({Key::Effects});
    EXPECT_EQ(offered(), "Twinkle|Random Strobe|Sine|more>");
    Press({Key::LowerSoftKey1 + 3});
    EXPECT_EQ(Encoders(), "Rate 100%|Size 100%|Offset 0°|Repeat 1x|Effects [1 of 1]");
    // Fixture 1 alone was selected, so light 2 must stay at its level.
    EXPECT_THAT(WatchRange(230), testing::Pair(0, 100));
    EXPECT_THAT(WatchRange(230, 2), testing::Pair(100, 100));

    PatchWash();
    Run("KX.UIMacro('201{enter}')");
    Run("KX.SoftkeyPress('S', 9) KX.SoftkeyPress('S', 9)");  // twice, for the session has an effect already
    Press({Key::LowerSoftKey1 + 11});
    EXPECT_EQ(offered(), "Square Wave Bounce|Rainbow Synced|Rainbow Chasing|+more>");
    Press({Key::LowerSoftKey1 + 5});
    EXPECT_EQ(FindRunningEffect(session().currentEffect)->GetTypeName(), "Circle");
    EXPECT_THAT(Encoders(), testing::EndsWith("Effects [2 of 2]"));
}

TEST_F(EffectEditingTest, AChaseWithoutASelectionIsForAllFixtures) {
    CueListClass& list = *cueListPool->CreateList("Steps");
    for (const std::uint32_t fixture : {1, 2}) {
        // Both lights go dark first, so that each cue holds one lit and one dark light and the
        // chase has to show them in turn.
        SetLevels(2, 0);
        SetLevels(fixture, 100, fixture);
        Record(list, static_cast<int>(fixture));
    }
    Press({Key::ChaseEffects});
    EXPECT_EQ(Labels(SoftKeysClass::Lower, {0, 1, 2, 3}), "Cue List Chase|Look Page Chase|Bump Chase|");
    Press({Key::LowerSoftKey1});
    EXPECT_THAT(WatchPatterns(20, 2), testing::HasSubstr("#. .# #."));
}

TEST_F(EffectEditingTest, ReleaseAllEmptiesTheProgrammerAndLeavesTheEffectsOfCues) {
    SetLevels(2, 100);
    Start(EffectType::Wave, "1");
    Record(*cueListPool->CreateList("Play"), 1).Goto();
    Ticks(3);
    Start(EffectType::Wave, "2");
    Run("API.ReleaseAll()");
    Pass(1s);
    // Light 1 still moves by its cue, while light 2 falls back to the steady 100 that the cue
    // recorded.
    EXPECT_THAT(WatchRange(230), testing::Pair(0, 100));
    EXPECT_THAT(WatchRange(230, 2), testing::Pair(100, 100));
}

TEST_F(EffectEditingTest, EncodersKeepWithinBoundsAndFollowTheOptions) {
    EffectsClass& wave = Start(EffectType::WaveFunction, "1");
    const auto turn = [](const EffectsClass& effect, int page, int encoder, int steps, bool isFine = false) {
        AdjustEffectParameter(effect.handle, page, encoder, steps, isFine);
        const auto shown = GetEffectEncoderPages(effect.handle).at(page).encoders.at(encoder);
        return (shown.name + " " + shown.valueText).toStdString();
    };
    // The greatest int must end at the bound instead of overflowing, and lists of options stop at
    // their last entry instead of wrapping.
    EXPECT_EQ(turn(wave, 0, 1, INT32_MAX), "Size 1000%");
    EXPECT_EQ(turn(wave, 1, 0, 99), "Function Variable Slope");
    EXPECT_EQ(turn(wave, 1, 0, -1), "Function Random");
    EXPECT_EQ(turn(wave, 2, 0, 1), "Cycle Time");
    EXPECT_EQ(turn(wave, 2, 1, 3, true), "Time 1.3s");
    EXPECT_EQ(turn(wave, 2, 0, 2), "Cycle Random Time");
    // The encoder that set Time now sets Max: what it adjusts follows from the option chosen
    // beside it.
    EXPECT_EQ(turn(wave, 2, 1, 1, true), "Max 5s");
    EXPECT_EQ(wave.parameters[TimeMin], 2000);

    cueListPool->CreateList("Act One");
    cueListPool->CreateList("Act Two");
    const EffectsClass& chase = Start(EffectType::Chase, "1", {{Source, FromCueList}});
    EXPECT_EQ(turn(chase, 0, 0, 1), "Cue List ActTwo");
    EXPECT_EQ(turn(chase, 0, 0, -5), "Cue List ActOne");
}
}  // namespace
