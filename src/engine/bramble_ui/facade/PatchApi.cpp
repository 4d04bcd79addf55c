/*
 * Gives fixtures their addresses, types, names, gels and rooms, and reads the fixture library and
 * the favourites. Addresses are set in an edit copy of the patch, which outputs() compares with
 * the one in force until applyPatch commits it or cancelPatch discards it. Changes of type or of
 * the number of lights take effect without that step: they bind the fixtures again and move
 * patchStamp on. Parts count from 0 in the arguments here but from 1 in the patch. Favourites live
 * in the settings and need no engine.
 */
#include "bramble_ui/facade/PatchApi.h"

#include <algorithm>

#include "bramble_ui/facade/EngineAccess.h"
#include "bramble_ui/facade/SelectionApi.h"
#include "core/SettingsStore.h"
#include "core/ShowModified.h"
#include "library/LibraryFileClass.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/looks/LookPageClass.h"
#include "playback/rooms/MemoryControl.h"
#include "playback/rooms/SystemRoomsClass.h"

namespace {
constexpr int partCount = LibraryFixtureClass::partCount;

/// Parts count from 0 here. A fixture without a type is a dimmer.
ChannelRun channelsOf(const FixtureClass& fixture, int part) {
    // A run whose last channel is 0 means that the fixture has no such part, which the callers
    // test for. Without a type, part 0 is the run 1 to 1 and the others are empty.
    const LibraryFixtureClass* const type = fixture.GetType();
    if (part < 0 || part >= partCount) return {};
    return type != nullptr ? type->partChannels[static_cast<std::size_t>(part)] : ChannelRun{1, part == 0 ? 1 : 0};
}

QString channelName(const FixtureClass& fixture, const FixtureChannel& source) {
    const auto rows = fixture.FindChannelRows(source.part, source.channel);
    return rows.empty() ? QString() : rows.front().name;
}

/// A light that gets a larger type keeps its old address for the first channels alone. What stood there must not go on
/// following them once the light has an address that holds all of it.
void unpatchIncompleteAddresses(int number, int part, ChannelRun channels) {
    // Example: a light with three channels at 10 to 12 gets a type with five and is patched at
    // 100. Output 10 holds channel 1, but 13 doesn't hold channel 4, so 10 to 12 are unpatched;
    // 100 to 104 hold all five and stay.
    const std::vector<OutputEntry>& entries = outputDevices->GetEditPatch().entries;
    const auto holds = [&](int output, int channel) {
        return output >= 1 && output <= std::ssize(entries) &&
               entries[static_cast<std::size_t>(output - 1)].source == FixtureChannel{number, part, channel};
    };
    for (int output = 1; output <= std::ssize(entries); ++output) {
        const int own = entries[static_cast<std::size_t>(output - 1)].source.channel;
        // Asking for the output's own channel leaves fixture and part as the only things compared,
        // so outputs of other lights are passed over.
        if (!holds(output, own)) continue;
        // A channel outside the run, left over from a larger type, is incomplete from the start.
        bool isComplete = own >= channels.first && own <= channels.last;
        for (int channel = channels.first; isComplete && channel <= channels.last; ++channel) {
            // output - own is the place before channel 1 of this address. holds() also refuses
            // places beyond the patch, so an address cut off at its end counts as incomplete.
            isComplete = holds(output - own + channel, channel);
        }
        if (!isComplete) outputDevices->UnpatchOutput(output, PatchCopy::Edit);
    }
}

/// No light reaches from one universe into the next: one that has no room behind `output` begins there.
int firstOutputFor(int channels, int output) {
    // With universes of 512, output 510 has room for 3 channels, so a light with 5 begins at 510 +
    // 3 = 513. An output below 1, which means unpatching, is passed on as it is, and so is the
    // start of a light larger than a universe, which fits nowhere.
    const int room = universeSize - (output - 1) % universeSize;
    return output < 1 || channels <= room || channels > universeSize ? output : output + room;
}

/// Its one channel is the intensity.
bool isDimmer(const FixtureClass& fixture) {
    const LibraryFixtureClass* const type = fixture.GetType();
    return type == nullptr || (type->channelCount == 1 && type->partFamilies.front() == intensityFamily);
}

// True for larger types too, as long as their first channel is the intensity: such a light can
// stay at a dimmer's address.
bool beginsWithIntensity(const FixtureClass& fixture) {
    const auto rows = fixture.FindChannelRows(1, 1);
    return !rows.empty() && rows.front().attributeIds.front() == intensityId;
}

EngineFixtureType recordOf(const LibraryFixtureClass& type) {
    // A manufacturer that the library doesn't know leaves the name empty.
    const LibraryManufacturer* const maker =
        fixtureLibrary->FindManufacturer(static_cast<quint32>(type.manufacturerId));
    return {type.handle,   type.model,       type.modeName, maker == nullptr ? QString() : maker->name,
            type.revision, type.channelCount};
}

bool isBefore(const QString& a, const QString& b) { return a.compare(b, Qt::CaseInsensitive) < 0; }

// The favourites are an array of the settings file, whose elements count from 1.
const QString favoriteCountKey = "FavoriteFixtures/size";
QString favoriteKey(qsizetype index) { return QString("FavoriteFixtures/%1/FixtureID").arg(index + 1); }

// The element behind the last is removed because a list that got shorter by one leaves it over:
// going from three to two rewrites 1 and 2 and removes 3. Callers must therefore not drop more
// than one type at a time.
void saveFavoriteFixtureTypes(const QList<Handle>& types) {
    for (qsizetype i = 0; i < types.size(); ++i) SetSetting(favoriteKey(i), types[i].value());
    SetSetting(favoriteCountKey, static_cast<int>(types.size()));
    RemoveSetting(favoriteKey(types.size()));
}

// The show is marked as modified inside the loop, so with nothing selected it stays unmarked.
template <class Field>
void setOnSelected(const EngineAccess& engine, Field FixtureData::*field, const Field& value) {
    for (FixtureClass* fixture : engine.selectedFixtures()) {
        fixture->*field = value;
        SetShowModified(true);
    }
}
}  // namespace

