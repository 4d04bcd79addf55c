/*
 * Tests the Quillnet device from its wire format up to the lists shown to the user. QuillnetTest
 * runs a console in its network thread and talks to it through a simulated gateway; requests go
 * out as PDUs, and answers are picked from the datagrams the gateway has collected. The node table
 * and the device are also driven directly, with a held clock or datagrams passed in by hand.
 * Because the console works in another thread, a test must wait for an answer before it can tell
 * what a message did.
 */
#include <cryptopp/aes.h>
#include <cryptopp/modes.h>
#include <gmock/gmock.h>
#include <malloc.h>
#include <sys/resource.h>

#include "Mutations.h"
#include "NetworkedConsole.h"
#include "PluggedNetwork.h"
#include "QuillnetGateway.h"
#include "core/Edition.h"
#include "outputs/StreamingDevicesClass.h"
#include "outputs/quillnet/StreamingDeviceQuillnetClass.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {
using Gateway = QuillnetGateway;
constexpr auto Number = Gateway::Number;
QByteArray Hex(const char* hex) { return QByteArray::fromHex(hex); }
// Two bytes of type, two of length, then the content. The length leaves out both this head and the
// nulls that fill the content up to four bytes.
QByteArray Item(int type, const QByteArray& content = {}) { return Gateway::Item(type, content); }
// A write is a PDU that holds the property as an item of its own, so there are two heads, one
// inside the other.
QByteArray Set(int id, const QByteArray& value = {}) { return Item(0x0400, Item(id, value)); }
QByteArray Get(std::initializer_list<int> ids) {
    QByteArray list;
    for (const int id : ids) list += Number(id, 2);
    return Item(0x0222, list);
}

// Works in place on its own copy of the text. The key must have 32 bytes and the vector 16, and
// the text must be a multiple of 16 long, as CBC takes whole blocks only.
template <class Cipher>
QByteArray RunAes(QByteArray text, const QByteArray& key, const QByteArray& vector) {
    const auto bytes = [](const QByteArray& array) { return reinterpret_cast<const CryptoPP::byte*>(array.data()); };
    Cipher(bytes(key), 32, bytes(vector)).ProcessString(reinterpret_cast<CryptoPP::byte*>(text.data()), text.size());
    return text;
}
// Content is the key's id, the vector and the blocks. Nulls fill the last block, so 20 bytes of
// PDUs become 32. A fixed vector will do for a test.
QByteArray Encrypt(const QByteArray& pdus, const QByteArray& key) {
    const QByteArray vector(16, 'v');
    const QByteArray blocks = pdus.leftJustified((pdus.size() + 15) / 16 * 16, '\0');
    return Item(0x0701, Gateway::KeyId(key) + vector +
                            RunAes<CryptoPP::CBC_Mode<CryptoPP::AES>::Encryption>(blocks, key, vector));
}
// After the head of four bytes come the key's id at 4, the vector at 8 and the blocks at 24.
// Another type or another key gives an empty text. The filling nulls stay on, so callers compare
// the beginning or use a text of whole blocks.
QByteArray Decrypt(const QByteArray& envelope, const QByteArray& key) {
    if (!envelope.startsWith(Hex("0701")) || envelope.mid(4, 4) != Gateway::KeyId(key)) return {};
    return RunAes<CryptoPP::CBC_Mode<CryptoPP::AES>::Decryption>(envelope.mid(24), key, envelope.mid(8, 16));
}

/// What the engine has told the screen.
struct Screen : ScreenLink {
    void DomainChanged(const QString& name) override { Note(name); }
    void QuillnetOffsetWritten(int offset) override { Note(QString("offset %1").arg(offset)); }
    void Note(const QString& text) {
        // The engine tells things from the network thread while the test reads them from its own.
        const std::lock_guard guard(mutex);
        told += text;
    }
    // Leaves the list empty, so the next call gives only what was told since.
    QStringList TakeTold() {
        const std::lock_guard guard(mutex);
        return std::exchange(told, {});
    }
    std::mutex mutex;
    QStringList told;
};

