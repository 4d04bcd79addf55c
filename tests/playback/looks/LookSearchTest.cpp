/*
 * Checks which looks of a page a search text finds, and in which order. Each test fills the shared
 * page through AddLook, and Find passes a text and an attribute family to SortLooks and turns the
 * handles back into short numbers. The order depends on names, numbers, closeness to what the
 * selected fixtures show, and gel numbers.
 */
#include "library/LibrarySupport.h"
#include "playback/RunningCues.h"
#include "playback/looks/LookSearch.h"
#include "values/FixtureClass.h"

namespace {
struct LookSearchTest : RunningCuesTest {
    LookClass& AddLook(int number, const char* label, const Values& values = {}) {
        // Item numbers count in thousandths, so look 12 is item 12000; Find divides by 1000 again.
        LookClass& look = *page.FindOrCreateItem(number * 1000);
        look.label = label;
        for (const auto& [attribute, value] : values) look.values.AddToRanges(attribute.value(), std::uint32_t(value));
        return look;
    }
    /// The numbers of the looks that are found, in their order.
    std::vector<int> Find(const char* text, AttributeFamily family = beamFamily) {
        std::vector<int> numbers;
        for (const Handle look : SortLooks(page, text, family, liveBuffer))
            numbers.push_back(lookPool->Find(look)->number / 1000);
        return numbers;
    }
    LookPageClass& page = *lookPagePool->CreateList("Palettes");
};
using Numbers = std::vector<int>;
}  // namespace

TEST_F(LookSearchTest, FindsNamesThenNumbers) {
    AddLook(1, "Dark red");
    AddLook(2, "Redwood");
    AddLook(12, "Red");
    AddLook(21, "Blue");
    AddLook(23, "Blue");
    EXPECT_EQ(Find("red"), (Numbers{12, 2, 1})) << "the whole name, its start, its end";
    EXPECT_EQ(Find("blue"), (Numbers{21, 23})) << "those of one name too";
    // The number itself comes first, then those that start with the digit (21, 23), then the one
    // that ends in it (12).
    EXPECT_EQ(Find("2"), (Numbers{2, 21, 23, 12}));
    EXPECT_EQ(Find("012"), (Numbers{12}));
    for (const char* all : {"", "-", "#"}) EXPECT_EQ(Find(all), (Numbers{1, 2, 12, 21, 23}));
    EXPECT_EQ(Find("green"), Numbers());
}

TEST_F(LookSearchTest, FindsWhatComesClosestToTheSelectedFixtures) {
    const auto rgb = [](int level) { return static_cast<std::int32_t>(ColorModel::Rgb) | level; };
    for (const std::uint32_t id : {panId, tiltId, 11U, 12U, 13U}) Attribute(id, 1);
    const auto handle = [](std::uint32_t id) { return Handle::Attribute(id, 1); };
    const auto colour = [&](int red, int blue) {
        return Values{{handle(11), rgb(red)}, {handle(12), rgb(0)}, {handle(13), rgb(blue)}};
    };
    AddLook(1, "Left", {{handle(panId), 10000}, {handle(tiltId), 0}});
    AddLook(2, "Right", {{handle(panId), 90000}, {handle(tiltId), 0}});
    AddLook(3, "Red", colour(full, 0));
    AddLook(4, "Blue", colour(0, full));
    LookClass& now = AddLook(5, "Violet", colour(20000, 80000));
    fixturePool->GetFixture(1)->Select(liveBuffer);
    now.LoadIntoProgrammer(liveBuffer, {});
    // Items count from 0, so this is look 2, and the pan to compare with becomes 90000.
    page.GetItem(1)->ApplyToProgrammer(liveBuffer, full, nullptr);
    Tick(3);
    // Blue is 20000 away from Violet in red and in blue, Red 80000 in each. Looks 1 and 2 hold no
    // colour and are left out.
    EXPECT_EQ(Find("#", colorFamily), (Numbers{5, 4, 3}));
    EXPECT_EQ(Find("#", positionFamily).front(), 2);
}

TEST_F(LookSearchTest, GelsGoByTheirMakersNumber) {
    page.alwaysListed = true;
    AddLook(1, "L201 Full Blue");
    AddLook(2, "L106 Primary Blue");
    // Both labels end in the word, so 106 goes before 201, against the order of the items.
    EXPECT_EQ(Find("blue", colorFamily), (Numbers{2, 1}));
}