// --- Addresses ---

int PatchApi::usedUniverseCount() {
    const EngineAccess engine;
    if (!engine) return 0;
    const std::vector<OutputEntry>& entries = outputDevices->GetEditPatch().entries;
    // Searches from the end for the last output in use. The distance to rend() is its number
    // counted from 1, and the division rounds up: 513 gives 2 universes, 512 gives 1, and an empty
    // patch gives 0.
    const auto last = std::find_if(entries.rbegin(), entries.rend(),
                                   [](const OutputEntry& entry) { return entry.source.fixture != 0; });
    return static_cast<int>(entries.rend() - last + universeSize - 1) / universeSize;
}

int PatchApi::outputChannelCount() {
    const EngineAccess engine;
    if (!engine) return 0;
    // Shows one free universe behind those in use, so 3 used ones give 4. It is never less than
    // two universes or the present output count, nor more than maxOutputs.
    return std::clamp((usedUniverseCount() + 1) * universeSize,
                      std::max(outputDevices->GetOutputCount(), 2 * universeSize), maxOutputs);
}

QList<OutputCellData> PatchApi::outputs(int first, int count) {
    // The result has `count` cells in every case; those without an output or an engine keep their
    // defaults.
    QList<OutputCellData> cells(count);
    const EngineAccess engine;
    if (!engine) return cells;
    const std::vector<OutputEntry>& edited = outputDevices->GetEditPatch().entries;
    // Outputs count from 0 here. A negative `first` leaves the leading cells empty, as the index
    // into them still starts from it.
    for (int output = std::max(first, 0); output < first + count && output < std::ssize(edited); ++output) {
        const OutputEntry& inForce = *outputDevices->GetOutputEntry(output);
        const FixtureChannel& source = edited[static_cast<std::size_t>(output)].source;
        OutputCellData& cell = cells[output - first];
        cell.level = outputDevices->GetOutputValue(output);
        // The fixture shown is that of the edit copy, while level and parking are those in force;
        // a cell is modified where the two copies name different sources.
        cell.isModified = source != inForce.source;
        cell.isParked = (inForce.flags & OutputEntry::parkGroup) != 0;
        const FixtureClass* const fixture = fixturePool->GetFixture(static_cast<quint32>(source.fixture));
        if (fixture == nullptr) continue;
        cell.fixture = source.fixture;
        cell.attribute = translated(channelName(*fixture, source));
        cell.isSelected = fixture->TestSelectFlags(engine.buffer(), ValueFlag::Selected);
    }
    return cells;
}

// The list has a place for every part, and a part that the fixture lacks keeps an empty name.
QStringList PatchApi::fixturePartNames(int index) {
    QStringList names(partCount);
    const EngineAccess engine;
    const FixtureClass* const fixture = engine.fixture(index);
    const LibraryFixtureClass* const type = fixture == nullptr ? nullptr : fixture->GetType();
    if (fixture != nullptr && type == nullptr) names[0] = FacadeCore::tr("No Type");
    for (int part = 0; type != nullptr && part < partCount; ++part) {
        if (channelsOf(*fixture, part).last == 0) continue;
        const std::uint32_t families = type->partFamilies[static_cast<std::size_t>(part)];
        // The comparison is with the whole set of families, so a part that mixes color and
        // position is just a "Light".
        names[part] = families == intensityFamily  ? FacadeCore::tr("Dimmer")
                      : families == colorFamily    ? FacadeCore::tr("Color")
                      : families == positionFamily ? FacadeCore::tr("Position")
                                                   : FacadeCore::tr("Light");
    }
    return names;
}

