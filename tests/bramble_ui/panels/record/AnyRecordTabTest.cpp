/*
 * Plays a random evening for each seed, in which an operator uses the Record tab while others
 * record and delete behind it. What the others record contains a marker light that the operator
 * does not use, so an item that was overwritten gives itself away by having lost it. Each step
 * performs one random deed, and then everything in others_ is checked for the marker. Confirm()
 * also compares the number of recorded items before and after, to hold the closing of the tab
 * against what was really stored.
 */
#include <random>

#include "bramble_ui/facade/CueApi.h"
#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/facade/PaletteApi.h"
#include "bramble_ui/facade/PlaybackStateClass.h"
#include "bramble_ui/panels/ProgrammingScreen.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"

// Whoever never answers "Replace" loses nothing on the Record tab, whatever happens behind it meanwhile, and a tab that
// closes as after a success has recorded something. TESSARY_SEEDS names another number of seeds.

namespace {
constexpr int markerLight = 50;  ///< lit in what others record, and never on stage

struct AnyRecordTab : ProgrammingScreen, testing::WithParamInterface<unsigned> {
    // Gives 0 to count - 1, so count must not be 0. The generator is seeded with the test
    // parameter, so a seed that failed draws the same numbers when it is run again.
    int Any(qsizetype count) { return static_cast<int>(random_() % static_cast<unsigned>(count)); }
    template <class Value>
    Value AnyOf(std::initializer_list<Value> values) {
        return values.begin()[Any(std::ssize(values))];
    }

    // --- Others, by keys, scripts and stations ---

    static QList<Handle> Items() {
        // Handles and not positions, because a cue inserted or removed moves those behind it.
        // Confirm() relies on the number of handles and OthersRecord() on the difference between
        // two such lists.
        QList<Handle> items;
        for (int list = 0; list < PlaylistApi::playlistCount(); ++list) {
            for (int cue = 0; cue < PlaylistApi::playlistEntryCount(list); ++cue)
                items += CueApi::playlistEntryHandle(list, cue);
        }
        for (int page = 0; page < MemoryApi::memoryPageCount(); ++page) {
            // Looks at the first 100 memories of each page. One recorded beyond them would be
            // missing from the count.
            for (int memory = 0; memory < 100; ++memory) {
                if (const Handle item = MemoryApi::memoryHandle(page, memory)) items += item;
            }
        }
        for (int family = 0; family < Family::count; ++family) {
            for (const PaletteEntry& entry : PaletteApi::userPalettes(family).entries) {
                if (entry.look) items += entry.look;
            }
        }
        return items;
    }
    void OthersRecord() {
        const QList<Handle> before = Items();
        // Lets go of what the operator has set and waits for it to fade, so that the marker is
        // what gets recorded. The same is done at the end, so that the marker does not slip into
        // the operator's next recording.
        ProgrammerApi::fullReleaseAllItems();
        Wait(3s);
        Light(markerLight - 1, 100);
        // Where the operator's next one would go.
        const int page = Any(MemoryApi::memoryPageCount());
        // Both searches stop at the first free number. That is where a recording by the operator
        // is most likely to collide with this one.
        int memory = 0, group = 0;
        while (MemoryApi::isMemoryRecorded(page, memory)) ++memory;
        while (PaletteApi::isPaletteRecorded(Family::intensity, group)) ++group;
        switch (Any(3)) {
            case 0:
                CueApi::addCueToPlaylist(Any(PlaylistApi::playlistCount()), Any(4), false, {}, "Other");
                break;
            case 1:
                MemoryApi::recordMemoryLook(page, memory, false);
                break;
            default:
                PaletteApi::recordPalette(Family::intensity, group, "Other");
        }
        // Whatever was not there before is the new item, whichever of the three ways recorded it.
        for (const Handle item : Items()) {
            if (!before.contains(item)) others_ += item;
        }
        ProgrammerApi::fullReleaseAllItems();
        Wait(3s);
    }
    // A cue is judged by its tracked state, so the marker counts even if an earlier cue brought it
    // up, but it has to be at full. For a memory or a palette it is enough that the light has a
    // value. An item that can no longer be found counts as lost.
    static bool HoldsMarker(Handle item) {
        const Handle light = Handle::Attribute(intensityId, markerLight);
        if (CueListClass* const list = GetCueListOfCue(item)) {
            const CueClass* const cue = list->FindCue(item);
            const auto look = cue == nullptr ? std::nullopt : list->GetCueState(cue->position);
            const TrackedValue* const value = look ? FindTracked(*look, light) : nullptr;
            return value != nullptr && value->value == fullLevel;
        }
        const RunItemWithAttributesClass* const found = FindRunItem(item);
        return found != nullptr && found->values.FindInRanges(light.value()) >= 0;
    }
    void OthersDelete() {
        if (others_.isEmpty()) return;
        // Taken off the list before the deletion, as the check after the step would otherwise
        // report it as lost. A palette is neither cue nor memory, so it is not deleted here and
        // goes back on the list.
        const Handle item = others_.takeAt(Any(others_.size()));
        if (const auto cue = CueApi::findPlaylistEntryByHandle(item)) {
            CueApi::removePlaylistEntry(cue->playlist, cue->entry);
        } else if (const auto memory = MemoryApi::findMemoryByHandle(item)) {
            MemoryApi::deleteMemory(memory->page, memory->memory);
        } else {
            others_ += item;
        }
    }

