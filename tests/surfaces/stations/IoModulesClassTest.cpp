/*
 * Runs IoModulesClass against a small module that answers on a local socket, and checks how points
 * and show variables follow each other. Talk drives everything in one thread: a tick of the show,
 * then ten turns in which the client's Service and the module's Serve alternate. The module
 * records each request in hex and can be told to misbehave through its manner, so a case sets
 * manner and points, lets time pass and then compares variables, requests and the number of
 * connections. Patch text binds a page to the module.
 */
#include <netinet/in.h>
#include <netinet/tcp.h>

#include <thread>

#include "AutomatedShow.h"
#include "core/Bytes.h"
#include "surfaces/stations/IoModulesClass.h"

namespace {
/// Stands in for an I/O module whose points 2 and 40 are outputs. It answers only when the test lets it.
class StandInModule {
  public:
    enum class Manner { Good, Dribbling, Hanging, Nonsense, WrongLabel, Errors, Gone };

    void Serve() {
        if (TcpSocketClass client = listener_.Accept(); client.IsOpen()) {
            client_ = std::move(client);
            const int on = 1;
            // Without this the kernel may hold back small pieces and join them, and the dribbled
            // answers would no longer arrive in parts.
            setsockopt(client_.descriptor(), IPPROTO_TCP, TCP_NODELAY, &on, sizeof(on));
            // The rest of an answer belongs to the old connection and must not open the new one.
            unsent_.clear();
            ++connections;
        }
        if (manner == Manner::Gone) return client_.Close();
        char request[64];
        if (const long size = client_.Read(request); size > 0) Answer(QByteArrayView(request, size));
        // Seven bytes a turn split every header, so the client has to gather an answer over
        // several reads.
        const qsizetype count = manner == Manner::Dribbling ? std::min<qsizetype>(7, unsent_.size()) : unsent_.size();
        if (count > 0) client_.Write(unsent_.left(count).toStdString());
        unsent_.remove(0, count);
    }

    Manner manner = Manner::Good;
    int silentFromPoint = 65;  ///< whose configuration it doesn't tell
    IoPoints points;
    int connections = 0;
    QByteArrayList requests;  ///< in hex

  private:
    void Answer(QByteArrayView request) {
        // Recorded before any manner or silence applies, so unanswered requests count too.
        requests += request.toByteArray().toHex();
        if (manner == Manner::Hanging) return;
        ByteReader reader(request);
        const auto head = reader.Big<std::uint32_t>();
        const auto address = static_cast<std::uint32_t>(reader.Skip(4) ? reader.Big<std::uint32_t>() : 0);
        const int length = reader.Big<std::uint32_t>() >> 16;
        // Head 00000c50 holds type 5 in its second lowest digit and the label in the byte 0c. The
        // answer repeats the label and has type 7, thus 00000c70; a request of type 0 is answered
        // with type 2.
        const std::uint32_t type = head >> 4 & 15;
        // A point's configuration lies 64 bytes after that of the point before. The default of 65
        // is one past the last point, so nothing is silent; 57 silences the last eight.
        if (address >= 0xF0C00000 + 64U * static_cast<std::uint32_t>(silentFromPoint - 1)) return;
        ByteWriter response;
        response.Big((head & 0xFF00) + (manner == Manner::WrongLabel ? 0x400 : 0) + ((type < 4 ? 2 : type + 2) << 4));
        response.Big<std::uint64_t>(manner == Manner::Errors ? 7ULL << 44 : 0);
        if (type == 4) response.Big<std::uint32_t>(1);
        if (type == 5) {
            const bool isOutput = address == 0xF0C00000 + 1 * 64 || address == 0xF0C00000 + 39 * 64;
            response.Big(static_cast<std::uint32_t>(length) << 16);
            response.Big<std::uint64_t>(address == 0xF0400000 ? points.to_ullong() : isOutput ? 0x180 : 0x100);
            // The first 8 bytes of content are written above; a request for 44 bytes gets 36 zeros
            // after them.
            response.Zeros(length - 8);
        }
        if (address == 0xF0500000) {
            // The content is two masks of 64 bits, first the points to switch on, then those to
            // switch off. A point in both ends up off.
            points |= reader.Big<std::uint64_t>();
            points &= ~reader.Big<std::uint64_t>();
        }
        unsent_ += manner == Manner::Nonsense ? QByteArray(3000, '\x7F') : response.bytes();
    }

    TcpSocketClass listener_ = TcpSocketClass::Listen(2001);
    TcpSocketClass client_;
    QByteArray unsent_;
};
using Manner = StandInModule::Manner;

/// The test takes the network thread's turns.
class IoModules : public AutomatedShow {
  protected:
    IoModules() {
        ioModules = &modules_;
        // Ties variable 4 to point 40, which is bit 39 of the points.
        Variable(4).SetMatchList("40");
        page->SetPatchText("O22:127.0.0.1");
    }
    // The show must lose its pointer before modules_ is destroyed, which happens after this body.
    ~IoModules() override { ioModules = nullptr; }

    void Talk(std::chrono::milliseconds time) {
        // Ends only because Tick moves the engine time forward.
        for (const EngineTime end = GetEngineTimeMs() + time; GetEngineTimeMs() < end;) {
            Tick();
            for (int turn = 0; turn < 10; ++turn) {
                modules_.Service(GetEngineTimeMs());
                std::this_thread::yield();
                module.Serve();
            }
        }
    }
    auto CountRequests(const char* address) const {
        // The address is bytes 8 to 11 of a request, so digits 16 to 23, and has to be given in
        // small letters.
        return std::ranges::count_if(module.requests, [&](const QByteArray& hex) { return hex.mid(16, 8) == address; });
    }

