/*
 * Finds the newest fixture library among the places where one may lie. FindFixtureLibrary leads a
 * Newest through them in a fixed order; for each file ReadHead checks the header and whether the
 * file is whole, and Newest keeps the best one so far. Take hands over the bytes of the winner.
 * The order of the places matters, because between equal versions the earlier one stays.
 */
#include "library/LibraryChoice.h"

#include <QDir>
#include <algorithm>

#include "core/EngineState.h"
#include "core/LogFileClass.h"
#include "library/LibraryFileClass.h"
#include "records/ShowFileStream.h"

namespace {
void WriteLog(const QString& text, const LibraryVersion& version, const QString& path) {
    // The path is joined on after the numbers are filled in, so a "%1" in a folder's name stays as
    // it is.
    engineLog.Write(text.arg(version.major).arg(version.minor).arg(version.build) + " at:" + path, LogCode::Software);
}

struct Head {
    LibraryVersion version;
    bool isLibrary = false;
};

/// Tells a plain library that was cut off: its last tag opens a record, so a handle stands behind it.
bool EndsInRecord(const QByteArray& library) {
    const qsizetype lastTag = std::max(library.lastIndexOf("!FIX"), library.lastIndexOf("!KRD"));
    ShowFileStream stream(library.mid(lastTag + ShowFileStream::tagSize));
    std::int32_t word = 0;
    Handle handle;
    // A zero word and a handle that is set mark the opening of a record. In a whole library the
    // last tag has no such handle behind it.
    return stream(word, handle) && word == 0 && handle;
}

Head ReadHead(const ShowFileContents& file) {
    ShowFileStream stream(file.bytes);
    const QByteArray tag = stream.ReadTag();
    std::int32_t word = 0;
    Handle handle;
    LibraryVersion version;
    stream(word, handle, version.major, version.minor, version.build);
    // Half a library would take the attributes of patched fixtures away.
    const bool isWhole = file.isWhole && !EndsInRecord(file.bytes);
    // The version is returned even for a file that is turned down, so that the log can show it.
    return {version, tag == "!KRD" && handle == LibraryFileClass::headerHandle && isWhole};
}

/// The newest library of those that were looked at; of equals the first.
class Newest {
  public:
    void LookAt(const QString& path) {
        const ShowFileContents file = ReadShowFile(path);
        if (file.bytes.isEmpty()) return;
        const auto [version, isLibrary] = ReadHead(file);
        WriteLog("Scanned library version %1.%2.%3", version, path);
        // Major, minor and build are packed so that one comparison ranks them in that order: 2.3.5
        // becomes 0x02030005 and beats 2.2.900, which is 0x02020384.
        const std::uint32_t key = static_cast<std::uint32_t>(version.major) << 24 |
                                  (static_cast<std::uint32_t>(version.minor) & 0xFF) << 16 |
                                  (static_cast<std::uint32_t>(version.build) & 0xFFFF);
        // The key starts at 0, so a library of version 0.0.0 is not taken either.
        if (!isLibrary || key <= key_) return;
        key_ = key;
        path_ = path;
        // Keeping the bytes means that what is opened is what was checked, even if the file
        // changes meanwhile.
        contents_ = file.bytes;
    }
    void LookInto(const QString& folder, const QString& extension) {
        const QDir::SortFlags byName = QDir::Name | QDir::IgnoreCase;
        // Sorting by name settles which of two equal versions in a folder comes first. Folders
        // within it are not searched.
        for (const QFileInfo& file : QDir(folder).entryInfoList({"*" + extension}, QDir::Files, byName)) {
            LookAt(file.filePath());
        }
    }
    // If nothing was found, this logs version 0.0.0 with no path and returns an empty array.
    QByteArray Take() const {
        const auto part = [&](int shift, std::uint32_t mask) { return static_cast<int>(key_ >> shift & mask); };
        WriteLog("Opening library version %1.%2.%3", {part(24, 0xFF), part(16, 0xFF), part(0, 0xFFFF)}, path_);
        return contents_;
    }

  private:
    std::uint32_t key_ = 0;
    QString path_;
    QByteArray contents_;
};
}  // namespace

bool IsFixtureLibrary(const QString& path) { return ReadHead(ReadShowFile(path)).isLibrary; }

QByteArray FindFixtureLibrary(const QStringList& showFolders) {
    const QString extension = productMode ? ".tfl" : ".ndl";
    Newest newest;
    // Looked at by name first, so that it wins over equal versions beside it. The search of the
    // folder meets it again, which changes nothing.
    newest.LookAt(applicationDir + "/Fixtures" + extension);
    newest.LookInto(applicationDir, extension);
    // A path that begins with ":/" is a Qt resource inside the program, so its extension does not
    // depend on the product.
    newest.LookAt(":/library/Fixtures.tfl");
    for (const QString& folder : showFolders) newest.LookInto(folder, extension);
    newest.LookInto(QDir::homePath(), extension);
    return newest.Take();
}
