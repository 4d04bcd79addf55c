/*
 * Operates the System and Input/Output pages of the setup and compares three things: what a row
 * shows, what the settings hold and what the show does. Edits are held in the form until its Apply
 * button is touched, so the tests look on both sides of that touch. Leaving a page and coming back
 * loads its rows anew.
 */
#include "bramble_ui/facade/FixtureApi.h"
#include "bramble_ui/panels/VenueScreen.h"
#include "outputs/StreamingDevicesClass.h"

namespace {
class ConsolePages : public VenueScreen {
  protected:
    // The text as the operator reads it; propertyValue gives the value behind it.
    static std::string Shown(int row) { return Form().findProperty(row)->valueText().toStdString(); }
};

TEST_F(ConsolePages, TheLightsAreRenumberedOnlyWhenTheirNumberWasEdited) {
    // Creates a light numbered 500 at index 100, a gap in the numbering that any renumbering would
    // close.
    outputDevices->GetOrCreateFixture(500, true);
    OpenSetup("System");
    Enter(4, "Front of house");
    Screenshot("setup-system");
    EXPECT_FALSE(GetSetting("TsyConsoleName") == "Front of house");
    Touch("System Apply");
    EXPECT_EQ(GetSetting("TsyConsoleName"), "Front of house");
    EXPECT_EQ(FixtureApi::fixtureNumber(100), 500);

    Enter(3, "80");
    Touch("System Apply");
    Touch("No");
    Wait(100ms);
    EXPECT_EQ(FixtureApi::fixtureCount(), 101);
    // After a No the row returns to the real count instead of keeping the 80.
    EXPECT_EQ(Shown(3), "101");

    // Only the smaller count asks, because it removes lights. Afterwards the last light has the
    // count as its number, so the gap is gone.
    for (const int count : {80, 120}) {
        Enter(3, QString::number(count));
        Touch("System Apply");
        if (count == 80) Touch("Yes");
        Wait(100ms);
        EXPECT_EQ(FixtureApi::fixtureCount(), count);
        EXPECT_EQ(Shown(3), std::to_string(count));
        EXPECT_EQ(FixtureApi::fixtureNumber(count - 1), count);
    }
    Enter(3, "\b");
    Touch("System Apply");
    EXPECT_EQ(FixtureApi::fixtureCount(), 120) << "an emptied number is none";
}

TEST_F(ConsolePages, ALocationIsChosenOrTypedAndOutlivesTheShow) {
    OpenSetup("System");
    Form().selectColumn(2);
    const ShowApi::Location before = ShowApi::location();
    EXPECT_EQ(Shown(9), "London") << "the city nearest to the computer's time zone";
    EXPECT_EQ(ShowApi::location().name, before.name) << "looking at it changes nothing";
    ShowApi::setLocation(51.05, -114.083, "North America:Canada - Alberta:Calgary");
    Touch("Network");
    Touch("System");
    EXPECT_EQ(Shown(9), "Calgary");
    // Twenty steps back do not leave North America; one more does, and country and coordinates
    // follow.
    Turn(0, -20);
    EXPECT_EQ(Shown(7), "North America");
    Turn(0, -1);
    EXPECT_EQ(Shown(7) + " " + Shown(8), "Europe Aland Islands");
    EXPECT_NEAR(Form().propertyValue(10).toDouble(), 60.1, 0.1);

    // Typed coordinates belong to no listed city, so dashes take the place of the name. They lie
    // at Rome, where the turn below arrives.
    Enter(10, "41.9");
    Enter(11, "12.5");
    Touch("System Apply");
    EXPECT_EQ(ShowApi::location().name, "---:---:---");
    EXPECT_DOUBLE_EQ(ShowApi::location().latitude, 41.9);

    Turn(1, 1);
    Screenshot("setup-location");
    Touch("System Apply");
    ASSERT_TRUE(ShowApi::newShowFromTemplate("Other", {}));
    EXPECT_EQ(ShowApi::location().name, "Europe:Italy:Rome");

    // No such country is listed. The page falls back to the first one of the continent but keeps
    // the stored coordinates.
    ShowApi::setLocation(1, 2, "Europe:Atlantis:Rome");
    Touch("System");
    Touch("Network");
    Screenshot("setup-network");
    Touch("System");
    EXPECT_EQ(Shown(8), "Aland Islands");
    EXPECT_EQ(Form().propertyValue(11), 2.0);
}

TEST_F(ConsolePages, OffsetsAndInputCountFromOneAndWaitForApply) {
    OpenSetup("Input/Output");
    EXPECT_EQ(Shown(5), "Off");
    Turn(1, 7);
    Touch("Network");
    Touch("Input/Output");
    EXPECT_EQ(Shown(5), "Off");

    // Off is stored as -1, so three steps up lead to 2, shown as 3. In the same way the 1001 typed
    // below is stored as 1000.
    Turn(1, 3);
    Enter(6, "64000");
    EXPECT_THAT(Message().toStdString(), testing::HasSubstr("highest is 63999"));
    Touch("OK");
    EXPECT_EQ(Shown(6), "1") << "it stays as it was";
    Enter(6, "1001");
    Enter(8, "150");
    Enter(22, "opensesame");
    Screenshot("setup-outputs");
    Form().selectColumn(1);
    Turn(3, 5);  // no input, so no memory
    Turn(0, 2);
    Turn(2, 1);
    Turn(3, 9);
    Screenshot("setup-input");
    EXPECT_EQ(SettingsApi::artnetOffset(), -1);
    ReadMessage();
    Touch("Setup DMX Apply");
    fileWorker.Finish();  // it stores the priority
    const std::pair<const char*, int> stored[] = {{"ArtnetOffset", 2},  {"E131Offset", 1000}, {"sACNPriority", 150},
                                                  {"DMXInProtocol", 2}, {"DMXInPage", 1},  {"DMXInOffset", 9}};
    for (const auto& [key, value] : stored) EXPECT_EQ(GetSetting(key).toInt(), value) << key;
    SettingsApi::setDMXInPage(1000);
    Touch("Network");
    Touch("Input/Output");
    EXPECT_EQ(Shown(11), "---") << "the page has gone";
    EXPECT_EQ(SettingsApi::securesACNKey(), "opensesame");
    EXPECT_FALSE(Log().contains("opensesame"));
}
}  // namespace
