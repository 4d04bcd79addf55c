/*
 * Seeded random sessions edit one chosen cue or memory while outside calls change the show around
 * it. A session runs 25 rounds: choose an item, open the edit, mix encoder turns with outside
 * changes, end the edit. After every step a snapshot keyed by handle is compared with the last
 * accepted one, the chosen item excepted, so a turn that lands elsewhere shows up as a difference.
 * Cues and memories share this loop and differ in how they are chosen, read and changed.
 */
#include <random>

#include "bramble_ui/panels/common/CueRows.h"
#include "bramble_ui/panels/playback/EditedShow.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace {
/// While an operator edits a cue or a memory, others record, delete, move and change what they like. What he turns
/// comes into the item that he chose, or nowhere.
struct AnyEdit : EditedShow, testing::WithParamInterface<unsigned> {
    /// Each item with what its form shows of it.
    using Show = std::map<std::uint32_t, std::string>;

    // Both ends of the distribution are included, hence the minus one: Below(5) gives 0 to 4. A
    // count of zero is raised to 1 and gives 0, since a range from 0 to -1 would be invalid.
    int Below(int count) { return std::uniform_int_distribution(0, std::max(count, 1) - 1)(random); }
    QString NewName() { return "New " + QString::number(++made); }

    // Keyed by handle and not by row, so a cue that has been moved is still compared with itself.
    static Show Cues() {
        Show cues;
        for (const int list : {0, 1}) {
            for (int entry = 0; entry < PlaylistApi::playlistEntryCount(list); ++entry) {
                std::string& cue = cues[CueApi::playlistEntryHandle(list, entry).value()];
                for (const QVariant& value : CueRows::valuesOf(list, entry))
                    cue += value.toString().toStdString() + '|';
            }
        }
        return cues;
    }
    void OthersChangeCues() {
        const int list = Below(2);
        const int entry = Below(PlaylistApi::playlistEntryCount(list));
        switch (Below(5)) {
            case 0:
                // Removing only from three entries up leaves at least two, so there is still a cue
                // to choose.
                if (PlaylistApi::playlistEntryCount(list) > 2) CueApi::removePlaylistEntry(list, entry);
                return;
            case 1:
            case 2:
                return void(CueApi::addCueToPlaylist(list, entry, false, {RecordSource::memory, 0, 20}, NewName()));
            case 3:
                return CueApi::movePlaylistEntry(list, entry, Below(PlaylistApi::playlistEntryCount(list)));
            case 4:
                return CueApi::setCueFadeTime(list, entry, ItemFadetime::base, Below(100));
        }
    }
    static Show Memories() {
        Show memories;
        for (int page = 0; page < MemoryApi::memoryPageCount(); ++page) {
            for (int place = 0; const MemoryData& data : MemoryApi::memories(page, 0, 8)) {
                const Handle memory = MemoryApi::memoryHandle(page, place++);
                // The place has been counted before this test, so an empty place does not shift
                // the handles of those after it. A deleted memory drops out of the snapshot.
                if (data.isRecorded) memories[memory.value()] = data.name.toStdString() + std::to_string(data.bumpTime);
            }
        }
        return memories;
    }

    void OthersChangeMemories() {
        const int page = Below(MemoryApi::memoryPageCount());
        const int memory = Below(4);
        switch (Below(5)) {
            case 0:
                return MemoryApi::deleteMemory(page, memory);
            case 1:
                return MemoryApi::copyMemory(page, memory, {RecordSource::cue, 1, 0}, NewName());
            case 2:
                if (MemoryApi::memoryPageCount() < 4) MemoryApi::copyMemoryPage(page);
                return;
            case 3:
                if (MemoryApi::memoryPageCount() > 1) MemoryApi::deleteMemoryPage(page);
                return;
            case 4:
                return MemoryApi::setMemoryBumpTime(page, memory, Below(100));
        }
    }

    /// `choose` touches an item and says which one.
    void EditWhileOthersWork(Show (*read)(), const std::function<Handle()>& choose,
                             const std::function<void()>& othersWork) {
        for (int round = 0; round < 25; ++round) {
            const Handle chosen = choose();
            Press(ConsoleKey::edit);
            Show before = read();
            const auto expectOthersUntouched = [&](const char* when) {
                Show now = read();
                // The index operator adds a missing handle with an empty text on both sides, so
                // the comparison also holds when others have deleted the chosen item.
                before[chosen.value()] = now[chosen.value()];
                ASSERT_EQ(now, before) << when << " in round " << round;
            };
            for (int step = 0; step < 5; ++step) {
                if (Below(2) == 0) {
                    Turn(Below(2), 1 + Below(9));
                } else {
                    othersWork();
                    // Read before the refresh: what the others did is accepted, but anything that
                    // the refresh itself writes is still compared.
                    before = read();
                    Refresh();
                }
                expectOthersUntouched("while editing");
            }
            // In about half of the rounds another touch comes while the edit is still open.
            if (Below(2) == 0) choose();
            if (Screen().topPopup() == nullptr) Press(ConsoleKey::edit);
            expectOthersUntouched("after Done");
            while (Screen().topPopup() != nullptr) Screen().closeTopPopup();
            TouchTab(Tab::Select);
            TouchTab(Tab::Play);
            // A lamp in the editing colour means that the edit is still open. Without this the
            // edit key of the next round would end it instead of opening a new one.
            if (Lamp(ConsoleKey::edit).ledColor() == theme().keyEditingColor) Press(ConsoleKey::release);
        }
    }

    std::mt19937 random{GetParam()};
    int made = 0;
};

TEST_P(AnyEdit, OfACueStaysWithIt) {
    TouchSubItem("L Playback");
    const auto choose = [this] {
        Refresh();
        List(0).scrollToTop();
        TouchAt(PlaceOf(List(0).itemAt(Below(std::min(List(0).itemCount(), 5)))));
        // Asks the list what was really selected. With no selection, value(0) falls back to row 0.
        return CueApi::playlistEntryHandle(0, List(0).selectedRows().value(0));
    };
    EditWhileOthersWork(Cues, choose, [this] { OthersChangeCues(); });
}

TEST_P(AnyEdit, OfAMemoryStaysWithIt) {
    TouchSubItem("Memory");
    const auto choose = [this] {
        TouchAt(PlaceOf(&Slider(Below(4))));
        const auto faders = Items<GraphicsItemMemorySlider>();
        const auto chosen = std::ranges::find_if(faders, &GraphicsItemMemorySlider::isHighlighted);
        const int memory = chosen == faders.end() ? -1 : (*chosen)->sliderId();
        return MemoryApi::memoryHandle(playbackState().memoryPageIndex(), memory);
    };
    EditWhileOthersWork(Memories, choose, [this] { OthersChangeMemories(); });
}
// The end of the range is excluded, so the seeds are 1 to 5.
INSTANTIATE_TEST_SUITE_P(Seeds, AnyEdit, testing::Range(1U, 6U));
}  // namespace
