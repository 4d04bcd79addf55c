/*
 * Drives the facade of a running console the way its screen would, and compares what it reports
 * with what the lamps do. A typical test selects lights, sets values through ProgrammerApi, lets
 * time pass with Stage or Pass, then reads levels, cells or the selection. Facade calls count
 * lights from 0, while the fixture pool, scripts and typed commands count from 1, so light 0 here
 * is GetFixture(1). Many tests switch the pin on, work behind it and switch it off; until then,
 * that work must not reach the stage. Order matters throughout, since a selection, a running cue
 * or the pin decides what the next call acts on.
 */
#include "bramble_ui/facade/EffectApi.h"
#include "bramble_ui/facade/FamilyTimeApi.h"
#include "bramble_ui/facade/RoomApi.h"
#include "bramble_ui/facade/RunningFacade.h"
#include "core/ColorModel.h"
#include "core/EngineLock.h"
#include "core/MessageLogClass.h"
#include "effects/EffectOperations.h"
#include "effects/EffectsDLLBaseClass.h"
#include "playback/cues/CueListClass.h"
#include "playback/rooms/SystemRoomsClass.h"
#include "programming/SessionClass.h"
#include "values/IntensityCommands.h"
#include "values/Programmer.h"
#include "values/ValueCommands.h"

using testing::IsEmpty;

namespace {
struct ProgrammerApiTest : RunningFacade {
    // Keeps the order in which lights were selected, so an expectation of 2, 0 also fails when the
    // right lights come back as 0, 2.
    static QList<int> Selected() { return SelectionApi::selectedFixturesInOrder(); }
};
}  // namespace

// Setting a value closes a selection: the next touch replaces it rather than adding to it. Without
// that, light 1 would join 2 and 0, and the encoder turn would move those two from 60 to 65.
TEST_F(ProgrammerApiTest, TheFirstTouchAfterAValueBeginsANewSelection) {
    Select({2, 0});
    EXPECT_THAT(Selected(), ElementsAre(2, 0));
    ProgrammerApi::setSelectedIntensity(60, 0);
    Select({1});
    EXPECT_THAT(Selected(), ElementsAre(1));
    ProgrammerApi::adjustSelectedAttribute(0, 5);
    EXPECT_THAT(Stage(100ms), ElementsAre(60, 5, 60));
    // The closed selection stays available as a recent group. It was touched as 2, 0 but is named
    // in light numbers as 1+3 and comes back in ascending order.
    EXPECT_EQ(SelectionApi::groupName(GroupId::firstRecent), "1+3");
    SelectionApi::selectGroup(GroupId::firstRecent);
    EXPECT_THAT(Selected(), ElementsAre(0, 2));
    // Stepping on replaces the selection with the light after its last one, so 0, 2 leads to 3.
    SelectionApi::selectNextFixture();
    EXPECT_THAT(Selected(), ElementsAre(3));
}

// The typed line still belongs to light 1, index 0, when another light is touched on the screen.
// The later enter must neither give 30 to light 2 nor take the selection away from it.
TEST_F(ProgrammerApiTest, WhatWasTypedWithoutEnterIsNotForTheLightThatIsTouchedNext) {
    for (const char* const typed : {"1@30", "1{enter}@30"}) {
        ClearProgrammer();
        Run("KX.UIMacro('" + std::string(typed) + "')");
        Select({2});
        Run("KX.UIMacro('{enter}')");
        EXPECT_THAT(Stage(), ElementsAre(30, 0, 0)) << typed;
        EXPECT_THAT(Selected(), ElementsAre(2)) << typed;
    }
}

TEST_F(ProgrammerApiTest, TheScreenHearsOfEverySelectionOnceAndWithoutTheLock) {
    int heard = 0;
    QObject::connect(facadeCore, &FacadeCore::fixtureSelectionChanged, [&] {
        ++heard;
        // The handler calls back into the facade, so the signal has to come after the engine lock
        // is given up, and after the new selection is in place for hasActiveAttributes to see.
        EXPECT_FALSE(engineLock.IsHeldByMe());
        EXPECT_TRUE(SelectionApi::hasActiveAttributes(Family::intensity));
    });
    SelectionApi::selectPreviousFixture();
    // Changes are reported when the facade catches up with the engine. One call gives one signal,
    // whether the selection was changed through the facade or, as below, directly on the fixture.
    EngineInterface::followEngine();
    EXPECT_EQ(heard, 1);
    fixturePool->GetFixture(7)->Select(liveBuffer);  // as the command line does
    EngineInterface::followEngine();
    EXPECT_EQ(heard, 2);
}

