#pragma once

#include <deque>
#include <set>

#include "outputs/protocols/NetworkPartClass.h"
#include "outputs/protocols/StreamingDeviceE131Class.h"

inline constexpr std::uint16_t e131Port = 5568;

/// Listens for all kinds of sACN, which share one port, and hands each packet to the devices. It joins the groups of
/// the universes that the show follows, and that of cue syncs.
class StreamingDeviceE131Dispatch : public NetworkPartClass {
  public:
    explicit StreamingDeviceE131Dispatch(std::vector<StreamingDeviceE131Class*> devices)
        : devices_(std::move(devices)) {}

    void Configure(const NetworkAdapter& adapter) override;
    void AddSockets(std::vector<int>& sockets) const override;
    void Receive() override;

  private:
    bool JoinGroup(std::uint16_t universe);

    const std::vector<StreamingDeviceE131Class*> devices_;
    NetworkAdapter adapter_;
    std::deque<UdpPort> ports_;  ///< the system lets each of them join only so many groups
    std::set<std::uint16_t> joined_;
};
