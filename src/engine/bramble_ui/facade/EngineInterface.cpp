/*
 * Starts the facade, keeps it in step with the engine and takes it down again. The constructor
 * brings up settings, language, playback state and the first show in that order; then a timer
 * calls followEngine ten times a second. ShowWatcher merely leaves a mark when a show starts, so
 * that the work is done later on the timer's side.
 */
#include "bramble_ui/facade/EngineInterface.h"

#include <QCoreApplication>

#include "bramble_ui/facade/EngineAccess.h"
#include "bramble_ui/facade/MemoryApi.h"
#include "core/EngineLock.h"
#include "core/SettingsStore.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/rooms/MemoryControl.h"
#include "programming/SessionClass.h"
#include "show/ShowSetup.h"

using namespace std::chrono_literals;

/// Scripts and the command line open shows too, on the engine's thread.
class EngineInterface::ShowWatcher : public ShowListener {
  public:
    ShowWatcher() {
        EngineGuard guard;
        showListeners.push_back(this);
    }
    ~ShowWatcher() override {
        EngineGuard guard;
        std::erase(showListeners, this);
    }

    void ShowStarted() override {
        constexpr int aboutASecond = 45;
        isShowNew = true;
        // The show's own routes may lead to another console's universes; followShow replaces them and ends this.
        outputSendHold = aboutASecond;
    }
};

EngineInterface::EngineInterface(QObject* parent, bool cleanStart)
    : FacadeCore(parent), showWatcher_(std::make_unique<ShowWatcher>()) {
    // Set before the steps below, because announced signals go through this pointer.
    facadeCore = this;
    facadeState = {};
    if (cleanStart) ClearSettings();
    SettingsApi::loadSettings();
    // This must precede loading the translator, which picks its file by the default locale.
    QLocale::setDefault(QLocale(SettingsApi::uiLanguage()));  // for the names of days and months
    if (translator_.load(QLocale(), "tessary", "_", ":/languages")) QCoreApplication::installTranslator(&translator_);
    playbackState_.emplace();
    ShowApi::openFirstShow(cleanStart);

    connect(&timer_, &QTimer::timeout, followEngine);
    timer_.start(100ms);
}

EngineInterface::~EngineInterface() {
    timer_.stop();
    disconnect();  // those who listen are going too
    ShowApi::closeShow();
    {
        EngineGuard guard;
        MemoryControl::SetDmxInputMemories({});
    }
    // Cleared last, as a signal announced while the show closes still goes through this pointer.
    facadeCore = nullptr;
}

void EngineInterface::followEngine() {
    ShowApi::followShow();
    MemoryApi::followMemoryPages();
    ProgrammerApi::followCommandLine();
    OutputApi::followMasters();
    SelectionApi::followSelection();
    ShowApi::autoSave();
    // Comes last, so that a box requested by a failed save appears in the same round.
    showEngineMessages();
}

void EngineInterface::showEngineMessages() {
    const EngineAccess engine;
    for (const auto& [title, text] : std::exchange(engine.session().messageLog.pendingBoxes, {})) {
        engine.afterwards([message = title + '\n' + text] { emit facadeCore->messageRaised(message); });
    }
}
