#include "bramble_ui/facade/CueApi.h"
#include "bramble_ui/facade/EngineAccess.h"
#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/facade/SelectionApi.h"
#include "bramble_ui/facade/SettingsApi.h"
#include "effects/EffectOperations.h"
#include "playback/CueListClass.h"
#include "playback/LookPageClass.h"
#include "playback/recording/Recording.h"
#include "playback/rooms/MemoryControl.h"
#include "programming/BlindEdit.h"
#include "programming/SessionClass.h"
#include "values/FixtureClass.h"
#include "values/FixtureSelection.h"
#include "values/Programmer.h"

// The programmer away from the stage: pinned, or editing a cue or a memory blind. Both use the session's own buffer.

namespace {
using BlindEdit = FacadeState::OfShow::BlindEdit;

void returnToStage(const EngineAccess& engine) {
    SessionClass& session = engine.session();
    DiscardBuffer(session.state.handle);
    DropHeldBackEffects();
    session.state.isBlindEdited = session.blind.isItemLoaded = false;
    session.state.blind.pickedItem = {};
    session.SwitchMode(liveBuffer);
    session.state.blindItem = {};
    facadeState.show.blindEdit = BlindEdit::None;
    engine.afterwards(SelectionApi::followSelection);
    engine.afterwards(ProgrammerApi::updateRecordKeyLed);
}

/// What was set behind the pin would be lost.
bool isPinInUse(const EngineAccess& engine) {
    return engine.session().state.IsPinned() && HoldsValues(engine.buffer());
}

/// False for an item that has gone, and where the operator has heard why not.
bool openBlind(const EngineAccess& engine, Handle handle) {
    RunItemWithAttributesClass* const found = engine ? FindRunItem(handle) : nullptr;
    if (found == nullptr || found->GetList() == nullptr) return false;
    if (!isStored(engine, {CheckPlace(handle)})) return false;
    if (isPinInUse(engine)) {
        const QString text = FacadeCore::tr("Bring what you have set behind the pin on stage, or release it first.");
        engine.afterwards([text] { emit facadeCore->messageRaised(text); });
        return false;
    }
    EditBlind(engine.session(), *found);
    return true;
}

void showBlind(const EngineAccess& engine, Handle item) {
    facadeState.show.blindEdit = BlindEdit::Shown;
    facadeState.show.chosenEffects.clear();
    engine.afterwards(SelectionApi::followSelection);
    const bool isCue = item.kind() == HandleKind::Cue;
    engine.log(isCue ? LogCode::PlayCues : LogCode::PlayMemory,
               "Edit blind mode " + FindRunItem(item)->GetList()->name + ", " + NameOfRunItem(item));
    engine.announce(&FacadeCore::blindModeEntered);
}

/// In place of the edit before. A preview is for somebody who types, and may sit far from the touch screen.
void beginBlindEdit(const EngineAccess& engine, Handle item, bool isPreview = false) {
    const bool wasBlind = ProgrammerApi::isBlindMode();
    if (wasBlind) returnToStage(engine);
    if (openBlind(engine, item)) {
        facadeState.show.isPreview = isPreview && (!wasBlind || facadeState.show.isPreview);
        showBlind(engine, item);
    } else if (wasBlind) {
        engine.announce(&FacadeCore::blindModeExited);
    }
}

/// From the touch screen. What somebody has typed into a preview isn't given up for that.
void editInstead(const EngineAccess& engine, Handle item) {
    if (!ProgrammerApi::isPreview() || !ProgrammerApi::isProgrammerModified()) return beginBlindEdit(engine, item);
    engine.afterwards([item] {
        ProgrammerApi::requestBlindExit(true);
        facadeState.show.askedEdit.next = item;
    });
}

/// An edit that has changes is never left for it: the command line has asked about them.
void preview(const EngineAccess& engine, Handle item) {
    const SessionState& session = engine.session().state;
    if (session.IsBlind() && session.blindItem == item) return showBlind(engine, item);  // it went there
    if (!session.blindItem || !session.isBlindEdited) beginBlindEdit(engine, item, true);
}

/// The one who types has stored the edit meanwhile, or gone on.
void withdrawOldQuestion(const EngineAccess& engine) {
    const FacadeState::OfShow::AskedEdit& asked = facadeState.show.askedEdit;
    const SessionState& session = engine.session().state;
    if (!asked.item || (session.blindItem == asked.item && session.isBlindEdited >= asked.isChanged)) return;
    facadeState.show.askedEdit = {};
    engine.announce(&FacadeCore::blindUpdateSettled);
}

/// A cue takes what was changed. A memory was loaded whole, and becomes what is left.
bool recordBlindItem(const EngineAccess& engine, Handle item, bool isLoaded) {
    const SessionClass& session = engine.session();
    const bool isLook = item.kind() == HandleKind::Look;
    // Unless a typed recording or release has taken its values out of the programmer since, or another item was loaded.
    const bool isWhole = isLook && session.state.blind.holdsWholeItem && session.state.blind.pickedItem == item;
    return isStored(engine, Record(engine.session().state, {.item = item,
                                                            .from = RecordFrom::Changes,
                                                            .merges = !isWhole,
                                                            .mode = isLook ? RecordMode::Captured : RecordMode::None,
                                                            .keepsNext = CueApi::areCuesWholeLooks(),
                                                            .isLoaded = isLoaded}));
}
}  // namespace

