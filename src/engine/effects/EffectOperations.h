#pragma once

#include <QString>
#include <array>
#include <optional>
#include <span>
#include <vector>

#include "core/Handle.h"
#include "effects/EffectIds.h"
#include "playback/cues/CueEffects.h"

class EffectsClass;
struct EffectPresetText;
struct SessionState;

// What a screen does with effects. The caller holds the engine lock. Without a show, or for an effect that has gone,
// nothing happens and the answers are empty.

/// The fixtures in their order, as "1/5+8".
QString FormatFixtures(std::span<FixtureClass* const> fixtures);
/// Starts an effect on the fixtures that the session has selected, in the order of their selection, with the values of
/// a ready-made one. Empty when none is selected or the type is unknown. Away from the stage it is held back.
Handle StartEffectOnSelection(SessionState& session, EffectType type, std::uint32_t attributeId);
/// The presets of these groups, and the chases.
std::vector<EffectPresetText> ListEffectPresets(std::uint32_t groups);
/// Starts one of them on the selected fixtures; a type that leaves the choice moves their intensity. Without a
/// selection a chase is for all fixtures, and another effect doesn't start.
Handle StartEffectPreset(SessionState& session, const EffectPresetText& preset);
/// Ends an effect of the programmer; one of a cue or look ends until its item runs again.
void StopEffect(Handle effect);

struct RunningEffectInfo {
    Handle handle;
    QString typeName;
    QString owner;        ///< the name of its cue or look; empty for the programmer
    QString fixtureText;  ///< "1/5+8"
    int size = 0;         ///< in percent

    /// All of it in one line.
    QString Describe() const;
};
/// Those that move one of these families of attributes, in the order of their starts: on stage, or held back.
std::vector<RunningEffectInfo> ListRunningEffects(std::uint32_t families, bool isHeldBack = false);
/// Some effect on stage was changed by hand since it was started or recorded.
bool IsAnyEffectChanged();
/// None of the lights that the effect is for has what it moves: they are of another type today.
bool IsAtRest(const EffectsClass& effect);
/// The effects as the stage shows them once all fades have arrived, for a recording of all of it: each without the
/// fixtures whose light then comes from elsewhere. An item that is merged into keeps those of its own that don't run,
/// unless the operator has stopped them.
std::vector<StoredEffect> CollectShownEffects(const RunItemClass* mergedInto, const AttributeClass::RestView& view);
/// Running effects that the operator started or shaped.
std::vector<EffectsClass*> FindChangedEffects(const RunItemClass* item, Handle list, ChangedEffects which);
/// The effects of an item, or of a new one of a list, as the operator has changed them on stage. Nothing when he did
/// nothing.
std::optional<std::vector<StoredEffect>> CollectChangedEffects(const RunItemClass* item, Handle list,
                                                               ChangedEffects which);

// Effects have no buffer of their own. Those that are made in a session's buffer wait until they go into an item or on
// stage.

/// Held-back copies of the item's effects.
void HoldBackEffectsOf(const RunItemClass& item, SessionState& session);
/// They are still as the item has them, and there are no others.
bool AreHeldBackEffectsOf(const RunItemClass& item);
/// The item gets them.
void RecordHeldBackEffects(RunItemClass& item, HeldBackEffects which);
/// A cue has recorded them, so they no longer count as changes. Such an effect goes with the values that it moves.
void KeepHeldBackEffects();
/// Each comes in with the programmer's values on stage that it moves.
void StartHeldBackEffects(int fadeMs);
/// False when there were none.
bool DropHeldBackEffects();

struct EffectEncoderPageInfo {
    struct Encoder {
        Fx::Id parameter = Fx::None;
        QString name;  ///< empty for an encoder that does nothing
        QString valueText;
    };
    QString name;
    std::array<Encoder, 4> encoders;
};
std::vector<EffectEncoderPageInfo> GetEffectEncoderPages(Handle effect);
/// Turns an encoder of one of those pages; both count from 0.
void AdjustEffectParameter(Handle effect, int page, int encoder, int steps, bool isFine = false);
