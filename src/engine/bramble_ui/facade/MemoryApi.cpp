/*
 * Gives the panels access to memories by page index and place on the page: finding, playing,
 * recording and editing them. Edits of one memory mostly run through editMemory, which marks the
 * show modified; changes to the pages run through notePagesChange, which also logs and announces
 * them. The page order last seen is kept in facadeState.show.memoryPages, and followPages compares
 * it with the present one to move whatever is tied to a page. Lookups that find nothing end in an
 * empty value, -1 or no change.
 */
#include "bramble_ui/facade/MemoryApi.h"

#include "bramble_ui/facade/CueApi.h"
#include "bramble_ui/facade/EngineAccess.h"
#include "bramble_ui/facade/PlaybackStateClass.h"
#include "bramble_ui/facade/PlaylistApi.h"
#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/facade/SettingsApi.h"
#include "bramble_ui/facade/TiedPlaces.h"
#include "core/ShowModified.h"
#include "playback/CopyingItems.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "playback/recording/Recording.h"
#include "playback/rooms/MemoryControl.h"
#include "playback/undo/Undo.h"
#include "programming/SessionClass.h"
#include "values/FixtureClass.h"

using namespace MemoryControl;

namespace {
// The engine's priorities are ten times those shown here: 3 is stored as 30.
constexpr int priorityStep = 10;
constexpr int newBumpMs = 3000;

/// By MemoryBump.
constexpr BumpMode bumpModes[] = {BumpMode::BumpMomentary, BumpMode::Disabled, BumpMode::BumpToggle,
                                  BumpMode::BumpRadio, BumpMode::TimedMomentary};

int bumpModeOf(const LookClass& look) {
    // Buttons that only run macros behave like the others.
    if (look.bumpMode == BumpMode::ActionToggle) return MemoryBump::toggle;
    if (look.bumpMode == BumpMode::ActionRadio) return MemoryBump::radio;
    // The place in the table is the MemoryBump value, so BumpToggle gives 2. A mode that the table
    // lacks reads as momentary.
    const auto* const found = std::ranges::find(bumpModes, look.bumpMode);
    return found == std::end(bumpModes) ? MemoryBump::momentary : static_cast<int>(found - bumpModes);
}

// Times go from milliseconds to seconds. The priority is divided as a whole number, so a stored 35
// shows as 3.
MemoryData dataOf(const LookClass& look) {
    return {
        .isRecorded = true,
        .name = nameOf(look),
        .level = look.GetLevel(),
        .ownLevel = look.GetLevelWithoutBump(),
        .isOn = look.IsBumpOn() || look.run.isActionOn,
        .bumpMode = bumpModeOf(look),
        .bumpTime = look.bumpOnTime / 1000.0,
        .bumpOffTime = look.bumpOffTime / 1000.0,
        .bumpOffDelay = look.bumpOffWait / 1000.0,
        .radioGroup = look.groupName,
        .priority = look.priority / priorityStep,
        .actionCount = static_cast<int>(look.buttonMacros.size()),
    };
}

// The panels may not include the engine's header.
static_assert(MemoryApi::memoriesOnPage == MemoryControl::memoriesOnPage);
static_assert(MemoryApi::noRoom == MemoryControl::noRoom && MemoryApi::fixturePage == MemoryControl::fixturePage);

// Takes 64 bits so that the sum of two ints can be tested before it is used as an int.
bool isPlace(qint64 memory) { return memory >= 0 && memory < memoriesOnPage; }

// Negative times become 0.
int toMs(double seconds) { return std::max(toThousandths(seconds), 0); }

// Both numbers are counted from 1 in the log: memory 0 of page 1 reads "Memory 1 in page 2".
QString describe(int page, int memory) { return QString("Memory %1 in page %2").arg(memory + 1).arg(page + 1); }

/// Keys, faders and all that is tied to a page stay with it when others come and go. True when some have. A closed show
/// and the next one move none.
bool followPages(const EngineAccess& engine) {
    if (!engine || isShowNew) return false;
    std::vector<Handle> pages;
    for (const LookPageClass* page : ListPages()) pages.push_back(page->handle);
    // The new order is remembered before the comparison, so the next call starts from it even when
    // this one returns early. An empty former list means that there is nothing to compare with
    // yet.
    const std::vector<Handle> before = std::exchange(facadeState.show.memoryPages, pages);
    if (pages == before || before.empty()) return false;
    // The lists are captured as copies, so the work doesn't depend on this function's locals.
    engine.afterwards([before, pages] {
        const auto isIn = [](const auto& all, Handle page) { return std::ranges::find(all, page) != all.end(); };
        // Pages that went are taken from the last to the first, so that the places still to be
        // handled haven't shifted; new ones then go in from the first on, at their final places.
        // From A, B, C to B, D: place 2 goes, then place 0, then one comes in at 1.
        for (auto place = std::ssize(before) - 1; place >= 0; --place) {
            if (!isIn(pages, before.begin()[place])) playbackState().followMemoryPages(static_cast<int>(place), -1);
        }
        for (int place = 0; const Handle page : pages) {
            if (!isIn(before, page)) playbackState().followMemoryPages(place, 1);
            ++place;
        }
        playbackState().keepWithin(PlaylistApi::playlistCount(), static_cast<int>(pages.size()));
        followTiedPages(before, pages);
    });
    return true;
}

// To be called once the pages have changed. The announcement doesn't depend on followPages, which
// finds no difference after a rename because the handles are the same.
void notePagesChange(const EngineAccess& engine, const QString& logText) {
    SetShowModified(true);
    KeepFaderMaster();
    engine.log(LogCode::PlayMemory, logText);
    followPages(engine);
    engine.announce(&FacadeCore::memoryPagesChanged);
}

// Runs the change on a recorded memory, then does the bookkeeping that each edit needs. Where no
// memory is recorded the change isn't called, so it can count on a real look. It runs before this
// returns and may capture the caller's locals by reference.
template <class Change>
void editMemory(int page, int memory, const Change& change) {
    const EngineAccess engine;
    LookClass* const look = FindMemory(page, memory);
    if (look == nullptr) return;
    change(*look);
    look->TouchChangeCounters();
    SetShowModified(true);
}

/// A memory adds its light, and has its colours and positions at once when it comes up.
void setUpNewMemory(LookClass& look) {
    constexpr std::int32_t atStart = 1;
    look.SetType(LookType::Additive);
    look.bumpOnTime = look.bumpOffTime = newBumpMs;
    // Only a look with both intensity and other values gets the start mode, and the first group
    // keeps the mode it has.
    if (look.HasIntensityValues() && look.HasNonIntensityValues()) {
        std::fill(look.groupModes.begin() + 1, look.groupModes.end(), atStart);
    }
}

/// A cue records only what changes in it; the rest of its look comes from those before.
void takeWholeLook(LookClass& look, const CueClass& cue) {
    // The cue's state holds the values in force at its position, including those tracked from
    // earlier cues.
    const CueState state = *cue.GetCueList()->GetCueState(cue.position);
    for (const TrackedValue& tracked : state)
        look.values.AddToRanges(tracked.attribute.value(), static_cast<RowTableClass::Cell>(tracked.value));
    // Follows the loop because the values were written straight into the table, and the links have
    // to match them.
    look.RebuildFixtureLinks();
}

// Actions are named by their index in buttonMacros; the callers test it here before they index or
// erase.
bool hasAction(const LookClass& look, int action) { return action >= 0 && action < std::ssize(look.buttonMacros); }

}  // namespace

