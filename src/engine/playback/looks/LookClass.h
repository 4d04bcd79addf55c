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

/// How far a bump is.
struct BumpCourse {
    bool isOn = true;           ///< it comes up or stays; else it goes out
    bool endsByItself = false;  ///< once it is up
    std::int32_t leftMs = 0;    ///< until it is up or out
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
    OwnFade bumpFade;  ///< while there is one, the look's level is the bump's
    /// Set while a bump chase holds the button: the level of the chase's cue or look. It scales the bump, but never
    /// below the look's own level.
    std::optional<std::int32_t> chaseLevel;
    std::optional<bool> pressToggles;  ///< of a button that is held: letting go does nothing more
    bool isActionOn = false;           ///< of a button that runs macros
    bool isTimedBump = false;          ///< the bump ends by itself once it is at its level
    std::int32_t level = 0;            ///< that the attributes were told last
    std::int32_t highest = 0;          ///< the level at which the present way down began; 0 when there is none
    bool isOnStage = false;            ///< the look is entered in its attributes
    /// The values that the look plays while it is up. What was recorded blind since then shows when it next comes up.
    std::optional<RowTableClass> shownValues;
    std::vector<Handle> leftEffects;  ///< that run on with these values, though the look now records others
    StartTime upSince;                ///< when its level last left zero; of two memories the later one wins
    /// A recording at this moment counts the look in, though its level has only just left zero.
    std::optional<EngineTime> expectedAt;
    std::uint32_t followedInput = 0;  ///< the DMX input that the look has begun to follow

    /// What moves the level, if anything does.
    const FadeClass* GetFade() const { return (bumpFade ? bumpFade : levelFade).get(); }

    // A fader has to meet the look's level before it moves it. A level from elsewhere stops at the fader on its way
    // down.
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
    /// Shows the first colour of the recorded values on the look's button; white doesn't count.
    void UpdateSwatchFromValues();
    /// Replaces the recorded values. The look keeps its level, and the stage follows.
    void SetValues(RowTableClass newValues);
    /// Copies what another look's button does and, if wanted, its values. False when nothing was different.
    bool SyncFrom(const LookClass& source, bool copiesValues);

    // --- Playing, in LookPlayback.cpp ---

    /// In place of a time: the look's own up or down time.
    static constexpr int ownTime = -1;

    /// The present level; while the button is on, the bump's.
    int GetLevel() const;
    int GetLevelWithoutBump() const;
    int GetTargetLevel() const;
    int GetTargetWithoutBump() const;
    /// At which the look has no effect.
    int GetLevelAtRest() const { return IsInhibitive() ? 100000 : 0; }
    bool IsBumped() const { return bool(run.bumpFade); }
    /// The button is on. A bump that fades out doesn't count.
    bool IsBumpOn() const { return run.bumpFade && !run.bumpFade->isRemovedWhenDone; }
    /// A fader has to meet the look's level before it moves it.
    void FadeLevel(int level, int fadeMs = ownTime, int delayMs = 0, bool isFromFader = false);
    /// Switches the bump on or off. A bump chase passes the level of its cue or look. When anybody else presses a
    /// button that a chase holds, it is no longer the chase's.
    void Bump(bool isOn, std::optional<int> chaseLevel = {});
    /// The bump ends by itself once it is at its level.
    void BumpBriefly(std::optional<int> chaseLevel = {});
    /// Of a look that is bumped.
    BumpCourse GetBumpCourse() const;
    /// Takes up the bump of another run of the program, with no macros: nobody presses the button.
    void TakeUpBump(const BumpCourse& course);
    /// Called when the cue or look of a bump chase changes its level. Does nothing unless the chase holds the button.
    void FollowChase(int level);
    /// A button that gets disabled switches off what it has switched on.
    void SetBumpMode(BumpMode mode);
    /// Does what the look's button does, in the look's own mode unless another one is given.
    void HandleBumpButton(bool isPressed, std::optional<BumpMode> mode = {});
    void RunButtonMacros(bool isOn) const;
    /// A timed bump ends once it has arrived.
    void CheckTimedBump();
    /// One of the look's own fades has ended.
    void FadeEnded(const FadeClass& fade);

    // --- On stage, in LookEvaluation.cpp ---

    /// An exclusive look keeps its lights from other sources even at zero; this begins it.
    void HoldIfExclusive();
    /// Tells the attributes of the look's level, and starts the macros and effects that depend on it. The level is
    /// scaled by the page's master, or by the one given.
    void Evaluate(std::optional<int> pageMaster = {});
    /// What the master of the page leaves of a level of light. It scales only looks whose priority is well above that
    /// of the grand master. Those that hold light down give none that it could take, and the cues under them are not
    /// its own.
    int LimitToMaster(int level, int master) const;
    /// Brings the attributes in line with where the level leads, for a recording between two ticks. No light moves.
    void ExpectLevel();
    /// Takes the look out of its attributes. The next Evaluate enters it again.
    void LeaveStage();
    void LeaveAttribute(AttributeClass& attribute) const;
    /// The values that the look plays while it is up, or would play.
    const RowTableClass& GetShownValues() const { return run.shownValues ? *run.shownValues : values; }
    /// Plays these values from now on, for as long as the look is up.
    void ShowValues(RowTableClass shown);
    /// Brings the stage in line with recorded values that were edited on stage.
    void ShowEdit(const ValueFilter& filter = {});
    /// The look is up, but on its way to the level at which it has no effect.
    bool IsGoingDown() const;
    /// Puts the look's values into the programmer of a buffer.
    void LoadIntoProgrammer(Handle buffer, const LoadOptions& options) const;

    LookRun run;

  private:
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

    /// Call this when a look may have got another DMX input.
    void MarkInputsChanged() { areInputsOutOfDate_ = true; }
    /// Moves the looks whose inputs have new levels.
    void FollowInputs();

    // Left for the next tick.
    std::vector<Handle> timedBumps;
    struct PendingMacro {
        Handle look;
        StoredMacroClass macro;
    };
    std::vector<PendingMacro> pendingMacros;
    bool areMacrosDeferred = false;  ///< macros of buttons wait there too, as the show must not change just now

  private:
    void CollectInputs();

    std::vector<Handle> inputLooks_;  ///< those that follow an input
    bool areInputsOutOfDate_ = true;
};
inline std::unique_ptr<MapLooksClass> lookPool;
