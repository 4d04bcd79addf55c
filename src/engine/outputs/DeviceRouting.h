#pragma once

#include <QString>
#include <array>
#include <cstdint>
#include <vector>

#include "outputs/ProtocolType.h"
#include "records/ShowFileStream.h"

/// Which levels a route carries.
enum class RouteSource : std::int32_t { Disabled = 0, Live = 1, Blind = 2, LiveAndBlind = 3 };

/// Carries a run of outputs to a run of a device's channels. Both are numbered from 1; channels run on across the
/// device's universes of 512.
struct RouteEntry {
    std::int32_t firstOutput = 0;
    std::int32_t lastOutput = 0;
    std::int32_t deviceStart = 0;  ///< the channel that the first output goes to
    RouteSource source = RouteSource::Live;
    QString notes = {};
    std::int32_t id = 0;

    void Transfer(ShowFileStream& stream);
};

/// What a show keeps of one protocol: its settings, and the routes by which outputs reach its universes. The list of
/// output devices owns one for each protocol. Guarded by the engine lock.
class DeviceRouting {
  public:
    /// The counter gives new routes their ids; all devices of a list share it.
    DeviceRouting(ProtocolType type, int& routeIds) : type(type), routeIds_(routeIds) {}
    DeviceRouting(const DeviceRouting&) = delete;
    DeviceRouting& operator=(const DeviceRouting&) = delete;

    /// A route without an id gets a new one; one that names no outputs or no channel is ignored.
    void AddRoute(RouteEntry route);
    void RemoveRoute(std::int32_t id);
    void ClearRoutes() { routes_.clear(); }
    /// Ascending by first output; those that begin at the same one in the order in which they were added.
    const std::vector<RouteEntry>& routes() const { return routes_; }

    const ProtocolType type;
    std::array<std::int32_t, 10> settings = {};  ///< each protocol gives them its own meaning

  private:
    int& routeIds_;
    std::vector<RouteEntry> routes_;
};
