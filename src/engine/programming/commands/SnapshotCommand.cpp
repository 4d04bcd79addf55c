/*
 * On Enter, asks a protocol's input for the levels of the selected fixtures and sets them as
 * manual values in the output buffer. The values come back through a callback, which posts a
 * message in red when there are none.
 */
#include "core/MessageLogClass.h"
#include "outputs/StreamingDevicesClass.h"
#include "programming/commands/Commands.h"
#include "programming/commands/ParsedLine.h"
#include "programming/line/ProtocolKeywords.h"
#include "values/AttributeRows.h"
#include "values/FixtureClass.h"
#include "values/FixtureSelection.h"

// The command that takes the levels which come in from another console into the programmer.

void ExecuteSnapshot(CmdLineClass& line, TokenLineClass*) {
    if (line.key() != Key::Enter) return;
    const Handle buffer = line.session().state.GetOutputBuffer();
    std::vector<FixtureClass*> fixtures = GetSelectedFixtures(buffer);
    // Without a selection, a line that begins with Snapshot means all fixtures of the pool.
    if (fixtures.empty() && line.GetFirstTokenId() == TokenId::Snapshot)
        fixtures.assign(fixturePool->fixtures().begin(), fixturePool->fixtures().end());
    const ProtocolKeyword* const named = FindProtocolKeyword(line);
    // If the line names no protocol, the first row of the table is used.
    const ProtocolKeyword& protocol = named == nullptr ? protocolKeywords[0] : *named;
    // The callback holds the buffer by value and refers to a row of the keyword table, not to a
    // local object, so it doesn't depend on this function still running.
    outputDevices->SnapshotInput(fixtures, protocol.GetInput(), [buffer, &protocol](const RowTableClass& values) {
        if (values.IsEmpty())
            PostToConsole(QString("Snapshot: nothing comes in from %1").arg(protocol.name), MessageColour::Red, true);
        ForEachAttributeIn(values, [buffer](AttributeClass& attribute, RowTableClass::Row value) {
            attribute.SetManualValue(buffer, static_cast<std::int32_t>(value[0]));
        });
    });
    line.MarkExecuted();
}
