/*
 * Brings chosen objects of another show file into the open show. ImportShowFile reads the file
 * once into maps beside the show, and an error there ends the import before the show is touched.
 * If a profile or one of the record groups is chosen, the same contents are read again, this time
 * straight into the show's own objects. AddItemsToShow then gives the chosen cues and looks places
 * here and copies them. Its copying translates handles through newHandles_, which the second
 * reading also fills with profiles, so that reading has to come first.
 */
#include <map>
#include <ranges>
#include <set>

#include "core/EngineLock.h"
#include "core/EngineState.h"
#include "core/ShowModified.h"
#include "effects/EffectsClass.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/ItemReferences.h"
#include "playback/PlaybackItems.h"
#include "playback/cues/CueEffects.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "playback/rooms/MemoryControl.h"
#include "playback/rooms/SystemRoomsClass.h"
#include "records/ShowFileStream.h"
#include "show/ShowFiles.h"
#include "show/ShowRecords.h"
#include "show/ShowSetup.h"
#include "values/FullPass.h"

namespace {
/// The records that are chosen as a whole.
struct GroupedRecord {
    const char* tag;
    Handle group;
};
// Cues, looks and profiles are chosen by their own handles, the records with these tags by a group
// handle instead. Tags can share a group: choosing patchImportGroup takes both !CHN and !OUT.
constexpr GroupedRecord groupedRecords[] = {
    {"!CHN", patchImportGroup}, {"!OUT", patchImportGroup},   {"!SGX", roomImportGroup},
    {"!RMX", roomImportGroup},  {"!NSX", stationImportGroup},
};

// Tries the bare prefix first and then counts from 2: with "Copy Main" and "Copy 2 Main" taken,
// "Main" becomes "Copy 3 Main". The name is appended after arg() has run, so a percent sign in it
// isn't taken for a placeholder.
QString FindFreeCopyName(const QString& name) {
    QString copy = "Copy " + name;
    for (int number = 2; cueListPool->FindListByName(copy) != nullptr; ++number) {
        copy = QString("Copy %1 ").arg(number) + name;
    }
    return copy;
}

std::map<Handle, QString> NamesOfLists(const ShowObjectList& objects) {
    std::map<Handle, QString> names;
    for (const ShowObjectInfoClass& object : objects) {
        if (object.kind == ShowObjectInfoClass::Kind::Group) names[object.handle] = object.name;
    }
    return names;
}

/// Every show has the looks of the built-in gels, under the same handles.
const LookClass* FindGel(Handle handle) {
    // Looks in the open show's pool even when the handle comes from the other file. An ordinary
    // look under that handle doesn't count, which is why swatchSet is tested.
    const LookClass* const look = lookPool->Find(handle);
    return look != nullptr && look->swatchSet ? look : nullptr;
}

/// The memories, cues and effects of the other show, beside the open one.
class OtherShow : public RecordedItems {
  public:
    std::map<Handle, LookPageClass> pages;
    std::map<Handle, CueClass> cues;
    std::map<Handle, LookClass> looks;
    std::map<Handle, EffectsClass> effects;

    /// What a reference comes to there for an attribute; nothing when it leads nowhere.
    std::optional<std::int32_t> FindPlainValue(Handle handle, std::int32_t reference) {
        // References are followed through the global recordedItems, so this show stands in for the
        // open one during the call. It has to be put back before anything else resolves a
        // reference.
        RecordedItems* const itemsHere = std::exchange(recordedItems, this);
        const ResolvedValue found = ResolveFor(handle, reference);
        recordedItems = itemsHere;
        return found.isResolved ? std::optional(found.value) : std::nullopt;
    }

    /// In the order in which the item lists them.
    std::vector<StoredEffect> FindEffectsOf(const RunItemClass& item) const {
        std::vector<StoredEffect> found;
        for (const RowTableClass::Cell handle : item.effects.cells()) {
            const auto effect = effects.find(Handle(handle));
            // Being listed isn't enough: the effect must also name this item as its parent. A
            // listed handle without a record in the file is passed over.
            if (effect != effects.end() && effect->second.parentItem == item.handle) found.push_back(effect->second);
        }
        return found;
    }

