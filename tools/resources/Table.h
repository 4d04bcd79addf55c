#pragma once

#include <QFile>
#include <QStringList>
#include <stdexcept>
#include <vector>

// What the makers of resources share. A mistake is thrown as a text that stops the build.

[[noreturn]] inline void Fail(const QString& text) { throw std::runtime_error(text.toStdString()); }

inline QByteArray ReadFile(const QString& path) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) Fail("cannot read " + path);
    return file.readAll();
}

/// Makes the file's folder too.
void WriteFile(const QString& path, const QByteArray& contents);
void WritePicture(const QString& path, const class QImage& picture);
/// The rows of a tab-separated table, without its heading and its comments.
std::vector<QStringList> ReadTable(const QString& path, int columns);
/// The family of a font file, which can be drawn with from now on.
QString LoadFont(const QString& path);
