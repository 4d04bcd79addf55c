/*
 * Fills the drafts of the soft-key pages for working with cues, looks and palettes. The Make
 * functions look at the typed line, the session, the settings or the pools, then set keys at fixed
 * places or append one for each object found. A later key at the same place replaces an earlier
 * one, so the order of the calls matters. Some functions also write page.lower to choose the lower
 * row; where they leave it alone, the page chosen before stays. showSettings, cueListPool and
 * lookPagePool may be null, and then a default or no key is offered.
 */
#include <algorithm>

#include "core/EngineState.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "programming/SessionClass.h"
#include "programming/commands/PaletteCommand.h"
#include "programming/line/EnablePredicates.h"
#include "programming/softkeys/SoftKeyPages.h"
#include "records/ShowSettings.h"

// The soft keys of the commands that record, change and play cues and looks.

namespace {
using Page = SoftKeyPage;

/// What a command is about: it decides which keywords are offered.
enum class Target { Any, Cue, Look };
// A look wins when the line names both a look and a cue. Any means that it names neither, and
// callers then mostly offer the keys of both.
Target FindTarget(const CmdLineClass& line) {
    if (HasLookOrLookPage(line)) return Target::Look;
    return line.HasToken(TokenId::Cue) || line.HasToken(TokenId::CueList) ? Target::Cue : Target::Any;
}

/// The show tracks or it doesn't; the key offers the other way.
SoftKey OtherTracking() {
    // Without settings the show counts as not tracking, so the key reads "Track".
    const bool isTracking = showSettings != nullptr && showSettings->cueLoadTracking;
    return isTracking ? SoftKey{"Cue Only", Key::CueOnly} : SoftKey{"Track", Key::Track};
}

const SoftKey cueLists{"~Cue List", OpensPage{Page::CueLists}};
const SoftKey lookPages{"~Look Page", OpensPage{Page::LookPages}};
const SoftKey attributeFilter{"~Attr Filter", OpensPage{Page::Filter}};
}  // namespace

// Looks at the first token of each keyword line. The test is a range, so it relies on the order of
// TokenId: a token put between UpProfile and SpecialProfile would count as a profile as well.
bool IsFadeProfileOpen(const CmdLineClass& line) {
    return std::ranges::any_of(line.lines(), [](const TokenLineClass& keyword) {
        return keyword.GetTokenId(0) >= TokenId::UpProfile && keyword.GetTokenId(0) <= TokenId::SpecialProfile;
    });
}

void MakeCue(SoftKeyDraft& page) {
    // Place 10 is left out because its key depends on the settings. Block and Unblock carry a key
    // code as their value, which TypeThenEnter types before Enter.
    static constexpr SoftKeyRow keys[] = {
        {0, u"~Cue List", OpensPage{Page::CueLists}},
        {1, u"Follow", Key::Follow},
        {2, u"Link To", Key::Link},
        {Shifted(2), u"Num Loops", Key::Loops},
        {3, u"Blind Preview", Key::Preview},
        {4, u"Run Next", Key::RunNext},
        {5, u"Unblock", TypeThenEnter, 0x1430002B},
        {Shifted(5), u"Block", TypeThenEnter, 0x1430002A},
        {6, u"MIB Time", Key::MoveInBlackTime},
        {7, u"~Collapse Part ", OpensPage{Page::CueParts, Key::CollapsePart}},
        {Shifted(7), u"~Delete Part ", OpensPage{Page::CueParts, Key::DeletePart}},
        {8, u"Delay", Key::Delay},
        {9, u"~Time", Key::Time},
        {Shifted(9), u"~Profile", OpensPage{Page::FadeProfiles}},
        {11, u"Label", Key::Label},
    };
    page.Set(keys);
    page.Set(10, OtherTracking());
    // A cue time wins over a profile. While Profile itself is the last token, no kind of profile
    // has been chosen behind it, so the lower row is left as it is.
    if (page.line.HasToken(TokenId::CueTime)) {
        page.lower = Page::Times;
    } else if (IsFadeProfileOpen(page.line) && page.line.GetLastTokenId() != TokenId::Profile) {
        page.lower = Page::Profiles;
    }
}

