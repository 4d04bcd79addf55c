// What the console's hardware, its wall stations and the station state cost a tick. Without stations and subscribers
// all of it together may take 0.01 ms, however much moves on stage.

#include <benchmark/benchmark.h>

#include "PlaybackShow.h"
#include "outputs/protocols/NetworkSupervisorThread.h"
#include "surfaces/hardware/HardwareInterface.h"
#include "surfaces/hardware/HardwareLines.h"
#include "surfaces/stations/SystemNetworkSlidersButtonsClass.h"
#include "surfaces/stations/SystemStateProtocolClass.h"

namespace {
void SurfacesAtRest(benchmark::State& state) {
    const PlaybackShow show;
    networkThread = std::make_unique<NetworkSupervisorThread>();
    StartStationState();
    hardwareInterface = std::make_unique<HardwareInterface>();
    networkSlidersButtons = std::make_unique<SystemNetworkSlidersButtonsClass>();
    for (auto _ : state) {
        FollowHardware();
        FollowWallStations();
        SendStationState();
    }
    networkSlidersButtons.reset();
    hardwareInterface.reset();
    networkThread.reset();
}
BENCHMARK(SurfacesAtRest)->Unit(benchmark::kMicrosecond);

/// What the network thread spends on one subscriber while so many attributes fade.
void UpdateSubscriber(benchmark::State& state) {
    SystemStateClientClass client;
    client.Take(QByteArray::fromHex("feed0000 0000000c 00000000 000fffff ffffffff"));
    const std::vector states(static_cast<std::size_t>(state.range(0)),
                             AttributeState{Handle::Attribute(intensityId, 1), 50000, 0, intensityFamily});
    for (auto _ : state) {
        client.QueueUpdates(states);
        client.MarkSent(std::ssize(client.unsent()));
    }
}
BENCHMARK(UpdateSubscriber)->Arg(1000)->Arg(10000)->Unit(benchmark::kMicrosecond);
}  // namespace
