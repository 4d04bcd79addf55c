/*
 * Carries out the operator's commands on the values of the selected fixtures, in the session's
 * output buffer. Nearly all of them go through ForEachTarget, which finds the attributes, calls
 * the command's own step for each and notes the change for later clearing. ChangeTargets adds a
 * rule for commands that give values: partners of a named attribute are only held where they are.
 * RecallValues has a loop of its own, since it can also reach unselected fixtures, and so it does
 * its noting and clearing itself.
 */
#include "values/ValueCommands.h"

#include <algorithm>
#include <array>
#include <set>

#include "core/ColorModel.h"
#include "core/ShowModified.h"
#include "values/BufferValue.h"
#include "values/ColorMixing.h"
#include "values/CueListState.h"
#include "values/FadeClass.h"
#include "values/FixtureClass.h"
#include "values/RecordedItems.h"
#include "values/SessionState.h"

namespace {
// Pan and tilt form one group, the colour components another. A command that names one of a group
// visits the others too, so that the programmer holds the whole place or colour.
bool IsSetTogether(std::uint32_t a, std::uint32_t b) {
    return a == b || (IsPositionComponent(a) && IsPositionComponent(b)) || (IsColorComponent(a) && IsColorComponent(b));
}

/// The command is for this very attribute, which isn't only held together with one that it names.
bool Names(const ValueTarget& target, const AttributeClass& attribute) {
    // An attributeId of 0 means that the command goes by families, and then each attribute visited
    // counts as named.
    return target.attributeId == 0 || target.attributeId == attribute.GetAttributeIndex();
}

/// Visits the attributes that a command is for. The one that names the colour model follows the colour by itself.
template <class Visit>
void ForEachTarget(SessionState& session, const ValueTarget& target, Visit&& visit) {
    // Dropped before any fixture is looked at, so that the next clear doesn't bring back values
    // older than this command, even one that finds no target.
    session.pendingRestore.Clear();
    const Handle buffer = session.GetOutputBuffer();
    for (const FixtureClass* fixture : fixturePool->fixtures()) {
        // A fixture without the named attribute is passed over whole. Otherwise a command for tilt
        // would also take the pan of a fixture that has no tilt.
        const bool isMeant = target.attributeId == 0 || fixture->GetAttribute(target.attributeId) != nullptr;
        if (!isMeant || !fixture->TestSelectFlags(buffer, ValueFlag::Selected)) continue;
        for (AttributeClass* attribute : fixture->attributes) {
            const std::uint32_t id = attribute->GetAttributeIndex();
            const bool isWanted = target.attributeId == 0 ? (attribute->family & target.families) != 0
                                                          : IsSetTogether(target.attributeId, id);
            if (!isWanted || id == colorModelId) continue;
            visit(*attribute);
            // Partners aren't noted, so that the attribute touched last remains the one that was
            // named. The note is made whether or not the visit set anything.
            if (!Names(target, *attribute)) continue;
            session.NoteChange(attribute->handle, target.attributeId == 0 ? target.families : attribute->family);
        }
    }
}

/// The same for a command that gives values. Attributes that are only held together with the one it names keep theirs.
template <class Change>
void ChangeTargets(SessionState& session, const ValueTarget& target, Change&& change) {
    ForEachTarget(session, target, [&](AttributeClass& attribute) {
        Names(target, attribute) ? change(attribute) : void(attribute.HoldPresentValue(session.GetOutputBuffer()));
    });
}

/// White in the model of a colour's present value.
std::int32_t HomeOfColor(std::uint32_t component, std::int32_t present) {
    constexpr std::int32_t white[][3] = {
        {0x100000, 0x100000, 0x100000}, {0x100000, 0x100000, 0x100000}, {0x2186A0, 0x2186A0, 0x2186A0},
        {0x300000, 0x300000, 0x3186A0}, {0x40C350, 0x400000, 0x4186A0}, {0x500000, 0x500000, 0x5186A0},
        {0x60C350, 0x600000, 0x6186A0},
    };
    // The row is the model in the bits from 20 up, the column the component: with model 2 each
    // component becomes 0x2186A0, which is 100000 below the model bits. Model 0 goes home as model
    // 1, and a model beyond the table takes the last row. The component must be a colour's, or the
    // column lies outside the row.
    const int model = std::min((present & colorModelMask) >> 20, static_cast<int>(std::size(white)) - 1);
    return white[model][component - firstColorId];
}

/// What the operator works on, for an attribute: the item that was loaded or, on stage, the cue that its list plays.
Handle FindItemAtWork(SessionState& session, const AttributeClass& attribute) {
    const Handle picked = session.GetProgrammer().pickedItem;
    // A loaded item comes first. In Blind the lists on stage don't count, so without a loaded item
    // the handle returned is empty.
    if (picked || session.IsBlind() || attribute.chosenFade == nullptr) return picked;
    const CueListState* const list = attribute.chosenFade->cueList;
    return list == nullptr ? Handle() : list->currentCue;
}
}  // namespace

