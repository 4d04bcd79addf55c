/*
 * Brings a show to life and takes it down again. The constructor publishes the settings and a new
 * patch stamp through globals; CreateContent or TakeHeader then makes the pools, which are globals
 * too, and the destructor clears them all. So one show must be destroyed before the next is
 * constructed: the other way round, the old destructor would clear the settings pointer of the new
 * one. MakeHeader is the counterpart of TakeHeader and gathers the same state for a file.
 */
#include "show/ShowFileClass.h"

#include "core/MessageLogClass.h"
#include "effects/EffectsClass.h"
#include "library/ProfileClass.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "show/NewShowContent.h"
#include "triggers/TimeEventClass.h"
#include "triggers/VariableClass.h"
#include "values/AttributeClass.h"
#include "values/FadeClass.h"
#include "values/FixtureClass.h"

namespace {
int lastPatchStamp = 0;  ///< of the show before, so that nothing remembered of it is taken for this one's

/// A pool that goes on giving out handles where the file says, unless that is damaged.
template <class Pool>
void Create(std::unique_ptr<Pool>& pool, int sizeHint, Handle firstHandle, const ShowHeaderClass::Pool& stored) {
    // Only the next handle is taken over, not the stored count. A cue list counter whose handle is
    // of another kind is dropped, and that pool starts at 0x08000101.
    const bool isSound = stored.nextHandle.kind() == firstHandle.kind();
    pool = std::make_unique<Pool>(sizeHint, isSound ? stored.nextHandle : firstHandle);
}

ShowHeaderClass::Pool StateOf(const PtrMapClass& pool) { return {pool.size(), pool.nextHandle()}; }
}  // namespace

ShowFileClass::ShowFileClass() {
    if (consoleMessageLog != nullptr) consoleMessageLog->Clear();
    showSettings = &settings;
    patchStamp = NextSequenceNumber(lastPatchStamp);
}

ShowFileClass::~ShowFileClass() {
    // The pools go while showSettings still points to living settings. The member dies after this
    // body, so the pointer must be null by then.
    DeletePools();
    showSettings = nullptr;
    // Kept before patchStamp becomes -1, as the next constructor derives its stamp from this one.
    lastPatchStamp = patchStamp;
    patchStamp = -1;
}

void ShowFileClass::CreateContent() {
    CreatePools(ShowHeaderClass());
    CreateNewShowContent(settings);
}

void ShowFileClass::TakeHeader(ShowHeaderClass&& header) {
    // This comes first: the order lists below go into pools that must exist, and the counters are
    // read before parts of the header are moved away.
    CreatePools(header);
    settings = std::move(header.settings);
    fileVersion = header.fileVersion;
    cueListPool->orderedLists = std::move(header.cueLists.order);
    lookPagePool->orderedLists = std::move(header.lookPages.order);
    timeEventPagePool->orderedPages = std::move(header.timeEventPages.order);
    variablePagePool->orderedPages = std::move(header.variablePages.order);
}

// Dereferences the pools, so it may run only after CreateContent or TakeHeader. The version of the
// opened file isn't copied; the header keeps the one it is made with.
ShowHeaderClass ShowFileClass::MakeHeader() const {
    ShowHeaderClass header;
    header.settings = settings;
    header.cueLists = {StateOf(*cueListPool), cueListPool->orderedLists};
    header.cues = StateOf(*cuePool);
    header.lookPages = {StateOf(*lookPagePool), lookPagePool->orderedLists};
    header.looks = StateOf(*lookPool);
    header.effects = StateOf(*effectPool);
    header.timeEventPages = {StateOf(*timeEventPagePool), timeEventPagePool->orderedPages};
    header.timeEvents = StateOf(*timeEventPool);
    header.variablePages = {StateOf(*variablePagePool), variablePagePool->orderedPages};
    header.variables = StateOf(*variablePool);
    return header;
}

void ShowFileClass::CreatePools(const ShowHeaderClass& counters) {
    outputDevices = std::make_unique<StreamingDevicesClass>();
    Create(cueListPool, 10, Handle(0x08000101), counters.cueLists);
    Create(cuePool, 50, Handle(0x7F000001), counters.cues);
    Create(lookPagePool, 10, Handle(0x09000101), counters.lookPages);
    Create(lookPool, 50, Handle(0x7E000001), counters.looks);
    profilePool = std::make_unique<MapProfileClass>();
    Create(effectPool, 10, Handle(0x04000001), counters.effects);
    Create(timeEventPagePool, 10, Handle(0x06000001), counters.timeEventPages);
    Create(timeEventPool, 100, Handle(0x05000001), counters.timeEvents);
    Create(variablePagePool, 10, Handle(0x0C000001), counters.variablePages);
    Create(variablePool, 100, Handle(0x0B000001), counters.variables);
    fixturePool = std::make_unique<MapFixturesClass>();
    attributePool = std::make_unique<MapAttributesClass>();
    fadePool = std::make_unique<MapFadesClass>();
    libraryFixturePool = std::make_unique<MapLibraryFixturesClass>();
}

void ShowFileClass::DeletePools() {
    fixturePool.reset();
    attributePool.reset();
    cuePool.reset();
    cueListPool.reset();
    lookPool.reset();
    lookPagePool.reset();
    profilePool.reset();
    effectPool.reset();
    timeEventPagePool.reset();
    timeEventPool.reset();
    variablePagePool.reset();
    variablePool.reset();
    fadePool.reset();
    libraryFixturePool.reset();
    // Made first in CreatePools and deleted last, so the devices outlive the pools.
    outputDevices.reset();
}
