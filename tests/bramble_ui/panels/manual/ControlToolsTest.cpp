/*
 * Drives the tools of the Control tab by touches, keys, encoders and drags, then checks the result
 * in the programmer's values, in the stage levels or in the raw output levels. A test usually
 * selects lights, opens a tool under a family, works a control and waits before it reads, because
 * changes fade in. The fixture patches four lights beforehand, so an expected number can be traced
 * to an output address. Selection, programmer and running effects carry over from step to step
 * within a test, so the order of steps matters.
 */
#include "bramble_ui/facade/EffectApi.h"
#include "bramble_ui/facade/FixtureApi.h"
#include "bramble_ui/facade/SettingsApi.h"
#include "bramble_ui/frame/strips/ControlToolStrips.h"
#include "bramble_ui/panels/ProgrammingScreen.h"
#include "bramble_ui/panels/manual/ColorSpread.h"
#include "bramble_ui/widgets/GraphicsItemPositionControl.h"
#include "bramble_ui/widgets/GraphicsItemShapeControl.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {
/// Lights 1 to 3 mix colours from output 201 on; light 4 is a moving spot at 301.
struct ControlToolsTest : ProgrammingScreen {
    // The same light in two countings: 3 is the index that Select and the facades take, 4 is the
    // number that Value and Swing take. Swapping them addresses a different light.
    static constexpr int spot = 3, spotNumber = 4;

    // The colour lights take three outputs apiece: light 1 has red, green and blue on 201 to 203,
    // light 2 on 204 to 206, light 3 on 207 to 209. The expected lists below rest on this layout.
    // The base class is set up first, since the patch goes into outputDevices, which has to exist
    // by then.
    void SetUp() override {
        ProgrammingScreen::SetUp();
        outputDevices->PatchFixtureRange("1/3", TypeNamed("LED RGB", "8 bit"), 201, 1);
        outputDevices->PatchFixtureRange("4", TypeNamed("Moving Spot", "16 bit"), 301, 1);
    }
    static void Open(const QString& family, const QString& tool) {
        TouchTab(Tab::Control);
        TouchSubItem(family);
        TouchTool(tool);
    }
    // Reads raw levels from a 1-based output address, so 201 becomes offset 200 in the span. The
    // wait lets fades end before the reading. The levels are copied into a vector, so a result can
    // be kept and compared with a later one.
    std::vector<int> Sent(int first, std::size_t count) {
        Wait(1500ms);
        const auto levels = outputDevices->GetOutputLevels().subspan(static_cast<std::size_t>(first) - 1, count);
        return {levels.begin(), levels.end()};
    }
    /// How far an attribute moves in the next five seconds.
    int Swing(std::uint32_t fixture, std::uint32_t attribute) {
        // Takes 100 samples 50 ms apart, which makes the five seconds, and returns highest minus
        // lowest. A result of 0 means that no sample differed from another, so callers can test
        // for complete rest with an exact comparison.
        std::vector<int> values;
        for (int step = 0; step < 100; ++step) {
            Pass(50ms);
            values.push_back(Value(fixture, attribute));
        }
        return std::ranges::max(values) - std::ranges::min(values);
    }
    // Picks an entry from the effect menu and waits up to 30 seconds for the strip of running
    // effects to come up. That strip is what RunningTools reads, so this call has to come first.
    // ASSERT_TRUE returns from this helper alone; the calling test would go on after a failure.
    static void StartEffect(const QString& name) {
        TouchTool("New Effect");
        TouchTool(name);
        ASSERT_TRUE(QTest::qWaitFor([] { return !Items<RunningEffectsToolStrip>().isEmpty(); }, 30000));
        Refresh();
    }
    // Needs the strip on screen, because at(0) on an empty list is out of bounds. The tests ask
    // again after each change instead of keeping the reference.
    static const ToolStrip::Tools& RunningTools() { return Items<RunningEffectsToolStrip>().at(0)->mainTools(); }
};
}  // namespace

