/*
 * Runs the console's end of the Quillnet traffic. Calls from other threads become commands in a
 * mailbox, which Service drains on the network thread before it announces the console and sweeps
 * the node table. Received datagrams go through TakeDatagram to DispatchPdus, which envelopes call
 * again for what they hold, with the sender's level passed along in the Origin. The node table
 * returns the messages that its changes call for, and SendMessages puts a fresh header before
 * them. Levels take a path of their own through Send, which collects the changed universes and
 * hands them to the port together.
 */
#include "outputs/quillnet/StreamingDeviceQuillnetClass.h"

#include <QRandomGenerator>

#include "core/EngineState.h"
#include "core/OutgoingGate.h"
#include "core/SettingKeys.h"
#include "outputs/protocols/NetworkSupervisorThread.h"

using namespace quillnet;
using namespace std::chrono_literals;

namespace {
constexpr std::uint16_t dataBlock = 0x0101;
constexpr std::uint16_t requestBlock = 0x0103;

// Takes the id from the settings, where 0 stands for none, and draws one otherwise. A drawn id
// stays below 0x01000000, so the mark of the engine alone fills a top byte that is still zero.
quint32 ChooseDeviceId() {
    constexpr quint32 engineAloneMark = 0x29000000;
    if (!productMode) return DrawQuillnetId() | engineAloneMark;
    const auto stored = static_cast<quint32>(ReadSetting(SettingKeys::quillnetId));
    return stored == 0 ? DrawQuillnetId() : stored;
}

std::uint32_t ChooseDeviceType() {
    enum Model : std::uint32_t {
        Console = 0x83,
        Dervan = 0x84,
        VastroWall = 0x85,
        VastroDesk = 0x86,
        OnDinRail = 0x40
    };
    if (!productMode) return 0x29030101;
    const Model model = vastroEdition ? (editionFlag ? VastroWall : VastroDesk) : (editionFlag ? Dervan : Console);
    // The model takes the second lowest byte, and the rail adds 0x40 to it: 0x84 on a rail becomes
    // 0xC4, and the whole type 0x1703C401.
    return 0x17030001 | (model + (IsSwitchedOn(GetSetting("DinDevice")) ? OnDinRail : Model{})) << 8;
}

/// What a block of DMX begins with. Only the low bits of its universe and its first channel have room.
QByteArray MakeBlockHead(std::uint16_t kind, std::size_t universe) {
    // The 8 bytes are the kind, the size, the universe, the start code and the first channel. For
    // data the length also counts the levels, which aren't in this array: Send adds them as the
    // second part of the datagram.
    const std::uint16_t length = kind == dataBlock ? 8 + universeSize : 8;
    return Pack(std::uint16_t{DmxBlock}, length, kind, std::uint16_t{universeSize},
                static_cast<std::uint8_t>(universe + 1), std::uint8_t{0},
                static_cast<std::uint16_t>(universe * universeSize));
}

// Content shorter than the prefix gives an empty view, where a plain sliced(prefixSize) would
// reach beyond its end.
QByteArrayView BehindPrefix(QByteArrayView content) { return content.sliced(std::min(prefixSize, content.size())); }
}  // namespace

// The bound itself is left out, so the highest id is 0xFFFFFE.
std::uint32_t DrawQuillnetId() { return QRandomGenerator::global()->bounded(0xFFFFFFU); }

StreamingDeviceQuillnetClass* FindQuillnet() {
    if (networkThread == nullptr) return nullptr;
    return static_cast<StreamingDeviceQuillnetClass*>(networkThread->FindDevice(ProtocolType::Quillnet));
}

// Members are initialized in the order of their declaration, not of this list. The class must go
// on declaring deviceId before security_, and security_ before needsPassword_ and properties_,
// which are made from it.
StreamingDeviceQuillnetClass::StreamingDeviceQuillnetClass(std::uint32_t bootNonce)
    : StreamingDeviceClass({ProtocolType::Quillnet, inputUniverses, 2s}),
      deviceId(ChooseDeviceId()),
      deviceType(ChooseDeviceType()),
      security_(deviceId, bootNonce),
      needsPassword_(security_.IsAlone()),
      properties_{security_, deviceId},
      blockHeads_(traits.universes) {}

