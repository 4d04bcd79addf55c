/*
 * Drives a session by typed words and raw key codes, then checks what it remembers: recent
 * selections, the leading fixture, live and blind selections and the pages of the button wings.
 * Each test builds a Console of its own, whose constructor creates the session and whose
 * destructor ends it.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "library/LibrarySupport.h"
#include "programming/Console.h"

using testing::ElementsAre;

namespace {
TEST(SessionClass, RemembersTenSelections) {
    const Console console;
    SessionClass& session = console.session();
    const std::vector<QString>& recent = session.state.recentSelections;
    for (int number = 1; number <= 11; ++number) {
        console.Type(std::to_string(number) + " Enter");
        session.GetProgrammer().isSelectionFinished = true;  // as after a level
    }
    // Eleven selections were typed and the list holds ten, so 1 has dropped out. The new 5 comes
    // to the front when it is remembered, and the list does not grow.
    console.Type("5 Enter");
    EXPECT_THAT(recent, ElementsAre("11", "10", "9", "8", "7", "6", "5", "4", "3", "2"));
    session.RememberSelection();
    EXPECT_EQ(recent.front(), "5");
    EXPECT_EQ(recent.size(), 10U);
    console.Type("Clear");
    session.RememberSelection();
    EXPECT_EQ(recent.front(), "5") << "no selection is none to remember";
}

TEST(SessionClass, TheFirstSelectedFixtureWithATypeLeads) {
    const Console console;
    const TestLibrary library{"type 5 Generic Spot A\n1 Intensity\n2 Pan -270 270\n"};
    // Fixture 2 has no type, so alone it gives null, and in 2 Thru 4 the search passes on to
    // fixture 3.
    fixturePool->GetFixture(2)->libraryType = {};
    for (const std::uint32_t number : {1, 3, 4})
        fixturePool->GetFixture(number)->libraryType = TestLibrary::Type(5).handle;
    console.Type("2 Enter");
    EXPECT_EQ(console.session().FindSelectedFixtureWithType(), nullptr);
    console.Type("2 Thru 4 Enter");
    EXPECT_EQ(console.session().FindSelectedFixtureWithType(), fixturePool->GetFixture(3));
}

TEST(SessionClass, TakesItsBlindValuesWithIt) {
    Console console;
    console.session().state.currentBuffer = blindBuffer;
    console.Type("1 Thru 5 Enter");
    console.session().state.currentBuffer = liveBuffer;
    EXPECT_EQ(console.selection(), "");
    console.Type("7 Enter");
    consoleSessionOwner->DeleteSession();
    consoleSessionOwner->CreateSession();
    // The blind selection of 1 to 5 went with the session, so one fade is left, for the live 7.
    console.Purge();
    EXPECT_EQ(fadePool->size(), 1);
    EXPECT_EQ(console.selection(), "7");
}

TEST(SessionClass, ShowsPagesOfLooksOnTheButtonWings) {
    Console console;
    SessionClass& session = console.session();
    LookPageClass& page = *lookPagePool->CreateList("Looks");
    LookClass& look = *page.FindOrCreateItem(17000);
    look.fixtures.SetKey(3);
    console.settings.paletteLists[1] = {{0, 0, {}}, {0, 10, page.handle}};
    const Key seventh = Key::LookButton1 + (20 + 5 + 1);  // of the second wing

    console.Press(0x14160069);  // the next page of that wing
    EXPECT_EQ(session.GetButtonWingPage(1), 1);
    console.Press(seventh);
    EXPECT_EQ(console.selection(), "3");
    // Offset 26 is button 6 of the second wing, counted from 0; the page starts at 10, so the
    // place is 16, which is look 17.
    EXPECT_THAT(session.TakeKeys(), ElementsAre(0x1456001A, page.handle.value(), 16));
    console.settings.paletteLists[1][1].action = 4;
    console.Press(seventh);
    EXPECT_EQ(look.GetTargetLevel(), 100000);
    console.Press(seventh, KeyEvent::Release);
    EXPECT_EQ(look.GetTargetLevel(), 0);
    console.Press(seventh);
    // This turns the wing from page 1 back to 0 while the button is down; the release still has to
    // reach the look that the press raised.
    console.Press(0x14160069);
    console.Press(seventh, KeyEvent::Release);
    EXPECT_EQ(look.GetTargetLevel(), 0) << "the wing had turned its page meanwhile";
    console.Press(0x14160069);
    console.Type("Record");
    console.Press(seventh);
    EXPECT_EQ(console.text(), "Record [Live-Sub ]  Looks Look 17 >> Item exists. Replace? << ");

    console.settings.paletteLists[1].resize(1);
    EXPECT_EQ(session.FindButtonWingPage(1), &console.settings.paletteLists[1][0]) << "the show has fewer pages now";
    console.Press(0x14160069);
    EXPECT_EQ(session.GetButtonWingPage(1), 0);
    session.SetButtonWingPage(1, 7);
    EXPECT_EQ(session.GetButtonWingPage(1), 0);
}
}  // namespace
