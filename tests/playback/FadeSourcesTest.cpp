/*
 * Follows a value that refers to a look instead of holding a number: how it is described, what is
 * recorded once the look is gone, and how it serves a dark lamp that moves early. The fixture
 * builds one look with an intensity and a pan value, and the tests put its handle in place of a
 * value in the programmer or in a cue.
 */
#include "RunningCues.h"
#include "playback/FadeSources.h"
#include "playback/recording/Recording.h"
#include "values/FixtureClass.h"

namespace {
struct FadeSourcesTest : RunningCuesTest {
    FadeSourcesTest() {
        palette.values.AddToRanges(Intensity(1).value(), 40000);
        palette.values.AddToRanges(pan.handle.value(), 90000);
    }
    // A value equal to an item's handle means that the item supplies the number.
    std::int32_t Reference() const { return static_cast<std::int32_t>(palette.handle.value()); }
    FadeClass& ApplyPalette() {
        FadeClass& fade = Attribute(intensityId, 1).FindOrCreateFade(liveBuffer, manualSource);
        fade.Start({.item = manualSource, .endValue = Reference()});
        // The flags make it a value that somebody has set and not yet recorded, which recording
        // from changes then picks up.
        fade.state |= ValueFlag::Held | ValueFlag::Changed;
        Tick(2);
        return fade;
    }

    AttributeClass& pan = Attribute(panId, 1);
    LookPageClass& page = *lookPagePool->CreateList("Places");
    LookClass& palette = *page.FindOrCreateItem(1500);
};
}  // namespace

TEST_F(FadeSourcesTest, AValueNamesItsPaletteAsThatIsCalledNow) {
    FadeClass& fade = ApplyPalette();
    // Without a label the page name and number 1500, written as 1.5, stand in; a plain number as
    // end value has no source to name.
    EXPECT_EQ(DescribeFadeSource(fade), "Places 1.5");
    palette.label = "Lectern";
    EXPECT_EQ(DescribeFadeSource(fade), "1.5 - Lectern");
    fade.Start({.item = manualSource, .endValue = 10000});
    EXPECT_EQ(DescribeFadeSource(fade), "");
}

TEST_F(FadeSourcesTest, AValueWhosePaletteIsDeletedIsRecordedAsWhatItShows) {
    ApplyPalette();
    page.DeleteLook(nullptr, 0);
    Tick();
    ASSERT_TRUE(Record(session, {.list = list.handle, .from = RecordFrom::Changes}));
    EXPECT_THAT(Recorded(*list.GetItem(0)), testing::ElementsAre("1:40"));
}

TEST_F(FadeSourcesTest, ADarkLampKnowsWhatItGetsReadyFor) {
    AddCue(list, 1000, {{Intensity(1), 0}, {pan.handle, 10000}});
    CueClass& between = AddCue(2000, {{3, 50}});
    CueClass& later = AddCue(list, 3000, {{Intensity(1), full}, {pan.handle, Reference()}});
    const auto markInCueBetween = [&] {
        list.GetItem(0)->Goto(0, 0);
        Pass(1s);
        list.Go(nullptr);
        Pass(2s);
        const FadeClass& fade = *pan.FindFade(liveBuffer, list.handle);
        EXPECT_NE(fade.state & ValueFlag::Marked, 0u);
        // The first is the cue that causes the early move, the second the one it prepares for.
        // Automatically both are the later cue.
        return std::pair(fade.markCue, fade.markedForCue);
    };
    EXPECT_EQ(markInCueBetween(), std::pair(later.handle, later.handle));

    // With the automatic move off, the value recorded in the cue between must cause the mark by
    // itself.
    isMoveInBlackOff = true;
    SetValues(between, {{pan.handle, valueOfLaterCue}});
    EXPECT_EQ(markInCueBetween(), std::pair(between.handle, later.handle));
    SetValues(later, {{Intensity(1), full}, {pan.handle, 45000}});
    EXPECT_EQ(markInCueBetween(), std::pair(between.handle, later.handle));
    EXPECT_EQ(pan.FindFade(liveBuffer, list.handle)->GetEndValue(), 45000);
}
