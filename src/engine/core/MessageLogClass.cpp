/*
 * Turns messages into entries of a bounded list and copies them to the log file. Cue messages are
 * put together as text first and then take the same path as the others. Apart from PostToConsole,
 * the functions take no lock themselves and rely on the caller to hold the engine lock.
 */
#include "core/MessageLogClass.h"

#include <algorithm>

#include "core/EngineClock.h"
#include "core/EngineLock.h"
#include "core/LogFileClass.h"
#include "core/NumberText.h"

void MessageLogClass::Post(const QString& text, MessageColour colour, bool bold, bool flag) {
    engineLog.Write(text, LogCode::StatusLog);
    QString message = text;
    if (text.startsWith('<')) {
        const qsizetype end = text.indexOf('>');
        // "<bold;red>Stop" gives the tags "bold" and "red" and the message "Stop". Without a ">"
        // the tags are still read, but the text is shown whole. Unknown tags are ignored, and the
        // last colour wins.
        const QString markup = text.mid(1, end < 0 ? -1 : end - 1).toLower();
        for (const QString& tag : markup.split(';')) {
            if (tag == "bold") bold = true;
            if (tag == "blue") colour = MessageColour::Blue;
            if (tag == "red") colour = MessageColour::Red;
            if (tag == "green") colour = MessageColour::Green;
        }
        message = text.mid(end + 1);
    }
    entries_.push_back({GetLocalTime().toSecsSinceEpoch(), message, colour, bold, flag});
    while (static_cast<int>(entries_.size()) > limit_) entries_.pop_front();
}

void MessageLogClass::PostCueMessage(const QString& prefix, const Item& item, MessageColour colour, bool bold,
                                     bool flag, const QString& suffix) {
    const QString label = item.label.isEmpty() ? QString() : " " + item.label;
    Post(prefix + FormatThousandths(item.number) + label + ", " + item.listName + suffix, colour, bold, flag);
}

void MessageLogClass::Clear() { entries_.clear(); }

void MessageLogClass::OpenBox(const QString& title, const QString& text) {
    constexpr std::size_t most = 10;
    const MessageBox box{title, text};
    const bool isWaiting = std::ranges::find(pendingBoxes, box) != pendingBoxes.end();
    if (!isWaiting && pendingBoxes.size() < most) pendingBoxes.push_back(box);
}

void PostToConsole(const QString& text, MessageColour colour, bool bold) {
    // Taken before the test, so that the log cannot go away between test and use.
    EngineGuard guard;
    if (consoleMessageLog != nullptr) consoleMessageLog->Post(text, colour, bold);
}