// Screen comes first among the bases, so it exists before NetworkedConsole gets the reference to
// it and outlives it too.
class QuillnetTest : protected Screen, public NetworkedConsole {
  protected:
    // The domain and the settings are written before the network starts, so that the console comes
    // up with them. What it tells the screen while starting is thrown away.
    QuillnetTest() : NetworkedConsole(static_cast<Screen&>(*this)) {
        Gateway::PutConsoleInDomain();
        SetSetting("TsyConsoleName", "Booth");
        SetSetting("Brindle_ssACNPassword", QByteArray("open sesame, 16b"));
        outputDevices->ClearAllRoutes();
        StartNetwork();
        TakeTold();
        // Asks again on each try, since a request sent before the console listens is lost. After
        // this the test can rely on a console that answers.
        EXPECT_TRUE(WaitFor([&] {
            gateway.Send(Item(0x0301));
            return !Announces().isEmpty();
        }));
    }
    ~QuillnetTest() override {
        // The thread must have ended before the settings are cleared, or it could still use them.
        networkThread.reset();
        ClearSettings();
    }

    static StreamingDeviceQuillnetClass& Console() { return *FindQuillnet(); }
    // Bytes 12 to 15 of a datagram name its sender; announces of other devices are dropped.
    QByteArrayList Announces() const {
        QByteArrayList announces = gateway.Datagrams(0x0302);
        announces.removeIf(
            [](const QByteArray& datagram) { return datagram.mid(12, 4) != Number(Console().deviceId, 4); });
        return announces;
    }
    /// Sends a request, and returns the PDUs of the reply of this type.
    QByteArray Ask(const QByteArray& pdus, int replyType = 0x0223) {
        const qsizetype before = gateway.Datagrams(replyType).size();
        gateway.Send(pdus);
        EXPECT_TRUE(WaitFor([&] { return gateway.Datagrams(replyType).size() > before; }));
        return gateway.Datagrams(replyType).value(before).mid(20);
    }
    // Unlike Ask, accepts only a reply that begins with this property, so late answers do no harm.
    // An empty result can mean an empty property or, after a failed expectation, no answer.
    QByteArray Read(int id) {
        const qsizetype before = gateway.Datagrams(0x0223).size();
        gateway.Send(Get({id}));
        std::optional<QByteArray> answer;
        EXPECT_TRUE(WaitFor([&] { return (answer = FindAnswer(id, before)).has_value(); }));
        return answer.value_or(QByteArray());
    }
    /// Sends what the console may take for damaged. What waits behind that is dropped with it, so this returns only
    /// when the console answers again. It asks for another property each time, for late answers may be on their way,
    /// and not without a break, for a flood of questions costs messages too.
    void SendDamaged(const QByteArray& pdus) {
        gateway.Send(pdus);
        ++unknownProperty_;
        // Starts out expired, so the first question goes at once and the others 50 ms apart.
        QDeadlineTimer nextQuestion(0);
        EXPECT_TRUE(WaitFor([&] {
            if (nextQuestion.hasExpired()) {
                gateway.Send(Get({unknownProperty_}));
                nextQuestion.setRemainingTime(50);
            }
            // An unknown property is answered with an empty item. As each number is asked for in
            // one call only, all replies since the start can be searched.
            return FindAnswer(unknownProperty_, 0).has_value();
        }));
    }

    Gateway gateway{4660, "Stage", "A BC", Gateway::userKey, 2};

  private:
    /// The property as the first reply since then gives it that begins with it.
    std::optional<QByteArray> FindAnswer(int id, qsizetype since) const {
        for (const QByteArray& reply : gateway.Datagrams(0x0223).mid(since)) {
            // Skips 20 bytes of datagram head and 4 of PDU head. A reply without items gives the
            // id 0, which matches no question.
            const auto [first, value] = Gateway::Items(reply.mid(24)).value(0);
            if (first == id) return value;
        }
        return std::nullopt;
    }

    // Counts up from 100, clear of the unknown property 77 that tests ask for and of the real ones
    // they use, from 1025 on.
    int unknownProperty_ = 100;
};
}  // namespace

TEST(QuillnetWire, NamesKeysByTheirChecksum) {
    EXPECT_EQ(quillnet::KeyId(""), 0xFFFFFFFFU);
    EXPECT_EQ(quillnet::KeyId("abc"), 0xBC7DDB53U);
    EXPECT_EQ(quillnet::KeyId("123456789"), 0x9B63D02CU);
}

