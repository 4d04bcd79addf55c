#include "show/ShowChange.h"

#include <QCoreApplication>
#include <QDir>
#include <iostream>
#include <mutex>

#include "core/EngineLock.h"
#include "core/EngineState.h"
#include "core/FileWorkerClass.h"
#include "core/LogFileClass.h"
#include "core/MessageLogClass.h"
#include "core/SafeFile.h"
#include "core/ShowModified.h"
#include "library/LibraryChoice.h"
#include "library/LibraryFileClass.h"
#include "records/ShowFileStream.h"
#include "show/ConsoleSettings.h"
#include "show/ShowFileClass.h"
#include "show/ShowFileNames.h"
#include "show/ShowFiles.h"
#include "show/ShowFolder.h"
#include "show/ShowRecords.h"
#include "show/ShowSetup.h"
#include "show/backup/TrackingStateClass.h"
#include "show/backup/TrackingStateFileClass.h"
#include "show/legacy/LegacyShow.h"
#include "triggers/timecode/TimecodeClocksClass.h"
#include "values/FixtureClass.h"

namespace {
// --- Replace ---

void PostOpened(const QString& name) {
    const auto [major, minor, build] = openShow->fileVersion;
    PostToConsole("Show " + name + " opened (" + FolderOfPath(currentShowPath) + ")");
    PostToConsole(QString("Show File Version %1.%2.%3").arg(major).arg(minor % 1000).arg(build));
    if (!productMode) {
        const auto [engineMajor, engineMinor, engineBuild] = engineVersion;
        PostToConsole(QString("Running Engine Version %1.%2.%3").arg(engineMajor).arg(engineMinor).arg(engineBuild));
    }
    const auto [libraryMajor, libraryMinor, libraryBuild] = fixtureLibrary->version;
    const QString date = QDateTime::fromSecsSinceEpoch(fixtureLibrary->date).toString("MMMM d yyyy H:mm");
    PostToConsole(QString("Fixture Library Version %1.%2.%3 Date %4")
                      .arg(libraryMajor)
                      .arg(libraryMinor)
                      .arg(libraryBuild)
                      .arg(date));
}

/// The next show sees what was changed of the console's settings in this one.
void StoreConsoleSettings() {
    const auto console = [] {
        EngineGuard guard;
        return engineReady ? std::optional(openShow->settings.console) : std::nullopt;
    }();
    if (console) SaveConsoleSettings(*console);
}

void EndShow() {
    if (openShow == nullptr) return;
    const QString name = FileNameOfPath(currentShowPath);
    PostToConsole("Show " + name + " closed (" + FolderOfPath(currentShowPath) + ")");
    if (!openShow->keepsCheckpoints) {
        fileWorker.Start([checkpoints = openShow->checkpoints] {
            for (const QString& checkpoint : checkpoints) QFile::remove(checkpoint);
        });
    }
    ClearShowData();
}

/// The only place where one show goes and another comes. Without a file that one is a new default show. After an error
/// no show runs.
QString ReplaceShow(const QString& path, const ShowFileContents* file, const QByteArray& library) {
    const ConsoleSettings console = LoadConsoleSettings();
    EngineGuard guard;
    EndShow();
    openShow = std::make_unique<ShowFileClass>();
    NoteShowFile(path);
    NextSequenceNumber(showFileEdition);
    if (file == nullptr) {
        openShow->CreateContent();
        engineInitSettings(library, path, console);
        PostToConsole("New show created");
        return {};
    }
    const QString error = showFileRead(path, *file, ShowReadMode::Full);
    if (!error.isEmpty()) {
        engineLog.Write(error, LogCode::Software);
        return error;
    }
    openShow->earlierSaveTime = std::exchange(openShow->settings.lastSaveTime, FileModifiedTime(path));
    engineInitSettings(library, path, console);
    PostOpened(QFileInfo(path).fileName());
    return {};
}

QString CheckShow(const QString& path, const ShowFileContents& file) {
    ShowObjectList objects;
    return showFileRead(path, file, ShowReadMode::Scan, &objects);
}

// --- The road ---

QString Translated(const char* text) { return QCoreApplication::translate("FacadeCore", text); }

/// The numbered copy of what a show kept unsaved, made unless it is there. Where it can't be made, the file itself.
QString ArchiveCheckpoint(const QString& checkpoint, const QString& showPath) {
    const NumberedFiles copies = {ArchiveFolder(showPath), ShowNameOfPath(showPath), CheckpointFileExtension()};
    QFile file(checkpoint);
    if (copies.folder.isEmpty() || !file.open(QIODevice::ReadOnly)) return checkpoint;
    const QByteArray contents = file.readAll();
    for (const QFileInfo& copy : QDir(copies.folder).entryInfoList({"*" + copies.extension}, QDir::Files)) {
        QFile other(copy.filePath());
        if (copy.size() == contents.size() && other.open(QIODevice::ReadOnly) && other.readAll() == contents) {
            return copy.filePath();
        }
    }
    QDir().mkdir(copies.folder);  // and no folder for the show, whose disk may be away
    int number = 0;
    const QString copy = copies.NextNumberedFileName(number);
    return ReplaceFile(copy, contents) ? copy : checkpoint;
}

bool IsSameFile(const QString& path, const QString& other) {
    return QFile::exists(path) && QFileInfo(path) == QFileInfo(other);
}

QString NoteOfChanges(const QFileInfo& left, const QString& path) {
    return Translated(QT_TRANSLATE_NOOP("FacadeCore", "Unsaved changes from %1 are in\n%2"))
        .arg(QLocale().toString(left.lastModified(), QLocale::ShortFormat), path);
}

class ShowChange {
  public:
    explicit ShowChange(const NextShow& next)
        : next_(next),
          path_(next.path.isEmpty() ? next.source : next.path),
          isLegacy_(next.source.endsWith(legacyShowExtension, Qt::CaseInsensitive)),
          isMadeHere_(!next.contents && (next.source.isEmpty() || isLegacy_)),
          isInPlace_(!next.contents && (next.source == path_ || IsSameFile(next.source, path_))) {}
    ~ShowChange() {
        if (!isInPlace_) QFile::remove(NewFile());
    }
    ShowChange(const ShowChange&) = delete;
    ShowChange& operator=(const ShowChange&) = delete;