namespace {
// The page is remembered for each encoder family, so changing families doesn't lose the page
// chosen for another. The handle travels as a signed value; the cast gives back its bits, as -1
// becomes 0xFFFFFFFF.
Key ChoosePalettePage(const SoftKeyPress& press) {
    press.session.palettePages[press.session.GetProgrammer().encoderFamily] =
        Handle(static_cast<std::uint32_t>(press.value));
    return Key::Palette;
}

// TakePalette works on the line directly, so no key is left to type.
Key ChoosePalette(const SoftKeyPress& press) {
    TakePalette(press.line, Handle(static_cast<std::uint32_t>(press.value)));
    return Key::None;
}
}  // namespace

void MakePalettePages(SoftKeyDraft& page) {
    const std::vector<Handle>& palettes = page.session.palettes;
    // Once Text is on the line, the key is "Palette Match" again, even if palettes were found.
    const bool isMatched = page.line.HasToken(TokenId::PaletteMatch) && !page.line.HasToken(TokenId::Text);
    if (isMatched && !palettes.empty()) {
        page.Append({"Nearest Match", ChoosePalette, static_cast<std::int32_t>(palettes.front().value())});
    } else {
        page.Append({"Palette Match", Key::PaletteMatch});
    }
    if (lookPagePool == nullptr) return;
    for (const Handle handle : lookPagePool->CollectPagesByMask(page.session.GetProgrammer().encoderFamily)) {
        page.Append({lookPagePool->Find(handle)->name, ChoosePalettePage, static_cast<std::int32_t>(handle.value())});
    }
}

/// The best match first; Enter takes it too.
void MakePalettes(SoftKeyDraft& page) {
    // Drops the alpha byte, so that opaque black counts as no colour: 0xFF000000 becomes 0 and
    // adds nothing to the label, while 0xFF00FF00 becomes 0x00FF00 and adds "^00FF00".
    constexpr QRgb colourBits = 0xFFFFFF;
    for (const Handle handle : page.session.palettes) {
        // A handle without a look in the pool is passed over, so there can be fewer keys than
        // palettes.
        const LookClass* const look = PtrMapClass::Find(lookPool, handle);
        if (look == nullptr) continue;
        QString label = NameOfPalette(*look);
        const QRgb colour = look->swatch & colourBits;
        if (colour != 0) label += "^" + QString("%1").arg(colour, 6, 16, QChar('0')).toUpper();
        page.Append({label, ChoosePalette, static_cast<std::int32_t>(handle.value())});
    }
}

void MakeLook(SoftKeyDraft& page) {
    static constexpr SoftKeyRow beforeNumber[] = {
        {1, u"~Look Page", OpensPage{Page::LookPages}}, {3, u"Blind Preview", Key::Preview},
        {8, u"~Attr Filter", OpensPage{Page::Filter}},  {9, u"~Sub Page", OpensPage{Page::SubPages}},
        {10, u"Sub Page ->", Key::SubPageUp},           {11, u"Sub Page <-", Key::SubPageDown},
    };
    static constexpr SoftKeyRow behindNumber[] = {
        {1, u"~Look Page", OpensPage{Page::LookPages}},
        {3, u"Blind Preview", Key::Preview},
        {5, u"~Input", OpensPage{Page::Protocols}},
        {8, u"~Attr Filter", OpensPage{Page::Filter}},
        {11, u"Label", Key::Label},
    };
    const TokenId last = page.line.GetLastTokenId();
    // True while the look command is the last token. Any token behind it brings the other set,
    // with Label and Input in place of the sub page keys.
    const bool isBeforeNumber = last == TokenId::Look || last == TokenId::RecallLook;
    // The arrays differ in length, so one is made a span to give both branches the same type.
    page.Set(isBeforeNumber ? std::span<const SoftKeyRow>(beforeNumber) : behindNumber);
    // SubPages comes along with the Look page, but is of no use behind the number. Another lower
    // page, such as Filter, stays open.
    if (!isBeforeNumber && page.lower == Page::SubPages) page.lower = Page::Nothing;
}