TEST_F(ControlToolsTest, LevelButtonsAndTheirKeysFadeTheSelection) {
    Select({0, 2});
    Open("Intensity", "Libraries");
    Touch("90%");
    // Half a second after the touch the fade from 0 to 90 must still be under way; the next line
    // adds another second and expects its end. Light 2 was not selected and stays at 0 throughout.
    EXPECT_LT(Stage(500ms)[0], 80) << "it takes a second";
    EXPECT_THAT(Stage(1s), ElementsAre(90, 0, 90));
    Screenshot("intensity-levels");
    // The four encoder keys carry fixed levels in the order A to D: 20, 0, 100, 80. The counter
    // moves on with each percent, so the list order is the key order.
    for (int encoder = 0; const int percent : {20, 0, 100, 80}) {
        Press(ConsoleKey::encoderA + encoder++);
        EXPECT_THAT(Stage(1500ms), ElementsAre(percent, 0, percent));
    }
    // The selection stands at 80 from the last key. After this button and two opposite turns of
    // five it has to stand at 75.
    Panel(PanelId::CustomIntensity)->buttonDown(101);
    Turn(0, 5);
    Turn(3, -5);
    EXPECT_THAT(Stage(1500ms), ElementsAre(75, 0, 75));
}

TEST_F(ControlToolsTest, IrgbMixesOnEncodersAndSliders) {
    Select({0});
    Open("Intensity", "IRGB");
    // Encoder A brings up the level, and the colours start from full. Taking 60 off green leaves
    // 40 percent, or 0.4 x 255 = 102, and taking 100 off blue leaves 0. The fourth output read,
    // 204, belongs to light 2 and shows that the unselected light stays dark.
    Turn(0, 100);
    Turn(2, -60);
    Turn(3, -100);
    EXPECT_THAT(Sent(201, 4), ElementsAre(255, 102, 0, 0));
    Screenshot("irgb");
    auto sliders = Items<GraphicsItemSlider>(Panel(PanelId::Irgb));
    // The item list is not relied on for order, so the sliders are sorted from left to right.
    // After that index 0 is the level, 2 is green and 3 is blue.
    std::ranges::sort(sliders, {}, [](const QGraphicsItem* slider) { return PlaceOf(slider).x(); });
    EXPECT_NEAR(sliders[2]->value(), 0.4, 0.01);
    // Height 0 is the top of a slider and 1 the bottom, so this drag puts blue to full. The later
    // drag of the level to the bottom darkens the three colours together.
    Drag(PlaceOf(sliders[3]), PlaceOf(sliders[3], 0.5, 0));
    EXPECT_THAT(Sent(201, 3), ElementsAre(255, 102, 255));
    Drag(PlaceOf(sliders[0]), PlaceOf(sliders[0], 0.5, 1));
    EXPECT_THAT(Sent(201, 3), ElementsAre(0, 0, 0));
}

TEST(ColorSpreadTest, SpreadsHueOrSaturationOverARow) {
    using enum GraphicsItemColorControl::Mode;
    // The amount is a share of the hue circle. Rainbow centres its span on the picked hue: amount
    // 1 around 180 runs from 0 to 360, which over five lights gives steps of 90, with 360 written
    // as 0. The mirrored modes keep the hue in the middle and move the ends away: 30 - 90 wraps to
    // 300, and 300 + 90 wraps to 30. Spread lowers saturation instead, from 200 in the middle to
    // 200 x 0.5 = 100 at the ends. A row of one keeps its hue.
    const struct {
        GraphicsItemColorControl::Mode mode;
        double amount;
        int hue;
        std::vector<int> expected;  ///< hues; for Spread, saturations
    } cases[] = {
        {Rainbow, 1, 180, {0, 90, 180, 270, 0}},
        {Rainbow, 0.5, 90, {0, 180}},
        {Rainbow, 1, 90, {90}},
        {Rainbow, 0, 90, {90, 90}},
        {SingleColor, 1, 90, {90, 90}},
        {RainbowMirrorLeft, 0.25, 30, {300, 30, 300}},
        {RainbowMirrorRight, 0.25, 300, {30, 30}},
        {Spread, 0.5, 10, {100, 150, 200, 150, 100}},
    };
    for (const auto& [mode, amount, hue, expected] : cases) {
        std::vector<int> found;
        // The length of the expected list also sets the length of the row. Saturation starts at
        // 200, not 255, which is where the numbers of the Spread case come from.
        for (const QColor& color : spreadColor(QColor::fromHsv(hue, 200, 255), mode, amount, int(expected.size()))) {
            found.push_back(mode == Spread ? color.hsvSaturation() : color.hsvHue());
        }
        EXPECT_EQ(found, expected);
    }
}

