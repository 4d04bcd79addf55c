/*
 * Reads a command line once into plain fields that record, load and similar commands can act on,
 * and offers the helpers they share. The constructor passes each keyword to ReadTarget, which
 * gathers number ranges and the named list or page, and then works out the attribute families and
 * the label. Numbers are kept in thousandths throughout, so 5 is 5000. The Refuse functions at the
 * end write their reason into the line and mark it executed, so a caller has only to return when
 * one of them gives true.
 */
#include "programming/commands/ParsedLine.h"

#include <algorithm>
#include <unordered_set>

#include "core/Level.h"
#include "values/FixtureClass.h"

namespace {
constexpr TokenId selectiveCommands[] = {
    TokenId::SelectiveRecord, TokenId::SelectiveUpdate, TokenId::Mark,       TokenId::SelectionMark,
    TokenId::SelectedCue,     TokenId::SelectedGoto,    TokenId::RemoveFrom, TokenId::SelectedLoad,
};

enum class Target { Cues, Looks, Groups, Palettes };

/// The keywords that name cues or looks, and may have their numbers behind them.
constexpr struct TargetKeyword {
    TokenId keyword;
    Target target;
    std::uint8_t family = 0;
} targetKeywords[] = {
    {TokenId::Cue, Target::Cues},
    {TokenId::SelectedCue, Target::Cues},
    {TokenId::CueList, Target::Cues},
    {TokenId::CueOnly, Target::Cues},
    {TokenId::Track, Target::Cues},
    {TokenId::Look, Target::Looks},
    {TokenId::SelectedLook, Target::Looks},
    {TokenId::LookPage, Target::Looks},
    {TokenId::GroupNumber, Target::Groups},
    {TokenId::SelectedGroup, Target::Groups},
    {TokenId::Position, Target::Palettes, positionFamily},
    {TokenId::Color, Target::Palettes, colorFamily},
    {TokenId::Gobo, Target::Palettes, goboFamily},
    {TokenId::Lens, Target::Palettes, beamFamily},
};

const TargetKeyword* FindTargetKeyword(const TokenLineClass& keyword) {
    const auto* const found = std::ranges::find(targetKeywords, keyword.GetTokenId(0), &TargetKeyword::keyword);
    return found == std::end(targetKeywords) ? nullptr : found;
}

Handle HandleOf(const TokenLineClass& keyword) { return Handle(static_cast<std::uint32_t>(keyword.GetTokenValue(0))); }

// An empty result means that no filter was typed, which differs from 0, a filter that lets no
// family through. FilterAll wins over FilterAttributes, and both win over single families, which
// are joined bit by bit.
std::optional<std::uint8_t> ReadFamilies(const ParsedLine& parsed) {
    if (parsed.Has(TokenId::FilterAll)) return FamiliesOfFilter(TokenId::FilterAll);
    if (parsed.Has(TokenId::FilterAttributes)) return FamiliesOfFilter(TokenId::FilterAttributes);
    std::uint8_t families = 0;
    for (const TokenLineClass& keyword : parsed.line.lines()) families |= FamiliesOfFilter(keyword.GetTokenId(0));
    if (!parsed.Has(TokenId::FilterNoAttributes)) return families == 0 ? std::nullopt : std::optional(families);
    // Only a recording adds single families to none.
    const TokenId command = parsed.command;
    const bool isLoadOrCue = command == TokenId::Load || command == TokenId::SelectedLoad || command == TokenId::Cue ||
                             command == TokenId::SelectedCue;
    return isLoadOrCue ? std::uint8_t{0} : families;
}

// Overlapping ranges give an item once, at the place where it was first found: 1 thru 5 and 3 thru
// 7 yield 1 to 7, not 3 to 5 twice. The result follows the order of the ranges, so it is not
// sorted by number.
template <class Item>
std::vector<Item*> FindItemsOnce(const RunItemListOf<Item>& list, const ItemRanges& ranges) {
    std::vector<Item*> items;
    std::unordered_set<const Item*> seen;
    for (const TokenLineClass::Range& range : ranges) {
        for (Item* const item : FindItems(list, range)) {
            if (seen.insert(item).second) items.push_back(item);
        }
    }
    return items;
}
}  // namespace

