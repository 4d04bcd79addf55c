/*
 * Decides key by key what may be typed behind a keyword, and turns finished input into number or
 * text tokens. Each Type answers whether it took the key; the parsers for numbers try it as part
 * of a number and then as a word between numbers. Such a word first folds the open number through
 * Complete, and a further digit unfolds a single number again through ReopenNumber. What has been
 * typed so far is kept in the line, not in the parser.
 */
#include "programming/line/ValueParsers.h"

#include "programming/SessionClass.h"
#include "programming/line/NumberTyping.h"

namespace {
// Stands for 100000.000 as the operator types it.
constexpr std::int32_t valueLimit = 100000000;  ///< of cue numbers, levels and times in thousandths

bool CanNumberBegin(const TokenLineClass& line) {
    switch (line.GetTokenId(-1)) {
        case TokenId::Fixture:
        case TokenId::Group:
        case TokenId::RecallLook:
        case TokenId::Minus:
        case TokenId::Thru:
        case TokenId::ThruOn:
        case TokenId::Plus:
        case TokenId::To:
        case TokenId::Split:
        case TokenId::InTime:
        case TokenId::CopyFrom:
            return true;
        default:
            // Right behind the keyword a number can begin, whatever the keyword's id is.
            return line.GetTokenCount() == 1;
    }
}

bool IsBeingTyped(TokenId id) { return id == TokenId::Digit || id == TokenId::Point || id == TokenId::Minutes; }

void AppendDigit(TokenLineClass& line, int digit) {
    line.AppendToken({TokenId::Digit, QString::number(digit), {digit, -1, -1, -1}});
}

bool HasPoint(const TokenLineClass& line) {
    // Ends at the start of the line at the latest, where GetTokenId gives None. In 1:30 it stops
    // at the colon, so a point can still follow the 30.
    int position = -1;
    while (line.GetTokenId(position) == TokenId::Digit) --position;
    return line.GetTokenId(position) == TokenId::Point;
}

/// A complete number can be typed on, as the line shows it.
void ReopenNumber(TokenLineClass& line) {
    // A copy, since the token is removed before its text is read.
    const TokenClass number = line.tokens().back();
    // Ranges and negative numbers stay folded, as do tokens without a value, which hold -1.
    // TypeNumber then finds no open number and refuses the digit.
    if (number.values[0] < 0 || number.values[0] != number.values[1]) return;
    line.RemoveLastToken();
    // Output 5 shows as 1.5(5), so it is reopened as 1.5, and a 2 typed next makes 1.52, which is
    // output 52.
    for (const QChar character : number.text.section('(', 0, 0)) {  // the place of an output follows in brackets
        if (character.isDigit()) AppendDigit(line, character.digitValue());
        if (character == '.') AppendWord(line, TokenId::Point, ".");
        if (character == ':') AppendWord(line, TokenId::Minutes, ":");
    }
}

/// Thru, plus or minus behind a number, where the list takes them.
template <class Parser>
bool TypeListWord(const Parser& parser, const ListWords& words, TokenLineClass& line, Key key, const char* thru) {
    const bool isThru = key == Key::Thru && words.thru;
    const bool isPlus = key == Key::Plus && words.plus;
    const bool isMinus = key == Key::Minus && words.minus;
    if (!isThru && !isPlus && !isMinus) return false;
    // Folding comes first, as EndsInNumber is false while digits are open. Behind the bare keyword
    // or another word nothing is folded, and the key is refused.
    parser.Complete(line);
    if (!EndsInNumber(line)) return false;
    if (isThru) return AppendWord(line, TokenId::Thru, thru);
    return isPlus ? AppendWord(line, TokenId::Plus, " + ") : AppendWord(line, TokenId::Minus, " - ");
}

QString OutputRangeText(std::int32_t first, std::int32_t last, TokenId) {
    return FormatOutputAddress(first) + " thru " + FormatOutputAddress(last);
}
QString ItemRangeText(std::int32_t first, std::int32_t last, TokenId) {
    return QString("%1 thru %2").arg(first).arg(last);
}
QString PatternText(std::int32_t first, std::int32_t last, TokenId) {
    // MergeRanges keeps the typed order: first 3 and last 7 show as "3 every 7", first 7 and last
    // 3 as "-3 every 7".
    return last < first ? QString("-%1 every %2").arg(last).arg(first) : QString("%1 every %2").arg(first).arg(last);
}

/// The character that a key of the keyboard or keypad types; null for other keys.
QChar CharacterOf(Key key) {
    if (const int digit = DigitOf(key); digit >= 0) return QChar('0' + digit);
    // The row has 95 characters, from the blank to "~". An index of -1 would give 31, which is
    // below the blank and so becomes null.
    const int character = IndexInRow(key, Key::FirstCharacter, '~' - ' ' + 1) + ' ';
    return character < ' ' || character == '@' || character == '`' ? QChar() : QChar(character);
}
}  // namespace

