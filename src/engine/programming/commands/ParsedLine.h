#pragma once

#include <optional>
#include <vector>

#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "playback/recording/Recording.h"
#include "programming/SessionClass.h"

/// Numbers of cues or looks, in thousandths, as they were typed; the smaller one of each range first.
using ItemRanges = std::vector<TokenLineClass::Range>;

inline constexpr int wholeNumber = 1000;  ///< cue 1 and look 1, in thousandths

/// What a command line says about cues and looks, read once for the command that acts on it. It points into the show
/// and the line, and is good until either changes. A show must be open.
struct ParsedLine {
    explicit ParsedLine(CmdLineClass& line);

    /// The keyword of that id, or null. Numbers don't count, though some have the id of their keyword.
    TokenLineClass* Find(TokenId keyword) const;
    bool Has(TokenId keyword) const { return Find(keyword) != nullptr; }
    /// The list that the line names, else the one that was current as it began: others may have been played since. Null
    /// when the show has none.
    CueListClass* GetCueList() const {
        return namedList != nullptr ? namedList : SessionClass::FindCueList(line.lines().front().cueList);
    }
    /// The line says which playlist it is for, unless that was typed or the show has no other.
    void TellPlaylist(const CueListClass* list) const;
    /// The page that the line names, else the session's. Null when the line names groups or palettes that the show has
    /// no page for.
    LookPageClass* GetLookPage() const { return namesKindOfLook ? namedPage : GetLookPageOr(session.GetLookPage()); }
    LookPageClass* GetLookPageOr(LookPageClass* other) const { return namedPage != nullptr ? namedPage : other; }
    /// The fixtures that the command is limited to; null: all.
    const RowTableClass* GetFixtures() const;
    bool IsEntered() const { return key == Key::Enter && line.GetActiveLine() == nullptr; }

    CmdLineClass& line;
    SessionClass& session;
    Key key;           ///< that was pressed last
    TokenId command;   ///< the first keyword
    bool isSelective;  ///< for the selected fixtures only

    ItemRanges cues;
    ItemRanges looks;
    bool namesCues = false;
    bool namesLooks = false;
    bool namesKindOfLook = false;  ///< groups or palettes, which have their own page
    bool hasNumber = false;        ///< of a cue or look, if only its first digit
    CueListClass* namedList = nullptr;
    LookPageClass* namedPage = nullptr;

    std::optional<std::uint8_t> families;
    bool isCueOnly;  ///< the cue behind goes on to look as it does
    QString label;   ///< null without one

  private:
    void ReadTarget(const TokenLineClass& keyword);

    mutable std::optional<RowTableClass> fixtures_;
};

/// The families that a keyword of the attribute filter stands for; 0 for other keywords.
std::uint8_t FamiliesOfFilter(TokenId keyword);

/// The number behind a keyword, in thousandths.
std::optional<std::int32_t> ReadNumber(const TokenLineClass& keyword);
/// The level that "At 50", "At Full" and their like give a whole cue or look; nothing for other keywords.
std::optional<std::int32_t> ReadItemLevel(const TokenLineClass& keyword);
/// The handles of the selected fixtures, as a range list.
RowTableClass GetSelectedFixtureHandles(Handle buffer);

/// Of several keywords for cues and looks, the first one with numbers keeps them.
void DropLaterNumbers(CmdLineClass& line);

/// The items of a list whose numbers lie in a range, in their order. Costs what it finds, however wide the range is.
template <class Item>
std::vector<Item*> FindItems(const RunItemListOf<Item>& list, const TokenLineClass::Range& range) {
    std::vector<Item*> items;
    for (int position = list.FindIndexOrInsertPos(range.first); position >= 0; ++position) {
        Item* const item = list.GetItem(position);
        if (item == nullptr || item->number > range.last) break;
        items.push_back(item);
    }
    return items;
}
/// The same for several ranges, one after the other; each item comes once.
std::vector<CueClass*> FindCues(const CueListClass& list, const ItemRanges& ranges);
/// For a question about them.
std::vector<Handle> FindCueHandles(const CueListClass& list, const ItemRanges& ranges);
/// Only whole numbers can be typed for looks.
std::vector<LookClass*> FindLooks(const LookPageClass& page, const ItemRanges& ranges);
/// The first whole number up to the last one that no look of the page has, in thousandths.
std::optional<int> FindFreeLookNumber(const LookPageClass& page, int last);

// --- Recording ---

/// The whole numbers of the ranges, ascending.
std::vector<int> CollectWholeNumbers(const ItemRanges& ranges);
/// "Delta" takes what was changed, all others what shows.
RecordFrom SourceOf(RecordMode mode);
/// None for the modes that take all of it.
RecordMode PartOf(RecordMode mode);

// --- Answers ---

/// What messages say of a cue or look.
MessageLogClass::Item DescribeItem(const RunItemClass& item);
/// Posts "<prefix>5 Sunrise, Act 1".
void PostAboutItem(SessionClass& session, const QString& prefix, const RunItemClass& item, const QString& suffix = {});
/// The line says why it does nothing, and is done with.
void Refuse(CmdLineClass& line, const QString& reason);
inline constexpr char lockedText[] = " >> LOCKED <<";
inline constexpr char notThereText[] = " >> NO SUCH ITEM <<";
/// The same with the reason why nothing was recorded; false when it was.
bool RefuseUnlessStored(CmdLineClass& line, const RecordResult& result);
/// When the list can't be edited, or there is none, the line says so and is done with.
bool RefuseIfLocked(CmdLineClass& line, const CueListClass* list);
/// The same for one of the console's own pages.
bool RefuseIfLocked(CmdLineClass& line, const LookPageClass& page);
/// The same when recording into the ranges would make more than a thousand new cues or looks. That is a slip of the
/// finger, which would hold the stage still for seconds and can't be undone for cues.
bool RefuseIfTooMany(CmdLineClass& line, const ItemRanges& ranges, std::size_t existing);
