#include <algorithm>

#include "core/EngineState.h"
#include "outputs/StreamingDevicesClass.h"
#include "outputs/protocols/NetworkSupervisorThread.h"
#include "outputs/quillnet/StreamingDeviceQuillnetClass.h"
#include "values/ChannelConversion.h"

using namespace std::chrono_literals;

namespace {
/// The protocol of an input as patches name it.
ProtocolType TypeOfInput(std::uint32_t address) {
    const auto type = static_cast<ProtocolType>(address >> 24);
    return type == ProtocolType::ConsoleDmxInput ? ProtocolType::ConsoleDmx : type;
}
/// Its channel, from 0.
std::int64_t ChannelOfInput(std::uint32_t address) { return std::int64_t{address & 0xFFFFFF} - 1; }

/// Adds what comes in at an output where a part of a fixture, from 0, begins.
void AddSnapshot(const FixtureClass& fixture, std::size_t part, ProtocolType protocol, int output,
                 RowTableClass& values) {
    const LibraryFixtureClass* const type = fixture.GetType();
    const bool isDimmer = type == nullptr || type->partFamilies[part] == intensityFamily;
    const int count = isDimmer ? 1 : type->partChannels[part].last;
    std::vector<int> levels;
    for (int i = 0; i < count; ++i) {
        const auto channel = static_cast<std::uint32_t>(output + i);
        const auto level =
            StreamingDevicesClass::ReadInputChannel(static_cast<std::uint32_t>(protocol) << 24 | channel);
        levels.push_back(level ? *level : -1);
    }
    if (std::ranges::max(levels) < 0) return;
    if (isDimmer) {
        const auto level = static_cast<std::uint32_t>(ByteToLevel(static_cast<std::uint8_t>(levels[0])));
        values.AddToRanges(Handle::Attribute(intensityId, fixture.number()).value(), level);
    } else {
        ConvertDmxToAttributeValues(*type, fixture.handle, levels, static_cast<int>(part) + 1)
            .ForEachValue([&](std::uint32_t attribute, auto value) { values.AddToRanges(attribute, value); });
    }
}
}  // namespace

std::optional<std::uint8_t> StreamingDevicesClass::ReadInputChannel(std::uint32_t address) {
    if (address == 0 || networkThread == nullptr) return {};
    const StreamingDeviceClass* const device = networkThread->FindDevice(TypeOfInput(address));
    return device == nullptr ? std::nullopt : device->input.Read(ChannelOfInput(address));
}

void StreamingDevicesClass::SetInputProtocol(ProtocolType type) {
    inputProtocol_ = type;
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
        const std::int64_t last = std::min((first + span) / universeSize, std::ssize(universes) - 1);
        for (std::int64_t i = first / universeSize; i <= last; ++i) universes.set(static_cast<std::size_t>(i));
    }
    quillnet->RequestInput(universes);
}

void StreamingDevicesClass::ApplyInput() {
    constexpr auto silence = 6000ms;
    constexpr auto configurationInterval = 1000ms;
    const EngineTime now = nowMs;
    if (now >= nextConfiguration_) {
        nextConfiguration_ = now + configurationInterval;
        ConfigureInputs();
    }
    hasNewInput_ = dmxInputReceived.exchange(false);
    if (hasNewInput_) {
        lastInput_ = now;
    } else if (lastInput_ && now - *lastInput_ > silence) {
        // What went silent is dark now.
        hasNewInput_ = true;
        lastInput_.reset();
    }
    if (hasNewInput_) ActivateInputAttributes();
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
        if (device->traits.type == inputProtocol_) isWanted.set();
        for (const std::uint32_t input : inputs) {
            const std::int64_t universe = ChannelOfInput(input) / universeSize;
            const bool isThere = universe < static_cast<std::int64_t>(device->traits.universes);
            if (TypeOfInput(input) == device->traits.type && isThere) isWanted.set(static_cast<std::size_t>(universe));
        }
        isNew |= device->input.SetWanted(isWanted);
    }
    if (isNew) networkThread->RequestReconfigure();
}

RowTableClass StreamingDevicesClass::SnapshotInput(const RowTableClass& fixtures, ProtocolType type) {
    RefreshFixtureOutputMaps();
    RowTableClass values = RowTableClass::RangeList(1);
    fixtures.ForEachValue([&](std::uint32_t handle, auto) {
        const FixtureClass* const fixture = fixturePool->GetFixture(Handle(handle).fixtureNumber());
        for (std::size_t part = 0; fixture != nullptr && part < fixture->partOutputs.size(); ++part) {
            for (const int output : fixture->partOutputs[part]) AddSnapshot(*fixture, part, type, output, values);
        }
    });
    return values;
}
