#include <random>

#include "bramble_ui/RunningScreen.h"
#include "bramble_ui/screen/SideButtons.h"
#include "bramble_ui/widgets/GraphicsItemFixtureState.h"
#include "bramble_ui/widgets/ScrollRows.h"
#include "show/ShowRecords.h"

namespace {
struct RandomScreen : RunningScreen, testing::WithParamInterface<unsigned> {
    void SetUp() override {
        RunningScreen::SetUp();
        Run("for n = 1, 4 do KX.SetFixtureType(n, 'Generic', 'Moving Spot', '16 bit') KX.PatchFixture(n, 101 + n * 40) "
            "end");
        for (const std::string number : {"1", "2", "3"}) {
            Run("API.SetLevel('" + number + "', '80%')");
            Wait(0ms);
            Run("KX.RecordLook('Main Page', " + number + ", 'Look') KX.RecordCue('Playlist 1', " + number + ", 'Cue')");
        }
    }
    int Below(qsizetype count) { return std::uniform_int_distribution(0, int(count) - 1)(random); }
    static int ActionCount() { return std::max(qEnvironmentVariableIntValue("TESSARY_RANDOM_TOUCHES"), 600); }

    std::mt19937 random{GetParam()};
};

/// Somebody who has never seen a console touches, presses and turns whatever there is. The sanitisers watch.
struct RandomTouch : RandomScreen {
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
};

TEST_P(RandomTouch, BreaksNothing) {
    for (int action = 0; action < ActionCount(); ++action) {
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

/// Somebody looks for something: he swipes, turns pages, opens tabs, pop-ups and editors, and leaves them again.
struct LookingAround : RandomScreen {
    struct Console {
        QList<int> selection;
        std::vector<int> light;
        QByteArray show;

        bool operator==(const Console&) const = default;
    };
    static Console Now() {
        constexpr int headerSize = 700;  // it counts the saves
        Console now{SelectionApi::selectedFixtures(), {}, WriteShowRecords().mid(headerSize)};
        for (std::uint32_t light = 1; light <= 40; ++light) now.light.push_back(Value(light));
        return now;
    }

    template <class Item>
    void Swipe() {
        const auto items = Items<Item>(Screen().topPopup());
        if (items.isEmpty()) return;
        const QPointF from = PlaceOf(items[Below(items.size())], 0.4);
        Drag(from, from + QPointF(Below(9) - 4, (Below(2) * 2 - 1) * (30 + Below(150))));
    }
    void TouchSubItem() {
        const TabButtonControl* const strip = Screen().tabStrip();
        const int count = int(strip->tab(strip->currentIndex()).subItems.size());
        TouchAt(strip->mapToScene(strip->subItemRect(Below(count)).center()));
    }
    void TouchSideButton() {
        constexpr char16_t views[] = {SideButtons::zoomIn, SideButtons::zoomOut, SideButtons::aerial, SideButtons::info,
                                      SideButtons::filter};
        Touch(QString(QChar(views[Below(std::size(views))])));
    }
    void Act() {
        if (BasePanel* const popup = Screen().topPopup()) return Screen().closePopupAndAbove(popup);
        switch (Below(10)) {
            case 0:
                return TouchTab(Tab(Below(4)));
            case 1:
            case 2:
                return TouchSubItem();
            case 3:
                return Swipe<ScrollRow>();
            case 4:
                return Swipe<GraphicsItemFixtureState>();
            case 5:
                return TouchSideButton();
            case 6:
                return Press(Below(2) == 0 ? ConsoleKey::power : ConsoleKey::edit);
            case 7:
                return PressShifted(ConsoleKey::hold);
            case 8:
                return consoleDisplay->displayPopup(PanelId::Setup);
            case 9:
                return Wait(std::chrono::milliseconds(Below(500)));
        }
    }
};

TEST_P(LookingAround, ChangesNothing) {
    Run("KX.UIMacro('1/4{enter}')");
    Wait(5s);
    Console before = Now();
    for (int action = 0; action < ActionCount() / 3; ++action) {
        Act();
        Wait(0ms);
        const Console now = Now();
        ASSERT_EQ(now.selection, before.selection) << "action " << action;
        ASSERT_EQ(now.light, before.light) << "action " << action;
        ASSERT_TRUE(now.show == before.show) << "action " << action << " changed the show";
    }
}
INSTANTIATE_TEST_SUITE_P(Seeds, LookingAround, testing::Range(1U, 4U));
}  // namespace
