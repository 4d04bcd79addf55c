/*
 * Lists, applies, records and deletes the palettes of each family, and serves the Update key.
 * Slots count from 0 here and become look numbers through MemoryControl::LookNumberOf. Pages of
 * the system are read by position, the others by number, since those may have empty slots.
 * Recording and updating share one function that differs by a merge flag. For an update,
 * updateSources offers the places that changed values came from, and applyUpdate takes the chosen
 * ones and writes the values back.
 */
#include "bramble_ui/facade/PaletteApi.h"

#include "bramble_ui/facade/EngineAccess.h"
#include "bramble_ui/facade/PlaylistApi.h"
#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/facade/SelectionApi.h"
#include "bramble_ui/facade/SettingsApi.h"
#include "core/ShowModified.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "playback/recording/Recording.h"
#include "playback/rooms/MemoryControl.h"
#include "programming/SessionClass.h"
#include "values/FixtureClass.h"
#include "values/ValueCommands.h"

namespace {
// Bounds both the slots that are accepted and the length of a page that is read.
constexpr int slotLimit = 10000;
// Indexed by family, so the order must be that of the Family constants.
constexpr const char* kindNames[Family::count] = {"group", "color library", "position library", "shape library"};

// The order here is the order of the targets in updateSources. The suffixes are only marked for
// translation; FacadeCore::tr looks them up later, so the context must stay "FacadeCore".
constexpr struct {
    UpdateTargetEntry::Kind kind;
    const char* suffix;
} updateKinds[] = {
    {UpdateTargetEntry::currentCue, QT_TRANSLATE_NOOP("FacadeCore", " [current cue]")},
    {UpdateTargetEntry::libraryInCurrentCue, QT_TRANSLATE_NOOP("FacadeCore", " [library in current cue]")},
    {UpdateTargetEntry::cueLastChanged, QT_TRANSLATE_NOOP("FacadeCore", " [cue where last changed]")},
    {UpdateTargetEntry::libraryInCueLastChanged,
     QT_TRANSLATE_NOOP("FacadeCore", " [library in cue where last changed]")},
    {UpdateTargetEntry::memoryAtFull, QT_TRANSLATE_NOOP("FacadeCore", " [memory at full]")},
};

bool isSlot(int slot) { return slot >= 0 && slot < slotLimit; }

// Takes a missing page and a slot out of range as well, and answers both with null, so callers
// need a single check.
LookClass* findInSlot(const LookPageClass* page, int slot) {
    return page != nullptr && isSlot(slot) ? page->FindItemByNumber(MemoryControl::LookNumberOf(slot)) : nullptr;
}

/// The operator's own page first, then the others that are for this family alone.
std::vector<const LookPageClass*> listLibraries(const EngineAccess& engine, int family) {
    // The position in this list is the library number that applyPalette gets, so reading and
    // applying must both take their pages from here.
    const LookPageClass* const own = engine.palettePage(family);
    if (own == nullptr) return {};
    std::vector pages{own};
    for (const Handle handle : lookPagePool->orderedLists) {
        const LookPageClass* const page = lookPagePool->Find(handle);
        const bool isListed = page != nullptr && page != own && (!page->systemPage || page->alwaysListed);
        // The family bits must be equal, not just overlap: a page for color and position is not
        // listed under color. The operator's own page is listed even when it is empty, the others
        // only with something in them.
        const bool isAlike = isListed && (page->filter & allFamilies) == (own->filter & allFamilies);
        if (isAlike && page->GetItemCount() > 0) pages.push_back(page);
    }
    return pages;
}

PaletteEntry entryOf(const LookClass* look, int family) {
    if (look == nullptr) return {};
    // A swatch whose RGB part is 0 counts as no color, and the entry's color then stays invalid.
    const bool hasColor = family == Family::color && (look->swatch & RGB_MASK) != 0;
    return {look->handle, nameOf(*look), hasColor ? QColor(look->swatch) : QColor()};
}

/// The console's own pages have no gaps.
const LookClass* findEntry(const LookPageClass& page, int palette) {
    return page.systemPage ? page.GetItem(palette) : findInSlot(&page, palette);
}

PalettePage read(const LookPageClass& page, int family) {
    constexpr int block = 40;
    const LookClass* const last = page.GetItem(page.GetItemCount() - 1);
    // Dividing by the number of slot 0 turns the last look's number into a count of slots, gaps
    // included.
    const int used = last == nullptr ? 0 : last->number / MemoryControl::LookNumberOf(0);
    // Rounds up to whole blocks with a free slot behind the last palette: 39 used slots give 40
    // entries, 40 give 80. The limit cuts this off, so 10000 used slots give 10000 and not 10040.
    const int count = page.systemPage ? page.GetItemCount() : std::min((used / block + 1) * block, slotLimit);
    PalettePage library{nameOf(page), !page.systemPage};
    for (int palette = 0; palette < count; ++palette) library.entries.append(entryOf(findEntry(page, palette), family));
    return library;
}

// Does the work of recordPalette and updatePalette. A merge needs a palette in the slot, while a
// plain recording also takes an empty one.
bool record(int family, int slot, const QString& name, bool merges) {
    const EngineAccess engine;
    const LookPageClass* const page = engine.palettePage(family);
    if (page == nullptr || !isSlot(slot) || (merges && findInSlot(page, slot) == nullptr)) return false;
    // A merge without a name passes a null label, which leaves the palette its own. A plain
    // recording always passes a label: "" + name makes even a null name an empty string that is
    // not null.
    const bool isNamed = !merges || !name.isEmpty();
    const RecordRequest request{.list = page->handle,
                                .numbers = {MemoryControl::LookNumberOf(slot)},
                                .from = family == Family::intensity ? RecordFrom::Selection : RecordFrom::Picture,
                                .merges = merges,
                                .families = familyMask(family),  // the page of positions would take beams, too
                                .label = isNamed ? "" + name : QString()};
    if (!isStored(engine, Record(engine.session().state, request))) return false;
    ProgrammerApi::notifyProgrammerChanged();
    return true;
}

// An empty handle stands for a playlist that doesn't exist.
Handle playedCue(const EngineAccess& engine, int playlist) {
    const CueListClass* const list = engine.playlist(playlist);
    return list == nullptr ? Handle() : list->GetPlayedCue();
}
}  // namespace

