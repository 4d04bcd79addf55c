/*
 * Holds the levels received over a protocol as atomics, one byte per channel and one time of last
 * contact per universe, so the network thread and the readers share them without a lock. A reader
 * judges a level by the age of its universe's stamp. SetWanted gates both ends: while no universe
 * is wanted, Read gives nothing and Store doesn't report new input.
 */
#include "outputs/DmxInput.h"

#include <algorithm>

#include "core/EngineState.h"

using namespace std::chrono_literals;

namespace {
constexpr auto memory = 6000ms;
constexpr EngineTime never = EngineTime::min();
}  // namespace

DmxInput::DmxInput(std::size_t universes) : levels_(universes * universeSize), heard_(universes), isWanted_(universes) {
    for (std::atomic<EngineTime>& heard : heard_) heard = never;
}

void DmxInput::Store(const ReceivedLevels& received) {
    const auto channels = static_cast<std::int64_t>(levels_.size());
    if (received.levels.isEmpty() || received.channel < 0 || received.channel >= channels) return;
    const auto first = static_cast<std::size_t>(received.channel);
    const auto count =
        static_cast<std::size_t>(std::min<std::int64_t>(received.levels.size(), channels - received.channel));
    for (std::size_t i = 0; i < count; ++i) {
        levels_[first + i].store(static_cast<std::uint8_t>(received.levels[static_cast<qsizetype>(i)]),
                                 std::memory_order_relaxed);
    }
    // With 512 channels per universe, 600 levels from channel 0 mark universe 0 alone; the 88
    // levels beyond it are stored but don't make universe 1 count as heard.
    for (std::size_t universe = first / universeSize; universe < (first + count) / universeSize; ++universe) {
        MarkHeard(universe);
    }
    if (isAnyWanted_) dmxInputReceived = true;
}

bool DmxInput::IsHeard(std::int64_t channel) const {
    if (channel < 0 || channel >= std::ssize(levels_)) return false;
    const EngineTime heard = heard_[static_cast<std::size_t>(channel) / universeSize];
    // The test for never comes first, as subtracting the lowest time would overflow. A stamp later
    // than nowMs gives a negative age and counts as heard.
    return heard != never && nowMs.load() - heard <= memory;
}

void DmxInput::HoldLevels() {
    const EngineTime now = GetEngineTimeMs();
    for (std::atomic<EngineTime>& heard : heard_) {
        // A universe past its six seconds isn't renewed, so levels that already read as dark don't
        // come back.
        if (heard.load() != never && now - heard.load() <= memory) heard = now;
    }
}

std::optional<std::uint8_t> DmxInput::Read(std::int64_t channel) const {
    if (!isAnyWanted_ || channel < 0 || channel >= std::ssize(levels_)) return {};
    const auto index = static_cast<std::size_t>(channel);
    if (heard_[index / universeSize].load() == never) return {};
    return IsHeard(channel) ? levels_[index].load(std::memory_order_relaxed) : std::uint8_t{0};
}

bool DmxInput::SetWanted(const UniverseMask& universes) {
    bool isNew = false;
    for (std::size_t i = 0; i < isWanted_.size(); ++i) {
        isNew |= isWanted_[i].exchange(universes[i]) != universes[i];
    }
    isAnyWanted_ = std::ranges::any_of(isWanted_, [](const auto& isWanted) { return isWanted.load(); });
    return isNew;
}
