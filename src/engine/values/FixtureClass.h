#pragma once

#include <QRgb>
#include <QString>
#include <array>
#include <functional>
#include <map>
#include <memory>
#include <span>
#include <vector>

#include "core/EngineClock.h"
#include "library/LibraryFixtureClass.h"
#include "records/FileObjectClass.h"
#include "values/AttributeClass.h"

struct FadeRequest;

/// The type of new fixtures, a dimmer of one channel.
inline constexpr Handle defaultFixtureType(0x1B0005B6);

/// What the patch asks of one attribute beyond what the fixture's type says.
struct AttributeOptionRecord {
    // Flags
    static constexpr std::uint32_t parkMode = 0x00F;  ///< 1 and 2 send 0, 3 the default, 4 the park value
    static constexpr std::uint32_t atParkValue = 0x004;
    static constexpr std::uint32_t isInverted = 0x010;
    static constexpr std::uint32_t hasMinimum = 0x020;
    static constexpr std::uint32_t hasMaximum = 0x040;
    static constexpr std::uint32_t hasProfile = 0x080;
    static constexpr std::uint32_t hasOffset = 0x100;
    static constexpr std::uint32_t hasOutputOverride = 0x200;

    std::uint32_t flags = 0;
    std::int32_t parkValue = 0;
    std::int32_t minimum = 0;
    std::int32_t maximum = 100000;
    std::int32_t offsetHigh = 0;
    std::int32_t offset = 0;  ///< added to the value on its way to the outputs
    Handle profile;
    std::int32_t outputOverride = 0;  ///< sent in place of the value; not kept in files

    void Park(std::int32_t value) {
        flags = (flags & ~parkMode) | atParkValue;
        parkValue = value;
    }
    void Unpark(std::int32_t value) {
        flags &= ~parkMode;
        parkValue = value;
    }
    void Transfer(ShowFileStream& stream);
};

/// The state of a fixture, as a new one has it.
struct FixtureData {
    // --- Flags ---
    static constexpr std::uint32_t invertPan = 1;
    static constexpr std::uint32_t invertTilt = 2;
    static constexpr std::uint32_t swapPanTilt = 4;

    // --- What a tick reads; together, for it comes to every fixture ---
    AttributeClass* intensity = nullptr;      ///< one of the attributes; null when the type has none
    std::vector<AttributeClass*> attributes;  ///< the intensity first, then as the type lists them
    /// The type that gave the fixture its attributes: libraryType as it was when the fixtures were last bound.
    const LibraryFixtureClass* boundType = nullptr;
    std::uint32_t panTiltFlags = 0;  ///< kept in show files
    std::int32_t inputLevel = -1;    ///< what inputChannel said last, set by the output devices; below 0 nothing
    bool hasPan = false;
    // Marks of the operators; a change shows with the next full pass.
    bool isFlashing = false;
    bool isHighlighted = false;

    // --- Kept in show files ---
    std::int32_t listIndex = 0;  ///< place among the patched fixtures
    QString name;
    QString text2;
    QString text3;  ///< may hold the handle of a look whose colour stands for the fixture
    std::array<std::uint8_t, 3> recordBytes{};
    Handle libraryType = defaultFixtureType;
    std::int32_t pendingOutput = 0;  ///< to be patched to the first channel that is no intensity; 0 none
    std::uint32_t inputChannel = 0;  ///< a DMX input for the intensity: protocol << 24 | channel from 1; 0 none
    std::int32_t room = 0;
    std::map<Handle, AttributeOptionRecord> optionRecords;  ///< by attribute

    // --- Known from the type and the patch ---
    bool hasColorMix = false;
    /// For each part the outputs, from 1, at which it is patched. The output devices keep them.
    std::array<std::vector<int>, LibraryFixtureClass::partCount> partOutputs;

    // --- The programmer ---
    std::uint32_t selectOrder = 0;
    std::uint32_t selectGroup = 0;
    EngineTime backAt;  ///< until then the lamp moves back in the dark
};

/// One patched lighting instrument: its type, its patch options and its attributes. The attributes live in their own
/// pool and go with the fixture. Guarded by the engine lock.
class FixtureClass : public FileObjectClass, public FixtureData {
  public:
    FixtureClass() : FileObjectClass("!CHN", 0) {}
    /// Gives the fixture its intensity.
    void OnAllocate() override;
    void OnRelease() override;
    QString Read(ShowFileStream& stream, int version, ShowObjectList* list) override;
    QString Write(ShowFileStream& stream) override;

    std::uint32_t number() const { return handle.fixtureNumber(); }
    /// Null when the type isn't in the open library.
    LibraryFixtureClass* GetType() const { return PtrMapClass::Find(libraryFixturePool, libraryType); }

    /// The attribute with that id in the fixture's type; null when the fixture lacks it.
    AttributeClass* GetAttribute(std::uint32_t id) const;
    AttributeClass* GetIntensityAttribute() const { return intensity; }
    /// The same, made when missing.
    AttributeClass* AddAttribute(std::uint32_t id);
    /// The attribute at one of the places that the rows and conditions of its type name; null for none.
    AttributeClass* AttributeAt(int place) const {
        return place >= 0 && place < std::ssize(attributes) ? attributes[static_cast<std::size_t>(place)] : nullptr;
    }

