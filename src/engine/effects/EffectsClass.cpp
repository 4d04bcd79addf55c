/*
 * Takes an effect from its stored form through its run and out again. The pool's
 * StartRunningEffect has Prepare load the parameters and lists the handle; StepRunningEffects then
 * moves each listed effect on, and StopRunningEffect takes it off the lights and removes it if no
 * cue or look lists it. ContinueFromRunning is the other way in: a cue's effect hands over to an
 * equal one that runs, or copies its course to run in step. The running list, the session's list
 * and the programmer's list hold handles to the same effects and must be kept in agreement.
 */
#include "effects/EffectsClass.h"

#include <QStringList>
#include <algorithm>
#include <ranges>
#include <utility>

#include "core/Level.h"
#include "core/LogFileClass.h"
#include "effects/EffectHostServices.h"
#include "effects/EffectStep.h"
#include "effects/types/EffectTypeLibrary.h"
#include "library/LibraryFileClass.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "records/ShowFileStream.h"
#include "values/FixtureClass.h"

namespace {
// The default argument is evaluated where the function is called, so the log names the caller's
// place and not this one.
void LogMissingEffect(const std::source_location& place = std::source_location::current()) {
    engineLog.Write("can't find effect" + SourcePlace(place), LogCode::CriticalSoftware);
}

/// A look that has partly crossed over leaves the rest of the light to the cue.
bool IsUnderPartOfLook(const AttributeClass& attribute) {
    if (attribute.layer != AttributeData::Layer::Look || attribute.IsLookAddingLight()) return false;
    const LookClass* const look = lookPool->Find(attribute.looks->source);
    return look != nullptr && look->run.level < fullLevel;
}

// Clears the selection as well as the list entry, so that the session doesn't point to an effect
// that is gone.
void Forget(SessionState* session, Handle effect) {
    if (session == nullptr) return;
    std::erase(session->effects, effect);
    if (session->currentEffect == effect) session->currentEffect = {};
}
}  // namespace

void EffectsClass::OnAllocate() {
    // Replaces the whole running part by a fresh one. The members that EffectsClass adds lie
    // outside that part and have to be reset one by one below; a new one needs a line here too.
    static_cast<RunningEffectsDataClass&>(*this) = {};
    effect = handle;
    changed = isHeldBack = false;
    playedBy = {};
    sortedFixtures.clear();
}

QString EffectsClass::Transfer(ShowFileStream& stream) {
    constexpr std::uint32_t highestAttributeId = 0x7FF;
    QString unused;
    // Reading and writing share this list, so its order is the layout of the record. The unused
    // string and the zeros hold places in it and can't be dropped without shifting what follows.
    stream(parentItem, attributeId, typeId, fixtureText, spareWord, unused, RowTable{storedValues}, Zeros{128});
    // An id out of range becomes 0, for which GetDrivenAttributes gives an empty span unless the
    // type names attributes of its own.
    if (attributeId > highestAttributeId) attributeId = 0;
    return stream.ErrorFor("Effect");
}

const EffectsDLLBaseClass* EffectsClass::GetType() const { return FindEffectType(static_cast<EffectType>(typeId)); }

bool EffectsClass::IsListed() const {
    const RunItemClass* const owner = FindRunItem(parentItem);
    return owner != nullptr && owner->effects.FindKey(handle.value()) >= 0;
}

QString EffectsClass::GetTypeName() const {
    const EffectsDLLBaseClass* const type = GetType();
    // Without a library or a definition the type still gives its name, with an empty attribute
    // name. An unknown type gives an empty string.
    const LibraryAttributeDefinition* const attribute =
        fixtureLibrary == nullptr ? nullptr : fixtureLibrary->FindAttributeDefinition(DefinitionOf(attributeId));
    return type == nullptr ? QString() : type->GetTypeName(*this, attribute == nullptr ? QString() : attribute->name);
}

