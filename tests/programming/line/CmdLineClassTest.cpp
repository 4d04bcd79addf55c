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
    const auto check = [&](Handle mode, EntryMode entryMode, std::initializer_list<Case> cases) {
        console.session().state.currentBuffer = mode;
        console.session().entryMode = entryMode;
        for (const Case& c : cases) {
            console.line().Clear();
            console.Type(c.keys);
            EXPECT_EQ(console.text(), c.text) << c.keys;
        }
    };
    check(liveBuffer, EntryMode::Level,
          {
              // Fixtures and their levels
              {"1/5+8-3", "<1/5+8-3>"},
              {"1/5++/8", "<1/5+8>"},
              {"1/5@50", "1 thru 5 At 50"},
              {"1/4@0-100@5/2", "1 thru 4 At 0 to 100 In Time 5 / 2"},
              {"1@5@.5", "1 At 5 In Time .5"},
              {"1@5@1..30", "1 At 5 In Time 1:30"},
              {"5@-", "5 Down "},
              {"5@+10", "5 Up 10"},
              {"5@.128", "5 At Decimal 128"},
              {"5!@@50@3", "5 At 3"},
              {"5!@-", "5 Down "},
              {"G3+5/7", "Group 3 + 5 thru 7"},
              {"L3+G4GG", "Look 3 + Group 4"},
              // What was typed last goes first.
              {"1/5@50<<", "1 thru 5 At "},
              {"1/5@<", "1 thru 5*"},
              {"12<3<<", ""},
              // Cues and looks
              {"C5.25T2/3", " Cue 5.25 Time 2 / 3"},
              {"C1/5+7T..30", " Cue 1 Thru 5 + 7 Time :30"},
              {"C5.1.2", " Cue 5.12"},
              {"T5", " Cue  Time 5"},
              {"R5", "Record [Live-Sub ] Cue 5"},
              {"RL5", "Record [Live-Sub ]  Look 5"},
              {"R5L7", "Record [Live-Sub ]  Look 7"},
              {"1/5R3", "1 thru 5 Selective Record [Selected]Cue 3"},
              {"G123456R", "Group 123456 Record"},
              {"G3/5R", "Group 3 Thru 5 Record"},
          });
    check(liveBuffer, EntryMode::Time,
          {{"1@5", "1 Intensity Time 5"},
           {"1@+1..30", "1 Intensity Time Relative 1:30"},
           {"1!@2", "1 Intensity Time 2"}});
    check(outputPatchMode, EntryMode::Level,
          {{"3.25/4.1+", "Output 3.25(1049) thru 4.1(1537) + "},
           {"1049+512+513+", "Output 3.25(1049) + 1.512(512) + 2.1(513) + "},
           {"3.+", "Output 1.0(0) + "},
           {"5@7", "Output 1.5(5) Patch to Fixture 7"}});
    check(fixturePatchMode, EntryMode::Level, {{"5/7@1.100", "Patch Fixture 5 thru 7 to Output 1.100"}});
    check(routingMode, EntryMode::Level, {{"5/7", "Add Route  Live Output 1.5(5) thru 7"}});
}

TEST(CmdLineClass, ClampsNumbersWithoutEnd) {
    const Console console;
    const std::string endless(40, '9');
    const auto valueOf = [&](const std::string& keys) {
        console.line().Clear();
        console.Type(keys);
        console.line().FinishActiveValue();
        const TokenLineClass& last = console.line().lines().back();
        return last.GetTokenValue(last.GetTokenCount() - 1);
    };
    EXPECT_EQ(valueOf("C" + endless), 100000000);
    EXPECT_EQ(valueOf("C4294968"), 100000000) << "32 bits would make cue 0.704 of it";
    EXPECT_EQ(valueOf("C1.2345"), 1234);
    EXPECT_EQ(valueOf("C1T" + endless + ".." + endless), 100000000);
    EXPECT_EQ(valueOf("C1T1..2.5"), 62500);
    EXPECT_EQ(valueOf("1@-" + endless), 100000000);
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
             Case{"1/5", "1"},           // 5 may become 50
             Case{"+", "1/5"},           //
             Case{"8/6-3!", "1/2+4/8"},  // ranges run both ways
             Case{"+10-1!", "2+4/8+10"},
             Case{"7/", "7"},
             Case{"99!", "7/20"},
             Case{"3+5<<", "3"},
             Case{"<", ""},
         }) {
        console.Type(c.keys);
        EXPECT_EQ(console.selection(), c.selection) << c.keys;
    }
    console.Type("5/3+9+1!");
    EXPECT_EQ(FormatSelectedFixtures(liveBuffer), "5 thru 3+9+1") << "in the order of their selection";
    console.Type("@50");
    EXPECT_EQ(console.text(), "5 thru 3+9+1 At 50");
}

TEST(CmdLineClass, TypesAListAnewThatItShowsAsAWhole) {
    const Console console;
    console.Type("1+5/3");
    EXPECT_EQ(console.text(), "<1+5/3>");
    console.session().isShiftHeld = true;
    console.Type("!");
    EXPECT_EQ(console.text(), "1 + 5 thru 3*");
    EXPECT_EQ(console.selection(), "1+3/5");
    EXPECT_FALSE(console.session().isShiftHeld);
}

