/*
 * Opens, saves and closes shows for the screen, and brings the facade in line with the show that
 * then runs. The first show has an opening of its own, later ones go through changeShow, and both
 * end in followShow, which resets what belonged to the show before. EngineAccess guards what is
 * shared with the engine; where it tests false, closedShowPath stands in for the path. Problems
 * travel as texts, and an empty one means success.
 */
#include "bramble_ui/facade/ShowApi.h"

#include <QDir>
#include <cmath>

#include "bramble_ui/facade/EngineAccess.h"
#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/facade/OutputApi.h"
#include "bramble_ui/facade/PlaybackStateClass.h"
#include "bramble_ui/facade/SelectionApi.h"
#include "bramble_ui/facade/SettingsApi.h"
#include "bramble_ui/facade/TiedPlaces.h"
#include "core/Edition.h"
#include "core/EngineState.h"
#include "core/SafeFile.h"
#include "core/SettingKeys.h"
#include "core/ShowModified.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/cues/CueListClass.h"
#include "playback/rooms/MemoryControl.h"
#include "programming/SessionClass.h"
#include "show/ShowChange.h"
#include "show/ShowFileClass.h"
#include "show/ShowFileNames.h"
#include "show/ShowFiles.h"
#include "show/ShowFolder.h"
#include "triggers/TimeEventClass.h"

namespace {
constexpr double unitsOfDegree = 10000;

/// True when there is no problem to tell of.
bool tell(const QString& problem) {
    if (problem.isEmpty()) return true;
    engineLog.Write(problem, LogCode::Software);
    emit facadeCore->messageRaised(problem);
    return false;
}

/// The console stands where it stands, whatever show it plays.
void applyStoredLocation() {
    // All three must be stored, or the show keeps the location it has. The false at the end keeps
    // the show from being marked as modified.
    const QVariant latitude = GetSetting(SettingKeys::latitude.name);
    const QVariant longitude = GetSetting(SettingKeys::longitude.name);
    const QVariant name = GetSetting(SettingKeys::location.name);
    if (!latitude.isValid() || !longitude.isValid() || !name.isValid()) return;
    ShowApi::setLocation(latitude.toDouble(), longitude.toDouble(), name.toString(), false);
}

/// Cut at the fourth decimal, but so that a number of four decimals keeps them.
std::int32_t toStoredAngle(double degrees) {
    // The cast cuts towards zero, so a tiny push away from zero rescues a product that falls just
    // short: 515073.9999999999 for 51.5074 still becomes 515074. A fifth decimal is lost: 51.50749
    // gives 515074 too.
    return static_cast<std::int32_t>(std::clamp(degrees, -360.0, 360.0) * unitsOfDegree + std::copysign(1e-6, degrees));
}
}  // namespace

QString ShowApi::showsFolder() { return ShowsFolder(); }

QString ShowApi::pathOfShow(const QString& name) { return PathInShowsFolder(name); }

QString ShowApi::currentShowName() { return ShowNameOfPath(currentShowPath()); }

QString ShowApi::currentShowPath() {
    const QString path = [] {
        const EngineAccess engine;
        return engine ? ::currentShowPath : facadeState.closedShowPath;
    }();
    return path.isEmpty() ? FreeShowPath() : path;
}

QString ShowApi::showOpenError() { return facadeState.showOpenError; }

bool ShowApi::showDirty() { return showModified; }

bool ShowApi::isSaveFailing() {
    const EngineAccess engine;
    return ::openShow != nullptr && ::openShow->keepsCheckpoints;
}

// --- Opening ---

