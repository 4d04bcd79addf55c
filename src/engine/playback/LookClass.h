#pragma once

#include <QRgb>

#include "core/ColorModel.h"
#include "playback/OwnFade.h"
#include "playback/RunItemWithAttributesClass.h"
#include "playback/ValueFilter.h"
#include "records/StoredMacroClass.h"
#include "values/LookLayer.h"

class LookPageClass;

/// What the button of a look does.
enum class BumpMode : std::int32_t {
    BumpMomentary,
    Disabled,
    BumpToggle,
    BumpRadio,
    ActionMomentary,
    ActionToggle,
    ActionRadio,
    TimedMomentary,
};

/// What a look holds beyond other items; the defaults are those of a new look. Times are in ms, and for the whole way
/// from nothing to full.
struct LookData {
    LookType type = LookType::None;
    std::int32_t bumpLevel = 100000;
    /// How each group of attributes crosses over while the level moves: 0 with it, 1 at its start, 2 at its end.
    std::array<std::int32_t, 6> groupModes{};
    std::int32_t priority = 70;
    std::uint32_t inputAddress = 0;  ///< a DMX input that drives the level: protocol << 24 | channel; 0 none
    BumpMode bumpMode = BumpMode::BumpMomentary;
    QString groupName;  ///< looks of one name switch each other off in the radio modes
    std::int32_t bumpOnDelay = 0;
    std::int32_t bumpOnTime = 0;
    std::int32_t bumpOffWait = 0;
    std::int32_t bumpOffTime = 0;
    std::vector<MacroEntryClass> buttonMacros;
    std::int32_t upTime = 0;
    std::int32_t downTime = 0;
    QRgb swatch = 0;         ///< stands for the look on its button; black: its values do. Not kept in files.
    bool swatchSet = false;  ///< a gel: it gives every fixture its swatch in place of recorded values
};

/// How a look stands while the show runs; not kept in files.
struct LookRun {
    OwnFade levelFade;
    OwnFade bumpFade;  ///< while there is one, it gives the level
    /// A bump chase has pressed the button: the bump is as bright as the cue or look of that chase, and takes nothing
    /// away from the look's own level.
    std::optional<std::int32_t> chaseLevel;
    bool isActionOn = false;   ///< of a button that runs macros
    bool isTimedBump = false;  ///< the bump ends by itself once it is at its level
    std::int32_t level = 0;    ///< that the attributes know
    std::int32_t highest = 0;  ///< from where the level falls; 0 while it doesn't
    bool isOnStage = false;    ///< some attributes know the look
    /// The values that it is up with; what was recorded away from the stage since shows when it next comes up.
    std::optional<RowTableClass> shownValues;
    std::vector<Handle> leftEffects;  ///< that run on with those values, though the look has others since
    EngineTime upSince;               ///< when it last came on stage

    // A fader takes a level over where it meets it, and nobody goes below the fader from then on.
    std::int32_t faderLevel = 0;  ///< what a fader asked for last
    bool isPickedUp = false;
    // The hardware's part: where the console's fader for the look stands, or -1.
    std::int32_t faderPosition = -1;
    bool faderMatches = true;
};

/// A look: recorded values that play by their level, an entry of a look page. Operators know looks as memories and
/// palettes.
class LookClass : public RunItemWithAttributesClass, public LookData {
  public:
    LookClass() : RunItemWithAttributesClass("!LOK", 5) {}
    void OnAllocate() override;
    void OnRelease() override;
    QString Read(ShowFileStream& stream, int version, ShowObjectList* list) override;
    QString Write(ShowFileStream& stream) override;

    RunItemListClass* GetList() const override;
    LookPageClass* GetPage() const;

    LookType GetType() const { return type; }
    /// Another type also brings the priority that the show gives to it.
    void SetType(LookType type);
    bool IsLevelDriven() const {
        return type == LookType::Assertive || type == LookType::Exclusive || type == LookType::Additive;
    }
    bool IsInhibitive() const { return type == LookType::Inhibitive; }
    /// Takes the colour that the values show first as the look's own; white says nothing.
    void UpdateSwatchFromValues();
    /// What the look records now, at the level that it has.
    void SetValues(RowTableClass newValues);
    /// Becomes like another look, as far as its button goes and, if wanted, its values. False when it was so already.
    bool SyncFrom(const LookClass& source, bool copiesValues);

    // --- Playing, in LookPlayback.cpp ---

    /// In place of a time: as long as the look takes for such a way.
    static constexpr int ownTime = -1;