TEST_F(QuillnetTest, AnnouncesItselfAndItsDomain) {
    const QByteArray id = Number(Console().deviceId, 4);
    // The sender stands at byte 12, the group it is sent to at 16, and the announce at 20 with id,
    // address and type. Its signed part begins at 36, so the content of that begins at 40.
    const QByteArray announce = Announces().first();
    EXPECT_EQ(announce.left(4), Hex("ed01 02 02"));
    EXPECT_EQ(announce.mid(6, 30),
              Hex("c000 0000 0000") + id + Hex("efffed02 0302 000c") + id + Hex("0a653201 29030101"));
    // The domain is described by its name and the ids of its three keys; the keys themselves are
    // never in here.
    EXPECT_EQ(
        Gateway::Verify(announce.mid(40), Gateway::userKey),
        Item(0x0303, Item(2562, "Theatre") + Item(2566, Gateway::KeyId(Gateway::recoveryKey)) +
                         Item(2567, Gateway::KeyId(Gateway::adminKey)) + Item(2568, Gateway::KeyId(Gateway::userKey))));
    EXPECT_EQ(Gateway::NumberAt(announce, 68, 8), Gateway::NumberAt(announce, 76, 8) + 1);
}

TEST_F(QuillnetTest, DmxGoesOutAndComesIn) {
    // 255 * 512 + 1 is the first channel of universe 256.
    outputDevices->FindDevice(ProtocolType::Quillnet)->AddRoute({1, 2, 255 * 512 + 1});
    outputDevices->FindDevice(ProtocolType::Quillnet)->AddRoute({1, 100, 500, RouteSource::Blind});
    outputDevices->CaptureOutput(2, 100000);
    outputDevices->ChangeOutput(3, [](OutputEntry& entry) { entry.inputAddress = 0x02000000 | (0xFE00 + 2); });
    const auto wasSent = [&](const QByteArray& pdu) {
        const QByteArrayList sent = gateway.Datagrams(0x0100);
        return std::ranges::any_of(
            sent, [&](const QByteArray& datagram) { return datagram.mid(16) == Hex("efffed01") + pdu; });
    };
    // 0208 is 520 bytes, a head of 8 and 512 levels. Output 1 is dark, output 2 is captured at
    // full, and the channels that the route doesn't reach are sent as nulls.
    EXPECT_TRUE(TickUntil([&] { return wasSent(Hex("0100 0208 0101 0200 00 00 fe00 00ff") + QByteArray(510, '\0')); }));
    outputDevices->RequestInput();
    EXPECT_TRUE(WaitFor([&] { return wasSent(Hex("0100 0008 0103 0200 02 00 0200")); }));
    EXPECT_TRUE(wasSent(Hex("0100 0008 0103 0200 01 00 0000")));

    outputDevices->ClearAllRoutes();
    EXPECT_TRUE(TickUntil([&] {
        // The two PDUs differ in one byte of the head. Only the first is for the input address of
        // output 3, so 43 must not turn up there.
        gateway.Send(Item(0x0100, Hex("0101 0200 80 00 fe00") + QByteArray(512, 0x42)) +
                     Item(0x0100, Hex("0101 0200 80 01 fe00") + QByteArray(512, 0x43)));
        // The value is read by an index from 0, so 2 is output 3, the one that has the input
        // address.
        return outputDevices->GetOutputValue(2) == 0x42;
    }));
}

TEST_F(QuillnetTest, AnswersForItsProperties) {
    const QByteArray id = Number(Console().deviceId, 4);
    // A question without properties is answered with the name. "Booth" counts as 5 but takes 8
    // bytes, which with its head makes the 000c outside.
    EXPECT_EQ(Ask(Get({})), Hex("0223 000c 0401 0005") + "Booth" + Hex("000000"));
    // 2564 is a secret and is left out for an unsigned question. 77 is unknown and comes back
    // empty, and 0 gets no answer, since it also serves to fill up a list.
    EXPECT_EQ(Ask(Get({1057, 1059, 1060, 1154, 1159, 1248, 2564, 2567, 77, 0})).mid(4),
              Item(1057, Hex("024d58") + id.mid(1)) + Item(1059, Hex("ff000000")) + Item(1060, Hex("c0a80001")) +
                  Item(1154, Hex("02000003")) + Item(1159, id) + Item(1248, "ZAZUZ") +
                  Item(2567, Gateway::KeyId(Gateway::adminKey)) + Item(77));
    // Without a name of its own the console goes by that of the product.
    SetSetting("TsyConsoleName", "");
    EXPECT_EQ(Ask(Item(0x0227, Hex("0001 0000 0401"))).mid(4), Item(1025, ProductDisplayName().toLatin1()));
}

