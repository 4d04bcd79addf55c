#include "show/backup/TrackingStateClass.h"

#include <zlib.h>

#include <QScopedValueRollback>
#include <map>
#include <unordered_map>
#include <unordered_set>

#include "core/Base64.h"
#include "core/EngineState.h"
#include "core/Level.h"
#include "core/LogFileClass.h"
#include "core/OneAfterTheOther.h"
#include "core/OutgoingGate.h"
#include "playback/cues/CueListClass.h"
#include "playback/cues/CueUnderway.h"
#include "playback/cues/ValueStarts.h"
#include "playback/looks/LookClass.h"
#include "playback/rooms/MemoryControl.h"
#include "records/ShowFileStream.h"
#include "show/ShowFiles.h"
#include "show/backup/MasterLevels.h"
#include "show/backup/TelnetClientDataClass.h"
#include "triggers/VariableClass.h"
#include "triggers/timecode/TimecodeClocksClass.h"
#include "values/AttributeRows.h"
#include "values/FixtureClass.h"

namespace {
// In the place of a handle. Each has one value, except for the version: another version of the program, and whoever
// reads the state over the API, passes over those that it doesn't know.
constexpr Handle showStampItem(0x01005011);
constexpr Handle versionItem(0x01005013);
constexpr Handle showEditionItem(0x01005017);
constexpr Handle mainConsoleItem(0x0100501F);  ///< the address of the console that the sender follows itself
constexpr Handle masterItem(0x01005022);       ///< a master that isn't at full
constexpr Handle masterLevelItem(0x01005024);  ///< where it stands
constexpr Handle clockItem(0x01005023);        ///< an internal timecode clock, and whether it runs
constexpr Handle clockTimeItem(0x01005025);    ///< where that stands, below 0, for some times are marks of texts
constexpr Handle inputItem(0x01005029);    ///< the place among the last inputs, and in the low byte its level above 0
constexpr Handle haltedItem(0x01005015);   ///< the list that it names stays at its cue, though another one would follow
constexpr Handle stationItem(0x0100502A);  ///< a text: a wall station's node, and where each of its controls stood
// After a list whose cue is on its way; then come the attributes that haven't arrived, with their values.
constexpr Handle cueLeftItem(0x0100501C);       ///< the time until the cue is complete
constexpr Handle haltedCueItem(0x01005018);     ///< the same, but the list is halted
constexpr Handle haltedFollowItem(0x01005019);  ///< the time until the next cue follows
constexpr Handle valuesLeftItem(0x0100501E);    ///< the time until the next values arrive, if it isn't that of the cue
constexpr Handle chosenNextItem(0x01005027);    ///< after a list: the number of the cue that was chosen to come next
constexpr Handle readyForItem(0x01005028);  ///< after a list: the number of the cue for which the next lamps got ready
constexpr Handle loopItem(0x0100502B);      ///< after a list: the number of a cue whose loop has begun
constexpr Handle loopRoundsItem(0x0100502C);  ///< how many of its rounds are still to come
// After a look or its button. The first two are there while its level is on its way, or if the button goes off by
// itself.
constexpr Handle lookEndItem(0x0100501A);       ///< the level to which it leads
constexpr Handle lookLeftItem(0x0100501B);      ///< the time until it is there
constexpr Handle lampsItem(0x0100501D);         ///< the first of some lamps that were lit as it came
constexpr Handle lampsEndItem(0x01005026);      ///< the last of them
constexpr std::uint32_t bumpMark = 0x0E000000;  ///< a look's handle lacks these bits where it stands for its button
// A button whose light is going out has its time as a text, and a cue its attribute where it is about a single value.
// Older versions pass over these: as numbers, they would press the button and move all that the cue records.

// In the place of a value.
constexpr std::int32_t longestMs = 0x01000000;  ///< below the tags, and more than anybody waits for
constexpr std::uint32_t releasedBit = 0x40000000;
constexpr std::uint32_t runningBit = 0x40000000;  ///< of a clock
enum Tag : std::uint32_t {
    ShortText = 0x01005001,
    MediumText = 0x01005002,
    LongText = 0x01005003,
    UnusedDecimal = 0x01005004,
    EmptyText = 0x01005021,
};
bool IsTag(std::uint32_t word) { return (word >= ShortText && word <= UnusedDecimal) || word == EmptyText; }

std::uint32_t Crc(QByteArrayView bytes) {
    return static_cast<std::uint32_t>(
        crc32_z(0, reinterpret_cast<const Bytef*>(bytes.data()), static_cast<z_size_t>(bytes.size())));
}

// --- Building ---

using LampsByCue = std::map<Handle, std::vector<std::uint32_t>>;

/// Those that got ready for a later cue, and that something else has lit since.
LampsByCue FindReadyLamps() {
    LampsByCue lamps;
    fadePool->ForEach([&](const FadeClass& fade) {
        // Where another list aims the lamp, this one's value doesn't show.
        if (fade.isFree || !fade.IsOfLaterCue() || fade.attribute == nullptr) return;
        if (fade.buffer != liveBuffer || fade.attribute->chosenFade != &fade) return;
        const FixtureClass* const fixture = fade.attribute->fixture;
        const AttributeClass* const intensity = fixture == nullptr ? nullptr : fixture->GetIntensityAttribute();
        if (intensity != nullptr && intensity->layerValue > 0) lamps[fade.markedForCue].push_back(fixture->number());
    });
    return lamps;
}

class StateWriter {
  public:
    template <class... Words>
    void Add(Handle handle, Words... words) {
        items_.Little(handle.value());
        (items_.Little(static_cast<std::uint32_t>(words)), ...);
    }

