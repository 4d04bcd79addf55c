/*
 * Works out what an attribute shows when looks lie over the value of its cue. An
 * AttributeLinkTable keeps one entry for each look; Set and Remove edit the entries, and Update
 * merges them anew when they or the value beneath have changed. LookMerge begins with the value
 * without the looks and applies the entries in the order of SortLookEntries, so that a later one
 * covers an earlier one. A smaller priority number is the better one. Colours and positions are
 * worked out as triples, because their parts have to move together.
 */
#include "values/LookLayer.h"

#include <algorithm>
#include <optional>
#include <tuple>

#include "core/Level.h"
#include "values/AttributeClass.h"
#include "values/ColorMixing.h"
#include "values/CueListState.h"
#include "values/FadeClass.h"
#include "values/FixtureClass.h"
#include "values/RecordedItems.h"
#include "values/ValuePaths.h"

namespace {
using Triple = std::array<std::int32_t, 3>;

/// The value at a part of the way between two others.
std::int32_t Mix(std::int32_t from, std::int32_t to, std::int32_t part, std::int32_t whole) {
    // Two levels multiplied can reach 10 000 000 000, which doesn't fit into 32 bits. The result
    // is cut off towards zero, and whole must not be 0.
    return static_cast<std::int32_t>(
        (static_cast<std::int64_t>(from) * (whole - part) + static_cast<std::int64_t>(to) * part) / whole);
}

bool IsFalling(const LookEntry& entry) { return entry.lastLevel < entry.firstLevel; }

/// Not only to a lower level, at which a lamp that was dark keeps the whole value.
bool GoesOut(const LookEntry& entry) {
    return IsFalling(entry) && entry.course.endLevel == 0 && entry.course.leftMs > 0 && !entry.course.isJump;
}

/// How much of the value a lamp shows that was dark when the look came.
std::int32_t ShareInDark(const LookEntry& entry) {
    if (entry.radio == RadioButton::Off && entry.level == 0) return 0;  // let go before it had any light
    // A turnLevel of 0 means that the entry has never turned round, and the lamp shows the whole
    // value.
    if (entry.turnLevel == 0) return fullLevel;
    // On the way down the share shrinks with the level, from turnShare at the turn to nothing at
    // 0. Turned at 80000 with a full share, a level of 40000 leaves 50000.
    if (IsFalling(entry)) return Mix(0, entry.turnShare, std::min(entry.level, entry.turnLevel), entry.turnLevel);
    // Also keeps the division below from having a whole of 0.
    if (entry.level >= fullLevel || entry.turnLevel >= fullLevel) return fullLevel;
    // On the way up the share grows from turnShare at the turn to full at full level. Turned at
    // 40000 with a share of 50000, a level of 70000 is half of the way that remains and gives
    // 75000.
    const std::int32_t risen = std::max(entry.level - entry.turnLevel, 0);
    return Mix(entry.turnShare, fullLevel, risen, fullLevel - entry.turnLevel);
}

/// Something else gives light too.
bool IsLitByOthers(const AttributeClass& intensity, Handle look) {
    if (intensity.liveValue <= 0) return false;
    const bool isCueLit = intensity.chosenFade != nullptr && intensity.chosenValue > 0;
    // Past this line the layer is that of the looks, on which the use of intensity.looks below
    // relies.
    if (isCueLit || intensity.layer != AttributeData::Layer::Look) return true;
    const auto isOther = [look](const auto& other) { return other.look != look && other.level > 0; };
    return std::ranges::any_of(intensity.looks->levels, isOther) ||
           std::ranges::any_of(intensity.looks->entries.entries(), isOther);
}

/// The attributes whose values move together with that of one: a colour's components, or pan, tilt and the way between.
std::array<const AttributeClass*, 3> PartsOf(const AttributeClass& attribute) {
    const std::uint32_t id = attribute.GetAttributeIndex();
    if (attribute.fixture == nullptr) return {};  // its lamp has just got another type
    const auto find = [&](std::uint32_t part) { return attribute.fixture->GetAttribute(part); };
    // A fixture that lacks one of the components yields a null pointer in its place. LookMerge
    // then refuses to mix the colour.
    if (IsColorComponent(id)) return {find(firstColorId), find(firstColorId + 1), find(lastColorId)};
    if (id == panId || id == tiltId) return {find(panId), find(tiltId), find(panTiltModeId)};
    return {&attribute, nullptr, nullptr};
}

/// The light from which looks of a priority cross over: that of the cues, or of looks of a lower priority that add
/// light.
std::int32_t LightUnder(const AttributeClass& intensity, std::int8_t priority, std::int32_t cueValue,
                        std::int8_t cuePriority, std::int32_t laterMs = 0) {
    std::int32_t light = intensity.MasteredAs(cueValue, cuePriority, priority, laterMs);
    if (intensity.looks == nullptr) return light;
    for (const LookLevel& look : intensity.looks->levels) {
        // Counts looks that are worse than the given priority, but not worse than the cue. The
        // others either belong to the looks being merged or lie beneath the cue.
        if (look.priority <= priority || look.priority > cuePriority) continue;
        const std::int32_t level = look.course.LevelAfter(laterMs, look.level);
        // The greatest light wins. Each level is first converted by MasteredAs, so that levels
        // under different masters can be compared.
        light = std::max(light, intensity.MasteredAs(level, look.priority, priority, laterMs));
    }
    return light;
}

/// The attribute's values, or those of its colour or position, without the looks of a priority.
Triple BaseOf(const AttributeClass& attribute, std::int8_t priority) {
    if (attribute.IsIntensity()) {
        const FadeClass* const cue = attribute.chosenFade;
        const bool isOfCue = cue != nullptr && cue->cueList != nullptr;
        // An intensity uses only the first place of the triple; the other two stay 0.
        return {LightUnder(attribute, priority, attribute.chosenValue, isOfCue ? cue->cueList->priority : noPriority)};
    }
    Triple base{};
    std::ranges::transform(PartsOf(attribute), base.begin(),
                           [](const AttributeClass* part) { return part == nullptr ? 0 : part->chosenValue; });
    return base;
}

/// The button of a group of looks lets one that adds light cross over, too.
bool AddsLight(const LookEntry& entry, const AttributeClass& attribute) {
    return attribute.IsIntensity() && entry.type != LookType::Assertive;
}

/// The cue's value hides that of the look. Light that a look adds shows wherever it is the greater one.
bool IsUnder(const LookEntry& entry, const LayerRank& cue, const AttributeClass& attribute) {
    // Added light is hidden only by a cue of a better priority. At the same priority the two
    // compete, and Add takes the greater one.
    if (AddsLight(entry, attribute)) return cue.priority < entry.priority;
    // Here the start counts as well as the priority. Without a cue list there is nothing that
    // could hide the look.
    return cue.priority != noPriority && !LayerRank{entry.priority, entry.start}.LiesOver(cue);
}

/// What the look itself adds to an intensity, by its fader.
std::int32_t LightOf(Handle look, const AttributeClass& attribute) {
    if (!attribute.IsIntensity() || attribute.looks == nullptr) return 0;
    const auto own = std::ranges::find(attribute.looks->levels, look, &LookLevel::look);
    return own == attribute.looks->levels.end() ? 0 : own->level;
}

std::int8_t BestPriority(const std::vector<LookEntry>& entries) {
    std::int8_t best = noPriority;
    // The smallest number is the best priority; without entries the result is noPriority.
    for (const LookEntry& entry : entries) best = std::min(best, entry.priority);
    return best;
}

/// Applies one look after the other to the value that the attribute has without them.
class LookMerge {
  public:
    /// All values are those that sources of the priority would need to give the same light.
    LookMerge(const AttributeClass& attribute, std::int8_t priority, const Triple& base, const LayerRank& cue)
        : attribute_(attribute), priority_(priority), cue_(cue), parts_(PartsOf(attribute)), running_(base) {
        const std::uint32_t id = attribute.GetAttributeIndex();
        isPosition_ = id == panId || id == tiltId;
        isColor_ = IsColorComponent(id);
        // The ids of a group follow one another, so the distance from the first is the place in
        // the triple: pan 0, tilt 1.
        own_ = isColor_ ? id - firstColorId : isPosition_ ? id - panId : 0;
        cueLight_ = running_[own_];
    }

