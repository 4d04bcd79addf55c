/*
 * Takes the keys typed behind a keyword that expects a level, a time or a range of them. Type
 * offers each key to ChangeMeaning, which may swap the keyword, then to TypeNumber; what is left
 * is a separator or goes to AddAction. Before a separator is added, Complete folds the number
 * typed so far. The parser itself changes nothing of its own: what has been typed is read from the
 * tokens of the line, with the keyword as token 0. A result of false means that the key wasn't
 * taken.
 */
#include <algorithm>

#include "programming/SessionClass.h"
#include "programming/line/CmdLineClass.h"
#include "programming/line/NumberTyping.h"
#include "programming/line/TimedKeywords.h"
#include "programming/line/ValueParsers.h"

namespace {
constexpr std::int32_t valueLimit = 100000000;  ///< of levels and times, in thousandths

/// A key right behind a keyword that gives it another meaning.
constexpr struct {
    // Both the keyword and the key have to match. The text replaces that of the keyword entirely,
    // so it carries its own "~~" where the selection is meant.
    TokenId from;
    Key key;
    TokenId to;
    const char* text;
} meanings[] = {
    {TokenId::At, Key::Minus, TokenId::Down, " Down "},
    {TokenId::At, Key::Plus, TokenId::Up, " Up "},
    {TokenId::At, Key::Point, TokenId::AtDecimal, " At Decimal "},
    {TokenId::At, Key::Proportional, TokenId::AtProportional, " Proportional "},
    {TokenId::SelectionAt, Key::Minus, TokenId::SelectionDown, "~~ Down "},
    {TokenId::SelectionAt, Key::Plus, TokenId::SelectionUp, "~~ Up "},
    {TokenId::SelectionAt, Key::Point, TokenId::SelectionAtDecimal, "~~ At Decimal "},
    {TokenId::SelectionAt, Key::Proportional, TokenId::SelectionAtProportional, "~~ At Proportional "},
    {TokenId::CaptureAt, Key::Point, TokenId::CaptureAtDecimal, "Capture at Decimal "},
};

/// What can be done to the values in place of giving them a level.
constexpr struct Action {
    // The struct has a name because the searches below use &Action::key as their projection.
    Key key;
    TokenId token;
    const char* text;
} actions[] = {
    {Key::Home, TokenId::Home, " Home"},
    {Key::ForceDelta, TokenId::ForceDelta, " Force Delta"},
    {Key::Knockout, TokenId::Knockout, " Knockout"},
    {Key::Park, TokenId::Park, " Park"},
    {Key::Unpark, TokenId::Unpark, " UnPark"},
    {Key::RemoveDelta, TokenId::RemoveDelta, " Clear Delta"},
    {Key::CopyFrom, TokenId::CopyFrom, " Copy From "},
};

/// The keywords that these may follow: "At", and those for the values of one attribute, a family or all.
bool TakesActions(TokenId keyword) {
    constexpr TokenId single[] = {TokenId::At,
                                  TokenId::SelectionAt,
                                  TokenId::AttributeValue,
                                  TokenId::SelectionValue,
                                  TokenId::AllAttributes,
                                  TokenId::SelectionAllAttributes};
    // Depends on the order of the token ids: whatever lies between these two counts as a family
    // keyword and takes actions.
    const bool isFamily = keyword >= TokenId::Position && keyword <= TokenId::SelectionSpecial;
    return isFamily || std::ranges::find(single, keyword) != std::end(single);
}

/// In cue and look commands "At" gives a whole item its level, which is never relative.
bool IsOfItem(const TokenLineClass& line) {
    const TokenId command = line.owner().GetFirstTokenId();
    return command == TokenId::Cue || command == TokenId::Look;
}

/// Puts another keyword in the place of the line's own, which keeps its values.
bool ReplaceKeyword(TokenLineClass& line, TokenId id, const QString& text) {
    // The values are copied from the old token, so a park group, for example, survives the change.
    // Returns true so that callers can pass it on as "key taken".
    line.SetToken(0, {id, text, line.tokens()[0].values});
    return true;
}

// Has to run before numbers are parsed: a point right behind "At" selects the decimal form and
// isn't the start of a fraction.
bool ChangeMeaning(TokenLineClass& line, Key key) {
    // As soon as anything follows the keyword, these keys belong to what is being typed and no
    // longer to the keyword.
    if (line.GetTokenCount() == 1 && !IsOfItem(line)) {
        for (const auto& [from, change, to, text] : meanings) {
            if (line.GetTokenId(0) == from && key == change) return ReplaceKeyword(line, to, text);
        }
        if (line.GetTokenId(0) == TokenId::Park && key == Key::Point) {
            // The group is stored from 1, so 2 gives 'A' + 2 - 1, which is B.
            const QChar group('A' + line.GetTokenValue(0) - 1);
            return ReplaceKeyword(line, TokenId::ParkAtDecimal, QString(" Park in Group %1 At Decimal ").arg(group));
        }
    }
    // Unlike the changes above, this one doesn't ask for a bare keyword: a timed keyword can still
    // become relative or proportional after its number.
    if (key != Key::Plus && key != Key::Proportional) return false;
    const TimedKeyword* const keyword = FindTimedKeyword(line.GetTokenId(0));
    if (keyword == nullptr) return false;
    const bool isPlus = key == Key::Plus;
    return ReplaceKeyword(line, isPlus ? keyword->relative : keyword->proportional,
                          line.tokens()[0].text + (isPlus ? "Relative " : " Proportional "));
}

/// Whatever takes the place of a number.
bool AddAction(TokenLineClass& line, const KeyStroke& stroke) {
    const Key key = stroke.key;
    const TokenId keyword = line.GetTokenId(0);
    const bool isAt = keyword == TokenId::At || keyword == TokenId::SelectionAt;
    // Park behind a number parks at that level. It must be tested before the count below, which
    // turns away any line that has more than its keyword.
    if (key == Key::Park && isAt && line.GetTokenId(-1) == TokenId::Digit) {
        const QString selection = keyword == TokenId::SelectionAt ? "~~" : "";
        return ReplaceKeyword(line, TokenId::ParkAtLevel, selection + " Park Intensity At ");
    }
    if (line.GetTokenCount() != 1) return false;
    if (key == Key::Protected && (isAt || keyword == TokenId::AttributeValue || keyword == TokenId::SelectionValue)) {
        // Nothing can follow this word, so the line stops taking keys.
        line.isActive = false;
        return AppendWord(line, TokenId::Protected, " Protected");
    }
    if (key == Key::CueTime) {
        const TimedKeyword* const timed = FindTimedKeyword(line.GetTokenId(0));
        // Only a keyword that sets a time can take the time of the cue; timed keywords for other
        // values refuse the key.
        if (timed == nullptr || !timed->isTime) return false;
        line.isActive = false;
        return AppendWord(line, TokenId::CueTime, "Cue Time");
    }
    if (!TakesActions(keyword)) return false;
    if (key == Key::AssignPart) {
        const std::int32_t part = stroke.value;  // 1 is A
        // Only A to Z exist; a part of 3 gives " Part C ".
        if (part < 1 || part > 26) return false;
        line.AppendToken({TokenId::AssignPart, QString(" Part %1 ").arg(QChar('A' - 1 + part)), {part, -1, -1, -1}});
        return true;
    }
    const auto* const action = std::ranges::find(actions, key, &Action::key);
    // The end is tested first, as a key that isn't in the table has no action to read.
    return action != std::end(actions) && AppendWord(line, action->token, action->text);
}

/// The part of the line that is being typed, up to the word that began it, holds a range already.
bool HasRange(const TokenLineClass& line) {
    // Runs backwards from the last token and stops before token 0, the keyword: with four tokens
    // it looks at 3, 2 and 1.
    for (int i = line.GetTokenCount(); i-- > 1;) {
        const TokenId id = line.GetTokenId(i);
        if (id == TokenId::To) return true;
        // These words begin a new part, so a range in the level doesn't prevent another one in the
        // time.
        if (id == TokenId::Split || id == TokenId::InTime) return false;
    }
    return false;
}
}  // namespace

