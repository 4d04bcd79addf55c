/*
 * Works out which page and looks a Record or Update line is for, shows that on the line while it
 * is typed, and stores them on Enter. RecordLooks picks the page, lets ChooseMode write the
 * command text, and ChooseNumber then adds the number to it, so these steps can't change places.
 * StoreLooks settles merging, records within one undo step and brings a blind edit up to date. The
 * page named last is remembered between lines.
 */
#include "programming/commands/RecordLooks.h"

#include <algorithm>

#include "core/OfShow.h"
#include "core/ShowModified.h"
#include "library/RegionalSpelling.h"
#include "playback/undo/Undo.h"
#include "programming/BlindEdit.h"
#include "programming/commands/RecordOrder.h"
#include "programming/line/EnablePredicates.h"
#include "values/ValueCommands.h"

// Record and Update for looks, palettes and groups.

namespace {
/// The page that was recorded into last, on any surface; the page key alone names it again. Guarded by the engine lock.
OfShow<Handle> lastUsedPage;

// A line with none of these keywords leaves the type of the look alone.
constexpr struct {
    TokenId keyword;
    LookType type;
} typeKeywords[] = {
    {TokenId::Inhibitive, LookType::Inhibitive},
    {TokenId::Additive, LookType::Additive},
    {TokenId::Assertive, LookType::Assertive},
    {TokenId::Exclusive, LookType::Exclusive},
};

/// The first that stands on the line names the look.
constexpr struct {
    TokenId keyword;
    const char* name;
} itemKeywords[] = {
    {TokenId::Look, "Look "}, {TokenId::Position, "Position "}, {TokenId::Color, "Color "},
    {TokenId::Gobo, "Gobo "}, {TokenId::Lens, "Lens "},         {TokenId::GroupNumber, "Group "},
};

void NameLastUsedPage(RecordOrder& order) {
    TokenLineClass* const keyword = order.Find(TokenId::LookPage);
    if (keyword == nullptr || order.namedPage != nullptr || order.namesKindOfLook) return;
    order.namedPage = PtrMapClass::Find(lookPagePool, lastUsedPage);
    // The text changes only on the page key itself; later keys find the page again without
    // rewriting it.
    if (order.key != Key::LookPage) return;
    if (order.namedPage != nullptr) keyword->SetText(0, " " + order.namedPage->name + " ");
    order.line.FinishActiveValue();
}

/// The look that the session works on, where the line is for its page.
const LookClass* FindEditedLook(const RecordOrder& order) {
    SessionClass& session = order.session;
    const LookClass* look = PtrMapClass::Find(lookPool, order.picked);
    // Only an update falls back to the look under edit; a recording with neither a picked look nor
    // a number goes to a free number.
    if (look == nullptr && order.isUpdate && session.IsEditingLook()) {
        look = PtrMapClass::Find(lookPool, session.editedLook);
    }
    if (look == nullptr || look->isFree) return nullptr;
    // A different page on the line rules the look out, so a free number on that page is used.
    return order.namedPage == nullptr || order.namedPage == look->GetPage() ? look : nullptr;
}

/// The line shows which look it means when none is typed.
void ChooseNumber(RecordOrder& order, const LookPageClass& page) {
    constexpr int lastFreeNumber = 9999;
    std::optional<int> number;
    if (!order.hasNumber) {
        const LookClass* const edited = FindEditedLook(order);
        number = edited != nullptr ? edited->number : FindFreeLookNumber(page, lastFreeNumber);
    }
    if (number) order.looks = {{*number, *number}};
    // Brackets mark a number that the operator didn't type, as in "(Look 5) "; where he typed it,
    // the name stands plain as "Look ".
    const auto show = [&](const QString& name) {
        return number ? "(" + name + FormatThousandths(*number) + ") " : name;
    };
    const auto* const item =
        std::ranges::find_if(itemKeywords, [&](const auto& row) { return order.Has(row.keyword); });
    if (item != std::end(itemKeywords)) {
        order.Find(item->keyword)->SetText(0, show(ApplyRegionalSpelling(item->name)));
    } else if (number) {
        order.AppendToCommand(show("Look "));
    }
}

/// Whether the looks keep what they have; nothing while the operator is asked.
std::optional<bool> ChooseMerging(const RecordOrder& order, const LookPageClass& page, std::uint8_t families) {
    const bool hasLooks = !FindLooks(page, order.looks).empty();
    // An update asks before it makes a new look, a recording before it touches an existing one. A
    // typed Merge or Replace settles the latter without a question.
    const bool asks = order.isUpdate ? !hasLooks : hasLooks && !order.merges;
    if (asks && !order.line.Confirm()) return {};
    // The question offers to merge selected fixtures, and else to replace.
    const bool usuallyMerges = OffersToMerge(order.line) || (!asks && !HasAllFamilies(families));
    return order.merges.value_or(usuallyMerges);
}

/// The type that stands on the line, and a word to the operator.
void FinishLook(const RecordOrder& order, LookClass& look, std::uint8_t families) {
    const auto* const typed =
        std::ranges::find_if(typeKeywords, [&](const auto& row) { return order.Has(row.keyword); });
    if (typed != std::end(typeKeywords)) look.SetType(typed->type);
    PostAboutItem(order.session, "Recorded Look, " + order.GetShownMode() + ", " + FormatFamilyFlags(families) + " ",
                  look);
}

/// Whoever edits a memory blind has all of it before him, and an update takes out what he has released.
bool UpdatesWholeEdit(const RecordOrder& order, const LookPageClass& page, std::uint8_t families) {
    const SessionState& state = order.session.state;
    const bool isPlain = order.isUpdate && order.isBlind && !order.isSelective && families == everything;
    const std::vector<LookClass*> looks = FindLooks(page, order.looks);
    // Exactly one look, the blind item itself, and all of it loaded: with anything less, values
    // that were merely not loaded would be taken out.
    return isPlain && looks.size() == 1 && looks.front()->handle == state.blindItem &&
           HoldsWholeItem(state, state.blindItem);
}

void StoreLooks(const RecordOrder& order, LookPageClass& page) {
    // A palette page always adds its own families, while a page of everything doesn't widen a
    // typed filter. With bits 2 and 4, page 2 and typed 4 give 6, but page everything and typed 4
    // give 4.
    const std::uint8_t own = page.filter == everything ? 0 : page.filter;
    const std::uint8_t families = order.families ? *order.families | own : page.filter;
    // Said before the question, so the summary shows it while the operator is asked.
    order.TellOfMerging();
    const std::optional<bool> merges = ChooseMerging(order, page, families);
    if (!merges) return;
    // Made only after the question, so that a line still waiting for an answer opens no step.
    const UndoStep step(&order.session.state, LastEdit::Recording);
    RecordRequest request = order.GetRequest(page);
    request.numbers = CollectWholeNumbers(order.looks);
    request.merges = *merges;
    // A palette or group of what the operator holds, and else of what he has selected.
    if (!HasAllFamilies(page.filter) && !order.isUpdate) request.from = RecordFrom::Picture;
    request.families = families;
    const bool isWholeEdit = UpdatesWholeEdit(order, page, families);
    if (isWholeEdit) {
        // Merging would keep values that were released in the edit.
        request.merges = false;
        request.mode = RecordMode::Captured;
        request.isLoaded = true;
    }
    // Read before recording and reloading, which can change what the session holds.
    const bool heldWholeEdit = HoldsWholeItem(order.session.state, order.session.state.blindItem);
    const RecordResult result = Record(order.session.state, request);
    if (RefuseUnlessStored(order.line, result)) return;
    for (const Handle look : result.items) FinishLook(order, *lookPool->Find(look), families);
    LookClass& last = *lookPool->Find(result.items.back());
    const bool isPart = *merges && order.IsPartOfEdit(last);
    order.session.state.IsBlind() ? order.ReloadBlind(last, families, isPart) : order.session.NoteRecorded(last);
    order.session.GetProgrammer().feedback.summary = "Look " + FormatThousandths(last.number);
    order.Finish(families != everything);
    // Opens the look again only after Finish, which may clear the selection.
    if (isWholeEdit) EditBlind(order.session, last);
    if (isPart && heldWholeEdit) order.session.PickItem(last.handle, true);
}
}  // namespace

