/*
 * Fills a show with something of many kinds, writes it as records and opens it again, whole or
 * damaged. The constructor sets up the shared show, Record fills a cue or a look, and Open puts
 * bytes into a file and opens that. The tests compare the bytes of two writings, or change bytes
 * at known places behind a record's tag and look at what the reader makes of them. After each
 * opening they look things up in the pools again, as the show is another one then.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <QRandomGenerator>

#include "Connections.h"
#include "Support.h"
#include "core/EngineState.h"
#include "effects/EffectsClass.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "playback/rooms/SystemRoomsClass.h"
#include "show/ShowFileClass.h"
#include "show/ShowFiles.h"
#include "show/ShowRecords.h"
#include "surfaces/stations/SystemNetworkSlidersButtonsClass.h"
#include "triggers/TimeEventClass.h"
#include "triggers/VariableClass.h"

namespace {
using testing::ElementsAre;

/// A show that holds something of every kind.
class ShowRecords : public testing::Test {
  protected:
    const LayerConnections connections;

    ShowRecords() {
        productMode = true;
        // The list holds pointers to members of this test. It has to be set before NewShow, and
        // the destructor closes the show before it clears the list, while those members still
        // exist.
        systemRecords = {&stations, &rooms, &spaces};
        NewShow();
        for (std::uint32_t page = channelLookPage.value(); page <= lastSceneLookPage.value(); ++page) {
            lookPagePool->DeleteList(Handle(page));  // hundreds of looks without anything in them
        }
        lookPool->PurgeDeleted();
        Record(*cueListPool->GetListByIndex(0)->FindOrCreateItem(1000));
        Record(*lookPagePool->GetListByIndex(0)->FindOrCreateItem(2500));
        profilePool->Allocate(firstShowProfile)->SetPoints({{0, 0, ""}, {100, 100, "full"}});
        TimeEventClass& event = *timeEventPagePool->Find(timeEventPagePool->orderedPages[0])->CreateEvent();
        event.dates = {PackDate(QDate(2026, 5, 1))};
        event.action.message = "House open";
        variablePool->Find(Handle(0x0B000001))->actions.resize(2);
        fixturePool->GetFixture(7)->GetOptionRecordFor(Handle::Attribute(1, 7), true)->offset = 5;
        stations.items.resize(1);
        rooms.items = {{"Foyer", 0, Handle(0x01009000)}};
        spaces.items = {{{{}}, "Evening"}};
    }
    ~ShowRecords() override {
        CloseShow();
        systemRecords.clear();
        productMode = false;
    }

    static void Record(RunItemWithAttributesClass& item) {
        item.label = "Große Szene";
        item.values.AddToRanges(Handle::Attribute(1, 7).value(), 50000);
        item.timingTable.AddToRanges(Handle::Attribute(1, 7).value(), std::array<std::uint32_t, 2>{1000, 2000});
        item.parts.resize(2);
        EffectsClass& effect = *effectPool->Allocate();
        // The link goes both ways: the effect names its item and the item lists the effect. An
        // effect that nothing holds is left out of the file, as a test below shows.
        effect.parentItem = item.handle;
        effect.fixtureText = "1/5";
        item.effects.SetKey(effect.handle.value());
    }

    /// Opens a file of these contents.
    QString Open(const QByteArray& contents) const {
        WriteWholeFile(path, contents);
        return OpenShow(path);
    }

    SystemNetworkSlidersButtonsClass stations;
    SystemRoomsClass rooms;
    SystemSpaceGroupsClass spaces;
    const TestFolder folder;
    const QString path = folder.path("Tour.tsy");
};

/// A record of a kind that nobody knows, with its own tag's beginning inside.
const QByteArray unknownRecord = "!NEW" + QByteArray(8, '\0') + "body!!NEW";
}  // namespace

TEST_F(ShowRecords, BringBackEverythingThatWasSaved) {
    // Reading mends some values of a new show once.
    ASSERT_EQ(Open(WriteShowRecords()), "");
    const auto contents = [] {
        // The time of the save would differ between two writings and hide whether the rest is the
        // same.
        openShow->settings.lastSaveTime = 0;
        return WriteShowRecords();
    };
    const QByteArray saved = contents();
    qsizetype at = 0;
    for (const char* const tag : {"!KRD", "!EFX", "!CUE", "!CUL", "!LOK", "!LKP", "!TEV", "!TEP", "!VAR", "!VRP",
                                  "!CHN", "!OUT", "!PRF", "!NSX", "!RMX", "!SGX"}) {
        // A tag that is missing gives -1 and fails as well. The first places must ascend, so this
        // also fixes the order of the kinds in the file.
        const qsizetype found = saved.indexOf(tag);
        EXPECT_GE(found, at) << tag;
        at = found;
    }
    ASSERT_EQ(Open(saved), "");
    EXPECT_EQ(contents(), saved);
    EXPECT_EQ(rooms.items.at(0).name, "Foyer");

    // The next cue gets the handle that it would have got before.
    EXPECT_EQ(cuePool->Allocate()->handle, Handle(0x7F000002));
}

TEST_F(ShowRecords, LeaveOutWhatNothingHolds) {
    CueListClass& list = *cueListPool->GetListByIndex(0);
    const Handle cue = list.FindOrCreateItem(2000)->handle;
    list.RemoveItemAt(1);
    effectPool->Allocate();
    profilePool->Remove(firstShowProfile);
    // Counted with the effect that was just made and belongs to no item, so one less must come
    // back.
    const int effectCount = effectPool->size();
    ASSERT_EQ(Open(WriteShowRecords()), "");
    EXPECT_EQ(cuePool->Find(cue), nullptr);
    EXPECT_EQ(effectPool->size(), effectCount - 1);
    EXPECT_EQ(profilePool->Find(firstShowProfile), nullptr) << "removed, though not yet purged";
}

TEST_F(ShowRecords, PassOverWhatTheyDontKnow) {
    const QByteArray saved = WriteShowRecords();
    const qsizetype lists = saved.indexOf("!CUL");
    // The unknown record has an extra exclamation mark right before its closing tag, so a search
    // has to start anew at the second one. Behind it come loose bytes that belong to no record.
    // The cue lists that follow must still be found.
    EXPECT_EQ(Open(saved.left(lists) + unknownRecord + "lost tagged" + QByteArray(1, '\0') + saved.mid(lists)), "");
    EXPECT_NE(cueListPool->GetListByIndex(0), nullptr);
    EXPECT_EQ(Open(saved + saved), "Bad format in show file " + path) << "a second show behind the first";
    EXPECT_EQ(Open(saved.mid(lists)), "Bad format in show file " + path);
}

TEST_F(ShowRecords, LeaveACueToTheListThatHoldsIt) {
    constexpr qsizetype parentAt = 12;  // behind the tag, the version and the handle
    QByteArray damaged = WriteShowRecords();
    // Read as little-endian these bytes are 0x08000099, a list that isn't there. The list's own
    // entry for the cue must win over the parent that the cue names.
    damaged.replace(damaged.indexOf("!CUE") + parentAt, 4, QByteArray::fromHex("99000008"));
    ASSERT_EQ(Open(damaged), "");
    const CueListClass* const list = cueListPool->GetListByIndex(0);
    EXPECT_EQ(list->GetItem(0)->GetCueList(), list);
}

TEST_F(ShowRecords, SortCuesWhoseNumbersDontAscendAndKeepThemAll) {
    constexpr qsizetype numberAt = 20;  // behind the parent and the position
    CueListClass& damaged = *cueListPool->GetListByIndex(0);
    for (const int number : {2000, 3000, 4000}) damaged.FindOrCreateItem(number);
    std::vector<RowTableClass::Cell> order = damaged.items.cells();
    // The list now names cue 4000 twice.
    order.push_back(order.back());
    damaged.items.SetCells(std::move(order));
    QByteArray records = WriteShowRecords();
    // The first cue becomes 3000 (0x0BB8) as well, so the list reads 3000, 2000, 3000, 4000, 4000.
    // Sorted, the second 3000 gets the free number 3001, and the double entry of one and the same
    // cue is dropped. The second round shows that the mended order lasts.
    records.replace(records.indexOf("!CUE") + numberAt, 4, QByteArray::fromHex("b80b0000"));
    for (int reading = 0; reading < 2; ++reading) {
        ASSERT_EQ(Open(records), "");
        const CueListClass& list = *cueListPool->GetListByIndex(0);
        std::vector<int> numbers;
        for (int i = 0; i < list.GetItemCount(); ++i) numbers.push_back(list.GetItem(i)->number);
        EXPECT_THAT(numbers, ElementsAre(2000, 3000, 3001, 4000));
        records = WriteShowRecords();
    }
}

TEST_F(ShowRecords, NameOnlyListsAndPagesThatAreThere) {
    QByteArray damaged = WriteShowRecords();
    // The records turn into unknown ones and are passed over, while the header still names their
    // handles. Those must not stay in the orders. Time events and variables have a page even then,
    // but no cue list is made up.
    for (const char* const tag : {"!CUL", "!LKP", "!TEP", "!VRP"}) damaged.replace(tag, "!NEW");
    ASSERT_EQ(Open(damaged), "");
    EXPECT_TRUE(cueListPool->orderedLists.empty());
    for (const Handle page : lookPagePool->orderedLists) EXPECT_NE(lookPagePool->Find(page), nullptr);
    EXPECT_NE(timeEventPagePool->Find(timeEventPagePool->orderedPages.at(0)), nullptr);
    EXPECT_NE(variablePagePool->Find(variablePagePool->orderedPages.at(0)), nullptr);
}

TEST_F(ShowRecords, ListWhatAnotherShowCouldTakeOver) {
    cueListPool->CreateList("Empty");
    lookPagePool->GetListByIndex(1)->FindOrCreateItem(1000);
    WriteWholeFile(path, WriteShowRecords());
    ShowImportList list;
    EXPECT_EQ(BuildShowImportList(path, list), "");
    EXPECT_TRUE(engineReady) << "the open show plays on";
    QStringList texts(list.texts.begin(), list.texts.end());
    // The first character of each text tells headings (1) from the items under them (2). The list
    // Empty doesn't appear, as it has nothing to offer.
    texts.replaceInStrings("\x01", "+ ").replaceInStrings("\x02", "- ");
    EXPECT_THAT(texts, ElementsAre("+ Light Settings and Patch", "+ Custom Profiles",
                                   "- Profile: ", "+ Network Sliders Buttons", "+ All System Rooms",
                                   "+ Playlist: Playlist 1", "- Große Szene", "+ Memory Page: Main Page",
                                   "- Memory 2.5 - Große Szene", "+ Memory Page: Group", "- Memory 1"));
    // Texts and handles run side by side: the seventh text is the cue, and the seventh handle is
    // its own.
    EXPECT_EQ(list.handles.at(6), Handle(0x7F000001));
}

/// Each repetition of the test (--gtest_repeat) does other damage.
TEST_F(ShowRecords, SurviveAnyDamage) {
    // The seed counts up within one process, so the damage of a given repetition is the same
    // whenever the tests run.
    static quint32 seed = 0;
    QRandomGenerator random(++seed);
    const QByteArray saved = WriteShowRecords();
    for (int i = 0; i < 50; ++i) {
        QByteArray damaged = saved;
        if (i % 4 == 0) damaged.truncate(random.bounded(saved.size()));
        // One to three bytes are hit, since the count starts at 0, 1 or 2 and the loop still runs
        // at 0. A file cut down to nothing has no byte to change.
        for (int wrongBytes = random.bounded(3); wrongBytes >= 0 && !damaged.isEmpty(); --wrongBytes) {
            damaged[random.bounded(damaged.size())] = static_cast<char>(random.bounded(256));
        }
        // A refusal is a good answer. Only what opens has more to prove: the file stays as it was,
        // and the show can be written again.
        if (!Open(damaged).isEmpty()) continue;
        EXPECT_EQ(ReadWholeFile(path), damaged);
        EXPECT_FALSE(WriteShowRecords().isEmpty()) << "what opens can be saved again";
    }
}
