/*
 * Runs the hardware interface against a server within the test, and feeds single messages straight
 * to the decoder behind it. What the server sends becomes key, fader and encoder signals, which
 * the fixture collects as text in one list; contacts, MIDI, DMX and serial bytes are checked by
 * their effect on the show. In the other direction the tests look at what has reached the server.
 * Both work on their own time, so a test waits for a visible result before it goes on.
 */
#include <gmock/gmock.h>

#include <thread>

#include "HardwareServer.h"
#include "Mutations.h"
#include "NetworkedConsole.h"
#include "core/LogFileClass.h"
#include "core/SettingsStore.h"
#include "lua/TelnetServerClass.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/looks/LookPageClass.h"
#include "playback/rooms/MemoryControl.h"
#include "records/ShowSettings.h"
#include "surfaces/hardware/HardwareInterface.h"
#include "surfaces/hardware/HardwareLines.h"
#include "surfaces/hardware/HardwareReports.h"
#include "triggers/VariableClass.h"
#include "triggers/midi/MidiOutput.h"

using testing::ElementsAre;

namespace {
QByteArray Hex(const char* hex) { return QByteArray::fromHex(hex); }

QString Text(const ControlEvent& event) {
    // The kind of an event is the index here, so the order has to match the enumerators of
    // ControlEvent::Kind.
    constexpr const char* kinds[] = {"key", "fader", "encoder", "contact"};
    return QString("%1 %2: %3").arg(kinds[static_cast<int>(event.kind)]).arg(event.index).arg(event.value);
}

class HardwareInterfaceTest : public NetworkedConsole {
  protected:
    // The signal handlers made in Start write to a member of this class. The interface has to go
    // before the members do, and the destructor of the base class would come too late for that.
    ~HardwareInterfaceTest() override { hardwareInterface.reset(); }

    void Start(const QByteArray& address = " 127.0.0.1 \nsecond line") {
        HardwareServer::Announce(QDir::homePath(), ProductDisplayName(), address);
        StartNetwork([] { hardwareInterface = std::make_unique<HardwareInterface>(); });
        const auto note = [this](ControlEvent::Kind kind) {
            return [this, kind](int index, int value) { heard += Text({kind, index, value}); };
        };
        QObject::connect(hardwareInterface.get(), &HardwareInterface::keyChanged, note(ControlEvent::Kind::Key));
        QObject::connect(hardwareInterface.get(), &HardwareInterface::faderMoved, note(ControlEvent::Kind::Fader));
        QObject::connect(hardwareInterface.get(), &HardwareInterface::encoderTurned, note(ControlEvent::Kind::Encoder));
    }
    void LogIn() {
        Start();
        ASSERT_TRUE(server->WaitForLogin());
    }
    /// What was heard up to a key that is pressed now.
    QStringList Heard() {
        // Key 45 is a marker: messages arrive in order, so once its release is heard, all that the
        // server sent before has been heard as well. Its own events are taken out, so no test can
        // use this key for itself.
        server->SetKey(45, true);
        server->SetKey(45, false);
        EXPECT_TRUE(WaitFor([&] { return heard.contains("key 45: 0"); }));
        heard.removeIf([](const QString& text) { return text.startsWith("key 45"); });
        return std::exchange(heard, {});
    }

    std::optional<HardwareServer> server{std::in_place};
    QStringList heard;
};
}  // namespace

TEST_F(HardwareInterfaceTest, TellsWhatTheOperatorDoes) {
    LogIn();
    EXPECT_TRUE(hardwareInterface->isConnected());
    // A fader byte of 255 is 100000, and 0x80 gives 128 * 100000 / 255 = 50196. Fader 0 is heard
    // at its first report, even at 0, but not again while it stays there.
    server->Report(0, Hex("00 ff"));
    server->Report(0, Hex("00 80"));
    for (const bool isDown : {true, true, false}) server->SetKey(13, isDown);
    // The first counter only sets the start. The expected steps wrap at 255, not 256: 3 - 250 +
    // 255 = 8, and back again -8. The repeated 250 is no turn.
    for (const int counter : {250, 3, 250, 250}) server->SetEncoderCounter(1, counter);
    EXPECT_THAT(Heard(), ElementsAre("fader 0: 0", "fader 1: 100000", "fader 1: 50196", "key 13: 1", "key 13: 0",
                                     "encoder 1: 8", "encoder 1: -8"));

    hardwareInterface->reportFaders();
    EXPECT_THAT(Heard(), ElementsAre("fader 0: 0", "fader 1: 50196"));

    // A message in two pieces, a stray byte, and one with a header of an unknown kind.
    server->Write(Hex("7007 04 01"));
    // The pause lets the first piece arrive alone, so the decoder has to keep four of seven bytes
    // until the rest comes. Address 001c is key 0; the message for 001d has the unknown header 81
    // and is skipped by its length, after which key 2 at 001e is still found.
    QThread::msleep(30);
    server->Write(Hex("001c 01  7007 04 81 001d 01  7007 04 01 001e 01"));
    EXPECT_THAT(Heard(), ElementsAre("key 0: 1", "key 2: 1"));
}