TEST_F(QuillnetTest, TellsSecretsOnlyToThoseWithAKey) {
    // Exactly one AES block, so the decrypted text has no nulls behind it and can be compared
    // whole.
    const QByteArray password = "open sesame, 16b";
    const QByteArray sealed = Read(1177);
    EXPECT_TRUE(sealed.startsWith(Hex("0702")));
    // Without a signature the property comes as a sealed value: 64 bytes of envelope, then the
    // text encrypted with the user key.
    EXPECT_EQ(Decrypt(sealed.mid(64), Gateway::userKey), password);

    // A signature with the user key doesn't open the key itself: 2565 is left out, and 77 shows
    // that the rest was answered.
    EXPECT_EQ(Ask(gateway.Sign(Get({2565, 77}), Gateway::userKey)).mid(4), Item(77));
    // The question is encrypted with one key and signed with another. The reply is signed and
    // encrypted with the key of the signer, so that is the one that counts.
    const QByteArray request = Encrypt(Get({1177, 2565}), Gateway::recoveryKey);
    const QByteArray reply = Ask(gateway.Sign(request, Gateway::adminKey), 0x0700);
    EXPECT_TRUE(Decrypt(Gateway::Verify(reply.mid(4), Gateway::adminKey), Gateway::adminKey)
                    .startsWith(Item(0x0223, Item(1177, password) + Item(2565, Gateway::userKey))));

    Console().SetUserKey(QCryptographicHash::hash("Quillnet Unsecured", QCryptographicHash::Sha256));
    EXPECT_TRUE(WaitFor([&] { return Ask(Get({1177, 77})).mid(4) == Item(77); })) << "every device knows that key";
}

TEST_F(QuillnetTest, OnlySignedWritesCount) {
    const quint32 console = Console().deviceId;
    const QByteArray rename = Set(1025, "Mine");
    QByteArray tampered = gateway.Sign(rename, Gateway::userKey);
    tampered.back() = 'x';
    // In order: no signature, a changed last byte, another kind of write without a signature,
    // encryption alone, an unknown key, the recovery key, a signature for another group than the
    // one it is sent to, and a good signature around a PDU that is cut short. Each must leave the
    // name as it was.
    for (const QByteArray& pdus :
         {rename, tampered, Item(0x0226, Number(0, 4) + rename), Encrypt(rename, Gateway::userKey),
          gateway.Sign(rename, QByteArray(32, 'x')), gateway.Sign(rename, Gateway::recoveryKey),
          gateway.Sign(rename, Gateway::userKey, 0xEFFFED03), gateway.Sign(rename.chopped(2), Gateway::userKey)}) {
        SendDamaged(pdus);
        EXPECT_EQ(GetSetting("TsyConsoleName"), "Booth") << pdus.toHex().toStdString();
    }
    // The write counts now. The encrypted question behind it is there to bring a signed reply,
    // from which the counter is read.
    const QByteArray last = Ask(gateway.Sign(rename + Encrypt(Get({}), Gateway::userKey), Gateway::userKey), 0x0700);
    EXPECT_EQ(Read(1025), "Mine");

    // One that was made for this console must know its counter, nearly.
    const quint64 counter = Gateway::NumberAt(last, 40, 8);
    // A message may be ten behind the counter but not eleven. The last one is signed and sent for
    // a different group, so it isn't meant for this console. Reading "Fresh" proves that neither
    // later write was taken.
    gateway.Send(gateway.Sign(Set(1025, "Fresh"), Gateway::userKey, console, counter - 10), console);
    gateway.Send(gateway.Sign(Set(1025, "Stale"), Gateway::userKey, console, counter - 11), console);
    gateway.Send(gateway.Sign(Set(1025, "Other"), Gateway::userKey, 0xEFFFED04), 0xEFFFED04);
    EXPECT_EQ(Read(1025), "Fresh");
}