// --- Recording ---

namespace {
constexpr SoftKeyRow replaceOrMerge[] = {{11, u"Replace", Key::Replace}, {Shifted(11), u"Merge", Key::Merge}};
constexpr SoftKeyRow recordedCue[] = {
    {0, u"~Cue List", OpensPage{Page::CueLists}}, {4, u"Label", Key::Label},         {5, u"Link", Key::Link},
    {6, u"~Follow", OpensPage{Page::Follow}},     {Shifted(6), u"Loop", Key::Loops},
};

/// Inside a look, looks are recorded.
Target FindRecordedTarget(const SoftKeyDraft& page) {
    // The buffer only decides when the line names nothing: with Cue typed in the look editor, the
    // target is still Cue.
    const Handle mode = page.session.state.currentBuffer;
    const Target target = FindTarget(page.line);
    const bool isInLook = mode == lookEditBuffer || mode == blindBuffer2;
    return target == Target::Any && isInLook ? Target::Look : target;
}

SoftKey RecordTypeFor(Target target) {
    return {"~Record Type", OpensPage{target == Target::Look ? Page::LookRecordType : Page::RecordType}};
}

// Applies only while RecordTime is the last token; after the next one the lower row is left alone.
void OfferTimes(SoftKeyDraft& page) {
    if (page.line.GetLastTokenId() == TokenId::RecordTime) page.lower = Page::Times;
}
}  // namespace

void MakeRecord(SoftKeyDraft& page) {
    const Target target = FindRecordedTarget(page);
    page.Set(replaceOrMerge);
    page.Set(8, attributeFilter);
    // In blind, places 2 and 3 stay empty.
    if (!page.session.state.IsBlind()) {
        // Without settings, subs count as included, so the key offers to leave them out.
        const bool takesSubs = showSettings == nullptr || showSettings->console.recordIncludesSubs;
        page.Set(2, RecordTypeFor(target));
        page.Set(3, takesSubs ? SoftKey{"Minus Subs", Key::MinusSubs} : SoftKey{"Use Subs", Key::UseSubs});
    }
    // Unlike the shared lookPages key, this one also types LookPage when it opens the page.
    const SoftKey lookPage{"~Look Page", OpensPage{Page::LookPages, Key::LookPage}};
    page.Set(1, target == Target::Cue ? SoftKey{"MIB Time", Key::MoveInBlackTime} : lookPage);
    // A look is done here: it gets no link, follow, time or tracking keys. Target Any goes on and
    // gets those of a cue.
    if (target == Target::Look) {
        page.Set(4, {"Label", Key::Label});
        page.Set(5, {"~Look Type", OpensPage{Page::LookType}});
        return;
    }
    page.Set(recordedCue);
    page.Set(9, {"~Time", Key::Time});
    page.Set(10, OtherTracking());
    OfferTimes(page);
}

// Uses two targets. The record type follows the buffer too, the other keys only the line: in the
// look editor with no target typed, place 2 opens LookRecordType, yet the cue keys are there.
void MakeUpdate(SoftKeyDraft& page) {
    const Target target = FindTarget(page.line);
    page.Set(replaceOrMerge);
    page.Set(2, RecordTypeFor(FindRecordedTarget(page)));
    page.Set(3, {"Use Subs", Key::UseSubs});
    page.Set(8, attributeFilter);
    page.Set(9, {"~Times", Key::Time});
    if (target != Target::Cue) page.Set(1, lookPages);
    if (target != Target::Look) {
        page.Set(recordedCue);
        page.Set(7, {"~Items", OpensPage{Page::UpdateItems}});
        page.Set(10, OtherTracking());
    }
    OfferTimes(page);
}

// --- Playing and deleting ---