TEST_F(ProgrammerApiTest, GroupsSelect) {
    PatchMovers();
    Light(4, 50);
    Select({8, 6, 7});
    // An intensity palette doubles as a user group: slot 2 becomes group 2 and keeps the order 8,
    // 6, 7.
    PaletteApi::recordPalette(Family::intensity, 2, "Sides");
    EXPECT_THAT(SelectionApi::userGroupIds(), ElementsAre(2));
    // Each row applies its groups one after another, and later ones can narrow or invert what is
    // selected. Even and odd go by light number, not by index or place: 8, 6, 7 are lights 9, 7,
    // 8, so even leaves index 7 and odd leaves 8 and 6. Type groups count downwards from
    // firstType. Ids that stand for no group, extreme integers included, select nothing.
    const std::pair<QList<int>, QList<int>> cases[] = {
        {{2}, {8, 6, 7}},
        {{2, GroupId::even}, {7}},
        {{2, GroupId::odd}, {8, 6}},
        {{GroupId::lit}, {4}},
        {{GroupId::captured}, {4}},
        {{GroupId::firstType}, {0, 1, 2}},
        {{GroupId::firstType - 1, GroupId::invert}, {0, 1, 2}},
        {{0, -10, GroupId::firstType - 2, INT_MIN, INT_MAX}, {}},
    };
    for (const auto& [groups, selected] : cases) {
        // Groups build on the current selection, so it has to be emptied or a row would start from
        // the result of the one before.
        SelectionApi::selectGroup(GroupId::none);
        for (const int group : groups) SelectionApi::selectGroup(group);
        EXPECT_EQ(Selected(), selected) << groups.back();
    }
    // The command line counts from 1 here as well: its group 3 is group 2 of the facade and its
    // light 7 is index 6, which leaves 8 and 7 in their old order.
    Run("KX.UIMacro('{clear}7{delete}{group}3{enter}{enter}')");
    SelectionApi::selectGroup(GroupId::none);
    SelectionApi::selectGroup(2);
    EXPECT_THAT(Selected(), ElementsAre(8, 7)) << "light 7 was removed from the group";
}

TEST_F(ProgrammerApiTest, EncodersAndToolsAreThoseOfTheSelection) {
    PatchMovers();
    Select({50});
    EXPECT_FALSE(SelectionApi::hasActiveAttributes(Family::color));
    EXPECT_THAT(SelectionApi::availableToolCodes(), ElementsAre(ToolCode::intensity, ToolCode::anySelection));
    Select({0, 1});
    EXPECT_THAT(SelectionApi::availableToolCodes(),
                testing::IsSupersetOf({ToolCode::colorMix, ToolCode::position, ToolCode::shape}));
    // Gathers the attributes of every bank in every family, so the count below catches both an
    // attribute that no encoder reaches and one that is offered twice. Alpha is the one exception
    // and must not appear.
    QList<int> offered;
    for (int family = 0; family < Family::count; ++family) {
        for (const EncoderBank& bank : SelectionApi::encoderBanks(family)) {
            std::ranges::copy(bank.attributes, std::back_inserter(offered));
        }
    }
    for (const AttributeClass* attribute : fixturePool->GetFixture(1)->attributes) {
        const std::uint32_t id = attribute->GetAttributeIndex();
        EXPECT_EQ(offered.count(id), id == alphaId ? 0 : 1) << id;
    }

    const AttributeValueList gobos = ProgrammerApi::attributeValueList(goboWheelId);
    ASSERT_GT(gobos.entries.size(), 2);
    ProgrammerApi::setSelectedAttributeValue(goboWheelId, gobos.entries[2].value);
    // The engine needs a pass before the list can mark the new entry as current and the cell can
    // show the wheel's text.
    Pass(0ms);
    EXPECT_EQ(ProgrammerApi::attributeValueList(goboWheelId).current, 2);
    EXPECT_EQ(FixtureApi::fixtureCells({1})[0].wheel, ProgrammerApi::attributeValueText(goboWheelId, false));
    // A quarter of the zoom range need not fall on a listed value. Setting the entry marked as
    // current must still leave the fraction at 0.25, so that entry has to carry the actual value,
    // not a rounded one.
    ProgrammerApi::setSelectedAttributeFraction(zoomId, 0.25);
    const AttributeValueList zooms = ProgrammerApi::attributeValueList(zoomId);
    ProgrammerApi::setSelectedAttributeValue(zoomId, zooms.entries.value(zooms.current).value);
    EXPECT_NEAR(*ProgrammerApi::selectedAttributeFraction(zoomId), 0.25, 0.001) << "the marked entry moves nothing";
}