    bool AddCueList(const CueListClass& list) {
        const CueClass* const cue = list.GetCurrentItem();
        if (cue != nullptr)
            Add(list.handle, static_cast<std::uint32_t>(cue->number) | (list.run.isReleased ? releasedBit : 0));
        return cue != nullptr;
    }

    void AddUnderway(const CueListClass& list, std::size_t mostValues) {
        const CueClass* const cue = list.GetCurrentItem();
        if (cue == nullptr || list.run.isReleased) return;
        const CueUnderway underway = CueUnderway::Of(list, mostValues);
        const bool isHalted = underway.isHalted && underway.IsUnderway();
        const bool isStaying = !list.run.followTimer && (list.IsChase() || cue->followTime != -1);
        if (isHalted || isStaying) Add(haltedItem, list.handle.value());
        if (!underway.IsUnderway()) return;
        Add(isHalted ? haltedCueItem : cueLeftItem, underway.leftMs);
        if (underway.followMs != CueUnderway::noFollow) Add(haltedFollowItem, underway.followMs);
        int leftMs = underway.leftMs;
        for (const CueUnderway::Value& value : underway.values) {
            if (std::exchange(leftMs, value.leftMs) != value.leftMs) Add(valuesLeftItem, leftMs);
            Add(value.attribute, value.value);
        }
    }

    /// Call this last for a list: an older version takes what follows this item for that of another object.
    void AddChosenNext(const CueListClass& list) {
        const CueClass* const next = list.FindCue(list.run.nextItem);
        if (next != nullptr && !list.run.isReleased) Add(chosenNextItem, next->number);
    }

    /// Lamps that are still dark get ready again; those that something else has lit since can't. Call this last, too.
    void AddReadyLamps(const CueListClass& list, const LampsByCue& lamps) {
        for (const auto& [handle, numbers] : lamps) {
            const CueClass* const cue = list.FindCue(handle);
            if (cue == nullptr) continue;
            Add(readyForItem, cue->number);
            AddLamps(numbers);
        }
    }

    /// Call this last, too.
    void AddLoops(const CueListClass& list) {
        for (int position = 0; position < list.GetItemCount(); ++position) {
            const CueClass* const cue = list.GetItem(position);
            if (cue == nullptr || cue->loopCounter == 0 || list.run.isReleased) continue;
            Add(loopItem, cue->number);
            Add(loopRoundsItem, cue->loopCounter);
        }
    }

    void AddLook(const LookClass& look) {
        // An inhibitive look that nobody has touched stands at full, and would go out if it weren't named.
        const int level = look.run.levelFade ? look.run.levelFade->GetValue() : look.IsInhibitive() ? fullLevel : 0;
        const bool isMoving = look.run.levelFade && !look.run.levelFade->IsComplete();
        if (level > 0 || isMoving) Add(look.handle, level);
        if (isMoving) AddCourse({look.run.levelFade->GetEndValue(), look.run.levelFade->GetLeftMs()});
        if (!look.IsBumped() || look.run.chaseLevel) return;  // a chase presses the button anew
        const Handle button(look.handle.value() & ~bumpMark);
        const BumpCourse bump = look.GetBumpCourse();
        if (!bump.isOn) return AddNumberAsText(button, static_cast<std::uint32_t>(std::min(bump.leftMs, longestMs)));
        Add(button, fullLevel);
        const bool isTimed = look.bumpMode == BumpMode::TimedMomentary;
        if (isTimed || bump.endsByItself || bump.leftMs > 0)
            AddCourse({bump.endsByItself ? 0 : fullLevel, bump.leftMs});
    }

    /// What this cue records has been on stage since then, or only its value for the attribute.
    void AddTracked(Handle cue, Handle attribute) { attribute ? AddNumberAsText(cue, attribute.value()) : Add(cue, 0); }

    /// There the look mixes with the colours and places of others; dark lamps have taken its own.
    void AddLitLamps(const LookClass& look) {
        if (!look.run.isOnStage) return;
        std::vector<std::uint32_t> lamps;
        ForEachAttributeIn(look.GetShownValues(), [&](const AttributeClass& attribute, RowTableClass::Row) {
            // An intensity doesn't mix by this, and enters anew when its page comes up.
            if (attribute.IsIntensity() || attribute.looks == nullptr) return;
            const bool isMixing = attribute.looks->entries.WasLitAtEntry(look.handle);
            if (isMixing) lamps.push_back(attribute.handle.fixtureNumber());
        });
        AddLamps(lamps);
    }