TEST_F(HardwareInterfaceTest, SendsItsSettingsAndThenOnlyWhatChanges) {
    SetSettingBool("DMXBEnable", false);
    LogIn();
    RemoveSetting("DMXBEnable");
    ASSERT_TRUE(WaitFor([&] { return server->Messages().size() >= 3; }));
    // Address 0510, or 1296, holds one byte for each DMX port: 01 00 is the first port on and the
    // second off, from the setting made before the login.
    EXPECT_THAT(server->Messages().first(3),
                ElementsAre(Hex("700b 02 21 0512 0001 0001 02"), Hex("700c 02 21 0510 0001 0002 01 00"),
                            Hex("700b 02 21 075c 0001 0001 02")));
    hardwareInterface->setHardwareTestActive(true);
    // The second round sets the same colour again and must send nothing for lamp 13, whose bytes
    // start at address 74. The backlight differs in each round, so its arrival shows that the
    // round was sent. The index ledCount is one past the last lamp and must have no effect.
    for (const int backlight : {7, 8}) {
        hardwareInterface->setLed(13, QColor(1, 2, 3), 200);
        hardwareInterface->setLed(HardwareInterface::ledCount, Qt::red, 255);
        hardwareInterface->setBacklight(backlight);
        ASSERT_TRUE(WaitFor([&] { return server->Properties(270)[0] == backlight; }));
    }
    EXPECT_EQ(server->Lamp(13), Hex("c8 010203"));
    EXPECT_EQ(server->Messages(74).size(), 1);

    hardwareInterface.reset();
    EXPECT_TRUE(WaitFor([&] { return server->Lamp(13) == Hex("00 000000"); }));
}

TEST_F(HardwareInterfaceTest, DmxLeavesByBothPortsAndComesIn) {
    LogIn();
    outputDevices->ClearAllRoutes();
    // The route starts at address 512, so it crosses the ports: output 1 fills the last slot of
    // the first port and output 2 the first slot of the second. 50000 of 100000 is 127.5, sent as
    // 7f.
    outputDevices->FindDevice(ProtocolType::ConsoleDmx)->AddRoute({1, 2, 512});
    outputDevices->CaptureOutput(1, 100000);
    outputDevices->CaptureOutput(2, 50000);
    EXPECT_TRUE(TickUntil([&] { return server->Dmx(0).endsWith("\xff") && server->Dmx(1).startsWith("\x7f"); }));
    EXPECT_TRUE(
        TickUntil([&] { return server->Lamp(46) == Hex("ff ff0000") && server->Lamp(47) == server->Lamp(46); }));
    EXPECT_EQ(server->Lamp(48), Hex("00 000000"));

    // The server reports what changes: as long as it is there, its last word holds.
    outputDevices->ChangeOutput(3, [](OutputEntry& entry) { entry.inputAddress = 0x07000002; });
    server->ReceiveDmx(Hex("11 22"));
    EXPECT_TRUE(TickUntil([&] { return outputDevices->GetOutputValue(2) == 0x22; }));
    // Ten seconds without a new report leave the value standing, because the connection is still
    // there. Once that is lost, it has to be gone 6.1 seconds later.
    for (int second = 0; second < 10; ++second) {
        Pass(1s);
        hardwareInterface->sendMidiData(".");  // once it has arrived, the network thread had its turn
        ASSERT_TRUE(WaitFor([&] { return server->Midi().size() > second; }));
    }
    EXPECT_EQ(outputDevices->GetOutputValue(2), 0x22);
    EXPECT_TRUE(hardwareInterface->dmxInput().startsWith(Hex("11 22 00")));
    server.reset();
    EXPECT_TRUE(WaitFor([&] { return !hardwareInterface->isConnected(); }));
    Pass(6100ms);
    EXPECT_EQ(outputDevices->GetOutputValue(2), 0);
}

