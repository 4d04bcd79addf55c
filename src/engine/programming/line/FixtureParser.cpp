/*
 * Turns the keys typed behind a fixture keyword into a list of tokens and, where the keyword
 * selects, into a selection of fixtures. Type() takes one key at a time: digits are appended as
 * they come, while words such as "thru" or "+" first call Complete(), which folds the digits into
 * a number and goes on to Evaluate(). That merges ranges and rebuilds the selection from the
 * fixtures saved before the command and the whole list, so it can run again whenever the tokens
 * change. Groups and looks share the list and stand for the fixtures stored in them.
 */
#include <algorithm>

#include "playback/looks/LookPageClass.h"
#include "programming/SessionClass.h"
#include "programming/line/CmdLineClass.h"
#include "programming/line/NumberTyping.h"
#include "programming/line/ValueParsers.h"
#include "values/FixtureSelection.h"

namespace {
/// What the number at the end of the list stands for, by the keyword before it.
TokenId NumberKind(const TokenLineClass& line) {
    // Searched from the end, so the nearest keyword decides. In "Group 2 + 7" a Fixture token
    // without text stands behind the plus, put there by Type(), and makes the 7 a fixture.
    for (int position = line.GetTokenCount(); position-- > 0;) {
        const TokenId id = line.GetTokenId(position);
        if (id == TokenId::Fixture) break;
        if (id == TokenId::Group) return TokenId::GroupNumber;
        if (id == TokenId::RecallLook) return TokenId::Look;
    }
    return TokenId::Number;
}

QString RangeText(std::int32_t first, std::int32_t last, TokenId word) {
    return QString::number(first) + (word == TokenId::ThruOn ? " thru on " : " thru ") + QString::number(last);
}

/// For the operator, beside the line: without a number while that is being typed.
void TellOfLook(SessionClass& session, const LookPageClass& page, TokenId kind, const QString& number = "") {
    CommandFeedback& feedback = session.GetProgrammer().feedback;
    feedback.heading = QString("---%1%2---").arg(kind == TokenId::GroupNumber ? "Group" : "Look", number);
    feedback.summary = "Page: " + page.name + " [ " + FormatFamilyFlags(page.filter) + " ]";
    feedback.target.clear();
}

/// The page whose looks the keyword calls: the one that it names, or the operator's.
const LookPageClass* PageOfKeyword(const SessionClass& session, const TokenClass& keyword) {
    // ChoosePage() puts the page's handle into the fourth value; zero or less means that none was
    // named. The result can be null, and callers have to test for it.
    const std::int32_t page = keyword.values[3];
    return page > 0 ? PtrMapClass::Find(lookPagePool, Handle(static_cast<std::uint32_t>(page))) : session.GetLookPage();
}

/// The page of the looks whose keyword stands last on the line, as a surface names it with its key.
bool ChoosePage(TokenLineClass& line, Handle handle) {
    const LookPageClass* const page = PtrMapClass::Find(lookPagePool, handle);
    int position = line.GetTokenCount() - 1;
    while (position >= 0 && line.GetTokenId(position) != TokenId::RecallLook) --position;
    // Checked before the line is touched: without the page or a Look keyword nothing changes, and
    // the key counts as refused.
    if (page == nullptr || position < 0) return false;
    line.SetToken(position,
                  {TokenId::RecallLook, page->name + ": Look ", {-1, -1, -1, static_cast<int>(handle.value())}});
    TellOfLook(line.owner().session(), *page, TokenId::Look);
    return true;
}

/// Types a list anew that stands on the line as one piece, such as "<1+3/5>".
bool RetypeSelection(TokenLineClass& line) {
    if (line.GetTokenId(0) != TokenId::Selection) return false;
    CmdLineClass& commandLine = line.owner();
    // Copied before Clear() empties the command line that this line belongs to; from then on just
    // the copy and commandLine are used.
    const QString text = line.tokens()[0].text;
    commandLine.session().isShiftHeld = false;
    commandLine.Clear();
    // "<1+3/5>" becomes 1, Plus, 3, Thru, 5; the angle brackets match nothing and drop out.
    for (const QChar character : text) {
        if (character.isDigit()) commandLine.HandleKey(Key::Digit0 + character.digitValue());
        if (character == '+') commandLine.HandleKey(Key::Plus);
        if (character == '-') commandLine.HandleKey(Key::Minus);
        if (character == '/') commandLine.HandleKey(Key::Thru);
    }
    commandLine.HandleKey(Key::FinishValue);
    return true;
}

// --- Selecting while the list is typed ---

/// Numbers of the list, which add their fixtures to the selection or take them out.
struct ListPart {
    // Both ends belong to the part, so a single number has to come with first and last equal.
    std::int32_t first;
    std::int32_t last;
    bool isAdding;
};

void SelectFixtures(SelectionDraft& draft, const ListPart& part, bool onlyLit) {
    const auto first = static_cast<std::uint32_t>(part.first);
    const auto last = static_cast<std::uint32_t>(part.last);
    // onlyLit matters just for adding; fixtures are taken out whether they are lit or not.
    part.isAdding ? draft.Add(first, last, onlyLit) : draft.Remove(first, last);
}

/// Looks stand for their fixtures. Where a command follows the list, they also give those their values.
void SelectLooks(SelectionDraft& draft, const ListPart& part, const LookPageClass& page, bool givesValues) {
    for (int position = 0; position < page.GetItemCount(); ++position) {
        const LookClass* const look = page.GetItem(position);
        // Looks are numbered in thousandths: a part from 3 to 5 takes 3000, 4000 and 5000, but not
        // 4500, since fractions are left out. Empty places of the page are skipped.
        const bool isMeant = look != nullptr && look->number % 1000 == 0 && look->number / 1000 >= part.first &&
                             look->number / 1000 <= part.last;
        // isMeant is tested first, which keeps a null look from being read.
        for (int row = 0; isMeant && row < look->fixtures.RowCount(); ++row) {
            const std::uint32_t fixture = look->fixtures.KeyAt(row);
            const Handle values = givesValues ? look->handle : Handle();
            part.isAdding ? draft.Add(fixture, fixture, false, values) : draft.Remove(fixture, fixture);
        }
    }
}

/// Selects what the list says so far, beside what was selected before the command.
void SelectTyped(const TokenLineClass& line) {
    SessionClass& session = line.owner().session();
    ProgrammerBlock& programmer = session.GetProgrammer();
    SelectionDraft draft(session.state.GetOutputBuffer());
    // Starting from the saved fixtures each time, a part that was taken off the line leaves no
    // trace in the selection.
    for (const Handle fixture : programmer.savedSelection) draft.Add(fixture.fixtureNumber(), fixture.fixtureNumber());

    const std::vector<TokenClass>& tokens = line.tokens();
    const LookPageClass* lookPage = session.GetLookPage();
    // Holds until the next plus or minus: "1 thru 10 - 3 + 12" adds 1 to 10, takes out 3 and adds
    // 12. A list that begins with a minus takes fixtures out of the saved ones.
    bool isAdding = true;
    for (std::size_t i = 0; i < tokens.size(); ++i) {
        const TokenClass& token = tokens[i];
        ListPart part{token.values[0], token.values[1], isAdding};
        if (token.id == TokenId::Plus || token.id == TokenId::Minus) {
            isAdding = token.id == TokenId::Plus;
        } else if (token.id == TokenId::RecallLook && token.values[3] > 0) {
            // The page stays in force for the looks behind it until another keyword names one.
            lookPage = PageOfKeyword(session, token);
        } else if (token.id == TokenId::Number) {
            SelectFixtures(draft, part, token.values[2] == 1);
        } else if (token.id == TokenId::GroupNumber || token.id == TokenId::Look) {
            // Evaluate() merges ranges of fixtures alone, so those of groups and looks are read
            // here: for "Group 2 thru 5" the end becomes 5, and i moves on to that token so that
            // it isn't taken as a part of its own. While the end is missing, the 2 stands alone.
            if (i + 2 < tokens.size() && tokens[i + 1].id == TokenId::Thru) part.last = tokens[i += 2].values[1];
            const LookPageClass* const page = token.id == TokenId::Look ? lookPage : GetCurrentLookPage();
            if (page == nullptr) continue;
            // Groups merely select. Looks hand over their values once CompleteValue() has set
            // isFollowedByCommand.
            SelectLooks(draft, part, *page, line.isFollowedByCommand && token.id == TokenId::Look);
            TellOfLook(session, *page, token.id, " " + QString::number(token.values[0]));
        }
    }
    draft.Apply();
}
}  // namespace