bool MemoryApi::isTakenUp() {
    const EngineAccess engine;
    // The qualifier is needed: without it the name would mean this method itself.
    return MemoryControl::isTakenUp;
}

// --- Pages ---

void MemoryApi::followMemoryPages() {
    // For page changes made elsewhere; announces only when the list of pages differs from the one
    // remembered.
    const EngineAccess engine;
    if (followPages(engine)) engine.announce(&FacadeCore::memoryPagesChanged);
}

int MemoryApi::memoryPageCount() {
    const EngineAccess engine;
    return static_cast<int>(ListPages().size());
}

QString MemoryApi::memoryPageName(int index) {
    const EngineAccess engine;
    const LookPageClass* const page = FindPage(index);
    return page == nullptr ? QString() : page->name;
}

Handle MemoryApi::memoryPageHandle(int index) {
    const EngineAccess engine;
    const LookPageClass* const page = FindPage(index);
    return page == nullptr ? Handle() : page->handle;
}

int MemoryApi::memoryPageIndex(Handle lookPage) {
    const EngineAccess engine;
    return MemoryPageIndex(lookPage);
}

int MemoryApi::addMemoryPage(int position, const QString& name) {
    const EngineAccess engine;
    if (!engine) return -1;
    // The position counts memory pages, while the pool has an index of its own, so the page now at
    // that position is asked for its index; -1 is passed when there is none.
    const LookPageClass* const next = FindPage(position);
    // The position is read back from the new page's handle, so the log and the caller get where it
    // really ended up, whatever was asked for.
    position = MemoryPageIndex(lookPagePool->CreateList(name, {}, next == nullptr ? -1 : next->index)->handle);
    notePagesChange(engine, QString("Add memory page %1 at %2").arg(name, QString::number(position + 1)));
    return position;
}

