#include <QScopedValueRollback>

#include "HardwareServer.h"
#include "bramble_ui/panels/VenueScreen.h"
#include "bramble_ui/panels/utility/PanelUtility_Calibrate.h"
#include "bramble_ui/panels/utility/PanelUtility_HardwareTest.h"
#include "core/TimeText.h"
#include "surfaces/hardware/HardwareInterface.h"

using testing::HasSubstr;
using State = GraphicsItemHardwareTest::State;

namespace {
class ServicePanels : public VenueScreen {
  protected:
    // The interface goes before the network thread. The server is a member and outlives both,
    // since members are destroyed after this body has run.
    ~ServicePanels() override {
        hardwareInterface.reset();
        networkThread.reset();
    }
    void ConnectHardware() {
        HardwareServer::Announce();
        networkThread = std::make_unique<NetworkSupervisorThread>();
        hardwareInterface = std::make_unique<HardwareInterface>();
        server.emplace();  // first, for the clock stands still here: a console that missed it wouldn't try again
        networkThread->Start();
        ASSERT_TRUE(server->WaitForLogin());
    }
    /// A program that notes its argument in a file beside it.
    static void InstallTool(const QString& path, int exitCode = 0) {
        // The script appends one line for each run, with its argument in brackets, so the file
        // shows both how often it ran and with what. A run without an argument leaves [] behind.
        WriteWholeFile(path, "#!/bin/sh\necho \"[$1]\" >> \"$0.run\"\nexit " + QByteArray::number(exitCode));
        QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    }
    static void Steps(FactoryTest& test, int count) {
        // A failed ASSERT leaves only this helper, not the test that called it, so the test goes
        // on with its next line.
        for (int step = 0; step < count; ++step) ASSERT_TRUE(test.step());
    }
    /// The steps 0 to 3, with the factory's station sending in time.
    static void RunWithSerialNumber(FactoryTest& test, const QString& serial) {
        test.start();
        Steps(test, 2);
        // The serial number is sent scrambled, to the port that the test listens on. It has to
        // arrive between the second and the third step, so the events are processed before the
        // steps go on.
        QUdpSocket().writeDatagram(ScrambleText(serial).toLatin1(), QHostAddress::LocalHost, test.port());
        QCoreApplication::processEvents();
        Steps(test, 2);
    }

    std::optional<HardwareServer> server;
    GraphicsItemHardwareTest board{QRectF(0, 0, 800, 480), nullptr};
};
}  // namespace

TEST_F(ServicePanels, CalibrationRunsItsToolOnceAndEndsTheProgramOrSaysWhyNot) {
    auto& panel = *Panel<PanelUtility_Calibrate>(PanelId::Calibrate);
    const auto countDown = [&](int seconds) {
        for (int second = 0; second < seconds; ++second) panel.tickTimer();
    };
    consoleDisplay->displayPopup(PanelId::Calibrate);
    EXPECT_FALSE(ShowApi::showDirty());
    Screenshot("calibrate");
    Touch("Calibrate");
    // Twenty ticks are more than the countdown needs, as the last part of this test ends within
    // eleven. Without the tool they lead to a message and not to the end of the program.
    countDown(20);
    EXPECT_THAT(Text(), HasSubstr("is not installed"));
    EXPECT_FALSE(exitRequested);

    InstallTool(consolePaths.calibrationTool);
    Touch("Calibrate");
    Press(ConsoleKey::release);
    countDown(20);
    EXPECT_FALSE(IsOnTop(PanelId::Calibrate) || exitRequested);

    consoleDisplay->displayPopup(PanelId::Calibrate);
    // The help key starts the countdown too. Pressed again it must not start a second run, so
    // after the last ticks the file of the script holds a single line.
    Press(ConsoleKey::help);
    countDown(5);
    Press(ConsoleKey::help);
    EXPECT_EQ(Find("Cancel"), nullptr);
    countDown(6);
    EXPECT_TRUE(exitRequested);
    // The script is a process of its own and may still be writing when the program already wants
    // to exit.
    EXPECT_TRUE(WaitFor([] { return ReadWholeFile(consolePaths.calibrationTool + ".run") == "[]\n"; }));
}

