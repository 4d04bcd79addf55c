/*
 * Reads and writes the output patches and devices of a show. One Transfer serves both directions,
 * so the order of its fields is the layout of the file and must not change within a version. Read
 * takes the current version straight into the list; ReadOldBody loads older ones into structures
 * of their own and converts them. Afterwards Read corrects what a file may have wrong, such as the
 * number of the current patch. Devices pass through StoredDevice, since the live ones can't be
 * copied and check their routes.
 */
#include <algorithm>

#include "core/EngineState.h"
#include "core/Level.h"
#include "core/LogFileClass.h"
#include "library/ProfileClass.h"
#include "outputs/StreamingDevicesClass.h"
#include "records/ShowFileStream.h"

// The record "!OUT", in which show files hold the output patch and the devices.

namespace {
constexpr int blockReserve = 292;
constexpr std::uint32_t storedFlags = 0xFFFF;  // those above are of the moment

/// A device as files hold it.
struct StoredDevice {
    ProtocolType type{};
    std::array<std::int32_t, 10> settings{};
    std::vector<RouteEntry> routes;

    void Transfer(ShowFileStream& stream) {
        stream(type);
        for (std::int32_t& word : settings) stream(word);
        stream(CountedList{routes}, Zeros{blockReserve});
    }
};

/// The same in versions 2 and 3, with one route.
struct OldDevice : StoredDevice {
    void Transfer(ShowFileStream& stream) {
        // The file gives just the start channel and the last output; the first is taken as 1. The
        // id stays 0, so AddRoute hands out a new one.
        RouteEntry route{.firstOutput = 1, .notes = "converted from old show"};
        stream(type, route.deviceStart, route.lastOutput);
        for (std::int32_t& word : settings) stream(word);
        stream(Zeros{blockReserve});
        routes = {route};
    }
};

/// An output of versions 0 to 2, which name a fixture alone.
struct OldOutput {
    std::int32_t fixture = 0;
    Handle profile;
    std::int32_t proportion = 0;
    std::int32_t parkMode = 0;
    std::int32_t parkLevel = 0;
    std::uint8_t minimumPercent = 0;
    std::uint8_t maximumPercent = 0;
};
template <int version>
struct StoredOldOutput : OldOutput {
    void Transfer(ShowFileStream& stream) {
        // Version 1 has four more bytes in front of each output. Version 0 has nothing but the
        // fixture, so the other members keep their zeros, which ConvertOldOutput turns into
        // defaults.
        if (version == 1) stream(Zeros{4});
        stream(fixture);
        if (version == 0) return;
        stream(profile, proportion, parkMode, parkLevel, minimumPercent, maximumPercent, Zeros{34});
    }
};
template <int version>
std::vector<OldOutput> ReadOldOutputs(ShowFileStream& stream) {
    std::vector<StoredOldOutput<version>> outputs;
    stream(CountedList{outputs}, Zeros{blockReserve});
    // Copies only the OldOutput part; the derived type adds no data, so nothing is lost.
    return {outputs.begin(), outputs.end()};
}

/// Old levels are percents up to 100 and thousandths above.
int ConvertOldLevel(int level) { return level > 0 && level <= 100 ? level * 1000 : level; }

OutputEntry ConvertOldOutput(const OldOutput& old) {
    constexpr int parkAtFull = 1, parkAtZero = 2, parkAtLevel = 3;
    constexpr std::uint32_t firstParkGroup = 1;
    OutputEntry entry;
    if (old.fixture > 0) entry.source = {old.fixture, 1, 1};
    entry.profile = old.profile ? old.profile : linearProfile;
    // A proportion of 0 counts as not set and leaves the default of the entry. 50 becomes 50000,
    // while 50000 stays as it is.
    if (old.proportion != 0) entry.proportion = ConvertOldLevel(old.proportion);
    entry.parkLevel = ConvertOldLevel(old.parkLevel);
    // Modes 1 and 2 overrule the stored level and mode 3 uses it; all three put the output into
    // the first park group. With another mode the level is kept, but the output isn't parked.
    if (old.parkMode == parkAtFull) entry.parkLevel = fullLevel;
    if (old.parkMode == parkAtZero) entry.parkLevel = 0;
    if (old.parkMode >= parkAtFull && old.parkMode <= parkAtLevel) entry.flags |= firstParkGroup;

    // Two zeros stand for no limits; taken literally, they would hold the output at 0. Limits of
    // 10 and 80 percent become 10000 and 80000, each with its flag.
    const bool isUnbounded = old.minimumPercent == 0 && old.maximumPercent == 0;
    entry.minimumLevel = old.minimumPercent * 1000;
    entry.maximumLevel = isUnbounded ? fullLevel : old.maximumPercent * 1000;
    if (entry.minimumLevel > 0) entry.flags |= entry.hasMinimum;
    if (entry.maximumLevel != fullLevel) entry.flags |= entry.hasMaximum;
    return entry;
}

void SetOldOutputs(StreamingDevicesClass& list, std::span<const OldOutput> outputs) {
    // The count comes first, so that the outputs exist when they are filled one by one, from
    // number 1 on.
    list.SetOutputCount(static_cast<int>(outputs.size()));
    int number = 0;
    for (const OldOutput& output : outputs) {
        list.ChangeOutput(++number, [&](OutputEntry& entry) { entry = ConvertOldOutput(output); });
    }
}

void SetUpDevices(const StreamingDevicesClass& list, const std::vector<StoredDevice>& stored) {
    for (const StoredDevice& from : stored) {
        DeviceRouting* const device = list.FindDevice(from.type);
        // A protocol for which the list has no device is passed over. AddRoute then sorts the
        // routes in, refuses those without outputs or a channel, and adds to what the device
        // already has.
        if (device == nullptr) continue;
        device->settings = from.settings;
        for (const RouteEntry& route : from.routes) device->AddRoute(route);
    }
}
}  // namespace

