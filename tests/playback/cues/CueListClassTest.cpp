/*
 * Checks how cue lists keep their cues in order, how lists and cues are found by place, number and
 * name, and how a list is stored and read back. Each test starts with one list, Main, from the
 * list pool, while the cues live in a pool of their own and are named by handle. That is why the
 * tests call PurgeDeleted before they expect a deleted cue to be gone from the pool.
 */
#include "playback/PlaybackSupport.h"
#include "records/ShowFileStream.h"

namespace {
using testing::ElementsAre;

constexpr std::uint32_t minusOne = 0xFFFFFFFF;

Body ListStart(std::uint8_t filter = 0x3F) {
    return Body().Ints({2}).Text("Main").Text("").Ints({0x112233, 0xFFFFFF}).Bytes({5, filter});
}

struct CueListTest : PlaybackTest {
    CueListClass* list = cueListPool->CreateList("Main");
    // Also checks that each cue's position and its way back to the list are right, so each
    // comparison of numbers covers these two as well.
    std::vector<int> Numbers() const {
        std::vector<int> numbers;
        for (int i = 0; i < list->GetItemCount(); ++i) {
            numbers.push_back(list->GetItem(i)->number);
            EXPECT_EQ(list->GetItem(i)->position, i);
            EXPECT_EQ(list->GetItem(i)->GetCueList(), list);
        }
        return numbers;
    }
};
}  // namespace

TEST_F(CueListTest, KeepsItsCuesInOrder) {
    for (const int number : {3500, 1000, 2000}) EXPECT_EQ(list->FindOrCreateItem(number)->number, number);
    EXPECT_THAT(Numbers(), ElementsAre(1000, 2000, 3500));
    EXPECT_EQ(list->FindOrCreateItem(2000), list->GetItem(1));
    EXPECT_EQ(list->FindItemByNumber(2000), list->GetItem(1));
    EXPECT_EQ(list->FindItemByNumber(2500), nullptr);
    EXPECT_EQ(list->GetItem(3), nullptr);
    constexpr struct {
        int number, atOrAfter, atOrBefore;
    } cases[] = {{500, 0, -1}, {2000, 1, 1}, {2500, 2, 1}, {3000, 2, 1}, {9000, -1, 2}};
    for (const auto& [number, atOrAfter, atOrBefore] : cases) {
        EXPECT_EQ(list->FindIndexOrInsertPos(number), atOrAfter) << number;
        EXPECT_EQ(list->FindIndexAtOrBefore(number), atOrBefore) << number;
    }
    // The start of -3 counts as 0, so the first two cues become 1500 and 1600, and 3500 is left
    // alone.
    list->Renumber(-3, 1, 1500, 100);
    EXPECT_THAT(Numbers(), ElementsAre(1500, 1600, 3500));
}

TEST_F(CueListTest, LetsCuesGo) {
    for (const int number : {1000, 2000, 3000, 4000}) list->FindOrCreateItem(number);
    const Handle moved = list->RemoveItemAt(1);
    EXPECT_THAT(Numbers(), ElementsAre(1000, 3000, 4000));
    EXPECT_FALSE(cuePool->Find(moved)->isFree);
    // RemoveItemAt merely takes the cue out and returns its handle, so the same cue can come back
    // under another number.
    EXPECT_EQ(list->FindOrCreateItem(3500, moved)->handle, moved);
    EXPECT_THAT(Numbers(), ElementsAre(1000, 3000, 3500, 4000));

    const Handle deleted = list->GetItemHandle(3);
    EXPECT_TRUE(list->DeleteItemAt(3));
    EXPECT_FALSE(list->DeleteItemAt(3));
    EXPECT_THAT(Numbers(), ElementsAre(1000, 3000, 3500));
    cuePool->PurgeDeleted();
    EXPECT_EQ(cuePool->Find(deleted), nullptr);
    EXPECT_NE(list->FindOrCreateItem(4000)->handle, deleted) << "whoever names the old cue must not find another";

    cueListPool->DeleteList(list->handle);
    EXPECT_EQ(cueListPool->GetListByIndex(0), nullptr);
    cuePool->PurgeDeleted();
    EXPECT_EQ(cuePool->size(), 0);
}