    /// The value of the attribute itself before the first look.
    std::int32_t start() const { return running_[own_]; }
    // Replaces the light that Add compares with, too, so a value that is only supposed competes in
    // place of the present one.
    void SetStart(std::int32_t value) { cueLight_ = running_[own_] = value; }

    /// The level at which a look's entry is applied.
    std::int32_t LevelOf(const LookEntry& entry) const {
        // A dark lamp goes to its new colour or place at once.
        if (entry.intensityAtEntry == 0 && !attribute_.IsIntensity()) return ShareInDark(entry);
        return entry.level;
    }

    /// The value with the look applied, unless the cue hides it or the fixture can't do what it asks.
    std::int32_t Add(const LookEntry& entry, std::int32_t value) {
        if (IsUnder(entry, cue_, attribute_)) return value;
        // An empty result means that the look can't be applied, and the value so far stands.
        const auto added = entry.IsOnRadioWay() ? LeadOn(entry, value) : CrossOver(entry, LevelOf(entry), value);
        // Beneath looks of a better priority it also competes with those that only add light.
        const bool isBeside = entry.priority == cue_.priority || entry.priority > priority_;
        const bool isGreatest = AddsLight(entry, attribute_) && isBeside;
        // A look that only adds light must not pull the lamp below its cue: with the cue at 60000
        // and a result of 40000 the lamp stays at 60000.
        return isGreatest ? std::max(added.value_or(value), cueLight_) : added.value_or(value);
    }
    /// The light with the looks so far, whose value for the attribute itself is given.
    Triple GetLight(std::int32_t value) const { return isColor_ || isPosition_ ? running_ : Triple{value}; }