    ShowOutcome Run() {
        if (!KeepOwnFile() || !Check() || !Keep() || !Place() || !Replace()) {
            engineLog.Write(outcome_.problem, LogCode::Software);
            return outcome_;
        }
        Tell();
        return outcome_;
    }

  private:
    QString NewFile() const { return path_ + ".new"; }
    bool Refuse(const QString& problem, bool isDamaged = false) {
        outcome_.problem = problem;
        outcome_.isDamaged = isDamaged;
        return false;
    }

    /// The open show again must first hold what was changed in it.
    bool KeepOwnFile() {
        const QString own = [] {
            EngineGuard guard;
            return currentShowPath;
        }();
        if (next_.source.isEmpty() || !IsSameFile(next_.source, own)) return true;
        QString problem;
        KeepOpenShow(&problem);
        return problem.isEmpty() || Refuse(problem);
    }

    /// The bytes that are looked at here are those that will be opened.
    bool Check() {
        if (isMadeHere_ && !CheckLegacy()) return false;
        if (!isInPlace_ && !MakeNewFile()) return false;
        if (!isMadeHere_) {
            if (isInPlace_ && !QFile::exists(path_)) {
                NoteLeftChanges();
                return Refuse(Translated(QT_TRANSLATE_NOOP("FacadeCore", "Show File %1 Doesn't exist.")).arg(path_));
            }
            file_ = ReadShowFile(isInPlace_ ? path_ : NewFile());
            QString damage = CheckShow(path_, file_);
            if (!next_.source.isEmpty()) damage.replace(path_, next_.source);
            if (!damage.isEmpty()) {
                if (isInPlace_) NoteLeftChanges();
                return RefuseDamaged(damage);
            }
        }
        QStringList libraryFolders;
        if (productMode) libraryFolders += ShowsFolder();  // there they are installed, wherever the show lies
        if (!path_.isEmpty()) libraryFolders += QFileInfo(path_).path();
        libraryFolders.removeDuplicates();
        library_ = FindFixtureLibrary(libraryFolders);
        return true;
    }
    bool RefuseDamaged(QString damage) {
        const QString file = next_.source.isEmpty() ? path_ : next_.source;
        if (!damage.contains(file)) damage += "\n" + file;
        return Refuse(Translated(QT_TRANSLATE_NOOP("FacadeCore", "Show Read Error: %1")).arg(damage), true);
    }

    bool CheckLegacy() {
        if (!isLegacy_) return true;
        QFile source(next_.source);
        if (!source.open(QIODevice::ReadOnly)) return RefuseCopy(source.errorString());
        legacy_ = source.readAll();
        const QString damage = CheckLegacyShow(legacy_);
        return damage.isEmpty() || RefuseDamaged(damage);
    }

