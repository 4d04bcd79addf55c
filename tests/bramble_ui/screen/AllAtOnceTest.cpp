#include <linux/sockios.h>
#include <malloc.h>
#include <sys/ioctl.h>

#include <QTimer>
#include <QUdpSocket>
#include <thread>

#include "ApiClient.h"
#include "FullShow.h"
#include "HardwareServer.h"
#include "QuillnetGateway.h"
#include "bramble_ui/RunningScreen.h"
#include "bramble_ui/facade/ShowApi.h"
#include "core/EngineLock.h"
#include "core/ShowModified.h"
#include "playback/rooms/MemoryControl.h"
#include "qvengine_qt.h"
#include "surfaces/stations/SystemNetworkSlidersButtonsClass.h"

namespace {
struct AllAtOnce : testing::Test, FreshProduct {};

/// Qt paints in a pool of threads, and waits for them by means that the thread sanitiser doesn't see.
struct NoPainting : QObject {
    NoPainting() { qApp->installEventFilter(this); }
    bool eventFilter(QObject*, QEvent* event) override {
        return event->type() == QEvent::Paint || event->type() == QEvent::UpdateRequest;
    }
};

/// The times between the sACN packets of the first universe, in ms.
std::vector<double> ListenToBeat(const std::stop_token& stop) {
    QUdpSocket socket;
    const QHostAddress group("239.255.0.1");
    EXPECT_TRUE(socket.bind(group, 5568, QUdpSocket::ShareAddress) && socket.joinMulticastGroup(group));
    std::vector<double> gaps;
    std::optional<double> last;
    while (!stop.stop_requested()) {
        if (!socket.waitForReadyRead(100)) continue;
        socket.readDatagram(nullptr, 0);
        // When the packet came, not when this thread got its turn to read it.
        timespec stamp{};
        EXPECT_EQ(ioctl(static_cast<int>(socket.socketDescriptor()), SIOCGSTAMPNS, &stamp), 0);
        const double arrival = static_cast<double>(stamp.tv_sec) * 1e3 + static_cast<double>(stamp.tv_nsec) / 1e6;
        if (last) gaps.push_back(arrival - *last);
        last = arrival;
    }
    return gaps;
}

/// What the program holds. The system counts more, for malloc keeps the room in which a show was packed for its file.
long KilobytesInUse() {
    const auto heap = mallinfo2();
    return static_cast<long>((heap.uordblks + heap.hblkhd) / 1024);
}

// With all the program's threads. Run with the thread sanitiser as well, which sees every unguarded access.
TEST_F(AllAtOnce, ScreenHardwareStationAndScriptsWorkWhileShowsOpenAndClose) {
    constexpr int rounds = 12;
    const NoPainting noPainting;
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

// A measurement for a release build on a quiet machine; --gtest_also_run_disabled_tests runs it.
TEST_F(AllAtOnce, DISABLED_AFullShowKeepsItsBeatForTenMinutes) {
    secondWindow = true;
    QuillnetGateway::PutConsoleInDomain();
    QuillnetGateway station(7, "Foyer", "FFB");
    qvengine_qt engine({"tessary"}, screenLinkOfTest);
    ASSERT_EQ(engine.StartEngine(), "");
    StartUserInterface(nullptr, false, screenLinkOfTest);
    {
        EngineGuard guard;
        RunFullShow(2000);
        NetworkStationClass& known = networkSlidersButtons->items.emplace_back();
        known.nodeId = 7;
        known.room = MemoryControl::noRoom;
        known.layout = "FFB";
        showSettings->checkpointIntervalSeconds = 30;
    }
    const auto work = [&](int seconds) {
        for (int second = 0; second < seconds; ++second) {
            station.Announce();
            station.MoveControl(0, second % 256);
            SetShowModified(true);
            QEventLoop loop;
            QTimer::singleShot(1s, &loop, &QEventLoop::quit);
            loop.exec();
        }
    };
    work(90);  // by then two checkpoints were written, which take the most memory
    const long memoryBefore = KilobytesInUse();
    std::vector<double> gaps;
    std::jthread listener([&gaps](const std::stop_token& stop) { gaps = ListenToBeat(stop); });
    const int seconds = qEnvironmentVariable("TESSARY_BEAT_SECONDS", "600").toInt();
    work(seconds);
    listener = {};

    const auto onTime = std::ranges::count_if(gaps, [](double gap) { return gap >= 20 && gap <= 24; });
    const long growth = KilobytesInUse() - memoryBefore;
    std::cout << onTime << " of " << gaps.size() << " packets on time; memory grew by " << growth << " kB\n";
    EXPECT_GT(std::ssize(gaps), seconds * 44);
    EXPECT_GE(onTime * 100, std::ssize(gaps) * 99);
    EXPECT_LT(growth, memoryBefore / 50);
    StopUserInterface();
    engine.CloseEngine();
    shuttingDown = false;
}
}  // namespace