  private:
    // Takes the value from where it was when the button changed to where the look will end, by the
    // time that has passed and not by the look's level.
    std::optional<std::int32_t> LeadOn(const LookEntry& entry, std::int32_t value) {
        // This call also moves running_ to the end of the look. The entry below takes its
        // components from there, so it must be built before running_ goes back to the start of the
        // way.
        const auto end = CrossOver(entry, entry.course.endLevel, value);
        if (!end) return {};
        const RadioWay& way = *entry.way;
        const LookEntry there{
            .look = entry.look, .priority = priority_, .value = *end, .lastLevel = fullLevel, .components = running_};
        // Limited to the whole time, so that the level computed from it can't fall below 0. With
        // 1000 of 4000 ms left it is 75000.
        const std::int32_t leftMs = std::min(entry.course.leftMs, way.wholeMs);
        running_ = way.from;
        // When the master has gone down since the way began, the light at its start goes down in
        // proportion. A master raised since then changes nothing here.
        if (entry.master < way.master) running_[0] = Mix(0, running_[0], entry.master, way.master);
        running_[0] = attribute_.MasteredAs(running_[0], way.priority, priority_);
        return CrossOver(there, Mix(fullLevel, 0, leftMs, way.wholeMs), running_[own_]);
    }

    std::optional<std::int32_t> CrossOver(const LookEntry& entry, std::int32_t level, std::int32_t value) {
        if (isColor_ && std::ranges::find(parts_, nullptr) != parts_.end()) return {};
        ResolvedValue wanted = attribute_.ResolveValueReference(entry.value);
        wanted.value = attribute_.MasteredAs(wanted.value, entry.priority, priority_);
        // At full level nothing of the value beneath remains, so the look's components replace the
        // running ones without any mixing.
        if (level == fullLevel) {
            if (!wanted.isResolved) return {};
            running_ = entry.components;
            return wanted.value;
        }
        if (isPosition_) return AddPosition(entry, level);
        if (isColor_) return AddColor(entry, level);
        // For such an attribute the look's value applies whole at any level, as there is no mixing
        // in between.
        if (attribute_.HasValueRanges()) return entry.value;
        return wanted.isResolved ? std::optional(AddPlain(entry, level, value, wanted.value)) : std::nullopt;
    }

