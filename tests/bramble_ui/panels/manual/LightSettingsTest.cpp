/*
 * Checks the Settings tools of the Select tab, where lights get a type, addresses and properties,
 * and the pages that give palettes, gels and groups to the selection. Edits are gathered in a tool
 * and count only after its apply or done button, so the tests look both before and after that
 * step. Several restart the program to show that a result was stored. Results are read through the
 * facades, from the output table or from the levels sent.
 */
#include "bramble_ui/facade/FixtureApi.h"
#include "bramble_ui/facade/PaletteApi.h"
#include "bramble_ui/facade/PatchApi.h"
#include "bramble_ui/frame/PanelInterfaces.h"
#include "bramble_ui/panels/ProgrammingScreen.h"
#include "bramble_ui/widgets/GraphicsItemOutput.h"
#include "playback/rooms/MemoryControl.h"
#include "playback/rooms/SystemRoomsClass.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {
struct LightSettingsTest : ProgrammingScreen {
    static void Open(const QString& tool) {
        TouchTab(Tab::Select);
        TouchSubItem("Settings");
        TouchTool(tool);
    }
    /// Turns the library's encoders to a type.
    static void Pick(Handle type) {
        // The type has to be in the library, as the result of Find is used at once. Its maker
        // decides which list of types the second encoder runs through.
        const quint32 maker = static_cast<quint32>(libraryFixturePool->Find(type)->manufacturerId);
        const auto makers = PatchApi::manufacturers();
        const auto types = PatchApi::libraryFixtureTypes(maker);
        // Turning far back first brings the encoder to the top of its list, so the position found
        // can be used as the number of steps. The maker is set before the type, because the type's
        // position holds only within that maker's list.
        Turn(1, -1000);
        Turn(1, static_cast<int>(std::ranges::find(makers, maker, &EngineManufacturer::id) - makers.begin()));
        Turn(2, -1000);
        Turn(2, static_cast<int>(std::ranges::find(types, type, &EngineFixtureType::handle) - types.begin()));
    }
    /// Pages to an output, from 1, and touches it.
    static void TouchOutput(int output) {
        // A page shows 32 outputs with buttons numbered from 0. Output 511 is 510 / 32 = 15 pages
        // on, and 510 % 32 = button 30.
        Turn(1, -1000);
        Turn(1, (output - 1) / 32);
        Touch((output - 1) % 32, Panel(PanelId::PatchTool));
    }
    static QList<int> Addresses(int fixture) { return FixtureApi::fixtureAddressList(fixture); }
    std::vector<int> Sent(int first, std::size_t count) {
        Wait(200ms);
        const auto levels = outputDevices->GetOutputLevels().subspan(static_cast<std::size_t>(first) - 1, count);
        return {levels.begin(), levels.end()};
    }
};
}  // namespace

TEST_F(LightSettingsTest, LightsGetATypeAndThenAddressesOneBehindTheOther) {
    Select({0, 1});
    Open("Light Type");
    Pick(TypeNamed("LED RGB", "8 bit"));
    Screenshot("fixture-type");
    Touch("apply");
    ASSERT_EQ(Screen().shownPanelId(), PanelId::PatchTool);
    EXPECT_EQ(PatchApi::outputs(0, 1)[0].fixture, -1) << "the lamp on a dimmer's address is not to follow a colour";
    // Three channels from 511 would run over the end of the universe at 512. Light 1 therefore
    // starts at 513 and light 2 follows at 516, and 511 and 512 stay empty.
    TouchOutput(511);
    Screenshot("patch");
    // The output table is indexed from 0, so entry 510 is output 511. In a source, fixture 0 means
    // that no light is patched there; in PatchApi::outputs that is -1.
    EXPECT_EQ(outputDevices->GetOutputEntry(510)->source.fixture, 0) << "nothing counts before Apply";
    Touch("done");

    // The patch must have been stored by done. The programmer is empty after a restart, so
    // selection, colour and level are set again.
    Restart();
    Select({0, 1});
    ProgrammerApi::setSelectedColor(Qt::magenta);
    ProgrammerApi::setSelectedIntensity(100, 0);
    EXPECT_THAT(Sent(511, 8), ElementsAre(0, 0, 255, 0, 255, 255, 0, 255)) << "none reaches into the next universe";
    EXPECT_THAT(Sent(1, 2), ElementsAre(0, 0)) << "the dimmers that they were don't follow their red";
}

