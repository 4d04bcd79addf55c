/*
 * Carries out on cues and looks what a parsed command line asks for: setting properties, running,
 * loading, previewing blind and deleting. For properties, ApplyCueProperties hands each keyword to
 * SetProperty, which passes what it doesn't know to SetGroup and its table. Loading and previewing
 * first ask GoesOnBlind, because a blind edit that is already open decides whether the new item
 * may take its place; a true result ends the caller's work. The session's state is shared by these
 * steps, and the line is marked executed only once a refusal is ruled out. Deletions run backwards
 * inside one undo step.
 */
#include "programming/commands/ItemActions.h"

#include <algorithm>
#include <limits>
#include <ranges>

#include "core/ShowModified.h"
#include "effects/EffectOperations.h"
#include "playback/undo/Undo.h"
#include "programming/BlindEdit.h"
#include "values/Programmer.h"

namespace {
using Group = RunItemPartClass::Group;

// --- Properties ---

/// In place of a follow time.
namespace Follow {
// These share a field with real follow times. They are negative because SetNumber drops negative
// input, so a typed number can't turn into one of them.
enum : std::int32_t { WaitForGo = -1, AfterFade = -2, Immediately = -3 };
}
constexpr std::int32_t endlessLoop = std::numeric_limits<std::int32_t>::max();

// SetGroup searches this table by the first token of a keyword. A group that is missing here can't
// be given times or a profile from the line.
constexpr struct GroupKeywords {
    Group group;
    TokenId time;
    TokenId profile;
} groupKeywords[] = {
    {Group::Up, TokenId::RecordTime, TokenId::UpProfile},
    {Group::Down, TokenId::DownTime, TokenId::DownProfile},
    {Group::Position, TokenId::PositionTime, TokenId::PositionProfile},
    {Group::Colour, TokenId::ColorTime, TokenId::ColorFadeProfile},
    {Group::Gobo, TokenId::GoboTime, TokenId::GoboProfile},
    {Group::Lens, TokenId::LensTime, TokenId::LensProfile},
    {Group::Special, TokenId::SpecialTime, TokenId::SpecialProfile},
};

bool IsCueCommand(const ParsedLine& parsed) {
    return parsed.command == TokenId::Cue || parsed.command == TokenId::SelectedCue;
}

/// "1 / 3" are a delay and a time; what isn't typed stays. But a time alone may end the delay.
void SetTimes(const TokenLineClass& keyword, std::int32_t& delay, std::int32_t& time, bool endsDelay = false) {
    const auto [typedDelay, typedTime] = keyword.ReadTimeAndDelayTokens();
    // This has to come before the typed delay is applied, or it would wipe it. With delay 2000 and
    // time 3000, a lone 5000 gives 0 and 5000 if endsDelay is set, otherwise 2000 and 5000. A
    // typed split keeps the old delay.
    if (endsDelay && typedTime && !keyword.HasToken(TokenId::Split)) delay = 0;
    delay = typedDelay.value_or(delay);
    time = typedTime.value_or(time);
}

/// Without a time, the keyword switches moving in black for this cue to the opposite of what its list does.
void SetMoveInBlack(const TokenLineClass& keyword, CueClass& cue) {
    SetTimes(keyword, cue.mibWaitMs, cue.mibFadeMs, true);
    const auto [delay, time] = keyword.ReadTimeAndDelayTokens();
    if (time) return;
    // The list's setting decides which of the cue's two flags counts as the exception. The bare
    // keyword flips that flag, while a delay without a time always ends with moving in black
    // switched on: mibForceOn becomes true here, or mibSuppress false below.
    if (cue.GetCueList()->mibSuppress) {
        cue.mibForceOn = delay || !cue.mibForceOn;
    } else {
        cue.mibSuppress = !delay && !cue.mibSuppress;
    }
}

/// 0 without a number; a negative one changes nothing.
void SetNumber(const TokenLineClass& keyword, std::int32_t& field, int unit = 1) {
    const std::int32_t number = ReadNumber(keyword).value_or(0);
    // The division drops any fraction: with wholeNumber as the unit, two and a half times
    // wholeNumber is stored as 2.
    if (number >= 0) field = number / unit;
}

// Without a number, or with one that no cue of the list has, the link is cleared and the loop
// count stays as it was.
void SetLink(const TokenLineClass& keyword, CueClass& cue) {
    const std::optional<std::int32_t> number = ReadNumber(keyword);
    const CueClass* const target = number ? cue.GetCueList()->FindItemByNumber(*number) : nullptr;
    cue.loopTarget = target == nullptr ? Handle() : target->handle;
    cue.loopCounter = 0;
    // A count of 0 would leave a new link without any loops, so it becomes endless; a count set
    // before is kept.
    if (target != nullptr && cue.loopCount == 0) cue.loopCount = endlessLoop;
}

bool SetGroup(const TokenLineClass& keyword, CueClass& cue) {
    for (const auto& [group, time, profile] : groupKeywords) {
        // Times and profiles go to the first part, the base that ApplyCueProperties later compares
        // the other parts with. The cue must therefore have at least one part.
        TimingGroup& timing = cue.parts.front().groups[group];
        if (keyword.GetTokenId(0) == time) {
            SetTimes(keyword, timing.delay, timing.time);
            return true;
        }
        if (keyword.GetTokenId(0) == profile) {
            const Handle chosen(static_cast<std::uint32_t>(keyword.GetTokenValue(0, 1)));
            // Anything that isn't the handle of a profile, such as a missing choice, falls back to
            // the linear one.
            timing.profile = chosen.kind() == HandleKind::Profile ? chosen : linearProfile;
            return true;
        }
    }
    return false;
}

/// False for a keyword that is no property.
bool SetProperty(const ParsedLine& parsed, const TokenLineClass& keyword, CueClass& cue) {
    TimingGroup& up = cue.parts.front().groups[Group::Up];
    switch (keyword.GetTokenId(0)) {
        case TokenId::CueTime:
            // Unlike RecordTime, which reaches the same group through the table and keeps its
            // delay, a lone time here sets the delay to 0.
            SetTimes(keyword, up.delay, up.time, true);
            break;
        case TokenId::Delay:
            SetNumber(keyword, up.delay);
            break;
        case TokenId::MoveInBlackTime:
            // Only a cue command can switch moving in black on or off; behind other commands the
            // keyword just sets the two times, and a lone time leaves the wait alone.
            IsCueCommand(parsed) ? SetMoveInBlack(keyword, cue) : SetTimes(keyword, cue.mibWaitMs, cue.mibFadeMs);
            break;
        case TokenId::Follow:
            if (ReadNumber(keyword)) {
                SetNumber(keyword, cue.followTime);
            } else {
                // The bare keyword toggles. Waiting for Go becomes following after the fade; every
                // other state, a typed time included, goes back to waiting for Go.
                cue.followTime = cue.followTime == Follow::WaitForGo ? Follow::AfterFade : Follow::WaitForGo;
            }
            break;
        case TokenId::RecordFollow:
        case TokenId::FollowInTime:
            // Without a number these store a follow time of 0, where the bare Follow above
            // toggles.
            SetNumber(keyword, cue.followTime);
            break;
        case TokenId::WaitForGo:
            cue.followTime = Follow::WaitForGo;
            break;
        case TokenId::FollowAfterFade:
            cue.followTime = Follow::AfterFade;
            break;
        case TokenId::FollowImmediate:
            cue.followTime = Follow::Immediately;
            break;
        case TokenId::Link:
            SetLink(keyword, cue);
            break;
        case TokenId::Loops:
            SetNumber(keyword, cue.loopCount, wholeNumber);
            break;
        case TokenId::Label:
            // A null label means that none was typed, so the old one stays. The keyword still
            // counts as a property.
            if (!parsed.label.isNull()) cue.label = parsed.label;
            break;
        default:
            return SetGroup(keyword, cue);
    }
    return true;
}

// --- Parts ---

/// From 1; below that all parts.
int ReadPart(const ParsedLine& parsed, const TokenLineClass& keyword) {
    // A typed number wins, even 0, which asks for all parts. Next comes the value in the keyword's
    // own token, and last the session's current part.
    if (const std::optional<std::int32_t> typed = ReadNumber(keyword)) return *typed / wholeNumber;
    return keyword.GetTokenValue(0) != 0 ? keyword.GetTokenValue(0) : parsed.session.currentPart;
}

// --- Previews ---

/// An item that can't be edited blind now. The line says why: at the touch screen somebody else may be playing.
bool RefusesPreview(SessionClass& session, Handle item) {
    // Being locked goes before the pin in the message when both apply. The refusal is already on
    // the command line when this returns true, so callers just stop.
    const bool isLocked = CheckPlace(item) != RecordResult::Outcome::Stored;
    const bool isPinInUse = session.state.IsPinned() && HoldsValues(session.state.handle);
    if (!isLocked && !isPinInUse) return false;
    Refuse(session.GetProgrammer().commandLine, isLocked ? lockedText : " >> PIN IN USE <<");
    return true;
}
}  // namespace

