/*
 * Keeps the levels that a device sends and decides which universes go out in a pass. TakeFrame
 * merges the tick's newest frame into sent_, SendPass marks what is due for a repeat, and
 * SendChanges darkens the universes that lost their outputs before it calls Send. When a frame
 * brings other universe numbers, the old state moves to abandoned_ until its farewells are out.
 * BroadcastDeviceClass adds a port for both directions and remembers its own packets for a moment,
 * so that their echo isn't taken for input.
 */
#include "outputs/protocols/StreamingDeviceClass.h"

#include <algorithm>
#include <set>
#include <utility>

using namespace std::chrono_literals;

namespace {
constexpr auto longestEcho = 500ms;

UniverseFrame MakeFrame(const StreamingDeviceClass::Traits& traits) {
    UniverseFrame frame;
    frame.levels.bytes.resize(traits.universes);
    if (traits.usesChannelPriority) frame.priorities.bytes.resize(traits.universes);
    return frame;
}

/// Takes over what is new in a frame of the tick.
void Update(UniverseSet& universes, UniverseSet& newer) {
    for (std::size_t i = 0; i < universes.bytes.size(); ++i) {
        if (newer.isChanged[i]) universes.bytes[i] = newer.bytes[i];
    }
    universes.isChanged |= newer.isChanged;
    universes.isRouted = newer.isRouted;
    // This frame goes back to the tick, which adds to it. Marks left standing would send old
    // changes again.
    newer.isChanged.reset();
}
}  // namespace

StreamingDeviceClass::StreamingDeviceClass(const Traits& traits)
    : traits(traits),
      frames(MakeFrame(traits)),
      input(std::min<std::size_t>(traits.universes, inputUniverses)),
      sent_(MakeSent()),
      levelsSent_(sent_.frame.levels.bytes.size()),
      prioritiesSent_(sent_.frame.priorities.bytes.size()) {}

StreamingDeviceClass::Sent StreamingDeviceClass::MakeSent() const {
    return {MakeFrame(traits), std::vector<std::uint8_t>(traits.universes)};
}

void StreamingDeviceClass::TakeFrame() {
    UniverseFrame* const newer = frames.Take();
    if (newer == nullptr) return;
    if (newer->numbers != sent_.frame.numbers) {
        abandoned_.push_back(std::exchange(sent_, MakeSent()));
        // Without routes, every universe there that still has farewells left will be sent dark.
        abandoned_.back().frame.levels.isRouted.reset();
        sent_.frame.numbers = newer->numbers;
    }
    // Has to come after the old state was put aside, so that its universes are looked at too.
    if (!abandoned_.empty()) KeepLit(*newer);
    Update(sent_.frame.levels, newer->levels);
    Update(sent_.frame.priorities, newer->priorities);
}

/// Universes of earlier numbers to which outputs go again need no farewell.
void StreamingDeviceClass::KeepLit(const UniverseFrame& newer) {
    std::set<std::size_t> routed;
    for (std::size_t i = 0; i < newer.levels.bytes.size(); ++i) {
        if (newer.levels.isRouted[i]) routed.insert(newer.NumberAt(i));
    }
    for (Sent& old : abandoned_) {
        for (std::size_t i = 0; i < old.farewells.size(); ++i) {
            // Compares the numbers on the network, not the places in the frame: a dark packet
            // would put out what the new frame lights under the same number.
            if (old.farewells[i] > 0 && routed.contains(old.frame.NumberAt(i))) old.farewells[i] = 0;
        }
    }
}

EngineTime StreamingDeviceClass::SendPass(Sending sending) {
    const EngineTime now = GetEngineTimeMs();
    EngineTime next = EngineTime::max();
    const auto markDue = [&](UniverseSet& universes, std::vector<EngineTime>& sent) {
        for (std::size_t i = 0; i < sent.size(); ++i) {
            if (!universes.isRouted[i]) continue;
            // With an interval of 2 s, a universe sent at 10 s is due again at 12 s; it is then
            // marked, and the next call is wanted by 14 s. A change in between starts the interval
            // anew.
            if (sending == Sending::Everything || now - sent[i] >= traits.refreshInterval) universes.isChanged.set(i);
            if (universes.isChanged[i]) sent[i] = now;
            next = std::min(next, sent[i] + traits.refreshInterval);
        }
    };
    markDue(sent_.frame.levels, levelsSent_);
    markDue(sent_.frame.priorities, prioritiesSent_);
    if (sending != Sending::Off) {
        for (Sent& old : abandoned_) SendChanges(old);
        std::erase_if(abandoned_, [](const Sent& old) { return std::ranges::max(old.farewells) == 0; });
        SendChanges(sent_);
    }
    // Also when nothing was sent: the bytes stay in sent_, and a later pass with Everything sends
    // them.
    sent_.frame.levels.isChanged.reset();
    sent_.frame.priorities.isChanged.reset();
    return next;
}