TEST_F(ControlToolsTest, ThePickerSpreadsInTheOrderOfSelection) {
    // Light 1 is picked second of three, so it is the middle of the row although its address is
    // the lowest. The outputs are read in address order, not in the order of selection.
    Select({2, 0, 1});
    ProgrammerApi::setSelectedIntensity(100, 0);
    ProgrammerApi::setSelectedColor(Qt::cyan);
    Wait(1s);
    Open("Color", "Picker");
    auto* const picker = Items<GraphicsItemColorControl>().at(0);
    TouchAt(picker->mapToScene(picker->modeButton(GraphicsItemColorControl::Mode::RainbowMirrorLeft).center()));
    // The middle light keeps cyan, hue 180. The two ends lie half a circle away at hue 0, which is
    // red.
    EXPECT_THAT(Sent(201, 9), ElementsAre(0, 255, 255, 255, 0, 0, 255, 0, 0)) << "light 1 was selected in the middle";
    Screenshot("picker");
    // Encoder D takes the amount down to nothing, so the whole row falls back to the picked cyan.
    Turn(3, -100);
    EXPECT_THAT(Sent(201, 9), ElementsAre(0, 255, 255, 0, 255, 255, 0, 255, 255));
}

// Light 2 gets hue 100 before the picker opens on light 1. Stepping on to light 2 must make the
// picker take over that hue, so that one step of encoder B leads to about 101 and not to a hue
// counted from light 1.
TEST_F(ControlToolsTest, ThePickerGoesOnFromTheColorOfTheLightThatIsSteppedTo) {
    Select({1});
    ProgrammerApi::setSelectedColor(QColor::fromHsv(100, 255, 255));
    Wait(1s);
    Select({0});
    Open("Color", "Picker");
    SelectionApi::selectNextFixture();
    Refresh();
    Turn(1, 1);
    Wait(1s);
    EXPECT_NEAR(FixtureApi::fixtureColor(1).hsvHue(), 101, 2);
}

TEST_F(ControlToolsTest, ColorsGoOnFromTheFirstSelectedLightThatMixesThem) {
    // Light 1 becomes a Moving Beam at 401 and stands first in the selection, so the tools have to
    // look past it to light 2 for a colour to start from.
    outputDevices->PatchFixtureRange("1", TypeNamed("Moving Beam", "16 bit"), 401, 1);
    Select({0, 1});
    ProgrammerApi::setSelectedIntensity(100, 0);
    ProgrammerApi::setSelectedColor(Qt::green);
    Open("Intensity", "IRGB");
    auto sliders = Items<GraphicsItemSlider>(Panel(PanelId::Irgb));
    std::ranges::sort(sliders, {}, [](const QGraphicsItem* slider) { return PlaceOf(slider).x(); });
    // Blue goes to full on top of light 2's green, which gives cyan: 0, 255, 255. Had the sliders
    // started from another colour, red or green would differ.
    Drag(PlaceOf(sliders[3]), PlaceOf(sliders[3], 0.5, 0));
    EXPECT_THAT(Sent(204, 3), ElementsAre(0, 255, 255));
    Open("Color", "Picker");
    // Cyan is hue 180, and 60 steps on is 240, pure blue. The picker has to start from the colour
    // that the sliders left.
    Turn(1, 60);
    EXPECT_THAT(Sent(204, 3), ElementsAre(0, 0, 255));
}

TEST_F(ControlToolsTest, APositionIsCutToThousandthsOfADegree) {
    Select({spot});
    // Value holds thousandths of a degree. The input 45.5009 is 45500.9 thousandths and becomes
    // 45500, where rounding would give 45501. The negative angle is cut towards zero: -10250.9
    // becomes -10250, not -10251.
    ProgrammerApi::setSelectedPosition(45.5009, -10.2509);
    Wait(1s);
    EXPECT_EQ(Value(spotNumber, panId), 45500);
    EXPECT_EQ(Value(spotNumber, tiltId), -10250);
}

