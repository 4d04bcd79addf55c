/*
 * Brings received levels into the engine, both as live sources for outputs and fixture intensities
 * and as snapshots that turn incoming DMX into attribute values. ApplyInput drives the work: it
 * renews once a second what the devices should listen to, collects the flag raised by new input,
 * then updates the fixtures and steps the snapshots. ConfigureInputs decides which universes are
 * wanted, and a device with none gives no levels. An input address holds the protocol in its top 8
 * bits and a channel from 1 in the lower 24.
 */
#include <algorithm>

#include "core/EngineState.h"
#include "core/Level.h"
#include "outputs/StreamingDevicesClass.h"
#include "outputs/protocols/NetworkSupervisorThread.h"
#include "outputs/quillnet/StreamingDeviceQuillnetClass.h"
#include "values/ChannelConversion.h"

using namespace std::chrono_literals;

namespace {
/// The protocol of an input as patches name it.
ProtocolType TypeOfInput(ProtocolType type) {
    return type == ProtocolType::ConsoleDmxInput ? ProtocolType::ConsoleDmx : type;
}
// 0x02000201 has type 2 and channel 0x201 = 513, which ChannelOfInput makes 512, the first of the
// second universe at 512 channels each.
ProtocolType TypeOfInput(std::uint32_t address) { return TypeOfInput(static_cast<ProtocolType>(address >> 24)); }
/// Its channel, from 0.
std::int64_t ChannelOfInput(std::uint32_t address) { return std::int64_t{address & 0xFFFFFF} - 1; }

const DmxInput* FindInput(ProtocolType type) {
    const StreamingDeviceClass* const device =
        networkThread == nullptr ? nullptr : networkThread->FindDevice(TypeOfInput(type));
    return device == nullptr ? nullptr : &device->input;
}

/// The universes of all its outputs are being sent.
bool IsHeard(const FixtureClass& fixture, const DmxInput& input) {
    // all_of is true for an empty list, so a fixture without outputs counts as heard and doesn't
    // hold up a snapshot.
    const auto isHeard = [&](int output) { return input.IsHeard(output - 1); };
    return std::ranges::all_of(fixture.partOutputs,
                               [&](const auto& outputs) { return std::ranges::all_of(outputs, isHeard); });
}

/// A lamp without a dimmer is dimmed by its colours, so what they say holds at full.
bool IsDimmedByChannels(const LibraryFixtureClass& type) {
    return std::ranges::any_of(type.channels, [](const LibraryChannel& row) {
        constexpr std::size_t dimming = 1;
        const bool isDimmedColor =
            row.kind == ChannelKind::ColorMix && row.values.size() > dimming && row.values[dimming] != 0;
        // The range test relies on the dimmed kinds standing together in ChannelKind; a new kind
        // placed between them would count as dimmed.
        return isDimmedColor || (row.kind >= ChannelKind::DimmedByte && row.kind <= ChannelKind::InverseDimmedFine);
    });
}

/// Adds what comes in at an output where a part of a fixture, from 0, begins.
void AddSnapshot(const FixtureClass& fixture, std::size_t part, const DmxInput& input, int output,
                 RowTableClass& values) {
    const LibraryFixtureClass* const type = fixture.GetType();
    const bool isDimmer = type == nullptr || type->partFamilies[part] == intensityFamily;
    const int count = isDimmer ? 1 : type->partChannels[part].last;
    std::vector<int> levels;
    for (int channel = output - 1; channel < output - 1 + count; ++channel) {
        // -1 marks a channel whose universe isn't heard, to tell it from a received 0. If all are
        // -1, the part adds nothing.
        levels.push_back(input.IsHeard(channel) ? input.Read(channel).value_or(0) : -1);
    }
    if (levels.empty() || std::ranges::max(levels) < 0) return;
    const std::uint32_t intensity = Handle::Attribute(intensityId, fixture.number()).value();
    if (isDimmer) {
        const auto level = static_cast<std::uint32_t>(ByteToLevel(static_cast<std::uint8_t>(levels[0])));
        values.AddToRanges(intensity, level);
        return;
    }
    if (IsDimmedByChannels(*type)) values.AddToRanges(intensity, std::uint32_t{fullLevel});
    ConvertDmxToAttributeValues(*type, fixture.handle, levels, static_cast<int>(part) + 1)
        .ForEachValue([&](std::uint32_t attribute, auto value) { values.AddToRanges(attribute, value); });
}
}  // namespace

