/*
 * Creates the Lua session and fills it with the tables through which scripts call the console. An
 * entry pairs the name that a script uses with a function of the script namespace, and several
 * names may share one function. The finished session passes to the caller, who owns it.
 */
#include "scripting/ScriptTables.h"

#include "scripting/BitFunctions.h"
#include "scripting/OutputFunctions.h"
#include "scripting/ScriptSources.h"
#include "scripting/SystemFunctions.h"

namespace {
// Retired names keep an entry, so an old script that calls one reaches a function instead of a nil
// value. The tables have no closing null entry, so their length has to come from the array type.
constexpr luaL_Reg apiTable[] = {
    {"FixtureSet", script::Retired},
    {"DBO", script::Retired},
    {"OutputCapture", script::OutputCapture},
    {"OutputRelease", script::OutputRelease},
    {"OutputPark", script::OutputPark},
    {"OutputUnPark", script::OutputUnPark},
    {"OutputsEnable", script::OutputsEnable},
    {"FlashOutput", script::FlashOutput},
    {"SetOutputPriority", script::SetOutputPriority},
    {"PatchFixture", script::PatchFixture},
    {"SetFixtureType", script::SetFixtureType},
    {"SetLuaSessionID", script::SetLuaSession},
    {"Help", script::Help},
    {"Crash", script::RefuseToFail},
};

// Repeats every name of API with the same function, so a change to a shared one belongs in both
// tables. SetLuaSession and SetLuaSessionID are one function, as are Hang and Crash.
constexpr luaL_Reg kxTable[] = {
    {"FixtureSet", script::Retired},
    {"DBO", script::Retired},
    {"MediaPlayerPlay", script::Retired},
    {"MediaPlayerStop", script::Retired},
    {"MediaPlayerPause", script::Retired},
    {"MediaPlayerPlayFile", script::Retired},
    {"OutputCapture", script::OutputCapture},
    {"OutputRelease", script::OutputRelease},
    {"OutputPark", script::OutputPark},
    {"OutputUnPark", script::OutputUnPark},
    {"OutputsEnable", script::OutputsEnable},
    {"FlashOutput", script::FlashOutput},
    {"SetOutputPriority", script::SetOutputPriority},
    {"OutputRouteAdd", script::OutputRouteAdd},
    {"OutputRouteEnable", script::OutputRouteEnable},
    {"OutputRouteDisable", script::OutputRouteDisable},
    {"PatchFixture", script::PatchFixture},
    {"SetFixtureType", script::SetFixtureType},
    {"SaveShow", script::SaveShow},
    {"Status", script::Status},
    {"MessageBox", script::MessageBox},
    {"SetLuaSession", script::SetLuaSession},
    {"SystemRestart", script::SystemRestart},
    {"SystemShutdown", script::SystemShutdown},
    {"SetLuaSessionID", script::SetLuaSession},
    {"Hang", script::RefuseToFail},
    {"Help", script::Help},
    {"Crash", script::RefuseToFail},
};

constexpr luaL_Reg bitTable[] = {
    {"bnot", script::bnot},     {"band", script::band},     {"bor", script::bor},         {"bxor", script::bxor},
    {"lshift", script::lshift}, {"rshift", script::rshift}, {"arshift", script::arshift}, {"mod", script::mod},
};
}  // namespace

std::unique_ptr<LuaSessionClass> registerLuaTables() {
    auto session = std::make_unique<LuaSessionClass>();
    // The arrays are static, so their entries outlive the session.
    session->RegisterTable("API", apiTable);
    session->RegisterTable("KX", kxTable);
    session->RegisterTable("bit", bitTable);
    NameScriptSources();
    return session;
}