TEST_F(ControlToolsTest, BullseyeJoystickAndInvertMoveALight) {
    Select({spot});
    Open("Position", "Bullseye");
    // The control is looked up once and used again on the Joystick tool further down, so it has to
    // outlive the changes of tool in between.
    auto* const field = Items<GraphicsItemPositionControl>().at(0);
    TouchAt(PlaceOf(field, 0.6, 0.3));
    const std::vector<int> sent = Sent(301, 16);
    const int pan = Value(spotNumber, panId);
    EXPECT_GT(pan, 30000);
    EXPECT_GT(Value(spotNumber, tiltId), 30000);
    Screenshot("bullseye");

    TouchTool("Advanced");
    // Inverting changes what is sent but not the programmer's value, so the test compares outputs.
    // Touching it again must bring back exactly the levels sent before.
    Touch("Invert Pan");
    Screenshot("advanced-position");
    EXPECT_NE(Sent(301, 16), sent) << "at once, though no value has changed";
    // With false as second argument the call asks about tilt. Here pan alone is inverted, so the
    // answer is no; after Invert Tilt it is yes, and that has to outlast the restart at the end.
    EXPECT_FALSE(ProgrammerApi::isFixtureInverted(spot, false));
    Touch("Invert Pan");
    EXPECT_EQ(Sent(301, 16), sent);
    Touch("Invert Tilt");

    TouchTool("Joystick");
    // The joystick moves the light for as long as the finger rests off centre. The finger
    // therefore stays down while the loop polls, for at most 30 seconds, until pan has dropped
    // below where the Bullseye left it.
    FingerDown(PlaceOf(field, 0.05, 0.5));
    EXPECT_TRUE(QTest::qWaitFor(
        [&] {
            Pass(100ms);
            return Value(spotNumber, panId) < pan;
        },
        30000));
    Screenshot("joystick");
    FingerUp(PlaceOf(field, 0.05, 0.5));

    Restart();
    EXPECT_TRUE(ProgrammerApi::isFixtureInverted(spot, false));
}

TEST_F(ControlToolsTest, TheShapeToolSetsWhatTheLightHas) {
    Select({spot});
    TouchTab(Tab::Control);
    // The shape panel is put in place of the shown one directly, without a tool button.
    Panel(Screen().shownPanelId())->setPanelVisible(false);
    Panel(PanelId::CustomShape)->setPanelVisible(true);
    auto sliders = Items<GraphicsItemSlider>(Panel(PanelId::CustomShape));
    std::ranges::sort(sliders, {}, [](const QGraphicsItem* slider) { return PlaceOf(slider).x(); });
    // The second slider from the left is zoom. Its top, height 0, must give the full share 1 and
    // its bottom the share 0, compared exactly.
    for (const auto& [height, share] : {std::pair(0.0, 1.0), {1.0, 0.0}}) {
        Drag(PlaceOf(sliders[1]), PlaceOf(sliders[1], 0.5, height));
        EXPECT_EQ(ProgrammerApi::selectedAttributeFraction(zoomId), share);
    }
    Screenshot("shape");
}

TEST_F(ControlToolsTest, LocksHoldTheirFamilyAndTheIntensityPageHoldsAll) {
    const auto paint = [](Qt::GlobalColor color, int percent) {
        ProgrammerApi::setSelectedColor(color);
        ProgrammerApi::setSelectedIntensity(percent, 0);
    };
    // Red at 100 is locked, then blue at 20 percent is painted over it; 0.2 x 255 = 51. A lock
    // from the Color page keeps red but lets the level fall: 51, 0, 0. Desk Lock on the Intensity
    // page keeps the level but lets the colour change: 0, 0, 255. Desk Lock Light, and Tech Lock
    // on that page, keep both: 255, 0, 0.
    const struct {
        const char *family, *lock;
        std::vector<int> sent;
    } cases[] = {
        {"Color", "Desk Lock", {51, 0, 0}},      {"Color", "Tech Lock", {51, 0, 0}},
        {"Intensity", "Desk Lock", {0, 0, 255}}, {"Intensity", "Desk Lock Light", {255, 0, 0}},
        {"Intensity", "Tech Lock", {255, 0, 0}},
    };
    Select({0});
    for (const auto& [family, lock, sent] : cases) {
        SCOPED_TRACE(std::string(family) + ' ' + lock);
        paint(Qt::red, 100);
        Wait(1s);
        Open(family, "Advanced");
        Touch(lock);
        paint(Qt::blue, 20);
        EXPECT_EQ(Sent(201, 3), sent);
        Screenshot(QString("advanced-") + family);
        // Leaving the tool and coming back makes the second touch work on a page opened anew,
        // which has to know that the lock is on. Once it is off, the blue at 20 percent painted
        // meanwhile comes through without being set again.
        TouchTool("Effects");
        TouchTool("Advanced");
        Touch(lock);
        EXPECT_THAT(Sent(201, 3), ElementsAre(0, 0, 51));
    }
}

