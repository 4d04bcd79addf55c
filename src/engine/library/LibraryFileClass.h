#pragma once

#include <QString>
#include <map>
#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "library/GelCatalogue.h"
#include "library/LibraryFixtureClass.h"
#include "records/FileObjectClass.h"

// The entries of the library's tables. Values of attributes are as everywhere; a value whose top byte is 0x7B names a
// colour of the library, 0x7C a gobo, 0x7D a mode.

struct LibraryManufacturer {
    QString name;
    QString fullName;
    QString webAddress;
    QString emailAddress;
    std::uint32_t id = 0;

    void Transfer(ShowFileStream& stream);
};

/// What attributes of one id have in common, whatever their fixture.
struct LibraryAttributeDefinition {
    static constexpr std::int32_t wheelSlot = 3;

    QString name;
    std::uint32_t id = 0;
    std::int32_t valueKind = 1;  ///< 3: the value is a slot of a wheel
    QString unit;
    std::uint32_t family = controlFamily;
    std::int32_t fadeTime = 0;  ///< of changes by hand, in ms
    std::int32_t defaultValue = 0;
    std::int32_t highlightValue = 0;

    void Transfer(ShowFileStream& stream);
};

struct LibraryModeEntry {
    QString fullName;
    std::uint32_t id = 0;
    std::uint32_t attributeId = 0;
    QString shortName;

    void Transfer(ShowFileStream& stream);
};

struct LibraryColorEntry {
    std::uint32_t id = 0;
    QString maker;
    QString code;
    QString name;
    std::array<std::int32_t, 3> numbers{};
    QString otherName;
    std::array<std::int32_t, 3> rgb{};  ///< levels with the model's tag

    QRgb ToRgb() const;
    void Transfer(ShowFileStream& stream);
};

struct LibraryGoboEntry {
    std::uint32_t id = 0;
    QString name;
    std::uint32_t features = 0;  ///< one bit for each thing that the picture has
    std::int32_t count = 0;
    QString maker;
    std::array<QString, 2> texts;
    std::vector<std::uint8_t> image;

    void Transfer(ShowFileStream& stream);
};

/// How alike two entries are, 0 to 100.
int LibraryColorSimilarity(const LibraryColorEntry& a, const LibraryColorEntry& b);
int LibraryGoboSimilarity(const LibraryGoboEntry& a, const LibraryGoboEntry& b);

struct LibraryVersion {
    std::int32_t major = 0;
    std::int32_t minor = 0;
    std::int32_t build = 0;
};

/// What the fixture library holds beside the fixture types.
struct LibraryTables {
    LibraryVersion version;
    std::int32_t date = 0;  ///< seconds since 1970
    std::map<std::uint32_t, LibraryManufacturer> manufacturers;
    std::map<std::uint32_t, LibraryAttributeDefinition> attributeDefinitions;
    std::map<std::uint32_t, LibraryModeEntry> modes;
    std::map<std::uint32_t, LibraryColorEntry> colors;
    std::map<std::uint32_t, LibraryGoboEntry> gobos;
};

/// The open fixture library: the catalogue from which fixtures are patched. Its fixture types live in their own pool.
/// It never changes once it is open. Guarded by the engine lock.
class LibraryFileClass : public FileObjectClass, public LibraryTables {
  public:
    LibraryFileClass() : FileObjectClass("!KRD", 0) { handle = headerHandle; }
    QString Read(ShowFileStream& stream, int version, ShowObjectList* list) override;
    QString Write(ShowFileStream& stream) override;

    /// Reads a whole library, the types into their pool.
    void ReadContents(const QByteArray& contents);

    // Each gives null for an id that the library lacks.
    const LibraryManufacturer* FindManufacturer(std::uint32_t id) const;
    const LibraryAttributeDefinition* FindAttributeDefinition(std::uint32_t id) const;
    const LibraryModeEntry* FindModeEntry(std::uint32_t id) const;
    const LibraryColorEntry* FindColorEntry(std::uint32_t id) const;
    const LibraryGoboEntry* FindGoboEntry(std::uint32_t id) const;

    GelCatalogue gels;
    static inline int changeStamp = 0;  ///< moves when a library opens, and with every change of the patch

    static constexpr Handle headerHandle = Handle(0x0100200F);

  private:
};

/// Null while no show is open.
inline std::unique_ptr<LibraryFileClass> fixtureLibrary;

/// Opens a library in place of the one before, from the contents that FindFixtureLibrary gives. With none it stays
/// empty, and fixtures have no types.
void openFixtureLibrary(const QByteArray& contents);