    static std::int32_t AddPlain(const LookEntry& entry, std::int32_t level, std::int32_t from, std::int32_t to) {
        constexpr std::int32_t nearlyFull = 99990;
        // A rising entry covers its own span: from 20000 to 80000, a level of 50000 is half of the
        // way. A falling one is measured against the whole range, so that it reaches the value
        // beneath at level 0.
        const std::int32_t first = IsFalling(entry) ? 0 : entry.firstLevel;
        const std::int32_t last = IsFalling(entry) ? fullLevel : entry.lastLevel;
        if (level >= nearlyFull) return to;
        // Equal limits would divide by 0; then the value switches over at that level.
        if (first == last) return level < first ? from : to;
        return Mix(from, to, level - first, last - first);
    }

    /// False when a part refers to something that the show doesn't have.
    bool Resolve(Triple& triple) const {
        bool isResolved = true;
        for (std::size_t i = 0; i < triple.size(); ++i) {
            if (parts_[i] == nullptr) continue;
            const ResolvedValue resolved = parts_[i]->ResolveValueReference(triple[i]);
            // A part that can't be resolved keeps its reference while the others are still
            // replaced, so after a false result the triple may be half converted.
            if (resolved.isResolved) triple[i] = resolved.value;
            isResolved &= resolved.isResolved;
        }
        return isResolved;
    }

    std::optional<std::int32_t> AddPosition(const LookEntry& entry, std::int32_t level) {
        if (!Resolve(running_)) return {};
        Triple to = entry.components;
        Resolve(to);
        const double distance = PlaneDistance();
        // The arc needs a target that asks for it, a known distance and two positions between
        // which it is possible. Otherwise pan and tilt are mixed separately.
        const bool isArc = to[2] == arcMode && distance != 0 && CanFollowArc(running_[0], to[0], running_[1], to[1]);
        if (isArc) {
            running_ = OnArc(running_, to, level, distance);
        } else {
            // The mode is no amount that could be mixed, so that of the target applies from the
            // start.
            running_ = {Mix(running_[0], to[0], level, fullLevel), Mix(running_[1], to[1], level, fullLevel), to[2]};
        }
        return running_[own_];
    }

    static Triple OnArc(const Triple& from, const Triple& to, std::int32_t level, double distance) {
        constexpr std::int32_t tolerance = 10;
        constexpr std::int32_t nearlyNothing = 10000;
        // The mixing is done between the two beam points and not between the angles; pan and tilt
        // are then found from the point on the way.
        const BeamPoint point =
            BetweenPoints(BeamPointOf(from[0], from[1], distance), BeamPointOf(to[0], to[1], distance), level);
        // With x at 0 pan isn't taken from the point: below a level of 10000 the old one stays,
        // from there on the new one applies, and tilt is 0.
        if (point.x == 0) return {level >= nearlyNothing ? to[0] : from[0], 0, arcMode};
        // Pan has to be known first, because the tilt for the same point depends on it.
        const std::int32_t pan = PanOfPoint(point, from[0], to[0], tolerance);
        return {pan, TiltOfPoint(point, pan, distance), arcMode};
    }

    std::optional<std::int32_t> AddColor(const LookEntry& entry, std::int32_t level) {
        Triple to = entry.components;
        if (!Resolve(running_) || !Resolve(to)) return {};
        // The model is part of the bits of the first component. That of the target applies, and
        // the colour beneath is converted to it, as components of different models can't be mixed.
        const std::int32_t model = to[0] & colorModelMask;
        const ColorTriple from =
            ConvertColorModel(static_cast<ColorModel>(running_[0] & colorModelMask), static_cast<ColorModel>(model),
                              {running_[0], running_[1], running_[2]});
        running_ = {from.a, from.b, from.c};
        for (std::size_t i = 0; i < to.size(); ++i) {
            // The bits of the model are taken off before mixing and put back after it, or they
            // would be counted as part of the amount.
            const std::int32_t start = WithoutColorModel(running_[i]);
            const std::int32_t end = WithoutColorModel(to[i]);
            // Only the first component of the HSV models is a hue and needs HueOnTheWay. The
            // comparison relies on these models standing last in the enumeration.
            const bool isHue = i == 0 && model >= static_cast<std::int32_t>(ColorModel::Hsv);
            const bool isLongWay = model == static_cast<std::int32_t>(ColorModel::HsvLongWay);
            running_[i] =
                model | (isHue ? HueOnTheWay(start, end, level, isLongWay) : Mix(start, end, level, fullLevel));
        }
        return running_[own_];
    }

