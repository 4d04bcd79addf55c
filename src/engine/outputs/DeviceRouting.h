#pragma once

#include <QString>
#include <array>
#include <cstdint>
#include <set>
#include <span>
#include <vector>

#include "outputs/OutputLevels.h"
#include "outputs/ProtocolType.h"
#include "outputs/UniverseFrame.h"

class ShowFileStream;

/// Which levels a route carries. What sessions edit blind isn't sent by any protocol: a blind route keeps its universes
/// dark.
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

/// The highest number that a universe can have in a protocol; 0 where it is the number of its universes.
std::size_t HighestUniverse(ProtocolType type);

/// What a show keeps of one protocol: its settings, and the routes by which outputs reach its universes. The list of
/// output devices owns one for each protocol. Guarded by the engine lock.
class DeviceRouting {
  public:
    /// The counter gives new routes their ids; all devices of a list share it.
    DeviceRouting(ProtocolType type, int& routeIds) : type(type), routeIds_(routeIds) {}
    DeviceRouting(const DeviceRouting&) = delete;
    DeviceRouting& operator=(const DeviceRouting&) = delete;

    /// A route without an id gets a new one. False for one that names no outputs or no channel.
    bool AddRoute(RouteEntry route);
    void RemoveRoute(std::int32_t id);
    void SetRouteSource(std::int32_t id, RouteSource source);
    void ClearRoutes();
    /// Ascending by first output; those that begin at the same one in the order in which they were added.
    const std::vector<RouteEntry>& routes() const { return routes_; }

    /// Hands the universes over into which outputs go that changed; all of them when the routes changed or the number
    /// of outputs. Where routes meet, the later one counts.
    void HandOver(const OutputBytes& outputs, FrameExchange& frames);

    const ProtocolType type;
    std::array<std::int32_t, 10> settings = {};  ///< each protocol gives them its own meaning

  private:
    /// A route as far as there are outputs; everything counts from 0.
    struct Run {
        std::size_t output;
        std::size_t channel;
        std::size_t count;
    };
    void RoutesChanged();
    void FollowRoutes(std::size_t outputs, std::size_t universes);
    void CloseRanks(const std::set<std::size_t>& routed, std::size_t places);
    /// The universes that hold outputs of the changed blocks.
    UniverseMask FindDue(const OutputBytes& outputs) const;
    void Write(UniverseSet& universes, const UniverseMask& isDue, std::span<const std::uint8_t> outputs) const;

    int& routeIds_;
    std::vector<RouteEntry> routes_;
    bool areRoutesNew_ = true;

    // Found when the routes or the number of outputs changed.
    std::size_t outputCount_ = 0;
    std::vector<std::size_t> numbers_;  ///< as in the frame
    std::vector<Run> runs_;
    UniverseMask isRouted_;
};
