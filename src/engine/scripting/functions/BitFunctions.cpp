/*
 * Gives Lua bit operations on whole numbers of 64 bits. WholeNumber brings each argument into
 * range, the operation works on integers, and Return hands the result back as a double, which is
 * exact for whole numbers up to 2 to the power of 53.
 */
#include "scripting/functions/BitFunctions.h"

#include <lauxlib.h>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <functional>
#include <limits>

namespace {
std::int64_t WholeNumber(lua_State* state, int index) {
    using Limits = std::numeric_limits<std::int64_t>;
    const double number = luaL_checknumber(state, index);
    if (std::isnan(number)) return 0;
    // The limits are tested first because converting a double outside the range is undefined in
    // C++.
    if (number >= 0x1p63) return Limits::max();
    if (number <= -0x1p63) return Limits::min();
    return static_cast<std::int64_t>(number);
}

int Return(lua_State* state, auto number) {
    lua_pushnumber(state, static_cast<double>(number));
    return 1;
}

template <class Operation>
int Fold(lua_State* state, Operation operation) {
    // A single argument comes back as its whole number; 12, 10 and 9 under band give 8, then 8
    // again.
    std::int64_t result = WholeNumber(state, 1);
    for (int i = 2; i <= lua_gettop(state); ++i) result = operation(result, WholeNumber(state, i));
    return Return(state, result);
}

/// How far to shift, 0 to 64.
int ShiftCount(lua_State* state) { return static_cast<int>(std::clamp<std::int64_t>(WholeNumber(state, 2), 0, 64)); }
}  // namespace

namespace script {
int bnot(lua_State* state) { return Return(state, ~WholeNumber(state, 1)); }
int band(lua_State* state) { return Fold(state, std::bit_and()); }
int bor(lua_State* state) { return Fold(state, std::bit_or()); }
int bxor(lua_State* state) { return Fold(state, std::bit_xor()); }

int lshift(lua_State* state) {
    const auto number = static_cast<std::uint64_t>(WholeNumber(state, 1));
    const int count = ShiftCount(state);
    // Shifting a 64-bit number by 64 is undefined in C++, so that case is answered with 0
    // directly.
    return Return(state, static_cast<std::int64_t>(count == 64 ? 0 : number << count));
}

int rshift(lua_State* state) {
    const auto number = static_cast<std::uint64_t>(WholeNumber(state, 1));
    const int count = ShiftCount(state);
    // Being unsigned, the number is filled up with zeros, even if it was negative.
    return Return(state, count == 64 ? 0 : number >> count);
}

int arshift(lua_State* state) {
    const std::int64_t number = WholeNumber(state, 1);
    // A shift by 63 already leaves only the sign, 0 or -1, so 64 can be treated alike.
    return Return(state, number >> std::min(ShiftCount(state), 63));
}

int mod(lua_State* state) {
    const std::int64_t number = WholeNumber(state, 1);
    const std::int64_t divisor = WholeNumber(state, 2);
    if (divisor == 0) return luaL_argerror(state, 2, "division by zero");
    // The remainder has the sign of the number: -7 and 3 give -1, where Lua's own operator gives
    // 2.
    return Return(state, divisor == -1 ? 0 : number % divisor);  // the smallest number has no counterpart above 0
}
}  // namespace script
