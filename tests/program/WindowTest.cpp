/*
 * Drives the program's windows on a virtual X screen with real mouse and keyboard events, and
 * checks what it logs, shows, sends to its hardware and keeps for the next run. The fixture turns
 * the screen on before each test; StartAndFocus then starts the program and finds its main window,
 * whose id the later mouse, focus and close actions use. Events reach the program at its own pace,
 * so a test waits for a log line or a change of windows before its next step.
 */
#include <xcb/xcb.h>

#include <QImage>
#include <QLocalServer>

#include "ApiClient.h"
#include "HardwareServer.h"
#include "ProgramTest.h"
#include "core/ConsoleControls.h"

namespace {
/// The program on a screen without a window manager, worked by mouse and keyboard.
class WindowTest : public ProgramTest {
  protected:
    // The screen has to be up before the program starts, because Start hands over the display's
    // name.
    void SetUp() override { TurnOnScreen(); }

    void StartAndFocus(const QStringList& arguments = {}) {
        StartAndWait(arguments);
        window = UseHands({"search", "--sync", "--onlyvisible", "--name", " PC Built "});
        // Without a window manager nobody else gives the window the keyboard.
        UseHands({"windowfocus", "--sync", window});
    }
    void MouseAt(QPoint place, const QStringList& action) {
        // Move and action go in one call of xdotool, so nothing comes between them. Places count
        // from the window's corner, not the screen's.
        UseHands(QStringList{"mousemove", "--window", window, QString::number(place.x()), QString::number(place.y())} +
                 action);
    }
    bool Logged(const QByteArray& line, int times = 1) {
        // The tab and the line end make the entry match as a whole. The count must be exact, so an
        // event logged twice fails just like a missing one.
        return WaitFor([&] { return Log().count('\t' + line + '\n') == times; });
    }
    /// What a window manager sends when the operator closes a window.
    void AskToClose(const QString& id) {
        // The display is the program's; the test run itself may have another one or none.
        const QByteArray display = program.processEnvironment().value("DISPLAY").toUtf8();
        const std::unique_ptr<xcb_connection_t, decltype(&xcb_disconnect)> server(xcb_connect(display, nullptr),
                                                                                  xcb_disconnect);
        const auto atom = [&](QByteArrayView name) {
            // Atoms are numbers that the X server gives out by name, so they have to be asked for
            // on this connection.
            const auto request = xcb_intern_atom(server.get(), 0, name.size(), name.data());
            const std::unique_ptr<xcb_intern_atom_reply_t, decltype(&free)> reply(
                xcb_intern_atom_reply(server.get(), request, nullptr), free);
            return reply->atom;
        };
        xcb_client_message_event_t message{XCB_CLIENT_MESSAGE, 32, 0, id.toUInt(), atom("WM_PROTOCOLS"), {}};
        message.data.data32[0] = atom("WM_DELETE_WINDOW");
        // With an empty event mask the server delivers the message to the client that made the
        // window. The checked form lets the next line wait for an error such as a window that has
        // gone.
        const auto sent = xcb_send_event_checked(server.get(), 0, message.window, 0, reinterpret_cast<char*>(&message));
        EXPECT_EQ(xcb_request_check(server.get(), sent), nullptr);
    }
    /// The main window as the program itself photographs it.
    QImage ScreenShot() {
        ApiClient(apiPort).Ask("API.ScreenShot()");
        QImage picture;
        EXPECT_TRUE(WaitFor([&] {
            // The picture may be seen before it is fully written; loading then fails and the wait
            // goes on. It is removed once loaded, so the next call cannot take an old one.
            const QStringList files = QDir(home.path()).entryList({"ScreenShot_*.png"});
            return !files.isEmpty() && picture.load(home.path(files.first())) &&
                   QFile::remove(home.path(files.first()));
        }));
        return picture;
    }