TEST_F(ControlToolsTest, ALockComesOffAlsoWhereTheFirstLightLacksTheFamily) {
    Select({0, spot});
    Open("Position", "Advanced");
    for (const char* const lock : {"Desk Lock", "Tech Lock"}) {
        // The same button locks on the first touch and unlocks on the second. The state is read
        // from the spot, not from light 1, which comes first in the selection.
        for (const bool isLocked : {true, false}) {
            Touch(lock);
            Refresh();
            EXPECT_EQ(FixtureApi::fixtureCells({spot})[0].deskLocked || FixtureApi::fixtureCells({spot})[0].techLocked,
                      isLocked)
                << lock;
        }
    }
}

TEST_F(ControlToolsTest, ATechLockIsShownForItsOwnFamily) {
    Select({spot});
    Open("Color", "Advanced");
    // Tech Lock is set from the Color page, and its button must then show as pressed there and on
    // Intensity, but not on Position.
    Touch("Tech Lock");
    for (const char* const family : {"Position", "Color", "Intensity"}) {
        Open(family, "Advanced");
        // One side is made a std::string so that the texts are compared; two char pointers would
        // compare addresses.
        EXPECT_EQ(Button("Tech Lock")->isDown(), family != std::string("Position")) << family;
    }
}

TEST_F(ControlToolsTest, DefaultAndReleaseTakeOneFamilyOfTheSelection) {
    Select({0, 1});
    ProgrammerApi::setSelectedIntensity(100, 0);
    ProgrammerApi::setSelectedColor(Qt::red);
    Select({0});
    Open("Color", "Advanced");
    EXPECT_EQ(Find("Knockout Light"), nullptr);
    EXPECT_EQ(Find("Invert Pan"), nullptr);
    for (const char* button : {"Default", "Release"}) {
        // Red is set again on each pass. Otherwise Release would start from the white that Default
        // left, and the check would pass without it doing anything.
        ProgrammerApi::setSelectedColor(Qt::red);
        Wait(1s);
        // Light 1 falls back to white at an unchanged level, while light 2, no longer selected,
        // keeps its red. The button is looked for within its own panel.
        Touch(button, Panel(PanelId::ParkHoldHome));
        EXPECT_THAT(Sent(201, 6), ElementsAre(255, 255, 255, 255, 0, 0)) << button;
    }
    Open("Intensity", "Advanced");
    Touch("Release", Panel(PanelId::ParkHoldHome));
    EXPECT_THAT(Sent(201, 6), ElementsAre(0, 0, 0, 255, 0, 0));
    EXPECT_THAT(Log().toStdString(), HasSubstr("Enter Color Advanced"));
}

TEST_F(ControlToolsTest, EveryReadyMadeEffectMovesItsAttributeUntilItIsStopped) {
    // Each row names the attribute in which its effects can be seen. CanCan is watched on tilt
    // while the other position effects are watched on pan, which is why it has a row of its own.
    const struct {
        const char* family;
        QStringList effects;
        std::uint32_t fixture, attribute;
    } cases[] = {
        {"Intensity", {"Marquee", "Wave", "Strobe", "Twinkle", "Flash On", "Flash Off"}, 1, intensityId},
        {"Color", {"Rainbow", "Step"}, 1, firstColorId},
        {"Position", {"Ballyhoo", "PanCan", "Circle"}, spotNumber, panId},
        {"Position", {"CanCan"}, spotNumber, tiltId},
        {"Shape", {"Iris"}, spotNumber, 27},
        {"Shape", {"Zoom"}, spotNumber, zoomId},
        {"Shape", {"Edge"}, spotNumber, 22},
    };
    Select({0, 1, 2, spot});
    ProgrammerApi::setSelectedIntensity(50, 0);
    ProgrammerApi::setSelectedColor(Qt::green);  // a step of hue from here takes in red
    for (const auto& [family, effects, fixture, attribute] : cases) {
        Open(family, "Effects");
        for (const QString& effect : effects) {
            SCOPED_TRACE(effect.toStdString());
            StartEffect(effect);
            EXPECT_GT(Swing(fixture, attribute), 0);
            Refresh();
            // Exactly one effect may run here, which also proves that the one before has left the
            // strip.
            ASSERT_EQ(RunningTools().size(), 1u);
            Touch("stop");
            // A stopped effect gets five seconds to die away. Only then may the attribute be
            // measured, as Swing has to come to exactly 0.
            Wait(5s);
            EXPECT_EQ(Swing(fixture, attribute), 0);
            EXPECT_TRUE(RunningTools().empty());
            EXPECT_EQ(Find("stop"), nullptr);
        }
    }
}

