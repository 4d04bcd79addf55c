#include "programming/SessionClass.h"

#include <utility>

namespace {
constexpr int messageLimit = 1001;
constexpr std::size_t keyLimit = 100;
}  // namespace

SessionClass::SessionClass(Handle handle) : messageLog(messageLimit) { state.handle = handle; }

void SessionClass::QueueKey(std::uint32_t keyCode) {
    std::scoped_lock guard(keyMutex_);
    if (keys_.size() < keyLimit) keys_.push_back(keyCode);
}

std::vector<std::uint32_t> SessionClass::TakeKeys() {
    std::scoped_lock guard(keyMutex_);
    return std::exchange(keys_, {});
}
