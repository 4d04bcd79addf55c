/*
 * Gives scripts control of the outputs: their levels, parking, flashing and priority, the routes
 * that carry them to network devices, and the patch and type of fixtures. The helpers first turn
 * loose Lua arguments into levels, park groups, modes and outputs; the functions then pass these
 * to outputDevices, which does the work, while OutputsEnable only sets a global switch. Capturing,
 * releasing, parking and flashing return nothing when they are done and use ReturnError for unfit
 * arguments. Priority, routes, patch and type return true or false instead.
 */
#include "scripting/functions/OutputFunctions.h"

#include <algorithm>
#include <optional>

#include "core/EngineState.h"
#include "outputs/StreamingDevicesClass.h"
#include "scripting/functions/ScriptArguments.h"

namespace {
// A word that scripts may use, and what it stands for. FindNamed searches such tables.
template <class Value>
struct Named {
    const char* name;
    Value value;
};
constexpr Named<ProtocolType> protocols[] = {
    {"Quillnet", ProtocolType::Quillnet}, {"Artnet", ProtocolType::ArtNet},   {"KiNet", ProtocolType::KiNet},
    {"E1.31", ProtocolType::Sacn},        {"Shownet", ProtocolType::ShowNet}, {"DMX", ProtocolType::ConsoleDmx},
};
constexpr Named<RouteSource> routeModes[] = {{"blind", RouteSource::Blind}, {"liveblind", RouteSource::LiveAndBlind}};
constexpr Named<PatchPart> patchParts[] = {
    {"Dimmer", PatchPart::Intensity},
    {"DMX1", PatchPart::Second},
    {"DMX2", PatchPart::Third},
    {"DMX3", PatchPart::Fourth},
};

/// Letter case doesn't count.
template <class Value, std::size_t count>
Value FindNamed(const Named<Value> (&values)[count], const QString& name, Value otherwise) {
    // The tables have no entry for an unknown name, so the caller decides with otherwise what it
    // means.
    const auto found = std::ranges::find_if(
        values, [&](const auto& value) { return name.compare(value.name, Qt::CaseInsensitive) == 0; });
    return found == std::end(values) ? otherwise : found->value;
}

int LevelArgument(lua_State* state, int index) {
    // lua_isnumber would also accept the text "50", but here the type decides: the number 50 is a
    // DMX value, and the text "50" or "50%" is a percentage.
    if (lua_type(state, index) == LUA_TNUMBER) {
        return ByteToLevel(static_cast<std::uint8_t>(std::clamp(NumberArgument(state, index), 0, 255)));
    }
    // strtol stops at the first character that isn't part of a whole number, so "37.5%" counts as
    // 37 and a text without a number as 0.
    const long percent = std::strtol(TextArgument(state, index).replace('%', ' ').toLatin1().constData(), nullptr, 10);
    // Levels are in thousandths of a percent: "50%" becomes 50000, and anything above 100 becomes
    // 100000.
    return static_cast<int>(std::clamp(percent, 0L, 100L)) * 1000;
}

std::uint32_t ParkGroupArgument(lua_State* state, int index) {
    if (lua_type(state, index) == LUA_TNUMBER) return static_cast<std::uint32_t>(NumberArgument(state, index));
    const QString text = TextArgument(state, index).toUpper();
    // The letters A to D are the groups 1 to 4, and only the first character counts: "c" gives 3.
    // Others go to the nearest end, so "Z" is 4. An empty text is group 1, and a number is taken
    // as it stands.
    return text.isEmpty() ? 1 : static_cast<std::uint32_t>(std::clamp(text[0].unicode() - 'A' + 1, 1, 4));
}

/// The output that a call names, or 0 when it leaves it out; nothing when it names something else.
std::optional<int> OptionalOutput(lua_State* state) {
    if (lua_gettop(state) == 0 || (lua_isstring(state, 1) && TextArgument(state, 1).isEmpty())) return 0;
    // The empty result differs from 0, so callers have to test whether there is a value and not
    // whether it is 0.
    if (!lua_isnumber(state, 1)) return {};
    return NumberArgument(state, 1);
}

// A text that reads as a number passes too, as lua_isnumber has it.
bool AreNumbers(lua_State* state, int first, int last) {
    for (int index = first; index <= last; ++index) {
        if (!lua_isnumber(state, index)) return false;
    }
    return true;
}

// Live is the mode both when the argument is left out and when its name is unknown.
RouteSource ModeArgument(lua_State* state, int index) {
    return lua_gettop(state) < index ? RouteSource::Live
                                     : FindNamed(routeModes, TextArgument(state, index), RouteSource::Live);
}

int SetRouteSource(lua_State* state, RouteSource source) {
    const auto place = outputDevices->GetRouteAt(IndexArgument(state, 1));
    // The route is only looked at once a device is known; a place without a route makes the call
    // return false.
    if (place.device != nullptr) place.device->SetRouteSource(place.route->id, source);
    return Return(state, place.device != nullptr);
}
}  // namespace

