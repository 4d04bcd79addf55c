#pragma once

#include <QString>
#include <cstdint>
#include <vector>

// What the steps of stored macros can be, as plain values for those who edit them.

/// The ids by which files know the kinds of steps. No edition has them all.
enum class MacroKind : std::uint32_t {
    Go = 0x1A000001,
    HaltBack,
    Halt,
    DBO,
    ReleaseCueList,
    AssertCueList,
    GotoCue,
    GotoCueAndRun,
    PowerPointFirstSlide,
    PowerPointLastSlide,
    PowerPointPrevSlide,
    PowerPointNextSlide,
    PowerPointGotoSlide,
    FixtureCheckForward,
    FixtureCheckBack,
    MediaPlayerStop,
    MediaPlayerPlay,
    MediaPlayerPause,
    SerialOpen = 0x1A000014,
    SerialWrite,
    MediaPlayerPlayFile,
    SetConsoleLights,
    QZMSetScene,
    QZMLockCommand,
    BumpLook,
    BumpLookUp,
    BumpLookDown,
    MemoryMaster,
    ReleaseAll,
    ReleaseDLTL,
    LockoutPellix,
    ReleaseAllPlaylists,
    ReleaseAllMemories,
    Poweroff,
    SendMidi,
    StopAllEffects,
    StartInternalTimecode,
    StopInternalTimecode,
    ResetInternalTimecode,
    OutputDisableEnable,
    StationMute,
    sACNPriority,
};
static_assert(MacroKind::sACNPriority == MacroKind{0x1A00002B});

/// What one argument of a step holds.
struct MacroArgDescriptor {
    /// With what the type's data says.
    enum class Type : std::int32_t {
        Text = 1,    ///< the default
        Choice = 4,  ///< the default and 0x02, then for each choice its name, 0x01, its value and 0x02
        Range = 5,   ///< default, minimum and maximum, with 0x01 between them
        CueList = 6,
        Cue = 7,
        Look = 9,
        File = 12,  ///< the default name, 0x01 and the filter
        Number = 14,
        Bounded = 15,  ///< as Range
    };
    struct Choice {
        QString name;
        int value;
    };

    /// Of an argument that is chosen from a list.
    std::vector<Choice> GetChoices() const;

    QString prompt;
    Type type;
    QString data;
};

/// One kind of step, in the words of the edition that runs.
struct AvailMacroItemClass {
    std::uint32_t kindId = 0;
    QString name;
    QString help;
    QString syntax;
    std::vector<MacroArgDescriptor> descriptors;
};
