/*
 * Fills the session with state that belongs to one show, opens a new show and checks that the
 * session is back at its defaults. WorkOnShow() records into a page, switches modes and starts a
 * clock; the test then looks at what is left and repeats the recording without naming a page.
 */
#include "programming/TypingOperator.h"
#include "triggers/timecode/TimecodeClocksClass.h"

using testing::HasSubstr;
using testing::Not;

namespace {
struct SessionFollowsShow : TypingOperator {
    /// Everything in a show that used to live on into the next one.
    void WorkOnShow() {
        lookPagePool->CreateList("Ours");
        Type("5 At 50 Enter Record");
        Press(Key::LookPage, page("Ours").handle);
        Type("3 Enter");
        ASSERT_NE(page("Ours").FindItemByNumber(3000), nullptr);
        session().state.highlightMode = SessionState::HighlightMode::Highlight;
        session().state.isLearningTimecode = true;
        session().palettePages[colorFamily] = page("Ours").handle;
        session().SwitchMode(lookEditBuffer);
        session().SetButtonWingPage(0, 1);
        timecodeClocks.Start(ClockId::Internal(0));
        Pass(1s);
    }
};
}  // namespace

TEST_F(SessionFollowsShow, NothingOfAShowLivesOnInTheNext) {
    WorkOnShow();
    NewShow();
    // A clock that still ran would have left 0 during this second.
    Pass(1s);
    const SessionState& state = session().state;
    EXPECT_EQ(state.highlightMode, SessionState::HighlightMode::Off);
    EXPECT_FALSE(state.isLearningTimecode);
    EXPECT_EQ(state.currentBuffer, liveBuffer);
    EXPECT_TRUE(state.recentSelections.empty());
    EXPECT_TRUE(session().palettePages.empty());
    EXPECT_EQ(timecodeClocks.GetTime(ClockId::Internal(0)), 0);

    // The page has the handle of the one that the other show recorded into.
    lookPagePool->CreateList("Theirs");
    Type("5 At 50 Enter Record");
    // The key carries no handle here, so a page remembered from before would receive look 3.
    Press(Key::LookPage);
    Type("3 Enter");
    EXPECT_EQ(page("Theirs").GetItemCount(), 0) << text();
}
