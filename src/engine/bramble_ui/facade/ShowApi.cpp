#include "bramble_ui/facade/ShowApi.h"

#include <QDir>
#include <cmath>

#include "bramble_ui/facade/EngineAccess.h"
#include "bramble_ui/facade/OutputApi.h"
#include "bramble_ui/facade/PlaybackStateClass.h"
#include "bramble_ui/facade/SelectionApi.h"
#include "core/Edition.h"
#include "core/EngineState.h"
#include "core/SafeFile.h"
#include "core/SettingsStore.h"
#include "core/ShowModified.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/CueListClass.h"
#include "playback/rooms/MemoryControl.h"
#include "programming/SessionClass.h"
#include "show/ShowFileNames.h"
#include "show/ShowFiles.h"
#include "show/legacy/LegacyShow.h"
#include "triggers/TimeEventClass.h"
#include "values/BufferValue.h"

namespace {
constexpr char lastShowKey[] = "LastShowName";
constexpr double unitsOfDegree = 10000;

QString defaultShowName() { return FacadeCore::tr("DefaultShow"); }

QString pathInShowsFolder(const QString& name) { return ShowApi::showsFolder() + "/" + name + ShowFileExtension(); }

/// A typed name stays one name in one folder.
QString asFileName(QString name) {
    name.replace('/', '_').replace('\\', '_');
    return name.isEmpty() ? FacadeCore::tr("No Name") : name;
}

void setCurrentPath(const QString& path) {
    facadeState.showFolder = QFileInfo(path).absolutePath();
    facadeState.showName = ShowNameOfPath(path);
}

/// For a show that has no file yet, and must not take that of another one.
QString findFreePath() {
    QString path = pathInShowsFolder(defaultShowName());
    for (int number = 2; QFile::exists(path); ++number) {
        path = pathInShowsFolder(QString("%1 %2").arg(defaultShowName()).arg(number));
    }
    return path;
}

/// Only the shows folder is looked into at the next start.
void rememberAsLastShow() {
    if (facadeState.showFolder == ShowApi::showsFolder()) SetSetting(lastShowKey, facadeState.showName);
}

bool tell(const QString& failure) {
    engineLog.Write(failure, LogCode::Software);
    emit facadeCore->messageRaised(failure);
    return false;
}

/// The caller tells the operator of a failure, so the engine's own message box stays shut.
QString saveUntold(const QString& path) {
    QString reason;
    const QString error = SaveShow(path, &reason);
    if (error.isEmpty()) return {};
    EngineAccess().session().messageLog.pendingMessageBox.reset();
    return reason.isEmpty() ? error : error + "\n" + reason;
}

bool saveTo(const QString& path) {
    const QString error = saveUntold(path);
    facadeState.show.dirtySinceMs = -1;
    if (!error.isEmpty()) return tell(error);
    setCurrentPath(path);
    facadeState.previousShowPath = path;
    rememberAsLastShow();
    return true;
}

/// The file that has the name is moved aside only when the copy is complete, and `mayGoOn` has agreed.
bool copyIntoPlace(const QString& from, const QString& to, const std::function<bool()>& mayGoOn) {
    const QString copy = to + ".new";
    const QString failure = FacadeCore::tr("Unable to copy %1").arg(from);
    if (QString reason; !CopyFileOver(from, copy, &reason)) return tell(failure + "\n" + reason);
    const bool isInPlace = mayGoOn() && ShowApi::moveAsideExistingFile(to) && (MoveOver(copy, to) || tell(failure));
    QFile::remove(copy);
    return isInPlace;
}

QString noteDamage(const QString& error) {
    facadeState.showOpenError += error;
    engineLog.Write(" SHOW FILE PROBLEM: " + error, LogCode::Software);
    return FacadeCore::tr("Show Read Error: %1").arg(error);
}

/// The open show plays on, and no file is moved, unless there is a sound copy to take its place.
bool closeShowForCopy(const QString& from, const QString& to) {
    return copyIntoPlace(from, to, [&] {
        const QString damage = CheckShowFile(from);
        return damage.isEmpty() ? ShowApi::closeShow() : tell(noteDamage(damage));
    });
}

/// One that gets no file is closed again.
bool saveNewShow(const QString& path) {
    const QString error = saveUntold(path);
    if (error.isEmpty()) return true;
    CloseShow();
    return tell(error);
}

/// Saves a show of the older format as one of today's, as far as it can be read. False when there is no such file then.
bool convertLegacyShow(const QString& from, const QString& to, QString& readError) {
    const QFileInfo file(from);
    if (!file.isReadable() || file.size() == 0) return tell(FacadeCore::tr("Unable to copy %1").arg(from));
    if (!ShowApi::closeShow() || !ShowApi::moveAsideExistingFile(to)) return false;
    readError = ImportLegacyShow(from);
    return saveNewShow(to);
}

bool makeDefaultShow(const QString& path) {
    if (!ShowApi::closeShow() || !ShowApi::moveAsideExistingFile(path)) return false;
    NewShow();
    return saveNewShow(path);
}

void startDefaultShow() {
    const QString path = pathInShowsFolder(defaultShowName());
    NewShow();
    setCurrentPath(ShowApi::moveAsideExistingFile(path) ? path : findFreePath());
    saveTo(ShowApi::currentShowPath());
}

/// Empty when the file has opened; else the first words of the message.
QString tryToOpen(const QString& path) {
    if (!QFile::exists(path)) {
        facadeState.showOpenError += QFileInfo(path).fileName() + FacadeCore::tr(" Show file doesn't exist");
        return FacadeCore::tr("Show File %1 Doesn't exist.").arg(path);
    }
    const QString error = OpenShow(path);
    return error.isEmpty() ? error : noteDamage(error);
}

/// The console stands where it stands, whatever show it plays.
void applyStoredLocation() {
    const QVariant latitude = GetSetting("TsyLocaleLatitude");
    const QVariant longitude = GetSetting("TsyLocaleLongitude");
    const QVariant name = GetSetting("TsyLocaleLocationString");
    if (!latitude.isValid() || !longitude.isValid() || !name.isValid()) return;
    const EngineAccess engine;
    const bool wasModified = showModified;
    ShowApi::setLocation(latitude.toDouble(), longitude.toDouble(), name.toString());
    // A save would make a stand-by's show another one than the main console's, and have that fetched again.
    if (backupFollowerFlag && !wasModified) SetShowModified(false);
}

/// Cut at the fourth decimal, but so that a number of four decimals keeps them.
std::int32_t toStoredAngle(double degrees) {
    return static_cast<std::int32_t>(std::clamp(degrees, -360.0, 360.0) * unitsOfDegree + std::copysign(1e-6, degrees));
}
}  // namespace

