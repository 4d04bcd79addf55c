/*
 * Works out the byte of each output from its source and its overrides, and notes which universes
 * changed. Update links anew when patchStamp or the number of outputs differs, then computes
 * either all outputs or just the reported and the restless ones. Linking looks up fixtures and
 * channel rows beforehand so that computing needn't search, which makes the stored pointers only
 * as current as patchStamp. A level comes from an input, a fixture or, failing both, is 0, and the
 * overrides are then laid over it.
 */
#include "outputs/OutputLevels.h"

#include <algorithm>
#include <numeric>

#include "core/EngineState.h"
#include "core/Level.h"
#include "core/Prefetch.h"
#include "library/ProfileClass.h"
#include "outputs/StreamingDevicesClass.h"
#include "outputs/protocols/StreamingDeviceE131Class.h"
#include "values/ChangedOutputs.h"
#include "values/ChannelConversion.h"
#include "values/FullPass.h"
#include "values/SessionState.h"

namespace {
constexpr std::uint8_t markedLevel = 204;  ///< of outputs that the operator looks for on stage

bool HasProfile(const OutputEntry& entry) { return entry.profile && entry.profile != linearProfile; }

std::uint8_t ApplyProfile(Handle handle, std::uint8_t level) {
    const ProfileClass* const profile = PtrMapClass::Find(profilePool, handle);
    if (profile == nullptr) return level;
    // Levels count thousandths of a percent, so 50000 gives 50000 * 255 / 100 / 1000 = 127;
    // integer division drops the rest.
    return static_cast<std::uint8_t>(std::clamp(profile->MapPercent(ByteToLevel(level)), 0, fullLevel) * 255 / 100 /
                                     1000);
}

std::uint8_t ApplyProportion(std::int32_t proportion, std::uint8_t level) {
    // A proportion of 50000 is half and turns level 200 into 100. With 150000 it would be 300,
    // which the clamp cuts to 255.
    return static_cast<std::uint8_t>(std::clamp(static_cast<double>(level) * proportion / 100 / 1000, 0.0, 255.0));
}

/// Always inlined: g++ takes a function that only prefetches for one that does nothing, and drops its calls.
[[gnu::always_inline]] inline void PrefetchValues(const LibraryChannel& row, const FixtureClass& fixture) {
    for (const int place : row.places) {
        if (place != nowhere) Prefetch<2>(fixture.AttributeAt(place));
    }
}

/// The operator sees whether it is this lamp.
std::uint8_t FlashLevel() {
    const bool doesBlink = consoleSessionState != nullptr && consoleSessionState->doFlashesBlink;
    return doesBlink && !blinkPhase ? 0 : markedLevel;
}
}  // namespace

const OutputBytes& OutputLevels::Update(const OutputPatch& patch, std::uint32_t activeParkGroups) {
    if (linkStamp_ != patchStamp || levels_.size() != patch.entries.size()) Link(patch);
    // Full passes follow each other while a cue runs. What they change is listed; the last one makes sure of the rest.
    isEverythingDue_ |= fullPassCountdown == 1 || activeParkGroups != activeParkGroups_;
    activeParkGroups_ = activeParkGroups;
    bytes_.isChanged.reset();
    const std::vector<int>& changed = changedOutputs.Take();
    if (isEverythingDue_) {
        ComputeEach(patch, allOutputs_);
    } else {
        ComputeEach(patch, changed);
        // Flashing outputs and those with an input can change without being in the changed list,
        // so they are computed in each update.
        ComputeEach(patch, restless_);
    }
    isEverythingDue_ = false;
    bytes_.levels = levels_;
    UpdatePriorities(patch);
    return bytes_;
}

// The outputs must be in ascending order, because lower_bound cuts off the indexes beyond levels_.
// This is why restless_ is kept sorted.
void OutputLevels::ComputeEach(const OutputPatch& patch, const std::vector<int>& outputs) {
    // Most of the time is the way through memory from an output to its values. Each step of it is asked for some
    // outputs ahead.
    const std::span known(outputs.begin(), std::ranges::lower_bound(outputs, std::ssize(levels_)));
    for (std::size_t i = 0; i < known.size(); ++i) {
        const auto ahead = [&](std::size_t steps) {
            return static_cast<std::size_t>(known[std::min(i + steps, known.size() - 1)]);
        };
        if (const AttributeClass* const dimmer = dimmers_[ahead(32)]) {
            __builtin_prefetch(&dimmer->sentValue);
        } else {
            Prefetch<1>(&sources_[ahead(48)]);
            Prefetch<1>(&patch.entries[ahead(32)]);
            Prefetch<2>(sources_[ahead(32)].fixture);
            // LinkOutput fills rows only when it has found a fixture, so the pointer can be
            // followed whenever rows isn't empty.
            if (const Source& far = sources_[ahead(20)]; !far.rows.empty()) Prefetch<3>(far.fixture->attributes.data());
            if (const Source& near = sources_[ahead(10)]; !near.rows.empty())
                PrefetchValues(near.rows.front(), *near.fixture);
        }
        Compute(patch.entries[ahead(0)], ahead(0));
    }
}

