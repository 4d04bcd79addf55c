/*
 * Keeps what is known of the other devices in a map that one mutex guards. The keys of a node's
 * property map double as the list of what to ask it and as the filter for its replies: the first
 * announcement seeds them with empty values, Query turns them into requests, and StoreReply fills
 * in those that exist. A gateway's port count arrives in such a reply, and only then can its ports
 * be asked. Find, FindOrCreateNode and the free helpers expect the lock to be held already, since
 * the mutex isn't recursive.
 */
#include "outputs/quillnet/QuillnetNodeTable.h"

#include <QHostAddress>
#include <algorithm>

#include "outputs/quillnet/QuillnetProperties.h"

using namespace quillnet;
using namespace std::chrono_literals;

namespace {
constexpr std::uint32_t gatewayTypes[] = {0x030201, 0x030501, 0x030701};
constexpr Property askedOfEveryNode[] = {DeviceName, HardwareAddress, IpAddress, Netmask,   RouterAddress,
                                         Identify,   SoftwareVersion, ModelName, DomainName};
constexpr Property askedOfGateways[] = {SecondText, GatewayKind, PortCounts, GatewayOptions};
constexpr Property askedOfPorts[] = {PortConfig, PortValue, PortLetter};

constexpr auto seenFor = 15s;
constexpr auto askedFor = 1h;

// operator[] adds a missing id with an empty value and leaves a present one alone, so asking twice
// loses no answer.
void Ask(QuillnetNode::Properties& properties, std::span<const Property> ids) {
    for (const Property id : ids) properties[id];
}

QByteArray ValueOf(const QuillnetNode::Properties& properties, Property id) {
    const auto found = properties.find(id);
    return found == properties.end() ? QByteArray() : found->second;
}

// constData() hands over a bare pointer, so the text ends at the first zero byte, whatever the
// size of the stored value.
QString TextOf(const QuillnetNode& node, Property id) {
    return QString::fromLatin1(ValueOf(node.properties, id).constData());
}

/// Their number is made even, for the PDU's length counts the padding.
QByteArray ListIds(const QuillnetNode::Properties& properties) {
    QByteArray ids;
    for (const auto& property : properties) ids += Pack(property.first);
    // Each id takes two bytes, so the remainder is 0 or 2 and is also the number of zeros missing:
    // three ids make 6 bytes, 6 % 4 = 2, and two zeros bring them to 8.
    return ids.append(ids.size() % 4, '\0');
}

void Query(QuillnetNode& node, bool isPortsOnly, QuillnetNodeTable::Messages& messages) {
    constexpr int mostUnanswered = 2;
    if (node.id == 0) return;
    // Tested before the count goes up, so three full queries go to the node's own address, and the
    // fourth, which finds 3 > 2, goes to the group. Nothing sets the flag back: a later answer
    // resets only the count.
    node.isViaGroup |= node.unansweredQueries > mostUnanswered;
    if (!isPortsOnly) ++node.unansweredQueries;
    if (!isPortsOnly && !node.properties.empty()) {
        messages.push_back({node.id, node.Route(), MakeItem(GetProperties, ListIds(node.properties))});
    }
    // The ports of a silent one are asked once it is heard.
    if (!isPortsOnly && GetEngineTimeMs() - node.lastSeen > seenFor) return;
    QByteArray requests;
    // All ports share one message. On the wire they count from 1, as port 0 means the node itself.
    for (int index = 0; const QuillnetNode::Properties& port : node.ports) {
        requests += MakeItem(GetPortProperties, PortPrefix(++index).append(ListIds(port)));
    }
    if (!requests.isEmpty()) messages.push_back({node.id, node.Route(), requests});
}

/// As much of a value as the console ever reads. Anybody may answer for a thousand gateways with 255 ports each, and
/// whole datagrams would fill the memory.
QByteArray WhatIsRead(QByteArrayView value, int port) {
    return value.first(std::min(value.size(), port == 0 ? longestQuillnetText : portConfigSize)).toByteArray();
}

// The same count keeps what the ports have answered; a different one empties them all. Seeding
// each new port lets Query ask for its values, and lets GetGatewayPortValues use at() without a
// check.
void SetPortCount(QuillnetNode& node, std::size_t count) {
    if (count == node.ports.size()) return;
    node.ports.assign(count, {});
    for (QuillnetNode::Properties& port : node.ports) Ask(port, askedOfPorts);
}

// Node 7 named Rack, with ports lettered A and B and a last count byte of 2, gives
// "7,Rack,AB,GANGS2". A port that hasn't told its letter adds nothing.
QString DescribeGateway(const QuillnetNode& node) {
    const QString name = TextOf(node, DeviceName);
    QString text =
        QString::number(node.id) + "," + (name.isEmpty() ? QHostAddress(node.address).toString() : name) + ",";
    for (const QuillnetNode::Properties& port : node.ports)
        text += QString::fromLatin1(ValueOf(port, PortLetter).left(1));
    const QByteArray counts = ValueOf(node.properties, PortCounts);
    const int gangs = counts.size() == 4 ? static_cast<std::int8_t>(counts.back()) : 0;
    return gangs >= 1 ? text + ",GANGS" + QString::number(gangs) : text;
}
}  // namespace

