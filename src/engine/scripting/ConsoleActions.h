#pragma once

#include <cstdint>

// What macros, scripts and the touch screen all do to the console. Called under the engine lock; without an open show
// those that need one do nothing.

/// Takes the console's programmer through all steps of clearing. False without a programmer.
bool ReleaseProgrammer();
void ReleaseAllPlaylists();
/// Of every fixture and every output.
void ReleaseDeskAndTechLocks();
/// As the operator's doing, which the log notes.
void SetOutputsEnable(bool isEnabled);
/// The room counts from 0.
void SetRoomStationsMuted(int room, bool isMuted);
/// Kept as a setting of the console.
void SetsACNPriority(std::uint8_t priority);

/// Steps to the next or the previous fixture of a fixture check; false when none is going on.
bool StepFixtureCheck(bool isForward);
/// The level is 0 to 10.
void SetBothConsoleLights(int level);
/// Opens one of the ports 1 to 16 of the serial line, for API lines or else for scripts to read and write. False for
/// other ports.
bool OpenSerialLine(int port, bool takesApiLines);
