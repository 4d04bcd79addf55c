/*
 * Types keys into the command line of a simulated console and compares the text it shows, the
 * fixtures it selects and the numbers it hands to commands. Keys build up tokens, and a number
 * stays open until another key or FinishActiveValue closes it, so the same digits can mean
 * different things while typing and after. What a line means also depends on the session's buffer
 * and entry mode. Numbers of cues and looks and times are kept in thousandths.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "Support.h"
#include "core/LogFileClass.h"
#include "programming/Console.h"
#include "programming/line/KeywordTables.h"

using testing::HasSubstr;
using testing::Not;

namespace {
using EntryMode = SessionClass::EntryMode;

TEST(CmdLineClass, ReadsWhatIsTyped) {
    const Console console;
    cueListPool->CreateList("Main");
    struct Case {
        const char* keys;
        const char* text;
    };
    // The modes are set on the session before the first case, and every case starts from an empty
    // line, so rows can be added or moved freely.
    const auto check = [&](Handle mode, EntryMode entryMode, std::initializer_list<Case> cases) {
        console.session().state.currentBuffer = mode;
        console.session().entryMode = entryMode;
        for (const Case& c : cases) {
            console.line().Clear();
            console.Type(c.keys);
            EXPECT_EQ(console.text(), c.text) << c.keys;
        }
    };
    // A plain list of fixtures stands in angle brackets in its short form and is written out once
    // a level follows. In the case with points, the 8 behind 5 and the point behind 12 are
    // dropped, Clear takes the 2, and the 4 makes 14.
    check(liveBuffer, EntryMode::Level,
          {
              // Fixtures and their levels
              {"1 Thru 5 + 8 - 3", "<1/5+8-3>"},
              {"1 Thru 5 + + Thru 8", "<1/5+8>"},
              {"1 Thru 5 At 50", "1 thru 5 At 50"},
              {"1 Thru 4 At 0 - 100 At 5 Thru 2", "1 thru 4 At 0 to 100 In Time 5 / 2"},
              {"1 At 5 At .5", "1 At 5 In Time .5"},
              {"1 At 5 At 1..30", "1 At 5 In Time 1:30"},
              {"5 At -", "5 Down "},
              {"5 At + 10", "5 Up 10"},
              {"5 At .128", "5 At Decimal 128"},
              {"5 Enter At At 50 At 3", "5 At 3"},
              {"5 Enter At -", "5 Down "},
              {"Group 3 + 5 Thru 7", "Group 3 + 5 thru 7"},
              {"Look 3 + Group 4 Group Group", "Look 3 + Group 4"},
              // What was typed last goes first.
              {"1 Thru 5 At 50 Clear Clear", "1 thru 5 At "},
              {"1 Thru 5 At Clear", "1 thru 5*"},
              {"12 Clear 3 Clear Clear", ""},
              // A point that fits nowhere takes the digits behind it along, and no others.
              {"1 Thru 5.8 + 12. Clear 4", "<1/5+14>"},
              // Cues and looks
              {"Cue 5.25 Time 2 Thru 3", " Cue 5.25 Time 2 / 3"},
              {"Cue 1 Thru 5 + 7 Time ..30", " Cue 1 Thru 5 + 7 Time :30"},
              {"Cue 5.1.2", " Cue 5.12"},
              {"Time 5", " Cue  Time 5"},
              {"Record 5", "Record [Live-Sub ] Cue 5"},
              {"Record Look 5", "Record [Live-Sub ]  Look 5"},
              {"Record 5 Look 7", "Record [Live-Sub ]  Look 7"},
              {"1 Thru 5 Record 3", "1 thru 5 Selective Record [Selected]Cue 3"},
              {"Group 123456 Record", "Group 123456 Record"},
              {"Group 3 Thru 5 Record", "Group 3 Thru 5 Record"},
          });
    // In this entry mode a number after At is a time instead of a level, so two points separate
    // minutes from seconds here as well.
    check(liveBuffer, EntryMode::Time,
          {{"1 At 5", "1 Intensity Time 5"},
           {"1 At + 1..30", "1 Intensity Time Relative 1:30"},
           {"1 Enter At 2", "1 Intensity Time 2"}});
    // An output can be typed as universe and address or as one running number, at 512 to a
    // universe: 3.25 is 2 * 512 + 25 = 1049. 512 is still the last address of universe 1, and 513
    // the first of universe 2.
    check(outputPatchMode, EntryMode::Level,
          {{"3.25 Thru 4.1 +", "Output 3.25(1049) thru 4.1(1537) + "},
           {"1049 + 512 + 513 +", "Output 3.25(1049) + 1.512(512) + 2.1(513) + "},
           {"3. +", "Output 1.0(0) + "},
           {"5 At 7", "Output 1.5(5) Patch to Fixture 7"}});
    check(fixturePatchMode, EntryMode::Level, {{"5 Thru 7 At 1.100", "Patch Fixture 5 thru 7 to Output 1.100"}});
    check(routingMode, EntryMode::Level, {{"5 Thru 7", "Add Route  Live Output 1.5(5) thru 7"}});
}

// Numbers stop at a limit instead of wrapping round. Cues and times end at 100000000 thousandths,
// fixtures at 9999999 and outputs at the largest 32-bit value.
TEST(CmdLineClass, ClampsNumbersWithoutEnd) {
    const Console console;
    const std::string endless(40, '9');
    const auto valueOf = [&](const std::string& keys) {
        console.line().Clear();
        console.Type(keys);
        // The last number is still open after typing, so it has to be finished before its token is
        // read.
        console.line().FinishActiveValue();
        const TokenLineClass& last = console.line().lines().back();
        return last.GetTokenValue(last.GetTokenCount() - 1);
    };
    EXPECT_EQ(valueOf("Cue " + endless), 100000000);
    EXPECT_EQ(valueOf("Cue 4294968"), 100000000) << "32 bits would make cue 0.704 of it";
    // Digits past the thousandths are cut off, not rounded.
    EXPECT_EQ(valueOf("Cue 1.2345"), 1234);
    EXPECT_EQ(valueOf("Cue 1 Time " + endless + ".." + endless), 100000000);
    // One minute and 2.5 seconds make 62500 ms.
    EXPECT_EQ(valueOf("Cue 1 Time 1..2.5"), 62500);
    EXPECT_EQ(valueOf("1 At - " + endless), 100000000);
    EXPECT_EQ(valueOf(endless), 9999999);
    console.session().state.currentBuffer = outputPatchMode;
    EXPECT_EQ(valueOf(endless + ".1"), 0x7FFFFFFF);
}

TEST(CmdLineClass, SelectsFixturesWhileTheyAreTyped) {
    const Console console;
    struct Case {
        const char* keys;
        const char* selection;
    };
    // Every case goes on where the one before ended.
    for (const Case& c : {
             // After Enter, a plain number starts a new selection, while + or - goes on with the
             // old one. That is why 7 replaces everything before it. A range past the end stops at
             // the last fixture, so 99 gives 20.
             Case{"1 Thru 5", "1"},                  // 5 may become 50
             Case{"+", "1/5"},                       //
             Case{"8 Thru 6 - 3 Enter", "1/2+4/8"},  // ranges run both ways
             Case{"+ 10 - 1 Enter", "2+4/8+10"},
             Case{"7 Thru", "7"},
             Case{"99 Enter", "7/20"},
             Case{"3 + 5 Clear Clear", "3"},
             Case{"Clear", ""},
         }) {
        console.Type(c.keys);
        EXPECT_EQ(console.selection(), c.selection) << c.keys;
    }
    // The selection itself is a set, but the order of typing is kept beside it, and At puts that
    // order into the line.
    console.Type("5 Thru 3 + 9 + 1 Enter");
    EXPECT_EQ(FormatSelectedFixtures(liveBuffer), "5 thru 3+9+1") << "in the order of their selection";
    console.Type("At 50");
    EXPECT_EQ(console.text(), "5 thru 3+9+1 At 50");
}

TEST(CmdLineClass, TypesAListAnewThatItShowsAsAWhole) {
    const Console console;
    console.Type("1 + 5 Thru 3");
    EXPECT_EQ(console.text(), "<1+5/3>");
    // Enter with Shift turns the short form back into single tokens that can be edited. It uses
    // Shift up, and the selection stays the same.
    console.session().isShiftHeld = true;
    console.Type("Enter");
    EXPECT_EQ(console.text(), "1 + 5 thru 3*");
    EXPECT_EQ(console.selection(), "1+3/5");
    EXPECT_FALSE(console.session().isShiftHeld);
}

TEST(CmdLineClass, SelectsTheFixturesOfLooksAndGroups) {
    Console console;
    // Looks are stored under their number times 1000, so look 2 is item 2000.
    const auto record = [](LookPageClass& page, int number, std::initializer_list<std::uint32_t> fixtures) {
        LookClass& look = *page.FindOrCreateItem(number * 1000);
        for (const std::uint32_t fixture : fixtures) look.fixtures.SetKey(fixture);
        return look.handle;
    };
    LookPageClass& groups = *lookPagePool->CreateList("Groups");
    LookPageClass& looks = *lookPagePool->CreateList("Warm");
    LookPageClass& others = *lookPagePool->CreateList("Cold");
    // Group numbers are looked up on the page in the settings and Look numbers on the session's
    // panel page. All three pages have an item 2 with other fixtures, so a mix-up would show.
    console.settings.currentLookPage = groups.handle;
    console.session().panelPage = looks.handle;
    record(groups, 2, {1, 2, 3});
    record(groups, 4, {4});
    const Handle look = record(looks, 2, {11, 12});
    record(others, 2, {20});

    // Group 3 doesn't exist and is passed over. The 2 after the minus is a fixture, not a group: 1
    // to 4 without 2 remains, whereas taking away group 2 would leave only 4.
    console.Type("Group 2 Thru 4 - 2 Enter");
    EXPECT_EQ(console.selection(), "1+3/4");
    console.Type("Look 2 + Group 4 + 7 Enter");
    EXPECT_EQ(console.selection(), "4+7+11/12");
    // Selecting through a look leaves no trace on the fixture. Only a level typed after it ties
    // the fixture to the look's handle.
    EXPECT_EQ(fixturePool->GetFixture(11)->selectGroup, 0U);
    console.Type("Look 2 At 5");
    EXPECT_EQ(fixturePool->GetFixture(11)->selectGroup, look.value()) << "the look gives its values to the level";
    console.line().Clear();
    console.Type("Look 2");
    EXPECT_EQ(console.session().GetProgrammer().feedback.heading, "---Look---") << "while the number is typed";
    console.line().Clear();
    console.Type("Look");
    // The page key names a page for this one line, so look 2 now means the one on Cold with
    // fixture 20, although the panel page is still Warm.
    console.Press({Key::LookPage, static_cast<std::int32_t>(others.handle.value())});
    console.Type("2");
    EXPECT_EQ(console.text(), "Cold: Look 2");
    EXPECT_EQ(console.session().GetProgrammer().feedback.heading, "---Look---");
    console.Type("Enter");
    EXPECT_EQ(console.selection(), "20");
    EXPECT_EQ(console.session().GetProgrammer().feedback.summary, "Page: Cold [ All ]");
}

TEST(CmdLineClass, LogsWhatIsCarriedOutAndWhatIsNot) {
    const Console console;
    const TestFolder folder;
    engineLog.Open(folder.path("log"));
    console.Type("1 Thru 5 Enter");
    console.Type("Cue 7 At 50");
    // Taken before the key that means nothing, so that the check at the end covers everything from
    // there to ClearLine.
    const int stamp = console.line().changeStamp();
    console.Press(Key::AddRoute);  // means nothing here
    EXPECT_EQ(console.text(), " Cue 7 At 50");
    console.Press(Key::ClearLine);
    // The log is closed before it is read, so that its last lines are in the file.
    engineLog.Close();
    const QByteArray log = ReadWholeFile(folder.path("log-1.log"));
    EXPECT_THAT(log.toStdString(), HasSubstr("CMD>>1 thru 5*"));
    EXPECT_THAT(log.toStdString(), HasSubstr("Key 0x14310064 means nothing here"));
    EXPECT_THAT(log.toStdString(), Not(HasSubstr("CMD>> Cue 7")));
    EXPECT_GT(console.line().changeStamp(), stamp);
}

// How much Clear takes depends on the line. Behind a finished command it empties line and
// selection together. With Shift it first turns the command into one that removes deltas, and the
// next Clear drops everything.
TEST(CmdLineClass, TakesBackAndAnswersQuestions) {
    const Console console;
    console.Type("1 Thru 5 Enter");
    console.Type("Clear");
    EXPECT_EQ(console.text() + console.selection(), "") << "Clear behind a command lets the selection go";

    console.Type("1 Thru 5 Enter");
    console.session().isShiftHeld = true;
    console.Type("Clear");
    EXPECT_EQ(console.text(), "1 thru 5 Remove Delta ");
    console.Type("Clear");
    EXPECT_EQ(console.text() + console.selection(), "") << "with Shift the whole command goes";
    console.session().isShiftHeld = false;

    console.Press(Key::LookByNumber);
    console.Type("5");
    // The question is put directly, without a command that would ask it. Undo answers no, and the
    // whole line goes with it.
    console.line().HandleKey(Key::Question);
    EXPECT_EQ(console.text(), "Look 5 >> Are you sure? << ");
    console.Type("Undo");
    EXPECT_EQ(console.text(), "");
}

TEST(CmdLineClass, GivesNumbersToCommands) {
    const Console console;
    using Range = TokenLineClass::Range;
    // The result refers to a line inside the console, so it is good only until the next call,
    // which clears that line.
    const auto lineOf = [&](const std::string& keys) -> const TokenLineClass& {
        console.line().Clear();
        console.Type(keys);
        console.line().FinishActiveValue();
        return console.line().lines().back();
    };
    // Ranges come out with the lower number first, so 5 Thru 2 is {2, 5}. A Thru without an end
    // counts as a range of one.
    EXPECT_THAT(lineOf("Record Look 5 Thru 2 + 7 + 9 Thru").CollectRanges(TokenId::Look),
                testing::ElementsAre(Range{2, 5}, Range{7, 7}, Range{9, 9}));
    // What counts is the digits typed, not the value: 05 is two keys.
    EXPECT_TRUE(lineOf("1 At 5").isSingleDigit);
    EXPECT_FALSE(lineOf("1 At 05").isSingleDigit);
    struct Case {
        const char* keys;
        std::optional<int> first;
        std::optional<int> second;
    };
    // A single time goes into second, and first stays empty. Thru makes the number before it the
    // first time, and a missing side stays empty instead of becoming 0.
    for (const Case& c :
         {Case{"Cue 1 Time 2", {}, 2000}, Case{"Cue 1 Time 2 Thru", 2000, {}}, Case{"Cue 1 Time 2 Thru 3", 2000, 3000},
          Case{"Cue 1 Time Thru 3", {}, 3000}, Case{"Cue 1 Time", {}, {}}}) {
        const TokenLineClass::Times times = lineOf(c.keys).ReadTimeAndDelayTokens();
        EXPECT_EQ(times.first, c.first) << c.keys;
        EXPECT_EQ(times.second, c.second) << c.keys;
    }
    console.line().Clear();
    EXPECT_EQ(console.line().GetDefaultLevel(), 80);
    console.Type("Cue 1");
    EXPECT_EQ(console.line().GetDefaultLevel(), 100);
    // With the clock held, both presses of On fall on the same instant and count as a double
    // press, which raises the level from the default 80 to 100.
    const HeldClock clock;
    console.Type("Enter 1");
    console.Press(Key::On);
    EXPECT_EQ(console.line().GetDefaultLevel(), 80);
    console.Press(Key::On);
    EXPECT_EQ(console.line().GetDefaultLevel(), 100) << "pressed twice at once";
}
}  // namespace