bool QuillnetNode::IsGateway() const { return std::ranges::count(gatewayTypes, type) != 0; }

const QuillnetNode* QuillnetNodeTable::Find(std::uint32_t id) const {
    const auto found = nodes_.find(id);
    return found == nodes_.end() ? nullptr : &found->second;
}

QuillnetNode* QuillnetNodeTable::Find(std::uint32_t id) {
    return const_cast<QuillnetNode*>(std::as_const(*this).Find(id));
}

QuillnetNode* QuillnetNodeTable::FindOrCreateNode(std::uint32_t id) {
    if (QuillnetNode* const node = Find(id)) return node;
    const EngineTime now = GetEngineTimeMs();
    if (nodes_.size() >= mostNodes) {
        const auto oldest =
            std::ranges::min_element(nodes_, {}, [](const auto& entry) { return entry.second.lastSeen; });
        // The oldest was heard lately, so the others were too: the new id stays out, and a burst
        // of strangers can't displace devices that are present.
        if (now - oldest->second.lastSeen <= seenFor) return nullptr;
        // gatewayIds_ must lose the id along with the map, or nodes_.at() in the lists would
        // throw. It goes first, because the id is read from the entry.
        std::erase(gatewayIds_, oldest->first);
        nodes_.erase(oldest);
    }
    QuillnetNode& node = nodes_[id];
    node.id = id;
    node.lastSeen = now;
    return &node;
}

// --- What the network tells ---

void QuillnetNodeTable::NoteSeen(std::uint32_t id) {
    const std::lock_guard guard(mutex_);
    if (QuillnetNode* const node = Find(id)) node->lastSeen = GetEngineTimeMs();
}

QuillnetNodeTable::Messages QuillnetNodeTable::HandleAnnounce(QByteArrayView content) {
    ByteReader reader(content);
    const auto id = reader.Big<std::uint32_t>();
    const auto address = reader.Big<std::uint32_t>();
    const auto type = reader.Big<std::uint32_t>();
    const std::lock_guard guard(mutex_);
    // One check covers the three reads, and it comes before the node is made: a truncated
    // announcement leaves no trace in the table.
    QuillnetNode* const node = reader.Failed() ? nullptr : FindOrCreateNode(id);
    if (node == nullptr) return {};
    node->address = address;
    node->type = type;
    node->lastSeen = GetEngineTimeMs();
    if (node->IsGateway() && std::ranges::count(gatewayIds_, id) == 0) gatewayIds_.push_back(id);
    if (node->properties.empty()) {
        Ask(node->properties, askedOfEveryNode);
        if (node->IsGateway()) Ask(node->properties, askedOfGateways);
    }
    Messages queries;
    Query(*node, false, queries);
    return queries;
}

void QuillnetNodeTable::NoteEnvelope(std::uint32_t id, std::optional<std::uint64_t> peerCounter) {
    const std::lock_guard guard(mutex_);
    QuillnetNode* const node = FindOrCreateNode(id);
    if (node == nullptr) return;
    node->isSecured = peerCounter.has_value();
    node->peerCounter = peerCounter.value_or(node->peerCounter);
}

QuillnetNodeTable::Messages QuillnetNodeTable::StoreReply(std::uint32_t id, QByteArrayView properties, int port) {
    const std::lock_guard guard(mutex_);
    QuillnetNode* const node = Find(id);
    if (node == nullptr) return {};
    bool hasAnswered = !node->IsGateway();  // a gateway has once it has told of its ports
    bool hasPortCount = false;
    ByteReader reader(properties);
    while (const auto property = ReadItem(reader)) {
        hasAnswered |= property->id == PortLetter;
        if (port > std::ssize(node->ports)) continue;
        auto& stored = port == 0 ? node->properties : node->ports[static_cast<std::size_t>(port - 1)];
        // Without the test, operator[] would add ids that nobody asked for. Query would then ask
        // for them too, and the map would grow with whatever a sender makes up.
        if (stored.contains(property->id)) stored[property->id] = WhatIsRead(property->value, port);
        if (port == 0 && property->id == PortCounts && node->IsGateway()) {
            SetPortCount(*node, ByteReader(property->value).Big<std::uint8_t>());
            hasPortCount = true;
        }
    }
    if (hasAnswered) {
        node->hasInfo = true;
        node->unansweredQueries = 0;
    }
    Messages queries;
    // Just the ports, once the whole reply is stored. A full query would ask for PortCounts again,
    // and its reply would bring on the next query without end.
    if (hasPortCount) Query(*node, true, queries);
    return queries;
}

