#include "programming/commands/RecordLooks.h"

#include <algorithm>

#include "core/OfShow.h"
#include "core/ShowModified.h"
#include "library/RegionalSpelling.h"
#include "playback/Undo.h"
#include "programming/commands/RecordOrder.h"
#include "values/FixtureSelection.h"
#include "values/Programmer.h"
#include "values/ValueCommands.h"

// Record and Update for looks, palettes and groups.

namespace {
/// The page that was recorded into last, on any surface; the page key alone names it again. Guarded by the engine lock.
OfShow<Handle> lastUsedPage;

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
    if (order.key != Key::LookPage) return;
    if (order.namedPage != nullptr) keyword->SetText(0, " " + order.namedPage->name + " ");
    order.line.FinishActiveValue();
}

/// The look that the session works on, where the line is for its page.
const LookClass* FindEditedLook(const RecordOrder& order) {
    SessionClass& session = order.session;
    const LookClass* look = PtrMapClass::Find(lookPool, session.state.GetProgrammer().pickedItem);
    if (look == nullptr && order.isUpdate && session.IsEditingLook()) {
        look = PtrMapClass::Find(lookPool, session.editedLook);
    }
    if (look == nullptr || look->isFree) return nullptr;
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

/// Nothing while the operator is asked.
std::optional<RecordType> ChooseType(const RecordOrder& order, const LookPageClass& page, std::uint8_t families) {
    const bool hasLooks = !FindLooks(page, order.looks).empty();
    const bool asks = order.isUpdate ? !hasLooks : hasLooks && !order.merges;
    if (asks && !order.line.Confirm()) return {};
    // The question offers to merge selected fixtures, and else to replace.
    const bool usuallyMerges = order.isSelective || (!asks && !HasAllFamilies(families));
    return order.merges.value_or(usuallyMerges) ? RecordType::MergeAndRelease : RecordType::Replace;
}

LookClass& RecordNumber(const RecordOrder& order, LookPageClass& page, int number, const RecordOptions& options) {
    constexpr std::int32_t atStart = 1;
    const LookClass* const before = page.FindItemByNumber(number);
    const auto* const typed =
        std::ranges::find_if(typeKeywords, [&](const auto& row) { return order.Has(row.keyword); });
    const LookType type = typed != std::end(typeKeywords) ? typed->type
                          : before != nullptr             ? before->GetType()
                                                          : LookType::Additive;
    LookClass& look = *RecordLook(order.session.state, page, number, options);
    // A memory that comes up has its colours and positions at once.
    if (before == nullptr && look.HasIntensityValues() && look.HasNonIntensityValues()) {
        std::fill(look.groupModes.begin() + 1, look.groupModes.end(), atStart);
    }
    look.SetType(type);
    const QString families = FormatFamilyFlags(static_cast<std::uint8_t>(options.families));
    PostAboutItem(order.session, "Recorded Look, " + order.GetShownMode() + ", " + families + " ", look);
    ReferToPalette(order.session.state, look, options.mode != RecordMode::Selected && !order.isSelective);
    return look;
}

/// The operator goes on looking at the look as it is now.
void ReloadBlind(const RecordOrder& order, const LookClass& look, std::uint8_t families) {
    SessionState& state = order.session.state;
    if (!order.isSelective) {
        DeselectAllFixtures(state.GetOutputBuffer());
        EmptyProgrammer(state);
    }
    look.LoadIntoProgrammer(state.GetOutputBuffer(), true, families, order.GetFixtures());
    order.session.PickItem(look.handle);
    order.session.blind.isItemLoaded = true;
}

void Record(const RecordOrder& order, LookPageClass& page) {
    const std::uint8_t own = page.filter == everything ? 0 : page.filter;
    const std::uint8_t families = order.families ? *order.families | own : page.filter;
    order.TellOfMerging();
    const std::optional<RecordType> type = ChooseType(order, page, families);
    if (!type) return;
    RecordOptions options = order.GetOptions();
    options.type = *type;
    options.families = families;
    const LookClass* last = nullptr;
    RecordLookRanges(order.session.state, order.looks, options,
                     [&](int number) { last = &RecordNumber(order, page, number, options); });
    if (order.session.state.IsBlind()) ReloadBlind(order, *last, families);
    order.session.GetProgrammer().feedback.summary = "Look " + FormatThousandths(last->number);
    order.Finish(families != everything);
}
}  // namespace

void RecordLookRanges(const SessionState& session, const ItemRanges& ranges, RecordOptions& options,
                      const std::function<void(int number)>& record) {
    const UndoStep step(&session, LastEdit::Recording);
    options.isOneOfMany = true;
    for (const auto& [first, last] : ranges) {
        for (int number = first; number <= last; number += wholeNumber) record(number);
    }
    if (!session.IsBlind()) lookPagePool->ApplyAllMasters();
    SetShowModified(true);
}

void ReferToPalette(SessionState& session, const LookClass& look, bool withUnselected) {
    const bool isPlain = look.GetType() == LookType::Additive || look.GetType() == LookType::Assertive;
    if (!isPlain || HasAllFamilies(look.GetPage()->filter) || session.currentBuffer != liveBuffer) return;
    RecallValues(session, {.item = look.handle, .withUnselected = withUnselected});
}

void RecordLooks(RecordOrder& order) {
    NameLastUsedPage(order);
    const LookClass* const edited = order.namesKindOfLook ? nullptr : FindEditedLook(order);
    LookPageClass* const page = edited != nullptr ? edited->GetPage() : order.GetLookPage();
    if (order.namedPage != nullptr && !order.Has(TokenId::Color)) lastUsedPage = order.namedPage->handle;
    order.ChooseMode(page == nullptr ? std::uint8_t{everything} : page->filter,
                     order.Has(TokenId::GroupNumber) ? "Group" : "Look");
    if (page == nullptr) return;
    order.session.GetProgrammer().feedback.target = page->name + " [ " + FormatFamilyFlags(page->filter) + " ]";
    const bool isOnlyDelta = order.session.state.IsBlind() || (!order.isModeTyped && !HasAllFamilies(page->filter));
    if (order.IsEntered() && isOnlyDelta && order.command == TokenId::Record) {
        order.line.lines().front().SetText(0, " Record [" + order.GetModeText() + "] ");
    }
    ChooseNumber(order, *page);
    if (!order.IsEntered() || order.looks.empty() || RefuseIfLocked(order.line, *page)) return;
    if (!RefuseIfTooMany(order.line, order.looks, FindLooks(*page, order.looks).size())) Record(order, *page);
}