TEST_F(LightSettingsTest, CancelAndLeavingDropWhatWasPatched) {
    Select({0});
    const QList<int> before = Addresses(0);
    Open("DMX Addr");
    Touch("unpatch");
    EXPECT_TRUE(PatchApi::outputs(0, 1)[0].isModified);
    Screenshot("patch-unpatched");
    Touch("cancel");
    Open("DMX Addr");
    TouchOutput(200);
    // Going to another tool and back drops the touch on output 200, so done has nothing left to
    // apply and the address is the old one.
    TouchTool("Properties");
    TouchTool("DMX Addr");
    Touch("done");
    EXPECT_EQ(Addresses(0), before);

    Open("DMX Addr");
    // Patching a further output adds to the address the light already has: it then sends on both
    // 600 and 1. Unpatch takes away both.
    TouchOutput(600);
    Touch("done");
    Light(0, 100);
    EXPECT_THAT(Sent(600, 1), ElementsAre(255));
    EXPECT_THAT(Sent(1, 1), ElementsAre(255)) << "a light may have several dimmers";
    Open("DMX Addr");
    Touch("unpatch");
    Touch("done");
    EXPECT_THAT(Addresses(0), IsEmpty());

    Open("DMX Addr");
    // The number of lights is cut to eight while the tool is open. Output 9 belonged to the ninth
    // light and must not show up as an edit waiting to be applied.
    PatchApi::setNumberOfLights(8);
    EXPECT_FALSE(PatchApi::outputs(8, 1)[0].isModified) << "the ninth light has gone already";
}

TEST_F(LightSettingsTest, ALightOfSeveralPartsAsksWhichOne) {
    Select({4, 5});
    PatchApi::setSelectedFixturesType(TypeNamed("Scroller", "2 channels"));
    Open("DMX Addr");
    TouchOutput(301);
    Screenshot("patch-parts");
    // This button dismisses the question about the part, and the output has to stay unpatched.
    Touch(-1);
    EXPECT_EQ(PatchApi::outputs(300, 1)[0].fixture, -1);
    TouchOutput(301);
    // Both selected lights are patched in one go. The colour part has two channels, so light 5
    // takes 301 and 302 and light 6 takes 303 and 304; the dimmers go to 401 and 402.
    Touch("Color", Panel(PanelId::PatchTool));
    TouchOutput(401);
    Touch("Dimmer", Panel(PanelId::PatchTool));
    Touch("done");
    // Entry 303 is output 304: light 6, part 1, channel 2. Entry 401 is output 402: light 6, part
    // 2, channel 1. Light numbers count from 1 here.
    EXPECT_EQ(outputDevices->GetOutputEntry(303)->source, (FixtureChannel{6, 1, 2}));
    EXPECT_EQ(outputDevices->GetOutputEntry(401)->source, (FixtureChannel{6, 2, 1}));
}

TEST_F(LightSettingsTest, ApplyGivesTheFramedTypeAndFavouritesOutliveARestart) {
    const Handle spot = TypeNamed("Moving Spot", "16 bit");
    Select({0});
    Open("Light Type");
    // No encoder has been turned, so apply gives the type that is framed when the tool opens.
    Touch("apply");
    EXPECT_EQ(FixtureApi::fixtureTypeName(FixtureApi::fixtureTypeHandle(0)), "CMY Mixer") << "nothing else was chosen";
    TouchTool("Light Type");
    for (const Handle type : {TypeNamed("Moving Wash", "8 bit"), spot}) {
        Pick(type);
        Touch("add");
    }

    Restart();
    Select({0});
    Open("Light Type");
    Touch("favorites");
    Screenshot("favorites");
    Touch("Moving Wash");
    Touch("remove");
    EXPECT_THAT(PatchApi::favoriteFixtureTypes(), ElementsAre(spot));
    Touch("Moving Spot");
    // The key of encoder A applies the framed favourite just as the button does. Light 1 then has
    // the spot's type, and position becomes available to the selection.
    Press(ConsoleKey::encoderA);
    EXPECT_EQ(FixtureApi::fixtureTypeHandle(0), spot);
    EXPECT_TRUE(SelectionApi::hasActiveAttributes(Family::position));
}

