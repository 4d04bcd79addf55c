/*
 * Gives the parameters of an effect their values, from its start through later changes up to the
 * text for an encoder. Each parameter is a row with a recorded value, a live one, or both, and the
 * live one hides the recorded one. Changes by hand write the live value and those of a cue or look
 * the recorded one, but both go through Change(), which makes the value usable, asks the effect's
 * type, requests a new layout if needed and starts the fade. KeepChanges() turns live values into
 * recorded ones.
 */
#include <algorithm>

#include "core/EngineState.h"
#include "effects/EffectsClass.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "playback/rooms/MemoryControl.h"

namespace {
using Kind = EffectParameterDescriptor::Kind;

// Parameters are signed 32-bit numbers, so a handle passes through them bit by bit and comes back
// the same.
Handle AsHandle(std::int32_t value) { return Handle(static_cast<std::uint32_t>(value)); }
std::int32_t AsValue(Handle handle) { return static_cast<std::int32_t>(handle.value()); }

/// The elements are laid out by these parameters when they change, not in every step.
bool IsTimingParameter(Fx::Id id) {
    // The ranges rely on the order of the ids in Fx: an id inserted between two of these bounds
    // becomes a timing parameter too.
    return (id >= Fx::Offset && id <= Fx::OffsetMax) || (id >= Fx::Duration && id <= Fx::DurationMax) ||
           (id >= Fx::Pattern && id <= Fx::BlockSize) || (id >= Fx::Release && id <= Fx::ReleaseMax);
}

bool IsShown(const LookPageClass* page) {
    // A page below another one counts only while shadowVisible is set.
    return page != nullptr && !page->systemPage && (!page->parentPage || shadowVisible);
}

Handle DefaultCueList() { return cueListPool->orderedLists.empty() ? Handle() : cueListPool->orderedLists.back(); }

/// Chases are made of memories; groups and palettes have pages too.
Handle DefaultLookPage() {
    const LookPageClass* const memories = MemoryControl::FindPage(0);
    const LookPageClass* const first = memories == nullptr ? lookPagePool->FindFirstPage() : memories;
    return first == nullptr ? Handle() : first->handle;
}

Handle StepCueList(Handle present, int direction) {
    const CueListClass* const list = cueListPool->Find(present);
    if (list == nullptr) return DefaultCueList();
    const Handle next = cueListPool->GetListHandleByIndex(list->index + direction);
    // Where there is no neighbour the present list stays, so stepping doesn't wrap around as it
    // does for pages.
    return next ? next : present;
}

Handle StepLookPage(Handle present, int direction) {
    const LookPageClass* const page = lookPagePool->Find(present);
    if (page == nullptr) return DefaultLookPage();
    const int count = static_cast<int>(lookPagePool->orderedLists.size());
    for (int distance = 1; distance < count; ++distance) {
        // Adding count keeps the sum from going negative, because distance stays below it. With 4
        // pages, a step back from index 0 gives (0 + 4 - 1) % 4 = 3. Pages that aren't shown are
        // skipped, and without another shown one the present page stays.
        const int index = (page->index + count + distance * direction) % count;
        if (IsShown(lookPagePool->GetListByIndex(index))) return lookPagePool->GetListHandleByIndex(index);
    }
    return present;
}

/// A stored value that the effect can run with.
std::int32_t MakeUsable(const EffectParameterDescriptor& descriptor, std::int32_t value) {
    // The list or page may be gone since its handle was stored, and then the default one takes its
    // place. A number equal to the default passes as it is, even if Limit() would alter it.
    switch (descriptor.kind) {
        case Kind::CueList:
            return cueListPool->Find(AsHandle(value)) != nullptr ? value : AsValue(DefaultCueList());
        case Kind::LookPage:
            return lookPagePool->Find(AsHandle(value)) != nullptr ? value : AsValue(DefaultLookPage());
        default:
            return value == descriptor.defaultValue ? value : descriptor.Limit(value);
    }
}

QString NameWithoutSpaces(const RunItemListClass* list) {
    // The name is copied first, because remove() changes the string that it is called on.
    return list == nullptr ? QString() : QString(list->name).remove(' ');
}

QString NumberText(std::int32_t value, QLatin1String unit) {
    // Values are in thousandths. 1500 becomes "1.5s" and 2000 becomes "2s"; other units lose their
    // fraction, so 33300 shows as 33.
    const bool hasTenths = unit == QLatin1String("s") && value % 1000 != 0;
    const QString number = hasTenths ? QString::number(value / 1000.0, 'f', 1) : QString::number(value / 1000);
    return number + (unit == QLatin1String("deg") ? QString(QChar(0xB0)) : QString(unit));
}
}  // namespace

