#pragma once

#include <QByteArray>
#include <QStringList>
#include <optional>

// The one road on which a show takes the place of another: check, keep, place, replace, tell. Until "replace" nothing
// has happened: the show before plays on, and its files and all others are as they were. Whatever is refused ends
// there. One change runs at a time, on any thread; the caller doesn't hold the engine lock, for this waits for disks.

struct NextShow {
    QString source{};  ///< any kind of show file; empty for a new default show
    QString path{};    ///< its file from now on. Empty: the source itself, or none before the first save
    std::optional<QByteArray> contents{};  ///< of the source, when a stand-by has them from its main console
    bool isChosen = true;                  ///< the next start opens it
    bool keepsPlayback = false;            ///< the same show again goes on where it stood
    bool isFirst = false;                  ///< of this run of the program: it goes on where a crash has left it
};

struct ShowOutcome {
    QString problem{};       ///< the file and the reason; empty when the show has changed
    bool isDamaged = false;  ///< the problem is that the file is no sound show
    QStringList notes{};     ///< what the operator should know all the same
};

ShowOutcome ChangeShow(const NextShow& next);

/// What the program was started with.
struct StartChoice {
    QString path{};        ///< of a switch; empty for the show of last time
    bool isNew = false;    ///< the switch asks for a new show in that file
    bool isClean = false;  ///< begin with a fresh default show
};
inline StartChoice startChoice;

/// Opens the show that was asked for, else that of last time, else a default show without a file: some show runs
/// afterwards. The engine alone has no show of last time.
ShowOutcome OpenFirstShow(const StartChoice& choice);
