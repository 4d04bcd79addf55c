#include "bramble_ui/facade/CueApi.h"
#include "bramble_ui/facade/EngineAccess.h"
#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/facade/SelectionApi.h"
#include "bramble_ui/facade/SettingsApi.h"
#include "effects/EffectOperations.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "playback/recording/Recording.h"
#include "playback/rooms/MemoryControl.h"
#include "programming/BlindEdit.h"
#include "programming/SessionClass.h"
#include "values/FixtureClass.h"
#include "values/FixtureSelection.h"
#include "values/Programmer.h"

// The programmer away from the stage: pinned, or editing a cue or a memory blind. Both use the session's own buffer.

namespace {
/// Tells the screen which item is edited, whoever has led the session there.
void followEdit(const EngineAccess& engine) {
    const SessionState& session = engine.session().state;
    const FacadeState::OfShow::BlindEdit present{session.blindItem, session.isPreview};
    if (std::exchange(facadeState.show.blindEdit, present) == present) return;
    engine.afterwards(SelectionApi::followSelection);
    engine.afterwards(ProgrammerApi::updateRecordKeyLed);
    if (!present.item) return engine.announce(&FacadeCore::blindModeExited);
    facadeState.show.chosenEffects.clear();
    if (const RunItemClass* const item = FindRunItem(present.item)) {
        engine.log(item->handle.kind() == HandleKind::Cue ? LogCode::PlayCues : LogCode::PlayMemory,
                   "Edit blind mode " + item->GetList()->name + ", " + NameOfRunItem(item->handle));
    }
    engine.announce(&FacadeCore::blindModeEntered);
}

/// In place of the edit before. False for an item that has gone, and where the operator has heard why not.
bool beginBlindEdit(const EngineAccess& engine, Handle item) {
    RunItemWithAttributesClass* const found = engine ? FindRunItem(item) : nullptr;
    if (found == nullptr || found->GetList() == nullptr) return false;
    if (!isStored(engine, {CheckPlace(item)})) return false;
    // What was set behind the pin would be lost.
    if (engine.session().state.IsPinned() && HoldsValues(engine.buffer())) {
        const QString text = FacadeCore::tr("Bring what you have set behind the pin on stage, or release it first.");
        engine.afterwards([text] { emit facadeCore->messageRaised(text); });
        return false;
    }
    EditBlind(engine.session(), *found);
    engine.session().state.isPreview = false;
    followEdit(engine);
    return true;
}

/// What somebody has typed into a preview isn't given up for an edit by touch.
void editInstead(const EngineAccess& engine, Handle item) {
    if (!ProgrammerApi::isPreview() || !ProgrammerApi::isProgrammerModified()) {
        beginBlindEdit(engine, item);
        return;
    }
    engine.afterwards([item] {
        ProgrammerApi::requestBlindExit(true);
        facadeState.askedEdit.next = item;
    });
}

/// The one who types has stored the edit meanwhile, or gone on.
void withdrawOldQuestion(const EngineAccess& engine) {
    const FacadeState::AskedEdit& asked = facadeState.askedEdit;
    const SessionState& session = engine.session().state;
    if (!asked.item || (session.blindItem == asked.item && session.isBlindEdited >= asked.isChanged)) return;
    facadeState.askedEdit = {};
    engine.afterwards([] { emit facadeCore->blindUpdateSettled(ProgrammerApi::blindUpdateQuestion()); });
}

/// A cue takes what was changed. A memory was loaded whole, and becomes what is left.
bool recordBlindItem(const EngineAccess& engine, Handle item, bool isLoaded) {
    const SessionClass& session = engine.session();
    const bool isLook = item.kind() == HandleKind::Look;
    const bool isWhole = isLook && HoldsWholeItem(session.state, item);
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
        // What is only released goes first, for a lamp that waited in the dark holds what it goes back to as it lights.
        for (const bool isSet : {false, true}) {
            for (AttributeClass* attribute : fixture->attributes) {
                const bool isHeld = attribute->TestManualFadeFlags(own, ValueFlag::Held);
                if (isHeld == isSet) attribute->PushBufferValueLive(fadeMs);
            }
        }
    }
    StartHeldBackEffects(fadeMs);
    engine.session().state.live.pickedItem = {};  // an update would store the new look in it
    ReturnToStage(engine.session());
    engine.afterwards(SelectionApi::followSelection);
    engine.afterwards(updateRecordKeyLed);
}

bool ProgrammerApi::isBlindMode() {
    const EngineAccess engine;
    return bool(engine.session().state.blindItem);
}

bool ProgrammerApi::isPreview() {
    const EngineAccess engine;
    return engine.session().state.isPreview;
}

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
    const SessionState& session = engine.session().state;
    // The other codes are for views that the touch screen doesn't have.
    for (const std::uint32_t code : engine.session().TakeKeys()) {
        const bool updates = code == CodeOf(Key::UpdateBlindCue, KeyEvent::Press) && session.IsBlind();
        const Handle picked = session.blind.pickedItem;
        if (engine && !isShowNew && updates && picked) recordBlindItem(engine, picked, false);
    }
    withdrawOldQuestion(engine);
    if (engine && !isShowNew) followEdit(engine);
}

QString ProgrammerApi::blindUpdateQuestion() { return FacadeCore::tr("Do you want to update the loaded item?"); }

void ProgrammerApi::requestBlindExit(bool ask) {
    if (!isBlindMode()) return;
    facadeState.askedEdit = {};
    if (!ask) return blindModeUpdateItemCancelled();
    {
        const EngineAccess engine;
        facadeState.askedEdit = {engine.session().state.blindItem, isProgrammerModified(), {}};
    }
    emit facadeCore->blindUpdateAsked(ProgrammerApi::blindUpdateQuestion());
}

void ProgrammerApi::blindModeUpdateItem() {
    const EngineAccess engine;
    // Another show was opened while the question stood.
    if (!isBlindMode() && !isStored(engine, {RecordResult::Outcome::Gone})) return;
    const bool isOpen = engine && isBlindMode() && !isShowNew;
    if (isOpen && !recordBlindItem(engine, engine.session().state.blindItem, true)) return;
    blindModeUpdateItemCancelled();
}

void ProgrammerApi::blindModeUpdateItemCancelled() {
    const EngineAccess engine;
    if (!isBlindMode()) return;
    const Handle next = std::exchange(facadeState.askedEdit, {}).next;
    if (next && beginBlindEdit(engine, next)) return;
    ReturnToStage(engine.session());
    followEdit(engine);
}