TEST_F(LightSettingsTest, PropertiesChangeOnlyWhereTheyWereEdited) {
    systemRooms->items = {{"Hall", 0, MemoryControl::RoomHandle(0)}, {"Bar", 1, MemoryControl::RoomHandle(1)}};
    Select({0});
    Open("Properties");
    Enter(0, "Front Wash");
    Turn(0, 1);
    Turn(1, 20);
    Screenshot("properties");
    ReadMessage();
    Touch("settings_apply");
    // Twenty steps lead to entry 20 of the second colour library, and the light stores that
    // entry's handle.
    const Handle gel = PatchApi::lightProperties(0).gel;
    EXPECT_EQ(gel, PaletteApi::paletteLibraries(Family::color)[1].entries[20].look);

    // The two lights now differ in name and gel. Only the room is edited, so apply must write the
    // room to both and leave name and gel of each as they were.
    Select({0, 1});
    EXPECT_EQ(Form().title(), "Edit Properties for 2 Different Lights");
    Turn(2, 2);
    Touch("settings_apply");
    EXPECT_EQ(PatchApi::lightProperties(0).name, "Front Wash");
    EXPECT_EQ(PatchApi::lightProperties(1).name, "");
    EXPECT_EQ(PatchApi::lightProperties(1).gel, Handle());
    EXPECT_EQ(PatchApi::lightProperties(1).room, 1);

    // Turning back past the start has to stop at no gel and at the first room, 0, and apply must
    // write these as real values.
    Turn(0, -5);
    Turn(2, -5);
    Touch("settings_apply");
    EXPECT_EQ(PatchApi::lightProperties(0).gel, Handle());
    EXPECT_EQ(fixturePool->GetFixture(1)->room, 0);
}

TEST_F(LightSettingsTest, ThePalettePageGivesPalettesAndGelsToTheSelection) {
    outputDevices->PatchFixtureRange("1", TypeNamed("LED RGB", "8 bit"), 201, 1);
    Light(0, 100);
    ProgrammerApi::setSelectedColor(Qt::green);
    // The green is recorded as a palette before a gel replaces it, so that green at the end can
    // only have come from the palette.
    PaletteApi::recordPalette(Family::color, 41, "Grass");
    TouchTab(Tab::Control);
    TouchSubItem("Color");
    TouchTool("Libraries");
    Touch(">");
    Screenshot("gels");
    // Button 12 is entry 12 of the second library, the gels. The light stands at full, so its
    // three outputs equal the gel's red, green and blue.
    Touch(12, Panel(PanelId::PalettePage));
    const QColor gel = PaletteApi::paletteLibraries(Family::color)[1].entries[12].color;
    Wait(1s);
    EXPECT_THAT(Sent(201, 3), ElementsAre(gel.red(), gel.green(), gel.blue()));
    Touch("<");
    // The palette was recorded at position 41, which lies on a later page than the first.
    Panel<PageablePanel>(PanelId::PalettePage)->pageForward(5);
    Touch("Grass");
    Wait(1s);
    EXPECT_THAT(Sent(201, 3), ElementsAre(0, 255, 0));
}

TEST_F(LightSettingsTest, TheGroupPageReachesGroupsBeyondItsFirstSixty) {
    // Each group holds the one light with its own index, so the light selected at the end tells
    // which group was reached.
    for (int group = 0; group < 70; ++group) {
        Select({group});
        PaletteApi::recordPalette(Family::intensity, group, QString("Truss %1").arg(group + 1));
    }
    // The selection is emptied so that light 70 from the last pass cannot be mistaken for a
    // result.
    Select({});
    TouchSubItem("Groups");
    TouchTool("More");
    Screenshot("groups");
    Touch("+");
    // The button breaks the name over two lines. Truss 66 is group index 65 and holds light index
    // 65, and choosing it closes the selector.
    Touch("Truss\n66");
    EXPECT_FALSE(IsOnTop(PanelId::GroupSelector));
    EXPECT_THAT(SelectionApi::selectedFixtures(), ElementsAre(65));
}
