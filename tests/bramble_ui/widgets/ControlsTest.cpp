// The widgets of the manual-control, patch and test panels.
#include "TouchedScene.h"
#include "bramble_ui/widgets/GraphicsItemColorControl.h"
#include "bramble_ui/widgets/GraphicsItemFixtureState.h"
#include "bramble_ui/widgets/GraphicsItemHardwareTest.h"
#include "bramble_ui/widgets/GraphicsItemLibraryTool.h"
#include "bramble_ui/widgets/GraphicsItemPositionControl.h"
#include "bramble_ui/widgets/GraphicsItemShapeControl.h"
#include "bramble_ui/widgets/GraphicsItem_IRGB.h"
#include "bramble_ui/widgets/GridCellLayout.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace {
using ControlsTest = TouchedScene;
// Shared by several tests, whose touch points are worked out for this size: its centre is 370,
// 160, and points beyond 740 or 320 test the clamping.
constexpr QRectF panel(0, 0, 740, 320);

TEST_F(ControlsTest, IrgbColumnsStepAndSlide) {
    auto* irgb = new GraphicsItem_IRGB(panel, screen);
    note(irgb, &GraphicsItem_IRGB::encoderTick, "tick");
    note(irgb, &GraphicsItem_IRGB::colorChanged, "colour");
    note(irgb, &GraphicsItem_IRGB::intChanged, "intensity");
    // Setting values from code is silent: the list heard below begins with the first tap.
    irgb->setColor(Qt::red);
    irgb->setIntensity(1);
    tap({450, 300});
    tap({510, 5});
    tap({160, 20});
    // Dragging 132 pixels down takes the intensity from 1 to 0.5. The tap before it lands on the
    // handle at the top and reports nothing, while the one at 510, 5 turns red into yellow by
    // raising green.
    drag({160, 20}, {160, 152});
    EXPECT_EQ(heard(), "tick 2 -1, colour #ffff00, intensity 0.5") << "a touch on a handle doesn't move it";
    EXPECT_TRUE(logText().contains("Green Slider higher"));

    press({100, 20});
    EXPECT_EQ(heard(), "tick 0 1");
    // Asking what was heard also empties the list, so this can only succeed with a second tick
    // that came without a new press.
    EXPECT_TRUE(QTest::qWaitFor([&] { return heard().startsWith("tick 0 1"); })) << "held, it repeats";
    // Hidden under the finger, the widget gets no release, so hiding itself has to end the repeat.
    irgb->hide();
    QTest::qWait(200);
    EXPECT_EQ(heard(), "");
}

TEST_F(ControlsTest, TheShapeControlOffersOnlyWhatTheLightsHave) {
    auto* shape = new GraphicsItemShapeControl(panel, screen);
    note(shape, &GraphicsItemShapeControl::attributeStepped, "step");
    note(shape, &GraphicsItemShapeControl::attributeMoved, "move");
    shape->showAttribute(9, std::nullopt);
    // Four taps bring two reports, for 27 and 22. Attribute 9, shown without a value, stays
    // silent.
    for (const QPointF place : {QPointF(300, 300), {460, 20}, {525, 20}, {690, 10}}) tap(place);
    EXPECT_EQ(heard(), "step 27 -1, move 22 1");
}

TEST_F(ControlsTest, TheLevelWheelCountsEveryTwoPixels) {
    auto* wheel = new GraphicsItemLevelWheel({0, 0, 60, 320}, screen);
    note(wheel, &GraphicsItemLevelWheel::mouseWheel, "wheel");
    note(wheel, &GraphicsItemLevelWheel::full, "full");
    note(wheel, &GraphicsItemLevelWheel::out, "out");
    tap({30, 20});
    drag({30, 200}, {30, 10});
    tap({30, 300});
    // The drag covers 190 pixels upwards, and 190 / 2 gives 95.
    EXPECT_EQ(heard(), "full, wheel  95, out");
}

