#include "outputs/StreamingDevicesClass.h"
#include "programming/commands/Commands.h"
#include "programming/commands/ParsedLine.h"
#include "programming/line/ProtocolKeywords.h"
#include "values/AttributeRows.h"
#include "values/FixtureClass.h"

// The command that takes the levels which come in from another console into the programmer.

void ExecuteSnapshot(CmdLineClass& line, TokenLineClass*) {
    if (line.session().GetProgrammer().keys.last.key != Key::Enter) return;
    const Handle buffer = line.session().state.GetOutputBuffer();
    RowTableClass fixtures = GetSelectedFixtureHandles(buffer);
    if (fixtures.IsEmpty() && line.GetFirstTokenId() == TokenId::Snapshot) {
        for (const FixtureClass* fixture : fixturePool->fixtures()) fixtures.AddToRanges(fixture->handle.value());
    }
    const ProtocolKeyword* const protocol = FindProtocolKeyword(line);
    const RowTableClass values =
        outputDevices->SnapshotInput(fixtures, protocol == nullptr ? ProtocolType::ShowNet : protocol->GetInput());
    ForEachAttributeIn(values, [buffer](AttributeClass& attribute, RowTableClass::Row value) {
        attribute.SetManualValue(buffer, static_cast<std::int32_t>(value[0]));
    });
    line.MarkExecuted();
}
