#pragma once

#include <QByteArray>
#include <QString>
#include <string_view>

class TelnetSessionClass;

// What a main console answers to the "xfer" lines of its API, and how a show file travels in such an answer.

/// Answers "state:tracking", "state:saved" and "show:current"; nothing else gets a reply. Called in the tick.
void HandleXfer(TelnetSessionClass& session, std::string_view request);

/// A file in its frame, read off the front of what has come in so far.
struct ReceivedFile {
    enum class State { Incomplete, Damaged, Whole };

    explicit ReceivedFile(QByteArrayView bytes);

    State state = State::Incomplete;
    qsizetype frameSize = 0;  ///< of a damaged frame as far as it is known
    QString name;             ///< as the sender gave it
    QByteArrayView contents;
};
