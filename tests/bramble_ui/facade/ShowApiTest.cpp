/*
 * Exercises how shows are opened, saved, converted, copied and recovered through the facade,
 * against real files in the shows folder, the home folder and temporary sticks. The usual path is
 * to change the show, call the facade or restart it with Stop and Start, and then compare three
 * things: the files on disk, the messages raised and the light on stage. Much of the state is
 * global (settings, startChoice, rescueStart, networkThread), so a test that sets one of these
 * three variables puts it back itself. What the engine has done or wants to say reaches the facade
 * when followEngine runs, so tests call it before they look at messages.
 */
#include "FullDisk.h"
#include "LegacyFile.h"
#include "WaitFor.h"
#include "bramble_ui/facade/ImportApi.h"
#include "bramble_ui/facade/RoomApi.h"
#include "bramble_ui/facade/RunningFacade.h"
#include "bramble_ui/facade/ShowFolderApi.h"
#include "core/PasswordHash.h"
#include "core/ShowModified.h"
#include "core/TimeText.h"
#include "outputs/protocols/NetworkSupervisorThread.h"
#include "playback/looks/LookPageClass.h"
#include "playback/rooms/MemoryControl.h"
#include "records/ShowFileStream.h"
#include "records/ShowSettings.h"
#include "show/ShowChange.h"

namespace {
struct ShowApiTest : RunningFacade {
    // Adds the ".tsy" itself, so files with other endings are joined to the folder by hand.
    static QString PathOf(const QString& name) { return ShowApi::showsFolder() + "/" + name + ".tsy"; }
    // QDir matches the pattern without regard to case and sorts by name, which is what lets
    // callers compare with ElementsAre. Folders are listed too if their names fit, so "*" also
    // returns archive folders.
    static QStringList Shows(const QString& pattern = "*.tsy") {
        return QDir(ShowApi::showsFolder()).entryList({pattern});
    }
    /// While it lives nothing can be saved among the shows: a file stands in their folder's place.
    struct BlockedFolder {
        BlockedFolder() {
            EXPECT_TRUE(QDir().rename(folder, away));
            WriteWholeFile(folder, "no folder");
        }
        // The file has to go first, because a rename onto an existing name fails and the real
        // folder would stay under its other name for the rest of the test.
        ~BlockedFolder() {
            QFile::remove(folder);
            EXPECT_TRUE(QDir().rename(away, folder));
        }
        // Members are initialised in the order they are declared, so this one must stay above the
        // one built from it. Both are ready before the constructor's body renames anything.
        const QString folder = ShowApi::showsFolder();
        const QString away = folder + " away";
    };
    // The name of the first playlist serves as a fingerprint of the show: a test writes a word
    // here and later reads it back to learn which contents are open. A fresh show answers
    // "Playlist 1".
    static void Mark(const QString& text) { PlaylistApi::setPlaylistName(0, text); }
    static QString MarkOfShow() { return PlaylistApi::playlistName(0); }
};
}  // namespace

TEST_F(ShowApiTest, TheLastShowComesBackWithItsChanges) {
    EXPECT_EQ(ShowApi::showOpenError(), "");
    EXPECT_THAT(Shows(), ElementsAre("DefaultShow.tsy"));
    // The slash becomes an underscore, so the name cannot lead out of the shows folder, and the
    // ".2" is kept as part of the name rather than taken for a file ending.
    ASSERT_TRUE(ShowApi::saveCurrentShowAs("../Gala 1.2"));
    Mark("unsaved");
    // Start destroys the old facade before it makes the new one, and that is where the unsaved
    // mark gets written. Nothing here saves it explicitly.
    Start();
    EXPECT_EQ(ShowApi::currentShowPath(), PathOf(".._Gala 1.2"));
    EXPECT_EQ(MarkOfShow(), "unsaved");
    EXPECT_FALSE(ShowApi::showDirty());
}