std::span<const std::uint32_t> EffectsClass::GetDrivenAttributes() const {
    const EffectsDLLBaseClass* const type = GetType();
    if (type != nullptr && !type->drivenAttributes.empty()) return type->drivenAttributes;
    // The span points at this effect's own member: it is valid as long as the effect is, and shows
    // later changes of attributeId.
    return {&attributeId, attributeId == 0 ? 0u : 1u};
}

std::vector<std::uint32_t> EffectsClass::ParseReachedFixtures() const {
    std::vector<std::uint32_t> numbers = ParseFixtures();
    const LookPageClass* const page = lookPagePool->Find(source);
    // The source is a look page just for effects of looks; for others the list stays whole.
    if (page == nullptr) return numbers;
    std::erase_if(numbers, [page](std::uint32_t number) {
        const FixtureClass* const fixture = fixturePool->GetFixture(number);
        // A number without a fixture is kept and goes on taking up its place. One that the page
        // doesn't reach is erased, so the others close up.
        return fixture != nullptr && !page->Reaches(*fixture);
    });
    return numbers;
}

QString EffectsClass::FormatFixturesWhere(const std::function<bool(const FixtureClass&)>& isWanted) const {
    std::vector<std::uint32_t> numbers = ParseReachedFixtures();
    for (std::uint32_t& number : numbers) {
        const FixtureClass* const fixture = fixturePool->GetFixture(number);
        // Overwritten and not erased, so that the remaining fixtures keep their distance in the
        // cycle.
        if (fixture != nullptr && !isWanted(*fixture)) number = emptyPlace;
    }
    // Compared with the full text, not with the reached list, so a list narrowed by a page is
    // written anew. If nothing changed, the text keeps its original spelling.
    return numbers == ParseFixtures() ? fixtureText : FormatFixtureNumbers(numbers);
}

QString EffectsClass::GetShownFixtures() const {
    std::vector<std::uint32_t> numbers = ParseFixtures();
    return std::erase(numbers, emptyPlace) == 0 ? fixtureText : FormatFixtureNumbers(numbers);
}

std::vector<Handle> EffectsClass::CollectChaseAttributes(bool isStored) const {
    std::vector<std::uint32_t> fixtures = isStored ? ParseFixtures() : ParseReachedFixtures();
    // Sorted for the binary search below.
    std::ranges::sort(fixtures);
    std::vector<Handle> attributes;
    const ChaseItems items = FindChaseItems(*this, isStored);
    for (int i = 0; i < items.count; ++i) {
        const RunItemWithAttributesClass* const item = FindRunItem(items.At(i));
        if (item == nullptr) continue;
        item->values.ForEachValue([&](RowTableClass::Cell cell, RowTableClass::Row) {
            if (std::ranges::binary_search(fixtures, Handle(cell).fixtureNumber())) attributes.emplace_back(cell);
        });
    }
    // Several items may record the same attribute, so duplicates are removed. The ascending order
    // is needed by LeaveCarriers, which searches the result.
    std::ranges::sort(attributes);
    attributes.erase(std::ranges::unique(attributes).begin(), attributes.end());
    return attributes;
}

std::vector<Handle> EffectsClass::CollectMovedAttributes() const {
    const EffectsDLLBaseClass* const type = GetType();
    // Chases move what their items record. Other types that step through items are answered with
    // an empty list below.
    if (type != nullptr && type->typeId == EffectType::Chase) return CollectChaseAttributes(true);
    std::vector<Handle> moved;
    if (type == nullptr || type->StepsThroughItems()) return moved;
    for (const std::uint32_t number : ParseFixtures()) {
        // Empty places and numbers beyond the range of a handle can't name an attribute.
        if (number == emptyPlace || number > Handle::maxFixtureNumber) continue;
        for (const std::uint32_t id : GetDrivenAttributes()) moved.push_back(Handle::Attribute(id, number));
    }
    std::ranges::sort(moved);
    return moved;
}

// --- Running ---