TEST_F(ControlToolsTest, TheEncodersTurnTheChosenEffectOnly) {
    // Collects the texts of the encoders for the chosen intensity effect. It needs such an effect
    // to be running, so it is called only after StartEffect.
    const auto values = [] {
        QStringList texts;
        const EffectEncoders encoders = EffectApi::runningEffectEncoders(Family::intensity).value();
        for (const EffectEncoderText& encoder : encoders) {
            texts += encoder.valueText;
        }
        return texts;
    };
    for (const int fixture : {0, 2}) Light(fixture, 50);
    Select({0, 1});
    Open("Intensity", "Effects");
    // Cancel is an entry of the same menu. It leads back to the strip without starting anything,
    // so the helper's wait still succeeds.
    StartEffect("Cancel");
    EXPECT_TRUE(RunningTools().empty());
    StartEffect("Wave");
    const QStringList atFirst = values();
    Select({2, spot});
    StartEffect("Wave");
    // The second Wave is the chosen one because it was started last. Encoder A must change its
    // first value and leave the others as a new Wave has them.
    Turn(0, -5);
    Wait(1s);
    EXPECT_NE(values()[0], atFirst[0]);
    EXPECT_EQ(values().mid(1), atFirst.mid(1));
    EXPECT_TRUE(RunningTools().at(1).active);

    // The label may contain line breaks, which simplified() turns into single spaces. Once the
    // first Wave is chosen its values must be the original ones, untouched by the turn made for
    // the second.
    TouchTool(RunningTools().at(0).label.simplified());
    EXPECT_TRUE(RunningTools().at(0).active);
    EXPECT_FALSE(RunningTools().at(1).active);
    EXPECT_EQ(values(), atFirst);
    Screenshot("effects");
    // Stop ends the chosen effect alone: light 1 comes to rest while light 3, in the second Wave,
    // goes on moving.
    Touch("stop");
    Wait(5s);
    EXPECT_EQ(Swing(1, intensityId), 0);
    EXPECT_GT(Swing(3, intensityId), 0);
    TouchTool("New Effect");
    Screenshot("new-effect");
}

TEST_F(ControlToolsTest, ACueKeepsAnEffectAndAMemoryLeavesOutWhatWasKnockedOut) {
    Light(0, 50);
    Open("Intensity", "Effects");
    StartEffect("Wave");
    Wait(1s);
    TouchTab(Tab::Record);
    TouchSubItem("Cue");
    Press(ConsoleKey::record);
    ReleaseAll();

    Light(1, 100);
    ProgrammerApi::setSelectedColor(Qt::red);
    Wait(1s);
    Open("Color", "Advanced");
    // Colour is taken out of the programmer before the memory is recorded, so the memory holds the
    // level of light 2 but not its red.
    Touch("Knockout");
    Wait(1s);
    TouchTab(Tab::Record);
    TouchSubItem("Memory");
    Press(ConsoleKey::record);

    Restart();
    // Nothing may move straight after the restart. The effect has to come back from the recorded
    // cue, not from a programmer that was left running.
    EXPECT_EQ(Swing(1, intensityId), 0);
    PlaylistApi::playlistGotoEntry(0, 0, true);
    Wait(6s);
    EXPECT_GT(Swing(1, intensityId), 0);
    // On the Play tab the fader runs the memory. Light 2 comes up white, 255 three times, because
    // no colour was recorded.
    TouchTab(Tab::Play);
    MoveFader(ConsoleFader::memory1, 100);
    EXPECT_THAT(Sent(204, 3), ElementsAre(255, 255, 255));
}

TEST_F(ControlToolsTest, ThePinTimeIsStoredByOkAlone) {
    PressShifted(ConsoleKey::hold);
    ASSERT_TRUE(IsOnTop(PanelId::PinFadeTime));
    // This edit is dropped: the release key closes the form and the stored time is still 3
    // seconds, which the reopened form must show too. The edit key is the one that stores, and
    // 12.5 has to survive the restart.
    Turn(1, 4);
    Screenshot("pin-time");
    Press(ConsoleKey::release);
    EXPECT_FALSE(IsOnTop(PanelId::PinFadeTime));
    EXPECT_EQ(SettingsApi::pinFadeTime(), 3);

    PressShifted(ConsoleKey::hold);
    EXPECT_EQ(Form().propertyValue(0), 3.0);
    Enter(0, "12.5");
    Press(ConsoleKey::edit);
    EXPECT_FALSE(IsOnTop(PanelId::PinFadeTime));
    Restart();
    EXPECT_EQ(SettingsApi::pinFadeTime(), 12.5);
}
