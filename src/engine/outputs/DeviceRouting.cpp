/*
 * Turns routes, numbered from 1, into runs counted from 0, and copies output levels along them
 * into the universes of a frame. Each edit sets areRoutesNew_; the next HandOver then has
 * FollowRoutes rebuild runs_, isRouted_ and numbers_, and sends every routed universe. Otherwise
 * FindDue picks those whose outputs changed, and Write fills them. Routes stay sorted by first
 * output and runs keep that order, which decides who wins where they overlap.
 */
#include "outputs/DeviceRouting.h"

#include <algorithm>

#include "core/PtrMapClass.h"

std::size_t HighestUniverse(ProtocolType type) {
    if (type == ProtocolType::ArtNet) return artnetUniverses;
    return type == ProtocolType::Sacn || type == ProtocolType::SecuredSacn ? sacnUniverses : 0;
}

bool DeviceRouting::AddRoute(RouteEntry route) {
    if (route.firstOutput < 1 || route.lastOutput < route.firstOutput || route.deviceStart < 1) return false;
    if (route.id == 0) route.id = NextSequenceNumber(routeIds_);
    // upper_bound puts the route behind those with the same first output, so the one added later
    // also writes later.
    const auto next = std::ranges::upper_bound(routes_, route.firstOutput, {}, &RouteEntry::firstOutput);
    routes_.insert(next, std::move(route));
    RoutesChanged();
    return true;
}

void DeviceRouting::RemoveRoute(std::int32_t id) {
    const auto route = std::ranges::find(routes_, id, &RouteEntry::id);
    if (route == routes_.end()) return;
    routes_.erase(route);
    RoutesChanged();
}

void DeviceRouting::SetRouteSource(std::int32_t id, RouteSource source) {
    const auto route = std::ranges::find(routes_, id, &RouteEntry::id);
    if (route == routes_.end()) return;
    route->source = source;
    RoutesChanged();
}

void DeviceRouting::ClearRoutes() {
    routes_.clear();
    RoutesChanged();
}

void DeviceRouting::RoutesChanged() {
    areRoutesNew_ = true;
    NextSequenceNumber(patchStamp);
}

void DeviceRouting::HandOver(const OutputBytes& outputs, FrameExchange& frames) {
    const bool isNew = areRoutesNew_ || outputs.levels.size() != outputCount_;
    if (isNew) FollowRoutes(outputs.levels.size(), frames.universes());
    const UniverseMask areLevelsDue = isNew ? isRouted_ : FindDue(outputs);
    // Priorities have a single mark for all outputs, so a change sends them for every routed
    // universe.
    const UniverseMask arePrioritiesDue = isNew || outputs.arePrioritiesChanged ? isRouted_ : UniverseMask();
    // After a change of routes a frame is posted even if no universe is routed any more, for it
    // has to say so.
    if (!isNew && areLevelsDue.none() && arePrioritiesDue.none()) return;

    UniverseFrame& frame = frames.Open();
    frame.numbers = numbers_;
    Write(frame.levels, areLevelsDue, outputs.levels);
    Write(frame.priorities, arePrioritiesDue, outputs.priorities);
    frames.Post();
}

