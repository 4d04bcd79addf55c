/*
 * Checks the DMX network protocols byte by byte, in both directions. Whole packets for the third
 * universe are built once as constants; the NetworkTest cases send and hear them through real
 * ports, and the Protocols cases hand them, whole or altered, straight to the parsers. Since the
 * same constants serve both sides, a change to one layout shows up in the sending and the reading
 * tests alike. The altered packets are made by replacing bytes at fixed offsets, so those offsets
 * hold only while the constants keep their layout.
 */
#include <gtest/gtest.h>

#include "Mutations.h"
#include "Support.h"
#include "outputs/NetworkTest.h"
#include "outputs/protocols/StreamingDeviceArtNetClass.h"
#include "outputs/protocols/StreamingDeviceColorKineticsClass.h"
#include "outputs/protocols/StreamingDeviceSecuresACN.h"
#include "outputs/protocols/StreamingDeviceShowNetClass.h"

namespace {
/// Blanks in the text are skipped.
QByteArray Hex(const char* hex) { return QByteArray::fromHex(hex); }
QByteArray Nulls(qsizetype count) { return QByteArray(count, '\0'); }
// Fills up with nulls to 512 channels, so "ff7f" gives two levels and 510 nulls.
QByteArray Universe(const char* begin) { return Hex(begin) + Nulls(universeSize - Hex(begin).size()); }

// Packets for the third universe of a device, where the first two channels are at full and at half.
const QByteArray levels = Universe("ff7f");
// The universe stands at byte 14 with its low byte first, the length at byte 16 with its high byte
// first: 0200 is 512. The levels begin at byte 18, which makes 530 bytes.
const QByteArray artNetPacket = "Art-Net" + Hex("00 0050 000e 00 00 0300 0200") + levels;
// Here the universe counts from 0, so the third is 02000000, low byte first, at byte 16. Byte 20
// is the start code and the levels begin at 21.
const QByteArray kiNetPacket = Hex("0401dc4a 0200 0101 00000000 ff000000 02000000 00") + levels + Nulls(3);
// The first channel, 0104, is 0x0401 or 1025 with its low byte first, and 0002 after it is 512
// channels. The packed levels lie between the offsets 0b00 and 1900, 11 and 25, which are 14
// bytes: two levels as they are, four runs of 127 nulls, and the last two nulls as they are.
const QByteArray showNetPacket = Hex("808f 00000000 0104000000000000 0002000000000000 0b00 1900 000000000000 0000 0000 "
                                     "9001") +
                                 "console1" + Hex("00 02ff7f ff00 ff00 ff00 ff00 02 0000");

// The lengths are fixed in the text: 26e, 258 and 20b are 622, 600 and 523 bytes, counted from
// bytes 16, 38 and 115 to the end of a 638-byte packet. The tail that a secured packet adds is not
// in them; only its size is told, in bytes 2 and 3. The 0201 before the start code is 513, the
// start code and 512 levels.
QByteArray MakeSacnPacket(const char* tailSize, const char* vector, const char* sender) {
    return Hex("0010") + Hex(tailSize) + "ASC-E1.17" + Hex("000000 726e") + Hex(vector) + Hex(sender) +
           Hex("7258 00000002") + "Universe 3" + Nulls(54) + Hex("64 0000 01 00 0003") +
           Hex("720b 02 a1 0000 0001 0201 00") + levels;
}
constexpr char thisConsole[] = "0123456789abcdef0123456789abcdef";
constexpr char otherConsole[] = "ffff456789abcdef0123456789abcdef";
const QByteArray sacnPacket = MakeSacnPacket("0000", "00000004", thisConsole);
// Tagged with the key "Secret", after the seventh start of the program.
const QByteArray securedPacket = MakeSacnPacket("001c", "42520001", thisConsole) +
                                 Hex("5bfcf0c6 02000007 00000000 951b562a331b889f96cb326a7087888c");

// The multicast group of sACN universe 3, whose number is the last two bytes of the address.
constexpr std::uint32_t thirdGroup = 0xEFFF0003;
}  // namespace