bool EffectsClass::Prepare() {
    const EffectsDLLBaseClass* const type = GetType();
    if (type == nullptr) {
        LogMissingEffect();
        return false;
    }
    const RunItemClass* const owner = FindRunItem(parentItem);
    // For an item's effect this is the item's parent, such as the cue list or look page.
    // ContinueFromRunning compares it to find effects of the same list, and ParseReachedFixtures
    // looks it up as a page.
    source = IsOfProgrammer() ? manualSource : owner == nullptr ? Handle() : owner->parentHandle;
    playedBy = parentItem;
    PrepareParameters(*type);
    changed = IsOfProgrammer();
    isChase = type->typeId == EffectType::Chase;
    reverse = false;
    // No fixtures are bound yet. startPending asks for that, and BindElements clears it.
    isRunning = startPending = true;
    return true;
}

bool EffectsClass::ReleaseAllFades() {
    // A second call finds the flag down and does nothing. Prepare raises it only for a known type,
    // which is why the type is used below without a check.
    if (!std::exchange(isRunning, false)) return false;
    LeaveCarriers();
    GetType()->FreeInstanceData(*this);
    // Comes last, after the carriers are gone and the type has freed its data.
    parameters.rows.clear();
    return true;
}

void EffectsClass::LeaveCarriers(bool release, std::span<const Handle> kept) {
    if (parentItem.kind() == HandleKind::Cue) return;
    for (const EffectElement& element : elements) LeaveCarriersOn(element, release, kept);
}

void EffectsClass::LeaveCarriersOn(const EffectElement& element, bool release, std::span<const Handle> kept) {
    FixtureClass* const fixture = fixturePool->GetFixture(element.fixture);
    if (fixture == nullptr) return;
    // A fixture detaches programmer effects itself, and release matters only on this path. What
    // follows handles effects of looks.
    if (IsOfProgrammer()) return fixture->DetachEffect(handle, release, kept);
    for (AttributeClass* attribute : fixture->attributes) {
        const FadeClass* const carrier = attribute->lookEffectFade;
        // kept must be in ascending order, or this search misses attributes that should stay.
        if (std::ranges::binary_search(kept, attribute->handle)) continue;
        // A carrier that another effect moves is left alone; one without any effect in it is
        // removed like this effect's own.
        if (carrier == nullptr || (carrier->effectIn && carrier->effectIn->movement.item != handle)) continue;
        fadePool->Remove(carrier->handle);
        attributePool->AddToActiveList(*attribute, true);
    }
}

bool EffectsClass::Stop() {
    if (IsOfProgrammer()) {
        // This may remove the effect from the pool, so nothing of it is touched afterwards.
        effectPool->StopRunningEffect(handle);
        return true;
    }
    bool hadChanges = false;
    for (EffectParameters::Row& row : parameters.rows) {
        // A row needs both a recorded and a live value: without the first there is nothing to
        // return to, without the second nothing was changed.
        if (!row.recorded || !row.live) continue;
        // Other parameters may follow this one, on the way back too.
        Change(*row.live, row.id, row.recorded->GetEndValue(), 0, 0);
        // The live value is dropped after Change has worked on it, not before.
        row.live.reset();
        hadChanges = true;
    }
    changed = false;
    return hadChanges;
}

bool EffectsClass::RunsOnLightsOf(const StoredEffect& other) const {
    if (!isRunning || AreAlike(*this, other)) return isRunning;
    // Types that step through items match only when they are wholly alike, which the line above
    // has settled.
    if (typeId != other.typeId || attributeId != other.attributeId || GetType()->StepsThroughItems()) return false;
    auto element = elements.begin();
    bool hasAll = true;
    // Walks both lists side by side, so the order counts. Against elements 1 2 3 4, a list of 1,
    // 2, an empty place and 4 matches; 1/5 fails at the fifth number, and 1/3 because an element
    // is left over.
    ForEachNumberInList(other.fixtureText, [&](int number) {
        const auto light = static_cast<std::uint32_t>(number);
        hasAll = element != elements.end() && (light == emptyPlace || light == element->fixture);
        if (hasAll) ++element;
        return hasAll;
    });
    return hasAll && element == elements.end();
}

