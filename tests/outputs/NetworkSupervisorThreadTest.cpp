/*
 * Runs the engine tick and the network thread and listens to the packets that leave. A test
 * typically sets routes and levels, ticks, and compares the next packet as a short text from
 * Describe(), whose sequence numbers show that none was missed or sent too many. Input goes the
 * other way, through SendFromOutside() to the console. The last tests plug networks in and out and
 * check by which of them the light leaves.
 */
#include <gmock/gmock.h>

#include "PluggedNetwork.h"
#include "Support.h"
#include "WaitFor.h"
#include "core/OutgoingGate.h"
#include "outputs/NetworkTest.h"

using namespace std::chrono_literals;
using testing::ElementsAre;

namespace {
constexpr std::uint32_t GroupOf(std::uint16_t universe) { return E131UniverseClass::GroupOf(universe); }

/// A packet of sACN, as "universe: sequence number, first level", or "universe: sequence number, first priority!".
std::string Describe(const QByteArray& packet) {
    const auto parsed = ParseE131(packet);
    if (!parsed) return packet.isEmpty() ? "nothing" : "no sACN";
    // Byte 111 of an sACN packet is its sequence number. Start code 0xDD means that the bytes are
    // priorities of single channels instead of levels.
    return QString("%1: %2, %3%4")
        .arg(parsed->universe)
        .arg(static_cast<std::uint8_t>(packet[111]))
        .arg(static_cast<std::uint8_t>(parsed->levels[0]))
        .arg(parsed->startCode == 0xDD ? "!" : "")
        .toStdString();
}
}  // namespace

TEST_F(NetworkTest, RepeatsTheLastLevelsWhileTheEngineIsBusy) {
    Listener listener(5568, {GroupOf(1)});
    Route(ProtocolType::Sacn, {1, 512, 1});
    SetLevel(1, 100000);
    Tick();
    EXPECT_EQ(Describe(listener.Next()), "1: 1, 255");
    const EngineTime start = GetEngineTimeMs();
    EXPECT_EQ(Describe(listener.Next()), "1: 2, 255");
    EXPECT_NEAR(static_cast<double>((GetEngineTimeMs() - start).count()), 800, 150);
    // Another show opens.
    outputDevices.reset();
    // The network thread goes on repeating the last levels by itself while there are no
    // outputDevices at all.
    EXPECT_EQ(Describe(listener.Next()), "1: 3, 255");
    outputDevices = std::make_unique<StreamingDevicesClass>();
    Tick();
    // A universe that has lost its route gets three dark packets, one with each tick, and then
    // nothing.
    for (const char* packet : {"1: 4, 0", "1: 5, 0", "1: 6, 0"}) {
        EXPECT_EQ(Describe(listener.Next()), packet) << "nothing goes there now";
        Tick();
    }
    // A second is longer than the 800 ms between repeats, so a universe that was still kept alive
    // would be heard.
    EXPECT_EQ(Describe(listener.Next(1000)), "nothing");
}

TEST_F(NetworkTest, TheOutputsCanBeSwitchedOff) {
    Listener listener(5568, {GroupOf(1)});
    Route(ProtocolType::Sacn, {1, 512, 1});
    SetLevel(1, 100000);
    Tick();
    listener.Next();
    outputsEnabled = false;
    Tick();
    EXPECT_EQ(Describe(listener.Next()), "1: 2, 255") << "the last levels, once more";
    SetLevel(1, 50000);
    Tick();
    EXPECT_EQ(Describe(listener.Next(900)), "nothing");
    outputsEnabled = true;
    backupFollowerFlag = true;
    Tick();
    EXPECT_EQ(Describe(listener.Next(100)), "nothing");
    backupFollowerFlag = false;
    Tick();
    // The numbers go on from 2, as nothing was sent meanwhile. Half of 255 is cut to 127.
    EXPECT_EQ(Describe(listener.Next()), "1: 3, 127");
    networkThread->RepeatAll();
    EXPECT_EQ(Describe(listener.Next(100)), "1: 4, 127");

    outputsEnabled = false;
    Tick();
    // Takes packet 5, the last levels once more, without comparing it.
    listener.Next();
    outputDevices->ClearAllRoutes();
    Tick();
    outputsEnabled = true;
    Tick();
    EXPECT_EQ(Describe(listener.Next()), "1: 6, 0") << "the route went away meanwhile";
}

