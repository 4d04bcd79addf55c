/*
 * Starts, lists, records and adjusts effects for the programmer and for the items of the show.
 * Recording asks what is really seen: each running effect is reduced to the fixtures that nothing
 * else covers, and parts of one effect that come from several sources are joined again. Effects
 * prepared away from the stage are in the pool's running list too, marked isHeldBack; they are
 * left out of what the stage shows until StartHeldBackEffects clears the mark or
 * DropHeldBackEffects stops them. Functions that read the pool's list mostly return copies of
 * stored effects, which cueEffects then writes into an item.
 */
#include "effects/EffectOperations.h"

#include <QStringList>
#include <algorithm>

#include "effects/EffectsClass.h"
#include "effects/types/EffectTypeLibrary.h"
#include "playback/cues/CueListClass.h"
#include "playback/undo/Undo.h"
#include "values/BufferValue.h"
#include "values/CueListState.h"
#include "values/FixtureClass.h"
#include "values/FixtureSelection.h"
#include "values/SessionState.h"

namespace {
// Returns a list of its own, so callers can stop effects while going through it. It counts on each
// handle in runningEffects being found in the pool.
std::vector<EffectsClass*> FindHeldBackEffects() {
    std::vector<EffectsClass*> held;
    if (effectPool == nullptr) return held;
    for (const Handle handle : effectPool->runningEffects) {
        if (EffectsClass* const effect = effectPool->Find(handle); effect->isHeldBack) held.push_back(effect);
    }
    return held;
}

/// The programmer of a buffer has a value of its own in place of the effect.
bool IsTakenByHand(const AttributeClass& attribute, Handle buffer) {
    using enum AttributeData::Layer;
    // Off stage the Held flag decides. On stage a manual fade alone is not enough: the programmer
    // or highlight layer must also be the one that gives the attribute its light.
    if (!IsOnStage(buffer)) return attribute.TestManualFadeFlags(buffer, ValueFlag::Held);
    return attribute.manualFade != nullptr && (attribute.layer == Programmer || attribute.layer == Highlight);
}

/// The effect is one of a cue or look. Once all fades have arrived, the attribute's light comes from elsewhere, or no
/// longer has the effect.
bool IsCovered(const EffectsClass& effect, AttributeClass& attribute, const AttributeClass::RestView& view) {
    const AttributeClass::ValueAtRest rest = attribute.GetValueAtRest(view);
    if (effect.parentItem.kind() == HandleKind::Look) {
        // Looks cross over to each other's colours and positions.
        return attribute.IsIntensity() ? rest.look != effect.parentItem : !rest.look;
    }
    // A look may lie above the cue; the cue's fade is then the one under it. The effect shows if
    // that fade comes from the effect's source and still names this effect at rest.
    const FadeClass* const fade = rest.look ? rest.under : rest.fade;
    return fade == nullptr || fade->movement.parent != effect.source || fade->GetEffectAtRest() != effect.handle;
}

/// An effect of the programmer has lost the value: that was released since, or has got another effect. The first step
/// takes all of them.
bool HasLost(const EffectsClass& effect, const AttributeClass& attribute) {
    const FadeClass* const manual = attribute.FindFade(liveBuffer, manualSource);
    // The value is still carried when the programmer's live fade is not being released and the
    // effect coming in with it is this one.
    const bool isCarried = manual != nullptr && !manual->isReleasing && manual->effectIn != nullptr &&
                           manual->effectIn->movement.item == effect.handle;
    return !isCarried && !effect.startPending;
}

/// The effect without the fixtures on which it is covered. Nothing when none is left.
template <class IsCoveredOn>
std::optional<StoredEffect> WhereItShows(const EffectsClass& effect, const IsCoveredOn& isCoveredOn) {
    // The result has the present values, including changes made by encoder that are not recorded
    // yet.
    StoredEffect stored = effect.WithPresentValues();
    // What steps through items is not tied to its own fixtures, so it is taken whole.
    if (effect.GetType()->StepsThroughItems()) return stored;
    bool isAnyCovered = false;
    bool isAnyLeft = false;
    const QString left = effect.FormatFixturesWhere([&](const FixtureClass& fixture) {
        // One covered attribute is enough to drop the whole fixture: if an effect drives three and
        // one of them is covered, the fixture is left out. An attribute that the fixture lacks
        // does not count as covered.
        const bool isCovered = std::ranges::any_of(effect.GetDrivenAttributes(), [&](std::uint32_t id) {
            AttributeClass* const attribute = fixture.GetAttribute(id);
            if (attribute == nullptr) return false;
            return effect.IsOfProgrammer() ? HasLost(effect, *attribute) : isCoveredOn(*attribute);
        });
        isAnyCovered |= isCovered;
        isAnyLeft |= !isCovered;
        return !isCovered;
    });
    // When the fixtures were looked at and all are covered, there is no result, whatever the text
    // says. If none was looked at, both flags are false and the text alone decides.
    if ((isAnyCovered && !isAnyLeft) || left.isEmpty()) return {};
    stored.fixtureText = left;
    return stored;
}

/// Where two sources show an effect, each on some of its lights, it is one again in the item. False for another one.
bool Join(StoredEffect& effect, const StoredEffect& other) {
    // With the fixture text made equal, the comparison covers everything else. The effects must
    // agree in all of that to be parts of one.
    StoredEffect joined = other;
    joined.fixtureText = effect.fixtureText;
    if (joined != effect) return false;
    std::vector<std::uint32_t> places = ParseFixtureNumbers(effect.fixtureText);
    const std::vector<std::uint32_t> others = ParseFixtureNumbers(other.fixtureText);
    if (places.size() != others.size()) return false;
    // Both lists keep empty places, so the order of the lights survives. 1, empty, 3 and empty, 2,
    // 3 become 1, 2, 3. Different numbers in the same place, such as 1 and 2, mean different
    // effects, and the caller's effect stays unchanged.
    for (std::size_t i = 0; i < places.size(); ++i) {
        if (places[i] == emptyPlace) places[i] = others[i];
        if (others[i] != emptyPlace && others[i] != places[i]) return false;
    }
    effect.fixtureText = FormatFixtureNumbers(places);
    return true;
}

/// The effect has no end of its own, its lights can do it, and its cue has arrived on stage.
bool ShouldRun(const EffectsClass& effect) {
    // An effect whose parent is not a cue in a list gets false here. An empty activeCues means
    // that the fades are over, and the current cue must be the effect's own.
    const CueListClass* const list = GetCueListOfCue(effect.parentItem);
    return list != nullptr && !list->run.isReleased && list->run.activeCues.empty() &&
           list->GetItemHandle(list->GetCurrentIndex()) == effect.parentItem &&
           cueEffects->GetReach(effect.handle).tracks && !IsAtRest(effect);
}

/// The programmer holds some of what the effect moves. One that presses buttons needs no values.
bool HasHeldValues(const EffectsClass& effect, Handle buffer) {
    const std::vector<std::uint32_t> fixtures = effect.ParseFixtures();
    // One held attribute on one fixture is enough. An effect without fixtures passes without any.
    return fixtures.empty() || std::ranges::any_of(fixtures, [&](std::uint32_t number) {
               return std::ranges::any_of(effect.GetDrivenAttributes(), [&](std::uint32_t id) {
                   const AttributeClass* const attribute = fixturePool->GetFixtureAttribute(number, id);
                   return attribute != nullptr && attribute->TestManualFadeFlags(buffer, ValueFlag::Held);
               });
           });
}

/// Blind, an effect needs values of the programmer to work on. On stage it takes them itself with its first step.
void HoldValuesOf(const EffectsClass& effect, SessionState& session) {
    const Handle buffer = session.GetOutputBuffer();
    for (const std::uint32_t number : effect.ParseFixtures()) {
        for (const std::uint32_t id : effect.GetDrivenAttributes()) {
            AttributeClass* const attribute = fixturePool->GetFixtureAttribute(number, id);
            if (attribute == nullptr) continue;
            // A value that came from a palette keeps following it. Behind the pin it may be only what the stage shows.
            const FadeClass* const loaded = attribute->FindFade(buffer, manualSource);
            // The palette link may stay only if this buffer is also the one that shows the
            // attribute; in other cases the value is captured anew.
            const bool followsPalette = loaded != nullptr && loaded->referredItem;
            if (followsPalette && BufferThatShows(*attribute, buffer) == buffer) continue;
            attribute->CaptureValue(buffer, true, &session, false);
        }
    }
}
}  // namespace