TEST_F(QuillnetTest, WrittenPropertiesHaveTheirOwnSizes) {
    // Some properties are read by their fixed size, whatever their length says: 04a4 has no
    // content, 0482 takes four bytes, 04dc two and their filling, 04e8 four. If the length 00ff
    // were believed, everything behind it would be lost. A user key that is too short is refused,
    // and a name said to have 9 bytes where 2 are left is not taken.
    const QByteArray properties = Hex("04a4 00ff  0482 0063 00000000  04dc 0000 0003 0000  04e8 0001 01020304") +
                                  Item(2565, "short") + Hex("0401 0009 4142");
    SendDamaged(gateway.Sign(Item(0x0400, properties), Gateway::adminKey));
    EXPECT_EQ(Read(1256), Hex("01020304"));
    EXPECT_EQ(Read(1025), "Booth");
    EXPECT_EQ(Read(2568), Gateway::KeyId(Gateway::userKey));
    EXPECT_THAT(TakeTold(), ElementsAre("offset 3"));
}

TEST_F(QuillnetTest, JoinsAndLeavesADomainAtTheAdminsWord) {
    const QByteArray newKey(32, 'n');
    // A new user key and a new domain name are what moves a console into another domain.
    const QByteArray join = Set(2565, newKey) + Set(2562, "Opera");
    // Neither the user key's signature nor the admin's on a write that isn't encrypted is enough.
    // SendDamaged comes second, so the console has dealt with both before the name is read.
    gateway.Send(gateway.Sign(join, Gateway::userKey));
    SendDamaged(gateway.Sign(Item(0x0226, Number(0, 4) + join), Gateway::adminKey));
    EXPECT_EQ(Read(2562), "Theatre");

    gateway.Send(gateway.Sign(Encrypt(join, Gateway::adminKey), Gateway::adminKey));
    EXPECT_EQ(Read(2562), "Opera");
    EXPECT_EQ(Read(2568), Gateway::KeyId(newKey));
    EXPECT_TRUE(GetSetting("QuillnetDomainJoined").toBool());
    // The console already works with the new key, but the stored one is still that from before it
    // joined.
    EXPECT_EQ(GetSetting("QuillnetUserKey"), Gateway::userKey);

    gateway.Send(gateway.Sign(Set(1190), Gateway::adminKey));
    EXPECT_EQ(Read(2562), "Locally Secured");
    EXPECT_NE(Read(2568), Gateway::KeyId(newKey));
    // Outside a domain the console has one key for both roles, so both ids are the same.
    EXPECT_EQ(Read(2567), Read(2568));
    EXPECT_FALSE(GetSetting("QuillnetDomainJoined").toBool());
    EXPECT_THAT(TakeTold(), ElementsAre("Opera", "Locally Secured"));

    // Nobody signs with a key that isn't there.
    Console().SetUserKey({});
    // The console takes up the change in its own time, so the write must wait until the new id
    // shows.
    ASSERT_TRUE(WaitFor([&] { return Read(2568) == Hex("ffffffff"); }));
    gateway.Send(gateway.Sign(Set(1025, "Mine"), {}));
    EXPECT_EQ(Read(1025), "Booth");
}

TEST_F(QuillnetTest, ListsTheGatewaysOfItsDomainWhileTheyAreThere) {
    {
        // These two live only within the braces. Once they are gone nobody announces them, which
        // the list further down depends on.
        Gateway nameless(9, "", "F");
        Gateway stranger(8, "Stranger", "F", QByteArray(32, 'x'));
        EXPECT_TRUE(TickUntil([&] {
            for (Gateway* device : {&gateway, &stranger, &nameless}) device->Announce();
            // Port values are known for the stranger too, though it is no member. This shows that
            // it was heard and then left out for its key.
            return Console().ListDomainMembers().size() == 2 && Console().GetGatewayPortValues(8).size() == 1;
        }));
        // The id of the domain's key is no secret.
        stranger.Send(stranger.Sign(Get({}), Gateway::userKey, 0xEFFFED03));
        // By the time it answers, the console has also had the chance to deal with the stranger's
        // message.
        Read(1025);
        // A gateway without a name is listed by its address, and "A BC" loses its blank.
        EXPECT_THAT(Console().ListDomainMembers(), ElementsAre("4660,Stage,ABC,GANGS2", "9,10.101.100.9,F"));
        EXPECT_THAT(Console().ListDomainNames(), ElementsAre("Theatre"));
        EXPECT_THAT(Console().ListConsoles(), IsEmpty());
    }
    Console().RenameNode(4660, "Apron");
    Console().SetNodeIdentify(4660, true);
    EXPECT_TRUE(TickUntil([&] { return Console().ListDomainMembers() == QStringList{"4660,Apron,ABC,GANGS2"}; }));
    // Identify is a property of the gateway, so the write must have arrived there and not just in
    // the console's list.
    EXPECT_EQ(gateway.Property(1157), Hex("01"));
}

