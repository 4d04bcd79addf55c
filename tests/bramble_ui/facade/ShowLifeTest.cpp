/*
 * Leads one random course of 120 operator deeds through a running console and checks after each
 * that no work is lost. The fixture draws the deeds and their arguments from one seeded generator,
 * so a course can be repeated. Recorded cues get unique names, which are kept beside the show and
 * looked for afterwards in the open show and in the files on disk. In about one step of six the
 * disk is full during the deed only; the engine and the file worker then catch up before messages,
 * stage levels and paths are compared.
 */
#include <QDirIterator>
#include <QRandomGenerator>

#include "FullDisk.h"
#include "bramble_ui/facade/RunningFacade.h"
#include "bramble_ui/facade/ShowFolderApi.h"
#include "core/SafeFile.h"
#include "playback/cues/CueListClass.h"
#include "records/ShowFileStream.h"
#include "records/ShowSettings.h"
#include "show/ShowFiles.h"

namespace {
/// An operator who records, plays, opens, saves and starts again in any order, on a console whose disk fails at times.
class ShowLife : public RunningFacade {
  protected:
    int Below(int limit) { return static_cast<int>(random_.bounded(limit)); }
    QString AnyName() { return QString("Show ") + QChar('A' + Below(4)); }

    void Edit() {
        CueListClass& list = *cueListPool->GetListByIndex(0);
        // Counting from 1000 gives names of equal length, so none is found within another: "edit
        // 1" would also match "edit 10".
        const QByteArray name = "edit " + QByteArray::number(1000 + std::ssize(edits_));
        const int last = list.GetItemCount();
        Light(Below(3), 20 + Below(80));
        CueApi::addCueToPlaylist(0, last, false, RecordSource{}, name);
        edits_ += name;
    }
    /// Any file that the console or a visitor has, at times with a few wrong bytes or without its end.
    QString AnyFile() {
        QStringList files;
        for (QDirIterator all(ShowApi::showsFolder(), {"*.ts?"}, QDir::Files, QDirIterator::Subdirectories);
             all.hasNext();) {
            files += all.next();
        }
        if (files.isEmpty()) return "missing.tsy";
        // The iterator promises no order; without sorting, the same draw could pick different
        // files in two runs.
        files.sort();
        const QString file = files[Below(static_cast<int>(files.size()))];
        if (Below(2) == 0) return file;
        QByteArray contents = ReadWholeFile(file);
        // The drawn length is below the size, so at least one byte goes: a file of 500 bytes keeps
        // 0 to 499.
        if (Below(3) == 0) contents.truncate(Below(static_cast<int>(contents.size())));
        for (int wrong = Below(4); wrong > 0 && !contents.isEmpty(); --wrong) {
            contents[Below(static_cast<int>(contents.size()))] = static_cast<char>(Below(256));
        }
        // Visitors draw their names from the same four, Show A to Show D, as the console's own
        // shows, so equal names can meet.
        const QString visitor = stick_.path(AnyName() + (Below(5) == 0 ? ".krd" : ".tsy"));
        WriteWholeFile(visitor, contents);
        return visitor;
    }

    /// In the open show, or in a file that the program has made.
    QByteArrayList LostEdits() const {
        // A name counts as kept wherever it is found; the newline behind each label keeps two
        // neighbours from forming a match together.
        QByteArray all;
        cueListPool->ForEach([&](const CueListClass& list) {
            for (int place = 0; place < list.GetItemCount(); ++place) all += list.GetItem(place)->label.toUtf8() + '\n';
        });
        for (QDirIterator files(QDir::homePath(), {"*.ts?"}, QDir::Files, QDirIterator::Subdirectories);
             files.hasNext();) {
            all += ReadShowFile(files.next()).bytes;
        }
        QByteArrayList lost;
        for (const QByteArray& edit : edits_) {
            if (!all.contains(edit)) lost += edit;
        }
        return lost;
    }

    /// Those that are drawn more often stand there twice.
    enum Deed { Record, RecordMore, Play, Save, SaveAs, Open, OpenMore, Create, Archive, Wait, StartAgain, deedCount };

    QByteArrayList edits_;
    const TestFolder stick_;

  private:
    static inline quint32 lives_ = 0;
    // Each new fixture object counts lives_ up and takes it as its seed, so the first one in a
    // process is life 1.
    QRandomGenerator random_{++lives_};
};
}  // namespace

/// Each repetition of the test (--gtest_repeat) draws another life.
TEST_F(ShowLife, LosesNoWorkAndDarkensNoStage) {
    for (int step = 0; step < 120; ++step) {
        showSettings->checkpointIntervalSeconds = 12;
        const bool isDiskFull = Below(6) == 0;
        const int deed = Below(deedCount);
        SCOPED_TRACE("step " + std::to_string(step) + ", deed " + std::to_string(deed) + (isDiskFull ? ", full" : ""));
        Pass(6s);  // what plays has come to rest
        const std::vector<int> levels = Stage(0ms);
        const QSignalSpy messages(facadeCore, &FacadeCore::messageRaised);
        bool hasFailed = false, staysOpen = true;
        {
            const auto disk = isDiskFull ? std::make_unique<FullDisk>(2000) : nullptr;
            // Relies on Open, OpenMore and Create standing side by side in the enum, as the stage
            // check below relies on the recording and playing deeds standing before Save.
            const QString source = deed >= Open && deed <= Create ? AnyFile() : QString();
            const QByteArray before = source.isEmpty() ? QByteArray() : ReadWholeFile(source);
            switch (deed) {
                case Record:
                case RecordMore:
                    Edit();
                    break;
                case Play:
                    PlaylistApi::playlistGo(0);
                    break;
                case Save:
                    hasFailed = !ShowApi::saveFile();
                    break;
                case SaveAs:
                    hasFailed = !ShowFolderApi::saveUnderNewName(AnyName());
                    break;
                case Open:
                case OpenMore:
                    ShowApi::openShowFile(source);
                    staysOpen = !ShowApi::showOpenError().isEmpty();
                    break;
                case Create:
                    hasFailed = !ShowApi::newShowFromTemplate(AnyName(), Below(2) == 0 ? source : "");
                    staysOpen = hasFailed;
                    break;
                case Archive:
                    hasFailed = !ShowFolderApi::createArchiveCopy(AnyName());
                    break;
                case Wait:
                    Pass(24s);
                    break;
                default:
                    // A restart that is drawn while the disk is full is left out, and the stage
                    // then has to keep its levels.
                    if (!isDiskFull) Start();
                    staysOpen = isDiskFull;
            }
            if (source.startsWith(stick_.path())) EXPECT_EQ(ReadWholeFile(source), before);
        }
        // The events of the first round can give the engine or the file worker new work, which the
        // second round finishes.
        for (int look = 0; look < 2; ++look) {
            EngineInterface::followEngine();
            fileWorker.Finish();
            QCoreApplication::processEvents();
        }
        ASSERT_TRUE(engineReady);
        ASSERT_THAT(LostEdits(), testing::IsEmpty());
        if (hasFailed) EXPECT_GT(messages.size(), 0) << "nobody was told";
        if (staysOpen && deed >= Save) EXPECT_EQ(Stage(0ms), levels);
        if (!currentShowPath.isEmpty()) EXPECT_EQ(ShowApi::currentShowPath(), currentShowPath);
        if (::testing::Test::HasFailure()) break;
    }
}
