/*
 * Each recorded value becomes a manual fade in the given buffer, and the state flags tell what the
 * programmer makes of it. ApplyToProgrammer can scale intensities and marks what it sets as
 * selected. LoadIntoProgrammer tells a session's blind buffer from the live one, and only for the
 * latter adds effects and a message.
 */
#include "core/Level.h"
#include "core/MessageLogClass.h"
#include "core/NumberText.h"
#include "playback/ValueFilter.h"
#include "playback/cues/CueEffects.h"
#include "playback/looks/LookPageClass.h"
#include "values/AttributeRows.h"
#include "values/FadeClass.h"
#include "values/FixtureClass.h"
#include "values/SessionState.h"

// How cues and looks put what they record back into a programmer, by level or as it is. Whole cues do it with what
// tracks into them; see CueEditing.cpp.

namespace {
// Hands over the values as recorded, so they may still be references to other items.
template <class Visit>
void ForEachAttribute(const RowTableClass& values, const ValueFilter& filter, const Visit& visit) {
    ForEachAttributeIn(values, [&](AttributeClass& attribute, RowTableClass::Row value) {
        if (!filter.IsFor(attribute)) return;
        visit(attribute, static_cast<std::int32_t>(value[0]));
    });
}

FadeClass& SetByHand(AttributeClass& attribute, Handle buffer, std::int32_t value) {
    FadeClass& manual = attribute.FindOrCreateFade(buffer, manualSource);
    manual.Start({.item = manualSource, .endValue = value});
    return manual;
}
}  // namespace

void RunItemWithAttributesClass::ApplyToProgrammer(Handle buffer, int level, const RowTableClass* fixtures) const {
    ForEachAttribute(values, {fixtures}, [&](AttributeClass& attribute, std::int32_t value) {
        // A reference can't be scaled, so below or above full it is resolved to a number first,
        // and an intensity without one is skipped. At full level the reference itself goes into
        // the programmer, and so do other attributes at any level.
        if (attribute.IsIntensity() && level != fullLevel) {
            const ResolvedValue resolved = attribute.ResolveValueReference(value);
            if (!resolved.isResolved) return;
            value = ScaleByLevel(resolved.value, level);
        }
        SetByHand(attribute, buffer, value).state |= ValueFlag::Selected | ValueFlag::Held | ValueFlag::Changed;
    });
    // One new stamp after the loop stands for all the attributes together.
    if (consoleSessionState != nullptr) NextSequenceNumber(consoleSessionState->selectionStamp);
}

void LookClass::LoadIntoProgrammer(Handle buffer, const LoadOptions& options) const {
    const bool isBlind = buffer.kind() == HandleKind::Session;
    ForEachAttribute(values, {options.fixtures, options.families}, [&](AttributeClass& attribute, std::int32_t value) {
        FadeClass& manual = SetByHand(attribute, buffer, value);
        if (!isBlind || !options.isLookedAt) {
            manual.state |= ValueFlag::Held | ValueFlag::Changed;
            return;
        }
        // Values that are just looked at get neither Held nor Changed, only the mark that they
        // come from a look.
        manual.state |= ValueFlag::FromLook;
        if (!IsColorComponent(attribute.GetAttributeIndex())) return;
        // The components of a colour belong together: once the look sets one, those that already
        // have a manual fade in this buffer are marked too, even if the look doesn't record them.
        // Others get no fade from this.
        for (std::uint32_t id = firstColorId; id <= lastColorId; ++id) {
            const AttributeClass* const component = attribute.fixture->GetAttribute(id);
            FadeClass* const fade = component == nullptr ? nullptr : component->FindFade(buffer, manualSource);
            if (fade != nullptr) fade->state |= ValueFlag::FromLook;
        }
    });
    // A blind buffer gets the values alone; the effects would go to the console's session.
    if (isBlind || consoleSessionState == nullptr) return;
    if ((options.families & withEffects) != 0) {
        for (const RowTableClass::Cell effect : effects.cells())
            cueEffects->LoadIntoProgrammer(Handle(effect), *consoleSessionState);
    }
    const LookPageClass* const page = GetPage();
    if (consoleMessageLog == nullptr || page == nullptr) return;
    consoleMessageLog->PostCueMessage("Load Look ", {number, label, page->name});
}