TEST(CmdLineClass, SelectsTheFixturesOfLooksAndGroups) {
    Console console;
    const auto record = [](LookPageClass& page, int number, std::initializer_list<std::uint32_t> fixtures) {
        LookClass& look = *page.FindOrCreateItem(number * 1000);
        for (const std::uint32_t fixture : fixtures) look.fixtures.SetKey(fixture);
        return look.handle;
    };
    LookPageClass& groups = *lookPagePool->CreateList("Groups");
    LookPageClass& looks = *lookPagePool->CreateList("Warm");
    LookPageClass& others = *lookPagePool->CreateList("Cold");
    console.settings.currentLookPage = groups.handle;
    console.session().panelPage = looks.handle;
    record(groups, 2, {1, 2, 3});
    record(groups, 4, {4});
    const Handle look = record(looks, 2, {11, 12});
    record(others, 2, {20});

    console.Type("G2/4-2!");
    EXPECT_EQ(console.selection(), "1+3/4");
    console.Type("L2+G4+7!");
    EXPECT_EQ(console.selection(), "4+7+11/12");
    EXPECT_EQ(fixturePool->GetFixture(11)->selectGroup, 0U);
    console.Type("L2@5");
    EXPECT_EQ(fixturePool->GetFixture(11)->selectGroup, look.value()) << "the look gives its values to the level";
    console.line().Clear();
    console.Type("L2");
    EXPECT_EQ(console.session().GetProgrammer().feedback.heading, "---Look---") << "while the number is typed";
    console.line().Clear();
    console.Type("L");
    console.Press({Key::LookPage, static_cast<std::int32_t>(others.handle.value())});
    console.Type("2");
    EXPECT_EQ(console.text(), "Cold: Look 2");
    EXPECT_EQ(console.session().GetProgrammer().feedback.heading, "---Look---");
    console.Type("!");
    EXPECT_EQ(console.selection(), "20");
    EXPECT_EQ(console.session().GetProgrammer().feedback.summary, "Page: Cold [ All ]");
}

TEST(CmdLineClass, LogsWhatIsCarriedOutAndWhatIsNot) {
    const Console console;
    const TestFolder folder;
    engineLog.Open(folder.path("log"));
    console.Type("1/5!");
    console.Type("C7@50");
    const int stamp = console.line().changeStamp();
    console.Press(Key::AddRoute);  // means nothing here
    EXPECT_EQ(console.text(), " Cue 7 At 50");
    console.Press(Key::ClearLine);
    engineLog.Close();
    const QByteArray log = ReadWholeFile(folder.path("log-1.log"));
    EXPECT_THAT(log.toStdString(), HasSubstr("CMD>>1 thru 5*"));
    EXPECT_THAT(log.toStdString(), HasSubstr("Key 0x14310064 means nothing here"));
    EXPECT_THAT(log.toStdString(), Not(HasSubstr("CMD>> Cue 7")));
    EXPECT_GT(console.line().changeStamp(), stamp);
}

TEST(CmdLineClass, TakesBackAndAnswersQuestions) {
    const Console console;
    console.Type("1/5!");
    console.Type("<");
    EXPECT_EQ(console.text() + console.selection(), "") << "Clear behind a command lets the selection go";

    console.Type("1/5!");
    console.session().isShiftHeld = true;
    console.Type("<");
    EXPECT_EQ(console.text(), "1 thru 5 Remove Delta ");
    console.Type("<");
    EXPECT_EQ(console.text() + console.selection(), "") << "with Shift the whole command goes";
    console.session().isShiftHeld = false;

    console.Press(Key::LookByNumber);
    console.Type("5");
    console.line().HandleKey(Key::Question);
    EXPECT_EQ(console.text(), "Look 5 >> Are you sure? << ");
    console.Type("U");
    EXPECT_EQ(console.text(), "");
}

TEST(CmdLineClass, GivesNumbersToCommands) {
    const Console console;
    using Range = TokenLineClass::Range;
    const auto lineOf = [&](const std::string& keys) -> const TokenLineClass& {
        console.line().Clear();
        console.Type(keys);
        console.line().FinishActiveValue();
        return console.line().lines().back();
    };
    EXPECT_THAT(lineOf("RL5/2+7+9/").CollectRanges(TokenId::Look),
                testing::ElementsAre(Range{2, 5}, Range{7, 7}, Range{9, 9}));
    EXPECT_TRUE(lineOf("1@5").isSingleDigit);
    EXPECT_FALSE(lineOf("1@05").isSingleDigit);
    struct Case {
        const char* keys;
        std::optional<int> first;
        std::optional<int> second;
    };
    for (const Case& c : {Case{"C1T2", {}, 2000}, Case{"C1T2/", 2000, {}}, Case{"C1T2/3", 2000, 3000},
                          Case{"C1T/3", {}, 3000}, Case{"C1T", {}, {}}}) {
        const TokenLineClass::Times times = lineOf(c.keys).ReadTimeAndDelayTokens();
        EXPECT_EQ(times.first, c.first) << c.keys;
        EXPECT_EQ(times.second, c.second) << c.keys;
    }
    console.line().Clear();
    EXPECT_EQ(console.line().GetDefaultLevel(), 80);
    console.Type("C1");
    EXPECT_EQ(console.line().GetDefaultLevel(), 100);
    const HeldClock clock;
    console.Type("!1");
    console.Press(Key::On);
    EXPECT_EQ(console.line().GetDefaultLevel(), 80);
    console.Press(Key::On);
    EXPECT_EQ(console.line().GetDefaultLevel(), 100) << "pressed twice at once";
}
}  // namespace