    void AddVariable(const VariableClass& variable) {
        if (variable.value.isEmpty()) return Add(variable.handle, EmptyText);
        const int number = variable.numericValue;
        const bool isNumber = number >= 0 && variable.value == QString::number(number);
        if (isNumber && !IsTag(static_cast<std::uint32_t>(number))) return Add(variable.handle, number);
        AddText(variable.handle, variable.value.toUtf8());
    }

    void AddStation(std::uint32_t node, const MemoryControl::LastInputs::Controls& controls) {
        QByteArray text = QByteArray::number(node);
        for (const auto& control : controls) text += ' ' + (control ? QByteArray::number(*control) : "?");
        AddText(stationItem, text);
    }

    QByteArray Text() const {
        QByteArray lines = CBase64Coding::Encode(items_.bytes());
        while (lines.endsWith('\0')) lines.chop(1);
        return FormatCrc(items_.bytes()) + "\r\n" + lines + "\r\n";
    }

  private:
    void AddCourse(const LookCourse& course) {
        Add(lookEndItem, course.endLevel);
        Add(lookLeftItem, std::min(course.leftMs, longestMs));
    }

    void AddLamps(std::vector<std::uint32_t> numbers) {
        std::ranges::sort(numbers);
        for (auto next = numbers.begin(); next != numbers.end() && lampsLeft_ > 0; --lampsLeft_) {
            const std::uint32_t first = *next;
            std::uint32_t last = first;
            while (++next != numbers.end() && *next <= last + 1) last = *next;
            Add(lampsItem, first);
            Add(lampsEndItem, last);
        }
    }

    void AddNumberAsText(Handle handle, std::uint32_t number) { AddText(handle, QByteArray::number(number)); }

    void AddText(Handle handle, const QByteArray& text) {
        const auto length = static_cast<std::uint32_t>(text.size());
        if (length <= 0xFF) {
            Add(handle, ShortText);
            items_.Little(static_cast<std::uint8_t>(length));
        } else if (length <= 0xFFFF) {
            Add(handle, MediumText);
            items_.Little(static_cast<std::uint16_t>(length));
        } else {
            Add(handle, LongText, length);
        }
        items_.Put(text);
    }

