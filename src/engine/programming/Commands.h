#pragma once

class CmdLineClass;
class TokenLineClass;

// What the commands do. Each is called after every key while its command is being typed, with the keyword that still
// takes keys or null, and marks the line as executed when it has acted.

void ExecuteFixture(CmdLineClass& line, TokenLineClass* active);
/// A typed text does nothing by itself.
void ExecuteText(CmdLineClass& line, TokenLineClass* active);
