#pragma once

#include <memory>

#include "lua/LuaSessionClass.h"

/// Makes the engine's Lua session with the tables that scripts reach the engine through: API, the short one for those
/// who program shows, KX, the full one, and bit.
std::unique_ptr<LuaSessionClass> registerLuaTables();