void DeviceRouting::FollowRoutes(std::size_t outputs, std::size_t universes) {
    areRoutesNew_ = false;
    outputCount_ = outputs;
    runs_.clear();
    std::set<std::size_t> routed;
    // A universe number may exceed the places in a frame here; CloseRanks settles that afterwards.
    const std::size_t channels = std::max(universes, HighestUniverse(type)) * universeSize;
    for (const RouteEntry& route : routes_) {
        const auto output = static_cast<std::size_t>(route.firstOutput - 1);
        const auto channel = static_cast<std::size_t>(route.deviceStart - 1);
        const auto end = std::min(static_cast<std::size_t>(route.lastOutput), outputs);
        const bool isLive = route.source == RouteSource::Live || route.source == RouteSource::LiveAndBlind;
        if (route.source == RouteSource::Disabled || channel >= channels) continue;
        // A route beyond the last output still has its universe, which stays dark.
        routed.insert(channel / universeSize);
        if (output >= end) continue;
        // Outputs 1 to 600 sent to channel 501 give output 0, channel 500 and count 600. The run
        // ends before channel 1100, so universes 0, 1 and 2 are routed.
        const std::size_t count = std::min(end - output, channels - channel);
        if (isLive) runs_.push_back({output, channel, count});
        for (std::size_t i = channel / universeSize; i * universeSize < channel + count; ++i) routed.insert(i);
    }
    numbers_.clear();
    if (!routed.empty() && *routed.rbegin() >= universes) CloseRanks(routed, universes);
    isRouted_.reset();
    for (std::size_t place = 0; const std::size_t universe : routed) {
        // While numbers_ is empty, the place of a universe is its number. Universes for which no
        // place is left are not marked.
        if (place < universes) isRouted_.set(numbers_.empty() ? universe : place);
        ++place;
    }
}

/// A device has a place for each universe that a show can fill, but not for each number that they can have.
void DeviceRouting::CloseRanks(const std::set<std::size_t>& routed, std::size_t places) {
    const std::size_t channels = places * universeSize;
    numbers_.assign(routed.begin(), routed.end());
    for (Run& run : runs_) {
        // With 4 places and universes 0 and 6 routed, number 6 gets place 1, and channel 3082
        // becomes 522. A run across several universes stays in one piece, because all of them are
        // in the sorted set and so get neighbouring places.
        const auto place = std::ranges::lower_bound(numbers_, run.channel / universeSize) - numbers_.begin();
        run.channel = static_cast<std::size_t>(place) * universeSize + run.channel % universeSize;
        // A run whose place lies beyond the last is left with a count of 0; the inner min keeps
        // the subtraction from wrapping around.
        run.count = std::min(run.count, channels - std::min(run.channel, channels));
    }
}

UniverseMask DeviceRouting::FindDue(const OutputBytes& outputs) const {
    UniverseMask isDue;
    if (outputs.isChanged.none()) return isDue;
    for (const Run& run : runs_) {
        const std::size_t end = run.output + run.count;
        // Changes are marked by blocks of 512 outputs. The piece of a run within one block touches
        // at most two universes, those of its first and last channel: outputs 0 to 511 from
        // channel 500 on end at 1011, so universes 0 and 1 are due.
        for (std::size_t output = run.output, next; output < end; output = next) {
            const std::size_t block = output / universeSize;
            next = std::min((block + 1) * universeSize, end);
            if (!outputs.isChanged[block]) continue;
            isDue.set((run.channel + output - run.output) / universeSize);
            isDue.set((run.channel + next - 1 - run.output) / universeSize);
        }
    }
    return isDue;
}

void DeviceRouting::Write(UniverseSet& universes, const UniverseMask& isDue,
                          std::span<const std::uint8_t> outputs) const {
    universes.isRouted = outputs.empty() ? UniverseMask() : isRouted_;
    // Marks that the frame already has stay for universes still routed and are taken from the
    // others.
    universes.isChanged &= universes.isRouted;
    for (std::size_t i = 0; i < universes.bytes.size(); ++i) {
        if (!isDue[i] || outputs.empty()) continue;
        universes.isChanged.set(i);
        // Cleared first, so that channels which no run reaches are dark.
        universes.bytes[i] = {};
        const std::size_t start = i * universeSize;
        for (const Run& run : runs_) {
            // For universe 1 and a run from output 0 to channel 500, first is 512, and the copy
            // begins with output 12 at byte 0.
            const std::size_t first = std::max(run.channel, start);
            const std::size_t end = std::min(run.channel + run.count, start + universeSize);
            if (first >= end) continue;
            std::ranges::copy(outputs.subspan(run.output + first - run.channel, end - first),
                              universes.bytes[i].begin() + static_cast<std::ptrdiff_t>(first - start));
        }
    }
}
