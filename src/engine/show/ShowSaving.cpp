#include <QCoreApplication>
#include <QDir>
#include <QFileInfo>
#include <utility>

#include "core/EngineLock.h"
#include "core/EngineState.h"
#include "core/LogFileClass.h"
#include "core/MessageLogClass.h"
#include "core/SafeFile.h"
#include "core/ShowModified.h"
#include "show/FileWorkerClass.h"
#include "show/ShowFileClass.h"
#include "show/ShowFileNames.h"
#include "show/ShowFiles.h"
#include "show/ShowRecords.h"
#include "show/ShowSetup.h"

// Each save has three steps: under the engine lock the show is copied into memory with all that the save must know of
// it, the file worker meets the disks, and the results go to the show and its operator, under the lock again.

namespace {
QString WriteShowFile(const QString& path, const QByteArray& file, QString* reason = nullptr) {
    return !file.isEmpty() && ReplaceFile(path, file, reason) ? "" : "Error writing to file " + path;
}

QByteArray PackShow(const QByteArray& contents) {
    return contents.isEmpty() ? QByteArray() : CompressShowFile(contents);
}

/// Adds a copy to the numbered ones and drops the oldest.
struct NumberedCopy {
    NumberedFiles files;
    int keep = 0;
    QString path;

    bool IsWanted() const { return !files.folder.isEmpty(); }
    QString Write(const QByteArray& file) {
        int number = 0;
        path = files.NextNumberedFileName(number);
        const QString error = WriteShowFile(path, file);
        if (error.isEmpty()) files.PruneNumberedFiles(keep, number);
        return error;
    }
};

struct ShowSave {
    QString path;
    QString earlierPath;
    QByteArray contents;
    unsigned changeCount = 0;
    QString checkpoint;  ///< the show's last one, perhaps under an earlier path
    QString mirrorPath;
    NumberedCopy backup;

    QString error, reason, mirrorError, backupError;
    std::int32_t savedTime = 0;

    void Prepare();
    void Write();
    void Report() const;
};

/// The folder that the show's settings choose for its backups; empty for none.
QString BackupFolder(const ShowSettings& settings) {
    enum Mode { inArchive = 1, inFolder = 2 };
    if (settings.backupMode == inArchive) return ArchiveFolder(currentShowPath);
    return settings.backupMode == inFolder ? settings.backupFolder : QString();
}

void ShowSave::Prepare() {
    ShowSettings& settings = openShow->settings;
    path = currentShowPath;
    changeCount = showChangeCount;
    contents = WriteShowRecords();
    checkpoint = openShow->checkpoint;
    if (settings.mirrorEnabled && !settings.mirrorFolder.isEmpty() && !mirrorDisabled && FolderOfPath(path) != path) {
        mirrorPath = settings.mirrorFolder + "/" + FileNameOfPath(path);
    }
    settings.backupCount = std::max(settings.backupCount, 1);
    backup = {{BackupFolder(settings), ShowNameOfPath(path), BackupFileExtension()}, settings.backupCount, {}};
}

void ShowSave::Write() {
    const QByteArray file = PackShow(contents);
    const QString oldShow = ReplaceShowFileExtension(path, BackupFileExtension());
    const bool isCopied = QFile::copy(path, oldShow);  // once: a copy doesn't replace a file
    error = WriteShowFile(path, file, &reason);
    if (!error.isEmpty() && isCopied) {
        QFile::remove(oldShow);  // it may have taken the last room on the disk
        error = WriteShowFile(path, file, &reason);
    }
    if (!error.isEmpty()) return;
    savedTime = FileModifiedTime(path);
    QFile::remove(CheckpointFileName(path));
    if (!checkpoint.isEmpty()) QFile::remove(checkpoint);
    if (!mirrorPath.isEmpty()) mirrorError = WriteShowFile(mirrorPath, file);
    if (!backup.IsWanted()) return;
    if (backup.files.folder == ArchiveFolder(path)) QDir().mkpath(backup.files.folder);
    backupError = backup.Write(file);
}

void ShowSave::Report() const {
    if (!error.isEmpty()) {
        if (currentShowPath == path) currentShowPath = earlierPath;  // checkpoints still find room there
        const QString message = "Error saving show " + path;
        PostToConsole(message);
        if (!reason.isEmpty()) PostToConsole(reason);
        const QString whole = reason.isEmpty() ? message : message + "\n" + reason;
        if (consoleMessageLog != nullptr) consoleMessageLog->pendingMessageBox = {"File Save Problem", whole};
        return;
    }
    if (showChangeCount == changeCount) SetShowModified(false);
    if (currentShowPath == path && openShow != nullptr) openShow->settings.lastSaveTime = savedTime;
    PostToConsole("Show file saved (" + FolderOfPath(path) + ")");
    if (!mirrorError.isEmpty()) {
        mirrorDisabled = true;
        PostToConsole("Error saving show mirror to " + mirrorPath + ", mirroring disabled");
    }
    if (backup.IsWanted()) {
        PostToConsole((backupError.isEmpty() ? "Show backup succeeded to " : "Show backup failed to ") + backup.path);
    }
}

/// Keeps a checkpoint that another run left behind from being replaced by this one's.
void KeepLeftCheckpoint(const QString& path) {
    if (!QFile::exists(path)) return;
    int number = 0;
    const NumberedFiles files = {QFileInfo(path).path(), ShowNameOfPath(path), CheckpointFileExtension()};
    QFile::rename(path, files.NextNumberedFileName(number));
}

/// For the file worker, which may not wait for the engine lock.
void PostToConsoleLater(const QString& text) {
    QMetaObject::invokeMethod(
        QCoreApplication::instance(), [text] { PostToConsole(text); }, Qt::QueuedConnection);
}
}  // namespace

