#pragma once

#include <vector>

#include "core/EngineClock.h"
#include "outputs/protocols/NetworkAdapter.h"

/// Something that the network thread runs: it has sockets of its own and never waits for one. It never takes the
/// engine lock: what it hears goes into a Mailbox that a row of the tick empties.
class NetworkPartClass {
  public:
    virtual ~NetworkPartClass() = default;

    /// Opens the sockets that are needed now; all anew when the adapter is another one. Called every second.
    virtual void Configure(const NetworkAdapter& adapter) = 0;
    /// Adds the sockets on which something may arrive.
    virtual void AddSockets(std::vector<int>& sockets) const = 0;
    virtual void Receive() = 0;
    /// Does what is due by now, and says when to call again at the latest. Called at every wake of the thread.
    virtual EngineTime Service(EngineTime /*now*/) { return EngineTime::max(); }
};