TEST_F(ShowApiTest, ABrokenLastShowStaysTheLastOneUntilAnotherIsWorkedIn) {
    ASSERT_TRUE(ShowApi::saveCurrentShowAs("Gala"));
    Stop();
    WriteWholeFile(PathOf("Gala"), "rubbish");
    // Both rounds start with the broken Gala as the last show and get a replacement. In the first
    // nothing is changed, so even an explicit save leaves "Gala" as the last name. In the second
    // the mark counts as work, and "DefaultShow 2" takes over.
    for (const char* const last : {"Gala", "DefaultShow 2"}) {
        Start();
        EXPECT_THAT(ShowApi::takeStartMessage().toStdString(), testing::HasSubstr("Gala.tsy"));
        EXPECT_EQ(MarkOfShow(), "Playlist 1");
        ShowApi::saveFile();
        if (last != QString("Gala")) Mark("worked in");
        Stop();
        EXPECT_EQ(GetSetting("LastShowName").toString(), last);
        // Frees the name for the second round, which expects its replacement to be called
        // "DefaultShow 2" again.
        if (last == QString("Gala")) QFile::remove(PathOf("DefaultShow 2"));
    }
    EXPECT_EQ(ReadWholeFile(PathOf("Gala")), "rubbish");
    Start();
    EXPECT_EQ(MarkOfShow(), "worked in");
}

TEST_F(ShowApiTest, AFileThatIsDamagedOrFindsNoRoomLeavesTheShowAndItsFileAlone) {
    const TestFolder stick;
    const QByteArray sound = ReadWholeFile(PathOf("DefaultShow"));
    // The damaged half carries the name of the open show, so a copy made before the check would
    // replace the good file and be noticed at the end.
    WriteWholeFile(stick.path("DefaultShow.tsy"), sound.first(sound.size() / 2));
    WriteWholeFile(stick.path("Sound.tsy"), sound);
    const QSignalSpy opened(facadeCore, &FacadeCore::showFileOpened);
    const QSignalSpy messages(facadeCore, &FacadeCore::messageRaised);

    ShowApi::openShowFile(stick.path("DefaultShow.tsy"));
    EXPECT_NE(ShowApi::showOpenError(), "");
    EXPECT_FALSE(ShowApi::newShowFromTemplate("DefaultShow", stick.path("DefaultShow.tsy")));
    ShowApi::openShowFile(stick.path("Missing.tsy"));
    {
        // Room for half of the file: the copy begins but cannot be completed. The inner block ends
        // the shortage before the checks that follow.
        const FullDisk disk(sound.size() / 2);
        ShowApi::openShowFile(stick.path("Sound.tsy"));
    }
    EXPECT_EQ(ShowApi::showOpenError(), "") << "the page would call a sound file corrupt";
    // One message for each of the four attempts: damaged, damaged as a template, missing, and no
    // room.
    EXPECT_EQ(messages.size(), 4);
    EXPECT_EQ(opened.size(), 0);
    // The wider pattern also finds half-written or backup files that an attempt might have left
    // behind.
    EXPECT_THAT(Shows("*.ts*"), ElementsAre("DefaultShow.tsy"));
    EXPECT_EQ(ReadWholeFile(PathOf("DefaultShow")), sound);
}

TEST_F(ShowApiTest, ShowsFromSticksAndTemplatesAreCopiedBesideThoseOfTheirName) {
    const TestFolder stick;
    Mark("on the stick");
    ShowApi::saveFile();
    QFile::copy(PathOf("DefaultShow"), stick.path("DefaultShow.tsy"));
    Mark("at home");
    ShowApi::openShowFile(stick.path("DefaultShow.tsy"));
    EXPECT_EQ(MarkOfShow(), "on the stick");
    // The show that was open had the same name, so its file was renamed instead of overwritten.
    EXPECT_EQ(Shows("*_MOVED_*").size(), 1);

    // The second round asks for "Tour" while a show of that name is already open. An empty source
    // means a fresh show, hence the mark "Playlist 1".
    for (const auto& [from, mark] :
         {std::pair(stick.path("DefaultShow.tsy"), "on the stick"), {QString(), "Playlist 1"}}) {
        ASSERT_TRUE(ShowApi::newShowFromTemplate("Tour", from));
        EXPECT_EQ(ShowApi::currentShowName(), "Tour");
        EXPECT_EQ(MarkOfShow(), mark);
    }
}

