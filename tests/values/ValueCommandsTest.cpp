/*
 * Runs the programmer's commands on a ticking test show and checks what they leave behind. A test
 * sets up values with RunCue or SetByHand, lets the engine tick, calls a command and compares
 * final values or the flags of the manual fade. Commands that take the session normally act on its
 * selection, so spot is selected and other, of the same type, serves as the control. Pan and tilt
 * are in thousandths of a degree.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "library/LibrarySupport.h"
#include "values/FixtureCopy.h"
#include "values/Programmer.h"
#include "values/ValueCommands.h"
#include "values/ValuesSupport.h"

namespace {
using testing::ElementsAre;

// Type 5 mixes its colour and type 6 has a colour wheel, so a copy between them must convert. Open
// and Stars are on both gobo wheels, Dots only in type 5, Leaves and Cone only in type 6.
constexpr char types[] =
    "type 5 Generic Spot A\n1 Pan -270 270\n2 Tilt -135 135\n3 Zoom 10 50\n4 Red\n5 Green\n6 Blue\n7 Gobo\nat 0 Open\n"
    "at 10 Dots\nat 20 Stars\n"
    "type 6 Generic Wheels A\n1 \"Color Wheel\"\nat 0 Open\nat 20 Red\nat 40 Blue\nat 60 Magenta\n2 Gobo\nat 0 Open\n"
    "at 9 Leaves\nat 20 Stars\nat 30 Cone\n";

// Members are initialised in the order they stand: library must come before the fixtures, whose
// types it supplies, and spot before the references into it.
struct ValueCommandsTest : testing::Test, RunningShow {
    static constexpr Handle look{0x7E000001};
    static constexpr std::uint32_t all = 0xFF;

    // Runs after the member initialisers, so both fixtures are patched when the assignments are
    // rebuilt. Only spot is selected, and only in the live buffer.
    ValueCommandsTest() {
        fixturePool->RebuildLibraryAssignments();
        Tick();
        spot.Select(liveBuffer);
    }
    // Applies the type at once, because the member initialisers dereference GetAttribute right
    // after patching. Type 5 becomes the handle 0x1B000005.
    static FixtureClass& PatchType(std::uint32_t number, std::uint32_t type) {
        FixtureClass& fixture = Patch(number);
        fixture.libraryType = Handle(0x1B000000 + type);
        fixture.ApplyLibraryType();
        return fixture;
    }
    static std::vector<std::int32_t> Values(const FixtureClass& fixture, std::initializer_list<std::uint32_t> ids) {
        std::vector<std::int32_t> values;
        for (const std::uint32_t id : ids) values.push_back(fixture.GetAttribute(id)->finalValue);
        return values;
    }
    // Gives 0 both without a manual fade and for one with no flags of the programmer. Selected is
    // masked out, so a comparison does not depend on the selection.
    static std::uint32_t StateOf(const AttributeClass& attribute) {
        const FadeClass* const manual = attribute.FindFade(liveBuffer, manualSource);
        return manual == nullptr ? 0 : manual->state & ValueFlag::OfProgrammer & ~ValueFlag::Selected;
    }

    const TestLibrary library{types};
    FixtureClass& spot = PatchType(1, 5);
    FixtureClass& other = PatchType(2, 5);
    AttributeClass& pan = *spot.GetAttribute(panId);
    AttributeClass& tilt = *spot.GetAttribute(tiltId);
    AttributeClass& red = *spot.GetAttribute(firstColorId);
};
}  // namespace

TEST_F(ValueCommandsTest, KnockOutTakesBackWhatTheCueChanges) {
    RunCue(pan, 90000);
    RunCue(tilt, 45000);
    Tick();
    FindCueListState(cueList)->currentCue = cue;
    // valueBefore is still empty here, so the cue counts as changing nothing and pan gets no
    // manual state.
    KnockOutValues(session, {.attributeId = panId});
    Tick();
    EXPECT_EQ(StateOf(pan), 0u) << "the cue only lets it track through";
    items.valueBefore = 10000;
    KnockOutValues(session, {.attributeId = panId}, {.fadeMs = 1100});
    Tick(25);
    // Half of the 1100 ms has passed: pan is at (90000 + 10000) / 2 and tilt at (45000 + 10000) /
    // 2.
    EXPECT_THAT(Values(spot, {panId, tiltId}), ElementsAre(50000, 27500)) << "both go, as a position does";
    EXPECT_EQ(StateOf(pan), ValueFlag::Held | ValueFlag::Changed | ValueFlag::Captured);
    Wait(700ms);
    EXPECT_THAT(Values(spot, {panId, tiltId}), ElementsAre(10000, 10000));

    items.blockCue = session.live.pickedItem = otherCue;
    KnockOutValues(session, {.families = positionFamily});
    EXPECT_EQ(StateOf(pan), ValueFlag::Held | ValueFlag::Changed) << "a block cue records the value itself";
    session.live.pickedItem = look;
    // valueBefore is still 10000, so the 7000 expected below can come only from this field.
    pan.secondValue = 7000;
    KnockOutValues(session, {.families = positionFamily});
    Tick();
    EXPECT_EQ(pan.finalValue, 7000) << "without the look the next cue shows";
    EXPECT_EQ(session.live.lastFamily, positionFamily);
}

TEST_F(ValueCommandsTest, HomeIsTheDefaultAndWhite) {
    // 0x186A0 is 100000, full, and the bits above it hold the colour model. White is full in every
    // RGB component, zero in CMY, and full only in the last of HSV.
    for (const auto& [model, white] : {std::pair(ColorModel::Rgb, std::vector({0x2186A0, 0x2186A0, 0x2186A0})),
                                       {ColorModel::Cmy, {0x100000, 0x100000, 0x100000}},
                                       {ColorModel::Hsv, {0x500000, 0x500000, 0x5186A0}}}) {
        for (const std::uint32_t id : {11, 12, 13}) {
            SetByHand(*spot.GetAttribute(id), static_cast<std::int32_t>(model) | 30000);
        }
        SetByHand(pan, 90000);
        Tick(2);
        // Naming one component sends only that one home: in RGB the middle one goes from 30000 to
        // 100000 and its neighbours stay.
        SetValuesHome(session, {.attributeId = 12});
        Tick();
        const std::vector<std::int32_t> one = Values(spot, {11, 12, 13});
        EXPECT_THAT(one, ElementsAre(static_cast<int>(model) | 30000, white[1], static_cast<int>(model) | 30000));
        SetValuesHome(session, {.families = all});
        Tick();
        EXPECT_EQ(Values(spot, {11, 12, 13}), white);
        EXPECT_EQ(pan.finalValue, 0);
    }
    EXPECT_EQ(StateOf(*other.GetAttribute(panId)), 0u) << "not selected";
}

TEST_F(ValueCommandsTest, ParkedValuesStayWhateverPlays) {
    SetByHand(pan, 30000);
    Tick();
    ParkValues(session, {.families = positionFamily});
    // Parking drops the selection, which is why the first UnparkValues below finds nothing to
    // free.
    EXPECT_FALSE(spot.TestSelectFlags(liveBuffer, ValueFlag::Selected));
    RunCue(pan, 90000);
    Tick();
    EXPECT_EQ(pan.sentValue, 30000);
    UnparkValues(session, {.families = positionFamily});
    Tick();
    EXPECT_EQ(pan.sentValue, 30000) << "no longer selected";
    spot.Select(liveBuffer);
    UnparkValues(session, {.families = positionFamily});
    Tick();
    EXPECT_EQ(pan.sentValue, 90000);
}

TEST_F(ValueCommandsTest, MarksTellWhatIsRecorded) {
    RunCue(pan, 30000);
    Tick();
    // Names tilt, yet the checks look at pan: the mark goes to both halves of the position, but
    // not to colour or zoom.
    ForceDelta(session, {.attributeId = tiltId});
    RunCue(pan, 30000);
    Tick();
    EXPECT_EQ(StateOf(pan), ValueFlag::Held | ValueFlag::Changed);
    EXPECT_EQ(pan.finalValue, 30000);
    EXPECT_EQ(StateOf(red) | StateOf(*spot.GetAttribute(zoomId)), 0u);
    RemoveDelta(session, {.attributeId = zoomId});
    EXPECT_EQ(StateOf(pan), ValueFlag::Held | ValueFlag::Changed);
    RemoveDelta(session, {positionFamily});
    EXPECT_EQ(StateOf(pan), std::uint32_t(ValueFlag::Held));
    // Part 99 is expected to end as 27, and assigning it sets Changed again after RemoveDelta
    // cleared it.
    AssignTimingPart(session, {.attributeId = tiltId}, 99);
    EXPECT_EQ(pan.FindFade(liveBuffer, manualSource)->timingPart, 27);
    EXPECT_EQ(StateOf(pan), ValueFlag::Held | ValueFlag::Changed);
}

TEST_F(ValueCommandsTest, LooksAndCuesAreRecalled) {
    // The look holds no value for the colour components, only an entry in items.colours;
    // GetRecorded then answers with an empty value and that colour.
    items.values[look] = {{pan.handle, 20000}, {other.GetAttribute(panId)->handle, 40000}};
    items.values[cue] = {{tilt.handle, 9000}};
    items.colours[look] = qRgb(255, 0, 0);
    session.manualFadeMs = 1100;
    RecallValues(session, {.item = look});
    // Not linked, so tilt's fade displays the number 9000, where pan's displays the handle of the
    // look.
    RecallValues(session, {.item = cue, .isLinked = false});
    Tick(25);
    EXPECT_EQ(pan.finalValue, 10000);
    Wait(700ms);
    EXPECT_THAT(Values(spot, {panId, tiltId}), ElementsAre(20000, 9000));
    EXPECT_EQ(pan.FindFade(liveBuffer, {})->GetDisplayValue(), static_cast<std::int32_t>(look.value()));
    EXPECT_EQ(tilt.FindFade(liveBuffer, {})->GetDisplayValue(), 9000);
    const ColorTriple shown =
        ConvertColorModel(static_cast<ColorModel>(red.finalValue & colorModelMask), ColorModel::Rgb,
                          {red.finalValue, spot.GetAttribute(12)->finalValue, spot.GetAttribute(13)->finalValue});
    EXPECT_EQ(shown, (ColorTriple{0x2186A0, 0x200000, 0x200000}));
    EXPECT_EQ(StateOf(*other.GetAttribute(panId)), 0u);

    session.manualFadeMs = 0;
    spot.Deselect(liveBuffer);
    SetByHand(*other.GetAttribute(panId), 1000);
    // Were pan recalled again, it would show this 50000; without Changed it is passed over and
    // keeps 20000.
    items.values[look][pan.handle] = 50000;
    pan.FindOrCreateFade(liveBuffer, manualSource).state &= ~ValueFlag::Changed;
    attributePool->AddToActiveList(pan);
    RecallValues(session, {.item = look, .withUnselected = true});
    Tick();
    EXPECT_EQ(pan.finalValue, 20000);
    EXPECT_EQ(other.GetAttribute(panId)->finalValue, 40000) << "it was changed";
}

TEST_F(ValueCommandsTest, BlindTakesTheStageOver) {
    RunCue(pan, 30000);
    Tick();
    session.currentBuffer = blindBuffer;
    TakeBufferValues(session, liveBuffer, all);
    EXPECT_FALSE(pan.GetBufferValue(session.handle)) << "blind nothing is selected";
    spot.Select(session.handle);
    TakeBufferValues(session, liveBuffer, positionFamily);
    EXPECT_EQ(pan.GetBufferValue(session.handle)->value, 30000);
    SetValuesLike(session, other, {positionFamily});
    EXPECT_EQ(pan.GetBufferValue(session.handle)->value, 0);
    EXPECT_TRUE(session.isBlindEdited);
}

TEST_F(ValueCommandsTest, OneAttributeBecomesLikeAnothers) {
    for (const std::uint32_t id : {11, 12, 13}) {
        // The two fixtures use different models: 20000 in CMY is 80000 in RGB, and only component
        // 12 takes it, in spot's own model.
        SetByHand(*spot.GetAttribute(id), static_cast<std::int32_t>(ColorModel::Rgb) | 50000);
        SetByHand(*other.GetAttribute(id), static_cast<std::int32_t>(ColorModel::Cmy) | 20000);
    }
    SetByHand(*other.GetAttribute(panId), 30000);
    SetByHand(*other.GetAttribute(tiltId), 9000);
    Tick(2);
    SetValuesLike(session, other, {.attributeId = panId});
    SetValuesLike(session, other, {.attributeId = 12});
    Tick();
    // Tilt stays 0 though other has 9000: a single attribute does not pull in its partner here, as
    // it does in KnockOutValues.
    EXPECT_THAT(Values(spot, {panId, tiltId}), ElementsAre(30000, 0));
    EXPECT_EQ(Values(spot, {11, 12, 13}), std::vector({0x200000 | 50000, 0x200000 | 80000, 0x200000 | 50000}));
}

TEST_F(ValueCommandsTest, AColourLikeAnothersFollowsNoPaletteOfItsOwn) {
    const std::initializer_list<std::uint32_t> components = {11, 12, 13};
    for (const std::uint32_t id : components) {
        items.values[look][spot.GetAttribute(id)->handle] = 0x200000;
        // Passing the look's handle as the value makes the fade refer to the look, the link that
        // the copy has to cut.
        SetByHand(*spot.GetAttribute(id), static_cast<std::int32_t>(look.value()));
        SetByHand(*other.GetAttribute(id), 0x200000 | (id == 12 ? 50000 : 0));
    }
    Tick(2);
    SetValuesLike(session, other, {colorFamily});
    Tick();
    EXPECT_EQ(Values(spot, components), Values(other, components));
    for (const std::uint32_t id : components) {
        EXPECT_FALSE(spot.GetAttribute(id)->FindFade(liveBuffer, manualSource)->referredItem) << id;
    }
}

TEST_F(ValueCommandsTest, LampsTurnRound) {
    SetByHand(pan, 30000);
    SetByHand(tilt, 45000);
    Tick();
    // The beam keeps its direction: pan turns by 180 degrees, from 30 to -150, and tilt changes
    // sign. The second flip must lead back to the start.
    for (const auto& [panValue, tiltValue] : {std::pair(-150000, -45000), {30000, 45000}}) {
        FlipPositions(session);
        Tick();
        EXPECT_THAT(Values(spot, {panId, tiltId}), ElementsAre(panValue, tiltValue));
    }
}

TEST_F(ValueCommandsTest, FixturesTakeOverWhatAnotherShows) {
    RunCue(pan, 30000);
    SetByHand(*other.GetAttribute(zoomId), 40000);
    Tick();
    CopyFixtureValues(liveBuffer, spot, other);
    Tick();
    EXPECT_THAT(Values(other, {panId, tiltId, zoomId}), ElementsAre(30000, 0, 40000)) << "defaults are no news";

    // Of another type: the nearest colour, the same gobo or one like it.
    FixtureClass& wheels = PatchType(3, 6);
    struct Case {
        ColorTriple rgb;
        std::int32_t gobo;
        std::int32_t colorSlot;
        std::int32_t goboSlot;
    };
    // Slots count from 1 in steps of 1000. The colours lie nearest to Red, Magenta and Open, slots
    // 2, 4 and 1. Stars is slot 3 on both wheels; 2250 is a quarter past Dots, which type 6 lacks,
    // so the slot becomes 3 and the 250 stays.
    for (const Case& c : {Case{{100000, 10000, 0}, 3000, 2000, 3000},
                          {{90000, 0, 80000}, 1000, 4000, 1000},
                          {{100000, 100000, 90000}, 2250, 1000, 3250}}) {
        const std::int32_t components[] = {c.rgb.a, c.rgb.b, c.rgb.c};
        for (std::uint32_t i = 0; i < 3; ++i) {
            SetByHand(*spot.GetAttribute(firstColorId + i), 0x200000 | components[i]);
        }
        SetByHand(*spot.GetAttribute(goboWheelId), c.gobo);
        Tick(2);
        CopyFixtureValues(liveBuffer, spot, wheels);
        Tick(2);
        EXPECT_THAT(Values(wheels, {colorWheelId, goboWheelId}), ElementsAre(c.colorSlot, c.goboSlot));
    }
    SetByHand(*wheels.GetAttribute(colorWheelId), 2000);
    SetByHand(*wheels.GetAttribute(goboWheelId), 4000);
    Tick(2);
    CopyFixtureValues(liveBuffer, wheels, other);
    Tick(2);
    EXPECT_EQ(Values(other, {11, 12, 13}), std::vector({0x2186A0, 0x200000, 0x200000}));
}
