/*
 * Ties outputs to fixture channels and brings fixtures, indices and playback in line after a
 * change. An output's entry names its source by fixture number, part and channel, not by pointer,
 * so the fixture is looked up again when it is needed. Edits go through PatchOutput and the
 * Unpatch methods or, in batches, straight to the entries, and are reported through PatchChanged.
 * BindFixtures belongs after fixtures are added, removed or retyped; LinkFixtures patches what was
 * left pending and then feeds the fixtures.
 */
#include <algorithm>
#include <set>
#include <unordered_set>

#include "core/NumberText.h"
#include "core/RowTableClass.h"
#include "outputs/StreamingDevicesClass.h"
#include "values/FullPass.h"
#include "values/RecordedItems.h"

namespace {
/// The channels by which a part can be patched. A fixture without a type is a dimmer of one channel.
ChannelRun FindPartChannels(const FixtureClass& fixture, int part) {
    if (part < 1 || part > LibraryFixtureClass::partCount) return {};
    const LibraryFixtureClass* const type = fixture.GetType();
    // Without a type, the other valid parts get the run 1 to 0, which is empty: PatchOutput then
    // patches nothing, and UnpatchLostChannels drops their channels from 1 up.
    if (type == nullptr) return {1, part == 1 ? 1 : 0};
    return type->partChannels[static_cast<std::size_t>(part - 1)];
}

FixtureClass* FindFixture(int number) { return fixturePool->GetFixture(static_cast<std::uint32_t>(number)); }

FixtureClass* FindOrAddFixture(int number) {
    FixtureClass* const fixture = FindFixture(number);
    if (fixture != nullptr) return fixture;
    return fixturePool->AllocateFixture(Handle::Fixture(static_cast<std::uint32_t>(number)));
}

/// What no playlist plays on these fixtures, a range list.
RowTableClass FindUnplayed(const std::vector<const FixtureClass*>& fixtures) {
    std::vector<Handle> unplayed;
    for (const FixtureClass* fixture : fixtures) {
        for (const AttributeClass* attribute : fixture->attributes) {
            if (attribute->firstFade == nullptr) unplayed.push_back(attribute->handle);
        }
    }
    std::ranges::sort(unplayed);  // adding in ascending order is fast
    RowTableClass attributes = RowTableClass::RangeList();
    for (const Handle attribute : unplayed) attributes.AddToRanges(attribute.value());
    return attributes;
}
}  // namespace

OutputEntry* StreamingDevicesClass::FindEntry(int output, PatchCopy copy) {
    auto& entries = GetPatch(copy).entries;
    return output >= 1 && output <= std::ssize(entries) ? &entries[static_cast<std::size_t>(output - 1)] : nullptr;
}

void StreamingDevicesClass::PatchOutput(int output, const FixtureChannel& source, bool isAlone, PatchCopy copy) {
    if (output < 1 || output > maxOutputs) return;
    // With a universe size of 512, output 600 asks for (600 / 512 + 1) * 512 = 1024 outputs, so
    // the count becomes a multiple of whole universes.
    if (output > GetOutputCount()) SetOutputCount((output / universeSize + 1) * universeSize);
    if (source.fixture < 1) return UnpatchOutput(output, copy);
    FixtureClass* const fixture = FindFixture(source.fixture);
    if (fixture == nullptr) return;

    ChannelRun channels = FindPartChannels(*fixture, source.part);
    int offset = output - 1;
    // Channel 1 without isAlone patches the whole run of the part; otherwise a single channel is
    // patched. The offset turns a channel into its output: a run of 1 to 4 at output 101 has
    // offset 100 and fills 101 to 104, while channel 3 at output 103 also gets offset 100 but
    // fills 103 alone.
    if (source.channel != 1 || isAlone) {
        if (source.channel < channels.first || source.channel > channels.last) return;
        channels = {source.channel, source.channel};
        offset = output - source.channel;
    }
    if (offset + channels.last > GetOutputCount()) SetOutputCount(offset + channels.last);
    bool isChanged = false;
    for (int channel = channels.first; channel <= channels.last; ++channel) {
        const FixtureChannel wanted{source.fixture, source.part, channel};
        OutputEntry* const entry = FindEntry(offset + channel, copy);
        if (entry == nullptr || entry->source == wanted) continue;
        entry->source = wanted;
        // FeedOutput counts outputs from 0, hence the - 1. Changes to other copies of the patch
        // don't feed the fixture.
        if (copy == PatchCopy::Current) fixture->FeedOutput(offset + channel - 1, wanted.part, wanted.channel);
        isChanged = true;
    }
    if (isChanged && copy == PatchCopy::Current) PatchChanged();
}