bool ProgrammerApi::isPinned() {
    const EngineAccess engine;
    return engine.session().state.IsPinned();
}

void ProgrammerApi::setPinned(bool pins) {
    const EngineAccess engine;
    if (!engine || isBlindMode() || pins == isPinned()) return;
    if (pins) {
        LeaveStage(engine.session());
        facadeState.show.chosenEffects.clear();
        return engine.afterwards(SelectionApi::followSelection);
    }
    const int fadeMs = std::max(toThousandths(SettingsApi::pinFadeTime()), 0);
    const Handle own = engine.buffer();
    DeselectAllFixtures(own);
    DeselectAllFixtures(liveBuffer);
    for (const FixtureClass* fixture : fixturePool->fixtures()) {
        for (AttributeClass* attribute : fixture->attributes) attribute->PushBufferValueLive(fadeMs);
    }
    StartHeldBackEffects(fadeMs);
    engine.session().state.live.pickedItem = {};  // an update would store the new look in it
    returnToStage(engine);
}

bool ProgrammerApi::isBlindMode() {
    const EngineAccess engine;
    return bool(engine.session().state.blindItem);
}

bool ProgrammerApi::isPreview() { return isBlindMode() && facadeState.show.isPreview; }

BlindCaption ProgrammerApi::blindCaption() {
    const EngineAccess engine;
    const Handle edited = engine.session().state.blindItem;
    if (!edited) return {};
    const RunItemClass* const item = engine ? FindRunItem(edited) : nullptr;
    const QString mode = FacadeCore::tr("Blind") + ": ";
    if (item == nullptr) return {mode};
    return {mode, item->GetList()->name, ":" + NameOfRunItem(edited)};
}

bool ProgrammerApi::isProgrammerModified() {
    const EngineAccess engine;
    return engine.session().state.isBlindEdited;
}

void ProgrammerApi::editCueInBlind(int playlist, int entry) {
    const EngineAccess engine;
    const CueListClass* const list = engine.playlist(playlist);
    editInstead(engine, list == nullptr ? Handle() : list->GetItemHandle(entry));
}

void ProgrammerApi::editMemoryInBlind(int page, int memory) {
    const EngineAccess engine;
    const LookClass* const look = MemoryControl::FindMemory(page, memory);
    editInstead(engine, look == nullptr ? Handle() : look->handle);
}

void ProgrammerApi::followCommandLine() {
    const EngineAccess engine;
    SessionClass& session = engine.session();
    // The other codes are for views that the touch screen doesn't have.
    std::uint32_t before = 0;
    for (const std::uint32_t code : session.TakeKeys()) {
        const bool isPreviewed = std::exchange(before, code) == CodeOf(Key::DisplayBlind, KeyEvent::Press);
        const Handle picked = session.state.blind.pickedItem;
        if (!engine || isShowNew) continue;
        if (isPreviewed) preview(engine, Handle(code));
        if (code == CodeOf(Key::UpdateBlindCue, KeyEvent::Press) && session.state.IsBlind() && picked) {
            recordBlindItem(engine, picked, false);
        }
    }
    withdrawOldQuestion(engine);
    // Keys have led back to the stage.
    if (facadeState.show.blindEdit != BlindEdit::Shown || session.state.IsBlind()) return;
    facadeState.show.blindEdit = BlindEdit::Left;
    engine.afterwards([isModified = isProgrammerModified()] { requestBlindExit(isModified); });
}

void ProgrammerApi::requestBlindExit(bool ask) {
    if (!isBlindMode()) return;
    facadeState.show.askedEdit = {};
    if (!ask) return blindModeUpdateItemCancelled();
    {
        const EngineAccess engine;
        facadeState.show.askedEdit = {engine.session().state.blindItem, isProgrammerModified(), {}};
    }
    emit facadeCore->blindUpdateAsked(FacadeCore::tr("Do you want to update the loaded item?"));
}

void ProgrammerApi::blindModeUpdateItem() {
    const EngineAccess engine;
    // Another show was opened while the question stood.
    if (!isBlindMode() && !isStored(engine, {RecordResult::Outcome::Gone})) return;
    if (engine && isBlindMode() && !isShowNew) {
        const Handle item = engine.session().state.blindItem;
        Handle& mode = engine.session().state.currentBuffer;
        const Handle present = std::exchange(mode, item.kind() == HandleKind::Cue ? blindBuffer : blindBuffer2);
        const bool isRecorded = recordBlindItem(engine, item, true);
        mode = present;
        if (!isRecorded) return;
    }
    blindModeUpdateItemCancelled();
}

void ProgrammerApi::blindModeUpdateItemCancelled() {
    const EngineAccess engine;
    if (!isBlindMode()) return;
    if (const Handle next = std::exchange(facadeState.show.askedEdit, {}).next) return beginBlindEdit(engine, next);
    returnToStage(engine);
    engine.announce(&FacadeCore::blindModeExited);
}
