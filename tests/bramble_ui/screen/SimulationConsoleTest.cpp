/*
 * Checks the simulated console around the screen: how PC keys, mouse, faders and encoders become
 * the console's own input, and how the window lays out its surface. MainWindow sends Qt key events
 * straight to consoleDisplay, and the tests read the outcome from the probes' shared list, the
 * lamps, the log or the widgets. Tests that follow arbitrary keys open Lock first, so that the
 * presses arrive at one panel. The last test takes EncoderSpeedTracker alone, with a clock that it
 * moves by hand.
 */
#include "ProbedScreen.h"
#include "bramble_ui/facade/OutputApi.h"
#include "bramble_ui/frame/surface/SimulationEncoder.h"
#include "bramble_ui/screen/EncoderSpeedTracker.h"
#include "bramble_ui/screen/SimulatedSurface.h"
#include "core/Edition.h"
#include "programming/EngineSocketClass.h"
#include "programming/SessionClass.h"
#include "values/ValuesTick.h"

using testing::ElementsAre;
using testing::IsEmpty;
using enum PanelId;

namespace {
class MainWindow : public ProbedScreen {
  protected:
    /// As the window system sends it: with the key's own number and a time.
    static void PcKey(QEvent::Type type, Qt::Key key, Qt::KeyboardModifiers modifiers = {}, int time = 0,
                      bool isRepeat = false) {
        // The key's number also serves as its scan code, and "!" takes that of "1" because both
        // come from one key. A release can thus be matched even when Shift has changed the
        // character.
        QKeyEvent event(type, key, modifiers, key == Qt::Key_Exclam ? Qt::Key_1 : key, 0, 0, {}, isRepeat);
        event.setTimestamp(time);
        QCoreApplication::sendEvent(consoleDisplay, &event);
    }
    static constexpr QEvent::Type down = QEvent::KeyPress, up = QEvent::KeyRelease;
};
}  // namespace

TEST_F(MainWindow, PcKeysStandForTheConsolesKeys) {
    Open(Lock);  // which hears every key
    // Shift adds ten to a function key: F3 has index 2, so Shift+F3 is bump1 + 12, while Ctrl+F3
    // stays at bump1 + 2 and F15 gives bump1 + 14 directly.
    const std::tuple<Qt::Key, Qt::KeyboardModifiers, ConsoleKeyCode> keys[] = {
        {Qt::Key_Space, {}, ConsoleKey::leftGo},
        {Qt::Key_4, {}, ConsoleKey::encoderA + 3},
        {Qt::Key_Question, Qt::ShiftModifier, ConsoleKey::help},
        {Qt::Key_F3, Qt::ShiftModifier, ConsoleKey::bump1 + 12},
        {Qt::Key_F3, Qt::ControlModifier, ConsoleKey::bump1 + 2},
        {Qt::Key_F15, {}, ConsoleKey::bump1 + 14},
        {Qt::Key_Shift, Qt::ShiftModifier, ConsoleKey::leftShift},
    };
    for (const auto& [key, modifiers, code] : keys) {
        Probe::heard.clear();
        PcKey(down, key, modifiers);
        EXPECT_TRUE(Lamp(code).isDown());
        PcKey(up, key, Qt::AltModifier);  // whatever the modifiers are by now
        EXPECT_EQ(Probe::heard, Pressed(Lock, code));
    }
    EXPECT_THAT(During([] { PcKey(down, Qt::Key_F); }), IsEmpty());
    EXPECT_THAT(During([] { PcKey(down, Qt::Key_F, Qt::ControlModifier); }), IsEmpty());
    EXPECT_TRUE(simulationConsole->isFullScreen());

    // The key goes down as "1" and comes up as "!", as when Shift is pressed in between. The lamp
    // goes out only if the release is matched by the key and not by the character.
    PcKey(down, Qt::Key_1);
    PcKey(up, Qt::Key_Exclam, Qt::ShiftModifier);
    EXPECT_FALSE(Lamp(ConsoleKey::encoderA).isDown());
}

