/*
 * Checks how the names of backups, checkpoints, archives and numbered copies are made from the
 * path of a show. The first tests compare texts only and touch no file. The last one works in a
 * real folder, where numbered copies lie among files with similar names that must survive.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <QDir>

#include "Support.h"
#include "core/EngineState.h"
#include "show/ShowFileNames.h"

namespace {
struct ShowFileNames : testing::Test {
    // The extensions depend on this global flag, so it is set for each test and put back
    // afterwards.
    ShowFileNames() { productMode = true; }
    ~ShowFileNames() override { productMode = false; }

    /// Writes copies of the show "Tour", and what else lies in a folder that several shows share.
    void WriteCopies(std::initializer_list<int> numbers) {
        for (const int number : numbers)
            WriteWholeFile(folder.path(QString("Tour%1.tsb").arg(number, 5, 10, QChar('0'))), "x");
        for (const QString& name : strangers) WriteWholeFile(folder.path(name), "x");
    }
    QStringList Copies() const {
        // Takes out the strangers and expects each exactly once, so every call also checks that
        // pruning has spared them.
        QStringList names = QDir(folder.path()).entryList(QDir::Files);
        for (const QString& name : strangers) EXPECT_EQ(names.removeAll(name), 1) << name.toStdString();
        return names;
    }
    TestFolder folder;
    // Each misses the pattern in one point: another show's name, another extension, no number, a
    // number with a letter in it.
    const QStringList strangers = {"Tour London00007.tsb", "Tour00009.tsc", "Tour.tsb", "Tour00x01.tsb"};
    const NumberedFiles files = {folder.path(), "Tour", ".tsb"};
};
}  // namespace

TEST_F(ShowFileNames, ReplaceTheShowsOwnExtensionsOnly) {
    EXPECT_EQ(ReplaceShowFileExtension("/a/Tour.TSY", ".tsb"), "/a/Tour.tsb");
    EXPECT_EQ(ReplaceShowFileExtension("a.tsc", ".tsb"), "a.tsb");
    // A name that is nothing but the extension counts as a name and is kept whole.
    EXPECT_EQ(ReplaceShowFileExtension(".tsy", ".tsb"), ".tsy.tsb");
    EXPECT_EQ(ReplaceShowFileExtension("Tour.wvs", ".tsb"), "Tour.wvs.tsb");
    productMode = false;
    EXPECT_EQ(ReplaceShowFileExtension("Tour.wvs", BackupFileExtension()), "Tour.wvb");
    softwareMode = 1;
    EXPECT_EQ(ReplaceShowFileExtension("Tour.ndf", CheckpointFileExtension()), "Tour.ndc");
    softwareMode = 0;
}

TEST_F(ShowFileNames, OfCheckpointsAndArchives) {
    EXPECT_EQ(CheckpointFileName("/shows/Tour.tsy"), "/shows/Tour.tsc");
    EXPECT_EQ(CheckpointFileName(""), QDir::homePath() + "/Untitled.tsc");
    EXPECT_EQ(CheckpointFileName("/shows/Tour.tsc"), "/shows/Tour.tsc.tsc") << "it must not go when the show is saved";
    EXPECT_EQ(SideFileName("/shows/Tour.tsb", ".state"), "/shows/Tour.tsb.state");
    EXPECT_EQ(SideFileName("/shows/Tour.TSY", ".tsb"), "/shows/Tour.TSY.tsb") << "there may be a Tour.tsy too";
    EXPECT_EQ(ArchiveFolder("/shows/Tour.tsy"), "/shows/Tour Archives");
    EXPECT_EQ(ArchiveFolder("Tour"), "");
    EXPECT_EQ(ShowNameOfPath("/shows/Tour.tsy"), "Tour");
    EXPECT_EQ(ShowNameOfPath("Tour.TSY"), "Tour.TSY");
}

TEST_F(ShowFileNames, NumberAndPruneTheCopiesOfOneShow) {
    WriteCopies({1, 2, 3, 4, 5});
    int number = 0;
    EXPECT_EQ(files.NextNumberedFileName(number), folder.path("Tour00006.tsb"));
    EXPECT_EQ(number, 6);
    // Number 6 is not written yet but counts among the three to keep, so 4 and 5 stay and 1 to 3
    // go.
    files.PruneNumberedFiles(3, number);
    EXPECT_THAT(Copies(), testing::ElementsAre("Tour00004.tsb", "Tour00005.tsb"));

    WriteCopies({99999});
    // After 99999 the numbers start again at 1.
    EXPECT_EQ(files.NextNumberedFileName(number), folder.path("Tour00001.tsb"));
    WriteCopies({1});
    // With 1 as the newest, the higher numbers are left from the round before, so 4, 5 and 99999
    // all go.
    files.PruneNumberedFiles(3, 1);
    EXPECT_THAT(Copies(), testing::ElementsAre("Tour00001.tsb"));
}
