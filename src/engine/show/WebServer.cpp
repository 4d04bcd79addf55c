#include "show/WebServer.h"

#include <QCoreApplication>
#include <QPointer>
#include <QProcess>

#include "core/EngineState.h"

namespace {
QPointer<QProcess> webServer;  ///< used on the GUI thread alone

/// Shows open and close on any thread; the process belongs to the GUI thread.
template <class Action>
void OnGuiThread(const Action& action) {
    QMetaObject::invokeMethod(QCoreApplication::instance(), action);
}
}  // namespace

void StartWebServer() {
    OnGuiThread([] {
        delete webServer;
        webServer = new QProcess(QCoreApplication::instance());
        webServer->setWorkingDirectory(applicationDir + "/WebServer");
        webServer->start(applicationDir + "/WebServer/appweb", {"-b", "-f", "WebServer.conf"});
    });
}

void StopWebServer() {
    OnGuiThread([] { delete webServer; });
}
