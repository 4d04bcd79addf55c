#pragma once

#include <QString>
#include <array>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "library/AttributeFamily.h"
#include "library/LibraryChannel.h"
#include "records/FileObjectClass.h"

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

/// Attributes that stand together on the touch screen.
struct LibraryAttributeGroup {
    std::int32_t key = 0;
    QString name;
    std::uint32_t family = 0;
    std::vector<std::uint32_t> attributeIds;  ///< drawn from the attributes

    void Transfer(ShowFileStream& stream);
};

/// What the four encoders hold for one page of a family. Variants of a page take each other's place as their conditions
/// say.
struct LibraryEncoderPage {
    QString name;
    std::uint32_t family = 0;
    std::int32_t page = 0;  ///< from 1
    std::int32_t variant = 0;
    LibraryConditions conditions;
    std::array<std::uint32_t, 4> attributeIds{};  ///< 0: nothing on that encoder

    void Transfer(ShowFileStream& stream);
};

/// What a fixture type is made of.
struct LibraryFixtureData {
    static constexpr int partCount = 4;

    // --- Read from the library ---
    QString model;
    QString modeName;
    std::int32_t manufacturerId = 0;
    std::int32_t createdTime = 0;  ///< seconds since 1970
    std::int32_t modifiedTime = 0;
    std::int32_t revision = 0;  ///< in thousandths
    std::int32_t channelCount = 0;
    bool mixesColor = false;
    std::int32_t colorWheelCount = 0;
    std::int32_t goboWheelCount = 0;
    /// Its own channels dim it, so that it needs no dimmer beside them.
    bool dimsItself = false;
    std::map<std::int32_t, LibraryAttributeGroup> groups;      ///< by key
    std::map<std::uint32_t, LibraryTypeAttribute> attributes;  ///< by id
    std::map<std::uint32_t, LibraryEncoderPage> encoderPages;  ///< by family, page and variant
    std::vector<LibraryChannel> channels;                      ///< by part, channel and row

    // --- Drawn from it ---
    bool hasIntensity = false;  ///< a dimmer of its own part
    bool hasPan = false;
    bool hasColorMix = false;
    std::array<std::uint32_t, partCount> partFamilies{};  ///< the families of the attributes on each part's channels
    std::array<ChannelRun, partCount> partChannels{};
    std::array<int, 5> pageCounts{};  ///< encoder pages of position, colour, gobo, beam and control
    /// The ids of the attributes that fixtures of the type have, in the order in which they keep them; the intensity
    /// first.
    std::vector<std::uint32_t> fixtureAttributes;

    // Types with more than three emitters can have the console mix them; 0 where the type lacks the attribute.
    std::uint32_t mixModeAttribute = 0;
    std::uint32_t whiteAttribute = 0;
    std::uint32_t amberAttribute = 0;
    int emitterKind = -1;
};

/// A fixture type: one mode of one lighting fixture, as the fixture library describes it. Types are read with the
/// library and never change afterwards. Guarded by the engine lock.
class LibraryFixtureClass : public FileObjectClass, public LibraryFixtureData {
  public:
    LibraryFixtureClass() : FileObjectClass("!FIX", 0) {}
    void OnAllocate() override { static_cast<LibraryFixtureData&>(*this) = {}; }
    /// Any part of a type that can be read serves, so there is no error.
    QString Read(ShowFileStream& stream, int version, ShowObjectList* list) override;
    QString Write(ShowFileStream& stream) override;

    const LibraryTypeAttribute* FindAttribute(std::uint32_t id) const {
        const auto found = attributes.find(id);
        return found == attributes.end() ? nullptr : &found->second;
    }
    /// The rows of a channel, the first one first; none when the type lacks the channel. Part and channel count from 1.
    std::span<const LibraryChannel> FindChannelRows(int part, int channel) const;
    const LibraryChannel* FindChannel(int part, int channel) const {
        const auto rows = FindChannelRows(part, channel);
        return rows.empty() ? nullptr : &rows.front();
    }
    /// Where a part stands among the type's four; -1 when the type lacks it. The intensity may stand anywhere, and the
    /// others count past it.
    int GetPartIndex(PatchPart part) const;
    /// The part that a patch means which names none: the intensity where it is a part of its own, else the first other.
    int GetMainPartIndex() const {
        const int intensity = GetPartIndex(PatchPart::Intensity);
        return intensity >= 0 ? intensity : GetPartIndex(PatchPart::Second);
    }

    struct Span {
        double least = 0;
        double greatest = 100;
    };
    /// All that an attribute can be, in percent or degrees; none when the type has nothing to say of it.
    std::optional<Span> GetAttributeRange(std::uint32_t id) const;

    /// Decides where fixtures keep the type's attributes, those that the library knows, and where each row finds them.
    void PlaceAttributes(const std::function<bool(std::uint32_t id)>& isKnown);

  private:
    void Transfer(ShowFileStream& stream);
    void AddGroup(LibraryAttributeGroup group);
    void AddAttribute(LibraryTypeAttribute attribute);
    void AddPage(LibraryEncoderPage page);
    void ArrangeChannels();
    void CountParts();
    void ChooseEmitters();
};

class MapLibraryFixturesClass : public PoolOf<LibraryFixtureClass> {
  public:
    MapLibraryFixturesClass() : PoolOf(500, Handle(1)) {}

    /// The type of these names; letter case doesn't count, and an empty maker or mode fits all. Of several the last.
    LibraryFixtureClass* FindByNames(const QString& maker, const QString& model, const QString& mode);
};

/// The types of the open fixture library; null while none is open.
inline std::unique_ptr<MapLibraryFixturesClass> libraryFixturePool;
