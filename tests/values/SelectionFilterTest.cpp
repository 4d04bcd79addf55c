/*
 * Selects among ten patched fixtures by text, by what their intensities are doing and by the look
 * they use, and compares the sorted text of the result. The helpers work on the live buffer, and
 * Select clears the old selection first, so that a case does not depend on the one before. Filters
 * start from the current selection, and several of them look at other fixtures too when it is
 * empty.
 */
#include <gtest/gtest.h>

#include "values/Programmer.h"
#include "values/SelectionFilter.h"
#include "values/SelectionText.h"
#include "values/ValuesSupport.h"

namespace {
constexpr std::uint32_t fixtureCount = 10;

struct SelectionTest : testing::Test, RunningShow {
    SelectionTest() {
        for (std::uint32_t number = 1; number <= fixtureCount; ++number) Patch(number);
    }
    static AttributeClass& Intensity(std::uint32_t number) {
        return *fixturePool->GetFixture(number)->GetIntensityAttribute();
    }
    static QString Selected() { return FormatSelectionAsText(liveBuffer); }
    static void Select(const QString& text) {
        // The range reaches far beyond the patched fixtures; numbers without a fixture are passed
        // over.
        DeselectFixturesFromText(liveBuffer, "1/1048575");
        SelectFixturesFromText(liveBuffer, text);
    }
};
}  // namespace

TEST_F(SelectionTest, IsReadFromATextAsFarAsItMakesSense) {
    struct Case {
        const char* text;
        const char* selected;
    };
    // Parts apply from left to right: 1/5-3 selects five and takes out one. Reading stops at
    // something that makes no sense, so 1+x+2 gives 1, but a group that is not there is skipped
    // and G5+2 still gives 2.
    for (const Case& c : {Case{"1/5-3", "1/2+4/5"},
                          {"5/1", "1/5"},
                          {"+7", "7"},
                          {"-7", ""},
                          {"G5+2", "2"},
                          {"G", ""},
                          {"1+x+2", "1"},
                          {"1 2", "1"},
                          {"2/", "1/2"},
                          {"+", ""},
                          {"", ""},
                          {"9/99999999999", "9/10"},
                          {"1/1048575-1048575/3", "1/2"}}) {
        Select(c.text);
        EXPECT_EQ(Selected(), c.selected) << c.text;
    }
    Select("1/10");
    // When deselecting, a part with a minus is taken out as well, so 8 goes along with 1 to 5.
    DeselectFixturesFromText(liveBuffer, "1/5-8");
    EXPECT_EQ(Selected(), "6/7+9/10");
    // A range that counts down also selects downwards, which gives 5 the earlier place.
    Select("5/3+1");
    EXPECT_LT(fixturePool->GetFixture(5)->selectOrder, fixturePool->GetFixture(3)->selectOrder);
}

TEST_F(SelectionTest, FollowsWhatFixturesDo) {
    RunCue(Intensity(1), 50000);
    Tick(3);
    RunCue(Intensity(1), 20000, 5000);
    RunCue(Intensity(2), 50000, 5000);
    RunCue(Intensity(3), 50000, 5000, otherCue);
    // The fades take 5000 ms and are still on their way here: 1 goes down, 2 and 3 go up, and 3
    // belongs to another cue list.
    Tick(20);
    struct Case {
        const char* before;
        SelectionFilter filter;
        const char* after;
        Handle list = {};
    };
    const auto check = [&](std::initializer_list<Case> cases) {
        for (const Case& c : cases) {
            Select(c.before);
            FilterSelection(liveBuffer, c.filter, c.list);
            EXPECT_EQ(Selected(), c.after) << c.before << " " << static_cast<int>(c.filter);
            Tick();
        }
    };
    // With a cue list given, just its fades count, so GoingUp finds 2 and not 3. That filter adds
    // to the selection, and 9 stays; Lit narrows 2/5 to the two that have light.
    check({{"", SelectionFilter::Lit, "1/3"},
           {"2/5", SelectionFilter::Lit, "2/3"},
           {"", SelectionFilter::Lit, "3", otherList},
           {"", SelectionFilter::GoingUp, "2/3"},
           {"9", SelectionFilter::GoingUp, "2+9", cueList},
           {"", SelectionFilter::GoingDown, "1"},
           {"1/6", SelectionFilter::Even, "2+4+6"},
           {"1/6", SelectionFilter::Odd, "1+3+5"}});
    SetByHand(Intensity(5), 1000);
    SetByHand(Intensity(6), 1000);
    SetByHand(Intensity(7), 1000);
    items.missingFixture = 7;
    // Once values are held, Odd and Invert work among those fixtures: inverting 1+5 gives 6/7 and
    // drops 1. The missing fixture 7 matters when a cue list is given, which leaves 6.
    check({{"", SelectionFilter::Captured, "5/7"},
           {"", SelectionFilter::Odd, "5+7"},
           {"1+5", SelectionFilter::Invert, "6/7"},
           {"1+5", SelectionFilter::Invert, "6", cueList}});
}

TEST_F(SelectionTest, FindsTheUsersOfALook) {
    constexpr Handle look(0x7E000001);
    items.values[look] = {{Intensity(4).handle, 30000}, {Intensity(5).handle, 30000}};
    SetByHand(Intensity(4), static_cast<std::int32_t>(look.value()));
    RunCue(Intensity(5), static_cast<std::int32_t>(look.value()));
    // This is the same level as in the look but a plain number, so 6 must not be found. What
    // counts is the handle of the look as the value, set by hand or by a cue.
    SetByHand(Intensity(6), 30000);
    Tick();
    // The family has to match too: the look is used by intensities, so a search among colours
    // finds nothing.
    SelectByValueReference(liveBuffer, look, colorFamily);
    EXPECT_EQ(Selected(), "");
    SelectByValueReference(liveBuffer, look, intensityFamily);
    EXPECT_EQ(Selected(), "4/5");
}