// Recalls the look only if it is Additive or Assertive, its page is limited to some families and
// the session works live. The look must be on a page.
void ReferToPalette(SessionState& session, const LookClass& look, bool withUnselected) {
    const bool isPlain = look.GetType() == LookType::Additive || look.GetType() == LookType::Assertive;
    if (!isPlain || HasAllFamilies(look.GetPage()->filter) || session.currentBuffer != liveBuffer) return;
    RecallValues(session, {.item = look.handle, .withUnselected = withUnselected});
}

void RecordLooks(RecordOrder& order) {
    NameLastUsedPage(order);
    const LookClass* const edited = order.namesKindOfLook ? nullptr : FindEditedLook(order);
    LookPageClass* const page = edited != nullptr ? edited->GetPage() : order.GetLookPage();
    // Remembered even before Enter, but not when Color is on the line.
    if (order.namedPage != nullptr && !order.Has(TokenId::Color)) lastUsedPage = order.namedPage->handle;
    order.ChooseMode(page == nullptr ? std::uint8_t{everything} : page->filter,
                     order.Has(TokenId::GroupNumber) ? "Group" : "Look");
    if (page == nullptr) return;
    order.session.GetProgrammer().feedback.target = page->name + " [ " + FormatFamilyFlags(page->filter) + " ]";
    const bool isOnlyDelta = order.isBlind || (!order.isModeTyped && !HasAllFamilies(page->filter));
    if (order.IsEntered() && isOnlyDelta && order.command == TokenId::Record) {
        // Replaces what ChooseMode wrote, and has to come before ChooseNumber appends the number.
        order.line.lines().front().SetText(0, " Record [" + order.GetModeText() + "] ");
    }
    ChooseNumber(order, *page);
    // Up to here the line is only shown; locks and limits are checked on Enter alone.
    if (!order.IsEntered() || order.looks.empty() || RefuseIfLocked(order.line, *page)) return;
    if (!RefuseIfTooMany(order.line, order.looks, FindLooks(*page, order.looks).size())) StoreLooks(order, *page);
}
