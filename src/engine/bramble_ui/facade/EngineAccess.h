#pragma once

#include <QHash>
#include <QString>
#include <atomic>
#include <cstdint>
#include <functional>
#include <optional>
#include <set>
#include <vector>

#include "bramble_ui/facade/FacadeCore.h"
#include "core/ColorModel.h"
#include "core/Handle.h"
#include "core/Level.h"
#include "core/LogFileClass.h"

class AttributeClass;
class CueListClass;
class FixtureClass;
class LookClass;
class LookPageClass;
class SessionClass;
struct RecordResult;
struct RecordSource;

// What the subjects of the facade share. Panels have no use for it.

/// One operation of the facade: it holds the engine lock to the end of the block. What must not happen under the lock,
/// signals and the log, waits until the outermost operation has given it back.
class [[nodiscard]] EngineAccess {
  public:
    EngineAccess();
    ~EngineAccess();
    EngineAccess(const EngineAccess&) = delete;
    EngineAccess& operator=(const EngineAccess&) = delete;

    /// A show runs.
    explicit operator bool() const;

    // Null for what doesn't exist, and for all while no show runs.
    CueListClass* playlist(int index) const;
    /// Also for one that is locked.
    CueListClass* editablePlaylist(int index) const;
    FixtureClass* fixture(int index) const;
    /// The operator's own page of a family; that of the intensity holds the groups.
    LookPageClass* palettePage(int family) const;
    /// The cue or memory; empty for the programmer too.
    Handle itemOf(const RecordSource& source) const;

    /// In the order of their selection.
    std::vector<FixtureClass*> selectedFixtures() const;
    /// The console's own; it is there as long as the facade.
    SessionClass& session() const;
    /// Where that session's values and selection are: on stage, or with itself.
    Handle buffer() const;

    void afterwards(std::function<void()> deed) const;
    void announce(void (FacadeCore::*signal)()) const;
    void log(LogCode code, const QString& text) const;
};

/// When a recording was refused, the operator and the log learn why. One that went well is what he worked on last, in
/// place of what was recorded by keys before.
bool isStored(const EngineAccess& engine, const RecordResult& result);

/// A fixture's place among the patched ones.
int indexOfFixture(const FixtureClass& fixture);
/// It stands in the room that the operator works in, or he works in all.
bool isWithinFence(const FixtureClass& fixture);

/// Where a value is going, also one that was set since the last tick.
int targetValueOf(const AttributeClass& attribute, Handle buffer);
/// The same for a fixture's colour, as levels of red, green and blue; nothing when it can't mix any.
std::optional<ColorTriple> targetRgbOf(const FixtureClass& fixture, Handle buffer);

/// The engine's families for one of the screen's; all for a number that names none.
std::uint32_t familyMask(int family);
/// The other way round. What controls a lamp goes with its intensity.
int familyOfMask(std::uint32_t mask);

/// The label of a memory, group or palette; "Memory 5", "Group 3" or "Color 2" for one without.
QString nameOf(const LookClass& look);

/// The operator's own page for a family's palettes. Those of a new show have names in the screen's language.
QString nameOf(const LookPageClass& page);

/// What the engine has a name for in English alone, such as the attribute "Position Path" or the effect "Wave", in the
/// screen's language. Other texts stay as they are.
QString translated(const QString& engineName);

/// Rounded, and within what an int holds: seconds to ms, percent to a level.
int toThousandths(double value);

/// What the facade itself remembers, for the GUI thread. It begins anew with each EngineInterface.
struct FacadeState {
    QString closedShowPath;  ///< to open it again when the service screens are done
    QString showOpenError;
    QString startMessage;  ///< for the screen, once it stands

    /// What the screen asks about, for as long as it is as it was then.
    struct AskedEdit {
        Handle item;
        bool isChanged = false;
        Handle next;  ///< opens blind as soon as he has answered
    } askedEdit;

    // The masters' levels as they were announced last.
    int grandMaster = fullLevel;
    int faderMaster = fullLevel;

    /// What holds for one show only.
    struct OfShow {
        /// As the screen was told last.
        struct BlindEdit {
            Handle item;
            bool isPreview = false;
            friend bool operator==(const BlindEdit&, const BlindEdit&) = default;
        } blindEdit;
        Handle copySource;  ///< the fixture whose attributes are being copied
        int fixtureFilter = 0;
        Handle fenceRoom;
        QHash<quint32, int> followTimesMs;   ///< by cue; the engine keeps one only while the cue follows in time
        std::vector<Handle> memoryPages;     ///< as last seen
        std::vector<Handle> timeEventOrder;  ///< as the operator has moved them
        QHash<int, Handle> chosenEffects;    ///< by family
        std::set<Handle> loggedBadTypes;
    } show;
};
inline FacadeState facadeState;

/// A show has opened that the facade has not looked at yet; any thread may say so.
inline std::atomic<bool> isShowNew = false;
