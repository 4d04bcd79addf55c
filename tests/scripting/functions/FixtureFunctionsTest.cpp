/*
 * Exercises the script functions that select, dim, park, highlight, flash and search fixtures, and
 * the parser of fixture set texts. Calls go through Lua; the tests then read the selection in its
 * own order, the values sent, or the state of the session. Time must pass between a change of
 * level and reading it. The session holds the selection, so rows and steps of a test depend on the
 * ones before.
 */
#include <gmock/gmock.h>

#include "RunningConsole.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "programming/SessionClass.h"
#include "scripting/functions/FixtureSets.h"
#include "values/Programmer.h"

using testing::ElementsAre;

namespace {
struct FixtureFunctionsTest : RunningConsole {
    // Each number is followed by the separator, so the expected texts end with one.
    static std::string Selected() { return Run("print(KX.GetCurrentSelectionSet('+'))"); }
    static std::vector<std::uint32_t> Parse(const QString& text) {
        std::vector<std::uint32_t> numbers;
        for (const FixtureClass* fixture : ParseFixtureSetText(text)) numbers.push_back(fixture->number());
        return numbers;
    }
};

template <class Item>
void Record(Item& item, std::initializer_list<std::uint32_t> fixtures) {
    for (const std::uint32_t fixture : fixtures) {
        // The values say which fixtures an item holds, the list beside them the order in which
        // they were recorded. Both are filled so that the :S and >S forms have an order to return.
        item.values.AddToRanges(Handle::Attribute(intensityId, fixture).value(), 50000);
        item.intensityOrder.push_back(Handle::Fixture(fixture));
    }
}
}  // namespace

TEST_F(FixtureFunctionsTest, SelectAndSetLevels) {
    struct Case {
        const char* call;
        const char* result;
        const char* selected;
    };
    // A range selects in the direction it is written, and further calls append. Calls that give
    // ERROR leave the selection as it was. A set level also selects its fixture, as 9 shows, while
    // an empty set means the current selection.
    for (const Case& c : {Case{"Select('3/1')", "nil", "3+2+1+"},
                          {"Deselect('2')", "nil", "3+1+"},
                          {"Select(7)", "nil", "3+1+7+"},
                          {"Select()", "ERROR", "3+1+7+"},
                          {"Deselect({})", "ERROR", "3+1+7+"},
                          {"SetLevel('', '50%')", "nil", "3+1+7+"},
                          {"SetLevel('9', 255, 2)", "nil", "3+1+7+9+"},
                          {"SetLevel(9, 'full')", "nil", "3+1+7+9+"},
                          {"SetLevel(9)", "ERROR", "3+1+7+9+"}}) {
        EXPECT_EQ(Call(c.call), c.result) << c.call;
        EXPECT_EQ(Selected(), c.selected) << c.call;
    }
    Pass(1s);
    EXPECT_EQ(Value(7), 50000);
    // Fixture 9 is halfway through its two seconds to full. The later 'full' without a time did
    // not cut the fade short.
    EXPECT_NEAR(Value(9), 50000, 5000) << "the time is in seconds";
    Run("KX.SetLevel('20', '10%') KX.Deselect('20')");
    Pass(0ms);
    Run("KX.RemDim()");
    Pass(0ms);
    // RemDim takes down what is not selected: 20 was deselected before and goes to 0, while 7 is
    // still selected and keeps its level.
    EXPECT_THAT((std::vector{Value(7), Value(20)}), ElementsAre(50000, 0));

    ConsoleSession()->GetProgrammer().isSelectionFinished = true;
    Run("KX.Select('5')");
    EXPECT_EQ(Selected(), "5+") << "a new selection";
    consoleSessionOwner->DeleteSession();
    // Without a session there is no selection to work on, and the calls must report this instead
    // of reaching for it.
    EXPECT_EQ(Call("Select(1)") + Call("SetLevel(1, 1)") + Call("FlashFixture()"), "ERRORERRORERROR");
}

TEST_F(FixtureFunctionsTest, UnderstandFixtureSets) {
    LookPageClass& page = *lookPagePool->CreateList("Page 1");
    LookClass& look = *page.FindOrCreateItem(2000);
    look.label = "Wash";
    Record(look, {8, 4});
    CueListClass& list = *cueListPool->CreateList("Second");
    Record(*list.FindOrCreateItem(4000), {30, 20});
    ConsoleSession()->currentCueList = list.handle;
    // With fixture 1 gone, place and number differ, so the cases below can tell the two apart.
    fixturePool->Remove(Handle::Fixture(1));
    struct Case {
        const char* text;
        std::vector<std::uint32_t> numbers;
    };
    // After # the numbers are those of fixtures, otherwise places among the existing ones. Ranges
    // and parts joined by + count places from 1, so 1/3 is 2, 3, 4; single numbers and comma lists
    // count from 0, so 2,3 is 4, 5. Ends far beyond the last fixture are cut. Looks and cues give
    // their fixtures by number, or with S in the order recorded. An empty name before > means the
    // current cue list.
    for (const Case& c : std::initializer_list<Case>{{"#3,5", {3, 5}},
                                                     {"#4/2", {4, 3, 2}},
                                                     {"1/3", {2, 3, 4}},
                                                     {"2,3", {4, 5}},
                                                     {"3/1+5", {4, 3, 2, 6}},
                                                     {"1/2 5", {2, 3}},
                                                     {"0", {2}},
                                                     {"98/1048575", {99, 100}},
                                                     {"#1048575/99", {100, 99}},
                                                     {"3,x", {5}},
                                                     {"Page 1:#2", {4, 8}},
                                                     {"Page 1:0", {4, 8}},
                                                     {"Page 1:Wash:S", {8, 4}},
                                                     {"Page 1:Spot", {}},
                                                     {"Page 2:0", {}},
                                                     {"Second>#4", {20, 30}},
                                                     {">#4>S", {30, 20}},
                                                     {"anything", {}}}) {
        EXPECT_EQ(Parse(c.text), c.numbers) << c.text;
    }
    EXPECT_EQ(Parse("*").size(), 99u);
}