void StreamingDevicesClass::UnpatchOutput(int output, PatchCopy copy) {
    OutputEntry* const entry = FindEntry(output, copy);
    if (entry == nullptr || entry->source.fixture == 0) return;
    entry->Unpatch();
    PatchChanged();
}

void StreamingDevicesClass::UnpatchFixture(int number, int part, PatchCopy copy) {
    // Empty entries carry fixture number 0, so 0 must not reach the comparison below, where it
    // would match them. Part 0 stands for all parts.
    if (number < 1) return;
    bool isChanged = false;
    for (OutputEntry& entry : GetPatch(copy).entries) {
        if (entry.source.fixture != number || (part != 0 && entry.source.part != part)) continue;
        entry.Unpatch();
        isChanged = true;
    }
    if (isChanged) PatchChanged();
}

FixtureClass* StreamingDevicesClass::GetOrCreateFixture(int number, bool updateIndices) {
    const bool isNew = FindFixture(number) == nullptr;
    FixtureClass* const fixture = FindOrAddFixture(number);
    if (isNew && updateIndices) BindFixtures();
    PatchChanged();
    return fixture;
}

void StreamingDevicesClass::DeleteFixture(int number, bool updateIndices) {
    // Entries refer to fixtures by number, so one left in place would attach to the next fixture
    // that gets this number.
    UnpatchFixture(number);
    fixturePool->Remove(Handle::Fixture(static_cast<std::uint32_t>(number)));
    if (updateIndices) BindFixtures();
    PatchChanged();
}

void StreamingDevicesClass::PatchFixtureRange(const QString& numbers, Handle libraryType, int firstOutput, int step) {
    const LibraryFixtureClass* const type = PtrMapClass::Find(libraryFixturePool, libraryType);
    // The larger of step and channel count wins, which keeps a short step from crowding the
    // fixtures: 12 channels with step 10 from output 1 put them at 1, 13 and 25.
    const int distance = std::max({step, type == nullptr ? 1 : type->channelCount, 1});
    std::unordered_set<int> patchedAnew;
    ForEachNumberInList(numbers, [&](int number) {
        if (FindFixture(number) != nullptr) patchedAnew.insert(number);
        return true;
    });
    // The old outputs of the listed fixtures are freed in one pass before new ones are given; they
    // would otherwise stay patched beside the new ones.
    for (OutputEntry& entry : GetPatch(PatchCopy::Current).entries) {
        if (patchedAnew.contains(entry.source.fixture)) entry.Unpatch();
    }
    // A start of 0 or below sets the types without patching. It has 64 bits because it goes on
    // growing past maxOutputs while fixtures remain.
    std::int64_t output = firstOutput;
    ForEachNumberInList(numbers, [&](int number) {
        FixtureClass* const fixture = FindOrAddFixture(number);
        if (fixture == nullptr) return true;
        fixture->libraryType = libraryType;
        if (output > 0 && output <= maxOutputs) PatchOutput(static_cast<int>(output), {number, 1, 1});
        if (output > 0) output += distance;
        return true;
    });
    BindFixtures();
    PatchChanged();
}

std::vector<int> StreamingDevicesClass::CollectPatchedFixtures(int first, int last, bool all) const {
    if (first > last) std::swap(first, last);
    if (first < 1) return {};
    const int count = GetOutputCount();
    // last is left out unless it equals first: 5 to 8 looks at 5, 6 and 7, and 5 to 5 at 5 alone.
    // A last beyond the patch takes in the final output too.
    const int end = last > count ? count + 1 : first == last ? last + 1 : last;
    std::set<int> numbers;
    for (int output = first; output < end; ++output) {
        const int number = GetOutputEntry(output - 1)->source.fixture;
        if (number == 0 || numbers.contains(number)) continue;
        const FixtureClass* const fixture = FindFixture(number);
        if (all || (fixture != nullptr && fixture->GetType() != nullptr)) numbers.insert(number);
    }
    return {numbers.begin(), numbers.end()};
}

void StreamingDevicesClass::AddMissingFixtures() {
    for (int i = 0; i < GetOutputCount(); ++i) {
        const int number = GetOutputEntry(i)->source.fixture;
        if (number != 0) FindOrAddFixture(number);
    }
}