// The initialisers depend on the order in which the members are declared: Has() searches the line,
// and isSelective needs the command. CueOnly wins over Track, and with neither of them the show's
// setting decides.
ParsedLine::ParsedLine(CmdLineClass& line)
    : line(line),
      session(line.session()),
      key(line.key()),
      command(line.GetFirstTokenId()),
      isSelective(std::ranges::find(selectiveCommands, command) != std::end(selectiveCommands)),
      isCueOnly(Has(TokenId::CueOnly) || (!Has(TokenId::Track) && !showSettings->cueLoadTracking)) {
    for (const TokenLineClass& keyword : line.lines()) ReadTarget(keyword);
    // Needs the command, which is set by now, because FilterNoAttributes means something else for
    // loads and cues.
    families = ReadFamilies(*this);
    const TokenLineClass* const text = Find(TokenId::Label);
    if (text != nullptr && text->GetTokenId(1) == TokenId::Text) {
        QString typed;
        for (const TokenClass& token : text->tokens()) typed += token.typedText;
        if (!typed.isEmpty()) label = typed;
    }
}

void ParsedLine::ReadTarget(const TokenLineClass& keyword) {
    constexpr int lastLook = 100000;
    const TargetKeyword* const row = FindTargetKeyword(keyword);
    if (row == nullptr) return;
    // The first token is the keyword itself, so anything behind it counts.
    hasNumber |= keyword.GetTokenCount() > 1;
    if (row->target == Target::Cues) {
        namesCues |= row->keyword != TokenId::CueOnly && row->keyword != TokenId::Track;
        if (row->keyword == TokenId::CueList) namedList = PtrMapClass::Find(cueListPool, HandleOf(keyword));
        std::ranges::copy(keyword.CollectRanges(TokenId::Value), std::back_inserter(cues));
        return;
    }
    namesLooks = true;
    for (const auto& [first, last] : keyword.CollectRanges(TokenId::Look)) {
        // Looks are typed as whole numbers and scaled here. A range that starts above the limit is
        // dropped and one that ends above it is cut, so 5 thru 200000 becomes 5000 to 100000000,
        // which still fits an int.
        if (first <= lastLook) looks.push_back({first * wholeNumber, std::min(last, lastLook) * wholeNumber});
    }
    // A page typed by number doesn't replace the one that a group or palette keyword before it has
    // chosen. Beside a GroupNumber, palette keywords leave the page alone, wherever in the line
    // they stand.
    if (row->keyword == TokenId::LookPage && !namesKindOfLook) {
        namedPage = PtrMapClass::Find(lookPagePool, HandleOf(keyword));
    } else if (row->target == Target::Groups) {
        namedPage = GetCurrentLookPage();
    } else if (row->target == Target::Palettes && !Has(TokenId::GroupNumber)) {
        const std::vector<Handle> pages = lookPagePool->CollectPagesByMask(row->family);
        namedPage = pages.empty() ? nullptr : lookPagePool->Find(pages.front());
    }
    // Set last, since the test above asks about earlier keywords only. From here on GetLookPage
    // returns namedPage even when it is null, instead of falling back to the session's page.
    namesKindOfLook |= row->target != Target::Looks;
}

TokenLineClass* ParsedLine::Find(TokenId keyword) const {
    const auto found =
        std::ranges::find(line.lines(), keyword, [](const TokenLineClass& other) { return other.GetTokenId(0); });
    return found == line.lines().end() ? nullptr : &*found;
}

void ParsedLine::TellPlaylist(const CueListClass* list) const {
    const bool isClear = list == nullptr || namedList != nullptr || cueListPool->GetListByIndex(1) == nullptr;
    line.lines().front().playlist = isClear ? QString() : " [" + list->name + "]";
}

