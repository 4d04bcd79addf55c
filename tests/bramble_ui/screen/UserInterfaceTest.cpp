/*
 * Drives the assembled user interface through starts, stops, touches and console keys, and judges
 * it by what it shows, paints, logs and keeps in its shows. Tests that find the program already up
 * use UserInterface; Frame serves those that mostly steer shows, starts and single refreshes
 * themselves. Edition and rescue flags are globals that a start picks up, so they are set before
 * Start or Restart, and a show file is tampered with only between StopUserInterface and Start.
 */
#include <QPaintEvent>

#include "ProbedScreen.h"
#include "bramble_ui/facade/EngineInterface.h"
#include "bramble_ui/facade/PlaylistApi.h"
#include "bramble_ui/screen/SecondDisplay.h"
#include "bramble_ui/widgets/ScrollRows.h"
#include "core/Edition.h"
#include "scripting/macros/MacroSteps.h"

namespace {
class UserInterface : public RunningScreen {};
class Frame : public ProbedScreen {};

/// Sums up where a widget is painted.
struct PaintWatcher : QObject {
    // The filter only listens: returning false lets the event go on to the viewport, so watching
    // doesn't suppress the painting it measures.
    bool eventFilter(QObject*, QEvent* event) override {
        if (event->type() == QEvent::Paint) painted += static_cast<QPaintEvent*>(event)->region();
        return false;
    }
    QRegion painted;
};
}  // namespace

TEST_F(UserInterface, ComesUpInEveryEdition) {
    // The first element is spelled out as a pair because the type of the list is deduced from it;
    // the braces after it convert to that type.
    for (const auto& [isDervan, isVastro] : {std::pair(false, false), {true, false}, {false, true}, {true, true}}) {
        editionFlag = isDervan;
        vastroEdition = isVastro;
        Restart();
        EXPECT_TRUE(simulationConsole->windowTitle().startsWith(ProductDisplayName() + " Built "));
        EXPECT_EQ(Screen().topPopup(), nullptr);
        SelectionApi::setFixtureSelected(0, true, true);
        for (const Tab tab : {Tab::Control, Tab::Record, Tab::Play, Tab::Select}) {
            TouchTab(tab);
            EXPECT_EQ(Screen().currentTab(), tab);
            Screenshot(QString("%1 tab %2").arg(ProductDisplayName()).arg(static_cast<int>(tab)));
        }
    }
    // Asked once at the end, so the log covers the four editions and their tabs together.
    EXPECT_FALSE(Log().contains(".png")) << "a picture is missing: " << Log().toStdString();
}

TEST_F(UserInterface, AScreenOnWhichNothingChangesPaintsNothingButItsClock) {
    PaintWatcher watcher;
    consoleDisplay->view()->viewport()->installEventFilter(&watcher);
    SelectionApi::setFixtureSelected(0, true, true);
    for (const Tab tab : {Tab::Control, Tab::Record, Tab::Play, Tab::Select}) {
        Screen().setCurrentTab(tab);
        for (int settling = 0; settling < 5; ++settling) Wait(1s);
        // The exchange hands over what was painted while the tab settled and empties the sum for
        // the quiet phase. That it isn't empty also proves that the watcher sees paint events at
        // all.
        EXPECT_FALSE(std::exchange(watcher.painted, {}).isEmpty());
        for (int refresh = 0; refresh < 5; ++refresh) Wait(100ms);
        const QRect statusBar = Screen().headerRegion()->rect().toRect().adjusted(0, 0, 0, 3);
        // Subtracting the header, made three pixels taller, leaves no rectangle if nothing else
        // was repainted during the five short waits.
        EXPECT_EQ((watcher.painted - statusBar).rectCount(), 0) << "on tab " << static_cast<int>(tab);
    }
}