// --- Typing numbers ---

bool EndsInNumber(const TokenLineClass& line) { return !CanNumberBegin(line) && !IsBeingTyped(line.GetTokenId(-1)); }

bool AppendWord(TokenLineClass& line, TokenId id, const QString& text) {
    line.AppendToken({id, text});
    return true;
}

bool TypeNumber(TokenLineClass& line, Key key, NumberForm form) {
    const int digit = DigitOf(key);
    const bool takesPoint = form != NumberForm::Whole;
    // A point behind a whole number is refused and remembered, so that typing 12.5 leaves 12 and
    // not 125. Digits stay refused until a key that is neither digit nor point clears the mark.
    line.isPointRefused =
        !takesPoint && (key == Key::Point ? !CanNumberBegin(line) : digit >= 0 && line.isPointRefused);
    // Other keys leave here before the number is reopened, so they find it as it was.
    if (line.isPointRefused || (digit < 0 && (key != Key::Point || !takesPoint))) return false;
    if (EndsInNumber(line)) ReopenNumber(line);
    // Read only after the reopening, which changes the last token.
    const TokenId last = line.GetTokenId(-1);
    if (digit >= 0) {
        if (!CanNumberBegin(line) && !IsBeingTyped(last)) return false;
        AppendDigit(line, digit);
        return true;
    }
    // The second point must come directly behind the first: "1.." becomes "1:", while the last
    // point of "1.5." is refused below.
    if (form == NumberForm::Time && last == TokenId::Point) {
        line.SetToken(line.GetTokenCount() - 1, {TokenId::Minutes, ":"});
        return true;
    }
    // A point may begin a number, as in .5, but not follow a colon or another point in the same
    // number.
    const bool fits = CanNumberBegin(line) || (last == TokenId::Digit && !HasPoint(line));
    return fits && AppendWord(line, TokenId::Point, ".");
}

// --- The parsers ---

bool PV_OutputClass::Type(TokenLineClass& line, const KeyStroke& stroke) const {
    return TypeNumber(line, stroke.key, NumberForm::Fraction) || TypeListWord(*this, words, line, stroke.key, " thru ");
}

void PV_OutputClass::Complete(TokenLineClass& line) const {
    // Folding comes first, because MergeRanges joins only complete Number tokens.
    line.FoldOutputAddress(takesUniverses);
    line.MergeRanges(TokenId::Number, OutputRangeText);
}

bool PV_ItemSelectionClass::Type(TokenLineClass& line, const KeyStroke& stroke) const {
    // A pattern changes only the text shown; the token between the numbers is Thru in both cases.
    return TypeNumber(line, stroke.key, NumberForm::Whole) ||
           TypeListWord(*this, words, line, stroke.key, isPattern ? " every " : " thru ");
}