    // In the window's first size.
    static constexpr QPoint leftShiftKey{30, 886}, recordKey{1170, 503}, selectTab{360, 845}, playTab{1071, 845};
    static constexpr QPoint mixedSubItem{972, 845}, firstCue{470, 550}, thirdFader{455, 470};
    QString window;
};
}  // namespace

TEST_F(WindowTest, MouseKeyboardAndHardwarePressTheSameKey) {
    HardwareServer::Announce(home.path(), "Tessary PC");
    HardwareServer hardware;
    StartAndFocus();
    ASSERT_TRUE(hardware.WaitForLogin());
    // Mouse, keyboard and hardware get the same signature, so the loop below can put one sequence
    // of presses through each.
    const std::function<void(ConsoleKeyCode, bool)> hands[] = {
        [&](ConsoleKeyCode key, bool isDown) {
            MouseAt(key == ConsoleKey::record ? recordKey : leftShiftKey, {isDown ? "mousedown" : "mouseup", "1"});
        },
        [&](ConsoleKeyCode key, bool isDown) {
            UseHands({isDown ? "keydown" : "keyup", key == ConsoleKey::record ? "r" : "Shift_L"});
        },
        [&](ConsoleKeyCode key, bool isDown) { hardware.SetKey(ConsoleKey::Index(key), isDown); },
    };
    const auto shiftShines = [&](const QColor& color) {
        // The colour's name is "#c04040" for the first one, so the lamp is expected as ffc04040.
        const QByteArray lamp = QByteArray::fromHex("ff" + color.name().toLatin1().mid(1));
        // The left key is pressed, but the lamp of the right one is watched: both shift keys shine
        // alike.
        EXPECT_TRUE(WaitFor([&] { return hardware.Lamp(ConsoleKey::Index(ConsoleKey::rightShift)) == lamp; }));
        // A rectangle of one pixel, widened by 12 on each side, gives 25 by 25 pixels around the
        // key's middle.
        const QImage key = ScreenShot().copy(QRect(leftShiftKey, leftShiftKey).adjusted(-12, -12, 12, 12));
        const std::span pixels(reinterpret_cast<const QRgb*>(key.constBits()), key.width() * key.height());
        const auto isLegend = [&](QRgb pixel) {
            // Smoothed letters blur the colour, so red and blue may be off by less than 50
            // together. The two colours of the key are 128 + 191 = 319 apart and cannot be
            // confused.
            return std::abs(qRed(pixel) - color.red()) + std::abs(qBlue(pixel) - color.blue()) < 50;
        };
        EXPECT_TRUE(std::ranges::any_of(pixels, isLegend)) << color.name().toStdString();
    };
    for (int round = 1; const auto& hand : hands) {
        SCOPED_TRACE(round);
        hand(ConsoleKey::leftShift, true);
        shiftShines(QColor(192, 64, 64));
        hand(ConsoleKey::leftShift, false);
        shiftShines(QColor(64, 64, 255));
        for (const bool isDown : {true, false}) hand(ConsoleKey::record, isDown);
        for (const char* line :
             {"Left Shift down", "Left Shift up", "Record down", "Record up", "Choose Record Mode"}) {
            // The log is not cleared between hands, so after the second hand each line must be
            // there twice.
            ASSERT_TRUE(Logged(line, round)) << line;
        }
        QThread::msleep(500);  // a second touch within a double click is taken for one that came too late
        MouseAt(selectTab, {"click", "1"});
        // One such line is there from the start, so the first click makes it two. The increment
        // also moves the loop on to its next round.
        ASSERT_TRUE(Logged("Choose Select Mode", ++round));
    }

    hardware.MoveFader(ConsoleFader::Index(ConsoleFader::grandMaster), 51);
    // The hardware reports a running count, not steps. The first report sets the base, and going
    // from 10 to 7 makes three steps back.
    hardware.SetEncoderCounter(1, 10);
    EXPECT_TRUE(Logged("GM up"));
    hardware.SetEncoderCounter(1, 7);
    EXPECT_TRUE(Logged("Encoder B CCW 3"));
    EXPECT_EQ(End(SIGTERM), 0);
}