// The same colour is wanted from two modes of one lamp type whose wheels differ. The slot is
// chosen on the first lamp and the second follows by colour, not by slot number: value 4000 is
// Yellow on the first, and the second, which shows no Yellow for it, goes to Amber.
TEST_F(ProgrammerApiTest, AColorThatIsPickedByNameIsTheSameOnLampsWithOtherWheels) {
    Run("for n, mode in ipairs({'8 bit', '16 bit'}) do KX.PatchFixture(n) "
        "KX.SetFixtureType(n, 'Generic', 'Moving Spot', mode) KX.PatchFixture(n, 100 + n * 40) end");
    Pass(100ms);
    Select({0, 1});
    const auto shown = [](int number) {
        AttributeClass* const wheel = fixturePool->GetFixture(number)->GetAttribute(colorWheelId);
        // Reads the value that was sent to the lamp, so the test must let time pass after each
        // pick before it looks.
        return wheel->GetValueText(wheel->sentValue).toStdString();
    };
    for (const auto& [slot, picked, closest] : {std::tuple(6, "Blue", "Blue"), {4, "Yellow", "Amber"}}) {
        ProgrammerApi::setSelectedAttributeValue(colorWheelId, slot * 1000);
        Pass(100ms);
        EXPECT_EQ(shown(1), picked);
        EXPECT_EQ(shown(2), closest);
    }
}

TEST_F(ProgrammerApiTest, CellsShowWhatIsSetAndFamiliesAreReleasedAlone) {
    PatchMovers();
    Select({0});
    ProgrammerApi::setSelectedIntensity(70, 0);
    ProgrammerApi::setSelectedPosition(30, -20);
    ProgrammerApi::setSelectedColor(Qt::magenta);
    // Magenta is full red and full blue. Red cannot rise by another 100, so the change is made by
    // taking blue down, which ends at pure red.
    ProgrammerApi::adjustSelectedRgb(100, 0, 0);  // red is full: blue goes
    Pass(100ms);
    // Index 100 adds no cell behind that of light 0, so the last cell is still the one for light
    // 0.
    FixtureCellData cell = FixtureApi::fixtureCells({0, 100}).back();
    EXPECT_EQ(cell.percent, 70);
    EXPECT_EQ(cell.source, LevelSource::Programmer);
    EXPECT_EQ(cell.color, QColor(Qt::red));
    EXPECT_EQ(cell.position, QPoint(30, -20));
    // One bit for each family with a held value. Intensity is the lowest bit, so releasing it
    // below turns 0b0111 into 0b0110 while colour and position stay held.
    EXPECT_EQ(cell.heldFamilies, 0b0111);

    ProgrammerApi::releaseFamily(Family::intensity, true);
    Pass(2s);
    cell = FixtureApi::fixtureCells({0})[0];
    EXPECT_EQ(cell.percent, 0);
    EXPECT_EQ(cell.heldFamilies, 0b0110);
    EXPECT_TRUE(cell.selected);
}

TEST_F(ProgrammerApiTest, ALightWhoseTypeIsMissingSaysSoAndCanStillBeSet) {
    // Moves the type handle to one without a library entry. BindFixtures then has to run again for
    // the fixture to take up the missing type.
    fixturePool->GetFixture(1)->libraryType = Handle(fixturePool->GetFixture(1)->libraryType.value() + 0x7000);
    StreamingDevicesClass::BindFixtures();
    Select({0});
    ProgrammerApi::setSelectedIntensity(40, 0);
    EXPECT_EQ(Stage()[0], 40);
    EXPECT_EQ(FixtureApi::fixtureCells({0})[0].name, "--No Lib--");
}

// Copying happens for lights selected between start and cancel. Light 2 takes the 45 of light 0;
// light 1 is selected after the cancel and stays dark.
TEST_F(ProgrammerApiTest, AttributesAreCopiedToWhatIsSelectedNext) {
    Light(0, 45);
    Select({0});
    EXPECT_EQ(SelectionApi::startCopyAttributes(), 0);
    Select({2});
    SelectionApi::cancelCopyAttributes();
    Select({1});
    EXPECT_THAT(Stage(), ElementsAre(45, 0, 45));
}

// Switching the pin on keeps the selection and starts an empty look behind it. Switching it off
// fades from the held stage to that look and clears the selection, so light 0, which was not set
// behind the pin, goes out.
TEST_F(ProgrammerApiTest, PinningKeepsTheStageUntilTheNextLookFadesIn) {
    SettingsApi::setPinFadeTime(2);
    Light(0, 100);
    Select({2});
    ProgrammerApi::setPinned(true);
    EXPECT_THAT(Selected(), ElementsAre(2));
    Light(1, 80);
    EXPECT_THAT(Stage(), ElementsAre(100, 0, 0));
    // Cells and fixtureIntensity report the coming look, not the lamps: light 0 reads 0 while it
    // still burns at 100, and light 1 reads 80 while it is dark.
    EXPECT_EQ(FixtureApi::fixtureCells({0})[0].percent, 0) << "the grid shows what will come";
    EXPECT_TRUE(FixtureApi::fixtureCells({1})[0].pinned);
    EXPECT_EQ(FixtureApi::fixtureIntensity(1), 80);
    ProgrammerApi::setPinned(false);
    // About half of the fade has passed: light 0 is on its way from 100 to 0 and light 1 from 0 to
    // 80, hence 50 and 40. The tolerance of 5 allows for the time the engine's ticks add.
    const std::vector<int> halfway = Stage(900ms);
    EXPECT_NEAR(halfway[0], 50, 5);
    EXPECT_NEAR(halfway[1], 40, 5);
    EXPECT_THAT(Stage(), ElementsAre(0, 80, 0));
    EXPECT_THAT(Selected(), IsEmpty());
}

