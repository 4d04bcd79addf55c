#pragma once

#include <QColor>
#include <QPoint>
#include <QString>
#include <cstdint>
#include <optional>

// What the facade reads in bulk for the cells and rows of the screen: plain copies, compared to find what changed.

/// Where a light's level comes from; each has a colour of its own in the fixture cells.
enum class LevelSource { None, Programmer, Tracked, Rising, Falling, Other, Unmoved };
/// From the engine's flags of an attribute's value.
LevelSource levelSourceOf(std::uint32_t valueFlags);

/// One light as its cell shows it: with the user's own programmer if the light is in it, else with the shared one.
struct FixtureCellData {
    int fixture = 0;  ///< index in the grid
    int number = 0;
    QString name{};
    bool selected = false;
    bool pinned = false;
    bool deskLocked = false;
    bool techLocked = false;
    int percent = 0;
    LevelSource source = LevelSource::None;
    QColor color{};                    ///< at full level; invalid for a light without one
    std::optional<QPoint> position{};  ///< pan and tilt in degrees
    QString wheel{};                   ///< what is in the beam: the slot of a gobo or colour wheel
    /// One bit for each of intensity, colour, position and shape, from bit 0 up.
    int heldFamilies = 0;   ///< the programmer has values
    int timedFamilies = 0;  ///< and times of their own

    bool operator==(const FixtureCellData&) const = default;
};

/// One cue as its row in a playlist shows it. Times are seconds.
struct PlaylistRowData {
    int number = 0;  ///< in thousandths
    QString name{};
    int runState = 0;  ///< 0 idle to 6; see UiTheme::playlistLook
    bool isCurrent = false;
    double fadeTime = 0;
    double delayTime = 0;
    int followMode = 0;  ///< 0 wait, 1 after the fade, 2 after followTime, 3 at once
    double followTime = 0;
    bool hasEffects = false;
    bool hasActions = false;

    bool operator==(const PlaylistRowData&) const = default;
};
