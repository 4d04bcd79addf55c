#pragma once

#include <QString>

class CueClass;
class LookClass;

// What cue lists and looks say to other machines, and ask of them. Whoever speaks with those stands above playback and
// connects here; until then nobody listens. Called under the engine lock.

/// The commands of MIDI Show Control that a cue list sends, as they go over the wire.
enum class ShowControl { Go = 1, Stop = 2, Resume = 3 };
inline void (*sendShowControl)(ShowControl, int cueNumber, const QString& listName) = [](auto...) {};

/// Makes the present time of its list's timecode the trigger of a cue, in place of the one that it has first. The new
/// time; 0 when the timecode stands at its start or doesn't exist.
inline int (*learnTimecode)(const CueClass& cue) = [](const CueClass&) { return 0; };

/// Tells the variables that go with a look page that the level of one of its looks has moved.
inline void (*lookLevelMoved)(const LookClass&) = [](const LookClass&) {};