std::optional<std::uint8_t> StreamingDevicesClass::ReadInputChannel(std::uint32_t address) {
    const DmxInput* const input = address == 0 ? nullptr : FindInput(TypeOfInput(address));
    return input == nullptr ? std::nullopt : input->Read(ChannelOfInput(address));
}

void StreamingDevicesClass::SetInputProtocol(ProtocolType type) {
    inputProtocol_ = type;
    // The zero time makes the next ApplyInput configure at once. Moving patchStamp makes
    // OutputLevels link and compute all outputs anew.
    nextConfiguration_ = {};
    NextSequenceNumber(patchStamp);
}

void StreamingDevicesClass::RebuildInputAttributeTable() {
    inputFixtures_.clear();
    for (FixtureClass* fixture : fixturePool->fixtures()) {
        fixture->inputLevel = -1;
        if (fixture->inputChannel != 0) inputFixtures_.push_back(fixture->handle);
    }
    ActivateInputAttributes();
}

void StreamingDevicesClass::RequestInput() const {
    StreamingDeviceQuillnetClass* const quillnet = FindQuillnet();
    if (quillnet == nullptr || GetOutputCount() == 0) return;
    UniverseMask universes;
    for (const RouteEntry& route : FindDevice(ProtocolType::Quillnet)->routes()) {
        if (route.source != RouteSource::Blind) continue;
        const int span = std::min(route.lastOutput, GetOutputCount()) - std::min(route.firstOutput, GetOutputCount());
        const std::int64_t first = route.deviceStart - 1;
        // If outputs 1 to 1024 exist and are routed to device channel 513, span is 1023 and first
        // is 512, which asks for universes 512 / 512 = 1 to 1535 / 512 = 2. The minimum keeps the
        // index within the input universes.
        const std::int64_t last = std::min<std::int64_t>((first + span) / universeSize, inputUniverses - 1);
        for (std::int64_t i = first / universeSize; i <= last; ++i) universes.set(static_cast<std::size_t>(i));
    }
    quillnet->RequestInput(universes);
}

void StreamingDevicesClass::ApplyInput() {
    // Must not be shorter than the time DmxInput keeps a level, or the pass that darkens silent
    // input would still read the old levels.
    constexpr auto silence = 6000ms;
    constexpr auto configurationInterval = 1000ms;
    const EngineTime now = nowMs;
    if (now >= nextConfiguration_) {
        nextConfiguration_ = now + configurationInterval;
        ConfigureInputs();
    }
    // Reading and clearing in one step keeps input that arrives in between from being lost.
    hasNewInput_ = dmxInputReceived.exchange(false);
    if (hasNewInput_) {
        lastInput_ = now;
    } else if (lastInput_ && now - *lastInput_ > silence) {
        // What went silent is dark now.
        hasNewInput_ = true;
        lastInput_.reset();
    }
    if (hasNewInput_) ActivateInputAttributes();
    if (!snapshots_.empty()) StepSnapshots();
}

void StreamingDevicesClass::ActivateInputAttributes() {
    for (const Handle handle : inputFixtures_) {
        FixtureClass* const fixture = fixturePool->GetFixture(handle.fixtureNumber());
        if (fixture == nullptr) continue;
        const auto input = ReadInputChannel(fixture->inputChannel);
        fixture->inputLevel = input ? ByteToLevel(*input) : -1;
        attributePool->AddToActiveList(*fixture->GetIntensityAttribute());
    }
}

