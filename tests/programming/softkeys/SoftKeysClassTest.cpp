/*
 * Drives the two rows of soft keys through a simulated console and checks the labels, command
 * text, screen requests and engine values that follow. The fixture joins the gtest base with
 * Console, a small test library and a held clock. Tests mostly call Begin to choose a buffer,
 * clear the line and type a command, then press keys by number and compare a row joined into one
 * string. Everything acts on the shared session() and the global pools, so the order of presses,
 * releases and clock steps is part of what is tested.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <set>

#include "EngineTick.h"
#include "core/ShowModified.h"
#include "effects/EffectsClass.h"
#include "library/LibrarySupport.h"
#include "programming/Console.h"

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::StartsWith;

namespace {
constexpr Key selectKey{0x143000A3};

/// Five dimmers, and a lamp that does more.
struct SoftKeysTest : testing::Test, Console {
    // Type 5 is patched as Handle(0x1B000005) and type 6 as Handle(0x1B000006), so numbers here
    // and handles in the tests must change together. The attribute names come back as labels, and
    // the order Pan, Tilt decides which key the tests press for them.
    const TestLibrary library{
        "type 5 Generic Spot A\n1 Pan -270 270\n2 Tilt -135 135\n3 Red\n4 Green\n5 Blue\n6 Zoom 30 50\n"
        "type 6 Generic Dimmer A\n1 Intensity\n"};
    // Moved by hand with Advance, so whether two presses count as one double press depends on the
    // test and not on the speed of the machine.
    HeldClock clock;

    // Console(5) gives the five dimmers; fixture 11 becomes the lamp with Pan, Tilt, colours and
    // Zoom. The assignments are rebuilt after the type is set, because setting the handle directly
    // is only half of patching.
    SoftKeysTest() : Console(5) {
        Patch(11).libraryType = Handle(0x1B000005);
        fixturePool->RebuildLibraryAssignments();
    }
    // Joins the twelve labels of a row with '|', so a full row has eleven bars and a key without a
    // label leaves nothing between two of them: "|||||||||||" is an empty row.
    static std::string Row(SoftKeysClass::Row row) {
        QStringList labels;
        for (int key = 0; key < SoftKeysClass::keyCount; ++key) labels += session().softKeys.GetKeyLabel(row, key);
        return labels.join('|').toStdString();
    }
    static std::string Upper() { return Row(SoftKeysClass::Upper); }
    static std::string Lower() { return Row(SoftKeysClass::Lower); }

    // Sends both halves of a keystroke. Tests that need a key to stay down, as for an encoder
    // shown with '^', call Press alone and send the release later.
    static void PressAndRelease(Key key) {
        Press(key);
        Press(key, KeyEvent::Release);
    }
    /// Keys by their numbers, from 1, as they stand on the console.
    static void PressUpper(int key) { PressAndRelease(Key::UpperSoftKey1 + (key - 1)); }
    static void PressLower(int key) { PressAndRelease(Key::LowerSoftKey1 + (key - 1)); }
    // Shift stays down until this is called with false, and it changes labels as well as presses,
    // so a row read in between is the shifted one.
    static void HoldShift(bool isHeld) { Press(Key::Shift, isHeld ? KeyEvent::Press : KeyEvent::Release); }

    // Brings the console to a known start. The mode is set before anything is typed because the
    // same keys mean different things in it: "5" begins a patch command in fixturePatchMode. The
    // selection is dropped in liveBuffer whatever the mode, and the command key comes last, behind
    // the typed keys. Keys still held from before are not released here.
    static void Begin(Handle mode, const char* keys, Key command = Key::None) {
        session().state.currentBuffer = mode;
        DeselectAllFixtures(liveBuffer);
        Press(Key::ClearLine);
        Type(keys);
        Press(command);
    }
    // Runs one engine tick after 100 ms so that a change reaches finalValue. The result is in
    // thousandths, 90 being 90000. The clock step also counts towards the time between two
    // presses.
    std::int32_t Value(std::uint32_t attribute) {
        clock.Advance(100ms);
        engineTick();
        return fixturePool->GetFixtureAttribute(11, attribute)->finalValue;
    }
};
}  // namespace

// Each case starts over with Begin and compares the beginnings of both rows. The list "Main" has
// to exist first, as the Goto case expects it on the first lower key.
TEST_F(SoftKeysTest, RowsFollowTheWork) {
    cueListPool->CreateList("Main");
    // The keys that PatchIsChosenFromKeys presses by number stand here: 1 is ~Inverts, 4 ~Fixture
    // Type, 5 ~Output Group and 8 ~Profile.
    constexpr auto patch = "~Inverts|~Offsets|Swap Pan/Tilt|~Fixture Type|~Output Group |~Input|+~Modify Data|~Profile";
    struct Case {
        Handle mode;
        const char* keys;
        Key command;
        const char* upper;  ///< how the rows begin
        const char* lower;
    };
    for (const Case& c : {
             Case{liveBuffer, "", Key::None,
                  "+Patch|+Show Options|+Hardware Setup||Display|Output|Choose Tool|Save Show|^$Cue List$Scrl Lock|"
                  "+Chase Effects|Status|Select",
                  "|||||||||||"},
             Case{blindBuffer2, "", Key::None,
                  "+Patch|+Show Options|+Hardware Setup||Display|Output||Save Show|||Status", "|||"},
             Case{liveBuffer, "1 Thru 5 Enter", Key::None, "+Patch",
                  "||+@Prop|||+Force Delta|Knockout|+Park|Rem Dim||~Cue Part |"},
             Case{liveBuffer, "11 Enter", Key::None,
                  "Pan|Tilt|Position Path||Position [1 of 1]|Color [1 of 1]|]Gobo |Lens [1 of 1]|]Special "
                  "|Effects||Select",
                  "|Mark|+@Prop|Home|All Atts|+Force Delta|Knockout|+Park|Rem Dim||~Cue Part |Text Match"},
             Case{blindBuffer, "11 Enter", Key::None, "Pan|Tilt", "|Mark|+@Live|Atts @Live|All Atts"},
             Case{
                 liveBuffer, "Record", Key::None,
                 "~Cue List|~Look Page|~Record Type|Use Subs|Label|Link|+~Follow||~Attr Filter|~Time|Cue Only|+Replace",
                 "Int & Attr |No Attr"},
             Case{liveBuffer, "Record Cue 5", Key::None, "~Cue List|MIB Time|~Record Type", "Int & Attr |No Attr"},
             Case{liveBuffer, "Record Look 5", Key::None,
                  "|~Look Page|~Record Type|Use Subs|Label|~Look Type|||~Attr Filter|||+Rep", "Int & Attr |No Attr"},
             Case{blindBuffer, "Record", Key::None, "~Cue List|~Look Page|||Label", "Int"},
             Case{liveBuffer, "Record Time", Key::None, "~Cue List", "Cue Time|Down Time|Follow Time||Position Time"},
             Case{liveBuffer, "", Key::Update, "~Cue List|~Look Page|~Record Type|Use Subs|Label|Link|+~Follow|~Items",
                  "$ +Pals |$ +TB Cue"},
             Case{liveBuffer, "", Key::Goto, "~Cue List|~Look Page||||||Move Fade||Follow|In Time|Recorded Time",
                  "Main|"},
             Case{liveBuffer, "", Key::Snapshot, "|||||||||||", "DMX|Shownet|E1.31"},
             Case{liveBuffer, "", Key::Output, "~Park|Capture|Select Channel|Highlight|||~Profile|Edit Profiles||||",
                  ""},
             Case{outputPatchMode, "", Key::None,
                  "~Park|Capture|Patch 1-to-1|Power Patch|Flash on Patch|~Input|~Profile|Edit Profiles|Patch Routing|"
                  "]Patch by Output|Patch by Fixture|Live Display",
                  ""},
             Case{outputPatchMode, "5 At 1", Key::None, "||~Fixture Type|~Attribute|Flash on Patch||~Profile", ""},
             Case{fixturePatchMode, "", Key::None, "Patch 1-to-1|Add Fixture|Delete Fixture|Power Patch", ""},
             Case{fixturePatchMode, "5", Key::None, patch, ""},
             Case{routingMode, "5 Thru 6", Key::None, "Add Route|Delete Route", "DMX|Shownet"},
             Case{timeEventsMode, "", Key::None, "Add Event|Delete Event||||||||||Live Display", ""},
             Case{Handle(0x01003099), "", Key::None, "|||||||||||", "|||||||||||"},
         }) {
        Begin(c.mode, c.keys, c.command);
        // Only the beginning is compared. An empty string therefore accepts any row, while "|||"
        // demands that the first three labels are empty. The text of the line is printed to tell
        // which case failed.
        EXPECT_THAT(Upper(), StartsWith(c.upper)) << text().toStdString();
        EXPECT_THAT(Lower(), StartsWith(c.lower)) << text().toStdString();
    }
}

/// Presses every soft key that is offered behind the beginnings of many commands.
TEST_F(SoftKeysTest, EveryKeyThatIsOfferedDoesSomething) {
    // Labels that may leave the snapshot unchanged in this setting. They are compared as whole
    // strings, prefix included, so a reworded label drops out of the set and is expected to act
    // again.
    const std::set<QString> needMore = {
        "+In Time",       // a value before it
        "Text Match",     // palettes
        "+Log Feedback",  // the screen
        "+Reports",       // reports
        "Select",         // not with Shift
    };
    cueListPool->CreateList("Main");
    lookPagePool->CreateList("Looks");
    SoftKeysClass& softKeys = session().softKeys;
    // Gathers the places where a press can leave a trace. A key whose only effect lies elsewhere
    // would fail the test until that state is added to this tuple.
    const auto snapshot = [&] {
        const auto request = static_cast<std::uint32_t>(softKeys.screenRequest());
        return std::tuple(line().changeStamp(), Upper(), Lower(), request, session().messageLog.entries().size(),
                          selection(), session().state.highlightMode, softKeys.storedSelection);
    };
    struct Start {
        Handle mode;
        const char* keys;
        Key command = Key::None;
    };
    // Counts only presses whose effect was checked.
    int pressed = 0;
    for (const Start& start : {Start{liveBuffer, "1"},
                               {liveBuffer, "11"},
                               {blindBuffer, "11"},
                               {liveBuffer, "Cue 1"},
                               {liveBuffer, "Record"},
                               {liveBuffer, "Record Cue 1"},
                               {liveBuffer, "Record Look 1"},
                               {liveBuffer, "", Key::Update},
                               {liveBuffer, "", Key::Load},
                               {liveBuffer, "", Key::Delete},
                               {liveBuffer, "", Key::View},
                               {liveBuffer, "Undo"},
                               {liveBuffer, "1 Enter", selectKey},
                               {liveBuffer, "", Key::ChooseTool},
                               {liveBuffer, "", Key::Snapshot},
                               {outputPatchMode, "1"},
                               {outputPatchMode, "1 At 11"},
                               {fixturePatchMode, "11"},
                               {routingMode, "1"}}) {
        for (const bool isShifted : {false, true}) {
            // Runs through both rows with one number: 0 to 11 are the upper keys, 12 to 23 the
            // lower. The same number is added to UpperSoftKey1 below, which relies on the lower
            // keys following the upper ones directly in Key.
            for (int key = 0; key < 2 * SoftKeysClass::keyCount; ++key) {
                // Without this a key that asks for the same screen as the one before would look as
                // if it did nothing.
                softKeys.AskScreen(ScreenRequest::None);
                // The last press may have changed the line, the page or the selection, so the
                // start is built again for each key.
                Begin(start.mode, start.keys, start.command);
                HoldShift(isShifted);
                const auto row = key < SoftKeysClass::keyCount ? SoftKeysClass::Upper : SoftKeysClass::Lower;
                // Read while Shift has its final state and before another page is opened, so it is
                // the label that the press will act on.
                const QString label = softKeys.GetKeyLabel(row, key % SoftKeysClass::keyCount);
                // Only for the upper row: a page takes over the lower row and would replace the
                // very key that is about to be pressed there.
                if (row == SoftKeysClass::Upper) {
                    softKeys.OpenPage(SoftKeyPage::Reports);  // so that every other page is a change
                    softKeys.Update();
                }
                const auto before = snapshot();
                Press(Key::UpperSoftKey1 + key);
                // A label beginning with ']' is shown but not expected to act, as "]Gobo " is for
                // a lamp whose type has no gobo.
                const bool isExpected = !label.isEmpty() && !label.startsWith(']') && !needMore.contains(label);
                if (isExpected) {
                    EXPECT_NE(snapshot(), before) << label.toStdString() << " behind " << start.keys;
                    ++pressed;
                }
                // Released only after the comparison, so the effect has to come from the press.
                // Leaving it or Shift down would carry over into the next key.
                Press(Key::UpperSoftKey1 + key, KeyEvent::Release);
                HoldShift(false);
            }
        }
    }
    // Guards against a test that passes because hardly anything was offered: 19 starts, two Shift
    // states and 24 keys make 912 tries.
    EXPECT_GT(pressed, 300);
}

TEST_F(SoftKeysTest, LongPagesShowEveryKey) {
    const auto label = [](int key) { return session().softKeys.GetKeyLabel(SoftKeysClass::Lower, key).toStdString(); };
    // The counts lie at the edges of pages. Twelve names fill the row exactly; from 13 on the last
    // key is needed for paging, so a page holds at most eleven: 23 needs a third page and 34 a
    // fourth. They must rise, since lists are only added to the pool.
    for (const int count : {12, 13, 23, 24, 34}) {
        while (std::ssize(cueListPool->orderedLists) < count) cueListPool->CreateList("List");
        Begin(liveBuffer, "", Key::Goto);
        int shown = 0;
        // Lower key 12 turns the page as the step of the loop. The break leaves before that step,
        // so the last page is still shown when its last label is checked.
        for (bool isLast = false; !isLast; PressLower(12)) {
            for (int key = 0; key < SoftKeysClass::keyCount; ++key) shown += label(key) == "List" ? 1 : 0;
            isLast = !label(11).ends_with("more>");
            if (isLast) break;
        }
        EXPECT_EQ(shown, count);
        // With 12 lists there is no paging, and the last key carries the twelfth name.
        EXPECT_EQ(label(11), count == 12 ? "List" : "<back");
        // Shift turns the last key into the way back on pages that also have a next one. The loop
        // ends on the first page, where the unshifted key must offer "more>" again.
        HoldShift(true);
        while (label(11).ends_with("<back")) PressLower(12);
        HoldShift(false);
        EXPECT_EQ(label(11), count == 12 ? "List" : "more>");
    }
}

// A page opened by a key replaces the row that the command line would bring, until typing goes on:
// the digit 0 turns the 3 into 30 and the time keys return.
TEST_F(SoftKeysTest, OpenedPagesStayUntilMoreIsTyped) {
    cueListPool->CreateList("Main");
    Begin(liveBuffer, "Cue 5 Time 3");
    EXPECT_THAT(Lower(), StartsWith("Cue Time|"));
    PressUpper(1);
    EXPECT_THAT(Lower(), StartsWith("Main|||"));
    Press(Key::Digit0);
    EXPECT_THAT(Lower(), StartsWith("Cue Time|")) << "the time is typed on";

    // A selection brings its own lower row, and the page opened with Shift has to win over it.
    Begin(liveBuffer, "1 Enter");
    HoldShift(true);
    PressUpper(2);
    EXPECT_THAT(Lower(), StartsWith("Exit Corvane |||Manage Files")) << "though fixtures are selected";
}

// Each case opens a page with an upper key and picks from it with a lower one, both numbered from
// 1, then compares the whole line, spaces included.
TEST_F(SoftKeysTest, WhatIsChosenStandsOnTheLine) {
    cueListPool->CreateList("Main");
    lookPagePool->CreateList("Gels");
    struct Case {
        const char* keys;
        Key command;
        int upper;  ///< opens the page
        int lower;
        const char* text;
    };
    for (const Case& c : {
             Case{"Cue 5", Key::None, 1, 1, " Cue 5 Cue List Main "},
             Case{"Cue 5", Key::None, 8, 3, " Cue 5 Collapse Part C*"},
             Case{"", Key::Delete, 4, 1, "Delete  Delete All Parts "},
             Case{"", Key::Delete, 2, 1, "Delete  Look Page Gels "},
             Case{"", Key::Goto, 1, 1, "Goto  In Cue List Main "},
             Case{"", Key::Goto, 2, 1, "Goto  In Look Page Gels "},
             Case{"Record", Key::None, 2, 1, "Record [Live-Sub ] (Look 1)  Gels "},
             Case{"Look", Key::None, 2, 1, "Gels: Look "},
         }) {
        // The '*' that ends "11 Pan 90*" after Enter in another test also ends the Collapse Part
        // case, though no Enter is typed there.
        Begin(liveBuffer, c.keys, c.command);
        PressUpper(c.upper);
        PressLower(c.lower);
        EXPECT_EQ(text(), c.text);
    }
    // Once a cue list is chosen behind a bare Record, the typed number is taken as a cue of that
    // list.
    Begin(liveBuffer, "Record");
    PressUpper(1);
    PressLower(1);
    Type("5");
    EXPECT_EQ(text(), "Record [Live-Sub ]  Main Cue 5");
}

TEST_F(SoftKeysTest, EncodersHoldTheChosenFamily) {
    Begin(liveBuffer, "11 Enter");
    // With the lamp selected upper key 1 is Pan, and a tap puts it on the line for a value to
    // follow.
    PressUpper(1);
    Type("90 Enter");
    EXPECT_EQ(text(), "11 Pan 90*");
    EXPECT_EQ(Value(panId), 90000);

    // No Enter is typed: the Color key has to finish the level as well as change the family.
    Type("11 At 50");
    Press(Key::Color);
    EXPECT_EQ(Value(intensityId), 50000) << "the level that was typed counts";
    EXPECT_THAT(Upper(), StartsWith("Color A|Color B|Color C"));
    PressUpper(8);
    EXPECT_THAT(Upper(), StartsWith("||Zoom|")) << "a soft key is like the console's";
    // Wheel 0 turns the encoder whose key is held; wheel n belongs to upper key n. Zoom stands on
    // the third key, so turn(3) moves it, and turn(1) finds nothing.
    const auto turn = [](int wheel) { Press({Key::AttributeWheel + wheel, 10}); };
    turn(3);
    const std::int32_t zoom = Value(zoomId);
    EXPECT_GT(zoom, 0);
    // Pressed without a release, so that Zoom is held, shown by '^', while the first wheel turns.
    Press(Key::UpperSoftKey1 + 2);
    EXPECT_THAT(Upper(), StartsWith("||^Zoom|"));
    turn(0);
    EXPECT_GT(Value(zoomId), zoom) << "the first wheel turns what is held";
    Press(Key::UpperSoftKey1 + 2, KeyEvent::Release);
    // Throws away the keys sent so far, so that the next TakeKeys holds just those of the tap.
    session().TakeKeys();
    // With the 100 ms spent in Value, the coming press is 200 ms after the one that held Zoom,
    // close enough to count as the second of two.
    clock.Advance(100ms);
    PressUpper(3);
    EXPECT_THAT(session().TakeKeys(), ElementsAre(0x14520040, zoomId, 0x14920040)) << "pressed twice: a tap";
    turn(1);
    EXPECT_THAT(session().TakeKeys(), ElementsAre(0x1461010A)) << "nothing is on that encoder";
}

// The release arrives when upper key 1 already means +Patch. It must still reach Pan, or the last
// row would begin with "^Pan". This works only because Begin sends no release of its own.
TEST_F(SoftKeysTest, AnEncoderIsLetGoThoughTheRowHasChanged) {
    Begin(liveBuffer, "11 Enter");
    Press(Key::UpperSoftKey1);
    EXPECT_THAT(Upper(), StartsWith("^Pan|"));
    Begin(liveBuffer, "");
    EXPECT_THAT(Upper(), StartsWith("+Patch|"));
    Press(Key::UpperSoftKey1, KeyEvent::Release);
    Begin(liveBuffer, "11 Enter");
    EXPECT_THAT(Upper(), StartsWith("Pan|"));
}

// Alone, dimmer 4 has nothing for the encoders and Position is marked with ']'. In 1 Thru 11 the
// dimmers come first, yet the row must be built from the lamp.
TEST_F(SoftKeysTest, EncodersSkipSelectedDimmers) {
    Patch(4).libraryType = Handle(0x1B000006);
    fixturePool->RebuildLibraryAssignments();
    Begin(liveBuffer, "4 Enter");
    EXPECT_THAT(Upper(), StartsWith("||||]Position |"));
    Begin(liveBuffer, "1 Thru 11 Enter");
    EXPECT_THAT(Upper(), StartsWith("Pan|Tilt|"));
}

// Upper key 10 is +Chase Effects with nothing selected and Effects with the lamp. The steps of 1 s
// keep one press from counting as a repeat of the last.
TEST_F(SoftKeysTest, EffectKeysAskForTheScreen) {
    const auto request = [] { return session().softKeys.screenRequest(); };
    clock.Advance(1s);
    Begin(liveBuffer, "");
    PressUpper(10);
    EXPECT_EQ(request(), ScreenRequest::ChaseEffects);
    clock.Advance(1s);
    Begin(liveBuffer, "11 Enter");
    PressUpper(10);
    EXPECT_EQ(request(), ScreenRequest::Effects);

    // Clears the request left by the press above, which would otherwise pass for a new one.
    session().softKeys.AskScreen(ScreenRequest::None);
    effectPool = std::make_unique<MapEffectsClass>();
    CreateProgrammerEffect(session().state, {EffectType::Wave, intensityId, "11"});
    clock.Advance(1s);
    PressUpper(10);
    EXPECT_EQ(request(), ScreenRequest::None) << "there is one to modify";
    // No clock step comes before this press, so it counts as the second of two and opens the
    // screen even though an effect exists.
    PressUpper(10);
    EXPECT_EQ(request(), ScreenRequest::Effects) << "pressed twice";
    // The pool is global and outlives the fixture; left in place, its effect would be there for
    // later tests.
    effectPool.reset();
}

// Behind At, a shifted family key sends its console key on instead of changing the encoders: the
// family stays at position and the selection is kept.
TEST_F(SoftKeysTest, FamiliesBehindAtBringPalettes) {
    Begin(liveBuffer, "11 Enter At");
    HoldShift(true);
    session().TakeKeys();
    PressUpper(6);
    EXPECT_THAT(session().TakeKeys(), ElementsAre(ValueOf(Key::Color))) << "the screen offers them";
    EXPECT_EQ(session().live.encoderFamily, positionFamily);
    EXPECT_EQ(selection(), "11");
    for (const Key key : {Key::Color, Key::Look, Key::Cue}) {
        // Shift is let go first, so that "11 At" is typed plainly on each round.
        HoldShift(false);
        Type("11 At");
        HoldShift(true);
        Press(key);
        EXPECT_EQ(selection(), "11") << "they are for the selected lights";
    }
}

TEST_F(SoftKeysTest, PalettesAreChosenByName) {
    for (const char* name : {"Colours", "Gels"}) {
        LookPageClass& page = *lookPagePool->CreateList(name);
        page.filter = colorFamily;
        page.alwaysListed = true;  // as pages of gels, which keep their colours
        // Items are numbered in thousandths. Item 2000 has no label, so its key reads "Colours 2",
        // followed by its swatch in hex: 255, 128, 0 becomes FF8000.
        page.FindOrCreateItem(1000)->label = QString(name) + " red";
        page.FindOrCreateItem(2000)->swatch = qRgb(255, 128, 0);
    }
    Begin(liveBuffer, "11 Enter");
    Press(Key::Color);
    PressLower(12);
    EXPECT_EQ(text(), "11 Color  Colours ");
    EXPECT_THAT(Upper(), StartsWith("Palette Match|Colours|Gels||"));
    EXPECT_THAT(Lower(), StartsWith("Colours red|Colours 2^FF8000||"));
    PressUpper(3);
    EXPECT_THAT(Lower(), StartsWith("Gels red|Gels 2^FF8000||"));
    // The first upper key switches between the two ways of matching, and its label tells which one
    // is set.
    PressUpper(1);
    EXPECT_THAT(Upper(), StartsWith("Nearest Match|"));
    HoldShift(true);
    PressLower(1);
    EXPECT_EQ(text(), "11 Color  Gels Palette Match Gels 2");
    HoldShift(false);
    PressLower(1);
    EXPECT_EQ(text(), "");
}

// Walks through the pages in steps: the type key offers makers, a maker its types, and the type is
// stored with Enter.
TEST_F(SoftKeysTest, PatchIsChosenFromKeys) {
    Begin(fixturePatchMode, "3");
    PressUpper(4);
    EXPECT_THAT(Lower(), StartsWith("Dimmers|Generic||"));
    PressLower(2);
    EXPECT_THAT(Lower(), StartsWith("Spot A|Dimmer A||"));
    PressLower(1);
    Type("Enter");
    EXPECT_EQ(fixturePool->GetFixture(3)->libraryType, Handle(0x1B000005));

    Type("11");
    PressUpper(1);
    EXPECT_THAT(Lower(), StartsWith("Pan|Tilt|Zoom|"));
    PressLower(2);
    EXPECT_EQ(text(), "Patch Fixture 11 Invert Tilt ");
    // Typed behind an open command, the number starts a new one, as the text checked below has no
    // Invert in it.
    Type("11");
    PressUpper(8);
    PressLower(3);
    EXPECT_THAT(Lower(), StartsWith("Linear|"));
    PressLower(1);
    EXPECT_EQ(text(), "Patch Fixture 11 Zoom Profile  Linear ");
    PressUpper(5);
    EXPECT_EQ(Lower(), "Attr|||||||||||") << "only the groups that the type has";

    // Fixture 11 already uses the outputs from 5, so putting 12 there raises a question. Key 2
    // answers No and empties the line; key 1 answers Yes and the command is carried out.
    Type("11 At 5 Enter 12 At 5 Enter");
    EXPECT_EQ(Upper(), "Yes|No||||||||||");
    PressUpper(2);
    EXPECT_EQ(text(), "");
    Type("12 At 5 Enter");
    PressUpper(1);
    EXPECT_TRUE(line().isExecuted());

    Begin(outputPatchMode, "9 At 11");
    PressUpper(4);
    EXPECT_THAT(Lower(), StartsWith("Pan|Tilt|"));
    PressLower(2);
    Type("Enter");
    // Outputs count from 1 on the line and from 0 here, so output 9 is entry 8.
    EXPECT_EQ(outputDevices->GetOutputEntry(8)->source.fixture, 11);
    PressUpper(5);
    EXPECT_THAT(Upper(), testing::HasSubstr("|Flash on Patch^ff0000|"));
}

// The Tool key repeats the last tool chosen; before there is one it shows the list instead.
// Lowlight is switched off by the repeat, while choosing Fan only asks for its screen and the next
// Tool starts the fanning. The mode is held by reference, so each check sees the current state.
TEST_F(SoftKeysTest, ToolsAreRepeated) {
    using Mode = SessionState::HighlightMode;
    const Mode& mode = session().state.highlightMode;
    Begin(liveBuffer, "11 Enter");
    Press(Key::Tool);
    EXPECT_THAT(Upper(), StartsWith("Bank A|Bank B|Bank C|Bank D|SMPTE Learn|Flip|Fan|"))
        << "the first has to be chosen";
    PressUpper(9);
    EXPECT_EQ(mode, Mode::Lowlight);
    EXPECT_THAT(Upper(), StartsWith("Pan|"));
    Press(Key::Tool);
    EXPECT_EQ(mode, Mode::Off);

    Press(Key::ChooseTool);
    PressUpper(7);
    EXPECT_EQ(session().softKeys.screenRequest(), ScreenRequest::Fan);
    EXPECT_FALSE(session().isFanning);
    Press(Key::Tool);
    EXPECT_TRUE(session().isFanning);
}

TEST_F(SoftKeysTest, SelectionsAreStoredAndRecalled) {
    Begin(liveBuffer, "2 Thru 4 Enter", selectKey);
    HoldShift(true);
    PressUpper(8);
    HoldShift(false);
    Begin(liveBuffer, "1 Enter", selectKey);
    // The selection of 1 is marked finished, and the recalled one takes its place: the result is
    // 2/4, without 1.
    session().live.isSelectionFinished = true;
    PressUpper(8);
    EXPECT_EQ(selection(), "2/4");
}

// An Update that changes no label must leave both stamps alone, so a display can compare stamps
// instead of texts. Shift relabels both rows and moves both.
TEST_F(SoftKeysTest, StampsMoveOnlyWithTheLabels) {
    SoftKeysClass& softKeys = session().softKeys;
    Begin(liveBuffer, "11 Enter");
    const auto stamps = [&] {
        return std::pair(softKeys.changeStamp(SoftKeysClass::Upper), softKeys.changeStamp(SoftKeysClass::Lower));
    };
    const auto before = stamps();
    softKeys.Update();
    EXPECT_EQ(stamps(), before);
    HoldShift(true);
    EXPECT_NE(stamps().first, before.first);
    EXPECT_NE(stamps().second, before.second);
    britishSpelling = true;
    EXPECT_THAT(Upper(), testing::HasSubstr("|Colour [1 of 1]|"));
    // A global setting: left on, it would change the labels that other tests compare.
    britishSpelling = false;
}
