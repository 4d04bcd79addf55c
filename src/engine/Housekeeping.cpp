/*
 * Does the engine's slow periodic work in short passes under the engine lock. A pass comes round
 * far more often than most of its parts are due, so each part keeps the time of its last turn and
 * compares it with nowMs. That clock is set by the tick and not here, so the intervals stand still
 * while no tick runs.
 */
#include "Housekeeping.h"

#include "core/EngineLock.h"
#include "core/FileWorkerClass.h"
#include "core/LogFileClass.h"
#include "core/LoopStatistics.h"
#include "core/MessageLogClass.h"
#include "outputs/StreamingDevicesClass.h"
#include "outputs/protocols/NetworkSupervisorThread.h"
#include "playback/PlaybackTick.h"
#include "records/ShowSettings.h"
#include "values/FadeClass.h"
#include "values/SessionState.h"

using namespace std::chrono_literals;

// Counts from the call that last came true, not from a fixed grid. If an interval of 250 ms is
// asked about at 240 and at 300 ms, it comes true at 300, and next at 550 at the earliest.
bool Housekeeping::IsDue(EngineTime& last, int intervalMs) {
    const EngineTime now = nowMs;
    if (now - last < std::chrono::milliseconds(intervalMs)) return false;
    last = now;
    return true;
}

void Housekeeping::BackgroundProcessing() {
    EngineGuard guard;
    if (shuttingDown) return;
    if (IsDue(lastStatistics_, 60000)) {
        const QString fades = fadePool == nullptr
                                  ? QString()
                                  : QString(" Fades:%1 Active: %2").arg(fadePool->size()).arg(fadePool->activeCount());
        engineLog.Write("Engine Load:" + QString::number(loopStatistics.Load()) + fades +
                            (outputsEnabled ? " Outputs Enabled" : " Outputs Disabled"),
                        LogCode::Software);
    }
    if (IsDue(lastRequestCheck_, 2000)) CarryOutPowerRequests();
    if (networkThread) KeepNetwork(networkThread->connectedIndex);
    // What stands above is also done while no show runs; what follows is not.
    if (!engineReady) return;
    if (IsDue(lastBlindCheck_, 1000)) FollowBlind();
    if (IsDue(lastBlink_, 250)) {
        blinkPhase = !blinkPhase;
        BuildStateDataInBackground();
        ReportGrandMasters();
    }
    triggerInputs.RunMacros();
}

/// A network that is used for so long is no stopgap until the stage's is there.
void Housekeeping::KeepNetwork(int index) {
    // Another interface starts the ten minutes anew. While it stays the same, its name is handed
    // on again after every further ten minutes.
    if (std::exchange(network_, index) != index) networkSince_ = nowMs;
    if (!IsDue(networkSince_, 600000)) return;
    fileWorker.Start([index] { AddLastingNetwork(QNetworkInterface::interfaceFromIndex(index).name()); });
}

/// Whoever shows what the operator edits blind gets the stage's levels back when that ends.
void Housekeeping::FollowBlind() {
    // Only the step from blind to not blind counts: the exchange stores the present state and
    // gives back that of the check before.
    const bool isBlind = consoleSessionState != nullptr && consoleSessionState->currentBuffer == blindBuffer;
    if (std::exchange(wasBlind_, isBlind) && !isBlind && outputDevices != nullptr) outputDevices->RequestInput();
}

/// A request waits for a few checks, so that the notice of it still reaches every screen.
void Housekeeping::CarryOutPowerRequests() {
    const bool isScripted = restartRequested || shutdownRequested;
    if (!isScripted && !consoleShutdownRequested) return;
    const int checksToWait = isScripted ? 3 : 4;
    // Compares for equality, so the request goes out once although the flags stay set and the
    // count runs on. With checks 2 s apart, a scripted request goes out after about 4 to 6 s, the
    // console's own after about 6 to 8 s.
    if (++requestChecks_ == checksToWait) requestPower_(restartRequested);
}

void ReportGrandMasters() {
    if (showSettings == nullptr) return;
    constexpr auto rest = 1000ms;
    constexpr int greenLevel = 255;
    for (GrandMaster& master : showSettings->grandMasters) {
        // Levels are in thousandths of a percent, so 50900 is shown as 50%. Only the first master
        // is posted; the others just have their change marked as dealt with.
        if (master.isChanged && nowMs.load() - master.lastMoved >= rest) {
            if (&master == &showSettings->grandMasters.front()) {
                PostToConsole(QString("GM %1%->%2%").arg(master.reportedLevel / 1000).arg(master.level / 1000),
                              master.level == greenLevel ? MessageColour::Green : MessageColour::Red, true);
            }
            master.isChanged = false;
            master.reportedLevel = master.level;
        }
        const bool isAtRest = !master.isChanged && master.level == master.reportedLevel;
        // A master at rest has its time moved along too, so that a new change waits the full
        // second. One last seen moving at 4000 ms is reported by the first pass from 5000 ms on.
        if (master.level != master.lastSeenLevel || isAtRest) master.lastMoved = nowMs;
        master.lastSeenLevel = master.level;
    }
}