TEST_F(FixtureFunctionsTest, SetFixturesApart) {
    Run("KX.SetLevel('1/2', '60%')");
    Pass(0ms);
    EXPECT_EQ(Call("FixturePark('#1')"), "true");
    EXPECT_EQ(Call("FixturePark({})"), "nil");
    Run("KX.SetLevel('1/2', 0)");
    Pass(0ms);
    // The parked fixture 1 holds the 60 percent it had when it was parked, while 2 follows the new
    // level. Unparking then lets the 0 through.
    EXPECT_THAT((std::vector{Value(1), Value(2)}), ElementsAre(60000, 0));
    Run("KX.FixtureUnPark('*') KX.FixtureHighlight('#3', 1) KX.FlashFixture(4)");
    Pass(0ms);
    EXPECT_EQ(Value(1), 0);
    EXPECT_GT(Value(3), 50000);
    EXPECT_TRUE(fixturePool->GetFixture(4)->isFlashing);
    EXPECT_TRUE(ConsoleSession()->state.doFlashesBlink);
    EXPECT_EQ(Call("FlashFixture('x')"), "ERROR");
    // An empty set ends the flashing and also clears the blink state of the session.
    Run("KX.FixtureHighlight('#3', 0) KX.FlashFixture('')");
    Pass(0ms);
    EXPECT_THAT((std::vector{Value(3), Value(4)}), ElementsAre(0, 0));
    EXPECT_FALSE(ConsoleSession()->state.doFlashesBlink);
    // The number loses its fraction, the table is dropped, and texts come back unchanged, whether
    // or not they name a fixture.
    EXPECT_EQ(Run("print(KX.FixtureGet(3.7, {}, 'a', '5'))"), "3a5");

    EXPECT_EQ(Call("FixtureCheckForward()"), "false");
    ConsoleSession()->state.currentBuffer = Handle(0x01003007);
    // Discards the keys queued so far, so that the check below sees those of the next calls alone.
    ConsoleSession()->TakeKeys();
    EXPECT_EQ(Run("print(KX.FixtureCheckForward(), KX.FixtureCheckBack(), KX.FixtureCheckBack(1))"), "truetruefalse");
    // Each of the two accepted calls queues two keys; the one refused for its argument queues
    // none.
    EXPECT_THAT(ConsoleSession()->TakeKeys(), ElementsAre(0x1452004A, 0x1492004A, 0x14520048, 0x14920048));
}

TEST_F(FixtureFunctionsTest, TurnMovingLightsRound) {
    Run("KX.SetFixtureType(201, 'Generic', 'Moving Spot', '16 bit') KX.Select(201) KX.AttributeFade(201, 'tilt', 30)");
    Pass(0ms);
    Run("KX.FlipCurrentSelectionSet()");
    Pass(0ms);
    // Half a turn of pan with the tilt negated points the beam in the same direction from the
    // other side.
    EXPECT_THAT((std::vector{Value(201, panId), Value(201, tiltId)}), ElementsAre(180000, -30000));
}

TEST_F(FixtureFunctionsTest, SearchByWhatIsInUse) {
    Run("KX.SetLevel('2/6', '50%') KX.SetLevel('8', '20%') KX.Deselect('1/100')");
    Pass(0ms);
    // The two numbers after the fourth argument are a page, counted from 0, and its size. In use
    // are 2 to 6 and 8, so page 1 of three is 5, 6, 8. A size of -1 sets no limit. Property names
    // at the end replace the fixture numbers in the result, as in number and level for 1 and 7.
    // Errors come back as text.
    for (const auto& [arguments, result] : {std::pair("'#1/10', 'inuse', 0, '', 1, 3", "5\t6\t8"),
                                            {"'#1/10', 'inuse', 8, 'I', 0, 100", "8"},
                                            {"'#1/10', 'notinuse', 0, 'A', 0, 2, 'number', 'Intensity'", "1\t0\t7\t0"},
                                            {"'#9/8', '', 0, '', 0, -1, 'intensity'", "0\t20"},
                                            {"'#1', {}, 0, '', 0, 0", "ERROR: Incorrect in use specification."},
                                            {"'#1'", "ERROR:Not enough arguments to function. Must be 6"}}) {
        EXPECT_EQ(Call(std::string("SearchFixtureProperties(") + arguments + ")"), result) << arguments;
    }
}
