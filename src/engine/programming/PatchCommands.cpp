/*
 * Carries out the patch commands once their token lines are complete. Each returns without marking
 * the line as executed while a token line is still active or the number of lines is wrong;
 * otherwise it reads the numbers, changes the output devices and marks the line.
 */
#include "outputs/StreamingDevicesClass.h"
#include "programming/Commands.h"
#include "programming/PatchNumbers.h"
#include "programming/SessionClass.h"

// The short commands of the patch.

void ExecutePatchOutput(CmdLineClass& line, TokenLineClass* active) {
    if (active != nullptr || line.lines().size() != 2) return;
    const int fixture = line.lines().back().GetTokenValue(1);
    // The first line lists the outputs, up to the present count, and each of them gets the same
    // fixture from the second.
    for (const int output : ReadNumbers(line.lines().front(), outputDevices->GetOutputCount())) {
        outputDevices->PatchOutput(output, {fixture, 1, 1});
    }
    line.MarkExecuted();
}

void ExecuteUnpatchOutput(CmdLineClass& line, TokenLineClass* active) {
    if (active != nullptr || line.lines().size() != 1) return;
    for (const int output : ReadNumbers(line.lines().front(), outputDevices->GetOutputCount())) {
        outputDevices->UnpatchOutput(output);
    }
    line.MarkExecuted();
}

void ExecuteUnpatchFixture(CmdLineClass& line, TokenLineClass* active) {
    if (active != nullptr || line.lines().size() != 1) return;
    // ReadFixtures leaves out numbers without a fixture, whereas adding takes any number up to the
    // maximum.
    for (const int fixture : ReadFixtures(line.lines().front())) outputDevices->UnpatchFixture(fixture);
    line.MarkExecuted();
}

void ExecuteAddFixture(CmdLineClass& line, TokenLineClass* active) {
    if (active != nullptr || line.lines().size() != 1) return;
    for (const int fixture : ReadNumbers(line.lines().front(), Handle::maxFixtureNumber)) {
        outputDevices->GetOrCreateFixture(fixture, false);
    }
    // Once after the loop, when all the new fixtures exist.
    StreamingDevicesClass::BindFixtures();
    line.MarkExecuted();
}
