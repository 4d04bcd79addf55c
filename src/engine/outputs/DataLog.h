#pragma once

#include <QFile>
#include <optional>
#include <span>
#include <vector>

#include "core/EngineClock.h"

/// What starts a log of output levels, and what it holds. Outputs count from 1.
struct DataLogSettings {
    enum class Condition { Equal, NotEqual, Greater, GreaterOrEqual, Less, LessOrEqual, Flicker1, Flicker2, Flicker3 };

    int triggerChannel = 1;
    Condition condition = Condition::Equal;
    int triggerValue = 0;  ///< a byte; for a flicker, how many outputs are watched from the trigger channel on
    int firstChannel = 1;
    int channelCount = 1;
    std::chrono::seconds duration{99999};
    QString filePrefix = "DataLog";
    int repeatCount = 100;  ///< logs that may follow the first
};

/// Writes the bytes of some outputs into a CSV file, a row for each tick, once a trigger fires: for finding faults.
/// The files lie in the product's folder in the user's home. One that cannot be opened ends the arming.
/// Guarded by the engine lock; rows are buffered, so the tick seldom meets the disk.
class DataLog {
  public:
    using Levels = std::span<const std::uint8_t>;
    enum class State { Idle, Armed, Logging };

    /// Finishes a log that runs. A flicker is measured against these levels.
    void Arm(const DataLogSettings& settings, Levels live);
    void Stop();
    /// Called with the levels of every tick.
    void DataLogStep(Levels live);
    State state() const { return state_; }

  private:
    bool WatchesFlicker() const { return settings_.condition >= DataLogSettings::Condition::Flicker1; }
    void CaptureReference(Levels live);
    /// How far the output so many behind the trigger channel is from its reference; nothing for one that has none.
    std::optional<int> Drift(Levels live, int offset) const;
    bool FlickerCheck(Levels live) const;
    bool IsTriggered(Levels live) const;
    void Open(Levels live);

    DataLogSettings settings_;
    State state_ = State::Idle;
    std::vector<std::uint8_t> reference_;  ///< of all outputs
    EngineTime start_;
    QFile file_;
};

inline DataLog dataLog;
