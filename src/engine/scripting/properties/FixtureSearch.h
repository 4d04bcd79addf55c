#pragma once

struct lua_State;

namespace script {
/// SearchFixtureProperties(set, "inuse" | "notinuse" | "", reference, families, page, page size[, property ...]): the
/// properties of the fixtures of a set that are in use or not, a page of them. With the number of a reference fixture
/// only those that show the same as it, in families such as "IPC".
int SearchFixtureProperties(lua_State* state);
}  // namespace script