TEST_F(ServicePanels, TheUserTestDrivesBothPortsWithoutTheShowAndBringsItBack) {
    ConnectHardware();
    consoleDisplay->displayHardwareTest(true);
    EXPECT_EQ(MemoryApi::memoryPageCount(), 0);
    KeyDown(ConsoleKey::bump1);
    EXPECT_EQ(Lamp(ConsoleKey::hold).ledColor(), Qt::red);
    MoveFader(ConsoleFader::memory1 + 3, 50);
    Turn(1, 60);
    EXPECT_TRUE(WaitFor([&] {
        Refresh();
        // The fader with index 3 at 50 percent gives 127 of 255, which is 7f in the fourth
        // channel, while the third stays at 0. Both ports have to send the same.
        return server->Dmx(0).mid(2, 2) == QByteArray::fromHex("007f") && server->Dmx(1) == server->Dmx(0);
    }));
    Screenshot("user-test");
    KeyUp(ConsoleKey::bump1);
    Touch("EXIT");
    EXPECT_FALSE(IsOnTop(PanelId::UserTest));
    EXPECT_EQ(MemoryApi::memoryPageName(1), "Foyer");
}

TEST_F(ServicePanels, DoneStopsTheFactoryTestBeforeTheShowComesBack) {
    auto& panel = *Panel<PanelUtility_HardwareTest>(PanelId::HardwareTest);
    consoleDisplay->displayHardwareTest(false);
    Screenshot("factory-targets");
    const GraphicsItemHardwareTest& shown = *Items<GraphicsItemHardwareTest>().front();
    // The factory test runs once all targets have been touched. The ticks that follow take it well
    // into its steps, so that DONE has something to stop.
    for (int target = 0; target < shown.targetCount; ++target) TouchAt(shown.targetRect(target).center());
    for (int step = 0; step < 20; ++step) panel.testTimer();
    EXPECT_TRUE(panel.isRunning());
    Screenshot("factory-board");
    Touch("DONE");
    EXPECT_FALSE(panel.isRunning());
    EXPECT_EQ(MemoryApi::memoryPageName(1), "Foyer");
}

TEST_F(ServicePanels, ASerialNumberPassesOnlyWhenItsToolHasTakenIt) {
    // In the first two cases the tool runs, and its exit code decides. A serial number that looks
    // like an option must not reach the tool at all, so its run file stays empty. The space in the
    // first one checks that it is passed as a single argument.
    const struct {
        const char* serial;
        int exitCode;
        State state;
        const char* burnt;
    } cases[] = {{"SN 12", 0, State::Passed, "[SN 12]\n"},
                 {"SN12", 1, State::Failed, "[SN12]\n"},
                 {"--erase", 0, State::Failed, ""},
                 {"", 0, State::Failed, ""}};
    for (const auto& [serial, exitCode, state, burnt] : cases) {
        FactoryTest test(board);
        InstallTool(consolePaths.serialNumberTool, exitCode);
        WriteWholeFile(consolePaths.serialNumberTool + ".run", "");
        RunWithSerialNumber(test, serial);
        EXPECT_EQ(board.itemState("Serial Number"), state) << serial;
        EXPECT_EQ(ReadWholeFile(consolePaths.serialNumberTool + ".run"), burnt);
    }
}

