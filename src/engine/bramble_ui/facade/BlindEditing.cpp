#include "bramble_ui/facade/CueApi.h"
#include "bramble_ui/facade/EngineAccess.h"
#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/facade/SelectionApi.h"
#include "bramble_ui/facade/SettingsApi.h"
#include "effects/EffectOperations.h"
#include "playback/CueListClass.h"
#include "playback/EffectBarrier.h"
#include "playback/LookPageClass.h"
#include "playback/Recording.h"
#include "playback/rooms/MemoryControl.h"
#include "programming/SessionClass.h"
#include "values/BufferValue.h"
#include "values/FixtureClass.h"
#include "values/FixtureSelection.h"
#include "values/Programmer.h"

// The programmer away from the stage: pinned, or editing a cue or a memory blind. Both use the session's own buffer.

namespace {
/// The operator goes on with the same fixtures, and without values.
void leaveStage(const EngineAccess& engine, Handle mode) {
    const std::vector<FixtureClass*> selected = engine.selectedFixtures();
    SessionClass& session = engine.session();
    DiscardBuffer(session.state.handle);
    DropHeldBackEffects();
    facadeState.show.chosenEffects.clear();
    const bool isSelectionFinished = session.GetProgrammer().isSelectionFinished;
    session.SwitchMode(mode);
    session.GetProgrammer().isSelectionFinished = isSelectionFinished;
    pinnedBuffer = {};
    for (FixtureClass* fixture : selected) fixture->Select(engine.buffer());
    facadeState.show.isPinned = true;
    engine.afterwards(SelectionApi::followSelection);
}

void returnToStage(const EngineAccess& engine) {
    SessionClass& session = engine.session();
    DiscardBuffer(session.state.handle);
    DropHeldBackEffects();
    session.state.isBlindEdited = false;
    session.SwitchMode(liveBuffer);
    facadeState.show.isPinned = false;
    pinnedBuffer = {};
    facadeState.show.blindItem = {};
    facadeState.show.blindCaption.clear();
    engine.afterwards(SelectionApi::followSelection);
    engine.afterwards(ProgrammerApi::updateRecordKeyLed);
}

/// The item's values are in the buffer.
void beginBlindEdit(const EngineAccess& engine, const RunItemClass& item) {
    const QString list = item.GetList()->name;
    const QString name = NameOfRunItem(item.handle);
    HoldBackEffectsOf(item, engine.session().state);
    engine.session().state.isBlindEdited = false;
    facadeState.show.blindItem = item.handle;
    facadeState.show.blindCaption = FacadeCore::tr("Blind") + ": " + list + ":" + name;
    const bool isCue = item.handle.kind() == HandleKind::Cue;
    engine.log(isCue ? LogCode::PlayCues : LogCode::PlayMemory, "Edit blind mode " + list + ", " + name);
    engine.announce(&FacadeCore::blindModeEntered);
}

/// A cue takes what was changed; a memory was loaded whole, and takes all that is left.
void recordBlindItem(const EngineAccess& engine) {
    const Handle item = facadeState.show.blindItem;
    const SessionState& session = engine.session().state;
    LookClass* const look = lookPool->Find(item);
    if (look != nullptr && !look->isFree) {
        RecordValuesIntoItem(session, *look, {.mode = RecordMode::Captured, .families = everything});
        RecordHeldBackEffects(*look, false);
        MemoryControl::SyncRoomMemoryPages(true);
    }
    const CueListClass* const list = GetCueListOfCue(item);
    CueClass* const cue = list == nullptr || list->editLock ? nullptr : list->FindCue(item);
    if (cue == nullptr) return;
    const bool keepsNext = CueApi::areCuesWholeLooks();
    const EffectBarrier barrier({keepsNext ? list->GetItem(cue->position + 1) : nullptr});
    RecordValuesIntoItem(session, *cue,
                         {.type = RecordType::Merge, .families = allFamilies | withTimes, .keepsNext = keepsNext});
    RecordHeldBackEffects(*cue, false);
}
}  // namespace

bool ProgrammerApi::isPinned() { return facadeState.show.isPinned; }

void ProgrammerApi::setPinned(bool pins) {
    const EngineAccess engine;
    if (!engine || isBlindMode() || pins == isPinned()) return;
    if (pins) {
        leaveStage(engine, blindBuffer);
        pinnedBuffer = engine.buffer();
        return;
    }
    const int fadeMs = std::max(toThousandths(SettingsApi::pinFadeTime()), 0);
    const Handle own = engine.buffer();
    DeselectAllFixtures(own);
    DeselectAllFixtures(liveBuffer);
    for (const FixtureClass* fixture : fixturePool->fixtures()) {
        for (AttributeClass* attribute : fixture->attributes) attribute->PushBufferValueLive(fadeMs);
    }
    StartHeldBackEffects();
    returnToStage(engine);
}

bool ProgrammerApi::isBlindMode() { return bool(facadeState.show.blindItem); }

QString ProgrammerApi::blindCaption() { return facadeState.show.blindCaption; }

bool ProgrammerApi::isProgrammerModified() {
    const EngineAccess engine;
    return engine.session().state.isBlindEdited;
}

void ProgrammerApi::editCueInBlind(int playlist, int entry) {
    const EngineAccess engine;
    blindModeUpdateItemCancelled();
    const CueListClass* const list = engine.playlist(playlist);
    CueClass* const cue = list == nullptr ? nullptr : list->GetItem(entry);
    if (cue == nullptr) return;
    leaveStage(engine, blindBuffer);
    cue->LoadIntoProgrammer(engine.buffer(), true, true, everything, nullptr);
    beginBlindEdit(engine, *cue);
}

void ProgrammerApi::editMemoryInBlind(int page, int memory) {
    const EngineAccess engine;
    blindModeUpdateItemCancelled();
    const LookClass* const look = MemoryControl::FindMemory(page, memory);
    if (!engine || look == nullptr) return;
    leaveStage(engine, blindBuffer2);
    look->LoadIntoProgrammer(engine.buffer(), false, everything, nullptr);
    beginBlindEdit(engine, *look);
}

void ProgrammerApi::requestBlindExit(bool ask) {
    if (!isBlindMode()) return;
    if (!ask) return blindModeUpdateItemCancelled();
    emit facadeCore->blindUpdateAsked(FacadeCore::tr("Do you want to update the loaded item?"));
}

void ProgrammerApi::blindModeUpdateItem() {
    const EngineAccess engine;
    if (engine && isBlindMode() && !isShowNew) recordBlindItem(engine);
    blindModeUpdateItemCancelled();
}

void ProgrammerApi::blindModeUpdateItemCancelled() {
    const EngineAccess engine;
    if (!isBlindMode()) return;
    returnToStage(engine);
    engine.announce(&FacadeCore::blindModeExited);
}
