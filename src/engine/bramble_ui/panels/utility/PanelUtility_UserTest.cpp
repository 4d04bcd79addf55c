/*
 * Draws the console's keys, faders and encoders as buttons and bars, and moves them as the
 * controls are used. The input handlers update the picture and then call stepColour, which gives
 * the key lamps and encoder rings one common colour. sliderValue also writes the fader's level
 * into levels_, and timerInterrupt sends that buffer on each tick. build must have filled the
 * arrays before input arrives.
 */
#include "bramble_ui/panels/utility/PanelUtility_UserTest.h"

#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/widgets/GraphicsButton.h"
#include "bramble_ui/widgets/LevelControls.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/Level.h"
#include "surfaces/hardware/HardwareInterface.h"

void PanelUtility_UserTest::build() {
    const qreal width = mainWidth(), middle = width / 2, half = mainHeight() / 2;
    // The width of one memory fader. addKey makes its square keys the same size, and the lower
    // half uses it as its grid.
    const qreal cell = width / ConsoleFader::memoryCount;
    const auto bar = [&](qreal x, qreal y, qreal height) {
        return new GraphicsItemBargraph(QRectF(x, y, cell, height), mainRegion());
    };
    auto* const exit = new GraphicsButton(QRectF(middle - 30, mainHeight() - 60, 60, 60), mainRegion(), tr("EXIT"), {},
                                          "USER_TEST_EXIT");
    connect(exit, &GraphicsButton::buttonDown, this, &PanelUtility_UserTest::endTest);

    for (int fader = 0; fader < ConsoleFader::memoryCount; ++fader) {
        faders_[fader] = bar(fader * cell, 0, half - cell);
        addKey(ConsoleKey::bump1 + fader, fader * cell, half - cell);
    }
    // The masters and playbacks, the encoders and the two columns of function keys: four of each.
    const qreal masterPlaces[] = {0, cell, width - 2 * cell, width - cell};
    const qreal encoderHeight = (half - cell) / 2;
    const QPointF encoderPlaces[] = {{middle - 4 * cell, half + cell},
                                     {middle - 3 * cell, half + cell + encoderHeight},
                                     {middle + 2 * cell, half + cell + encoderHeight},
                                     {middle + 3 * cell, half + cell}};
    // One pass places one control of each group of four, so the codes of a group must follow one
    // another from dbo, leftShift, encoderA, intensity and release.
    for (int place = 0; place < consoleEncoderCount; ++place) {
        // The bar fills what two keys leave of the lower half: one at its top and one at its
        // bottom, each one cell high.
        faders_[ConsoleFader::memoryCount + place] = bar(masterPlaces[place], half + cell, half - 2 * cell);
        addKey(ConsoleKey::dbo + place, masterPlaces[place], half);
        addKey(ConsoleKey::leftShift + place, masterPlaces[place], mainHeight() - cell);
        const QPointF encoder = encoderPlaces[place];
        encoders_[place] = bar(encoder.x(), encoder.y(), encoderHeight);
        encoders_[place]->setColor(place == 0 ? theme().levelTextOrange : theme().encoderColors[place]);
        addKey(ConsoleKey::encoderA + place, encoder.x(), encoder.y() - cell);
        addKey(ConsoleKey::intensity + place, middle - 2 * cell, half + place * cell);
        addKey(ConsoleKey::release + place, middle + cell, half + place * cell);
    }
}

void PanelUtility_UserTest::addKey(ConsoleKeyCode key, qreal x, qreal y) {
    const qreal side = mainWidth() / ConsoleFader::memoryCount;
    keys_[ConsoleKey::Index(key)] = new GraphicsButton(QRectF(x, y, side, side), mainRegion());
}

void PanelUtility_UserTest::beginTest() {
    setHardwareTestActive(true);
    // Taking the step away from itself returns to the first colour, so each test starts with
    // white.
    stepColour(-colourStep_);
}

void PanelUtility_UserTest::buttonDown(QVariant key) { showKey(key.toInt(), true); }

void PanelUtility_UserTest::buttonUp(QVariant key) { showKey(key.toInt(), false); }

void PanelUtility_UserTest::showKey(int key, bool isDown) {
    // The code is checked before it becomes an index. One that is no key, or has no picture, still
    // changes the colour.
    GraphicsButton* const picture = ConsoleKey::IsKey(key) ? keys_[ConsoleKey::Index(key)] : nullptr;
    if (picture != nullptr) picture->setDown(isDown, true);
    // A press goes one colour on and its release goes back: from white, the lamps are red while
    // the key is held.
    stepColour(isDown ? 1 : -1);
}

void PanelUtility_UserTest::encoderTick(QVariant encoder, int ticks) {
    if (const int index = encoder.toInt(); index >= 0 && index < consoleEncoderCount) {
        // Ten ticks move the bar by 0.1, and negative ticks move it back.
        encoders_[index]->setLevel(encoders_[index]->level() + ticks / 100.0);
    }
    stepColour(ticks);
}

void PanelUtility_UserTest::sliderValue(QVariant fader, int value) {
    if (const int id = fader.toInt(); ConsoleFader::IsFader(id)) {
        faders_[ConsoleFader::Index(id)]->setLevel(static_cast<qreal>(value) / fullLevel);
        // Turns the level into a DMX byte. The 499 rounds to the nearest, with an exact half going
        // down: 50000 gives 127999 and so 127, 100000 gives 255499 and so 255.
        levels_[ConsoleFader::Index(id)] = static_cast<char>((value * 255 / 100 + 499) / 1000);
    }
    stepColour(1);
}

void PanelUtility_UserTest::stepColour(int steps) {
    const QColor colours[] = {Qt::white, Qt::red,     Qt::green,       Qt::blue,       Qt::yellow,
                              Qt::cyan,  Qt::magenta, theme().ledBlue, theme().ledRed, theme().ledGreen};
    constexpr int count = std::size(colours);
    // The inner remainder can be negative, since % keeps the sign of its left side. Adding count
    // makes it a valid index: one step back from 0 gives -1 and then 9, the last colour.
    colourStep_ = ((colourStep_ + steps) % count + count) % count;
    consoleDisplay->setKeyColor(ConsoleKey::first, colours[colourStep_], ConsoleKey::count);
    consoleDisplay->setKeyBlink(ConsoleKey::first, Blink::steady, ConsoleKey::count);
    for (int ring = 0; ring < consoleEncoderCount; ++ring) consoleDisplay->setEncoderColor(ring, colours[colourStep_]);
}

void PanelUtility_UserTest::timerInterrupt() {
    if (hardwareInterface == nullptr) return;
    // The buffer goes out twice, at 0 and at its own length of 512, so that both outputs carry the
    // same levels.
    hardwareInterface->sendDMXData(levels_, 0);
    hardwareInterface->sendDMXData(levels_, static_cast<int>(levels_.size()));
}
