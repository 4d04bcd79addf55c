#pragma once

#include <QByteArray>
#include <QString>
#include <QTemporaryDir>
#include <iosfwd>

// What many tests share.

/// A folder of the test's own, whose name has blanks and an apostrophe in it as real ones do; gone afterwards.
class TestFolder {
  public:
    TestFolder();
    QString path(const QString& name = {}) const;

  private:
    QTemporaryDir folder_;
};

QByteArray ReadWholeFile(const QString& path);
void WriteWholeFile(const QString& path, const QByteArray& contents);

// Texts of Qt's in the messages of failed tests.
void PrintTo(const QString& text, std::ostream* out);
void PrintTo(const QByteArray& bytes, std::ostream* out);