QString FormatFixtures(std::span<FixtureClass* const> fixtures) {
    std::vector<std::uint32_t> numbers;
    // The numbers keep the order of the fixtures, which is also the order in which they stand in
    // the effect.
    std::ranges::transform(fixtures, std::back_inserter(numbers), &FixtureClass::number);
    return FormatFixtureNumbers(numbers);
}

Handle StartEffectOnSelection(SessionState& session, EffectType type, std::uint32_t attributeId) {
    if (effectPool == nullptr) return {};
    const QString fixtures = FormatFixtures(GetSelectedFixtures(session.GetOutputBuffer()));
    // Without a selection only a BumpChase can start, as it needs no lights.
    if (fixtures.isEmpty() && type != EffectType::BumpChase) return {};
    EffectsClass* const effect =
        CreateProgrammerEffect(session, {.type = type, .attributeId = attributeId, .fixtureText = fixtures});
    if (effect == nullptr) return {};
    effect->ApplySimpleDefaults();
    // Away from the stage the effect only waits, and the values it works on are captured now,
    // since no step on stage will take them.
    effect->isHeldBack = !IsOnStage(session.GetOutputBuffer());
    if (effect->isHeldBack) HoldValuesOf(*effect, session);
    return effect->handle;
}

std::vector<EffectPresetText> ListEffectPresets(std::uint32_t groups) {
    using enum EffectType;
    std::vector<EffectPresetText> presets;
    for (const EffectType type : {WaveFunction, LinearFunction, ColorEffects, Position, Bling, Chase, BumpChase}) {
        // Each type numbers its presets from 0, and the first index without one ends its turn. The
        // list therefore follows the order of the types above, and then each type's own order.
        for (int index = 0; const auto preset = FindEffectType(type)->GetPreset(index, groups); ++index) {
            presets.push_back(*preset);
        }
    }
    return presets;
}

