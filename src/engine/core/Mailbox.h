#pragma once

#include <atomic>
#include <cstddef>
#include <mutex>
#include <utility>
#include <vector>

/// Carries plain values from any thread to one reader, in their order: from the network thread to a row of the tick, or
/// the other way. Neither side waits for the other's work. It is bounded, so a flood costs the newest values and no
/// memory.
template <class Value>
class Mailbox {
  public:
    explicit Mailbox(std::size_t capacity) : capacity_(capacity) {}

    /// False when the box is full and the value is lost.
    bool Post(Value value) {
        const std::scoped_lock guard(mutex_);
        if (waiting_.size() >= capacity_) return false;
        waiting_.push_back(std::move(value));
        hasMail_ = true;
        return true;
    }

    /// Hands the reader what waits now; what is posted meanwhile waits for the next call. An empty box costs a glance.
    template <class Read>
    void Drain(Read&& read) {
        if (!hasMail_) return;
        {
            const std::scoped_lock guard(mutex_);
            waiting_.swap(taken_);
            hasMail_ = false;
        }
        for (Value& value : taken_) read(value);
        taken_.clear();
    }

  private:
    const std::size_t capacity_;
    std::mutex mutex_;
    std::atomic<bool> hasMail_ = false;
    std::vector<Value> waiting_;
    std::vector<Value> taken_;  ///< the reader's; kept for its memory
};
