/*
 * Drives the whole screen with random touches, keys, encoders and faders, and checks what must
 * hold whatever their order. The fixtures build on RandomScreen, which prepares a small show and
 * draws its choices from one generator seeded with the test parameter. RandomTouch asks that the
 * cues survive a restart. LookingAround and GivenUp compare a snapshot of selection, light and
 * show taken before the actions with later ones. ShownState changes the show past the screen and
 * compares the texts of a view with those it has after being left and entered again.
 */
#include <random>

#include "bramble_ui/RunningScreen.h"
#include "bramble_ui/ScreenText.h"
#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/frame/StatusBar.h"
#include "bramble_ui/screen/SideButtons.h"
#include "bramble_ui/widgets/GraphicsItemFixtureState.h"
#include "bramble_ui/widgets/ScrollRows.h"
#include "show/ShowRecords.h"

namespace {
struct RandomScreen : RunningScreen, testing::WithParamInterface<unsigned> {
    // Even seeds turn the flag on and odd ones off, before SetUp builds the screen. Range leaves
    // out its end, so seeds 1 to 4 try both settings twice.
    RandomScreen() { editionFlag = GetParam() % 2 == 0; }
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
    // Gives 0 to count - 1 and needs a count of at least 1, so a list that may be empty has to be
    // checked first, as TouchSomething and Swipe do.
    int Below(qsizetype count) { return std::uniform_int_distribution(0, int(count) - 1)(random); }
    /// All that the operator has made and lit.
    struct Console {
        QList<int> selection;
        std::vector<int> light;
        QByteArray show;
    };
    static Console Now() {
        constexpr int headerSize = 700;  // it counts the saves
        Console now{SelectionApi::selectedFixtures(), {}, WriteShowRecords().mid(headerSize)};
        for (std::uint32_t light = 1; light <= 40; ++light) now.light.push_back(Value(light));
        return now;
    }
    static void ExpectSame(const Console& now, const Console& before, const QString& done) {
        EXPECT_EQ(now.selection, before.selection) << done.toStdString();
        EXPECT_EQ(now.light, before.light) << done.toStdString();
        // Compared inside EXPECT_TRUE, so that a failure gives the message alone and not the
        // contents of both shows.
        EXPECT_TRUE(now.show == before.show) << "the show changed: " << done.toStdString();
    }
    /// Of the current tab.
    QString AnySubItem() {
        const TabButtonControl* const strip = Screen().tabStrip();
        const auto& items = strip->tab(strip->currentIndex()).subItems;
        return items[static_cast<std::size_t>(Below(std::ssize(items)))].name;
    }
    // An unset or unreadable variable counts as 0, so 600 is the floor: 1000 gives 1000, but 50
    // still gives 600. The tests with longer rounds divide it, which makes 200 actions or 30
    // rounds at the floor.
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
        // Draws 9 to 15 fall to the default, so 7 actions in 16 aim at an item and the rest go to
        // blind touches, keys, encoders, faders, tabs and waiting.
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
        // Every tenth action also renders the view, so the painting code runs over the states that
        // the touches leave behind.
        if (action % 10 == 0) consoleDisplay->view()->grab();
    }
    // The touches may have removed the cues recorded in SetUp. This one is made last, so that
    // there is a name to find again after the restart.
    Run("KX.RecordCue('Playlist 1', 9000, 'Last')");
    const std::string cues = Call("GetProperty('cuelist', '*', 'name')");
    Restart();
    EXPECT_EQ(Call("GetProperty('cuelist', '*', 'name')"), cues);
    EXPECT_NE(cues, "");
}
INSTANTIATE_TEST_SUITE_P(Seeds, RandomTouch, testing::Range(1U, 5U));