QString SaveShow(const QString& path, QString* reason) {
    ShowSave save;
    {
        EngineGuard guard;
        const QString target = path.isEmpty() ? currentShowPath : path;
        if (target.isEmpty()) return "Show file name not specified.";
        if (!engineReady) return "Error writing to file " + target;
        save.earlierPath = std::exchange(currentShowPath, target);
        save.Prepare();
    }
    fileWorker.Start([&save] { save.Write(); });
    fileWorker.Finish();
    EngineGuard guard;
    save.Report();
    if (reason != nullptr) *reason = save.reason;
    return save.error;
}

QString WriteCheckpoint() {
    EngineGuard guard;
    if (!engineReady) return {};
    const QString path = CheckpointFileName(currentShowPath);
    const int keep = openShow->settings.checkpointCopyCount;
    const QString folder = keep > 0 ? ArchiveFolder(currentShowPath) : QString();
    NumberedCopy copy = {{folder, ShowNameOfPath(currentShowPath), CheckpointFileExtension()}, keep, {}};
    // Of a show without copies, what a crash left is all that there is.
    const bool mayReplaceLeftOne = copy.IsWanted() || openShow->checkpoint == path;
    openShow->checkpoint = path;
    changedSinceCheckpoint = false;  // what changes from now on is not in the copy
    fileWorker.Start([path, mayReplaceLeftOne, copy, contents = WriteShowRecords()]() mutable {
        const QByteArray file = PackShow(contents);
        if (!mayReplaceLeftOne) KeepLeftCheckpoint(path);
        const QString error = WriteShowFile(path, file);
        if (!error.isEmpty()) {
            engineLog.Write(error, LogCode::Software);
            firstChangeTime = SecondsOfDay(GetLocalTime().time());  // the next try comes after one more interval
            changedSinceCheckpoint = true;
            return;
        }
        if (!copy.IsWanted()) return;
        PostToConsoleLater("Checkpoint file written (" + FolderOfPath(path) + ")");
        QDir().mkpath(copy.files.folder);
        copy.Write(file);
    });
    return path;
}

void KeepCheckpoints() {
    constexpr std::chrono::seconds timeBetweenLooks(10);
    static EngineTime lastLook;
    if (!showModified || !changedSinceCheckpoint || nowMs.load() - lastLook <= timeBetweenLooks) return;
    lastLook = nowMs;
    // A disk that takes longer than the interval gets no second file before it is done with the first.
    const bool isDue = SecondsSinceFirstChange() > openShow->settings.checkpointIntervalSeconds;
    if (isDue && fileWorker.IsIdle()) WriteCheckpoint();
}

void KeepUnsavedChanges() {
    EngineGuard guard;
    if (!engineReady || !showModified) return;
    WriteCheckpoint();
    openShow->checkpoint.clear();
}
