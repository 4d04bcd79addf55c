/*
 * Checks the periodic work of the console against a clock that moves only when a test advances it.
 * The fixtures put their own settings and message log behind the global pointers, so a test
 * changes a setting or an input, advances the time, runs one pass and compares the messages that
 * came out. Reading the messages also clears them, so each expectation covers just the time since
 * the last one.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "Connections.h"
#include "Housekeeping.h"
#include "Support.h"
#include "core/EngineClock.h"
#include "core/EngineLock.h"
#include "core/FileWorkerClass.h"
#include "core/MessageLogClass.h"
#include "core/SettingsStore.h"
#include "outputs/protocols/NetworkSupervisorThread.h"
#include "records/ShowSettings.h"

using namespace std::chrono_literals;

namespace {
/// A running show whose clock the test moves, and the messages that its operator sees.
struct HousekeepingTest : testing::Test {
    HousekeepingTest() {
        showSettings = &settings;
        consoleMessageLog = &log;
        engineReady = true;
        nowMs = GetEngineTimeMs();
    }
    // The globals point at members of this object, so they are cleared before those members go.
    ~HousekeepingTest() override {
        showSettings = nullptr;
        consoleMessageLog = nullptr;
        engineReady = false;
    }
    // The global time is a copy of the clock's, so both must move together; advancing the clock
    // alone would leave readers of the copy in the past.
    void Advance(std::chrono::milliseconds by) {
        clock.Advance(by);
        nowMs = GetEngineTimeMs();
    }
    /// The messages since the last call.
    std::string Messages() {
        QStringList texts;
        for (const auto& entry : log.entries()) texts += entry.text;
        log.Clear();
        return texts.join("|").toStdString();
    }

    const LayerConnections connections;
    HeldClock clock;
    ShowSettings settings;
    MessageLogClass log{100};
};

struct TriggerTest : HousekeepingTest {
    TriggerTest() {
        const char* const names[] = {"A+", "B+", "A-", "B-", "AB"};
        // Each macro's message is its own edge, so the log shows which one ran. The names follow
        // the order of the macros in the settings.
        for (std::size_t i = 0; i < settings.triggerMacros.size(); ++i) settings.triggerMacros[i].message = names[i];
    }
    /// What the operator reads after the contacts did this and settled; "A+" is A pressed.
    std::string After(std::initializer_list<const char*> edges, std::chrono::milliseconds wait = 200ms) {
        // All edges happen at the same moment, before the wait. An empty list only lets time pass
        // and runs another pass.
        for (const char* edge : edges) {
            inputs.SetInput(edge[0] == 'A' ? TriggerInputs::A : TriggerInputs::B, edge[1] == '+');
        }
        Advance(wait);
        inputs.RunMacros();
        return Messages();
    }
    TriggerInputs inputs;
};
}  // namespace

TEST_F(TriggerTest, RunTheMacroOfEachEdge) {
    EXPECT_EQ(After({"A+"}, 50ms), "") << "a contact settles first";
    // No new edge here: the press from the line before has now lasted 250 ms and counts.
    EXPECT_EQ(After({}), "A+|Trigger A down event");
    EXPECT_EQ(After({}), "");
    EXPECT_EQ(After({"A-"}), "A-|Trigger A up event");
    EXPECT_EQ(After({"B+", "B-"}), "B+|Trigger B down event|B-|Trigger B up event") << "a pulse between two passes";
}

TEST_F(TriggerTest, BothTogetherRunOnlyTheirOwnMacro) {
    EXPECT_EQ(After({"B+"}), "B+|Trigger B down event");
    // B is still held from before, so this press completes the pair: the pair's macro runs and A's
    // own does not.
    EXPECT_EQ(After({"A+"}), "AB|Trigger AB event");
    EXPECT_EQ(After({"B-"}), "") << "the other is still held";
    EXPECT_EQ(After({"A-"}), "");
    EXPECT_EQ(After({"A+"}), "A+|Trigger A down event") << "single presses count again";
    EXPECT_EQ(After({"A-"}), "A-|Trigger A up event");
    EXPECT_EQ(After({"A+", "B+"}), "AB|Trigger AB event");
}

TEST_F(TriggerTest, WaitOutTheHoldOff) {
    settings.triggerHoldOffSeconds = 3;
    EXPECT_EQ(After({"A+"}), "A+|Trigger A down event");
    EXPECT_EQ(After({"A-"}), "A-|Trigger A up event");
    // This press is seen 400 ms after the first one ran, well inside the three seconds. It is put
    // off, not dropped: the next line finds it without a new edge. The release in between was not
    // held back.
    EXPECT_EQ(After({"A+"}), "");
    EXPECT_EQ(After({}, 3000ms), "A+|Trigger A down event");
}

TEST_F(HousekeepingTest, ReportsAGrandMasterOnceItRests) {
    ReportGrandMasters();
    settings.grandMasters[0].level = 75000;
    settings.grandMasters[0].isChanged = true;
    // The first report sees 75 %, the second is the first to see 50 %. The third comes 600 ms
    // later and is still silent; the fourth, after 1200 ms of rest, reports the whole way from 100
    // % and leaves out the stop at 75 %.
    for (int i = 0; i < 3; ++i) {
        Advance(600ms);
        ReportGrandMasters();
        settings.grandMasters[0].level = 50000;
    }
    EXPECT_EQ(Messages(), "") << "it moved until a moment ago";
    Advance(600ms);
    ReportGrandMasters();
    EXPECT_EQ(Messages(), "GM 100%->50%");
    Advance(2000ms);
    ReportGrandMasters();
    EXPECT_EQ(Messages(), "");
}

TEST_F(HousekeepingTest, SwitchesTheComputerOffAFewChecksAfterTheRequest) {
    for (auto* const request : {&restartRequested, &shutdownRequested, &consoleShutdownRequested}) {
        std::string done;
        Housekeeping housekeeping([&](bool isRestart) { done += isRestart ? "restart" : "off"; });
        *request = true;
        int checks = 0;
        // The limit of ten checks ends the loop if the callback never comes, and the expectations
        // below then fail.
        for (; done.empty() && checks < 10; ++checks) {
            Advance(2000ms);
            housekeeping.BackgroundProcessing();
        }
        *request = false;
        EXPECT_EQ(done, request == &restartRequested ? "restart" : "off");
        EXPECT_EQ(checks, request == &consoleShutdownRequested ? 4 : 3);
    }
}

TEST_F(HousekeepingTest, KeepsANetworkThatIsUsedForTenMinutes) {
    networkThread = std::make_unique<NetworkSupervisorThread>();
    Housekeeping housekeeping([](bool) {});
    // The first pass notices which network is connected, the second judges it after the time has
    // passed. Calls follow each other without a gap, so 9 minutes and then 1 minute on the same
    // network add up to ten.
    const auto keptAfter = [&](int network, std::chrono::minutes time) {
        networkThread->connectedIndex = network;
        housekeeping.BackgroundProcessing();
        Advance(time);
        housekeeping.BackgroundProcessing();
        fileWorker.Finish();
        return GetLastingNetworks();
    };
    const int loopback = QNetworkInterface::interfaceFromName("lo").index();
    EXPECT_EQ(keptAfter(loopback, 9min), QStringList());
    // Index 0 stands for no network here, and it breaks the run of the loopback.
    EXPECT_EQ(keptAfter(0, 15min), QStringList());
    EXPECT_EQ(keptAfter(loopback, 9min), QStringList()) << "it was interrupted";
    EXPECT_EQ(keptAfter(loopback, 1min), QStringList("lo"));
    // Ten more minutes do not enter the name a second time.
    EXPECT_EQ(keptAfter(loopback, 10min), QStringList("lo"));
    SetMachineSetting("UsedNicNames", {});
    networkThread.reset();
}