// The level is still fading when the pin comes off after 300 ms. The stage must end at the target
// of 90, not at the level reached by then.
TEST_F(ProgrammerApiTest, HoldBringsAValueToItsEndAlsoWhileItStillFades) {
    Light(0, 60);
    ProgrammerApi::setPinned(true);
    Select({0, 1});
    ProgrammerApi::setSelectedIntensity(90, 1);
    Pass(300ms);
    ProgrammerApi::setPinned(false);
    EXPECT_THAT(Stage(), ElementsAre(90, 90, 0));
}

// Three cases in one fade: light 0 loses its effect, light 1 gains one from the dark, and light 2
// goes from a steady 60 to an effect around it.
TEST_F(ProgrammerApiTest, EffectsComeAndGoInThePinFadeTime) {
    SettingsApi::setPinFadeTime(3);
    const auto startWave = [this](int fixture) {
        Light(fixture, 100);
        Select({fixture});
        EffectApi::startEffect(Family::intensity, EffectTool::wave);
    };
    startWave(0);
    Light(2, 60);
    Pass(2700ms);
    ProgrammerApi::setPinned(true);
    // The pin keeps the selection, so light 0 has to be taken out or the second wave could reach
    // it too.
    SelectionApi::setFixtureSelected(0, false);
    startWave(1);
    Light(2, 60);
    Select({2});
    EffectApi::startEffect(Family::intensity, EffectTool::wave);
    ProgrammerApi::setPinned(false);
    std::vector<int> before = Stage(0ms);
    for (int i = 0; i < 60; ++i) {
        const std::vector<int> now = Stage(0ms);  // four ticks
        // A jump would show as a large step between neighbouring samples. The limit of 12 leaves
        // room for the wave's own movement added to the fade.
        for (std::size_t light = 0; light < now.size(); ++light) EXPECT_LE(std::abs(now[light] - before[light]), 12);
        before = now;
    }
    EXPECT_EQ(before[0], 0);
    EXPECT_GT(before[1], 0);
    EXPECT_NE(Stage(500ms)[1], before[1]) << "the new effect runs";
}

TEST_F(ProgrammerApiTest, BehindThePinTheStageShowsThroughAndEncodersGoOnFromIt) {
    Light(0, 80);
    CueApi::addCueToPlaylist(0, -1, false, {}, "A");
    Stage();
    ProgrammerApi::setPinned(true);
    Select({0});
    Pass(0ms);
    // Nothing is set behind the pin yet, so the cell falls back to the cue's level on stage and is
    // not marked as pinned.
    EXPECT_EQ(FixtureApi::fixtureCells({0})[0].percent, 80);
    EXPECT_FALSE(FixtureApi::fixtureCells({0})[0].pinned);
    // The encoder starts from the 80 the stage shows, not from 0, so the value behind the pin
    // becomes 70 while the lamp stays at 80 until the pin is off.
    ProgrammerApi::adjustSelectedAttribute(0, -10);
    EXPECT_EQ(Stage()[0], 80);
    EXPECT_EQ(FixtureApi::fixtureCells({0})[0].percent, 70);
    ProgrammerApi::setPinned(false);
    EXPECT_EQ(Stage()[0], 70);
}

// The cue holds light 0 at 80 and each action runs behind the pin with nothing else set there.
// Each has to work from the stage: setting times alone must not pull the level down, copying from
// light 0 finds 80, copying from dark light 1 brings 0, and the lit group finds the light that the
// cue lights.
TEST_F(ProgrammerApiTest, WhatIsDoneBehindThePinComesOnStageAsIfItHadBeenDoneThere) {
    Light(0, 80);
    CueApi::addCueToPlaylist(0, -1, false, {}, "A");
    Stage();
    const auto setTimes = [] {
        Select({0});
        FamilyTimeApi::setSelectedTimes(Family::intensity, FamilyTimeFan{{0, 3000}, {0, 3000}});
    };
    const auto copy = [](int from, int to) {
        Select({from});
        SelectionApi::startCopyAttributes();
        Select({to});
        SelectionApi::cancelCopyAttributes();
    };
    const auto dimRest = [] {
        Select({1});
        SelectionApi::selectGroup(GroupId::remDim);
    };
    const auto typeDimRest = [] {
        Select({1});
        // Works on the session's output buffer directly, and ends differently from the facade
        // group: light 1 stands at 80 here, but at 0 after dimRest.
        RemDim(*consoleSessionState, consoleSessionState->GetOutputBuffer());
    };
    const auto setLit = [] {
        SelectionApi::selectGroup(GroupId::lit);
        ProgrammerApi::setSelectedIntensity(60, 0);
    };
    const std::pair<std::function<void()>, std::vector<int>> cases[] = {{setTimes, {80, 0, 0}},
                                                                        {std::bind_front(copy, 0, 1), {80, 80, 0}},
                                                                        {std::bind_front(copy, 1, 0), {0, 0, 0}},
                                                                        {dimRest, {0, 0, 0}},
                                                                        {typeDimRest, {0, 80, 0}},
                                                                        {setLit, {60, 0, 0}}};
    for (const auto& [act, wanted] : cases) {
        ProgrammerApi::setPinned(true);
        act();
        ProgrammerApi::setPinned(false);
        EXPECT_EQ(Stage(), wanted);
        // Takes away what the case set, so the next one again starts from the cue's 80, 0, 0.
        ClearProgrammer();
    }
}