  private:
    // Gels come first and are answered from the open show; only then do the looks and cues read
    // from the file get their turn. An empty result means that the handle leads to nothing
    // recorded.
    std::optional<Recorded> GetRecorded(Handle item, Handle attribute) override {
        if (const LookClass* const gel = FindGel(item)) return RecordedOf(*gel, attribute);
        if (const auto look = looks.find(item); look != looks.end()) return RecordedOf(look->second, attribute);
        if (const auto cue = cues.find(item); cue != cues.end()) return RecordedOf(cue->second, attribute);
        return {};
    }
};

/// One import. Cues, looks and their effects are read beside the show and join it afterwards; all else is read in its
/// place.
class ShowImport {
  public:
    // As a set the choice loses its duplicates and is walked in handle order, which is also the
    // order in which new lists and pages are made.
    ShowImport(ImportMode mode, const std::vector<Handle>& chosen)
        : mode_(mode), chosen_(chosen.begin(), chosen.end()) {}

    /// The first reading leaves the open show alone, so that a damaged file changes nothing.
    FileObjectClass* PlaceBeside(const QByteArray& tag, Handle handle) {
        // Tag and handle kind must agree. Null doesn't skip the checking: the reader then reads an
        // object's record into a loose object and enters it in the object list. The names of the
        // cue lists come that way, while look pages are kept here and bring their names along.
        const HandleKind kind = handle.kind();
        if (tag == "!CUE" && kind == HandleKind::Cue) return Keep(other_.cues, handle);
        if (tag == "!LOK" && kind == HandleKind::Look) return Keep(other_.looks, handle);
        if (tag == "!LKP" && kind == HandleKind::LookPage) return Keep(other_.pages, handle);
        if (tag == "!EFX" && kind == HandleKind::Effect) return Keep(other_.effects, handle);
        return nullptr;
    }

    /// The second reading, when something is chosen that it can take.
    FileObjectClass* PlaceInShow(const QByteArray& tag, Handle handle) {
        if (!IsChosen(tag, handle)) return nullptr;
        if (tag == "!PRF") return PlaceProfile(handle);
        if (tag == "!CHN") return PlaceFixture(handle);
        if (tag == "!OUT") {
            outputDevices->OnRelease();
            return outputDevices.get();
        }
        // Rooms and stations are read into the console's own objects, over what they hold. Chosen
        // cues and looks also get this far, match no system record and yield null, as the first
        // reading already has them.
        const auto system = std::ranges::find_if(systemRecords, [&](auto* record) { return tag == record->tag; });
        return system == systemRecords.end() ? nullptr : *system;
    }
    bool NeedsSecondReading() const {
        return std::ranges::any_of(chosen_, [](Handle handle) {
            return handle.kind() == HandleKind::Profile ||
                   std::ranges::find(groupedRecords, handle, &GroupedRecord::group) != std::end(groupedRecords);
        });
    }

    // Works in two passes over the choice. If cue 1 were copied before cue 2 had its place, a loop
    // target in cue 1 that means cue 2 would be translated to an empty handle.
    void AddItemsToShow(const ShowObjectList& objects) {
        listNames_ = NamesOfLists(objects);
        // Items refer to each other, so all get their places first.
        std::set<Handle> newItems;
        for (const Handle handle : chosen_) {
            if (const auto cue = other_.cues.find(handle); cue != other_.cues.end()) MakePlaceFor(cue->second);
            const auto look = other_.looks.find(handle);
            if (look != other_.looks.end() && MakePlaceFor(look->second)) newItems.insert(handle);
        }
        for (const Handle handle : chosen_) {
            if (const auto cue = other_.cues.find(handle); cue != other_.cues.end()) TakeCue(cue->second);
            const auto look = other_.looks.find(handle);
            // By now each chosen look exists in the show, so whether it was new can only be known
            // from the set filled in the first pass.
            if (look != other_.looks.end()) TakeLook(look->second, newItems.contains(handle));
        }
        // Only freshly imported rooms hold page handles of the other show. Without them the spaces
        // are the show's own, and translating their handles would break them.
        if (!chosen_.contains(roomImportGroup)) return;
        for (SpaceGroup& group : systemSpaceGroups->items) {
            for (Space& space : group.spaces) space.lookPage = FindPageHere(space.lookPage);
        }
    }

    /// What became of the other show's memory pages, in their order there.
    std::vector<Handle> ListMemoryPages() const {
        // Sorted by index, with pages of equal index all kept. A page without a counterpart here
        // stays in the list as an empty handle, so the positions of the others don't shift.
        std::multimap<int, Handle> pages;
        for (const auto& [handle, page] : other_.pages) {
            if (MemoryControl::IsMemoryPage(page)) pages.emplace(page.index, FindPageHere(handle));
        }
        const auto found = std::views::values(pages);
        return {found.begin(), found.end()};
    }

