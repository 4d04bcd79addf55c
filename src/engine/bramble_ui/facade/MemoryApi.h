#pragma once

#include <QList>
#include <QString>
#include <optional>

#include "bramble_ui/facade/FacadeCore.h"
#include "bramble_ui/facade/RecordSource.h"
#include "core/Handle.h"
#include "records/StoredMacroClass.h"

/// What the button of a memory does.
namespace MemoryBump {
enum { momentary, disabled, toggle, radio, timed };
}

/// All that faders, buttons and forms show of a memory. The defaults stand for one that is not recorded.
struct MemoryData {
    bool isRecorded = false;
    QString name{};
    int level = 0;
    int ownLevel = 0;   ///< without its button: the one that a fader moves
    bool isOn = false;  ///< by its button
    int bumpMode = MemoryBump::disabled;
    double bumpTime = 0;
    double bumpOffTime = 0;
    double bumpOffDelay = 0;
    QString radioGroup{};
    int priority = 0;
    int actionCount = 0;

    bool operator==(const MemoryData&) const = default;
};

/// The memory pages and their memories. With a room, from 0, an operation is for that room's copy of the page; with
/// roomIsGroup for all rooms that are joined with it.
class MemoryApi {
  public:
    static constexpr int memoriesOnPage = 400;
    static constexpr int noRoom = -1;
    /// In place of a page, for triggerMemory: the memory is the fixture of that place.
    static constexpr int fixturePage = -1;

    /// The show was brought back to how it stood. Where a fader is found to stand at first moves nothing then.
    static bool isTakenUp();

    // --- Pages ---

    /// A deleted page also comes back by an undo on the command line. Looked for ten times a second.
    static void followMemoryPages();
    static int memoryPageCount();
    static QString memoryPageName(int page);
    static Handle memoryPageHandle(int page);
    /// -1 for none.
    static int memoryPageIndex(Handle lookPage);
    /// A position that doesn't exist is the end. Returns the one that the page got.
    static int addMemoryPage(int position, const QString& name);
    static void copyMemoryPage(int page);
    static void renameMemoryPage(int page, const QString& name);
    static void deleteMemoryPage(int page);
    static double memoryPageMasterLevel(int page, int room = noRoom);
    static void setMemoryPageMasterLevel(int page, double level, int room = noRoom, bool roomIsGroup = false);
    /// It fades back to where the master over all pages stands.
    static void endMemoryPageMaster(int page);
    static bool syncRoomMemoryPages(bool copiesValues);

    // --- Finding memories ---

    /// The n-th of those that are recorded; -1 for none.
    static int memoryIndexAt(int page, int n);
    /// The other way round.
    static int memoryLookIndex(int page, int memory);
    static Handle memoryHandle(int page, int memory);
    struct Place {
        int page;
        int memory;
    };
    static std::optional<Place> findMemoryByHandle(Handle look);

    // --- Reading ---

    /// Some memory drives the stage, be it a room's copy.
    static bool isAnyUp();
    /// So many from the first on, read at once.
    static QList<MemoryData> memories(int page, int first, int count, int room = noRoom);
    static MemoryData memoryData(int page, int memory, int room = noRoom) { return memories(page, memory, 1, room)[0]; }
    static bool isMemoryRecorded(int page, int memory, int room = noRoom) {
        return memoryData(page, memory, room).isRecorded;
    }
    // A memory without a name is called by its number.
    static QString memoryName(int page, int memory);
    /// Of all that are recorded, in their order; also those with a number between two faders'.
    static QStringList memoryNames(int page);

    // --- Playing ---

    static void setMemoryLevel(int page, int memory, int level, double fadeSeconds, int room = noRoom,
                               bool roomIsGroup = false);
    static void triggerMemory(int page, int memory, bool isDown, int room = noRoom, bool roomIsGroup = false);

    // --- Recording; the rooms' copies follow every change ---

    /// The look on stage, or for an update what was changed, merged into what is there. False when nothing was stored;
    /// the operator learns why.
    static bool recordMemoryLook(int page, int memory, bool update);
    /// Names a memory that was recorded; without a name it is called by its number.
    static void recordMemory(int page, int memory, const QString& name);
    static void copyMemory(int page, int memory, const RecordSource& source, const QString& name);
    static void deleteMemory(int page, int memory);

    // Scripts give a memory more modes and finer priorities than MemoryData tells: setting what was read keeps those.
    static void setMemoryBumpMode(int page, int memory, int mode);
    static void setMemoryPriority(int page, int memory, int priority);

    static void setMemoryBumpTime(int page, int memory, double seconds);
    static void setMemoryBumpOffTime(int page, int memory, double seconds);
    static void setMemoryBumpOffDelay(int page, int memory, double seconds);
    static void setMemoryRadioGroup(int page, int memory, const QString& group);

    // --- Actions: macros that the memory's button or level sets off ---

    static std::optional<MacroEntryClass> memoryAction(int page, int memory, int action);
    static void setMemoryAction(int page, int memory, int action, const MacroEntryClass& entry);
    /// An empty one, for the button going on, behind the others.
    static void addMemoryAction(int page, int memory);
    static void removeMemoryAction(int page, int memory, int action);
};