TEST_F(WindowTest, AWheelDoesNotWaitForItsClick) {
    QLocalServer sound;  // takes the call, and never says a word
    QDir().mkpath(home.path("pulse"));
    // PulseAudio's clients look for their socket here, under the runtime folder, which is the
    // test's home.
    ASSERT_TRUE(sound.listen(home.path("pulse/native")));
    HardwareServer::Announce(home.path(), "Tessary PC");
    HardwareServer hardware;
    StartAndFocus();
    ASSERT_TRUE(hardware.WaitForLogin());
    hardware.SetEncoderCounter(1, 10);
    hardware.SetEncoderCounter(1, 7);
    // The limit has to stay well below those 30 seconds, or a wheel that waits for the sound would
    // pass as well.
    constexpr int longestMs = 10000;  // after 30 s the sound system gives up by itself
    EXPECT_TRUE(WaitFor([&] { return Log().contains("\tEncoder B CCW 3\n"); }, longestMs));
    EXPECT_EQ(End(SIGTERM), 0);
}

TEST_F(WindowTest, AHeldSpaceBarIsOneGo) {
    StartAndFocus();
    // A key held for two seconds repeats itself on X. The z comes last, and once its line is in
    // the log the space bar's events have been handled, so the counts are final.
    UseHands({"keydown", "space", "sleep", "2", "keyup", "space", "key", "z"});
    EXPECT_TRUE(Logged("Left Back up"));
    EXPECT_EQ(Log().count("Left Go down"), 1);
    EXPECT_EQ(Log().count("Left Go up"), 1);
}

TEST_F(WindowTest, ACueIsDraggedOntoAFaderWhileABumpKeyIsLetGo) {
    StartAndFocus();
    ApiClient(apiPort).Ask("KX.UIMacro('1{@}50{enter}') KX.RecordCue('Playlist 1', 1, 'Sunrise')");
    MouseAt(playTab, {"click", "1"});
    ASSERT_TRUE(Logged("Choose Play Mode"));
    MouseAt(mixedSubItem, {"click", "1"});
    ASSERT_TRUE(Logged("Play Mode, Mixed Button"));

    // Key and mouse button are both held from here on; the drag begins only when the mouse moves.
    MouseAt(firstCue, {"keydown", "F1", "mousedown", "1"});
    ASSERT_TRUE(Logged("Bump 1 down"));
    // What is being dragged is a window of its own.
    const auto windows = [&] { return UseHands({"search", "--onlyvisible", "--maxdepth", "1", "--name", ""}); };
    // The list of top windows is kept before the move, so that any change shows the drag has
    // begun.
    const QString before = windows();
    MouseAt(firstCue + QPoint(50, 0), {});
    ASSERT_TRUE(WaitFor([&] { return windows() != before; }));
    // The key is let go in the middle of the drag, and the program must still hear of it then, not
    // after the drop.
    MouseAt(firstCue + QPoint(70, 0), {"keyup", "F1"});
    EXPECT_TRUE(Logged("Bump 1 up"));
    // Dropping on the third fader makes memory 3 of the cue.
    MouseAt(thirdFader, {"mouseup", "1"});
    EXPECT_TRUE(Logged("Memory 3 in page 1 copied as Sunrise"));
}