  private:
    bool IsChosen(const QByteArray& tag, Handle handle) const {
        return chosen_.contains(handle) || std::ranges::any_of(groupedRecords, [&](const GroupedRecord& record) {
                   return tag == record.tag && chosen_.contains(record.group);
               });
    }

    template <class Item>
    static Item* Keep(std::map<Handle, Item>& items, Handle handle) {
        // A second record with the same handle starts from a fresh object instead of adding to the
        // first. The returned pointer stays good while the map grows, since map nodes don't move.
        items.erase(handle);
        Item& item = items[handle];
        item.handle = handle;
        return &item;
    }

    ProfileClass* PlaceProfile(Handle handle) {
        NextSequenceNumber(profilePool->changeStamp);
        Handle place = handle;
        // Only a merge keeps the handle, and only if it is free here. Otherwise the first free one
        // from the start value is taken: with 0x0D001001 and 0x0D001002 in use, the profile gets
        // 0x0D001003. The timings of imported items find it through newHandles_.
        if (mode_ != ImportMode::Merge || profilePool->Find(handle) == nullptr) {
            place = Handle(0x0D001001);
            while (profilePool->Find(place) != nullptr) place = Handle(place.value() + 1);
        }
        newHandles_[handle] = place;
        return profilePool->AllocateAfresh(place);
    }

    /// A light that the show has gets the other one's settings, and shines on.
    static FixtureClass* PlaceFixture(Handle handle) {
        FixtureClass* const own = fixturePool->GetFixture(handle.fixtureNumber());
        if (own == nullptr) return fixturePool->AllocateFixture(handle);
        // Empties the options but keeps the object itself, so that no old option outlasts a record
        // that doesn't mention it.
        for (auto& [attribute, options] : own->optionRecords) options = {};
        return own;
    }

    void MakePlaceFor(const CueClass& source) {
        // The first cue of a list makes the new list and the later ones find it here. Cue lists
        // are copied in every mode and never merged into a namesake. The reference survives the
        // insertion below because the container is a map.
        Handle& list = newHandles_[source.parentHandle];
        if (!list) {
            list = cueListPool->CreateImportedCueList(FindFreeCopyName(listNames_[source.parentHandle]))->handle;
        }
        newHandles_[source.handle] = cueListPool->Find(list)->FindOrCreateItem(source.number)->handle;
    }

    /// False for the place of a look that the import replaces.
    bool MakePlaceFor(const LookClass& source) {
        LookPageClass& page = FindPageFor(source.parentHandle);
        // Has to be asked before the next line, which creates the item if it is missing.
        const bool isNew = page.FindItemByNumber(source.number) == nullptr;
        newHandles_[source.handle] = page.FindOrCreateItem(source.number)->handle;
        return isNew;
    }

    LookPageClass& FindPageFor(Handle sourcePage) {
        // One source page leads to one page here for the whole import. With NewPages, looks from
        // "Colours" go to a new "Colours *" even if "Colours" exists; in the other modes they join
        // "Colours", and the new page is made only when there is no namesake. Pages without a name
        // are numbered: "Imported Look Page 1", then 2.
        Handle& known = newHandles_[sourcePage];
        if (known) return *lookPagePool->Find(known);
        const QString name = other_.pages[sourcePage].name;
        LookPageClass* const namesake = lookPagePool->FindListByName(name);
        LookPageClass* page = namesake;
        if (mode_ == ImportMode::NewPages || namesake == nullptr) {
            page = lookPagePool->CreateList(name.isEmpty() ? QString("Imported Look Page %1").arg(++unnamedPages_)
                                                           : name + " *");
            if (namesake != nullptr) page->filter = namesake->filter;
        }
        known = page->handle;
        return *page;
    }

    void TakeCue(const CueClass& source) {
        CueClass& cue = *cuePool->Find(newHandles_[source.handle]);
        CopyItem(source, cue);
        static_cast<CueData&>(cue) = source;
        // Comes after the copying, which brings in the macro with the handles of the other show.
        FollowTargets(cue.cueMacro);
        TakeValues(source, cue);
    }

