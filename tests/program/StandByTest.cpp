/*
 * Checks that a show goes on after the console playing it is killed, either on a second program
 * that tracks the first over the loopback address or on the same one after a restart. Both tests
 * record two cues, play the second, wait until that is known elsewhere, kill the console and look
 * for its light.
 */
#include "ApiClient.h"
#include "ProgramTest.h"
#include "outputs/NetworkTest.h"

namespace {
/// A second computer on the same network.
struct StandBy : ProgramTest {
    // The base class gives this copy a home of its own. The settings must name the console to
    // follow before the program starts.
    StandBy() {
        QDir().mkpath(home.path("Meridax"));
        WriteWholeFile(home.path("Meridax/2.0.ini"), "[General]\nTrackingBackupHost=127.0.0.1\n");
        StartAndWait();
    }
    // The base class is abstract without a body; this object is a helper and runs no test.
    void TestBody() override {}
    using ProgramTest::Log;
};

struct StandByTest : ProgramTest {
    /// Cue 1 sets fixture 1 to full and cue 2 fixture 2 as well.
    void StartShow() {
        StartAndWait({"--newfile=" + home.path("Tour.tsy")});
        ApiClient api(apiPort);
        api.Ask("for n = 1, 2 do KX.UIMacro(n .. '{@}100{enter}') KX.RecordCue('Playlist 1', n, 0.1) end");
        // With everything released, light seen later can come only from the cue.
        api.Ask("KX.ReleaseAll() KX.CueListRelease('Playlist 1', 0) KX.SaveShow()");
    }
    static bool SendsBoth() {
        Listener listener(5568, {E131UniverseClass::GroupOf(1)});
        return WaitFor([&] {
            const QByteArray datagram = listener.Next();
            const auto packet = ParseE131(datagram);
            return packet && packet->levels.startsWith("\xFF\xFF");
        });
    }
};
}  // namespace

TEST_F(StandByTest, ASecondConsoleFetchesTheShowAndKeepsTheLight) {
    StartShow();
    const StandBy standBy;
    ApiClient(apiPort).Ask("KX.CueListGotoAndHalt('Playlist 1', 2)");
    const auto plays = [&] {  // it may first have heard of the list as released
        const QString log = standBy.Log();
        return log.lastIndexOf("Playlist 1 Cue 2") > log.lastIndexOf("Playlist 1 Released");
    };
    ASSERT_TRUE(WaitFor(plays)) << standBy.Log().toStdString();
    // From here on only the second program can send.
    End(SIGKILL);
    EXPECT_TRUE(SendsBoth());
}

TEST_F(StandByTest, AKilledConsoleComesBackToItsCue) {
    StartShow();
    const auto state = [&] { return QByteArray::fromBase64(ReadWholeFile(home.path("Tour.state")).mid(65)); };
    ApiClient(apiPort).Ask("KX.CueListGotoAndHalt('Playlist 1', 2)");
    // The last four bytes are 2000 with the lowest byte first, which is cue 2 in thousandths.
    ASSERT_TRUE(WaitFor([&] { return state().contains(QByteArray::fromHex("01000008 d0070000")); }));
    End(SIGKILL);
    StartAndWait({"--file=" + home.path("Tour.tsy")});
    EXPECT_TRUE(SendsBoth());
}
