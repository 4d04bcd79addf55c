#include "FullDisk.h"
#include "LegacyFile.h"
#include "WaitFor.h"
#include "bramble_ui/facade/ImportApi.h"
#include "bramble_ui/facade/RoomApi.h"
#include "bramble_ui/facade/RunningFacade.h"
#include "core/PasswordHash.h"
#include "core/TimeText.h"
#include "playback/LookPageClass.h"
#include "playback/rooms/MemoryControl.h"
#include "records/ShowSettings.h"

namespace {
struct ShowApiTest : RunningFacade {
    static QString PathOf(const QString& name) { return ShowApi::showsFolder() + "/" + name + ".tsy"; }
    static QStringList Shows(const QString& pattern = "*.tsy") {
        return QDir(ShowApi::showsFolder()).entryList({pattern});
    }
    static void Mark(const QString& text) { PlaylistApi::setPlaylistName(0, text); }
    static QString MarkOfShow() { return PlaylistApi::playlistName(0); }
};
}  // namespace

TEST_F(ShowApiTest, TheLastShowComesBackWithItsChanges) {
    EXPECT_EQ(ShowApi::showOpenError(), "");
    EXPECT_THAT(Shows(), ElementsAre("DefaultShow.tsy"));
    ASSERT_TRUE(ShowApi::saveCurrentShowAs("../Gala 1.2"));
    Mark("unsaved");
    Start();
    EXPECT_EQ(ShowApi::currentShowPath(), PathOf(".._Gala 1.2"));
    EXPECT_EQ(MarkOfShow(), "unsaved");
    EXPECT_FALSE(ShowApi::showDirty());
}

TEST_F(ShowApiTest, ABrokenLastShowGivesADefaultShowAndCostsNoFile) {
    Mark("old default");
    ShowApi::saveFile();
    ShowApi::saveCurrentShowAs("Gala");
    Stop();
    WriteWholeFile(PathOf("Gala"), "rubbish");
    Start();
    EXPECT_NE(ShowApi::showOpenError(), "");
    EXPECT_EQ(ShowApi::currentShowName(), "DefaultShow");
    EXPECT_EQ(MarkOfShow(), "Playlist 1");
    EXPECT_EQ(ReadWholeFile(PathOf("Gala")), "rubbish");
    ASSERT_EQ(Shows("*_MOVED_*").size(), 1);
    ShowApi::openShowFile(ShowApi::showsFolder() + "/" + Shows("*_MOVED_*").front());
    EXPECT_EQ(MarkOfShow(), "old default");
}

TEST_F(ShowApiTest, AShowThatFailsLeadsBackToTheShowBefore) {
    WriteWholeFile(PathOf("Broken"), "rubbish");
    Mark("mine");
    const QSignalSpy messages(facadeCore, &FacadeCore::messageRaised);
    ShowApi::openShowFile(PathOf("Broken"));
    ASSERT_EQ(messages.size(), 1);
    EXPECT_TRUE(messages[0][0].toString().endsWith("\nOpening previous show: DefaultShow"));
    EXPECT_EQ(MarkOfShow(), "mine");
    EXPECT_EQ(GetSetting("LastShowName").toString(), "DefaultShow");
}