void MemoryApi::copyMemoryPage(int index) {
    const EngineAccess engine;
    const LookPageClass* const page = FindPage(index);
    if (page == nullptr) return;
    lookPagePool->DuplicatePage(page->handle, page->name + FacadeCore::tr(" (Copy)"), true);
    notePagesChange(engine, "Memory page " + page->name + " copied");
}

void MemoryApi::renameMemoryPage(int index, const QString& name) {
    const EngineAccess engine;
    LookPageClass* const page = FindPage(index);
    // The exchange stores the new name and hands the old one to the log text.
    if (page != nullptr)
        notePagesChange(engine, "Memory page " + std::exchange(page->name, name) + " named as " + name);
}

void MemoryApi::deleteMemoryPage(int index) {
    const EngineAccess engine;
    const LookPageClass* const page = FindPage(index);
    if (page == nullptr) return;
    // Copied because the page is gone by the time the log text is made.
    const QString name = page->name;
    lookPagePool->DeletePage(engine.session().state, page->handle);
    notePagesChange(engine, "Memory page " + name + " deleted ");
}

double MemoryApi::memoryPageMasterLevel(int page, int room) {
    const EngineAccess engine;
    // Converted before dividing, as a division of whole numbers would lose the fraction.
    return double(PageMasterLevel(page, room)) / fullLevel;
}

void MemoryApi::setMemoryPageMasterLevel(int page, double level, int room, bool roomIsGroup) {
    const EngineAccess engine;
    // The level comes in as a fraction and goes on in thousandths of a percent: 0.5 becomes 50
    // percent first.
    SetPageMasterLevel(page, toThousandths(level * 100), room, roomIsGroup);
}

void MemoryApi::endMemoryPageMaster(int page) {
    const EngineAccess engine;
    EndPageMaster(page);
}

bool MemoryApi::syncRoomMemoryPages(bool copiesValues) {
    const EngineAccess engine;
    return SyncRoomMemoryPages(copiesValues);
}

// --- Finding memories ---

QString MemoryApi::memoryName(int page, int memory) {
    const EngineAccess engine;
    const LookClass* const look = FindMemory(page, memory);
    return look == nullptr ? QString() : nameOf(*look);
}

QStringList MemoryApi::memoryNames(int index) {
    const EngineAccess engine;
    const LookPageClass* const page = FindPage(index);
    QStringList names;
    // Only recorded memories are listed, without gaps; memoryIndexAt turns a row of this list into
    // a place on the page.
    for (int n = 0; page != nullptr && n < page->GetItemCount(); ++n) names += nameOf(*page->GetItem(n));
    return names;
}

// Here n counts recorded memories, while the result counts empty places too: with memories at
// places 0 and 4, n = 1 gives 4.
int MemoryApi::memoryIndexAt(int index, int n) {
    const EngineAccess engine;
    const LookPageClass* const page = FindPage(index);
    const LookClass* const look = page == nullptr ? nullptr : page->GetItem(n);
    return look == nullptr ? -1 : MemoryIndexOf(*look);
}

// The look's position in the page's own list, as deleteMemory passes it to DeleteLook, not its
// place among the memories.
int MemoryApi::memoryLookIndex(int page, int memory) {
    const EngineAccess engine;
    const LookClass* const look = FindMemory(page, memory);
    return look == nullptr ? -1 : look->position;
}

Handle MemoryApi::memoryHandle(int page, int memory) {
    // The unnamed EngineAccess lives until the end of the statement, which covers the lookup.
    return EngineAccess().itemOf({RecordSource::memory, page, memory});
}

std::optional<MemoryApi::Place> MemoryApi::findMemoryByHandle(Handle handle) {
    const EngineAccess engine;
    const LookClass* const look = PtrMapClass::Find(lookPool, handle);
    if (look == nullptr) return {};
    const Place place{MemoryPageIndex(look->parentHandle), MemoryIndexOf(*look)};
    // The pool also finds looks that aren't memories, so the place counts only if it leads back to
    // the same look.
    return FindMemory(place.page, place.memory) == look ? std::optional(place) : std::nullopt;
}

