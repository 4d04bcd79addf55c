#pragma once

#include <vector>

#include "programming/line/TokenLineClass.h"

class CmdLineClass;
class FixtureClass;

/// The numbers of a list from 1 up to a limit, in the order in which they were typed; a range may run down. What
/// follows a minus leaves the list again.
std::vector<int> ReadNumbers(const TokenLineClass& list, int limit);
/// Null when there is none of that number.
FixtureClass* FindFixture(int number);
/// The fixtures of a list that exist.
std::vector<int> ReadFixtures(const TokenLineClass& list);
/// When so many fixtures would have to be made that it must be a slip of the finger, the line says so and is done with.
bool RefuseIfTooManyNew(CmdLineClass& line, const std::vector<int>& fixtures);
/// The fixture that a line patches: the first of its list, or the one that outputs are patched to. Null when there is
/// none.
const FixtureClass* FindPatchedFixture(const CmdLineClass& line);
/// Ends what flashes for somebody who looks at the lamps while others patch them.
void EndFlashes();