TEST_F(NetworkTest, LightThatMovesToUniversesFarAwayLeavesTheOldOnesDark) {
    Listener listener(5568, {GroupOf(1), GroupOf(2), GroupOf(63999)});
    SetLevel(1, 100000);
    Route(ProtocolType::Sacn, {1, 512, 1});
    Route(ProtocolType::Sacn, {1, 512, 513});
    Tick();
    EXPECT_EQ(Describe(listener.Next()), "1: 1, 255");
    EXPECT_EQ(Describe(listener.Next()), "2: 1, 255");
    outputDevices->ClearAllRoutes();
    Route(ProtocolType::Sacn, {1, 512, 513});
    // A universe has 512 addresses, so this is the first one of universe 63999.
    Route(ProtocolType::Sacn, {1, 512, 63998 * universeSize + 1});
    Tick();
    std::vector<std::string> packets;
    for (int i = 0; i < 5; ++i) {
        packets.push_back(Describe(listener.Next()));
        Tick();
    }
    // Universe 1 goes dark three times. Universe 2 is routed again before the tick and goes on
    // with number 2, without a dark packet between. The order among universes is left open.
    EXPECT_THAT(packets, testing::UnorderedElementsAre("1: 2, 0", "1: 3, 0", "1: 4, 0", "2: 2, 255", "63999: 1, 255"));
}

TEST_F(NetworkTest, OutputsCanHavePrioritiesOfTheirOwn) {
    Listener listener(5568, {GroupOf(1)});
    Route(ProtocolType::Sacn, {1, 10, 1});
    Tick();
    EXPECT_EQ(Describe(listener.Next()), "1: 1, 0");
    outputDevices->SetOutputPriority(1, 150);
    Tick();
    const QByteArray packet = listener.Next();
    EXPECT_EQ(Describe(packet), "1: 2, 150!") << "numbered with the levels of the universe";
    // Channel values begin at byte 126, after the start code: 127 is channel 2, and 136 is channel
    // 11, the first beyond the ten routed.
    EXPECT_EQ(packet[127], 100) << "the console's, for the other outputs";
    EXPECT_EQ(packet[136], 0) << "for channels that it doesn't send";
    sacnPriority = 120;
    Tick();
    const QByteArray changed = listener.Next();
    // Byte 108 is the priority of the whole packet. It follows the setting, and so do the channels
    // without a priority of their own.
    EXPECT_EQ(changed[108], 120);
    EXPECT_EQ(changed[127], 120);
    // The setting is global and would otherwise reach later tests.
    sacnPriority = 100;
}

TEST_F(NetworkTest, OutputsAndFixturesFollowInputs) {
    HeldClock clock;
    constexpr std::uint32_t input = 0x05000001;
    const auto send = [](int level) {
        SendFromOutside(MakeSacnPacket(1, 0, QByteArray(1, static_cast<char>(level))), GroupOf(1), 5568);
    };
    // ChangeOutput() counts from 1 and GetOutputValue() from 0, so 5 here and 4 below mean the
    // same output.
    outputDevices->ChangeOutput(5, [](OutputEntry& entry) { entry.inputAddress = input; });
    fixturePool->GetFixture(7)->inputChannel = input;
    outputDevices->RebuildInputAttributeTable();
    // Sends anew before each tick, because the first packets can come before the console listens
    // to that universe.
    EXPECT_TRUE(TickUntil([&] {
        send(200);
        return outputDevices->GetOutputValue(4) == 200;
    }));
    send(100);
    EXPECT_TRUE(TickUntil([] { return outputDevices->GetOutputValue(4) == 100; }));
    Tick();
    // 100 of 255 is 39.215 percent, in thousandths and cut off.
    EXPECT_EQ(fixturePool->GetFixture(7)->inputLevel, 39215);

    // An input holds its last level for 6000 ms without packets and is let go a millisecond later,
    // which counts as new input for a single tick.
    clock.Advance(6000ms);
    Tick();
    EXPECT_EQ(outputDevices->GetOutputValue(4), 100);
    clock.Advance(1ms);
    Tick();
    EXPECT_TRUE(outputDevices->HasNewInput());
    EXPECT_EQ(outputDevices->GetOutputValue(4), 0);
    EXPECT_EQ(fixturePool->GetFixture(7)->inputLevel, 0);
    Tick();
    EXPECT_FALSE(outputDevices->HasNewInput());

    outputDevices->ChangeOutput(5, [](OutputEntry& entry) { entry.inputAddress = 0; });
    SetLevel(5, 100000);
    Tick();
    EXPECT_EQ(outputDevices->GetOutputValue(4), 255);
}

