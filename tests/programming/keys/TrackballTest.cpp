/*
 * Rolls the trackball and presses its three buttons, then checks where fixture 2 looks, which
 * fixtures are selected and how far the screen's pointer went. One count of the ball turns a
 * fixture by half a degree, so 20 counts make 10 degrees. The clock stands still except in Push,
 * which makes the length of a press exact.
 */
#include <gtest/gtest.h>

#include <QPoint>

#include "library/LibrarySupport.h"
#include "programming/Console.h"
#include "values/FadeClass.h"

using namespace std::chrono_literals;

namespace {
struct TrackballTest : testing::Test, Console {
    HeldClock clock;
    const TestLibrary library{"type 5 Generic Spot A\n1 Intensity\n2+3 Pan -270 270\n4+5 Tilt -135 135\n"};

    // The fixtures get their type here in the body, because the library member is built after the
    // Console base. Binding comes next, so that it finds the types.
    TrackballTest() : Console(3) {
        for (FixtureClass* fixture : fixturePool->fixtures()) fixture->libraryType = Handle(0x1B000005);
        StreamingDevicesClass::BindFixtures();
        Type("2 Enter");
    }
    // Both ways share one value, x in the upper 16 bits and y in the lower. The mask keeps a
    // negative y from borrowing from x: 20 and -6 give 0x14FFFA, not 0x13FFFA.
    static void Roll(int x, int y) { Press({Key::Trackball, x * 0x10000 + (y & 0xFFFF)}); }
    /// Where fixture 2 looks, in degrees.
    static std::pair<int, int> Aim() {
        const FixtureClass& fixture = *fixturePool->GetFixture(2);
        const auto degrees = [&](std::uint32_t id) {
            const FadeClass* const manual = fixture.GetAttribute(id)->FindFade(liveBuffer, manualSource);
            // No manual fade means the fixture hasn't been aimed, which counts as 0. Levels are
            // thousandths of a degree, and the division drops the fraction.
            return manual == nullptr ? 0 : manual->GetEndValue() / 1000;
        };
        return {degrees(panId), degrees(tiltId)};
    }
    void Push(std::uint32_t button, std::chrono::milliseconds time = 50ms) {
        Press(button);
        clock.Advance(time);
        Press(Key{button}, KeyEvent::Release);
    }
    static constexpr std::uint32_t left = 0x14321301;
    static constexpr std::uint32_t right = 0x14321302;
    static constexpr std::uint32_t mode = 0x14321303;
};

TEST_F(TrackballTest, AimsTheSelectedFixtures) {
    Roll(20, -6);
    EXPECT_EQ(Aim(), std::pair(10, -3));
    Roll(1, -1);
    EXPECT_EQ(Aim(), std::pair(10, -3)) << "a touch moves nothing";
}

TEST_F(TrackballTest, LocksAnAxisWhileTheModeButtonIsHeld) {
    Press(mode);
    Push(left);
    Press(Key{mode}, KeyEvent::Release);
    Roll(20, 2);
    EXPECT_EQ(Aim(), std::pair(0, 1));
}

TEST_F(TrackballTest, ItsButtonsStepThroughTheFixtures) {
    Push(right);
    EXPECT_EQ(selection(), "3");
    Push(left);
    EXPECT_EQ(selection(), "2");
}

TEST_F(TrackballTest, MovesThePointerAfterAShortPress) {
    const auto aim = Aim();
    struct Screen : ScreenLink {
        void MovePointer(int x, int y) override { moved += QPoint(x, y); }
        QPoint moved;
    } screen;
    const LayerConnections withScreen(screen);
    // Only the short press switches over. If the long one did too, the second would switch back
    // and the ball would aim the fixture.
    Push(mode, 1s);
    Push(mode);
    Roll(20, 10);
    EXPECT_EQ(screen.moved, QPoint(20, 10));
    EXPECT_EQ(Aim(), aim);
    Push(mode);
    Roll(2, 0);
    EXPECT_EQ(Aim().first, aim.first + 1);
}
}  // namespace
