#pragma once

#include <QString>
#include <functional>
#include <map>

#include "core/Handle.h"

// What the objects that start scripts are called before an operator.

/// The names of the show's objects by their kind, for the report of scripts that ran too long.
std::map<HandleKind, std::function<QString(Handle)>> ScriptSourceNames();
/// The text of a message box whose script gives none; empty when nothing of the show started the script.
QString DescribeSourceInMessageBox(Handle source);

struct lua_State;

namespace script {
/// GetScriptSource(word ...[, ",separator"]): "type", "number", "value", "name" and "parent" of what started the
/// script, a result each or, with a separator, joined into one text. "!text" and "#number" stand for themselves.
int GetScriptSource(lua_State* state);
}  // namespace script
