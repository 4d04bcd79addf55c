/*
 * Checks the colour that a fixture reports for the screen: mixed from its live colour attributes,
 * white when nothing gives it a colour, or taken from a recorded item. The test object answers for
 * the recorded items itself, so it hooks itself in on construction and puts the empty ones back
 * before it dies.
 */
#include <gmock/gmock.h>

#include "library/LibrarySupport.h"
#include "values/RecordedItems.h"
#include "values/ShowPools.h"

namespace {
struct ScreenTest : testing::Test, ShowPools, RecordedItems {
    const TestLibrary library{"type 5 Generic RGB A\n1 Red\n2 Green\n3 Blue\n"};
    FixtureClass& fixture = Patch(1);

    ScreenTest() {
        fixture.libraryType = TestLibrary::Type(5).handle;
        fixturePool->RebuildLibraryAssignments();
        fixturePool->UpdateFixtureIndices();
        recordedItems = this;
    }
    ~ScreenTest() override { recordedItems = &noRecordedItems; }

    std::optional<Recorded> GetRecorded(Handle item, Handle) override {
        if (item != Handle(0x7E000005)) return {};
        return Recorded{{}, qRgb(1, 2, 3)};
    }
};
}  // namespace

TEST_F(ScreenTest, FixturesHaveAColourOnTheScreen) {
    // Fractions are cut off: 50196 of 100000 times 255 is 127.99, which shows as 127.
    for (const auto& [id, value] : {std::pair(11, 100000), {12, 50196}, {13, 0}}) {
        fixture.GetAttribute(static_cast<std::uint32_t>(id))->liveValue = value | 0x200000;
    }
    EXPECT_EQ(fixture.GetDisplayColor(liveBuffer), qRgb(255, 127, 0));
    FixtureClass& dimmer = Patch(2);
    EXPECT_EQ(dimmer.GetDisplayColor(liveBuffer), qRgb(255, 255, 255));
    // The text holds the handle in decimal, and it is the one item that GetRecorded knows.
    dimmer.text3 = QString::number(0x7E000005);
    EXPECT_EQ(dimmer.GetDisplayColor(liveBuffer), qRgb(1, 2, 3));
}
