#include "outputs/DeviceRouting.h"

#include <algorithm>

#include "core/PtrMapClass.h"

void DeviceRouting::AddRoute(RouteEntry route) {
    if (route.firstOutput < 1 || route.lastOutput < route.firstOutput || route.deviceStart < 1) return;
    if (route.id == 0) route.id = NextSequenceNumber(routeIds_);
    const auto next = std::ranges::upper_bound(routes_, route.firstOutput, {}, &RouteEntry::firstOutput);
    routes_.insert(next, std::move(route));
    NextSequenceNumber(patchStamp);
}

void DeviceRouting::RemoveRoute(std::int32_t id) {
    const auto route = std::ranges::find(routes_, id, &RouteEntry::id);
    if (route == routes_.end()) return;
    routes_.erase(route);
    NextSequenceNumber(patchStamp);
}
