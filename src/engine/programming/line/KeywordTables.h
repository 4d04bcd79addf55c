#pragma once

#include <optional>
#include <span>

#include "programming/line/TokenLineClass.h"
#include "programming/line/ValueParsers.h"

class SessionClass;

using EnablePredicate = bool (*)(const CmdLineClass& line);
using ExecuteFunction = void (*)(CmdLineClass& line, TokenLineClass* active);

/// One keyword of a command: the key that puts it on the line, and what may follow.
struct KeywordEntry {
    constexpr KeywordEntry(int slot, const char* displayText, Key key, TokenId token, const ValueParser& parser,
                           EnablePredicate isEnabled, bool beginsNewSelection = false)
        : slot(slot),
          displayText(displayText),
          keyCode(key),
          tokenId(token),
          parser(parser),
          isEnabled(isEnabled),
          beginsNewSelection(beginsNewSelection) {}

    bool IsEnabled(const CmdLineClass& line) const { return isEnabled == nullptr || isEnabled(line); }

    int slot;  ///< 1 begins the command; of every other slot a line holds one keyword at most, the last one typed
    const char* displayText;  ///< "~~" stands for the selected fixtures
    Key keyCode;
    TokenId tokenId;
    ValueParser parser;
    EnablePredicate isEnabled;  ///< whether the keyword can be chosen now; null: always
    bool beginsNewSelection;
};

/// A command that can be typed.
struct AvailCmdClass {
    std::span<const KeywordEntry> entries;  ///< in the order in which they are tried; those of slot 1 first
    /// Called after every key while the command is being typed, with the keyword that still takes keys or null. It acts
    /// as soon as the command is complete, and then marks the line as executed.
    ExecuteFunction execute;
    /// A number right behind the command means a cue or a look.
    bool impliesObjectKeyword = false;
    /// Once it is carried out, a key that can begin a command does so, and doesn't go on with this one: Color after
    /// "Record Cue 5" is not meant for cue 5.
    bool yieldsWhenExecuted = false;
};

/// All commands, in the order in which a key looks for the one that it begins.
std::span<const AvailCmdClass> AvailableCommands();

/// The token that stands for a keyword on the line. Some name the attribute, page or group that they are about, which
/// may have come as the value of their key; none while there is nothing to name.
std::optional<TokenClass> MakeKeywordToken(SessionClass& session, const KeywordEntry& keyword, std::int32_t value);
