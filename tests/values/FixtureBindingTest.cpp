/*
 * Checks what a fixture gets from the library: its attributes with their defaults, the outputs
 * that each attribute affects and the conditions under which a channel function holds. A test
 * patches fixtures by type number and then calls RebuildLibraryAssignments, which does the
 * binding; until then only the handle of the type is set. Changes to the type or to the show's
 * settings likewise need another rebuild. The last test needs no fixture and checks the logic of
 * the condition terms alone.
 */
#include <gmock/gmock.h>

#include "library/LibrarySupport.h"
#include "records/ShowSettings.h"
#include "values/FixtureClass.h"
#include "values/SessionState.h"
#include "values/ShowPools.h"

namespace {
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

const QByteArray types = spotType + "type 6 Generic RGB A\n1 Red\n2 Green\n3 Blue\n4 White\n";

struct BindingTest : testing::Test, ShowPools {
    const TestLibrary library{types};

    static FixtureClass& PatchType(std::uint32_t number, int type) {
        FixtureClass& fixture = Patch(number);
        fixture.libraryType = Handle(0x1B000000 + static_cast<std::uint32_t>(type));
        return fixture;
    }
    static std::vector<std::uint32_t> Ids(const FixtureClass& fixture) {
        std::vector<std::uint32_t> ids;
        for (const AttributeClass* attribute : fixture.attributes) ids.push_back(attribute->GetAttributeIndex());
        return ids;
    }
};
}  // namespace

TEST_F(BindingTest, FixturesHaveTheAttributesOfTheirType) {
    FixtureClass& spot = PatchType(1, 5);
    // No type has the number 999, so this fixture falls back to a single intensity.
    FixtureClass& dimmer = PatchType(2, 999);
    fixturePool->RebuildLibraryAssignments();
    EXPECT_THAT(Ids(spot), ElementsAre(intensityId, panId, tiltId, 3, goboWheelId, 5, zoomId, 30, 51));
    EXPECT_THAT(Ids(dimmer), ElementsAre(intensityId)) << "of a type that the library lacks";

    EXPECT_EQ(spot.GetAttribute(goboWheelId)->defaultValue, 2000) << "the slot that is open";
    // A mode is stored as 0x7D000000 plus its number in thousands; 0x3E8 is 1000, the first one.
    EXPECT_EQ(spot.GetAttribute(3)->defaultValue, 0x7D0003E8);
    EXPECT_EQ(spot.GetAttribute(zoomId)->defaultValue, 30000) << "25 degrees are outside its range";
    EXPECT_EQ(spot.GetAttribute(30)->defaultValue, 1000) << "the first mode of a switch";
    EXPECT_EQ(spot.GetAttribute(30)->highlightValue, 1000);

    spot.GetAttribute(panId)->GetOptionRecord()->flags = AttributeOptionRecord::isInverted;
    spot.GetIntensityAttribute()->GetOptionRecord()->flags = AttributeOptionRecord::isInverted;
    spot.libraryType = Handle(0x1B000006);
    fixturePool->RebuildLibraryAssignments();
    EXPECT_EQ(spot.GetAttribute(panId), nullptr);
    // Both pan and intensity had options. The new type is known and has no pan, so that record
    // goes with the attribute, while the one for intensity survives the change.
    EXPECT_EQ(spot.optionRecords.size(), 1U) << "the options of what is left";
    // The fixture lets go of the pan at once, but the pool is checked after the purge, which is
    // when removed attributes are cleared out.
    Purge();
    EXPECT_EQ(attributePool->Find(Handle::Attribute(panId, 1)), nullptr);
}

TEST_F(BindingTest, ColoursStandInTheModelOfTheShow) {
    const FixtureClass& fixture = PatchType(1, 6);
    fixturePool->RebuildLibraryAssignments();
    // White is level 0 in this model and 100000 in the one set below, so the default has to change
    // its level along with its tag.
    EXPECT_EQ(fixture.GetAttribute(firstColorId)->defaultValue, 0x100000);
    EXPECT_EQ(fixture.GetAttribute(colorModelId)->defaultValue, 0x7D013C68);
    settings.defaultColourModel = 0x200000;
    fixturePool->RebuildLibraryAssignments();
    EXPECT_EQ(fixture.GetAttribute(lastColorId)->defaultValue, 0x200000 | 100000) << "white";
    EXPECT_EQ(fixture.GetAttribute(colorModelId)->highlightValue, 0x7D014050);
}