QString ShowApi::showsFolder() { return ShowsFolder(); }

QString ShowApi::pathOfShow(const QString& name) { return pathInShowsFolder(asFileName(name)); }

QString ShowApi::currentShowName() { return facadeState.showName; }

QString ShowApi::currentShowPath() { return facadeState.showFolder + "/" + facadeState.showName + ShowFileExtension(); }

QString ShowApi::showOpenError() { return facadeState.showOpenError; }

bool ShowApi::showDirty() { return showModified; }

// --- Opening ---

void ShowApi::openFirstShow(bool cleanStart) {
    if (remoteHardware) return;  // the show is that of the console which this one serves
    const bool hasFile = [] {
        const EngineAccess engine;
        return engine && !::currentShowPath.isEmpty();
    }();
    const QString last = GetSetting(lastShowKey).toString();
    setCurrentPath(pathInShowsFolder(last.isEmpty() ? defaultShowName() : asFileName(last)));
    const bool isFirstStart = last.isEmpty() && !QFile::exists(currentShowPath());
    if (hasFile) {
        isShowNew = true;
    } else if (rescueStart) {
        NewShow();
    } else if (cleanStart || isFirstStart) {
        startDefaultShow();
    } else {
        return openShow();
    }
    followShow();
}

void ShowApi::openShow() {
    facadeState.showOpenError.clear();
    const QString path = currentShowPath();
    const QString previous = facadeState.previousShowPath;
    QString message = tryToOpen(path);
    if (message.isEmpty()) {
        rememberAsLastShow();
    } else if (!previous.isEmpty() && previous != path && tryToOpen(previous).isEmpty()) {
        message += FacadeCore::tr("\nOpening previous show: %1").arg(ShowNameOfPath(previous));
    } else {
        message += FacadeCore::tr("\nCreating default show.");
        startDefaultShow();
    }
    followShow();
    if (message.isEmpty()) return;
    engineLog.Write(QString(message).replace('\n', ' '), LogCode::Software);
    emit facadeCore->messageRaised(message);
}

