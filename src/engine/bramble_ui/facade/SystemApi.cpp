/*
 * Tells the GUI about the console's network and its fixture library, installs another library and
 * packs the logs with 7z. An installation works on files beside the installed library, replaces it
 * in the last step only and then opens the show again. Packing runs in a process of its own, so
 * exportLogs returns at once and one of two queued handlers calls done later.
 */
#include "bramble_ui/facade/SystemApi.h"

#include <QProcess>

#include "bramble_ui/facade/EngineAccess.h"
#include "bramble_ui/facade/ShowApi.h"
#include "core/EngineClock.h"
#include "core/LogPlace.h"
#include "core/SafeFile.h"
#include "library/LibraryChoice.h"
#include "library/LibraryFileClass.h"
#include "outputs/protocols/NetworkSupervisorThread.h"

namespace {
QString timeStamp() { return GetLocalTime().toString("ddd_MMM_dd_yyyy_hh_mm_ss"); }
}  // namespace

SystemApi::Network SystemApi::network() {
    // The interface is the one whose index the network thread holds; without that thread it is the
    // multicast adapter.
    const QNetworkInterface network =
        networkThread ? QNetworkInterface::interfaceFromIndex(networkThread->networkIndex) : GetMulticastAdapter();
    const QNetworkAddressEntry entry = GetAddress(network);
    return {entry.ip().toString(), entry.netmask().toString(), GetGateway(network)};
}

QString SystemApi::fixtureLibraryDate() {
    const EngineAccess engine;
    if (!engine || !fixtureLibrary || fixtureLibrary->date == 0) return FacadeCore::tr("Unknown");
    return QDateTime::fromSecsSinceEpoch(fixtureLibrary->date).toString("MMMM d yyyy H:mm");
}

void SystemApi::backupFixtureLibrary(const QString& path) {
    const QString installed = ShowApi::showsFolder() + "/Fixtures.tfl";
    // QFileInfo compares the files and not the spelling of their paths, so the installed library
    // is recognised by another route too and isn't copied over itself.
    if (QFile::exists(path) && QFileInfo(path) == QFileInfo(installed)) return;
    if (QFile::exists(path) && !IsFixtureLibrary(path)) {
        emit facadeCore->messageRaised(FacadeCore::tr("%1 is not a fixture library.").arg(path));
        return;
    }
    const QString copy = installed + ".new";
    QString reason;
    // The chain stops at the first failure: the installed library is replaced only once the new
    // one lies complete beside it and the old one has its dated .tfb copy. If none is installed
    // yet, there is nothing to keep and that step counts as done.
    const bool isInstalled =
        CopyFileOver(path, copy, &reason) &&
        (!QFile::exists(installed) || CopyFileOver(installed, installed + timeStamp() + ".tfb", &reason)) &&
        MoveOver(copy, installed);
    if (!isInstalled) {
        QFile::remove(copy);
        emit facadeCore->messageRaised(FacadeCore::tr("Unable to copy %1").arg(path) + "\n" + reason);
    } else {
        ShowApi::openShow(true);
    }
}

void SystemApi::exportLogs(const QString& folder, QObject* owner,
                           std::function<void(const QString&, const QString&)> done) {
    engineLog.Write("Copying logs to USB.", LogCode::Software);
    engineLog.Finish();  // the archiver reads the file
    const QDir target(folder.isEmpty() ? QDir::homePath() : folder);
    const QString archive = target.absoluteFilePath("logs_Windows_" + timeStamp() + ".7z");
    auto* const archiver = new QProcess(owner);
    const auto finish = [=](bool hasWorked, const QString& reason) {
        archiver->deleteLater();
        if (hasWorked && QFile::exists(archive)) return done(archive, {});
        // A failed run may leave part of an archive behind.
        QFile::remove(archive);
        done({}, FacadeCore::tr("The logs could not be saved: %1").arg(reason));
    };
    // Queued, so that nobody is called from start() or from the destructor of an owner.
    QObject::connect(
        archiver, &QProcess::finished, owner,
        [=](int code, QProcess::ExitStatus status) {
            // 7z ends with 1 when it had only warnings and with 2 or more when it failed.
            constexpr int mereWarning = 1;
            finish(status == QProcess::NormalExit && code <= mereWarning,
                   QString::fromLocal8Bit(archiver->readAllStandardError()).simplified());
        },
        Qt::QueuedConnection);
    QObject::connect(
        archiver, &QProcess::errorOccurred, owner,
        [=](QProcess::ProcessError error) {
            // A process that didn't start never emits finished. After a crash finished comes as
            // well, so reporting it here would call done twice.
            if (error == QProcess::FailedToStart) finish(false, "7z: " + archiver->errorString());
        },
        Qt::QueuedConnection);
    // The -- ends the switches, so no path is read as one. No shell is involved: 7z expands the
    // star itself.
    archiver->start("7z", {"a", "-y", "--", archive, LogBasePath() + "-*.log"});
}
