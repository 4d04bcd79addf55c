#include "show/ShowSetup.h"

#include "core/EngineState.h"
#include "core/NumberText.h"
#include "core/ShowModified.h"
#include "library/LibraryFileClass.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "show/NewShowContent.h"
#include "show/ShowFileClass.h"
#include "show/ShowFiles.h"
#include "show/ShowRecords.h"
#include "show/WebServer.h"
#include "triggers/TimeEventClass.h"
#include "triggers/VariableClass.h"
#include "values/FixtureClass.h"
#include "values/ValuesTick.h"

namespace {
/// A damaged show may name lists and pages that it lacks.
template <class Pool>
void DropMissing(const Pool& pool, std::vector<Handle>& order) {
    std::erase_if(order, [&](Handle handle) { return pool.Find(handle) == nullptr; });
}

/// Whatever finds an item relies on ascending numbers. In a damaged show the items take their places by number, the
/// second of two that are the same gets the next one, and an item that is named twice is there once.
void OrderItems(RunItemListClass& list) {
    std::vector<RunItemClass*> items;
    for (int position = 0; position < list.GetItemCount(); ++position) {
        if (RunItemClass* const item = list.GetItem(position)) items.push_back(item);
    }
    std::ranges::stable_sort(items, {}, &RunItemClass::number);
    items.erase(std::ranges::unique(items).begin(), items.end());
    std::vector<RowTableClass::Cell> order;
    for (int lowest = 0; RunItemClass* const item : items) {
        item->number = std::max(item->number, lowest);
        lowest = Saturate(item->number + 1.0);
        order.push_back(item->handle.value());
    }
    list.items.SetCells(std::move(order));
}
}  // namespace

void ConnectShowObjects() {
    DropMissing(*cueListPool, cueListPool->orderedLists);
    DropMissing(*lookPagePool, lookPagePool->orderedLists);
    DropMissing(*timeEventPagePool, timeEventPagePool->orderedPages);
    DropMissing(*variablePagePool, variablePagePool->orderedPages);
    CreateMissingPages();
    fixturePool->RebuildLibraryAssignments();
    fixturePool->UpdateFixtureIndices();
    cueListPool->ForEach(OrderItems);
    lookPagePool->ForEach(OrderItems);
    cueListPool->RenumberLists();
    lookPagePool->RenumberLists();
    cuePool->ForEach([](CueClass& cue) {
        cue.NormalizeValues();
        cue.RebuildFixtureLinks();
        cue.Recompute(false);
    });
    lookPool->ForEach([](LookClass& look) {
        look.NormalizeValues();
        look.RebuildFixtureLinks();
    });
    lookPagePool->ForEach([](LookPageClass& page) {
        if ((page.filter & allFamilies) == colorFamily) page.UpdateSwatches();
    });
}

void engineInitSettings(const QByteArray& library, const QString& path, const ConsoleSettings& console) {
    openFixtureLibrary(library);
    lookPagePool->CreateGelPages();
    currentShowPath = path;
    ConnectShowObjects();
    firstChangeTime = 0;
    SetShowModified(false);
    isSaveDue = false;
    openShow->settings.console = console;
    KeepGrandMaster();
    if (openShow->settings.console.enableOutputAtStartup) outputsEnabled = true;
    if (openShow->settings.console.enableWebServer) StartWebServer();
    for (ShowListener* listener : showListeners) listener->PrepareShow();
    engineReady = true;
    for (ShowListener* listener : showListeners) listener->ShowStarted();
    // Only now the lists that run by themselves start: their cues may call what the start-up scripts define.
    if (!engineReady) return;
    cueListPool->ForEach([](CueListClass& list) { list.ApplyShowDefaults(); });
    lookPagePool->ApplyAllMasters();
}

void ClearShowData() {
    for (ShowListener* listener : showListeners) listener->ShowEnds();
    engineReady = false;
    StopWebServer();
    currentShowPath.clear();
    openShow.reset();
    fixtureLibrary.reset();
    SetShowModified(false);
    for (QtFileObject* object : systemRecords) object->OnRelease();
    ResetStateOfShow();
    for (ShowListener* listener : showListeners) listener->ShowEnded();
}
