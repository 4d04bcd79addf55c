/*
 * Plays cues and looks through script calls on a running console and checks both the printed
 * answers and the levels that come out. Manual fades give the look of the stage, a script records
 * it into a cue or look, the manual levels are released, and playback is compared with what was
 * recorded. Time moves only when a test passes it, so fades are read after a chosen delay. The
 * later tests read and write properties of lists, cues, looks and pages, and check that changes
 * reach the saved show.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "RunningConsole.h"
#include "core/ShowModified.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "programming/SessionClass.h"
#include "scripting/macros/StoredMacroRunner.h"
#include "show/ShowRecords.h"
#include "triggers/VariableClass.h"

namespace {
struct PlaybackFunctionsTest : RunningConsole {
    PlaybackFunctionsTest() { Run("KX.SetProperty('cuelist', 0, 'rate', 100)"); }
    // Script print puts nothing between its arguments, as "truefalsefalse" further down shows, so
    // tabs in a result come from GetProperty itself.
    static std::string Get(const std::string& arguments) { return Run("print(KX.GetProperty(" + arguments + "))"); }
    /// The operator types a level, in percent.
    static void Set(std::uint32_t fixture, int level) {
        FadeClass& fade = fixturePool->GetFixture(fixture)->GetIntensityAttribute()->FindOrCreateFade(
            ConsoleSession()->state.GetOutputBuffer(), manualSource);
        // Levels are held in thousandths of a percent: 80 becomes 80000.
        fade.Start({.item = manualSource, .endValue = level * 1000});
        fade.state |= ValueFlag::Held | ValueFlag::Changed;
    }
    static std::vector<int> Levels() {
        std::vector<int> levels;
        for (const std::uint32_t fixture : {1, 2, 3}) {
            // Integer division cuts the fraction off: half of 35 percent is sent as 17500 and
            // reads as 17.
            levels.push_back(fixturePool->GetFixture(fixture)->GetIntensityAttribute()->sentValue / 1000);
        }
        return levels;
    }
};
}  // namespace

TEST_F(PlaybackFunctionsTest, RecordAndRunAShow) {
    // Cue numbers and options are pasted in as Lua source, so texts need their own quotes.
    const auto record = [&](const std::string& options) { return Run("print(KX.RecordCue('main', " + options + "))"); };
    Set(1, 80);
    EXPECT_EQ(record("1, 'Open', 0.5"), "true");
    Pass(0ms);
    Set(1, 20);
    Set(2, 50);
    EXPECT_EQ(record("2.5, 1"), "true");
    Pass(0ms);
    Set(3, 100);
    EXPECT_EQ(record("4"), "true");
    Pass(0ms);
    // Manual levels have to go too, or they would hide what the cues play later on.
    Run("API.ReleaseAll() API.PlaylistRelease('*')");
    Pass(3s);
    EXPECT_THAT(Levels(), testing::ElementsAre(0, 0, 0));

    // The show goes through a file, so the calls below play loaded cues and not the ones just
    // recorded in memory.
    const TestFolder folder;
    ASSERT_EQ(SaveShow(folder.path("Tour.tsy")), "");
    ASSERT_EQ(OpenShow(folder.path("Tour.tsy")), "");
    Pass(0ms);
    struct Call {
        const char* call;
        const char* result;
        std::vector<int> levels;
    };
    // Each row starts from the state the row before left, so their order matters. The recorded
    // looks are 80/0/0 in cue 1, 20/50/0 in cue 2.5 and 20/50/100 in cue 4. A refused call leaves
    // the levels alone: a halt with no fade running, a cue 3 or 7 that doesn't exist, a surplus
    // argument, or a table as time. Going to cue 0 succeeds and ends at zero.
    const Call calls[] = {
        {"API.PlaylistGotoAndExecuteFollows('MAIN', 1)", "true", {80, 0, 0}},
        {"KX.CueListGo('main')", "true", {20, 50, 0}},
        {"API.PlaylistGo('main')", "true", {20, 50, 100}},
        {"API.PlaylistHalt('main')", "false", {20, 50, 100}},
        {"API.PlaylistHaltBack('main')", "true", {20, 50, 0}},
        {"API.PlaylistGotoAndHalt('main', 2.5)", "true", {20, 50, 0}},
        {"API.PlaylistGotoAndHalt('main', 3)", "false", {20, 50, 0}},
        {"API.PlaylistGotoAndExecuteFollows('main', 7)", "false", {20, 50, 0}},
        {"API.PlaylistAssert('main')", "true", {20, 50, 0}},
        {"API.PlaylistGo('nothing')", "false", {20, 50, 0}},
        {"API.PlaylistGo('main', 1)", "false", {20, 50, 0}},
        {"API.PlaylistRelease('main', {})", "false", {20, 50, 0}},
        {"API.PlaylistRelease('main', 0.1)", "true", {0, 0, 0}},
        {"API.PlaylistGo('main')", "true", {20, 50, 0}},
        {"API.PlaylistGotoAndExecuteFollows('main', 0)", "true", {0, 0, 0}},
    };
    for (const auto& [call, result, levels] : calls) {
        EXPECT_EQ(Run("print(" + std::string(call) + ")"), result) << call;
        // Long enough for the fades to end, so finished levels are compared.
        Pass(4s);
        EXPECT_EQ(Levels(), levels) << call;
    }
}

TEST_F(PlaybackFunctionsTest, RecordWhatTheirOptionsSay) {
    Set(1, 80);
    Run("KX.RecordCue('main', 1, 'First', 'IT', 2.5)");
    Set(2, 60);
    // The merge adds fixture 2 and must leave the name and fixture 1 as they were.
    Run("KX.RecordCue('main', 1, 'Merge')");
    EXPECT_EQ(Get("'cue', 'main', 0, 'name', 'fixturesin'"), "First\t1,2");
    // Seconds in the call become milliseconds in the cue.
    EXPECT_EQ(cueListPool->GetListByIndex(0)->GetItem(0)->parts[0].groups[0].time, 2500);
    Set(3, 60);
    // Only intensities are set, so a recording limited to 'P' finds nothing. It must fail without
    // touching the cue, which is why the fixtures are read again afterwards and 3 is not among
    // them.
    EXPECT_EQ(Run("print(KX.RecordCue('main', 1, 'P'))"), "false") << "no position is set";
    EXPECT_EQ(Get("'cue', 'main', 0, 'name', 'fixturesin'"), "First\t1,2");
    // A cue number that is no number, a missing number and an unknown list are all refused.
    EXPECT_EQ(Run("print(KX.RecordCue('main', 'one'), KX.RecordCue('main'), KX.RecordCue('none', 1))"),
              "falsefalsefalse");
    Set(3, 60);
    EXPECT_EQ(Run("print(KX.RecordLook('Looks', 1, 7))"), "false") << "there is no such page";
    const QString page = lookPagePool->GetListByIndex(0)->name;
    EXPECT_EQ(Run("print(KX.RecordLook('" + page.toStdString() + "', 1, 7))"), "true");
    // Numbers of looks and cues are kept in thousandths, so look 1 is found as 1000 and cue 2.5
    // would be 2500.
    const LookClass* const look = lookPagePool->GetListByIndex(0)->FindItemByNumber(1000);
    // A number given as the name is taken as text.
    EXPECT_EQ(look->label, "7");
    EXPECT_EQ(look->GetType(), LookType::Additive);
    EXPECT_FALSE(look->values.IsEmpty());
}

TEST_F(PlaybackFunctionsTest, AWholeShowIsRecordedInOneLine) {
    // No time passes between the keys and the recording, so each typed level must be in effect
    // before RecordCue reads it. The zeros check that a fixture taken out is recorded as 0 and
    // doesn't keep the 100 or 50 of the cue before.
    Run("for cue, level in ipairs({100, 0, 50, 0}) do"
        " KX.UIMacro('1{@}' .. level .. '{enter}') KX.RecordCue('main', cue) end");
    Pass(0ms);
    std::vector<int> levels;
    for (const char* cue : {"1", "2", "3", "4"}) {
        // Without the release, the level typed last would stay on top of the cue.
        Run("API.ReleaseAll() API.PlaylistGotoAndExecuteFollows('main', " + std::string(cue) + ")");
        Pass(4s);
        levels.push_back(Levels()[0]);
    }
    EXPECT_THAT(levels, testing::ElementsAre(100, 0, 50, 0));
}

TEST_F(PlaybackFunctionsTest, MacrosOfCuesRunWithThem) {
    CueListClass& list = *cueListPool->GetListByIndex(0);
    CueClass& cue = *list.FindOrCreateItem(1000);
    cue.label = "Intro";
    cue.cueMacro = {.message = "House lights", .script = "KX.Status('from ' .. 1) KX.MessageBox('Now')", .steps = {}};
    Run("KX.CueListGo('main')");
    const MessageLogClass& log = ConsoleSession()->messageLog;
    const auto& entries = log.entries();
    // MessageBox got only a title, so its text names the cue that started the script.
    EXPECT_EQ(log.pendingBoxes.back().text, "Cue 1 - Intro");
    // The entries are counted from the end, so fewer than three would read outside the list.
    ASSERT_GE(entries.size(), 3U);
    EXPECT_EQ(entries[entries.size() - 3].text, "House lights");
    EXPECT_EQ(entries[entries.size() - 2].text, "from 1");
    EXPECT_EQ(Get("'cue', 'main', 0, 'commands', 'script'"),
              "Script\t\tKX.Status('from ' .. 1) KX.MessageBox('Now')\t");
    EXPECT_EQ(describeScriptSource[HandleKind::Cue](cue.handle), "Cue Main Cue List,1[Intro]");
}

TEST_F(PlaybackFunctionsTest, PropertiesOfTheObjectsThatAreMeant) {
    CueListClass& list = *cueListPool->GetListByIndex(0);
    for (const int number : {1000, 1500, 2000, 3000}) list.FindOrCreateItem(number);
    const std::string handle = std::to_string(list.GetItemHandle(2).value());
    // A plain number or single position counts from 0: 1 is cue 1.5. A '#' picks by cue number.
    // The rising range '2/3' counts from 1 and gives cues 1.5 and 2, while the falling '3/2' gives
    // cues 3 and 2. A position without a cue leaves an empty field, whereas a malformed part such
    // as '1x' ends the list there. A cue's handle replaces both list and position.
    const std::pair<std::string, const char*> cases[] = {
        {"'cue', 'MAIN', '#1/3', 'number'", "1\t1.5\t2\t3"},
        {"'cue', 0, '*', 'number'", "1\t1.5\t2\t3"},
        {"'cue', 'main', 1, 'number'", "1.5"},
        {"'cue', 'main', '2/3', 'number', 'index'", "1.5\t2\t2\t3"},
        {"'cue', 'main', '3/2', 'number'", "3\t2"},
        {"'cue', 'main', '0,9,2', 'number'", "1\t\t2"},
        {"'cue', 'main', '0,1x,2', 'number'", "1"},
        {"'cue', 'main', '#2', 'number'", "2"},
        {"'cue', 'main', '', 'number'", "1"},
        {"'cue', " + handle + ", 'name', 'number'", "\t2"},
        {"'cue', 1, 'name', 'number'", ""},
        {"'cue', 'main', 0", ""},
        {"'cuelist', 'Main Cue List', 'numitems', 'NAME', 'none'", "4\tMain Cue List\t"},
        {"'cuelist', '*', 'index'", "1"},
        {"'cuelist', '+1', 'index'", "1"},
        {"'moon', 1, 'name'", ""},
    };
    for (const auto& [arguments, result] : cases) EXPECT_EQ(Get(arguments), result) << arguments;
    // The three ranges name 3 * 1048574 = 3145722 positions. With a tab between each two, even
    // empty fields would exceed three million characters, so the result has to be cut off.
    const std::string many = Get("'cue', 'main', '1/1048574+1/1048574+1/1048574', 'number'");
    EXPECT_LT(many.size(), 3000000U) << "a short line doesn't fill the memory";
}

TEST_F(PlaybackFunctionsTest, PropertiesOfCues) {
    Set(1, 80);
    Set(2, 50);
    Run("KX.RecordCue('main', 1, 'Open')");
    Pass(0ms);
    Set(1, 20);
    Run("KX.RecordCue('main', 2)");
    Pass(0ms);
    EXPECT_EQ(Run("print(KX.SetProperty('cue', 'main', '#2', 'timems', 2500))"), "\t");
    // Text is read up to where its number ends, so '700 ms' counts as 700. A surplus argument
    // after the name does no harm.
    Run("KX.SetProperty('cue', 'main', '#2', 'waitms', 1000) KX.SetProperty('cue', 'main', '#2', 'colortimems', '700 "
        "ms')"
        "KX.SetProperty('cue', 'main', '#2', 'followtimems', -2) KX.SetProperty('cue', 'main', '#2', 'name', 'Dusk', "
        "5)");
    // Fixture 2 stays at 50 and is not listed. The sign shows the direction of the move: 80 to 20
    // gives a minus.
    EXPECT_EQ(Get("'cue', 'main', 1, 'name', 'flags', 'printlevels'"),
              "Dusk\t3\tParts: 1\r\nPart A:Dusk\r\n1:Intensity@20 -\t\r\n");
    // Wait and fade time are printed as "1/2.5", in seconds. Color, which was given its own time,
    // shows 0.7 with no wait. A follow time of -2 means after the fade.
    EXPECT_EQ(Get("'cue', 'main', 1, 'printtimes'"),
              "Parts: 1\r\nPart A:Dusk\r\nFollow: After Fade\tLink: None\tUp 1/2.5\tDown 1/2.5\tPosition 1/2.5\tColor "
              "0.7\tGobo 1/2.5\tLens 1/2.5\tSpecial 1/2.5\tSMPTE -:-:-:-\r\n");
    Run("KX.CueListGotoAndExecuteFollows('main', 1)");
    // The fade must still be running here, or no cue would count as running and no time would
    // remain.
    Pass(100ms);
    EXPECT_EQ(Get("'cuelist', 0, 'currentcue', 'currentcuenumber', 'nextcue', 'numcuesrunning', 'fadetimeremaining'"),
              "Cue 1 Open\t1\tCue 2 Dusk\t1\t2");
    // The flags follow playback: cue 2 read 3 right after it was recorded and reads 0 once the
    // list has gone to cue 1.
    EXPECT_EQ(Get("'cue', 'main', '*', 'flags'"), "2\t0");
    EXPECT_EQ(Run("print(KX.SetProperty('cuelist', 0, 'rate', 1500))"), "");
    // The rate is held in thousandths of a percent and stops at 1000 percent, so 1500 is cut to
    // that.
    EXPECT_EQ(cueListPool->GetListByIndex(0)->cueListRatePercent, 1000000);
    // Negative times end at 0. For the follow time, -5000 therefore means immediate, unlike the
    // special -2 above.
    for (const char* const property : {"timems", "waitms", "colortimems", "followtimems"}) {
        Run("KX.SetProperty('cue', 'main', '#1', '" + std::string(property) + "', -5000)");
    }
    EXPECT_THAT(Get("'cue', 'main', 0, 'printtimes'"),
                testing::HasSubstr("Follow: Immediate\tLink: None\tUp 0\tDown 0\tPosition 0\tColor 0\t"));
}

TEST_F(PlaybackFunctionsTest, LevelsStandInTheirPartOfTheCue) {
    CueClass& cue = *cueListPool->GetListByIndex(0)->FindOrCreateItem(1000);
    for (std::uint32_t fixture = 1; fixture <= 3; ++fixture) {
        cue.values.AddToRanges(Handle::Attribute(intensityId, fixture).value(), fixture * 10000);
        // Fixture 3 gets no entry in the part table and so belongs to the first part.
        if (fixture < 3) cue.partTable.AddToRanges(Handle::Fixture(fixture).value(), fixture);
    }
    // The list of parts follows from the part table, so this has to come before the last part is
    // given its label.
    cue.Recompute(false);
    cue.parts.back().label = "Late";
    EXPECT_EQ(Get("'cue', 'main', 0, 'printlevels'"),
              "Parts: 2\r\nPart A:\r\n1:Intensity@10 +\t3:Intensity@30 +\tPart B:Late\r\n2:Intensity@20 +\t\r\n");
}

TEST_F(PlaybackFunctionsTest, LooksPlayByLevelAndButton) {
    const std::string page = lookPagePool->GetListByIndex(0)->name.toStdString();
    const auto call = [&](const char* function, const std::string& arguments) {
        return Run("print(" + std::string(function) + "('" + page + "', " + arguments + "))");
    };
    Set(1, 100);
    Set(2, 50);
    EXPECT_EQ(call("KX.RecordLook", "1.5, 'Warm'"), "true");
    // From here on only the look can light the fixtures.
    Run("API.ReleaseAll()");
    Pass(0ms);
    const TestFolder folder;
    ASSERT_EQ(SaveShow(folder.path("Tour.tsy")), "");
    ASSERT_EQ(OpenShow(folder.path("Tour.tsy")), "");
    Pass(0ms);
    struct Call {
        const char* function;
        const char* arguments;
        const char* result;
        std::vector<int> levels;
    };
    // The look holds 100 and 50, so fixture 2 follows at half the fader: 20 gives 10. The fade at
    // a rate is on its way to 70 when the stop catches it at 35, and there it stays. Levels
    // outside 0 to 100 are cut, 150 to 100 and -3 to 0. Look 2 doesn't exist, so its value reads
    // as -1.
    const Call calls[] = {
        {"API.MemoryFade", "1.5, 20", "true", {20, 10, 0}},
        {"API.MemoryFadeRate", "1.5, 70, 10", "true", {35, 17, 0}},
        {"API.MemoryFadeStop", "1.5", "true", {35, 17, 0}},
        {"API.MemoryGetValue", "1.5", "35", {35, 17, 0}},
        {"KX.LookFade", "1.5, 150, 0.5", "true", {100, 50, 0}},
        {"KX.LookFade", "1.5, -3", "true", {0, 0, 0}},
        {"KX.LookGetValue", "2", "-1", {0, 0, 0}},
        {"KX.LookFade", "2, 50", "false", {0, 0, 0}},
        {"KX.LookFade", "1.5", "false", {0, 0, 0}},
        {"KX.Bump", "1.5, true", "true", {100, 50, 0}},
        {"KX.Bump", "1.5, false", "true", {0, 0, 0}},
        {"API.Bump", "9", "false", {0, 0, 0}},
    };
    for (const auto& [function, arguments, result, levels] : calls) {
        EXPECT_EQ(call(function, arguments), result) << function << arguments;
        // The fade at a rate is caught halfway, so the 35 in the table depends on this exact time.
        Pass(1434ms);
        EXPECT_EQ(Levels(), levels) << function << arguments;
    }
    // Without a third argument the bump is not let go, and the page may be given by its position,
    // counted from 0.
    EXPECT_EQ(Run("print(API.Bump(0, 1.5))"), "true");
    Pass(1s);
    EXPECT_EQ(Levels(), (std::vector{100, 50, 0})) << "and it stays";
}

TEST_F(PlaybackFunctionsTest, AWholeNameGoesBeforeABeginning) {
    cueListPool->CreateList("Main 2", {}, 0);
    CueListClass& main = *cueListPool->CreateList("Main", {}, 1);
    Set(1, 100);
    // 'main' also begins "Main 2" and "Main Cue List", yet the cue must land in the list called
    // just that. Negative numbers are refused for cues and looks.
    EXPECT_EQ(Run("print(KX.RecordCue('main', 5), KX.RecordCue('main', -5), KX.RecordLook('Main Page', -2))"),
              "truefalsefalse");
    EXPECT_EQ(main.GetItemCount(), 1);
    // A beginning such as 'Mai' is enough to find a list, but a piece from the middle is not.
    EXPECT_EQ(Run("print(API.PlaylistGo('Main 2'), API.PlaylistGo('Mai'), API.PlaylistGo('ain'))"), "truetruefalse");
}

TEST_F(PlaybackFunctionsTest, FixturesReadInTheOrderInWhichTheyWereLit) {
    for (const char* fixture : {"3", "1", "2"}) Run("API.SetLevel('" + std::string(fixture) + "', '100%')");
    const std::string page = lookPagePool->GetListByIndex(0)->name.toStdString();
    Run("KX.RecordLook('" + page + "', 1, 'Trio')");
    // The order is that of the SetLevel calls, not sorted by number.
    EXPECT_EQ(Get("'look', '" + page + "', '#1', 'fixturesin'"), "3,1,2");
}

TEST_F(PlaybackFunctionsTest, PropertiesOfLooksAndTheirPages) {
    LookPageClass& page = *lookPagePool->GetListByIndex(0);
    page.name = "Scenes";
    LookClass& look = *page.FindOrCreateItem(12500);
    look.SetType(LookType::Additive);
    look.values.AddToRanges(Handle::Attribute(intensityId, 2).value(), 50000);
    // A value can also be a handle: fixture 3 refers to a look, here the very one that holds it,
    // and is printed with that look's name below.
    look.values.AddToRanges(Handle::Attribute(intensityId, 3).value(), look.handle.value());
    const auto set = [](const std::string& name, const std::string& value) {
        // The value is read under 'scenes' and then 'Scenes'. The first must find no page and add
        // nothing; if case were ignored, the result would be "DawnDawn".
        Run("KX.SetProperty('look', 'Scenes', 0, '" + name + "', '" + value + "')");
        return Get("'look', 'scenes', 0, '" + name + "'") + Get("'look', 'Scenes', 0, '" + name + "'");
    };
    EXPECT_EQ(set("name", "Dawn"), "Dawn") << "pages go by their exact name";
    EXPECT_EQ(set("priority", "65"), "65");
    EXPECT_EQ(set("input", "a12"), "ArtNet 12");
    // An input or mode that isn't understood leaves the old one standing, while A0 clears the
    // input.
    EXPECT_EQ(set("input", "X7"), "ArtNet 12");
    EXPECT_EQ(set("input", "A0"), "0");
    EXPECT_EQ(set("bumpmode", "action radio"), "Action Radio");
    EXPECT_EQ(set("bumpmode", "Radio"), "Action Radio");
    EXPECT_EQ(set("radiogroup", "Solo"), "Solo");
    Run("KX.SetProperty('look', 'Scenes', 0, 'bumpontimems', -1500)");
    EXPECT_EQ(Get("'look', 0, 0, 'bumpontime'"), "0");
    Run("KX.SetProperty('look', 'Scenes', 0, 'bumpofftimems', 1500)");
    Run("KX.SetProperty('look', 'Scenes', 0, 'bumpoffwaitms', 200)");
    // Wait and time of the bump print as "0.2/1.5".
    EXPECT_EQ(Get("'look', 0, 0, 'number', 'type', 'value', 'fixturesin', 'bumpvalue', 'bumpofftime', 'action'"),
              "12.5\t4\t0\t2,3\t100\t0.2/1.5\t");
    EXPECT_EQ(Get("'look', 0, 0, 'printlevels'"), "2:Intensity@50\t3:Intensity@Scenes 12 - Dawn\t\r\n");
    EXPECT_EQ(Get("'lookpage', 'Scenes', 'index', 'name', 'numlooks', 'predefined'"), "1\tScenes\t1\t0");
}

// What no save knows of is lost with the next start.
TEST_F(PlaybackFunctionsTest, WhatTheShowKeepsCountsAsAChange) {
    Set(1, 50);
    // The scripts below need these pages to exist under exactly these names.
    lookPagePool->CreateList("Looks");
    variablePagePool->CreatePage("Inputs");
    Run("KX.RecordCue('main', 1) KX.RecordLook('Looks', 1)");
    // The rows build on each other: output 5 and fixture 5 must be parked before unparking them
    // can change anything.
    for (const char* const script : {
             "KX.SetProperty('cuelist', 0, 'rate', 70)",
             "KX.SetProperty('cue', 'main', '#1', 'name', 'Dawn')",
             "KX.SetProperty('cue', 'main', '#1', 'timems', 700)",
             "KX.SetProperty('cue', 'main', '#1', 'colorwaitms', 700)",
             "KX.SetProperty('cue', 'main', '#1', 'followtimems', 700)",
             "KX.SetProperty('look', 'Looks', '#1', 'name', 'Dawn')",
             "KX.SetProperty('look', 'Looks', '#1', 'priority', 3)",
             "KX.SetProperty('look', 'Looks', '#1', 'radiogroup', 'B')",
             "KX.SetProperty('look', 'Looks', '#1', 'bumpmode', 'Bump Radio')",
             "KX.SetProperty('look', 'Looks', '#1', 'input', 'E12')",
             "KX.SetProperty('look', 'Looks', '#1', 'bumpofftimems', 700)",
             "KX.SetProperty('look', 'Looks', '#1', 'ontimems', 700)",
             "KX.OutputPark(5, '50%')",
             "KX.OutputUnPark(5)",
             "KX.AttributePark(5, 50)",
             "KX.FixtureUnPark('#5')",
             "KX.PatchFixture(9, 200)",
             "KX.VariablePagePatchSet('Inputs', 'M2')",
         }) {
        // Flag and records are taken afresh for every script, so one change can't stand in for the
        // next. Both are needed: the flag tells that the show should be saved, the records that
        // the change would really be in the file.
        SetShowModified(false);
        const QByteArray before = WriteShowRecords();
        Run(script);
        EXPECT_TRUE(showModified) << script;
        EXPECT_FALSE(WriteShowRecords() == before) << script;
    }
}
