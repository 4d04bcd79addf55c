#pragma once

#include <cstddef>

#include "core/EngineClock.h"

/// What starts later takes precedence, but what is restored starts all at once. While one lives, its thread finds the
/// engine's clock standing at a moment just past, and each thing gets one of its own, whichever is started first.
class OneAfterTheOther {
  public:
    explicit OneAfterTheOther(std::size_t count);
    ~OneAfterTheOther();
    OneAfterTheOther(const OneAfterTheOther&) = delete;
    OneAfterTheOther& operator=(const OneAfterTheOther&) = delete;

    /// The thing at that place starts next.
    void MoveTo(std::size_t place);

  private:
    const EngineTime first_;
};
