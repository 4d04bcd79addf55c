/*
 * Gives tests throwaway folders, whole-file reading and writing, and readable Qt texts in
 * GoogleTest's failure messages.
 */
#include "Support.h"

#include <QDir>
#include <QFile>
#include <ostream>

TestFolder::TestFolder() : folder_(QDir::tempPath() + "/Bob's show XXXXXX") {}

QString TestFolder::path(const QString& name) const { return folder_.filePath(name); }

// A file that can't be opened reads as empty.
QByteArray ReadWholeFile(const QString& path) {
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

void WriteWholeFile(const QString& path, const QByteArray& contents) {
    QFile file(path);
    if (file.open(QIODevice::WriteOnly)) file.write(contents);
}

void PrintTo(const QString& text, std::ostream* out) { *out << '"' << text.toStdString() << '"'; }

// Shows at most 200 bytes, with unprintable ones percent-encoded: a zero byte becomes %00.
void PrintTo(const QByteArray& bytes, std::ostream* out) {
    *out << bytes.size() << " bytes: \""
         << bytes.left(200).toPercentEncoding(" !\"#$&'()*+,/:;=?@[]<>{}|").toStdString() << '"';
}