QuillnetNodeTable::Messages QuillnetNodeTable::SweepNodes() {
    const std::lock_guard guard(mutex_);
    const EngineTime now = GetEngineTimeMs();
    Messages queries;
    for (auto& [id, node] : nodes_) {
        // The lists for the console go by this mark, so a new node appears after the next sweep.
        // One silent for 20 s loses the mark but is still asked for its own properties; after an
        // hour the questions stop, though the entry stays until its room is needed.
        node.isSeen = now - node.lastSeen <= seenFor;
        if (now - node.lastSeen <= askedFor) Query(node, false, queries);
    }
    return queries;
}

QuillnetNodeTable::Messages QuillnetNodeTable::QueryNode(std::uint32_t id) {
    const std::lock_guard guard(mutex_);
    Messages queries;
    if (QuillnetNode* const node = Find(id)) Query(*node, false, queries);
    return queries;
}

std::optional<QuillnetNodeTable::Peer> QuillnetNodeTable::FindPeer(std::uint32_t id) const {
    const std::lock_guard guard(mutex_);
    const QuillnetNode* const node = Find(id);
    return node == nullptr ? std::nullopt : std::optional(Peer{node->Route(), node->peerCounter});
}

std::uint64_t QuillnetNodeTable::GetPeerCounter(std::uint32_t id) {
    const std::lock_guard guard(mutex_);
    const QuillnetNode* const node = FindOrCreateNode(id);
    return node == nullptr ? 0 : node->peerCounter;
}

// --- For the console ---

QStringList QuillnetNodeTable::ListConsoles(std::uint32_t ownType) const {
    constexpr std::uint32_t familyBits = 0xFFFF0000;
    constexpr std::uint32_t modelBit = 0x8000;  // the product's consoles have it; only they list others that do
    const std::lock_guard guard(mutex_);
    QStringList consoles;
    for (const auto& [id, node] : nodes_) {
        // The exclusive or leaves the bits in which the types differ. For an own type of
        // 0x00050001, 0x00050002 is listed, while 0x00058001 is skipped for the model bit. An own
        // type of 0x00058001 lists both.
        if (!node.isSeen || ((node.type ^ ownType) & familyBits) != 0 || (node.type & ~ownType & modelBit) != 0)
            continue;
        consoles += QHostAddress(node.address).toString() + "," +
                    (node.hasInfo ? TextOf(node, DeviceName) : " WAITING FOR INFO ");
    }
    return consoles;
}

QStringList QuillnetNodeTable::ListDomainMembers(const QString& domain, std::span<const std::uint32_t> leftOut) const {
    const std::lock_guard guard(mutex_);
    QStringList members;
    for (const std::uint32_t id : gatewayIds_) {
        const QuillnetNode& node = nodes_.at(id);
        // The domain name is just what the node says of itself; isSecured adds that its last
        // envelope was genuine.
        const bool isMember = node.isSeen && node.isSecured && TextOf(node, DomainName) == domain;
        if (isMember && node.hasInfo && std::ranges::count(leftOut, id) == 0) members += DescribeGateway(node);
    }
    return members;
}

QStringList QuillnetNodeTable::ListDomainNames() const {
    const std::lock_guard guard(mutex_);
    QStringList names;
    for (const std::uint32_t id : gatewayIds_) {
        const QuillnetNode& node = nodes_.at(id);
        const QString name = TextOf(node, DomainName);
        if (node.isSeen && !name.isEmpty() && !names.contains(name)) names += name;
    }
    return names;
}

PortValues QuillnetNodeTable::GetGatewayPortValues(std::uint32_t id) const {
    const std::lock_guard guard(mutex_);
    const QuillnetNode* const node = Find(id);
    if (node == nullptr || !node->IsGateway()) return {};
    PortValues values;
    for (const QuillnetNode::Properties& port : node->ports) {
        const QByteArray& told = port.at(PortValue);
        values.push_back(told.isEmpty() ? std::nullopt : std::optional(static_cast<std::uint8_t>(told.front())));
    }
    return values;
}

std::vector<int> QuillnetNodeTable::ChangePortConfig(std::uint32_t id, QByteArrayView config, bool isForAll) {
    const std::lock_guard guard(mutex_);
    QuillnetNode* const node = Find(id);
    if (node == nullptr || !node->IsGateway()) return {};
    std::vector<int> changed;
    // Stops at the shorter of the two, and an incomplete last triple is ignored: 7 bytes reach 7 /
    // 3 = 2 ports even if the gateway has 4.
    for (int port = 0; port < std::min<qsizetype>(std::ssize(node->ports), config.size() / portConfigSize); ++port) {
        QByteArray& stored = node->ports[static_cast<std::size_t>(port)][PortConfig];
        const QByteArrayView wanted = config.sliced(port * portConfigSize, portConfigSize);
        // Stored values have at most three bytes, so this means equal; a port that hasn't answered
        // is empty and counts as changed.
        if (stored.startsWith(wanted) && !isForAll) continue;
        // Taken over before the port confirms it, so repeating the call without isForAll reports
        // nothing. The port's next reply overwrites it.
        stored = wanted.toByteArray();
        changed.push_back(port);
    }
    return changed;
}