TEST_F(HardwareInterfaceTest, MidiOfManyThreadsArrivesWhole) {
    LogIn();
    {
        const auto play = [](const QByteArray& note) {
            for (int i = 0; i < 200; ++i) hardwareInterface->sendMidiData(note);
        };
        const std::jthread first(play, "abc");
        const std::jthread second(play, "xyz");
    }
    // The threads are joined at the end of the block above, so their 400 notes are already handed
    // over. The 5000 bytes are dropped whole: 400 * 3 bytes and the 3 of "end" make 1203. Counting
    // 400 intact notes shows that none was cut by the other thread.
    hardwareInterface->sendMidiData(QByteArray(5000, 'x'));
    hardwareInterface->sendMidiData("end");
    ASSERT_TRUE(WaitFor([&] { return server->Midi().endsWith("end"); }));
    EXPECT_EQ(server->Midi().size(), 1203);
    EXPECT_EQ(server->Midi().count("abc") + server->Midi().count("xyz"), 400);
}

TEST_F(HardwareInterfaceTest, ContactsAndMidiPlayTheShow) {
    LogIn();
    LookClass& look = *MemoryControl::FindPage(0)->FindOrCreateItem(MemoryControl::LookNumberOf(4));
    look.SetType(LookType::Additive);
    look.values.AddToRanges(Handle::Attribute(intensityId, 1).value(), 100000);
    showSettings->contactMemories[1] = showSettings->contactMemories[2] = {0, 4};
    MemoryControl::isTakenUp = backupFollowerFlag = true;
    server->SetContact(1, true);
    // Contacts are not in the list of what was heard; the call only makes sure that the closed
    // contact has arrived before time passes.
    Heard();
    Pass(100ms);
    EXPECT_EQ(Value(1), 0) << "a stand-by has the light of its main console";
    backupFollowerFlag = false;  // that is gone
    server->SetContact(1, false);
    for (const int contact : {1, 2}) {  // the second one was never heard before
        for (const bool isClosed : {true, false}) {
            server->SetContact(contact, isClosed);
            EXPECT_TRUE(TickUntil([&] { return Value(1) == (isClosed ? 100000 : 0); })) << contact;
        }
    }

    VariablePageClass& page = *variablePagePool->CreatePage("Notes");
    page.SetPatchText("M1");
    page.CreateVariable();
    const std::string before = Call("VariableGet('Notes', 1)");
    server->ReceiveMidi(Hex("90 00 7f"));
    EXPECT_TRUE(TickUntil([&] { return Call("VariableGet('Notes', 1)") != before; })) << before;
    sendMidiOut(Hex("c0 05"));
    EXPECT_TRUE(WaitFor([&] { return server->Midi() == Hex("c0 05"); }));
}

TEST_F(HardwareInterfaceTest, ContactsThatOpenedInAPowerCutLetTheirMemoriesGo) {
    LogIn();
    server->SetContact(0, false);  // while no show was open yet
    Heard();
    // The state set up below is that after a power cut: both looks are bumped and both last inputs
    // are 1. Contact 0 is known to be open, so its look goes at once. Nothing was reported for
    // contact 1, so its look stays until the server says that it is open.
    DropHardwareInput();
    MemoryControl::isTakenUp = true;
    for (const int contact : {0, 1}) {
        LookClass& look = *MemoryControl::FindPage(0)->FindOrCreateItem(MemoryControl::LookNumberOf(contact));
        look.SetType(LookType::Additive);
        const auto fixture = static_cast<std::uint32_t>(contact + 1);
        look.values.AddToRanges(Handle::Attribute(intensityId, fixture).value(), 100000);
        look.Bump(true);
        MemoryControl::lastInputs.values[static_cast<std::size_t>(contact)] = 1;
    }
    Pass(100ms);
    EXPECT_EQ(Value(1), 0);
    EXPECT_EQ(Value(2), 100000);
    server->SetContact(1, false);
    EXPECT_TRUE(TickUntil([&] { return Value(2) == 0; }));
}

TEST_F(HardwareInterfaceTest, WhatComesInBetweenTwoShowsPlaysNeither) {
    const auto memory = [](int place) -> LookClass& {
        return *MemoryControl::FindPage(0)->FindOrCreateItem(MemoryControl::LookNumberOf(place));
    };
    LogIn();
    server->SetContact(0, true);
    Heard();
    // This drops the waiting event, but not the knowledge that the contact is closed, which is
    // what bumps the look at the next tick.
    DropHardwareInput();  // no show was open yet
    LookClass& first = memory(0);
    Tick();
    EXPECT_TRUE(first.IsBumped()) << "the first show follows a key switch that stands on";
    CloseShow();
    server->SetContact(1, true);
    server->ReceiveMidi(Hex("90 00 7f"));
    Heard();
    // A tick without a show still has to empty the boxes. Otherwise the contact and the note would
    // wait there and play in the next show.
    Tick();
    int waiting = 0;
    hardwareInterface->reports().contacts.Drain([&](const ControlEvent&) { ++waiting; });
    hardwareInterface->reports().midi.Drain([&](const QByteArray&) { ++waiting; });
    EXPECT_EQ(waiting, 0);
    NewShow();
    LookClass& second = memory(1);
    Tick();
    EXPECT_FALSE(second.IsBumped());
    EXPECT_EQ(MemoryControl::lastInputs.values[1], 1) << "after a power cut this show compares with it";
}

