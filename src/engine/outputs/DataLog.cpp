/*
 * Watches the output levels of each tick and, once a trigger fires, writes some of them to a CSV
 * file until the set time is up. Arm waits for the trigger; DataLogStep checks it, lets Open start
 * the file, and adds the first row in the same call. Stop closes the file and returns to Idle from
 * any state. Arm needs the levels of the moment, since it copies them as the reference for a
 * flicker.
 */
#include "outputs/DataLog.h"

#include <QDir>

#include "core/Edition.h"
#include "core/EngineState.h"

namespace {
std::optional<int> LevelOf(DataLog::Levels levels, int output) {
    if (output < 1 || output > std::ssize(levels)) return {};
    return levels[static_cast<std::size_t>(output - 1)];
}
}  // namespace

void DataLog::Arm(const DataLogSettings& settings, Levels live) {
    Stop();
    settings_ = settings;
    CaptureReference(live);
    state_ = State::Armed;
}

void DataLog::Stop() {
    file_.close();
    state_ = State::Idle;
}

void DataLog::CaptureReference(Levels live) {
    constexpr int mostWatched = 20000;
    reference_.clear();
    // Without a reference Drift has nothing to compare with, so a flicker set to watch more than
    // 20000 outputs never fires.
    if (WatchesFlicker() && settings_.triggerValue <= mostWatched) reference_.assign(live.begin(), live.end());
}

std::optional<int> DataLog::Drift(Levels live, int offset) const {
    const auto now = LevelOf(live, settings_.triggerChannel + offset);
    const auto before = LevelOf(reference_, settings_.triggerChannel + offset);
    return now && before ? std::optional(*now - *before) : std::nullopt;
}

bool DataLog::FlickerCheck(Levels live) const {
    // Flicker1 gives 0, Flicker2 1 and Flicker3 2, and the drift must exceed it: with Flicker2 a
    // level that goes from 100 to 101 is ignored, and 102 fires.
    const int threshold = int(settings_.condition) - int(DataLogSettings::Condition::Flicker1);
    for (int offset = 0; offset < settings_.triggerValue && offset < std::ssize(reference_); ++offset) {
        if (std::abs(Drift(live, offset).value_or(0)) > threshold) return true;
    }
    return false;
}

bool DataLog::IsTriggered(Levels live) const {
    using enum DataLogSettings::Condition;
    const std::optional<int> level = LevelOf(live, settings_.triggerChannel);
    if (!level) return false;
    switch (settings_.condition) {
        case Equal:
            return *level == settings_.triggerValue;
        case NotEqual:
            return *level != settings_.triggerValue;
        case Greater:
            return *level > settings_.triggerValue;
        case GreaterOrEqual:
            return *level >= settings_.triggerValue;
        case Less:
            return *level < settings_.triggerValue;
        case LessOrEqual:
            return *level <= settings_.triggerValue;
        default:
            return FlickerCheck(live);
    }
}

void DataLog::Open(Levels live) {
    const QString folder = QDir::homePath() + "/" + ProductDisplayName();
    QDir().mkpath(folder);
    file_.setFileName(folder + "/" + settings_.filePrefix + GetLocalTime().toString("d_M_yyyy-hh_mm_ss_zzz") + ".csv");
    // Being Idle makes DataLogStep return before it writes a row, and no repeat follows.
    if (!file_.open(QIODevice::WriteOnly)) return Stop();
    state_ = State::Logging;
    start_ = nowMs;
    QByteArray head = "Time [ms]";
    for (int i = 0; i < settings_.channelCount; ++i) head += ",x " + QByteArray::number(settings_.firstChannel + i);
    if (WatchesFlicker()) {
        // What the outputs that moved were before.
        head += "\n-1";
        for (int i = 0; i < settings_.channelCount; ++i) {
            head += ',';
            if (Drift(live, i).value_or(0) != 0)
                head += QByteArray::number(*LevelOf(reference_, settings_.triggerChannel + i));
        }
    }
    file_.write(head + '\n');
}

void DataLog::DataLogStep(Levels live) {
    if (state_ == State::Armed && IsTriggered(live)) Open(live);
    if (state_ != State::Logging) return;
    const std::chrono::milliseconds time = nowMs.load() - start_;
    QByteArray row = QByteArray::number(qint64(time.count()));
    for (int i = 0; i < settings_.channelCount; ++i) {
        const std::optional<int> level = LevelOf(live, settings_.firstChannel + i);
        // An output beyond the last gets a mark instead of a number, so the columns stay in line
        // with the head.
        row += level ? ',' + QByteArray::number(*level) : QByteArray(",---");
    }
    file_.write(row + '\n');
    if (time < settings_.duration) return;
    Stop();
    // The old count decides and the lowered one is armed: a repeatCount of 1 gives two logs in
    // all. Arming also takes a new reference, so an output that stays at its new level doesn't set
    // off a flicker again.
    if (settings_.repeatCount-- >= 1) Arm(settings_, live);
}
