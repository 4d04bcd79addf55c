/*
 * Carries out the patch command: it unpatches fixtures, or plans where each part goes, clears the
 * way, and then sets type, options, input and copied values. Act runs only on Enter with no
 * keyword active, while the flashing of fixtures is renewed at each call. PlanPatch changes
 * nothing; it returns a list of outputs that MakeRoom checks for conflicts and Patch applies at
 * the very end. Questions to the operator end Act early, and the next Enter runs it again from the
 * start, so nothing may be changed before they are answered.
 */
#include <algorithm>
#include <array>

#include "core/ShowModified.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/RecordedCopies.h"
#include "playback/undo/Undo.h"
#include "programming/SessionClass.h"
#include "programming/commands/Commands.h"
#include "programming/commands/ParsedLine.h"
#include "programming/commands/PatchNumbers.h"
#include "programming/line/ProtocolKeywords.h"

// The command that patches fixtures, and sets what the patch knows of them.

namespace {

/// The keywords that name outputs. The first two stand for the fixture's main part.
constexpr struct {
    TokenId token;
    PatchPart part;
} partKeywords[] = {
    {TokenId::At, PatchPart::Intensity},        {TokenId::OutputGroup1, PatchPart::Intensity},
    {TokenId::OutputGroup2, PatchPart::Second}, {TokenId::OutputGroup3, PatchPart::Third},
    {TokenId::OutputGroup4, PatchPart::Fourth},
};

std::uint32_t ValueOfKeyword(const TokenLineClass& keyword) {
    // A negative value becomes 0 before the cast, which would otherwise turn it into a huge
    // handle.
    return static_cast<std::uint32_t>(std::max(keyword.GetTokenValue(0), 0));
}

// Gives the part's index from 0, or -1 when there is no such part. A fixture without a type has
// just its intensity. The patch itself counts parts from 1, so callers add one.
int FindPart(const LibraryFixtureClass* type, PatchPart part) {
    if (type == nullptr) return part == PatchPart::Intensity ? 0 : -1;
    return part == PatchPart::Intensity ? type->GetMainPartIndex() : type->GetPartIndex(part);
}

/// The type that the fixture will have.
const LibraryFixtureClass* FindType(const CmdLineClass& line, int number) {
    const FixtureClass* const fixture = FindFixture(number);
    // A type chosen in this line goes before the fixture's present one, because the plan is made
    // before ChangeType has run. A fixture that doesn't exist yet is planned with the default
    // type.
    Handle type = fixture == nullptr ? defaultFixtureType : fixture->libraryType;
    if (const TokenLineClass* const chosen = line.FindLineWithToken(TokenId::FixtureType))
        type = Handle(ValueOfKeyword(*chosen));
    return PtrMapClass::Find(libraryFixturePool, type);
}

// --- Where everything goes ---

struct PlannedPart {
    int output;  ///< 0: the part is unpatched
    int fixture;
    int part;
    int channels;
};

/// The outputs that a line names. For several fixtures a range only says where they begin.
std::vector<int> ReadFirstOutputs(const TokenLineClass& keyword, bool isForOne) {
    if (isForOne) return ReadNumbers(keyword, maxOutputs);
    std::vector<int> outputs;
    for (const TokenClass& token : keyword.tokens()) {
        // Only the numbers themselves are taken, not what lies between them, and 0 names no
        // output.
        if (token.id == TokenId::Number && token.values[0] > 0) outputs.push_back(token.values[0]);
    }
    return outputs;
}

// Every keyword for outputs starts again at offset 0, and the offset grows by the channels of each
// fixture placed. All outputs typed behind one keyword share that offset, so a fixture lies at the
// same distance from each of them.
std::vector<PlannedPart> PlanPatch(const CmdLineClass& line, const std::vector<int>& fixtures) {
    constexpr int lastOffset = universeSize - 1;
    std::vector<PlannedPart> plan;
    for (const auto& [token, part] : partKeywords) {
        const TokenLineClass* const keyword = line.FindLineWithToken(token);
        if (keyword == nullptr) continue;
        const std::vector<int> outputs = ReadFirstOutputs(*keyword, fixtures.size() == 1);
        int offset = 0;
        for (const int fixture : fixtures) {
            const LibraryFixtureClass* const type = FindType(line, fixture);
            const int index = FindPart(type, part);
            if (index < 0) continue;
            const int channels = type == nullptr ? 1 : type->partChannels[static_cast<std::size_t>(index)].last;
            if (channels < 1) continue;  // the type lacks this part
            // A fixture doesn't lie across two universes.
            const bool isSplit =
                token == TokenId::At && type != nullptr && offset % universeSize + type->channelCount > lastOffset;
            // Moves the offset to the next multiple of universeSize. Taking that as 512, types of
            // 200 channels lie at offsets 0 and 200; the third would reach from 400 to 600 and
            // goes to 512 instead.
            if (isSplit) offset = (offset / universeSize + 1) * universeSize;
            // Nor in a list that begins within one, nor with its further parts. The first fixture lies as typed.
            for (const int output : outputs) {
                // Counts the outputs left in the universe. Again with 512, fixtures of 10 channels
                // from output 501: the second would start at 511, where room is 2, so the offset
                // goes from 10 to 12 and it starts at 513. A part larger than a universe isn't
                // moved, since no start would hold it.
                const int room = universeSize - (output + offset - 1) % universeSize;
                if (offset > 0 && channels > room && channels <= universeSize) offset += room;
            }
            // A typed 0 plans the removal of this part alone. For At, Act has dealt with that case
            // before, so it concerns the output groups.
            if (keyword->GetTokenValue(1) < 1) plan.push_back({0, fixture, index + 1, channels});
            for (const int output : outputs) {
                // What would begin past the last output is left out, so a plan can be shorter than
                // the list of fixtures, or empty.
                if (output + offset <= maxOutputs) plan.push_back({output + offset, fixture, index + 1, channels});
            }
            offset += channels;
        }
    }
    return plan;
}

bool CopiesShowData(const CmdLineClass& line) {
    return line.HasToken(TokenId::CopyShowData) || line.HasToken(TokenId::MoveShowData);
}

/// The same question in other words when the patch stays as it is.
bool ConfirmShowData(CmdLineClass& line) {
    // Read before Confirm, which may put the question on the line itself. The text is replaced
    // only when the question is new.
    const bool isAsked = line.GetLastTokenId() == TokenId::Question;
    if (line.Confirm()) return true;
    if (!isAsked) line.lines().back().SetText(0, " >> Command replaces recorded values. Are you sure? << ");
    return false;
}

/// Takes off the patch what is in the way. False while the operator is asked about that, or about recorded values.
bool MakeRoom(CmdLineClass& line, const std::vector<PlannedPart>& plan) {
    std::vector<int> patched;
    bool isUnpatching = false;
    for (const PlannedPart& part : plan) {
        isUnpatching |= part.output == 0;
        std::ranges::copy(outputDevices->CollectPatchedFixtures(part.output, part.output + part.channels, true),
                          std::back_inserter(patched));
    }
    // One question covers everything: when fixtures must leave the patch, the copying of recorded
    // values isn't asked about separately.
    if (isUnpatching || !patched.empty()) {
        if (!line.Confirm()) return false;
    } else if (CopiesShowData(line) && !ConfirmShowData(line)) {
        return false;
    }
    // Several parts can run into the same fixture, which is to be unpatched once. Sorting brings
    // its repeats together for unique.
    std::ranges::sort(patched);
    const auto repeated = std::ranges::unique(patched);
    patched.erase(repeated.begin(), repeated.end());
    for (const int fixture : patched) outputDevices->UnpatchFixture(fixture);
    return true;
}

void Patch(const PlannedPart& part) {
    if (part.output == 0) {
        outputDevices->UnpatchFixture(part.fixture, part.part);
    } else {
        outputDevices->PatchOutput(part.output, {part.fixture, part.part, 1});
    }
}

// --- What else the patch knows of a fixture ---

/// The outputs of a plain dimmer stay with the fixture when it gets a type, and the other way round.
void ChangeType(FixtureClass& fixture, Handle type) {
    const int number = static_cast<int>(fixture.number());
    const bool hadType = fixture.GetType() != nullptr;
    const LibraryFixtureClass* const next = PtrMapClass::Find(libraryFixturePool, type);
    const std::span<const int> dimmer = fixture.GetPatchPart(PatchPart::Intensity);
    // A copy, because the span looks into the fixture's patch, which UnpatchFixture below empties.
    const std::vector<int> outputs(dimmer.begin(), dimmer.end());
    fixture.libraryType = type;
    // Going from one type to another, or from none to none, leaves the outputs where they are.
    // Only a change between a plain dimmer and a typed fixture moves them to the new main part.
    if (hadType == (next != nullptr)) return;
    outputDevices->UnpatchFixture(number);
    const int part = FindPart(next, PatchPart::Intensity) + 1;
    for (const int output : outputs) outputDevices->PatchOutput(output, {number, part, 1}, true);
}

AttributeOptionRecord* FindOptions(const FixtureClass& fixture, const TokenLineClass* keyword) {
    // Null when the keyword wasn't typed or the fixture lacks that attribute, so each caller skips
    // the option for this fixture.
    AttributeClass* const attribute = keyword == nullptr ? nullptr : fixture.GetAttribute(ValueOfKeyword(*keyword));
    return attribute == nullptr ? nullptr : attribute->GetOptionRecord();
}

void ChangeOptions(const CmdLineClass& line, FixtureClass& fixture) {
    constexpr TokenId profiles[] = {TokenId::Profile, TokenId::ColorProfile, TokenId::GoboWheel, TokenId::ColorWheel};

    const TokenLineClass* const offsetLine = line.FindLineWithToken(TokenId::Offset);
    if (auto* const options = FindOptions(fixture, line.FindLineWithToken(TokenId::Invert))) {
        // Toggles: giving the same command twice restores the first state. SwapPosition below
        // works the same way.
        options->flags ^= options->isInverted;
    }
    if (auto* const options = FindOptions(fixture, offsetLine)) options->offset = offsetLine->GetTokenValue(1);
    if (line.HasToken(TokenId::SwapPosition)) fixture.panTiltFlags ^= fixture.swapPanTilt;
    if (const TokenLineClass* const type = line.FindLineWithToken(TokenId::FixtureType)) {
        ChangeType(fixture, Handle(ValueOfKeyword(*type)));
    }
    // Comes after the type change, so the attribute is looked up on the fixture as it will be.
    if (auto* const options = FindOptions(fixture, line.FindLineWithToken(TokenId::AttributeProfile))) {
        // Cleared first, so AttributeProfile with none of the four keywords takes the profile
        // away. If several were typed, the last one in the order of the array stays.
        options->profile = {};
        for (const TokenId id : profiles) {
            const TokenLineClass* const chosen = line.FindLineWithToken(id);
            if (chosen != nullptr) options->profile = Handle(ValueOfKeyword(*chosen));
        }
    }
    fixture.CompactOptionRecords();
}

/// The fixtures follow channels of the input that lie side by side.
void FollowInput(const CmdLineClass& line, const std::vector<int>& fixtures) {
    const ProtocolKeyword* const protocol = FindProtocolKeyword(line);
    if (protocol == nullptr || protocol->inputCode == 0) return;
    const int channel = line.FindLineWithToken(protocol->token)->GetTokenValue(1);
    // The protocol's code fills the top 8 bits and the channel the lower 24. Code 2 with channel 5
    // gives 0x02000005, and the next fixture gets 0x02000006. Numbers without a fixture use up no
    // channel, and a channel below 1 ends the following.
    std::uint32_t address = protocol->inputCode << 24 | (static_cast<std::uint32_t>(channel) & 0xFFFFFF);
    for (const int number : fixtures) {
        if (FixtureClass* const fixture = FindFixture(number)) fixture->inputChannel = channel > 0 ? address++ : 0;
    }
}

/// What looks and cues record for the fixtures goes to those of a second list, one by one.
void CopyShowData(const CmdLineClass& line, const std::vector<int>& fixtures) {
    const UndoStep step(&line.session().state, LastEdit::Recording);
    for (const TokenId keyword : {TokenId::CopyShowData, TokenId::MoveShowData}) {
        const TokenLineClass* const list = line.FindLineWithToken(keyword);
        if (list == nullptr) continue;
        const std::vector<int> targets = ReadNumbers(*list, Handle::maxFixtureNumber);
        std::vector<FixtureCopy> copies;
        // Pairs go by position and the longer list's rest is ignored: fixtures 1, 2 and 3 with
        // targets 11 and 12 give 1 to 11 and 2 to 12.
        for (std::size_t i = 0; i < std::min(fixtures.size(), targets.size()); ++i) {
            copies.push_back({fixtures[i], targets[i]});
        }
        CopyFixtureRecordedValues(copies, keyword == TokenId::MoveShowData);
    }
}

// --- The command ---

void Act(CmdLineClass& line) {
    const TokenLineClass& list = line.lines().front();
    const TokenLineClass* const outputs = line.FindLineWithToken(TokenId::At);
    const bool isUnpatching =
        line.HasToken(TokenId::UnpatchFixture) || (outputs != nullptr && outputs->GetTokenValue(1) < 1);
    if (isUnpatching) {
        if (!line.Confirm()) return;
        for (const int fixture : ReadFixtures(list)) outputDevices->UnpatchFixture(fixture);
    } else {
        if (line.lines().size() < 2) return;  // fixtures alone ask for nothing
        // With At the numbers may name fixtures that are still to be created; otherwise only
        // existing ones can be changed.
        const std::vector<int> fixtures =
            outputs == nullptr ? ReadFixtures(list) : ReadNumbers(list, Handle::maxFixtureNumber);
        if (outputs == nullptr && fixtures.empty()) return Refuse(line, " >> NO SUCH FIXTURE <<");
        const std::vector<PlannedPart> plan = PlanPatch(line, fixtures);
        if (outputs != nullptr && plan.empty()) return;  // no fixture or output has such a number
        if (outputs != nullptr && RefuseIfTooManyNew(line, fixtures)) return;
        // The last step that can stop the command, and the first that changes the patch. All
        // refusals must stay above it.
        if (!MakeRoom(line, plan)) return;
        if (outputs != nullptr) {
            // The fixtures have to exist before the loops below look them up, as those pass over
            // numbers without one.
            for (const int number : fixtures) outputDevices->GetOrCreateFixture(number, false);
            StreamingDevicesClass::BindFixtures();
        }
        FollowInput(line, fixtures);
        for (const int number : fixtures) {
            if (FixtureClass* const fixture = FindFixture(number)) ChangeOptions(line, *fixture);
        }
        CopyShowData(line, fixtures);
        // Must follow ChangeOptions: a new type can unpatch the fixture and put its old dimmer
        // outputs back, which would undo outputs patched earlier.
        std::ranges::for_each(plan, Patch);
    }
    StreamingDevicesClass::BindFixtures();
    SetShowModified(true);
    NextSequenceNumber(patchStamp);
    line.MarkExecuted();
}

/// While an operator at the lamps looks for those that are meant.
void FlashWhilePatching(const CmdLineClass& line) {
    if (!line.session().flashesWhilePatching) return;
    // True between typing the second keyword and its first number, when the fixtures are settled
    // but their outputs are not.
    const bool isChoosing = line.lines().size() == 2 && line.lines().back().GetTokenCount() == 1;
    const std::vector<int> chosen = isChoosing ? ReadFixtures(line.lines().front()) : std::vector<int>();
    // Old flashes end at every call, even when no new ones follow, so the lamps keep up with the
    // line.
    EndFlashes();
    // FindFixture's result is used unchecked, which relies on ReadFixtures giving only numbers of
    // existing fixtures.
    for (const int number : chosen) FindFixture(number)->isFlashing = true;
}
}  // namespace

void ExecutePatchFixture(CmdLineClass& line, TokenLineClass* active) {
    SessionClass& session = line.session();
    session.GetProgrammer().feedback = {"---Patch Fixture---", {}, {}};
    FlashWhilePatching(line);
    if (active == nullptr && line.key() == Key::Enter) Act(line);
}