// Replaces values by what would be there without the item at work. If a cue takes an intensity
// from 40 to 80, the value before it is 40, and 40 goes into the programmer. Partners of a named
// attribute are knocked out with it and not just held, since this goes through ForEachTarget
// directly.
void KnockOutValues(SessionState& session, const ValueTarget& target, const ValueTimes& times) {
    ForEachTarget(session, target, [&](AttributeClass& attribute) {
        const Handle item = FindItemAtWork(session, attribute);
        std::int32_t value = attribute.defaultValue;
        if (item.kind() == HandleKind::Look && !session.IsBlind()) value = attribute.secondValue;
        if (item.kind() == HandleKind::Cue) {
            const std::optional<std::int32_t> before = recordedItems->GetValueBefore(item, attribute);
            // The list had no value before this cue, so there is nothing to go back to and the
            // attribute stays as it is.
            if (!before) return;
            value = *before;
        }
        FadeClass& manual = attribute.SetManualValue(session.GetOutputBuffer(), value, times);
        // A cue into which nothing tracks needs the value itself.
        if (!recordedItems->IsBlockCue(item)) manual.state |= ValueFlag::Captured;
    });
}

void SetValuesHome(SessionState& session, const ValueTarget& target, const ValueTimes& times) {
    const Handle buffer = session.GetOutputBuffer();
    ChangeTargets(session, target, [&](AttributeClass& attribute) {
        const std::uint32_t id = attribute.GetAttributeIndex();
        const bool isColor = IsColorComponent(id);
        // The default isn't used for colours: white is given in the model that the component has
        // now, so that the three still fit together. Each component reads its own value before it
        // is replaced.
        attribute.SetManualValue(
            buffer, isColor ? HomeOfColor(id, attribute.GetCurrentValue(buffer)) : attribute.defaultValue, times);
    });
}

void AssignTimingPart(SessionState& session, const ValueTarget& target, int part) {
    constexpr int lastPart = 27;
    ForEachTarget(session, target, [&](AttributeClass& attribute) {
        FadeClass& manual = attribute.HoldPresentValue(session.GetOutputBuffer());
        // Clamped before it is narrowed to eight bits: -1 becomes 0 and 256 becomes 27, where the
        // cast alone would make it 0.
        manual.timingPart = static_cast<std::uint8_t>(std::clamp(part, 0, lastPart));
    });
}

/// The value as another attribute has it; of a colour that is one component, which must fit the others.
static std::int32_t FindValueLike(const AttributeClass& attribute, const AttributeClass& model, Handle buffer) {
    const std::int32_t value = model.GetCurrentValue(buffer);
    const ColorAttributes mix = GetColorAttributes(*model.fixture);
    // The exclusive or keeps the bits that differ, and the mask those of the model; zero means
    // that both speak the same model and the number can be copied.
    const bool isSameModel = ((value ^ attribute.GetCurrentValue(buffer)) & colorModelMask) == 0;
    if (!IsColorComponent(attribute.GetAttributeIndex()) || !mix || isSameModel) return value;
    // One component can't be converted alone, so the model's whole colour goes through RGB, and
    // the component wanted is taken from it in the attribute's own terms. If that gives nothing,
    // the plain value is used.
    const ColorTriple color = {mix.a->GetCurrentValue(buffer), mix.b->GetCurrentValue(buffer),
                               mix.c->GetCurrentValue(buffer)};
    const auto own = static_cast<ColorModel>(value & colorModelMask);
    return ComponentFromRgb(attribute, buffer, ConvertColorModel(own, ColorModel::Rgb, color)).value_or(value);
}

