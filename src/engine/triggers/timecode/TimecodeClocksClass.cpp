/*
 * Keeps the time of the internal and external timecode clocks and reports new times to
 * timecodeTriggers, which runs the cues. Tick derives the internal times from the engine clock,
 * while mtcQuarterFrame collects eight pieces into an external time. That time passes Filter,
 * which compares it with a mirror, an internal clock that Tick moves on, to bridge short jumps of
 * the source. Run restarts internal clocks for both the callers and the filter.
 */
#include "triggers/timecode/TimecodeClocksClass.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "records/ShowSettings.h"
#include "triggers/timecode/TimecodeTriggerTableClass.h"

using namespace std::chrono_literals;

namespace {
// A new time comes every two frames, which at 24 frames a second is about 83 ms, so the gap must
// stay above that.
constexpr auto runningGap = 100ms;  // between the frames of a source that runs
constexpr auto resyncGap = 1s;      // after so long a silence any time is believed
constexpr int lastPiece = 7;
}  // namespace

void TimecodeClocksClass::Tick() {
    const EngineTime now = GetEngineTimeMs();
    for (int index = 0; index < ClockId::internalCount; ++index) {
        Internal& clock = internal_[index];
        if (!clock.isRunning) continue;
        // Counted from the start instead of added up tick by tick, so uneven ticks cause no drift.
        const std::int64_t time = clock.timeAtStart + std::max(now - clock.start, 0ms).count();
        clock.time = static_cast<int>(time % timecodeDay);
        // Past midnight the start is 0, so that the triggers right after midnight run when the
        // time falls back from the end of the day.
        timecodeTriggers.Fire(ClockId::Internal(index), clock.time, time < timecodeDay ? clock.timeAtStart : 0);
    }
}

int TimecodeClocksClass::GetTime(ClockId clock) const {
    if (!clock) return 0;
    return clock.IsExternal() ? external_[clock.index()].time : internal_[clock.index()].time;
}

void TimecodeClocksClass::SetTime(ClockId clock, int ms) {
    if (!clock) return;
    (clock.IsExternal() ? external_[clock.index()].time : internal_[clock.index()].time) = std::max(ms, 0);
    timecodeTriggers.SetTime(clock, ms);
}

FrameRate TimecodeClocksClass::GetRate(ClockId clock) const {
    // An index that External refuses, such as -1 for no clock or 4 and up, gives 30.
    return ClockId::External(clock.index()) ? external_[clock.index()].rate : FrameRate::Fps30;
}

QString TimecodeClocksClass::FormatExternalTime(int source, bool withFrames, bool withRate) const {
    const ClockId clock = ClockId::External(source);
    return GetTime(clock) == 0 ? QString() : timecodeFormat(GetTime(clock), GetRate(clock), withFrames, withRate);
}

bool TimecodeClocksClass::IsRunning(ClockId clock) const {
    if (!clock.IsExternal()) return clock && internal_[clock.index()].isRunning;
    const std::optional<EngineTime> lastFrame = external_[clock.index()].lastFrame;
    return lastFrame && GetEngineTimeMs() - *lastFrame < runningGap;
}

void TimecodeClocksClass::StartAt(ClockId clock, int ms) {
    if (clock.IsInternal()) timecodeTriggers.SetTime(clock, ms);
    Run(clock, ms);
}

// Sets the current time too, so GetTime is right before the next tick. A negative time becomes 0,
// and 24 hours wrap to 0.
void TimecodeClocksClass::Run(ClockId clock, int ms) {
    const int time = std::max(ms, 0) % timecodeDay;
    if (clock.IsInternal()) internal_[clock.index()] = {true, GetEngineTimeMs(), time, time};
}

void TimecodeClocksClass::Stop(ClockId clock) {
    if (clock.IsInternal()) internal_[clock.index()].isRunning = false;
}

void TimecodeClocksClass::mtcQuarterFrame(int source, std::uint8_t data) {
    const ClockId clock = ClockId::External(source);
    if (!clock) return;
    External& input = external_[source];
    const int piece = data >> 4 & 7;
    const std::uint32_t bits = data & (piece == lastPiece ? 0x1u : 0xFu);
    // Each piece holds four bits at its own place: 0x31 is piece 3 with value 1, the upper half of
    // the seconds, and so adds 16 seconds. Piece 7 keeps one bit, as its others hold the rate.
    input.pieces = (input.pieces & ~(0xFu << 4 * piece)) | bits << 4 * piece;
    const int step = std::abs(piece - std::exchange(input.lastPiece, piece));
    const EngineTime now = GetEngineTimeMs();
    // A step of 1 is a neighbour in either direction, a step of 7 the change between pieces 7 and
    // 0. A repeated piece starts the row anew.
    const bool isInRow = (step == 1 || step == lastPiece) && now - input.lastPieceTime < resyncGap;
    input.lastPieceTime = now;
    input.piecesInRow = isInRow ? std::min(input.piecesInRow, lastPiece) + 1 : 1;
    // Where a cable was out, older pieces would make a time that is seconds off, and run its cues.
    if (piece != lastPiece || input.piecesInRow <= lastPiece) return;

    input.rate = static_cast<FrameRate>(data >> 1 & 3);
    const auto field = [&](int number) { return static_cast<int>(input.pieces >> 8 * number & 0xFF); };
    const int underWay = 2000 / FramesPerSecond(input.rate);  // the eight pieces take two frames to arrive
    // At 25 frames, 1:00:00 and frame 5 give 3600000 + 200 + 80 = 3600280 ms.
    const int received = TimecodeMs(field(3), field(2), field(1)) + field(0) * FrameLength(input.rate) + underWay;
    input.time = Filter(clock, received % timecodeDay);
    // Must follow Filter, which measures the silence since the previous frame by it.
    input.lastFrame = GetEngineTimeMs();
    // After a jump the triggers start at the time as it was sent, so a cue at that very time isn't
    // missed.
    timecodeTriggers.Fire(clock, input.time, input.time - underWay);
}

/// The time to go by. Every frame near the mirror sets that right; after a jump the mirror carries on until the jump
/// has lasted.
int TimecodeClocksClass::Filter(ClockId clock, int received) {
    const ConsoleSettings settings = showSettings == nullptr ? ConsoleSettings() : showSettings->console;
    // A value below 1 in either setting turns the filter off, and the mirror is then not started.
    if (settings.smpteFreewheelTimeMs < 1 || settings.smpteJumpDetectionMs < 1) return received;
    External& input = external_[clock.index()];
    const int mirrored = GetTime(clock.Mirror());
    if (IsRunning(clock.Mirror()) && input.lastFrame && GetEngineTimeMs() - *input.lastFrame <= resyncGap) {
        if (std::abs(received - mirrored) > settings.smpteJumpDetectionMs) {
            // Set at the first frame of a jump only, or the freewheel time would never run out.
            if (!input.freewheelStart) input.freewheelStart = mirrored;
            // Adding a day keeps the span right over midnight: from 86399800 to 500 it is 700 ms.
            const int freewheeled = (mirrored - *input.freewheelStart + timecodeDay) % timecodeDay;
            if (freewheeled <= settings.smpteFreewheelTimeMs) return mirrored;
        }
    }
    // Reached by a frame near the mirror, after a long silence or when the jump has lasted; the
    // received time then becomes the mirror's.
    input.freewheelStart.reset();
    Run(clock.Mirror(), received);
    return received;
}