// --- From every thread ---

void StreamingDeviceQuillnetClass::Post(std::function<void()> command) {
    // The command runs later, in Service. It must therefore own what it captures; a view of the
    // caller's bytes could be gone by then.
    if (commands_.Post(std::move(command)) && networkThread != nullptr) networkThread->Wake();
}

QStringList StreamingDeviceQuillnetClass::ListDomainMembers(std::span<const std::uint32_t> leftOut) const {
    return nodes_.ListDomainMembers(ReadSetting(SettingKeys::quillnetDomain), leftOut);
}

void StreamingDeviceQuillnetClass::SetGatewayPortConfig(std::uint32_t node, QByteArrayView config, bool isLast) {
    if (!outgoingGate.IsOpen()) return;  // the table must not take the lamps for set
    // The indices count from 0 and the ports on the wire from 1: with three bytes for a port,
    // index 2 takes bytes 6 to 8 and goes out for port 3. The PDU is built here, before the
    // command is posted, because config is only a view.
    for (const int index : nodes_.ChangePortConfig(node, config, isLast)) {
        const QByteArray property = MakeItem(PortConfig, config.sliced(index * portConfigSize, portConfigSize));
        const QByteArray pdu = MakeItem(SetPortProperties, PortPrefix(index + 1).append(property));
        Post([this, node, pdu] { SendSigned(node, pdu); });
    }
}

void StreamingDeviceQuillnetClass::RenameNode(std::uint32_t node, const QString& name) {
    Post([this, node, pdu = MakeSetProperty(DeviceName, name.left(longestQuillnetText).toLatin1())] {
        // The node is asked for its properties only if the new name was sent; its reply then
        // brings the table up to date.
        if (SendSigned(node, pdu)) SendMessages(nodes_.QueryNode(node));
    });
}

void StreamingDeviceQuillnetClass::SetNodeIdentify(std::uint32_t node, bool isOn) {
    Post([this, node, isOn] { SendSigned(node, MakeSetProperty(Identify, Pack(std::uint8_t{isOn}))); });
}

void StreamingDeviceQuillnetClass::RequestInput(const UniverseMask& universes) {
    Post([this, universes] {
        for (std::size_t i = 0; i < universes.size(); ++i) {
            // A request is the head of a block with no levels behind it, hence its length of 8. It
            // goes out unsigned.
            if (universes[i]) SendMessages({{dataGroup, dataGroup, MakeBlockHead(requestBlock, i)}});
        }
    });
}

void StreamingDeviceQuillnetClass::SetUserKey(const QByteArray& key) {
    // Cleared at once, so that the caller doesn't see the password still asked for while the key
    // waits in the mailbox. Service sets the flag again from the keys themselves.
    needsPassword_ = false;
    Post([this, key] { security_.userKey = key; });
}

// --- The socket ---

void StreamingDeviceQuillnetClass::Configure(const NetworkAdapter& adapter) {
    if (port_.IsOpen() && adapter == adapter_) return;
    adapter_ = adapter;
    // Without an address the properties keep the last one that they had.
    if (adapter.address != 0) {
        properties_.address = adapter.address;
        properties_.netmask = adapter.netmask;
    }
    if (!port_.Open(adapter, port)) return;
    // A port that misses one of the groups is closed again. As IsOpen is false then, the next
    // Configure tries anew even with the same adapter.
    if (!std::ranges::all_of(groups, [&](std::uint32_t group) { return port_.Join(group); })) port_.Close();
}

void StreamingDeviceQuillnetClass::AddSockets(std::vector<int>& sockets) const {
    if (port_.IsOpen()) sockets.push_back(port_.descriptor());
}

// Commands come first, so that a key set by one of them already counts for needsPassword_ and for
// the announce of the same call. Both due times start at the minimum, which makes the first call
// announce and sweep at once. The result is the earlier of the two times.
EngineTime StreamingDeviceQuillnetClass::Service(EngineTime now) {
    commands_.Drain([](const auto& command) { command(); });
    needsPassword_ = security_.IsAlone();
    if (now >= nextAnnounce_) {
        nextAnnounce_ = now + 5s;
        SendAnnounce();
    }
    if (now >= nextSweep_) {
        nextSweep_ = now + 3s;
        SendMessages(nodes_.SweepNodes());
    }
    return std::min(nextAnnounce_, nextSweep_);
}