TEST_F(NetworkTest, CuesAreInStepOnAllConsoles) {
    Listener listener(5568, {GroupOf(cueSyncUniverse)});
    networkThread->BroadcastCueSync({12500, "Bühne"});
    const QByteArray sentPacket = listener.Next();
    const auto sent = ParseE131(sentPacket);
    ASSERT_TRUE(sent.has_value());
    // The message is "KX", a byte 1, the cue number in four bytes with the highest first, 0x30D4
    // being 12500, and the list's name in UTF-8, where "Bühne" takes six: 13 bytes in all.
    EXPECT_EQ(sent->levels.first(13), "KX" + QByteArray::fromHex("01 000030d4") + "Bühne");
    EXPECT_THAT(receivedCueSyncs.Take(), testing::IsEmpty()) << "it was our own";
    // The same comes by plain and by secured sACN.
    const QByteArray packet = MakeSacnPacket(cueSyncUniverse, cueSyncStartCode, sent->levels.toByteArray());
    // Two copies of one message must give a single cue, or it would be run twice.
    for (int i = 0; i < 2; ++i) SendFromOutside(packet, GroupOf(cueSyncUniverse), 5568);
    std::vector<CueSync> received;
    // Without a tick, which would take it first.
    EXPECT_TRUE(QTest::qWaitFor([&] {
        received = receivedCueSyncs.Take();
        return !received.empty();
    }));
    EXPECT_THAT(received, ElementsAre(CueSync{12500, "Bühne"}));
    // A cue that came in by show control leads the others; one that came by cue sync, or on a stand-by, doesn't.
    listener.Clear();
    // Waits long for a packet that has to come, but only briefly where silence is expected.
    const auto expectTold = [&](int cue, bool isTold) {
        networkThread->BroadcastCueSync({cue, "Bühne"});
        EXPECT_EQ(!listener.Next(isTold ? 2000 : 100).isEmpty(), isTold) << cue;
        listener.Clear();  // it leaves by both kinds of sACN
    };
    outgoingGate.Obey(CueLink::ShowControl, [&] { expectTold(1, true); });
    outgoingGate.Obey(CueLink::CueSync, [&] { expectTold(2, false); });
    backupFollowerFlag = true;
    expectTold(3, false);
    backupFollowerFlag = false;
    expectTold(4, true);

    // A message cut off at 24 bytes, a foreign start code and another third byte are refused,
    // while a name of 300 characters is shortened to 256.
    EXPECT_FALSE(ParseCueSync(cueSyncStartCode, MakeCueSync({1, "x"}).first(24)));
    EXPECT_FALSE(ParseCueSync(0, MakeCueSync({1, "x"})));
    EXPECT_FALSE(ParseCueSync(cueSyncStartCode, MakeCueSync({1, "x"}).replace(2, 1, "\x02")));
    EXPECT_EQ(ParseCueSync(cueSyncStartCode, MakeCueSync({1, QString(300, 'x')}))->listName.size(), 256);
}