    ByteWriter items_;
    int lampsLeft_ = 500;  ///< a state that is too long is lost
};

// --- Applying ---

/// The items of a text whose CRC is right.
std::optional<QByteArray> Unpack(const QByteArray& text) {
    const qsizetype lineEnd = std::ranges::find_if(text, [](char c) { return c == '\r' || c == '\n'; }) - text.begin();
    if (lineEnd == text.size()) return {};
    qsizetype start = 0;
    while (start + 1 < lineEnd && text[start] == '0') ++start;
    bool isNumber = false;
    const auto expected = static_cast<std::uint32_t>(text.mid(start, lineEnd - start).toLongLong(&isNumber));
    const QByteArray items = CBase64Coding::Decode(text.mid(lineEnd)).bytes;
    return isNumber && Crc(items) == expected ? std::optional(items) : std::nullopt;
}

struct Value {
    std::optional<std::int32_t> number{};
    std::optional<QString> text{};
};

/// A row of fixture numbers.
struct Lamps {
    std::int32_t first = 0;
    std::int32_t last = 0;
    std::int32_t readyFor = 0;  ///< the number of a cue
};

/// What a text says, in its order.
struct State {
    std::optional<std::array<std::int32_t, 3>> version;
    std::optional<std::int32_t> showStamp;
    std::int32_t showEdition = 0;
    std::uint32_t mainConsole = 0;
    MasterLevels masters;
    TimecodeClocksClass::InternalClocks clocks;
    MemoryControl::LastInputs inputs;
    std::unordered_set<Handle> stayingLists;
    std::unordered_map<Handle, CueUnderway> cuesUnderway;  ///< by their lists
    std::unordered_map<Handle, std::int32_t> chosenNext;   ///< cue numbers by their lists
    /// By their lists the numbers of cues whose loops have begun, with the rounds that are still to come.
    std::unordered_map<Handle, std::vector<std::pair<std::int32_t, std::int32_t>>> loops;
    /// Cue lists, looks and their buttons; and cues, where values began that track from them, with the attribute if it
    /// is about one.
    std::vector<std::pair<Handle, std::int32_t>> played;
    std::unordered_map<Handle, LookCourse> courses;             ///< of looks and buttons whose levels are on their way
    std::unordered_map<Handle, std::vector<Lamps>> litLamps;    ///< by looks that came when these had light
    std::unordered_map<Handle, std::vector<Lamps>> readyLamps;  ///< by lists for whose later cues these got ready
    std::vector<std::pair<Handle, Value>> variables;
};

Value ReadValue(ByteReader& items) {
    const auto word = items.Little<std::uint32_t>();
    if (!IsTag(word)) return {.number = static_cast<std::int32_t>(word)};
    const qsizetype length = word == EmptyText    ? 0
                             : word == LongText   ? items.Little<std::uint32_t>()
                             : word == MediumText ? items.Little<std::uint16_t>()
                                                  : items.Little<std::uint8_t>();
    const QByteArrayView text = items.Take(length);
    return word == UnusedDecimal || items.Failed() ? Value() : Value{.text = TextFromFile(text)};
}

void ReadStation(const QString& text, MemoryControl::LastInputs& inputs) {
    const QStringList words = text.split(' ');
    MemoryControl::LastInputs::Controls& controls = inputs.stations[words.front().toUInt()];
    for (const QString& word : words.sliced(1)) {
        bool isKnown = false;
        const auto level = static_cast<std::uint8_t>(word.toUInt(&isKnown));
        controls.push_back(isKnown ? std::optional(level) : std::nullopt);
    }
}

State ReadState(const QByteArray& bytes) {
    State state;
    state.inputs.values.fill(0);      // what nothing was heard of counts from there, as in a show that has just begun
    CueUnderway* underway = nullptr;  // what the next items are about
    int leftMs = 0;
    std::uint32_t clock = 0;
    std::int32_t loopOf = 0;
    Lamps lamps;
    ByteReader items(bytes);
    while (const Handle handle{items.Little<std::uint32_t>()}) {
        const Value value = ReadValue(items);
        if (handle == versionItem) {
            state.version = std::array{value.number.value_or(0), items.Little<int>(), items.Little<int>()};
        } else if (handle == showStampItem) {
            state.showStamp = value.number;
        } else if (handle == showEditionItem) {
            state.showEdition = value.number.value_or(0);
        } else if (handle == mainConsoleItem) {
            state.mainConsole = static_cast<std::uint32_t>(value.number.value_or(0));
        } else if (handle == masterItem) {
            state.masters.emplace_back(Handle(static_cast<std::uint32_t>(value.number.value_or(0))), fullLevel);
        } else if (handle == masterLevelItem && !state.masters.empty()) {
            state.masters.back().second = value.number.value_or(fullLevel);
        } else if (handle == clockItem) {
            clock = static_cast<std::uint32_t>(value.number.value_or(0));
        } else if (handle == clockTimeItem && (clock & ~runningBit) < state.clocks.size()) {
            const int time = -std::max(value.number.value_or(0), -timecodeDay);
            state.clocks[clock & ~runningBit] = {(clock & runningBit) != 0, {}, time, time};
        } else if (handle == inputItem) {
            const auto input = static_cast<std::uint32_t>(value.number.value_or(0));
            if (input >> 8 < state.inputs.values.size()) state.inputs.values[input >> 8] = input & 0xFF;
        } else if (handle == stationItem) {
            ReadStation(value.text.value_or(QString()), state.inputs);
        } else if (handle == haltedItem) {
            state.stayingLists.insert(Handle(static_cast<std::uint32_t>(value.number.value_or(0))));
        } else if ((handle == cueLeftItem || handle == haltedCueItem) && !state.played.empty()) {
            leftMs = value.number.value_or(0);
            underway = &state.cuesUnderway[state.played.back().first];
            *underway = {.isHalted = handle == haltedCueItem, .leftMs = leftMs};
        } else if (handle == chosenNextItem && !state.played.empty()) {
            state.chosenNext[state.played.back().first] = value.number.value_or(0);
        } else if (handle == loopItem) {
            loopOf = value.number.value_or(0);
        } else if (handle == loopRoundsItem && !state.played.empty()) {
            state.loops[state.played.back().first].emplace_back(loopOf, std::max(value.number.value_or(0), 0));
        } else if (handle == haltedFollowItem && underway != nullptr) {
            underway->followMs = value.number.value_or(0);
        } else if (handle == valuesLeftItem) {
            leftMs = value.number.value_or(0);
        } else if (handle.IsFixtureOrAttribute() && underway != nullptr) {
            underway->values.push_back({handle, value.number.value_or(0), leftMs});
        } else if (handle == lookEndItem && !state.played.empty()) {
            state.courses[state.played.back().first].endLevel = value.number.value_or(0);
        } else if (handle == lookLeftItem && !state.played.empty()) {
            state.courses[state.played.back().first].leftMs = std::max(value.number.value_or(0), 0);
        } else if (handle == readyForItem) {
            lamps.readyFor = value.number.value_or(0);
        } else if (handle == lampsItem) {
            lamps.first = value.number.value_or(0);
        } else if (handle == lampsEndItem && !state.played.empty()) {
            lamps.last = value.number.value_or(0);
            const Handle item = state.played.back().first;
            const bool isOfList = item.kind() == HandleKind::CueList;
            (isOfList ? state.readyLamps[item] : state.litLamps[Handle(item.value() | bumpMark)]).push_back(lamps);
        } else if (handle.kind() == HandleKind::Variable) {
            state.variables.emplace_back(handle, value);
        } else if (value.number) {
            state.played.emplace_back(handle, *value.number);
        } else if (value.text && handle.kind() == HandleKind::Cue) {
            state.played.emplace_back(handle, static_cast<std::int32_t>(value.text->toUInt()));
        } else if (value.text && Handle(handle.value() ^ bumpMark).kind() == HandleKind::Look) {
            state.played.emplace_back(handle, 0);
            state.courses[handle].leftMs = std::max(value.text->toInt(), 0);
        }
    }
    return state;
}

PlayedValue ValueOf(Handle cue, std::int32_t attribute) { return {cue, Handle(static_cast<std::uint32_t>(attribute))}; }

/// Follows the cue lists, which a text names in the order of their starts.
class CueListFollower {
  public:
    CueListFollower(int fadeMs, const State& state)
        : fadeMs_(fadeMs), presentStarts_(FindValueStarts(FindSingleValues(state))) {}
    /// What tracks from this cue has its place here, though its list has gone on since.
    void FollowTracked(const PlayedValue& value) {
        const auto present = presentStarts_.find(value);
        const bool isOnStage = present != presentStarts_.end();
        const bool isInPlace = isOnStage && present->second >= latestStart_;
        const StartTime start = trackedStarts_[value] = isInPlace ? present->second : TakeStartTime();
        // From now on the list has the cue in its course, so that this happens once.
        const bool isOfCourse = !value.attribute && GetCueListOfCue(value.cue) != nullptr;
        if (isOnStage || isOfCourse) latestStart_ = start;
    }
    /// A list that the text names behind this look has come up since, also if it was there before.
    void PassLook(Handle handle) {
        const LookClass* const look = lookPool->Find(handle);
        if (look != nullptr && look->run.shownValues) latestStart_ = std::max(latestStart_, look->run.upSince);
    }
    /// Call this when all lists have followed.
    void PlaceTracked() const { PlaceValues(trackedStarts_); }
    void Follow(Handle handle, std::uint32_t value, const State& state) {
        const bool isReleased = (value & releasedBit) != 0;
        CueListClass* const list = cueListPool->Find(handle);
        if (list == nullptr) return;
        // One that was recorded since the last save is not here; the cue before it comes nearest to what was on stage.
        const int number = static_cast<int>(value & ~releasedBit);
        CueClass* const cue = list->GetItem(list->FindIndexAtOrBefore(number));
        if (isReleased) return StandReleased(*list, cue);
        TakeUpLoops(*list, state);
        const bool isStaying = state.stayingLists.contains(handle);
        const CueUnderway* const underway =
            cue != nullptr && cue->number == number ? FindUnderway(handle, state) : nullptr;
        const bool isHalted = underway != nullptr && underway->isHalted;
        const bool isElsewhere = cue != list->GetCurrentItem() || (isHalted && !underway->IsHaltOf(*list));
        const bool isDue = list->run.isReleased || list->run.positionTime < latestStart_;
        if (!isHalted) list->Resume();
        if (cue != nullptr && (isElsewhere || isDue)) {
            const QString place = list->name + " Cue " + FormatThousandths(cue->number) + " " + cue->label;
            engineLog.Write((isElsewhere ? "Go to " : "Asserting ") + place, LogCode::Backup);
            const bool isTakenUp = isHalted || (underway != nullptr && !underway->values.empty());
            isTakenUp ? underway->TakeUp(*cue) : void(cue->Goto(TimeFor(underway)));
        }
        if (isStaying && !isHalted) {
            list->run.followTimer.Drop();
        } else if (!isStaying && !list->run.followTimer) {
            list->Advance(false);
        }
        const auto chosen = state.chosenNext.find(handle);
        const CueClass* const next =
            chosen == state.chosenNext.end() ? nullptr : list->FindItemByNumber(chosen->second);
        list->SetNextItem(next == nullptr ? Handle() : next->handle);
        if (const auto lamps = state.readyLamps.find(handle); lamps != state.readyLamps.end()) {
            for (const Lamps& ready : lamps->second) TakeUpReady(*list, ready);
        }
        latestStart_ = std::max(latestStart_, list->run.positionTime);
    }