void ApplyCueProperties(const ParsedLine& parsed, CueClass& cue) {
    SaveForUndo(cue);
    bool isChanged = false;
    // The |= calls SetProperty for every keyword; a short-circuiting || would skip those after the
    // first hit.
    for (const TokenLineClass& keyword : parsed.line.lines()) isChanged |= SetProperty(parsed, keyword, cue);
    if (!isChanged) return;
    // Behind Record, a link goes before the other keywords, and a typed follow time before the kinds of follow.
    for (const TokenId last : {TokenId::Link, TokenId::RecordFollow}) {
        // What is applied last wins, hence this second pass. Behind Record, a follow time of 5
        // followed by WaitForGo first ends at -1 and is then set back to 5. A cue command skips
        // this, so there the typed order decides.
        const TokenLineClass* const keyword = IsCueCommand(parsed) ? nullptr : parsed.Find(last);
        if (keyword != nullptr) SetProperty(parsed, *keyword, cue);
    }
    cue.ResetPartTimesEqualToBase();
    cue.UpdateTotalTime();
    cue.TouchChangeCounters();
    SetShowModified(true);
}

// --- Playing and loading ---

void GotoCue(const ParsedLine& parsed, CueListClass& list, const CueJump& jump) {
    const ValueFilter filter{parsed.GetFixtures()};
    parsed.line.MarkExecuted();
    if (CueClass* const cue = list.FindItemByNumber(jump.number)) {
        PostAboutItem(parsed.session, jump.follows ? "Goto Cue and Follow " : "Goto Cue ", *cue);
        // The operator means it, even if the cue was recorded, and so started, in this very tick.
        if (cue->HasJustStarted()) cue->TimingEnded();
        // Without follows the cue is run by itself. A number other than 0 that no cue has does
        // nothing, though the line is already marked executed.
        jump.follows ? cue->Goto(jump.time, jump.releaseTime, filter) : cue->Run(jump.time, jump.releaseTime, filter);
    } else if (jump.number == 0) {
        list.PostAboutCue(parsed.isSelective ? "Channels Released from" : "Cue List Released ", MessageColour::Plain);
        list.Release(jump.time, false, filter);
        // A release limited to some fixtures leaves the list where it stands; a full one also puts
        // it back to its start.
        if (!parsed.isSelective) list.SetCurrentIndex(0);
    }
}

