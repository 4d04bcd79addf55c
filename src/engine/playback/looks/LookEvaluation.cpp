#include <algorithm>

#include "core/EngineState.h"
#include "core/Level.h"
#include "core/NumberText.h"
#include "playback/PlaybackLinks.h"
#include "playback/cues/CueEffects.h"
#include "playback/looks/LookPageClass.h"
#include "records/ShowSettings.h"
#include "values/AttributeRows.h"
#include "values/FixtureClass.h"
#include "values/ValuePaths.h"

namespace {
constexpr std::int32_t firstRoom = 0x01009000;  ///< as fixtures name it

/// Enters one look with its level into the attributes that it has values for.
class LookOnStage {
  public:
    LookOnStage(const LookClass& look, const LookPageClass& page, int master);
    void Place() const;

  private:
    void Place(AttributeClass& attribute, std::int32_t recorded) const;
    void AddLight(AttributeClass& attribute, std::int32_t value) const;
    void HoldDown(AttributeClass& attribute) const;
    void CrossOver(AttributeClass& attribute, std::int32_t value) const;
    int FindCrossLevel(const AttributeClass& attribute, std::int32_t value, int level) const;
    std::optional<std::int32_t> ValueOf(std::uint32_t id, const AttributeClass& sibling) const;

    const LookClass& look_;
    const LookPageClass& page_;
    const int master_;
    const int limitedLevel_;  ///< scaled by the page's master, if that applies to the look
    LookCourse course_;       ///< of that level
    const std::int8_t priority_;
    const RadioButton radio_;
};

LookOnStage::LookOnStage(const LookClass& look, const LookPageClass& page, int master)
    : look_(look),
      page_(page),
      master_(master),
      limitedLevel_(look.LimitToMaster(look.run.level, master)),
      priority_(static_cast<std::int8_t>(std::clamp(look.priority, 0, noPriority - 1))),
      radio_(!look.IsBumped() || look.bumpMode != BumpMode::BumpRadio ? RadioButton::None
             : look.IsBumpOn()                                        ? RadioButton::On
                                                                      : RadioButton::Off) {
    const FadeClass* const fade = look.run.GetFade();
    if (fade != nullptr) course_ = {look.LimitToMaster(look.GetTargetLevel(), master), fade->GetLeftMs()};
}

void LookOnStage::Place() const {
    ForEachAttributeIn(look_.GetShownValues(), [this](AttributeClass& attribute, RowTableClass::Row value) {
        if (attribute.fixture == nullptr) return;
        if (page_.Reaches(*attribute.fixture)) Place(attribute, static_cast<std::int32_t>(value[0]));
    });
}

void LookOnStage::Place(AttributeClass& attribute, std::int32_t recorded) const {
    // References in colours are resolved later, for the whole colour, when all looks on it are merged.
    const bool isColor = IsColorComponent(attribute.GetAttributeIndex());
    const ResolvedValue value = isColor ? ResolvedValue{recorded, {}, true} : attribute.ResolveValueReference(recorded);
    if (!value.isResolved) return;
    attributePool->AddToActiveList(attribute);
    if (look_.IsInhibitive()) {
        if (attribute.IsIntensity()) HoldDown(attribute);
    } else if (attribute.IsIntensity() && look_.type != LookType::Assertive && radio_ == RadioButton::None) {
        AddLight(attribute, value.value);
    } else {
        CrossOver(attribute, value.value);
    }
}

void LookOnStage::AddLight(AttributeClass& attribute, std::int32_t value) const {
    LookLayerData& layer = attribute.GetLooks();
    layer.entries.Remove(look_.handle);
    if (limitedLevel_ == 0 && course_.endLevel == 0 && look_.type != LookType::Exclusive) {
        layer.levels.Remove(look_.handle);
    } else {
        const LookCourse course{ScaleByLevel(value, course_.endLevel), course_.leftMs};
        layer.levels.Set({look_.handle, look_.type, priority_, ScaleByLevel(value, limitedLevel_), course});
    }
}

void LookOnStage::HoldDown(AttributeClass& attribute) const {
    if (limitedLevel_ / 1000 >= 100) {
        if (attribute.looks != nullptr) attribute.looks->masters.Remove(look_.handle);
    } else {
        attribute.GetLooks().masters.Set({look_.handle, look_.type, priority_, limitedLevel_, course_});
    }
}

void LookOnStage::CrossOver(AttributeClass& attribute, std::int32_t value) const {
    const std::uint32_t id = attribute.GetAttributeIndex();
    LookEntry entry{.look = look_.handle, .type = look_.type, .priority = priority_, .value = value};
    const FadeClass& fade = *look_.run.GetFade();
    entry.start = look_.run.upSince;
    // The button of a group of looks lets the light itself be scaled, others what they take over of it.
    const bool isOfGroup = look_.bumpMode == BumpMode::BumpRadio;
    const int master = attribute.IsIntensity() && !isOfGroup ? master_ : fullLevel;
    const int level = FindCrossLevel(attribute, value, look_.run.level);
    // A button that goes off leads to where the fader is by then.
    const int target = radio_ == RadioButton::Off ? look_.GetLevelWithoutBump() : look_.GetTargetLevel();
    const int end = FindCrossLevel(attribute, value, target);
    entry.level = look_.LimitToMaster(level, master);
    entry.course = {look_.LimitToMaster(end, master), fade.GetLastLeftMs(), level != look_.run.level};
    entry.fadeMs = (fade.hasPending ? fade.pending : fade.movement).fadeMs;
    entry.firstLevel = look_.run.highest;
    entry.lastLevel = look_.run.highest == 0 ? fullLevel : 0;
    entry.radio = radio_;
    if (attribute.IsIntensity() && isOfGroup) {
        entry.value = ScaleByLevel(value, master_);
        entry.master = master_;
    }
    if (IsColorComponent(id)) {
        for (std::uint32_t i = 0; i < entry.components.size(); ++i) {
            const auto component = ValueOf(firstColorId + i, attribute);
            if (!component) return;
            entry.components[i] = *component;
        }
    } else if (id == panId || id == tiltId) {
        const auto pan = ValueOf(panId, attribute);
        const auto tilt = ValueOf(tiltId, attribute);
        const std::int32_t mode = pan && tilt ? ValueOf(panTiltModeId, attribute).value_or(0) : 0;
        entry.components = {pan.value_or(0), tilt.value_or(0), mode};
    }
    LookLayerData& layer = attribute.GetLooks();
    layer.entries.Set(attribute, entry);
    layer.levels.Remove(look_.handle);
    // The light that the look's fader adds comes back in the time in which its button goes off.
    if (!attribute.IsIntensity() || look_.type != LookType::Additive || radio_ != RadioButton::Off) return;
    const int light = ScaleByLevel(value, look_.LimitToMaster(look_.GetLevelWithoutBump(), master_));
    const LookCourse course{light, entry.course.leftMs};
    if (light > 0)
        layer.levels.Set({look_.handle, look_.type, priority_, ScaleByLevel(light, fade.percentComplete), course});
}

/// How far the attribute has crossed over to the look's value: along with the level, at once when the level leaves
/// zero, or only when it reaches full.
int LookOnStage::FindCrossLevel(const AttributeClass& attribute, std::int32_t value, int level) const {
    enum GroupMode { WithLevel, AtStart, AtEnd };
    const auto group = static_cast<std::size_t>(std::countr_zero(static_cast<unsigned>(attribute.family)));
    const std::int32_t mode = look_.groupModes[group < look_.groupModes.size() ? group : 0];
    const bool isSwitch = Handle(static_cast<std::uint32_t>(value)).kind() == HandleKind::LibraryMode;
    if (level / 1000 == 100) return fullLevel;
    if (mode == AtStart || isSwitch) return level == 0 ? 0 : fullLevel;
    return mode == AtEnd ? 0 : level;
}

/// What the look shows for another attribute of the same fixture.
std::optional<std::int32_t> LookOnStage::ValueOf(std::uint32_t id, const AttributeClass& sibling) const {
    const RowTableClass& values = look_.GetShownValues();
    const int row = values.FindInRanges(Handle::Attribute(id, sibling.handle.fixtureNumber()).value());
    return row < 0 ? std::nullopt : std::optional(static_cast<std::int32_t>(values.GetPayload(row)[0]));
}

// --- Channels and scenes ---

/// The level of a channel between two scenes, which cross-fade by their masters. The scenes' levels are already scaled
/// by these.
int CrossScenes(const LookLayerData& layer, std::size_t first) {
    const int masterA = layer.sceneMasters[first];
    const int masterB = layer.sceneMasters[first + 1];
    const int levelA = layer.sceneLevels[first];
    const int levelB = layer.sceneLevels[first + 1];
    const bool isOver = masterA + masterB > fullLevel;
    const int partA = isOver && levelB >= levelA ? fullLevel - masterB : masterA;
    const int partB = isOver && levelB < levelA ? fullLevel - masterA : masterB;
    return ScaleByLevel(levelA, partA) + ScaleByLevel(levelB, partB);
}

/// A look on the channel page or a scene page drives the intensity of the fixture with its number.
void PlayChannel(const LookClass& look, Handle page, int master) {
    const int scene = static_cast<int>(page.value() - firstSceneLookPage.value());
    const auto number = static_cast<std::uint32_t>(look.number / 1000);
    AttributeClass* const intensity = attributePool->Find(Handle::Attribute(intensityId, number));
    const int level = ScaleByLevel(look.run.level, master);
    const bool isKnown = page >= channelLookPage && page <= lastSceneLookPage;
    if (!isKnown || intensity == nullptr || (level == 0 && intensity->looks == nullptr)) return;
    LookLayerData& layer = intensity->GetLooks();
    if (page == channelLookPage) {
        layer.inputLevels[0] = ScaleByLevel(level, master);
    } else {
        layer.sceneLevels[static_cast<std::size_t>(scene)] = level;
        layer.sceneMasters[static_cast<std::size_t>(scene)] = master;
        layer.inputLevels[1] = std::max(CrossScenes(layer, 0), CrossScenes(layer, 2));
    }
    attributePool->AddToActiveList(*intensity);
}
}  // namespace