TEST_F(HardwareInterfaceTest, SerialBytesWaitForTheServerUpToALimit) {
    Start();
    // No login is awaited, so the bytes have to be held back. None of the 65536 arrive, but the
    // 1300 after them do, split over two messages.
    hardwareInterface->sendSerialData(QByteArray(65536, 'x'));
    hardwareInterface->sendSerialData(QByteArray(1300, 'y'));
    ASSERT_TRUE(WaitFor([&] { return server->Messages(1818).size() == 2; }));
    EXPECT_EQ(server->Messages(1818)[0].size(), 1208);
    EXPECT_EQ(server->Serial(), QByteArray(1300, 'y'));
}

TEST_F(HardwareInterfaceTest, TheSerialLineIsAnApiSession) {
    LogIn();
    apiServer = std::make_unique<TelnetServerClass>();
    apiServer->OpenSerialSession(0, TelnetSessionClass::Mode::Text);
    server->ReceiveSerial("print(6 * 7)\r");
    EXPECT_TRUE(TickUntil([&] { return server->Serial().contains("42"); })) << server->Serial().toStdString();
    EXPECT_TRUE(server->Serial().startsWith("API Remote Connection"));
    // The session talks over the hardware interface, so it is closed before the fixture destroys
    // that.
    apiServer.reset();
}

TEST_F(HardwareInterfaceTest, OutlivesItsServerQuietly) {
    const TestFolder folder;
    engineLog.Open(folder.path("Log"));
    server.reset();
    Start("no such host");
    hardwareInterface->setHardwareTestActive(true);  // no indicator changes the lamps
    hardwareInterface->setLed(13, QColor(1, 2, 3), 200);
    // What is set while no server is there has to reach each server that comes later, which the
    // loop checks for lamp, port and address 1298. The 7 that the first server reports there is
    // passed on to the second one.
    hardwareInterface->setDMXPortEnabled(1, false);
    QByteArray log;
    ASSERT_TRUE(
        TickUntil([&] { return (log = ReadWholeFile(folder.path("Log-1.log"))).contains("Multicast Interface"); }));
    for (int life = 0; life < 2; ++life) {
        EXPECT_TRUE(WaitFor([&] { return !hardwareInterface->isConnected(); }));
        server.emplace();
        ASSERT_TRUE(TickUntil([&] { return server->IsLoggedIn(); }));
        EXPECT_TRUE(WaitFor([&] { return server->Properties(1296, 2) == Hex("01 00"); }));
        EXPECT_EQ(server->Lamp(13), Hex("c8 010203"));
        EXPECT_TRUE(WaitFor([&] { return server->Properties(1298) == (life == 0 ? "\2" : "\7"); }));
        server->Report(1298, "\7");
        // Each server counts from where it likes.
        for (const int counter : {100, 102}) server->SetEncoderCounter(1, counter - 90 * life);
        server->SetKey(13, true);
        // The counters run 100, 102 and then 10, 12. Each connection needs a fresh start value, or
        // the step from 102 to 10 would be heard as a turn.
        EXPECT_THAT(Heard(), ElementsAre("encoder 1: 2", "key 13: 1"));
        // It dies in the middle of a message, and with the key down.
        server->Write(Hex("7007 04"));
        // The lost connection has to release the held key, and the three bytes of the unfinished
        // message must not be joined to what the next server sends.
        server.reset();
        EXPECT_TRUE(WaitFor([&] { return heard.removeOne("key 13: 0"); }));
    }
    engineLog.Close();
    EXPECT_EQ(ReadWholeFile(folder.path("Log-1.log")), log);
}

TEST_F(HardwareInterfaceTest, LogsInAnewWhenTheStreamMakesNoSense) {
    LogIn();
    // The length in 7000 is 0, less than the two bytes that hold it, so there is no telling where
    // the next message starts. The key press behind it is given up with the connection.
    server->Write(Hex("7000 7007 04 01 001c 01"));
    EXPECT_TRUE(WaitFor([&] { return !server->IsLoggedIn(); }));
    ASSERT_TRUE(TickUntil([&] { return server->IsLoggedIn(); }));
    EXPECT_THAT(Heard(), ElementsAre());
}