    const AttributeClass& attribute_;
    const std::int8_t priority_;
    const LayerRank cue_;
    std::int32_t cueLight_ = 0;
    bool isPosition_ = false;
    bool isColor_ = false;
    std::size_t own_ = 0;  ///< the attribute's place in the triples
    const std::array<const AttributeClass*, 3> parts_;
    Triple running_;
};

/// Those of the best priority come last, and of each priority the one that started first comes first.
std::vector<const LookEntry*> SortLookEntries(const std::vector<LookEntry>& entries) {
    std::vector<const LookEntry*> sorted;
    sorted.reserve(entries.size());
    // The pointers lead into the entries themselves, so the list is of no use once the vector has
    // changed.
    for (const LookEntry& entry : entries) sorted.push_back(&entry);
    const auto order = [](const LookEntry* entry) {
        // The minus sign puts the greatest numbers, the worst priorities, first. At the same
        // priority and start, looks without a radio button come after those with one and so lie
        // over them.
        return std::tuple(-entry->priority, entry->start, entry->radio == RadioButton::None);
    };
    std::ranges::stable_sort(sorted, {}, order);
    return sorted;
}
}  // namespace

LayerRank RankOf(const FadeClass* cue) {
    return cue == nullptr || cue->cueList == nullptr ? LayerRank() : LayerRank{cue->cueList->priority, cue->start};
}

std::int32_t LookCourse::LevelAfter(std::int32_t ms, std::int32_t level) const {
    // A jump keeps the old level until its time is over. Otherwise 20000 on the way to 100000 with
    // 4000 ms left is at 40000 after 1000 ms.
    if (leftMs <= 0 || (isJump && ms < leftMs)) return level;
    return Mix(level, endLevel, std::min(ms, leftMs), leftMs);
}

// Adds a look's entry or replaces it without a visible step: what the old entry knows about its
// beginning, its turn and its place among the others is carried over. Pressing a radio button anew
// is the exception, since the look then counts as new.
void AttributeLinkTable::Set(const AttributeClass& attribute, LookEntry entry) {
    // The entries are sorted by look and hold each look once; the same place serves for the search
    // and for the insertion.
    const auto place = std::ranges::lower_bound(entries_, entry.look, {}, &LookEntry::look);
    const bool isKnown = place != entries_.end() && place->look == entry.look;
    const AttributeClass* const intensity =
        attribute.fixture == nullptr ? nullptr : attribute.fixture->GetIntensityAttribute();
    // A lamp that only this look lights keeps its colour and position while it fades out.
    if (isKnown && IsFalling(entry) && entries_.size() == 1 && intensity != nullptr &&
        place->radio == RadioButton::None && IsLitOnlyBy(*intensity, entry.look)) {
        // From here the value leaves with the level should another light come, and rises with the look's own.
        place->turnShare = place->intensityAtEntry == 0 ? ShareInDark(*place) : place->level;
        // At least 1, because 0 stands for an entry that has never turned. The share above has to
        // be computed before this, as ShareInDark reads the old turn and level.
        place->turnLevel = std::max(entry.level, 1);
        place->level = entry.level;
        // From now on the entry is treated like one whose lamp was dark, so LevelOf uses
        // ShareInDark. Its course and direction stay as they were.
        place->intensityAtEntry = 0;
        return;
    }

    // A look that was removed since the last Update may come back before the stage has shown its
    // absence. Its old entry then serves as the one before.
    const auto left = std::ranges::find(left_, entry.look, &LookEntry::look);
    const LookEntry* const before = isKnown ? &*place : left != left_.end() ? &*left : nullptr;
    const bool isSameButton = before != nullptr && before->radio == entry.radio;
    const bool isPressed = entry.radio == RadioButton::On && !isSameButton;  // then the look comes anew
    if (before != nullptr && !isPressed) {
        entry.intensityAtEntry = before->intensityAtEntry;
        entry.turnLevel = before->turnLevel;
        entry.turnShare = before->turnShare;
        const bool hasTurned = IsFalling(entry) != IsFalling(*before);
        const bool leavesNow = GoesOut(entry) && intensity != nullptr && IsLitByOthers(*intensity, entry.look);
        // The first turn is noted only when the look goes out while something else lights the
        // lamp. Once there was a turn, each change of direction notes a new one, with the share
        // reached so far.
        if (before->turnLevel == 0 ? leavesNow : hasTurned) {
            entry.turnShare = ShareInDark(*before);
            entry.turnLevel = std::max(before->level, 1);
        }
    } else if (intensity != nullptr) {
        // Remembers whether the lamp was lit when the look came, which decides whether colour and
        // position cross over or are taken at once.
        entry.intensityAtEntry = intensity->liveValue;
    }
    if (isKnown) entry.priority = place->priority;
    // The way starts at what is shown now, so it is worked out while the table still has the old
    // entries. The same button state keeps the way it is on.
    if (entry.radio != RadioButton::None) entry.way = isSameButton ? before->way : FindRadioWay(attribute, entry);
    // The pointer to the entry before may lead into this list, so erasing has to wait until its
    // last use above.
    if (left != left_.end()) left_.erase(left);
    if (isKnown) {
        // The start decides which look lies on top; a change of level must not bring an older look
        // to the front.
        if (!isPressed) entry.start = place->start;
        const auto direction = [](const LookEntry& e) { return e.firstLevel <=> e.lastLevel; };
        // Keeps the beginning of the span when the look goes on in the same direction. Rising from
        // 0 and set anew at 50000, it would otherwise fall back from half of the way to none.
        if (direction(*place) == direction(entry) && direction(entry) != 0) entry.firstLevel = place->firstLevel;
        *place = entry;
    } else {
        entries_.insert(place, entry);
    }
    isOutOfDate_ = true;
}