    /// Complete before it gets its name. In the place of a show that is yet to be made lies what a small one needs.
    bool MakeNewFile() {
        constexpr qsizetype smallShow = 65536;
        QString reason;
        const bool isMade = next_.contents ? ReplaceFile(NewFile(), *next_.contents, &reason)
                            : isMadeHere_  ? ReplaceFile(NewFile(), QByteArray(smallShow, '\0'), &reason)
                                           : CopyFileOver(next_.source, NewFile(), &reason);
        return isMade || RefuseCopy(reason);
    }
    bool RefuseCopy(const QString& reason) {
        const QString file = next_.source.isEmpty() ? path_ : next_.source;
        return Refuse(Translated(QT_TRANSLATE_NOOP("FacadeCore", "Unable to copy %1")).arg(file) + "\n" + reason);
    }

    bool Keep() {
        QString problem;
        if (!KeepOpenShow(&problem)) return Refuse(problem);
        if (!problem.isEmpty()) outcome_.notes += problem;
        return true;
    }

    bool Place() {
        if (isInPlace_) return true;
        QString otherName, problem;
        if (isMadeHere_) {
            QFile::remove(NewFile());  // its room is for the show
            problem = KeepUnderOtherName(path_, &otherName);
        } else if (!next_.contents || IsWorkedIn(path_)) {
            problem = PutInPlace(NewFile(), path_, &otherName);
        } else if (!MoveOver(NewFile(), path_)) {
            problem = "Error writing to file " + path_;
        }
        if (!problem.isEmpty()) return Refuse(problem);
        if (next_.contents && !otherName.isEmpty())
            outcome_.notes += Translated("The changes are in %1").arg(otherName);
        EngineGuard guard;
        // Should a script still save the open show now, it keeps to its own file.
        if (!otherName.isEmpty() && currentShowPath == path_) currentShowPath = otherName;
        return true;
    }

    bool Replace() {
        StoreConsoleSettings();
        QByteArray playback;
        TimecodeClocksClass::InternalClocks clocks;
        QString before;
        {
            EngineGuard guard;
            before = currentShowPath;
            if (engineReady) playback = TrackingStateClass::BuildTrackingState();
            clocks = timecodeClocks.GetInternalClocks();
        }
        if (!next_.isFirst) TrackingStateFileClass::Forget(path_);
        QString error = ReplaceShow(path_, isMadeHere_ ? nullptr : &file_, library_);
        if (!error.isEmpty()) {  // there is no memory for it
            BringBack(before);
        } else if (isLegacy_) {
            const QString readError = ImportLegacyShow(legacy_);
            if (readError.isEmpty()) {
                engineLog.Write(next_.source + " loaded", LogCode::Software);
            } else {
                outcome_.notes += Translated("Show Read Error: %1").arg(readError);
            }
        }
        EngineGuard guard;
        if (engineReady && (next_.keepsPlayback || !error.isEmpty())) {
            TrackingStateClass().Apply(playback, {}, 0);  // the network thread has held the light meanwhile
            timecodeClocks.SetInternalClocks(clocks);
        }
        if (engineReady) openShow->isCopyOfMain = next_.contents.has_value();
        return error.isEmpty() || RefuseDamaged(error);
    }
    /// A stand-by may replace its copy of the main console's show, but not one that somebody has opened for himself.
    static bool IsWorkedIn(const QString& path) {
        EngineGuard guard;
        return currentShowPath == path && engineReady && !openShow->isCopyOfMain;
    }
    void BringBack(const QString& before) const {
        const ShowFileContents file = ReadShowFile(before);
        if (before.isEmpty() || !ReplaceShow(before, &file, library_).isEmpty()) NewShow();
    }

    void Tell() {
        if (path_.isEmpty()) return;
        const bool isStored = !isMadeHere_ || SaveNewShow();
        if (next_.isChosen && isStored) {
            RememberAsLastShow(path_);
            EngineGuard guard;
            if (engineReady) openShow->isLastShow = true;
        }
        if (next_.contents) return;
        NoteMissingTypes();
        if (!next_.keepsPlayback) NoteLeftChanges();
    }
    /// One that finds no room after all counts as changed, so that it is tried again.
    static bool SaveNewShow() {
        SetShowModified(false);
        if (SaveShow().isEmpty()) return true;
        SetShowModified(true);
        return false;
    }

    /// Such a light has its intensity on every channel, also on those that move or reset it.
    void NoteMissingTypes() {
        int lights = 0;
        EngineGuard guard;
        if (!engineReady) return;
        fixturePool->ForEach(
            [&](const FixtureClass& light) { lights += light.libraryType && light.GetType() == nullptr; });
        if (lights == 0) return;
        const char* const text = QT_TRANSLATE_NOOP("FacadeCore",
                                                   "Lights whose types are in no fixture library here: %1\nInstall "
                                                   "theirs by Setup, Software, Update Fixtures.");
        outcome_.notes += Translated(text).arg(lights);
    }