// Selecting behind the pin can bring values along from the stage. Restoring a cleared selection
// must not, or switching the pin off would leave held values in the live buffer that nobody set.
TEST_F(ProgrammerApiTest, ASelectionThatComesBackBehindThePinSetsNothing) {
    ProgrammerApi::setPinned(true);
    Select({0});
    ProgrammerApi::release();
    RestoreClearedProgrammer(*consoleSessionState);
    EXPECT_THAT(Selected(), ElementsAre(0));
    ProgrammerApi::setPinned(false);
    EXPECT_FALSE(HoldsValues(liveBuffer));
}

TEST_F(ProgrammerApiTest, WhatIsReleasedBehindThePinStaysThere) {
    PatchMovers();
    Select({0});
    ProgrammerApi::adjustSelectedAttribute(panId, 20);
    ProgrammerApi::setSelectedIntensity(80, 0);
    CueApi::addCueToPlaylist(0, -1, false, {}, "A");
    ClearProgrammer();
    ProgrammerApi::setPinned(true);
    Run("KX.UIMacro('{cue}1@50{enter}')");
    // Without values behind the pin, the final check would pass with nothing having been released.
    ASSERT_TRUE(HoldsValues(consoleSessionState->GetOutputBuffer()));
    Run("KX.UIMacro('{release}{release}{release}')");  // the values, and the selection
    ProgrammerApi::setPinned(false);
    EXPECT_FALSE(HoldsValues(liveBuffer));
}

// The cue takes its red from a palette. Starting the rainbow must hold the checked colour
// components together, the last one included, not just those the effect happens to move.
TEST_F(ProgrammerApiTest, AnEffectBehindThePinBeginsWithTheWholeColourOfTheStage) {
    PatchMovers();
    Select({0});
    ProgrammerApi::setSelectedColor(Qt::red);
    PaletteApi::recordPalette(Family::color, 0, "Red");
    PaletteApi::applyPalette(Family::color, 0, 0);
    Light(0, 80);
    CueApi::addCueToPlaylist(0, -1, false, {}, "A");
    ClearProgrammer();
    ProgrammerApi::setPinned(true);
    Select({0});
    EffectApi::startEffect(Family::color, EffectTool::rainbow);
    for (const std::uint32_t id : {firstColorId, firstColorId + 1, lastColorId}) {
        const AttributeClass& component = *fixturePool->GetFixture(1)->GetAttribute(id);
        EXPECT_TRUE(component.TestManualFadeFlags(consoleSessionState->GetOutputBuffer(), ValueFlag::Held)) << id;
    }
}

// Cue B brings light 0 up in red, so while cue A runs, the dark lamp is already moved to red.
// Raising it by hand must not reveal that preparation: with no colour of its own it comes up in
// the colour it had before, otherwise in the blue set behind the pin.
TEST_F(ProgrammerApiTest, ALampThatWaitsInTheDarkForALaterCueComesUpBehindThePinAsItWas) {
    PatchMovers();
    SettingsApi::setRecordChangesOnly(true);
    const auto color = [] { return FixtureApi::fixtureCells({0})[0].color; };
    Light(1, 50);
    CueApi::addCueToPlaylist(0, -1, false, {}, "A");
    ClearProgrammer();
    const auto before = color();
    Select({0});
    ProgrammerApi::setSelectedIntensity(80, 0);
    ProgrammerApi::setSelectedColor(Qt::red);
    CueApi::addCueToPlaylist(0, -1, false, {}, "B");
    ClearProgrammer();
    PlaylistApi::playlistGotoEntry(0, 0, true);
    for (const bool hasOwnColor : {false, true}) {
        Stage(20s);
        ASSERT_NE(color(), before) << "it is ready";
        ProgrammerApi::setPinned(true);
        Light(0, 40);
        Select({0});
        if (hasOwnColor) ProgrammerApi::setSelectedColor(Qt::blue);
        ProgrammerApi::setPinned(false);
        // The lamp stays dark at first, although 40 has been asked for, and reaches its level
        // later.
        EXPECT_EQ(Stage(800ms)[0], 0) << "the lamp is on its way";
        EXPECT_THAT(Stage(20s), ElementsAre(40, 50, 0));
        EXPECT_EQ(color() == before, !hasOwnColor);
        ClearProgrammer();
    }
}

