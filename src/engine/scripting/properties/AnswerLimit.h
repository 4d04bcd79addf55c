#pragma once

#include <QString>
#include <chrono>

#include "core/LongWork.h"
#include "lua/LuaSessionClass.h"

/// Made when a function begins to answer a script's question. A script's own limits don't act inside a function, and a
/// short question can ask for an answer without end.
class AnswerLimit {
  public:
    /// Ends the script with an error once the answer has grown too long, or has held the engine up. Where a script may
    /// run for longer, as in a report, so may its questions, and the light moves on meanwhile.
    void Check(lua_State* state, const QString& answer) const {
        using namespace std::chrono_literals;
        constexpr qsizetype longestAnswer = 8 << 20;
        if (answer.size() > longestAnswer) luaL_error(state, "The answer is too long");
        const auto taken = std::chrono::steady_clock::now() - start_;
        if (taken < 250ms) return;
        if (taken > LuaSessionClass::Of(state).limit()) luaL_error(state, "Script time limit exceeded");
        keepLightMoving();
    }

  private:
    const std::chrono::steady_clock::time_point start_ = std::chrono::steady_clock::now();
};
