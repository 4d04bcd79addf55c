#pragma once

#include <QByteArrayView>
#include <QString>
#include <mutex>
#include <optional>
#include <vector>

#include "core/EngineClock.h"

/// What a cue list that leads others over the network tells them: the cue that it went to.
struct CueSync {
    std::int32_t cueNumber = 0;  ///< in thousandths
    QString listName;

    friend bool operator==(const CueSync&, const CueSync&) = default;
};

// It travels as a universe of its own, under a start code for things that are no levels.
inline constexpr std::uint8_t cueSyncStartCode = 0x91;
inline constexpr std::uint16_t cueSyncUniverse = 255;

QByteArray MakeCueSync(const CueSync& sync);
/// Nothing for levels that are no cue sync.
std::optional<CueSync> ParseCueSync(std::uint8_t startCode, QByteArrayView levels);

/// Cue syncs on their way between two threads. They travel by every protocol that can carry them: what comes again at
/// once is a copy and counts no more.
class CueSyncQueue {
  public:
    void Add(const CueSync& sync);
    std::vector<CueSync> Take();

  private:
    std::mutex mutex_;
    std::vector<CueSync> syncs_;
    CueSync last_;
    EngineTime lastAdded_ = EngineTime::min();
};

/// Those that came in since the tick last looked.
inline CueSyncQueue receivedCueSyncs;