TEST_F(ServicePanels, TheFactoryTestTellsWhatTheJigAnsweredFromWhatItDidNot) {
    editionFlag = true;
    ConnectHardware();
    ASSERT_TRUE(ShowApi::closeShow());
    FactoryTest test(board);
    // The channel under test is the first one at full on port 0, and with none at full the search
    // yields -1.
    const auto isSwitched = [&](int channel) {
        return WaitFor([&] { return server->Dmx(0).indexOf('\xFF') == channel; });
    };
    WriteWholeFile(consolePaths.lightSensor, "0 100 100 100 0\n");
    test.start();

    Steps(test, 5);
    ASSERT_TRUE(isSwitched(4));
    // The server sends back what it received, as a cable from output to input would, and DMX A
    // passes.
    server->ReceiveDmx(server->Dmx(0));
    ASSERT_TRUE(WaitFor([&] { return hardwareInterface->dmxInput() == server->Dmx(0); }));
    Steps(test, 2);
    EXPECT_EQ(board.statusText(), "DMX A Passed");

    Steps(test, 1);
    ASSERT_TRUE(isSwitched(6));
    // For DMX B nothing but zeros come back. The item keeps running for the next 12 steps and
    // fails with the one after, so a slow answer still has its time.
    server->ReceiveDmx(QByteArray(512, 0));
    ASSERT_TRUE(WaitFor([&] { return hardwareInterface->dmxInput() == QByteArray(512, 0); }));
    Steps(test, 1 + 11);
    EXPECT_EQ(board.itemState("DMX B"), State::Running);
    Steps(test, 1);
    EXPECT_EQ(board.itemState("DMX B"), State::Failed);

    Steps(test, 1);
    ASSERT_TRUE(isSwitched(0));
    server->SetContact(0, true);
    ASSERT_TRUE(WaitFor([&] { return hardwareInterface->contactInputs()[0] != 0; }));
    // The first readings were 100 each. The new ones differ by 15, 9 and 150, and of the three
    // sensors two pass while the infrared one fails.
    WriteWholeFile(consolePaths.lightSensor, "0 85 91 250 0\n");
    // These 27 steps lead exactly to the end: each of them still returns true, and the next call
    // returns false.
    Steps(test, 2 + 7 + 7 + 11);
    EXPECT_FALSE(test.step());

    for (const char* item : {"DMX A", "Contact In 1", "SD Card", "Visible Light Sensor", "Proximity Sensor"}) {
        EXPECT_EQ(board.itemState(item), State::Passed) << item;
    }
    for (const char* item : {"Serial Number", "Contact In 2", "Contact In 3", "USB", "Infrared Light Sensor"}) {
        EXPECT_EQ(board.itemState(item), State::Failed) << item;
    }
    // At its end the test leaves the second channel of port 1 at full and the other 511 at zero.
    EXPECT_TRUE(WaitFor([&] { return server->Dmx(1) == QByteArray::fromHex("00ff").leftJustified(512, 0); }));
}

namespace {
// The first two fields say how the popup is used, the last two what the hardware is then asked to
// do.
struct ExitCase {
    bool isWallMounted, withShift, switchesOff, restarts;
};
class ConsoleExit : public ServicePanels, public testing::WithParamInterface<ExitCase> {};
}  // namespace

TEST_P(ConsoleExit, AsksTheHardwareToSwitchOffOrToRestart) {
    ConnectHardware();
    // The flag is shared by all the tests, so it is put back when this one ends.
    const QScopedValueRollback edition(editionFlag, GetParam().isWallMounted);
    consoleDisplay->displayPowerPanel();
    // Shift counts at the first OFF, which starts the countdown. It is let go before the second,
    // so the choice has to be remembered until the program ends.
    consoleDisplay->setShiftState(GetParam().withShift);
    Touch("OFF");
    consoleDisplay->setShiftState(false);
    Touch("OFF");
    ASSERT_TRUE(QTest::qWaitFor([] { return bool(exitRequested); }, 60'000));
    EXPECT_EQ(hardwareInterface->isPowerOffRequested(), GetParam().switchesOff);
    EXPECT_EQ(hardwareInterface->isRestartRequested(), GetParam().restarts);
}
// Without shift the console switches off. With shift it just ends the program, or restarts if it
// is wall-mounted.
INSTANTIATE_TEST_SUITE_P(, ConsoleExit,
                         testing::Values(ExitCase{false, false, true, false}, ExitCase{false, true, false, false},
                                         ExitCase{true, true, false, true}));
