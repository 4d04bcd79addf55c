/*
 * Binds the names that scripts call to the C++ functions behind them. Three constant arrays pair
 * each name with a function, and registerLuaTables puts them into a new Lua session as global
 * tables. Several names may lead to one function, so a change to a function reaches scripts
 * through both API and KX wherever both list it. Names are matched letter for letter by Lua, which
 * makes each of them part of what existing scripts rely on: renaming an entry breaks the scripts
 * that use it.
 */
#include "scripting/functions/ScriptTables.h"

#include "scripting/functions/AttributeFunctions.h"
#include "scripting/functions/BitFunctions.h"
#include "scripting/functions/FixtureFunctions.h"
#include "scripting/functions/KeyFunctions.h"
#include "scripting/functions/OutputFunctions.h"
#include "scripting/functions/PlaybackFunctions.h"
#include "scripting/functions/SystemFunctions.h"
#include "scripting/properties/AttributeQuery.h"
#include "scripting/properties/FixtureSearch.h"
#include "scripting/properties/ObjectProperties.h"

namespace {
// Cue lists are called playlists here and looks memories, but the functions are the same as in KX:
// PlaylistGo and CueListGo both run script::CueListGo. Names bound to script::Retired do nothing,
// yet must stay, because calling a field that is nil raises an error and would end the script at
// that line. The array has no closing null entry, as luaL_setfuncs would need, so it has to be
// passed on as an array, whose type carries its length, and not as a bare pointer.
constexpr luaL_Reg apiTable[] = {
    {"GetProperty", script::GetProperty},
    {"Bump", script::Bump},
    {"FixturePark", script::FixturePark},
    {"FixtureSet", script::Retired},
    {"FixtureUnPark", script::FixtureUnPark},
    {"FixtureHighlight", script::FixtureHighlight},
    {"PlaylistGo", script::CueListGo},
    {"PlaylistHaltBack", script::CueListHaltBack},
    {"PlaylistHalt", script::CueListHalt},
    {"PlaylistRelease", script::CueListRelease},
    {"PlaylistAssert", script::CueListAssert},
    {"PlaylistGotoAndHalt", script::CueListGotoAndHalt},
    {"PlaylistGotoAndExecuteFollows", script::CueListGotoAndExecuteFollows},
    {"DBO", script::Retired},
    {"FixtureCheckForward", script::FixtureCheckForward},
    {"FixtureCheckBack", script::FixtureCheckBack},
    {"MemoryFade", script::LookFade},
    {"MemoryFadeRate", script::LookFadeRate},
    {"MemoryFadeStop", script::LookFadeStop},
    {"MemoryGetValue", script::LookGetValue},
    {"AttributeGetValue", script::AttributeGetValue},
    {"AttributeSetValue", script::AttributeSetValue},
    {"AttributeFade", script::AttributeFade},
    {"AttributeFadeDMX", script::AttributeFadeDMX},
    {"AttributePark", script::AttributePark},
    {"PatchFixture", script::PatchFixture},
    {"SetFixtureType", script::SetFixtureType},
    {"SetProperty", script::SetProperty},
    {"ReleaseAll", script::ReleaseAll},
    {"OutputCapture", script::OutputCapture},
    {"OutputRelease", script::OutputRelease},
    {"OutputPark", script::OutputPark},
    {"OutputUnPark", script::OutputUnPark},
    {"OutputsEnable", script::OutputsEnable},
    {"FlashFixture", script::FlashFixture},
    {"FlashOutput", script::FlashOutput},
    {"Select", script::Select},
    {"Deselect", script::Deselect},
    {"SetLevel", script::SetLevel},
    {"Wheel", script::Wheel},
    {"SetOutputPriority", script::SetOutputPriority},
    {"SetLuaSessionID", script::SetLuaSession},
    {"Help", script::Help},
    {"Crash", script::RefuseToFail},
    {"CorvaneDMX", script::Retired},
};

// Holds every function that API has, with cue lists and looks under those names, and adds among
// others recording, output routes, keys and encoders, message boxes, saving, restart and shutdown.
// The two tables are separate arrays, so a function meant for both has to be entered twice.
// SetLuaSession and SetLuaSessionID are one function under two names; Hang and Crash also share
// one, which only writes to the log. The entries for the media player are retired and give no
// result.
constexpr luaL_Reg kxTable[] = {
    {"GetProperty", script::GetProperty},
    {"Bump", script::Bump},
    {"ButtonWingButtonPress", script::ButtonWingButtonPress},
    {"ButtonWingPageUp", script::ButtonWingPageUp},
    {"ButtonWingPageDown", script::ButtonWingPageDown},
    {"FixtureGet", script::FixtureGet},
    {"FixturePark", script::FixturePark},
    {"FixtureSet", script::Retired},
    {"FixtureUnPark", script::FixtureUnPark},
    {"FixtureHighlight", script::FixtureHighlight},
    {"GetButtonWingPageName", script::GetButtonWingPageName},
    {"GetCommandLineText", script::GetCommandLineText},
    {"GetSoftkeyText", script::GetSoftkeyText},
    {"CueListGo", script::CueListGo},
    {"CueListHaltBack", script::CueListHaltBack},
    {"CueListHalt", script::CueListHalt},
    {"CueListRelease", script::CueListRelease},
    {"CueListAssert", script::CueListAssert},
    {"CueListGotoAndHalt", script::CueListGotoAndHalt},
    {"CueListGotoAndExecuteFollows", script::CueListGotoAndExecuteFollows},
    {"DBO", script::Retired},
    {"FixtureCheckForward", script::FixtureCheckForward},
    {"FixtureCheckBack", script::FixtureCheckBack},
    {"MediaPlayerPlay", script::Retired},
    {"MediaPlayerStop", script::Retired},
    {"MediaPlayerPause", script::Retired},
    {"MediaPlayerPlayFile", script::Retired},
    {"SaveShow", script::SaveShow},
    {"Status", script::Status},
    {"LookFade", script::LookFade},
    {"LookFadeRate", script::LookFadeRate},
    {"LookFadeStop", script::LookFadeStop},
    {"LookGetValue", script::LookGetValue},
    {"AttributeGetValue", script::AttributeGetValue},
    {"AttributeSetValue", script::AttributeSetValue},
    {"AttributeFade", script::AttributeFade},
    {"AttributeFadeDMX", script::AttributeFadeDMX},
    {"AttributePark", script::AttributePark},
    {"PatchFixture", script::PatchFixture},
    {"SetFixtureType", script::SetFixtureType},
    {"SetProperty", script::SetProperty},
    {"RecordLook", script::RecordLook},
    {"RecordCue", script::RecordCue},
    {"ReleaseAll", script::ReleaseAll},
    {"UIMacro", script::UIMacro},
    {"MessageBox", script::MessageBox},
    {"OutputCapture", script::OutputCapture},
    {"OutputRelease", script::OutputRelease},
    {"OutputRouteEnable", script::OutputRouteEnable},
    {"OutputRouteDisable", script::OutputRouteDisable},
    {"OutputRouteAdd", script::OutputRouteAdd},
    {"OutputPark", script::OutputPark},
    {"OutputUnPark", script::OutputUnPark},
    {"OutputsEnable", script::OutputsEnable},
    {"FlashFixture", script::FlashFixture},
    {"FlashOutput", script::FlashOutput},
    {"Select", script::Select},
    {"Deselect", script::Deselect},
    {"SetLevel", script::SetLevel},
    {"Wheel", script::Wheel},
    {"Encoder", script::Encoder},
    {"Trackball", script::Trackball},
    {"SoftkeyPress", script::SoftkeyPress},
    {"ProcessKey", script::ProcessKey},
    {"SetLuaSession", script::SetLuaSession},
    {"GetCurrentSelectionSet", script::GetCurrentSelectionSet},
    {"FlipCurrentSelectionSet", script::FlipCurrentSelectionSet},
    {"SetOutputPriority", script::SetOutputPriority},
    {"SystemRestart", script::SystemRestart},
    {"SystemShutdown", script::SystemShutdown},
    {"RemDim", script::RemDim},
    {"SearchFixtureProperties", script::SearchFixtureProperties},
    {"SetLuaSessionID", script::SetLuaSession},
    {"Hang", script::RefuseToFail},
    {"Help", script::Help},
    {"Crash", script::RefuseToFail},
    {"CorvaneDMX", script::Retired},
};

// The names equal those of the functions. The leading b matters to scripts: and, or and not are
// reserved words in Lua, so bit.and couldn't even be parsed.
constexpr luaL_Reg bitTable[] = {
    {"bnot", script::bnot},     {"band", script::band},     {"bor", script::bor},         {"bxor", script::bxor},
    {"lshift", script::lshift}, {"rshift", script::rshift}, {"arshift", script::arshift}, {"mod", script::mod},
};
}  // namespace

// The caller owns the session. Each call makes a new one, and the arrays are constants that
// outlive them all.
std::unique_ptr<LuaSessionClass> registerLuaTables() {
    auto session = std::make_unique<LuaSessionClass>();
    // The text is what scripts write before the dot, as in API.Bump. Scripts that use these tables
    // can run only after all three are registered.
    session->RegisterTable("API", apiTable);
    session->RegisterTable("KX", kxTable);
    session->RegisterTable("bit", bitTable);
    return session;
}