TEST_F(ShowApiTest, AFileThatIsDamagedOrFindsNoRoomLeavesTheShowAndItsFileAlone) {
    const TestFolder stick;
    const QByteArray sound = ReadWholeFile(PathOf("DefaultShow"));
    WriteWholeFile(stick.path("DefaultShow.tsy"), sound.first(sound.size() / 2));
    WriteWholeFile(stick.path("Sound.tsy"), sound);
    const QSignalSpy opened(facadeCore, &FacadeCore::showFileOpened);
    const QSignalSpy messages(facadeCore, &FacadeCore::messageRaised);

    ShowApi::openShowFile(stick.path("DefaultShow.tsy"));
    EXPECT_NE(ShowApi::showOpenError(), "");
    EXPECT_FALSE(ShowApi::newShowFromTemplate("DefaultShow", stick.path("DefaultShow.tsy")));
    ShowApi::openShowFile(stick.path("Missing.tsy"));
    {
        const FullDisk disk(sound.size() / 2);
        ShowApi::openShowFile(stick.path("Sound.tsy"));
    }
    EXPECT_EQ(ShowApi::showOpenError(), "") << "the page would call a sound file corrupt";
    EXPECT_EQ(messages.size(), 4);
    EXPECT_EQ(opened.size(), 0);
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
    EXPECT_EQ(Shows("*_MOVED_*").size(), 1);

    for (const auto& [from, mark] :
         {std::pair(stick.path("DefaultShow.tsy"), "on the stick"), {QString(), "Playlist 1"}}) {
        ASSERT_TRUE(ShowApi::newShowFromTemplate("Tour", from));
        EXPECT_EQ(ShowApi::currentShowName(), "Tour");
        EXPECT_EQ(MarkOfShow(), mark);
    }
}

TEST_F(ShowApiTest, TheOperatorSeesOnceWhatScriptsHaveToSay) {
    const QSignalSpy messages(facadeCore, &FacadeCore::messageRaised);
    luaSession->Run("KX.MessageBox('Interval', 'Ring the bell')");
    for (int look = 0; look < 2; ++look) EngineInterface::followEngine();
    ASSERT_EQ(messages.size(), 1);
    EXPECT_EQ(messages[0][0].toString(), "Interval\nRing the bell");

    const QString folder = ShowApi::showsFolder();
    QDir(folder).removeRecursively();
    WriteWholeFile(folder, "no folder");
    luaSession->Run("KX.SaveShow()");
    EngineInterface::followEngine();
    QFile::remove(folder);
    ASSERT_EQ(messages.size(), 2);
    EXPECT_TRUE(messages[1][0].toString().startsWith("File Save Problem\nError saving show "));
}

TEST_F(ShowApiTest, AShowThatCannotBeSavedStaysOpen) {
    Mark("precious");
    const QString folder = ShowApi::showsFolder();
    QDir(folder).removeRecursively();
    WriteWholeFile(folder, "no folder");
    const QSignalSpy messages(facadeCore, &FacadeCore::messageRaised);
    EXPECT_FALSE(ShowApi::newShowFromTemplate("Other", {}));
    EngineInterface::followEngine();
    ASSERT_EQ(messages.size(), 1);
    EXPECT_TRUE(messages[0][0].toString().endsWith("\nNot a directory")) << messages[0][0].toString().toStdString();
    EXPECT_EQ(MarkOfShow(), "precious");
    EXPECT_TRUE(ShowApi::showDirty());
    QFile::remove(folder);
}

TEST_F(ShowApiTest, ShowsThatOthersOpenNeverTakeTheFileOfTheLastOne) {
    const QByteArray last = ReadWholeFile(PathOf("DefaultShow"));
    NewShow();
    Mark("by a script");
    Stop();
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
    EXPECT_EQ(ShowApi::currentShowPath(), elsewhere.path("Named.tsy"));
}

