/*
 * Types on the console through Lua: macros, raw keys, soft keys, wheels, the trackball and button
 * wings. Results are read from the command line, the selection or the queue of keys. Command line
 * and selection live on between the scripts of a test, so many rows continue where the last one
 * stopped.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "RunningConsole.h"
#include "programming/Console.h"
#include "scripting/functions/ScriptTables.h"

namespace {
TEST(KeyFunctions, TypeWhatAScriptNames) {
    const Console console;
    const auto lua = registerLuaTables();
    struct Case {
        const char* script;
        const char* printed;
    };
    for (const Case& c : {
             Case{"KX.UIMacro('1/5{@}50') print(KX.GetCommandLineText())", "1 thru 5 At 50"},
             Case{"KX.UIMacro('{Clear}', '1 thru 5{', 7, {}, '{ENTER') print(KX.GetCommandLineText())", "157*"},
             Case{"KX.UIMacro('{clear}3+1/2{enter}') print(KX.GetCurrentSelectionSet(','))", "3,1,2,"},
             Case{"print(KX.GetCurrentSelectionSet('', true))", "1\t2\t3\t"},
             Case{"print(KX.UIMacro('{SelOdd}'), KX.GetCommandLineText())", "trueSelect Odd*"},
             Case{"KX.ProcessKey(7, 0x14300091, true, 0, 0) KX.ProcessKey(0, 0x14120007, true, 0, 0) "
                  "KX.ProcessKey(0, 0x14120007, 1, 0, 0) print(KX.GetCommandLineText())",
                  "<7>"},
             Case{"print(KX.UIMacro(), KX.Wheel(0), API.Wheel('x', 1), KX.Encoder(300, 1))", "falsenilnil"},
         }) {
        EXPECT_EQ(lua->Run(c.script), c.printed) << c.script;
    }
    EXPECT_EQ(lua->Run("print(KX.Wheel(2, 5), KX.Encoder(1, -3), KX.Encoder(3, 200))"), "truetruetrue");
    // The last two bytes are the wheel and its movement: -3 is FD as a signed byte, and 200 is
    // held at 7F, or 127.
    EXPECT_THAT(console.session().TakeKeys(), testing::ElementsAre(0x14610205, 0x146101FD, 0x1461037F));
    EXPECT_EQ(lua->Run("print(KX.Trackball(5), KX.Trackball('z', 5))"), "niltrue");
    consoleSessionOwner->DeleteSession();
    EXPECT_EQ(lua->Run("print(KX.UIMacro('1'), KX.GetCommandLineText(), KX.GetCurrentSelectionSet())"), "falsenil");
}

TEST(KeyFunctions, PressAndReadSoftKeys) {
    const Console console;
    const auto lua = registerLuaTables();
    const auto read = [&](const char* script) { return lua->Run(script); };
    EXPECT_EQ(read("KX.Select('1/3') print(KX.GetSoftkeyText('m'))"),
              "\t\t+@Prop\t\t\t+Force Delta\tKnockout\t+Park\tRem Dim\t\t~Cue Part \t");
    // Soft keys count from 0: key 2 is the third label, Prop. The row has twelve, so 12 is refused
    // further down.
    EXPECT_EQ(read("print(KX.SoftkeyPress('M', 2), KX.GetCommandLineText())"), "true1 thru 3 Proportional ");
    EXPECT_EQ(read("KX.UIMacro('{clear}{s6}') print(KX.GetCommandLineText())"), "Output ");
    EXPECT_EQ(read("KX.UIMacro('5') KX.SoftkeyPress('S', 1) print(KX.GetCommandLineText())"),
              "Output 1.5(5) Capture At ");
    EXPECT_EQ(read("print(KX.GetSoftkeyText('x'), KX.GetSoftkeyText(), KX.SoftkeyPress('S', 12), KX.SoftkeyPress(1))"),
              "nilnilnil");
}

TEST_F(RunningConsole, TheTrackballAimsTheSelectedLamps) {
    Run("KX.SetFixtureType(1, 'Generic', 'Moving Wash LED', 'RGBW 8 bit') KX.UIMacro('1{enter}')");
    Run("KX.Trackball('Hor', 20) KX.Trackball('y', -6)");
    Pass(0ms);
    // Twenty steps give 10 degrees and -6 give -3, so a step is half a degree. Either name style
    // reaches its axis.
    EXPECT_EQ(Value(1, panId), 10000);
    EXPECT_EQ(Value(1, tiltId), -3000);
}

TEST(KeyFunctions, WorkTheButtonWings) {
    Console console(50);
    const auto lua = registerLuaTables();
    lua->Run("KX.ButtonWingButtonPress(2, 7) KX.ButtonWingButtonPress(2, 8)");
    // The numbers fit wings five buttons wide: a full row of 4 * 5 = 20, then 5 for the first
    // wing, then 2 give 27.
    EXPECT_EQ(console.selection(), "27/28") << "the buttons of all four wings are counted row by row";

    LookPageClass& page = *lookPagePool->CreateList("Looks");
    page.FindOrCreateItem(60000);
    console.settings.paletteLists[0] = {{0, 0, page.handle}};
    // Refers into the list just assigned, so that list must not be replaced while the offset is in
    // use.
    const int& offset = console.settings.paletteLists[0][0].lookOffset;
    // Pages move by 25. Look 60 lies on the third page, so going up from 50 starts again at 0, and
    // going down from 0 leads to 50.
    for (const int next : {25, 50, 0}) {
        lua->Run("KX.ButtonWingPageUp(1)");
        EXPECT_EQ(offset, next);
    }
    lua->Run("KX.ButtonWingPageDown(1)");
    EXPECT_EQ(offset, 50);
    EXPECT_EQ(lua->Run("print(KX.GetButtonWingPageName(1), KX.GetButtonWingPageName(2), KX.GetButtonWingPageName(5))"),
              "Looks\t");
}
}  // namespace
