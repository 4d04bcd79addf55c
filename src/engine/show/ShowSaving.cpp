#include <QCoreApplication>
#include <QCryptographicHash>
#include <QDir>
#include <QFileInfo>
#include <mutex>
#include <utility>

#include "core/EngineLock.h"
#include "core/EngineState.h"
#include "core/FileWorkerClass.h"
#include "core/LogFileClass.h"
#include "core/MessageLogClass.h"
#include "core/SafeFile.h"
#include "core/ShowModified.h"
#include "records/ShowFileStream.h"
#include "show/ShowFileClass.h"
#include "show/ShowFileNames.h"
#include "show/ShowFiles.h"
#include "show/ShowFolder.h"
#include "show/ShowRecords.h"
#include "show/ShowSetup.h"
#include "show/backup/TrackingStateFileClass.h"

// Each save has three steps: under the engine lock the show is copied into memory with all that the save must know of
// it, the file worker meets the disks, and the results go to the show and its operator, under the lock again.

namespace {
QString WriteShowFile(const QString& path, const QByteArray& file, QString* reason = nullptr) {
    return !file.isEmpty() && ReplaceFile(path, file, reason) ? "" : "Error writing to file " + path;
}

QByteArray PackShow(const QByteArray& contents) {
    return contents.isEmpty() ? QByteArray() : CompressShowFile(contents);
}

/// Of the open show's file as this program has last read or written it. The file worker's alone.
QByteArray ownDigest;

/// Empty where no file can be read.
QByteArray DigestOf(const QString& path) {
    QFile file(path);
    QCryptographicHash hash(QCryptographicHash::Sha1);
    return file.exists() && file.open(QIODevice::ReadOnly) && hash.addData(&file) ? hash.result() : QByteArray();
}

/// Somebody may have put another file in the open show's place: from another computer, or from a backup.
QString KeepReplacement(const QString& path) {
    const QByteArray digest = DigestOf(path);
    if (digest.isEmpty() || digest == ownDigest) return {};
    const QString problem = KeepUnderOtherName(path);
    if (problem.isEmpty()) ownDigest = digest;  // once, however often the save is tried
    return problem;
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

/// A checkpoint that is not this show's was left by a crash, or is the file in which somebody works: it gets another
/// name.
void WriteCheckpointFile(const QString& path, const QByteArray& file, const QStringList& ownCheckpoints,
                         QString& error) {
    if (!ownCheckpoints.contains(path) && QFile::exists(path)) {
        int number = 0;
        const NumberedFiles files = {QFileInfo(path).path(), ShowNameOfPath(path), CheckpointFileExtension()};
        QFile::rename(path, files.NextNumberedFileName(number));
    }
    error = WriteShowFile(path, file);
}

enum class SaveKind {
    Asked,      ///< somebody waits for it
    Automatic,  ///< its failures are told once, until a save has worked
    Last,       ///< another show comes, or the end of the program; the caller tells
};

struct ShowSave {
    SaveKind kind = SaveKind::Asked;
    QString path;          ///< empty where the changes only go into a checkpoint
    QString ownPath;       ///< of the show before this save
    bool isNamed = false;  ///< somebody has chosen the path

    // Of the show when the save began.
    QByteArray contents;
    unsigned changeCount = 0;
    bool isChanged = false;
    QStringList checkpoints;  ///< which the save makes needless
    bool makesBackup = false;
    bool becomesLastShow = false;
    QString mirrorPath;
    NumberedCopy backup;

    QString error, reason, mirrorError, backupError;
    QString refuge;  ///< the file that has taken the changes instead
    std::int32_t savedTime = 0;

    void Prepare();
    void Write();
    void Report();
    /// For its operator to read; empty when all went well.
    QString Problem() const;
    /// Empty unless they are in another file than the show's.
    QString PlaceOfChanges() const;

  private:
    void WriteShow(const QByteArray& file);
    void WriteElsewhere(const QByteArray& file);
    void ReportFailure();
};

/// A stand-by's copy of the main console's show; a save would make another one of it.
bool IsFollowing() { return backupFollowerFlag && openShow != nullptr && openShow->isCopyOfMain; }

/// The folder that the show's settings choose for its backups; empty for none.
QString BackupFolder(const ShowSettings& settings) {
    enum Mode { inArchive = 1, inFolder = 2 };
    if (settings.backupMode == inArchive) return ArchiveFolder(currentShowPath);
    return settings.backupMode == inFolder ? settings.backupFolder : QString();
}

void ShowSave::Prepare() {
    ShowSettings& settings = openShow->settings;
    ownPath = path.isEmpty() ? currentShowPath : std::exchange(currentShowPath, path);
    changeCount = showChangeCount;
    isChanged = showModified;
    contents = WriteShowRecords();
    checkpoints = openShow->checkpoints;
    if (path.isEmpty()) return;
    if (path != ownPath) openShow->hasBackup = false;
    makesBackup = isChanged && path == ownPath && !std::exchange(openShow->hasBackup, true);
    // Who saves in the copy all the same finds his work when the main console's show comes again.
    const bool isWorkInCopy = isChanged && IsFollowing();
    if (isWorkInCopy) openShow->isCopyOfMain = false;
    becomesLastShow = productMode && (isNamed || (isChanged && !isWorkInCopy && !openShow->isLastShow));
    if (settings.mirrorEnabled && !settings.mirrorFolder.isEmpty() && !mirrorDisabled && FolderOfPath(path) != path) {
        mirrorPath = settings.mirrorFolder + "/" + FileNameOfPath(path);
    }
    settings.backupCount = std::max(settings.backupCount, 1);
    backup = {{BackupFolder(settings), ShowNameOfPath(path), BackupFileExtension()}, settings.backupCount, {}};
}

void ShowSave::Write() {
    const QByteArray file = PackShow(contents);
    if (!path.isEmpty()) WriteShow(file);
    if ((path.isEmpty() || !error.isEmpty()) && isChanged) WriteElsewhere(file);
    if (path.isEmpty() || !error.isEmpty()) return;

    savedTime = FileModifiedTime(path);
    for (const QString& checkpoint : checkpoints) QFile::remove(checkpoint);
    if (becomesLastShow) RememberAsLastShow(path);
    if (!mirrorPath.isEmpty()) mirrorError = WriteShowFile(mirrorPath, file);
    if (!backup.IsWanted()) return;
    if (backup.files.folder == ArchiveFolder(path)) QDir().mkpath(backup.files.folder);
    backupError = backup.Write(file);
}

void ShowSave::WriteShow(const QByteArray& file) {
    // Another show that has the name stays, under a name with the date.
    reason = isNamed ? KeepUnderOtherName(path) : KeepReplacement(path);
    if (!reason.isEmpty()) {
        error = "Error writing to file " + path;
        return;
    }
    // The file as it was before: it becomes the backup when the new one is whole.
    const QString oldShow = SideFileName(path, BackupFileExtension());
    const QString spare = oldShow + ".new";
    QFile::remove(spare);
    QString noRoom;
    bool hasSpare = makesBackup && GiveSecondName(path, spare, &noRoom);
    error = WriteShowFile(path, file, &reason);
    if (!error.isEmpty() && hasSpare) {
        QFile::remove(spare);  // it may have taken the last room on the disk
        hasSpare = false;
        error = WriteShowFile(path, file, &reason);
    }
    if (hasSpare) MoveOver(spare, oldShow);
    if (error.isEmpty()) ownDigest = QCryptographicHash::hash(file, QCryptographicHash::Sha1);
}

/// Beside the show, or where its disk takes nothing, in the user's home.
void ShowSave::WriteElsewhere(const QByteArray& file) {
    for (const QString& place : {CheckpointFileName(ownPath), CheckpointFileInHome(ownPath)}) {
        QString failure;
        WriteCheckpointFile(place, file, checkpoints, failure);
        if (!failure.isEmpty()) continue;
        refuge = place;
        return;
    }
}

QString ShowSave::Problem() const {
    if (error.isEmpty()) return {};
    QString text = "Error saving show " + path;
    if (!reason.isEmpty()) text += "\n" + reason;
    if (!refuge.isEmpty()) text += "\n" + PlaceOfChanges();
    return text;
}

QString ShowSave::PlaceOfChanges() const {
    return refuge.isEmpty() ? "" : QCoreApplication::translate("FacadeCore", "The changes are in %1").arg(refuge);
}

bool isFailureTold = false;  ///< of the automatic saves; guarded by the engine lock

void ShowSave::ReportFailure() {
    if (currentShowPath == path) currentShowPath = ownPath;  // checkpoints still find room there
    if (openShow != nullptr && makesBackup) openShow->hasBackup = false;
    PostToConsole("Error saving show " + path);
    if (!reason.isEmpty()) PostToConsole(reason);
    const bool isTold = kind == SaveKind::Last || (std::exchange(isFailureTold, true) && kind == SaveKind::Automatic);
    if (consoleMessageLog != nullptr && !isTold) consoleMessageLog->OpenBox("File Save Problem", Problem());
}

void ShowSave::Report() {
    if (openShow != nullptr && isChanged && (path.isEmpty() || !error.isEmpty())) {
        if (!refuge.isEmpty() && !openShow->checkpoints.contains(refuge)) openShow->checkpoints += refuge;
        openShow->keepsCheckpoints = true;  // where no place took the changes, an earlier one has the most of them
    }
    if (path.isEmpty()) return;
    if (!error.isEmpty()) return ReportFailure();
    isFailureTold = false;
    if (openShow != nullptr && showChangeCount == changeCount) {
        showModified = false;
        // Numbered copies are to hold the changes too.
        if (openShow->settings.checkpointCopyCount <= 0 || ArchiveFolder(path).isEmpty())
            changedSinceCheckpoint = false;
        openShow->checkpoints.clear();
        openShow->keepsCheckpoints = false;
    }
    if (currentShowPath == path && openShow != nullptr) {
        openShow->settings.lastSaveTime = savedTime;
        NextSequenceNumber(showFileEdition);
        trackingStateFile.UpdateSoon();
        openShow->isLastShow |= becomesLastShow;
    }
    PostToConsole("Show file saved (" + FolderOfPath(path) + ")");
    if (!mirrorError.isEmpty()) {
        mirrorDisabled = true;
        PostToConsole("Error saving show mirror to " + mirrorPath + ", mirroring disabled");
    }
    if (backup.IsWanted()) {
        PostToConsole((backupError.isEmpty() ? "Show backup succeeded to " : "Show backup failed to ") + backup.path);
    }
}

/// Saves whose files are written, and of which the show doesn't know yet.
std::mutex writtenSavesMutex;
std::vector<std::shared_ptr<ShowSave>> writtenSaves;

/// In the order of the saves, whoever waits for which.
void ReportSaves() {
    EngineGuard guard;
    const auto written = [] {
        std::scoped_lock lock(writtenSavesMutex);
        return std::exchange(writtenSaves, {});
    }();
    for (const std::shared_ptr<ShowSave>& save : written) save->Report();
}

/// For the file worker, which may not wait for the engine lock.
void Later(std::function<void()> deed) {
    QMetaObject::invokeMethod(QCoreApplication::instance(), std::move(deed), Qt::QueuedConnection);
}

void Begin(const std::shared_ptr<ShowSave>& save) {
    save->Prepare();
    fileWorker.Start([save] {
        save->Write();
        std::scoped_lock lock(writtenSavesMutex);
        writtenSaves.push_back(save);
    });
}

QString Await(const ShowSave& save, QString* reason = nullptr) {
    fileWorker.Finish();
    ReportSaves();
    if (reason != nullptr) *reason = save.reason;
    return save.error;
}

QString PathForSaving() { return currentShowPath.isEmpty() ? FreeShowPath() : currentShowPath; }
}  // namespace

QString SaveShow(const QString& path, QString* reason) {
    const auto save = std::make_shared<ShowSave>();
    {
        EngineGuard guard;
        save->path = path.isEmpty() ? currentShowPath : path;
        save->isNamed = save->path != currentShowPath;
        if (save->path.isEmpty()) return "Show file name not specified.";
        if (!engineReady) return "Error writing to file " + save->path;
        Begin(save);
    }
    return Await(*save, reason);
}

QString SaveShowInFile() {
    const auto save = std::make_shared<ShowSave>();
    {
        EngineGuard guard;
        save->path = PathForSaving();
        if (!engineReady) return "Error writing to file " + save->path;
        Begin(save);
    }
    return Await(*save);
}

void StartSave(bool isAutomatic, const QString& path) {
    EngineGuard guard;
    if (!engineReady || IsFollowing()) return;
    const auto save = std::make_shared<ShowSave>();
    save->kind = isAutomatic ? SaveKind::Automatic : SaveKind::Asked;
    save->path = path.isEmpty() ? PathForSaving() : path;
    save->isNamed = !path.isEmpty();
    Begin(save);
    fileWorker.Start([] { Later(ReportSaves); });
}

void NoteShowFile(const QString& path) {
    fileWorker.Start([path] { ownDigest = DigestOf(path); });
}

bool KeepOpenShow(QString* problem) {
    fileWorker.Finish();  // what was begun may be all that there is to do
    ReportSaves();
    const auto save = std::make_shared<ShowSave>();
    save->kind = SaveKind::Last;
    bool isFollowing = false;
    {
        EngineGuard guard;
        if (!engineReady || !showModified) return true;
        isFollowing = IsFollowing();
        // The engine alone leaves saving to its operator.
        if (productMode && !isFollowing) save->path = PathForSaving();
        Begin(save);
    }
    Await(*save);
    *problem = isFollowing ? save->PlaceOfChanges() : save->Problem();
    const bool isKept = !save->refuge.isEmpty() || (!save->path.isEmpty() && save->error.isEmpty());
    if (!isKept && problem->isEmpty()) *problem = "Error writing to file " + CheckpointFileName(save->ownPath);
    return isKept;
}

QString WriteCheckpoint() {
    EngineGuard guard;
    if (!engineReady) return {};
    const QString path = CheckpointFileName(currentShowPath);
    const int keep = openShow->settings.checkpointCopyCount;
    const QString folder = keep > 0 ? ArchiveFolder(currentShowPath) : QString();
    NumberedCopy copy = {{folder, ShowNameOfPath(currentShowPath), CheckpointFileExtension()}, keep, {}};
    const bool isSaved = !showModified && copy.IsWanted();  // then only the numbered copy is missing
    const QStringList ownCheckpoints = openShow->checkpoints;
    if (!isSaved && !ownCheckpoints.contains(path)) openShow->checkpoints += path;
    changedSinceCheckpoint = false;  // what changes from now on is not in the copy
    fileWorker.Start([=, contents = WriteShowRecords()]() mutable {
        const QByteArray file = PackShow(contents);
        QString error;
        if (!isSaved) WriteCheckpointFile(path, file, ownCheckpoints, error);
        if (error.isEmpty() && copy.IsWanted()) {
            // Not the folders above it too: a stick that was pulled needs its place again.
            QDir().mkdir(copy.files.folder);
            error = copy.Write(file);
            if (error.isEmpty()) {
                Later([path] { PostToConsole("Checkpoint file written (" + FolderOfPath(path) + ")"); });
            }
        }
        if (error.isEmpty()) return;
        engineLog.Write(error, LogCode::Software);
        firstChangeTime = SecondsOfDay(GetLocalTime().time());  // the next try comes after one more interval
        changedSinceCheckpoint = true;
    });
    return path;
}

void KeepCheckpoints() {
    constexpr std::chrono::seconds timeBetweenLooks(10);
    static EngineTime lastLook;
    const EngineTime now = nowMs;
    if (!changedSinceCheckpoint || IsFollowing() || (now >= lastLook && now - lastLook <= timeBetweenLooks)) return;
    lastLook = now;
    // A disk that takes longer than the interval gets no second file before it is done with the first.
    const int interval = openShow->settings.checkpointIntervalSeconds;
    if (SecondsSinceFirstChange() <= interval || !fileWorker.IsIdle()) return;
    isSaveDue = interval > 0 && showModified;
    WriteCheckpoint();
}