void ShowApi::openFirstShow(bool cleanStart) {
    if (remoteHardware) return;  // the show is that of the console which this one serves
    const bool hasFile = [] {
        const EngineAccess engine;
        return engine && !::currentShowPath.isEmpty();
    }();
    // followShow does nothing unless this is set, so it is set even when the engine has a file
    // already and none is opened here.
    isShowNew = true;
    ShowOutcome outcome;
    if (!hasFile) {
        StartChoice choice = startChoice;
        choice.isClean = cleanStart;
        outcome = OpenFirstShow(choice);
    }
    followShow();
    facadeState.showOpenError = outcome.problem;
    QStringList messages = outcome.notes;
    if (!outcome.problem.isEmpty()) {
        const EngineAccess engine;
        messages.prepend(outcome.problem +
                         (::currentShowPath.isEmpty()
                              ? FacadeCore::tr("\nShow File could not be opened.\nRunning default show.\n")
                              : FacadeCore::tr("\nOpening previous show: %1").arg(ShowNameOfPath(::currentShowPath))));
    }
    facadeState.startMessage = messages.join("\n\n");  // the screen that shows it is yet to come
}

QString ShowApi::takeStartMessage() { return std::exchange(facadeState.startMessage, {}); }

bool ShowApi::changeShow(const NextShow& next) {
    const ShowOutcome outcome = ChangeShow(next);
    // True for a template or a file from another folder, whose show gets a new path. Opening again
    // leaves the path empty, and a show in the shows folder has its source as path, so both keep
    // their tied places. Forgetting has to come before followShow, which looks up the tied page of
    // the DMX input.
    const bool isFromElsewhere = !next.path.isEmpty() && next.path != next.source;
    if (outcome.problem.isEmpty() && isFromElsewhere) forgetGonePlaces();
    followShow(outcome.problem.isEmpty() && !next.keepsPlayback);
    // Other problems are only raised as a message, and clear the error of an earlier opening.
    facadeState.showOpenError = outcome.isDamaged ? outcome.problem : QString();
    QStringList messages = outcome.notes;
    if (outcome.isDamaged) {
        messages += outcome.problem + FacadeCore::tr(
                                          "\nA corrupt Show file was found. It can not be opened.\nPlease "
                                          "load a previous version.");
    } else if (!outcome.problem.isEmpty()) {
        messages += outcome.problem;
    }
    if (!messages.isEmpty()) emit facadeCore->messageRaised(messages.join("\n\n"));
    return outcome.problem.isEmpty();
}

void ShowApi::openShow(bool keepsPlayback) {
    // Asked twice, because a changed show without a file is saved first, and the path of that save
    // is the one to open.
    const auto path = [] {
        const EngineAccess engine;
        return engine ? ::currentShowPath : facadeState.closedShowPath;
    };
    if (path().isEmpty() && showModified) saveFile();
    changeShow({.source = path(), .isChosen = false, .keepsPlayback = keepsPlayback});
    if (!engineReady) changeShow({.isChosen = false});  // its file is gone
}

void ShowApi::openShowFile(const QString& path) {
    const QFileInfo file(path);
    // A show at home is opened where it is. For others the name is cut at the last dot only, so
    // "Tour.v2" plus extension becomes "Tour.v2" in the shows folder.
    const bool isAtHome = file.absolutePath() == showsFolder() && path.endsWith(ShowFileExtension());
    changeShow({.source = path, .path = isAtHome ? path : pathOfShow(file.completeBaseName())});
}

bool ShowApi::newShowFromTemplate(const QString& name, const QString& templatePath) {
    return changeShow({.source = templatePath, .path = pathOfShow(name)});
}