void PV_ItemSelectionClass::Complete(TokenLineClass& line) const {
    line.FoldDigits(TokenId::Item);
    line.MergeRanges(TokenId::Item, isPattern ? PatternText : ItemRangeText);
}

bool PV_LookClass::Type(TokenLineClass& line, const KeyStroke& stroke) const {
    return TypeNumber(line, stroke.key, NumberForm::Whole) ||
           TypeListWord(*this, {.thru = true, .plus = true}, line, stroke.key, " Thru ");
}

// Nothing is merged here: 5 Thru 8 stays three tokens, which CollectRanges reads as one range.
void PV_LookClass::Complete(TokenLineClass& line) const { line.FoldDigits(TokenId::Look); }

bool PV_CueClass::Type(TokenLineClass& line, const KeyStroke& stroke) const {
    return TypeNumber(line, stroke.key, NumberForm::Fraction) || TypeListWord(*this, words, line, stroke.key, " Thru ");
}

// Cue 2.5 becomes 2500; the lower limit of 0 keeps cue numbers from being negative.
void PV_CueClass::Complete(TokenLineClass& line) const { line.FoldThousandths(0, valueLimit); }

bool PV_ValueOrTimeRangeClass::Type(TokenLineClass& line, const KeyStroke& stroke) const {
    // With Shift held, a point is not taken for the number, and no later branch accepts it either.
    const bool isShifted = stroke.key == Key::Point && line.owner().session().isShiftHeld;
    if (!isShifted && TypeNumber(line, stroke.key, isTime ? NumberForm::Time : NumberForm::Fraction)) return true;
    if (stroke.key == Key::Minus) {
        // This is a sign, not a word of a list, so it fits only where a value begins. Behind the
        // slash of a time it is refused.
        const bool canBegin = line.GetTokenCount() == 1 || line.GetTokenId(-1) == TokenId::Thru;
        return canBegin && AppendWord(line, TokenId::Minus, "-");
    }
    // A line takes one split or thru. No number is needed before it: a slash and then 3 give only
    // the second time in ReadTimeAndDelayTokens.
    if (stroke.key != Key::Thru || !takesThru || line.HasToken(TokenId::Split) || line.HasToken(TokenId::Thru))
        return false;
    // Later folds reach only the run at the end, so the first value must be folded before the word
    // goes behind it.
    Complete(line);
    return isTime ? AppendWord(line, TokenId::Split, " / ") : AppendWord(line, TokenId::Thru, " Thru ");
}

void PV_ValueOrTimeRangeClass::Complete(TokenLineClass& line) const { line.FoldThousandths(-valueLimit, valueLimit); }

bool PV_DottedAttributeClass::Type(TokenLineClass& line, const KeyStroke& stroke) const {
    // In 3.2 the point and the 2 are refused, which leaves 3 and not 32.
    return TypeNumber(line, stroke.key, NumberForm::Whole);
}

void PV_DottedAttributeClass::Complete(TokenLineClass& line) const { line.FoldDigits(TokenId::AttributeNumber); }

bool PV_StringValueClass::Type(TokenLineClass& line, const KeyStroke& stroke) const {
    if (stroke.key == Key::PaletteMatch) {
        return !line.HasToken(TokenId::PaletteMatch) && AppendWord(line, TokenId::PaletteMatch, "Palette Match ");
    }
    const QChar character = CharacterOf(stroke.key);
    if (character.isNull()) return false;
    // A typed character takes the place of a match word that stands last.
    if (line.GetTokenId(-1) == TokenId::PaletteMatch) line.RemoveLastToken();
    // The character is kept twice: the shown text passes through the owner's FillInSelection,
    // while typedText stays as typed for FoldCharacters.
    line.AppendToken({TokenId::Character, character, {character.unicode(), -1, -1, -1}, character});
    return true;
}

// Meant for the end of typing, since a second call finds no characters and adds another, empty
// text.
void PV_StringValueClass::Complete(TokenLineClass& line) const { line.FoldCharacters(); }