void StreamingDevicesClass::BindFixtures() {
    std::vector<const FixtureClass*> retyped;  // or new
    // Gathered before the rebuild below, while boundType can still differ from the type that the
    // fixture has now.
    std::ranges::copy_if(fixturePool->fixtures(), std::back_inserter(retyped),
                         [](const FixtureClass* fixture) { return fixture->boundType != fixture->GetType(); });
    fixturePool->UpdateFixtureIndices();
    fixturePool->RebuildLibraryAssignments();
    if (outputDevices != nullptr) outputDevices->UnpatchLostChannels();
    const RowTableClass unplayed = FindUnplayed(retyped);
    if (!unplayed.IsEmpty()) recordedItems->ShowOn(unplayed);
    RequestFullPasses(2);
}

/// A type may have fewer channels than the one before it.
void StreamingDevicesClass::UnpatchLostChannels() {
    bool isChanged = false;
    for (OutputEntry& entry : GetPatch(PatchCopy::Current).entries) {
        const FixtureClass* const fixture = entry.source.fixture == 0 ? nullptr : FindFixture(entry.source.fixture);
        // What a missing library would say isn't known.
        if (fixture == nullptr || (fixture->libraryType && fixture->GetType() == nullptr)) continue;
        const ChannelRun channels = FindPartChannels(*fixture, entry.source.part);
        if (entry.source.channel <= channels.last) continue;
        entry.Unpatch();
        isChanged = true;
    }
    if (isChanged) PatchChanged();
}

/// Older shows name one output for a fixture's dimmer and one for all else.
void StreamingDevicesClass::PatchPending(FixtureClass& fixture) {
    const LibraryFixtureClass* const type = fixture.GetType();
    // While the type is missing, pendingOutput is kept so that a later call can finish the job.
    // Once patched it is 0, and further calls do nothing.
    if (fixture.pendingOutput == 0 || type == nullptr) return;
    const int number = static_cast<int>(fixture.number());
    RefreshFixtureOutputMaps();
    // Looping over a copy of partOutputs means that nothing PatchOutput sets off can alter the
    // list on the way.
    for (const int output : std::vector(fixture.partOutputs[0])) PatchOutput(output, {number, 2, 1}, true);
    const auto row = std::ranges::find_if(
        type->channels, [](const LibraryChannel& channel) { return channel.attributeIds.front() != intensityId; });
    if (row != type->channels.end()) PatchOutput(fixture.pendingOutput, {number, row->part, 1}, true);
    fixture.pendingOutput = 0;
}

void StreamingDevicesClass::LinkFixtures() {
    RebuildInputAttributeTable();
    // The exchange empties firstOutputs_, so a second call doesn't patch these again. Fixtures
    // with a pending output are left to PatchPending.
    for (const auto& [output, number] : std::exchange(firstOutputs_, {})) {
        const FixtureClass* const fixture = FindFixture(number);
        if (fixture != nullptr && fixture->pendingOutput == 0) PatchOutput(output, {number, 1, 1});
    }
    for (FixtureClass* fixture : fixturePool->fixtures()) PatchPending(*fixture);
    // PatchOutput feeds only the entries it changes, so a last pass over all outputs reaches those
    // that already had their source.
    for (int i = 0; i < GetOutputCount(); ++i) {
        const FixtureChannel& source = GetOutputEntry(i)->source;
        FixtureClass* const fixture = source.fixture == 0 ? nullptr : FindFixture(source.fixture);
        if (fixture != nullptr) fixture->FeedOutput(i, source.part, source.channel);
    }
}

void StreamingDevicesClass::RefreshFixtureOutputMaps() {
    // The maps are built on demand: call this before reading partOutputs, which may be outdated
    // once patchStamp has moved.
    if (mapsStamp_ == patchStamp) return;
    mapsStamp_ = patchStamp;
    for (FixtureClass* fixture : fixturePool->fixtures()) {
        for (std::vector<int>& outputs : fixture->partOutputs) outputs.clear();
    }
    for (int output = 1; output <= GetOutputCount(); ++output) {
        const auto& [number, part, channel] = GetOutputEntry(output - 1)->source;
        // Channel 0 or 1 marks the start of a part. Part 1 patched at 101 to 104 and again at 201
        // to 204 gives partOutputs[0] = {101, 201}.
        if (part < 1 || part > LibraryFixtureClass::partCount || channel < 0 || channel > 1) continue;
        if (FixtureClass* const fixture = FindFixture(number)) {
            fixture->partOutputs[static_cast<std::size_t>(part - 1)].push_back(output);
        }
    }
}