void LoadCues(const ParsedLine& parsed, const CueListClass& list, const ItemRanges& ranges,
              const RowTableClass* fixtures) {
    SessionClass& session = parsed.session;
    const std::vector<CueClass*> cues = FindCues(list, ranges);
    // The last cue found stands for the whole range here. If the blind edit deals with it, nothing
    // is loaded below.
    if (session.state.IsBlind() && !cues.empty() && GoesOnBlind(session, *cues.back())) return;
    HeldBefore held;
    // Noted once before the loop, so that every cue gets the state from before the first load and
    // not that left by the cue before it.
    held.Note(session.state.GetOutputBuffer());
    for (CueClass* const cue : cues) {
        const LoadOptions options{.withTracked = parsed.Has(TokenId::CueState),
                                  .families = parsed.families.value_or(list.filter),
                                  .fixtures = fixtures};
        if (!cue->LoadIntoProgrammer(session.state.GetOutputBuffer(), options)) continue;
        LoadEffectsBehindPin(session.state, *cue, parsed.families.value_or(list.filter));
        // The second argument is true only for a whole cue, limited neither by families nor by
        // fixtures.
        session.PickItem(cue->handle, !parsed.families && fixtures == nullptr);
        session.GetProgrammer().holdsTracked = parsed.Has(TokenId::CueState);
        session.GetProgrammer().heldBefore = held;
        session.GetProgrammer().isItemLoaded = false;
    }
}

void LoadEffectsBehindPin(SessionState& session, const RunItemClass& item, std::uint32_t families) {
    if (session.IsPinned() && (families & withEffects) != 0) HoldBackEffectsOf(item, session);
}

bool GoesOnBlind(SessionClass& session, RunItemWithAttributesClass& next) {
    SessionState& state = session.state;
    if (!state.blindItem) return false;
    const bool isMacro = !state.IsBlind();  // it plays on stage meanwhile, and has no part in the edit
    // Checked before the line is marked executed, so that a refused line isn't treated as done.
    if (!isMacro && RefusesPreview(session, next.handle)) return true;
    session.GetProgrammer().commandLine.MarkExecuted();
    if (isMacro || AsksToStoreEdit(session, next.handle)) return true;
    // An edit with changes is never replaced here, even when no question was asked.
    if (!state.isBlindEdited) EditBlind(session, next);
    return true;
}