// --- Reading and playing ---

/// One that holds its lights at zero, or lets all light through, counts as down.
bool MemoryApi::isAnyUp() {
    const EngineAccess engine;
    bool isUp = false;
    if (!engine) return isUp;
    lookPool->ForEach(
        [&isUp](const LookClass& look) { isUp |= look.run.isOnStage && look.GetLevel() != look.GetLevelAtRest(); });
    return isUp;
}

QList<MemoryData> MemoryApi::memories(int index, int first, int count, int room) {
    const EngineAccess engine;
    const LookPageClass* const page = FindPage(index, room);
    // The list has `count` entries whatever is found, so an entry's index plus `first` is the
    // memory's place. With first = -1 and a count of 3, entry 0 stays blank and entries 1 and 2
    // stand for memories 0 and 1.
    QList<MemoryData> all(std::max(count, 0));
    for (int i = 0; page != nullptr && i < count; ++i) {
        if (!isPlace(qint64{first} + i)) continue;
        if (const LookClass* const look = page->FindItemByNumber(LookNumberOf(first + i))) all[i] = dataOf(*look);
    }
    return all;
}

void MemoryApi::setMemoryLevel(int page, int memory, int level, double fadeSeconds, int room, bool roomIsGroup) {
    const EngineAccess engine;
    // The level is in engine units up to fullLevel, not a fraction as for the page master.
    SetMemoryLevel(page, memory, std::clamp(level, 0, fullLevel), toMs(fadeSeconds), room, roomIsGroup);
}

void MemoryApi::triggerMemory(int page, int memory, bool isDown, int room, bool roomIsGroup) {
    const EngineAccess engine;
    // On the fixture page the caller gives a fixture's index, but its memory goes by the fixture's
    // number: number 7 becomes memory 6. A fixture that doesn't exist is passed on as -1.
    if (page == fixturePage) {
        const FixtureClass* const fixture = engine.fixture(memory);
        memory = fixture == nullptr ? -1 : static_cast<int>(fixture->number()) - 1;
    }
    TriggerMemory(page, memory, isDown, room, roomIsGroup);
}

// --- Recording ---

bool MemoryApi::recordMemoryLook(int index, int memory, bool update) {
    const EngineAccess engine;
    const LookPageClass* const page = FindPage(index);
    if (!engine || (page != nullptr && !isPlace(memory))) return false;
    // Has to be asked before recording, after which the place is taken either way.
    const bool isNew = !IsMemoryRecorded(index, memory);
    // An update takes just the changes if there is a memory to merge them into. On an empty place
    // it takes the whole picture, unless the settings ask for changes only.
    const bool takesChanges = (update && !isNew) || SettingsApi::recordChangesOnly();
    // Without a page there is no number either, and the recording says so.
    const RecordRequest request{.list = page == nullptr ? Handle() : page->handle,
                                .numbers = page == nullptr ? std::vector<int>() : std::vector{LookNumberOf(memory)},
                                .from = takesChanges ? RecordFrom::Changes : RecordFrom::Picture,
                                .merges = update};
    // Opened before the recording, so that the recording falls within the undo step.
    const UndoStep step(&engine.session().state, LastEdit::Recording);
    const bool isRecorded = isStored(engine, Record(engine.session().state, request));
    if (!isRecorded) return false;
    // Only a new memory gets the default times; recording over an old one leaves its times alone.
    if (isNew) FindMemory(index, memory)->bumpOnTime = FindMemory(index, memory)->bumpOffTime = newBumpMs;
    ProgrammerApi::notifyProgrammerChanged();
    return true;
}

// Records no light but names a memory that is there already, so recordMemoryLook has to come
// first. Without a name, place 4 becomes "Memory 5".
void MemoryApi::recordMemory(int page, int memory, const QString& name) {
    const EngineAccess engine;
    editMemory(page, memory, [&](LookClass& look) {
        look.label = name.isEmpty() ? FacadeCore::tr("Memory %1").arg(memory + 1) : name;
        engine.log(LogCode::PlayMemory, describe(page, memory) + " recorded as " + look.label);
    });
}

