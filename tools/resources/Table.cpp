/*
 * Reads tab-separated tables and fonts and writes output files for the resource makers; a failed
 * check ends in Fail, which throws, so callers get no error codes.
 */
#include "Table.h"

#include <QBuffer>
#include <QDir>
#include <QFontDatabase>
#include <QImage>

void WriteFile(const QString& path, const QByteArray& contents) {
    QDir().mkpath(QFileInfo(path).path());
    QFile file(path);
    // QFile buffers, so a full disk may only show at the flush.
    if (!file.open(QIODevice::WriteOnly) || file.write(contents) != contents.size() || !file.flush()) {
        Fail("cannot write " + path);
    }
}

void WritePicture(const QString& path, const QImage& picture) {
    QBuffer bytes;
    if (!picture.save(&bytes, "PNG")) Fail("cannot pack " + path);
    WriteFile(path, bytes.data());
}

std::vector<QStringList> ReadTable(const QString& path, int columns) {
    std::vector<QStringList> rows;
    for (const QString& line : QString(ReadFile(path)).split('\n', Qt::SkipEmptyParts)) {
        if (line.startsWith('#')) continue;
        rows.push_back(line.split('\t'));
        // The heading is still among the rows here, so it needs the right column count too.
        if (rows.back().size() != columns) Fail(QString("%1: not %2 columns in: %3").arg(path).arg(columns).arg(line));
    }
    if (!rows.empty()) rows.erase(rows.begin());
    return rows;
}

QString LoadFont(const QString& path) {
    // A font that fails to load gives the id -1, which has no families.
    const QStringList families = QFontDatabase::applicationFontFamilies(QFontDatabase::addApplicationFont(path));
    if (families.isEmpty()) Fail("no font in " + path);
    return families.front();
}
