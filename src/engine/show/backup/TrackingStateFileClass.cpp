#include "show/backup/TrackingStateFileClass.h"

#include <QFile>
#include <array>

#include "core/EngineState.h"
#include "core/FileWorkerClass.h"
#include "core/LogFileClass.h"
#include "core/SafeFile.h"
#include "records/ShowSettings.h"
#include "show/ShowFileClass.h"
#include "show/ShowFileNames.h"
#include "show/ShowFiles.h"
#include "show/backup/TrackingStateClass.h"

namespace {
QString StateFileName(const QString& showPath) { return SideFileName(showPath, ".state"); }

/// A full disk takes the text where the last one stands. Half of one is no state, for its CRC is wrong.
bool WriteState(const QString& path, const QByteArray& text) {
    if (ReplaceFile(path, text)) return true;
    QFile file(path);
    return file.open(QIODevice::ReadWrite | QIODevice::ExistingOnly) && file.write(text) == text.size() &&
           file.flush() && file.resize(text.size());
}
}  // namespace

void TrackingStateFileClass::PrepareShow() {
    if (currentShowPath.isEmpty() || !LoadSavedState(currentShowPath) || showSettings == nullptr) return;
    showPath_ = currentShowPath;
    if (showSettings->console.enableOutputAtStartup) return;
    engineLog.Write("Outputs Not Enabled, Recovery data found", LogCode::Software);
    outputsEnabled = false;
}

bool TrackingStateFileClass::LoadSavedState(const QString& showPath) {
    constexpr qint64 tooLarge = 102400;
    fileWorker.Finish();  // the same show may just have closed, and its file be about to go
    QFile file(StateFileName(showPath));
    if (!file.open(QIODevice::ReadOnly) || file.size() >= tooLarge) return false;
    // A crash right after a save leaves a state that still bears the earlier stamp.
    const std::array ownStamps = {openShow->settings.lastSaveTime, openShow->earlierSaveTime};
    const QByteArray text = file.readAll();
    file.close();
    // A start marks the state that it takes up, and its first tick writes the file anew. One mark may stem from a power
    // cut, but by a state with two the program ends.
    if (text.endsWith("!!")) return false;
    if (file.open(QIODevice::Append)) file.write("!");
    file.close();
    return TrackingStateClass().Apply(text, ownStamps) == TrackingStateClass::Result::Applied;
}

void TrackingStateFileClass::Update() {
    if (showPath_ != currentShowPath) Close();  // saved under another name
    const EngineTime now = nowMs;
    // A slow disk gets the next text when it has taken the last.
    if (currentShowPath.isEmpty() || now < nextUpdate_ || !fileWorker.IsIdle()) return;
    showPath_ = currentShowPath;
    nextUpdate_ = now + std::chrono::seconds(1);
    const QByteArray text = TrackingStateClass::BuildTrackingState();
    if (text == std::exchange(lastText_, text)) return;
    fileWorker.Start([path = StateFileName(showPath_), text] {
        if (!WriteState(path, text)) engineLog.Write("Error writing to file " + path, LogCode::Backup);
    });
}

void TrackingStateFileClass::Close() {
    if (!keepRecoveryData) Forget(showPath_);
    *this = {};
}

void TrackingStateFileClass::Forget(const QString& showPath) {
    if (showPath.isEmpty()) return;
    fileWorker.Start([path = StateFileName(showPath)] { QFile::remove(path); });
}