  private:
    static void TakeUpLoops(CueListClass& list, const State& state) {
        list.ResetLoopCounters();
        const auto loops = state.loops.find(list.handle);
        if (loops == state.loops.end()) return;
        for (const auto& [number, rounds] : loops->second) {
            if (CueClass* const cue = list.FindItemByNumber(number)) cue->loopCounter = rounds;
        }
    }
    static std::set<PlayedValue> FindSingleValues(const State& state) {
        std::set<PlayedValue> values;
        for (const auto& [handle, value] : state.played) {
            if (handle.kind() == HandleKind::Cue && value != 0) values.insert(ValueOf(handle, value));
        }
        return values;
    }
    static void TakeUpReady(const CueListClass& list, const Lamps& lamps) {
        CueClass* const cue = list.FindItemByNumber(lamps.readyFor);
        for (const FixtureClass* fixture : fixturePool->fixtures()) {
            const auto number = static_cast<std::int32_t>(fixture->number());
            const bool isReady = number >= lamps.first && number <= lamps.last;
            if (isReady && cue != nullptr && fixture->intensity != nullptr) cue->TakeUpReady(*fixture->intensity);
        }
    }
    /// Without the light of its cue, which would cover that of the others on its way out.
    static void StandReleased(CueListClass& list, const CueClass* cue) {
        if (!list.run.isReleased) {
            engineLog.Write("Cue List " + list.name + " Released", LogCode::Backup);
            list.Release();
        }
        if (cue != nullptr && cue != list.GetCurrentItem()) list.SetCurrentIndex(cue->position);
    }
    static const CueUnderway* FindUnderway(Handle list, const State& state) {
        const auto found = state.cuesUnderway.find(list);
        return found == state.cuesUnderway.end() ? nullptr : &found->second;
    }
    /// A stand-by console keeps step with the main console's fade, so that the light goes on when it takes over.
    int TimeFor(const CueUnderway* cue) const {
        const bool keepsStep = backupFollowerFlag && fadeMs_ > 0 && cue != nullptr && cue->leftMs > 0;
        return keepsStep ? cue->leftMs : fadeMs_;
    }

