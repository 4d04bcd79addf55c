#include "show/legacy/LegacyTexts.h"

#include <charconv>

#include "core/Handle.h"
#include "core/NumberText.h"
#include "values/AttributeClass.h"

namespace {
struct Replacement {
    const char* pattern = "";
    const char* text = "";
};
/// Wherever the first pattern stands it is replaced, and so is the next place of each of the others.
struct MacroPass {
    Replacement first;
    Replacement second{};
    Replacement third{};
};

// A text that ends in an apostrophe opens a quoted argument, the name of a cue list or button.
struct Call : Replacement {
    bool takesNameAlone = false;  ///< and refuses what stood behind it
};
constexpr Call calls[] = {
    {{"HardGotoRun(", "KX.UIMacro('{ReleaseAllPB}'); KX.CueListGotoAndExecuteFollows('"}},
    {{"HardGoto(", "KX.UIMacro('{ReleaseAllPB}'); KX.CueListGotoAndHalt('"}},
    {{"GotoRun(", "KX.CueListGotoAndExecuteFollows('"}},
    {{"Go(", "KX.CueListGo('"}, true},
    {{"Goto(", "KX.CueListGotoAndHalt('"}},
    {{"Halt(", "KX.CueListHalt('"}, true},
    {{"HaltBack(", "KX.CueListHaltBack('"}, true},
    {{"FKey(", "KX.ButtonPress('"}},
};
constexpr char setVariable[] = "KX.VariableSet('";
constexpr Replacement keyUp{")", ",0)"};
constexpr Replacement keyDown{")", ",1)"};
constexpr MacroPass laterPasses[] = {
    {{"FKeyUp(", setVariable}, keyUp},
    {{"FKeyDown(", setVariable}, keyDown},
    {{"FKeyup(", setVariable}, keyUp},
    {{"FKeydown(", setVariable}, keyDown},
    {{"FkeyUp(", setVariable}, keyUp},
    {{"FkeyDown(", setVariable}, keyDown},
    {{"Fkeyup(", setVariable}, keyUp},
    {{"Fkeydown(", setVariable}, keyDown},
    {{"KX.VariableSet(", "KX.VariableSet("}, {",", ",'"}, {",", "',"}},
    {{"//", "--"}},
    {{"$", ""}},
    {{"\"", ""}},
    {{"if(", "if("}, {");", ") then "}},
    {{"else;", "else "}},
    {{"endif;", "end "}},
};

/// Replaces the next place of a pattern and moves on behind it; to the end of the text when there is none.
bool ReplaceNext(QString& text, qsizetype& at, const QString& pattern, const QString& replacement) {
    const qsizetype found = text.indexOf(pattern, at);
    if (found >= 0) text.replace(found, pattern.size(), replacement);
    at = found < 0 ? text.size() : found + replacement.size();
    return found >= 0;
}

/// Closes the quotes of a call's first argument, and moves on behind them.
void CloseName(QString& text, qsizetype& at, bool isAlone) {
    qsizetype nameEnd = -1;
    qsizetype end = at;
    for (int depth = 0; end < text.size() && (text[end] != ')' || depth > 0); ++end) {
        if (text[end] == ',' && depth == 0 && nameEnd < 0) nameEnd = end;
        depth += text[end] == '(' ? 1 : text[end] == ')' ? -1 : 0;
    }
    if (nameEnd < 0) nameEnd = end;
    if (isAlone) text.remove(nameEnd, end - nameEnd);
    text.insert(nameEnd, '\'');
    at = nameEnd + 1;
}

void ReplaceMacroPattern(QString& text, const QString& pattern, const QString& replacement,
                         std::initializer_list<Replacement> others = {}, bool takesNameAlone = false) {
    for (qsizetype at = 0; ReplaceNext(text, at, pattern, replacement);) {
        if (replacement.endsWith('\'')) CloseName(text, at, takesNameAlone);
        for (const Replacement& other : others) {
            if (*other.pattern != '\0') ReplaceNext(text, at, other.pattern, other.text);
        }
    }
}

/// The decimal number that a text begins with, whatever the console's language; 0 when there is none.
double LeadingDecimal(const QString& text) {
    const QByteArray digits = text.trimmed().toLatin1();
    double number = 0;
    std::from_chars(digits.begin() + (digits.startsWith('+') ? 1 : 0), digits.end(), number);
    return number;
}

/// The first two of the fields that a separator cuts, if there are no more.
std::optional<std::pair<QString, QString>> SplitInTwo(const QString& text, QChar separator) {
    if (CountDelimitedFields(text, separator) != 2) return {};
    return std::pair(GetDelimitedField(text, separator, 1), GetDelimitedField(text, separator, 2));
}
}  // namespace

QString ConvertLegacyMacro(QString text) {
    // A call that is converted has this for its bracket, so that no other pattern is found in it. No text holds it.
    constexpr QChar hiddenBracket = QChar::Null;
    for (const Call& call : calls) {
        ReplaceMacroPattern(text, call.pattern, QString(call.text).replace('(', hiddenBracket), {},
                            call.takesNameAlone);
    }
    text.replace(hiddenBracket, '(');
    for (const auto& [first, second, third] : laterPasses) {
        ReplaceMacroPattern(text, first.pattern, first.text, {second, third});
    }
    return text;
}

RowTableClass ParseLegacyLevels(const QString& text) {
    RowTableClass values = RowTableClass::RangeList(1);
    for (const QString& item : text.split(';')) {
        const auto fields = SplitInTwo(item, '@');
        if (!fields) continue;
        const auto level =
            static_cast<RowTableClass::Cell>(Saturate(LeadingDecimal(fields->second) / 255 * 100 * 1000));
        for (const QString& channels : fields->first.split('+')) {
            const auto [from, to] = SplitInTwo(channels, '/').value_or(std::pair(channels, channels));
            const int last = std::min<int>(LeadingInteger(to), Handle::maxFixtureNumber);
            for (int channel = LeadingInteger(from); channel > 0 && channel <= last; ++channel) {
                values.AddToRanges(Handle::Attribute(intensityId, static_cast<std::uint32_t>(channel)).value(), level);
            }
        }
    }
    return values;
}

int ParseLegacyCueTitle(const QString& title) {
    constexpr double roundingError = 1e-6;  // as a double, 2.01 is a little less than that
    if (!title.startsWith("Cue ")) return 0;
    return std::max(Saturate(LeadingDecimal(title.mid(4)) * 1000 + roundingError), 0);
}
