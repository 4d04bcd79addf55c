/*
 * Keeps the listening sockets for sACN and spreads the multicast groups over them. Configure
 * gathers the wanted universes and joins those still missing; Receive parses each datagram once
 * and offers it to every device, which decides itself whether to take it. Since Configure can
 * close and open ports, the sockets have to be collected again after it.
 */
#include "outputs/protocols/StreamingDeviceE131Dispatch.h"

#include <algorithm>

#include "core/LogFileClass.h"
#include "outputs/CueSync.h"

void StreamingDeviceE131Dispatch::Configure(const NetworkAdapter& adapter) {
    if (adapter != adapter_) {
        adapter_ = adapter;
        ports_.clear();
        joined_.clear();
    }
    std::set<std::uint16_t> wanted = {cueSyncUniverse};
    // A snapshot reads these also when nothing in the show follows them.
    constexpr std::uint16_t alwaysHeard = 64;
    for (std::uint16_t universe = 1; universe <= alwaysHeard; ++universe) wanted.insert(universe);
    for (const StreamingDeviceE131Class* device : devices_) {
        for (std::size_t i = 0; i < inputUniverses; ++i) {
            if (device->input.IsWanted(i)) wanted.insert(static_cast<std::uint16_t>(i + 1));
        }
    }
    for (const std::uint16_t universe : wanted) {
        // A group that could not be joined stays out of the set and is tried again with the next
        // call. Joined groups are kept until the adapter changes.
        if (!joined_.contains(universe) && JoinGroup(universe)) joined_.insert(universe);
    }
}

// Tries the newest port first and opens another when that is full. With 20 groups for each socket,
// 64 universes take four. A new port that can't join is removed again, so the ones kept have at
// least one group.
bool StreamingDeviceE131Dispatch::JoinGroup(std::uint16_t universe) {
    const std::uint32_t group = E131UniverseClass::GroupOf(universe);
    if (!ports_.empty() && ports_.back().Join(group)) return true;
    if (!ports_.emplace_back().Open(adapter_, e131Port)) {
        engineLog.Write("Failed to open E1.31 listening port", LogCode::CriticalHardware);
    } else if (ports_.back().Join(group)) {
        return true;
    }
    ports_.pop_back();
    return false;
}

void StreamingDeviceE131Dispatch::AddSockets(std::vector<int>& sockets) const {
    for (const UdpPort& port : ports_) sockets.push_back(port.descriptor());
}

void StreamingDeviceE131Dispatch::Receive() {
    for (UdpPort& port : ports_) {
        port.Receive([&](QByteArrayView datagram) {
            const std::optional<E131Packet> packet = ParseE131(datagram);
            for (StreamingDeviceE131Class* device : devices_) {
                if (packet) device->Take(*packet);
            }
        });
    }
}