bool LookPageClass::Reaches(const FixtureClass& fixture) const {
    return !parentPage || fixture.room == firstRoom + roomIndex;
}

int LookClass::LimitToMaster(int level, int master) const {
    constexpr int distance = 10;
    const bool isUnderMaster = !IsInhibitive() && priority >= PriorityOf(ValueSource::GrandMasterA) + distance;
    return isUnderMaster ? ScaleByLevel(level, master) : level;
}

void LookClass::Evaluate(std::optional<int> pageMaster) {
    const LookPageClass* const page = GetPage();
    if (page == nullptr || isFree) return;
    const int master = pageMaster.value_or(page->GetMasterLevel());
    const int before = std::exchange(run.level, GetLevel());
    if (run.level != before) lookLevelMoved(*this);
    if (IsLeap(before, run.level)) {
        ForEachAttributeIn(GetShownValues(),
                           [](AttributeClass& attribute, RowTableClass::Row) { attribute.hasLeapt = true; });
    }
    if (page->systemPage) return PlayChannel(*this, page->handle, master);

    if (run.level > before) run.highest = 0;
    if (run.level < before && run.highest == 0) run.highest = before;
    // Nobody has moved a new look to its first level, so that sets off no macros and effects.
    if (run.level != before && (run.levelFade || run.bumpFade || run.isOnStage)) LevelChanged(before);
    if (before == GetLevelAtRest() && run.level != before) ForgetShownValues();
    const bool isExclusive = type == LookType::Exclusive && (run.levelFade || run.bumpFade);
    // The button of a group leads on from the light of the others before they let it go, and until its own time is
    // over.
    const bool leadsOn = IsBumped() && bumpMode == BumpMode::BumpRadio;
    const bool isUp = run.level / 1000 > 0 || run.expectedAt == nowMs.load() || leadsOn;
    if (isExclusive || IsInhibitive() || (IsLevelDriven() && isUp)) {
        run.isOnStage = true;
        if (!run.shownValues) {
            run.shownValues = values;
            if (const FadeClass* const fade = run.GetFade()) run.upSince = fade->start;
        }
        LookOnStage(*this, *page, master).Place();
    } else if (run.shownValues) {
        ForgetShownValues();
    }
}