TEST_F(ShowApiTest, ASmallerShowInBetweenLeavesKeysAndFadersTheirListsAndPages) {
    playbackState().setMemoryPage(MemoryApi::addMemoryPage(-1, "Act two"));
    ASSERT_TRUE(ShowApi::newShowFromTemplate("Small", ""));
    PlaylistApi::removePlaylist(1);
    // The smaller show has neither a second playlist nor a second page, so both indexes read 0.
    // Back in the larger show they must read 1 again, so the fallback may not overwrite what was
    // chosen.
    EXPECT_EQ(playbackState().playlistIndex(true), 0);
    EXPECT_EQ(playbackState().memoryPageIndex(), 0);
    ShowApi::openShowFile(PathOf("DefaultShow"));
    EXPECT_EQ(playbackState().playlistIndex(true), 1);
    EXPECT_EQ(playbackState().memoryPageIndex(), 1);
    // As a test of the hardware does.
    ASSERT_TRUE(ShowApi::closeShow());
    // The engine is followed while no show is open. This look must not reset the remembered page
    // either.
    EngineInterface::followEngine();
    ShowApi::openShow();
    EXPECT_EQ(playbackState().memoryPageIndex(), 1);
}

TEST_F(ShowApiTest, TheOperatorSeesOnceWhatScriptsHaveToSay) {
    const QSignalSpy messages(facadeCore, &FacadeCore::messageRaised);
    luaSession->Run("KX.MessageBox('Interval', 'Ring the bell')");
    // The second look finds the same message already taken and must not raise it again.
    for (int look = 0; look < 2; ++look) EngineInterface::followEngine();
    ASSERT_EQ(messages.size(), 1);
    EXPECT_EQ(messages[0][0].toString(), "Interval\nRing the bell");

    const BlockedFolder blocked;
    luaSession->Run("KX.SaveShow()");
    EngineInterface::followEngine();
    ASSERT_EQ(messages.size(), 2);
    EXPECT_TRUE(messages[1][0].toString().startsWith("File Save Problem\nError saving show "));
}

TEST_F(ShowApiTest, AShowThatCannotBeSavedStaysOpen) {
    Mark("precious");
    const BlockedFolder blocked;
    const QSignalSpy messages(facadeCore, &FacadeCore::messageRaised);
    EXPECT_FALSE(ShowApi::newShowFromTemplate("Other", {}));
    EngineInterface::followEngine();
    ASSERT_EQ(messages.size(), 1);
    // This is the system's own text for a path that runs through a file, so the cause reaches the
    // operator along with the failure.
    EXPECT_TRUE(messages[0][0].toString().endsWith("\nNot a directory")) << messages[0][0].toString().toStdString();
    EXPECT_EQ(MarkOfShow(), "precious");
    EXPECT_TRUE(ShowApi::showDirty());
}

TEST_F(ShowApiTest, ShowsThatOthersOpenNeverTakeTheFileOfTheLastOne) {
    const QByteArray last = ReadWholeFile(PathOf("DefaultShow"));
    // Goes past the facade straight to the engine, so the facade finds itself with a show it did
    // not open and that has no file yet.
    NewShow();
    Mark("by a script");
    Stop();
    // Has to be set before Start, since the facade opens its show while it is constructed, and is
    // cleared right after so that later starts are ordinary ones.
    rescueStart = true;
    Start();
    rescueStart = false;
    Mark("rescued");
    EXPECT_THAT(Shows(), testing::UnorderedElementsAre("DefaultShow.tsy", "DefaultShow 2.tsy"));
    Stop();
    EXPECT_EQ(ReadWholeFile(PathOf("DefaultShow")), last);

    const TestFolder elsewhere;
    NewShow();
    SaveShow(elsewhere.path("Named.tsy"));
    Start();
    // Once such a show has been saved under a path of its own, it counts as the last show, even
    // outside the shows folder.
    EXPECT_EQ(ShowApi::currentShowPath(), elsewhere.path("Named.tsy"));
}