    StandInModule module;

  private:
    IoModulesClass modules_;
};
}  // namespace

TEST_F(IoModules, AreGreetedAndConfiguredOnceForAllTheirPages) {
    variablePagePool->CreatePage("More")->SetPatchText("O22 127.0.0.1,O22:no address");
    Talk(1s);
    EXPECT_EQ(module.connections, 1);
    ASSERT_GT(module.requests.size(), 66);
    EXPECT_THAT(module.requests.first(3),
                testing::ElementsAre("000004400000fffff0300004", "000008000001fffff038000000000001",
                                     "00000c500000fffff0c00000002c0000"));
    // Two greetings and 64 configurations make 66 requests, so index 65 is point 64 at offset 63 *
    // 64 = 0xfc0, and the reading of the points begins at index 66. Labels rise by 4 and wrap at a
    // byte: the 66th is 264, which leaves 08.
    EXPECT_EQ(module.requests[65], "000008500000fffff0c00fc0002c0000");
    EXPECT_EQ(module.requests[66], "00000c500000fffff040000000200000");
    EXPECT_LE(CountRequests("f0400000"), 10);
}

TEST_F(IoModules, SetVariablesAndFollowThem) {
    module.manner = Manner::Dribbling;
    module.points = 0b011;
    Talk(3s);
    EXPECT_EQ(Variable(1).value, "1");
    EXPECT_EQ(Variable(2).value, "") << "an output sets nothing";
    // Point 2 is an output that was on, and its variable is empty, so the client has switched it
    // off. That is the first of the two writes counted below; point 40 is the second.
    EXPECT_EQ(module.points, 0b001);
    module.points = 0b100;
    Variable(4).SetValue("75");
    Talk(500ms);
    EXPECT_EQ(Variable(1).value + Variable(3).value, "01");
    EXPECT_EQ(module.points, 1ULL << 39 | 0b100);
    EXPECT_EQ(CountRequests("f0500000"), 2) << "only when something differs";

    page->SetPatchText("");
    module.points.reset();
    Talk(500ms);
    // The page is no longer bound, so the variable keeps its last value though the contact has
    // opened.
    EXPECT_EQ(Variable(3).value, "1");
}

TEST_F(IoModules, BringMemoriesToFullByTheirContacts) {
    page->SetPatchText("O22:127.0.0.1,Stage");
    module.points = 0b100;
    Talk(3s);
    EXPECT_EQ(Level(2), 100);
}

TEST_F(IoModules, ThatFailChangeNothingAndAreConnectedAnew) {
    Talk(1s);
    for (const Manner manner : {Manner::Hanging, Manner::Nonsense, Manner::WrongLabel, Manner::Errors, Manner::Gone}) {
        const int connections = module.connections;
        module.manner = manner;
        module.requests.clear();
        // Gives the client a change to miss, which tells a variable left alone from one that was
        // read again.
        module.points.flip(0);
        Talk(4s);
        EXPECT_NE(Variable(1).numericValue, module.points[0]) << static_cast<int>(manner);
        EXPECT_LE(CountRequests("f030000c"), CountRequests("f0400000"));
        Talk(1500ms);
        module.manner = Manner::Good;
        Talk(6s);
        EXPECT_GT(module.connections, connections);
        EXPECT_EQ(Variable(1).numericValue, module.points[0]) << static_cast<int>(manner);
        // Binding anew starts the attempts afresh, so that the failures of one manner don't
        // lengthen the wait in the next.
        page->SetPatchText("");
        Tick();
        page->SetPatchText("O22:127.0.0.1");
        Talk(1s);
    }
}

TEST_F(IoModules, ThatDoNotTellOfManyPointsServeTheOthers) {
    module.silentFromPoint = 57;  // a second of waiting for each
    module.points = 1;
    // Eight silent points at a second each still fit into the ten seconds, and the connection has
    // to survive them.
    Talk(10s);
    EXPECT_EQ(Variable(1).value, "1");
    EXPECT_EQ(module.connections, 1);
}

TEST_F(IoModules, MayFailAgainAfterAMinuteOfGoodService) {
    Talk(1s);
    // Seven failures are more than the six attempts after which the client slows down, so the last
    // second only suffices if good service wipes out the earlier ones.
    for (int failure = 0; failure < 7; ++failure) {
        module.manner = Manner::Gone;
        Talk(6s);
        module.manner = Manner::Good;
        Talk(75s);
    }
    module.points.flip(0);
    Talk(1s);
    EXPECT_EQ(Variable(1).value, "1");
}

TEST_F(IoModules, ThatDoNotAnswerAreTriedOnceAMinuteAfterAWhile) {
    module.manner = Manner::Hanging;
    Talk(80s);
    EXPECT_EQ(module.connections, 6);
    page->SetPatchText("O22:127.0.0.1");
    Talk(1s);
    EXPECT_EQ(module.connections, 7) << "at once when they are bound again";
    Talk(100s);
    // The attempt at the binding and five more make six again, as in the first 80 seconds.
    EXPECT_EQ(module.connections, 12);
    module.manner = Manner::Good;
    module.points = 1;
    Talk(60s);
    EXPECT_EQ(Variable(1).value, "1");
}
