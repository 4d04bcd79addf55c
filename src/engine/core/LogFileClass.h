#pragma once

#include <QFile>
#include <QString>
#include <mutex>
#include <source_location>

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
/// may write; each line is on its way to the disk when Write returns, and a message repeated at once is written once.
/// Before Open and after Close nothing is written.
class LogFileClass {
  public:
    /// Starts generation 1, the file "<basePath>-1.log".
    void Open(const QString& basePath);
    void Write(const QString& message, LogCode code);
    /// False when the log was not open.
    bool Close();

  private:
    void WriteLocked(const QString& message, LogCode code);

    std::mutex mutex_;
    QFile file_;
    QByteArray lastMessage_;  ///< bytes of its own, not the text that the caller's thread still holds
};

inline LogFileClass engineLog;

/// " [file line]", the ending of a message that points at a place in the source.
QString SourcePlace(std::source_location place = std::source_location::current());