/// None where the look can cross over what lies under it, and go back to it: then that may move on.
std::optional<RadioWay> AttributeLinkTable::FindRadioWay(const AttributeClass& attribute,
                                                         const LookEntry& turned) const {
    const bool isInDark = turned.intensityAtEntry == 0 && !attribute.IsIntensity();
    const std::int32_t ownLight = LightOf(turned.look, attribute);
    const auto isLeft = [&](const LookEntry& entry) {
        const bool isOwn = entry.look == turned.look;
        // Pressing a button leaves the look's own entry or that of any other radio look. Letting
        // go counts only while the look is still on its way; otherwise it can go back over what
        // lies under it.
        return turned.radio == RadioButton::On ? isOwn || entry.radio != RadioButton::None
                                               : isOwn && entry.IsOnRadioWay();
    };
    const bool leavesLight = ownLight > 0 || std::ranges::any_of(entries_, isLeft);
    // No way is needed either when the change takes no time, or when a colour or position was
    // taken over in the dark.
    if (turned.course.leftMs == 0 || turned.fadeMs == 0 || isInDark || !leavesLight) return {};
    const std::int8_t best = BestPriority(entries_);
    LookMerge merge(attribute, best, BaseOf(attribute, best), RankOf(attribute.chosenFade));
    std::int32_t value = merge.start();
    for (const LookEntry* const entry : SortLookEntries(entries_)) {
        const LayerRank own{turned.priority, turned.start};
        // Merges only the entries over which the turned look will lie; those above it are applied
        // later anyway and would count twice.
        if (own.LiesOver({entry->priority, entry->start})) value = merge.Add(*entry, value);
    }
    value = std::max(value, attribute.MasteredAs(ownLight, turned.priority, best));
    // The priority is kept together with the light, because LeadOn must convert it when the best
    // priority has changed by then.
    return RadioWay{merge.GetLight(value), best, turned.master, turned.fadeMs};
}

bool AttributeLinkTable::WasLitAtEntry(Handle look) const {
    const auto entry = std::ranges::find(entries_, look, &LookEntry::look);
    return entry != entries_.end() && entry->intensityAtEntry > 0;
}

