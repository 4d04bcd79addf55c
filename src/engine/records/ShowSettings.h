#pragma once

#include <QString>
#include <array>
#include <cstdint>
#include <vector>

#include "core/EngineClock.h"
#include "core/Handle.h"
#include "core/Level.h"
#include "records/StoredMacroClass.h"

/// Where a value can come from, in the order of the show's priorities.
enum class ValueSource {
    Parked,
    GrandMasterA,
    GrandMasterB,
    ExclusiveLook,
    Programmer,
    InputLevel,
    LtpLook,
    HtpLook,
    CueList,
};

/// A master over the whole stage, with a button that takes it to black and back.
struct GrandMaster {
    std::int32_t kind = 0;  ///< what it acts on; 0 nothing
    static constexpr std::int32_t blackWhileHeld = 1;
    static constexpr std::int32_t blackToggled = 2;
    std::int32_t blackoutMode = blackWhileHeld;
    std::array<std::int32_t, 2> spareWords = {};  ///< files keep one before the mode and one behind it

    // Not kept in files.
    Handle levelFade;     ///< follows the fader; none: full
    Handle blackoutFade;  ///< takes the stage to black and back
    bool isBlackout = false;
    bool wasBlackout = false;  ///< as it was last reported
    int level = fullLevel;
    bool isChanged = false;  ///< moved since its level was last reported to the operator
    int reportedLevel = fullLevel;
    int lastSeenLevel = fullLevel;
    EngineTime lastMoved;
};

/// A page of looks that a bank of the button wings can show.
struct ButtonWingPage {
    std::uint16_t action = 0;
    std::int32_t lookOffset = 0;
    Handle lookPage;
};

/// Settings of the console that every open show carries with it: copied from the settings store when a show opens and
/// written back when it closes.
struct ConsoleSettings {
    bool disableGoSpacebar = false;
    bool cuesOverrideCaptured = false;
    bool enableOutputAtStartup = true;
    bool enableWebServer = false;
    int dmxFlavor = 3;
    bool playbacksAsLookmasters = false;
    int corlithPort = 0;  ///< serial line of the QZM devices; 0 none
    bool blindSilentUpdate = false;
    bool recordIncludesSubs = false;  ///< a recording takes what looks show, too
    int levelEntryMode = 0;
    int smpteFreewheelTimeMs = 1000;
    int smpteJumpDetectionMs = 1000;
    int alternateProgrammingPanel = 0;
};

/// The settings of a show, with the defaults of a new one. Times are in ms unless their name says otherwise; -1 in an
/// object of the show means "as set here".
struct ShowSettings {
    /// The defaults depend on the edition and the console's personality.
    ShowSettings();

    /// Which source of a value goes first; smaller is higher. By ValueSource, and three that nothing uses.
    std::array<std::uint8_t, 12> priorities;

    std::int32_t defaultLoopAction = 1;
    std::int32_t defaultAssertTimeMs = 1000;
    std::int32_t defaultReleaseTimeMs = 2000;
    std::int32_t defaultGoTimeMs = 1000;
    std::int32_t defaultBackTimeMs = 1000;
    std::int32_t defaultItemTimeMs = 3000;
    std::int32_t checkpointIntervalSeconds = 300;
    std::int32_t checkpointCopyCount = 100;
    std::int32_t upDownStepPercent = 10;  ///< of the Up and Down keys

    bool recordReassert;
    bool recordReleaseFixtures;
    bool cueLoadTracking = true;
    bool newListsSuppressMib = false;  ///< in new cue lists fixtures don't move in black
    // How a new cue's fixtures move in black. Marks that are set by hand take the first for their fade.
    std::int32_t newCueMibWaitMs = 1000;
    std::int32_t newCueMibFadeMs = 2000;
    std::int32_t defaultColourModel;
    std::int32_t remDimPercent = 80;
    std::int32_t arcPlaneDistance = 20000;

    std::array<std::vector<ButtonWingPage>, 4> paletteLists;  ///< a list for each bank of the button wings
    Handle currentLookPage;

    QString backupFolder;
    std::int32_t backupCount = 3;
    QString mirrorFolder;
    std::int32_t backupMode = 0;
    bool mirrorEnabled = false;

    std::int32_t defaultListBackground = 0;
    std::int32_t defaultListTextColour = 0xFFFFFF;
    std::int32_t defaultCueRecordType = 8;
    std::int32_t defaultLookRecordType = 2;
    /// The memory that each of the console's contacts plays, by their places.
    struct ContactMemory {
        std::int32_t page = 0;
        std::int32_t memory = 0;
        friend bool operator==(const ContactMemory&, const ContactMemory&) = default;
    };
    std::array<ContactMemory, 3> contactMemories = {{{0, 0}, {0, 1}, {0, 2}}};
    std::array<QString, 5> showTexts;  ///< show name, designer, programmer, venue, electrician

    std::int32_t lastSaveTime = 0;  ///< seconds since 1970
    std::int32_t longitude = 0;     ///< ten-thousandths of a degree, east positive
    std::int32_t latitude = 0;      ///< north positive
    QString locationName;
    std::int32_t modeWordA = 0;  ///< mode of the handle pairs A and B
    std::int32_t modeWordB = 0;  ///< mode of the handle pairs C and D

    std::array<GrandMaster, 2> grandMasters;
    /// Run on the trigger inputs: A down, B down, A up, B up, both together.
    std::array<StoredMacroClass, 5> triggerMacros;
    std::int32_t triggerHoldOffSeconds = 0;

    ConsoleSettings console;

    /// Sets the place of the show from the computer's time zone.
    void SetDefaultLocation();
};

/// The open show's settings; null while no show is open. Guarded by the engine lock.
inline ShowSettings* showSettings = nullptr;

/// The priority of a source in the open show; the usual one while no show is open.
int PriorityOf(ValueSource source);
