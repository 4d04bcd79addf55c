#include <deque>
#include <map>
#include <set>

#include "core/EngineLock.h"
#include "core/EngineState.h"
#include "core/ShowModified.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/CueListClass.h"
#include "playback/ImportedMacros.h"
#include "playback/LookPageClass.h"
#include "show/ShowFiles.h"
#include "show/ShowRecords.h"
#include "show/ShowSetup.h"
#include "values/FullPass.h"

namespace {
/// The records that are chosen as a whole.
constexpr struct {
    const char* tag;
    Handle group;
} groupedRecords[] = {
    {"!CHN", patchImportGroup}, {"!OUT", patchImportGroup},   {"!SGX", roomImportGroup},
    {"!RMX", roomImportGroup},  {"!NSX", stationImportGroup},
};

/// An item takes what another show's holds, but keeps its own place.
void CopyItem(const RunItemWithAttributesClass& from, RunItemWithAttributesClass& to) {
    RunItemData data = from;
    data.parentHandle = to.parentHandle;
    data.position = to.position;
    data.effects.Clear();  // effects are not imported, and their handles name others here
    static_cast<RunItemData&>(to) = std::move(data);
    static_cast<RecordedData&>(to) = from;
    to.TouchChangeCounters();
}

QString FindFreeCopyName(const QString& name) {
    QString copy = "Copy " + name;
    for (int number = 2; cueListPool->FindListByName(copy) != nullptr; ++number) {
        copy = QString("Copy %1 ").arg(number) + name;
    }
    return copy;
}

/// One import. Cues and looks are read beside the show and join it afterwards; all else is read in its place.
class ShowImport {
  public:
    ShowImport(ImportMode mode, const std::vector<Handle>& chosen, const ShowObjectList& objects)
        : mode_(mode), chosen_(chosen.begin(), chosen.end()) {
        for (const ShowObjectInfoClass& object : objects) {
            if (object.kind == ShowObjectInfoClass::Kind::Group) listNames_[object.handle] = object.name;
        }
    }

    FileObjectClass* Place(const QByteArray& tag, Handle handle) {
        if (!IsChosen(tag, handle)) return nullptr;
        if (tag == "!CUE") return Keep(cues_, handle);
        if (tag == "!LOK") return Keep(looks_, handle);
        if (tag == "!PRF") return PlaceProfile(handle);
        if (tag == "!CHN") return fixturePool->AllocateFixture(handle);
        if (tag == "!OUT") {
            outputDevices->OnRelease();
            return outputDevices.get();
        }
        const auto system = std::ranges::find_if(systemRecords, [&](auto* record) { return tag == record->tag; });
        return system == systemRecords.end() ? nullptr : *system;
    }

    void AddItemsToShow() {
        for (const CueClass& cue : cues_) AddCue(cue);
        for (const LookClass& look : looks_) AddLook(look);
        for (int row = 0; row < newHandles_.RowCount(); ++row) {
            const Handle handle(newHandles_.GetPayload(row)[0]);
            RemapValues(*FindRunItem(handle));
            if (handle.kind() == HandleKind::Cue) RemapCue(*cuePool->Find(handle));
        }
    }

  private:
    bool IsChosen(const QByteArray& tag, Handle handle) const {
        return chosen_.contains(handle) || std::ranges::any_of(groupedRecords, [&](const auto& record) {
                   return tag == record.tag && chosen_.contains(record.group);
               });
    }

    template <class Item>
    static Item* Keep(std::deque<Item>& items, Handle handle) {
        items.emplace_back().handle = handle;
        return &items.back();
    }

    ProfileClass* PlaceProfile(Handle handle) const {
        NextSequenceNumber(profilePool->changeStamp);
        if (mode_ == ImportMode::Merge && profilePool->Find(handle) != nullptr) {
            return profilePool->AllocateAfresh(handle);
        }
        Handle free(0x0D001001);
        while (profilePool->Find(free) != nullptr) free = Handle(free.value() + 1);
        return profilePool->Allocate(free);
    }