TEST_F(ShowApiTest, ChangesAreSavedAndCopiedOnceTheyHaveWaited) {
    showSettings->checkpointIntervalSeconds = 12;
    // Time without changes must not count towards the interval. The mark comes at 11 s; at 22 s it
    // has waited 11 of the 12 seconds and is still unsaved, and at 33 s it has waited 22 and is
    // due. Counted from the start, the save would already have come at 22 s.
    Pass(11s);
    Mark("waits");
    Pass(11s);
    EngineInterface::followEngine();
    EXPECT_TRUE(ShowApi::showDirty());
    Pass(11s);
    EngineInterface::followEngine();
    // The save runs on beside this thread, so its end has to be waited for.
    EXPECT_TRUE(WaitFor([] { return !ShowApi::showDirty(); }));
    EXPECT_THAT(QDir(ShowApi::showsFolder() + "/DefaultShow Archives").entryList(QDir::Files),
                ElementsAre("DefaultShow00001.tsc"));
    EXPECT_THAT(Shows("*.ts*"), ElementsAre("DefaultShow.tsb", "DefaultShow.tsy"));
}

TEST_F(ShowApiTest, AutomaticSavesThatFailAreToldOnce) {
    const QSignalSpy messages(facadeCore, &FacadeCore::messageRaised);
    const auto saveByItself = [] {
        // The change count gives a new text each time, so there really is something to save.
        Mark(QString::number(showChangeCount));
        isSaveDue = true;
        EngineInterface::followEngine();
        // The order matters: the first look starts the save, Finish waits until it is written or
        // has failed, processEvents delivers what was queued for this thread, and the second look
        // can then report the result.
        fileWorker.Finish();
        QCoreApplication::processEvents();
        EngineInterface::followEngine();
    };
    // Three failures in a row give one message. The save that succeeds after the block ends the
    // series, so the next failure is told again and the total equals the number of the turn.
    for (int turn = 1; turn <= 2; ++turn) {
        {
            const BlockedFolder blocked;
            for (int save = 0; save < 3; ++save) saveByItself();
            EXPECT_EQ(messages.size(), turn);
        }
        saveByItself();
        EXPECT_FALSE(ShowApi::showDirty());
    }
}

TEST_F(ShowApiTest, MastersAndLocationOutliveTheShow) {
    SetSetting("TsyLocaleLatitude", 48.85);
    SetSetting("TsyLocaleLongitude", -2.3501);
    SetSetting("TsyLocaleLocationString", "Paris");
    OutputApi::setGrandMaster(0.5);
    ShowApi::openShow();
    EngineInterface::followEngine();
    Light(0, 80);
    // 80 percent under a grand master of 0.5 gives 40.
    EXPECT_EQ(Stage(0ms)[0], 40);
    // The show holds degrees as whole ten-thousandths: 48.85 becomes 488500 and -2.3501 becomes
    // -23501.
    EXPECT_EQ(showSettings->latitude, 488500);
    EXPECT_EQ(showSettings->longitude, -23501);
    OutputApi::setGrandMasterBlackout(true);
    ShowApi::openShow();
    Light(0, 80);
    EXPECT_EQ(Stage(0ms)[0], 0);
    OutputApi::setGrandMasterBlackout(false);
    // The half master is still in force beneath the blackout, although a show was opened in
    // between.
    EXPECT_EQ(Stage(0ms)[0], 40);
}

