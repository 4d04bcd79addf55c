#pragma once

#include <QString>
#include <functional>

class QObject;

/// The computer that the console is: its network, its fixture library, its logs.
class SystemApi {
  public:
    /// Of the interface that carries the multicasts; empty what it doesn't have.
    struct Network {
        QString address, netmask, gateway;
    };
    static Network network();

    static QString fixtureLibraryDate();
    /// Installs that library, keeps the one before under a name with the date, and opens the show again. A failure
    /// changes nothing, and the operator hears of it by messageRaised.
    static void backupFixtureLibrary(const QString& path);

    /// Packs the logs into an archive in that folder, or without one in the home folder. `done` is called later, while
    /// the owner lives, with the archive's path or with why there is none.
    static void exportLogs(const QString& folder, QObject* owner,
                           std::function<void(const QString& archive, const QString& error)> done);
};
