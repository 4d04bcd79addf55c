#pragma once

#include <QString>
#include <array>
#include <atomic>

#include "core/EngineClock.h"

// The few values that the whole program shares. Those without "atomic" are written while the program starts, before
// a second thread exists, and only read afterwards.

// --- Which edition runs, chosen by the command line ---

/// The program runs as the product, with the touch screen and the product's defaults and file names; otherwise it is
/// the engine alone.
inline bool productMode = false;
inline bool editionFlag = false;  ///< Dervan; within the Vastro edition the wall-mount variant
inline bool vastroEdition = false;
inline bool rescueStart = false;    ///< come up without the last show
inline bool secondWindow = false;   ///< open the second-monitor view too
inline bool shadowVisible = false;  ///< list objects that are normally hidden

// --- Where and how it runs ---

inline QString applicationDir;
inline bool consoleBuild = false;    ///< installed on the console's own disk
inline bool debugSwitch = false;     ///< "/debug": the engine window stays open
inline bool noHardware = false;      ///< "/nohw"
inline bool remoteHardware = false;  ///< "/remotehw": this console is only the hardware of another one

/// The maker's consoles, by the numbers that the settings keep. They differ in spelling and some defaults.
namespace personality {
inline constexpr int british = 101;
inline constexpr int reasserting = 102;  ///< plays what was just recorded, as those from "standard" on do
inline constexpr int britishAlternate = 103;
inline constexpr int standard = 104;
inline constexpr int asserting = 105;  ///< every edit of a list that plays shows at once; never taken from the settings
}  // namespace personality
inline std::atomic<int> consolePersonality = personality::standard;
inline std::atomic<bool> britishSpelling = false;
inline std::atomic<int> softwareMode = 0;  ///< which of the two older sets of file extensions the engine alone uses

struct EngineVersion {
    int major = 11, minor = 0, build = 0;
};
inline constexpr EngineVersion engineVersion;

// --- The engine's course, watched by its threads ---

inline std::atomic<bool> loopIsRunning = false;   ///< from now on engine objects need the engine lock
inline std::atomic<bool> engineReady = false;     ///< a show is open and initialised
inline std::atomic<bool> shuttingDown = false;    ///< the ordered shut-down has begun
inline std::atomic<bool> exitRequested = false;   ///< the program is to end; the GUI thread sees to it
inline std::atomic<bool> outputsEnabled = false;  ///< while clear, no DMX leaves the program
/// This console follows another one as its backup, and sends no DMX.
inline std::atomic<bool> backupFollowerFlag = false;

// What scripts and the command line ask of the whole computer; housekeeping carries it out.
inline std::atomic<bool> shutdownRequested = false;
inline std::atomic<bool> restartRequested = false;
inline std::atomic<bool> keepRecoveryData = false;  ///< the restart keeps what brings the playback state back
inline std::atomic<bool> consoleShutdownRequested = false;

/// Asks the program to end in good order, from any thread.
inline void RequestEngineExit() { exitRequested = true; }

/// Brightness of the two console lights, 0 to 100.
inline std::array<std::atomic<int>, 2> consoleLights = {50, 50};

// --- The beat ---

inline constexpr int loopPeriodMs = 22;  ///< one tick starts every so many milliseconds

inline std::atomic<EngineTime> nowMs;  ///< the time of the current tick
inline std::atomic<bool> tickWaitingForShowLock =
    false;                                    ///< long work under the engine lock makes room when it sees this
inline std::atomic<bool> blinkPhase = false;  ///< turns every 250 ms