    void TakeLook(const LookClass& source, bool isNew) {
        LookClass& look = *lookPool->Find(newHandles_[source.handle]);
        // A look that is replaced takes over only values, intensity order and effects; its timing,
        // buttons and other settings stay those of the open show.
        if (isNew) {
            CopyItem(source, look);
            static_cast<LookData&>(look) = source;
            for (MacroEntryClass& entry : look.buttonMacros) FollowTargets(entry.macro);
        }
        TakeValues(source, look);
        if (look.run.shownValues) look.run.shownValues = look.values;  // one that is up has them at once
    }

    /// An item keeps its own place.
    void CopyItem(const RunItemWithAttributesClass& from, RunItemWithAttributesClass& to) {
        RunItemData data = from;
        data.parentHandle = to.parentHandle;
        data.position = to.position;
        // The effect handles in the file mean nothing here. The item keeps its present ones until
        // TakeValues hands the new effects to SetEffects.
        data.effects = to.effects;
        data.loopTarget = FindHere(from.loopTarget);
        for (int row = 0; row < data.markTable.RowCount(); ++row) {
            const Handle mark(data.markTable.GetPayload(row)[0]);
            // Marks of other kinds stay as they are. One for a cue that wasn't chosen becomes
            // empty.
            if (mark.kind() == HandleKind::Cue) data.markTable.SetPayload(row, std::array{FindHere(mark).value()});
        }
        for (RunItemPartClass& part : data.parts) {
            for (TimingGroup& group : part.groups) {
                const Handle profile = FindHere(group.profile);
                // A profile made in the other show and not chosen has no counterpart here, so the
                // fade falls back to the linear one.
                group.profile = profile ? profile : linearProfile;
            }
        }
        static_cast<RunItemData&>(to) = std::move(data);
        static_cast<RecordedData&>(to) = from;
    }

    /// The values and effects, which show what they show in the other show.
    void TakeValues(const RunItemWithAttributesClass& from, RunItemWithAttributesClass& to) {
        to.intensityOrder = from.intensityOrder;
        to.values.Clear();
        from.values.ForEachValue([&](RowTableClass::Cell attribute, RowTableClass::Row recorded) {
            std::optional<std::int32_t> value = static_cast<std::int32_t>(recorded[0]);
            // A recorded number is either a plain value or a reference to an item. A reference to
            // an item that came along gets its new handle; one to an item left behind is replaced
            // by the plain value it comes to in the other show. If it comes to nothing there, the
            // attribute is left out.
            if (RefersToItem(*value)) {
                const Handle item = FindHere(Handle(recorded[0]));
                value =
                    item ? static_cast<std::int32_t>(item.value()) : other_.FindPlainValue(Handle(attribute), *value);
            }
            if (value) to.values.AddToRanges(attribute, static_cast<std::uint32_t>(*value));
        });
        std::vector<StoredEffect> effects = other_.FindEffectsOf(from);
        for (StoredEffect& effect : effects) {
            for (const RowTableClass::Cell chased : {Fx::CueList, Fx::LookPage}) {
                // These are copies, so the other show's effects stay unchanged. An effect that
                // chases no list has zero here and is left alone; a list that stayed behind
                // becomes zero.
                const Handle list(effect.storedValues.ValueByKey(chased));
                if (list) effect.storedValues.SetKey(chased, {FindHere(list).value()});
            }
        }
        cueEffects->SetEffects(to, effects);
        to.TouchChangeCounters();
    }

    /// The object here that a handle of the other show means; empty for one that stayed behind.
    Handle FindHere(Handle old) const {
        // The translations of this import go first. After them only handles that mean the same in
        // every show pass unchanged; any other could belong to an unrelated object here, so it
        // comes out empty.
        const auto found = newHandles_.find(old);
        if (found != newHandles_.end()) return found->second;
        const bool isInEveryShow = FindGel(old) != nullptr || IsSystemLookPage(old) ||
                                   (old.kind() == HandleKind::Profile && old < firstShowProfile);
        return isInEveryShow ? old : Handle();
    }

    /// For one that didn't come along its namesake.
    Handle FindPageHere(Handle old) const {
        // A page has a translation only if one of its looks was chosen, or if it is a system page.
        // For the rest the name decides, and a page without a name is not searched for.
        const Handle page = FindHere(old);
        const auto source = other_.pages.find(old);
        if (page || source == other_.pages.end() || source->second.name.isEmpty()) return page;
        const LookPageClass* const namesake = lookPagePool->FindListByName(source->second.name);
        return namesake == nullptr ? Handle() : namesake->handle;
    }

