/*
 * Queues log lines in memory and lets a worker thread append them to the current file. A line
 * passes under the mutex into one byte buffer. The job that was started for that buffer takes it
 * whole and writes it with the mutex released, so a slow disk does not hold up the threads that
 * log. The file object belongs to the worker's jobs between opening and closing, which is why
 * closing first stops new lines and then waits for the worker.
 */
#include "core/LogFileClass.h"

#include <sched.h>

#include <utility>

#include "core/EngineClock.h"

namespace {
constexpr int generations = 10;
constexpr qint64 longestLog = 100'000'000;     ///< bytes; it goes on in a new file, as at a start
constexpr qsizetype mostWaiting = 10'000'000;  ///< bytes; what is said beyond them while the disk hangs is lost

std::pair<const char*, const char*> SeverityAndArea(LogCode code) {
    switch (code) {
        case LogCode::CriticalSoftware:
            return {"Crit", "Software"};
        case LogCode::CriticalHardware:
            return {"Crit", "Hardware"};
        case LogCode::Software:
            return {"Diag", "Software"};
        case LogCode::Hardware:
            return {"Diag", "Hardware"};
        case LogCode::UserSoftware:
            return {"User", "Software"};
        case LogCode::UserHardware:
            return {"User", "Hardware"};
        case LogCode::Backup:
            return {"Diag", "Backup"};
        case LogCode::CriticalBackup:
            return {"Crit", "Backup"};
        case LogCode::Json:
            return {"Crit", "JSON"};
        case LogCode::Quendal:
            return {"Hardware", "Quendal"};
        case LogCode::Lua:
            return {"Diag", "Lua"};
        case LogCode::Setup:
            return {"User", "Setup"};
        case LogCode::Record:
            return {"User", "Record"};
        case LogCode::Select:
            return {"User", "Select"};
        case LogCode::Control:
            return {"User", "Control"};
        case LogCode::Play:
            return {"User", "Play"};
        case LogCode::PlayCues:
            return {"User", "Play Cues"};
        case LogCode::PlayMemory:
            return {"User", "Play Memory"};
        case LogCode::StatusLog:
            return {"User", "Status Log"};
        case LogCode::Button:
            return {"Hardware", "Button"};
        case LogCode::Encoder:
            return {"Hardware", "Encoder"};
        case LogCode::Slider:
            return {"Hardware", "Slider"};
        case LogCode::TouchButton:
            return {"Hardware", "TS Button"};
        case LogCode::Input:
            return {"User", "Input"};
        case LogCode::Softkey:
            return {"User", "Softkey"};
        case LogCode::TabBar:
            return {"User", "TabBar"};
    }
    // Reached by a value that no case names, such as a number cast to the enum; the line is still
    // logged.
    return {"Crit", "??"};
}

// Moves the files from the oldest down, "-9" to "-10" first and "-1" to "-2" last, because
// QFile::rename does not overwrite a file that exists.
void BeginFile(QFile& file, const QString& basePath) {
    const auto generation = [&](int n) { return QString("%1-%2.log").arg(basePath).arg(n); };
    file.close();
    for (int n = generations - 1; n >= 1; --n) {
        QFile::remove(generation(n + 1));
        QFile::rename(generation(n), generation(n + 1));
    }
    // Still there only if its rename failed; append mode would then go on in the old log.
    QFile::remove(generation(1));
    file.setFileName(generation(1));
    file.open(QIODevice::WriteOnly | QIODevice::Append | QIODevice::Text);
}
}  // namespace

void LogFileClass::Open(const QString& basePath) {
    // Waits for the jobs of an earlier log, so that none of them uses the file while it changes
    // here.
    Close();
    BeginFile(file_, basePath);
    if (!file_.isOpen()) return;
    // Run as a job because sched_setscheduler with 0 applies to the calling thread, which must be
    // the writer.
    writer_.Start([] {
        const sched_param parameters{};
        sched_setscheduler(0, SCHED_BATCH, &parameters);  // it wakes for each line, and interrupts nobody for it
    });
    std::scoped_lock guard(mutex_);
    isOpen_ = true;
    // Otherwise a first message equal to the last one of the previous log would be dropped as a
    // repetition.
    lastMessage_.clear();
    WriteLocked("Log File Version 2.0.0", LogCode::Software);
}

void LogFileClass::Write(const QString& message, LogCode code) {
    std::scoped_lock guard(mutex_);
    WriteLocked(message, code);
}

bool LogFileClass::Close() {
    {
        std::scoped_lock guard(mutex_);
        if (!std::exchange(isOpen_, false)) return false;
    }
    // Called with the mutex released: the pending job needs it to take the lines, and would wait
    // for ever.
    Finish();
    file_.close();
    return true;
}

void LogFileClass::WriteLocked(const QString& message, LogCode code) {
    const QByteArray text = message.toUtf8().replace('\n', ' ');  // one line for each record
    // The limit is tested before the line is added, so the last line may exceed it. A line dropped
    // here is not remembered as the last message.
    if (!isOpen_ || text == lastMessage_ || lines_.size() >= mostWaiting) return;
    lastMessage_ = text;
    const auto [severity, area] = SeverityAndArea(code);
    const QByteArray time = GetLocalTime().toString("yyyy-MM-dd h:mm:ss.zzz").toUtf8();
    // A buffer with lines in it already has a job coming that will take this line too. The new job
    // cannot look too early, as it needs the mutex held here.
    if (lines_.isEmpty()) writer_.Start([this] { TakeLinesToFile(); });
    lines_ += time + '\t' + severity + '\t' + area + '\t' + text + '\n';
}

void LogFileClass::TakeLinesToFile() {
    std::unique_lock guard(mutex_);
    const QByteArray lines = std::exchange(lines_, {});
    guard.unlock();
    // Not open when starting a new file has failed; the lines taken are then dropped.
    if (!file_.isOpen()) return;
    // A batch is not split: with 99,999,000 bytes in the file, 2,000 more go whole into the new
    // one.
    if (file_.size() + lines.size() > longestLog) {
        BeginFile(file_, file_.fileName().chopped(qsizetype(qstrlen("-1.log"))));
    }
    file_.write(lines);
    file_.flush();
}

QString SourcePlace(std::source_location place) { return QString(" [%1 %2]").arg(place.file_name()).arg(place.line()); }
