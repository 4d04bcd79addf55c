/*
 * Carries out a line that begins with output numbers: it sets, captures or parks levels, patches
 * outputs to fixtures or inputs, and assigns profiles, all through the shared outputDevices.
 * ExecuteOutput refreshes the feedback on each call but acts on Enter, which it sends itself after
 * keywords that need none. Act then goes by the shape of the line: a single keyword, a list
 * without outputs, or outputs with an action. Output numbers count from 1, while GetOutputEntry
 * and GetOutputValue take them from 0; for releasing and unparking, output 0 stands for all.
 */
#include <algorithm>

#include "core/Dmx.h"
#include "core/Level.h"
#include "core/ShowModified.h"
#include "outputs/StreamingDevicesClass.h"
#include "programming/SessionClass.h"
#include "programming/commands/Commands.h"
#include "programming/commands/PatchNumbers.h"
#include "programming/line/KeywordTables.h"
#include "programming/line/ProtocolKeywords.h"
#include "records/ShowSettings.h"

// The command that works on the outputs themselves.

namespace {

void TellOfOutput(CommandFeedback& feedback, int output, const char* heading) {
    const OutputEntry* const entry = outputDevices->GetOutputEntry(output - 1);
    const int number = entry == nullptr ? 0 : entry->source.fixture;
    const FixtureClass* const fixture = FindFixture(number);
    const LibraryFixtureClass* const type = fixture == nullptr ? nullptr : fixture->GetType();
    feedback.heading = QString(heading).arg(output);
    feedback.summary = type != nullptr ? type->model : fixture != nullptr ? "Dimmer" : "";
    feedback.target = number == 0 ? "Not Patched" : "Patched to Fixture " + QString::number(number);
}

// --- Levels ---

std::int32_t UsualStep(const CmdLineClass& line) {
    // Levels count in thousandths of a percent, so 1000 with Shift is a step of 1 percent.
    return line.session().isShiftHeld ? 1000 : showSettings->upDownStepPercent * 1000;
}

std::optional<std::int32_t> ReadNumber(const TokenLineClass& keyword) {
    // Without a number the caller decides: CaptureAt then has no level and fails, while Park keeps
    // the present one. A single digit 5 arrives as 5000 and becomes 50000.
    if (keyword.GetTokenId(1) != TokenId::Value) return {};
    return keyword.GetTokenValue(1) * (keyword.isSingleDigit ? 10 : 1);  // 5 means 50 %
}
std::int32_t ReadDecimal(const TokenLineClass& keyword) {
    // Clamped before the cast, because a byte would wrap: 300 arrives as 300000, is divided to 300
    // and becomes 255, where the bare cast would give 44.
    return ByteToLevel(static_cast<std::uint8_t>(std::clamp(keyword.GetTokenValue(1) / 1000, 0, 255)));
}

/// What a keyword makes of the level that an output has; nothing when it is no level or lacks its number.
std::optional<std::int32_t> FindLevel(const TokenLineClass& keyword, std::int32_t present) {
    const auto step = [&] {
        // A typed step is not scaled like a single-digit level: Up 5 adds 5000, which is five
        // percent and not fifty.
        return keyword.GetTokenId(1) == TokenId::Value ? keyword.GetTokenValue(1) : UsualStep(keyword.owner());
    };
    switch (keyword.GetTokenId(0)) {
        case TokenId::AtFull:
        case TokenId::OutputFull:
            return fullLevel;
        case TokenId::AtZero:
        case TokenId::OutputZero:
            return 0;
        case TokenId::AtOnLevel:
        case TokenId::OutputLevel:
            return present;
        case TokenId::Up:
        case TokenId::OutputUp:
            return present + step();
        case TokenId::Down:
        case TokenId::OutputDown:
            return present - step();
        case TokenId::CaptureAt:
            return ReadNumber(keyword);
        case TokenId::Park:
            return ReadNumber(keyword).value_or(present);
        case TokenId::AtDecimal:
        case TokenId::ParkAtDecimal:
        case TokenId::CaptureAtDecimal:
            return ReadDecimal(keyword);
        default:
            return {};
    }
}

/// False when a level is missing.
bool SetLevels(const CmdLineClass& line, const std::vector<int>& outputs) {
    // Needs at least two keywords, which Act sees to by handling a single one before.
    const TokenLineClass& action = *std::next(line.lines().begin());
    const TokenLineClass* const second = line.lines().size() > 2 ? &line.lines().back() : nullptr;
    const TokenId id = action.GetTokenId(0);
    // "Capture At 50 Park in Group A" has the group behind the level, all others before it.
    const bool isGroupLast = second != nullptr && second->GetTokenId(0) == TokenId::Park;
    const bool isParking = isGroupLast || id == TokenId::Park || id == TokenId::ParkAtDecimal;
    // With three keywords the last gives the level, and the second gives the action and the park
    // group. With Park at the end, the two change places.
    const TokenLineClass& level = second == nullptr || isGroupLast ? action : *second;
    const auto group = static_cast<std::uint32_t>((isGroupLast ? *second : action).GetTokenValue(0));
    for (const int output : outputs) {
        if (id == TokenId::UnparkOutput) {
            outputDevices->UnparkOutput(output, StreamingDevicesClass::everyParkGroup);
        } else if (id == TokenId::Unpark) {
            outputDevices->UnparkOutput(output, group);
        } else if (id == TokenId::ReleaseCapture) {
            outputDevices->ReleaseOutput(output);
        } else {
            // Read for each output, so that a step is relative to its own level: outputs at 20 and
            // 40 percent go to 25 and 45 with a step of 5. A result beyond either end is clamped
            // below.
            const auto wanted = FindLevel(level, ByteToLevel(outputDevices->GetOutputValue(output - 1)));
            // Whether a level is missing depends on the keyword and not on the output, so this
            // fails on the first output, before anything is changed.
            if (!wanted) return false;
            const std::int32_t clamped = std::clamp(*wanted, 0, fullLevel);
            isParking ? outputDevices->ParkOutput(output, clamped, group)
                      : outputDevices->CaptureOutput(output, clamped);
        }
    }
    return true;
}

/// The keywords that stand for all outputs. False when the line is none of them.
bool ActOnAll(const TokenLineClass& keyword) {
    const TokenId id = keyword.GetTokenId(0);
    const auto group = static_cast<std::uint32_t>(keyword.GetTokenValue(0));
    if (id == TokenId::ToggleParkGroup) {
        outputDevices->SetParkGroupActive(group, !outputDevices->IsParkGroupActive(group));
    } else if (id == TokenId::ReleaseCapture) {
        outputDevices->ReleaseOutput(0);
    } else if (id == TokenId::UnparkOutput) {
        outputDevices->UnparkOutput(0, StreamingDevicesClass::everyParkGroup);
    } else if (id == TokenId::Unpark) {
        outputDevices->UnparkOutput(0, group);
    } else {
        return false;
    }
    return true;
}

// --- The patch ---

/// What is to be patched from each of the outputs on.
struct WantedPatch {
    FixtureChannel source;
    // True when one chosen channel is patched by itself; the fixtures found on the outputs are
    // then not unpatched first.
    bool isAlone = false;
    int channels = 1;
};

WantedPatch ReadPatch(const CmdLineClass& line, const TokenLineClass& keyword) {
    const int number = keyword.GetTokenValue(1);
    const FixtureClass* const fixture = FindFixture(number);
    const TokenLineClass* const chosenType = line.FindLineWithToken(TokenId::FixtureType);
    // A type named in the line wins over the fixture's present one, and the default serves a
    // number that has no fixture yet.
    const Handle typeHandle = chosenType != nullptr ? Handle(static_cast<std::uint32_t>(chosenType->GetTokenValue(0)))
                              : fixture != nullptr  ? fixture->libraryType
                                                    : defaultFixtureType;
    const LibraryFixtureClass* const type = PtrMapClass::Find(libraryFixturePool, typeHandle);
    if (const TokenLineClass* const channel = line.FindLineWithToken(TokenId::FixtureChannel)) {
        const std::int32_t value = channel->GetTokenValue(0);
        // Two numbers share one value, 16 bits each: 0x00020005 gives 2 and 5.
        return {{number, value >> 16, value & 0xFFFF}, true};
    }
    if (type == nullptr) return {{number, 1, 1}};
    return {{number, std::max(type->GetPartIndex(PatchPart::Intensity), 0) + 1, 1}, false, type->channelCount};
}

void PatchToFixture(CmdLineClass& line, const TokenLineClass& keyword, const std::vector<int>& outputs) {
    const WantedPatch wanted = ReadPatch(line, keyword);
    const int number = wanted.source.fixture;
    if (number > static_cast<int>(Handle::maxFixtureNumber)) return;  // no fixture can have it
    if (wanted.source.channel == 0) return;                           // it is still to be chosen
    std::vector<int> patched;
    for (const int output : outputs) {
        // The end is exclusive: output 10 with 4 channels covers 10 to 13. Outputs close together
        // can report the same fixture more than once.
        std::ranges::copy(outputDevices->CollectPatchedFixtures(output, output + wanted.channels, true),
                          std::back_inserter(patched));
    }
    // Asked when the new patch would meet fixtures that are already there, and before any patch or
    // type is changed.
    if (!patched.empty() && !line.Confirm()) return;

    if (number > 0) {
        FixtureClass* const fixture = outputDevices->GetOrCreateFixture(number, true);
        const TokenLineClass* const type = line.FindLineWithToken(TokenId::FixtureType);
        if (fixture != nullptr && type != nullptr) {
            if (fixture->GetType() == nullptr) outputDevices->UnpatchFixture(number, 1);
            fixture->libraryType = Handle(static_cast<std::uint32_t>(type->GetTokenValue(0)));
            StreamingDevicesClass::BindFixtures();
        }
    }
    if (!wanted.isAlone) {
        // Must come before PatchOutput: when fixture 5 is moved a few outputs on, it can be among
        // those found here, and unpatching it afterwards would undo the new patch.
        for (const int other : patched) outputDevices->UnpatchFixture(other);
    }
    for (const int output : outputs) outputDevices->PatchOutput(output, wanted.source, wanted.isAlone);
    StreamingDevicesClass::BindFixtures();
    SetShowModified(true);
    line.MarkExecuted();
}

/// The outputs follow channels that lie side by side; channel 0 ends it.
void FollowInput(std::uint32_t protocol, int channel, const std::vector<int>& outputs) {
    std::uint32_t address = protocol << 24 | (static_cast<std::uint32_t>(channel) & 0xFFFFFF);
    for (const int output : outputs) {
        // Protocol 2 and channel 5 give three outputs the addresses 0x02000005, 0x02000006 and
        // 0x02000007, in list order. A channel below 1 stores 0 in all of them.
        outputDevices->ChangeOutput(output,
                                    [&](OutputEntry& entry) { entry.inputAddress = channel < 1 ? 0 : address; });
        ++address;
    }
    SetShowModified(true);
}

/// False when the line names no input.
bool PatchToInput(const CmdLineClass& line, const std::vector<int>& outputs) {
    if (const ProtocolKeyword* const protocol = FindProtocolKeyword(line)) {
        const int channel = line.FindLineWithToken(protocol->token)->GetTokenValue(1);
        // An input code of 0 changes nothing, yet the line counts as handled, so Act does not go
        // on to read it as a level.
        if (protocol->inputCode != 0) FollowInput(protocol->inputCode, channel, outputs);
        return true;
    }
    return false;
}

/// Selects what is patched to the first outputs of the list, and begins to set its level.
void SelectPatchedFixtures(CmdLineClass& line) {
    SessionClass& session = line.session();
    const auto ranges = line.lines().front().CollectRanges(TokenId::Number);
    session.EndFinishedSelection();
    std::vector<int> numbers;
    if (!ranges.empty()) numbers = outputDevices->CollectPatchedFixtures(ranges[0].first, ranges[0].last + 1, true);
    for (const int number : numbers) {
        if (FixtureClass* const fixture = FindFixture(number)) fixture->Select(session.state.GetOutputBuffer());
    }
    // Closed before At is sent, as that key belongs to the level of the new selection and not to
    // this line.
    line.MarkExecuted();
    if (!numbers.empty()) line.HandleKey(Key::At);
}

// --- The command ---

void HighlightOutput(CmdLineClass& line, int output) {
    // The inner maximum matters when there are no outputs: std::clamp does not allow an upper
    // bound below the lower one. A number past the last output stays on the last, and 0 becomes 1.
    output = std::clamp(output, 1, std::max(outputDevices->GetOutputCount(), 1));
    outputDevices->SelectOutput(output);
    TellOfOutput(line.session().GetProgrammer().feedback, output, "--- Highlight Output %1 ---");
}

/// Keywords that say all by themselves, and levels behind a group or a capture.
bool NeedsNoEnter(const CmdLineClass& line) {
    const TokenId last = line.GetLastTokenId();
    // This relies on the order of the TokenId values: a new one placed between these two would run
    // without Enter as well.
    const bool isLevel = last >= TokenId::OutputFull && last <= TokenId::OutputDown;
    return isLevel || last == TokenId::ToggleParkGroup || last == TokenId::SelectChannels ||
           last == TokenId::HighlightNextOutput || last == TokenId::HighlightPreviousOutput;
}

/// Lets the fixture flash that is about to be patched, for an operator who looks for it at the lamps.
void FlashWhilePatching(const CmdLineClass& line) {
    const SessionClass& session = line.session();
    if (!session.flashesWhilePatching) return;
    const TokenLineClass& last = line.lines().back();
    const bool isChoosing = session.state.currentBuffer == outputPatchMode && line.lines().size() == 2 &&
                            last.GetTokenId(0) == TokenId::At && last.GetTokenCount() == 1;
    outputDevices->FlashOutput(isChoosing ? line.lines().front().GetTokenValue(1) : 0);
}

void Act(CmdLineClass& line) {
    ProgrammerBlock& programmer = line.session().GetProgrammer();
    const TokenLineClass& list = line.lines().front();
    const std::vector<int> outputs = ReadNumbers(list, outputDevices->GetOutputCount());
    const TokenId first = list.GetTokenId(0);
    if (first == TokenId::HighlightNextOutput || first == TokenId::HighlightPreviousOutput) {
        HighlightOutput(line, list.GetTokenValue(0));
        return line.MarkExecuted();
    }
    if (line.lines().size() == 1) {
        for (const int output : outputs) TellOfOutput(programmer.feedback, output, "--- Output %1 ---");
        // ActOnAll is tried just when the list gave no outputs; a line that is neither stays open.
        if (!outputs.empty() || ActOnAll(list)) line.MarkExecuted();
        return;
    }
    if (outputs.empty()) {
        // The list must be the bare keyword. If more was typed and still gave no output, the
        // action must not spread to all outputs.
        if (list.GetTokenCount() == 1 && ActOnAll(line.lines().back())) line.MarkExecuted();
        return;
    }
    if (line.HasToken(TokenId::SelectChannels)) return SelectPatchedFixtures(line);
    if (const TokenLineClass* const fixture = line.FindLineWithToken(TokenId::At)) {
        return PatchToFixture(line, *fixture, outputs);
    }
    if (line.HasToken(TokenId::HighlightOutput)) {
        for (const int output : outputs) HighlightOutput(line, output);
    } else if (const TokenLineClass* const chosen = line.FindLineWithToken(TokenId::Profile)) {
        const Handle handle(static_cast<std::uint32_t>(chosen->GetTokenValue(0)));
        for (const int output : outputs) outputDevices->SetOutputProfile(output, handle);
    } else if (!PatchToInput(line, outputs) && !SetLevels(line, outputs)) {
        return;
    }
    line.MarkExecuted();
}
}  // namespace

void ExecuteOutput(CmdLineClass& line, TokenLineClass* active) {
    SessionClass& session = line.session();
    session.GetProgrammer().feedback = {"---Patch Output---", {}, {}};
    FlashWhilePatching(line);
    if (line.key() == Key::Enter) {
        if (active == nullptr) Act(line);
    } else if (NeedsNoEnter(line)) {
        // Reached for keys other than Enter, so the Enter sent here does not call for another one.
        line.HandleKey(Key::Enter);
    }
}