const RowTableClass* ParsedLine::GetFixtures() const {
    if (!isSelective) return nullptr;
    // The selection is gathered at the first call and kept, so later changes to it don't show in
    // this object. With nothing selected the result is an empty list, not null, since null would
    // mean all fixtures. The pointer is good as long as the ParsedLine lives.
    if (!fixtures_) fixtures_ = GetSelectedFixtureHandles(session.state.GetOutputBuffer());
    return &*fixtures_;
}

std::uint8_t FamiliesOfFilter(TokenId keyword) {
    if (keyword == TokenId::FilterAll) return everything;
    if (keyword == TokenId::FilterAttributes) return everything & ~intensityFamily;
    // This has to come before the subtraction, which is unsigned and would wrap for smaller ids.
    // The keyword two places after FilterIntensity, for example, gives 1 << 2, which is 4.
    if (keyword < TokenId::FilterIntensity || keyword > TokenId::FilterTimes) return 0;
    // They follow each other as the bits of their families do.
    const std::uint32_t bit =
        static_cast<std::uint32_t>(keyword) - static_cast<std::uint32_t>(TokenId::FilterIntensity);
    return static_cast<std::uint8_t>(1U << bit);
}

std::optional<std::int32_t> ReadNumber(const TokenLineClass& keyword) {
    return keyword.GetTokenId(1) == TokenId::Value ? std::optional(keyword.GetTokenValue(1)) : std::nullopt;
}

std::optional<std::int32_t> ReadItemLevel(const TokenLineClass& keyword) {
    switch (keyword.GetTokenId(0)) {
        case TokenId::AtFull:
            return fullLevel;
        case TokenId::AtZero:
            return 0;
        case TokenId::AtOnLevel:
            // The default level is in whole percent and is scaled to thousandths: 80 becomes
            // 80000.
            return std::clamp(keyword.owner().GetDefaultLevel() * 1000, 0, fullLevel);
        case TokenId::At: {
            const std::optional<std::int32_t> typed = ReadNumber(keyword);
            // "At" without a number yet is no level, which callers must tell from level 0.
            if (!typed) return {};
            // A lone 5 arrives as 5000 and becomes 50000. The clamp holds larger entries at full.
            return std::clamp(*typed * (keyword.isSingleDigit ? 10 : 1), 0, fullLevel);  // 5 means 50 %
        }
        default:
            return {};
    }
}

RowTableClass GetSelectedFixtureHandles(Handle buffer) {
    RowTableClass handles = RowTableClass::RangeList();
    for (const FixtureClass* fixture : fixturePool->fixtures()) {
        if (fixture->TestSelectFlags(buffer, ValueFlag::Selected)) handles.AddToRanges(fixture->handle.value());
    }
    return handles;
}

// Keywords without numbers are passed over and don't count as the first. In "Cue 5 Look 3" the cue
// keeps its 5 and Look loses its 3, but the Look keyword stays, as the removal stops at one token.
void DropLaterNumbers(CmdLineClass& line) {
    bool hasNumbers = false;
    for (TokenLineClass& keyword : line.lines()) {
        if (FindTargetKeyword(keyword) == nullptr || keyword.GetTokenCount() == 1) continue;
        while (hasNumbers && keyword.GetTokenCount() > 1) keyword.RemoveLastToken();
        hasNumbers = true;
    }
}

std::vector<CueClass*> FindCues(const CueListClass& list, const ItemRanges& ranges) {
    return FindItemsOnce(list, ranges);
}

std::vector<Handle> FindCueHandles(const CueListClass& list, const ItemRanges& ranges) {
    std::vector<Handle> handles;
    for (const CueClass* const cue : FindCues(list, ranges)) handles.push_back(cue->handle);
    return handles;
}

std::vector<LookClass*> FindLooks(const LookPageClass& page, const ItemRanges& ranges) {
    std::vector<LookClass*> looks = FindItemsOnce(page, ranges);
    // A range also finds looks that lie between whole numbers: 1 thru 2 would bring in 1500, which
    // is removed here.
    std::erase_if(looks, [](const LookClass* look) { return look->number % wholeNumber != 0; });
    return looks;
}