TEST_F(ShowApiTest, TheLocationOfTheConsoleIsNoChangeToSave) {
    SetSetting("TsyLocaleLatitude", 48.85);
    SetSetting("TsyLocaleLongitude", -2.3501);
    SetSetting("TsyLocaleLocationString", "Paris");
    ShowApi::openShow();
    EXPECT_EQ(showSettings->latitude, 488500);
    // Opening writes the console's location into the show's settings. If that counted as a change,
    // the show would be unsaved as soon as it was opened.
    EXPECT_FALSE(ShowApi::showDirty());
}

TEST_F(ShowApiTest, SettingsRouteTheOutputsUntilACleanStart) {
    const auto artNetRoutes = [] { return outputDevices->FindDevice(ProtocolType::ArtNet)->routes(); };
    EXPECT_TRUE(artNetRoutes().empty());
    SettingsApi::setArtnetOffset(3);
    SettingsApi::setDMXInProtocol(3);
    SettingsApi::setSlidersRunMemories(true);
    Start();
    ASSERT_EQ(artNetRoutes().size(), 1u);
    // An offset of 3 skips three universes of 512 channels, and channels count from 1, so the
    // route starts at 1537.
    EXPECT_EQ(artNetRoutes()[0].deviceStart, 3 * 512 + 1);
    EXPECT_EQ(outputDevices->GetInputProtocol(), ProtocolType::Sacn);
    EXPECT_TRUE(SettingsApi::slidersRunMemories());
    Start(true);
    EXPECT_TRUE(artNetRoutes().empty());
    EXPECT_FALSE(SettingsApi::slidersRunMemories());
}

TEST_F(ShowApiTest, ADmxInputThatIsSetUpAfterARestartPlaysFromWhereItStands) {
    networkThread = std::make_unique<NetworkSupervisorThread>();
    Light(0, 100);
    MemoryApi::recordMemoryLook(0, 0, false);
    // Empties the programmer, so that the light can come from the memory alone. Otherwise the 100
    // percent would still stand there and hide the level of the input.
    ProgrammerApi::fullReleaseAllItems();
    MemoryControl::isTakenUp = true;
    SettingsApi::setDMXInProtocol(2);
    // 0x33 is 51, and 51 of 255 is 20 percent, the level expected of a memory recorded at 100. The
    // remaining channels are padded with zeros.
    networkThread->FindDevice(ProtocolType::ArtNet)->input.Store({0, QByteArray("\x33").leftJustified(512, 0)});
    dmxInputReceived = true;
    EXPECT_EQ(Stage(100ms)[0], 20);
    SettingsApi::setDMXInProtocol(0);
    networkThread.reset();
}

TEST_F(ShowApiTest, ADmxInputThatIsMovedPlaysNothingOnItsWay) {
    networkThread = std::make_unique<NetworkSupervisorThread>();
    Light(0, 100);
    MemoryApi::recordMemoryLook(0, 1, false);
    ProgrammerApi::fullReleaseAllItems();
    SettingsApi::setDMXInProtocol(2);
    networkThread->FindDevice(ProtocolType::ArtNet)->input.Store({0, QByteArray("\x33").leftJustified(512, 0)});
    const auto play = [this] {
        dmxInputReceived = true;
        return Stage(100ms)[0];
    };
    EXPECT_EQ(play(), 0);
    // Both settings belong to one move. Between them the new offset is paired with the old
    // universe, and ticks go on running, as the play in the middle shows. Whatever they make of
    // that mixture must not leave the memory lit.
    SettingsApi::changeDMXIn([&] {
        SettingsApi::setDMXInOffset(1);
        play();  // a disk takes the time of some ticks
        SettingsApi::setDMXInUniverse(1);
    });
    EXPECT_EQ(play(), 0) << "the second memory follows the second universe alone";
    networkThread.reset();
}