TEST_F(NetworkTest, SendsEachProtocolAsItsReceiversKnowIt) {
    securedSacnKey.Set("Secret");
    struct Case {
        ProtocolType type;
        std::uint16_t port;
        QByteArray packet;
    };
    // Levels run to 100000, so full becomes ff and half becomes 7f, with the fraction dropped.
    SetLevel(1, 100000);
    SetLevel(2, 50000);
    for (const Case& c : {Case{ProtocolType::ArtNet, 6454, artNetPacket},
                          {ProtocolType::KiNet, 6038, kiNetPacket},
                          {ProtocolType::ShowNet, 2501, showNetPacket},
                          {ProtocolType::Sacn, 5568, sacnPacket},
                          {ProtocolType::SecuredSacn, 5568, securedPacket}}) {
        // The listener is open before the route exists, so that it can't miss the first packet,
        // which is the one compared.
        Listener listener(c.port, {thirdGroup});
        // Outputs 1 to 512 go to channel 1025 onwards, and 2 * 512 + 1 is the first channel of the
        // third universe.
        Route(c.type, {1, 512, 1025});
        Tick();
        EXPECT_EQ(listener.Next().toHex(), c.packet.toHex()) << static_cast<int>(c.type);
        // Without a route the device may still send for a while. Ticking until the line is silent
        // keeps those packets from the next case, which matters most for the two sACN cases, as
        // they share a port.
        outputDevices->ClearAllRoutes();
        do Tick();
        while (!listener.Next(30).isEmpty());
    }
}

TEST_F(NetworkTest, HearsEachProtocol) {
    for (const auto& [type, port, packet] :
         {std::tuple(ProtocolType::ArtNet, 6454, artNetPacket),
          {ProtocolType::KiNet, 6038, kiNetPacket},
          {ProtocolType::ShowNet, 2501, showNetPacket},
          {ProtocolType::Sacn, 5568, MakeSacnPacket("0000", "00000004", otherConsole)}}) {
        // An input address has the protocol in its top byte and the channel, from 1, below.
        // Channel 1026 is the second one of the third universe, which the packets hold at 7f, or
        // 127.
        const std::uint32_t channel = static_cast<std::uint32_t>(type) << 24 | 1026;
        EXPECT_EQ(StreamingDevicesClass::ReadInputChannel(channel), std::nullopt);
        outputDevices->SetInputProtocol(type);
        // The packet is sent again on every try, since a datagram that comes before the console
        // listens is lost.
        EXPECT_TRUE(TickUntil([&, &port = port, &packet = packet] {
            const bool isMulticast = port == 5568;
            SendFromOutside(packet, isMulticast ? thirdGroup : broadcastAddress, static_cast<std::uint16_t>(port));
            return StreamingDevicesClass::ReadInputChannel(channel) == 127;
        })) << port;
    }
    // Every universe of sACN has a group of its own, and the system lets a socket join only twenty.
    const auto hears = [](std::uint32_t universe) {
        // Each universe is sent with its own number as its first level, so a level that came from
        // another universe doesn't pass. Universe 3 is read at channel 1025 and must give 3.
        return StreamingDevicesClass::ReadInputChannel(0x05000000 | ((universe - 1) * universeSize + 1)) == universe;
    };
    // Going on to 64 takes more groups than one socket can join, so the later universes arrive
    // only if the groups are spread over several sockets.
    for (std::uint16_t universe = 1; universe <= 64; ++universe) {
        SendFromOutside(MakeSacnPacket(universe, 0, QByteArray(1, static_cast<char>(universe))),
                        E131UniverseClass::GroupOf(universe), 5568);
        EXPECT_TRUE(TickUntil([&] { return hears(universe); })) << universe;
    }
}

TEST_F(NetworkTest, DoesNotTakeItsOwnBroadcastsForInput) {
    outputDevices->SetInputProtocol(ProtocolType::ArtNet);
    Route(ProtocolType::ArtNet, {1, 512, 1025});
    constexpr std::uint32_t channel = 0x04000000 | 1026;
    Listener listener(6454);
    for (int level = 0; level < 20; ++level) {
        // A new level for each tick gives the console something new to send. Waiting for the
        // listener makes sure that the broadcast was out before the input is read.
        SetLevel(2, level * 5000);
        Tick();
        listener.Next();
        EXPECT_EQ(StreamingDevicesClass::ReadInputChannel(channel), std::nullopt);
    }
    // The same kind of packet from another socket on this machine must still count, so a device
    // can't just drop whatever comes from its own address.
    EXPECT_TRUE(TickUntil([&] {
        SendFromOutside(artNetPacket, broadcastAddress, 6454);
        return StreamingDevicesClass::ReadInputChannel(channel) == 127;
    })) << "another program on this computer";
}

TEST_F(NetworkTest, SendsTheUniversesOfAHouseThatBeginsAtAHundredAndOne) {
    Listener listener(5568, {E131UniverseClass::GroupOf(101)});
    // 100 * 512 + 1 is channel 51201, the first one of universe 101.
    Route(ProtocolType::Sacn, {1, 512, 100 * universeSize + 1});
    SetLevel(1, 100000);
    Tick();
    const QByteArray datagram = listener.Next();
    const auto packet = ParseE131(datagram);
    ASSERT_TRUE(packet);
    EXPECT_EQ(packet->universe, 101);
    EXPECT_TRUE(packet->levels.startsWith('\xFF'));
}

