/*
 * Lets scripts read and change cues and cue lists as named text properties. Two tables pair
 * property names with functions that turn the object into text, and Read picks the entry. Writing
 * goes through SetCueProperty and SetCueListProperty, which mark the show as modified once they
 * have changed something. The finders near the end turn a number, name or span from a script into
 * handles, and the two ObjectKind constants bundle all of this. Objects travel as plain handle
 * values and are looked up in cuePool or cueListPool again when a property is read or written. Cue
 * numbers and times are held in thousandths.
 */
#include <algorithm>

#include "core/ShowModified.h"
#include "playback/cues/CueListClass.h"
#include "playback/cues/ValueMarks.h"
#include "scripting/macros/StoredMacroRunner.h"
#include "scripting/properties/ItemProperties.h"
#include "scripting/properties/ObjectProperties.h"
#include "values/FixtureClass.h"

namespace {
// --- Cues ---

CueClass* FindCue(std::uint32_t handle) { return PtrMapClass::Find(cuePool, Handle(handle)); }
CueListClass* FindList(std::uint32_t handle) { return PtrMapClass::Find(cueListPool, Handle(handle)); }

QString FormatFlags(const CueClass& cue) {
    // The values up to 0x04 form one number, not separate bits: 0x03 is a state of its own, and at
    // most one of them is added below. From 0x10 on they are single bits. A followed cue that runs
    // as the current one, with nothing else set, gives 0x12 and so the text "18".
    enum Flag {
        RunsAlong = 0x01,
        RunsAsCurrent = 0x02,
        IsCurrent = 0x03,
        IsCurrentOfReleased = 0x04,
        IsFollowed = 0x10,
        HasParts = 0x20,
        HasEffects = 0x40,
        IsHalted = 0x80,
        HasOwnTimes = 0x100,
    };
    const CueListClass* const list = cue.GetCueList();
    int flags = (cue.parts.size() > 1 ? HasParts : 0) | (cue.effects.IsEmpty() ? 0 : HasEffects) |
                (cue.timingTable.IsEmpty() ? 0 : HasOwnTimes);
    // How a cue runs is known only through its list, so without one just the flags for its
    // contents are given.
    if (list == nullptr) return QString::number(flags);
    const CueClass* const before = list->GetItem(cue.position - 1);
    // This flag depends on the cue before: it needs a follow time other than -1, which stands for
    // none, and no link of its own.
    if (before != nullptr && before->followTime != -1 && !before->loopTarget) flags |= IsFollowed;
    const bool isActive = list->FindActiveCue(cue.handle) != nullptr;
    if (list->GetCurrentItem() != &cue) {
        flags |= isActive ? RunsAlong : 0;
    } else if (isActive) {
        // IsHalted takes the place of RunsAsCurrent here, so a reader who looks for the current
        // cue has to test both.
        flags |= list->IsHalted() ? IsHalted : RunsAsCurrent;
    } else {
        flags |= list->run.isReleased ? IsCurrentOfReleased : IsCurrent;
    }
    return QString::number(flags);
}

QString FormatPart(const CueClass& cue, const RunItemPartClass& part) {
    // Part ids 0 and 1 both mean the first part, which shows the label of the cue. Id 2 gives 'A'
    // + 1 and reads "Part B".
    const bool isFirst = part.partId < 2;
    const QChar letter('A' + (isFirst ? 0 : part.partId - 1));
    return QString("Part ") + letter + ":" + (isFirst ? cue.label : part.label) + "\r\n";
}

// A delay of 500 and a time of 2000 give "0.5/2"; without a delay only "2" remains.
QString FormatTiming(int delay, int time) { return (delay == 0 ? QString() : Decimal(delay) + "/") + Decimal(time); }

QString FormatFollow(const CueClass& cue) {
    // Negative follow times are codes, the others are milliseconds: 2500 reads "In time 2.5".
    switch (cue.followTime) {
        case -1:
            return "None";
        case -2:
            return "After Fade";
        case -3:
            return "Immediate";
        default:
            return "In time " + Decimal(cue.followTime);
    }
}

QString FormatTimes(const CueClass& cue) {
    // Indexed with the groups of a part, so the names must keep the order of those groups and be
    // no fewer.
    constexpr const char* groupNames[] = {"Up ", "Down ", "Position ", "Color ", "Gobo ", "Lens ", "Special "};
    QString text = QString("Parts: %1\r\n").arg(cue.parts.size());
    for (const RunItemPartClass& part : cue.parts) {
        text += FormatPart(cue, part);
        // Follow and link belong to the whole cue, so they stand with the first part only.
        if (&part == &cue.parts.front()) {
            const CueListClass* const list = cue.GetCueList();
            const CueClass* const linked = list == nullptr ? nullptr : list->FindCue(cue.loopTarget);
            text += "Follow: " + FormatFollow(cue) + "\t";
            text += "Link: " + (linked == nullptr ? "None" : FormatThousandths(linked->number)) + "\t";
        }
        const TimingGroup& up = part.groups[RunItemPartClass::Up];
        for (std::size_t group = 0; group < part.groups.size(); ++group) {
            // A group with a negative time follows Up, and then takes both values from there: a
            // delay of its own is not shown.
            const TimingGroup& own = part.groups[group].time >= 0 ? part.groups[group] : up;
            text += groupNames[group] + FormatTiming(own.delay, own.time) + "\t";
        }
        const bool hasTimecode = !cue.smpteTimesMs.IsEmpty();
        const int timecode = static_cast<int>(cue.smpteTimesMs.KeyAt(0));
        text += "SMPTE " + (hasTimecode ? FormatMillisecondsAsFrames(timecode) : "-:-:-:-") + "\r\n";
    }
    return text;
}

QString FormatOwnTimes(const CueClass& cue) {
    if (cue.timingTable.IsEmpty()) return {};
    QString text;
    cue.timingTable.ForEachValue([&](RowTableClass::Cell handle, RowTableClass::Row times) {
        if (const AttributeClass* const attribute = attributePool->Find(Handle(handle))) {
            text += NameOf(*attribute) + ":" + FormatTiming(static_cast<int>(times[0]), static_cast<int>(times[1]));
        }
        // The tab is added even if the attribute is gone from the pool, so the columns still match
        // the rows of the table.
        text += '\t';
    });
    return text + "\r\n";
}

const char* MarkOf(const CueState& state, Handle attribute) {
    const TrackedValue* const tracked = FindTracked(state, attribute);
    // An attribute that the state doesn't track is handled as direction 0.
    switch (tracked == nullptr ? 0 : tracked->direction) {
        case ValueFlag::Rising:
            return " +";
        case ValueFlag::Falling:
            return " -";
        case ValueFlag::Unmoved:
            return " *";
        default:
            return " =";
    }
}

QString FormatLevels(const CueClass& cue) {
    QString text = QString("Parts: %1\r\n").arg(cue.parts.size());
    CueListClass* const list = cue.GetCueList();
    const std::optional<CueState> state = list == nullptr ? std::nullopt : list->GetCueState(cue.position);
    // The marks behind the levels need the state of the list at this cue. Without it the answer
    // ends after the count of parts.
    if (!state) return text;
    std::vector<std::pair<Handle, std::int32_t>> values;
    cue.values.ForEachValue([&](RowTableClass::Cell attribute, RowTableClass::Row value) {
        if (IsLeftToOthers(cue, Handle(attribute))) return;
        values.emplace_back(attribute, static_cast<std::int32_t>(value[0]));
    });
    // Sorting by fixture alone, and stably, keeps the attributes of one fixture in the order of
    // the value table.
    std::ranges::stable_sort(values, {}, [](const auto& value) { return value.first.fixtureNumber(); });
    for (const RunItemPartClass& part : cue.parts) {
        text += FormatPart(cue, part);
        for (const auto& [handle, value] : values) {
            const bool isOfPart = cue.FindPart(cue.GetPartId(handle)) == &part;
            // Values of another part or of a missing fixture leave no trace in the text, while a
            // missing attribute still leaves its tab.
            if (!isOfPart || fixturePool->GetFixture(handle.fixtureNumber()) == nullptr) continue;
            if (AttributeClass* const attribute = attributePool->Find(handle)) {
                text += FormatRecorded(*attribute, value, false);
                if (attribute->IsIntensity()) text += MarkOf(*state, handle);
            }
            text += '\t';
        }
    }
    return text + "\r\n";
}

// Names are compared exactly, so they must be in lower case here for callers that lower theirs.
// FormatFixtures needs the lambda around it because it takes the base class, and a pointer to it
// doesn't convert to the type of the field.
constexpr Property<CueClass> cueProperties[] = {
    {"handle", [](const CueClass& cue) { return QString::number(cue.handle.value()); }},
    {"index", [](const CueClass& cue) { return QString::number(cue.position + 1); }},
    {"name", [](const CueClass& cue) { return cue.label; }},
    {"number", [](const CueClass& cue) { return Decimal(cue.number); }},
    {"parent", [](const CueClass& cue) { return QString::number(cue.parentHandle.value()); }},
    {"flags", FormatFlags},
    {"fixturesin", [](const CueClass& cue) { return FormatFixtures(cue); }},
    {"printlevels", FormatLevels},
    {"printtimes", FormatTimes},
    {"printindtime", FormatOwnTimes},
    {"commands", [](const CueClass& cue) { return DescribeStoredMacro(cue.cueMacro) + "\t"; }},
    {"script", [](const CueClass& cue) { return cue.cueMacro.script + "\t"; }},
};

// Ties a property name to one number in the timing of a part, so that SetCueProperty can write all
// of them with a single statement.
struct TimeProperty {
    const char* name;
    RunItemPartClass::Group group;
    std::int32_t TimingGroup::*field;