TEST_F(ShowApiTest, AnOldPasswordIsKeptAsAHashOnly) {
    SetSetting("WallStationPassword", ScrambleText("sesame"));
    Start();
    EXPECT_FALSE(GetSetting("WallStationPassword").isValid());
    // Checked apart from the value, because two empty results would also be equal.
    EXPECT_EQ(GetSetting("WallStationPasswordSecure").toByteArray().size(), 32);
    EXPECT_EQ(GetSetting("WallStationPasswordSecure").toByteArray(), HashWallStationPassword("sesame"));
}

TEST_F(ShowApiTest, AShowOfTheOlderFormatIsConvertedAsFarAsItCanBeRead) {
    const TestFolder stick;
    const QByteArray old = LegacyFile().CueList("Act 1", {{"Cue 1"}}).bytes;
    // The second file lacks its last byte. It is opened all the same, with the cue list it holds,
    // and the error arrives as a message rather than as an open error.
    for (const auto& [bytes, error] :
         {std::pair(old, ""), {old.chopped(1), "Show Read Error: Error reading cue list"}}) {
        WriteWholeFile(stick.path("Old.KRD"), bytes);
        const QSignalSpy messages(facadeCore, &FacadeCore::messageRaised);
        ShowApi::openShowFile(stick.path("Old.KRD"));
        EXPECT_EQ(ShowApi::showOpenError(), "");
        // value() yields an empty string when there was no message, so this line also proves that
        // the sound file raised none.
        EXPECT_EQ(messages.value(0).value(0).toString(), error);
        EXPECT_EQ(ShowApi::currentShowPath(), PathOf("Old"));
        EXPECT_EQ(PlaylistApi::playlistName(2), "Act 1");
        EXPECT_EQ(ReadWholeFile(stick.path("Old.KRD")), bytes);
    }
    // The second conversion found the first one's "Old.tsy" in its place and moved it aside.
    EXPECT_EQ(Shows("Old_MOVED_*").size(), 1);

    Mark("since");
    ASSERT_TRUE(ShowApi::saveFile());
    Stop();
    CloseShow();
    // Starting with the old file a second time must open the show already converted from it. A new
    // conversion would lose the mark "since".
    startChoice = {.path = stick.path("Old.KRD")};
    Start();
    startChoice = {};
    EXPECT_EQ(ShowApi::currentShowPath(), PathOf("Old"));
    EXPECT_EQ(MarkOfShow(), "since");
}

TEST_F(ShowApiTest, ImportedRoomsHaveTheImportedMemories) {
    MemoryControl::FindPage(0)->FindOrCreateItem(MemoryControl::LookNumberOf(4));
    RoomApi::setRoomNames({"Foyer"});
    SpaceData space = RoomApi::spaces().first();
    space.page = 0;
    RoomApi::setSpace(0, space);
    ASSERT_TRUE(ShowApi::saveCurrentShowAs("Venue"));
    NewShow();
    std::vector<quint32> chosen;
    // Takes everything the file offers, so the room and the page of memories it uses arrive
    // together.
    for (const ImportApi::Entry& entry : ImportApi::contentsOf(PathOf("Venue")).entries) chosen.push_back(entry.handle);
    ASSERT_EQ(ImportApi::importShowItems(PathOf("Venue"), chosen), "");
    EXPECT_TRUE(MemoryControl::IsMemoryRecorded(0, 4, 0));
}

TEST_F(ShowApiTest, AShowSendsNothingByItsOwnRoutes) {
    NewShow();  // as a script does; its routes include Art-Net, which this console has off
    outputDevices->CaptureOutput(1, fullLevel);
    Pass(100ms);
    // Nothing may go out as long as the routes of the new show are those it brought along. The
    // value appears with the first tick after they are gone. Channel 1 of the capture is index 0
    // here.
    EXPECT_EQ(outputDevices->GetOutputValue(0), 0);
    ASSERT_TRUE(WaitFor([] { return outputDevices->FindDevice(ProtocolType::ArtNet)->routes().empty(); }));
    Tick();
    EXPECT_EQ(outputDevices->GetOutputValue(0), 255);
}