TEST_F(UserInterface, TheSecondDisplayShowsAllItHasAtAnySizeAndGoesAgain) {
    // Looks the windows up afresh at each call, so the last check doesn't touch a pointer to a
    // closed display. Hidden windows are in Qt's list too, so an empty result means gone, not just
    // out of sight.
    const auto displays = [] {
        QList<SecondDisplay*> shown;
        for (QWidget* window : QApplication::topLevelWidgets()) {
            if (auto* const display = qobject_cast<SecondDisplay*>(window)) shown += display;
        }
        return shown;
    };
    ToggleSecondDisplay();
    ASSERT_EQ(displays().size(), 1);
    SecondDisplay& display = *displays().front();
    for (const QSize size : {QSize(1920, 1080), {1280, 800}, {1024, 768}, {3840, 1600}}) {
        display.resize(size);
        const QRect seen = display.mapFromScene(display.sceneRect()).boundingRect();
        // One pixel of slack on each side takes up the rounding when the scene is mapped to the
        // window.
        EXPECT_TRUE(display.rect().adjusted(-1, -1, 1, 1).contains(seen)) << size.width();
        // Fitting inside isn't enough, as a tiny picture would fit too: it must also fill one
        // direction. At 1280 by 800 that is a width of at least 1279 or a height of at least 799.
        EXPECT_TRUE(seen.width() >= size.width() - 1 || seen.height() >= size.height() - 1) << size.width();
        Screenshot(QString("second display %1").arg(size.width()), &display);
    }
    ToggleSecondDisplay();
    EXPECT_TRUE(displays().isEmpty());
}

TEST_F(UserInterface, StopsWithNothingLeftToRun) {
    ToggleSecondDisplay();
    StopUserInterface();
    EXPECT_EQ(consoleDisplay, nullptr);
    EXPECT_EQ(facadeCore, nullptr);
    EXPECT_FALSE(simulationConsole->isVisible());
    // What is still under way finds nobody.
    screenLinkOfTest.ShowPowerPanel();
    KeyDown(ConsoleKey::leftGo);
    simulationConsole->faderSlider(ConsoleFader::grandMaster)->setValue(0);
    ToggleSecondDisplay();
    // Gives queued calls and timers set off by the lines above the time to run, so that a late
    // reaction would still show up in the log.
    QTest::qWait(300);
    EXPECT_FALSE(Log().contains("Left Go"));
}

TEST_F(Frame, ABrokenShowGivesOneMessageAndARescueStartNone) {
    ASSERT_TRUE(ShowApi::saveCurrentShowAs("Gala"));
    const QString path = ShowApi::currentShowPath();
    Restart();
    EXPECT_EQ(ShowApi::currentShowName(), "Gala");
    EXPECT_EQ(Message(), "");
    StopUserInterface();
    // Spoilt after the stop, so the next start that opens Gala is the first to meet the broken
    // content.
    WriteWholeFile(path, "no show");

    rescueStart = true;
    Start();
    EXPECT_EQ(Message(), "");
    EXPECT_NE(ShowApi::currentShowName(), "Gala");
    StopUserInterface();

    rescueStart = false;
    // The rescue start has run another show, so the setting is put back to Gala; otherwise this
    // start might not reach the broken file.
    SetSetting("LastShowName", "Gala");
    Start();
    EXPECT_TRUE(Message().endsWith("\nShow File could not be opened.\nRunning default show.\n"));
    Screenshot("broken show");
    Touch("OK");
    EXPECT_EQ(Screen().topPopup(), nullptr);
    EXPECT_TRUE(SelectionApi::setFixtureSelected(0, true)) << "a show runs";
    // The broken file keeps its content: running the default show instead must not write over it.
    EXPECT_EQ(ReadWholeFile(path), "no show");
}

TEST_F(Frame, EachEditionComesBackToItsOwnShow) {
    ASSERT_TRUE(ShowApi::saveCurrentShowAs("Gala"));
    // The order matters. The first round finds no show of its own edition and saves Bar, the
    // second must still find the Gala saved before the loop, and the third must find Bar.
    for (const auto& [isDervan, last] : {std::pair(true, "DefaultShow"), {false, "Gala"}, {true, "Bar"}}) {
        StopUserInterface();
        editionFlag = isDervan;
        Start();
        EXPECT_EQ(ShowApi::currentShowName(), last);
        EXPECT_EQ(Message(), "");
        if (isDervan) ShowApi::saveCurrentShowAs("Bar");
    }
}