    /// A negative time counts as none. Then a group has none of its own, and follows Up.
    std::int32_t Limit(int ms) const {
        // With -5, "downms" becomes asUp, while "timems" has nothing to follow and "downwaitms" is
        // a delay, so both become 0.
        const bool canFollow = field == &TimingGroup::time && group != RunItemPartClass::Up;
        return ms < 0 && canFollow ? TimingGroup::asUp : std::max(ms, 0);
    }
};
constexpr TimeProperty cueTimes[] = {
    {"timems", RunItemPartClass::Up, &TimingGroup::time},
    {"waitms", RunItemPartClass::Up, &TimingGroup::delay},
    {"downms", RunItemPartClass::Down, &TimingGroup::time},
    {"downwaitms", RunItemPartClass::Down, &TimingGroup::delay},
    {"positiontimems", RunItemPartClass::Position, &TimingGroup::time},
    {"positionwaitms", RunItemPartClass::Position, &TimingGroup::delay},
    {"colortimems", RunItemPartClass::Colour, &TimingGroup::time},
    {"colorwaitms", RunItemPartClass::Colour, &TimingGroup::delay},
    {"gobotimems", RunItemPartClass::Gobo, &TimingGroup::time},
    {"gobowaitms", RunItemPartClass::Gobo, &TimingGroup::delay},
    {"lenstimems", RunItemPartClass::Lens, &TimingGroup::time},
    {"lenswaitms", RunItemPartClass::Lens, &TimingGroup::delay},
};

// The handle must belong to an existing cue, as the pointer is used without a test. An unknown
// name returns early and leaves the show unmarked.
void SetCueProperty(std::uint32_t handle, const QString& name, const QString& value) {
    CueClass& cue = *FindCue(handle);
    const auto time =
        std::ranges::find_if(cueTimes, [&](const TimeProperty& t) { return name == QLatin1String(t.name); });
    if (name == "name") {
        cue.label = value;
        NextSequenceNumber(cue.changeStamp);
    } else if (name == "followtimems") {
        constexpr int atOnce = -3;
        // Keeps the codes -1 to -3 that FormatFollow knows and raises anything lower to -3.
        cue.followTime = std::max(LeadingInteger(value), atOnce);
        cue.TouchChangeCounters();
    } else if (time != std::end(cueTimes)) {
        // Writes to the first part only; further parts keep their times. "downms" with "2500" sets
        // the time of its Down group to 2500. The total is derived from such times, so it is
        // updated before the change is announced.
        cue.parts.front().groups[time->group].*time->field = time->Limit(LeadingInteger(value));
        cue.UpdateTotalTime();
        cue.TouchChangeCounters();
    } else {
        return;
    }
    SetShowModified(true);
}

// --- Cue lists ---

QString DescribeCue(Handle handle) {
    const CueClass* const cue = PtrMapClass::Find(cuePool, handle);
    if (cue == nullptr) return {};
    return "Cue " + FormatThousandths(cue->number) + (cue->label.isEmpty() ? "" : " " + cue->label);
}

// A list without a current or next cue gives empty text for it, and a negative remaining time
// reads "0". Indexes count from 1 for scripts but from 0 inside.
constexpr Property<CueListClass> cueListProperties[] = {
    {"currentcue", [](const CueListClass& list) { return DescribeCue(list.run.status.currentCue); }},
    {"currentcuenumber",
     [](const CueListClass& list) {
         const CueClass* const cue = PtrMapClass::Find(cuePool, list.run.status.currentCue);
         return cue == nullptr ? QString() : FormatThousandths(cue->number);
     }},
    {"handle", [](const CueListClass& list) { return QString::number(list.handle.value()); }},
    {"index", [](const CueListClass& list) { return QString::number(list.index + 1); }},
    {"name", [](const CueListClass& list) { return list.name; }},
    {"nextcue", [](const CueListClass& list) { return DescribeCue(list.run.status.nextCue); }},
    {"numcuesrunning", [](const CueListClass& list) { return QString::number(list.run.activeCues.size()); }},
    {"fadetimeremaining",
     [](const CueListClass& list) { return QString::number(std::max(list.run.status.remainingSeconds, 0)); }},
    {"numitems", [](const CueListClass& list) { return QString::number(list.GetItemCount()); }},
};

void SetCueListProperty(std::uint32_t handle, const QString& name, const QString& value) {
    constexpr int fastest = 1000;
    constexpr int percent = 1000;
    if (name != "rate") return;
    // Scripts give whole percent and the list holds thousandths of it: "150" is stored as 150000,
    // and "2000" is cut to 1000 and stored as 1000000.
    FindList(handle)->cueListRatePercent = std::clamp(LeadingInteger(value), 0, fastest) * percent;
    SetShowModified(true);
}

// --- Finding them ---

using Lists = ListObjects<cueListPool, cuePool>;

Handle FindParentList(lua_State* state, int index) {
    // Tests the type itself because lua_isnumber would also accept a string such as "12", which
    // has to count here as the beginning of a name.
    if (lua_type(state, index) == LUA_TNUMBER) {
        return Handle(Lists::FindListAt({}, static_cast<std::uint32_t>(NumberArgument(state, index)), false));
    }
    const CueListClass* const list = cueListPool->FindListByNamePrefix(TextArgument(state, index));
    return list == nullptr ? Handle() : list->handle;
}

std::vector<std::uint32_t> FindCuesInSpan(Handle parent, int first, int last) {
    std::vector<std::uint32_t> cues = Lists::FindAllItems(parent);
    std::erase_if(cues, [&](std::uint32_t handle) {
        const std::int64_t number = FindCue(handle)->number;
        // Both ends are whole cue numbers and belong to the span: 1 to 5 keeps 5000 but drops cue
        // 5.5, held as 5500. The product is taken in 64 bits, so a large bound from a script can't
        // overflow.
        return number < first * std::int64_t(1000) || number > last * std::int64_t(1000);
    });
    return cues;
}
}  // namespace

// The entries go by position, and a null one stands for something this kind doesn't offer. Reading
// a cue that is gone gives empty text, since Read tests the pointer.
constinit const ObjectKind cueKind = {
    "cue",
    FindParentList,
    Lists::FindAllItems,
    nullptr,
    Lists::FindItemAt,
    FindCuesInSpan,
    [](std::uint32_t cue, const QString& name) { return Read(cueProperties, FindCue(cue), name); },
    SetCueProperty,
    true,
};

// Lists have no parent, so FindAllLists and FindListAt ignore the handle they are given for one.
// Unlike cues they can be found by name, but not by a span of numbers.
constinit const ObjectKind cueListKind = {
    "cuelist",
    nullptr,
    Lists::FindAllLists,
    Lists::FindNamedList,
    Lists::FindListAt,
    nullptr,
    [](std::uint32_t list, const QString& name) { return Read(cueListProperties, FindList(list), name); },
    SetCueListProperty,
    false,
};
