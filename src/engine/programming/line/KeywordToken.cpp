/*
 * Turns a keyword entry, and the value that came with its key, into the token that stands on the
 * command line. MakeKeywordToken picks a helper by the token id; the helper looks up the page,
 * list, profile, attribute, channel or output that is meant and builds its text through MakeToken.
 * Helpers that return an optional can refuse, and then there is no token; the others fall back on
 * the display text or a default name. Two helpers also change the session: naming an effect
 * parameter uses it up, and naming a palette page may store another page for the family.
 */
#include <algorithm>

#include "library/LibraryFixtureClass.h"
#include "library/RegionalSpelling.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "programming/EffectEditing.h"
#include "programming/SessionClass.h"
#include "programming/commands/PatchNumbers.h"
#include "programming/line/EnablePredicates.h"
#include "programming/line/KeywordTables.h"
#include "values/FixtureClass.h"

namespace {
// The value goes into the first of four places and the rest hold -1. It is cast back to signed, so
// a helper that passes -1 as unsigned puts -1 on the line.
TokenClass MakeToken(const KeywordEntry& keyword, const QString& text, std::uint32_t value) {
    return {keyword.tokenId, text, {static_cast<std::int32_t>(value), -1, -1, -1}};
}

/// Names the attribute that the operator turned to last, where one number says all of it.
std::optional<TokenClass> NameAttribute(SessionClass& session, const KeywordEntry& keyword, bool isTime) {
    const FixtureClass* const fixture = session.FindSelectedFixtureWithType();
    const LibraryFixtureClass* const type = fixture == nullptr ? nullptr : fixture->GetType();
    const auto* const attribute = type == nullptr ? nullptr : type->FindAttribute(session.currentAttribute);
    // A null fixture or type ends up here as a null attribute, so this one test covers all three.
    // Holding shift suppresses the name as well.
    if (attribute == nullptr || session.isShiftHeld) return {};
    const bool isOneNumber = attribute->ranges.size() == 1 || attribute->mode == ValueMode::Switch;
    // An attribute with several ranges that isn't a switch is named only in time entry, where the
    // number is a time and no range has to be chosen.
    if (!isOneNumber && session.entryMode != SessionClass::EntryMode::Time) return {};
    // For an attribute called Pan, slot 1 gives "~~ Pan " and any other slot " Pan "; with isTime
    // the first becomes "~~ Pan Time ".
    const QString begin = keyword.slot == 1 ? "~~ " : " ";
    return MakeToken(keyword, begin + attribute->name + (isTime ? " Time " : " "), attribute->id);
}

// Names the effect parameter that the session holds as current, and clears it in the same step. A
// second call gives no token until another parameter has been set.
std::optional<TokenClass> NameEffectParameter(SessionClass& session, const KeywordEntry& keyword) {
    const EffectParameterDescriptor* const parameter = std::exchange(session.currentEffectParameter, nullptr);
    if (parameter == nullptr) return {};
    return MakeToken(keyword, QString(" %1 ").arg(parameter->name), static_cast<std::uint32_t>(parameter->id));
}

/// Names the page of palettes that was used last for the family that the encoders show, or the first one.
std::optional<TokenClass> NamePalettePage(SessionClass& session, const KeywordEntry& keyword) {
    if (lookPagePool == nullptr) return {};
    const std::uint8_t family = session.GetProgrammer().encoderFamily;
    const std::vector<Handle> pages = lookPagePool->CollectPagesByMask(family);
    if (pages.empty()) return {};
    // A reference into the session, so that the assignment below is remembered for the next time
    // this family is shown.
    Handle& page = session.palettePages[family];
    // The remembered handle may no longer lead to a page, or never have been set. The first page
    // collected then replaces it, which is why the empty list has to be ruled out before.
    if (lookPagePool->Find(page) == nullptr) page = pages.front();
    return MakeToken(keyword, keyword.displayText + lookPagePool->Find(page)->name + " ", page.value());
}

// --- Keywords that name what came with their key ---

std::optional<TokenClass> NameChosenPage(const KeywordEntry& keyword, std::uint32_t handle) {
    const LookPageClass* const page = PtrMapClass::Find(lookPagePool, Handle(handle));
    if (page == nullptr) return {};
    return MakeToken(keyword, (keyword.slot == 1 ? "~~ At " : " At ") + page->name + " ", handle);
}

/// A timing part, by its letter.
std::optional<TokenClass> NamePart(const KeywordEntry& keyword, std::uint32_t part) {
    // The part is unsigned, so a key value of -1 arrives as a huge number and fails the upper
    // bound.
    if (part < 1 || part > 26) return {};
    // The last character of the display text gives way to the letter: part 3 gives 'A' - 1 + 3,
    // which is C.
    return MakeToken(keyword, QString(keyword.displayText).chopped(1) + QChar('A' - 1 + static_cast<int>(part)), part);
}

/// A part of a cue that is collapsed or deleted; or, for -1, all of them. The keyword alone lets the operator choose.
TokenClass NameCuePart(const KeywordEntry& keyword, std::int32_t part) {
    constexpr int partCount = 26;
    QString text = keyword.displayText;
    // Both keywords share this helper, so the key decides which of the two texts is right.
    if (part == -1) text = keyword.keyCode == Key::CollapsePart ? " Collapse All Parts " : " Delete All Parts ";
    // Any other number, such as 0, leaves the display text without a letter, but still goes into
    // the token as its value.
    if (part >= 1 && part <= partCount) text += QChar('A' - 1 + part);
    return MakeToken(keyword, text, static_cast<std::uint32_t>(part));
}

/// The look page that is to come to the panel's buttons.
TokenClass NameSubPage(const KeywordEntry& keyword, std::uint32_t handle) {
    const LookPageClass* const page = PtrMapClass::Find(lookPagePool, Handle(handle));
    // The handle is stored even if no page is found for it; only the text falls back.
    return MakeToken(keyword, page == nullptr ? keyword.displayText : " Select " + page->name + " ", handle);
}

/// The cue list or look page that the command is about.
template <class Pool>
TokenClass NameList(const CmdLineClass& line, const KeywordEntry& keyword, const Pool& pool, std::uint32_t handle) {
    const auto* const list = PtrMapClass::Find(pool, Handle(handle));
    // An unknown handle is not kept: the value becomes -1, so that the token names no list.
    if (list == nullptr) return MakeToken(keyword, keyword.displayText, static_cast<std::uint32_t>(-1));
    QString begin = keyword.displayText;
    if (IsRecordingCommandOpen(line) || line.GetFirstTokenId() == TokenId::Look) begin = " ";
    // Comes after the test for recording and wins if both apply. For a cue list called Main, a
    // goto gives " In Cue List Main ", while recording gives " Main ".
    if (IsGotoCommandOpen(line) || line.GetFirstTokenId() == TokenId::SelectedGoto) {
        begin = keyword.tokenId == TokenId::CueList ? " In Cue List " : " In Look Page ";
    }
    return MakeToken(keyword, begin + list->name + " ", handle);
}

// Without a library type the fixture counts as a plain dimmer, which the value 0 stands for.
TokenClass NameType(const KeywordEntry& keyword, std::uint32_t handle) {
    const LibraryFixtureClass* const type = PtrMapClass::Find(libraryFixturePool, Handle(handle));
    return type == nullptr ? MakeToken(keyword, " Type: Dimmer ", 0)
                           : MakeToken(keyword, " Type: " + type->model + " ", handle);
}

TokenClass NameProfile(const CmdLineClass& line, const KeywordEntry& keyword, std::uint32_t handle) {
    const ProfileClass* const profile = PtrMapClass::Find(profilePool, Handle(handle));
    // No profile is stored as 0, whatever handle came with the key, and shows the keyword's own
    // text.
    if (profile == nullptr) return MakeToken(keyword, ApplyRegionalSpelling(keyword.displayText), 0);
    const QString begin = line.GetFirstTokenId() == TokenId::Output ? " Profile: " : " ";
    return MakeToken(keyword, begin + profile->name + " ", handle);
}

// Names an attribute of the fixture that the patch command is about. The id is stored even if the
// type has no such attribute.
TokenClass NamePatchedAttribute(const CmdLineClass& line, const KeywordEntry& keyword, std::uint32_t id) {
    const FixtureClass* const fixture = FindPatchedFixture(line);
    const LibraryFixtureClass* const type = fixture == nullptr ? nullptr : fixture->GetType();
    const LibraryTypeAttribute* const attribute = type == nullptr ? nullptr : type->FindAttribute(id);
    // Three cases: a fixture without a type has only "Dimmer", a type that lacks the attribute
    // gives an empty name, and otherwise the attribute's own name is used.
    const QString name = type == nullptr ? "Dimmer" : attribute == nullptr ? "" : attribute->name;
    const QString text = keyword.displayText;
    // A display text that begins with " Att " is replaced as a whole, so Pan gives " Pan Profile
    // "; any other text stays and the name follows it.
    return MakeToken(keyword, text.startsWith(" Att ") ? " " + name + " Profile " : text + name + " ", id);
}

/// The second to fourth group have keywords of their own.
TokenClass NamePatchPart(const CmdLineClass& line, const KeywordEntry& keyword, std::uint32_t group) {
    if (group < 1 || group > LibraryFixtureClass::partCount) return MakeToken(keyword, keyword.displayText, 0);
    // Relies on the parts being numbered in sequence from Intensity: group 1 is Intensity itself,
    // group 3 is two further on.
    const PatchPart part{static_cast<std::uint32_t>(PatchPart::Intensity) + group - 1};
    const FixtureClass* const fixture = FindPatchedFixture(line);
    const QString kind = fixture == nullptr ? "" : fixture->GetPartKindText(part);
    TokenClass token = MakeToken(keyword, " Group: " + (kind.isEmpty() ? "Intensity" : kind) + " to ", group);
    // The token ids of the groups must also follow each other, starting with the keyword's own.
    // Group 3 gets that id plus 2; a new id put between them would break this.
    token.id = TokenId{static_cast<std::uint32_t>(keyword.tokenId) + group - 1};
    return token;
}

/// One channel of a fixture, as its part and its place there; the keyword alone lets the operator choose one.
TokenClass NameChannel(const CmdLineClass& line, const KeywordEntry& keyword, std::uint32_t value) {
    const FixtureClass* const fixture = FindPatchedFixture(line);
    const LibraryFixtureClass* const type = fixture == nullptr ? nullptr : fixture->GetType();
    // The value packs two numbers: the part in the upper 16 bits and the place in the lower 16.
    // 0x00020005 is place 5 of part 2.
    const LibraryChannel* const channel =
        type == nullptr ? nullptr : type->FindChannel(static_cast<int>(value >> 16), static_cast<int>(value & 0xFFFF));
    const bool isNamed = channel != nullptr && !channel->name.isEmpty();
    return MakeToken(keyword, isNamed ? " " + channel->name + " " : keyword.displayText, value);
}

/// The one that a step through the outputs comes to.
TokenClass NameNextOutput(const KeywordEntry& keyword, int step) {
    // At least 1, because std::clamp needs a lower bound that isn't above the upper one, even when
    // there are no outputs.
    const int last = std::max(outputDevices->GetOutputCount(), 1);
    // Stops at either end and doesn't wrap around: with 512 outputs, a step forward from 512 stays
    // at 512.
    const int output = std::clamp(outputDevices->highlightedOutput() + step, 1, last);
    return MakeToken(keyword, "Output " + FormatOutputAddress(output) + " Highlight",
                     static_cast<std::uint32_t>(output));
}

/// 1 to 4 for the keys of the groups A to D in which outputs are parked.
std::uint32_t ParkGroupOf(Key key) {
    // Each of these keys begins a row of four. The third key of any row has index 2 and so gives
    // group 3, which is C.
    for (const Key first : {Key::ParkInGroupA, Key::UnparkFromGroupA, Key::ToggleParkGroupA}) {
        if (const int group = IndexInRow(key, first, 4); group >= 0) return static_cast<std::uint32_t>(group) + 1;
    }
    return static_cast<std::uint32_t>(-1);
}
}  // namespace