TEST_F(CueListTest, IsFoundByPlaceAndName) {
    CueListClass* const front = cueListPool->CreateList("12.5 Front", Handle(0x08000001), 0);
    CueListClass* const last = cueListPool->CreateList("main 2");
    EXPECT_EQ(front->handle, Handle(0x08000001));
    EXPECT_THAT(cueListPool->orderedLists, ElementsAre(front->handle, list->handle, last->handle));
    EXPECT_EQ(list->index, 1);
    EXPECT_EQ(cueListPool->GetListByIndex(2), last);
    EXPECT_EQ(cueListPool->GetListByIndex(-1), nullptr);
    EXPECT_EQ(cueListPool->FindListByName("main 2"), last);
    // The whole name must match here, so neither Main nor main 2 is found. The prefix search
    // ignores case and returns the first in order, although both would fit.
    EXPECT_EQ(cueListPool->FindListByName("main"), nullptr);
    EXPECT_EQ(cueListPool->FindListByNamePrefix("MAIN"), list);
    EXPECT_EQ(cueListPool->FindListByNumberPrefix(12500), front);
    CueClass* const cue = last->FindOrCreateItem(1000);
    EXPECT_EQ(cueListPool->FindItemInNamedList("main 2", 1000), cue);
    EXPECT_EQ(cueListPool->FindItemInNamedList("none", 1000), nullptr);
    EXPECT_EQ(GetCueListOfCue(cue->handle), last);
}

TEST_F(CueListTest, StandsInAGroupOfFaders) {
    for (int i = 1; i < 17; ++i) cueListPool->CreateList(QString::number(i));
    // Starts at 2 and 15 split the 17 lists into 0 to 1, 2 to 14 and 15 to 16. Position 12 of the
    // middle group is therefore index 2 + 12 = 14. A position past the end of a group gives null
    // and doesn't run on into the next.
    for (const int start : {2, 15}) cueListPool->GetListByIndex(start)->groupStart = 1;
    cueListPool->RenumberLists();
    EXPECT_EQ(cueListPool->CountGroups(), 3);
    constexpr struct {
        int group, position, index;
    } cases[] = {{0, 0, 0}, {0, 1, 1}, {1, 0, 2}, {1, 12, 14}, {2, 1, 16}};
    for (const auto& [group, position, index] : cases) {
        EXPECT_EQ(cueListPool->GetListInGroup(group, position), cueListPool->GetListByIndex(index)) << index;
    }
    EXPECT_EQ(cueListPool->GetListInGroup(0, 2), nullptr);
    EXPECT_EQ(cueListPool->GetListInGroup(2, 2), nullptr);
}

TEST_F(CueListTest, IsStoredFieldByField) {
    const Handle cue = list->FindOrCreateItem(1000)->handle;
    Body body = ListStart().Ints({1, cue.value()}).Zeros(300 + 128);
    body.Bytes({1, 0, 1}).Ints({75}).Bytes({0, 1}).Ints({0x112233});
    body.Ints({1, 2, 3, 4, minusOne, 0, 1, 0xFFFFFF}).Bytes({0});
    body.Ints({11, 1, 102}).Bytes({0}).Ints({0x01003020}).Text("Pit");
    body.Ints({6, 150000, 0x80000000, 0x20481, 90000, 2000, 12}).Zeros(252);
    EXPECT_EQ(ReadBody(*list, body, 2), "");
    EXPECT_TRUE(list->mibSuppress && !list->autoRun && list->htp && !list->resetOnRelease && list->editLock);
    EXPECT_EQ(list->backTimeMs, 4);
    EXPECT_EQ(list->smpteSource, 102);
    EXPECT_EQ(list->crossfade, 0) << "told from files that have none";
    EXPECT_TRUE(list->IsChase());
    // Flags other than 0 are kept as they were read. With 0, the mode 6 in this body would give
    // 0x20181, as the next test shows.
    EXPECT_EQ(list->chaseFlags, 0x20481U);
    EXPECT_EQ(WriteBody(*list).toHex(), body.bytes().toHex());

    ShowObjectList entries;
    // The body still names the cue by its handle, so the cue has to leave the pool before the
    // second reading.
    cuePool->Remove(cue);
    cuePool->PurgeDeleted();
    EXPECT_EQ(ReadBody(*list, body, 2, &entries), "");
    EXPECT_EQ(list->GetItemCount(), 0) << "a cue that is missing leaves the list";
    EXPECT_EQ(entries.at(0).description, "Playlist: Main");
    EXPECT_EQ(entries.at(0).name, "Main");
    ShowFileStream cut(body.bytes().chopped(1));
    EXPECT_EQ(list->Read(cut, 2, nullptr), "Error reading cue list Main");
}

