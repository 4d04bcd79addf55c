/*
 * Saves, opens, checkpoints and backs up shows in a temporary folder and checks which files are
 * left and what they hold. Saves are called directly, while checkpoints go through the file
 * worker, so the tests wait for it with Finish before they look at the disk. Time is moved by a
 * held clock, and a full disk is imitated for the length of a scope. Much of it is about failure:
 * whatever goes wrong, the last good file and the operator's unsaved changes must outlive it.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>

#include <QCoreApplication>
#include <QDir>
#include <QProcess>
#include <QRandomGenerator>
#include <future>
#include <thread>

#include "Connections.h"
#include "FullDisk.h"
#include "Support.h"
#include "core/EngineLock.h"
#include "core/EngineState.h"
#include "core/FileWorkerClass.h"
#include "core/MessageLogClass.h"
#include "core/ShowModified.h"
#include "records/ShowFileStream.h"
#include "show/ShowFileClass.h"
#include "show/ShowFileNames.h"
#include "show/ShowFiles.h"
#include "show/ShowRecords.h"
#include "show/ShowSetup.h"

namespace {
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

// Stands for a part of the system that keeps its own record in the show file. Release clears the
// names, so after a new show they can come back only from the file.
struct TestRooms : QtFileObject {
    TestRooms() : QtFileObject("!RMX", 0) {}
    void OnRelease() override { names.clear(); }
    void ReadFromStream(QDataStream& stream, int) override { stream >> names; }
    void WriteToStream(QDataStream& stream) override { stream << names; }
    QStringList names;
};

/// The product with an operator who reads its messages, and a folder for shows.
class ShowFilesTest : public testing::Test {
  protected:
    // Declared first, so it is made before the other members and destroyed after them.
    const LayerConnections connections;

    ShowFilesTest() {
        productMode = true;
        // The globals point at members of the test, so the destructor has to take them back.
        consoleMessageLog = &messages;
        systemRecords = {&rooms};
    }
    ~ShowFilesTest() override {
        CloseShow();
        // Work still queued may write into the folder, which is deleted with the members right
        // after this body. The worker must therefore be done first.
        fileWorker.Finish();
        systemRecords.clear();
        consoleMessageLog = nullptr;
        productMode = false;
    }

    std::vector<std::string> Messages() const {
        // Delivers the events posted to this thread first, so that messages still under way are in
        // the log when it is read.
        QCoreApplication::processEvents();
        std::vector<std::string> texts;
        for (const MessageLogClass::Entry& entry : messages.entries()) texts.push_back(entry.text.toStdString());
        return texts;
    }
    // Lists plain files only; the archive folder beside a show does not appear.
    QStringList Files(const QString& name = {}) const { return QDir(folder.path(name)).entryList(QDir::Files); }

    MessageLogClass messages{1000};
    TestRooms rooms;
    const TestFolder folder;
    const QString path = folder.path("Tour.tsy");
};

}  // namespace

TEST_F(ShowFilesTest, KeepAShowFromSavingToOpening) {
    NewShow();
    rooms.names = QStringList{"Foyer"};
    openShow->settings.showTexts[0] = "Hamlet";
    SetShowModified(true);
    // A new show has no path yet, so a save without one must fail and say so.
    ASSERT_EQ(SaveShow(), "Show file name not specified.");
    ASSERT_EQ(SaveShow(path), "");
    EXPECT_EQ(currentShowPath, path);
    EXPECT_FALSE(showModified);
    EXPECT_THAT(Messages(), Contains("Show file saved (" + FolderOfPath(path).toStdString() + ")"));

    NewShow();
    EXPECT_THAT(rooms.names, IsEmpty());
    ASSERT_EQ(OpenShow(path), "");
    EXPECT_TRUE(engineReady);
    EXPECT_EQ(currentShowPath, path);
    EXPECT_EQ(openShow->settings.showTexts[0], "Hamlet");
    EXPECT_THAT(rooms.names, ElementsAre("Foyer"));
    // Exactly these three: the message about the earlier save is gone, so the log starts anew with
    // the show.
    EXPECT_THAT(Messages(), ElementsAre("Show Tour.tsy opened (" + FolderOfPath(path).toStdString() + ")",
                                        "Show File Version 1.3.1", testing::StartsWith("Fixture Library Version 10.")));

    const auto saveAgain = [this] {
        // The time of the last save is part of the settings and would make two files of the same
        // show differ.
        openShow->settings.lastSaveTime = 0;
        EXPECT_EQ(SaveShow(), "");
        return ReadShowFile(path).bytes;
    };
    const QByteArray second = saveAgain();
    ASSERT_EQ(OpenShow(path), "");
    // Opening and saving again must give the same bytes, so nothing is lost or changed on the way
    // through.
    EXPECT_EQ(saveAgain(), second);
    EXPECT_THAT(Files(), ElementsAre("Tour.tsy"));
}

TEST_F(ShowFilesTest, LoseNothingWhenTheDiskIsFull) {
    NewShow();
    ASSERT_EQ(SaveShow(path), "");
    const QByteArray saved = ReadWholeFile(path);
    SetShowModified(true);
    const QString checkpoint = WriteCheckpoint();
    // The checkpoint must be on disk before the disk fills up, for the test expects it to survive
    // the failed save.
    fileWorker.Finish();
    {
        FullDisk disk(100);
        EXPECT_EQ(SaveShow(), "Error writing to file " + path);
    }
    // The failed save has to leave the old file whole, the show marked as changed and the
    // checkpoint in place: together they are all the operator has.
    EXPECT_EQ(ReadWholeFile(path), saved);
    EXPECT_TRUE(showModified);
    EXPECT_THAT(Files(), Contains("Tour.tsc"));
    EXPECT_THAT(Messages(), Contains("Error saving show " + path.toStdString()));
    EXPECT_THAT(Messages(), Contains("File too large")) << "the operator reads why";
    ASSERT_FALSE(messages.pendingBoxes.empty());
    EXPECT_EQ(messages.pendingBoxes.back().title, "File Save Problem");
    EXPECT_TRUE(messages.pendingBoxes.back().text.endsWith("File too large"));
    EXPECT_EQ(SaveShow(folder.path("missing/Tour.tsy")), "Error writing to file " + folder.path("missing/Tour.tsy"));
    EXPECT_EQ(currentShowPath, path) << "where the next save and the checkpoints go";
}

TEST_F(ShowFilesTest, CountChangesMadeWhileTheFileIsWritten) {
    NewShow();
    std::promise<void> changed;
    // Blocks the worker until the promise is kept, so the save cannot finish before the other
    // thread has made its change.
    fileWorker.Start([&] { changed.get_future().wait(); });
    std::thread operatorAtWork([&] {
        while (true) {
            EngineGuard guard;
            // The guard ends with each round, which lets SaveShow have the lock in between. The
            // path is set once the save is under way, and that is the sign to go on.
            if (currentShowPath.isEmpty()) continue;
            SetShowModified(true);
            break;
        }
        // Kept after the loop, when the guard is gone, so the worker is never released while this
        // thread holds the lock.
        changed.set_value();
    });
    EXPECT_EQ(SaveShow(path), "");
    operatorAtWork.join();
    // The change came after the save had begun, so the save must not clear the mark.
    EXPECT_TRUE(showModified);
}

TEST_F(ShowFilesTest, WriteCheckpointsAndTheirCopies) {
    NewShow();
    ASSERT_EQ(SaveShow(path), "");
    openShow->settings.checkpointCopyCount = 2;
    for (int i = 0; i < 3; ++i) {
        SetShowModified(true);
        EXPECT_EQ(WriteCheckpoint(), folder.path("Tour.tsc"));
        fileWorker.Finish();
        // A checkpoint is no save: the show still counts as changed, only not since the
        // checkpoint.
        EXPECT_TRUE(showModified);
        EXPECT_FALSE(changedSinceCheckpoint);
    }
    // Three checkpoints with two copies to keep: number 1 is pruned, and number 3 equals the
    // checkpoint itself.
    EXPECT_THAT(Files("Tour Archives"), ElementsAre("Tour00002.tsc", "Tour00003.tsc"));
    EXPECT_EQ(ReadWholeFile(folder.path("Tour.tsc")), ReadWholeFile(folder.path("Tour Archives/Tour00003.tsc")));
    const std::string written = "Checkpoint file written (" + FolderOfPath(folder.path("Tour.tsc")).toStdString() + ")";
    EXPECT_THAT(Messages(), Contains(written));

    HeldClock clock(QDateTime(QDate(2026, 5, 1), QTime(1, 0)));
    SetShowModified(true);
    clock.Advance(std::chrono::minutes(10));
    {
        FullDisk disk(100);
        WriteCheckpoint();
        fileWorker.Finish();
    }
    EXPECT_TRUE(changedSinceCheckpoint) << "it must be tried again";
    // The change is ten minutes old by the clock, yet the count starts again at the failure.
    // Otherwise each look at the clock would try the full disk again.
    EXPECT_EQ(SecondsSinceFirstChange(), 0) << "after one more interval";
    EXPECT_THAT(Files("Tour Archives"), ElementsAre("Tour00002.tsc", "Tour00003.tsc"));

    ASSERT_EQ(SaveShow(), "");
    EXPECT_THAT(Files(), Not(Contains("Tour.tsc")));
    SetShowModified(true);
    WriteCheckpoint();
    // Closes without waiting for the worker. The checkpoint just ordered must not turn up after
    // the close has removed it.
    CloseShow();
    fileWorker.Finish();
    EXPECT_THAT(Files(), Not(Contains("Tour.tsc")));
}

TEST_F(ShowFilesTest, LeaveTheirLastCheckpointWhereNothingElseFindsRoom) {
    NewShow();
    ASSERT_EQ(SaveShow(path), "");
    SetShowModified(true);
    const QString checkpoint = WriteCheckpoint();
    fileWorker.Finish();
    const QByteArray kept = ReadWholeFile(checkpoint);
    {
        const FullDisk disk(100);
        QString problem;
        // The show could not be kept elsewhere, so the close, which otherwise removes the
        // checkpoint, has to leave it.
        EXPECT_FALSE(KeepOpenShow(&problem));
        CloseShow();
    }
    EXPECT_EQ(ReadWholeFile(checkpoint), kept);
}

TEST_F(ShowFilesTest, KeepWhatACrashLeftOfAShowThatWasNeverSaved) {
    const QString left = QDir::homePath() + "/Untitled.tsc";
    const QString kept = QDir::homePath() + "/Untitled00001.tsc";
    WriteWholeFile(left, "last night's work");
    NewShow();
    // The first checkpoint finds a file that is not its own and moves it to a numbered name. The
    // second finds its own and replaces it, so no Untitled00002.tsc appears.
    for (int i = 0; i < 2; ++i) EXPECT_EQ(WriteCheckpoint(), left);
    CloseShow();
    EXPECT_FALSE(QFile::exists(left));
    EXPECT_EQ(ReadWholeFile(kept), "last night's work");
    // This lies in the home folder and not in the test's own, so the test removes it itself.
    EXPECT_TRUE(QFile::remove(kept));
    EXPECT_FALSE(QFile::exists(QDir::homePath() + "/Untitled00002.tsc"));
}

TEST_F(ShowFilesTest, AreCheckpointedWhenAChangeIsOldEnough) {
    // Two minutes before midnight, so the waiting runs into the next day.
    HeldClock clock(QDateTime(QDate(2026, 5, 1), QTime(23, 58)));
    NewShow();
    ASSERT_EQ(SaveShow(path), "");
    const auto isWrittenAfter = [&](std::chrono::seconds seconds) {
        clock.Advance(seconds);
        // KeepCheckpoints goes by nowMs, which does not follow the clock by itself here.
        nowMs = GetEngineTimeMs();
        KeepCheckpoints();
        fileWorker.Finish();
        // True only if there was a checkpoint, which is removed at once so that the next call
        // starts clean.
        return QFile::remove(folder.path("Tour.tsc"));
    };
    EXPECT_FALSE(isWrittenAfter(std::chrono::hours(1))) << "nothing has changed";
    SetShowModified(true);
    // The steps add up from the change: at 300 s it is not old enough, at 305 s nobody looks, at
    // 315 s the checkpoint is written.
    EXPECT_FALSE(isWrittenAfter(std::chrono::seconds(300)));
    EXPECT_FALSE(isWrittenAfter(std::chrono::seconds(5))) << "it looks every ten seconds";
    EXPECT_TRUE(isWrittenAfter(std::chrono::seconds(10)));
    EXPECT_FALSE(isWrittenAfter(std::chrono::hours(1))) << "nothing has changed since";
}

TEST_F(ShowFilesTest, GetANumberedCopyThoughTheyWereSavedMeanwhile) {
    HeldClock clock(QDateTime(QDate(2026, 5, 1), QTime(20, 0)));
    NewShow();
    ASSERT_EQ(SaveShow(path), "");
    SetShowModified(true);
    // The second save comes 200 s after the change and clears the mark again. The numbered copy is
    // still due at 310 s in all.
    for (const int seconds : {200, 110}) {
        ASSERT_EQ(SaveShow(), "");
        clock.Advance(std::chrono::seconds(seconds));
        nowMs = GetEngineTimeMs();
        KeepCheckpoints();
        fileWorker.Finish();
    }
    EXPECT_THAT(Files("Tour Archives"), ElementsAre("Tour00001.tsc"));
    EXPECT_THAT(Files(), Not(Contains("Tour.tsc"))) << "nothing is unsaved";
    EXPECT_FALSE(isSaveDue);

    SetShowModified(true);
    ASSERT_EQ(SaveShow(), "");
    const QString place = QFileInfo(path).path();
    ASSERT_TRUE(QDir(place).removeRecursively());
    // Long enough for the next copy to be due, so only the missing folder can hold it back.
    clock.Advance(std::chrono::seconds(400));
    nowMs = GetEngineTimeMs();
    KeepCheckpoints();
    fileWorker.Finish();
    EXPECT_FALSE(QFile::exists(place)) << "the stick was pulled, and is to find its place free";
}

TEST_F(ShowFilesTest, KeepTheFileOfBeforeTheSession) {
    const auto save = [&](const QString& text) {
        openShow->settings.showTexts[0] = text;
        SetShowModified(true);
        ASSERT_EQ(SaveShow(), "");
    };
    const auto backup = [&] {
        const QByteArray now = ReadWholeFile(path);
        // Reads the text out of the backup by opening it, then goes back to the show. That second
        // opening begins a new session, on which the later steps rely.
        EXPECT_EQ(OpenShow(folder.path("Tour.tsb")), "");
        const QString text = openShow->settings.showTexts[0];
        EXPECT_EQ(OpenShow(path), "");
        // Opening a show must not change its file.
        EXPECT_EQ(ReadWholeFile(path), now);
        return text;
    };
    NewShow();
    openShow->settings.showTexts[0] = "first";
    ASSERT_EQ(SaveShow(path), "");
    // The first changed save of the session puts "first" into the backup; the one after it must
    // not replace that with "second".
    save("second");
    save("third");
    EXPECT_EQ(backup(), "first");
    ASSERT_EQ(SaveShow(), "");
    EXPECT_EQ(backup(), "first") << "nothing has changed";
    {
        const FullDisk disk(100);
        SetShowModified(true);
        EXPECT_NE(SaveShow(), "");
    }
    EXPECT_EQ(backup(), "first") << "nothing was saved";
    save("fourth");
    save("fifth");
    // The session began with "third" on disk. Saving "fourth" keeps it, and "fifth" leaves the
    // backup alone.
    EXPECT_EQ(backup(), "third");
}

TEST_F(ShowFilesTest, BehindALinkAreKeptLikeOthers) {
    NewShow();
    ASSERT_EQ(SaveShow(folder.path("elsewhere.tsy")), "");
    const QByteArray first = ReadWholeFile(folder.path("elsewhere.tsy"));
    ASSERT_TRUE(QFile::link(folder.path("elsewhere.tsy"), path));
    ASSERT_EQ(OpenShow(path), "");
    openShow->settings.showTexts[0] = "second";
    SetShowModified(true);
    ASSERT_EQ(SaveShow(), "");
    // The backup holds the content behind the link as it was before the save.
    EXPECT_EQ(ReadWholeFile(folder.path("Tour.tsb")), first);

    const QByteArray second = ReadWholeFile(path);
    NewShow();
    // A new show takes the name of a file it was not opened from, so the old one is moved aside
    // and stays readable.
    ASSERT_EQ(SaveShow(path), "");
    const QStringList moved = QDir(folder.path()).entryList({"Tour_MOVED_*"});
    ASSERT_EQ(moved.size(), 1);
    EXPECT_EQ(ReadWholeFile(folder.path(moved[0])), second);
}

TEST_F(ShowFilesTest, KeepWhatSomebodyPutsInTheirPlace) {
    const auto moved = [&] { return QDir(folder.path()).entryList({"Tour_MOVED_*"}); };
    NewShow();
    ASSERT_EQ(SaveShow(path), "");
    ASSERT_EQ(OpenShow(path), "");
    const QByteArray own = ReadWholeFile(path);
    QFile::remove(path);
    // A different file with the same bytes. The content decides, so there is nothing to move
    // aside.
    WriteWholeFile(path, own);
    ASSERT_EQ(SaveShow(), "");
    EXPECT_THAT(moved(), IsEmpty()) << "the same again";
    WriteWholeFile(path, "from the other computer");
    {
        const FullDisk disk(100);
        // Two failed and two good saves find the foreign file in the way, but it must be moved
        // aside only once and not be lost on a failure.
        for (int i = 0; i < 2; ++i) EXPECT_NE(SaveShow(), "");
    }
    for (int i = 0; i < 2; ++i) ASSERT_EQ(SaveShow(), "");
    ASSERT_EQ(moved().size(), 1);
    EXPECT_EQ(ReadWholeFile(folder.path(moved()[0])), "from the other computer");
    EXPECT_EQ(OpenShow(path), "");
}

TEST_F(ShowFilesTest, OfAnotherEndingLeaveTheFilesOfTheirNamesakesAlone) {
    const QStringList names{"Tour.tsy", "Tour.tsb", "Tour.tsc", "Tour.state"};
    for (const QString& name : names) WriteWholeFile(folder.path(name), "another's");
    NewShow();
    // Neither name ends in exactly ".tsy", so their side files must not get the names that belong
    // to Tour.tsy. The test needs a file system that tells Tour.TSY from Tour.tsy.
    for (const char* const name : {"Tour.TSY", "Tour"}) {
        ASSERT_EQ(SaveShow(folder.path(name)), "");
        // The change makes the next save a real one, so checkpoint and backup both have a reason
        // to write.
        SetShowModified(true);
        WriteCheckpoint();
        ASSERT_EQ(SaveShow(), "");
    }
    for (const QString& name : names) EXPECT_EQ(ReadWholeFile(folder.path(name)), "another's");
}

TEST_F(ShowFilesTest, KeepBackupsAndAMirror) {
    for (const char* name : {"shows", "stick"}) QDir().mkpath(folder.path(name));
    const QString showPath = folder.path("shows/Tour.tsy");
    NewShow();
    ShowSettings& settings = openShow->settings;
    settings.backupMode = 1;
    settings.backupCount = 0;
    settings.mirrorEnabled = true;
    settings.mirrorFolder = folder.path("stick");
    ASSERT_EQ(SaveShow(showPath), "");
    ASSERT_EQ(SaveShow(), "");
    // A count of 0 is raised to 1. Two saves make copies 1 and 2, and pruning leaves the newer.
    EXPECT_EQ(settings.backupCount, 1);
    EXPECT_THAT(Files("shows/Tour Archives"), ElementsAre("Tour00002.tsb"));
    EXPECT_THAT(Files("shows"), ElementsAre("Tour.tsy"));
    EXPECT_THAT(Files("stick"), ElementsAre("Tour.tsy"));

    // What fails here leaves the save itself good.
    settings.mirrorFolder = folder.path("gone/stick");
    settings.backupMode = 2;
    settings.backupFolder = folder.path("gone");
    EXPECT_EQ(SaveShow(), "");
    EXPECT_TRUE(mirrorDisabled);
    EXPECT_THAT(Messages(), Contains(HasSubstr("mirroring disabled")));
    EXPECT_THAT(Messages(), Contains(HasSubstr("Show backup failed to ")));
    EXPECT_FALSE(showModified);
}

TEST_F(ShowFilesTest, LeaveADamagedFileAlone) {
    NewShow();
    ASSERT_EQ(SaveShow(path), "");
    // Only the end is missing, so the damage must be noticed before the open show is given up.
    const QByteArray damaged = ReadWholeFile(path).chopped(9);
    WriteWholeFile(path, damaged);
    EXPECT_EQ(OpenShow(path), "Bad format in show file " + path);
    EXPECT_TRUE(engineReady) << "the open show plays on";
    EXPECT_EQ(ReadWholeFile(path), damaged);

    WriteWholeFile(path, "");
    EXPECT_EQ(OpenShow(path), "Error opening file - Size is 0 " + path);
    WriteWholeFile(path, "not a show at all");
    EXPECT_EQ(OpenShow(path), "Bad format in show file " + path);
}

/// The test starts itself as the process that saves until it is killed.
TEST_F(ShowFilesTest, SurviveAKillAtAnyMoment) {
    const char* const role = "TESSARY_TEST_SAVES_TO";
    if (qEnvironmentVariableIsSet(role)) {
        NewShow();
        // Runs in the child process until it is killed or a save fails. The text grows by one
        // letter each time, so each file differs from the last.
        for (int i = 0; SaveShow(qEnvironmentVariable(role)).isEmpty(); ++i) {
            openShow->settings.showTexts[0] = QString(i, 'x');
        }
        return;
    }
    QProcess process;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert(role, path);
    environment.insert("TMPDIR", folder.path());  // it leaves its own folders behind
    process.setProcessEnvironment(environment);
    // A fixed seed gives the same waiting times in every run of the test.
    QRandomGenerator random(1);
    for (int run = 0; run < 5; ++run) {
        // The loop after the start waits until the child has replaced the file, so the kill falls
        // among the saves and not into the start of the program.
        const QByteArray before = ReadWholeFile(path);
        process.start(QCoreApplication::applicationFilePath(), {"--gtest_filter=*SurviveAKillAtAnyMoment"});
        while (ReadWholeFile(path) == before) std::this_thread::yield();
        // Serves as a pause of 0 to 49 ms. The child must still be running after it, or the kill
        // would prove nothing.
        process.waitForFinished(random.bounded(50));
        ASSERT_EQ(process.state(), QProcess::Running);
        process.kill();
        process.waitForFinished();
        // Wherever the kill struck, the path must hold one whole show, the old or the new.
        EXPECT_EQ(OpenShow(path), "");
    }
}