Handle StartEffectPreset(SessionState& session, const EffectPresetText& preset) {
    const QStringList numbers = preset.text.split(EffectPresetText::endOfNumber, Qt::SkipEmptyParts);
    const EffectsDLLBaseClass* const type = FindEffectType(EffectType{numbers.value(0).toUInt()});
    if (effectPool == nullptr || type == nullptr) return {};
    std::vector<EffectSetting> settings;
    // The first number is the type, then come pairs of parameter and value. Five numbers give two
    // settings, with i at 1 and 3. With four, the last one has no partner and is ignored, because
    // i + 1 would reach the size.
    for (qsizetype i = 1; i + 1 < numbers.size(); i += 2) {
        settings.push_back({static_cast<Fx::Id>(numbers[i].toInt()), numbers[i + 1].toInt()});
    }
    QString fixtures = FormatFixtures(GetSelectedFixtures(session.GetOutputBuffer()));
    if (fixtures.isEmpty() && !type->StepsThroughItems()) return {};
    // A Chase without a selection runs over all fixtures of the show. Other types that step
    // through items start with none.
    if (fixtures.isEmpty() && type->typeId == EffectType::Chase) fixtures = FormatFixtures(fixturePool->fixtures());
    // A type that drives no attributes of its own gets intensity; otherwise the first one it
    // drives is used.
    const std::uint32_t attribute = type->drivenAttributes.empty() ? intensityId : type->drivenAttributes.front();
    return CreateProgrammerEffect(session, {type->typeId, attribute, fixtures, settings})->handle;
}

void StopEffect(Handle effect) {
    if (effectPool != nullptr && effect) effectPool->StopRunningEffect(effect);
}

QString RunningEffectInfo::Describe() const {
    QStringList parts{typeName, fixtureText, QString::number(size) + "%", owner};
    // Empty parts are taken out before joining, so an effect without an owner does not end in a
    // stray blank. The size always has its percent sign and stays.
    parts.removeAll(QString());
    return parts.join(' ');
}

bool IsAnyEffectChanged() {
    return effectPool != nullptr && std::ranges::any_of(effectPool->runningEffects, [](Handle handle) {
               const EffectsClass* const effect = FindRunningEffect(handle);
               return effect != nullptr && effect->changed && !effect->isHeldBack;
           });
}