    void AddCue(const CueClass& source) {
        CueListClass*& list = newLists_[source.parentHandle];
        if (list == nullptr) {
            list = cueListPool->CreateImportedCueList(FindFreeCopyName(listNames_[source.parentHandle]));
        }
        CueClass& cue = *list->FindOrCreateItem(source.number);
        CopyItem(source, cue);
        static_cast<CueData&>(cue) = source;
        newHandles_.SetKey(source.handle.value(), {cue.handle.value()});
    }

    void AddLook(const LookClass& source) {
        LookPageClass& page = FindPageFor(source.parentHandle);
        LookClass* look = page.FindItemByNumber(source.number);
        if (look != nullptr) {
            look->values = source.values;
            look->TouchChangeCounters();
        } else {
            look = page.FindOrCreateItem(source.number);
            CopyItem(source, *look);
            static_cast<LookData&>(*look) = source;
        }
        newHandles_.SetKey(source.handle.value(), {look->handle.value()});
    }

    LookPageClass& FindPageFor(Handle sourcePage) {
        if (LookPageClass* const known = lookPagePool->Find(Handle(newPages_.ValueByKey(sourcePage.value())))) {
            return *known;
        }
        const QString name = listNames_[sourcePage];
        LookPageClass* const namesake = lookPagePool->FindListByName(name);
        LookPageClass* page = namesake;
        if (mode_ == ImportMode::NewPages || namesake == nullptr) {
            page = lookPagePool->CreateList(name.isEmpty() ? QString("Imported Look Page %1").arg(++unnamedPages_)
                                                           : name + " *");
            if (namesake != nullptr) page->filter = namesake->filter;
        }
        newPages_.SetKey(sourcePage.value(), {page->handle.value()});
        return *page;
    }

    void RemapValues(RunItemWithAttributesClass& item) const {
        for (int row = 0; row < item.values.RowCount(); ++row) {
            const RowTableClass::Cell target = newHandles_.ValueByKey(item.values.GetPayload(row)[0]);
            if (target != 0) item.values.SetPayload(row, {&target, 1});
        }
    }

    void RemapCue(CueClass& cue) const {
        if (const Handle target{newHandles_.ValueByKey(cue.loopTarget.value())}) cue.loopTarget = target;
        RemapImportedHandles(cue.cueMacro, newHandles_, RowTableClass::KeyTable(1), newPages_);
    }

    const ImportMode mode_;
    const std::set<Handle> chosen_;
    std::deque<CueClass> cues_;
    std::deque<LookClass> looks_;
    int unnamedPages_ = 0;

    // By the handles of the other show.
    std::map<Handle, QString> listNames_;
    std::map<Handle, CueListClass*> newLists_;
    RowTableClass newPages_ = RowTableClass::KeyTable(1);
    RowTableClass newHandles_ = RowTableClass::KeyTable(1);  ///< of cues and looks
};
}  // namespace

QString ImportShowFile(const QString& path, ImportMode mode, const std::vector<Handle>& chosen) {
    const ShowFileContents file = ReadShowFile(path);
    ShowObjectList objects;
    if (QString damage = showFileRead(path, file, ShowReadMode::Scan, &objects); !damage.isEmpty()) return damage;

    EngineGuard guard;
    if (!engineReady) return "No show is open";
    // Looks hold on to their attributes, which go with a replaced fixture, and may get other values.
    lookPool->ForEach([](LookClass& look) { look.LeaveStage(); });
    ShowImport import(mode, chosen, objects);
    const QString error = showFileRead(path, file, ShowReadMode::Import, nullptr,
                                       [&](const QByteArray& tag, Handle handle) { return import.Place(tag, handle); });
    import.AddItemsToShow();

    NextSequenceNumber(patchStamp);
    ConnectShowObjects();
    cuePool->ForEach([](CueClass& cue) { cue.SetChangedFlags(); });
    lookPool->MarkInputsChanged();
    lookPagePool->ApplyAllMasters();
    if (std::ranges::count(chosen, patchImportGroup) > 0) cueListPool->AssertIdleLists();  // their fades are gone
    RequestFullPasses(2);
    SetShowModified(true);
    return error;
}