TEST_F(ProgrammerApiTest, AnotherColourSpaceTakesTheColourAlong) {
    PatchMovers();
    // A reference to the live attribute, so finalValue gives the current state in each round, and
    // its masked bits tell which colour space is in use.
    const AttributeClass& first = *fixturePool->GetFixture(1)->GetAttribute(firstColorId);
    const auto color = [] { return FixtureApi::fixtureCells({0})[0].color; };
    Select({0});
    ProgrammerApi::setSelectedIntensity(80, 0);
    // Moves the colour off its starting point, so that a switch of space that merely resets the
    // components would show up as a change.
    ProgrammerApi::adjustSelectedAttribute(firstColorId, -60);
    CueApi::addCueToPlaylist(0, -1, false, {}, "A");
    Stage();
    const auto before = color();
    for (const bool isPinned : {false, true}) {
        const std::int32_t space = first.finalValue & colorModelMask;
        ProgrammerApi::setPinned(isPinned);
        Select({0});
        ProgrammerApi::adjustSelectedAttribute(colorModelId, 1);
        ProgrammerApi::setPinned(false);
        Stage();
        EXPECT_NE(first.finalValue & colorModelMask, space) << isPinned;
        EXPECT_EQ(color(), before) << isPinned;
        ClearProgrammer();
    }
}

TEST_F(ProgrammerApiTest, BehindThePinAFlipKeepsThePlaceThatTheStageShows) {
    PatchMovers();
    Select({0});
    ProgrammerApi::setSelectedPosition(40, 20);
    Stage();
    ProgrammerApi::setPinned(true);
    ProgrammerApi::flipSelectedFixtures();
    Stage();
    // A flip reaches the same place from the other side: pan turns by half a circle, 40 - 180 =
    // -140, and tilt changes sign, 20 to -20. No position was set behind the pin, so the starting
    // point is the one on stage.
    EXPECT_EQ(FixtureApi::fixturePosition(0), QPoint(-140, -20));
}

// Setting a colour behind the pin takes the light's other manual values with it, so light 0 keeps
// its 60 and its position. Light 1 is not touched there, and its manual 60 goes when the pin comes
// off.
TEST_F(ProgrammerApiTest, ALightChangedBehindThePinBringsAlongWhatIsSetOnItByHand) {
    PatchMovers();
    Select({0, 1});
    ProgrammerApi::setSelectedIntensity(60, 0);
    ProgrammerApi::setSelectedPosition(40, 20);
    Stage();
    ProgrammerApi::setPinned(true);
    Select({0});
    ProgrammerApi::setSelectedColor(Qt::red);
    Stage();
    const FixtureCellData shown = FixtureApi::fixtureCells({0})[0];
    EXPECT_EQ(shown.percent, 60);
    ProgrammerApi::setPinned(false);
    EXPECT_THAT(Stage(), ElementsAre(60, 0, 0));
    const FixtureCellData came = FixtureApi::fixtureCells({0})[0];
    EXPECT_EQ(came.position, shown.position);
    EXPECT_EQ(came.color, shown.color);
}

TEST_F(ProgrammerApiTest, PartAndProtectionGoBehindThePinAndBackWithTheirValue) {
    const auto mark = [](int part) {
        AssignTimingPart(*consoleSessionState, {intensityFamily, intensityId}, part);
        ProtectValues(*consoleSessionState, {intensityFamily, intensityId});
    };
    // Appends a cue and reads it back: first the timing part of light 0's intensity, then whether
    // its handle lies in the cue's marked ranges, which is how protection is stored. The list must
    // be the one just recorded to, since its last item is taken as the new cue.
    const auto record = [] {
        CueApi::addCueToPlaylist(0, -1, false, {}, {});
        const CueListClass& list = *cueListPool->GetListByIndex(0);
        const CueClass& cue = *list.GetItem(list.GetItemCount() - 1);
        const Handle light = fixturePool->GetFixture(1)->GetIntensityAttribute()->handle;
        return std::pair(cue.GetPartId(light), cue.markTable.FindInRanges(light.value()) >= 0);
    };
    Light(0, 50);
    Select({0});
    mark(3);
    ProgrammerApi::setPinned(true);
    Light(0, 60);
    // The new value of 60 behind the pin inherits part 3 and the protection from the value of 50.
    // Recording uses the part up, so the second cue gets part 0, while the protection stays.
    EXPECT_EQ(record(), std::pair(3, true));
    EXPECT_EQ(record(), std::pair(0, true)) << "a part is for one cue";
    mark(4);
    ProgrammerApi::setPinned(false);
    EXPECT_EQ(record(), std::pair(4, true));
}