// --- Sending ---

QByteArray StreamingDeviceQuillnetClass::NextHeader(std::uint32_t destination) {
    // Levels and messages share one sequence. It is raised before use, so the first header carries
    // 1, and 65535 is followed by 0.
    return MakeHeader({deviceId, destination}, ++sequence_);
}

void StreamingDeviceQuillnetClass::Send(const UniverseFrame& frame) {
    datagrams_.clear();
    for (std::size_t i = 0; i < frame.levels.bytes.size(); ++i) {
        if (!frame.levels.isChanged[i]) continue;
        // Kept in a member for each universe, so that the head outlives this pass of the loop
        // until the port sends the whole batch.
        blockHeads_[i] = NextHeader(dataGroup) + MakeBlockHead(dataBlock, i);
        datagrams_.push_back({dataGroup, {blockHeads_[i], frame.levels.bytes[i]}});
    }
    port_.Send(datagrams_, port);
}

void StreamingDeviceQuillnetClass::SendMessages(const QuillnetNodeTable::Messages& messages) {
    for (const QuillnetMessage& message : messages) {
        const QByteArray header = NextHeader(message.destination);
        hasRoom_ = port_.Send(std::array{Datagram{message.address, {header, message.pdus}}}, port, hasRoom_);
    }
}

// Signs with the user key and puts the counter last known from the node into the envelope. An
// unknown node or an empty envelope gives false. True says that the message was handed on, not
// that the node has taken it.
bool StreamingDeviceQuillnetClass::SendSigned(std::uint32_t node, const QByteArray& pdu) {
    const auto peer = nodes_.FindPeer(node);
    if (!peer) return false;
    const QByteArray envelope = security_.BuildSignedEnvelope({node, peer->counter}, pdu, security_.userKey);
    if (!envelope.isEmpty()) SendMessages({{node, peer->route, envelope}});
    return !envelope.isEmpty();
}

void StreamingDeviceQuillnetClass::SendAnnounce() {
    const QByteArray announce = MakeItem(Announce, Pack(deviceId, properties_.address, deviceType));
    SendMessages({{announceGroup, allDevicesGroup, announce + security_.BuildAnnouncedDomain()}});
}

// --- Receiving ---

void StreamingDeviceQuillnetClass::Receive() {
    // What waits behind a damaged datagram is dropped with it.
    bool isSound = true;
    port_.Receive([&](QByteArrayView datagram) { isSound = isSound && TakeDatagram(datagram); });
}

// A datagram of another protocol, or for another device, counts as sound: it returns true, and
// those waiting behind it are still read.
bool StreamingDeviceQuillnetClass::TakeDatagram(QByteArrayView datagram) {
    constexpr std::uint32_t everybody = 0xFFFFFFFF;
    ByteReader reader(datagram);
    const auto header = ReadHeader(reader);
    if (!header) return true;
    const std::uint32_t to = header->destination;
    if (to != deviceId && to != everybody && std::ranges::count(groups, to) == 0) return true;
    // The console's own datagrams can come back through the groups it has joined. It must not
    // enter itself in the table as a node.
    if (header->source != deviceId) nodes_.NoteSeen(header->source);
    // A bare datagram starts at Level::Nobody and unencrypted. Only an envelope inside it can
    // raise that.
    return DispatchPdus(reader.Ahead(), {*header});
}

// A damaged PDU doesn't keep those behind it from being handled, as &= evaluates its right side in
// any case. ReadItem returns nothing both at the end and for a value cut short; Failed tells the
// two apart.
bool StreamingDeviceQuillnetClass::DispatchPdus(QByteArrayView pdus, const Origin& origin) {
    ByteReader reader(pdus);
    bool isSound = true;
    while (const auto pdu = ReadItem(reader)) isSound &= DispatchPdu(*pdu, origin);
    return isSound && !reader.Failed();
}

