/*
 * Drives the API server over real TCP sockets and over a simulated serial line. In the socket
 * tests a thread polls the server under the engine lock while the test's own thread plays the
 * client, so what is typed passes through a socket, is carried out during a poll and comes back as
 * text. The serial tests have no such thread: Poll hands over some input, runs a single turn and
 * returns what was written in it. Both kinds work on global peers and a global Lua session, which
 * the fixtures have to clear for the next test.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <QTcpServer>
#include <QTcpSocket>
#include <atomic>
#include <random>
#include <thread>

#include "ApiClient.h"
#include "Support.h"
#include "core/EngineLock.h"
#include "lua/ApiPeers.h"
#include "lua/LuaSessionClass.h"
#include "lua/TelnetServerClass.h"

using testing::ElementsAre;
using testing::StartsWith;

namespace {
// Waits end as soon as the awaited thing happens, so a large limit costs time only in a failing
// test.
constexpr int patienceMs = 20000;

/// The API server as the tick runs it, on a free port.
class ApiServer : public testing::Test {
  protected:
    // The probe lets the system pick a free port and gives it back, so that the server can open it
    // by number. The thread starts last, when the session and the server that it uses exist.
    ApiServer() {
        QTcpServer probe;
        probe.listen(QHostAddress::LocalHost);
        port_ = probe.serverPort();
        probe.close();
        luaSession = std::make_unique<LuaSessionClass>();
        apiServer = std::make_unique<TelnetServerClass>();
        apiServer->Listen(port_);
        ticks_ = std::thread([this] {
            while (!isOver_) {
                {
                    // The guard covers the poll alone and is gone before the sleep, so other
                    // threads can take the engine lock between two turns.
                    EngineGuard guard;
                    apiServer->Poll();
                }
                std::this_thread::sleep_for(std::chrono::milliseconds(2));
            }
        });
    }
    // The thread uses the server and the session until it is joined, so neither may be destroyed
    // earlier.
    ~ApiServer() override {
        isOver_ = true;
        ticks_.join();
        apiServer.reset();
        luaSession.reset();
    }

    int port_;

  private:
    std::atomic<bool> isOver_ = false;
    std::thread ticks_;
};
}  // namespace

// The exchanges build on each other: echo, prompt, the last line and the line being typed carry
// over from one to the next, so their order matters.
TEST_F(ApiServer, SpeaksToSomeoneWhoTypes) {
    ApiClient client(port_);
    EXPECT_THAT(client.greeting.toStdString(), StartsWith("API Remote Connection\r\nTessary"));
    EXPECT_EQ(client.greeting.size(), 255 + 4);
    struct Exchange {
        QByteArray typed;
        QByteArray shown;
    };
    // The first entry opens with two telnet negotiations of three bytes each, WILL and DO, which
    // don't become part of the line. Empty lines are ignored, and a tab brings the last line back.
    // Three erasures after "ab" show only two, as nothing is left for the third, and "ü" takes one
    // erasure although it has two bytes. Without a prompt the line end after a result is missing
    // too, which is why 5 and 6 arrive as "56".
    const Exchange exchanges[] = {
        {"\xFF\xFB\x20\xFF\xFD\x21print(1 + 1)\r\n", "2\r\nAPI>"},
        {"\r\n\n\t", "print(1 + 1)"},
        {"\t\n", "2\r\nAPI>"},
        {"x = 1\n", "API>"},
        {"ECHO\n", "\r\nAPI>"},
        {"prix\bnt(3)\x01\n", "print(3)\r\n3\r\nAPI>"},
        {"ab", "ab"},
        {"\b\x7F\b", "\b \b\b \b"},
        {"print('Grün')\n", "print('Grün')\r\nGrün\r\nAPI>"},
        {"ü", "ü"},
        {"\b", "\b \b"},
        {"noprompt\n", "noprompt\r\n"},
        {"print(4)\n", "print(4)\r\n4"},
        {"noecho\nprint(5)print(6)\nPrompt now\n", "noecho56API>"},
        {"remotehw  7x\nprint(7)\n", "7"},
        {"prompt\n", "API>"},
    };
    for (const Exchange& exchange : exchanges) {
        client.Type(exchange.typed);
        EXPECT_EQ(client.ReadTo(exchange.shown), exchange.shown);
    }
    // The number comes from "remotehw  7x": both blanks are skipped and the letter after the digit
    // is ignored.
    EXPECT_EQ(luaSession->sessionNumber, 7);
    // The help command ends up in KX.Help, which is defined here to print a known word.
    luaSession->Run("KX = {Help = function() print('calls') end}");
    EXPECT_EQ(client.Ask("help"), "calls\r\nAPI>");

    // The three lines are sent together, yet nothing after exit runs, so no 9 comes back.
    client.Type("print(8)\nexit now\nprint(9)\n");
    EXPECT_TRUE(client.waitForDisconnected(patienceMs));
    EXPECT_EQ(client.readAll(), "8\r\nAPI>");
}

TEST_F(ApiServer, OutlivesGarbageAndEndlessLoops) {
    ApiClient client(port_);
    client.Ask("x = 5");
    // The time limit ends the loop as an ordinary error with a prompt after it, and the connection
    // stays usable.
    EXPECT_EQ(client.Ask("while true do end"), " Call error:Script time limit exceeded\r\nAPI>");
    std::minstd_rand random;
    QByteArray garbage(1 << 20, '\0');
    // The generator has its default seed, so the garbage is the same in each run.
    for (char& byte : garbage) byte = static_cast<char>(random() >> 8);
    // The line feed in front ends whatever line the garbage has left open. The word is put
    // together by the script, so an echo of the line can't be mistaken for its result.
    client.Type(garbage + "\nprint('do' .. 'ne')\n");
    EXPECT_TRUE(client.ReadTo("done\r\nAPI>").endsWith("done\r\nAPI>"));
    // This is more than a line holds, yet the next line starts afresh, and x still has the value
    // from before the garbage.
    client.Ask(QByteArray(20000, 'x'));
    EXPECT_EQ(client.Ask("print(x)"), "5\r\nAPI>");
}

TEST_F(ApiServer, RunsNothingForAWebPage) {
    // This has the shape of a request line, with a blank and a slash after its first word, but is
    // Lua as well: it prints a string, sets owner and turns the rest into a comment. Were it run,
    // owner would show it.
    const QByteArray script = "print' /';owner='a'--";
    // The script has 21 bytes. With 10213 more, 10234 bytes precede " HTTP/1.1", so a full line of
    // 10239 ends in " HTTP" and the version is cut off. With 20000 more, the whole ending lies
    // beyond the limit.
    const QByteArray firstLines[] = {script + " HTTP/1.1",
                                     script + QByteArray(10213, 'x') + " HTTP/1.1",  // a line holds 10239 bytes
                                     script + QByteArray(20000, 'x') + " HTTP/1.1", "PUT / HTTP/1.0"};
    for (const QByteArray& line : firstLines) {
        ApiClient browser(port_);
        // The body sets owner too, so the query at the end also tells whether anything behind the
        // headers was run.
        browser.Type(line + "\r\nHost: localhost:11123\r\n\r\nowner = 'a web page'\n");
        EXPECT_TRUE(browser.waitForDisconnected(patienceMs));
    }
    // The letters fill the line, so " HTTP/1.1" finds no room in it, and as many erasures empty it
    // again. Only print(owner) is left to run, and nil shows that no browser's line took effect.
    const QByteArray erased = QByteArray(10239, 'x') + " HTTP/1.1" + QByteArray(10239, '\b');
    EXPECT_EQ(ApiClient(port_).Ask(erased + "print(owner)"), "nil\r\nAPI>");
}

TEST_F(ApiServer, ServesTenClientsWhileOneFloodsIt) {
    ApiClient flood(port_);
    flood.Ask("n = 0");
    // A line adds one to n and then loops until the time limit stops it, so n tells how many lines
    // of the flood have begun.
    flood.Type(QByteArray("n = n + 1 while true do end\n").repeated(30));
    std::vector<std::unique_ptr<ApiClient>> clients;
    for (int i = 0; i < 10; ++i) clients.push_back(std::make_unique<ApiClient>(port_));
    for (int i = 0; i < 10; ++i) clients[i]->Type("print(" + QByteArray::number(i) + ")\n");
    for (int i = 0; i < 10; ++i) EXPECT_EQ(clients[i]->ReadTo("API>"), QByteArray::number(i) + "\r\nAPI>");
    // The six bytes taken off are "\r\nAPI>", which leaves the bare number.
    EXPECT_LT(clients[0]->Ask("print(n)").chopped(6).toInt(), 30) << "each had its turn between two lines of the flood";
}

namespace {
/// A client that has asked for more than it reads.
class LazyClient : public ApiServer {
  protected:
    // Replies of 100000 bytes meet a read buffer of one byte, so the buffers between server and
    // client fill up long before all lines are answered.
    LazyClient() {
        lazy.Ask("n = 0 x = ('x'):rep(1e5)");
        lazy.setReadBufferSize(1);
        lazy.Type(QByteArray("n = n + 1 print(x)\n").repeated(lines));
    }
    /// How many of its lines run before the server waits for it.
    int CountLinesRun() {
        // The other client has to ask, because an answer to the lazy one would queue behind the
        // replies that it doesn't read.
        const auto count = [&] { return other.Ask("print(n)").chopped(6).toInt(); };
        // No count equals -1, so at least one round is made. The loop ends when a count is the
        // same as one taken at least 200 ms earlier.
        int before = -1;
        while (count() != before) {
            before = count();
            std::this_thread::sleep_for(std::chrono::milliseconds(200));
        }
        return before;
    }

    // A reply is the text and the six bytes of "\r\nAPI>".
    static constexpr int lines = 300, replySize = 100000 + 6;
    ApiClient lazy{port_}, other{port_};
};
}  // namespace

TEST_F(LazyClient, GetsEverythingOnceItReads) {
    EXPECT_LT(CountLinesRun(), lines) << "no replies are made that nobody reads";
    // Zero means no limit, so the socket takes in whatever arrives from now on.
    lazy.setReadBufferSize(0);
    qsizetype size = 0;
    while (size < lines * replySize && (lazy.bytesAvailable() > 0 || lazy.waitForReadyRead(patienceMs))) {
        size += lazy.readAll().size();
    }
    EXPECT_EQ(size, lines * replySize);
}

TEST_F(LazyClient, IsObeyedWithoutRepliesWhenItNeverReads) {
    HeldClock clock;
    EXPECT_LT(CountLinesRun(), lines);
    // After a minute without reading, the remaining lines run although their replies can't be
    // delivered, and the count reaches 300.
    clock.Advance(std::chrono::minutes(1));
    EXPECT_EQ(CountLinesRun(), lines);
    lazy.setReadBufferSize(0);
    qsizetype size = 0;
    while (lazy.bytesAvailable() > 0 || lazy.waitForReadyRead(1000)) size += lazy.readAll().size();
    // A remainder would mean that a reply was cut off in the middle.
    EXPECT_EQ(size % replySize, 0) << "whole replies alone";
    EXPECT_EQ(lazy.Ask("print(n)"), "300\r\nAPI>");
}

TEST_F(ApiServer, ShutsTheNetworkOutAndInAgain) {
    ApiClient client(port_);
    EXPECT_FALSE(apiServer->Listen(port_));
    apiServer->SetNetworkAccess(false);
    // The socket may have noticed the end already, and waitForDisconnected returns false for one
    // that is no longer connected.
    EXPECT_TRUE(client.state() == QTcpSocket::UnconnectedState || client.waitForDisconnected(patienceMs));
    EXPECT_EQ(ApiClient(port_).error(), QTcpSocket::ConnectionRefusedError);
    // The server takes up its port again without another call of Listen.
    apiServer->SetNetworkAccess(true);
    EXPECT_EQ(ApiClient(port_).Ask("print(1)"), "1\r\nAPI>");
}

TEST_F(ApiServer, ReleasesTheShiftOfAConsoleThatIsCutOff) {
    std::atomic<int> releases = 0;
    // The ticking thread may use the peers at any moment, so they are exchanged under the engine
    // lock.
    const auto connect = [](const ApiPeers& peers) {
        const EngineGuard guard;
        apiPeers = peers;
    };
    connect({.releaseLentShift = [&] { ++releases; }});
    // Only the client that sent remotehw brings about a release; the second one shows that an
    // ordinary client adds none.
    for (const char* const firstLine : {"remotehw 7\n", "noecho\n"}) {
        ApiClient client(port_);
        client.Type(firstLine);
        client.disconnectFromHost();
    }
    ApiClient(port_).Ask("print(1)");
    for (int i = 0; i < patienceMs && releases == 0; ++i) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    EXPECT_EQ(releases, 1);
    // The callback refers to a local variable while the thread still polls, so it has to go before
    // the test returns.
    connect({});
}

namespace {
/// The console's serial line, as the API server sees it.
class SerialLine : public testing::Test {
  protected:
    SerialLine() {
        // The exchange leaves the input empty, so a further read in the same turn finds nothing.
        apiPeers.readSerialInput = [this](std::size_t) { return std::exchange(input, {}); };
        apiPeers.sendSerialData = [this](std::string_view bytes) { output += bytes; };
        apiPeers.handleQzmFrame = [this](std::string_view frame) { frames.emplace_back(frame); };
        apiPeers.handleXfer = [](TelnetSessionClass& session, std::string_view request) {
            session.Send("<" + std::string(request) + ">");
        };
    }
    // The callbacks refer to this object and are dropped before its members go.
    ~SerialLine() override {
        apiPeers = {};
        luaSession.reset();
    }
    std::string Poll(const std::string& bytes) {
        input = bytes;
        EngineGuard guard;
        server.Poll();
        return std::exchange(output, {});
    }

    TelnetServerClass server;
    std::string input, output;
    std::vector<std::string> frames;
};
}  // namespace

TEST_F(SerialLine, IsATerminalWithEcho) {
    server.SetNetworkAccess(false);
    server.OpenSerialSession(0, TelnetSessionClass::Mode::Text);
    EXPECT_THAT(Poll(""), testing::EndsWith("API>"));
    // The xfer request reaches its peer before this test has made a Lua session, so it doesn't
    // depend on one.
    EXPECT_EQ(Poll("xfer state:saved\r"), "xfer state:saved<state:saved>\r\nAPI>");
    luaSession = std::make_unique<LuaSessionClass>();
    EXPECT_EQ(Poll("print(1)\r"), "print(1)\r\n1\r\nAPI>");
    Poll("exit\r");
    // After exit the line isn't even echoed.
    EXPECT_EQ(Poll("print(1)\r"), "");
}

TEST_F(SerialLine, IsReadAndWrittenByScripts) {
    // No session has this number yet, so the text is dropped; it doesn't turn up in the output
    // below.
    server.WriteSerial(3, "nobody");
    server.OpenSerialSession(3, TelnetSessionClass::Mode::RawSerial);
    server.WriteSerial(3, "\x01go");
    EXPECT_EQ(Poll("answer"), "\x01go");
    // Reading takes what has been collected, so the second read is empty.
    EXPECT_EQ(server.ReadSerial(3), "answer");
    EXPECT_EQ(server.ReadSerial(3), "");
    server.CloseSerialSession(3);
    EXPECT_EQ(server.FindSerialSession(3), nullptr);
}

TEST_F(SerialLine, BelongsToAScriptThatHoldsItPlain) {
    luaSession = std::make_unique<LuaSessionClass>();
    server.OpenSerialSession(0, TelnetSessionClass::Mode::Text);
    Poll("");
    server.OpenSerialSession(3, TelnetSessionClass::Mode::RawSerial);
    // While the raw session is open the terminal gets none of the input, so there is neither echo
    // nor prompt.
    EXPECT_EQ(Poll("ERR 3\r") + Poll("API=1\r"), "") << "a device that is answered would answer again";
    EXPECT_EQ(server.ReadSerial(3), "ERR 3\rAPI=1\r");
    server.CloseSerialSession(3);
    // The terminal works again, and nil proves that "API=1" was never run as a script.
    EXPECT_EQ(Poll("print(API)\r"), "print(API)\r\nnil\r\nAPI>");
}

TEST_F(SerialLine, StaysWithQzmDevicesAfterASlowScript) {
    using namespace std::string_literals;
    HeldClock clock;
    server.OpenSerialSession(0, TelnetSessionClass::Mode::Text);
    server.OpenQzmSerialSession(2);
    // A session that uses the time up comes last in the next turn.
    apiPeers.handleQzmFrame = [&](std::string_view frame) {
        frames.emplace_back(frame);
        clock.Advance(std::chrono::milliseconds(10));
    };
    // Handling a frame uses up 10 ms while a terminal is open on the same line. The frames must
    // still reach their handler in all three turns, whichever session comes first.
    for (int count = 0; count < 3; ++count) Poll("\0\x11\x05yz"s);
    EXPECT_EQ(frames.size(), 3U);
}

TEST_F(SerialLine, CarriesQzmFrames) {
    using namespace std::string_literals;
    server.OpenQzmSerialSession(0);
    server.BroadcastQzm("nobody");
    server.OpenQzmSerialSession(2);
    const std::string frame = "\0\x11\x05yz"s;
    // The frame has five bytes, as its third one says. The second starts behind a false start,
    // "\0\x11" followed by another "\0\x11\x05", and is completed by the "ab" of the next poll.
    // Neither the junk nor 20000 stray bytes keep the following frame from being found.
    Poll("junk" + frame + "junk\0\x11"s + frame.substr(0, 3));
    Poll("ab" + std::string(20000, 'x') + frame);
    EXPECT_THAT(frames, ElementsAre(frame,
                                    "\0\x11\x05"
                                    "ab"s,
                                    frame));
    server.BroadcastQzm(frame);
    EXPECT_EQ(Poll(""), frame);
    server.CloseQzmSessions();
    server.BroadcastQzm(frame);
    EXPECT_EQ(Poll(frame), "");
}