void OutputEntry::Transfer(ShowFileStream& stream) {
    auto kept = flags;
    // Masked in a copy, so that writing a show leaves the entry its flags of the moment.
    kept &= storedFlags;
    stream(source.fixture, source.part, source.channel, profile, kept, proportion, parkLevel, minimumLevel,
           maximumLevel, inputAddress, Zeros{32});
    if (!stream.IsReading()) return;
    // Masked again, because a file may hold bits above the stored ones. An empty profile or a
    // proportion of 0 in the file is then replaced by linear and full.
    flags = kept & storedFlags;
    if (!profile) profile = linearProfile;
    if (proportion == 0) proportion = fullLevel;
}

void OutputPatch::Transfer(ShowFileStream& stream) {
    stream(name, CountedList{entries}, Zeros{blockReserve});
    // Shortened only after the whole list has been read, so the stream stands in the right place
    // for what follows.
    if (entries.size() > maxOutputs) entries.resize(maxOutputs);
}

void RouteEntry::Transfer(ShowFileStream& stream) {
    stream(id, firstOutput, lastOutput, deviceStart, source, notes, Zeros{32});
}

QString StreamingDevicesClass::Write(ShowFileStream& stream) {
    // The engine alone keeps an unfinished edit too, as a patch of its own.
    const bool keepsDraft = draft_ && !productMode;
    // The draft goes to the end, where it shifts no other patch and currentPatch_ stays right, and
    // it is taken off again once written.
    if (keepsDraft) patches_.push_back(draft_->patch);
    Transfer(stream);
    if (keepsDraft) patches_.pop_back();
    return stream.ErrorFor("device fixtures");
}

QString StreamingDevicesClass::Read(ShowFileStream& stream, int version, ShowObjectList*) {
    if (version < 0 || version > recordVersion) return "Old file information found for fixture";
    if (version == recordVersion) {
        Transfer(stream);
        engineLog.Write(QString("Loading %1 Patches").arg(patches_.size()), LogCode::Software);
    } else {
        ReadOldBody(stream, version);
    }
    // The number comes from the file and has to be in range before it picks the patch to keep in
    // product mode below.
    if (currentPatch_ < 0 || currentPatch_ >= std::ssize(patches_)) currentPatch_ = 0;
    if (activeParkGroups_ == 0) activeParkGroups_ = allParkGroups;
    if (productMode && patches_.size() > 1) {
        // The product knows one patch: the one that played.
        patches_ = {std::move(patches_[static_cast<std::size_t>(currentPatch_)])};
        currentPatch_ = 0;
    }
    if (IsOfShow()) AddMissingFixtures();
    return stream.ErrorFor("device data slot");
}

void StreamingDevicesClass::Transfer(ShowFileStream& stream) {
    std::vector<StoredDevice> stored;
    // For writing, the list is filled from the devices before the stream takes it; for reading,
    // the stream fills it and SetUpDevices spreads it over the devices.
    if (!stream.IsReading()) {
        for (const auto& device : devices_) stored.push_back({device->type, device->settings, device->routes()});
    }
    stream(CountedList{patches_}, CountedList{stored});
    if (stream.IsReading()) SetUpDevices(*this, stored);
    stream(currentPatch_, activeParkGroups_, routeIds_, Zeros{102});
}

void StreamingDevicesClass::ReadOldBody(ShowFileStream& stream, int version) {
    // Versions 0 and 1 hold outputs alone, so no devices are read after them.
    if (version == 0) return SetOldOutputs(*this, ReadOldOutputs<0>(stream));
    if (version == 1) return SetOldOutputs(*this, ReadOldOutputs<1>(stream));
    if (version == 2) {
        const std::vector<OldOutput> outputs = ReadOldOutputs<2>(stream);
        SetOldOutputs(*this, outputs);
        for (int number = 1; const OldOutput& output : outputs) {
            // Notes under the number of an output which fixture it had: if the third has fixture
            // 7, firstOutputs_[3] is 7. Outputs without a fixture are left out but still count.
            if (output.fixture > 0) firstOutputs_[number] = output.fixture;
            ++number;
        }
    } else {
        stream(CountedList{patches_});
    }
    std::vector<OldDevice> devices;
    // These are read only to get past them; their values are not used.
    std::int32_t spareNumber = 0;
    QString spareText;
    stream(CountedList{devices}, spareNumber, spareText, spareText, spareText);
    // Copies the StoredDevice part of each, which holds all the data, including the one route made
    // while reading.
    SetUpDevices(*this, {devices.begin(), devices.end()});
    // Version 2 has no current patch or park groups here, so both keep the values they had until
    // Read checks them.
    if (version == 2) {
        stream(Zeros{118});
    } else {
        stream(currentPatch_, activeParkGroups_, spareText, Zeros{108});
    }
}
