/*
 * Types key sequences at a simulated console and checks what they do to fixtures: their levels,
 * positions, times, parking and blind values, and the text and selection of the command line.
 * Typed keys change the programmer, engine ticks carry that to the attributes, and the tests then
 * read final or sent values. The clock is held and moves when Tick advances it, so a fade can be
 * examined partway. Steps within a test build on each other, since levels, selection and an open
 * line last until something replaces them. Values are in thousandths: 50 percent is 50000 and 90
 * degrees is 90000.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>

#include "library/LibrarySupport.h"
#include "programming/Console.h"
#include "values/FullPass.h"
#include "values/ValuesSupport.h"

using testing::ElementsAre;

namespace {
/// Ten dimmers and two moving lights, and looks that record them.
struct FixtureCommandTest : testing::Test, Console {
    // Type 5 is the one that the constructor's handle ends in. Its ranges set the results of the
    // last test, where pan toggles between -270000 and 270000 and zoom goes to 50000.
    const TestLibrary library{"type 5 Generic Spot A\n1 Pan -270 270\n2 Tilt -135 135\n3 Zoom 30 50\n"};
    HeldClock clock;
    TestItems items;

    FixtureCommandTest() : Console(10) {
        for (const std::uint32_t number : {11U, 12U}) Patch(number).libraryType = Handle(0x1B000005);
        // The patch was written to directly, so the assignments are rebuilt before the tests use
        // pan and zoom on 11 and 12.
        fixturePool->RebuildLibraryAssignments();
        items.blockCue = Handle(1);
        Tick();
    }
    // The clock moves before each engine tick. A time that is no multiple of the loop period is
    // rounded up to the next whole tick, and zero runs none.
    void Tick(std::chrono::milliseconds time = std::chrono::milliseconds(loopPeriodMs)) {
        for (; time > 0ms; time -= std::chrono::milliseconds(loopPeriodMs)) {
            clock.Advance(std::chrono::milliseconds(loopPeriodMs));
            engineTick();
        }
    }
    // Both lookups are dereferenced, so the fixture must exist and have the attribute. Pan, for
    // example, is asked of 11 and 12, not of the dimmers.
    static AttributeClass& Attribute(std::uint32_t fixture, std::uint32_t id = intensityId) {
        return *fixturePool->GetFixture(fixture)->GetAttribute(id);
    }
    /// The intensities of the first fixtures, after everything has arrived.
    std::vector<int> Levels(std::uint32_t count = 4) {
        // Reading levels moves the clock by at least 100 ms, which counts in a test that measures
        // fades or quick presses.
        Tick(100ms);
        std::vector<int> levels;
        for (std::uint32_t number = 1; number <= count; ++number) levels.push_back(Attribute(number).finalValue);
        return levels;
    }
    std::vector<int> LevelsAfter(const std::string& keys, std::uint32_t count = 4) {
        Type(keys);
        return Levels(count);
    }
    // Looking creates the fade if there is none, so a check may see a fresh fade instead of
    // failing on a missing one.
    static FadeClass& Manual(std::uint32_t fixture, std::uint32_t id = intensityId) {
        return Attribute(fixture, id).FindOrCreateFade(liveBuffer, manualSource);
    }
};
}  // namespace

TEST_F(FixtureCommandTest, FixturesGoToTheLevelThatIsTyped) {
    EXPECT_THAT(LevelsAfter("1 Thru 3 At 50 Enter"), ElementsAre(50000, 50000, 50000, 0));
    EXPECT_EQ(text(), "1 thru 3 At 50*");
    // Every case goes on where the one before ended.
    struct Case {
        const char* keys;
        std::vector<int> levels;
    };
    // A range is spread in the order of selection: over four fixtures 0 - 100 gives 0, 33333,
    // 66666 and 100000, cut off, not rounded, and 4 Thru 1 turns it round. Results stop at full,
    // so 100000 + 10 stays while 66666 becomes 76666. After a point the level counts to 255: 128 /
    // 255 is 50.196 percent. An unknown fixture changes nothing.
    for (const Case& c : {Case{"2 At 5 Enter", {50000, 50000, 50000, 0}},  // one digit counts tens
                          {"2 At 05 Enter", {50000, 5000, 50000, 0}},
                          {"At 7 Enter", {50000, 70000, 50000, 0}},  // still fixture 2
                          {"1 Thru 4 At 0 - 100 Enter", {0, 33333, 66666, 100000}},
                          {"4 Thru 1 At 0 - 100 Enter", {100000, 66666, 33333, 0}},
                          {"1 + 2 At + 10 Enter", {100000, 76666, 33333, 0}},
                          {"1 + 2 At - 10 Enter", {90000, 66666, 33333, 0}},
                          {"1 At .128 Enter", {50196, 66666, 33333, 0}},
                          {"3 At 999 Enter", {50196, 66666, 100000, 0}},
                          {"99 At 50 Enter", {50196, 66666, 100000, 0}},
                          {"3 At Enter", {50196, 66666, 100000, 0}}}) {
        EXPECT_EQ(LevelsAfter(c.keys), c.levels) << c.keys;
    }
    EXPECT_TRUE(line().isExecuted()) << "without a level it is done with, too";
    Type("1 Thru 2 At 80 Enter");
    // Proportional scales what is there instead of replacing it: 80000 * 50 / 100 is 40000.
    // Fixture 3 isn't selected and keeps 100000.
    Press(Key::Proportional);
    EXPECT_THAT(LevelsAfter("50 Enter", 3), ElementsAre(40000, 40000, 100000));
}

TEST_F(FixtureCommandTest, KeysWithALevelOfTheirOwnActAtOnce) {
    Type("1 Thru 2");
    // No Enter follows these keys, and the selection stays in force from one to the next until a
    // number is typed.
    Press(Key::AtFull);
    EXPECT_THAT(Levels(3), ElementsAre(100000, 100000, 0));
    Press(0x14120010);  // At 0
    EXPECT_THAT(Levels(3), ElementsAre(0, 0, 0));
    Press(Key::On);
    EXPECT_THAT(Levels(3), ElementsAre(80000, 80000, 0));
    Press(Key::On);
    EXPECT_THAT(Levels(3), ElementsAre(100000, 100000, 0)) << "pressed twice at once";
    // A step is 10000, so two of them lead from 100000 to 80000. With shift held it is 1000.
    Press(Key::Down);
    Press(Key::Down);
    EXPECT_THAT(Levels(3), ElementsAre(80000, 80000, 0)) << "both steps count, though no tick lies between them";
    session().isShiftHeld = true;
    Press(Key::Up);
    EXPECT_THAT(Levels(3), ElementsAre(81000, 81000, 0));
    session().isShiftHeld = false;
    Type("3");
    EXPECT_EQ(selection(), "") << "the next number begins a new selection";
}

TEST_F(FixtureCommandTest, ALevelNeedsNoEnterWhereTheConsoleIsSetSo) {
    settings.console.levelEntryMode = 1;
    EXPECT_THAT(LevelsAfter("1 At 5"), ElementsAre(50000, 0, 0, 0));
    // A leading zero makes the level wait for two more digits. After 03 the old 50000 still
    // stands, and the 5 completes 035, which is 35 percent.
    EXPECT_THAT(LevelsAfter("1 At 03"), ElementsAre(50000, 0, 0, 0));
    EXPECT_THAT(LevelsAfter("5"), ElementsAre(35000, 0, 0, 0));
    // In this mode one digit isn't enough: 7 changes nothing until the 5 makes it 75.
    settings.console.levelEntryMode = 2;
    EXPECT_THAT(LevelsAfter("2 At 7"), ElementsAre(35000, 0, 0, 0));
    EXPECT_THAT(LevelsAfter("5"), ElementsAre(35000, 75000, 0, 0));
}

TEST_F(FixtureCommandTest, ValuesTakeTheTimesThatAreTyped) {
    // The range after the second At gives fixture 1 one second and fixture 2 three. The Thru 1 is
    // a delay for both.
    Type("1 Thru 2 At 99 At 1 - 3 Thru 1 Enter");  // 1 to 3 seconds, after one
    // Half a second of fading is over by now: fixture 1 is at 99000 / 2 = 49500, fixture 2 at
    // 99000 / 6 = 16500. The tolerance allows for whole ticks.
    Tick(1500ms);
    EXPECT_NEAR(Attribute(1).finalValue, 49500, 2500);
    EXPECT_NEAR(Attribute(2).finalValue, 16500, 2500);
    // That makes 4.1 seconds, just past the one of delay and three of fade that fixture 2 needs.
    Tick(2600ms);
    EXPECT_EQ(Attribute(2).finalValue, 99000);
    Type("1");
    // The 2 that follows is the release time in seconds, not a fixture: one second later fixture 1
    // is halfway down from 99000, and fixture 2 isn't touched.
    Press(0x1430001D);  // Release In Time
    Type("2 Enter");
    Tick(1s);
    EXPECT_NEAR(Attribute(1).finalValue, 49500, 2500);
    Tick(1100ms);
    EXPECT_EQ(Attribute(1).finalValue, 0);
    EXPECT_EQ(Attribute(2).finalValue, 99000);
    Type("2");
    // This release takes no time, so a single tick is enough to reach zero.
    Press(0x143000C9);  // Release
    Type("Enter");
    Tick();
    EXPECT_EQ(Attribute(2).finalValue, 0);
    EXPECT_EQ(selection(), "2");

    // From here the same syntax writes times in milliseconds, not levels. 2 - 4 over three
    // fixtures gives 2000, 3000 and 4000, and + 1 adds 1000 to the time that is there.
    session().entryMode = SessionClass::EntryMode::Time;
    Type("1 Thru 3 At 2 - 4 Thru 1 Enter");
    EXPECT_EQ(Manual(2).valueTimeMs, 3000);
    EXPECT_EQ(Manual(3).valueTimeMs, 4000);
    EXPECT_EQ(Manual(3).valueDelayMs, 1000);
    Type("3 At + 1 Enter");
    EXPECT_EQ(Manual(3).valueTimeMs, 5000);
    Type("3 At");
    Press(Key::CueTime);
    Type("Enter");
    // Cue Time leaves -1, which is distinct from a typed time of zero.
    EXPECT_EQ(Manual(3).valueTimeMs, -1);
}

TEST_F(FixtureCommandTest, ChangesOtherAttributes) {
    const auto value = [this](std::uint32_t fixture, std::uint32_t id) {
        Tick(100ms);
        return Attribute(fixture, id).finalValue;
    };
    session().currentAttribute = panId;
    Type("11 Thru 12 Enter");
    Press(0x143000C3);  // the attribute that the encoders touched last
    Type("90 - 180 Enter");
    EXPECT_EQ(value(11, panId), 90000);
    EXPECT_EQ(value(12, panId), 180000);
    // The intensity of 12 now differs from that of 11, so copying too much would show in the check
    // of 11 below.
    Type("12 At 30 Enter 11");
    Press(0x143000C3);
    Press(0x143100A6);  // Copy From
    Type("12 Enter");
    EXPECT_EQ(value(11, panId), 180000);
    EXPECT_EQ(value(11, intensityId), 0) << "only the one attribute";
    // With no attribute named, the copy takes the intensity along as well.
    Type("11");
    Press(0x143100A6);
    Type("12 Enter");
    EXPECT_EQ(value(11, intensityId), 30000);
    Type("11 At 10 Enter 11");
    // The family limits Home to position: pan returns to 0 while the intensity of 10 percent
    // stays.
    Press(Key::Position);
    Press(0x1431009E);  // Home
    Type("Enter");
    EXPECT_EQ(value(11, panId), 0);
    EXPECT_EQ(value(11, intensityId), 10000);
    EXPECT_EQ(text(), "11 Position  Home*");
    Type("12");
    // Knockout, Remove Delta and Assign Part act on the press, without Enter or a tick, so the
    // flags can be read straight away.
    Press(0x143100A5);  // Knockout
    EXPECT_NE(Manual(12, panId).state & ValueFlag::Captured, 0U);
    Type("12");
    Press(Key::RemoveDelta);
    EXPECT_EQ(Manual(12, panId).state & ValueFlag::Changed, 0U);
    Type("12");
    Press({Key::AssignPart, 3});
    EXPECT_EQ(text(), "12 Assign Part C*");
    // Parts are counted from 1 in the data and shown as letters, so 3 reads as C.
    EXPECT_EQ(Manual(12, panId).timingPart, 3);
}

TEST_F(FixtureCommandTest, RecallsLooksAndPalettes) {
    lookPagePool->CreateList("Scene A")->systemPage = true;
    LookPageClass& page = *lookPagePool->CreateList("Places");
    page.filter = positionFamily;
    settings.currentLookPage = page.handle;
    // Item numbers are in thousandths too, so 2000 is what is typed as 2.
    LookClass& look = *page.FindOrCreateItem(2000);
    // Only 11 belongs to the look itself. Recalling it leaves 12 at 0 although a pan for 12 is
    // stored, but the palette recall further down does reach 12.
    look.fixtures.SetKey(11);
    items.values[look.handle] = {
        {Attribute(11).handle, 50000}, {Attribute(11, panId).handle, 30000}, {Attribute(12, panId).handle, -30000}};
    // The level scales the intensity, 50000 * 50 / 100 = 25000, and leaves the pan at its stored
    // 30000.
    Type("Look 2 At 50 Enter");
    Tick(100ms);
    EXPECT_EQ(Attribute(11).finalValue, 25000) << "full is what the look has";
    EXPECT_EQ(Attribute(11, panId).finalValue, 30000);

    Type("11 Thru 12 At");
    // Position after At leads to the page whose filter is that family, and the next number picks
    // an item there.
    Press(Key::Position);
    EXPECT_EQ(text(), "11 thru 12 At Places ");
    Type("9 Enter");
    EXPECT_EQ(Attribute(12, panId).finalValue, 0) << "no such palette";
    Press({Key::AtPalette, positionFamily});
    Type("2 Enter");
    Tick(100ms);
    EXPECT_EQ(Attribute(12, panId).finalValue, -30000);
    EXPECT_EQ(Attribute(11).finalValue, 25000) << "the page is for positions";
    Type("12 At Group 9999999 Enter");
    EXPECT_EQ(text(), "12 At  Group 9999999*") << "no such group";
}

TEST_F(FixtureCommandTest, SeeksPalettesByText) {
    LookPageClass& page = *lookPagePool->CreateList("Places");
    page.filter = positionFamily;
    const auto record = [&](int number, const QString& label, std::int32_t pan) {
        LookClass& look = *page.FindOrCreateItem(number * 1000);
        look.label = label;
        items.values[look.handle] = {{Attribute(11, panId).handle, pan}};
        return look.handle;
    };
    const Handle drums = record(1, "Drums", 10000);
    const Handle singer = record(2, "Singer", 20000);
    const auto panAfter = [&](const char* text) {
        Type(text);
        Type("Enter");
        Tick(100ms);
        return Attribute(11, panId).finalValue;
    };
    constexpr Key palette{0x14310002};
    // The palette key has no family of its own here. This one makes it open Places.
    session().GetProgrammer().encoderFamily = positionFamily;
    Type("11");
    Press(palette);
    EXPECT_EQ(text(), "11 Places ");
    EXPECT_THAT(session().palettes, ElementsAre(drums, singer));
    // Character keys follow the order of the character set from the space on. Both labels contain
    // an s, so both stay in the list and only their order changes.
    Press(Key::FirstCharacter + ('S' - ' '));
    EXPECT_THAT(session().palettes, ElementsAre(singer, drums)) << "a name that begins so is better";
    EXPECT_EQ(panAfter("'ing"), 20000);
    EXPECT_EQ(text(), "");
    Press(palette);
    // Held shift keeps the line open after Enter, with the palette's label in it. Without shift
    // the line was empty afterwards.
    session().isShiftHeld = true;
    EXPECT_EQ(panAfter("'drum"), 10000);
    EXPECT_EQ(text(), "11 Places Drums") << "another one may follow";
    session().isShiftHeld = false;
    line().Clear();
    Press(palette);
    // A search without a match still completes the line but changes nothing, so pan keeps the
    // 10000 of Drums.
    EXPECT_EQ(panAfter("'xyz"), 10000) << "no such palette";
    EXPECT_TRUE(line().isExecuted());
}

TEST_F(FixtureCommandTest, APointNamesAnAttributeByItsNumber) {
    // Pan has number 1 in the library text. Its 90 is an angle, and the line shows the name in
    // place of the number.
    Type("11.1 At 90 Enter");
    Tick(100ms);
    EXPECT_EQ(text(), "11 Pan 90*");
    EXPECT_EQ(Attribute(11, panId).finalValue, 90000);
    // An unknown attribute number makes the line refuse At, so the text stops at the number.
    Type("11.99 At");
    EXPECT_EQ(text(), "11.99") << "it has no such attribute";
    Type("Enter 11.1");
    Press(0x1431009E);  // Home
    Type("Enter");
    Tick(100ms);
    EXPECT_EQ(text(), "11 Pan  Home*");
    EXPECT_EQ(Attribute(11, panId).finalValue, 0);
}

TEST_F(FixtureCommandTest, ClearingLetsGoOfWhatTheLineNames) {
    constexpr Key clearValues{0x14300045};
    constexpr Key pan{0x143000C3};
    session().currentAttribute = panId;
    Type("11 At 40 Enter 11");
    Press(pan);
    Type("90 Enter 11 Enter");
    // The clear key follows the entry mode. Here it is pressed on position times and must leave
    // the pan value of 90000 alone.
    session().entryMode = SessionClass::EntryMode::Time;
    line().Clear();
    Press(Key{0x143000BE});  // Position Time
    Press(clearValues);
    session().entryMode = SessionClass::EntryMode::Level;
    Tick(100ms);
    EXPECT_EQ(Attribute(11, panId).finalValue, 90000) << "times are no values";
    line().Clear();
    Type("11");
    // Naming pan narrows the clearing: pan goes back to 0 while the intensity of the same fixture
    // stays at 40000.
    Press(pan);
    Press(clearValues);
    Tick(100ms);
    EXPECT_EQ(Attribute(11, panId).finalValue, 0);
    EXPECT_EQ(Attribute(11).finalValue, 40000);
}

TEST_F(FixtureCommandTest, ProtectedValuesStayAsTheyAre) {
    items.values.clear();
    Type("1 At 50 Enter 11 At");
    Tick(100ms);
    Press(Key::Protected);
    EXPECT_EQ(text(), "11 At  Protected*");
    // The equality is meant to be exact: another programmer flag would fail the test just as a
    // missing one would.
    EXPECT_EQ(Manual(11).state & ValueFlag::OfProgrammer, ValueFlag::Selected | ValueFlag::Held | ValueFlag::Changed);
    EXPECT_NE(Manual(11).markValue, 0U);
    // At without an attribute concerns intensity, so pan gets no mark. Protecting holds the
    // present level, which is why the intensity stays at 0.
    EXPECT_EQ(Manual(11, panId).markValue, 0U);
    Tick(100ms);
    EXPECT_EQ(Attribute(11).finalValue, 0);
}

TEST_F(FixtureCommandTest, TypingBlindLeavesTheStageAlone) {
    const auto blindLevel = [](std::uint32_t fixture) {
        return Attribute(fixture).GetBufferValue(session().state.handle)->value;
    };
    Type("1 Thru 2 At 20 Enter");
    // The buffer decides which line, selection and values the keys reach. From here the stage
    // keeps 20000 while blind values change.
    session().state.currentBuffer = blindBuffer;
    EXPECT_EQ(text() + selection(), "") << "the blind programmer has a line and a selection of its own";
    EXPECT_THAT(LevelsAfter("2 Thru 3 At 50 Enter"), ElementsAre(20000, 20000, 0, 0));
    EXPECT_EQ(selection(), "2/3");
    EXPECT_EQ(blindLevel(2), 50000);
    EXPECT_THAT(LevelsAfter("At + 10 Enter"), ElementsAre(20000, 20000, 0, 0));
    EXPECT_EQ(blindLevel(3), 60000);
    Type("3");
    Press(0x143000C9);  // Release
    Type("Enter");
    Tick(100ms);
    Type("2");
    // Live copies the stage value into the blind programmer: fixture 2 goes from 50000 blind to
    // the 20000 it has on stage.
    Press(0x14310061);  // Live
    Type("Enter");
    Tick(100ms);
    EXPECT_EQ(blindLevel(2), 20000);
    session().state.currentBuffer = liveBuffer;
    EXPECT_EQ(text(), "1 thru 2 At 20*");
    EXPECT_EQ(selection(), "1/2");
}

TEST_F(FixtureCommandTest, ParkingTakesAnEnter) {
    Type("1 Thru 2 At 60 Enter 1");
    Tick(100ms);
    Press(Key::Park);
    EXPECT_EQ(lastMessage(), "");
    Type("Enter");
    EXPECT_EQ(lastMessage(), "Attributes Parked");
    // The parked fixture 1 still accepts the new level but goes on sending 60000. The 10000 shows
    // once it is unparked.
    Type("1 Thru 2 At 10 Enter");
    Tick(100ms);
    EXPECT_EQ(Attribute(1).sentValue, 60000);
    EXPECT_EQ(Attribute(2).sentValue, 10000);
    // A level in the line is parked along with the fixture, so 2 sends 30000.
    Type("2 At 3");
    Press(Key::Park);
    Type("Enter 1 Thru 2");
    Tick(100ms);
    EXPECT_EQ(Attribute(2).sentValue, 30000);
    Press(0x143100A8);
    Type("Enter");
    Tick(100ms);
    EXPECT_EQ(lastMessage(), "Attributes Unparked");
    EXPECT_EQ(Attribute(1).sentValue, 10000);

    Type("1 Thru 2 At 20 Enter");
    session().state.currentBuffer = blindBuffer;
    // Parking reaches the output even from blind, and it goes by the blind line: 3 sends 70000,
    // while 1 and 2, still selected live, stay unparked.
    Type("3 At 70");
    Press(Key::Park);
    Type("Enter");
    Tick(100ms);
    EXPECT_EQ(Attribute(1).sentValue, 20000) << "selected on stage, and not meant";
    EXPECT_EQ(Attribute(3).sentValue, 70000);
}

TEST_F(FixtureCommandTest, FamiliesAreChosenBeforeEnter) {
    session().currentAttribute = panId;
    Type("11 At 40");
    // The key only narrows what Enter will apply. Clear takes that back, so the later Enter sets
    // the intensity after all.
    Press(0x14310012);  // only the position
    Tick(100ms);
    EXPECT_FALSE(line().isExecuted());
    EXPECT_EQ(Attribute(11).finalValue, 0);
    Type("Clear");
    EXPECT_FALSE(line().isExecuted()) << "taking a keyword back doesn't act";
    Type("Enter");
    Tick(100ms);
    EXPECT_EQ(Attribute(11).finalValue, 40000);
}

TEST_F(FixtureCommandTest, LookButtonsRecallValues) {
    LookPageClass& page = *lookPagePool->CreateList("Scenes");
    settings.paletteLists[0] = {{.action = 2, .lookPage = page.handle}};
    LookClass& look = *page.FindOrCreateItem(1000);
    look.fixtures.SetKey(1);
    // Fixture 2 has a stored level but isn't one of the look's fixtures, so the button leaves it
    // at 0.
    items.values[look.handle] = {{Attribute(1).handle, 60000}, {Attribute(2).handle, 60000}};
    Press(Key::LookButton1);
    EXPECT_EQ(selection(), "1");
    // The first press selects the look's fixtures. This one, with no tick between, brings in their
    // values.
    Press(Key::LookButton1);
    EXPECT_THAT(Levels(2), ElementsAre(60000, 0)) << "pressed twice at once";
}

/// A tick evaluates only what something asked for. Whatever is typed, that is all that changes.
TEST_F(FixtureCommandTest, AFullPassFindsNothingThatTheTicksMissed) {
    constexpr std::uint32_t actions[] = {0x1431009E, 0x143100A4, 0x143100A5, 0x143100A7, 0x143100A8, 0x14300046,
                                         0x143100A6, 0x14300015, 0x1430000B, 0x143000C9, 0x1430001D, 0x14300045,
                                         0x14300024, 0x14120039, 0x14120025, 0x1431004A, 0x14120034, 0x143000AE};
    const auto values = [] {
        std::vector<std::int32_t> all;
        attributePool->ForEach([&](const AttributeClass& attribute) { all.push_back(attribute.sentValue); });
        return all;
    };
    // The fixed seed makes a failure come again with the same keys.
    std::mt19937 random(1);
    // The remainder keeps results from 0 to end - 1, so end must not be zero.
    const auto below = [&](std::uint32_t end) { return random() % end; };
    for (int i = 0; i < 500; ++i) {
        std::string keys = std::to_string(below(12) + 1) + " Thru " + std::to_string(below(12) + 1);
        if (below(2) == 0) keys += " At " + std::to_string(below(101)) + " At " + std::to_string(below(3)) + " Enter";
        Type(keys);
        Tick(100ms);
        const std::uint32_t action = actions[below(std::size(actions))];
        Press(action);
        // Some keys, such as Release In Time, can take a number, so half of the runs give them
        // one.
        Type(below(2) == 0 ? "Enter" : "1 Enter");
        // Waiting 0 to 999 ms stops some fades midway, where a missed attribute is most likely to
        // show.
        Tick(std::chrono::milliseconds(below(1000)));
        // No time passes from here on.
        for (int pass = 0; pass < 3; ++pass) engineTick();
        const auto before = values();
        // With the clock standing still, evaluating everything must give the same values again. A
        // difference is an attribute that the ticks should have evaluated and didn't.
        RequestFullPasses(1);
        engineTick();
        ASSERT_EQ(values(), before) << keys << " and key " << std::hex << action;
    }
}

TEST_F(FixtureCommandTest, RemDimLeavesTheSelectionAlone) {
    // The last 2 stays in the open line as the selection, so it keeps its 60000 when the others go
    // to 0.
    Type("1 Thru 3 At 60 Enter 2");
    Tick();
    Press(0x14300024);
    Press(0x14300024);  // without a cue list it is for all lights
    EXPECT_THAT(Levels(3), ElementsAre(0, 60000, 0));
}

TEST_F(FixtureCommandTest, EncodersOpenFans) {
    Type("1 Thru 5 Enter");
    EncoderFan& fan = session().fan;
    fan.shape = FanShape::Falling;
    fan.Turn(session(), intensityId, 4, false);
    // Turns of one fan add up: 4 and 6 make 10 percent for the first lamp, falling by a quarter of
    // that to 0 at the fifth.
    fan.Turn(session(), intensityId, 6, false);
    EXPECT_THAT(Levels(5), ElementsAre(10000, 7500, 5000, 2500, 0));
    // With true the turn changes the number of groups, not the size. Five lamps split into three
    // and two, and each group falls from 10000 to 0.
    fan.Turn(session(), intensityId, 10, true);
    EXPECT_THAT(Levels(5), ElementsAre(10000, 5000, 0, 10000, 0)) << "two groups";
    Type("2 Thru 5 Enter");
    fan.shape = FanShape::Mirrored;
    // Over four lamps, mirrored, 60 adds 30, 10, 10 and 30 percent to levels of 5, 0, 10 and 0.
    // Fixture 1 is no longer selected and stays.
    fan.Turn(session(), intensityId, 60, false);
    EXPECT_THAT(Levels(5), ElementsAre(10000, 35000, 10000, 20000, 30000)) << "a new fan begins where the lamps are";
}

TEST_F(FixtureCommandTest, EncodersTurnAndToggle) {
    const auto value = [this](std::uint32_t id) {
        Tick(100ms);
        return Attribute(11, id).finalValue;
    };
    Type("11 Enter");
    AdjustSelectedAttribute(session(), panId, 5, false);
    EXPECT_EQ(value(panId), 5000);
    // Starting at 5 degrees, toggling goes home first, then to the lower end, the upper end and
    // home again.
    for (const int angle : {0, -270000, 270000, 0}) {
        ToggleSelectedAttribute(session(), panId);
        EXPECT_EQ(value(panId), angle);
    }
    ToggleSelectedAttribute(session(), zoomId);
    EXPECT_EQ(value(zoomId), 50000);
}