void AttributeLinkTable::SetLitAtEntry(Handle look, bool wasLit) {
    const auto entry = std::ranges::find(entries_, look, &LookEntry::look);
    // Returns before marking the table when nothing changes, which spares a new merge.
    if (entry == entries_.end() || (entry->intensityAtEntry > 0) == wasLit) return;
    // The code here only asks whether this level is 0, so any positive number would do for a lamp
    // that was lit.
    entry->intensityAtEntry = wasLit ? fullLevel : 0;
    isOutOfDate_ = true;
}

bool AttributeLinkTable::IsLitOnlyBy(const AttributeClass& intensity, Handle look) {
    if (intensity.liveValue <= 0 || intensity.chosenFade != nullptr || intensity.looks == nullptr) return false;
    // Any entry on the intensity speaks against it, even one of the same look: the light must come
    // from a single fader level alone.
    if (!intensity.looks->entries.entries().empty()) return false;
    const LookLevels& levels = intensity.looks->levels;
    return std::distance(levels.begin(), levels.end()) == 1 && levels.begin()->look == look;
}

void AttributeLinkTable::Remove(Handle look) {
    const auto place = std::ranges::find(entries_, look, &LookEntry::look);
    if (place == entries_.end()) return;
    // Kept until the next Update, so that Set can go on from this entry if the look comes back
    // before.
    left_.push_back(*place);
    entries_.erase(place);
    isOutOfDate_ = true;
}

bool AttributeLinkTable::Update(const AttributeClass& attribute) {
    // Without entries the base isn't compared at all, as there is nothing to merge over it.
    const bool hasBaseMoved = !entries_.empty() && (base_ != BaseOf(attribute, BestPriority(entries_)) ||
                                                    baseRank_ != RankOf(attribute.chosenFade));
    if (!hasBaseMoved && !isOutOfDate_) return false;
    // Each further round follows the removal of at least one entry, so the loop ends at the latest
    // with an empty table.
    while (MergeOnce(attribute)) {
    }
    left_.clear();
    isOutOfDate_ = false;
    // Tells whether the base has moved and not whether the entries were merged; after a mere Set
    // or Remove it is false.
    return hasBaseMoved;
}

// The value that the looks would give over a supposed cue, now or some milliseconds later. With a
// limit only those looks count that the limit would hide, and light is measured at its priority.
std::int32_t AttributeLinkTable::GetValueOver(const AttributeClass& attribute, std::int32_t cueValue,
                                              const LayerRank& cue, std::int32_t laterMs,
                                              const LayerRank* limit) const {
    const std::int8_t priority = limit == nullptr ? BestPriority(entries_) : limit->priority;
    return MergeOver(attribute, cueValue, cue, laterMs, priority,
                     [&](const LookEntry& entry) { return limit == nullptr || IsUnder(entry, *limit, attribute); });
}

std::int32_t AttributeLinkTable::GetValueUnderMerged(const AttributeClass& attribute, std::int32_t cueValue,
                                                     const LayerRank& cue) const {
    // Leaves out the look that came last in the latest merge, so the result is what lies directly
    // under it.
    return MergeOver(attribute, cueValue, cue, 0, merged_.priority,
                     [this](const LookEntry& entry) { return entry.look != merged_.look; });
}

// Works on copies of the entries and leaves the table and its merged result as they are, so that
// it can answer questions about other cues and later times.
template <class IsWanted>
std::int32_t AttributeLinkTable::MergeOver(const AttributeClass& attribute, std::int32_t cueValue, const LayerRank& cue,
                                           std::int32_t laterMs, std::int8_t priority, const IsWanted& isWanted) const {
    LookMerge merge(attribute, priority, BaseOf(attribute, priority), cue);
    std::int32_t value =
        attribute.IsIntensity() ? LightUnder(attribute, priority, cueValue, cue.priority, laterMs) : cueValue;
    // The other parts of a colour are those that the cues give now. Parts of two colour models make no colour.
    const bool isOfOtherModel =
        IsColorComponent(attribute.GetAttributeIndex()) && ((value ^ merge.start()) & colorModelMask) != 0;
    // Comparing only the bits of the model, the supposed value is taken when it fits the other
    // components. Otherwise the merge starts with the present colour.
    if (!isOfOtherModel) merge.SetStart(value);
    for (const LookEntry* const next : SortLookEntries(entries_)) {
        if (next->course.IsGoneAfter(laterMs) || !isWanted(*next)) continue;
        LookEntry entry = *next;
        entry.level = entry.course.LevelAfter(laterMs, entry.level);
        // The remaining time has to shrink along with the level, because a radio way is computed
        // from the time and not from the level.
        entry.course.leftMs = std::max(entry.course.leftMs - laterMs, 0);
        value = merge.Add(entry, value);
    }
    return value;
}

