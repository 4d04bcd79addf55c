#include "outputs/StreamingDevicesClass.h"
#include "playback/RecordedCopies.h"
#include "playback/RunningCues.h"

namespace {
struct RecordedCopiesTest : RunningCuesTest {
    RecordedCopiesTest() {
        patchStamp = 1;
        outputDevices = std::make_unique<StreamingDevicesClass>();
    }
    ~RecordedCopiesTest() override {
        outputDevices.reset();
        patchStamp = -1;
    }
    static std::map<std::uint32_t, int> Levels(const RunItemWithAttributesClass& item) {
        std::map<std::uint32_t, int> levels;
        item.values.ForEachValue([&](RowTableClass::Cell attribute, RowTableClass::Row value) {
            levels[Handle(attribute).fixtureNumber()] = static_cast<int>(value[0]) / 1000;
        });
        return levels;
    }
    using Map = std::map<std::uint32_t, int>;
};
}  // namespace

TEST_F(RecordedCopiesTest, AFixtureTakesOverWhatAnotherOneDoes) {
    const CueClass& first = AddCue(1000, {{1, 50}, {2, 20}});
    const CueClass& second = AddCue(2000, {{2, 30}});
    LookClass& look = *lookPagePool->CreateList("Looks")->FindOrCreateItem(1000);
    look.values.AddToRanges(Intensity(1).value(), 70000);
    look.intensityOrder = {Handle::Fixture(1), Handle::Fixture(3)};
    fixturePool->GetFixture(1)->libraryType = Handle(0x1B000001);

    CopyFixtureRecordedValues(1, 9, false);
    EXPECT_EQ(fixturePool->GetFixture(9)->libraryType, Handle(0x1B000001)) << "it was missing";
    EXPECT_EQ(Levels(first), (Map{{1, 50}, {2, 20}, {9, 50}}));
    EXPECT_EQ(Levels(look), (Map{{1, 70}, {9, 70}}));
    CopyFixtureRecordedValues(1, 2, true);
    EXPECT_EQ(Levels(first), (Map{{2, 50}, {9, 50}}));
    EXPECT_EQ(Levels(second), (Map{{2, 30}}));
    EXPECT_THAT(look.intensityOrder, testing::ElementsAre(Handle::Fixture(2), Handle::Fixture(3), Handle::Fixture(9)));
    CopyFixtureRecordedValues(77, 5, true);
    EXPECT_EQ(fixturePool->GetFixture(5), nullptr);
    EXPECT_TRUE(list.CueStateHasFixture(9, -1)) << "the list knows";
    EXPECT_FALSE(list.CueStateHasFixture(1, -1));
}