    // --- The operator ---

    static bool IsAsked() { return Button("replace") != nullptr; }
    void Prepare() {
        // Sets one of the first four lights to a level from 20 to 90. The marker is light 50 at
        // full, so nothing the operator sets here can pass for it.
        Light(Any(4), 20 + Any(8) * 10);
        TouchTab(Tab::Record);
        TouchSubItem(AnyOf({"Memory", "Cue", "Library", "Group"}));
    }
    /// Leaves the tab for something that was stored, or stays.
    void Confirm() {
        // There is nothing to confirm away from the Record tab, and an open question is left for
        // another deed to take back.
        if (Screen().currentTab() != Tab::Record || IsAsked()) return;
        const qsizetype before = Items().size();
        const int bump = ConsoleKey::bump1 + Any(6);
        const QString way = AnyOf<QString>({"done", "record", "go", "bump"});
        if (way == "done" && Button("done") == nullptr) return;
        if (way == "done") Touch("done");
        if (way == "record") Press(ConsoleKey::record);
        if (way == "go") Press(AnyOf({ConsoleKey::leftGo, ConsoleKey::rightGo}));
        if (way == "bump") Press(bump);
        const bool isClosed = Screen().currentTab() != Tab::Record;
        // A closed tab must have added exactly one item. If the tab is still open, because it asks
        // or because it refused, the number must be unchanged.
        EXPECT_EQ(Items().size(), before + (isClosed ? 1 : 0)) << way.toStdString() << " in step " << step_;
        if (!IsAsked()) return;
        // Pressing Record again while the question is open must neither answer it nor take it
        // back.
        Press(ConsoleKey::record);
        EXPECT_TRUE(IsAsked()) << "it is no answer";
        // With the question taken back, the Record key would record where the Bump key was, as it is meant to.
        if (way == "bump") TouchTab(Tab::Select);
    }
    void Act() {
        // One of the 14 entries is drawn with equal chance, so repeating an entry makes it more
        // frequent: confirming comes up in 3 of 14 steps, a deletion by others in 1 of 14.
        const std::function<void()> deeds[] = {
            [&] { OthersRecord(); },
            [&] { OthersRecord(); },
            [&] { OthersDelete(); },
            [&] { Prepare(); },
            [&] { Prepare(); },
            [&] { Confirm(); },
            [&] { Confirm(); },
            [&] { Confirm(); },
            [&] {
                TouchTab(AnyOf({Tab::Select, Tab::Play, Tab::Control}));
            },
            [&] { IsAsked() ? Touch("back") : Wait(100ms); },
            [&] { playbackState().selectRecordPlaylist(Any(PlaylistApi::playlistCount())); },
            [&] { playbackState().selectRecordMemoryPage(Any(MemoryApi::memoryPageCount())); },
            [&] { TouchAt(QPointF(55 + Any(170), 20 + Any(200))); },  // a cue, a memory's fader or a slot
            [&] { TouchAt(QPointF(50 + Any(300), 375)); },            // a page or a playlist
        };
        deeds[Any(std::ssize(deeds))]();
        while (Screen().topPopup() != nullptr) Screen().closeTopPopup();
    }

    std::mt19937 random_{GetParam()};
    // What others have recorded and not deleted again, and so what must still hold the marker
    // after each step.
    QList<Handle> others_;
    // A member and not a local of the test, so that Confirm() can name the step in its failure
    // message.
    int step_ = 0;
};

TEST_P(AnyRecordTab, TakesNothingFromOthers) {
    MemoryApi::addMemoryPage(1, "Second");
    // Confirm() reports with EXPECT, which does not end the test, so the loop itself stops at the
    // first failure. Checking after each step makes the reported step the one that did the damage.
    for (step_ = 0; step_ < 150 && !HasFailure(); ++step_) {
        Act();
        for (const Handle item : others_) {
            ASSERT_TRUE(HoldsMarker(item)) << "item " << std::hex << item.value() << " in step " << std::dec << step_;
        }
    }
}
// The end of the range is excluded, so the seeds are 1 to 6 unless the variable names more: 20
// gives 1 to 20, while 3 or an unset variable still gives 6.
INSTANTIATE_TEST_SUITE_P(Seeds, AnyRecordTab,
                         testing::Range(1U, 1U + std::max(qEnvironmentVariableIntValue("TESSARY_SEEDS"), 6)));
}  // namespace