void StreamingDeviceClass::SendChanges(Sent& sent) {
    // Must come before Send, which sends only what is marked as changed.
    sent.DarkenAbandoned();
    Send(sent.frame);
    sent.frame.levels.isChanged.reset();
}

/// Where no outputs go any more, receivers would hold the last levels for ever. They hear more than once that it is
/// dark, for a packet may be lost.
void StreamingDeviceClass::Sent::DarkenAbandoned() {
    constexpr std::uint8_t times = 3;
    UniverseSet& universes = frame.levels;
    for (std::size_t i = 0; i < universes.bytes.size(); ++i) {
        if (universes.isRouted[i]) {
            // Only a universe that is sent earns farewells; one that was never lit gets no dark
            // packets.
            if (universes.isChanged[i]) farewells[i] = times;
        } else if (farewells[i] > 0) {
            // One dark packet for each sending pass: 3, 2, 1, and at 0 the universe is left alone.
            --farewells[i];
            universes.bytes[i] = {};
            universes.isChanged.set(i);
        }
    }
}

BroadcastDeviceClass::BroadcastDeviceClass(const Traits& traits, Packets packets)
    : StreamingDeviceClass(traits), packets_(std::move(packets)) {}

void BroadcastDeviceClass::Configure(const NetworkAdapter& adapter) {
    const bool isWanted = input.IsAnyWanted();
    // When the port couldn't be had though input is wanted, isListening_ is false and differs from
    // isWanted, so the next call tries again.
    if (port_.IsOpen() && adapter == adapter_ && isWanted == isListening_) return;
    adapter_ = adapter;
    // Another program may keep the port to itself: sending does without it.
    isListening_ = isWanted && port_.Open(adapter, packets_.port);
    if (!isListening_) port_.Open(adapter);
}

void BroadcastDeviceClass::Receive() {
    if (!isListening_) return;
    port_.Receive([&](QByteArrayView datagram) {
        if (!IsOwn(datagram)) input.Store(packets_.parse(datagram));
    });
}

void BroadcastDeviceClass::Broadcast(std::span<const Datagram> datagrams) {
    // Without listening no echo can be heard, so nothing needs to be remembered.
    if (isListening_) {
        const EngineTime now = GetEngineTimeMs();
        ForgetOldPackets(now);
        for (const Datagram& datagram : datagrams) {
            std::string whole;
            // The echo arrives in one piece, so the hash must cover the pieces joined in their
            // order.
            for (const QByteArrayView piece : datagram.pieces) whole.append(piece.begin(), piece.end());
            sent_[std::hash<std::string_view>()(whole)] = now;
        }
    }
    port_.Send(datagrams, packets_.port);
}

bool BroadcastDeviceClass::IsOwn(QByteArrayView datagram) const {
    const auto found = sent_.find(std::hash<std::string_view>()({datagram.data(), std::size_t(datagram.size())}));
    // Only the bytes count, not the sender. A packet sent at 1000 ms is still known as an echo at
    // 1500 ms, but not at 1501 ms.
    return found != sent_.end() && GetEngineTimeMs() - found->second <= longestEcho;
}

void BroadcastDeviceClass::ForgetOldPackets(EngineTime now) {
    constexpr std::size_t enough = 4096;
    // The search through all entries is spared while there are few. Those younger than longestEcho
    // stay, even beyond this number.
    if (sent_.size() < enough) return;
    std::erase_if(sent_, [=](const auto& packet) { return now - packet.second > longestEcho; });
}

void BroadcastDeviceClass::AddSockets(std::vector<int>& sockets) const {
    if (isListening_) sockets.push_back(port_.descriptor());
}

void BroadcastDeviceClass::Send(const UniverseFrame& frame) {
    datagrams_.clear();
    for (std::size_t i = 0; i < frame.levels.bytes.size(); ++i) {
        if (!frame.levels.isChanged[i]) continue;
        const std::size_t universe = frame.NumberAt(i);
        const auto [header, isNew] = headers_.try_emplace(universe);
        // Made once for each universe number and then used for all its packets.
        if (isNew) header->second = packets_.makeHeader(universe);
        datagrams_.push_back({broadcastAddress, {header->second, frame.levels.bytes[i], packets_.tail}});
    }
    Broadcast(datagrams_);
}