std::vector<RunningEffectInfo> ListRunningEffects(std::uint32_t families, bool isHeldBack) {
    std::vector<RunningEffectInfo> list;
    if (effectPool == nullptr) return list;
    const auto isWanted = [families](std::uint32_t id) { return (AttributeFamilyOfId(id) & families) != 0; };
    for (const Handle handle : effectPool->runningEffects) {
        const EffectsClass* const effect = FindRunningEffect(handle);
        if (effect == nullptr || effect->isHeldBack != isHeldBack) continue;
        // An effect that drives no attributes matches no family and so is not listed, whatever the
        // mask.
        if (std::ranges::none_of(effect->GetDrivenAttributes(), isWanted)) continue;
        // The size is in Scale or in High, depending on the parameter Size. Both are in
        // thousandths of a percent, so 50000 is listed as 50.
        const bool isScaled = effect->parameters[Fx::Size] == Fx::Scale;
        list.push_back({handle, effect->GetTypeName(), NameOfRunItem(effect->playedBy), effect->GetShownFixtures(),
                        effect->parameters[isScaled ? Fx::Scale : Fx::High] / 1000});
    }
    return list;
}

// At rest means that the effect names attributes but none of them is in the show now. A single one
// that exists is enough for false, and so is an effect that moves nothing.
bool IsAtRest(const EffectsClass& effect) {
    const std::vector<Handle> moved = effect.CollectMovedAttributes();
    return !moved.empty() &&
           std::ranges::none_of(moved, [](Handle attribute) { return attributePool->Find(attribute) != nullptr; });
}

// Gathers what is to be recorded as seen in the given view. Effects of mergedInto that do not run
// come first, then the running ones, so what is on stage comes later in the list and wins.
std::vector<StoredEffect> CollectShownEffects(const RunItemClass* mergedInto, const AttributeClass::RestView& view) {
    if (effectPool == nullptr) return {};
    std::vector<const EffectsClass*> running;
    for (const Handle handle : effectPool->runningEffects) {
        const EffectsClass* const effect = FindRunningEffect(handle);
        if (effect == nullptr || effect->isHeldBack) continue;
        // Effects of the programmer belong to the stage and are left out of a view of any other
        // buffer. Those of looks are left out unless the view includes looks.
        const bool isHidden = effect->IsOfProgrammer()
                                  ? !IsOnStage(view.buffer)
                                  : !view.withLooks && effect->parentItem.kind() == HandleKind::Look;
        if (!isHidden) running.push_back(effect);
    }
    std::vector<StoredEffect> shown;
    for (int row = 0; mergedInto != nullptr && row < mergedInto->effects.RowCount(); ++row) {
        const EffectsClass* const own = effectPool->FindInUse(Handle(mergedInto->effects.KeyAt(row)));
        const auto isLikeOwn = [own](const EffectsClass* effect) { return AreAlike(*own, *effect); };
        // An own effect that does not run is kept if there is a reason for it, such as an end of
        // its own or a cue that is not current. One that should be running has been stopped, so it
        // is left out.
        if (own != nullptr && std::ranges::none_of(running, isLikeOwn) && !ShouldRun(*own)) shown.push_back(*own);
    }
    for (const EffectsClass* effect : running) {
        std::optional<StoredEffect> stored =
            WhereItShows(*effect, [&](AttributeClass& attribute) { return IsCovered(*effect, attribute, view); });
        if (!stored) continue;
        if (!effect->GetType()->StepsThroughItems()) {
            // An earlier entry like this one is replaced. Join also extends the stored effect by
            // the lights of the entry it removes, so the condition has a side effect and the
            // result is added only afterwards.
            std::erase_if(shown, [&](const StoredEffect& earlier) {
                return AreAlike(earlier, *stored) || Join(*stored, earlier);
            });
        }
        shown.push_back(std::move(*stored));
    }
    return shown;
}

std::vector<EffectsClass*> FindChangedEffects(const RunItemClass* item, Handle list, ChangedEffects which) {
    std::vector<EffectsClass*> changed;
    if (effectPool == nullptr) return changed;
    for (const Handle handle : effectPool->runningEffects) {
        EffectsClass* const effect = FindRunningEffect(handle);
        if (effect == nullptr || effect->isHeldBack || !effect->changed) continue;
        const RunItemClass* const player = FindRunItem(effect->playedBy);
        // The test of item matters: without it, an effect without a player would match a missing
        // item, as both are null.
        const bool isOwn = item != nullptr && player == item;
        // Changed effects of the programmer belong to no item yet, so they are taken unless just
        // the item's own are asked for.
        const bool isNew = effect->IsOfProgrammer() && which != ChangedEffects::Own;
        const bool isOfList = which == ChangedEffects::OfList && player != nullptr && player->parentHandle == list;
        if (isOwn || isNew || isOfList) changed.push_back(effect);
    }
    return changed;
}

