/*
 * Checks the tables of functions that scripts see: bit arithmetic, help, messages to the operator,
 * shutdown and restart, saving, and the names in API and KX. Each test registers the tables in a
 * Lua session of its own and creates just the global objects its calls need, such as the console
 * session or the variable pools. Those globals outlive the test, so the tests that create them
 * reset them at the end. Run returns what the script printed, or the error text, and that is
 * compared.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

#include "Connections.h"
#include "Support.h"
#include "core/EngineState.h"
#include "core/FileWorkerClass.h"
#include "programming/EngineSocketClass.h"
#include "programming/SessionClass.h"
#include "scripting/functions/ScriptTables.h"
#include "show/ShowFiles.h"
#include "triggers/TimeEventClass.h"
#include "triggers/VariableClass.h"

using testing::EndsWith;
using testing::HasSubstr;
using testing::StartsWith;

TEST(ScriptTables, CountBits) {
    const auto session = registerLuaTables();
    struct Case {
        const char* call;
        const char* result;
    };
    // Values are 64 bits wide. Shifting by 64 or more leaves 0, or the sign when shifting
    // arithmetically, and a negative distance shifts nothing. The remainder takes the sign of the
    // dividend, so -7 by 3 is -1 where Lua's own % gives 2. The smallest integer by -1 must give
    // 0, since that division overflows in C++. Numbers too large stop at the limit, and 0/0 counts
    // as 0.
    const Case cases[] = {
        {"bnot(0)", "-1"},        {"band(12, 10)", "8"},    {"bor(12, 10, 1)", "15"},
        {"bxor(12, 10)", "6"},    {"band(7.9)", "7"},       {"lshift(1, 40)", "1099511627776"},
        {"lshift(1, 64)", "0"},   {"lshift(1, -1)", "1"},   {"rshift(-1, 1)", "9223372036854775808"},
        {"rshift(-1, 255)", "0"}, {"arshift(-8, 1)", "-4"}, {"arshift(-8, 200)", "-1"},
        {"mod(-7, 3)", "-1"},     {"mod(-2^63, -1)", "0"},  {"bor(1e300, 0)", "9223372036854775808"},
        {"bor(0/0, 0)", "0"},
    };
    for (const Case& c : cases) {
        // Lua would print large numbers with an exponent. As a double, 2^63 - 1 rounds to 2^63, so
        // the result of rshift(-1, 1) ends in 808 and not 807.
        EXPECT_EQ(session->Run("print(('%.0f'):format(bit." + std::string(c.call) + "))"), c.result) << c.call;
    }
    EXPECT_THAT(session->Run("bit.band()"), HasSubstr("bad argument #1 to 'band' (number expected, got no value)"));
    // A remainder by zero must raise a script error and not bring the program down.
    EXPECT_THAT(session->Run("bit.mod(1, 0)"), HasSubstr("bad argument #2 to 'mod'"));
}

TEST(ScriptTables, HelpListsTheCallsOfApi) {
    const auto session = registerLuaTables();
    const std::string help = session->Run("KX.Help('For you: ')");
    EXPECT_THAT(help, StartsWith("For you: API.AttributeFade(fixture[,attribute_name],value [,time])\r\n"));
    EXPECT_THAT(help, EndsWith("'level_string' [,fade_time_seconds])\r\n"));
    // One line for each call described, so a call added to the help changes this number.
    EXPECT_EQ(std::ranges::count(help, '\n'), 25);
}

TEST(ScriptTables, ReachTheOperator) {
    const auto session = registerLuaTables();
    // The message box is called without a session too and must neither fail nor print anything.
    EXPECT_EQ(session->Run("print(KX.Status('Hello')) KX.MessageBox('Hello')"), "false") << "no console session";

    consoleSessionOwner = std::make_unique<EngineSocketClass>();
    consoleSessionOwner->CreateSession();
    const MessageLogClass& log = ConsoleSession()->messageLog;
    // Exactly one text or number is accepted. No argument, a table or a second argument gives
    // false and logs nothing, so two entries remain.
    EXPECT_EQ(session->Run("print(KX.Status('Bühne'), KX.Status(7), KX.Status(), KX.Status({}), KX.Status(1, 2))"),
              "truetruefalsefalsefalse");
    EXPECT_EQ(log.entries().size(), 2U);
    EXPECT_EQ(log.entries()[0].text, "Bühne");
    // A title that isn't text opens no box at all.
    session->Run("KX.MessageBox({}, 'text')");
    EXPECT_TRUE(log.pendingBoxes.empty());
    // The second call equals a box still waiting and is dropped. The number 5 arrives as text.
    session->Run("KX.MessageBox('Title', 5) KX.MessageBox('Title', 5) KX.MessageBox('Next', 'b')");
    const std::vector<MessageLogClass::MessageBox> both{{"Title", "5"}, {"Next", "b"}};
    EXPECT_EQ(log.pendingBoxes, both) << "none hides another, none comes twice";
    consoleSessionOwner.reset();
}

TEST(ScriptTables, NameWhatStartedAScript) {
    // Declared before the session, so it is destroyed after it.
    const LayerConnections connections;
    const auto session = registerLuaTables();
    consoleSessionOwner = std::make_unique<EngineSocketClass>();
    consoleSessionOwner->CreateSession();
    variablePool = std::make_unique<MapVariablesClass>(1, Handle(0x0B000001));
    variablePagePool = std::make_unique<MapVariablePageClass>(1, Handle(0x0C000001));
    timeEventPool = std::make_unique<MapTimeEventsClass>(1, Handle(0x05000001));
    timeEventPagePool = std::make_unique<MapTimeEventPageClass>(1, Handle(0x06000001));
    VariableClass& variable = *variablePagePool->CreatePage("Doors")->CreateVariable();
    // The variable has no name yet, so its match list is what the message box shows in its place.
    variable.SetMatchList("7");
    TimeEventClass& event = *timeEventPagePool->CreatePage("Night")->CreateEvent();
    event.name = "Off";

    const MessageLogClass& log = ConsoleSession()->messageLog;
    const auto textFor = [&](Handle source) {
        // One run gives both descriptions: the box is opened first and gets the source as its
        // text, then the endless loop runs into the limit of 20 ms and the error goes to the log.
        session->RunScript("KX.MessageBox('Title') while true do end", source, std::chrono::milliseconds(20));
        return log.pendingBoxes.back().text + " | " + log.entries().back().text;
    };
    // With no name, only the page stands before the comma. Once the variable is called Stage, the
    // name follows it.
    EXPECT_EQ(textFor(variable.handle), "Variable 7 | Script started from Doors, time limit exceeded");
    variable.name = "Stage";
    EXPECT_EQ(textFor(variable.handle), "Variable Stage | Script started from Doors,Stage time limit exceeded");
    EXPECT_EQ(textFor(event.handle), "Time Event Off | Script started from Night,Off time limit exceeded");
    // This source is a connection and no object of the show, so the box has nothing to name.
    EXPECT_EQ(textFor(apiConnectionSource), " | Script started from Telnet Connection time limit exceeded");

    // The pages go before the pools created ahead of them.
    variablePagePool.reset();
    variablePool.reset();
    timeEventPagePool.reset();
    timeEventPool.reset();
    consoleSessionOwner.reset();
}

TEST(ScriptTables, AskForTheEndOfTheSystem) {
    const auto session = registerLuaTables();
    consoleSessionOwner = std::make_unique<EngineSocketClass>();
    consoleSessionOwner->CreateSession();
    session->Run("KX.SystemShutdown()");
    // Reading the request also clears it. These flags are global and would otherwise still be set
    // for whatever runs next.
    EXPECT_TRUE(shutdownRequested.exchange(false));
    EXPECT_FALSE(restartRequested);
    struct Case {
        const char* keep;
        bool isKept;
    };
    // Numbers other than 0, true, and 'TRUE' in any case keep the recovery data, and so does
    // leaving the argument out. Other texts, such as 'yes' or an empty one, do not.
    for (const Case& c :
         {Case{"1", true}, Case{"0", false}, Case{"'TRUE'", true}, Case{"''", false}, Case{"true", true},
          Case{"'yes'", false}, Case{"-1", true}, Case{"", true}, Case{"false", false}}) {
        session->Run("KX.SystemRestart(" + std::string(c.keep) + ")");
        EXPECT_EQ(keepRecoveryData, c.isKept) << c.keep;
        EXPECT_TRUE(restartRequested.exchange(false));
    }
    // One shutdown and nine restarts make ten requests, and each leaves one key for the session.
    EXPECT_THAT(ConsoleSession()->TakeKeys(), testing::AllOf(testing::SizeIs(10), testing::Each(0x147000D7)));
    consoleSessionOwner.reset();
}

TEST(ScriptTables, KeepNamesThatNoLongerDoAnything) {
    const auto session = registerLuaTables();
    // Only the first call is well formed. A text and a surplus argument must leave the 7
    // untouched.
    session->Run("KX.SetLuaSession(7) API.SetLuaSessionID('x') KX.SetLuaSessionID(1, 2)");
    EXPECT_EQ(session->sessionNumber, 7);
    // Old scripts may still call these. None may raise an error, or the script would stop before
    // printing 'on'.
    EXPECT_EQ(session->Run("API.DBO(1) KX.FixtureSet() KX.MediaPlayerPlayFile('a') KX.Hang() API.Crash() print('on')"),
              "on");
}

TEST(ScriptTables, SaveTheShow) {
    const auto session = registerLuaTables();
    NewShow();
    // A new show has no path, and the script is told so instead of a file being written somewhere.
    EXPECT_EQ(session->Run("print(KX.SaveShow())"), "Show file name not specified.");
    const TestFolder folder;
    currentShowPath = folder.path("Tour.tsy");
    // The worker is kept busy for 200 ms, so the save has to queue behind this job. That wait must
    // not count as the script running too long.
    fileWorker.Start([] { std::this_thread::sleep_for(std::chrono::milliseconds(200)); });
    EXPECT_EQ(session->Run("print(KX.SaveShow())"), "") << "waiting for a slow disk is no fault of the script's";
    // The file is already there when the script returns, so SaveShow waits for the writing to
    // finish.
    EXPECT_FALSE(ReadWholeFile(currentShowPath).isEmpty());
    CloseShow();
}

TEST(ScriptTables, HoldEveryNameThatScriptsRelyOn) {
    const auto session = registerLuaTables();
    // Scripts in saved shows call these by name, so a name that is dropped or renamed breaks them.
    // Only their presence is tested; extra functions go unnoticed.
    const std::pair<std::string, std::string> tables[] = {
        {"API",
         "GetProperty Bump FixturePark FixtureSet FixtureUnPark FixtureHighlight PlaylistGo PlaylistHaltBack "
         "PlaylistHalt PlaylistRelease PlaylistAssert PlaylistGotoAndHalt PlaylistGotoAndExecuteFollows DBO "
         "FixtureCheckForward FixtureCheckBack MemoryFade MemoryFadeRate MemoryFadeStop MemoryGetValue "
         "AttributeGetValue AttributeSetValue AttributeFade AttributeFadeDMX AttributePark PatchFixture "
         "SetFixtureType SetProperty ReleaseAll GetScriptSource MidiNoteOff MidiNoteOn MidiTimeCodeEnable MidiWrite "
         "OutputCapture OutputRelease OutputPark OutputUnPark OutputsEnable FlashFixture FlashOutput Select "
         "Deselect SetLevel Wheel SetOutputPriority SetDMXParams QZMBinaryCommand SetLuaSessionID Help Crash "
         "CorvaneDMX "},
        {"KX",
         "GetProperty Bump ButtonWingButtonPress ButtonWingPageUp ButtonWingPageDown FixtureGet FixturePark "
         "FixtureSet FixtureUnPark FixtureHighlight GetButtonWingPageName GetButtonWingButtons GetSoftkeyText "
         "GetCommandLineText CueListGo CueListHaltBack CueListHalt CueListRelease CueListAssert CueListGotoAndHalt "
         "CueListGotoAndExecuteFollows DBO PowerPointFirstSlide PowerPointLastSlide PowerPointPrevSlide "
         "PowerPointNextSlide PowerPointGotoSlide FixtureCheckForward FixtureCheckBack MediaPlayerPlay "
         "MediaPlayerStop MediaPlayerPause MediaPlayerPlayFile SaveShow SerialOpen SerialWrite SerialRead "
         "SerialClose HardwareConsoleLights ButtonPress VariableGet VariableSet VariableSetDelayed "
         "VariablePagePatchSet Status LookFade LookFadeRate LookFadeStop LookGetValue AttributeGetValue "
         "AttributeSetValue AttributeFade AttributeFadeDMX AttributePark PatchFixture SetFixtureType SetProperty "
         "RecordLook RecordCue ReleaseAll GetScriptSource QZMSetScene QZMLockCommand MidiNoteOff MidiNoteOn "
         "MidiTimeCodeEnable MidiWrite SMPTEStart SMPTEStop UIMacro MessageBox OutputCapture OutputRelease "
         "OutputRouteEnable OutputRouteDisable OutputRouteAdd OutputPark OutputUnPark OutputsEnable FlashFixture "
         "FlashOutput Select Deselect SetLevel Wheel Encoder Trackball SoftkeyPress ProcessKey SetLuaSession "
         "GetCurrentSelectionSet FlipCurrentSelectionSet AddUserFunctionDescription SetOutputPriority SystemRestart "
         "SystemShutdown RemDim SearchFixtureProperties SetDMXParams QZMBinaryCommand SetLuaSessionID Hang Help "
         "Crash CorvaneDMX "},
    };
    for (const auto& [table, names] : tables) {
        // Just the missing names are printed, so a failure lists them all at once and an empty
        // result means the table is complete.
        const std::string printIfMissing = "if type(" + table + "[name]) ~= 'function' then print(name, ' ') end";
        EXPECT_EQ(session->Run("for name in ('" + names + "'):gmatch('%w+') do " + printIfMissing + " end"), "")
            << table;
    }
}