void MakeGoto(SoftKeyDraft& page) {
    static constexpr SoftKeyRow cueKeys[] = {
        {7, u"Move Fade", Key::MoveFade},
        {9, u"Follow", Key::AndFollow},
        {11, u"Recorded Time", Key::InRecordedTime},
    };
    const Target target = FindTarget(page.line);
    page.Set(10, {"In Time", Key::At});
    // With no target typed, both the look page key and the cue keys below are offered.
    if (target != Target::Cue) page.Set(1, lookPages);
    if (target == Target::Look) {
        page.Set(8, {"At Level", Key::AtLevel});
        page.lower = Page::LookPages;
        return;
    }
    page.Set(0, cueLists);
    page.Set(cueKeys);
    // Any keeps the lower page that was there before.
    if (target == Target::Cue) page.lower = Page::CueLists;
}

void MakeLoad(SoftKeyDraft& page) {
    page.Set(0, cueLists);
    page.Set(1, lookPages);
    page.Set(8, attributeFilter);
    if (!HasLookOrLookPage(page.line)) page.Set(11, {"Cue State", Key::CueState});
}

void MakeDelete(SoftKeyDraft& page) {
    page.Set(1, lookPages);
    // Cue lists, parts and tracking mean nothing for a look, so its page ends here with only the
    // look page key.
    if (page.line.HasToken(TokenId::Look)) {
        page.lower = Page::LookPages;
        return;
    }
    page.Set(0, cueLists);
    page.Set(2, {"~Collapse Part ", OpensPage{Page::CueParts, Key::CollapsePart}});
    page.Set(3, {"~Delete Part ", OpensPage{Page::CueParts, Key::DeletePart}});
    page.Set(10, OtherTracking());
}

// --- Choices ---

void MakeTimes(SoftKeyDraft& page) {
    static constexpr SoftKeyRow times[] = {
        {0, u"Cue Time", Key::UpTime},        {1, u"Down Time", Key::DownTime},
        {2, u"Follow Time", Key::FollowTime}, {4, u"Position Time", Key::PositionTime},
        {5, u"Color Time", Key::ColorTime},   {6, u"Gobo Time", Key::GoboTime},
        {7, u"Lens Time", Key::LensTime},     {8, u"Special Time", Key::SpecialTime},
    };
    // The first token tells whether the cue itself is being edited. Record and Update open this
    // page as well, but don't get the key that clears times.
    const TokenId command = page.line.GetFirstTokenId();
    page.Set(times);
    if (command == TokenId::Cue || command == TokenId::SelectedCue) {
        page.Set(11, {"Clear Ind. Time", Key::ClearIndependentTiming});
    }
}

void MakeCueLists(SoftKeyDraft& page) {
    if (cueListPool == nullptr) return;
    for (const Handle handle : cueListPool->orderedLists) {
        const CueListClass* const list = cueListPool->Find(handle);
        if (list != nullptr) page.Append({list->name, Key::CueList, static_cast<std::int32_t>(handle.value())});
    }
}

namespace {
// Shared by the two pages of look pages below. System pages are left out, and pages with a parent
// too unless shadowVisible is set; isWanted narrows down the rest. The handle goes with the key as
// its value.
template <class Test>
void OfferLookPages(SoftKeyDraft& page, Key key, const Test& isWanted) {
    if (lookPagePool == nullptr) return;
    for (const Handle handle : lookPagePool->orderedLists) {
        const LookPageClass* const looks = lookPagePool->Find(handle);
        if (looks == nullptr || looks->systemPage || (looks->parentPage && !shadowVisible)) continue;
        if (isWanted(*looks)) page.Append({looks->name, key, static_cast<std::int32_t>(handle.value())});
    }
}
}  // namespace

void MakeLookPages(SoftKeyDraft& page) {
    OfferLookPages(page, Key::LookPage, [](const LookPageClass&) { return true; });
}

void MakeSubPages(SoftKeyDraft& page) {
    // Compared as a whole, not as a mask: a page whose filter is 0x0F isn't offered.
    constexpr std::uint8_t memories = 0xFF;
    OfferLookPages(page, Key::SelectSubPage, [](const LookPageClass& looks) { return looks.filter == memories; });
}