TEST(Protocols, ReadWhatTheyHear) {
    struct Case {
        const char* name;
        ReceivedLevels (*parse)(QByteArrayView);
        QByteArray packet;
        // Counted from 0, so the third universe begins at 1024. A packet that is refused gives
        // channel 0 and no levels.
        std::int64_t channel;
        QByteArray levels;
    };
    // The length says 100 although 512 levels follow; the parser must go by the length.
    const QByteArray shortArtNet = QByteArray(artNetPacket).replace(16, 2, Hex("0064"));
    // This form has its universe at byte 12 and a head of 24 bytes, unlike the other KiNet packet.
    const QByteArray portOut = Hex("0401dc4a 0200 0801 00000000 02000000 0000000000000000") + levels;
    // The length 0003 and the first channel 00000200, or 512 counted from 0, have their high bytes
    // first. The levels begin at byte 66.
    const QByteArray plainShowNet = Hex("202f 000000000000 0003 0000 00000200") + Nulls(50) + "abc";
    // Two blocks, at channels 1025 and 1537 with four and three levels. The offsets 11, 13 and 16
    // bound their data: 8409 is four times a 9, and "abc" stands unpacked. The result joins both,
    // under the channel of the first.
    const QByteArray twoSlots = Hex("808f 00000000 0104 0106 0000 0000 0400 0300 0000 0000 0b00 0d00 1000 0000 0000") +
                                Nulls(15) + Hex("8409") + "abc";
    for (const Case& c : {
             Case{"Art-Net", ParseArtDmx, artNetPacket, 1024, levels},
             {"Art-Net, 100 channels", ParseArtDmx, shortArtNet, 1024, levels.first(100)},
             {"Art-Net, longer than it holds", ParseArtDmx, artNetPacket + "x", 1024, levels},
             {"Art-Net, 529 bytes", ParseArtDmx, artNetPacket.chopped(1), 0, {}},
             {"Art-Net, 513 channels", ParseArtDmx, QByteArray(artNetPacket + "x").replace(16, 2, Hex("0201")), 0, {}},
             {"Art-Net, universe 0", ParseArtDmx, QByteArray(artNetPacket).replace(14, 2, Hex("0000")), 0, {}},
             {"Art-Net, a poll", ParseArtDmx, QByteArray(artNetPacket).replace(8, 2, Hex("0020")), 0, {}},
             {"Art-Net, a later version", ParseArtDmx, QByteArray(artNetPacket).replace(11, 1, Hex("0f")), 0, {}},
             {"KiNet", ParseKiNet, kiNetPacket, 1024, levels},
             {"KiNet, three channels", ParseKiNet, kiNetPacket.first(24), 1024, levels.first(3)},
             {"KiNet, for a port", ParseKiNet, portOut, 1024, levels},
             {"KiNet, another start code", ParseKiNet, QByteArray(kiNetPacket).replace(20, 1, "x"), 0, {}},
             {"KiNet, far away", ParseKiNet, QByteArray(kiNetPacket).replace(16, 4, Hex("ffffffff")), 0xFFFFFFFFL * 512,
              levels},
             {"ShowNet", ParseShowNet, showNetPacket, 1024, levels},
             {"ShowNet, plain", ParseShowNet, plainShowNet, 512, "abc"},
             {"ShowNet, less than it says", ParseShowNet, plainShowNet.chopped(1), 0, {}},
             {"ShowNet, two slots", ParseShowNet, twoSlots, 1024, "\t\t\t\tabc"},
             {"ShowNet, its first slot bad", ParseShowNet, QByteArray(twoSlots).replace(14, 2, Hex("0500")), 1536,
              "abc"},
             {"ShowNet, its second slot cut", ParseShowNet, twoSlots.chopped(1), 1024, "\t\t\t\t"},
         }) {
        const ReceivedLevels received = c.parse(c.packet);
        EXPECT_EQ(received.levels.toHex(), c.levels.toHex()) << c.name;
        EXPECT_EQ(received.channel, c.channel) << c.name;
    }
}