void PreviewOnScreen(SessionClass& session, RunItemWithAttributesClass& item) {
    // GoesOnBlind goes first because it makes its own check for an open edit; the second check is
    // for a session without one.
    if (GoesOnBlind(session, item) || RefusesPreview(session, item.handle)) return;
    session.GetProgrammer().commandLine.MarkExecuted();
    EditBlind(session, item);
    session.state.isPreview = true;
}

bool LoadToLookAt(const SessionClass& session, RunItemWithAttributesClass& item, std::uint32_t families,
                  const RowTableClass* fixtures) {
    const Handle buffer = session.state.handle;
    const LoadOptions options{.isLookedAt = true, .withTracked = true, .families = families, .fixtures = fixtures};
    // Whatever isn't a cue is cast to a look, so callers may pass only these two kinds.
    if (item.handle.kind() == HandleKind::Cue) return static_cast<CueClass&>(item).LoadIntoProgrammer(buffer, options);
    static_cast<LookClass&>(item).LoadIntoProgrammer(buffer, options);
    return true;
}

void PreviewItem(SessionClass& session, RunItemWithAttributesClass& item, std::uint32_t families,
                 const RowTableClass* fixtures) {
    // The blind programmer is told of the item only after a successful load, so a failed one
    // leaves the earlier pick in place.
    if (!LoadToLookAt(session, item, families, fixtures)) return;
    session.state.blind.pickedItem = item.handle;
    session.blind.isItemLoaded = true;
}

void ShowPreview(SessionClass& session, const RunItemClass& item, Handle mode) {
    session.GetProgrammer().commandLine.MarkExecuted();
    // The mode is set before the keys are queued, and the item's handle goes last, behind the two
    // display keys.
    session.state.currentBuffer = mode;
    session.QueueKey(Key::DisplayLive, KeyEvent::Press);
    session.QueueKey(Key::DisplayBlind, KeyEvent::Press);
    session.QueueKey(item.handle.value());
}

// --- Deleting ---

void DeleteCues(const ParsedLine& parsed, CueListClass& list, const ItemRanges& ranges) {
    const UndoStep step(&parsed.session.state, LastEdit::Deletion);
    for (const TokenLineClass::Range& range : ranges) {
        // Looked up when each range's turn comes, so that no pointer from before the previous
        // range's deletions is used. The message is posted first because it reads the cue.
        const std::vector<CueClass*> cues = FindItems(list, range);
        for (const CueClass* const cue : cues | std::views::reverse) {
            PostAboutItem(parsed.session, "Deleted Cue ", *cue);
            list.DeleteCue(&parsed.session.state, cue->position, parsed.isCueOnly, parsed.GetFixtures());
        }
    }
}

void RemoveCueParts(const ParsedLine& parsed, CueListClass& list, const ItemRanges& ranges) {
    const bool deletes = parsed.Has(TokenId::DeletePart);
    // One of the two keywords must be on the line, since the result of Find is dereferenced.
    // DeletePart wins if both are.
    const int named = ReadPart(parsed, *parsed.Find(deletes ? TokenId::DeletePart : TokenId::CollapsePart));
    const std::vector<CueClass*> cues = FindCues(list, ranges);
    const UndoStep step(&parsed.session.state, LastEdit::Deletion);
    for (CueClass* const cue : cues | std::views::reverse) {
        // Part 1 is the base and is never removed: naming it matches nothing in this loop.
        for (int part = RunItemPartClass::markPartId; part >= 2; --part) {
            if ((named >= 1 && part != named) || cue->FindPart(part) == nullptr) continue;
            if (!cue->DeletePart(part, deletes)) continue;
            // Part 2 gives 'B' and part 3 gives 'C'.
            const QChar letter('A' - 1 + part);
            PostAboutItem(parsed.session, QString("%1 Part %2 of Cue ").arg(deletes ? "Deleted" : "Collapsed", letter),
                          *cue);
        }
    }
}

void DeleteLooks(const ParsedLine& parsed, LookPageClass& page, const std::vector<LookClass*>& looks,
                 const QString& message) {
    if (looks.empty()) return;
    const UndoStep step(&parsed.session.state, LastEdit::Deletion);
    // All messages are posted before the first deletion, while every look can still be read.
    for (const LookClass* const look : looks) PostAboutItem(parsed.session, message, *look);
    // From the end, so that the others needn't move up each time.
    for (const LookClass* const look : looks | std::views::reverse) {
        page.DeleteLook(nullptr, look->position, parsed.GetFixtures());
    }
    NextSequenceNumber(page.changeStamp);
}