void ShowApi::followShow() {
    if (!isShowNew.exchange(false)) return;
    const EngineAccess engine;
    if (!engine) return;
    const bool wasBlind = bool(facadeState.show.blindItem);
    facadeState.show = {};
    pinnedBuffer = {};
    engine.session().SwitchMode(liveBuffer);
    OutputApi::setGrandMaster(facadeState.grandMaster);
    OutputApi::setGrandMasterBlackout(facadeState.isGrandMasterBlackout);
    MemoryControl::SetFaderMasterBlackout(MemoryControl::GetFaderMaster().isBlackout);
    OutputApi::rebuildOutputRouting();
    outputSendHold = 0;
    engine.afterwards([path = ::currentShowPath, playlists = std::ssize(cueListPool->orderedLists),
                       pages = std::ssize(MemoryControl::ListPages())] {
        setCurrentPath(path.isEmpty() ? findFreePath() : path);
        if (!path.isEmpty()) facadeState.previousShowPath = path;
        applyStoredLocation();
        playbackState().keepWithin(static_cast<int>(playlists), static_cast<int>(pages));
        SelectionApi::determineActiveAttributes();
    });
    if (wasBlind) engine.announce(&FacadeCore::blindModeExited);
    engine.announce(&FacadeCore::showFileOpened);
}

void ShowApi::openShowFile(const QString& path) {
    const QFileInfo file(path);
    const QString target = pathInShowsFolder(asFileName(file.completeBaseName()));
    facadeState.showOpenError.clear();
    QString legacyError;
    const bool isLegacy = path.endsWith(legacyShowExtension, Qt::CaseInsensitive);
    const bool isInPlace = file.exists() && file == QFileInfo(target);
    const bool isThere = isLegacy    ? convertLegacyShow(path, target, legacyError)
                         : isInPlace ? closeShow()
                                     : closeShowForCopy(path, target);
    if (isThere) setCurrentPath(target);
    if (isThere || !engineReady) openShow();
    // No error of opening: what could be read is the open show now.
    if (isThere && !legacyError.isEmpty()) tell(FacadeCore::tr("Show Read Error: %1").arg(legacyError));
}

bool ShowApi::newShowFromTemplate(const QString& name, const QString& templatePath) {
    const QString target = pathOfShow(name);
    const bool isMade = templatePath.isEmpty() ? makeDefaultShow(target) : closeShowForCopy(templatePath, target);
    if (isMade) setCurrentPath(target);
    if (isMade || !engineReady) openShow();
    return isMade;
}

// --- Saving ---

bool ShowApi::closeShow() {
    if (engineReady && showModified && !saveFile()) return false;
    CloseShow();
    return true;
}

bool ShowApi::saveFile() {
    followShow();  // a show that a script has just opened must not take the file of the one before
    if (!engineReady) return false;
    engineLog.Write("Saving Show File", LogCode::Software);
    const QString ownPath = [] {
        const EngineAccess engine;
        return ::currentShowPath;
    }();
    return saveTo(ownPath.isEmpty() ? currentShowPath() : ownPath);
}

bool ShowApi::saveCurrentShowAs(const QString& name) {
    followShow();
    const QString path = pathOfShow(name);
    if (!engineReady || !saveTo(path)) return false;
    engineLog.Write("File name changed: " + path, LogCode::Software);
    return true;
}

void ShowApi::autoSave() {
    const EngineAccess engine;
    qint64& since = facadeState.show.dirtySinceMs;
    if (!engine || !showModified) {
        since = -1;
        return;
    }
    const qint64 now = GetEngineTimeMs().time_since_epoch().count();
    if (since < 0) since = now;
    const qint64 interval = showSettings->checkpointIntervalSeconds * qint64{1000};
    if (interval > 0 && now - since >= interval) engine.afterwards(saveFile);
}

bool ShowApi::copyShowFile(const QString& from, const QString& to) {
    return copyIntoPlace(from, to, [] { return true; });
}

bool ShowApi::moveAsideExistingFile(const QString& path) {
    const QFileInfo file(path);
    if (!file.exists()) return true;
    const QString stem = file.path() + "/" + file.completeBaseName() + FacadeCore::tr("_MOVED_");
    QString aside;
    QDateTime time = GetLocalTime();
    do {
        aside = stem + time.toString("ddd_MMM_dd_yyyy_hh_mm_ss") + "." + file.suffix();
        time = time.addSecs(1);
    } while (QFile::exists(aside));
    return QFile::rename(path, aside) || tell(FacadeCore::tr("Unable to move %1 aside").arg(path));
}

// --- Where the show plays ---

ShowApi::Location ShowApi::location() {
    const EngineAccess engine;
    if (!engine) return {"UNKNOWN"};
    return {showSettings->locationName, showSettings->latitude / unitsOfDegree,
            showSettings->longitude / unitsOfDegree};
}

void ShowApi::setLocation(double latitude, double longitude, const QString& name) {
    const EngineAccess engine;
    if (!engine) return;
    auto stored = std::tie(showSettings->latitude, showSettings->longitude, showSettings->locationName);
    const std::tuple wanted(toStoredAngle(latitude), toStoredAngle(longitude), name);
    if (stored == wanted) return;
    stored = wanted;
    timeEventPagePool->RebuildSchedule();
    SetShowModified(true);
}
