#pragma once

#include <cstdint>

/// How often the program has asked for memory; TickBench.cpp counts.
inline std::int64_t allocations = 0;
