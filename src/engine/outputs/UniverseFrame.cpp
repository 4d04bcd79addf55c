/*
 * Two frames change hands here by flipping one index; no levels are copied.
 */
#include "outputs/UniverseFrame.h"

UniverseFrame& FrameExchange::Open() {
    const std::lock_guard guard(mutex_);
    // A frame that wasn't taken yet is withdrawn, so Take can't hand it out half written.
    isPosted_ = false;
    return frames_[written_];
}

void FrameExchange::Post() {
    const std::lock_guard guard(mutex_);
    isPosted_ = true;
}

UniverseFrame* FrameExchange::Take() {
    const std::lock_guard guard(mutex_);
    if (!isPosted_) return nullptr;
    isPosted_ = false;
    written_ = 1 - written_;
    return &frames_[1 - written_];
}
