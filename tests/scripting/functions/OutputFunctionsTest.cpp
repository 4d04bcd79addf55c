/*
 * Runs the script functions for outputs, routes and the patch, and looks at what the output
 * devices then hold. The setup patches fixtures 1 to 20 to the first outputs and clears the
 * routes, so that the routes listed are those a test added. In the tables of calls each row starts
 * from the state left by the one before, and refused calls must leave that state alone.
 */
#include <gmock/gmock.h>

#include "library/LibrarySupport.h"
#include "outputs/OutputsTest.h"
#include "scripting/functions/ScriptTables.h"

using testing::ElementsAre;

namespace {
struct OutputFunctionsTest : OutputsTest {
    OutputFunctionsTest() {
        outputDevices->SetOutputCount(universeSize);
        outputDevices->PatchFixtureRange("1/20", Handle(), 1, 1);
        outputDevices->ClearAllRoutes();
    }
    /// What a call of the table KX gives back; "nil" for nothing.
    std::string Call(const std::string& call) { return session->Run("print((KX." + call + "))"); }
    // Sends first, because captures, parks and flashes are read from the values sent. Outputs
    // count from 1 here and from 0 in the devices.
    static int Level(int output) {
        outputDevices->SendOutputs();
        return outputDevices->GetOutputValue(output - 1);
    }
    // Initialized before the body of the constructor runs, so the Lua tables exist when the first
    // test calls them.
    const std::unique_ptr<LuaSessionClass> session = registerLuaTables();
};
}  // namespace

TEST_F(OutputFunctionsTest, SetLevels) {
    struct Case {
        const char* call;
        const char* result;
        int level;  ///< of output 5
    };
    // Numbers are cut to whole ones and held at 255; percentages are cut as well, so 50% is 127
    // and 10% is 25. Output 600 lies beyond those set up and changes nothing. Release without an
    // argument lets go of output 5 too. It is then parked in group 'b', so unparking group 1
    // leaves it at 25, while unparking without a group frees it.
    for (const Case& c : {Case{"OutputCapture(5, 255)", "nil", 255},
                          {"OutputCapture(5, 128.7)", "nil", 128},
                          {"OutputCapture(5, 1e9)", "nil", 255},
                          {"OutputCapture(5, '50%')", "nil", 127},
                          {"OutputCapture(5, {})", "nil", 0},
                          {"OutputCapture('5', 9)", "nil", 9},
                          {"OutputCapture(600, 0)", "nil", 9},
                          {"OutputCapture('a', 1)", "ERROR", 9},
                          {"OutputCapture(5)", "ERROR", 9},
                          {"OutputRelease({})", "ERROR", 9},
                          {"OutputRelease()", "nil", 0},
                          {"OutputPark(5, '10%', 'b')", "nil", 25},
                          {"OutputPark(5)", "ERROR", 25},
                          {"OutputUnPark(5, 1)", "nil", 25},
                          {"OutputUnPark('x')", "ERROR", 25},
                          {"OutputUnPark(5)", "nil", 0},
                          {"FlashOutput(5)", "nil", 204},
                          {"FlashOutput('x')", "ERROR", 204},
                          {"FlashOutput('')", "nil", 0}}) {
        EXPECT_EQ(Call(c.call), c.result) << c.call;
        EXPECT_EQ(Level(5), c.level) << c.call;
    }
    // The group is stored as a number: 'A' is 1, letters past the last group end at 4, and a
    // number is taken as it is.
    for (const auto& [name, group] : {std::pair("'A'", 1U), {"'z'", 4U}, {"''", 1U}, {"3", 3U}}) {
        Call(std::string("OutputPark(5, 0, ") + name + ")");
        EXPECT_EQ(Output(5).flags, group) << name;
    }
    EXPECT_EQ(Call("SetOutputPriority(1, 300)"), "true");
    EXPECT_EQ(Output(1).priority, 255);
    EXPECT_EQ(Call("SetOutputPriority(1)"), "false");
}

TEST_F(OutputFunctionsTest, SwitchTheOutputs) {
    // Lua's own rules apply: 0 counts as true and nil as false. A missing argument switches on, so
    // the function has to tell it from a nil that was passed.
    for (const auto& [call, isOn] : {std::pair("OutputsEnable(false)", false),
                                     {"OutputsEnable(0)", true},
                                     {"OutputsEnable(nil)", false},
                                     {"OutputsEnable()", true}}) {
        Call(call);
        EXPECT_EQ(outputsEnabled, isOn) << call;
    }
    // The last row leaves the outputs on; they are switched off again before the test ends.
    outputsEnabled = false;
}

