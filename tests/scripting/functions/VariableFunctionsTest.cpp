/*
 * Sets, presses and reads the four variables of the page 'Inputs' from scripts, and checks what
 * scripts can learn about their source, user functions and button wings. Most tests change the
 * show directly, make a script call, and compare its printed result or the row of values that
 * follows.
 */
#include "AutomatedShow.h"
#include "scripting/functions/SystemFunctions.h"

namespace {
class VariableFunctions : public AutomatedShow {
  protected:
    std::string Values() {
        // Due delayed sets and presses need a tick to show in the values.
        Tick();
        return Call("GetProperty('variable', 'Inputs', '*', 'value'):gsub('\\t', ',')");
    }
};
}  // namespace

TEST_F(VariableFunctions, SetAndGet) {
    // A name goes before a position: after this, 2 in a call means the first variable and not the
    // second.
    Variable(1).name = "2";
    const struct {
        const char* call;
        const char* result;
        const char* values;
    } steps[] = {
        {"VariableSet('Inputs', 2, '0042')", "true", "0042,,,"},
        {"VariableSet('Inputs', '9+4/1+3/999999999', 4.2)", "true", "0042,,4.2,4.2"},
        {"VariableSet('Inputs', '7/9', 1)", "false", "0042,,4.2,4.2"},
        {"VariableSet('Inputs', 3, {})", "false", "0042,,4.2,4.2"},
        {"VariableSet('inputs', 3, 1)", "false", "0042,,4.2,4.2"},
        {"VariableSetDelayed('Inputs', 4, 'late', 0.04)", "true", "0042,,4.2,4.2"},
        {"VariableGet('Inputs', 1)", "42", "0042,,4.2,late"},
        {"VariableSetDelayed('Inputs', 4, 'now', 0) and KX.VariableGet('Inputs', 4)", "now", "0042,,4.2,now"},
        {"VariableGet('Inputs', 3) == '4.2' and KX.VariableGet('Inputs', 9) == ''", "true", "0042,,4.2,now"},
    };
    for (const auto& [call, result, values] : steps) {
        EXPECT_EQ(Call(call), result) << call;
        EXPECT_EQ(Values(), values) << call;
    }
    EXPECT_EQ(Call("VariablePagePatchSet('Inputs', 'M3')"), "true");
    // 92 is a note-on for the third MIDI channel, which the page was just patched to.
    Midi("92 01 01");
    EXPECT_EQ(Variable(2).value, "1");
}

TEST_F(VariableFunctions, PressButtons) {
    Variable(2).type = VariableClass::Type::Toggle;
    Variable(3).type = VariableClass::Type::Radio;
    Run("for n = 1, 3 do KX.ButtonPress('Inputs', n) end");
    EXPECT_EQ(Values(), "1,1,1,");
    // The first variable falls back to 0 by itself; the toggle and the radio button keep their
    // state until pressed again.
    Pass(200ms);
    EXPECT_EQ(Values(), "0,1,1,");
    Run("for n = 2, 3 do KX.ButtonPress('Inputs', n) end");
    EXPECT_EQ(Values(), "0,0,1,");
    page->SetPatchText("Stage");
    Run("for n = 1, 3, 2 do KX.ButtonPress('Inputs', n) end");
    EXPECT_EQ(Values(), "1,0,100,") << "of these only the third stands for a memory";
}

TEST_F(VariableFunctions, ReadProperties) {
    Variable(2).name = "Fog";
    Variable(2).type = VariableClass::Type::Radio;
    const std::string pageHandle = std::to_string(page->handle.value());
    // The index counts from 0 and the order from 1, so the second variable gives 1 and 2.
    EXPECT_EQ(Call("GetProperty('variable', 'Inputs', 1, 'Name', 'index', 'order', 'type', 'parent')"),
              "Fog\t1\t2\t2\t" + pageHandle);
    // The range reaches past the fourth variable, and the missing one leaves an empty field.
    EXPECT_EQ(Call("GetProperty('variable', " + pageHandle + ", '2/5', 'order')"), "2\t3\t4\t");
    // A valid handle in second place doesn't make up for an unknown page.
    EXPECT_EQ(Call("GetProperty('variable', 'Nowhere', " + std::to_string(Variable(2).handle.value()) + ", 'name')"),
              "");
    EXPECT_EQ(Call("GetProperty('variablepage', 'Inputs', 'index', 'numitems', 'handle')"), "2\t4\t" + pageHandle);
    EXPECT_EQ(Call("GetProperty('variablepage', '*', 'name')"), "Variables\tInputs");
}

TEST_F(VariableFunctions, TellAScriptOfItsSource) {
    look->label = "Warm";
    // The level 49600 is 49.6 percent and is reported rounded, as 50.
    look->FadeLevel(49600, 0);
    Pass(0ms);
    const auto ask = [&](const std::string& words) {
        return luaSession->RunScript("print(table.concat({API.GetScriptSource(" + words + ")}, '|'))", look->handle);
    };
    // The unknown word 'colour' adds no value, so five words give four results.
    EXPECT_EQ(ask("'!x', 'NUMBER', 'colour', 'value', '#2.5'"), "x|3000|50|2.5");
    EXPECT_EQ(ask("'type', '!x', 'name', ', '"), "x|look Warm");
}

TEST_F(VariableFunctions, DescribeUserFunctionsAndWingButtons) {
    const TestFolder folder;
    WriteWholeFile(folder.path("fog.lua"), "KX.AddUserFunctionDescription('Fog()')");
    luaSession->DoFile(folder.path("fog.lua"));
    EXPECT_EQ(Run("print(KX.AddUserFunctionDescription('Haze()'), KX.AddUserFunctionDescription())"), "truefalse");
    // The character \2 parts the description with its origin from the bare description. The origin
    // is the script's file, or User when there is none.
    EXPECT_THAT(
        userFunctionDescriptions,
        testing::ElementsAre(testing::Truly([](const QString& text) { return text.endsWith("fog.lua:Fog()\2Fog()"); }),
                             "User:Haze()\2Haze()"));

    look->GetPage()->FindOrCreateItem(5000)->label = "Blue";
    showSettings->paletteLists[1] = {{0, 2, look->parentHandle}};
    showSettings->paletteLists[2] = {};
    // Wings count from 1, so wing 2 reads list 1. Look 3 shows its number, look 4 doesn't exist
    // and stays empty, and look 5 shows its label. An empty wing still gives all 24 tabs.
    EXPECT_EQ(Call("GetButtonWingButtons(2)"), "3\t\tBlue" + std::string(22, '\t'));
    EXPECT_EQ(Call("GetButtonWingButtons(3)"), std::string(24, '\t'));
    EXPECT_EQ(Call("GetButtonWingButtons(5)"), "Error");
    NewShow();
    EXPECT_TRUE(userFunctionDescriptions.isEmpty());
}
