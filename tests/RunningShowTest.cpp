// What must never disturb a show that runs, played through scripts as an operator's tools would.
#include <gmock/gmock.h>

#include "RunningConsole.h"
#include "effects/EffectOperations.h"
#include "effects/EffectsClass.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "playback/recording/Recording.h"

using testing::HasSubstr;

namespace {
// Each test gets a show made in product mode. Every step goes through Do, so a script that prints
// anything, an error text included, fails the test at that step.
struct ShowThatRuns : RunningConsole {
    // The base class has made its show before this flag is set, so a second one is made under it.
    ShowThatRuns() { productMode = true, NewShow(), Pass(0ms); }
    // Runs before the base class closes the show, which therefore happens with the flag already
    // off.
    ~ShowThatRuns() override { productMode = false; }
    /// Runs a script that has nothing to say, and lets time pass.
    void Do(const std::string& script, std::chrono::milliseconds time = 0ms) {
        EXPECT_EQ(Run(script), "") << script;
        // Even 0ms runs ticks for about 66 ms, so the outputs have caught up when Do returns.
        Pass(time);
    }
    // Lamps 101, 102 and 103 start at outputs 201, 211 and 221. The Lua function paint stays
    // defined for later scripts: paint(101, 0, 100, 100) sets color a to 0 and b and c to 100.
    void PatchColourLamps() {
        Do("for n = 101, 103 do KX.SetFixtureType(n, 'Generic', 'LED RGB', '8 bit') KX.PatchFixture(n, 201 + (n - 101) "
           "* 10) end "
           "function paint(n, ...) for i, c in ipairs{'a', 'b', 'c'} do KX.AttributeSetValue(tostring(n), 'color ' .. "
           "c, (select(i, ...))) end end");
    }
    // Outputs count from 1, the levels from 0: Output(5) reads index 4.
    static int Output(std::size_t number) { return outputDevices->GetOutputLevels()[number - 1]; }
    // Items are numbered in thousandths, so look 1 is found as 1000. The page and the look must
    // exist, as neither result is checked for null.
    static LookClass& Look(const QString& page, int number) {
        return *lookPagePool->FindListByName(page)->FindItemByNumber(number * 1000);
    }
    TestFolder folder;
};

TEST_F(ShowThatRuns, FadesEndWithTheAttributesThatANewTypeLacks) {
    Do("KX.SetFixtureType(101, 'Generic', 'Moving Spot', '16 bit') KX.PatchFixture(101, 201)");
    Do("KX.AttributeFade(101, 'pan', 90, 5) KX.AttributeFade(101, 'tilt', 45, 5)", 1s);
    EXPECT_EQ(fadePool->activeCount(), 2);
    Do("KX.SetFixtureType(101, 'Generic', 'LED RGB', '8 bit')");
    // Only a little over a second of the five has passed, so the fades can't have ended by
    // themselves.
    EXPECT_EQ(fadePool->activeCount(), 0);
}

TEST_F(ShowThatRuns, ASaveLeavesACapturedOutputCaptured) {
    Do("KX.OutputCapture(5, 255) KX.OutputCapture(20, '50.5%')");
    EXPECT_EQ(SaveShow(folder.path("Gala.tsy")), "");
    Pass(0ms);
    EXPECT_EQ(Output(5), 255);
    EXPECT_NEAR(Output(20), 127, 1);
    Do("KX.OutputRelease()");
    EXPECT_EQ(Output(5), 0);
}

TEST_F(ShowThatRuns, APaletteKeepsEachLampsColourThoughItHasASwatch) {
    PatchColourLamps();
    Do("KX.UIMacro('101/102{enter}') paint(101, 0, 100, 100) paint(102, 100, 100, 0)");
    Do("KX.RecordLook('Color', 1, 'one') KX.ReleaseAll()", 3s);
    LookClass& one = Look("Color", 1);
    // The swatch is one colour for the whole palette. Were it sent out in place of the recorded
    // values, both lamps would get the same and the comparison below would fail.
    one.UpdateSwatchFromValues();
    Do("KX.UIMacro('{clear}101/102@{color}1{enter}')", 3s);
    EXPECT_NE(Value(101, firstColorId), Value(102, firstColorId));

    Do("KX.RecordLook('Color', 2, 'two')");
    Look("Color", 2).UpdateSwatchFromValues();
    // Without this, two swatches that were never set would pass for equal.
    EXPECT_NE(one.swatch, 0U);
    EXPECT_EQ(Look("Color", 2).swatch, one.swatch) << "it names the first palette";
}

TEST_F(ShowThatRuns, ALevelTypedUnderAFaderIsRecordedAsTyped) {
    Do("API.MemoryFade('Scene A', 1, 100)");
    Do("API.SetLevel('1', '60%')");
    Do("KX.RecordCue('Playlist 1', 1, 0)");
    // With the fader down and all released, only the cue can bring the level back. 60% is 60000,
    // as full is 100000.
    Do("API.MemoryFade('Scene A', 1, 0) KX.ReleaseAll()", 3s);
    Do("KX.CueListGo('Playlist 1')", 4s);
    EXPECT_EQ(Value(1), 60000);
}

TEST_F(ShowThatRuns, TheIntensityOfALampThatFollowsAGroupIsALevel) {
    Do("API.SetLevel('1', '60%')");
    Do("KX.RecordLook('Group', 1, 'one') KX.ReleaseAll()", 3s);
    Do("KX.UIMacro('{clear}1@{group}1{enter}')", 3s);
    EXPECT_EQ(Value(1), 60000);
    EXPECT_EQ(Call("GetProperty('fixture', '#1', 'intensity')"), "60");
}

TEST_F(ShowThatRuns, AQuestionWithoutEndIsAnError) {
    Do("KX.RecordCue('Playlist 1', 1, ('x'):rep(60000))");
    for (const std::string question :
         {"GetProperty('cue', 'Playlist 1', ('0,'):rep(20000), 'name')",
          "AttributeGetValue('1/100', 'intensity', '+' .. ('D'):rep(1e6))",
          "SearchFixtureProperties(('1/100+'):rep(1e4), '', 0, '', 0, 1e6, 'patch', 'usedby', 'mlname')"}) {
        // The name has 60000 characters, so asking for it 20000 times would make 1.2 billion.
        // Printing only the length keeps an answer that does come short, and it still fails the
        // match.
        EXPECT_THAT(Run("print(#KX." + question + ")"), testing::AnyOf(HasSubstr("too long"), HasSubstr("time limit")));
    }
}

// The sanitisers see the overflows.
TEST_F(ShowThatRuns, NumbersAtTheEdgeOf32BitsDoNoHarm) {
    Do("KX.SetFixtureType(101, 'Generic', 'LED RGBAW+UV', '16 bit') KX.PatchFixture(101, 201) "
       "KX.RecordCue('Playlist 1', 1, 'one')");
    // In 32 bits -2^31 has no positive counterpart, and 2^31-1 plus one doesn't fit.
    for (const std::string edge : {"-2^31", "-2^31+1", "2^31-1"}) {
        Do("local n = " + edge +
           " KX.ButtonWingPageUp(n) KX.ButtonWingButtonPress(n, 1) KX.ButtonWingButtonPress(1, n) "
           "assert(not KX.OutputRouteDisable(n)) KX.AttributeGetValue('cue number prev-n', 'Playlist 1', 1, n, "
           "'number') "
           "KX.AttributePark(101, 'color c', n)");
    }
}

TEST_F(ShowThatRuns, ItsOwnScriptsRunBeforeItsFirstCueAndItsMirrorIsWritten) {
    WriteWholeFile(folder.path("own.lua"), "function greet() greeted = true end");
    Do("KX.RecordCue('Playlist 1', 1, 'one')");
    CueListClass& list = *cueListPool->FindListByName("Playlist 1");
    list.autoRun = true;
    // If own.lua were loaded after the cue ran, greet would not exist yet and greeted would stay
    // nil. No tick is run between the opening and the question.
    list.GetItem(0)->cueMacro.script = "greet()";
    const TestFolder mirror;
    showSettings->mirrorEnabled = true;
    showSettings->mirrorFolder = mirror.path();
    EXPECT_EQ(SaveShow(folder.path("Gala.tsy")), "");
    EXPECT_EQ(OpenShow(mirror.path("Gala.tsy")), "");
    EXPECT_EQ(OpenShow(folder.path("Gala.tsy")), "");
    EXPECT_EQ(Run("print(greeted)"), "true");
}

TEST_F(ShowThatRuns, IsReplacedAHundredTimesWhileListsAndEffectsRun) {
    Do("KX.Select('1/10') API.SetLevel('1/10', '80%')");
    StartEffectOnSelection(*consoleSessionState, EffectType::Wave, intensityId);
    Pass(0ms);
    CueListClass& list = *cueListPool->FindListByName("Playlist 1");
    ASSERT_TRUE(Record(*consoleSessionState, {.list = list.handle}));
    list.autoRun = true;
    ASSERT_EQ(SaveShow(folder.path("Gala.tsy")), "");
    for (int show = 0; show < 100; ++show) {
        ASSERT_EQ(OpenShow(folder.path("Gala.tsy")), "");
        // Waits of 0, 50, 100, 150 and 200 ms in turn, so that the show is replaced at different
        // moments of its run.
        Pass(show % 5 * 50ms);
        // Exactly the recorded effect: the Twinkle started in the round before must have gone with
        // its show.
        ASSERT_EQ(effectPool->runningEffects.size(), 1U) << show;
        Run("KX.Select('11/12') KX.AttributeFade(20, 100, 5)");
        StartEffectOnSelection(*consoleSessionState, EffectType::Twinkle, intensityId);
        Tick();
    }
}

TEST_F(ShowThatRuns, AButtonsMacroRunsAtOnceAndMayPressItsOwnButton) {
    Do("KX.RecordLook('Main Page', 1, 'one')");
    LookClass& look = Look("Main Page", 1);
    look.buttonMacros.resize(2);
    look.buttonMacros[0].condition = 1;
    look.buttonMacros[0].macro.script = "presses = (presses or 0) + 1";
    look.buttonMacros[1].condition = 0;
    // Press and question are in one script with no tick between them, so the macro has to run
    // inside the call.
    EXPECT_EQ(Run("API.Bump('Main Page', 1, true) print(presses)"), "1");
    look.buttonMacros[0].macro.script += " API.Bump('Main Page', 1, false)";
    look.buttonMacros[1].macro.script = "API.Bump('Main Page', 1, true)";
    // The button is still held from above. Its release runs the second macro, which presses it,
    // which runs the first, which releases it again; Do must still return with nothing printed.
    Do("API.Bump('Main Page', 1, false)");
    EXPECT_EQ(Run("print(presses > 5)"), "true");
}
}  // namespace
