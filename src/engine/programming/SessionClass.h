#pragma once

#include <cstdint>
#include <mutex>
#include <vector>

#include "core/MessageLogClass.h"
#include "values/SessionState.h"

/// One programming session: the state of one control surface while an operator programs the show. Guarded by the
/// engine lock, but for the queue of keys, to which every thread may add.
class SessionClass {
  public:
    explicit SessionClass(Handle handle);

    /// Adds a key for the session's surface; dropped when too many wait already.
    void QueueKey(std::uint32_t keyCode);
    std::vector<std::uint32_t> TakeKeys();

    SessionState state;
    MessageLogClass messageLog;

  private:
    std::mutex keyMutex_;
    std::vector<std::uint32_t> keys_;
};