TEST_F(HardwareInterfaceTest, StaysIdleWithoutAnAddress) {
    Start("\n127.0.0.1");
    EXPECT_FALSE(WaitFor([&] { return hardwareInterface->isConnected(); }, 200));
}

TEST(HardwareReports, VisitTheAddressesOfAMessage) {
    // Keys start at address 1c and contacts at 071d. In "relative" the first message causes no
    // event but leaves 1c behind, and 1c + 2 is key 2. "every second address" announces four
    // addresses with values for two, and ends with the values. "from just below" starts at -2, so
    // its third value lands on fader 0. "from far below" would reach 1c in 32-bit arithmetic, yet
    // must not press key 0. A contact message without a value counts as open.
    const struct {
        const char* what;
        std::vector<const char*> messages;
        QStringList events;
    } cases[] = {
        {"one byte for a range", {"7008 03 10 1c 01 02 01"}, {"key 0: 1", "key 1: 1"}},
        {"every second address", {"7009 11 20 1c 02 04 05 06"}, {"key 0: 5", "key 2: 6"}},
        {"relative", {"7006 02 00 1c 01", "7006 04 40 02 01"}, {"key 2: 1"}},
        {"no increment", {"7009 04 20 1c 00 ff 01 01"}, {"key 0: 1"}},
        {"from far below", {"7011 04 12 8000001d 7fffffff 7fffffff 01"}, {}},
        {"from just below", {"7013 04 22 fffffffe 00000001 00000003 01 02 ff"}, {"fader 0: 100000"}},
        {"to far above", {"7011 04 12 0000071f 00000001 7fffffff 01"}, {"contact 2: 1"}},
        {"closed twice, then open",
         {"7007 04 01 071d 01", "7007 04 01 071d 01", "6006 04 01 071d"},
         {"contact 0: 1", "contact 0: 0"}},
        {"no address", {"0002", "5004 04 ff", "7005 04 01 00", "7005 04 03 ff"}, {}},
    };
    for (const auto& [what, messages, events] : cases) {
        DmxInput input(1);
        HardwareReports reports(input);
        for (const char* message : messages) {
            if (const auto pdu = DmpPdu::parse(Hex(message))) reports.Decode(*pdu);
        }
        QStringList heard;
        // The boxes are emptied one after the other, so the list has keys, faders and encoders
        // before contacts, whatever the order of arrival.
        for (auto* box : {&reports.controls, &reports.contacts}) {
            box->Drain([&](const ControlEvent& event) { heard += Text(event); });
        }
        EXPECT_EQ(heard, events) << what;
    }
}

TEST(HardwareReports, KeepWhatTheHardwareSaysOfItself) {
    DmxInput input(1);
    HardwareReports reports(input);
    // In the first message 0006 counts its own two bytes and the four of the text, "1.2" with its
    // closing zero. The board revision is 3 in the state but 4 in the log, which counts one
    // higher.
    for (const char* message : {"700c 04 01 0721 0006 312e3200", "700c 04 21 0723 0001 0002 02 05"}) {
        reports.Decode(*DmpPdu::parse(Hex(message)));
    }
    EXPECT_THAT(reports.state().revisions, ElementsAre("---", "1.2", "---"));
    EXPECT_EQ(reports.state().boardRevision, 3);
    QStringList logged;
    reports.logLines.Drain([&](const QString& line) { logged += line; });
    EXPECT_THAT(logged, ElementsAre("Satellite 0 Rev: 1.2", "Board Rev: 4", "Jumpers: 5"));
}

TEST(HardwareReports, StandAnyMessage) {
    DmxInput input(1);
    HardwareReports reports(input);
    const QByteArrayList sound = {Hex("700c 04 21 0000 0001 0730 0102"), Hex("700a 04 01 071b 0004 4142"),
                                  Hex("7011 11 72 0000071f 00000001 00000010 01")};
    // One decoder takes all 5000 altered messages, so what one leaves behind meets the next.
    // Nobody collects the serial bytes meanwhile; more than 32768 must not pile up, and asking for
    // 1 << 20 would show it.
    FeedMutations(sound, 5000, [&](QByteArrayView message) {
        if (const auto pdu = DmpPdu::parse(message)) reports.Decode(*pdu);
    });
    EXPECT_LE(reports.TakeSerialInput(1 << 20).size(), 32768);
}