bool StreamingDeviceQuillnetClass::DispatchPdu(const Item& pdu, const Origin& origin) {
    const bool isOfOther = origin.source != deviceId;
    const bool isSigned = origin.level != Level::Nobody;
    const Header& header = origin;
    switch (pdu.id) {
        case DmxBlock:
            if (isOfOther) StoreInputBlock(pdu.value);
            break;
        case GetProperties:
            AnswerGetProperties(pdu.value, origin);
            break;
        case GetPortProperties:  // the console has no ports, and answers for itself
            AnswerGetProperties(BehindPrefix(pdu.value), origin);
            break;
        case PropertyReply:
            // Port 0 stands for the node itself, as ports count from 1. The reply of a port has
            // its number in the first two bytes of the prefix.
            SendMessages(nodes_.StoreReply(origin.source, pdu.value, 0));
            break;
        case PortPropertyReply:
            SendMessages(
                nodes_.StoreReply(origin.source, BehindPrefix(pdu.value), ByteReader(pdu.value).Big<std::uint16_t>()));
            break;
        case Poll:
            if (isOfOther) SendAnnounce();
            break;
        case Announce:
            if (isOfOther) SendMessages(nodes_.HandleAnnounce(pdu.value));
            break;
        case SetProperties:
            // The level goes along even when it is Nobody; what it permits is left to properties_.
            properties_.ApplyProperties(pdu.value, origin.level);
            break;
        case SetPortProperties:
            properties_.ApplyProperties(BehindPrefix(pdu.value), origin.level);
            break;
        case SignedEnvelope:
            return OpenSignedEnvelope(pdu.value, origin);
        case ForwardedPdus:
            // Forwarded PDUs count as a user's, even when an admin's envelope brought them.
            // Outside a signed envelope they are passed over without being called damaged.
            return !isSigned || DispatchPdus(BehindPrefix(pdu.value), {header, Level::User});
        case EncryptedEnvelope:
            // The level stays that of the signed envelope around it. The decrypted bytes are a
            // temporary that lives until this call returns, so no view of them may be kept. If
            // they can't be read they are empty, which dispatches nothing and counts as sound.
            return !isSigned || DispatchPdus(security_.OpenEncryptedEnvelope(pdu.value), {header, origin.level, true});
    }
    return true;
}

bool StreamingDeviceQuillnetClass::OpenSignedEnvelope(QByteArrayView content, const Origin& origin) {
    using Verdict = QuillnetSecurity::Opened::Verdict;
    const Header& header = origin;
    const QuillnetSecurity::Opened opened = security_.OpenSignedEnvelope(content, header);
    // A forged envelope is noted without a counter, and a misplaced one isn't noted at all. The
    // contents of both are dropped, yet the datagram still counts as sound.
    if (opened.verdict == Verdict::Forged) nodes_.NoteEnvelope(origin.source, {});
    if (opened.verdict != Verdict::Genuine) return true;
    // Noted before the contents are dispatched, because an answer to one of them asks the table
    // for this sender's counter.
    nodes_.NoteEnvelope(origin.source, opened.senderCounter);
    return DispatchPdus(opened.payload, {header, opened.level});
}

void StreamingDeviceQuillnetClass::AnswerGetProperties(QByteArrayView ids, const Origin& origin) {
    const QByteArray reply = properties_.AnswerGetProperties(ids, origin, nodes_.GetPeerCounter(origin.source));
    if (!reply.isEmpty()) SendMessages({{origin.source, allDevicesGroup, reply}});
}

/// Where the levels belong is told by their first channel alone: not every device fills in the universe.
void StreamingDeviceQuillnetClass::StoreInputBlock(QByteArrayView content) {
    ByteReader reader(content);
    const auto kind = reader.Big<std::uint16_t>();
    const auto count = reader.Big<std::uint16_t>();
    reader.Skip(1);
    const auto startCode = reader.Big<std::uint8_t>();
    const auto firstChannel = reader.Big<std::uint16_t>();
    // Start code 0 marks plain levels in DMX; blocks with another one, and mere requests, are
    // ignored. The first channel counts from 0, as in MakeBlockHead. The levels are copied out of
    // the datagram.
    if (kind == dataBlock && startCode == 0) input.Store({firstChannel, reader.Take(count).toByteArray()});
}
