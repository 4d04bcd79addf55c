#pragma once

struct lua_State;

// What scripts may do with whole fixtures: select them as an operator would, and set them apart. The selecting ones
// work on the console's own session and take a selection text such as "1/5+8"; what a fixture set is, FixtureSets.h
// tells.

namespace script {
int Select(lua_State* state);
int Deselect(lua_State* state);
/// SetLevel(selection, level[, seconds]): the level is a DMX value, or a percentage with a "%"; a sign makes it
/// relative.
int SetLevel(lua_State* state);
/// RemDim(): dims what isn't selected.
int RemDim(lua_State* state);
/// FlipCurrentSelectionSet(): turns the selected moving lights round.
int FlipCurrentSelectionSet(lua_State* state);

/// FixturePark(set): everything that the fixtures show stays, until FixtureUnPark(set).
int FixturePark(lua_State* state);
int FixtureUnPark(lua_State* state);
/// FixtureHighlight(set, on): 1 switches it on.
int FixtureHighlight(lua_State* state);
/// FlashFixture([number]): without a number no fixture flashes any more.
int FlashFixture(lua_State* state);

/// Go through the fixtures while they are being checked.
int FixtureCheckForward(lua_State* state);
int FixtureCheckBack(lua_State* state);

/// FixtureGet(...): gives back what it is called with, numbers without their fractions.
int FixtureGet(lua_State* state);
}  // namespace script
