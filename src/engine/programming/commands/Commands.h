#pragma once

class CmdLineClass;
class TokenLineClass;

// What the commands do. Each is called after every key while its command is being typed, with the keyword that still
// takes keys or null, and marks the line as executed when it has acted.

void ExecuteFixture(CmdLineClass& line, TokenLineClass* active);
void ExecutePatchFixture(CmdLineClass& line, TokenLineClass* active);
void ExecutePatchOutput(CmdLineClass& line, TokenLineClass* active);
void ExecutePatchRouting(CmdLineClass& line, TokenLineClass* active);
void ExecuteUnpatchFixture(CmdLineClass& line, TokenLineClass* active);
void ExecuteUnpatchOutput(CmdLineClass& line, TokenLineClass* active);
void ExecuteAddFixture(CmdLineClass& line, TokenLineClass* active);
void ExecuteDeleteFixture(CmdLineClass& line, TokenLineClass* active);
void ExecuteSelect(CmdLineClass& line, TokenLineClass* active);
void ExecuteOutput(CmdLineClass& line, TokenLineClass* active);
void ExecuteLook(CmdLineClass& line, TokenLineClass* active);
void ExecuteCue(CmdLineClass& line, TokenLineClass* active);
void ExecuteView(CmdLineClass& line, TokenLineClass* active);
void ExecuteGoto(CmdLineClass& line, TokenLineClass* active);
void ExecuteDelete(CmdLineClass& line, TokenLineClass* active);
void ExecuteLoad(CmdLineClass& line, TokenLineClass* active);
void ExecuteRecord(CmdLineClass& line, TokenLineClass* active);
void ExecuteSnapshot(CmdLineClass& line, TokenLineClass* active);
void ExecuteDeleteVariables(CmdLineClass& line, TokenLineClass* active);
void ExecuteDeleteTimeEvents(CmdLineClass& line, TokenLineClass* active);
void ExecuteSystem(CmdLineClass& line, TokenLineClass* active);
void ExecuteUndo(CmdLineClass& line, TokenLineClass* active);
void ExecuteRedo(CmdLineClass& line, TokenLineClass* active);
/// A typed text does nothing by itself.
void ExecuteText(CmdLineClass& line, TokenLineClass* active);