// Returns whether the key was understood; on false, TypeKey() goes on to try other meanings.
bool PV_FixtureClass::Type(TokenLineClass& line, const KeyStroke& stroke) const {
    switch (stroke.key) {
        case Key::Enter:  // with Shift
            return RetypeSelection(line);
        case Key::LookPage:
            return ChoosePage(line, stroke.handle());
        case Key::Thru:
            return words.thru && TypeWord(line, TokenId::Thru, " thru ");
        case Key::ThruOn:
            return words.thru && TypeWord(line, TokenId::ThruOn, " thru on ");
        case Key::Plus:
            return words.plus && TypeWord(line, TokenId::Plus, " + ");
        case Key::Minus:
            return words.minus && TypeWord(line, TokenId::Minus, " - ");
        case Key::Look:
            if (takesLooks) TypeLooks(line, TokenId::RecallLook, "Look ");
            return takesLooks;  // twice it says no more
        case Key::Group:
            if (takesLooks) TypeLooks(line, TokenId::Group, "Group ");
            return takesLooks;
        default:
            break;
    }
    const TokenId last = line.GetTokenId(-1);
    if (DigitOf(stroke.key) >= 0 && (last == TokenId::Plus || last == TokenId::Minus) &&
        NumberKind(line) != TokenId::Number) {
        AppendWord(line, TokenId::Fixture, "");  // behind "Group 2 +" a number is a fixture's again
    }
    if (DigitOf(stroke.key) >= 0 && last == TokenId::RecallLook) {
        SessionClass& session = line.owner().session();
        if (const LookPageClass* const page = PageOfKeyword(session, line.tokens().back())) {
            TellOfLook(session, *page, TokenId::Look);
        }
    }
    return TypeNumber(line, stroke.key, NumberForm::Whole);
}