void LookClass::ExpectLevel() {
    const FadeClass* const fade = run.GetFade();
    if (fade == nullptr) return;
    if (GetTargetLevel() / 1000 > 0) run.expectedAt = nowMs.load();
    if (!run.isOnStage || fade->start >= nowMs.load()) Evaluate();
}

void LookClass::LeaveStage() {
    if (!std::exchange(run.isOnStage, false) || attributePool == nullptr) return;
    ForEachAttributeIn(GetShownValues(),
                       [this](AttributeClass& attribute, RowTableClass::Row) { LeaveAttribute(attribute); });
}

void LookClass::LeaveAttribute(AttributeClass& attribute) const {
    if (attribute.looks == nullptr) return;
    attribute.looks->entries.Remove(handle);
    attribute.looks->levels.Remove(handle);
    attribute.looks->masters.Remove(handle);
    attributePool->AddToActiveList(attribute);
}

/// The look leaves the stage. When it next comes up, it plays the values that it records by then.
void LookClass::ForgetShownValues() {
    LeaveStage();
    run.shownValues.reset();
    run.leftEffects.clear();
}

void LookClass::ShowValues(RowTableClass shown) {
    LeaveStage();
    run.shownValues = std::move(shown);
    Evaluate();
}

void LookClass::ShowEdit(const ValueFilter& filter) {
    if (!run.shownValues) return Evaluate();
    if (filter.fixtures == nullptr) return ShowValues(values);
    std::vector<std::pair<RowTableClass::Cell, RowTableClass::Cell>> rows;
    const auto add = [&](const RowTableClass& table, bool isEdited) {
        table.ForEachValue([&](RowTableClass::Cell cell, RowTableClass::Row value) {
            if (filter.IsForFixture(Handle(cell).fixture()) == isEdited) rows.emplace_back(cell, value[0]);
        });
    };
    add(*run.shownValues, false);
    add(values, true);
    std::ranges::sort(rows);  // adding in ascending order is fast
    RowTableClass shown = RowTableClass::RangeList(1);
    for (const auto& [attribute, value] : rows) shown.AddToRanges(attribute, value);
    ShowValues(std::move(shown));
}

bool LookClass::IsGoingDown() const {
    return run.isOnStage && run.level != GetLevelAtRest() && GetTargetLevel() == GetLevelAtRest();
}