TEST_F(ShowApiTest, TheLightStandsWhateverIsRefused) {
    const TestFolder stick;
    Light(0, 100);
    CueApi::addCueToPlaylist(0, 0, false, RecordSource{}, "on stage");
    ASSERT_TRUE(ShowApi::saveFile());
    PlaylistApi::playlistGo(0);
    // The 70 percent are set after the save, so a refused attempt that reloaded the show from its
    // file would lose them, while fixture 0 also stands in the running cue.
    Light(1, 70);
    const QByteArray sound = ReadWholeFile(PathOf("DefaultShow"));
    const QByteArray contents = ReadShowFile(PathOf("DefaultShow")).bytes;
    QByteArray foreignHandle = contents;
    // Changes a single byte of otherwise intact contents, so the refusal has to come from reading
    // the records and not from a file cut short.
    foreignHandle[foreignHandle.indexOf("!CUE") + 11] = 0x12;
    WriteWholeFile(PathOf("cut off"), sound.first(sound.size() / 2));
    WriteWholeFile(ShowApi::showsFolder() + "/DefaultShow.tsb", foreignHandle);
    WriteWholeFile(stick.path("old.krd"), "a text");
    WriteWholeFile(stick.path("empty.krd"), "");
    // Listed after the bad files have been laid out, so the comparison at the end shows just what
    // the attempts left or removed.
    const QStringList files = Shows("*");
    const QSignalSpy messages(facadeCore, &FacadeCore::messageRaised);
    // The inner lambda copies the path, since the argument is gone by the time the attempt runs.
    const auto opens = [](const QString& path) { return [path] { ShowApi::openShowFile(path); }; };
    const std::function<void()> refused[] = {
        opens(PathOf("cut off")),
        opens(ShowApi::showsFolder() + "/DefaultShow.tsb"),
        opens(stick.path("old.krd")),
        opens(stick.path("empty.krd")),
        opens(stick.path("missing.tsy")),
        [&] { ShowApi::newShowFromTemplate("Other", PathOf("cut off")); },
        [] {
            const FullDisk disk(1000);
            ShowApi::newShowFromTemplate("Other", {});
        },
    };
    int told = 0;
    for (const auto& attempt : refused) {
        attempt();
        // Stage lets four seconds pass, so a fade begun by the attempt would show as well.
        EXPECT_EQ(Stage(), (std::vector{100, 70, 0})) << told;
        EXPECT_EQ(messages.size(), ++told);
    }
    EXPECT_EQ(Shows("*"), files);
    EXPECT_EQ(ReadWholeFile(PathOf("DefaultShow")), sound);
}

TEST_F(ShowApiTest, AFileOfASwitchIsTheOneThatIsWorkedIn) {
    Stop();
    const QString folder = ShowApi::showsFolder() + "/";
    // Whatever the ending, or without one, the named file is opened in its place and neither
    // copied nor renamed.
    for (const QString name : {"Tour.tsc", "Tour.tsb", "Tour.TSY", "Tour"}) {
        ASSERT_TRUE(QFile::copy(PathOf("DefaultShow"), folder + name));
        // Given relative to the working folder, as on a command line, but reported back as a full
        // path.
        startChoice = {.path = QDir::current().relativeFilePath(folder + name)};
        Start();
        // Cleared so that the second Start in this round has to find the file as the last show and
        // not by the switch.
        startChoice = {};
        ASSERT_EQ(ShowApi::currentShowPath(), folder + name);
        Mark(name);
        EXPECT_TRUE(ShowFolderApi::createArchiveCopy("Copy"));
        EXPECT_EQ(ReadWholeFile(PathOf("Copy")), ReadWholeFile(folder + name));
        ShowFolderApi::deleteAllShowFiles();
        Start();
        EXPECT_EQ(ShowApi::currentShowPath(), folder + name);
        EXPECT_EQ(MarkOfShow(), name);
        // Puts a DefaultShow back after the deletion, as the next round copies it, and makes it
        // the last show for the case below.
        ASSERT_TRUE(ShowApi::saveCurrentShowAs("DefaultShow"));
        Stop();
    }
    startChoice = {.path = folder + "missing.tsy"};
    Start();
    startChoice = {};
    EXPECT_THAT(ShowApi::takeStartMessage().toStdString(),
                testing::AllOf(testing::HasSubstr("missing.tsy"), testing::EndsWith("show: DefaultShow")));
}