void EffectsClass::PrepareParameters(const EffectsDLLBaseClass& type) {
    // The rows are filled in the order of the descriptors, while lookups use a binary search, so
    // the descriptors have to ascend by id.
    parameters.rows.clear();
    for (const EffectParameterDescriptor& descriptor : type.descriptors) {
        // An effect of the programmer ignores stored values here and begins with the defaults.
        const bool isStored = !IsOfProgrammer() && storedValues.FindKey(descriptor.id) >= 0;
        const std::int32_t value =
            isStored ? static_cast<std::int32_t>(storedValues.ValueByKey(descriptor.id)) : descriptor.defaultValue;
        EffectParameters::Row& row = parameters.rows.emplace_back(descriptor.id);
        (IsOfProgrammer() ? row.live : row.recorded).emplace(MakeUsable(descriptor, value));
    }
}

void EffectsClass::Change(ParameterFade& fade, Fx::Id id, std::int32_t value, std::int32_t fadeMs,
                          std::int32_t delayMs) {
    const EffectsDLLBaseClass& type = *GetType();
    const EffectParameterDescriptor* const descriptor = type.FindDescriptor(id);
    // This comes before the comparison, so that a value beyond the limit counts as no change when
    // the parameter is already at that limit.
    if (descriptor != nullptr) value = MakeUsable(*descriptor, value);
    // The comparison is with the end of a fade, not with its present value. Sending the same
    // target again lets a running fade go on undisturbed.
    if (value == fade.GetEndValue()) return;
    // The type is asked before the fade starts, so during this call the parameter still has its
    // old value. If the type takes the change, no new layout is requested.
    const bool isTaken = type.OnParameterChange(*this, id);
    retimePending |= !isTaken && IsTimingParameter(id);
    // The layout of the elements reads its parameters once, so they can't fade.
    const bool isAtOnce = isTaken || IsTimingParameter(id);
    const bool isNumeric = descriptor != nullptr && descriptor->kind == Kind::Numeric;
    // Options and handles have no values in between, so they switch without a fade, but still
    // after their delay: with 500 ms, the new option holds from then on.
    fade.Start(value, isNumeric && !isAtOnce ? fadeMs : 0, isAtOnce ? 0 : delayMs);
}

void EffectsClass::SetParameter(Fx::Id id, std::int32_t value, std::int32_t fadeMs, std::int32_t delayMs) {
    if (!isRunning) return;
    // A missing row is created with the new value already in it, so Change() then finds nothing
    // left to do.
    EffectParameters::Row& row = parameters.FindOrAdd(id, value);
    // The copy includes a fade that is under way, so the new one starts from what is visible now
    // and doesn't jump.
    if (!row.live) row.live = row.recorded;
    Change(*row.live, id, value, fadeMs, delayMs);
    changed = true;
}

void EffectsClass::SetParameters(std::span<const EffectSetting> settings) {
    for (const auto& [id, value] : settings) SetParameter(id, value);
}

void EffectsClass::SetRecordedParameters(const RowTableClass& values, std::int32_t fadeMs) {
    for (int row = 0; row < values.RowCount(); ++row) {
        const auto id = static_cast<Fx::Id>(values.KeyAt(row));
        const auto found = std::ranges::find(parameters.rows, id, &EffectParameters::Row::id);
        // Rows that have only a live value are skipped. Where both exist, the recorded one changes
        // underneath and the live one still hides it.
        if (found == parameters.rows.end() || !found->recorded) continue;
        Change(*found->recorded, id, static_cast<std::int32_t>(values.ValueByKey(values.KeyAt(row))), fadeMs, 0);
    }
}

void EffectsClass::ApplySimpleDefaults() {
    // These go in as live values, so they need a running effect and count as changes until
    // KeepChanges().
    if (const EffectsDLLBaseClass* const type = GetType()) SetParameters(type->simpleDefaults);
}

void EffectsClass::KeepChanges() {
    for (EffectParameters::Row& row : parameters.rows) {
        // The live value has to be emptied as it moves, or it would go on hiding what is recorded
        // later. A fade that is under way moves along with it.
        if (row.live) row.recorded = std::exchange(row.live, std::nullopt);
    }
    changed = false;
}

void EffectsClass::Follow(const StoredEffect& recorded) {
    fixtureText = recorded.fixtureText;
    storedValues = recorded.storedValues;
    // The stored data is renewed in any case; only a running effect of a look also follows it on
    // stage.
    if (!isRunning || parentItem.kind() != HandleKind::Look) return;
    std::vector<std::uint32_t> present = ParseFixtures();
    // The binary search below needs them sorted.
    std::ranges::sort(present);
    for (EffectElement& element : elements) {
        // Elements are marked, not removed, so the others keep their index and their offset. One
        // whose fixture is in the list again takes part again.
        element.isLeftOut = !std::ranges::binary_search(present, element.fixture);
        if (element.isLeftOut) LeaveCarriersOn(element);
    }
    // This has to come before the recorded values are set. Live values would hide them, and rows
    // without a recorded value would be passed over.
    KeepChanges();
    SetRecordedParameters(storedValues, 0);
}