    /// Of the bump, if there is one.
    int GetLevel() const;
    int GetTargetLevel() const;
    int GetTargetWithoutBump() const;
    bool IsBumped() const { return bool(run.bumpFade); }
    /// And the bump is not on its way out.
    bool IsBumpOn() const { return run.bumpFade && !run.bumpFade->isRemovedWhenDone; }
    /// A fader that doesn't stand at the look's level has to meet it before it moves it.
    void FadeLevel(int level, int fadeMs = ownTime, int delayMs = 0, bool isFromFader = false);
    /// A bump chase gives the level of its owner. Who else presses a button that a chase holds takes it over.
    void Bump(bool isOn, std::optional<int> chaseLevel = {});
    /// The bump ends by itself once it is at its level.
    void BumpBriefly(std::optional<int> chaseLevel = {});
    /// The owner of the bump chase that holds the button, if one does, has another level.
    void FollowChase(int level);
    /// A button that does nothing any more lets go of what it has switched on.
    void SetBumpMode(BumpMode mode);
    /// The look's button, in a mode of its own unless another one is given.
    void HandleBumpButton(bool isPressed, std::optional<BumpMode> mode = {});
    void RunButtonMacros(bool isOn) const;
    /// A timed bump ends once it has arrived.
    void CheckTimedBump();
    /// One of the look's own fades has ended.
    void FadeEnded(const FadeClass& fade);

    // --- On stage, in LookEvaluation.cpp ---

    /// An exclusive look keeps its lights for itself also while it stands at nothing.
    void HoldIfExclusive();
    /// Tells the attributes of the look's level, and runs what depends on it. Without a level the page's master counts.
    void Evaluate(std::optional<int> pageMaster = {});
    /// The attributes forget the look; the next evaluation brings it back.
    void LeaveStage();
    void LeaveAttribute(AttributeClass& attribute) const;
    /// What the stage has from the look while it is up, and would have otherwise.
    const RowTableClass& GetShownValues() const { return run.shownValues ? *run.shownValues : values; }
    /// The look is up with other values from now on.
    void ShowValues(RowTableClass shown);
    /// Brings the stage in line with values that were changed there.
    void ShowEdit(const ValueFilter& filter = {});
    /// It is up, and on its way to where it gives the stage nothing.
    bool IsGoingDown() const;
    /// Puts the look's values into the programmer of a buffer.
    void LoadIntoProgrammer(Handle buffer, const LoadOptions& options) const;

    LookRun run;

  private:
    int GetLevelAtRest() const { return IsInhibitive() ? 100000 : 0; }
    int GetLevelWithoutBump() const;
    int LimitToChase(int bumpLevel, int ownLevel) const;
    bool PickUp(int& level);
    bool StayAboveFader(int& level);
    void LevelChanged(int before);
    void ForgetShownValues();
    void SetAction(bool isOn);
    void StartBumpFade(bool isOn);
    QString Transfer(ShowFileStream& stream, int version);
    std::optional<QRgb> ColourOf(Handle attribute, RowTableClass::Cell value) const;
};

/// The looks of the open show.
class MapLooksClass : public MapWithFixturesClass<LookClass> {
  public:
    explicit MapLooksClass(int sizeHint = 50, Handle firstHandle = Handle(0x7E000001))
        : MapWithFixturesClass(sizeHint, firstHandle) {}
    /// The look leaves the stage at once.
    void Remove(Handle look) override;

    struct Count {
        int general = 0;  ///< on pages for everything
        int group = 0;    ///< on pages for intensities
        int other = 0;
        friend bool operator==(const Count&, const Count&) = default;
    };
    /// How many looks hold the attribute, by the kind of their page.
    Count CountLooksWithAttribute(Handle attribute);

    /// Some look may follow another DMX input than before.
    void MarkInputsChanged() { areInputsOutOfDate_ = true; }
    /// Moves the looks whose inputs have new levels.
    void FollowInputs();

    // What the next tick does for looks.
    std::vector<Handle> timedBumps;
    struct PendingMacro {
        Handle look;
        StoredMacroClass macro;
    };
    std::vector<PendingMacro> pendingMacros;
    bool areMacrosDeferred = false;  ///< the macros of buttons join those, for the show must not change just now

  private:
    void CollectInputs();

    std::vector<Handle> inputLooks_;  ///< those that follow an input
    bool areInputsOutOfDate_ = true;
};
inline std::unique_ptr<MapLooksClass> lookPool;
