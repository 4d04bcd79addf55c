/*
 * Connects a RemoteHardwareClient, the station, to a main console over a loopback socket and
 * checks what arrives there. Keys of the station's own session go through mainConsole to
 * SendRemoteLine, and ServeRemoteLink has to be called again and again to connect, log in and
 * send. The other end is either the real TelnetServerClass or a bare socket that records the
 * bytes, both on apiPort. The cases cover a console that comes late, the login and wake-ups, and a
 * line that goes dead.
 */
#include <linux/filter.h>
#include <sys/socket.h>

#include <QScopedValueRollback>

#include "WaitFor.h"
#include "lua/TelnetServerClass.h"
#include "programming/TypingOperator.h"
#include "programming/keys/MainConsole.h"
#include "surfaces/panel/RemoteHardwareClient.h"

namespace {
constexpr int apiPort = 11123;

/// The running console is the main one; the station is a session of its own with a line to it.
class RemoteHardwareClientTest : public TypingOperator {
  protected:
    RemoteHardwareClientTest() {
        mainConsole = {3, [this](const QByteArray& line, bool isRelease) { station.SendRemoteLine(line, isRelease); }};
    }
    ~RemoteHardwareClientTest() override {
        // The callback holds this fixture's station, so it has to go before the station is
        // destroyed.
        mainConsole = {};
        apiServer.reset();
    }

    static void SwitchOnMainConsole() {
        apiServer = std::make_unique<TelnetServerClass>();
        apiServer->SetNetworkAccess(true);
        apiServer->Listen(apiPort);
    }
    void PressOnStation(Key key) {
        // Both consoles live in one process, so the flag is set only while the station's key is
        // handled and is put back before the main console works on the line.
        const QScopedValueRollback remote(remoteHardware, true);
        stationSession_.live.commandLine.ProcessKey(key);
        stationSession_.live.commandLine.ProcessKey({key, KeyEvent::Release});
    }
    /// Both run, a second at a time, until something is so.
    template <class Condition>
    bool RunUntil(const Condition& condition) {
        return WaitFor([&] {
            station.ServeRemoteLink();
            Pass(1s);
            return condition();
        });
    }

    int wakeUps = 0;
    RemoteHardwareClient station{0x7F000001, 3, [this] { ++wakeUps; }};

  private:
    SessionClass stationSession_{Handle(0x18000099)};
};
}  // namespace

TEST_F(RemoteHardwareClientTest, AStationTypesOnAMainConsoleThatComesLateAndComesBack) {
    // In the first round no server has run yet; in the second the one from the first round is
    // taken away, so the station has to find its way back.
    for (int start = 0; start < 2; ++start) {
        apiServer.reset();
        station.ServeRemoteLink();
        PressOnStation(Key::Digit0 + 9);
        station.ServeRemoteLink();
        SwitchOnMainConsole();
        line().Clear();
        // The key is pressed anew in each turn, because a press before the login is lost like the
        // 9.
        EXPECT_TRUE(RunUntil([this] {
            PressOnStation(Key::Record);
            return !line().IsEmpty();
        }));
        EXPECT_THAT(text(), testing::StartsWith("Record")) << "the 9 was pressed while nobody listened";
    }
}

TEST_F(RemoteHardwareClientTest, ItLogsInAndKeepsItsDisplayAwake) {
    const TcpSocketClass port = TcpSocketClass::Listen(apiPort);
    TcpSocketClass console;
    std::string heard;
    const auto hears = [&](const std::string& end) {
        return WaitFor([&] {
            station.ServeRemoteLink();
            if (!console.IsOpen()) console = port.Accept();
            char bytes[256];
            // A negative result of Read counts as no bytes; cast to size_t it would become a huge
            // length.
            heard.append(bytes, static_cast<std::size_t>(std::max(console.Read(bytes), 0L)));
            return heard.ends_with(end);
        });
    };
    ASSERT_TRUE(hears("noprompt\r\n"));
    EXPECT_EQ(heard, "remotehw 3\r\nKX.SetLuaSessionID( 3 )\r\nnoecho\r\nnoprompt\r\n");
    // The 20 s pause wakes the display though the 40 s one before did not, so the time since the
    // last wake-up counts and not the time since the last line: 60 s in all is enough, 10 s more
    // is too soon, 51 s is enough again.
    for (const auto& [pause, count] : {std::pair(40s, 0), {20s, 1}, {10s, 1}, {41s, 2}}) {
        Pass(pause);
        heard.clear();
        station.SendRemoteLine("key\r\n");
        ASSERT_TRUE(hears("key\r\n"));
        EXPECT_EQ(wakeUps, count);
    }
}

TEST_F(RemoteHardwareClientTest, AKeyThatIsPressedWhileTheCableIsOutNeverActsAndOneThatIsLetGoIsReleasedThen) {
    const TcpSocketClass port = TcpSocketClass::Listen(apiPort);
    std::vector<TcpSocketClass> lines;
    std::string heard;
    const auto isOnLine = [&](std::size_t line) {
        station.ServeRemoteLink();
        Pass(1s);
        if (TcpSocketClass client = port.Accept(); client.IsOpen()) lines.push_back(std::move(client));
        char bytes[256];
        // The old connections are read as well, so that a line arriving late on one of them is
        // noticed.
        for (TcpSocketClass& each : lines)
            heard.append(bytes, static_cast<std::size_t>(std::max(each.Read(bytes), 0L)));
        return lines.size() == line && heard.find("noprompt\r\n") != std::string::npos;
    };
    ASSERT_TRUE(WaitFor([&] { return isOnLine(1); }));
    heard.clear();
    // Nothing reaches the main console's end of the line.
    sock_filter dropAll = BPF_STMT(BPF_RET | BPF_K, 0);
    const sock_fprog cut{1, &dropAll};
    ASSERT_EQ(setsockopt(lines[0].descriptor(), SOL_SOCKET, SO_ATTACH_FILTER, &cut, sizeof(cut)), 0);
    station.SendRemoteLine("go\r\n");
    station.SendRemoteLine("bump up\r\n", true);
    // The condition is always false, so this serves the link for the full 5000 ms.
    WaitFor([&] { return station.ServeRemoteLink(), false; }, 5000);  // real time, which ends the connection
    EXPECT_TRUE(WaitFor([&] { return isOnLine(2); }));
    EXPECT_TRUE(heard.ends_with("noprompt\r\nbump up\r\n")) << heard;
    // With the filter gone, bytes still queued on the old connection could get through. Only now
    // does the absence of "go" in the next two seconds prove something.
    setsockopt(lines[0].descriptor(), SOL_SOCKET, SO_DETACH_FILTER, &cut, sizeof(cut));
    EXPECT_FALSE(WaitFor([&] { return isOnLine(3) || heard.find("go") != std::string::npos; }, 2000)) << heard;
}
