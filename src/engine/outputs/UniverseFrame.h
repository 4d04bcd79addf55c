#pragma once

#include <array>
#include <bitset>
#include <cstdint>
#include <mutex>
#include <vector>

#include "core/Dmx.h"

/// One bit for each universe that a device sends; no device has more.
using UniverseMask = std::bitset<networkUniverses>;

/// The universes of a device on their way to the network. Those that didn't change hold anything.
struct UniverseSet {
    std::vector<std::array<std::uint8_t, universeSize>> bytes = {};
    UniverseMask isRouted = {};   ///< outputs go there: the universe is repeated as long as that lasts
    UniverseMask isChanged = {};  ///< to be sent
};

/// All that a device sends.
struct UniverseFrame {
    /// The universes, from 0, that stand here; none while each has its own place.
    std::vector<std::size_t> numbers;
    std::size_t NumberAt(std::size_t place) const { return numbers.empty() ? place : numbers[place]; }

    UniverseSet levels;
    UniverseSet priorities;  ///< of single channels; no universes where the protocol doesn't know them
};

/// Brings frames from the tick to the network thread. Neither waits for the other's work: each has a frame of its own,
/// and the lock covers their exchange alone. A frame that nobody took goes back to the tick, which adds to it.
class FrameExchange {
  public:
    explicit FrameExchange(const UniverseFrame& empty) : frames_{empty, empty} {}

    std::size_t universes() const { return frames_[0].levels.bytes.size(); }
    /// For the tick: the frame to write to, until Post.
    UniverseFrame& Open();
    void Post();
    /// For the network thread: the newest frame, which is its own until the next call; null when there is none.
    UniverseFrame* Take();

  private:
    std::mutex mutex_;
    std::array<UniverseFrame, 2> frames_;
    std::size_t written_ = 0;
    bool isPosted_ = false;
};