void SetValuesLike(SessionState& session, const FixtureClass& other, const ValueTarget& target,
                   const ValueTimes& times) {
    const Handle buffer = session.GetOutputBuffer();
    const bool isSingle = target.attributeId != 0;
    // Returns before anything is visited, so values put aside for the next clear survive this
    // case.
    if (isSingle && other.GetAttribute(target.attributeId) == nullptr) return;
    const auto valueFor = [&](const AttributeClass& attribute) -> std::optional<std::int32_t> {
        const AttributeClass* const model = other.GetAttribute(attribute.GetAttributeIndex());
        if (model == nullptr) return {};
        // By families, components are copied as they are, model bits included; only a single
        // component has to be fitted to colours that stay.
        return isSingle ? FindValueLike(attribute, *model, buffer) : model->GetCurrentValue(buffer);
    };
    // A colour or place of which a part differs is taken whole. Else the part that is the same could go on following
    // the fixture's own palette.
    std::set<Handle> changed;
    // Only a key for the group. The fixture needn't have the first component for it to work.
    const auto wholeOf = [](const AttributeClass& attribute) {
        const std::uint32_t id = attribute.GetAttributeIndex();
        const std::uint32_t first = IsColorComponent(id) ? firstColorId : IsPositionComponent(id) ? panId : id;
        return Handle::Attribute(first, attribute.handle.fixtureNumber());
    };
    // A pass that only compares. It must end before values are set, as a later part can decide
    // about an earlier one: if pan is equal and tilt differs, both are set in the second pass. The
    // other fixture, if selected itself, equals itself and is left alone.
    ForEachTarget(session, target, [&](const AttributeClass& attribute) {
        const auto value = Names(target, attribute) ? valueFor(attribute) : std::nullopt;
        if (value && *value != attribute.GetCurrentValue(buffer)) changed.insert(wholeOf(attribute));
    });
    ChangeTargets(session, target, [&](AttributeClass& attribute) {
        const auto value = valueFor(attribute);
        if (value && changed.contains(wholeOf(attribute))) attribute.SetManualValue(buffer, *value, times);
    });
}

void TakeBufferValues(SessionState& session, Handle source, std::uint32_t families) {
    ForEachTarget(session, {families}, [&](AttributeClass& attribute) {
        // What has no value in the source keeps the one it has.
        if (const auto value = attribute.GetBufferValue(source)) {
            attribute.SetManualValue(session.GetOutputBuffer(), value->value);
        }
    });
}

void ProtectValues(SessionState& session, const ValueTarget& target) {
    constexpr std::uint32_t protectedValue = 0x01006002;
    ForEachTarget(session, target, [&](AttributeClass& attribute) {
        // Holding comes first because the mark sits on the manual fade that it returns. Partners
        // are neither held nor marked.
        if (Names(target, attribute)) attribute.HoldPresentValue(session.GetOutputBuffer()).markValue = protectedValue;
    });
}

void FlipPositions(SessionState& session) {
    constexpr std::int32_t halfTurn = 180000;
    const Handle buffer = session.GetOutputBuffer();
    ForEachTarget(session, {positionFamily}, [buffer](AttributeClass& attribute) {
        const std::int32_t present = attribute.GetCurrentValue(buffer);
        const std::uint32_t id = attribute.GetAttributeIndex();
        // Half a turn of pan with tilt mirrored points the beam the same way from the other side.
        // Subtracting above 0 and adding otherwise keeps pan near the middle: 90000 becomes
        // -90000, and 0 becomes 180000.
        if (id == panId) attribute.SetManualValue(buffer, present > 0 ? present - halfTurn : present + halfTurn);
        if (id == tiltId) attribute.SetManualValue(buffer, -present);
    });
}

// --- Parking ---

void ParkValues(SessionState& session, const ValueTarget& target) {
    std::vector<FixtureClass*> parked;
    ForEachTarget(session, target, [&](AttributeClass& attribute) {
        if (!Names(target, attribute)) return;
        // What the stage shows is read before the manual value is released, as the release may
        // change it.
        attribute.GetOptionRecord()->Park(attribute.*StageThatShows(attribute));
        attribute.ReleaseManualValue(liveBuffer, 0, 0, false);
        attributePool->AddToActiveList(attribute);
        parked.push_back(attribute.fixture);
    });
    // Deselected only after the loop, so the selection that ForEachTarget tests stays the same
    // throughout.
    for (FixtureClass* fixture : parked) fixture->Deselect(liveBuffer);
    if (!parked.empty()) SetShowModified(true);
}

