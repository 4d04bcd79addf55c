#include "outputs/StreamingDevicesClass.h"

#include <algorithm>

#include "core/EngineState.h"
#include "core/ShowModified.h"

namespace {
/// The devices in the order in which files hold them.
constexpr ProtocolType deviceOrder[] = {
    ProtocolType::ConsoleDmx, ProtocolType::ShowNet, ProtocolType::Sacn,  ProtocolType::SecuredSacn,
    ProtocolType::Quillnet,   ProtocolType::ArtNet,  ProtocolType::KiNet,
};

/// Where a new patch's outputs go; each channel has the number of its output.
struct DefaultRoute {
    ProtocolType type;
    int firstOutput;
    int lastOutput;
    RouteSource source;
    const char* notes;
};
constexpr DefaultRoute productRoutes[] = {
    {ProtocolType::ConsoleDmx, 1, 512, RouteSource::Live, "DMX Port A"},
    {ProtocolType::ConsoleDmx, 513, 2048, RouteSource::Live, "DMX Port B"},
    {ProtocolType::Quillnet, 1, 2048, RouteSource::Live, "Quillnet 2 Universes"},
    {ProtocolType::ArtNet, 1, 2048, RouteSource::Live, "Artnet 2 Universes"},
    {ProtocolType::Sacn, 1, 2048, RouteSource::Live, "E1.31 2 Universes"},
};
constexpr DefaultRoute engineRoutes[] = {
    {ProtocolType::ConsoleDmx, 1, 512, RouteSource::Live, "DMX Port A"},
    {ProtocolType::ConsoleDmx, 513, 1024, RouteSource::Disabled, "DMX Port B"},
    {ProtocolType::ConsoleDmx, 1025, 1536, RouteSource::Disabled, "DMX Port C"},
    {ProtocolType::ConsoleDmx, 1537, 2048, RouteSource::Disabled, "DMX Port D"},
    {ProtocolType::ShowNet, 1, 2048, RouteSource::Disabled, "NetDMX 4 Universes"},
};
}  // namespace

StreamingDevicesClass::StreamingDevicesClass() : FileObjectClass("!OUT", 4) {
    for (const ProtocolType type : deviceOrder) devices_.push_back(std::make_unique<DeviceRouting>(type, routeIds_));
    FindDevice(ProtocolType::ConsoleDmx)->settings[0] = 2;
    refreshFixtureOutputMaps = [] {
        if (outputDevices != nullptr) outputDevices->RefreshFixtureOutputMaps();
    };
}

void StreamingDevicesClass::OnRelease() {
    patches_.clear();
    draft_.reset();
    for (const auto& device : devices_) device->ClearRoutes();
}

DeviceRouting* StreamingDevicesClass::FindDevice(ProtocolType type) const {
    if (type == ProtocolType::ConsoleDmxInput) type = ProtocolType::ConsoleDmx;
    const auto device = std::ranges::find(devices_, type, &DeviceRouting::type);
    return device == devices_.end() ? nullptr : device->get();
}

OutputPatch& StreamingDevicesClass::GetCurrentPatch() {
    if (patches_.empty()) {
        currentPatch_ = 0;
        patches_.push_back({"Default Patch", {}});
        for (const DefaultRoute& route : productMode ? std::span(productRoutes) : std::span(engineRoutes)) {
            FindDevice(route.type)
                ->AddRoute({route.firstOutput, route.lastOutput, route.firstOutput, route.source, route.notes});
        }
    }
    return patches_[static_cast<std::size_t>(currentPatch_)];
}

const OutputPatch* StreamingDevicesClass::FindCurrentPatch() const {
    return patches_.empty() ? nullptr : &patches_[static_cast<std::size_t>(currentPatch_)];
}

int StreamingDevicesClass::GetOutputCount() const {
    const OutputPatch* const patch = FindCurrentPatch();
    return patch == nullptr ? 0 : static_cast<int>(patch->entries.size());
}

const OutputEntry* StreamingDevicesClass::GetOutputEntry(int index) const {
    if (index < 0 || index >= GetOutputCount()) return nullptr;
    return &FindCurrentPatch()->entries[static_cast<std::size_t>(index)];
}

void StreamingDevicesClass::SetOutputCount(int count) {
    const int universes = (std::clamp(count, 0, maxOutputs) + universeSize - 1) / universeSize;
    const auto outputs = static_cast<std::size_t>(universes * universeSize);
    OutputPatch& patch = GetCurrentPatch();
    if (patch.entries.size() == outputs) return;
    patch.entries.resize(outputs);
    if (draft_) draft_->Resize(outputs);
    NextSequenceNumber(patchStamp);
}

OutputPatch& StreamingDevicesClass::GetEditPatch() {
    if (!draft_) draft_.emplace(GetCurrentPatch());
    return draft_->patch;
}

void StreamingDevicesClass::CommitEditPatch() {
    if (draft_) draft_->ApplyTo(GetCurrentPatch());
    draft_.reset();
    AddMissingFixtures();
    fixturePool->UpdateFixtureIndices();
    PatchChanged();
}

void StreamingDevicesClass::PatchChanged() {
    if (!IsOfShow()) return;
    NextSequenceNumber(patchStamp);
    SetShowModified(true);
}