// Tells, without changing the line, whether the key is an action right behind a keyword other than
// "At". The part key is tested separately because it isn't in the table of actions.
bool PV_ValueTimeRangeClass::IsForNamedValues(const TokenLineClass& line, Key key) const {
    const TokenId keyword = line.GetTokenId(0);
    const bool isAction = key == Key::AssignPart || std::ranges::find(actions, key, &Action::key) != std::end(actions);
    return isAction && line.GetTokenCount() == 1 && keyword != TokenId::At && TakesActions(keyword);
}

bool PV_ValueTimeRangeClass::Type(TokenLineClass& line, const KeyStroke& stroke) const {
    CmdLineClass& commandLine = line.owner();
    // With shift held, the point counts as the proportional key from here on, so "At" turns
    // proportional and not decimal.
    const Key key = stroke.key == Key::Point && commandLine.session().isShiftHeld ? Key::Proportional : stroke.key;
    // Also true for a parser that takes no time: its numbers have the time form from the start, a
    // split is allowed at once and "In Time" is refused.
    const bool hasTime = !takesTime || line.HasToken(TokenId::InTime);
    if (ChangeMeaning(line, key) || TypeNumber(line, key, hasTime ? NumberForm::Time : NumberForm::Fraction))
        return true;

    const TokenId last = line.GetTokenId(-1);
    const bool hasOnlyKeyword = line.GetTokenCount() == 1;
    switch (key) {
        case Key::At:
            if (line.GetTokenId(0) == TokenId::SelectionAt) {  // begins the command anew
                // The line belongs to the command line that is cleared here, so nothing may use it
                // after this; the key is then handled as the first of a new command.
                commandLine.Clear();
                commandLine.HandleKey(key);
                return true;
            }
            // A second "At" is accepted without effect behind these two and refused behind other
            // bare keywords. After a level it goes on to the next case and begins the time.
            if (hasOnlyKeyword) return last == TokenId::At || last == TokenId::CaptureAt;
            [[fallthrough]];
        case Key::InTime:
            if (hasTime) return false;
            Complete(line);
            return AppendWord(line, TokenId::InTime, " In Time ");
        case Key::Thru:
            if (!hasTime || line.HasToken(TokenId::Split)) return false;
            Complete(line);
            return AppendWord(line, TokenId::Split, " / ");
        case Key::Minus:
            if (IsOfItem(line)) return false;
            // At the start of a part the key is a sign, later it makes a range. For an attribute
            // value, the keys - 5 - - 3 give "-5 to -3".
            if (hasOnlyKeyword || last == TokenId::To || last == TokenId::Split) {
                return AppendWord(line, TokenId::Minus, "-");
            }
            if (HasRange(line)) return false;
            Complete(line);
            // Without a number there is nothing to range from, so a minus right behind "In Time"
            // is refused.
            return EndsInNumber(line) && AppendWord(line, TokenId::To, " to ");
        default:
            return AddAction(line, stroke);
    }
}

// The limits are the same on both sides of zero because a number may begin with a minus.
void PV_ValueTimeRangeClass::Complete(TokenLineClass& line) const { line.FoldThousandths(-valueLimit, valueLimit); }
