#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "core/EngineClock.h"
#include "core/OfShow.h"
#include "triggers/timecode/ClockId.h"
#include "triggers/timecode/TimecodeText.h"

/// The timecode clocks that cue lists can follow: the external ones move with the MIDI timecode that comes in, the
/// internal ones with the tick. Every new time fires the triggers that it has passed. Times are ms of a 24-hour day.
///
/// With a show the internal clocks end; the external ones are their senders'. Guarded by the engine lock. A clock that
/// doesn't exist stands at 0 and ignores everything.
class TimecodeClocksClass {
  public:
    void Reset() { *this = {}; }
    /// Moves the running internal clocks on.
    void Tick();

    int GetTime(ClockId clock) const;
    /// A clock that runs overwrites this with its next step.
    void SetTime(ClockId clock, int ms);
    /// The first four internal clocks count frames as the external ones at their positions do, the others at 30.
    FrameRate GetRate(ClockId clock) const;
    /// Empty while the time is 0.
    QString FormatExternalTime(int source, bool withFrames, bool withRate) const;
    /// An external clock runs while its frames come in.
    bool IsRunning(ClockId clock) const;

    // External clocks are run by their senders: starting and stopping them does nothing.

    /// Goes on from where the clock stands.
    void Start(ClockId clock) { Run(clock, GetTime(clock)); }
    /// A cue at that very time runs too.
    void StartAt(ClockId clock, int ms);
    void Stop(ClockId clock);

    // --- From the MIDI inputs, counted from 0 ---

    /// Takes one of the eight pieces of a frame.
    void mtcQuarterFrame(int source, std::uint8_t data);

    struct Internal {
        bool isRunning = false;
        EngineTime start;
        int timeAtStart = 0;
        int time = 0;
    };
    using InternalClocks = std::array<Internal, ClockId::internalCount>;
    /// For a show that is opened again and goes on where it stood.
    const InternalClocks& GetInternalClocks() const { return internal_; }
    void SetInternalClocks(const InternalClocks& clocks) { internal_ = clocks; }

  private:
    struct External {
        std::uint32_t pieces = 0;  ///< frames, seconds, minutes and hours, a byte each
        int lastPiece = 0;
        EngineTime lastPieceTime;
        int piecesInRow = 0;  ///< without a gap between them, whichever way the tape runs
        int time = 0;
        FrameRate rate = FrameRate::Fps30;
        std::optional<int> freewheelStart;  ///< the mirror's time when the frames jumped away from it
        std::optional<EngineTime> lastFrame;
    };

    void Run(ClockId clock, int ms);
    int Filter(ClockId clock, int received);

    std::array<External, ClockId::externalCount> external_;
    OfShow<InternalClocks> internal_;
};

inline TimecodeClocksClass timecodeClocks;
