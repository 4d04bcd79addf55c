#include <random>

#include "bramble_ui/RunningScreen.h"

namespace {
/// Somebody who has never seen a console touches, presses and turns whatever there is. The sanitisers watch.
struct RandomTouch : RunningScreen, testing::WithParamInterface<unsigned> {
    int Below(qsizetype count) { return std::uniform_int_distribution(0, int(count) - 1)(random); }
    QPointF AnyPlace() { return QPointF(Below(800), Below(480)); }

    void TouchSomething() {
        const auto items = Items<GraphicsItemRoundedRect>(Screen().topPopup());
        if (!items.isEmpty())
            TouchAt(PlaceOf(items[Below(items.size())], (1 + Below(9)) / 10.0, (1 + Below(9)) / 10.0));
    }
    void Act() {
        switch (Below(16)) {
            case 0:
                return TouchAt(AnyPlace());
            case 1:
                return Drag(AnyPlace(), AnyPlace());
            case 2:
            case 3:
                return Press(ConsoleKey::first + Below(ConsoleKey::count));
            case 4:
                return PressShifted(ConsoleKey::first + Below(ConsoleKey::count));
            case 5:
                return Turn(Below(consoleEncoderCount), Below(41) - 20);
            case 6:
                return MoveFader(ConsoleFader::memory1 + Below(ConsoleKey::bumpCount), Below(101));
            case 7:
                return Below(3) == 0 ? TouchTab(Tab(Below(4))) : Wait(std::chrono::milliseconds(Below(200)));
            case 8:
                return TouchAt(QPointF(Below(800), Below(90)));  // tabs, sub-items and strips
            default:
                return TouchSomething();
        }
    }

    std::mt19937 random{GetParam()};
};

TEST_P(RandomTouch, BreaksNothing) {
    Run("for n = 1, 4 do KX.SetFixtureType(n, 'Generic', 'Moving Spot', '16 bit') KX.PatchFixture(n, 101 + n * 40) "
        "end");
    for (const std::string number : {"1", "2", "3"}) {
        Run("API.SetLevel('" + number + "', '80%')");
        Wait(0ms);
        Run("KX.RecordLook('Main Page', " + number + ", 'Look') KX.RecordCue('Playlist 1', " + number + ", 'Cue')");
    }
    const int actions = std::max(qEnvironmentVariableIntValue("TESSARY_RANDOM_TOUCHES"), 600);
    for (int action = 0; action < actions; ++action) {
        Act();
        // Behind it lie the computer's own programs, disks and power.
        if (IsOnTop(PanelId::Power) || IsOnTop(PanelId::Setup)) Screen().closePopupAndAbove(Screen().topPopup());
        if (action % 10 == 0) consoleDisplay->view()->grab();
    }
    Run("KX.RecordCue('Playlist 1', 9000, 'Last')");
    const std::string cues = Call("GetProperty('cuelist', '*', 'name')");
    Restart();
    EXPECT_EQ(Call("GetProperty('cuelist', '*', 'name')"), cues);
    EXPECT_NE(cues, "");
}
INSTANTIATE_TEST_SUITE_P(Seeds, RandomTouch, testing::Range(1U, 5U));
}  // namespace