std::optional<TokenClass> MakeKeywordToken(SessionClass& session, const KeywordEntry& keyword, std::int32_t value) {
    CmdLineClass& line = session.GetProgrammer().commandLine;
    // The same bits as unsigned, for handles and ids. NameCuePart and the parking keys don't use
    // it; the former needs the sign, since -1 means all parts.
    const auto handle = static_cast<std::uint32_t>(value);
    switch (keyword.tokenId) {
        case TokenId::AttributeValue:
        case TokenId::SelectionValue:
            return NameAttribute(session, keyword, false);
        case TokenId::AttributeTime:
        case TokenId::SelectionAttributeTime:
            return NameAttribute(session, keyword, true);
        case TokenId::EffectParameter:
            return NameEffectParameter(session, keyword);
        case TokenId::PalettePage:
            return NamePalettePage(session, keyword);
        case TokenId::SelectionAtPalette:
        case TokenId::AtPalette:
            return NameChosenPage(keyword, handle);
        case TokenId::AssignPart:
        case TokenId::SelectionAssignPart:
            return NamePart(keyword, handle);
        case TokenId::CueList:
            return NameList(line, keyword, cueListPool, handle);
        case TokenId::LookPage:
            return NameList(line, keyword, lookPagePool, handle);
        case TokenId::SelectSubPage:
            return NameSubPage(keyword, handle);
        case TokenId::CollapsePart:
        case TokenId::DeletePart:
            return NameCuePart(keyword, value);
        case TokenId::FixtureType:
            return NameType(keyword, handle);
        case TokenId::Profile:
        case TokenId::ColorProfile:
        case TokenId::GoboWheel:
        case TokenId::ColorWheel:
            return NameProfile(line, keyword, handle);
        case TokenId::Invert:
        case TokenId::Offset:
        case TokenId::AttributeProfile:
            return NamePatchedAttribute(line, keyword, handle);
        case TokenId::OutputGroup1:
            return NamePatchPart(line, keyword, handle);
        case TokenId::FixtureChannel:
            // A keyword whose parser isn't the first alternative takes its channel from what is
            // typed next, so the value of the key is left out.
            if (keyword.parser.index() != 0) return MakeToken(keyword, keyword.displayText, 0);
            return NameChannel(line, keyword, handle);
        case TokenId::HighlightNextOutput:
            return NameNextOutput(keyword, 1);
        case TokenId::HighlightPreviousOutput:
            return NameNextOutput(keyword, -1);
        default:
            // The value of the key isn't used here. The token holds the park group of the key, or
            // -1 for keys that don't park.
            return MakeToken(keyword, ApplyRegionalSpelling(keyword.displayText), ParkGroupOf(keyword.keyCode));
    }
}