TEST_F(OutputFunctionsTest, ArrangeRoutes) {
    EXPECT_EQ(Call("OutputRouteAdd(1, 512, 'artnet', 1)"), "true");
    EXPECT_EQ(Call("OutputRouteAdd(1, 512, 'anything', 513, 'blind')"), "true");
    EXPECT_EQ(Call("OutputRouteAdd(5, 4, 'artnet', 1)"), "false");
    EXPECT_EQ(Call("OutputRouteAdd(1, 512, 'artnet')"), "false");
    // The route added last is listed first, and the numbers given to enable and disable follow
    // this list. The figure after the target is the mode: 1 when none is named, 2 for blind, 3 for
    // both, and 0 once disabled.
    EXPECT_THAT(Routes(), ElementsAre("3: 1-512 to 513, 2, ", "4: 1-512 to 1, 1, "));
    EXPECT_EQ(Call("OutputRouteDisable(2)"), "true");
    EXPECT_EQ(Call("OutputRouteEnable(1, 'LiveBlind')"), "true");
    EXPECT_THAT(Routes(), ElementsAre("3: 1-512 to 513, 3, ", "4: 1-512 to 1, 0, "));
    EXPECT_EQ(Call("OutputRouteEnable(2)"), "true");
    EXPECT_EQ(Call("OutputRouteEnable(3)"), "false");
    EXPECT_EQ(Call("OutputRouteDisable()"), "false");
    EXPECT_THAT(Routes(), ElementsAre("3: 1-512 to 513, 3, ", "4: 1-512 to 1, 1, "));
}

TEST_F(OutputFunctionsTest, PatchFixtures) {
    const TestLibrary library(
        "type 7 Generic Spot A\n1 Pan -270 270\n2 Intensity\ntype 8 Generic Lamp A\n1 Intensity\n");
    // Removes the patch made by the constructor, so that Patched() lists only what the rows below
    // add.
    for (int fixture = 1; fixture <= 20; ++fixture) outputDevices->UnpatchFixture(fixture);
    struct Case {
        const char* call;
        const char* result;
        QStringList patched;
    };
    // Fixture 5 moves from 600 to 601, while 30 keeps output 10 when it is also patched to 1024.
    // Output 0, or none for fixture 30, removes the patch. Names of types match without regard to
    // case, as 'spot' shows. Changing to the Lamp, which has one channel instead of two, frees 11
    // and 1025 but keeps both starts.
    for (const Case& c : std::initializer_list<Case>{
             {"PatchFixture(5, 600)", "true", {"600: 5.1.1"}},
             {"PatchFixture(5, 601, 'Dimmer')", "true", {"601: 5.1.1"}},
             {"PatchFixture(5, 601, 'DMX1')", "false", {"601: 5.1.1"}},
             {"PatchFixture(5, 601, 'x')", "false", {"601: 5.1.1"}},
             {"PatchFixture(5, 0)", "true", {}},
             {"PatchFixture(0, 1)", "false", {}},
             {"PatchFixture(99)", "false", {}},
             {"PatchFixture()", "false", {}},
             {"SetFixtureType(30, '', 'spot', '')", "true", {}},
             {"SetFixtureType(30, 1, 2)", "false", {}},
             {"PatchFixture(30, 10)", "true", {"10: 30.1.1", "11: 30.1.2"}},
             {"PatchFixture(30, 1024)", "true", {"10: 30.1.1", "11: 30.1.2", "1024: 30.1.1", "1025: 30.1.2"}},
             {"SetFixtureType(30, '', 'Lamp', '')", "true", {"10: 30.1.1", "1024: 30.1.1"}},
             {"PatchFixture(30)", "true", {}},
         }) {
        EXPECT_EQ(Call(c.call), c.result) << c.call;
        EXPECT_EQ(Patched(), c.patched) << c.call;
    }
    // Patching up to output 1025 went beyond two universes of 512, so the count grew to three
    // whole ones. It does not shrink when the patch is removed.
    EXPECT_EQ(outputDevices->GetOutputCount(), 1536);
}