    /// What a crash, or a save that found no room, left of the show. It may be all that there is of it.
    void NoteLeftChanges() {
        for (const QString& left : {CheckpointFileName(path_), CheckpointFileInHome(path_)}) {
            if (!QFile::exists(left)) continue;
            const QString copy = ArchiveCheckpoint(left, path_);
            const QFileInfo file(left);
            if (file.lastModified() <= QFileInfo(path_).lastModified()) continue;
            outcome_.notes += NoteOfChanges(file, copy);
        }
    }

    const NextShow& next_;
    const QString path_;
    const bool isLegacy_;
    const bool isMadeHere_;  ///< what is stored comes into being with the show, and not by a copy
    const bool isInPlace_;   ///< no file gets another name
    ShowFileContents file_;
    QByteArray legacy_;
    QByteArray library_;
    ShowOutcome outcome_;
};
/// What a show without a file left in the home folder becomes one of the console's shows. Returns what to say of it.
QStringList TakeInNamelessShow() {
    const QString left = CheckpointFileName({});
    if (!QFile::exists(left)) return {};
    QString path = PathInShowsFolder("Untitled");
    for (int number = 2; QFile::exists(path); ++number) path = PathInShowsFolder(QString("Untitled %1").arg(number));
    const QFileInfo file(left);
    const QString note = NoteOfChanges(file, path);
    return {QFile::rename(left, path) ? note : NoteOfChanges(file, left)};
}
}  // namespace

ShowOutcome ChangeShow(const NextShow& next) {
    static std::mutex oneAtATime;
    const std::scoped_lock guard(oneAtATime);
    return ShowChange(next).Run();
}

ShowOutcome OpenFirstShow(const StartChoice& choice) {
    ShowOutcome first;
    const auto opens = [&](NextShow next) {
        next.isFirst = true;
        const ShowOutcome outcome = ChangeShow(next);
        first.notes += outcome.notes;
        if (outcome.problem.isEmpty()) return true;
        if (!first.problem.isEmpty()) first.problem += "\n";
        first.problem += outcome.problem;
        return false;
    };
    const auto openAny = [&] {
        const QString asked = choice.path.isEmpty() ? "" : QDir::cleanPath(QFileInfo(choice.path).absoluteFilePath());
        const bool isLegacy = asked.endsWith(legacyShowExtension, Qt::CaseInsensitive);
        if (!asked.isEmpty() && !choice.isNew) {
            const QString converted = isLegacy ? PathInShowsFolder(QFileInfo(asked).completeBaseName()) : QString();
            // The command that starts the console may name the old file for years, and somebody works in the new one.
            const bool isConverted = QFile::exists(converted) && FileModifiedTime(converted) >= FileModifiedTime(asked);
            if (isConverted && opens({.source = converted})) return;
            if (opens({.source = asked, .path = converted})) return;
        }
        if (!asked.isEmpty() && choice.isNew && opens({.path = asked})) return;
        if (productMode && !rescueStart && !choice.isNew) {
            const QString last = LastShowPath();
            const QString usual = DefaultShowPath();
            if (choice.isClean || (last.isEmpty() && !QFile::exists(usual))) {
                if (opens({.path = usual})) return;
            } else if (const QString path = last.isEmpty() ? usual : last; path != asked && opens({.source = path})) {
                return;
            }
        }
        opens({.isChosen = false});
    };
    openAny();
    if (productMode) first.notes += TakeInNamelessShow();
    if (!productMode && !first.notes.isEmpty()) PostToConsole(first.notes.join("\n"));
    if (first.problem.isEmpty()) return first;
    std::cerr << first.problem.toStdString() << std::endl;
    PostToConsole(first.problem);  // only now, for every new show clears the log
    return first;
}

// --- Without the rest of the road ---

void CloseShow() {
    StoreConsoleSettings();
    {
        EngineGuard guard;
        EndShow();
    }
    fileWorker.Finish();
}

void NewShow() {
    const QByteArray library = FindFixtureLibrary({});
    StoreConsoleSettings();
    ReplaceShow({}, nullptr, library);
}

QString OpenShow(const QString& path) {
    const ShowFileContents file = ReadShowFile(path);
    if (QString damage = CheckShow(path, file); !damage.isEmpty()) {
        engineLog.Write(damage, LogCode::Software);
        return damage;
    }
    const QByteArray library = FindFixtureLibrary({QFileInfo(path).path()});
    StoreConsoleSettings();
    return ReplaceShow(path, &file, library);
}
