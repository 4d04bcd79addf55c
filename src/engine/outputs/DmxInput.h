#pragma once

#include <QByteArray>
#include <atomic>
#include <cstdint>
#include <optional>
#include <vector>

#include "core/EngineClock.h"
#include "outputs/UniverseFrame.h"

/// Levels that a packet brings for a run of channels; the first of a device's channels is 0.
struct ReceivedLevels {
    std::int64_t channel = 0;
    QByteArray levels = {};
};

/// The levels that reach the console over a protocol. The network thread writes them; every thread may read them at any
/// time. A universe that was silent for six seconds reads as dark; one that was never heard says nothing.
class DmxInput {
  public:
    explicit DmxInput(std::size_t universes);

    // --- For the network thread ---

    /// What leaves the device's channels is cut off. Whole universes count as heard from now on.
    void Store(const ReceivedLevels& received);
    void MarkHeard(std::size_t universe) { heard_[universe] = GetEngineTimeMs(); }
    /// The source is there and tells only what changes: what it has told still holds.
    void HoldLevels();
    bool IsWanted(std::size_t universe) const { return isWanted_[universe]; }
    bool IsAnyWanted() const { return isAnyWanted_; }

    // --- For the engine ---

    /// Somebody has sent the channel's universe in the last seconds.
    bool IsHeard(std::int64_t channel) const;
    /// Nothing for a channel that doesn't exist or has never reported, and for all while nobody wants the protocol.
    std::optional<std::uint8_t> Read(std::int64_t channel) const;
    /// The universes that something listens to; true when they are others than before.
    bool SetWanted(const UniverseMask& universes);

  private:
    std::vector<std::atomic<std::uint8_t>> levels_;
    std::vector<std::atomic<EngineTime>> heard_;
    std::vector<std::atomic<bool>> isWanted_;
    std::atomic<bool> isAnyWanted_ = false;
};

/// Something came in since the tick last looked.
inline std::atomic<bool> dmxInputReceived = false;
