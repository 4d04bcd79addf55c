#pragma once

#include <QString>
#include <deque>
#include <vector>

/// Colours of messages, as 0xBBGGRR.
enum class MessageColour : int { Plain = 0, Red = 0xFF, Green = 0xFF00, Blue = 0xFF0000 };

/// The short messages that a programming session shows to its operator, oldest first, and the message boxes that it
/// asks the screen to open. Only the newest messages are kept. Guarded by the engine lock, like the session that owns
/// it.
class MessageLogClass {
  public:
    struct Entry {
        qint64 time;  ///< seconds since 1970, UTC
        QString text;
        MessageColour colour;
        bool bold;
        bool flag;
    };
    struct MessageBox {
        QString title;
        QString text;
        bool operator==(const MessageBox&) const = default;
    };
    /// The item that a message is about. Its number is in thousandths.
    struct Item {
        int number;
        QString label;
        QString listName;
    };

    explicit MessageLogClass(int limit) : limit_(limit) {}

    /// Adds a message and copies it to the log file. The text may begin with its own mark-up, tags between "<" and
    /// ">" separated by ";": bold, red, green, blue.
    void Post(const QString& text, MessageColour colour = MessageColour::Plain, bool bold = false, bool flag = false);
    /// Posts "<prefix><number> <label>, <list><suffix>".
    void PostCueMessage(const QString& prefix, const Item& item, MessageColour colour = MessageColour::Plain,
                        bool bold = false, bool flag = false, const QString& suffix = {});
    void Clear();
    /// Asks for a box. One that already waits is not asked for again, and of a flood only the first boxes come.
    void OpenBox(const QString& title, const QString& text);

    const std::deque<Entry>& entries() const { return entries_; }

    std::vector<MessageBox> pendingBoxes;  ///< oldest first; the screen takes them

  private:
    const int limit_;
    std::deque<Entry> entries_;
};

/// The console session's log, through which every part of the engine speaks to the operator; null while there is no
/// such session. Guarded by the engine lock.
inline MessageLogClass* consoleMessageLog = nullptr;

/// Posts to the console session's log, from any thread; without a console session the message is dropped.
void PostToConsole(const QString& text, MessageColour colour = MessageColour::Plain, bool bold = false);
