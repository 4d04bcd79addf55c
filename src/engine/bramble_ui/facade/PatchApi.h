#pragma once

#include <QList>
#include <QStringList>
#include <optional>

#include "bramble_ui/facade/FacadeCore.h"
#include "core/Handle.h"

/// One DMX output as the patch tool shows it: with what the working copy has there.
struct OutputCellData {
    int fixture = -1;  ///< its number; -1 none
    QString attribute{};
    int level = 0;  ///< 0 to 255, as it is sent now
    bool isSelected = false;
    bool isModified = false;  ///< the patch in force has something else
    bool isParked = false;
};

struct EngineManufacturer {
    QString name;
    quint32 id;
};

struct EngineFixtureType {
    Handle handle;
    QString name;
    QString mode;
    QString manufacturerName;
    int revision;  ///< in thousandths
    int channelCount;
};

/// What belongs to a light whatever it shows.
struct LightProperties {
    int number = 0;
    QString name{};
    Handle gel{};         ///< a look of a gel library
    QStringList rooms{};  ///< the names of all that there are
    int room = -1;        ///< its place among them
};

/// What the lights are, and where their DMX goes. Addresses are edited in a working copy of the patch, which reaches
/// the stage only when it is applied; types and properties count at once.
class PatchApi {
  public:
    /// The show then has the lights from 1 to that number and no others; new ones are dimmers without an address.
    static void setNumberOfLights(int count);

    // --- Addresses. Outputs are read from 0, and patched from 1 ---

    static constexpr int unpatched = -1;

    /// Up to the last one in which a light is.
    static int usedUniverseCount();
    /// Up to the universe behind the last one in use, and at least those of the console's two sockets.
    static int outputChannelCount();
    static QList<OutputCellData> outputs(int first, int count);
    /// A name for each of the four parts by which a fixture can be patched; empty for one that it lacks.
    static QStringList fixturePartNames(int fixture);
    /// Gives the fixture, or one part, a further address, or takes all away. A light that doesn't fit into the rest of
    /// the universe begins at the next one. Returns how far behind `output` the next light can begin.
    static int patchFixture(int fixture, int output);
    static int patchFixturePart(int fixture, int output, int part);
    static void applyPatch();
    static void cancelPatch();

    // --- The library; its lists are in the order of their names ---

    static QList<EngineManufacturer> manufacturers();
    static QList<EngineFixtureType> libraryFixtureTypes(quint32 manufacturer);
    static std::optional<EngineFixtureType> fixtureTypeRecord(Handle type);
    /// A type that the library lacks changes nothing. A dimmer loses an address that would no longer carry its level.
    static void setSelectedFixturesType(Handle type);

    /// A setting of the console, in the order in which they were added.
    static QList<Handle> favoriteFixtureTypes();
    static void addFavoriteFixtureType(Handle type);
    static void removeFavoriteFixtureType(Handle type);

    // --- Properties ---

    static LightProperties lightProperties(int fixture);
    static void setSelectedFixturesName(const QString& name);
    static void setSelectedFixturesGel(Handle look);
    /// A room that doesn't exist is none.
    static void setSelectedFixturesRoom(int room);
};