// Returns how far the next fixture's address lies behind `output`, skipped outputs included, so
// that callers can patch one after the other.
int PatchApi::patchFixture(int index, int output) {
    const EngineAccess engine;
    const FixtureClass* const fixture = engine.fixture(index);
    if (fixture == nullptr) return 0;
    int channels = 0;
    for (int part = 0; part < partCount; ++part) channels += channelsOf(*fixture, part).last;
    // Moving the start for all channels together keeps the parts in one universe if they fit.
    // Parts of 3 and 2 channels at 510 begin at 513 and 516, and the result is 518 - 510 = 8. With
    // output 0, each part is unpatched and adds 0.
    int next = firstOutputFor(channels, output);
    for (int part = 0; part < partCount; ++part) next += patchFixturePart(index, next, part);
    return next - output;
}

int PatchApi::patchFixturePart(int index, int output, int part) {
    const EngineAccess engine;
    const FixtureClass* const fixture = engine.fixture(index);
    if (fixture == nullptr || part < 0 || part >= partCount || output > maxOutputs) return 0;
    const int number = static_cast<int>(fixture->number());
    const ChannelRun channels = channelsOf(*fixture, part);
    // An empty part returns 0 as well, so the next part follows without a gap.
    if (output < 1 || channels.last == 0) {
        outputDevices->UnpatchFixture(number, part + 1, PatchCopy::Edit);
        return 0;
    }
    const int firstOutput = firstOutputFor(channels.last, output);
    const int lastOutput = firstOutput + channels.last - 1;
    // The outputs must exist before something is patched to them.
    if (lastOutput > outputDevices->GetOutputCount()) outputDevices->SetOutputCount(lastOutput);
    outputDevices->PatchOutput(firstOutput, {number, part + 1, 1}, false, PatchCopy::Edit);
    // Comes after the patching, because only then is the new address complete and spared.
    unpatchIncompleteAddresses(number, part + 1, channels);
    // Counts the outputs skipped at the end of a universe: 3 channels at 511 go to 513 to 515,
    // which gives 516 - 511 = 5.
    return lastOutput + 1 - output;
}

void PatchApi::applyPatch() {
    if (const EngineAccess engine; engine) outputDevices->CommitEditPatch();
}

void PatchApi::cancelPatch() {
    if (const EngineAccess engine; engine) outputDevices->DiscardEditPatch();
}

// --- The library ---

QList<EngineManufacturer> PatchApi::manufacturers() {
    QList<EngineManufacturer> makers;
    if (const EngineAccess engine; engine) {
        for (const auto& [id, maker] : fixtureLibrary->manufacturers) makers += EngineManufacturer{maker.name, id};
    }
    // Sorts the copies after the engine access has ended, so the engine isn't held for it.
    std::ranges::stable_sort(makers, isBefore, &EngineManufacturer::name);
    return makers;
}

QList<EngineFixtureType> PatchApi::libraryFixtureTypes(quint32 manufacturer) {
    QList<EngineFixtureType> types;
    if (const EngineAccess engine; engine) {
        libraryFixturePool->ForEach([&](const LibraryFixtureClass& type) {
            if (static_cast<quint32>(type.manufacturerId) == manufacturer) types += recordOf(type);
        });
    }
    // Sorted by the lesser key first: the stable sort by name that follows keeps types of the same
    // name in the order of their channel counts.
    std::ranges::stable_sort(types, {}, &EngineFixtureType::channelCount);
    std::ranges::stable_sort(types, isBefore, &EngineFixtureType::name);
    return types;
}

std::optional<EngineFixtureType> PatchApi::fixtureTypeRecord(Handle handle) {
    const EngineAccess engine;
    const LibraryFixtureClass* const type = engine ? libraryFixturePool->Find(handle) : nullptr;
    return type == nullptr ? std::nullopt : std::optional(recordOf(*type));
}

void PatchApi::setSelectedFixturesType(Handle type) {
    const EngineAccess engine;
    // An unknown type, or no engine, leaves the selection as it is.
    if (!fixtureTypeRecord(type)) return;
    // The dimmers must be picked out before the new type is set, since isDimmer looks at the type
    // that a fixture has now.
    std::vector<FixtureClass*> dimmers = engine.selectedFixtures();
    std::erase_if(dimmers, [](const FixtureClass* fixture) { return !isDimmer(*fixture); });
    setOnSelected(engine, &FixtureData::libraryType, type);
    StreamingDevicesClass::BindFixtures();
    // The lamp at a dimmer's address would burn at half for a pan that rests in the middle.
    for (const FixtureClass* fixture : dimmers) {
        // Asked after the change, so this is about the first channel of the new type.
        if (beginsWithIntensity(*fixture)) continue;
        // Acts on the patch in force, not on the edit copy, and so doesn't wait for applyPatch.
        outputDevices->UnpatchFixture(static_cast<int>(fixture->number()), 0, PatchCopy::Current);
    }
    NextSequenceNumber(patchStamp);
    engine.afterwards(SelectionApi::determineActiveAttributes);
}