bool PV_FixtureClass::TypeWord(TokenLineClass& line, TokenId word, const char* text) const {
    // Comes first so that the word is put behind a folded number, with the list up to there
    // already evaluated.
    Complete(line);
    // "+ 5" and "- 5" change the selection that is there.
    const bool isFirst = line.GetTokenCount() == 1 && (word == TokenId::Plus || word == TokenId::Minus);
    // Refuses a second word in a row, such as "1 + thru", and a thru with no number before it.
    return (isFirst || EndsInNumber(line)) && AppendWord(line, word, text);
}

void PV_FixtureClass::TypeLooks(TokenLineClass& line, TokenId keyword, const char* text) const {
    Complete(line);
    if (keyword == TokenId::Group && line.GetTokenId(-1) == TokenId::GroupNumber) return;
    // The plus may be left out: "1" and then Group gives "1 + Group ".
    if (EndsInNumber(line)) AppendWord(line, TokenId::Plus, " + ");
    const TokenId last = line.GetTokenId(-1);
    // Behind a thru, or behind a Group or Look that has no number yet, none of these stands last
    // and the line stays as it is.
    const bool fits = last == TokenId::Plus || last == TokenId::Minus || last == TokenId::Fixture;
    if (fits) AppendWord(line, keyword, text);
}

void PV_FixtureClass::Complete(TokenLineClass& line) const {
    if (line.GetTokenId(0) == TokenId::Selection) line.RemoveToken(0);
    line.FoldDigits(NumberKind(line));
    Evaluate(line);
}

void PV_FixtureClass::Evaluate(TokenLineClass& line) const {
    // Has to come before selecting: SelectTyped() knows no thru between fixtures and would take
    // just the two ends of "1 thru 5".
    line.MergeRanges(TokenId::Number, RangeText);
    if (selects) SelectTyped(line);
}
