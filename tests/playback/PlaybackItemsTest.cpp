/*
 * Checks that programmer commands consult the running cue and its list: knocking values out,
 * recalling a cue and inverting a selection each depend on what cues record.
 */
#include "playback/RunningCues.h"
#include "values/Programmer.h"
#include "values/SelectionFilter.h"
#include "values/ValueCommands.h"

using testing::ElementsAre;

using PlaybackItemsTest = RunningCuesTest;

TEST_F(PlaybackItemsTest, CommandsKnowWhatCuesRecord) {
    AddCue(1000, {{1, 30}, {2, 20}});
    CueClass& second = AddCue(2000, {{1, 80}});
    second.Run(0, 0);
    Pass(0ms);
    ASSERT_THAT(Levels(), ElementsAre(80, 20, 0, 0));
    for (const std::uint32_t number : {1, 2, 3}) fixturePool->GetFixture(number)->Select(liveBuffer);
    KnockOutValues(session, {.families = intensityFamily});
    Pass(0ms);
    // Fixture 1 falls from 80 to the 30 of cue 1. Fixture 2 already had its 20 from there and
    // stays.
    EXPECT_THAT(Levels(), ElementsAre(30, 20, 0, 0)) << "as before the cue";
    const auto isCaptured = [](std::uint32_t fixture) {
        return attributePool->Find(Intensity(fixture))->TestManualFadeFlags(liveBuffer, ValueFlag::Captured);
    };
    EXPECT_TRUE(isCaptured(1)) << "recording will take it out of the cue";
    EXPECT_FALSE(isCaptured(2)) << "the cue leaves it alone";
    second.recordMode = RecordMode::BlockAll;
    KnockOutValues(session, {.families = intensityFamily});
    // Nothing resets the flag in between, so the second command must take it away itself.
    EXPECT_FALSE(isCaptured(1));

    RecallValues(session, {.item = second.handle});
    Pass(0ms);
    EXPECT_THAT(Levels(), ElementsAre(80, 20, 0, 0)) << "also what tracks into it";
    // Given a list, the inversion concerns what its cues have: fixtures 1 and 2 leave the
    // selection and 3 stays.
    FilterSelection(liveBuffer, SelectionFilter::Invert, list.handle);
    EXPECT_EQ(FormatSelectionAsText(liveBuffer), "3") << "no cue has it";
}