TEST_F(ProgrammerApiTest, AnEditedCueShowsItsOwnTimes) {
    constexpr FamilyTimes own{2000, 5000};
    Light(0, 50);
    Select({0});
    FamilyTimeApi::setSelectedTimes(Family::intensity, FamilyTimeFan{own, own});
    CueApi::addCueToPlaylist(0, -1, false, {}, "A");
    ClearProgrammer();
    // The cue is released and given time to go, so the times read below come from the cue opened
    // for editing and not from playback.
    PlaylistApi::playlistRelease(0);
    Stage(20s);
    ProgrammerApi::editCueInBlind(0, 0);
    EXPECT_EQ(FamilyTimeApi::programmerTimes(0, Family::intensity), own);
}

// Each round starts with the times the last one left. Round two, for example, finds 2000 and 5000
// behind the pin, still has them after a level is set, and replaces them with 0 and 1000. The last
// round sets no times, which must clear them rather than bring the old ones back.
TEST_F(ProgrammerApiTest, TimesGoBehindThePinAndBackWithTheirLight) {
    using Times = std::optional<FamilyTimes>;
    const auto getTimes = [] { return FamilyTimeApi::programmerTimes(0, Family::intensity); };
    Times before;
    for (const Times& times : {Times({2000, 5000}), Times({0, 1000}), Times()}) {
        ProgrammerApi::setPinned(true);
        EXPECT_EQ(getTimes(), before);
        Light(0, 50);
        EXPECT_EQ(getTimes(), before);
        Select({0});
        std::optional<FamilyTimeFan> fan;
        if (times) fan = FamilyTimeFan{*times, *times};
        FamilyTimeApi::setSelectedTimes(Family::intensity, fan);
        ProgrammerApi::setPinned(false);
        EXPECT_EQ(getTimes(), times);
        before = times;
    }
}

TEST_F(ProgrammerApiTest, RangesAndStepsStayInTheRoomAndTakeWhatTheFilterHides) {
    RoomApi::setRoomNames({"Hall"});
    const Handle hall(0x01009000);
    for (const int number : {2, 3, 5}) fixturePool->GetFixture(number)->room = static_cast<int>(hall.value());
    // No light is in use, so this filter hides the lights of the hall from the grid. Ranges and
    // steps must still reach them.
    FixtureApi::setFixtureFilter(hall, FixtureFilter::inUse);
    Select({1});
    // The range from 1 to 6 keeps to the hall and so takes 1, 2 and 4. Steps stay in it as well
    // and wrap round: after 4 comes 1, and before 1 comes 4.
    SelectionApi::extendSelection(1, 6);
    EXPECT_THAT(Selected(), ElementsAre(1, 2, 4));
    SelectionApi::selectNextFixture();
    EXPECT_THAT(Selected(), ElementsAre(1));
    SelectionApi::selectPreviousFixture();
    EXPECT_THAT(Selected(), ElementsAre(4));

    RoomApi::setRoomNames({});
    SelectionApi::selectNextFixture();
    EXPECT_THAT(Selected(), ElementsAre(0)) << "a room that has gone fences nothing off";
}

TEST_F(ProgrammerApiTest, ALibraryEntryWithNothingForTheLightsSaysSo) {
    PatchMovers();
    Select({0});
    ProgrammerApi::setSelectedPosition(40, 20);
    PaletteApi::recordPalette(Family::position, 0, "Centre");
    const auto lastMessage = [] { return consoleMessageLog->entries().back().text; };
    PaletteApi::applyPalette(Family::position, 0, 0);
    // The message log may already hold other entries, so this first rules out the complaint for a
    // light that the palette does fit.
    EXPECT_NE(lastMessage(), "Centre has nothing for the selected lights");
    Select({50});
    PaletteApi::applyPalette(Family::position, 0, 0);
    EXPECT_EQ(lastMessage(), "Centre has nothing for the selected lights");
}

TEST_F(ProgrammerApiTest, ANewChaseStepsThroughTheFirstMemoryPage) {
    for (const EffectPresetText& preset : ListEffectPresets(0)) {
        if (preset.name == "Cue List Chase") continue;
        const Handle chase = StartEffectPreset(ConsoleSession()->state, preset);
        Pass(0ms);
        EXPECT_EQ(GetEffectEncoderPages(chase).at(0).encoders.at(0).valueText, "MainPage") << preset.name.toStdString();
    }
}

// A release empties the programmer, but a locked light keeps its level. The two kinds of lock are
// separate: lifting the desk lock on both lights drops light 0 to 0, while light 1 stays at 60
// until its tech lock goes too.
TEST_F(ProgrammerApiTest, LocksHoldLightsWhateverIsReleased) {
    Light(0, 30);
    Light(1, 60);
    Light(2, 90);
    Select({0});
    ProgrammerApi::deskLockSelectedFixtures(true, Family::all);
    SelectionApi::selectNextFixture();
    ProgrammerApi::techLockSelectedFixtures(true, Family::intensity);
    ProgrammerApi::panicRelease();
    EXPECT_THAT(Stage(), ElementsAre(30, 60, 0));
    EXPECT_TRUE(ProgrammerApi::isFixtureDeskLocked(0, Family::intensity));
    EXPECT_FALSE(ProgrammerApi::isFixtureDeskLocked(1, Family::all));
    Select({0, 1});
    ProgrammerApi::deskLockSelectedFixtures(false, Family::all);
    EXPECT_THAT(Stage(), ElementsAre(0, 60, 0));
    ProgrammerApi::techLockSelectedFixtures(false, Family::all);
    EXPECT_THAT(Stage(), ElementsAre(0, 0, 0));
}