TEST_F(ControlsTest, TheColourPickerByTouchAndByEncoder) {
    using Mode = GraphicsItemColorControl::Mode;
    auto* picker = new GraphicsItemColorControl(panel, screen);
    note(picker, &GraphicsItemColorControl::colorSelected, "x");
    picker->setColor(Qt::blue);
    // White has no hue of its own, so the picker must keep that of blue; 51 ticks of encoder 2
    // then lead from white back to full blue.
    picker->setColor(Qt::white);
    EXPECT_EQ(heard(), "");
    picker->encoderTick(2, 51);
    EXPECT_EQ(picker->color().name(), "#0000ff") << "white has kept the hue";
    // Encoder 1 turns the hue by one degree a tick and wraps round: 240 - 241 is -1, shown as 359.
    picker->encoderTick(1, -241);
    EXPECT_EQ(picker->encoderText(1), "359°");

    // Ends left of the field and below the panel, so the place is clamped to the corner, which is
    // black.
    drag(picker->colourField().center(), {0, 400});
    EXPECT_EQ(picker->color().name(), "#000000");
    tap(picker->bottomBar().center());
    EXPECT_EQ(picker->color().name(), "#00ffff");
    drag(picker->sideBar().center(), {30, 0});
    EXPECT_EQ(picker->amount(), 1);
    tap(picker->modeButton(Mode::Rainbow).center());
    EXPECT_EQ(picker->encoderText(0), "Rainbow");
    heard();
    picker->encoderTick(0, 9);
    picker->encoderTick(4, 1);
    EXPECT_EQ(picker->mode(), Mode::Spread);
    // Nine ticks of encoder 0 and one of encoder 4 together give a single report.
    EXPECT_EQ(heard(), "x");
}

TEST_F(ControlsTest, TheJoystickDrivesWhileHeldAndTheBullseyePoints) {
    auto* control = new GraphicsItemPositionControl(panel, screen);
    note(control, &GraphicsItemPositionControl::positionDelta, "by");
    note(control, &GraphicsItemPositionControl::positionAbsolute, "to");
    press({730, 160});
    EXPECT_TRUE(QTest::qWaitFor([&] { return heard().startsWith("by 0.5 0"); }));
    // 30 pixels below the centre is a slow downward drive, reported in steps of 0.1 with a
    // negative sign.
    moveTo({370, 190});
    EXPECT_TRUE(QTest::qWaitFor([&] { return heard().startsWith("by 0 -0.1"); })) << "slow moves add up to whole steps";
    release();
    QTest::qWait(120);
    control->setMode(GraphicsItemPositionControl::Bullseye);
    // The centre is 0, 0. The end lies outside the panel and is held at the limits, 270 to the
    // right and -135 downwards.
    drag({370, 160}, {799, 479});
    EXPECT_EQ(heard(), "to 0 0, to 270 -135");
}

TEST_F(ControlsTest, TheLibraryToolStepsJumpsAndRemembers) {
    auto* tool = new GraphicsItemLibraryTool({0, 0, 740, 360}, screen);
    note(tool, &GraphicsItemLibraryTool::manufacturerSelected, "maker");
    note(tool, &GraphicsItemLibraryTool::fixtureSelected, "type");
    for (const QPointF place : {QPointF(30, 90), {30, 200}, {200, 330}, {500, 330}, {710, 200}}) tap(place);
    EXPECT_EQ(heard(), "") << "an empty library";

    for (const char* name : {"A", "Ba", "Bb", "Ca", "cb"}) tool->addManufacturer(name);
    tool->finishManufacturers();
    for (int type = 0; type < 10; ++type) tool->addFixtureType("Spot", {}, 1, 0, false);
    tap({500, 330});
    tap({500, 210});
    tap({30, 330});
    tap({200, 90});
    // Maker 1 opens with type 0, but on the way back maker 0 reports type 2 again, the one chosen
    // there before.
    EXPECT_EQ(heard(), "type 2, maker 1, type 0, maker 0, type 2");
    // Sliding down the letters lands on the first maker of each initial, 1 for B and 3 for C; Bb
    // and cb are passed over, and case doesn't matter.
    drag({30, 125}, {30, 295});
    tap({710, 210});
    EXPECT_EQ(heard(), "maker 1, type 0, maker 3, type 0, type 4");
    // A notch is 120 units. The 119 here and the 1 turned over the types below add up to one step
    // from 4 to 5; the 1 over the makers counts for neither.
    turnWheel({500, 200}, 119);
    turnWheel({200, 200}, 1);
    turnWheel({500, 200}, 1);
    EXPECT_EQ(heard(), "type 5");
}