TEST_F(Frame, TheEngineCanAskForThePowerCountdown) {
    screenLink->ShowPowerPanel();
    // The request alone presses nothing yet; the key press to the power panel is collected during
    // the refresh that follows.
    EXPECT_EQ(During(Refresh), Pressed(PanelId::Power, ConsoleKey::power));
    consoleDisplay->endProgram();
    EXPECT_TRUE(exitRequested);
}

TEST_F(Frame, AMacroThatReleasesAllPlaylistsLeavesTheLastOneCurrent) {
    ASSERT_EQ(PlaylistApi::currentPlaylist(), 0);
    macro::ReleaseAllPlaylists({});
    Refresh();
    EXPECT_EQ(PlaylistApi::currentPlaylist(), 1);
}

TEST_F(Frame, TheHelpKeyShowsTheHintsOfTheTab) {
    const QString folder = QDir::homePath() + '/' + ProductDisplayName() + "/Hints/";
    QDir().mkpath(folder + "en_US");
    // The file name in the JSON is relative to the language folder: Hints.json lies in Hints, the
    // picture one level down in en_US.
    WriteWholeFile(folder + "Hints.json", R"({"help_overlays": [{"root_panel": 3, "images": [
        {"control_id": -1, "control_mode": 3, "hint_order": 1, "filename": "play.png"}]}]})");
    // One flat colour lets a single pixel of the grabbed view tell whether the picture is up.
    QImage hint(8, 8, QImage::Format_RGB32);
    hint.fill(Qt::cyan);
    ASSERT_TRUE(hint.save(folder + "en_US/play.png"));
    const auto showsHint = [] { return consoleDisplay->view()->grab().toImage().pixelColor(400, 200) == Qt::cyan; };

    TouchTab(Tab::Play);
    // The key is pressed again at each poll until the lamp blinks, so the test doesn't hang on one
    // press coming at the right moment.
    EXPECT_TRUE(QTest::qWaitFor([] {
        Press(ConsoleKey::help);
        return Lamp(ConsoleKey::help).blinkPattern() == Blink::even;
    }));
    EXPECT_TRUE(QTest::qWaitFor(showsHint));
    TouchAt({780, 20});
    EXPECT_EQ(Lamp(ConsoleKey::help).blinkPattern(), Blink::steady);
    EXPECT_TRUE(QTest::qWaitFor([&] { return !showsHint(); }));
    Press(ConsoleKey::help);
    PressShifted(ConsoleKey::help);
    EXPECT_FALSE(Screen().areHintsShowing());
}

TEST_F(UserInterface, EverySweepOfAQuickFingerMovesTheList) {
    Run("for cue = 1, 60 do KX.RecordCue('Playlist 1', cue, 'Cue') end");
    TouchTab(Tab::Play);
    TouchSubItem("L Playback");
    const ScrollRows& list = *Items<ScrollRows>().at(0);
    QWidget* const glass = consoleDisplay->view()->viewport();
    const QPointF from = PlaceOf(&list, 0.3, 0.2);
    // The events carry a clock of their own, 30 milliseconds apart, so the speed of the sweep
    // doesn't depend on that of the machine.
    quint64 time = 1'000'000;
    const auto send = [&](QEvent::Type type, QPointF place, Qt::MouseButtons held) {
        QMouseEvent event(type, place, glass->mapToGlobal(place), Qt::LeftButton, held, {});
        event.setTimestamp(time += 30);
        QCoreApplication::sendEvent(glass, &event);
    };
    for (int sweep = 1; sweep <= 3; ++sweep) {
        const qreal before = list.scrollOffset();
        send(QEvent::MouseButtonPress, from, Qt::LeftButton);
        for (int step = 1; step <= 4; ++step) send(QEvent::MouseMove, from + QPointF(0, 30 * step), Qt::LeftButton);
        send(QEvent::MouseButtonRelease, from + QPointF(0, 120), {});
        time += 100;
        // The finger travels 120 pixels down in four steps, and more than 80 of them must arrive
        // as scrolling. Three sweeps thus need over 240 pixels above the starting offset, which is
        // why the list is given 60 cues.
        EXPECT_LT(list.scrollOffset(), before - 80) << "sweep " << sweep;
    }
}