/// What a layout makes of the PC's keys: the character, whether it takes Shift, and the key's place on X11.
TEST_F(MainWindow, ThePcKeysOfTheGuideWorkOnEveryLayout) {
    Open(Lock);  // which hears every key
    const auto press = [](int key, const QString& text, Qt::KeyboardModifiers modifiers, quint32 place) {
        for (const QEvent::Type type : {down, up}) {
            QKeyEvent event(type, key, modifiers, place, 0, 0, text);
            QCoreApplication::sendEvent(consoleDisplay, &event);
        }
    };
    const struct {
        const char* text;
        int key;
        bool isShifted;
        quint32 place;
        ConsoleKeyCode code;
        // False where Shift is needed for the character itself, as for the French ".", and is used
        // up by it. True where the key means the same console key without Shift, as the space
        // does.
        bool isShiftTheConsoles;
    } keys[] = {
        {".", Qt::Key_Period, true, 59, ConsoleKey::rightGo, false},  // French
        {"1", Qt::Key_1, true, 10, ConsoleKey::encoderA, false},
        {",", Qt::Key_Comma, true, 61, ConsoleKey::rightBack, false},  // Russian
        {"я", 0x42F, false, 52, ConsoleKey::leftBack, false},
        {"У", 0x423, true, 26, ConsoleKey::edit, true},
        {"<", Qt::Key_Less, true, 59, ConsoleKey::rightBack, true},  // English
        {" ", Qt::Key_Space, true, 65, ConsoleKey::leftGo, true},
    };
    for (const auto& [text, key, isShifted, place, code, isShiftTheConsoles] : keys) {
        SCOPED_TRACE(text);
        if (isShifted) PcKey(down, Qt::Key_Shift, Qt::ShiftModifier);
        Probe::heard.clear();
        press(key, QString::fromUtf8(text), isShifted ? Qt::ShiftModifier : Qt::NoModifier, place);
        EXPECT_EQ(consoleDisplay->shiftState(), isShiftTheConsoles);
        // The PC's Shift has already pressed the console's Shift. When it turns out to belong to
        // the character, the console's Shift is let go again and the panel hears it; dropping that
        // entry lets one expectation fit every row.
        std::erase(Probe::heard, Heard{Lock, "up", ConsoleKey::leftShift});
        EXPECT_EQ(Probe::heard, Pressed(Lock, code));
        if (isShifted) PcKey(up, Qt::Key_Shift);
    }
}

TEST_F(MainWindow, AKeyThatProgramsWithdrawsATypedQuestionAndOneThatPlaysDoesNot) {
    constexpr Key exit{0x143000DA};
    CmdLineClass& line = ConsoleSession()->GetProgrammer().commandLine;
    const auto press = [](ConsoleKeyCode key) {
        simulationConsole->buttonDown(key);
        simulationConsole->buttonUp(key);
    };
    line.ProcessKey(exit);
    // Each key goes twice, so that one which toggles is back where it was before the next is
    // tried.
    for (const ConsoleKeyCode key : {ConsoleKey::leftGo, ConsoleKey::rightBack, ConsoleKey::dbo, ConsoleKey::blackout,
                                     ConsoleKey::bump1, ConsoleKey::leftShift}) {
        press(key);
        press(key);
        EXPECT_FALSE(line.IsEmpty()) << key;
    }
    press(ConsoleKey::color);
    EXPECT_TRUE(line.IsEmpty()) << "a later Enter says no yes";
    // The same Left Go that spared the line above has to empty it here, so the current tab decides
    // as well as the key.
    press(ConsoleKey::record);
    line.ProcessKey(exit);
    press(ConsoleKey::leftGo);
    EXPECT_TRUE(line.IsEmpty()) << "on the Record tab it records";
}

/// Otherwise the first pull after a crash leaps.
TEST_F(MainWindow, TheFadersOfTheMastersStandWhereTheMastersAre) {
    for (const int percent : {50, 100}) {
        // 50 percent is handed over as 0.5 and expected on the slider as 50000. The round with 100
        // comes last and leaves the master full.
        OutputApi::setGrandMaster(percent / 100.0);
        Restart();
        EXPECT_EQ(simulationConsole->faderSlider(ConsoleFader::grandMaster)->value(), percent * 1000);
        EXPECT_EQ(simulationConsole->faderSlider(ConsoleFader::leftPlayback)->value(), fullLevel);
    }
    FadeGrandMaster(0, 30000, 0);  // as a main console does on its stand-by
    Refresh();
    EXPECT_EQ(simulationConsole->faderSlider(ConsoleFader::grandMaster)->value(), 30000);
    FadeGrandMaster(0, fullLevel, 0);
}