    // --- The type, in FixtureBinding.cpp ---

    /// Gives the fixture the attributes of its type, with their defaults, and takes away those that the type lacks.
    void ApplyLibraryType();
    /// What the type sends on one of its channels; none for a dimmer without a type.
    std::span<const LibraryChannel> FindChannelRows(int part, int channel) const {
        if (boundType == nullptr) return {};
        return boundType->FindChannelRows(part, channel);
    }
    /// Whether all conditions hold for the values of a buffer. On stage that is what the lamp shows, unless what the
    /// fades ask for is wanted.
    bool Meets(const LibraryConditions& conditions, Handle buffer, bool byFades = false) const;
    /// The colour that stands for the fixture on the screen; white when nothing is known.
    QRgb GetDisplayColor(Handle buffer) const;
    /// Notes with every attribute on which a channel depends that it feeds an output, an index from 0.
    void FeedOutput(int output, int part, int channel);

    /// The options of one of the fixture's attributes, also of one that only a missing type knows; null when there are
    /// none or the attribute isn't the fixture's.
    AttributeOptionRecord* GetOptionRecordFor(Handle attribute, bool create);
    /// Brings the flags in line with the values, and drops records that say nothing.
    void CompactOptionRecords();

    // --- The programmer's values, in FixtureProgrammer.cpp ---

    /// Marks the fixture for the programmer; false when it was marked before.
    bool Select(Handle buffer);
    bool Deselect(Handle buffer);
    /// What the programmer did to the fixture, by the flags of its intensity.
    bool TestSelectFlags(Handle buffer, std::uint32_t mask) const;
    /// The programmer holds a value of some attribute.
    bool HasHeldValue(Handle buffer) const;
    /// Before the fixture gets its first value behind the pin: what is set by hand on stage comes along, for it ends
    /// there with the pin. Does nothing in other buffers, and for a fixture that has one.
    void TakeHandSetValuesAlong(Handle buffer) const;
    std::int32_t GetIntensityLevel(Handle buffer) const;
    /// Keeps what the fixture got ready for in the dark from showing, now that the programmer lights it: the values go
    /// back to what they were. Tells for how many ms the lamp is still on its way.
    std::int32_t HoldMarkedValues(Handle buffer, std::int32_t fadeMs);
    /// Takes a running effect out of the programmer's values; they go with it when asked to. It stays in those of some
    /// attributes, given in ascending order.
    void DetachEffect(Handle effect, bool release, std::span<const Handle> kept = {});
    void ReleaseManualValues(Handle buffer, std::int32_t fadeMs, std::int32_t delayMs);

    /// Where a part stands in partOutputs, or -1. A fixture without a type has one part.
    int GetPatchPartIndex(PatchPart part) const;
    std::span<const int> GetPatchPart(PatchPart part) const;
    /// The part's outputs, as "12+45".
    QString GetPatchText(PatchPart part) const;
    /// What the part does, as "Int" or "Pos".
    QString GetPartKindText(PatchPart part) const;

  private:
    QString Transfer(ShowFileStream& stream);
};

// What fixtures ask of the output patch, which stands above them.

/// Brings every fixture's partOutputs in line with the output patch.
inline std::function<void()> refreshFixtureOutputMaps;
/// Patches what fixtures have pending, and calls FeedOutput for every output that has a fixture.
inline std::function<void()> linkFixturesToOutputs;

/// The patched fixtures. A fixture that was removed is no longer found by its number, while pointers to it hold until
/// the purge.
class MapFixturesClass : public PoolOf<FixtureClass> {
  public:
    MapFixturesClass() : PoolOf(2000, Handle::Fixture(1)) {}

    /// A new fixture under that handle, in place of one that has it. Null for what is no fixture's handle: files may
    /// hold anything.
    FixtureClass* AllocateFixture(Handle handle);
    void Remove(Handle handle) override;

    FixtureClass* GetFixture(std::uint32_t number) const;
    FixtureClass* GetFixtureAt(int index) const;
    AttributeClass* GetFixtureAttribute(std::uint32_t number, std::uint32_t attributeId) const;
    /// Ascending by number; holds until a fixture is made or removed.
    std::span<FixtureClass* const> fixtures() const { return fixtures_; }
    /// Of those the ones whose numbers lie between two, whichever is the greater.
    std::span<FixtureClass* const> FindBetween(std::uint32_t first, std::uint32_t last) const;

    /// Counts the fixtures anew after a change of the patch, and takes over what their types say; returns their number.
    int UpdateFixtureIndices();
    /// Binds every fixture to its type anew, and its attributes to the outputs that they feed: after a change of the
    /// patch or of a type, and when a library has opened.
    void RebuildLibraryAssignments();

  private:
    using PoolOf::Allocate;
    using PoolOf::AllocateAfresh;

    std::vector<FixtureClass*> fixtures_;
};

inline std::unique_ptr<MapFixturesClass> fixturePool;
