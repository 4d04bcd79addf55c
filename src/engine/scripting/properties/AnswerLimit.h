#pragma once

#include <QDeadlineTimer>
#include <QString>

#include "lua/LuaSessionClass.h"

/// Made when a function begins to answer a script's question. A script's own limits don't act inside a function, and a
/// short question can ask for an answer without end.
class AnswerLimit {
  public:
    /// Ends the script with an error once the answer has grown too long, or has held the engine up.
    void Check(lua_State* state, const QString& answer) const {
        constexpr qsizetype longestAnswer = 8 << 20;
        if (answer.size() > longestAnswer) luaL_error(state, "The answer is too long");
        if (deadline_.hasExpired()) luaL_error(state, "Script time limit exceeded");
    }

  private:
    QDeadlineTimer deadline_{std::chrono::milliseconds(250)};
};
