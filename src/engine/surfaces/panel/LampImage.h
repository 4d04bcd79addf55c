#pragma once

#include <QString>
#include <array>
#include <optional>

#include "programming/panel/Lamp.h"

class SessionClass;

// What the lamps of the control panels show. The caller holds the engine lock. Looks, pages and cue lists that don't
// exist leave their lamps dark, and so does all that belongs to a show while none is open.

using LampImage = std::array<Lamp, 127>;

// --- The panels of the current range, in SessionLamps.cpp ---

enum class PanelType { Programming, ProgrammingWithTwoMasters, Looks, LookWing, Playback, ButtonWing };
/// The last two bits of a look wing's id say which of the wings it is.
LampImage BuildPanelImage(SessionClass& session, PanelType type, int panelId);

// --- All panels, by their codes of four letters, in PanelCodes.cpp ---

/// Nothing for an unknown code. The letters' case doesn't count.
std::optional<LampImage> BuildPanelImage(SessionClass& session, const QString& code, int panelId);
