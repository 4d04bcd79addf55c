/*
 * Works out the names of a show's files by cutting and joining strings; the disk is touched only
 * to make the shows folder, to read a file's time, and to list or delete numbered copies. The
 * extensions depend on the running mode, so one path can give other names in another mode. For
 * numbered copies, NextNumberedFileName gives the number that PruneNumberedFiles expects as the
 * current one once the copy is written.
 */
#include "show/ShowFileNames.h"

#include <QDir>
#include <algorithm>

#include "core/Edition.h"
#include "core/EngineState.h"

namespace {
constexpr int extensionSize = 4;
constexpr int numberSize = 5;
// The largest number that fits into numberSize digits; the two must change together.
constexpr int highestNumber = 99999;

/// The extensions of a kind of file in the product and in the two older modes of the engine alone.
struct Extensions {
    const char *product, *modeOn, *modeOff;

    QString Current() const { return productMode ? product : softwareMode != 0 ? modeOn : modeOff; }
};
constexpr Extensions showFile = {".tsy", ".ndf", ".wvs"};
constexpr Extensions backupFile = {".tsb", ".ndb", ".wvb"};
constexpr Extensions checkpointFile = {".tsc", ".ndc", ".wvc"};

/// The path without the show's own extension, if it ends in one.
QString WithoutExtension(const QString& path, Qt::CaseSensitivity sensitivity) {
    if (path.size() <= extensionSize) return path;
    const auto isEnd = [&](const Extensions& kind) { return path.endsWith(kind.Current(), sensitivity); };
    // At most one extension is cut: in product mode "Tour.tsb.tsy" becomes "Tour.tsb".
    return isEnd(showFile) || isEnd(backupFile) || isEnd(checkpointFile) ? path.chopped(extensionSize) : path;
}

qsizetype LastSeparator(const QString& path) { return std::max(path.lastIndexOf('/'), path.lastIndexOf('\\')); }
}  // namespace

QString ShowsFolder() {
    const QString folder = QDir::homePath() + "/" + ProductDisplayName() + "/Shows";
    QDir().mkpath(folder);
    return folder;
}

QString ShowFileExtension() { return showFile.Current(); }
QString BackupFileExtension() { return backupFile.Current(); }
QString CheckpointFileExtension() { return checkpointFile.Current(); }
QString ShowTemplateExtension() { return ".tsq"; }

QString ReplaceShowFileExtension(const QString& path, const QString& extension) {
    return WithoutExtension(path, Qt::CaseInsensitive) + extension;
}

QString FolderOfPath(const QString& path) {
    const qsizetype cut = LastSeparator(path);
    // The separator itself is left out, so "/Tour.tsy" gives an empty folder.
    return cut < 0 ? path : path.left(cut);
}

QString FileNameOfPath(const QString& path) { return path.mid(LastSeparator(path) + 1); }

QString ShowNameOfPath(const QString& path) {
    return WithoutExtension(path.mid(path.lastIndexOf('/') + 1), Qt::CaseSensitive);
}

std::int32_t FileModifiedTime(const QString& path) {
    return static_cast<std::int32_t>(QFileInfo(path).lastModified().toSecsSinceEpoch());
}

QString SideFileName(const QString& showPath, const QString& extension) {
    // Case counts here: "Tour.TSY" is taken for a file of another ending and gets "Tour.TSY.tsb".
    if (showPath.endsWith(ShowFileExtension())) return ReplaceShowFileExtension(showPath, extension);
    // Only the file name is searched, since a folder may have a dot too. A name without one gets
    // two: "Tour" has "Tour..tsb".
    const bool hasEnding = FileNameOfPath(showPath).contains('.');
    return showPath + (hasEnding ? "" : ".") + extension;  // "Tour.tsb" belongs to "Tour.tsy", not to "Tour"
}

QString CheckpointFileName(const QString& showPath) {
    return showPath.isEmpty() ? CheckpointFileInHome({}) : SideFileName(showPath, CheckpointFileExtension());
}

QString CheckpointFileInHome(const QString& showPath) {
    const QString name = showPath.isEmpty() ? "Untitled" : ShowNameOfPath(showPath);
    return QDir::homePath() + "/" + name + CheckpointFileExtension();
}

QString ArchiveFolder(const QString& showPath) {
    const qsizetype cut = showPath.lastIndexOf('.');
    return cut <= 0 ? QString() : showPath.left(cut) + " Archives";
}

/// Visits the path and number of every copy.
template <class Visit>
void NumberedFiles::ForEachFile(const Visit& visit) const {
    // The exact length keeps shows with similar names apart: a copy of "Tour" has 4 + 5 + 4 = 13
    // characters, one of "Tour1" has 14.
    const qsizetype size = showName.size() + numberSize + extension.size();
    // The list is complete before the first visit, so a visit may delete files.
    for (const QString& name : QDir(folder).entryList(QDir::Files | QDir::Hidden, QDir::Unsorted)) {
        if (name.size() != size || !name.startsWith(showName) || !name.endsWith(extension)) continue;
        const QString digits = name.mid(showName.size(), numberSize);
        if (std::ranges::all_of(digits, [](QChar digit) { return digit >= '0' && digit <= '9'; })) {
            visit(folder + "/" + name, digits.toInt());
        }
    }
}

QString NumberedFiles::NextNumberedFileName(int& number) const {
    number = 0;
    ForEachFile([&](const QString&, int found) { number = std::max(number, found); });
    // An empty folder gives 1, 12 gives 13, and 99999 gives 1. After that wrap the old copies must
    // be pruned, or 99999 is found again and the next number is 1 once more.
    number = number % highestNumber + 1;
    return folder + "/" + showName + QString::number(number).rightJustified(numberSize, '0') + extension;
}

void NumberedFiles::PruneNumberedFiles(int keep, int current) const {
    ForEachFile([&](const QString& path, int number) {
        // With keep 3 and current 12, numbers up to 9 go and 10 to 12 stay. Numbers above the
        // current one are left from before the wrap. The current copy stays even when keep is 0.
        if (number <= current - std::max(keep, 1) || number > current) QFile::remove(path);
    });
}
