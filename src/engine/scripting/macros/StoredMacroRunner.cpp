#include "scripting/macros/StoredMacroRunner.h"

#include "core/EngineState.h"
#include "core/MessageLogClass.h"
#include "lua/LuaSessionClass.h"

void RunStoredMacro(const StoredMacroClass& macro, Handle source) {
    if (!engineReady) return;
    if (!macro.message.isEmpty()) PostToConsole(macro.message);
    if (!macro.script.isEmpty() && luaSession != nullptr) luaSession->RunScript(macro.script.toStdString(), source);
}

QString DescribeStoredMacro(const StoredMacroClass& macro) {
    QString text;
    if (!macro.script.isEmpty()) text = macro.steps.empty() ? "Script" : "Script + ";
    // The kinds of steps have no descriptions yet.
    for (std::size_t step = 0; step < macro.steps.size(); ++step) text += "\r\n";
    return text;
}