void ShowApi::followShow(bool takesFaders) {
    // The exchange lets a new show be followed once, however many callers ask.
    if (!isShowNew.exchange(false) || !engineReady) return;
    SettingsApi::followDMXInPage();
    const EngineAccess engine;
    if (!engine) return;
    // Must be read before the reset in the next line; the signal further down depends on it.
    const bool wasBlind = bool(facadeState.show.blindEdit.item);
    facadeState.show = {};
    MemoryApi::followMemoryPages();
    MemoryControl::KeepFaderMaster();
    MemoryControl::SetDmxInputMemories({});  // the same channels play other memories now
    OutputApi::rebuildOutputRouting();
    // The counts are copied now, while the engine is held. Inside, the order matters:
    // outputSendHold drops to 0 only after the playback state and the faders are set for the new
    // show.
    engine.afterwards([playlists = std::ssize(cueListPool->orderedLists),
                       pages = std::ssize(MemoryControl::ListPages()), takesFaders] {
        applyStoredLocation();
        playbackState().beginShow(static_cast<int>(playlists), static_cast<int>(pages));
        if (takesFaders) playbackState().applyPlaylistFaders();  // one that runs by itself must not flash
        {
            const EngineAccess ready;
            outputSendHold = 0;
        }
        SelectionApi::determineActiveAttributes();
    });
    if (wasBlind) engine.announce(&FacadeCore::blindModeExited);
    engine.announce(&FacadeCore::showFileOpened);
    // Last: with another page an edit is applied, and one of the show before must have ended by then.
    engine.afterwards([] {
        emit playbackState().memoryPageChanged(playbackState().memoryPageIndex());
        emit playbackState().memoryOffsetChanged(playbackState().memoryOffset());
    });
}

// --- Saving ---

bool ShowApi::keepChanges() {
    QString problem;
    const bool isKept = KeepOpenShow(&problem);
    // Told even when the changes were kept, since a text can come with success too.
    tell(problem);
    return isKept;
}

bool ShowApi::closeShow() {
    if (!keepChanges()) return false;
    {
        const EngineAccess engine;
        // Noted before CloseShow, so that currentShowPath and a later openShow still find the
        // file.
        if (engine) facadeState.closedShowPath = ::currentShowPath;
    }
    CloseShow();
    return true;
}

void ShowApi::startSave() {
    engineLog.Write("Saving Show File", LogCode::Software);
    StartSave();
}

bool ShowApi::saveFile() {
    engineLog.Write("Saving Show File", LogCode::Software);
    return SaveShowInFile().isEmpty();
}

bool ShowApi::saveCurrentShowAs(const QString& name) {
    // The former name has to be read before SaveShow, as keepTiedPlaces needs it afterwards. A
    // failed save leaves the ties alone.
    const QString path = pathOfShow(name), formerName = currentShowName();
    if (!engineReady || !SaveShow(path).isEmpty()) return false;
    keepTiedPlaces(formerName);
    engineLog.Write("File name changed: " + path, LogCode::Software);
    return true;
}

void ShowApi::autoSave() {
    if (isSaveDue.exchange(false)) StartSave(true);
}

bool ShowApi::copyShowFile(const QString& from, const QString& to) {
    // Written beside the target first, so that a copy that breaks off leaves the target untouched.
    // The removal below clears what a failure left behind.
    const QString copy = to + ".new";
    QString reason;
    const QString problem = CopyFileOver(from, copy, &reason)
                                ? PutInPlace(copy, to)
                                : FacadeCore::tr("Unable to copy %1").arg(from) + "\n" + reason;
    QFile::remove(copy);
    return tell(problem);
}

// --- Where the show plays ---

ShowApi::Location ShowApi::location() {
    const EngineAccess engine;
    if (!engine) return {"UNKNOWN"};
    return {showSettings->locationName, showSettings->latitude / unitsOfDegree,
            showSettings->longitude / unitsOfDegree};
}

void ShowApi::setLocation(double latitude, double longitude, const QString& name, bool isChange) {
    const EngineAccess engine;
    if (!engine) return;
    // A tuple of references: assigning to it writes into the show's settings. The comparison is
    // made in stored units, so 51.50741 against a stored 515074 is no change, and neither the
    // schedule nor the modified mark is touched.
    auto stored = std::tie(showSettings->latitude, showSettings->longitude, showSettings->locationName);
    const std::tuple wanted(toStoredAngle(latitude), toStoredAngle(longitude), name);
    if (stored == wanted) return;
    stored = wanted;
    timeEventPagePool->RebuildSchedule();
    if (isChange) SetShowModified(true);
}