// No value means that nothing has changed; an empty list means that the item has lost all its
// effects. Callers must tell the two apart.
std::optional<std::vector<StoredEffect>> CollectChangedEffects(const RunItemClass* item, Handle list,
                                                               ChangedEffects which) {
    if (effectPool == nullptr) return {};
    std::vector<StoredEffect> effects;
    bool isChanged = false;
    const auto findRunning = [](const StoredEffect& own) -> const EffectsClass* {
        for (const Handle handle : effectPool->runningEffects) {
            const EffectsClass* const effect = FindRunningEffect(handle);
            if (effect != nullptr && !effect->isHeldBack && AreAlike(own, *effect)) return effect;
        }
        return nullptr;
    };
    // What an item has taken already is no change.
    const auto isTaken = [](const AttributeClass& attribute) {
        // A value already marked as Stored is left out, or the same recording would count as a
        // change a second time.
        return IsTakenByHand(attribute, liveBuffer) && !attribute.TestManualFadeFlags(liveBuffer, ValueFlag::Stored);
    };
    for (int row = 0; item != nullptr && row < item->effects.RowCount(); ++row) {
        const EffectsClass* const own = effectPool->FindInUse(Handle(item->effects.KeyAt(row)));
        if (own == nullptr) continue;
        const EffectsClass* const running = findRunning(*own);
        // Stopped by the operator, or with lights that he has given a value of their own.
        std::optional<StoredEffect> left = *own;
        if (running == nullptr && ShouldRun(*own)) left.reset();
        // Only the fixture text is taken over from what still shows. The item's recorded values
        // stay, and changed ones come in through the loop over FindChangedEffects below. If no
        // light is left, the effect goes.
        if (running != nullptr && !running->IsOfProgrammer()) {
            const std::optional<StoredEffect> shown = WhereItShows(*own, isTaken);
            shown ? void(left->fixtureText = shown->fixtureText) : left.reset();
        }
        isChanged |= !left || left->fixtureText != own->fixtureText;
        if (left) effects.push_back(*left);
    }
    for (const EffectsClass* effect : FindChangedEffects(item, list, which)) {
        const std::optional<StoredEffect> shown = WhereItShows(*effect, isTaken);
        if (!shown) continue;
        const StoredEffect& present = *shown;
        if (!effect->GetType()->StepsThroughItems()) {
            // The changed effect takes the place of the own one it is like, so the item does not
            // get both. Those that step through items are added without replacing any.
            std::erase_if(effects, [&](const StoredEffect& own) { return AreAlike(own, present); });
        }
        effects.push_back(present);
        isChanged = true;
    }
    return isChanged ? std::optional(effects) : std::nullopt;
}

// --- Away from the stage ---

void HoldBackEffectsOf(const RunItemClass& item, SessionState& session) {
    for (const StoredEffect& stored : cueEffects->GetEffects(item)) {
        // The copy is marked right after it is made, so the functions that leave out held back
        // effects do not count it as one on stage.
        if (EffectsClass* const copy = CopyIntoProgrammer(session, stored)) copy->isHeldBack = true;
    }
}

bool AreHeldBackEffectsOf(const RunItemClass& item) {
    // The order does not matter, but the number does: two equal effects need two partners. The
    // held back ones are compared by their present values, so a turned encoder makes the result
    // false.
    return std::ranges::is_permutation(FindHeldBackEffects(), cueEffects->GetEffects(item), {},
                                       &EffectsClass::WithPresentValues);
}

