/*
 * Holds the patches and the protocol devices, and in every tick turns the playing patch into bytes
 * for the network. The constructor makes the devices, but a patch and its default routes come only
 * with the first GetPatch; the const readers go through FindCurrentPatch and cope with having
 * none. Edits gather in a draft until CommitEditPatch merges them. Changes that reach beyond one
 * output move patchStamp, by which levels_ knows that its sources must be looked up again.
 */
#include "outputs/StreamingDevicesClass.h"

#include <algorithm>

#include "core/EngineState.h"
#include "core/ShowModified.h"
#include "outputs/DataLog.h"
#include "outputs/protocols/NetworkSupervisorThread.h"

namespace {
/// The devices in the order in which files hold them.
constexpr ProtocolType deviceOrder[] = {
    ProtocolType::ConsoleDmx, ProtocolType::ShowNet, ProtocolType::Sacn,  ProtocolType::SecuredSacn,
    ProtocolType::Quillnet,   ProtocolType::ArtNet,  ProtocolType::KiNet,
};

/// Where a new patch's outputs go; each channel has the number of its output.
struct DefaultRoute {
    ProtocolType type;
    // Both ends belong to the route: 1 to 512 is one whole universe.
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
// Only the first port sends at once; the other routes are there but disabled.
constexpr DefaultRoute engineRoutes[] = {
    {ProtocolType::ConsoleDmx, 1, 512, RouteSource::Live, "DMX Port A"},
    {ProtocolType::ConsoleDmx, 513, 1024, RouteSource::Disabled, "DMX Port B"},
    {ProtocolType::ConsoleDmx, 1025, 1536, RouteSource::Disabled, "DMX Port C"},
    {ProtocolType::ConsoleDmx, 1537, 2048, RouteSource::Disabled, "DMX Port D"},
    {ProtocolType::ShowNet, 1, 2048, RouteSource::Disabled, "NetDMX 4 Universes"},
};
}  // namespace

StreamingDevicesClass::StreamingDevicesClass() : FileObjectClass("!OUT", 4) {
    // All devices get the same counter for route ids, as FindRoute searches them all and takes the
    // first match.
    for (const ProtocolType type : deviceOrder) devices_.push_back(std::make_unique<DeviceRouting>(type, routeIds_));
    FindDevice(ProtocolType::ConsoleDmx)->settings[0] = 2;
}

void StreamingDevicesClass::OnRelease() {
    patches_.clear();
    draft_.reset();
    ClearAllRoutes();
}

DeviceRouting* StreamingDevicesClass::FindDevice(ProtocolType type) const {
    // Input addresses have their own number for the console's ports, but both directions share one
    // device.
    if (type == ProtocolType::ConsoleDmxInput) type = ProtocolType::ConsoleDmx;
    const auto device = std::ranges::find(devices_, type, &DeviceRouting::type);
    return device == devices_.end() ? nullptr : device->get();
}

StreamingDevicesClass::RoutePlace StreamingDevicesClass::FindRoute(std::int32_t id) const {
    for (const auto& device : devices_) {
        const auto route = std::ranges::find(device->routes(), id, &RouteEntry::id);
        if (route != device->routes().end()) return {device.get(), &*route};
    }
    return {};
}

StreamingDevicesClass::RoutePlace StreamingDevicesClass::GetRouteAt(int index) const {
    if (index < 0) return {};
    for (const auto& device : devices_) {
        const int count = static_cast<int>(device->routes().size());
        if (index < count) return {device.get(), &device->routes()[static_cast<std::size_t>(index)]};
        // Makes the index relative to the next device: with 3 routes on the first, index 4 becomes
        // 1, the second route of the one behind it.
        index -= count;
    }
    return {};
}

void StreamingDevicesClass::ClearAllRoutes() {
    for (const auto& device : devices_) device->ClearRoutes();
}

OutputPatch& StreamingDevicesClass::GetPatch(PatchCopy copy) {
    if (patches_.empty()) {
        // The index may still be that of a patch that OnRelease removed.
        currentPatch_ = 0;
        patches_.push_back({"Default Patch", {}});
        // The routes are made only together with the patch, so clearing them later doesn't bring
        // them back. The tables may name only types in deviceOrder, because the device found is
        // used unchecked.
        for (const DefaultRoute& route : productMode ? std::span(productRoutes) : std::span(engineRoutes)) {
            FindDevice(route.type)
                ->AddRoute({route.firstOutput, route.lastOutput, route.firstOutput, route.source, route.notes});
        }
    }
    OutputPatch& current = patches_[static_cast<std::size_t>(currentPatch_)];
    if (copy == PatchCopy::Current) return current;
    // The copy is taken at the first edit and also serves as the base that the merge compares
    // with.
    if (!draft_) draft_.emplace(current);
    return draft_->patch;
}

const OutputPatch* StreamingDevicesClass::FindCurrentPatch() const {
    return patches_.empty() ? nullptr : &patches_[static_cast<std::size_t>(currentPatch_)];
}

int StreamingDevicesClass::GetOutputCount() const {
    const OutputPatch* const patch = FindCurrentPatch();
    return patch == nullptr ? 0 : static_cast<int>(patch->entries.size());
}

const OutputEntry* StreamingDevicesClass::GetOutputEntry(int index) const {
    // Without a patch the count is 0, so this also guards the pointer below.
    if (index < 0 || index >= GetOutputCount()) return nullptr;
    return &FindCurrentPatch()->entries[static_cast<std::size_t>(index)];
}

void StreamingDevicesClass::SetOutputCount(int count) {
    // Rounds up to whole universes: 513 gives (513 + 511) / 512 = 2, thus 1024 outputs. Clamping
    // first keeps the addition from overflowing.
    const int universes = (std::clamp(count, 0, maxOutputs) + universeSize - 1) / universeSize;
    const auto outputs = static_cast<std::size_t>(universes * universeSize);
    OutputPatch& patch = GetPatch(PatchCopy::Current);
    if (patch.entries.size() == outputs) return;
    // This may move the entries in memory, so pointers from GetOutputEntry don't outlast it.
    patch.entries.resize(outputs);
    // The draft must keep the same length, or edits of added outputs would have no place in it.
    if (draft_) draft_->Resize(outputs);
    NextSequenceNumber(patchStamp);
}

void StreamingDevicesClass::CommitEditPatch() {
    // The merge writes to the entries without telling levels_, which is why PatchChanged has to
    // follow. Without a draft the steps below still run.
    if (draft_) draft_->ApplyTo(GetPatch(PatchCopy::Current));
    draft_.reset();
    AddMissingFixtures();
    BindFixtures();
    PatchChanged();
}

void StreamingDevicesClass::PatchChanged() {
    // The stamp and the modified mark are shared with the rest of the program, so an object that
    // only looks into a file must leave them alone.
    if (!IsOfShow()) return;
    NextSequenceNumber(patchStamp);
    SetShowModified(true);
}

void StreamingDevicesClass::SendOutputs() {
    // A show without a patch is dark, too: the network would go on with the one before it.
    static const OutputPatch nothing;
    const OutputPatch* const patch = FindCurrentPatch();
    // The result refers to memory inside levels_ and is used up before the next update.
    const OutputBytes& outputs = levels_.Update(patch == nullptr ? nothing : *patch, activeParkGroups_);
    dataLog.DataLogStep(GetOutputLevels());
    // The levels are computed and logged even without a network, so GetOutputValue stays right.
    if (networkThread == nullptr) return;
    networkThread->beat.Announce(std::chrono::steady_clock::now());
    for (const auto& routing : devices_) {
        // Protocols for which the thread has no device are passed over.
        if (StreamingDeviceClass* const device = networkThread->FindDevice(routing->type)) {
            routing->HandOver(outputs, device->frames);
        }
    }
    // Comes last, when the frames of all devices are filled.
    networkThread->Wake();
}

std::uint8_t StreamingDevicesClass::GetOutputValue(int index) const {
    const auto levels = GetOutputLevels();
    // Before the first tick there are no levels yet, and every index gives 0.
    return index >= 0 && index < std::ssize(levels) ? levels[static_cast<std::size_t>(index)] : 0;
}