bool EffectsClass::IsLaidOutBy(const RowTableClass& values) const {
    return std::ranges::none_of(parameters.rows, [&](const EffectParameters::Row& row) {
        // A parameter that the table lacks is no difference. End values are compared, so a change
        // still waiting for its delay counts as made.
        return IsTimingParameter(row.id) && values.FindKey(row.id) >= 0 &&
               static_cast<std::int32_t>(values.ValueByKey(row.id)) != row.present().GetEndValue();
    });
}

StoredEffect EffectsClass::WithPresentValues() const {
    StoredEffect stored = *this;
    for (const EffectParameters::Row& row : parameters.rows) {
        // The end value is taken, so a recording made halfway through a fade from 20000 to 50000
        // stores 50000.
        stored.storedValues.SetKey(row.id, {static_cast<RowTableClass::Cell>(row.present().GetEndValue())});
    }
    return stored;
}

bool EffectsClass::IsParameterShown(Fx::Id id) const {
    const EffectsDLLBaseClass* const type = GetType();
    const EffectParameterDescriptor* const descriptor = type == nullptr ? nullptr : type->FindDescriptor(id);
    if (descriptor == nullptr) return false;
    const auto passes = [this](EffectSetting test) {
        // An unused half of a condition passes. A test of a parameter that the effect lacks fails.
        return test.id == Fx::None || parameters.Find(test.id) == test.value;
    };
    const auto holds = [&](const EffectParameterCondition& row) { return passes(row.a) && passes(row.b); };
    // One condition that holds is enough, but both of its tests must pass.
    return descriptor->conditions.empty() || std::ranges::any_of(descriptor->conditions, holds);
}

EffectEncoder EffectsClass::GetEncoder(int page, int encoder) const {
    const EffectsDLLBaseClass* const type = GetType();
    if (type == nullptr || page < 0 || page >= std::ssize(type->pages)) return {};
    const bool isFixedPage = !type->simpleDefaults.empty();  // a ready-made effect has no choices to follow
    for (const EffectEncoderAssignment& assignment : type->pages[static_cast<std::size_t>(page)].assignments) {
        // Assignments count encoders from 1, the caller from 0. Several may name the same encoder,
        // and the first one shown wins.
        if (assignment.encoder != encoder + 1 || !(isFixedPage || IsParameterShown(assignment.parameter))) continue;
        return {type->FindDescriptor(assignment.parameter), type->FindDescriptor(assignment.alternate)};
    }
    return {};
}

void EffectsClass::AdjustParameterByEncoder(const EffectEncoder& encoder, int steps, bool isFine) {
    const EffectParameterDescriptor* const descriptor = encoder.Choose(isFine);
    const auto present = descriptor == nullptr ? std::nullopt : parameters.Find(descriptor->id);
    if (!present) return;
    // Lists and pages move by one entry per call, however many steps come in.
    const int direction = steps < 0 ? -1 : 1;
    switch (descriptor->kind) {
        case Kind::Options: {
            // The sum is made in 64 bits and then kept within the options: from place 1 of 3, five
            // steps up end at place 2.
            const std::int64_t place = std::int64_t(descriptor->FindOption(*present)) + steps;
            const auto option = std::clamp<std::int64_t>(place, 0, std::ssize(descriptor->options) - 1);
            return SetParameter(descriptor->id, descriptor->options[static_cast<std::size_t>(option)].value);
        }
        case Kind::CueList:
            return SetParameter(descriptor->id, AsValue(StepCueList(AsHandle(*present), direction)));
        case Kind::LookPage:
            return SetParameter(descriptor->id, AsValue(StepLookPage(AsHandle(*present), direction)));
        case Kind::Numeric: {
            // When the fine mode has chosen the alternate parameter instead, that one moves in
            // coarse steps.
            const bool takesFineSteps = isFine && descriptor == encoder.normal;
            const std::int64_t step = takesFineSteps ? descriptor->range.fineStep : descriptor->range.coarseStep;
            // The step starts from the value of this tick, also during a fade. With a step of
            // 1000, three steps down from 50000 give 47000.
            return SetParameter(descriptor->id, descriptor->Limit(*present + steps * step));
        }
    }
}

QString EffectsClass::GetParameterValueText(const EffectParameterDescriptor* descriptor,
                                            std::optional<std::int32_t> value) const {
    // A caller can pass a value to get its text without setting it; otherwise the present one is
    // used.
    if (descriptor != nullptr && !value) value = parameters.Find(descriptor->id);
    if (descriptor == nullptr || !value) return {};
    switch (descriptor->kind) {
        case Kind::Options:
            return descriptor->options[static_cast<std::size_t>(descriptor->FindOption(*value))].name;
        case Kind::CueList:
            return NameWithoutSpaces(cueListPool->Find(AsHandle(*value)));
        case Kind::LookPage:
            return NameWithoutSpaces(lookPagePool->Find(AsHandle(*value)));
        case Kind::Numeric:
            return NumberText(*value, QLatin1String(descriptor->range.unit));
    }
    return {};
}
