/*
 * Selects patched fixtures one by one or through a draft, and reads the selection back as text.
 * One text keeps the order of selecting, the other sorts by number and joins neighbours. A draft
 * gathers additions and removals and touches the fixtures when it is applied, so that those
 * selected before and after keep their fades.
 */
#include <gtest/gtest.h>

#include "Support.h"
#include "values/FixtureSelection.h"
#include "values/Programmer.h"
#include "values/SessionState.h"
#include "values/ShowPools.h"

namespace {
TEST(FixtureSelection, ReadsInTheOrderOfSelecting) {
    const ShowPools show;
    SessionState session;
    consoleSessionState = &session;
    for (std::uint32_t number = 1; number <= 30; ++number) show.Patch(number);
    struct Case {
        std::vector<std::uint32_t> numbers;
        const char* inOrder;
        const char* ascending;
    };
    for (const Case& c : {
             // Selecting 1 again in {1, 2, 1} neither doubles it nor moves it. Ranges in order may
             // count down, as 5 thru 4 does, and the text breaks off after five parts.
             Case{{}, "", ""},
             Case{{7}, "7", "7"},
             Case{{1, 2, 3, 7, 5, 4}, "1 thru 3+7+5 thru 4", "1/5+7"},
             Case{{1, 2, 1}, "1 thru 2", "1/2"},
             Case{{10, 20, 11, 21, 12, 22, 13}, "10+20+11+21+12+...", "10/13+20/22"},
         }) {
        DeselectAllFixtures(liveBuffer);
        for (const std::uint32_t number : c.numbers) fixturePool->GetFixture(number)->Select(liveBuffer);
        EXPECT_EQ(FormatSelectedFixtures(liveBuffer), c.inOrder);
        EXPECT_EQ(FormatSelectionAsText(liveBuffer), c.ascending);
    }
    // The session is a local variable, so the global pointer has to let go of it before the test
    // returns.
    consoleSessionState = nullptr;
}

TEST(FixtureSelection, ChangesOnlyWhatADraftChanges) {
    const ShowPools show;
    for (std::uint32_t number = 1; number <= 10; ++number) show.Patch(number);
    const auto select = [](auto&&... change) {
        SelectionDraft draft(liveBuffer);
        draft.Add(2, 5);
        (change(draft), ...);
        draft.Apply();
    };
    select();
    const int fadeCount = fadePool->size();
    // The range from 5 to 4 works although it runs backwards, and 0 has no fixture, so 1 to 3
    // remain. Just 1 is new, hence one more fade.
    select([](SelectionDraft& draft) {
        draft.Remove(5, 4);
        draft.Add(0, 1);
    });
    EXPECT_EQ(FormatSelectionAsText(liveBuffer), "1/3");
    EXPECT_EQ(fadePool->size(), fadeCount + 1) << "those that stay selected keep their fades";
    select([](SelectionDraft& draft) { draft.Add(1, 99, true); });
    EXPECT_EQ(FormatSelectionAsText(liveBuffer), "2/5") << "nothing is lit";
    // A layer value of 1 is enough to count as lit, so 7 now passes the third argument of Add.
    fixturePool->GetFixture(7)->GetIntensityAttribute()->layerValue = 1;
    select([](SelectionDraft& draft) { draft.Add(1, 99, true); });
    EXPECT_EQ(FormatSelectionAsText(liveBuffer), "2/5+7");
}
}  // namespace