    const int fadeMs_;
    StartTime latestStart_ = StartTime::min();
    const ValueStarts presentStarts_;
    ValueStarts trackedStarts_;
};

void FollowVariable(Handle handle, const Value& value) {
    VariableClass* const variable = variablePool->Find(handle);
    if (variable == nullptr || (!value.number && !value.text)) return;
    const QString text = value.number ? QString::number(*value.number) : *value.text;
    if (text != variable->value || variable->pending.due) variable->SetValue(text, VariableSource::Backup);
}

/// Follows the looks that a text names, and afterwards takes the others out.
class LookFollower {
  public:
    /// A look that the text names behind this list has come up since, also if it was there before.
    void PassList(Handle handle) {
        const CueListClass* const list = cueListPool->Find(handle);
        if (list != nullptr && !list->run.isReleased) latestStart_ = std::max(latestStart_, list->run.positionTime);
    }
    void Fade(Handle handle, int level, const State& state) {
        named_.insert(handle);
        LookClass* const look = lookPool->Find(handle);
        if (look == nullptr) return;
        TakePlace(*look);
        const auto course = state.courses.find(handle);
        const bool isMoving = course != state.courses.end();
        if (isMoving && IsOnItsWay(*look, course->second)) return MixWithLitLamps(*look, state);
        look->FadeLevel(level, 0);
        if (isMoving) look->FadeLevel(course->second.endLevel, course->second.leftMs);
        MixWithLitLamps(*look, state);
    }
    void Bump(Handle handle, bool isOn, const State& state) {
        bumped_.insert(handle);
        LookClass* const look = lookPool->Find(handle);
        if (look == nullptr) return;
        TakePlace(*look);
        if (named_.insert(handle).second) look->FadeLevel(0, 0);  // a level would have come before its button
        const auto told = state.courses.find(Handle(handle.value() ^ bumpMark));
        if (told != state.courses.end()) {
            const bool endsByItself = isOn && told->second.endLevel == 0;
            TakeUpBump(*look, {isOn, endsByItself, told->second.leftMs});
        } else if (look->bumpMode != BumpMode::TimedMomentary) {
            TakeUpBump(*look, {});
        } else if (!look->IsBumpOn()) {
            look->BumpBriefly();  // an older version doesn't say how long it has been on
        }
        MixWithLitLamps(*look, state);
    }
    void TakeOthersOut() const {
        lookPool->ForEach([&](LookClass& look) {
            if (!named_.contains(look.handle)) look.FadeLevel(0, 0);
            if (!look.IsBumped() || look.run.chaseLevel || bumped_.contains(look.handle)) return;
            look.Bump(false);
            look.run.bumpFade->Finish();  // the button may let it go out later or slowly
        });
    }

