#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <QTest>

#include "bramble_ui/frame/surface/SimulationButton.h"
#include "bramble_ui/frame/surface/SimulationEncoder.h"

TEST(SimulationButton, LightsItsLegendInTheStepsOfItsPattern) {
    SimulationButton key(nullptr, ConsoleKey::record);
    key.setLegendIcon(":/images/controlsurface/icons/record.png");
    key.setLedColor(Qt::red);
    key.setBlinkPattern(Blink::wink);
    std::string steps;
    for (int step = 0; step < 10; ++step) {
        key.flashTimer();
        steps += key.grab().toImage().pixelColor(key.rect().center()) == Qt::red ? '#' : '.';
    }
    // The pattern repeats after eight steps with one of them dark, so steps 0 and 8 are dots.
    EXPECT_EQ(steps, ".#######.#");
}

TEST(SimulationEncoder, TurnsWithThePointerAndTheWheel) {
    SimulationEncoder knob(nullptr, 0);
    knob.resize(100, 100);
    std::vector<int> ticks;
    QObject::connect(&knob, &SimulationEncoder::encoderTick, [&](int turned) { ticks.push_back(turned); });
    const auto drag = [&](QPoint from, std::initializer_list<QPoint> way) {
        QTest::mousePress(&knob, Qt::LeftButton, {}, from);
        for (const QPoint to : way) QTest::mouseMove(&knob, to);
        QTest::mouseRelease(&knob, Qt::LeftButton);
        // Hands over the ticks and empties the list, so the next gesture starts from nothing.
        return std::exchange(ticks, {});
    };
    // Six pixels make a tick and the rest is kept: 5 give none, and the further 7 complete 12,
    // which is 2 ticks. Clockwise counts up, so moving right is positive above the centre and
    // negative below it.
    EXPECT_THAT(drag({40, 10}, {{45, 10}, {52, 10}}), testing::ElementsAre(2));
    EXPECT_THAT(drag({40, 90}, {{52, 90}}), testing::ElementsAre(-2));
    EXPECT_THAT(drag({90, 40}, {{90, 58}}), testing::ElementsAre(3));
    EXPECT_THAT(drag({10, 40}, {{10, 64}}), testing::ElementsAre(-4));
    // The sum 2 - 2 + 3 - 4 = -1 wraps round to 23.
    EXPECT_EQ(knob.position(), 23);

    for (const int delta : {60, 60, -240}) {
        QWheelEvent wheel({}, {}, {}, {0, delta}, Qt::NoButton, {}, Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(&knob, &wheel);
    }
    // A wheel notch is 120 units: two halves add up to one tick, and -240 gives -2.
    EXPECT_THAT(ticks, testing::ElementsAre(1, -2));
}