Handle AttributeLinkTable::FindLookAtRest() const {
    Handle look;
    for (const LookEntry* const entry : SortLookEntries(entries_)) {
        // The list runs from the bottom to the top, so the last match is the uppermost look.
        // Without a match the handle stays empty.
        if (!recordedItems->IsLookGoing(entry->look)) look = entry->look;
    }
    return look;
}

bool AttributeLinkTable::LieOver(const AttributeClass& attribute, const LayerRank& cue) const {
    // With no entries all_of is true, so an empty table never lies over a cue.
    return !std::ranges::all_of(entries_, [&](const LookEntry& entry) { return IsUnder(entry, cue, attribute); });
}

bool AttributeLinkTable::HidesCueAtRest(const AttributeClass& attribute, const LayerRank& cue) const {
    return std::ranges::any_of(entries_, [&](const LookEntry& entry) {
        if (IsUnder(entry, cue, attribute)) return false;
        // The greatest possible time stands for the end of the course, also for a jump.
        const std::int32_t level = entry.course.LevelAfter(std::numeric_limits<std::int32_t>::max(), entry.level);
        return level >= entry.lastLevel;
    });
}

/// True when looks have ended, and the others must be worked together again.
bool AttributeLinkTable::MergeOnce(const AttributeClass& attribute) {
    // Cleared first, so that an empty table doesn't keep the result of looks that have gone.
    merged_ = {};
    // Update compares with this base and the rank below at its next call, so both must be those
    // used for this merge.
    if (attribute.fixture != nullptr) base_ = BaseOf(attribute, BestPriority(entries_));
    baseRank_ = RankOf(attribute.chosenFade);
    const std::vector<const LookEntry*> kept = SortLookEntries(entries_);
    if (kept.empty() || attribute.fixture == nullptr) return false;
    LookMerge merge(attribute, BestPriority(entries_), base_, baseRank_);
    std::int32_t value = merge.start();
    std::vector<Handle> gone;
    for (const LookEntry* const next : kept) {
        const LookEntry& entry = *next;
        value = merge.Add(entry, value);
        const bool isExpected = entry.course.endLevel > 0 && !entry.course.isJump;  // it has only just left zero
        // A look at zero is finished unless it is about to rise or still on a radio way, where the
        // light may be far from zero although its level isn't.
        if (merge.LevelOf(entry) == 0 && !isExpected && !entry.IsOnRadioWay()) gone.push_back(entry.look);
    }
    const LookEntry& last = *kept.back();
    // Must come before the erasing below, as last refers to an entry in the vector. If looks are
    // erased, the value still contains them, and the next round replaces it.
    merged_ = {last.look, last.type, last.priority, last.start, value};
    return std::erase_if(entries_,
                         [&](const LookEntry& entry) { return std::ranges::find(gone, entry.look) != gone.end(); }) > 0;
}

void LookLevels::Set(const LookLevel& level) {
    // The levels are sorted by look and hold each look once, so a known one is overwritten in its
    // place.
    const auto place = std::ranges::lower_bound(levels_, level.look, {}, &LookLevel::look);
    if (place != levels_.end() && place->look == level.look) {
        *place = level;
    } else {
        levels_.insert(place, level);
    }
}

bool LookLevels::Remove(Handle look) {
    // True only when the look had a level here, so a caller can tell whether anything changed.
    return std::erase_if(levels_, [look](const LookLevel& level) { return level.look == look; }) > 0;
}