void RecordHeldBackEffects(RunItemClass& item, HeldBackEffects which) {
    std::vector<EffectsClass*> held = FindHeldBackEffects();
    std::vector<StoredEffect> effects;
    // InPlaceOfOwn starts from an empty list, so even with nothing held back the item's own
    // effects are replaced. The other modes add to the own effects and leave the item untouched
    // when no held back one qualifies.
    if (which != HeldBackEffects::InPlaceOfOwn) {
        effects = cueEffects->GetEffects(item);
        std::erase_if(held, [which](const EffectsClass* effect) {
            // A changed effect is kept in either mode. An unchanged one stays only if the mode is
            // not Changed and the programmer still holds some of its values.
            return !effect->changed && (which == HeldBackEffects::Changed ||
                                        !HasHeldValues(*effect, consoleSessionState->GetOutputBuffer()));
        });
        if (held.empty()) return;
    }
    std::erase_if(effects, [&](const StoredEffect& own) {
        return std::ranges::any_of(held, [&](const EffectsClass* effect) { return AreAlike(own, *effect); });
    });
    for (const EffectsClass* effect : held) effects.push_back(effect->WithPresentValues());
    // False, because this recording happens away from the stage: a running surplus effect is not
    // dropped and nothing new is started.
    cueEffects->SetEffects(item, effects, false);
    if (CueClass* const cue = cuePool->Find(item.handle)) cue->SetChangedFlags();
}

void KeepHeldBackEffects() {
    for (EffectsClass* const effect : FindHeldBackEffects()) {
        // The state before has to be saved first, as KeepChanges then makes the present values the
        // recorded ones.
        if (effect->changed) SaveChange(effect->handle);
        effect->KeepChanges();
    }
}

// Brings the held back effects on stage. The programmer's values must be in the live buffer by
// now, since both the test and the fades look there.
void StartHeldBackEffects(int fadeMs) {
    for (EffectsClass* effect : FindHeldBackEffects()) {
        // An unchanged effect that has lost all its values has nothing left to work on, so it is
        // stopped instead of started.
        if (!effect->changed && !HasHeldValues(*effect, liveBuffer)) {
            StopEffect(effect->handle);
            continue;
        }
        effect->isHeldBack = false;
        for (const std::uint32_t number : effect->ParseFixtures()) {
            for (const std::uint32_t id : effect->GetDrivenAttributes()) {
                AttributeClass* const attribute = fixturePool->GetFixtureAttribute(number, id);
                FadeClass* const manual =
                    attribute == nullptr ? nullptr : attribute->FindFade(liveBuffer, manualSource);
                // Values that the programmer does not hold are skipped, so starting the effect
                // does not take hold of further attributes.
                if (manual == nullptr || (manual->state & ValueFlag::Held) == 0) continue;
                // Both are read before Start, which sets the fade up anew. A reference gives its
                // displayed value as the target, other fades their end value. The Stored flag is
                // put back afterwards, so a value that an item has taken does not look like a new
                // change.
                const bool isReference = bool(manual->referredItem);
                const std::uint32_t stored = manual->state & ValueFlag::Stored;
                manual->Start({.item = manualSource,
                               .endValue = isReference ? manual->GetDisplayValue() : manual->GetEndValue(),
                               .fadeMs = fadeMs,
                               .effect = effect->handle});
                manual->state |= stored;
            }
        }
    }
}

bool DropHeldBackEffects() {
    const std::vector<EffectsClass*> held = FindHeldBackEffects();
    // Works through a copy of the list, as stopping may change the pool's own. The result tells
    // whether there was anything to drop.
    for (const EffectsClass* effect : held) StopEffect(effect->handle);
    return !held.empty();
}

// --- The encoders ---

std::vector<EffectEncoderPageInfo> GetEffectEncoderPages(Handle handle) {
    std::vector<EffectEncoderPageInfo> pages;
    const EffectsClass* const effect = FindRunningEffect(handle);
    if (effect == nullptr) return pages;
    for (const EffectEncoderPage& page : effect->GetType()->pages) {
        EffectEncoderPageInfo info{page.name, {}};
        for (int index = 0; EffectEncoderPageInfo::Encoder & encoder : info.encoders) {
            // A page is added to the list only once it is complete, so the size of the list is the
            // number of the page being filled.
            const EffectParameterDescriptor* const shown = effect->GetEncoder(int(pages.size()), index++).normal;
            // An encoder without a parameter keeps its empty entry, so the others stay in their
            // positions.
            if (shown != nullptr) encoder = {shown->id, shown->name, effect->GetParameterValueText(shown)};
        }
        pages.push_back(std::move(info));
    }
    return pages;
}

void AdjustEffectParameter(Handle handle, int page, int encoder, int steps, bool isFine) {
    // An effect that no longer runs is ignored, so an encoder turned just after its end has no
    // effect.
    if (EffectsClass* const effect = FindRunningEffect(handle)) {
        effect->AdjustParameterByEncoder(effect->GetEncoder(page, encoder), steps, isFine);
    }
}
