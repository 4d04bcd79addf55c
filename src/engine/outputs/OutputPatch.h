#pragma once

#include <QString>
#include <cstdint>
#include <vector>

#include "core/Dmx.h"
#include "core/Handle.h"

class ShowFileStream;

inline constexpr int maxOutputs = networkUniverses * universeSize;

/// One channel of a fixture; the part and the channel within it are numbered from 1.
struct FixtureChannel {
    std::int32_t fixture = 0;  ///< the fixture's number; 0 names none
    std::int32_t part = 0;
    std::int32_t channel = 0;

    friend bool operator==(const FixtureChannel&, const FixtureChannel&) = default;
};

/// What drives one output and what bounds its level. Levels are in thousandths of a percent. All that computing an
/// output takes stands here together, in less than a cache line, for a tick computes those few that changed.
struct OutputEntry {
    // Flags
    static constexpr std::uint32_t parkGroup = 0x07;  ///< with which the output is parked; 0 not parked
    static constexpr std::uint32_t hasMinimum = 0x08;
    static constexpr std::uint32_t hasMaximum = 0x10;
    static constexpr std::uint32_t hasProportion = 0x20;
    static constexpr std::uint32_t isFlashing = 0x10000;
    static constexpr std::uint32_t isCaptured = 0x20000;
    static constexpr std::uint32_t isHighlighted = 0x40000;

    FixtureChannel source = {};
    Handle profile = {};
    std::uint32_t flags = 0;
    std::int32_t proportion = 100000;
    std::int32_t parkLevel = 0;
    std::int32_t minimumLevel = 0;
    std::int32_t maximumLevel = 100000;
    std::uint32_t inputAddress = 0;  ///< DMX input that goes before the fixture: protocol << 24 | channel; 0 none

    // Not kept in files.
    std::int32_t captureLevel = 0;
    std::int32_t priority = noPriority;  ///< 0 to 255, for protocols that know one for each channel

    static constexpr std::int32_t noPriority = -1;  ///< that of the console

    /// Only the priority is the output's own and stays.
    void Unpatch() { *this = {.priority = priority}; }
    void Transfer(ShowFileStream& stream);
};

struct OutputPatch {
    QString name;
    std::vector<OutputEntry> entries;

    void Transfer(ShowFileStream& stream);
};

/// A copy of a patch that is edited while the patch itself plays on.
class PatchDraft {
  public:
    explicit PatchDraft(const OutputPatch& original) : patch{{}, original.entries}, before_(original.entries) {}

    void Resize(std::size_t count);
    /// Brings to the patch what was changed in the draft. All else there stays, also what changed meanwhile.
    void ApplyTo(OutputPatch& original) const;

    OutputPatch patch;

  private:
    std::vector<OutputEntry> before_;
};
