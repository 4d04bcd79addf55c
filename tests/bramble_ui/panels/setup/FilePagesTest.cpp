/*
 * Works through the show file and software pages of the setup with real files in the shows folder.
 * Most steps share one path: Operate chooses an operation and a place, Type or Choose gives the
 * name or file, and AwaitWork waits until the work is done. Only then are messages, the current
 * show and the folder checked. Failures are provoked with damaged files, or with folders lying
 * where a file should go.
 */
#include <QFileDialog>
#include <QLineEdit>
#include <QProcess>

#include "bramble_ui/facade/ShowFolderApi.h"
#include "bramble_ui/facade/SystemApi.h"
#include "bramble_ui/panels/VenueScreen.h"
#include "bramble_ui/panels/setup/SetupFormPage.h"
#include "core/SafeFile.h"
#include "core/ShowModified.h"
#include "library/LibraryFileClass.h"
#include "records/ShowFileStream.h"
#include "show/ShowChange.h"

namespace {
class FilePages : public VenueScreen {
  protected:
    static QString InShows(const QString& name) { return ShowApi::showsFolder() + "/" + name; }
    static QStringList Files(const QString& pattern) { return QDir(InShows("")).entryList({pattern}, QDir::Files); }
    // The setup may have closed after the last operation, so it is opened again only when it is
    // not on top.
    static void Operate(const char* operation, const char* choice) {
        if (!IsOnTop(PanelId::Setup)) OpenSetup("Show File");
        Touch(operation);
        Touch(choice);
    }
    // Fills in the file dialog as an operator would. A failed assertion leaves only this helper,
    // not the test that called it.
    static void Choose(const QString& path) {
        QDialog* const dialog = consoleDisplay->findChild<QFileDialog*>("fileDialog");
        ASSERT_NE(dialog, nullptr);
        dialog->findChild<QLineEdit*>("fileNameEdit")->setText(path);
        dialog->accept();
        // Carries out the pending deletion of the closed dialog, so that the next search by name
        // cannot find the old one.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
    static void AwaitWork() {
        // The work is over when its message no longer asks to wait. It may take up to a minute
        // before the test fails.
        ASSERT_TRUE(QTest::qWaitFor([] { return !Message().contains("Please wait", Qt::CaseInsensitive); }, 60'000));
        Refresh();
    }
};

TEST_F(FilePages, AShowIsRenamedMadeATemplateAndOpenedAgain) {
    OpenSetup("Show File");
    Screenshot("setup-show-file");
    Touch("SaveShowAs");
    Screenshot("setup-save-as");
    Touch("SaveShowInternal");
    // The dot belongs to the name: the file becomes "Act 1.2.tsy" and is not cut at the 1.
    Type("Act 1.2\n");
    AwaitWork();
    EXPECT_FALSE(IsOnTop(PanelId::Setup));
    EXPECT_EQ(ShowApi::currentShowName(), "Act 1.2");

    Operate("SaveShowAs", "CopyTemplateInternal");
    AwaitWork();
    // A show made from the template brings its memory page Foyer along, a blank one does not.
    for (const auto& [choice, pages] : {std::pair{"TemplateInternal", 2}, {"NewBlankShow", 1}}) {
        Operate("NewShow", choice);
        Type(QString(choice) + "\n");
        Touch("Yes");
        AwaitWork();
        EXPECT_EQ(ShowApi::currentShowName(), choice);
        EXPECT_EQ(MemoryApi::memoryPageName(1) == "Foyer", pages == 2);
    }

    Operate("OpenShow", "OpenShowInternal");
    Choose(InShows("Act 1.2.tsy"));
    EXPECT_EQ(Message(), "Are you sure you want to open Act 1.2?");
    Touch("Yes");
    AwaitWork();
    EXPECT_EQ(MemoryApi::memoryPageName(1), "Foyer");
    EXPECT_EQ(Message(), "");

    ReplaceFile(InShows("Broken.tsy"), "no show");
    Operate("OpenShow", "OpenShowInternal");
    Choose(InShows("Broken.tsy"));
    Touch("Yes");
    AwaitWork();
    EXPECT_THAT(Message().toStdString(), testing::HasSubstr("corrupt"));
    // A file that cannot be read must leave the operator in the show that was open.
    EXPECT_EQ(ShowApi::currentShowName(), "Act 1.2");
}

TEST_F(FilePages, ImportAndSendingAreReachedFromThePage) {
    // Venue keeps the current content and Guest starts as a new show, so a Foyer page can only
    // come in by the import.
    ASSERT_TRUE(ShowApi::saveCurrentShowAs("Venue") && ShowApi::newShowFromTemplate("Guest", {}));
    Operate("ImportfromShow", "ImportInternal");
    Choose(InShows("Venue.tsy"));
    Touch("all-none");
    Screenshot("setup-import");
    Touch("IMPORT");
    Touch("Yes");
    EXPECT_TRUE(memoryPageNames().contains("Foyer *"));

    Operate("SaveShowAs", "SendToNetwork");
    EXPECT_TRUE(IsOnTop(PanelId::NetworkDeviceSelector));
}

TEST_F(FilePages, NoCopyTakesThePlaceOfAShow) {
    for (const auto& [operation, choice] :
         {std::pair{"CreateArchiveCopy", "ArchiveInternal"}, {"SaveShowAs", "SaveShowInternal"}}) {
        Operate(operation, choice);
        Type(ShowApi::currentShowName() + "\n");
        AwaitWork();
        EXPECT_TRUE(Message().contains("is the current show"));
        Touch("OK");
        EXPECT_EQ(Files("*.tsy"), QStringList{"DefaultShow.tsy"});
    }
    // Unlike the current show, another show's file may give up its name, but its content has to
    // survive under a new one.
    ReplaceFile(InShows("Tour.tsy"), "older");
    Operate("CreateArchiveCopy", "ArchiveInternal");
    Type("Tour\n");
    AwaitWork();
    EXPECT_EQ(QFileInfo(InShows("Tour.tsy")).size(), QFileInfo(ShowApi::currentShowPath()).size());
    EXPECT_EQ(ReadWholeFile(InShows(Files("Tour_MOVED_*").value(0))), "older");

    // A folder that is not empty holds the place of the template file, so the copy must fail.
    QDir().mkpath(InShows("default.tsq/in the way"));
    Operate("SaveShowAs", "CopyTemplateInternal");
    AwaitWork();
    EXPECT_TRUE(Message().contains("failed"));
}

TEST_F(FilePages, AnArchiveCopyIsMadeOrItsNameAskedFor) {
    // An apostrophe, an umlaut and Cyrillic letters have to pass through the copying unharmed.
    const QString name = "O'Neill's Märchen-Тур";
    ASSERT_TRUE(ShowApi::saveCurrentShowAs(name));
    Operate("CreateArchiveCopy", "ArchiveInternal");
    // An empty entry accepts the name that was offered, which is the show's own with a suffix.
    Type("\n");
    AwaitWork();
    EXPECT_EQ(Files(name + "_*.tsy").size(), 1);

    for (const auto& [operation, choice] : {std::pair{"CreateArchiveCopy", "ArchiveInternal"},
                                            {"SaveShowAs", "SaveShowInternal"},
                                            {"NewShow", "NewBlankShow"}}) {
        Operate(operation, choice);
        Type(" \n");
        EXPECT_TRUE(Message().contains("A name is needed")) << operation;
        Touch("OK");
    }
    EXPECT_EQ(ShowApi::currentShowName(), name);
}

TEST_F(FilePages, AShowWhoseFileCannotBeWrittenIsRescuedUnderANewName) {
    const QString ownPath = ShowApi::currentShowPath();
    // Puts a filled folder where the show's file was, so that saving there fails. The unsaved page
    // name must still reach the rescue copy.
    ASSERT_TRUE(QFile::remove(ownPath) && QDir().mkpath(ownPath + "/in the way"));
    MemoryApi::renameMemoryPage(0, "Unsaved");
    Operate("SaveShowAs", "SaveShowInternal");
    Type("Rescued\n");
    AwaitWork();
    ASSERT_EQ(ShowApi::currentShowName(), "Rescued");
    // Opening the show again proves that the change is in the file and not only in memory.
    ShowApi::openShow();
    EXPECT_EQ(MemoryApi::memoryPageName(0), "Unsaved");
}

TEST_F(FilePages, DeletingTakesAShowsVersionsButNoOtherShow) {
    // Plain copies, backups and dated copies of A.1 go with it. Of the names to be kept, A.12
    // catches a mere comparison of beginnings, and Ax1 a dot taken as a wildcard.
    const QStringList versions{"A.1.tsy", "A.1.tsb", "A.100012.tsb", "A.1_5Jan2026_0930.tsy",
                               "A.1_SPOSTATO_Mon_Jan_05_2026_09_30_00.tsy"};
    const QStringList others{"A.1 encore.tsy", "A.12.tsy",     "A.1_final.tsy", "A.tsy",
                             "Ax1.tsy",        "A.120261.tsy", "A.120261.tsb"};
    for (const QString& name : versions + others) ReplaceFile(InShows(name), "x");
    ShowFolderApi::deleteShowFiles(InShows("A.1.tsy"));
    // The current show must survive this call; the list at the end of the test still has it.
    ShowFolderApi::deleteShowFiles(ShowApi::currentShowPath());
    for (const char* const name : {"A.TSY", "A.TSQ"}) {  // the list offers these too
        ReplaceFile(InShows(name), "x");
        ShowFolderApi::deleteShowFiles(InShows(name));
    }
    EXPECT_THAT(Files("A*"), testing::UnorderedElementsAreArray(others));

    Operate("DeleteShow", "DeleteAll");
    // An empty answer deletes nothing; the word Yes has to be typed.
    Type("\n");
    EXPECT_EQ(Files("A*").size(), others.size());
    Operate("DeleteShow", "DeleteAll");
    ReplaceFile(InShows("Fixtures.tfl"), "x");
    Type("Yes\n");
    EXPECT_EQ(Files("*"), (QStringList{"DefaultShow.tsy", "Fixtures.tfl"}));
}

TEST_F(FilePages, ALibraryIsInstalledOnlyWhenItIsOneAndCanBeCopied) {
    const QString installed = InShows("Fixtures.tfl"), chosen = QDir::homePath() + "/new.tfl";
    ReplaceFile(installed, "old");
    // The first call names the installed file as its own source, the second a file that does not
    // exist yet. The installed library has to survive both.
    SystemApi::backupFixtureLibrary(installed);
    SystemApi::backupFixtureLibrary(chosen);
    Refresh();
    EXPECT_TRUE(Message().contains("Unable to copy"));
    Touch("OK");
    const QByteArray library = ReadWholeFile(":/library/Fixtures.tfl");
    // The last one is a real show file: well formed, but not a library.
    for (const QByteArray& junk : {QByteArray(), QByteArray("new"), ReadWholeFile(ShowApi::currentShowPath())}) {
        ReplaceFile(chosen, junk);
        SystemApi::backupFixtureLibrary(chosen);
        Refresh();
        EXPECT_TRUE(Message().contains("is not a fixture library"));
        Touch("OK");
    }
    EXPECT_EQ(Files("Fixtures*"), QStringList{"Fixtures.tfl"});

    ReplaceFile(chosen, library);
    // Puts a cue on stage, to show that the change of library does not interrupt it.
    Run("API.SetLevel('1', '100%') KX.RecordCue('Playlist 1', 1, 0)");
    Wait(100ms);
    OpenSetup("Software");
    Screenshot("setup-software");
    Touch("Update Fixtures");
    Choose(chosen);
    Wait(25ms);
    EXPECT_EQ(Value(1), fullLevel) << "the cue stays on stage";
    EXPECT_EQ(ReadWholeFile(installed), library);
    // The library that was replaced is kept beside the new one under another ending.
    EXPECT_EQ(ReadWholeFile(InShows(Files("*.tfb").value(0))), "old");
    EXPECT_EQ(MemoryApi::memoryPageName(1), "Foyer");
}

TEST_F(FilePages, AnInstalledLibraryServesShowsThatLieElsewhere) {
    constexpr int placeOfMajorVersion = 12;
    QByteArray newer = ReadShowFile(":/library/Fixtures.tfl").bytes;
    // Marks the installed library by a version of its own, so the last check can tell it from the
    // built-in one.
    newer[placeOfMajorVersion] = 99;
    ReplaceFile(InShows("Fixtures.tfl"), newer);
    startChoice.path = QDir::homePath() + "/Tour.tsy";
    ASSERT_TRUE(QFile::copy(ShowApi::currentShowPath(), startChoice.path));
    Restart();
    EXPECT_EQ(ShowApi::currentShowPath(), startChoice.path);
    // The choice outlives the restart, so it is cleared here and does not carry over.
    startChoice = {};
    EXPECT_EQ(fixtureLibrary->version.major, 99);
}

TEST_F(FilePages, AShowWhoseLightsNoLibraryKnowsSaysSo) {
    for (const std::uint32_t light : {3, 5}) fixturePool->GetFixture(light)->libraryType = Handle(0x1B00FFFF);
    // The types were changed directly in the pool, past the facade, so the show is marked as
    // modified by hand.
    SetShowModified(true);
    ShowApi::openShow();
    EXPECT_TRUE(Message().contains("no fixture library here: 2"));
}

TEST_F(FilePages, TheLogsArePackedOrTheOperatorHearsWhyNot) {
    OpenSetup("Software");
    Touch("Save Logs");
    Choose(ShowApi::showsFolder());
    AwaitWork();
    EXPECT_EQ(Message(), "");
    QProcess unpack;
    // Unpacks to standard output, so no files are left behind. The 7z program has to be installed.
    unpack.start("7z", {"e", "-so", InShows(Files("logs_*.7z").value(0))});
    unpack.waitForFinished();
    EXPECT_TRUE(unpack.readAllStandardOutput().contains("Enter PanelSetup_Software"));

    Touch("Save Logs");
    // No ordinary file can be created there, not even with full rights, so packing must fail and
    // say so.
    Choose("/proc");
    AwaitWork();
    EXPECT_TRUE(Message().contains("could not be saved"));
}
}  // namespace
