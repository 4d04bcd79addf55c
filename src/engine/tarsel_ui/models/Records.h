#pragma once

#include <QMetaType>
#include <QRgb>
#include <QString>
#include <array>
#include <optional>
#include <vector>

#include "core/Handle.h"

// Copies of what the widget windows show of the engine. Each has a key by which a model knows its row again.

struct CueListRecord {
    enum class State { Released, Stopped, Halted, Running };
    Handle key;
    QString name;
    State state = State::Released;

    QString displayText() const;
    bool operator==(const CueListRecord&) const = default;
};

/// A timing part of a cue.
struct CuePartProxy {
    enum Family { Up, Down, Position, Colour, Gobo, Lens, Special, FamilyCount };
    struct Timing {
        int waitMs = 0;
        int fadeMs = -1;  ///< below 0: not set
        bool operator==(const Timing&) const = default;
    };
    int part = 0;  ///< 0 for the first
    QString label;
    std::array<Timing, FamilyCount> times;
    /// While the part runs: what is left of each family's times, where it has a fade.
    std::optional<std::array<std::optional<Timing>, FamilyCount>> remaining;

    /// The timing of the families of a mask, each behind its letter: "UP 1/3 DN 5", "P ~2~".
    QString timeText(unsigned families) const;
    bool operator==(const CuePartProxy&) const = default;
};

struct CueProxy {
    /// Only a list's current cue has one.
    enum class State { None, Running, Done, Released, Halted };
    Handle key;
    QString name;
    int number = 0;  ///< in thousandths
    State state = State::None;
    std::vector<CuePartProxy> parts;

    QString numberText() const { return QString::number(number / 1000.0); }
    QString displayText() const { return name.isEmpty() ? numberText() : name; }
    bool operator==(const CueProxy&) const = default;
};

struct FixtureProxy {
    struct Value {
        int value = 0;
        std::uint32_t flags = 0;  ///< of ValueFlag
        bool operator==(const Value&) const = default;
    };
    /// A framing blade: how far it is in, and its angle.
    struct Blade {
        std::optional<Value> thrust, angle;
        bool operator==(const Blade&) const = default;
    };
    int key = 0;  ///< the fixture's number
    std::optional<Value> intensity, pan, tilt, bladeRotation;
    std::array<Blade, 4> blades;  ///< top, bottom, left, right
    QRgb colour = 0;              ///< black for white, too

    bool hasAllBlades() const;
    QString displayText() const;
    bool operator==(const FixtureProxy&) const = default;
};

struct OutputChannelProxy {
    int key = 0;      ///< the output's number, from 1
    int fixture = 0;  ///< 0: not patched
    QString name;     ///< of the fixture's channel
    int level = 0;
    int change = 0;  ///< since the refresh before

    QString displayText() const { return QString::number(level); }
    bool operator==(const OutputChannelProxy&) const = default;
};