// Searches for two kinds of partner: present, an alike effect of the same cue list that can take
// this one's values, and elsewhere, one that can merely lend its course. The caller gets the
// effect that now runs for the cue: present if there is one, else this one. Null means that
// nothing was started here.
EffectsClass* EffectsClass::ContinueFromRunning(int fadeMs) {
    const EffectsDLLBaseClass* const type = GetType();
    const CueClass* const cue = cuePool->Find(parentItem);
    if (type == nullptr || cue == nullptr) return nullptr;
    // Options can't fade from one to another, so a running effect whose option differs from the
    // stored one can't be taken over. Parameters that have no stored value don't count.
    const auto isOtherOption = [&](const EffectParameters::Row& row) {
        const EffectParameterDescriptor* const descriptor = type->FindDescriptor(row.id);
        return descriptor != nullptr && descriptor->kind != EffectParameterDescriptor::Kind::Numeric &&
               storedValues.FindKey(row.id) >= 0 &&
               static_cast<std::int32_t>(storedValues.ValueByKey(row.id)) != row.present().GetValue();
    };
    const std::vector<std::uint32_t> fixtures = ParseFixtures();
    EffectsClass* present = nullptr;
    const EffectsClass* elsewhere = nullptr;
    for (const Handle running : effectPool->runningEffects) {
        EffectsClass& other = *effectPool->Find(running);
        if (other.finished || !other.RunsOnLightsOf(*this)) continue;
        if (other.source == cue->parentHandle && AreAlike(other, *this)) {
            // This effect may go on from itself whatever its options are. Among several that
            // qualify, the first started is taken.
            const bool canGoOn = &other == this || std::ranges::none_of(other.parameters.rows, isOtherOption);
            if (present == nullptr && canGoOn) present = &other;
        } else if (!other.startPending && !other.isHeldBack && !type->StepsThroughItems() &&
                   other.IsLaidOutBy(storedValues)) {
            // The first find serves as a fallback, and one that the lamps show takes its place.
            if (elsewhere == nullptr || other.IsSeenOn(fixtures)) elsewhere = &other;
        }
    }
    if (present == nullptr && elsewhere == nullptr) return nullptr;
    if (present == nullptr) {
        // If it runs already, it is left on its own course.
        if (!isRunning) RunInStepWith(*elsewhere);
        return this;
    }
    // The lights go on in step with the one that they show.
    const bool isHidden = elsewhere != nullptr && elsewhere->IsSeenOn(fixtures) && !present->IsSeenOn(fixtures);
    // A hidden effect takes its values at once, for a fade would start from values that nobody
    // sees. Otherwise the change is visible and gets the cue's time.
    present->SetRecordedParameters(storedValues, isHidden ? 0 : fadeMs);
    if (isHidden) present->RunInStepWith(*elsewhere);
    present->playedBy = parentItem;
    return present;
}

// One attribute on one fixture is enough.
bool EffectsClass::IsSeenOn(std::span<const std::uint32_t> fixtures) const {
    return std::ranges::any_of(fixtures, [this](std::uint32_t number) {
        return std::ranges::any_of(GetDrivenAttributes(), [&](std::uint32_t id) {
            const AttributeClass* const attribute = fixturePool->GetFixtureAttribute(number, id);
            if (attribute == nullptr) return false;
            if (parentItem.kind() == HandleKind::Look) {
                // For a look it is enough that the look holds the attribute; which effect moves it
                // isn't asked.
                return attribute->layer == AttributeData::Layer::Look && attribute->looks->source == parentItem;
            }
            const FadeClass* const shown =
                IsUnderPartOfLook(*attribute) ? attribute->chosenFade : attribute->outputSource;
            return shown != nullptr && shown->effectIn != nullptr && shown->effectIn->movement.item == handle;
        });
    });
}