    /// Steps of a macro that are about something left behind do nothing.
    void FollowTargets(StoredMacroClass& macro) const {
        using enum HandleKind;
        for (StoredMacroClass::Step& step : macro.steps) {
            for (StoredMacroClass::Argument& argument : step.arguments) {
                const Handle old(static_cast<std::uint32_t>(argument.value));
                const HandleKind kind = old.kind();
                // Arguments don't say whether they hold a handle, so the kind read from the number
                // decides. Numbers of other kinds pass unchanged.
                if (kind != Cue && kind != Look && kind != CueList && kind != LookPage) continue;
                const Handle target = FindHere(old);
                argument.value = static_cast<std::int32_t>(target.value());
                const RunItemListClass* list = cueListPool->Find(target);
                if (list == nullptr) list = lookPagePool->Find(target);
                // The list may have a new name here, such as "Copy Main" for "Main", so the stored
                // text has to follow it.
                if (list != nullptr) argument.text = list->name;
                if (!target) argument.text.clear();
            }
        }
    }

    const ImportMode mode_;
    const std::set<Handle> chosen_;
    OtherShow other_;
    int unnamedPages_ = 0;

    // By the handles of the other show.
    std::map<Handle, QString> listNames_;
    // Filled by PlaceProfile, MakePlaceFor and FindPageFor. What is missing here counts as left
    // behind, unless every show has it.
    std::map<Handle, Handle> newHandles_;
};
}  // namespace

std::set<Handle> FindKnownLooks(const ShowObjectList& objects) {
    std::map<Handle, QString> pages = NamesOfLists(objects);
    std::set<Handle> known;
    EngineGuard guard;
    for (const ShowObjectInfoClass& object : objects) {
        // The pools are touched only while a show is open; without one the result is empty. The
        // listed order serves as the item's number: look 5 of "Colours" is known if a page of that
        // name here has an item 5.
        const bool isLook = engineReady && object.handle.kind() == HandleKind::Look;
        if (isLook && lookPagePool->FindItemInNamedList(pages[object.parent], object.order))
            known.insert(object.handle);
    }
    return known;
}

QString ImportShowFile(const QString& path, ImportMode mode, const std::vector<Handle>& chosen,
                       std::vector<Handle>* memoryPages) {
    const ShowFileContents file = ReadShowFile(path);
    ShowImport import(mode, chosen);
    ShowObjectList objects;
    const auto placeBeside = [&](const QByteArray& tag, Handle handle) { return import.PlaceBeside(tag, handle); };
    QString damage = showFileRead(path, file, ShowReadMode::Import, &objects, placeBeside);
    if (!damage.isEmpty()) return damage;

    // Held to the end, so that no tick sees a half imported show. The guard that the reader takes
    // for each record nests inside this one.
    EngineGuard guard;
    if (!engineReady) return "No show is open";
    // Looks hold on to their attributes, which go with a replaced fixture, and may get other values.
    lookPool->ForEach([](LookClass& look) { look.LeaveStage(); });
    if (import.NeedsSecondReading()) {
        const auto placeInShow = [&](const QByteArray& tag, Handle handle) { return import.PlaceInShow(tag, handle); };
        // Can still find damage, because the first reading passes over the bodies of system
        // records. The import goes on regardless: what was read stays, the steps below fit it into
        // the show, and the error is returned at the end.
        damage = showFileRead(path, file, ShowReadMode::Import, nullptr, placeInShow);
        fixturePool->RebuildLibraryAssignments();  // the lights' types tell what a reference comes to
    }
    import.AddItemsToShow(objects);
    if (memoryPages != nullptr) *memoryPages = import.ListMemoryPages();

    // From here on everything derived from the show's objects is brought up to date, whatever was
    // chosen. It has to follow AddItemsToShow, which still changes cues, looks and pages.
    NextSequenceNumber(patchStamp);
    ConnectShowObjects();
    cuePool->ForEach([](CueClass& cue) { cue.SetChangedFlags(); });
    lookPool->MarkInputsChanged();
    lookPagePool->ApplyAllMasters();
    if (std::ranges::count(chosen, patchImportGroup) > 0) {
        cueListPool->ForEach([](CueListClass& list) { list.ShowEdit(0, 0); });  // their fades are gone
    }
    RequestFullPasses(2);
    SetShowModified(true);
    return damage;
}
