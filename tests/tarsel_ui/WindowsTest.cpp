/*
 * Drives the desktop windows against a console running in the same process. The fixture records a
 * list of two cues; the tests then press actions and buttons by their text, let show time pass,
 * and compare the rows in the views' models with the values in the engine. Views catch up in their
 * own time, so their rows are mostly awaited with Soon, while engine values are read at once.
 * Windows, log files and the global product mode are put back after each test.
 */
#include <gmock/gmock.h>

#include <QComboBox>
#include <QLineEdit>
#include <QPushButton>
#include <QTest>

#include "RunningConsole.h"
#include "core/Edition.h"
#include "outputs/DataLog.h"
#include "playback/cues/CueListClass.h"
#include "programming/BlindEdit.h"
#include "programming/EngineSocketClass.h"
#include "programming/SessionClass.h"
#include "tarsel_ui/EngineWindow.h"
#include "tarsel_ui/session/EngineConnection.h"
#include "tarsel_ui/views/GridViews.h"
#include "tarsel_ui/views/Tiles.h"

using testing::ElementsAre;

namespace {
struct WidgetWindows : RunningConsole {
    WidgetWindows() {
        productMode = true;
        NewShow();
        // A new show brings fixtures 1 to 100, so these take numbers from 101 on. Address 201 is
        // row 200 of the output grid.
        Run("KX.SetFixtureType(101, 'Generic', 'Moving Spot', '16 bit') KX.PatchFixture(101, 201) "
            "KX.SetFixtureType(102, 'Generic', 'LED RGB', '8 bit') KX.PatchFixture(102, 301)");
        for (const std::string cue : {"1", "2"}) {
            Run("API.SetLevel('" + cue +
                "', '50%') KX.AttributeFade(101, 'tilt', 45, 0) "
                "KX.AttributeFade(102, 'color a', 30, 0)");
            Pass(0ms);
            Run("KX.RecordCue('Playlist 2', " + cue + ", 'Scene " + cue + "')");
        }
        // The levels set for recording would otherwise stay on, and light from playback could not
        // be told from them.
        ReleaseAll();
    }
    void ReleaseAll() {
        Run("KX.ReleaseAll()");
        cueListPool->ForEach([](CueListClass& list) { list.Release(0, true); });
        Pass(3s);
    }
    ~WidgetWindows() override {
        // This body runs before the base class takes the console down, so the windows close while
        // the console still exists. Deletions put off with deleteLater are delivered by hand, as
        // no event loop need run in between.
        for (ConsoleWindow* window : Windows<ConsoleWindow>()) window->close();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        QDir(logFolder()).removeRecursively();
        productMode = false;
    }

    template <class Window>
    static QList<Window*> Windows() {
        QList<Window*> found;
        for (QWidget* widget : QApplication::topLevelWidgets()) {
            // A closed window may live on until its deletion is delivered, so only visible ones
            // count.
            if (auto* const window = qobject_cast<Window*>(widget); window && window->isVisible()) found += window;
        }
        return found;
    }
    static void Choose(const QWidget& window, const QString& text) {
        // A menu need not be the parent of its actions, so its own list is searched as well. The
        // first match is triggered. Without one the test is marked as failed, but the caller goes
        // on.
        for (QAction* action : window.findChildren<QAction*>() + window.actions()) {
            if (action->text() == text) return action->trigger();
        }
        FAIL() << text.toStdString();
    }
    static void Click(const QWidget& window, const QString& text) {
        for (QPushButton* button : window.findChildren<QPushButton*>()) {
            if (button->text() == text) return button->click();
        }
        FAIL() << text.toStdString();
    }
    /// The windows refresh by the wall clock.
    static bool Soon(const std::function<bool()>& condition) { return QTest::qWaitFor(condition, 20000); }
    template <class Record>
    static const std::vector<Record>& Rows(const QAbstractItemView* view) {
        // The view must have a model, and one of other records throws std::bad_cast. The reference
        // leads into the model, whose records change with each refresh, so callers fetch it anew.
        return dynamic_cast<const RecordListModel<Record>&>(*view->model()).records();
    }
    static void Look(QWidget& window, const QString& name) {
        QCoreApplication::processEvents();
        // The window is painted in every run, but the picture is kept only if the variable names a
        // folder.
        const QPixmap picture = window.grab();
        const QString folder = qEnvironmentVariable("TESSARY_SCREENSHOTS");
        EXPECT_TRUE(folder.isEmpty() || picture.save(folder + "/window_" + name + ".png"));
    }