void UnparkValues(SessionState& session, const ValueTarget& target) {
    ForEachTarget(session, target, [&](AttributeClass& attribute) {
        if (!Names(target, attribute)) return;
        attribute.GetOptionRecord()->Unpark(attribute.defaultValue);
        attributePool->AddToActiveList(attribute);
        SetShowModified(true);
    });
}

// --- What recording takes ---

void ForceDelta(SessionState& session, const ValueTarget& target) {
    // Holding is all it takes: values that came from playback become manual ones, at the level
    // they have. Partners are held too.
    ForEachTarget(session, target,
                  [&](AttributeClass& attribute) { attribute.HoldPresentValue(session.GetOutputBuffer()); });
}

void RemoveDelta(SessionState& session, const ValueTarget& target) {
    ForEachTarget(session, target, [&](AttributeClass& attribute) {
        FadeClass& manual = attribute.HoldPresentValue(session.GetOutputBuffer());
        // The value stays in the programmer but no longer counts as changed. RecallValues, for
        // one, passes over such values on unselected fixtures.
        manual.state = (manual.state & ~ValueFlag::Changed) | ValueFlag::Stored;
    });
}

// --- Recalling ---

namespace {
/// What a look or cue says of an attribute; a cue with all that tracks into it.
std::optional<std::int32_t> FindRecordedValue(Handle item, const AttributeClass& attribute) {
    // A cue may not set the attribute itself, so its list is asked for the value that stands after
    // it.
    if (item.kind() == HandleKind::Cue) return recordedItems->GetTrackedValue(item, attribute);
    const auto recorded = recordedItems->GetRecorded(item, attribute.handle);
    if (!recorded) return {};
    const std::uint32_t id = attribute.GetAttributeId();
    const bool showsColour = recorded->colour && (IsColorComponent(id) || id == gelId);
    // The item's own handle becomes the value, a reference to the look in place of a number. Each
    // colour component gets the same one, and the colour is worked out from the look later.
    return showsColour ? static_cast<std::int32_t>(item.value()) : recorded->value;
}
}  // namespace

// Puts the values of a look or cue into the programmer and tells whether any was set. Without an
// item in the recall, each fixture takes the one in its selectGroup, and fixtures without one are
// skipped.
bool RecallValues(SessionState& session, const ValueRecall& recall) {
    const Handle buffer = session.GetOutputBuffer();
    bool isAnySet = false;
    for (const FixtureClass* fixture : fixturePool->fixtures()) {
        const bool isSelected = fixture->TestSelectFlags(buffer, ValueFlag::Selected);
        const Handle item = recall.item ? recall.item : Handle(fixture->selectGroup);
        if (!item || (!isSelected && !recall.withUnselected)) continue;
        for (AttributeClass* attribute : fixture->attributes) {
            // Selected fixtures take all that the item records in these families; unselected ones
            // only where the programmer already holds a changed value.
            const bool isWanted = isSelected || attribute->TestManualFadeFlags(buffer, ValueFlag::Changed);
            if (!isWanted || (attribute->family & recall.families) == 0) continue;
            const std::optional<std::int32_t> value = FindRecordedValue(item, *attribute);
            if (!value) continue;
            FadeClass& manual = attribute->SetManualValue(buffer, *value, {session.manualFadeMs});
            // Intensity needs both switches to be linked, so a recall can follow the item in
            // colour and place while its level is a plain number.
            const bool isLinked = recall.isLinked && (recall.isIntensityLinked || !attribute->IsIntensity());
            if (isLinked) {
                // This link is what SelectByValueReference looks for. When the recall isn't
                // linked, only a link to this same item is removed.
                manual.referredItem = item;
            } else if (manual.referredItem == item) {
                manual.referredItem = {};
            }
            session.NoteChange(attribute->handle, attribute->family);
            isAnySet = true;
        }
    }
    // Done here because this loop doesn't go through ForEachTarget; it happens even if nothing was
    // set.
    session.pendingRestore.Clear();
    return isAnySet;
}
