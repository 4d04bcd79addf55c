#include <thread>

#include "ApiClient.h"
#include "HardwareServer.h"
#include "QuillnetGateway.h"
#include "bramble_ui/RunningScreen.h"
#include "bramble_ui/facade/ShowApi.h"
#include "core/EngineLock.h"
#include "qvengine_qt.h"
#include "surfaces/stations/SystemNetworkSlidersButtonsClass.h"

namespace {
struct AllAtOnce : testing::Test, FreshProduct {};

// With all the program's threads. Run with the thread sanitiser as well, which sees every unguarded access.
TEST_F(AllAtOnce, ScreenHardwareStationAndScriptsWorkWhileShowsOpenAndClose) {
    constexpr int rounds = 12;
    HardwareServer::Announce();
    QuillnetGateway::PutConsoleInDomain();
    HardwareServer server;
    QuillnetGateway station(7, "Foyer", "FFB");
    qvengine_qt engine({"tessary"}, screenLinkOfTest);
    ASSERT_EQ(engine.StartEngine(), "");
    StartUserInterface(nullptr, false, screenLinkOfTest);
    EXPECT_TRUE(server.WaitForLogin());

    std::atomic<int> answers = 0;
    std::jthread client([&](const std::stop_token& stop) {
        ApiClient api(11123);
        while (!stop.stop_requested()) {
            answers +=
                api.Ask("API.SetLevel('1/20', '50%', 1) KX.RecordCue('Playlist 1', 1, 'One') print(42)").contains("42");
        }
    });
    const QString shiftLine = ConsoleKeyName(ConsoleKey::leftShift);
    for (int round = 0; round < rounds; ++round) {
        station.Announce();
        station.MoveControl(0, round * 20);
        server.MoveFader(round, round * 20);
        for (const ConsoleKeyCode key : {ConsoleKey::leftGo, ConsoleKey::leftShift}) {
            for (const bool isDown : {true, false}) server.SetKey(ConsoleKey::Index(key), isDown);
        }
        const int before = answers;
        EXPECT_TRUE(QTest::qWaitFor([&] { return answers > before + 5; }, 30000));
        ShowApi::closeShow();
        ShowApi::openShow();
    }
    client = {};
    EXPECT_TRUE(QTest::qWaitFor(
        [&] { return ReadWholeFile(QDir::homePath() + "/System-1.log").count(shiftLine.toUtf8()) >= rounds; }, 30000));
    EXPECT_TRUE(WaitFor([] {
        EngineGuard guard;
        return !networkSlidersButtons->ListNewStations().isEmpty();
    }));
    StopUserInterface();
    engine.CloseEngine();
    shuttingDown = false;  // for the tests that follow in this process
}
}  // namespace
