/*
 * Lets a session page through the parameters of its running effects and start further ones from
 * presets. The effect list, the current effect and its page are kept in SessionState, and
 * FindCurrent puts them in order before they are used for editing. Slots count on from the page
 * that the encoders show, and ModifyEffect moves that page through one effect after the other.
 */
#include "programming/EffectEditing.h"

#include <algorithm>

#include "effects/EffectOperations.h"
#include "programming/SessionClass.h"
#include "programming/line/EnablePredicates.h"
#include "values/FixtureClass.h"

namespace {
/// The first of the session's effects stands in for one that has ended.
EffectsClass* FindCurrent(SessionState& state) {
    // Looking up the current effect also drops those that have ended, so the handles left in the
    // list can be used without a null check, as CountPages does.
    std::erase_if(state.effects, [](Handle effect) { return FindRunningEffect(effect) == nullptr; });
    if (state.effects.empty()) return nullptr;
    if (std::ranges::find(state.effects, state.currentEffect) == state.effects.end()) {
        state.currentEffect = state.effects.front();
        // No page is chosen yet. GetEffectSlot and ModifyEffect both raise -1 to 0.
        state.currentEffectIndex = -1;
    }
    return FindRunningEffect(state.currentEffect);
}

// Counts from 0, and gives the size of the list if the current effect isn't in it, so FindCurrent
// has to come first.
int PlaceOfCurrent(const SessionState& state) {
    return static_cast<int>(std::ranges::find(state.effects, state.currentEffect) - state.effects.begin());
}

int CountPages(Handle effect) { return static_cast<int>(FindRunningEffect(effect)->GetType()->pages.size()); }

void TurnPage(SessionState& state, int direction) {
    int& page = state.currentEffectIndex;
    page += direction;
    if (page >= 0 && page < CountPages(state.currentEffect)) return;
    const int count = static_cast<int>(state.effects.size());
    // Adding the count keeps the sum from going negative: with three effects, a step back from
    // place 0 gives (0 + 3 - 1) % 3 = 2, the last one.
    state.currentEffect = state.effects[static_cast<std::size_t>((PlaceOfCurrent(state) + count + direction) % count)];
    // Backwards it enters the new effect at its last page, so currentEffect must already have
    // changed when the pages are counted.
    page = direction > 0 ? 0 : CountPages(state.currentEffect) - 1;
}
}  // namespace

EffectsClass* FindEditedEffect(SessionClass& session) {
    return session.IsEffectEditActive() ? FindCurrent(session.state) : nullptr;
}

EffectEncoder GetEffectSlot(SessionClass& session, int slot) {
    const EffectsClass* const effect = FindEditedEffect(session);
    if (effect == nullptr) return {};
    const int count = CountPages(effect->handle);
    // Slot 6 lies one page ahead, at its encoder 2.
    const int ahead = slot / effectEncoderCount;
    // Without this, the wrap below would show pages twice. An effect of two pages fills slots 0 to
    // 7; on page 1, slot 5 shows encoder 1 of page 0.
    if (ahead >= count) return {};
    return effect->GetEncoder((std::max(session.state.currentEffectIndex, 0) + ahead) % count,
                              slot % effectEncoderCount);
}

const EffectParameterDescriptor* FindSlotParameter(SessionClass& session, int slot) {
    return GetEffectSlot(session, slot).Choose(session.isShiftHeld);
}

QString GetEffectSlotText(SessionClass& session, int slot) {
    const EffectParameterDescriptor* const parameter = FindSlotParameter(session, slot);
    if (parameter == nullptr) return {};
    return parameter->name + (" " + FindEditedEffect(session)->GetParameterValueText(parameter));
}

QString GetEditedEffectText(SessionClass& session) {
    return QString("Effects [%1 of %2]").arg(PlaceOfCurrent(session.state) + 1).arg(session.state.effects.size());
}

std::vector<EffectPresetText> ListPresetsForSelection(SessionClass& session) {
    if (!CanRunEffects(session.GetProgrammer().commandLine)) return {};
    std::uint32_t groups = 0;
    if (session.FindSelectedFixture() != nullptr) groups = EffectPreset::Functions | EffectPreset::Flickers;
    // One fixture's type decides for the whole selection which shapes and rainbows are offered.
    if (const FixtureClass* const fixture = session.FindSelectedFixtureWithType()) {
        if (fixture->GetType()->hasPan) groups |= EffectPreset::Shapes;
        if (fixture->GetType()->hasColorMix) groups |= EffectPreset::Rainbows;
    }
    return ListEffectPresets(groups);
}

Key StartPreset(SessionClass& session, int place) {
    // The list is made anew, so the place refers to the selection as it is now. It must not be
    // negative; one past the end starts nothing.
    const std::vector<EffectPresetText> presets = ListPresetsForSelection(session);
    if (place >= std::ssize(presets)) return Key::None;
    const Handle effect = StartEffectPreset(session.state, presets[static_cast<std::size_t>(place)]);
    if (!effect) return Key::None;
    session.state.currentEffect = effect;
    session.GetProgrammer().commandLine.Clear();
    session.GetProgrammer().isSelectionFinished = true;
    return Key::Effects;
}

bool ModifyEffect(SessionClass& session) {
    SessionState& state = session.state;
    if (FindCurrent(state) == nullptr) {
        // A session without effects of its own adopts the first one in the pool. The second call
        // of FindCurrent then makes it the current one.
        if (effectPool == nullptr || effectPool->runningEffects.empty()) return false;
        state.effects.push_back(effectPool->runningEffects.front());
        if (FindCurrent(state) == nullptr) return false;
    }
    state.currentEffectIndex = std::max(state.currentEffectIndex, 0);
    // The exchange returns the old flag, so the first call only begins the editing and stays on
    // its page; later calls turn it.
    if (std::exchange(session.isEditingEffects, true)) TurnPage(state, session.isShiftHeld ? -1 : 1);
    return true;
}

Key ChooseEffectParameter(SessionClass& session, int slot) {
    const EffectParameterDescriptor* const parameter = FindSlotParameter(session, slot);
    if (parameter == nullptr) return Key::None;
    CmdLineClass& line = session.GetProgrammer().commandLine;
    // A ModifyEffect command already on the line is kept and not started again.
    if (line.GetFirstTokenId() != TokenId::ModifyEffect) line.StartCommand(Key::Effects);
    session.currentEffectParameter = parameter;
    return Key::EffectParameter;
}