    static QString logFolder() { return QDir::homePath() + "/" + ProductDisplayName(); }
    /// The lines of each log; the files go.
    static QList<QByteArrayList> TakeLogs() {
        QList<QByteArrayList> logs;
        for (const QFileInfo& file : QDir(logFolder()).entryInfoList({"DataLog*.csv"}, QDir::Files)) {
            logs += ReadWholeFile(file.filePath()).trimmed().split('\n');
            // Taking the file away lets the next call return just the logs written since.
            QFile::remove(file.filePath());
        }
        return logs;
    }
};

TEST_F(WidgetWindows, PlayTheChosenListAndShowHowItStands) {
    MainWindow window;
    window.show();
    const auto views = window.findChild<PlaybackWidget*>()->findChildren<QListView*>();
    // The order of the two views is not relied on: the view of lists has a model from the start,
    // while that of the cues gets one when a list is chosen.
    const bool isFirst = views[0]->model() != nullptr;
    QListView *const lists = views[isFirst ? 0 : 1], *const cues = views[isFirst ? 1 : 0];
    QFocusEvent focus(QEvent::FocusIn, Qt::ActiveWindowFocusReason);  // which puts the view's cursor on the first row
    QCoreApplication::sendEvent(lists, &focus);
    Choose(window, "GO");
    Pass(4s);
    EXPECT_EQ(Value(1), 0) << "no list is chosen";
    EXPECT_EQ(cues->model(), nullptr);

    lists->setCurrentIndex(lists->model()->index(1, 0));
    ASSERT_EQ(Rows<CueProxy>(cues).size(), 2U);
    EXPECT_EQ(Rows<CueProxy>(cues)[1].parts[0].timeText(3), "UP 3 DN P ");
    const auto shows = [&](CueProxy::State state) {
        return Soon([&] { return std::ranges::count(Rows<CueProxy>(cues), state, &CueProxy::state) == 1; });
    };
    Choose(window, "GO");
    Pass(500ms);
    EXPECT_TRUE(shows(CueProxy::State::Running));
    // Cue 1 was recorded before channel 2 had a level, so light there means that row 1 is running,
    // else row 0. Half a second into a fade of 3 seconds, 2.5 are left, shown as 2.
    EXPECT_THAT(Rows<CueProxy>(cues)[Value(2) > 0].parts[0].timeText(1).toStdString(), testing::StartsWith("UP ~2~"));
    Look(window, "main");
    Choose(window, "STOP/BACK");
    Pass(0ms);
    EXPECT_TRUE(shows(CueProxy::State::Halted));
    EXPECT_EQ(Rows<CueListRecord>(lists)[1].state, CueListRecord::State::Halted);
    Choose(window, "GO");
    Pass(3s);
    EXPECT_TRUE(shows(CueProxy::State::Done));
    EXPECT_EQ(Value(1), 50000);
    Choose(window, "RELEASE");
    Pass(3s);
    EXPECT_TRUE(shows(CueProxy::State::Released));
    EXPECT_EQ(Value(1), 0);

    // Gives the other list something to show: if GO fell back to it after the deletion, channel 3
    // would light up.
    Run("API.SetLevel('3', '50%')");
    Pass(0ms);
    Run("KX.RecordCue('Playlist 1', 1, 'Other')");
    ReleaseAll();
    cueListPool->DeleteList(Rows<CueListRecord>(lists)[1].key);
    Pass(3s);
    EXPECT_TRUE(Soon([&] { return Rows<CueListRecord>(lists).size() == 1; }));
    Choose(window, "GO");
    Pass(4s);
    EXPECT_EQ(Value(3), 0) << "the keys don't pass to the list that is left";
}

TEST_F(WidgetWindows, TypeOnTheConsoleAndOutliveTheirCreatorAndTheShow) {
    auto window = std::make_unique<MainWindow>();
    ConsoleWindow& console = *Windows<ConsoleWindow>().at(0);
    // The console window must not belong to the main window, as the reference to it is used long
    // after this.
    window.reset();
    console.resize(1400, 600);
    for (const char* action : {"Add Command Tile", "Add Grid", "Add Output Grid", "Add Cue List", "New Window"}) {
        Choose(console, action);
    }
    EXPECT_EQ(Windows<ConsoleWindow>().size(), 2);
    auto* const fixtures = console.findChild<FixtureGridView*>();
    const auto grids = console.findChildren<QListView*>();
    const QListView* const outputs =
        *std::ranges::find_if(grids, [](QListView* view) { return dynamic_cast<OutputGridView*>(view); });
    for (const char* key : {"1", "FULL"}) Click(console, key);
    Run("KX.CueListGo('Playlist 2')");
    Pass(4s);
    // Full is 100000 in the engine and 255 at the output.
    EXPECT_TRUE(Soon([&] { return Rows<OutputChannelProxy>(outputs)[0].level == 255; }));
    EXPECT_EQ(Rows<FixtureProxy>(fixtures)[0].intensity->value, 100000);
    EXPECT_EQ(Rows<OutputChannelProxy>(outputs)[200].fixture, 101);
    EXPECT_NE(Rows<FixtureProxy>(fixtures).back().colour, 0U);
    const auto* const line = console.findChild<CommandLineWidget*>();
    EXPECT_EQ(line->text().toStdString(), Call("GetCommandLineText()"));
    Look(console, "console");
    EditBlind(*ConsoleSession(), *cueListPool->GetListByIndex(1)->GetItem(0));
    EXPECT_TRUE(Soon([&] { return line->text() == "Blind: Playlist 2:Scene 1   "; }));
    Click(console, "1");
    const std::string typed = "Blind: Playlist 2:Scene 1   " + Call("GetCommandLineText()");
    EXPECT_TRUE(Soon([&] { return line->text().toStdString() == typed; }));
    Look(console, "console, blind");
    EXPECT_GE(line->height(), 3 * line->fontMetrics().lineSpacing()) << "a question behind it has room";
    ConsoleSession()->SwitchMode(liveBuffer);
    EXPECT_TRUE(Soon([&] { return !line->text().contains("Blind"); })) << "typed lights are on stage again";
    ConsoleSession()->state.blindItem = {};

    // The choices carry over from call to call, and choosing can also take something out of the
    // cell: the second call shrinks it from 40 by 20 to 10 by 10.
    const auto cellAfter = [&](const QStringList& choices) {
        for (const QString& choice : choices) Choose(fixtures->menu(), choice);
        QCoreApplication::processEvents();
        return fixtures->visualRect(fixtures->model()->index(0, 0)).size();
    };
    EXPECT_EQ(cellAfter({"Intensity", "Channel Number"}), QSize(40, 20));
    EXPECT_EQ(cellAfter({"Color Image", "Channel Number"}), QSize(10, 10));
    EXPECT_EQ(cellAfter({"Channel Number", "Intensity", "Position", "Color", "Intensity Image", "Position Image"}),
              QSize(50, 130));
    fixtures->scrollToBottom();
    Look(console, "pictures");

    CloseShow();
    EXPECT_TRUE(Soon([&] { return Rows<FixtureProxy>(fixtures).empty(); }));
    NewShow();
    EXPECT_TRUE(Soon([&] { return Rows<FixtureProxy>(fixtures).size() == 100; }));
    EXPECT_EQ(Rows<OutputChannelProxy>(outputs)[200].fixture, 0);
}

TEST_F(WidgetWindows, TheGridKnowsAllShutters) {
    Run("KX.SetFixtureType(103, 'Generic', 'Moving Profile', '16 bit with Shutters') "
        "KX.AttributeFade(103, 'thrust right', 30, 0)");
    Pass(0ms);
    const FixtureProxy profile = EngineConnection::readFixtureGrid().back();
    ASSERT_TRUE(profile.hasAllBlades());
    EXPECT_EQ(profile.blades[3].thrust->value, 30000);
}

TEST_F(WidgetWindows, TheOutputLevelsComeBackAfterTheyWereClosed) {
    EngineWindow window;
    Choose(window.menu(), "Output Levels");
    Windows<ConsoleWindow>().at(0)->close();
    // The second choice must find the window that the first one opened and not add another.
    for (int times = 0; times < 2; ++times) Choose(window.menu(), "Output Levels");
    ASSERT_EQ(Windows<ConsoleWindow>().size(), 1);
    Look(*Windows<ConsoleWindow>()[0], "outputs");
}

TEST_F(WidgetWindows, TheDataLogStartsOnItsTriggerOrAFlicker) {
    DataLogDialog dialog;
    dialog.show();
    const auto arm = [&](const QString& comparison, const QStringList& numbers) {
        dialog.findChild<QComboBox*>()->setCurrentText(comparison);
        // The numbers fill the fields in the order of the dialog's children, so there must be one
        // for each field. In the first use 100 is the limit and 3 the count of outputs logged, 511
        // to 513.
        for (qsizetype i = 0; QLineEdit * field : dialog.findChildren<QLineEdit*>()) field->setText(numbers[i++]);
        Click(dialog, "Ok");
    };
    const auto capture = [this](int output, int level) {
        Run(QString("KX.OutputCapture(%1, %2)").arg(output).arg(level).toStdString());
        Tick();
    };
    arm(">", {"511", "100", "511", "3"});
    Look(dialog, "datalog");
    for (const int level : {100, 101, 7}) capture(511, level);
    arm("Flicker Finder 2", {"511", "2", "511", "2"});
    // 100 is not above the limit of 100, so the log starts with 101 at time 0, and the next tick
    // follows 22 ms later. Arming again has ended this log, which is why it can be read here.
    EXPECT_THAT(TakeLogs(), ElementsAre(ElementsAre("Time [ms],x 511,x 512,x 513", "0,101,0,---", "22,7,0,---")));
    for (const int level : {1, 2}) capture(512, level);
    Click(dialog, "Stop");
    // Level 1 does not start the log, level 2 does. The row at -1 keeps the level from before,
    // which is 0 for output 512.
    EXPECT_THAT(TakeLogs(), ElementsAre(ElementsAre("Time [ms],x 511,x 512", "-1,,0", "0,7,2")));

    dataLog.Arm({.duration = 1s, .repeatCount = 0}, {});
    Pass(3s);
    EXPECT_EQ(dataLog.state(), DataLog::State::Idle);
    // Without a condition the log starts by itself. One header is followed by rows at 0, 22 and so
    // on up to 1012 ms, the first tick past the second, which makes 47. A repeat count of 0 gives
    // no second log in the time left.
    EXPECT_THAT(TakeLogs(), ElementsAre(testing::SizeIs(1 + 47)));
}
}  // namespace
