#include "show/ShowSetup.h"

#include "core/EngineState.h"
#include "core/ShowModified.h"
#include "show/ConsoleSettings.h"
#include "show/ShowFileClass.h"
#include "show/ShowFiles.h"
#include "show/WebServer.h"

void engineInitSettings(const QString&, const QString& path) {
    currentShowPath = path;
    firstChangeTime = 0;
    SetShowModified(false);
    LoadConsoleSettings(openShow->settings);
    if (openShow->settings.console.enableOutputAtStartup) outputsEnabled = true;
    if (openShow->settings.console.enableWebServer) StartWebServer();
    for (ShowListener* listener : showListeners) listener->PrepareShow();
    engineReady = true;
    for (ShowListener* listener : showListeners) listener->ShowStarted();
}

void ClearShowData() {
    for (ShowListener* listener : showListeners) listener->ShowEnds();
    // A show that was never initialised doesn't know the console's settings.
    if (engineReady) SaveConsoleSettings(openShow->settings.console);
    engineReady = false;
    StopWebServer();
    currentShowPath.clear();
    openShow.reset();
    SetShowModified(false);
    for (ShowListener* listener : showListeners) listener->ShowEnded();
}