TEST_F(ControlsTest, TheFactoryTestStartsWhenEverySquareIsTouched) {
    auto* test = new GraphicsItemHardwareTest(screen->rect(), screen);
    note(test, &GraphicsItemHardwareTest::startFactoryTest, "start");
    for (int round = 0; round < 2; ++round) {
        // Square 0 is touched twice, so these are seven touches on six squares: it is the squares
        // that count, not the touches.
        for (const int square : {0, 0, 1, 2, 3, 4, 5}) tap(test->targetRect(square).center());
        EXPECT_EQ(heard(), "");
        tap(test->targetRect(6).center());
        EXPECT_EQ(heard(), "start");
        // Touched between the rounds; the second round must then begin from nothing, or the start
        // would come before square 6.
        tap({400, 240});
    }
}

TEST_F(ControlsTest, CellLayoutsAreFoundByGridOrSize) {
    UiTheme::buildCellLayouts(740, 320);
    const GridCellLayout *first = GridCellLayout::find(4, 10), *second = GridCellLayout::find(5, 20, true);
    const GridCellLayout* twoRows = GridCellLayout::find(2, 10);
    UiTheme::buildCellLayouts(1920, 650);
    // The second build leaves this layout alone: 740 / 10 - 5 is 69 and 320 / 4 - 5 is 75. The
    // other pointer, fetched before that build, now reads 1920 / 20 - 5 = 91 and 650 / 5 - 5 =
    // 125, so layouts are refilled in place.
    EXPECT_EQ(QSize(first->cellWidth, first->cellHeight), QSize(69, 75));
    EXPECT_EQ(QSize(second->cellWidth, second->cellHeight), QSize(91, 125));
    EXPECT_NE(GridCellLayout::find(5, 20), second);
    // A grid that isn't found falls back to the layout of 4 by 10.
    EXPECT_EQ(GridCellLayout::find(2, 10, true), first);
    // By the same sum two rows give 69 by 155. A size 4 pixels off still matches, while 5 pixels
    // off, in the next line, falls back.
    EXPECT_EQ(GridCellLayout::findBySize(73, 159), twoRows);
    EXPECT_EQ(GridCellLayout::findBySize(74, 159), first);
}

TEST_F(ControlsTest, AFixtureCellShowsItsChangesAndADoubleTapDoesNotDeselectIt) {
    auto* cell = new GraphicsItemFixtureState({0, 0, 70, 76}, screen);
    note(cell, &GraphicsItemFixtureState::buttonPress, "press");
    note(cell, &GraphicsItemFixtureState::doubleClick, "double");
    const auto discAt = [&](int percent) {
        cell->setFixture({.fixture = 2, .percent = percent, .color = Qt::green});
        return view.grab().toImage().pixelColor(35, 22).name();
    };
    // A light at zero keeps a quarter of its colour, 64 of 255, so its hue can still be told.
    EXPECT_EQ(discAt(0), "#004000");
    EXPECT_EQ(discAt(100), "#00ff00");
    tap(cell);
    quickTap();
    // 65538 is 65536 + 2, with 2 the fixture. The second tap gives a double click in place of
    // another press, so a listener that toggles on a press isn't toggled back.
    EXPECT_EQ(heard(), "press 65538, double 65538");

    // A swipe selects nothing, and a light that has come under the finger meanwhile is not the one that was meant.
    drag({20, 20}, {60, 20});
    EXPECT_EQ(heard(), "");
    press({20, 20});
    cell->setFixture({.fixture = 7});
    release();
    // Still the number of fixture 2, taken when the finger came down, though the cell held fixture
    // 7 at the release.
    EXPECT_EQ(heard(), "press 65538");
}
}  // namespace