TEST_F(ShowApiTest, ChangesAreSavedOnceTheyHaveWaited) {
    showSettings->checkpointIntervalSeconds = 2;
    Mark("waits");
    for (const bool isDirty : {true, true, false}) {
        EngineInterface::followEngine();
        EXPECT_EQ(ShowApi::showDirty(), isDirty);
        Pass(1s);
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
    EXPECT_EQ(Stage(0ms)[0], 40);
    EXPECT_EQ(showSettings->latitude, 488500);
    EXPECT_EQ(showSettings->longitude, -23501);
    OutputApi::setGrandMasterBlackout(true);
    ShowApi::openShow();
    Light(0, 80);
    EXPECT_EQ(Stage(0ms)[0], 0);
    OutputApi::setGrandMasterBlackout(false);
    EXPECT_EQ(Stage(0ms)[0], 40);
}

TEST_F(ShowApiTest, TheLocationOfAStandByIsNoChangeToSave) {
    SetSetting("TsyLocaleLatitude", 48.85);
    SetSetting("TsyLocaleLongitude", -2.3501);
    SetSetting("TsyLocaleLocationString", "Paris");
    for (const bool isStandBy : {true, false}) {
        backupFollowerFlag = isStandBy;
        ShowApi::openShow();
        EXPECT_EQ(showSettings->latitude, 488500);
        EXPECT_EQ(ShowApi::showDirty(), !isStandBy);
    }
}

TEST_F(ShowApiTest, SettingsRouteTheOutputsUntilACleanStart) {
    const auto artNetRoutes = [] { return outputDevices->FindDevice(ProtocolType::ArtNet)->routes(); };
    EXPECT_TRUE(artNetRoutes().empty());
    SettingsApi::setArtnetOffset(3);
    SettingsApi::setDMXInProtocol(3);
    SettingsApi::setSlidersRunMemories(true);
    Start();
    ASSERT_EQ(artNetRoutes().size(), 1u);
    EXPECT_EQ(artNetRoutes()[0].deviceStart, 3 * 512 + 1);
    EXPECT_EQ(outputDevices->GetInputProtocol(), ProtocolType::Sacn);
    EXPECT_TRUE(SettingsApi::slidersRunMemories());
    Start(true);
    EXPECT_TRUE(artNetRoutes().empty());
    EXPECT_FALSE(SettingsApi::slidersRunMemories());
}

TEST_F(ShowApiTest, AnOldPasswordIsKeptAsAHashOnly) {
    SetSetting("WallStationPassword", ScrambleText("sesame"));
    Start();
    EXPECT_FALSE(GetSetting("WallStationPassword").isValid());
    EXPECT_EQ(GetSetting("WallStationPasswordSecure").toByteArray().size(), 32);
    EXPECT_EQ(GetSetting("WallStationPasswordSecure").toByteArray(), HashWallStationPassword("sesame"));
}

TEST_F(ShowApiTest, AShowOfTheOlderFormatIsConvertedAsFarAsItCanBeRead) {
    const TestFolder stick;
    const QByteArray old = LegacyFile().CueList("Act 1", {{"Cue 1"}}).bytes;
    for (const auto& [bytes, error] :
         {std::pair(old, ""), {old.chopped(1), "Show Read Error: Error reading cue list"}}) {
        WriteWholeFile(stick.path("Old.KRD"), bytes);
        const QSignalSpy messages(facadeCore, &FacadeCore::messageRaised);
        ShowApi::openShowFile(stick.path("Old.KRD"));
        EXPECT_EQ(ShowApi::showOpenError(), "");
        EXPECT_EQ(messages.value(0).value(0).toString(), error);
        EXPECT_EQ(ShowApi::currentShowPath(), PathOf("Old"));
        EXPECT_EQ(PlaylistApi::playlistName(2), "Act 1");
        EXPECT_EQ(ReadWholeFile(stick.path("Old.KRD")), bytes);
    }
    EXPECT_EQ(Shows("Old_MOVED_*").size(), 1);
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
    for (const ImportApi::Entry& entry : ImportApi::contentsOf(PathOf("Venue")).entries) chosen.push_back(entry.handle);
    ASSERT_EQ(ImportApi::importShowItems(PathOf("Venue"), chosen), "");
    EXPECT_TRUE(MemoryControl::IsMemoryRecorded(0, 4, 0));
}

TEST_F(ShowApiTest, AShowSendsNothingByItsOwnRoutes) {
    NewShow();  // as a script does; its routes include Art-Net, which this console has off
    outputDevices->CaptureOutput(1, fullLevel);
    Pass(100ms);
    EXPECT_EQ(outputDevices->GetOutputValue(0), 0);
    ASSERT_TRUE(WaitFor([] { return outputDevices->FindDevice(ProtocolType::ArtNet)->routes().empty(); }));
    Tick();
    EXPECT_EQ(outputDevices->GetOutputValue(0), 255);
}
