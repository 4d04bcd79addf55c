#pragma once

#include <QString>
#include <array>
#include <cstdint>
#include <initializer_list>
#include <optional>
#include <vector>

#include "core/EngineClock.h"
#include "core/Handle.h"
#include "programming/line/TokenId.h"

class CmdLineClass;
struct KeywordEntry;

/// One piece of what was typed.
struct TokenClass {
    TokenId id = TokenId::None;
    QString text;  ///< as the line shows it, with its own blanks; "~~" stands for the selected fixtures
    std::array<std::int32_t, 4> values{-1, -1, -1, -1};  ///< what they mean depends on the id
    QString typedText = {};                              ///< of characters and texts
};

/// The session's last recording, and the cue that is on stage. While neither changes, an undo gives the programmer back
/// all that was recorded.
struct LastRecording {
    std::optional<EngineTime> time;
    Handle cueOnStage;
    friend bool operator==(const LastRecording&, const LastRecording&) = default;
};

/// A command whose key has just ended a line, as Enter does, or as in "Cue 2 Goto".
struct EndedCommand {
    const KeywordEntry* keyword = nullptr;
    EngineTime time;
    bool isAfterPause = false;                 ///< the key
    std::optional<LastRecording> update = {};  ///< that it has made, also by the screen
};

/// A keyword of the command line with what was typed for it. Every key of a number is a token of its own, until the
/// number is complete and they are folded into one.
class TokenLineClass {
  public:
    TokenLineClass(CmdLineClass& owner, const KeywordEntry& keyword, TokenClass first);

    CmdLineClass& owner() const { return *owner_; }
    void MoveTo(CmdLineClass& owner) { owner_ = &owner; }
    const std::vector<TokenClass>& tokens() const { return tokens_; }
    int GetTokenCount() const { return static_cast<int>(tokens_.size()); }
    /// A position below 0 counts from the end. None outside the line.
    TokenId GetTokenId(int position) const;
    /// 0 for what isn't there.
    std::int32_t GetTokenValue(int position, std::size_t value = 0) const;
    bool HasToken(TokenId id) const;

    void AppendToken(TokenClass token) { InsertToken(GetTokenCount(), std::move(token)); }
    void InsertToken(int position, TokenClass token);
    void SetToken(int position, TokenClass token);
    void SetText(int position, const QString& text) { tokens_[static_cast<std::size_t>(position)].text = text; }
    void RemoveToken(int position) { tokens_.erase(tokens_.begin() + position); }
    void RemoveLastToken() { tokens_.pop_back(); }

    // --- Folding. Digits without end stop counting before a number could wrap round. ---

    void FoldDigits(TokenId id);
    /// "3.25" is a universe and its slot. A whole number counts all slots, or is a universe.
    void FoldOutputAddress(bool isUniverse = false);
    /// "2.5", "-3" or "1:30" become thousandths.
    void FoldThousandths(std::int32_t least, std::int32_t greatest);
    void FoldCharacters();

    // --- Ranges ---

    /// Makes one token of two numbers and the word between them, everywhere on the line.
    void MergeRanges(TokenId numberId, QString (*makeText)(std::int32_t first, std::int32_t last, TokenId word));

    struct Range {
        std::int32_t first;
        std::int32_t last;
        friend bool operator==(const Range&, const Range&) = default;
    };
    /// The numbers behind the keyword, the smaller of a range first: "5 thru 2 + 7" gives 2 to 5 and 7 to 7.
    std::vector<Range> CollectRanges(TokenId numberId) const;

    struct Times {
        std::optional<std::int32_t> first;
        std::optional<std::int32_t> second;
    };
    /// A time alone is the second, in "2 / 3" both are there, and "2 /" is the first.
    Times ReadTimeAndDelayTokens() const;

    const KeywordEntry& keyword;
    Handle cueList;               ///< that the operator worked with when he typed the keyword
    QString playlist;             ///< that the command is for, where another could be meant; of the first keyword
    bool isActive;                ///< still takes keys for its value
    bool isSingleDigit = false;   ///< the value was typed as one digit: 5 may mean 50 %
    bool isPointRefused = false;  ///< the digits behind it would change the whole number
    /// The value ended with the next keyword, not with Enter.
    bool isFollowedByCommand = false;
    /// Only the number was typed, and the command takes it for a cue's or look's.
    bool isImplied = false;
    EndedCommand before;  ///< where a cue was begun here right behind one

  private:
    /// The first of the tokens at the end that are all of these.
    std::size_t RunStart(std::initializer_list<TokenId> ids) const;
    /// The tokens from a position on become one.
    void Fold(std::size_t from, TokenClass token);

    CmdLineClass* owner_;
    std::vector<TokenClass> tokens_;
};

/// An output's universe and slot, and its number among all: "3.25(1049)".
QString FormatOutputAddress(std::int32_t output);