std::optional<int> FindFreeLookNumber(const LookPageClass& page, int last) {
    // The limit is given as a whole number, while the result is in thousandths. With looks 1000
    // and 2000 taken and a limit of 5, the answer is 3000; when all five are taken it is empty.
    for (int number = wholeNumber; number <= last * wholeNumber; number += wholeNumber) {
        if (page.FindItemByNumber(number) == nullptr) return number;
    }
    return {};
}

// --- Recording ---

std::vector<int> CollectWholeNumbers(const ItemRanges& ranges) {
    std::vector<int> numbers;
    for (const auto& [first, last] : ranges) {
        for (int number = first; number <= last; number += wholeNumber) numbers.push_back(number);
    }
    // Sorting must come first, since unique only drops equal neighbours. The ranges 1 thru 3 and 2
    // thru 4 end as 1000, 2000, 3000 and 4000.
    std::ranges::sort(numbers);
    numbers.erase(std::ranges::unique(numbers).begin(), numbers.end());
    return numbers;
}

RecordFrom SourceOf(RecordMode mode) {
    const bool takesChanges = mode == RecordMode::Delta || mode == RecordMode::LiveDelta;
    return takesChanges ? RecordFrom::Changes : RecordFrom::Picture;
}

RecordMode PartOf(RecordMode mode) {
    const bool takesAll = mode == RecordMode::Live || mode == RecordMode::State || mode == RecordMode::None;
    // Delta and LiveDelta take changes instead of a part of the picture, so they give None as
    // well.
    return takesAll || SourceOf(mode) == RecordFrom::Changes ? RecordMode::None : mode;
}

// --- Answers ---

MessageLogClass::Item DescribeItem(const RunItemClass& item) {
    const RunItemListClass* const list = item.GetList();
    return {item.number, item.label, list == nullptr ? QString() : list->name};
}

void PostAboutItem(SessionClass& session, const QString& prefix, const RunItemClass& item, const QString& suffix) {
    session.messageLog.PostCueMessage(prefix, DescribeItem(item), MessageColour::Plain, false, false, suffix);
}

void Refuse(CmdLineClass& line, const QString& reason) {
    line.FinishActiveValue();
    TokenLineClass& last = line.lines().back();
    // The reason is added behind the text of the last token, so what was typed stays readable. The
    // value still being typed is finished beforehand.
    last.SetText(last.GetTokenCount() - 1, last.tokens().back().text + reason);
    line.MarkExecuted();
}

bool RefuseUnlessStored(CmdLineClass& line, const RecordResult& result) {
    using enum RecordResult::Outcome;
    if (result) return false;
    const bool isNothing = result.outcome == NothingToStore;
    Refuse(line, result.outcome == Locked ? lockedText : isNothing ? " >> NOTHING TO RECORD <<" : " >> NO PLACE <<");
    return true;
}

bool RefuseIfLocked(CmdLineClass& line, const CueListClass* list) {
    // A missing list is refused with the same words as a locked one.
    if (list != nullptr && !list->editLock) return false;
    Refuse(line, lockedText);
    return true;
}

bool RefuseIfLocked(CmdLineClass& line, const LookPageClass& page) {
    if (page.systemPage) Refuse(line, lockedText);
    return page.systemPage;
}

bool RefuseIfTooMany(CmdLineClass& line, const ItemRanges& ranges, std::size_t existing) {
    constexpr std::int64_t mostNewItems = 1000;
    std::int64_t count = 0;
    // Both ends count, so 1000 to 5000 makes 5 - 1 + 1 = 5. The sum is 64 bits wide because
    // several wide ranges add up, and overlapping ranges count twice. Only what goes beyond the
    // existing items is held against the limit, so exactly 1000 new ones still pass.
    for (const auto& [first, last] : ranges) count += last / wholeNumber - first / wholeNumber + 1;
    if (count - static_cast<std::int64_t>(existing) <= mostNewItems) return false;
    Refuse(line, " >> TOO MANY <<");
    return true;
}
