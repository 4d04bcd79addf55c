#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "core/Handle.h"
#include "core/StartTime.h"

class AttributeClass;
class FadeClass;

enum class LookType : std::int32_t { None, Assertive, Inhibitive, Exclusive, Additive };

/// The priority of a value that isn't there; smaller is higher.
inline constexpr std::int8_t noPriority = 101;
/// That of the programmer's values in the open show.
std::int8_t ProgrammerPriority();

/// Where a look's level goes, so that fades over it can head for the same place.
struct LookCourse {
    std::int32_t endLevel = 0;
    std::int32_t leftMs = 0;  ///< until it is there; 0: it stands
    bool isJump = false;      ///< it stays where it is until then

    std::int32_t LevelAfter(std::int32_t ms, std::int32_t level) const;
    /// The look will have left the stage by then.
    bool IsGoneAfter(std::int32_t ms) const { return leftMs > 0 && endLevel == 0 && ms >= leftMs; }
};

/// What decides between a look's value and a cue's.
struct LayerRank {
    /// Of two of the same priority the later one lies over the other.
    bool LiesOver(const LayerRank& cue) const {
        return priority != cue.priority ? priority < cue.priority : start >= cue.start;
    }
    friend bool operator==(const LayerRank&, const LayerRank&) = default;

    std::int8_t priority = noPriority;
    StartTime start = {};
};
/// Of a cue's value; the lowest when there is none.
LayerRank RankOf(const FadeClass* cue);

/// The buttons of a group of looks switch each other off.
enum class RadioButton : std::uint8_t { None, On, Off };

/// A button of a group of looks was pressed, or let go on its way. In the time that its look takes, the lamp goes from
/// the light that it had to that of the look, whatever the others of the group do meanwhile.
struct RadioWay {
    std::array<std::int32_t, 3> from{};  ///< the value, or the whole colour or position
    std::int8_t priority = noPriority;   ///< for which that was the light
    std::int32_t master = 0;             ///< of the page at that time
    std::int32_t wholeMs = 0;
};

/// What a look asks of one attribute while its level moves the attribute towards the look's value.
struct LookEntry {
    Handle look;
    LookType type = LookType::Assertive;
    std::int8_t priority = noPriority;
    StartTime start = {};
    std::int32_t value = 0;
    std::int32_t level = 0;
    std::int32_t firstLevel = 0;  ///< where the way begins and ends
    std::int32_t lastLevel = 0;
    std::int32_t master = 100000;              ///< of the page, where it has scaled the value already
    std::array<std::int32_t, 3> components{};  ///< of a colour, or pan, tilt and the way between them
    RadioButton radio = RadioButton::None;     ///< None also for looks that are up without their button
    LookCourse course = {};
    std::int32_t fadeMs = 0;  ///< the time of the whole course, without its delay

    // Kept by the table.
    std::int32_t intensityAtEntry = 0;
    /// A dark lamp takes the whole value at once. When the look fades out while others light the lamp, the value leaves
    /// with the level: the level where that began, or last turned, and the share that was left of the value.
    std::int32_t turnLevel = 0;
    std::int32_t turnShare = 0;
    std::optional<RadioWay> way = {};
    bool IsOnRadioWay() const { return way && course.leftMs > 0; }
};

/// The looks that move one attribute, and the value that they give together. Those of a better priority cross over from
/// the others, and of one priority the later ones from those that started first. When a cue has come between them, they
/// cross over from that. Guarded by the engine lock.
class AttributeLinkTable {
  public:
    /// The value that the entries give together. The source is empty when there are none.
    struct Merged {
        Handle look;
        LookType type = LookType::None;
        std::int8_t priority = noPriority;
        StartTime start;
        std::int32_t value = 0;
    };

    void Set(const AttributeClass& attribute, LookEntry entry);
    void Remove(Handle look);
    /// The lamp had light already when the look reached it, so that its colour and position are mixed.
    bool WasLitAtEntry(Handle look) const;
    void SetLitAtEntry(Handle look, bool wasLit);

    /// Works the entries together if anything changed since the last time. True when the value underneath, that of the
    /// cues, has moved.
    bool Update(const AttributeClass& attribute);
    /// The value that they would give over another value of the cues, some time later. With a limit, only those count
    /// that lie under a cue of that rank.
    std::int32_t GetValueOver(const AttributeClass& attribute, std::int32_t cueValue, const LayerRank& cue,
                              std::int32_t laterMs, const LayerRank* limit = nullptr) const;
    /// The value over which the merged look crosses: the same without that one.
    std::int32_t GetValueUnderMerged(const AttributeClass& attribute, std::int32_t cueValue,
                                     const LayerRank& cue) const;

    /// The look that gives the value once all of them are where they lead; empty when they all go.
    Handle FindLookAtRest() const;
    /// One of them crosses over from the value of a cue that has this rank, however bright that is.
    bool LieOver(const AttributeClass& attribute, const LayerRank& cue) const;
    /// Then nothing is left of the value of a cue that has this rank.
    bool HidesCueAtRest(const AttributeClass& attribute, const LayerRank& cue) const;

    const std::vector<LookEntry>& entries() const { return entries_; }
    const Merged& merged() const { return merged_; }
    /// Of the cue over which they lay when they were last worked together.
    const LayerRank& rankOfCue() const { return baseRank_; }

  private:
    template <class IsWanted>
    std::int32_t MergeOver(const AttributeClass& attribute, std::int32_t cueValue, const LayerRank& cue,
                           std::int32_t laterMs, std::int8_t priority, const IsWanted& isWanted) const;
    bool MergeOnce(const AttributeClass& attribute);
    std::optional<RadioWay> FindRadioWay(const AttributeClass& attribute, const LookEntry& turned) const;
    static bool IsLitOnlyBy(const AttributeClass& intensity, Handle look);

    std::vector<LookEntry> entries_;  ///< ascending by look
    /// Removed since the looks were last worked together. After an edit or import they come back, and lead on.
    std::vector<LookEntry> left_;
    Merged merged_;
    std::array<std::int32_t, 3> base_{};  ///< what the cues gave when the looks were merged
    LayerRank baseRank_;                  ///< and the rank of the one that did
    bool isOutOfDate_ = false;
};

/// The level of a look that lights or masters an intensity by itself.
struct LookLevel {
    Handle look;
    LookType type = LookType::None;
    std::int8_t priority = noPriority;
    std::int32_t level = 0;
    LookCourse course = {};
};

/// Such levels, one of each look, ascending by look.
class LookLevels {
  public:
    void Set(const LookLevel& level);
    bool Remove(Handle look);
    auto begin() const { return levels_.begin(); }
    auto end() const { return levels_.end(); }
    bool IsEmpty() const { return levels_.empty(); }

  private:
    std::vector<LookLevel> levels_;
};

/// What looks and inputs ask of an attribute.
struct LookLayerData {
    AttributeLinkTable entries;
    Handle source;  ///< the look that won among them, or the input

    // The rest is for intensities alone.
    LookLevels levels;   ///< of looks that add light
    LookLevels masters;  ///< of looks that hold it down
    std::array<std::int32_t, 4> sceneLevels{};
    std::array<std::int32_t, 4> sceneMasters{};
    std::array<std::int32_t, 2> inputLevels{};
};