TEST_F(ShowApiTest, ChangesThatTheDiskRefusesGoHomeAndAreFoundThere) {
    Mark("precious");
    {
        const BlockedFolder blocked;
        Stop();
    }
    const QString refuge = QDir::homePath() + "/DefaultShow.tsc";
    ASSERT_TRUE(QFile::exists(refuge));
    const QString copy = ShowApi::showsFolder() + "/DefaultShow Archives/DefaultShow00001.tsc";
    // Starting twice must lead to the same archive copy: the number stays 00001 because the file
    // at home has been taken over already. The show itself opens as last saved, without the
    // changes.
    for (int start = 0; start < 2; ++start) {
        Start();
        EXPECT_THAT(ShowApi::takeStartMessage().toStdString(), testing::EndsWith(copy.toStdString()));
        EXPECT_EQ(MarkOfShow(), "Playlist 1");
    }
    ASSERT_TRUE(ShowApi::saveFile());
    EXPECT_EQ(ReadWholeFile(copy), ReadWholeFile(refuge));
    ShowApi::openShowFile(copy);
    EXPECT_EQ(MarkOfShow(), "precious");
}

TEST_F(ShowApiTest, ChangesAreFoundThoughTheirShowIsGoneOrDamaged) {
    Mark("precious");
    ASSERT_TRUE(ShowApi::saveFile());
    const QString show = ShowApi::currentShowPath(), refuge = QDir::homePath() + "/DefaultShow.tsc";
    const QByteArray contents = ReadWholeFile(show);
    Stop();
    for (const bool isDamaged : {false, true}) {
        QFile::remove(show);
        if (isDamaged) WriteWholeFile(show, contents.first(700));
        // Keeps the times of the two files apart, so that the one at home is clearly the later.
        QTest::qWait(20);
        WriteWholeFile(refuge, contents);
        Start();
        EXPECT_THAT(ShowApi::takeStartMessage().toStdString(), testing::HasSubstr("/DefaultShow00001.tsc"));
        Stop();
    }
}

TEST_F(ShowApiTest, AShowWithoutAFileIsFoundAgainToo) {
    NewShow();
    Mark("precious");
    {
        const BlockedFolder blocked;
        Stop();
    }
    Start();
    // A show without a file has no archive to go to, so it comes back as a show of its own in the
    // shows folder.
    EXPECT_THAT(ShowApi::takeStartMessage().toStdString(), testing::EndsWith("/Untitled.tsy"));
    ShowApi::openShowFile(PathOf("Untitled"));
    EXPECT_EQ(MarkOfShow(), "precious");
}

TEST_F(ShowApiTest, TheSameShowAgainGoesOnWhereItStood) {
    Light(0, 100);
    CueApi::addCueToPlaylist(0, 0, false, RecordSource{}, "on stage");
    PlaylistApi::playlistGo(0);
    // With the programmer released, the 100 percent come from the running cue, so the checks below
    // tell whether playback goes on.
    ProgrammerApi::release();
    ASSERT_EQ(Stage()[0], 100);
    // With true the cue plays on through the reopening; without it, as below, playback ends and
    // the stage goes dark.
    ShowApi::openShow(true);
    EXPECT_EQ(Stage(1s)[0], 100);
    ShowApi::openShow();
    EXPECT_EQ(Stage(1s)[0], 0);
}
