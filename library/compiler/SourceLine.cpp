/*
 * Cuts a line into words once, in the constructor, and then hands them out from left to right. The
 * Take methods move on by a word and throw through Fail when it doesn't fit, so callers need no
 * checks of their own.
 */
#include "SourceLine.h"

#include <QRegularExpression>

SourceLine::SourceLine(const QString& file, int number, const QString& text)
    : place_(QString("%1:%2: ").arg(file).arg(number)) {
    // One group each for quoted text, a comment and a bare word. The line at 0-9 "Open white" #
    // note gives three words: at, 0-9 and Open white. A # inside a bare word doesn't begin a
    // comment.
    static const QRegularExpression word(R"re(\s*(?:"([^"]*)"|(#.*)|([^\s"]+)))re");
    qsizetype at = 0;
    const QString line = text.trimmed();
    while (at < line.size()) {
        const auto match =
            word.match(line, at, QRegularExpression::NormalMatch, QRegularExpression::AnchorAtOffsetMatchOption);
        // The line is trimmed, so something other than blanks is still ahead, and only a quote
        // without its partner fails to match.
        if (!match.hasMatch()) Fail("a quote has no end");
        if (match.hasCaptured(2)) return;
        words_ += match.hasCaptured(1) ? match.captured(1) : match.captured(3);
        at = match.capturedEnd();
    }
}

bool SourceLine::IsNumberNext() const {
    bool isNumber = false;
    Peek().toDouble(&isNumber);
    return isNumber;
}

QString SourceLine::TakeWord(const QString& meaning) {
    if (AtEnd()) Fail(meaning + " is missing");
    return words_[next_++];
}

bool SourceLine::TakeIf(const QString& word) {
    if (AtEnd() || words_[next_] != word) return false;
    ++next_;
    return true;
}

double SourceLine::TakeNumber(const QString& meaning) {
    const QString word = TakeWord(meaning);
    bool isNumber = false;
    const double number = word.toDouble(&isNumber);
    if (!isNumber) Fail(QString("\"%1\" stands where %2 belongs").arg(word, meaning));
    return number;
}

int SourceLine::TakeInt(const QString& meaning, int least, int greatest) {
    return ToInt(TakeWord(meaning), meaning, least, greatest);
}

// Without a dash, left(-1) returns the whole word. The second number may not be below the first,
// so 19-10 fails, and so does -5, whose first half is empty.
std::pair<int, int> SourceLine::TakeRange(const QString& meaning, int least, int greatest) {
    const QString word = TakeWord(meaning);
    const qsizetype dash = word.indexOf('-');
    const int first = ToInt(word.left(dash), meaning, least, greatest);
    return {first, dash < 0 ? first : ToInt(word.mid(dash + 1), meaning, first, greatest)};
}

int SourceLine::ToInt(const QString& word, const QString& meaning, int least, int greatest) const {
    bool isNumber = false;
    const int number = word.toInt(&isNumber);
    if (!isNumber || number < least || number > greatest) {
        Fail(QString("\"%1\" stands where %2 belongs, %3 to %4").arg(word, meaning).arg(least).arg(greatest));
    }
    return number;
}

void SourceLine::ExpectEnd() const {
    if (!AtEnd()) Fail(QString("\"%1\" is not understood").arg(Peek()));
}

void SourceLine::Fail(const QString& why) const { throw SourceError{place_ + why}; }