  private:
    /// Over the lists that the text names before it.
    void TakePlace(LookClass& look) const {
        if (!look.run.shownValues || look.run.upSince >= latestStart_) return;
        look.LeaveStage();
        look.run.upSince = TakeStartTime();
        look.Evaluate();
    }
    static void TakeUpBump(LookClass& look, const BumpCourse& course) {
        const bool isAlike = look.IsBumped() && !look.run.chaseLevel && IsInStep(look.GetBumpCourse(), course);
        if (!isAlike) look.TakeUpBump(course);
    }
    static void MixWithLitLamps(const LookClass& look, const State& state) {
        const auto found = state.litLamps.find(look.handle);
        const std::vector lit = found == state.litLamps.end() ? std::vector<Lamps>() : found->second;
        ForEachAttributeIn(look.GetShownValues(), [&](AttributeClass& attribute, RowTableClass::Row) {
            if (attribute.looks == nullptr) return;
            const auto lamp = static_cast<std::int32_t>(attribute.handle.fixtureNumber());
            const bool wasLit = std::ranges::any_of(
                lit, [lamp](const Lamps& lamps) { return lamp >= lamps.first && lamp <= lamps.last; });
            attribute.looks->entries.SetLitAtEntry(look.handle, wasLit);
            attributePool->AddToActiveList(attribute);
        });
    }
    /// A stand-by console moves the look as the main console does, and a little later.
    static bool IsOnItsWay(const LookClass& look, const LookCourse& course) {
        const FadeClass* const fade = look.run.levelFade.get();
        return fade != nullptr && !fade->IsComplete() && fade->GetEndValue() == course.endLevel &&
               IsInStep(fade->GetLeftMs(), course.leftMs);
    }
    static bool IsInStep(const BumpCourse& own, const BumpCourse& told) {
        return own.isOn == told.isOn && own.endsByItself == told.endsByItself && IsInStep(own.leftMs, told.leftMs);
    }
    static bool IsInStep(int ownLeftMs, int toldLeftMs) {
        constexpr int oneRequest = 1000;
        return std::abs(ownLeftMs - toldLeftMs) < oneRequest;
    }

    StartTime latestStart_ = StartTime::min();
    std::unordered_set<Handle> named_;
    std::unordered_set<Handle> bumped_;
};

void FollowClocks(TimecodeClocksClass::InternalClocks clocks) {
    for (TimecodeClocksClass::Internal& clock : clocks) clock.start = GetEngineTimeMs();
    for (int source = 0; source < ClockId::externalCount; ++source) {  // each console has MIDI inputs of its own
        const int mirror = ClockId::External(source).Mirror().index();
        clocks[mirror] = timecodeClocks.GetInternalClocks()[mirror];
    }
    timecodeClocks.SetInternalClocks(clocks);
}

void Follow(const State& state, int cueFadeMs) {
    // Until everything has come up, a lamp that another playlist is about to light would count as dark.
    const QScopedValueRollback noLampGetsReady(isMoveInBlackOff, true);
    OneAfterTheOther starts(state.played.size());
    CueListFollower lists(cueFadeMs, state);
    LookFollower looks;
    const auto follow = [&](Handle handle, std::int32_t value) {
        if (handle.kind() == HandleKind::CueList) {
            lists.Follow(handle, static_cast<std::uint32_t>(value), state);
        } else if (handle.kind() == HandleKind::Cue) {
            lists.FollowTracked(ValueOf(handle, value));
        } else if (handle.kind() == HandleKind::Look) {
            looks.Fade(handle, value, state);
        } else if (const Handle look(handle.value() ^ bumpMark); look.kind() == HandleKind::Look) {
            looks.Bump(look, value > 0, state);
        }
    };
    // The lists first: a look mixes with the light of those that were there before it.
    for (const bool isListsTurn : {true, false}) {
        for (std::size_t place = 0; place < state.played.size(); ++place) {
            const auto& [handle, value] = state.played[place];
            const bool isOfList = handle.kind() == HandleKind::CueList || handle.kind() == HandleKind::Cue;
            if (isListsTurn && !isOfList) lists.PassLook(Handle(handle.value() | bumpMark));
            if (!isListsTurn && handle.kind() == HandleKind::CueList) looks.PassList(handle);
            if (isOfList != isListsTurn) continue;
            starts.MoveTo(place);
            follow(handle, value);
        }
        if (isListsTurn) lists.PlaceTracked();
    }
    looks.TakeOthersOut();
    SetMasterLevels(state.masters);
    FollowClocks(state.clocks);
    for (const auto& [handle, value] : state.variables) FollowVariable(handle, value);
}
}  // namespace

QByteArray FormatCrc(QByteArrayView bytes) {
    return QByteArray::number(static_cast<std::int32_t>(Crc(bytes))).rightJustified(63, '0');
}

