#pragma once

#include <cstddef>

/// What starts later takes precedence, but what is restored starts all at once. While one lives, its thread reads the
/// engine's clock a few ms behind and catches up step by step, so that each thing gets a moment of its own.
class OneAfterTheOther {
  public:
    explicit OneAfterTheOther(std::size_t steps);
    ~OneAfterTheOther();
    OneAfterTheOther(const OneAfterTheOther&) = delete;
    OneAfterTheOther& operator=(const OneAfterTheOther&) = delete;

    void Next();
};
