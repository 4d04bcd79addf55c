/*
 * Lets scripts select, dim, park, highlight, flash and check fixtures. Selections and levels go
 * through the console's session, while parking and highlighting work directly on the fixtures that
 * a text names. Functions that change attributes directly also put them on the pool's active list.
 * Parking and unparking mark the show as modified; highlighting and flashing don't.
 */
#include "scripting/functions/FixtureFunctions.h"

#include "core/ShowModified.h"
#include "programming/EngineSocketClass.h"
#include "programming/SessionClass.h"
#include "scripting/ConsoleActions.h"
#include "scripting/functions/FixtureSets.h"
#include "scripting/functions/ScriptArguments.h"
#include "values/BufferValue.h"
#include "values/FixtureClass.h"
#include "values/IntensityCommands.h"
#include "values/SelectionText.h"

namespace {
/// The console's session, when there is a show that it can work on.
SessionClass* Console() { return fixturePool == nullptr ? nullptr : ConsoleSession(); }

// Select and Deselect differ only in the function passed in. Exactly one text is accepted, and the
// new selection is begun only after that check, so a bad call leaves the present one alone.
int ChangeSelection(lua_State* state, void (*change)(Handle buffer, const QString& text)) {
    SessionClass* const console = Console();
    if (console == nullptr || lua_gettop(state) != 1 || !lua_isstring(state, 1)) return ReturnError(state);
    console->BeginNewSelection();
    change(console->state.GetOutputBuffer(), TextArgument(state, 1));
    return 0;
}

/// The attributes that follow others can't be parked.
bool CanBeParked(const AttributeClass& attribute) {
    const std::uint32_t id = attribute.GetAttributeIndex();
    return id != colorModelId && id != panTiltModeId;
}
}  // namespace

namespace script {
int Select(lua_State* state) { return ChangeSelection(state, SelectFixturesFromText); }
int Deselect(lua_State* state) { return ChangeSelection(state, DeselectFixturesFromText); }

int SetLevel(lua_State* state) {
    SessionClass* const console = Console();
    const int count = lua_gettop(state);
    const bool isComplete = (count == 2 || count == 3) && lua_isstring(state, 1) && lua_isstring(state, 2);
    // Two or three arguments are needed, the fixtures and the level both as text; Lua lets a plain
    // number pass as text too.
    if (console == nullptr || !isComplete) return ReturnError(state);
    ApplyLevelText(console->state, TextArgument(state, 1), TextArgument(state, 2), ThousandthsArgument(state, 3));
    return 0;
}

int RemDim(lua_State*) {
    // The leading colons are needed: without them the name would mean this script function and not
    // the command for the session.
    if (SessionClass* const console = Console()) ::RemDim(console->state, liveBuffer);
    return 0;
}

int FlipCurrentSelectionSet(lua_State*) {
    SessionClass* const console = Console();
    if (console == nullptr) return 0;
    FlipPositions(console->state);
    console->GetProgrammer().isSelectionFinished = true;
    return 0;
}

int FixturePark(lua_State* state) {
    if (!lua_isstring(state, 1)) return 0;
    for (const FixtureClass* fixture : ParseFixtureSetText(TextArgument(state, 1))) {
        for (AttributeClass* attribute : fixture->attributes) {
            if (!CanBeParked(*attribute)) continue;
            // StageThatShows picks which member of the attribute holds the value to park, so the
            // fixture is held at that value and not at a given one.
            attribute->GetOptionRecord()->Park(attribute->*StageThatShows(*attribute));
            attributePool->AddToActiveList(*attribute);
        }
        // Within the loop, so a text that names no fixture leaves the show unmodified.
        SetShowModified(true);
    }
    return Return(state, true);
}

int FixtureUnPark(lua_State* state) {
    if (!lua_isstring(state, 1)) return 0;
    for (const FixtureClass* fixture : ParseFixtureSetText(TextArgument(state, 1))) {
        for (AttributeClass* attribute : fixture->attributes) {
            // Parking is kept in the option record, so an attribute without one has nothing to
            // release.
            if (attribute->options == nullptr) continue;
            attribute->options->Unpark(0);
            attributePool->AddToActiveList(*attribute);
        }
        SetShowModified(true);
    }
    return Return(state, true);
}

int FixtureHighlight(lua_State* state) {
    if (lua_gettop(state) < 2 || !lua_isstring(state, 1)) return 0;
    // Only 1 switches the highlight on; any other number switches it off.
    const bool isOn = NumberArgument(state, 2) == 1;
    for (FixtureClass* fixture : ParseFixtureSetText(TextArgument(state, 1))) {
        fixture->isHighlighted = isOn;
        for (AttributeClass* attribute : fixture->attributes) attributePool->AddToActiveList(*attribute);
    }
    return Return(state, true);
}

int FlashFixture(lua_State* state) {
    // No argument or an empty text ends the flashing, as does a number below 1.
    const bool isForNone = lua_gettop(state) == 0 || (lua_isstring(state, 1) && TextArgument(state, 1).isEmpty());
    if (Console() == nullptr || (!isForNone && !lua_isnumber(state, 1))) return ReturnError(state);
    const int number = isForNone ? 0 : NumberArgument(state, 1);
    Console()->state.doFlashesBlink = number > 0;
    for (FixtureClass* fixture : fixturePool->fixtures()) {
        // When ending, those that flash now are meant; otherwise only the fixture with this
        // number, and others that flash already go on doing so.
        const bool isMeant = number < 1 ? fixture->isFlashing : fixture->number() == static_cast<unsigned>(number);
        if (!isMeant) continue;
        fixture->isFlashing = number > 0;
        // The flag is set even on a fixture without an intensity; there is just no attribute to
        // put on the list.
        if (AttributeClass* const intensity = fixture->GetIntensityAttribute()) {
            attributePool->AddToActiveList(*intensity);
        }
    }
    return 0;
}

// Any argument refuses the call before a step is taken.
int FixtureCheckForward(lua_State* state) { return Return(state, lua_gettop(state) == 0 && StepFixtureCheck(true)); }
int FixtureCheckBack(lua_State* state) { return Return(state, lua_gettop(state) == 0 && StepFixtureCheck(false)); }

// Gives the arguments back: numbers as whole ones, other texts as they are, and anything else left
// out.
int FixtureGet(lua_State* state) {
    const int count = lua_gettop(state);
    // Up to one result for each argument comes on top, which could exceed the stack space that Lua
    // guarantees.
    luaL_checkstack(state, count, nullptr);
    for (int index = 1; index <= count; ++index) {
        if (lua_isnumber(state, index)) {
            lua_pushinteger(state, NumberArgument(state, index));
        } else if (lua_isstring(state, index)) {
            lua_pushvalue(state, index);
        }
    }
    // What lies above the arguments are the results: 3, "a" and true leave five entries, so two
    // are returned.
    return lua_gettop(state) - count;
}
}  // namespace script