void EffectsClass::RunInStepWith(const EffectsClass& other) {
    // Has to come first: it loads the parameters and raises startPending. The next line lowers
    // both flags again, or the elements copied after it would be bound and laid out anew and the
    // common phase lost.
    effectPool->StartRunningEffect(handle);
    startPending = retimePending = false;
    TakeCourseOf(other);
    std::vector<std::uint32_t> own = ParseFixtures();
    std::ranges::sort(own);
    // Fixtures that only the other effect has stay as elements and are marked, since removing them
    // would shift the rest. With 1+3 in step with 1/4, fixtures 2 and 4 are left out while 3 keeps
    // the third place.
    for (EffectElement& element : elements) element.isLeftOut = !std::ranges::binary_search(own, element.fixture);
}

// Copies the layout with its random draws, and the position in the cycle. The parameters remain
// this effect's own.
void EffectsClass::TakeCourseOf(const EffectsClass& other) {
    sortedFixtures = other.sortedFixtures;
    elements = other.elements;
    elementsPerGroup = other.elementsPerGroup;
    durationMode = other.durationMode;
    reverse = other.reverse;
    mirror = other.mirror;
    startTime = other.startTime;
    basePeriod = other.basePeriod;
    cycleStart = other.cycleStart;
    cyclePeriod = other.cyclePeriod;
    idleMax = other.idleMax;
    cycleLength = other.cycleLength;
    cycleDraw = other.cycleDraw;
    cycleCount = other.cycleCount;
    speed = other.speed;
}

// --- The pool ---

MapEffectsClass::~MapEffectsClass() {
    // The session may outlive the pool, so it must not keep handles into it.
    for (const Handle effect : runningEffects) Forget(consoleSessionState, effect);
}

void MapEffectsClass::Remove(Handle effect) {
    // Ends the second call that comes back from StopRunningEffect when no item lists the effect.
    if (FindInUse(effect) == nullptr) return;
    PoolOf::Remove(effect);
    std::erase(programmerEffects, effect);
    StopRunningEffect(effect);
}

EffectsClass* MapEffectsClass::FindInUse(Handle effect) const {
    EffectsClass* const found = Find(effect);
    return found == nullptr || found->isFree ? nullptr : found;
}

void MapEffectsClass::StartRunningEffect(Handle handle) {
    EffectsClass* const effect = FindInUse(handle);
    if (effect == nullptr) return LogMissingEffect();
    // A start during the effect's own step cancels a stop asked for earlier in that step.
    if (handle == stepped_) isSteppedStopped_ = false;
    // Set before the test below, so that an effect which runs already is bound anew with the
    // parameters it has.
    effect->startPending = true;
    if (effect->isRunning || !effect->Prepare()) return;
    if (std::ranges::find(runningEffects, handle) == runningEffects.end()) runningEffects.push_back(handle);
}

void MapEffectsClass::StopRunningEffect(Handle handle) {
    // A bump chase may press the button of a look that ends it.
    if (handle == stepped_) {
        // stepEffect is still at work on this effect, so the stop is only noted here;
        // StepRunningEffects carries it out once the step has returned.
        isSteppedStopped_ = true;
        return;
    }
    // An effect that isn't listed has nothing to stop, which makes repeated calls harmless.
    if (std::erase(runningEffects, handle) == 0) return;
    Forget(consoleSessionState, handle);
    EffectsClass& effect = *Find(handle);
    effect.ReleaseAllFades();
    // Asked after the release, because removal ends the use of the effect. One that its item still
    // lists stays for the next run.
    if (!effect.IsListed()) Remove(handle);
}

void MapEffectsClass::StopAllEffects() {
    // A copy, as each stop erases from the list itself. The latest start is stopped first, and
    // effects that are held back stay.
    const std::vector<Handle> stopped = runningEffects;
    for (const Handle effect : std::views::reverse(stopped)) {
        if (!Find(effect)->isHeldBack) StopRunningEffect(effect);
    }
}