QList<Handle> PatchApi::favoriteFixtureTypes() {
    QList<Handle> types;
    // Ends at the first missing element even if the stored count promises more, so no empty types
    // get into the list.
    for (const int count = GetSetting(favoriteCountKey).toInt(); types.size() < count;) {
        const QVariant stored = GetSetting(favoriteKey(types.size()));
        if (!stored.isValid()) break;
        types += Handle(stored.toUInt());
    }
    return types;
}

void PatchApi::addFavoriteFixtureType(Handle type) {
    QList<Handle> types = favoriteFixtureTypes();
    // An empty handle and a type that is already there are not added, and nothing is written then.
    if (type && !types.contains(type)) saveFavoriteFixtureTypes(types << type);
}

void PatchApi::removeFavoriteFixtureType(Handle type) {
    QList<Handle> types = favoriteFixtureTypes();
    if (types.removeOne(type)) saveFavoriteFixtureTypes(types);
}

// --- Properties ---

LightProperties PatchApi::lightProperties(int index) {
    const EngineAccess engine;
    const FixtureClass* const fixture = engine.fixture(index);
    if (fixture == nullptr) return {};
    // The gel is kept in text3 as the decimal number of its look's handle, the form that
    // setSelectedFixturesGel writes.
    LightProperties light{static_cast<int>(fixture->number()), fixture->name, Handle(fixture->text3.toUInt())};
    for (int room = 0; room < MemoryControl::RoomCount(); ++room) {
        light.rooms += systemRooms->items[static_cast<std::size_t>(room)].name;
        // The fixture stores a handle and not an index. If no room has it, light.room keeps its
        // default.
        if (MemoryControl::RoomHandle(room) == Handle(static_cast<quint32>(fixture->room))) light.room = room;
    }
    return light;
}

// The temporary access lives until the end of the full expression, and so through the whole loop
// of setOnSelected.
void PatchApi::setSelectedFixturesName(const QString& name) { setOnSelected(EngineAccess(), &FixtureData::name, name); }

void PatchApi::setSelectedFixturesGel(Handle look) {
    setOnSelected(EngineAccess(), &FixtureData::text3, QString::number(look.value()));
}

// A number that is no room's, such as -1, takes the selected fixtures out of their room.
void PatchApi::setSelectedFixturesRoom(int room) {
    const EngineAccess engine;
    if (!engine) return;
    const bool exists = room >= 0 && room < MemoryControl::RoomCount();
    const Handle handle = exists ? MemoryControl::RoomHandle(room) : Handle();
    // What a room plays now must let go of the lights that leave it, and reach those that come.
    lookPool->ForEach([](LookClass& look) {
        // Only looks on pages with a parent page leave the stage. This must come before the rooms
        // change, while those looks still reach their old lights; the masters are applied once the
        // new rooms are set.
        const LookPageClass* const page = look.GetPage();
        if (page != nullptr && page->parentPage) look.LeaveStage();
    });
    setOnSelected(engine, &FixtureData::room, static_cast<std::int32_t>(handle.value()));
    lookPagePool->ApplyAllMasters();
}

void PatchApi::setNumberOfLights(int count) {
    const EngineAccess engine;
    if (!engine || count < 1) return;
    // The numbers are collected first, since deleting inside this loop would change the fixtures
    // it runs over.
    std::vector<int> surplus;
    for (const FixtureClass* const fixture : fixturePool->fixtures()) {
        if (const auto number = static_cast<int>(fixture->number()); number > count) surplus.push_back(number);
    }
    // Equal size alone isn't enough: with 1, 2 and 4 and a count of 3, light 4 must go and 3 must
    // be made.
    if (surplus.empty() && std::ssize(fixturePool->fixtures()) == count) return;
    for (const int number : surplus) outputDevices->DeleteFixture(number, false);
    // Runs over all numbers from 1, so gaps are filled too; a light that exists is kept.
    for (int number = 1; number <= count; ++number) outputDevices->GetOrCreateFixture(number, false);
    StreamingDevicesClass::BindFixtures();
    NextSequenceNumber(patchStamp);
    SetShowModified(true);
    engine.announce(&FacadeCore::fixtureSelectionChanged);
    engine.afterwards(SelectionApi::determineActiveAttributes);
}
