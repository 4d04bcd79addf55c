/*
 * Patches and unpatches outputs, and adds or deletes fixtures, for the short patch commands. Each
 * command first asks IsEntered whether the line is complete and returns without a trace if not, so
 * it can be called while typing goes on. Then it reads the numbers, applies them to outputDevices
 * one by one and marks the line executed. Where fixtures are made or removed, BindFixtures follows
 * once after the loop.
 */
#include <algorithm>

#include "outputs/StreamingDevicesClass.h"
#include "playback/PlaybackItems.h"
#include "playback/cues/CueClass.h"
#include "playback/looks/LookClass.h"
#include "programming/SessionClass.h"
#include "programming/commands/Commands.h"
#include "programming/commands/PatchNumbers.h"

// The short commands of the patch.

namespace {
/// The patch changes by Enter alone, not when another key ends what is being typed.
bool IsEntered(const CmdLineClass& line, const TokenLineClass* active, std::size_t keywords) {
    const Key key = line.key();
    // The exact count keeps a line with a further keyword from being carried out as if that
    // keyword weren't there.
    return active == nullptr && key == Key::Enter && line.lines().size() == keywords;
}

template <class Pool>
bool IsRecorded(const Pool& pool, int fixture) {
    bool isRecorded = false;
    const Handle handle = Handle::Fixture(static_cast<std::uint32_t>(fixture));
    // The pool is walked to its end, but after the first hit UsesFixture is no longer called.
    pool->ForEach([&](const auto& item) { isRecorded = isRecorded || UsesFixture(item, handle); });
    return isRecorded;
}
}  // namespace

void ExecutePatchOutput(CmdLineClass& line, TokenLineClass* active) {
    if (!IsEntered(line, active, 2)) return;
    const int fixture = line.lines().back().GetTokenValue(1);
    for (const int output : ReadNumbers(line.lines().front(), maxOutputs)) {
        outputDevices->PatchOutput(output, {fixture, 1, 1});
    }
    line.MarkExecuted();
}

void ExecuteUnpatchOutput(CmdLineClass& line, TokenLineClass* active) {
    if (!IsEntered(line, active, 1)) return;
    for (const int output : ReadNumbers(line.lines().front(), outputDevices->GetOutputCount())) {
        outputDevices->UnpatchOutput(output);
    }
    line.MarkExecuted();
}

void ExecuteUnpatchFixture(CmdLineClass& line, TokenLineClass* active) {
    if (!IsEntered(line, active, 1)) return;
    for (const int fixture : ReadFixtures(line.lines().front())) outputDevices->UnpatchFixture(fixture);
    line.MarkExecuted();
}

void ExecuteAddFixture(CmdLineClass& line, TokenLineClass* active) {
    if (!IsEntered(line, active, 1)) return;
    const std::vector<int> fixtures = ReadNumbers(line.lines().front(), Handle::maxFixtureNumber);
    // Must come before the loop, so that a refused line creates no fixtures at all.
    if (RefuseIfTooManyNew(line, fixtures)) return;
    for (const int fixture : fixtures) outputDevices->GetOrCreateFixture(fixture, false);
    StreamingDevicesClass::BindFixtures();
    line.MarkExecuted();
}

void ExecuteDeleteFixture(CmdLineClass& line, TokenLineClass* active) {
    // The question takes a keyword line of its own, so the answering Enter finds two lines where
    // the first one found one.
    const bool isAnswer = line.GetLastTokenId() == TokenId::Question;
    if (!IsEntered(line, active, isAnswer ? 2 : 1)) return;
    const std::vector<int> fixtures = ReadFixtures(line.lines().front());
    const auto inCues = std::ranges::count_if(fixtures, [](int number) { return IsRecorded(cuePool, number); });
    const auto inLooks = std::ranges::count_if(fixtures, [](int number) { return IsRecorded(lookPool, number); });
    line.session().GetProgrammer().feedback = {"---Delete Fixture---", QString("%1 Fixtures").arg(fixtures.size()),
                                               QString("Used : %1 in Cues, %2 in Looks").arg(inCues).arg(inLooks)};
    // Fixtures that no cue or look uses are deleted without a question. The counts were posted as
    // feedback before, so the operator sees them while deciding.
    if (inCues + inLooks > 0 && !line.Confirm()) return;
    for (const int fixture : fixtures) outputDevices->DeleteFixture(fixture, false);
    StreamingDevicesClass::BindFixtures();
    line.MarkExecuted();
}
