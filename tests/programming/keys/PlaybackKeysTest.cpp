/*
 * Sends the key codes of list, master, look and trigger controls straight to the command line and
 * checks what they do to cue lists, looks and the screen. Each test starts with three cues
 * recorded and the list sent back to the start with its light let go. Time passes only through
 * Pass, so a key's effect is checked after the wait that follows it.
 */
#include "programming/TypingOperator.h"
#include "triggers/TriggerInputs.h"

using testing::ElementsAre;

namespace {
/// Fixture n comes on at once in cue n.
class PlaybackKeysTest : public TypingOperator {
  protected:
    PlaybackKeysTest() {
        Type("1 Full Record 1 Time 0 Enter 2 Full Record 2 Time 0 Enter 3 Full Record 3 Time 0 Enter");
        Type("Goto 0 At 0 Enter");
        LetGo();
    }
    // Kind and element take one byte each, so Surface(0x0C, 1) is 0x14320C01. An element above 255
    // would spill into the kind.
    static Key Surface(std::uint32_t kind, std::uint32_t element) { return Key(0x14320000 | kind << 8 | element); }
};
}  // namespace

// Each step goes on from the one before, so the rows can't be reordered. Keys for list 2, which
// doesn't exist yet, change nothing, and in the last row a released list moves on to index 1 but
// stays released.
TEST_F(PlaybackKeysTest, ListKeysPlayTheirListOrTheSessions) {
    const struct {
        std::uint32_t kind, element;
        int index;
        bool isReleased;
    } steps[] = {
        {0x0C, 2, 0, true},  {0x0C, 0, 0, true},  {0x0C, 1, 0, false}, {0x0C, 1, 1, false}, {0x0E, 0, 2, false},
        {0x0F, 1, 1, false}, {0x0D, 0, 0, false}, {0x10, 2, 0, false}, {0x10, 1, 0, true},  {0x0E, 1, 1, true},
    };
    for (const auto& [kind, element, index, isReleased] : steps) {
        Press(Surface(kind, element));
        Pass(3s);
        EXPECT_EQ(std::pair(list().GetCurrentIndex(), list().run.isReleased), std::pair(index, isReleased))
            << kind << " " << element;
    }
    session().TakeKeys();
    line().ProcessKey(Surface(0x0B, 1));
    EXPECT_THAT(session().TakeKeys(), ElementsAre(0x1452002B, list().handle.value()));
    const CueListClass* const second = cueListPool->CreateList("Second");
    // Elements count lists from 1 while the index counts from 0.
    Press(Surface(0x0B, second->index + 1));
    EXPECT_EQ(&list(), second) << "the list that was chosen is the session's";
}

TEST_F(PlaybackKeysTest, FadersMoveTheMastersOfTheirGroup) {
    CueListClass& second = *cueListPool->CreateList("Second");
    list().groupStart = second.groupStart = 1;
    cueListPool->RenumberLists();
    const auto move = [this](Key fader, int position) {
        line().ProcessKey({fader, position});
        Pass(300ms);
    };
    Type("Go");
    move(Surface(0x85, 1), 51);
    EXPECT_EQ(Value(1), 20000);
    // Each list starts a group of its own, so after the step fader 1 belongs to the second list.
    // The first keeps its 20000.
    Press(Key::PreviousListGroup);
    move(Surface(0x85, 1), 0);
    EXPECT_EQ(std::pair(list().GetMasterLevel(), second.GetMasterLevel()), std::pair(20000, 0));
    move(Surface(0x8A, 3), 0);
    move(Surface(0x8A, 2), 102);
    EXPECT_EQ(std::pair(showSettings->grandMasters[0].level, showSettings->grandMasters[1].level),
              std::pair(100000, 40000));
}

// The lock must not swallow the release of a button pressed before it, or the look would stay lit.
// A new press is ignored.
TEST_F(PlaybackKeysTest, ABumpEndsThoughTheConsoleWasLockedMeanwhile) {
    const LookClass& look = *lookPagePool->Find(firstSceneLookPage)->FindItemByNumber(7000);
    const auto bump = [&](KeyEvent event) {
        line().ProcessKey({Surface(0x05, 7), event, 0x100});
        Pass(0ms);
        return look.GetLevel();
    };
    Type("Go");
    EXPECT_EQ(bump(KeyEvent::Press), 100000);
    Press(Key::Lock);
    EXPECT_EQ(bump(KeyEvent::Release), 0);
    EXPECT_EQ(bump(KeyEvent::Press), 0);
    Press(Key::Release);
    EXPECT_FALSE(list().run.isReleased) << "it acts when it goes up, but went down unheard";
}

TEST_F(PlaybackKeysTest, TriggerContactsRunTheirMacros) {
    // The inputs are global and outlive the test, so they are emptied before and after it. The key
    // only notes the contact; the macro runs in RunMacros.
    triggerInputs = {};
    line().ProcessKey(Surface(0x16, 2));
    triggerInputs.RunMacros();
    EXPECT_EQ(lastMessage(), "Trigger B down event");
    triggerInputs = {};
}

TEST_F(PlaybackKeysTest, RecordAndToolKeysTellTheScreen) {
    const auto pressShifted = [this](Key key) {
        Pass(600ms);
        session().TakeKeys();
        session().isShiftHeld = true;
        Press(key);
        session().isShiftHeld = false;
        return session().TakeKeys();
    };
    Type("1 Enter");
    EXPECT_THAT(pressShifted(Key::Record), ElementsAre(0x147000D5)) << "selected, and nothing done with it";
    Type("At 50 Enter");
    EXPECT_THAT(pressShifted(Key::Record), ElementsAre(0x147000CB));
    session().surfaceMode = SessionClass::ScreenTakesPanelKeys;
    EXPECT_THAT(pressShifted(Key::Tool), ElementsAre(0x14520013));
}