/// Somebody looks for something: he swipes, turns pages, opens tabs, pop-ups and editors, and leaves them again.
struct LookingAround : RandomScreen {
    template <class Item>
    void Swipe() {
        const auto items = Items<Item>(Screen().topPopup());
        if (items.isEmpty()) return;
        const QPointF from = PlaceOf(items[Below(items.size())], 0.4);
        // The drag goes 30 to 179 pixels up or down and at most 4 sideways: draws of 1 and 20 give
        // (2 - 1) * (30 + 20), which is 50 downwards.
        Drag(from, from + QPointF(Below(9) - 4, (Below(2) * 2 - 1) * (30 + Below(150))));
    }
    void TouchSideButton() {
        constexpr char16_t views[] = {SideButtons::zoomIn, SideButtons::zoomOut, SideButtons::aerial, SideButtons::info,
                                      SideButtons::filter};
        Touch(QString(QChar(views[Below(std::size(views))])));
    }
    void Act() {
        // An open pop-up is closed as an action of its own, so the show is compared once with it
        // open and once after it has gone.
        if (BasePanel* const popup = Screen().topPopup()) return Screen().closePopupAndAbove(popup);
        switch (Below(10)) {
            case 0:
                return TouchTab(Tab(Below(4)));
            case 1:
            case 2:
                return TouchSubItem(AnySubItem());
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
    TouchTab(Tab::Play);
    TouchSubItem("Mixed");
    MoveFader(ConsoleFader::memory1 + 1, 60);
    MoveFader(ConsoleFader::memory1 + 2, 100);
    Press(ConsoleKey::leftGo);
    MoveFader(ConsoleFader::leftPlayback, 50);
    Wait(5s);
    Run("KX.UIMacro('1/4{enter}')");
    // The fades have to be over before the snapshot, since a light still moving would differ at
    // the next comparison without anybody touching it.
    Wait(5s);
    const Console before = Now();
    for (int action = 0; action < ActionCount() / 3; ++action) {
        Act();
        Wait(0ms);
        ExpectSame(Now(), before, QString("action %1").arg(action));
        // Every comparison is with the same first snapshot, so one change would fail the later
        // actions too. Stopping here leaves only the first guilty action named.
        if (HasFailure()) return;
    }
}
INSTANTIATE_TEST_SUITE_P(Seeds, LookingAround, testing::Range(1U, 4U));

/// Somebody works the forms of Record, the light settings and the editors of Play, and gives it up.
struct GivenUp : RandomScreen {
    /// Within the panel's form, but for the buttons that act at once.
    void TouchForm(qreal left) {
        static const QStringList deeds{"done",   "update", "replace", "insert",  "insertbefore", "cancel",       "add",
                                       "delete", "remove", "apply",   "unpatch", "add_action",   "delete_action"};
        const QPointF place(left + Below(qRound(745 - left)), 20 + Below(315));
        const auto buttons = Items<GraphicsButton>(Screen().topPopup());
        // The place is tested before anything is touched, and a hit on a listed button skips the
        // touch, so a round may make fewer than five. Cancel is listed too, because leaving the
        // form is the part of GiveUp.
        const bool isDeed = std::ranges::any_of(buttons, [&](const GraphicsButton* button) {
            return button->sceneBoundingRect().contains(place) && deeds.contains(button->buttonValue().toString());
        });
        if (isDeed) return;
        // One time in four an encoder turns by -5 to 5 instead; the place joins the path in done
        // either way.
        Below(4) == 0 ? Turn(Below(consoleEncoderCount), Below(11) - 5) : TouchAt(place);
        done += QString(" %1,%2").arg(place.x()).arg(place.y());
    }
    void GiveUp() {
        while (Screen().topPopup() != nullptr) Screen().closeTopPopup();
        // In the light settings the Release key lets go of the lights, as on the whole Select tab.
        const bool isSettings = Screen().currentTab() == Tab::Select;
        isSettings || Below(2) == 0 ? Touch("cancel") : Press(ConsoleKey::release);
    }

    QString done;
};

TEST_P(GivenUp, FormsLeaveEverythingAsItWas) {
    for (int round = 0; round < ActionCount() / 20; ++round) {
        Run("KX.UIMacro('{clear}1/5@" + std::to_string(10 + Below(80)) + "{enter}')");
        Wait(1s);
        const Tab tab = std::array{Tab::Select, Tab::Record, Tab::Play}[static_cast<std::size_t>(Below(3))];
        TouchTab(tab);
        // AnySubItem reads the current tab, so the tab has to be touched first. done starts as the
        // name of the sub-item and gathers the places, so a failure reads like "Settings 120,40
        // 300,88".
        done = tab == Tab::Select ? QString("Settings") : AnySubItem();
        TouchSubItem(done);
        // The list on the left keeps the edits of an item when another one is chosen.
        const qreal left = tab == Tab::Play ? 420 : 55;
        if (tab == Tab::Play) {
            Press(ConsoleKey::edit);
            if (Button("cancel") == nullptr) continue;  // there is nothing to edit
        }
        const Console before = Now();
        for (int touch = 0; touch < 5; ++touch) TouchForm(left);
        GiveUp();
        Wait(1s);
        ExpectSame(Now(), before, done);
    }
}
INSTANTIATE_TEST_SUITE_P(Seeds, GivenUp, testing::Range(1U, 5U));

/// Scripts and other roads change the show while somebody looks at it.
struct ShownState : RandomScreen {
    void OthersWork() {
        const int list = Below(2), item = Below(3);
        const QString name = QString("Name %1").arg(Below(1000));
        // These calls go past the screen, so the view has to learn of the changes by itself. The
        // draws are made once and copied into every deed; item 0, 1 or 2 gives memory levels of 0,
        // 50000 or 100000 and intensities of 0, 40 or 80.
        const std::function<void()> deeds[] = {
            [=] { PlaylistApi::playlistGo(list); },
            [=] { PlaylistApi::playlistRelease(list); },
            [=] { PlaylistApi::setPlaylistName(list, name); },
            [=] { PlaylistApi::setPlaylistLocked(list, item == 0); },
            [=] { MemoryApi::renameMemoryPage(0, name); },
            [=] { MemoryApi::setMemoryLevel(0, item, item * 50000, 0); },
            [=] { ProgrammerApi::setFixtureIntensity(item, item * 40); },
        };
        deeds[Below(std::ssize(deeds))]();
    }
    /// But for the status bar, which follows once a second.
    static QStringList Texts() {
        QStringList texts = ScreenText(Screen()).lines();
        // removeOne takes one occurrence for each line of the status bar, so the same words
        // elsewhere on the screen still count.
        for (const QString& line : ScreenText(*Items<StatusBar>().at(0)).lines()) texts.removeOne(line);
        texts.sort();
        return texts;
    }
};

TEST_P(ShownState, IsWhatComingBackShows) {
    for (int round = 0; round < ActionCount() / 20; ++round) {
        const Tab tab = Tab(Below(4));
        TouchTab(tab);
        if (Screen().currentTab() != tab) continue;  // no light is selected
        const QString view = AnySubItem();
        TouchSubItem(view);
        for (int deed = 0; deed < 3; ++deed) OthersWork();
        Wait(8s);
        Refresh();
        const QStringList shown = Texts();
        TouchTab(tab == Tab::Play ? Tab::Select : Tab::Play);
        // The sub-item is not touched again, so the tab has to come back to the view it was left
        // on. The texts it shows then are the measure for those it updated while it stayed open.
        TouchTab(tab);
        Refresh();
        EXPECT_EQ(shown, Texts()) << view.toStdString();
    }
}
INSTANTIATE_TEST_SUITE_P(Seeds, ShownState, testing::Range(1U, 5U));
}  // namespace