TEST(Protocols, ReadSacn) {
    const auto packet = ParseE131(sacnPacket);
    ASSERT_TRUE(packet.has_value());
    EXPECT_EQ(packet->vector, E131Vector::Plain);
    EXPECT_EQ(packet->cid, QUuid("{01234567-89ab-cdef-0123-456789abcdef}"));
    EXPECT_EQ(packet->universe, 3);
    EXPECT_EQ(packet->startCode, 0);
    EXPECT_EQ(packet->levels, levels);
    // A count of 1 is the start code alone: a sound packet without levels. A count of 0, further
    // down, lacks even the start code and is refused.
    EXPECT_EQ(ParseE131(QByteArray(sacnPacket).replace(123, 2, Hex("0001")))->levels, "");
    EXPECT_EQ(ParseE131(securedPacket)->vector, E131Vector::Secured);
    struct Case {
        const char* name;
        int at;
        const char* bytes;
    };
    // Each case overwrites one field at its offset in the 638-byte packet. 0202 claims 514 values
    // where 513 are there.
    for (const Case& c : {Case{"preamble", 0, "0011"},
                          {"tail of a plain packet", 2, "001c"},
                          {"identifier", 4, "00"},
                          {"kind", 18, "00000005"},
                          {"framing", 40, "00000001"},
                          {"property", 117, "03"},
                          {"address type", 118, "a2"},
                          {"first address", 119, "0001"},
                          {"increment", 121, "0002"},
                          {"no values", 123, "0000"},
                          {"more values than there are", 123, "0202"}}) {
        const QByteArray bytes = Hex(c.bytes);
        EXPECT_FALSE(ParseE131(QByteArray(sacnPacket).replace(c.at, bytes.size(), bytes))) << c.name;
    }
}

TEST(Protocols, KnowWhoHoldsTheKey) {
    securedSacnKey.Set("Secret");
    const SecuredSacnKey::Bytes key = securedSacnKey.Get();
    EXPECT_TRUE(VerifyTag(securedPacket, key));
    // One bit is turned in the first byte, in the first and the last level, at the end of the
    // counting bytes and at the end of the tag. The tag must therefore cover head, levels and
    // tail.
    for (const qsizetype at : {0, 126, 637, 649, 665}) {
        QByteArray changed = securedPacket;
        changed[at] = static_cast<char>(changed[at] ^ 1);
        EXPECT_FALSE(VerifyTag(changed, key)) << at;
    }
    EXPECT_FALSE(VerifyTag("short", key));
    // A key of 40 bytes must come out the same as one of its first 32.
    securedSacnKey.Set(QByteArray(40, 'k'));
    EXPECT_FALSE(VerifyTag(securedPacket, securedSacnKey.Get()));
    const SecuredSacnKey::Bytes longKey = securedSacnKey.Get();
    securedSacnKey.Set(QByteArray(32, 'k'));
    EXPECT_EQ(securedSacnKey.Get(), longKey);
    securedSacnKey.Set({});
}

TEST(Protocols, ShowNetPacksRuns) {
    struct Case {
        QByteArray levels;
        const char* code;
    };
    // A byte below 80 tells how many plain levels follow; 80 plus a number repeats the next level
    // that often, at most 127 times. So 512 nulls are four runs of 127 and one of 4. Two equal
    // levels stay plain, as a run starts to pay at three.
    for (const Case& c : {Case{Nulls(512), "ff00 ff00 ff00 ff00 8400"},
                          {Hex("010203"), "03 010203"},
                          {Hex("0505"), "02 0505"},
                          {Hex("070707"), "8307"},
                          {Hex("0101010102"), "8401 01 02"},
                          {QByteArray(130, '\t'), "ff09 8309"},
                          {"", ""}}) {
        EXPECT_EQ(Compress(c.levels).toHex(), Hex(c.code).toHex());
        EXPECT_EQ(Decompress(Hex(c.code), c.levels.size()), c.levels);
    }
    QByteArray mixed;
    // Runs of three ones alternate with four changing levels, which makes the packer switch
    // between its two forms all the time.
    for (int i = 0; i < 1024; ++i) mixed += static_cast<char>(i % 7 < 3 ? 1 : i);
    EXPECT_EQ(Decompress(Compress(mixed), 1024), mixed);
    // The second argument is a limit: unpacking stops there although more data follow.
    EXPECT_EQ(Decompress(Compress(mixed), 100), mixed.first(100));
}

TEST(Protocols, StandAnyPacket) {
    const QByteArrayList sound = {artNetPacket, kiNetPacket,   showNetPacket,
                                  sacnPacket,   securedPacket, Hex("202f") + Nulls(1088)};
    DmxInput input(64);
    // The results aren't compared. What counts is that the parsers, the input and the tag check
    // come back from every damaged packet.
    FeedMutations(sound, 20000, [&](QByteArrayView packet) {
        for (const auto parse : {ParseArtDmx, ParseKiNet, ParseShowNet}) input.Store(parse(packet));
        if (const auto e131 = ParseE131(packet)) ParseCueSync(cueSyncStartCode, e131->levels);
        ParseCueSync(cueSyncStartCode, packet);
        VerifyTag(packet, {});
    });
}
