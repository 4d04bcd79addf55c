#pragma once

#include <QString>
#include <array>
#include <map>
#include <memory>

#include "core/PtrMapClass.h"
#include "library/AttributeFamily.h"

/// One attribute as a fixture type has it.
struct LibraryTypeAttribute {
    QString name;
};

/// The groups of channels that a fixture is patched by.
enum class PatchPart : std::uint32_t {
    Intensity = 0x01007001,
    Second = 0x01007002,
    Third = 0x01007003,
    Fourth = 0x01007004,
};

/// The channels of a part, from the first to the last; none in a part that the type lacks.
struct ChannelRun {
    int first = 1;
    int last = 0;
};

/// A fixture type: one mode of one lighting fixture, as the fixture library describes it. Types are read with the
/// library and never change afterwards. Guarded by the engine lock.
class LibraryFixtureClass : public HandleObjectClass {
  public:
    static constexpr int partCount = 4;

    const LibraryTypeAttribute* FindAttribute(std::uint32_t index) const {
        const auto found = attributes.find(index);
        return found == attributes.end() ? nullptr : &found->second;
    }
    /// Where a part stands among the type's four; -1 when the type lacks it. The intensity may stand anywhere, and the
    /// others count past it.
    int GetPartIndex(PatchPart part) const;

    QString model;
    QString modeName;
    std::int32_t channelCount = 0;
    bool hasPan = false;
    bool hasColorMix = false;
    std::array<std::uint32_t, partCount> partFamilies{};  ///< the families of the attributes on each part's channels
    std::array<ChannelRun, partCount> partChannels{};
    std::map<std::uint32_t, LibraryTypeAttribute> attributes;
};

class MapLibraryFixturesClass : public PoolOf<LibraryFixtureClass> {
  public:
    MapLibraryFixturesClass() : PoolOf(500, Handle(1)) {}
};

/// The types of the open fixture library; null while none is open.
inline std::unique_ptr<MapLibraryFixturesClass> libraryFixturePool;