TEST_F(MainWindow, AHeldPcKeyIsOnePress) {
    PcKey(down, Qt::Key_Space, {}, 1000);
    // The repeats arrive as a release and a press with the same time, here 1540, 1580, 1620 and
    // 1660. Two of the pairs are not marked as repeats, so their equal times have to give them
    // away.
    for (const bool isMarked : {true, false, false, true}) {
        static int time = 1500;
        time += 40;
        PcKey(up, Qt::Key_Space, {}, time, isMarked);
        PcKey(down, Qt::Key_Space, {}, time, isMarked);
    }
    PcKey(up, Qt::Key_Space, {}, 9000);
    EXPECT_TRUE(QTest::qWaitFor([] { return !Lamp(ConsoleKey::leftGo).isDown(); }));
    EXPECT_EQ(Probe::heard, Pressed(MixedPlayback, ConsoleKey::leftGo));

    // Two quick strokes are two, and leaving the window lets go.
    Probe::heard.clear();
    PcKey(down, Qt::Key_Space, {}, 9100);
    PcKey(up, Qt::Key_Space, {}, 9105);
    // This comes 5 after the release, so it is a new stroke. It gets no release of its own; the
    // fourth entry comes when the other window takes the focus.
    PcKey(down, Qt::Key_Space, {}, 9110);
    QWidget other;
    other.show();
    other.activateWindow();
    EXPECT_TRUE(QTest::qWaitFor([] { return Probe::heard.size() == 4; }));
}

TEST_F(MainWindow, ABookOnTheKeyboardPressesAKeyOfTheConsoleOnce) {
    Open(Lock);  // which hears every key
    const auto during = [](QEvent::Type type, Qt::Key key) { return During([=] { PcKey(type, key); }); };
    // Q and X both stand for Power: the first one down presses it, the last one up releases it,
    // and what lies between is not passed on.
    EXPECT_THAT(during(down, Qt::Key_Q), ElementsAre(Heard{Lock, "down", ConsoleKey::power}));
    EXPECT_THAT(during(down, Qt::Key_X), IsEmpty()) << "Power pressed twice ends the program";
    EXPECT_THAT(during(up, Qt::Key_Q), IsEmpty());
    EXPECT_THAT(during(up, Qt::Key_X), ElementsAre(Heard{Lock, "up", ConsoleKey::power}));
}

TEST_F(MainWindow, TheOnScreenKeyboardTakesThePcKeysButNoHeldOne) {
    // Held before the prompt opens, so its release still belongs to the panel; otherwise the key
    // would stay down there.
    PcKey(down, Qt::Key_F1);
    QString answer;
    prompt().askText(&Screen(), "Password", "", PanelFieldDataFormat::Password,
                     [&](const QString& text) { answer = text; });
    EXPECT_THAT(During([] { PcKey(up, Qt::Key_F1); }), ElementsAre(Heard{FixtureGrid, "up", ConsoleKey::bump1}));
    Type("rex 1");
    // This key goes down in the prompt and comes up after Enter has ended it. That release must
    // not turn into the console's Hold.
    QTest::keyPress(consoleDisplay, 'd');
    Type("\n");
    QTest::keyRelease(consoleDisplay, 'd');
    EXPECT_EQ(answer, "rex1d");
    // These are the keys that r, e, x, the space, 1 and d stand for outside the prompt.
    for (const char* key : {"Record", "Edit", "Power", "Left Go", "Encoder A", "Hold"}) {
        EXPECT_FALSE(Log().contains(QString("\tButton\t") + key)) << key;
    }
}

TEST_F(MainWindow, LogsWhatTheHandsDo) {
    QTest::mousePress(simulationConsole->keyButton(ConsoleKey::rightShift), Qt::LeftButton);
    EXPECT_TRUE(consoleDisplay->shiftState());
    EXPECT_EQ(Lamp(ConsoleKey::leftShift).ledColor(), QColor(192, 64, 64));
    QTest::mouseRelease(simulationConsole->keyButton(ConsoleKey::rightShift), Qt::LeftButton);
    EXPECT_EQ(Lamp(ConsoleKey::leftShift).ledColor(), QColor(64, 64, 255));
    for (const int percent : {60, 30}) MoveFader(ConsoleFader::memory1 + 4, percent);
    MoveFader(ConsoleFader::leftPlayback, 90);  // what a fader has reported counts, which is nothing at first
    consoleDisplay->turnEncoder(2, -1);
    // The count is read back from the probe instead of being assumed. The log gives the direction
    // as a word and the number without its sign, hence the minus below.
    const int ticks = Probe::heard.back().value;
    EXPECT_LT(ticks, 0);
    for (const QString& line : QStringList{"Button\tRight Shift down", "Button\tRight Shift up", "Slider\tSlider 5 up",
                                           "Slider\tSlider 5 down", "Slider\tLeft Playback up",
                                           QString("Encoder\tEncoder C CCW %1").arg(-ticks)}) {
        EXPECT_TRUE(Log().contains("Hardware\t" + line + '\n')) << line.toStdString();
    }
}