void MemoryApi::copyMemory(int page, int memory, const RecordSource& source, const QString& name) {
    const EngineAccess engine;
    if (!engine || !isPlace(memory)) return;
    const UndoStep step(&engine.session().state, LastEdit::Recording);
    if (!CopyOrMoveRunItem(&engine.session().state, engine.itemOf(source), memoryPageHandle(page), LookNumberOf(memory),
                           {.withEffects = true})) {
        return;
    }
    editMemory(page, memory, [&](LookClass& look) {
        if (source.kind == RecordSource::cue) {
            // The tracked values go in before the set-up, which looks at the kinds of values
            // present to choose the group modes.
            if (CueApi::areCuesWholeLooks()) takeWholeLook(look, *cuePool->Find(engine.itemOf(source)));
            setUpNewMemory(look);
        }
        if (const LookClass* const original = lookPool->Find(engine.itemOf(source))) {
            // Assigns only the LookData part, so what the copy holds beyond it remains its own.
            static_cast<LookData&>(look) = *original;
        }
        // Set after the data was taken over, so that a given name has the last word.
        if (!name.isEmpty()) look.label = name;
        engine.log(LogCode::PlayMemory, describe(page, memory) + " copied as " + look.label);
    });
}

void MemoryApi::deleteMemory(int page, int memory) {
    const EngineAccess engine;
    const LookClass* const look = FindMemory(page, memory);
    if (look == nullptr) return;
    FindPage(page)->DeleteLook(&engine.session().state, look->position);
    SetShowModified(true);
    // Built from the two numbers alone, since the look no longer exists.
    engine.log(LogCode::PlayMemory, describe(page, memory) + " deleted ");
}

void MemoryApi::setMemoryBumpMode(int page, int memory, int mode) {
    if (mode < 0 || mode >= std::ssize(bumpModes)) return;
    editMemory(page, memory, [&](LookClass& look) {
        // Compared as the panels see it, so choosing toggle for a memory in ActionToggle keeps
        // that mode instead of turning it into BumpToggle.
        if (bumpModeOf(look) != mode) look.SetBumpMode(bumpModes[mode]);
    });
}

void MemoryApi::setMemoryBumpTime(int page, int memory, double seconds) {
    editMemory(page, memory, [&](LookClass& look) { look.bumpOnTime = toMs(seconds); });
}

void MemoryApi::setMemoryBumpOffTime(int page, int memory, double seconds) {
    editMemory(page, memory, [&](LookClass& look) { look.bumpOffTime = toMs(seconds); });
}

void MemoryApi::setMemoryBumpOffDelay(int page, int memory, double seconds) {
    editMemory(page, memory, [&](LookClass& look) { look.bumpOffWait = toMs(seconds); });
}

void MemoryApi::setMemoryRadioGroup(int page, int memory, const QString& group) {
    editMemory(page, memory, [&](LookClass& look) { look.groupName = group; });
}

void MemoryApi::setMemoryPriority(int page, int memory, int priority) {
    constexpr int last = 12;  // a priority is a signed byte
    editMemory(page, memory, [&](LookClass& look) {
        // Leaves a priority that already shows as asked, so a stored 35 isn't rounded to 30 by
        // setting 3.
        if (look.priority / priorityStep == priority) return;
        // The look leaves the stage under its old priority and is evaluated again under the new
        // one; changing it in between keeps the two apart.
        look.LeaveStage();
        // The highest is stored as 120; 13 would make 130, beyond the 127 that a signed byte
        // holds.
        look.priority = std::clamp(priority, 0, last) * priorityStep;
        look.Evaluate();
    });
}

// --- Actions ---

std::optional<MacroEntryClass> MemoryApi::memoryAction(int page, int memory, int action) {
    const EngineAccess engine;
    const LookClass* const look = FindMemory(page, memory);
    if (look == nullptr || !hasAction(*look, action)) return {};
    // Handed out as a copy, so editing it changes nothing until setMemoryAction puts it back.
    return look->buttonMacros[static_cast<std::size_t>(action)];
}

void MemoryApi::setMemoryAction(int page, int memory, int action, const MacroEntryClass& entry) {
    editMemory(page, memory, [&](LookClass& look) {
        if (hasAction(look, action)) look.buttonMacros[static_cast<std::size_t>(action)] = entry;
    });
}

void MemoryApi::addMemoryAction(int page, int memory) {
    constexpr int switchedOn = 1;
    editMemory(page, memory, [](LookClass& look) { look.buttonMacros.emplace_back().condition = switchedOn; });
}

void MemoryApi::removeMemoryAction(int page, int memory, int action) {
    editMemory(page, memory, [&](LookClass& look) {
        // Later actions move down by one, so an index that the caller kept for them no longer
        // fits.
        if (hasAction(look, action)) look.buttonMacros.erase(look.buttonMacros.begin() + action);
    });
}