void MapEffectsClass::StepRunningEffects() {
    // on a copy, for effects start and stop others
    walked_ = runningEffects;
    for (const Handle handle : walked_) {
        EffectsClass& effect = *Find(handle);
        if (effect.isHeldBack) continue;
        stepped_ = handle;
        isSteppedStopped_ = false;
        // An effect that was stopped earlier in this walk is still in the copy, but no longer
        // counts as running and isn't stepped.
        const bool goesOn = effect.isRunning && stepEffect(effect);
        // Must be cleared before the stop below, which would otherwise be put off once more and
        // never happen.
        stepped_ = {};
        if (!goesOn || isSteppedStopped_) StopRunningEffect(handle);
    }
}

std::vector<std::uint32_t> ParseFixtureNumbers(const QString& text) {
    constexpr std::size_t most = 65536;  // a damaged show may name billions
    std::vector<std::uint32_t> numbers;
    ForEachNumberInList(text, [&](int number) {
        numbers.push_back(static_cast<std::uint32_t>(number));
        // Returning false ends the parsing, so a longer list is cut at the limit.
        return numbers.size() < most;
    });
    return numbers;
}

// Joins ascending neighbours into runs and keeps the order: 1, 2, 3, 8 becomes "1/3+8", while 5, 4
// becomes "5+4".
QString FormatFixtureNumbers(std::span<const std::uint32_t> numbers) {
    QStringList runs;
    for (std::size_t first = 0, last = 0; first < numbers.size(); first = ++last) {
        while (last + 1 < numbers.size() && numbers[last + 1] == numbers[last] + 1) ++last;
        runs += QString::number(numbers[first]);
        if (last > first) runs.back() += "/" + QString::number(numbers[last]);
    }
    return runs.join('+');
}

EffectsClass* FindRunningEffect(Handle handle) {
    EffectsClass* const effect = PtrMapClass::Find(effectPool, handle);
    return effect != nullptr && effect->isRunning ? effect : nullptr;
}

EffectsClass* CreateProgrammerEffect(SessionState& session, const ProgrammerEffect& wanted) {
    // Checked before allocating, so that an unknown type leaves no unused effect in the pool.
    if (FindEffectType(wanted.type) == nullptr) {
        LogMissingEffect();
        return nullptr;
    }
    EffectsClass& effect = *effectPool->Allocate();
    effectPool->programmerEffects.push_back(effect.handle);
    effect.typeId = static_cast<std::uint32_t>(wanted.type);
    effect.attributeId = wanted.attributeId;
    effect.fixtureText = wanted.fixtureText;
    // The start loads the default parameters, so the wanted settings have to follow it; set
    // earlier, they would be overwritten.
    effectPool->StartRunningEffect(effect.handle);
    effect.SetParameters(wanted.settings);
    if (wanted.addsToSession) {
        if (wanted.replaces) session.effects.clear();
        // The new effect becomes the current one if it replaces the others or if none was chosen;
        // otherwise the selection stays.
        if (wanted.replaces || !session.currentEffect) session.currentEffect = effect.handle;
        session.effects.push_back(effect.handle);
    }
    session.currentEffectIndex = -1;
    session.GetProgrammer().isChanged = true;
    return &effect;
}

EffectsClass* CopyIntoProgrammer(SessionState& session, const StoredEffect& stored) {
    // The request below refers to this vector through a span, so it has to live until the call
    // returns.
    std::vector<EffectSetting> settings;
    for (int row = 0; row < stored.storedValues.RowCount(); ++row) {
        const RowTableClass::Cell id = stored.storedValues.KeyAt(row);
        settings.push_back({static_cast<Fx::Id>(id), static_cast<std::int32_t>(stored.storedValues.ValueByKey(id))});
    }
    return CreateProgrammerEffect(session, {.type = static_cast<EffectType>(stored.typeId),
                                            .attributeId = stored.attributeId,
                                            .fixtureText = stored.fixtureText,
                                            .settings = settings});
}
