/*
 * Carries out a stored macro once the engine is ready: its message goes to the console first, then
 * its script runs for the given source.
 */
#include "scripting/StoredMacroRunner.h"

#include "core/EngineState.h"
#include "core/MessageLogClass.h"
#include "lua/LuaSessionClass.h"

void RunStoredMacro(const StoredMacroClass& macro, Handle source) {
    if (!engineReady) return;
    if (!macro.message.isEmpty()) PostToConsole(macro.message);
    if (!macro.script.isEmpty() && luaSession != nullptr) luaSession->RunScript(macro.script.toStdString(), source);
}