TEST_F(CueListTest, BringsOldListsUpToDate) {
    settings.priorities[static_cast<std::size_t>(ValueSource::CueList)] = 72;
    const auto oldList = [](std::uint32_t chaseMode, std::uint32_t chaseFlags) {
        Body body = ListStart(0).Ints({0}).Zeros(300 + 128).Zeros(3).Ints({10}).Zeros(2).Ints({0});
        body.Ints({0, 0, 0, 0, 0, 0, 0, 0}).Bytes({1}).Ints({0, 0, 0}).Bytes({0}).Ints({0}).Text("");
        return body.Ints({chaseMode, 0, 40000, chaseFlags, 5, 0, 0}).Zeros(252);
    };
    // Read as version 1, the list gets a rate of 60000 although the body holds 5, a filter of 0xFF
    // in place of 0, and its priority from the settings. Version 2 takes the 5 as it stands.
    EXPECT_EQ(ReadBody(*list, oldList(3, 0x999), 1), "");
    EXPECT_EQ(list->filter, 0xFF);
    EXPECT_EQ(list->priority, 72);
    EXPECT_EQ(list->smpteSource, 201);
    EXPECT_TRUE(list->midiShowControl);
    EXPECT_EQ(list->rate, 60000);
    EXPECT_EQ(list->rateFactor, 1000);
    EXPECT_EQ(list->cueListRatePercent, 100000);
    EXPECT_EQ(list->crossfade, 100000);
    constexpr std::uint32_t flagsOfModes[] = {0x1,     0x4,     0x10181, 0x10281, 0x10481, 0x10481, 0x20181, 0x20281,
                                              0x20481, 0x20881, 0x2,     0x10182, 0x10282, 0x10482, 0x10482, 0};
    // Flags of 0 are worked out from the mode, for example 0x10281 for mode 3. Modes 4 and 5 share
    // theirs, and mode 15 gives 0.
    for (std::uint32_t mode = 0; mode < std::size(flagsOfModes); ++mode) {
        EXPECT_EQ(ReadBody(*list, oldList(mode, 0), 2), "");
        EXPECT_EQ(list->chaseFlags, flagsOfModes[mode]) << mode;
    }
    EXPECT_EQ(list->rate, 5);
}

TEST_F(CueListTest, SavesOnlyCuesThatTheListKnows) {
    CueClass* const cue = list->FindOrCreateItem(1000);
    ShowFileStream stream;
    EXPECT_EQ(cue->WriteIfCurrent(stream), "");
    EXPECT_TRUE(stream.written().startsWith("!CUE"));
    EXPECT_TRUE(stream.written().endsWith("!CUE"));
    const qsizetype size = stream.written().size();
    // The cue still exists but is no longer in the list, so writing it must not add a byte. The
    // same holds once the list itself is gone.
    list->RemoveItemAt(0);
    cue->WriteIfCurrent(stream);
    cueListPool->DeleteList(list->handle);
    cueListPool->PurgeDeleted();
    cue->WriteIfCurrent(stream);
    EXPECT_EQ(stream.written().size(), size);
}
