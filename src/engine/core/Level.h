#pragma once

#include <cstdint>

/// 100 % of an intensity, a master or any other level: levels are thousandths of a percent.
inline constexpr std::int32_t fullLevel = 100000;