TEST_F(QuillnetTest, TwoConsolesListEachOther) {
    for (const bool isProduct : {false, true}) {
        // The mode counts while the devices are built, for their ids depend on it. It is put back
        // before the second thread starts.
        productMode = isProduct;
        StartNetwork();
        NetworkSupervisorThread second;
        productMode = false;
        second.Start();
        const auto& other = static_cast<StreamingDeviceQuillnetClass&>(*second.FindDevice(ProtocolType::Quillnet));
        const QStringList one = {"10.101.50.1,Booth"};
        EXPECT_TRUE(TickUntil([&] {
            second.Wake();
            // Each list holds exactly one console. If a console listed itself as well, there would
            // be two entries and the wait would fail.
            return Console().ListConsoles() == one && other.ListConsoles() == one;
        }));
    }
}

TEST(QuillnetNodeTable, AsksSilentNodesThroughTheGroupAndHoldsItsLimit) {
    HeldClock clock;
    QuillnetNodeTable nodes;
    const auto announce = [&](quint32 id) { return nodes.HandleAnnounce(Number(id, 4) + Hex("0a000007 29030101")); };
    // The first announce brings a question for nine properties. The last 0000 only fills the list
    // up to four bytes and is counted in the length 0014.
    EXPECT_EQ(announce(1).at(0).pdus, Hex("0222 0014 0401 0421 0422 0423 0424 0485 04df 04e0 0a02 0000"));
    clock.Advance(15000ms);
    // A silent node is asked twice at its own address, and the third time through the group, in
    // case the address has changed.
    for (const quint32 address : {0x0A000007U, 0x0A000007U, 0xEFFFEDFFU}) {
        EXPECT_EQ(nodes.SweepNodes().at(0).address, address);
    }
    EXPECT_THAT(nodes.ListConsoles(0x29030101), ElementsAre("10.0.0.7, WAITING FOR INFO "));

    for (quint32 id = 2; id < 2000; ++id) announce(id);
    // 1999 nodes have announced themselves, but the table holds 1024, each with one question due.
    EXPECT_EQ(nodes.SweepNodes().size(), 1024U);
    // The step makes 5000 newer than the others. A full table still takes a newcomer, and node 1,
    // silent for longest, is no longer kept.
    clock.Advance(1ms);
    announce(5000);
    EXPECT_TRUE(nodes.FindPeer(5000) && !nodes.FindPeer(1));
    clock.Advance(61min);
    EXPECT_THAT(nodes.SweepNodes(), IsEmpty());
    EXPECT_THAT(nodes.ListConsoles(0x29030101), IsEmpty());
}

