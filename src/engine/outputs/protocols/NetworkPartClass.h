#pragma once

#include <vector>

#include "outputs/protocols/NetworkAdapter.h"

/// Something that the network thread runs: it has sockets of its own and never waits for one.
class NetworkPartClass {
  public:
    virtual ~NetworkPartClass() = default;

    /// Opens the sockets that are needed now; all anew when the adapter is another one. Called every second.
    virtual void Configure(const NetworkAdapter& adapter) = 0;
    /// Adds the sockets on which something may arrive.
    virtual void AddSockets(std::vector<int>& sockets) const = 0;
    virtual void Receive() = 0;
};
