#include "programming/Commands.h"

#include "programming/CmdLineClass.h"
#include "programming/KeywordTables.h"

void ExecuteFixture(CmdLineClass& line, TokenLineClass* active) {
    if (active != nullptr) return;
    const auto* const list = std::get_if<PV_FixtureClass>(&line.lines().front().keyword.parser);
    const bool isSelection = line.lines().size() == 1 && list != nullptr && list->selects;
    isSelection ? line.MarkExecuted() : line.RefuseCommand();  // a list selects its fixtures while it is typed
}

void ExecuteText(CmdLineClass&, TokenLineClass*) {}
