/*
 * Drives the console with key events and compares the command line text, the selection, the last
 * message and the key codes queued for the screen. Taking the queue empties it, so a later check
 * sees only newer codes. Some tests switch global state, such as the link to a main console, and
 * the last one presses thousands of pseudo-random keys.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>

#include "programming/Console.h"
#include "programming/keys/MainConsole.h"
#include "programming/line/KeywordTables.h"

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {
TEST(KeyEntry, KeepsShiftAndLock) {
    const Console console;
    console.Press(Key::Shift, KeyEvent::Release);
    EXPECT_THAT(console.session().TakeKeys(), IsEmpty());
    console.Press(Key::Shift);
    EXPECT_TRUE(console.session().isShiftHeld);
    console.Press(Key::Lock);
    EXPECT_EQ(console.text(), "LOCKED Locked");
    console.Type("1");
    console.Press(Key::Shift, KeyEvent::Release);
    EXPECT_EQ(console.text(), "LOCKED Locked");
    EXPECT_FALSE(console.session().isShiftHeld) << "its release is heard while the console is locked";
    EXPECT_THAT(console.session().TakeKeys(), ElementsAre(0x1452001B, 0x1492001B));
    console.Press(Key::ToggleLock);
    EXPECT_EQ(console.lastMessage(), "Console Unlocked");
    console.Type("1");
    EXPECT_EQ(console.text(), "<1>");

    engineReady = false;
    console.Type("2");
    EXPECT_EQ(console.text(), "<1>") << "no show runs";
}

TEST(KeyEntry, TheConsolesShiftChangesNoKeyThatOthersType) {
    const Console console;
    for (const char* const keys : {"12", "7 At 5.5", "Record 12", "12 Clear"}) {
        console.Type(keys);
        const QString text = console.text();
        console.Press(Key::ClearLine);
        console.session().state.isConsoleShiftHeld = true;
        console.Type(keys);
        EXPECT_EQ(console.text(), text) << keys;
        console.session().state.isConsoleShiftHeld = false;
        console.Press(Key::ClearLine);
    }
}

TEST(KeyEntry, RecordsAndRunsMacros) {
    const Console console;
    console.Press(Key::RecordMacro1 + 2);
    EXPECT_EQ(console.lastMessage(), "Command Line Macro 3 Recording start ");
    console.Type("1 Thru 5");
    console.Press(Key::RunMacro1 + 2);  // takes its own keys up again, once
    // This key belongs to macro 1, yet it ends the recording of macro 3 instead of starting its
    // own.
    console.Press(Key::RecordMacro1);
    EXPECT_EQ(console.lastMessage(), "Command Line Macro 3 Recording end");
    console.line().Clear();
    console.Press(Key::RunMacro1 + 2);
    // The recording holds 1 Thru 5 twice, and the 5 of the first run joins the 1 of the second to
    // make 51.
    EXPECT_EQ(console.text(), "<1/51/5>");
    EXPECT_EQ(console.lastMessage(), "Command Line Macro 3 has run ");
    console.Press(Key::RunMacro1);
    EXPECT_EQ(console.lastMessage(), "Command Line Macro 1 has run ") << "though it is empty";
}

TEST(KeyEntry, SendsKeysToTheMainConsole) {
    const Console console;
    QByteArray sent;
    mainConsole = {7, [&](const QByteArray& line, bool) { sent += line; }};
    remoteHardware = true;
    console.Press({Key::Digit0 + 1, 255});
    console.Press(Key::Enter, KeyEvent::Release);
    remoteHardware = false;
    // The callback holds a reference to the local byte array, so it must be gone before the test
    // ends.
    mainConsole = {};
    EXPECT_EQ(sent,
              "KX.ProcessKey( 7 , 336723969 , true , 255 , 0 )\r\n"
              "KX.ProcessKey( 7 , 336723986 , false , 0 , 0 )\r\n");
    EXPECT_EQ(console.text(), "");
}

TEST(KeyEntry, HandsKeysToTheScreen) {
    const Console console;
    console.Type("1 Thru 5");
    console.line().ProcessKey(Key::At, 5);
    console.session().surfaceMode = SessionClass::ScreenTakesAllKeys;
    console.Press(Key::Enter, KeyEvent::Release);
    // Enter is 0x14120012, the 336723986 of the test above. A release adds 0x800000 to the key
    // code and a press adds 0x400000.
    EXPECT_THAT(console.session().TakeKeys(), ElementsAre(0x1452000F, 0x14920012));
    EXPECT_EQ(console.text(), "1 thru 5*") << "what was being typed is complete";
    console.session().isShiftHeld = true;
    console.Type("1");
    EXPECT_THAT(console.session().TakeKeys(), ElementsAre(0x14520001)) << "Shift and a digit mean what the screen says";
}

TEST(KeyEntry, TurnsWheels) {
    const Console console;
    const auto turn = [](Key wheel, int steps) { Console::Press({wheel, steps}); };
    turn(Key::AttributeWheel, 3);
    turn(Key::AttributeWheel + 1, 3);
    turn(Key::AttributeWheel, 4);
    turn(Key::AttributeWheel + 1, 125);
    // The low byte holds the steps and the next one the wheel. Turns of one wheel add up while
    // they wait, even with another wheel's turn between them: 3 + 4 gives 7. On the second wheel 3
    // + 125 would be 128, past the 127 of a signed byte, so the 125 gets an entry of its own.
    EXPECT_THAT(console.session().TakeKeys(), ElementsAre(0x14610007, 0x14610103, 0x1461017D))
        << "never round the end of a byte";
    console.Type("1 Thru 5");
    turn(Key::IntensityWheel, -12);
    EXPECT_EQ(console.text(), "1 thru 5 Down 12*");
    console.session().isShiftHeld = true;
    turn(Key::IntensityWheel, 5);
    // With Shift a step counts a tenth, so 5 steps give 0.5, and the new turn replaces the Down 12
    // instead of adding to it.
    EXPECT_EQ(console.text(), "1 thru 5 Up 0.5*");
    EXPECT_TRUE(console.session().isShiftHeld);
    console.session().isShiftHeld = false;
    // The smallest int has no positive counterpart, so simply flipping its sign would overflow;
    // the amount stops at 1000.
    turn(Key::AttributeWheel + 5, std::numeric_limits<int>::min());
    EXPECT_EQ(console.text(), "1 thru 5 Down 1000*") << "a script may ask for anything";
}

TEST(KeyEntry, SelectsWithTheButtonWing) {
    const Console console(250);
    const auto hold = [&](int button) { console.Press(Key::WingButton1 + (button - 1)); };
    const auto release = [&](int button) { console.Press(Key::WingButton1 + (button - 1), KeyEvent::Release); };
    // This button stays down to the end and shifts the others by 200, so that button 5 means
    // fixture 205.
    hold(104);  // the fixtures from 200 on
    hold(9);
    hold(5);
    release(9);
    release(5);
    EXPECT_EQ(console.selection(), "205/209");
    // A tap on one button whose fixture is already selected takes it out, which splits 205/209
    // around 207.
    hold(7);
    release(7);
    EXPECT_EQ(console.selection(), "205/206+208/209");
}

TEST(KeyEntry, SurvivesWhateverIsPressed) {
    Console console;
    console.settings.currentLookPage = lookPagePool->CreateList("Groups")->handle;
    lookPagePool->GetListByIndex(0)->FindOrCreateItem(1000)->label = "One";
    console.settings.paletteLists[0] = {{0, 0, console.settings.currentLookPage}};
    std::vector<std::uint32_t> keys;
    for (const AvailCmdClass& command : AvailableCommands()) {
        for (const KeywordEntry& keyword : command.entries) keys.push_back(ValueOf(keyword.keyCode));
    }
    for (const auto& [first, last] :
         std::initializer_list<std::pair<std::uint32_t, std::uint32_t>>{{0x14120000, 0x1412008E},
                                                                        {0x14300000, 0x143000FF},
                                                                        {0x14310000, 0x143100FF},
                                                                        {0x14321100, 0x14321270},
                                                                        {0x14328600, 0x14328806}}) {
        for (std::uint32_t key = first; key <= last; ++key) keys.push_back(key);
    }
    // A fixed seed gives the same sequence of numbers in each run, so a failure can be repeated.
    std::mt19937 random(1);
    const auto below = [&](std::size_t end) { return random() % end; };
    for (int i = 0; i < 20000; ++i) {
        if (below(200) == 0)
            console.session().state.currentBuffer = Handle(0x01003001 + static_cast<std::uint32_t>(below(0x1D)));
        if (below(200) == 0) console.session().entryMode = SessionClass::EntryMode(below(2));
        // Shifting by 0 to 31 bits spreads the values over small and large magnitudes of both
        // signs; after 31 bits only 0 or -1 remains.
        const std::int32_t value = static_cast<std::int32_t>(random()) >> below(32);
        const Key key = below(3) == 0 ? Key::Digit0 + static_cast<int>(below(20)) : Key{keys[below(keys.size())]};
        console.Press({key, below(8) == 0 ? KeyEvent::Release : KeyEvent::Press, value});
        // A locked console ignores typing, so the remaining presses would test little if it stayed
        // locked.
        if (console.session().isLocked) console.Press(Key::Unlock);
        EXPECT_LT(console.line().lines().size(), 50U);
        if (i % 100 == 0) console.Purge();
    }
}
}  // namespace
