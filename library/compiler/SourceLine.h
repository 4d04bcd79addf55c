#pragma once

#include <QString>
#include <QStringList>

/// What is wrong with the library's text, and where.
struct SourceError {
    QString text;
};

/// A line of the library's text, cut into words; quotes hold a word with blanks together, and "#" begins a comment.
/// Reading something else than the line holds throws a SourceError that names file and line.
class SourceLine {
  public:
    SourceLine(const QString& file, int number, const QString& text);

    bool AtEnd() const { return next_ == words_.size(); }
    bool IsNumberNext() const;
    /// The next word, without taking it; empty at the end.
    QString Peek() const { return words_.value(next_); }
    QString TakeWord(const QString& meaning);
    /// Takes the next word if it is this one.
    bool TakeIf(const QString& word);
    double TakeNumber(const QString& meaning);
    /// A whole number between two others.
    int TakeInt(const QString& meaning, int least, int greatest);
    /// Two numbers as "10-19", or one that stands for both.
    std::pair<int, int> TakeRange(const QString& meaning, int least, int greatest);
    void ExpectEnd() const;

    [[noreturn]] void Fail(const QString& why) const;

  private:
    int ToInt(const QString& word, const QString& meaning, int least, int greatest) const;

    QString place_;
    QStringList words_;
    qsizetype next_ = 0;
};
