/*
 * Tests how stations ask for attribute values over TCP and are then kept up to date. Real sockets
 * come first: a request goes out, the engine ticks, and the subscriber gathers the records sent
 * back to it. The client class is then driven without a socket, its input through Take and its
 * output through unsent and MarkSent.
 */
#include <gmock/gmock.h>

#include <QDataStream>
#include <QTcpSocket>

#include "Mutations.h"
#include "NetworkedConsole.h"
#include "playback/looks/LookPageClass.h"
#include "surfaces/stations/SystemStateProtocolClass.h"

namespace {
QByteArray Hex(const char* hex) { return QByteArray::fromHex(hex); }
// A frame is a magic word, the length of its body (0x0c, so 12 bytes) and the body, all
// big-endian. This body asks for fixtures 2 to 3. The last word also selects: with 4 instead of 1,
// ofColours is told nothing about intensities.
const QByteArray fixturesTwoToThree = Hex("feed0000 0000000c 00000002 00000003 00000001");

/// A station that follows the console's state.
struct Subscriber : QTcpSocket {
    explicit Subscriber(const QByteArray& request) {
        connectToHost("127.0.0.1", 3799);
        EXPECT_TRUE(waitForConnected());
        write(request);
    }
    /// Every value that it has been told, by the number of the fixture.
    QMap<quint32, QList<qint32>>& Values() {
        // Eight bytes are the magic word and the length. A frame that has come only in part is
        // rolled back by the transaction and read again at the next call.
        for (QDataStream stream(this); bytesAvailable() >= 8;) {
            quint32 magic = 0;
            QByteArray body;
            stream.startTransaction();
            stream >> magic >> body;
            if (!stream.commitTransaction()) break;
            EXPECT_EQ(magic, 0xFEED0000);
            for (QDataStream records(body); !records.atEnd();) {
                quint32 attribute = 0, flags = 0;
                qint32 value = 0;
                records >> attribute >> value >> flags;
                values[attribute & 0xFFFFF] += value;
            }
        }
        return values;
    }
    QMap<quint32, QList<qint32>> values;
};

struct StationStateTest : NetworkedConsole {
    StationStateTest() { StartNetwork(StartStationState); }
};

std::vector<AttributeState> Dimmers(std::size_t count) {
    return std::vector<AttributeState>(count, {Handle::Attribute(intensityId, 2), 500, 7, 1});
}
}  // namespace

TEST_F(StationStateTest, ASubscriberGetsTheStateAndFollowsAFade) {
    Subscriber silent({});
    Subscriber ofColours(Hex("feed0000 0000000c 00000001 00000064 00000004"));
    Subscriber station(fixturesTwoToThree);
    ASSERT_TRUE(TickUntil([&] { return station.Values().size() == 2; }));

    LookClass& look = *lookPagePool->CreateList("Stage")->FindOrCreateItem(1000);
    look.SetType(LookType::Additive);
    // Fixture 1 fades too but lies outside the range asked for, so it must not turn up among the
    // keys.
    for (const std::uint32_t fixture : {1, 2})
        look.values.AddToRanges(Handle::Attribute(intensityId, fixture).value(), 100000);
    look.FadeLevel(100000, 1000);
    ASSERT_TRUE(TickUntil([&] { return station.Values()[2].last() == 100000; }));
    EXPECT_GT(station.Values()[2].size(), 10);
    EXPECT_TRUE(std::ranges::is_sorted(station.Values()[2]));
    EXPECT_THAT(station.Values().keys(), testing::ElementsAre(2, 3));
    EXPECT_EQ(silent.bytesAvailable() + ofColours.bytesAvailable(), 0);

    const qsizetype told = station.Values()[2].size();
    NewShow();
    ASSERT_TRUE(TickUntil([&] { return station.Values()[2].size() > told; }));
    EXPECT_EQ(station.Values()[2].last(), 0) << "the light went with its show";

    station.write("GET / HTTP/1.0\r\n");
    EXPECT_TRUE(WaitFor([&] { return station.state() == QAbstractSocket::UnconnectedState; }));
}

TEST(SystemStateClientClass, ReadsFramesHoweverTheyAreCut) {
    SystemStateClientClass client;
    // The frames with bodies of 8 and 0 bytes are no requests, yet Take accepts them. The wish
    // appears only with the last byte of the third frame.
    const QByteArray bytes = Hex("feed0000 00000008 0102030405060708  feed0000 00000000") + fixturesTwoToThree;
    for (const char byte : bytes) {
        EXPECT_FALSE(client.TakeRefreshWish());
        EXPECT_TRUE(client.Take({&byte, 1}));
    }
    EXPECT_TRUE(client.TakeRefreshWish());

    client.QueueUpdates(Dimmers(300));
    const QByteArray record = Hex("81c00002 000001f4 00000007");
    // A frame holds at most 125 records of 12 bytes, 1500 or 0x5dc in all, so 300 records go out
    // as 125, 125 and 50.
    const QByteArray full = Hex("feed0000 000005dc") + record.repeated(125);
    EXPECT_EQ(QByteArrayView(client.unsent()).toByteArray(),
              full + full + Hex("feed0000 00000258") + record.repeated(50));
}

TEST(SystemStateClientClass, OneThatNeverReadsCostsBoundedMemoryAndCatchesUp) {
    SystemStateClientClass client;
    client.Take(fixturesTwoToThree);
    client.TakeRefreshWish();
    for (int tick = 0; tick < 1000; ++tick) client.QueueUpdates(Dimmers(1000));
    // Each tick asks for 8 frames of 1508 bytes, about 12 MB over the whole loop, so most updates
    // must be left out. The refresh wish that comes up after sending makes good for them.
    EXPECT_LT(client.unsent().size(), 1100000U);
    EXPECT_FALSE(client.TakeRefreshWish());
    client.MarkSent(std::ssize(client.unsent()));
    EXPECT_TRUE(client.TakeRefreshWish());
    client.QueueUpdates(Dimmers(1));
    EXPECT_EQ(client.unsent().size(), 20U);
}

TEST(SystemStateClientClass, StandsAnyBytes) {
    FeedMutations({fixturesTwoToThree, Hex("feed0000 00000002 0102") + fixturesTwoToThree}, 5000,
                  [](QByteArrayView bytes) {
                      SystemStateClientClass client;
                      if (client.Take(bytes)) client.Take(bytes);
                      client.QueueUpdates(Dimmers(2));
                      // Both records in one frame take 8 + 2 * 12 bytes.
                      EXPECT_LE(client.unsent().size(), 32U);
                  });
}