TEST_F(BindingTest, AttributesKnowTheOutputsThatDependOnThem) {
    FixtureClass& spot = PatchType(1, 5);
    FixtureClass& rgbw = PatchType(2, 6);
    FixtureClass& dimmer = PatchType(3, 999);
    // The hook adds the outputs anew when the assignments are rebuilt. The second rebuild shows
    // that they don't pile up: the matchers below would fail on a duplicate.
    linkFixturesToOutputs = [&] {
        for (int channel = 1; channel <= 3; ++channel) spot.FeedOutput(channel - 1, 1, channel);
        rgbw.FeedOutput(10, 1, 1);
        rgbw.FeedOutput(11, 1, 4);
        dimmer.FeedOutput(20, 1, 1);
    };
    fixturePool->RebuildLibraryAssignments();
    fixturePool->RebuildLibraryAssignments();
    // The hook holds references to the fixtures of this test and must be cleared before they go
    // out of scope.
    linkFixturesToOutputs = nullptr;
    const auto outputs = [](const FixtureClass& fixture, std::uint32_t id) {
        return fixture.GetAttribute(id)->outputs;
    };
    EXPECT_THAT(outputs(spot, panId), UnorderedElementsAre(0, 1)) << "the tilt's too, should the lamp hang sideways";
    EXPECT_THAT(outputs(spot, 3), ElementsAre(2)) << "a mode decides what the channel does";
    EXPECT_THAT(outputs(spot, intensityId), IsEmpty());
    // Channels 1 and 4 are red and white, but both depend on the whole mix. A change to any of
    // these attributes must therefore reach both outputs.
    for (const std::uint32_t id : {intensityId, firstColorId, lastColorId, colorTemperatureId}) {
        EXPECT_THAT(outputs(rgbw, id), UnorderedElementsAre(10, 11)) << id;
    }
    EXPECT_THAT(outputs(dimmer, intensityId), ElementsAre(20));
}

TEST_F(BindingTest, ConditionsLookAtTheValuesOfABuffer) {
    FixtureClass& spot = PatchType(1, 5);
    fixturePool->RebuildLibraryAssignments();
    AttributeClass& mode = *spot.GetAttribute(3);
    const LibraryChannel* const select = spot.boundType->FindChannel(1, 3);
    ASSERT_TRUE(select->hasConditions);
    mode.finalValue = mode.defaultValue;
    EXPECT_TRUE(spot.Meets(select->conditions, liveBuffer));
    mode.finalValue = 0x7D000000 + 3000;
    EXPECT_FALSE(spot.Meets(select->conditions, liveBuffer));
    // The blind buffer has no value for the mode, so the default counts there, although the live
    // value fails the same conditions.
    EXPECT_TRUE(spot.Meets(select->conditions, blindBuffer)) << "nothing there but the default";
    LibraryConditions conditions;
    EXPECT_TRUE(spot.Meets(conditions, liveBuffer));
    conditions[2].attributeId = 99;
    EXPECT_FALSE(spot.Meets(conditions, liveBuffer)) << "the fixture has no such attribute";
}

TEST(LibraryCondition, HoldsWhenOneOfItsAlternativesDoes) {
    using Test = LibraryConditionTerm::Test;
    // The flag tells how a term joins those before it: true means that it must hold as well, false
    // that it is an alternative.
    const LibraryAttributeCondition between{1, {{Test::AtLeast, 10, true}, {Test::Below, 20, true}}, nowhere};
    for (const auto& [value, holds] : {std::pair(9, false), {10, true}, {19, true}, {20, false}}) {
        EXPECT_EQ(between.Matches(value), holds) << value;
    }
    const LibraryAttributeCondition either{1, {{Test::Equal, 5, true}, {Test::Above, 20, false}}, nowhere};
    for (const auto& [value, holds] : {std::pair(5, true), {20, false}, {21, true}}) {
        EXPECT_EQ(either.Matches(value), holds) << value;
    }
    // Evaluation starts from true, so a first term marked as an alternative can't make the
    // condition fail, even for a value that it doesn't match.
    EXPECT_TRUE((LibraryAttributeCondition{1, {{Test::Equal, 5, false}}, nowhere}.Matches(6)))
        << "an alternative to nothing";
}