TEST_F(WindowTest, OnlyClosingTheMainWindowEndsTheProgram) {
    StartAndFocus({"--secondwindow"});
    const QStringList windows = UseHands({"search", "--onlyvisible", "--class", "tessary"}).split('\n');
    EXPECT_GE(windows.size(), 2);
    for (const QString& other : windows) {
        // Closing the others must not end the program; the move and the key press that follow
        // prove that it still runs.
        if (other != window) AskToClose(other);
    }
    UseHands({"windowmove", "--sync", window, "120", "70", "windowfocus", "--sync", window, "key", "z"});
    EXPECT_TRUE(Logged("Left Back up"));
    // The cue is never saved by a command. That it is there in the next run shows that closing the
    // window kept it.
    ApiClient(apiPort).Ask("KX.UIMacro('1{@}50{enter}') KX.RecordCue('Playlist 1', 1, 'Sunrise')");
    AskToClose(window);
    EXPECT_EQ(ExitStatus(), 0) << program.readAllStandardError().toStdString();
    EXPECT_TRUE(Log().endsWith("Program Exited, closing log file\n"));
    EXPECT_FALSE(HasInstanceFile());

    StartAndFocus();
    EXPECT_TRUE(UseHands({"getwindowgeometry", window}).contains("Position: 120,70 "));
    EXPECT_EQ(ApiClient(apiPort).Ask("print(KX.GetProperty('cue', 'Playlist 1', 0, 'name'))"), "Sunrise\r\nAPI>");

    End(SIGTERM);
    // The screen is 1920 wide, so 2100 lies outside it. The window must come back into view at
    // 470, while its height on the screen, 120, is kept.
    WriteWholeFile(home.path("tessary.ini"), "[General]\nWindowPosition=@Point(2100 120)\n");
    StartAndFocus();
    EXPECT_TRUE(UseHands({"getwindowgeometry", window}).contains("Position: 470,120 ")) << "that monitor has gone";
}

TEST_F(WindowTest, WorkOutlivesTheDisplay) {
    StartAndFocus();
    ApiClient(apiPort).Ask("KX.UIMacro('1{@}50{enter}') KX.RecordCue('Playlist 1', 1, 'Sunrise')");
    // Killing the screen cuts the program's connection to it. It ends with 1, yet the cue must be
    // there when it starts again.
    TurnOffScreen();
    EXPECT_EQ(ExitStatus(), 1);
    TurnOnScreen();
    StartAndWait();
    EXPECT_EQ(ApiClient(apiPort).Ask("print(KX.GetProperty('cue', 'Playlist 1', 0, 'name'))"), "Sunrise\r\nAPI>");
}

TEST_F(WindowTest, LeavesWaylandAloneWhereThereIsX) {
    // TurnOnScreen has chosen xcb for the program. That choice is emptied here, so that the
    // session type alone would speak for Wayland.
    Start({"-c", "XDG_SESSION_TYPE=wayland QT_QPA_PLATFORM= exec \"$TESSARY_PROGRAM\""}, "bash");
    EXPECT_TRUE(WaitFor([&] { return Log().contains("Starting Main Loop"); }));
    UseHands({"search", "--sync", "--onlyvisible", "--name", " PC Built "});
    EXPECT_EQ(End(SIGTERM), 0);
    EXPECT_FALSE(program.readAllStandardError().contains("wayland")) << "its end would take the work with it";
}

TEST_F(WindowTest, TheViewForASecondMonitorFillsItAndGoesWithIt) {
    const auto addMonitor = [this](const char* name, const char* place, const char* output) {
        UseHands({"exec", "--sync", "xrandr", "--setmonitor", name, place, output});
    };
    // One screen of 1920 pixels is divided into two monitors, 1200 and 720 wide, without a second
    // output.
    addMonitor("left", "1200/300x1080/270+0+0", "screen");
    addMonitor("right", "720/180x1080/270+1200+0", "none");
    const auto isFilled = [this](const char* monitor) {
        // The second command takes all windows found by the search, so the text holds the geometry
        // of each and one that fills the monitor is enough.
        return UseHands({"search", "--onlyvisible", "--class", "tessary", "getwindowgeometry", "--shell", "%@"})
            .contains(monitor);
    };
    const char left[] = "X=0\nY=0\nWIDTH=1200\nHEIGHT=1080", right[] = "X=1200\nY=0\nWIDTH=720\nHEIGHT=1080";
    StartAndFocus({"--secondwindow"});
    EXPECT_TRUE(isFilled(right));
    End(SIGTERM);
    // The main window now starts on the right monitor, so the second view has to take the left
    // one.
    WriteWholeFile(home.path("tessary.ini"), "[General]\nWindowPosition=@Point(1250 50)\n");
    StartAndFocus({"--secondwindow"});
    EXPECT_TRUE(isFilled(left));
    UseHands({"exec", "--sync", "xrandr", "--delmonitor", "right"});
    EXPECT_TRUE(WaitFor([&] { return !isFilled(left); })) << "it would lie over the console";
}

