#pragma once

#include <bitset>
#include <span>
#include <vector>

#include "outputs/OutputPatch.h"
#include "values/FixtureClass.h"

/// A byte for each output.
struct OutputBytes {
    std::span<const std::uint8_t> levels = {};
    std::bitset<maxOutputs / universeSize> isChanged = {};  ///< for each block of 512
    std::span<const std::uint8_t> priorities = {};          ///< none while no output has its own
    bool arePrioritiesChanged = false;
};

/// Turns what stands behind the outputs into DMX bytes. A tick computes only the outputs for which something changed:
/// what drives each of them is looked up once and holds until the patch changes. Guarded by the engine lock.
class OutputLevels {
  public:
    /// The outputs that are now to be sent.
    const OutputBytes& Update(const OutputPatch& patch, std::uint32_t activeParkGroups);
    /// As they were last sent.
    const std::vector<std::uint8_t>& levels() const { return levels_; }

    /// For a change of one output that leaves all others as they are: moves the patch stamp.
    void Follow(const OutputEntry& entry, int index);
    void RefreshPriorities() { arePrioritiesDue_ = true; }

    /// The outputs, from 0, that are computed in every tick: they blink or follow an input.
    const std::vector<int>& restless() const { return restless_; }

  private:
    /// The channel of a fixture that drives an output.
    struct Source {
        const FixtureClass* fixture = nullptr;
        std::span<const LibraryChannel> rows;  ///< none for a dimmer without a type
        bool isRestless = false;
    };
    void Link(const OutputPatch& patch);
    void LinkOutput(const OutputEntry& entry, std::size_t index);
    /// The outputs are ascending.
    void ComputeEach(const OutputPatch& patch, const std::vector<int>& outputs);
    void Compute(const OutputEntry& entry, std::size_t index);
    std::uint8_t ComputeSource(const OutputEntry& entry, std::size_t index);
    std::uint8_t ApplyOverrides(const OutputEntry& entry, std::uint8_t level) const;

    void UpdatePriorities(const OutputPatch& patch);

    std::vector<std::uint8_t> levels_;
    std::vector<std::uint8_t> sourceLevels_;  ///< before the output's own settings
    std::vector<Source> sources_;
    /// The intensity behind each output that sends nothing but that, as most do; null for the others.
    std::vector<const AttributeClass*> dimmers_;
    std::vector<int> allOutputs_;
    std::vector<int> restless_;
    std::vector<std::uint8_t> priorities_;
    OutputBytes bytes_;
    std::uint32_t activeParkGroups_ = 0;
    std::uint8_t usualPriority_ = 0;
    int linkStamp_ = 0;  ///< the patch stamp for which the sources are right
    bool isEverythingDue_ = true;
    bool arePrioritiesDue_ = true;
};