TEST_F(NetworkTest, LightLeavesByTheChosenNetworkAlone) {
    // The thread made by NetworkTest has to go first, as the new one is to start with these
    // settings.
    networkThread.reset();
    SetMachineSetting("BindNicName", "stage0");
    SetMachineSetting("BindNicAddress", "10.0.0.1");
    networkThread = std::make_unique<NetworkSupervisorThread>();
    networkThread->Start();
    Route(ProtocolType::Sacn, {1, 512, 1});
    Route(ProtocolType::ArtNet, {1, 512, 1});
    Tick();
    // The console was switched on before the network was.
    const PluggedNetwork office("office0", "192.168.1.5");
    const PluggedNetwork stage("stage0", "10.0.0.1");
    // Cleared before the test can be skipped, so that the settings don't reach other tests.
    for (const char* key : {"BindNicName", "BindNicAddress"}) SetMachineSetting(key, {});
    if (!stage.IsPlugged()) GTEST_SKIP() << "no right to plug a network in";
    EXPECT_TRUE(stage.Carries(5568, 3000));
    EXPECT_TRUE(stage.Carries(6454, 3000));
    // What left there while it was the only one doesn't count.
    while (office.Carries(5568, 1) || office.Carries(6454, 1)) continue;
    EXPECT_FALSE(office.Carries(5568, 100));
    EXPECT_FALSE(office.Carries(6454, 100));
}

TEST_F(NetworkTest, LightStaysWithItsNetworkWhenOthersTurnUp) {
    networkThread.reset();
    // Optional, so that the network can be taken away and plugged in again within the test.
    std::optional<PluggedNetwork> stage(std::in_place, "stage0", "10.0.0.1", true);
    if (!stage->IsPlugged()) GTEST_SKIP() << "no right to plug a network in";
    networkThread = std::make_unique<NetworkSupervisorThread>();
    networkThread->Start();
    Route(ProtocolType::Sacn, {1, 512, 1});
    Tick();
    ASSERT_TRUE(stage->Carries(5568, 3000));
    const PluggedNetwork office("office0", "192.168.1.5", true);
    EXPECT_FALSE(office.Carries(5568, 2000));
    stage.reset();
    EXPECT_TRUE(office.Carries(5568, 3000)) << "there is no other";
    stage.emplace("stage0", "10.0.0.1");
    EXPECT_TRUE(stage->Carries(5568, 3000)) << "it was only switched off for a while";
}

TEST_F(NetworkTest, LightFindsTheStageOfFormerDaysWhenItComesLate) {
    networkThread.reset();
    AddLastingNetwork("stage0");
    // The stage has no address at first, so the light leaves by the office until the address
    // comes.
    const PluggedNetwork stage("stage0", "0.0.0.0");
    if (!stage.IsPlugged()) GTEST_SKIP() << "no right to plug a network in";
    const PluggedNetwork office("office0", "192.168.1.5", true);
    networkThread = std::make_unique<NetworkSupervisorThread>();
    networkThread->Start();
    Route(ProtocolType::Sacn, {1, 512, 1});
    Tick();
    SetMachineSetting("UsedNicNames", {});
    ASSERT_TRUE(office.Carries(5568, 3000));
    stage.SetAddress("10.0.0.1", false);
    EXPECT_TRUE(stage.Carries(5568, 3000));
}

TEST_F(NetworkTest, LightLeavesByAnotherNetworkWhereTheSystemKeepsAWayWithoutACable) {
    networkThread.reset();
    const PluggedNetwork other("other0", "192.168.1.5");
    if (!other.IsPlugged()) GTEST_SKIP() << "no right to plug a network in";
    const PluggedNetwork first("first0", "10.0.0.1", true);
    networkThread = std::make_unique<NetworkSupervisorThread>();
    networkThread->Start();
    Route(ProtocolType::Sacn, {1, 512, 1});
    Tick();
    ASSERT_TRUE(first.Carries(5568, 3000));
    first.PullCable();
    EXPECT_TRUE(other.Carries(5568, 3000));
    const auto isLitBy = [](const char* name) {
        return networkThread->connectedIndex == QNetworkInterface::interfaceFromName(name).index();
    };
    EXPECT_TRUE(WaitFor([&] { return isLitBy("other0"); }));
    other.PullCable();
    // With both cables out, connectedIndex must match neither network.
    EXPECT_TRUE(WaitFor([&] { return !isLitBy("other0") && !isLitBy("first0"); }))
        << "time without a cable is no light";
}
