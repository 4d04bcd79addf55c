#pragma once

#include <atomic>
#include <memory>
#include <vector>

#include "core/Mailbox.h"
#include "lua/TcpSocketClass.h"
#include "outputs/protocols/NetworkPartClass.h"
#include "outputs/protocols/UdpPort.h"
#include "show/ShowSetup.h"
#include "surfaces/stations/SystemStateClientClass.h"

/// Lets stations on the network follow the values of attributes: they subscribe on TCP port 3799, get the whole state
/// once, and from then on what changes.
///
/// The tick only copies what changed, and not even that while nobody has subscribed. Sockets and the choice of what
/// each station gets belong to the network thread, which owns this. A port that is in use is no error.
class SystemStateProtocolClass : public NetworkPartClass {
  public:
    SystemStateProtocolClass();
    ~SystemStateProtocolClass() override;

    /// Called once a tick, after the attributes were evaluated.
    void Send();
    /// A show goes, and its lights with it: the next one may not have them.
    void TellDark();
    /// Another show has opened: everybody gets all of it.
    void TellEverything() { isRefreshDue_ = true; }

    // --- For the network thread ---

    void Configure(const NetworkAdapter& adapter) override;
    void AddSockets(std::vector<int>& sockets) const override;
    void Receive() override;
    EngineTime Service(EngineTime now) override;

  private:
    void Post(std::vector<AttributeState> states);

    struct Connection {
        TcpSocketClass socket;
        SystemStateClientClass client = {};
    };
    /// False when the connection is over.
    bool Read(Connection& connection);

    Mailbox<std::vector<AttributeState>> updates_{16};  ///< one entry a tick
    std::atomic<bool> hasSubscribers_ = false;
    std::atomic<bool> isRefreshDue_ = false;

    const TcpSocketClass listener_;
    std::vector<Connection> connections_;
    /// Keeps the console a member of the stations' multicast group. It has no peers by UDP: nothing is sent or read.
    UdpPort groupPort_;
};

/// Null while the network doesn't run.
inline SystemStateProtocolClass* stationState = nullptr;

/// Before the network thread starts.
void StartStationState();
/// The tick's row.
void SendStationState();

class StationStateFollowsShow : public ShowListener {
    void ShowStarted() override;
    void ShowEnds() override;
};
inline StationStateFollowsShow stationStateFollowsShow;