TEST_F(MainWindow, ToolTipsFollowTheTab) {
    const auto tips = [] {
        QStringList all;
        for (const int key : {ConsoleKey::hold, ConsoleKey::color, ConsoleKey::dbo, ConsoleKey::bump1 + 11}) {
            all += Lamp(key).toolTip();
        }
        return all.join('|');
    };
    // A tip ends with its PC key in brackets where it has one. On Play, Color has no text but
    // keeps its " (C)", and on Record four empty tips leave just the three bars.
    EXPECT_EQ(tips(),
              "Pin or Unpin all lights (D)|Show color controls (C)|Dead black out|"
              "Selects fixture for manual control (F12)");
    TouchTab(Tab::Play);
    EXPECT_EQ(tips(), "Pin or Unpin fader levels (D)| (C)|Dead black out|Bump memory to full (F12)");
    TouchTab(Tab::Record);
    EXPECT_EQ(tips(), "|||");
}

TEST_F(MainWindow, SpreadsTheSurfaceRoundTheScreen) {
    for (QObject* child : simulationConsole->children()) {
        if (auto* const surface = dynamic_cast<SimulatedSurface*>(child)) surface->fitInto(0);
    }
    Refresh();
    for (const QSize size : {QSize(1170, 680), QSize(1170, 800), QSize(1440, 900), QSize(1700, 1100)}) {
        simulationConsole->resize(size);
        Screenshot(QString("surface %1").arg(size.height()), simulationConsole);
        // Every key can be seen whole, and hit.
        for (SimulationButton* key : consoleDisplay->controls().keys) {
            if (ConsoleKey::IsSkirt(key->code())) continue;
            EXPECT_TRUE(key->parentWidget()->rect().contains(key->geometry())) << key->code() << ' ' << size.width();
            EXPECT_EQ(simulationConsole->childAt(key->mapTo(simulationConsole, key->rect().center())), key);
        }
    }
    // These numbers hold for the last size, 1700 by 1100: the display is centred, 430 + 840 + 430
    // = 1700, and ends at the lower edge, 580 + 520 = 1100.
    EXPECT_EQ(simulationConsole->faderSlider(ConsoleFader::memory1)->parentWidget()->geometry(), QRect(0, 0, 77, 550));
    EXPECT_EQ(consoleDisplay->geometry(), QRect(430, 580, 840, 520));
}

TEST_F(MainWindow, ShowsOnlyTheTouchAreaOnTheConsoleItself) {
    QDir::home().mkpath(ProductDisplayName());
    WriteWholeFile(QDir::homePath() + '/' + ProductDisplayName() + "/ONLYSCREEN", "");
    Restart();
    EXPECT_EQ(simulationConsole->size(), QSize(800, 480));
    EXPECT_EQ(
        QRect(consoleDisplay->view()->mapTo(simulationConsole, QPoint()), consoleDisplay->view()->viewport()->size()),
        simulationConsole->rect());
    EXPECT_FALSE(Lamp(ConsoleKey::leftGo).isVisible());
    // Hiding the keys must not disable them: a press still reaches the playback panel.
    EXPECT_EQ(Pressing(ConsoleKey::leftGo), Pressed(MixedPlayback, ConsoleKey::leftGo));
}

TEST(EncoderSpeedTracker, MultipliesByTheMeanOfFiveIntervals) {
    EncoderSpeedTracker::Clock::time_point now;
    EncoderSpeedTracker tracker(now);
    const auto after = [&](int milliseconds) { return tracker.accelerate(-2, now += milliseconds * 1ms); };
    std::vector<int> burst;
    // The fifth report still averages (1000 + 4 * 10) / 5 = 208 and is not multiplied. With the
    // sixth the 1000 drops out, the mean is 10 and -2 becomes -10.
    for (const int interval : {1000, 10, 10, 10, 10, 10}) burst.push_back(after(interval));
    EXPECT_THAT(burst, ElementsAre(-2, -2, -2, -2, -2, -10));
    for (const auto& [interval, factor] : {std::pair(0, 5), {19, 5}, {20, 4}, {39, 3}, {49, 2}, {50, 1}}) {
        // Four reports and the checked fifth fill the mean with this row's interval alone, so
        // nothing is left of the row before. A mean of 19 still gives the factor 5, 20 gives 4,
        // and at 50 the ticks pass unchanged.
        for (int report = 0; report < 4; ++report) after(interval);
        EXPECT_EQ(after(interval), -2 * factor) << interval;
    }
}