TEST_F(WindowTest, ClosingItAsksAboutAnEditInBlind) {
    StartAndFocus();
    ApiClient operatorsKeys(apiPort);
    operatorsKeys.Ask("KX.UIMacro('1{@}50{enter}') KX.RecordCue('Playlist 1', 1)");
    const auto editInBlind = [&](const char* change) {
        ApiClient keys(apiPort);
        keys.Ask("KX.UIMacro('{clear}{cue}1') KX.ProcessKey(0, 0x143100B0, true, 0, 0)");  // Preview
        // The change must wait for this line, or it would go to the live levels instead of the
        // cue. StartAndFocus removes the old log, so one line is right in both runs.
        ASSERT_TRUE(Logged("Edit blind mode Playlist 1, Cue 1"));
        keys.Ask(change);
    };
    editInBlind("KX.UIMacro('2{@}50{enter}')");

    const auto windows = [&] { return UseHands({"search", "--onlyvisible", "--class", "tessary"}).split('\n'); };
    const QStringList before = windows();
    AskToClose(window);
    QStringList question;
    ASSERT_TRUE(WaitFor([&] {
        question = windows();
        // The question is known as the window that was not there before the main one was asked to
        // close.
        question.removeIf([&](const QString& id) { return before.contains(id); });
        return !question.isEmpty();
    }));
    UseHands({"windowfocus", "--sync", question.first(), "key", "alt+y"});
    EXPECT_EQ(ExitStatus(), 0);

    StartAndFocus();
    // Level 2 was set in blind only, so finding it in the cue after a restart shows that the
    // answer yes stored the edit.
    EXPECT_TRUE(
        ApiClient(apiPort).Ask("print(API.GetProperty('cue', 'Playlist 1', '#1', 'printlevels'))").contains("2:"));
    editInBlind("KX.UIMacro('3{@}50{enter}') os.exit()");
    EXPECT_EQ(ExitStatus(), 0) << "a script may end the program at night: nobody is asked";
}

TEST_F(WindowTest, ShiftAtTheStartForgetsTheSettings) {
    const auto keepsSetting = [&] {
        QDir().mkpath(home.path("Meridax"));
        // The setting is written anew for each call, since the run before may have changed the
        // file.
        WriteWholeFile(home.path("Meridax/2.0.ini"), "[General]\nTsyBacklight=10\n");
        StartAndWait();
        EXPECT_EQ(End(SIGTERM), 0);
        return ReadWholeFile(home.path("Meridax/2.0.ini")).contains("TsyBacklight=10");
    };
    EXPECT_TRUE(keepsSetting());
    // The key stays down through the whole start and is not let go, so the program finds it held
    // whenever it looks.
    UseHands({"keydown", "Shift_L"});
    EXPECT_FALSE(keepsSetting());
}

TEST_F(ProgramTest, ComesUpInAWindowAsEveryEditionAndEndsInOrder) {
    // This test uses the plain fixture, which has no screen until it is turned on.
    TurnOnScreen();
    // One option picks the edition, and a window with its name in the title must then appear. The
    // orderly end frees the home for the next one.
    for (const auto& [option, window] : {std::pair("--dervan", "Dervan"),
                                         {"--vastrodt", "Vastro"},
                                         {"--vastrowm", "Vastro"},
                                         {"--rescue", "Tessary"},
                                         {"--full", "KXI Tarsel"}}) {
        SCOPED_TRACE(option);
        StartAndWait({option, "--secondwindow"});
        UseHands({"search", "--sync", "--onlyvisible", "--name", window});
        EXPECT_EQ(End(SIGTERM), 0);
    }
}
