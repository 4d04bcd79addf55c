/*
 * Walks the whole fixture pool and selects or deselects fixtures in one buffer by their intensity,
 * held values, numbers or references. Lit, GoingUp and GoingDown read the intensity through
 * FindIntensity, where a cue list lets only fixtures count whose intensity has a fade of that
 * list. Invert and SelectByValueReference ask recordedItems instead whether the list records the
 * fixture. Captured, Even and Odd take no notice of the cue list.
 */
#include "values/SelectionFilter.h"

#include <algorithm>

#include "values/BufferValue.h"
#include "values/FadeClass.h"
#include "values/FixtureClass.h"
#include "values/Programmer.h"
#include "values/RecordedItems.h"

namespace {
bool IsSelected(const FixtureClass& fixture, Handle buffer) {
    return fixture.TestSelectFlags(buffer, ValueFlag::Selected);
}

/// The intensity as the cue list has it; nothing when it doesn't drive the fixture.
std::optional<AttributeClass::BufferValue> FindIntensity(const FixtureClass& fixture, Handle buffer, Handle cueList) {
    const AttributeClass* const intensity = fixture.GetIntensityAttribute();
    if (intensity == nullptr) return {};
    // The buffer is swapped before the fade is looked up, so that the test for the cue list and
    // the value come from the same place.
    buffer = BufferThatShows(*intensity, buffer);
    const bool isDriven = !cueList || intensity->FindFade(buffer, cueList) != nullptr;
    return isDriven ? intensity->GetBufferValue(buffer) : std::nullopt;
}

void SelectMoving(Handle buffer, std::uint32_t direction, Handle cueList) {
    for (FixtureClass* fixture : fixturePool->fixtures()) {
        const auto value = FindIntensity(*fixture, buffer, cueList);
        // Only adds to the selection: fixtures that don't move that way stay as they were.
        if (value && (value->flags & ValueFlag::Direction) == direction) fixture->Select(buffer);
    }
}

void SelectLit(Handle buffer, Handle cueList) {
    // Counted before the loop, which itself changes the selection. Counted inside it, the first
    // lit fixture would make all later ones look left out.
    const bool isAnySelected = CountFixturesWithSelectFlags(buffer, ValueFlag::Selected) > 0;
    for (FixtureClass* fixture : fixturePool->fixtures()) {
        const auto value = FindIntensity(*fixture, buffer, cueList);
        // A fixture without an intensity value is neither lit nor dark and keeps its state, even
        // when it is selected.
        if (!value || (isAnySelected && !IsSelected(*fixture, buffer))) continue;
        value->value > 0 ? fixture->Select(buffer) : fixture->Deselect(buffer);
    }
}

void InvertSelection(Handle buffer, Handle cueList) {
    for (FixtureClass* fixture : fixturePool->fixtures()) {
        if (cueList && !recordedItems->IsInCueList(cueList, fixture->number())) continue;
        if (IsSelected(*fixture, buffer)) {
            fixture->Deselect(buffer);
        } else if (fixture->HasHeldValue(buffer)) {
            fixture->Select(buffer);
        }
    }
}

void SelectEveryOther(Handle buffer, std::uint32_t remainder) {
    const bool isAnySelected = CountFixturesWithSelectFlags(buffer, ValueFlag::Selected) > 0;
    for (FixtureClass* fixture : fixturePool->fixtures()) {
        const bool isChosen = isAnySelected ? IsSelected(*fixture, buffer) : fixture->HasHeldValue(buffer);
        // Whatever isn't chosen is deselected. With 1 to 4 selected, Even leaves 2 and 4; Odd
        // after that leaves nothing, and the next call starts from the captured fixtures.
        isChosen && fixture->number() % 2 == remainder ? fixture->Select(buffer) : fixture->Deselect(buffer);
    }
}
}  // namespace

void FilterSelection(Handle buffer, SelectionFilter filter, Handle cueList) {
    switch (filter) {
        case SelectionFilter::Lit:
            return SelectLit(buffer, cueList);
        case SelectionFilter::GoingUp:
            return SelectMoving(buffer, ValueFlag::Rising, cueList);
        case SelectionFilter::GoingDown:
            return SelectMoving(buffer, ValueFlag::Falling, cueList);
        case SelectionFilter::Captured:
            for (FixtureClass* fixture : fixturePool->fixtures()) {
                if (fixture->HasHeldValue(buffer)) fixture->Select(buffer);
            }
            return;
        case SelectionFilter::Invert:
            return InvertSelection(buffer, cueList);
        case SelectionFilter::Even:
            return SelectEveryOther(buffer, 0);
        case SelectionFilter::Odd:
            return SelectEveryOther(buffer, 1);
    }
}

void SelectByValueReference(Handle buffer, Handle item, std::uint32_t families, Handle cueList) {
    const auto refers = [&](const AttributeClass* attribute) {
        // The fade is looked up with an empty handle, not with the cue list, which only limits the
        // fixtures.
        const FadeClass* const fade =
            (attribute->family & families) == 0 ? nullptr : attribute->FindFade(buffer, Handle());
        // Compares the link and not the number: a value that RecallValues set without a link
        // doesn't count, even if it is equal.
        return fade != nullptr && fade->referredItem == item;
    };
    for (FixtureClass* fixture : fixturePool->fixtures()) {
        if (cueList && !recordedItems->IsInCueList(cueList, fixture->number())) continue;
        if (std::ranges::any_of(fixture->attributes, refers)) fixture->Select(buffer);
    }
}