QList<PalettePage> PaletteApi::paletteLibraries(int family) {
    QList<PalettePage> libraries;
    // The tick may come between two pages.
    for (std::size_t library = 0;; ++library) {
        // Taken anew for each page and released at the end of each round. Pages may come or go in
        // between, so the list is built again, and its current length ends the loop.
        const EngineAccess engine;
        const std::vector<const LookPageClass*> pages = listLibraries(engine, family);
        if (library >= pages.size()) return libraries;
        libraries.append(read(*pages[library], family));
    }
}

PalettePage PaletteApi::userPalettes(int family) {
    const EngineAccess engine;
    const LookPageClass* const page = engine.palettePage(family);
    return page == nullptr ? PalettePage() : read(*page, family);
}

bool PaletteApi::isPaletteRecorded(int family, int slot) {
    const EngineAccess engine;
    return findInSlot(engine.palettePage(family), slot) != nullptr;
}

// Numbers that lead to no look change nothing and leave no log entry.
void PaletteApi::applyPalette(int family, int library, int palette) {
    const EngineAccess engine;
    const std::vector<const LookPageClass*> pages = listLibraries(engine, family);
    const bool isLibrary = library >= 0 && library < std::ssize(pages);
    const LookClass* const look = isLibrary ? findEntry(*pages[static_cast<std::size_t>(library)], palette) : nullptr;
    if (look == nullptr) return;
    // A group changes the selection instead of the values. For the other families the programmer's
    // change is announced only if RecallValues found something to set.
    if (family == Family::intensity) {
        SelectionApi::selectFixturesOfLook(look->handle);
    } else if (RecallValues(engine.session().state, {.item = look->handle, .families = familyMask(family)})) {
        ProgrammerApi::notifyProgrammerChanged();
    } else {
        // Returning here skips the log entry below, which is for palettes that took effect.
        return engine.session().messageLog.Post(nameOf(*look) + " has nothing for the selected lights");
    }
    engine.log(
        LogCode::Control,
        QString("Applied %1 at palette page %2 and index %3").arg(kindNames[family]).arg(library + 1).arg(palette + 1));
}

bool PaletteApi::recordPalette(int family, int slot, const QString& name) { return record(family, slot, name, false); }

bool PaletteApi::updatePalette(int family, int slot, const QString& name) { return record(family, slot, name, true); }

void PaletteApi::deletePalette(int family, int slot) {
    const EngineAccess engine;
    LookPageClass* const page = engine.palettePage(family);
    const LookClass* const look = findInSlot(page, slot);
    if (look == nullptr) return;
    // The page deletes by position, which differs from the slot as soon as there are gaps: the
    // look in slot 7 may be the third on the page. The look is not used after this.
    page->DeleteLook(&engine.session().state, look->position);
    SetShowModified(true);
    engine.log(LogCode::Record, QString("%1 deleted; palette_index: %2").arg(kindNames[family]).arg(slot + 1));
}

// --- Update ---

QList<UpdateTargetEntry> PaletteApi::updateSources(int playlist) {
    // Gives an empty list without an engine. The roles of each source are a set of bits, tested
    // against the kinds one by one.
    const EngineAccess engine;
    if (!engine) return {};
    const auto sources = FindUpdateSources(engine.session().state, playedCue(engine, playlist));
    QList<UpdateTargetEntry> targets;
    // With the kinds in the outer loop the result is ordered by kind. A source with two roles is
    // listed twice: 0x10000 together with 0x80000 gives one target for the current cue and one for
    // the library in the cue where the value last changed.
    for (const auto& [kind, suffix] : updateKinds) {
        for (const auto& [handle, roles] : sources) {
            // The label needs the name of the item's list, so an item that is gone or stands in no
            // list is left out.
            const RunItemClass* const item = FindRunItem(handle);
            if (item == nullptr || item->GetList() == nullptr || (roles & static_cast<std::uint32_t>(kind)) == 0)
                continue;
            // Only looks are in this pool; another run item, such as a cue, gets its name from
            // NameOfRunItem.
            const LookClass* const look = PtrMapClass::Find(lookPool, handle);
            const QString name = look == nullptr ? NameOfRunItem(handle) : nameOf(*look);
            targets.append({handle, kind, item->GetList()->name + "  " + name + FacadeCore::tr(suffix)});
        }
    }
    return targets;
}

bool PaletteApi::applyUpdate(const QList<UpdateTargetEntry>& targets) {
    const EngineAccess engine;
    if (!engine) return false;
    // Each target brings back the one role bit it was listed with, so choosing one role of a
    // source does not choose its others.
    std::vector<UpdateSource> chosen;
    for (const UpdateTargetEntry& target : targets) {
        chosen.push_back({target.handle, static_cast<std::uint32_t>(target.kind)});
    }
    // The played cue is looked up now, not when the targets were listed. keepsNext is the opposite
    // of the setting to record changes only.
    const RecordRequest how{.item = playedCue(engine, PlaylistApi::currentPlaylist()),
                            .keepsNext = !SettingsApi::recordChangesOnly()};
    if (!isStored(engine, WriteBack(engine.session().state, chosen, how))) return false;
    ProgrammerApi::notifyProgrammerChanged();
    return true;
}