QByteArray TrackingStateClass::BuildTrackingState() {
    StateWriter state;
    state.Add(versionItem, engineVersion.major, engineVersion.minor, engineVersion.build);
    state.Add(showStampItem, showSettings->lastSaveTime);
    state.Add(showEditionItem, showFileEdition);
    if (backupFollowerFlag && trackingBackup != nullptr) state.Add(mainConsoleItem, trackingBackup->mainConsole());
    for (const auto& [master, level] : FindMasterLevels()) {
        state.Add(masterItem, master.value());
        state.Add(masterLevelItem, level);
    }
    // In the order in which they came up, so that the latest takes precedence on the other side too.
    struct Played {
        StartTime since;
        Handle handle;
        Handle attribute = {};
    };
    std::vector<Played> played;
    std::size_t listsWithValues = 0;
    const ListStarts listStarts = FindListStarts();
    for (const Handle handle : cueListPool->orderedLists) {
        const CueListClass* const list = cueListPool->Find(handle);
        if (list == nullptr) continue;
        played.push_back({listStarts.at(handle), handle});
        listsWithValues += CueUnderway::HasValues(*list);
    }
    lookPool->ForEach([&](const LookClass& look) {
        const FadeClass* const fade = look.run.GetFade();
        const bool isComing = !look.run.shownValues && fade != nullptr;  // its level has hardly left zero
        played.push_back({isComing ? fade->start : look.run.upSince, look.handle});
    });
    for (const auto& [value, since] : FindStartsUnderOthers(listStarts)) {
        played.push_back({since, value.cue, value.attribute});
    }
    std::ranges::stable_sort(played, {}, &Played::since);
    const LampsByCue readyLamps = FindReadyLamps();
    for (const auto& [since, handle, attribute] : played) {
        if (const CueListClass* const list = cueListPool->Find(handle)) {
            state.AddCueList(*list);
            state.AddUnderway(*list, CueUnderway::allValues / std::max<std::size_t>(listsWithValues, 1));
            state.AddChosenNext(*list);
            state.AddReadyLamps(*list, readyLamps);
            state.AddLoops(*list);
        } else if (handle.kind() == HandleKind::Cue) {
            state.AddTracked(handle, attribute);
        } else if (const LookClass* const look = lookPool->Find(handle)) {
            state.AddLook(*look);
            state.AddLitLamps(*look);
        }
    }
    for (int index = 0; const TimecodeClocksClass::Internal& clock : timecodeClocks.GetInternalClocks()) {
        if (clock.isRunning || clock.time > 0) {
            state.Add(clockItem, static_cast<std::uint32_t>(index) | (clock.isRunning ? runningBit : 0));
            state.Add(clockTimeItem, -clock.time);
        }
        ++index;
    }
    for (std::uint32_t place = 0; const std::optional<std::uint8_t> input : MemoryControl::lastInputs.values) {
        if (input.value_or(0) != 0) state.Add(inputItem, place << 8 | *input);
        ++place;
    }
    for (const auto& [node, controls] : MemoryControl::lastInputs.stations) state.AddStation(node, controls);
    variablePool->ForEach([&](const VariableClass& variable) { state.AddVariable(variable); });
    return state.Text();
}

QByteArray TrackingStateClass::BuildSavedState(std::span<const Handle> objects) {
    StateWriter state;
    for (const Handle handle : objects) {
        const CueListClass* const list = cueListPool->Find(handle);
        if (const LookClass* const look = lookPool->Find(handle)) {
            state.AddLook(*look);
        } else if (const VariableClass* const variable = variablePool->Find(handle)) {
            state.AddVariable(*variable);
        } else if (list == nullptr || !state.AddCueList(*list)) {
            state.Add(Handle(), 0);
        }
    }
    return state.Text();
}

bool TrackingStateClass::IsWhole(const QByteArray& text) { return Unpack(text).has_value(); }

std::uint32_t TrackingStateClass::FindMainConsoleOf(const QByteArray& text) {
    return ReadState(Unpack(text).value_or(QByteArray())).mainConsole;
}

bool TrackingStateClass::IsPlayedAlike(const QByteArray& text) {
    const auto played = [](const QByteArray& stateText) {
        State state = ReadState(Unpack(stateText).value_or(QByteArray()));
        // What is on its way out may be gone there already.
        std::erase_if(state.played,
                      [](const auto& item) { return item.first.kind() == HandleKind::Cue || item.second == 0; });
        return std::map<Handle, std::int32_t>(state.played.begin(), state.played.end());
    };
    return played(text) == played(BuildTrackingState());
}

TrackingStateClass::Result TrackingStateClass::Apply(const QByteArray& text, std::span<const std::int32_t> ownStamps,
                                                     int cueFadeMs) {
    showStamp.reset();
    const std::optional<QByteArray> bytes = Unpack(text);
    if (!bytes) return Result::Rejected;
    const State state = ReadState(*bytes);
    constexpr std::array own = {engineVersion.major, engineVersion.minor, engineVersion.build};
    if (backupFollowerFlag && state.version && *state.version != own) return Result::OtherVersion;
    showStamp = state.showStamp;
    showEdition = state.showEdition;
    if (showStamp && !ownStamps.empty() && std::ranges::count(ownStamps, *showStamp) == 0) return Result::Rejected;

    MemoryControl::isTakenUp = true;
    const bool isOfMain = backupFollowerFlag && ownStamps.empty();
    if (!isOfMain) MemoryControl::lastInputs = state.inputs;  // a stand-by has inputs of its own
    outgoingGate.Restore([&] { Follow(state, cueFadeMs); });
    return Result::Applied;
}
