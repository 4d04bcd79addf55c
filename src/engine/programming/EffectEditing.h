#pragma once

#include "effects/EffectsClass.h"
#include "programming/keys/KeyCode.h"

class SessionClass;

// While a session edits effects, its encoders hold one page of the current effect's parameters, and the lower soft keys
// the three pages that follow. Guarded by the engine lock.

inline constexpr int effectEncoderCount = 4;
inline constexpr int effectKeyCount = 12;

/// Null unless the session edits effects.
EffectsClass* FindEditedEffect(SessionClass& session);
/// The first slots are the encoders, the others the keys.
EffectEncoder GetEffectSlot(SessionClass& session, int slot);
/// The parameter's name and its value; empty for a slot that has none.
QString GetEffectSlotText(SessionClass& session, int slot);
/// Of the slot's two parameters the one that Shift chooses, or null.
const EffectParameterDescriptor* FindSlotParameter(SessionClass& session, int slot);
/// "Effects [2 of 5]"
QString GetEditedEffectText(SessionClass& session);

/// What can be started on the selected fixtures; without any, the chases.
std::vector<EffectPresetText> ListPresetsForSelection(SessionClass& session);
/// Starts the one at that place of the list and makes it the current effect; returns the key that begins to edit it.
Key StartPreset(SessionClass& session, int place);

/// Begins to edit the session's effects, or without any the first that runs. From then on it turns the pages, from one
/// effect on to the next, and backwards with Shift. False when no effect runs.
bool ModifyEffect(SessionClass& session);
/// Makes the parameter of a slot the one that the operator types a value for; returns the key that begins that.
Key ChooseEffectParameter(SessionClass& session, int slot);