void StreamingDevicesClass::ConfigureInputs() {
    if (networkThread == nullptr) return;
    std::vector<std::uint32_t> inputs = lookInputs;
    for (const int output : levels_.restless()) {
        if (const OutputEntry* const entry = GetOutputEntry(output)) inputs.push_back(entry->inputAddress);
    }
    for (const Handle handle : inputFixtures_) {
        if (const FixtureClass* const fixture = fixturePool->GetFixture(handle.fixtureNumber())) {
            inputs.push_back(fixture->inputChannel);
        }
    }
    bool isNew = false;
    for (StreamingDeviceClass* const device : networkThread->devices()) {
        UniverseMask isWanted;
        const auto isOfDevice = [&](const Snapshot& snapshot) { return snapshot.type == device->traits.type; };
        // The chosen input protocol and a snapshot under way want all universes, not just those
        // that some address names.
        if (device->traits.type == inputProtocol_ || std::ranges::any_of(snapshots_, isOfDevice)) isWanted.set();
        for (const std::uint32_t input : inputs) {
            const std::int64_t universe = ChannelOfInput(input) / universeSize;
            const bool isThere = universe < inputUniverses;
            if (TypeOfInput(input) == device->traits.type && isThere) isWanted.set(static_cast<std::size_t>(universe));
        }
        // The |= calls SetWanted for each device even when an earlier one has already changed.
        isNew |= device->input.SetWanted(isWanted);
    }
    if (!isNew) return;
    networkThread->RequestReconfigure();
    // Read depends on whether anything is wanted, so the fixtures' input levels are read again
    // after a change.
    ActivateInputAttributes();
}

void StreamingDevicesClass::SnapshotInput(std::vector<FixtureClass*> fixtures, ProtocolType type, TakeValues take) {
    // Whoever sends repeats levels that stand about once a second.
    constexpr auto patience = 2500ms;
    // The order counts. The maps must be fresh because the steps read partOutputs, and the
    // snapshot must be in the list before ConfigureInputs, which then wants all universes of its
    // protocol. The step at the end takes at once what is already heard.
    RefreshFixtureOutputMaps();
    Snapshot& snapshot = snapshots_.emplace_back();
    for (const FixtureClass* fixture : fixtures) snapshot.fixtures.push_back(fixture->handle);
    snapshot.type = TypeOfInput(type);
    snapshot.take = std::move(take);
    snapshot.until = nowMs.load() + patience;
    ConfigureInputs();
    StepSnapshots();
}

void StreamingDevicesClass::StepSnapshots() {
    for (Snapshot& snapshot : snapshots_) {
        const DmxInput* const input = FindInput(snapshot.type);
        const bool isOver = input == nullptr || nowMs.load() >= snapshot.until;
        RowTableClass values = RowTableClass::RangeList(1);
        std::erase_if(snapshot.fixtures, [&](Handle handle) {
            const FixtureClass* const fixture = fixturePool->GetFixture(handle.fixtureNumber());
            if (fixture == nullptr || input == nullptr) return true;
            // A fixture waits until all its universes are heard or time is up; in the latter case
            // AddSnapshot takes whatever has come in.
            if (!isOver && !IsHeard(*fixture, *input)) return false;
            for (std::size_t part = 0; part < fixture->partOutputs.size(); ++part) {
                for (const int output : fixture->partOutputs[part]) AddSnapshot(*fixture, part, *input, output, values);
            }
            return true;
        });
        snapshot.isAnyTaken |= !values.IsEmpty();
        // take may be called more than once: two of three fixtures heard at once give one call,
        // and the third gives another if it brings values. An empty table is passed only when all
        // fixtures are done and nothing was ever taken.
        if (!values.IsEmpty() || (snapshot.fixtures.empty() && !snapshot.isAnyTaken)) snapshot.take(values);
    }
    std::erase_if(snapshots_, [](const Snapshot& snapshot) { return snapshot.fixtures.empty(); });
}
