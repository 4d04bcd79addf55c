#pragma once

#include <QFile>
#include <QString>
#include <mutex>
#include <source_location>

#include "core/FileWorkerClass.h"

/// What a log line is about; each code stands for the two words, severity and area, that the line shows.
enum class LogCode : int {
    CriticalSoftware = 1,
    CriticalHardware = 2,
    Software = 3,
    Hardware = 4,
    UserSoftware = 5,
    UserHardware = 6,
    Backup = 101,
    CriticalBackup = 102,
    Json = 201,
    Quendal = 202,
    Lua = 301,
    Setup = 401,
    Record = 402,
    Select = 403,
    Control = 404,
    Play = 405,
    PlayCues = 406,
    PlayMemory = 407,
    StatusLog = 408,
    Button = 409,
    Encoder = 410,
    Slider = 411,
    TouchButton = 412,
    Input = 413,
    Softkey = 414,
    TabBar = 415,
};

/// The program's log file. Opening it moves the logs of the last runs one generation back; ten are kept. Any thread
/// may write, and none waits for the disk: a thread of the log's own takes each line there at once. A message repeated
/// at once is written once. Before Open and after Close nothing is written.
class LogFileClass {
  public:
    /// Starts generation 1, the file "<basePath>-1.log".
    void Open(const QString& basePath);
    void Write(const QString& message, LogCode code);
    /// Waits until the file has all lines said so far.
    void Finish() { writer_.Finish(); }
    /// Finishes, too. False when the log was not open.
    bool Close();

  private:
    void WriteLocked(const QString& message, LogCode code);
    void TakeLinesToFile();

    QFile file_;  ///< the writer's, while the log is open
    std::mutex mutex_;
    bool isOpen_ = false;
    QByteArray lines_;               ///< not yet taken by the writer
    QByteArray lastMessage_;         ///< bytes of its own, not the text that the caller's thread still holds
    FileWorkerClass writer_{"Log"};  // last, so that it ends first
};

inline LogFileClass engineLog;

/// " [file line]", the ending of a message that points at a place in the source.
QString SourcePlace(std::source_location place = std::source_location::current());