void OutputLevels::UpdatePriorities(const OutputPatch& patch) {
    const std::uint8_t usual = SentPriority(sacnPriority);
    bytes_.arePrioritiesChanged = arePrioritiesDue_ || usual != usualPriority_;
    if (!bytes_.arePrioritiesChanged) return;
    arePrioritiesDue_ = false;
    usualPriority_ = usual;
    priorities_.clear();
    const auto hasOwn = [](const OutputEntry& entry) { return entry.priority != OutputEntry::noPriority; };
    // The list stays empty when no output has a priority of its own. As soon as one has, it holds
    // a value for each output, the usual one for the rest.
    if (std::ranges::any_of(patch.entries, hasOwn)) {
        for (const OutputEntry& entry : patch.entries) {
            priorities_.push_back(hasOwn(entry) ? SentPriority(static_cast<std::uint8_t>(entry.priority)) : usual);
        }
    }
    bytes_.priorities = priorities_;
}

void OutputLevels::Follow(const OutputEntry& entry, int index) {
    // Whether the links were current has to be known before patchStamp moves. If they were,
    // linking this one output is enough and the new stamp is adopted; if not, linkStamp_ stays
    // behind and the next Update links everything.
    const bool isLinked = linkStamp_ == patchStamp;
    NextSequenceNumber(patchStamp);
    if (!isLinked) return;
    linkStamp_ = patchStamp;
    LinkOutput(entry, static_cast<std::size_t>(index));
    changedOutputs.Add(index);
}

void OutputLevels::Link(const OutputPatch& patch) {
    linkStamp_ = patchStamp;
    isEverythingDue_ = arePrioritiesDue_ = true;
    const std::size_t count = patch.entries.size();
    levels_.resize(count);
    sourceLevels_.resize(count);
    // Resetting isRestless in the sources belongs with emptying restless_: LinkOutput enters an
    // output only when its state changes, so a leftover true would keep a flashing output off the
    // list.
    sources_.assign(count, {});
    dimmers_.resize(count);
    allOutputs_.resize(count);
    std::iota(allOutputs_.begin(), allOutputs_.end(), 0);
    restless_.clear();
    for (std::size_t i = 0; i < count; ++i) LinkOutput(patch.entries[i], i);
}

void OutputLevels::LinkOutput(const OutputEntry& entry, std::size_t index) {
    Source& source = sources_[index];
    source.fixture =
        entry.source.fixture == 0 ? nullptr : fixturePool->GetFixture(static_cast<std::uint32_t>(entry.source.fixture));
    source.rows = {};
    if (source.fixture != nullptr) {
        source.rows = source.fixture->FindChannelRows(entry.source.part, entry.source.channel);
    }
    const bool isPlain = entry.flags == 0 && entry.inputAddress == 0 && !HasProfile(entry);
    const bool isDimmer = source.fixture != nullptr && source.rows.empty();
    // With no flags, input or profile to apply, Compute can take the intensity straight from this
    // pointer and skip the source and the overrides.
    dimmers_[index] = isPlain && isDimmer ? source.fixture->GetIntensityAttribute() : nullptr;

    const bool isRestless = (entry.flags & entry.isFlashing) != 0 || entry.inputAddress != 0;
    if (isRestless == source.isRestless) return;
    source.isRestless = isRestless;
    if (isRestless) {
        restless_.insert(std::ranges::lower_bound(restless_, static_cast<int>(index)), static_cast<int>(index));
    } else {
        std::erase(restless_, static_cast<int>(index));
    }
}

void OutputLevels::Compute(const OutputEntry& entry, std::size_t index) {
    const AttributeClass* const dimmer = dimmers_[index];
    const std::uint8_t level =
        dimmer != nullptr ? LevelToByte(dimmer->sentValue) : ApplyOverrides(entry, ComputeSource(entry, index));
    if (level == levels_[index]) return;
    levels_[index] = level;
    bytes_.isChanged.set(index / universeSize);
}

std::uint8_t OutputLevels::ComputeSource(const OutputEntry& entry, std::size_t index) {
    // An input replaces the fixture's level even when it reads 0; the fixture counts again once
    // Read gives nothing at all.
    if (const auto input = StreamingDevicesClass::ReadInputChannel(entry.inputAddress)) return *input;
    const Source& source = sources_[index];
    if (source.fixture == nullptr) return 0;
    if (source.rows.empty()) return LevelToByte(source.fixture->GetIntensityAttribute()->sentValue);
    return sourceLevels_[index] = ChannelDmxByte(source.rows, *source.fixture, liveBuffer, sourceLevels_[index]);
}

std::uint8_t OutputLevels::ApplyOverrides(const OutputEntry& entry, std::uint8_t level) const {
    const auto has = [&](std::uint32_t flag) { return (entry.flags & flag) != 0; };
    // Capture beats parking, and both return before the rest, so proportion, profile and limits
    // don't touch them.
    if (has(entry.isCaptured)) return LevelToByte(entry.captureLevel);
    const std::uint32_t parkGroup = entry.flags & entry.parkGroup;
    // Group 3 tests bit 2 of the active groups. This needs the group number to sit in the lowest
    // bits of flags.
    if (parkGroup != 0 && (activeParkGroups_ >> (parkGroup - 1) & 1) != 0) return LevelToByte(entry.parkLevel);

    if (has(entry.hasProportion)) level = ApplyProportion(entry.proportion, level);
    if (HasProfile(entry)) level = ApplyProfile(entry.profile, level);
    if (has(entry.isFlashing)) {
        // The flash replaces what proportion and profile made, but the limits below still apply to
        // it.
        level = FlashLevel();
    } else if (has(entry.isHighlighted)) {
        level = markedLevel;
    }
    if (has(entry.hasMinimum)) level = std::max(level, LevelToByte(entry.minimumLevel));
    // The maximum comes last and wins: with a minimum of 60% and a maximum of 40%, the output gets
    // 40%.
    if (has(entry.hasMaximum)) level = std::min(level, LevelToByte(entry.maximumLevel));
    return level;
}