// After the panic release the level lives in the lock alone. Locking again must keep 30 and 60
// instead of taking the empty programmer's 0, and light 2 is locked dark.
TEST_F(ProgrammerApiTest, ALockedLightStaysWhenItIsLockedAgainWithOthers) {
    const auto deskLock = [] { ProgrammerApi::deskLockSelectedFixtures(true, Family::intensity); };
    const auto techLock = [] { ProgrammerApi::techLockSelectedFixtures(true, Family::intensity); };
    const auto park = [] { ParkValues(ConsoleSession()->state, {.attributeId = intensityId}); };
    const auto parkByScript = [] { Run("KX.FixturePark('#1/3')"); };
    for (const std::function<void()>& lock : {std::function<void()>(deskLock), {techLock}, {park}, {parkByScript}}) {
        Light(0, 30);
        Light(1, 60);
        Select({0, 1});
        lock();
        ProgrammerApi::panicRelease();
        ASSERT_THAT(Stage(), ElementsAre(30, 60, 0));
        EXPECT_EQ(FixtureApi::fixtureIntensity(1), 60) << "as the lamp shows";
        Select({0, 1, 2});
        lock();
        EXPECT_THAT(Stage(), ElementsAre(30, 60, 0));
        Select({0, 1, 2});
        // The rounds lock in different ways, so both kinds are lifted before the next one sets its
        // levels.
        ProgrammerApi::deskLockSelectedFixtures(false, Family::all);
        ProgrammerApi::techLockSelectedFixtures(false, Family::all);
        ProgrammerApi::panicRelease();
    }
}

TEST_F(ProgrammerApiTest, ThePanicKeyWaitsForNoButton) {
    Light(0, 80);
    MemoryApi::recordMemoryLook(0, 0, false);
    MemoryApi::setMemoryBumpTime(0, 0, 0);
    MemoryApi::setMemoryBumpOffTime(0, 0, 60);
    for (const int mode : {MemoryBump::momentary, MemoryBump::timed}) {
        MemoryApi::setMemoryBumpMode(0, 0, mode);
        // With a long off delay and off time, a bump that followed its own timing would still be
        // lit at the checks below.
        MemoryApi::setMemoryBumpOffDelay(0, 0, 60);
        ProgrammerApi::panicRelease();
        Pass(1s);
        // The button is pressed and not let go. The panic key must put the light out at once in
        // either mode, and the light must not come back a second later.
        MemoryApi::triggerMemory(0, 0, true);
        ASSERT_EQ(Stage(1s)[0], 80) << mode;
        ProgrammerApi::panicRelease();
        EXPECT_EQ(Stage(100ms)[0], 0) << mode;
        EXPECT_EQ(Stage(1s)[0], 0) << mode;
    }
}

TEST_F(ProgrammerApiTest, TheGridIsFilteredAndFenced) {
    SettingsApi::setRecordChangesOnly(true);
    Light(0, 50);
    CueApi::addCueToPlaylist(1, 0, false, {}, "Cue");
    // Light 0 has to come from the cue alone, so that the filters can tell playback from the light
    // set by hand afterwards.
    ClearProgrammer();
    PlaylistApi::playlistGotoEntry(1, 0, true);
    Light(1, 50);
    Select({5});
    Pass(4s);
    // Light 0 runs from playlist 1, light 1 is set by hand and light 5 is merely selected. Both
    // lit lights count as in use, but the right playback filter shows light 0 alone and the left
    // one is empty.
    const std::pair<int, QList<int>> cases[] = {{FixtureFilter::selected, {5}},
                                                {FixtureFilter::inUse, {0, 1}},
                                                {FixtureFilter::leftPlayback, {}},
                                                {FixtureFilter::rightPlayback, {0}}};
    for (const auto& [filter, shown] : cases) {
        FixtureApi::setFixtureFilter({}, filter);
        EXPECT_EQ(FixtureApi::filteredFixtures(), shown) << filter;
    }
    const Handle room = MemoryControl::RoomHandle(0);
    fixturePool->GetFixture(9)->room = static_cast<std::int32_t>(room.value());
    FixtureApi::setFixtureFilter(room, FixtureFilter::none);
    EXPECT_THAT(FixtureApi::filteredFixtures(), ElementsAre(8));
    // The room fences the selection as well as the grid: with fixture 9 as its one light, the
    // group of all lights selects index 8.
    SelectionApi::selectGroup(GroupId::all);
    EXPECT_THAT(Selected(), ElementsAre(8));
}