namespace script {
int OutputCapture(lua_State* state) {
    if (lua_gettop(state) != 2 || !lua_isnumber(state, 1)) return ReturnError(state);
    outputDevices->CaptureOutput(NumberArgument(state, 1), LevelArgument(state, 2));
    return 0;
}

int OutputRelease(lua_State* state) {
    const std::optional<int> output = OptionalOutput(state);
    if (!output) return ReturnError(state);
    outputDevices->ReleaseOutput(*output);
    return 0;
}

int OutputPark(lua_State* state) {
    if (lua_gettop(state) < 2 || !lua_isnumber(state, 1)) return ReturnError(state);
    // Parking without a group goes to group 1, while OutputUnPark without one takes the output out
    // of every group.
    const std::uint32_t group = lua_gettop(state) > 2 ? ParkGroupArgument(state, 3) : 1;
    outputDevices->ParkOutput(NumberArgument(state, 1), LevelArgument(state, 2), group);
    return 0;
}

int OutputUnPark(lua_State* state) {
    if (!lua_isnumber(state, 1)) return ReturnError(state);
    const std::uint32_t group =
        lua_gettop(state) > 1 ? ParkGroupArgument(state, 2) : StreamingDevicesClass::everyParkGroup;
    outputDevices->UnparkOutput(NumberArgument(state, 1), group);
    return 0;
}

int OutputsEnable(lua_State* state) {
    // Without an argument the outputs are switched on. In Lua only nil and false are untrue, so
    // OutputsEnable(0) switches them on as well.
    outputsEnabled = lua_gettop(state) != 1 || lua_toboolean(state, 1);
    return 0;
}

int FlashOutput(lua_State* state) {
    const std::optional<int> output = OptionalOutput(state);
    if (!output) return ReturnError(state);
    outputDevices->FlashOutput(*output);
    return 0;
}

int SetOutputPriority(lua_State* state) {
    if (lua_gettop(state) != 2 || !AreNumbers(state, 1, 2)) return Return(state, false);
    outputDevices->SetOutputPriority(NumberArgument(state, 1), NumberArgument(state, 2));
    return Return(state, true);
}

int OutputRouteAdd(lua_State* state) {
    const int count = lua_gettop(state);
    if (count < 4 || count > 5 || !AreNumbers(state, 1, 2) || !lua_isstring(state, 3) || !lua_isnumber(state, 4)) {
        return Return(state, false);
    }
    // An unknown protocol means ShowNet. The device is used without a test, so each protocol in
    // the table needs one.
    DeviceRouting& device =
        *outputDevices->FindDevice(FindNamed(protocols, TextArgument(state, 3), ProtocolType::ShowNet));
    // The protocol is the third argument but no part of the route: it has chosen the device, and
    // the route takes the first, second and fourth argument and the mode.
    return Return(state, device.AddRoute({NumberArgument(state, 1), NumberArgument(state, 2), NumberArgument(state, 4),
                                          ModeArgument(state, 5)}));
}

int OutputRouteEnable(lua_State* state) {
    const int count = lua_gettop(state);
    if (count < 1 || count > 2 || !lua_isnumber(state, 1)) return Return(state, false);
    return SetRouteSource(state, ModeArgument(state, 2));
}

int OutputRouteDisable(lua_State* state) {
    if (lua_gettop(state) != 1 || !lua_isnumber(state, 1)) return Return(state, false);
    return SetRouteSource(state, RouteSource::Disabled);
}

int PatchFixture(lua_State* state) {
    const int count = lua_gettop(state);
    const int number = NumberArgument(state, 1);
    const int output = NumberArgument(state, 2);
    const bool isKnown = fixturePool->GetFixture(static_cast<std::uint32_t>(number)) != nullptr;
    // A fixture that isn't known yet may be patched, as it is created below, but a call with
    // nothing but its number fails.
    if (count < 1 || count > 3 || !AreNumbers(state, 1, 1) || number < 1 || (count == 1 && !isKnown)) {
        return Return(state, false);
    }
    // Without a named part, an output below 1 takes the whole fixture out of the patch.
    if (count < 3 && output < 1) {
        outputDevices->UnpatchFixture(number);
        return Return(state, true);
    }
    const FixtureClass* const fixture = outputDevices->GetOrCreateFixture(number, true);
    if (fixture == nullptr) return Return(state, false);
    int part = -1;
    if (count == 3) {
        const QString name = TextArgument(state, 3);
        // Unlike FindNamed, this minds the letter case: "dimmer" isn't found, so part stays -1 and
        // the call returns false.
        const auto named = std::ranges::find(patchParts, name, &Named<PatchPart>::name);
        if (named != std::end(patchParts)) part = fixture->GetPatchPartIndex(named->value);
    } else {
        // A fixture that dims itself has no dimmer to patch; its channels are what is meant.
        const LibraryFixtureClass* const type = fixture->GetType();
        part = type == nullptr ? 0 : type->GetMainPartIndex();
    }
    if (part < 0) return Return(state, false);
    // Part indexes count from 0, but the patch counts parts from 1. Only the named part loses its
    // old outputs before it gets the new one; the other parts keep theirs.
    if (count == 3) outputDevices->UnpatchFixture(number, part + 1);
    outputDevices->PatchOutput(output, {number, part + 1, 1});
    return Return(state, true);
}

int SetFixtureType(lua_State* state) {
    // Needs the number and three texts, which together name the type in the library.
    if (lua_gettop(state) != 4 || !lua_isnumber(state, 1)) return Return(state, false);
    for (int index = 2; index <= 4; ++index) {
        if (!lua_isstring(state, index)) return Return(state, false);
    }
    FixtureClass* const fixture = outputDevices->GetOrCreateFixture(NumberArgument(state, 1), false);
    if (fixture == nullptr) return Return(state, false);
    const LibraryFixtureClass* const type =
        libraryFixturePool->FindByNames(TextArgument(state, 2), TextArgument(state, 3), TextArgument(state, 4));
    // The fixture keeps a handle to its type, not a pointer. If the names aren't found, it keeps
    // the type that it had, and the call still returns true.
    if (type != nullptr) fixture->libraryType = type->handle;
    // Comes after the change of the handle, so that the binding sees the new type.
    StreamingDevicesClass::BindFixtures();
    return Return(state, true);
}
}  // namespace script