TEST(QuillnetNodeTable, GatewaysThatNeverWereCostLittle) {
    HeldClock clock;
    QuillnetNodeTable nodes;
    const QByteArray portCount = Item(2306, Hex("ff000000"));
    const QByteArray announce = Hex("00000007 0a000007 00030501");
    nodes.HandleAnnounce(announce);
    nodes.StoreReply(7, portCount, 0);
    const std::size_t before = mallinfo2().uordblks;
    // Together these replies are 510,000 bytes, but the table may grow by less than 50,000, under
    // 200 bytes a port. It can't keep the texts whole, then, only a short value for each port.
    for (int port = 1; port <= 255; ++port) nodes.StoreReply(7, Item(2309, QByteArray(2000, 'x')), port);
    EXPECT_EQ(nodes.GetGatewayPortValues(7).back(), 'x');
    EXPECT_LT(mallinfo2().uordblks, before + 50'000);

    // The sizes are numbers of questions to send. After 16 seconds of silence the one for the
    // ports is dropped, and any sign of life brings it back.
    EXPECT_EQ(nodes.SweepNodes().size(), 2U);
    clock.Advance(16s);
    EXPECT_EQ(nodes.SweepNodes().size(), 1U) << "a silent one is not asked for its ports";
    EXPECT_EQ(nodes.StoreReply(7, portCount, 0).size(), 1U) << "until it answers";
    EXPECT_EQ(nodes.HandleAnnounce(announce).size(), 2U) << "or is back";
}

TEST(QuillnetDevice, DoesNotWaitForGatewaysThatAreNotThere) {
    const PluggedNetwork stage("stage0", "198.51.100.1");
    if (!stage.IsPlugged()) GTEST_SKIP() << "no right to plug a network in";
    StreamingDeviceQuillnetClass device(1);
    device.Configure({});
    // Time would depend on what else the computer does.
    const auto countWaits = [] {
        rusage usage{};
        // Counts how often this thread gave up the processor to wait. TakeDatagram runs in the
        // same thread, so a send that blocks shows up here.
        getrusage(RUSAGE_THREAD, &usage);
        return usage.ru_nvcsw;
    };
    const auto before = countWaits();
    for (quint32 i = 0; i < 2000; ++i) {
        // 1000 ids, each heard twice, share 200 addresses in the plugged network where nobody
        // answers. If each answer waited for its address to be found, the waits would go far
        // beyond the 20 allowed.
        const quint32 id = 1 + i % 1000;
        device.TakeDatagram(Gateway::Header(id, Gateway::everybody) +
                            Item(0x0302, Number(id, 4) + Number(0xC6336402 + id % 200, 4) + Hex("00030501")) +
                            Item(0x0223, Item(2306, Hex("40000000"))));
    }
    EXPECT_LT(countWaits(), before + 20);
}

TEST_F(QuillnetTest, StandsAnyDatagram) {
    StreamingDeviceQuillnetClass device(1);
    const QByteArray header = Gateway::Header(4660, Gateway::everybody);
    const QByteArrayList sound = {
        Item(0x0302, Hex("00001234 0a000007 00030501")),
        Item(0x0223, Item(2306, Hex("04000002")) + Item(1025, "Stage")),
        Item(0x0228, Hex("00020000") + Item(2309, "x") + Item(2310, "F")),
        Item(0x0100, Hex("0101 0200 01 00 fff0") + QByteArray(512, 'x')),
        Get({1177, 1057, 2564, 1248}),
        Item(0x0226, Number(0, 4) + Item(0x0402, Hex("00010000 04a4 0008") + Item(1244, "ab") + Item(1256, "abcd"))),
        Encrypt(Get({1177}) + Set(1154, "abcd"), Gateway::userKey),
    };
    FeedMutations(sound, 3000, [&](QByteArrayView pdus) {
        const QByteArray plain = header + pdus.toByteArray();
        // Signing after the damage lets it get past the signature check, into the code that reads
        // trusted PDUs.
        const QByteArray trusted = header + gateway.Sign(pdus.toByteArray(), Gateway::userKey);
        for (const QByteArray& datagram : {plain, trusted}) {
            // A vector ends right after the last byte, while a QByteArray has a null there, so a
            // memory checker can notice a read past the end.
            device.TakeDatagram(std::vector<char>(datagram.begin(), datagram.end()));
        }
        // Gives one byte for each port the gateway is thought to have at that moment, however the
        // damaged replies have changed that number.
        device.SetGatewayPortConfig(4660, QByteArray(qsizetype(device.GetGatewayPortValues(4660).size()), '\x7F'));
    });
    // Now the whole datagram is damaged, with its head, envelope and signature, which the first
    // round left whole.
    FeedMutations({header + gateway.Sign(Get({}), Gateway::userKey)}, 1000,
                  [&](QByteArrayView datagram) { device.TakeDatagram(datagram); });
    device.Service(GetEngineTimeMs());
    // Damaged ids look like ever new gateways, and the table must still keep to its limit.
    EXPECT_LE(device.ListDomainMembers().size(), 1024);
}
