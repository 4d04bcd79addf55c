/*
 * Checks fixtures as records of the show: how they are stored in files, how their option records
 * live and die, which numbers they may have and how the pool removes and orders them. Options
 * belong to an attribute but are kept in the fixture, so they can outlast an attribute or wait for
 * one. CompactOptionRecords decides which of them stay, and reading and writing follow the same
 * rules. Removal takes two steps: the fixture can't be found from the moment it is removed, and
 * Purge then clears out what is left.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "Support.h"
#include "records/ShowFileStream.h"
#include "values/FixtureClass.h"
#include "values/ShowPools.h"

namespace {
using testing::ElementsAre;

constexpr std::uint32_t pan = 1, tilt = 2;
constexpr Handle movingLight(0x1B000007);

struct FixtureTest : testing::Test, ShowPools {
    static std::vector<std::uint32_t> Numbers() {
        std::vector<std::uint32_t> numbers;
        for (const FixtureClass* fixture : fixturePool->fixtures()) numbers.push_back(fixture->number());
        return numbers;
    }
    /// A type with a dimmer that is patched as the second part.
    static LibraryFixtureClass& AddType() {
        LibraryFixtureClass* const type = libraryFixturePool->Allocate(movingLight);
        type->hasPan = true;
        // The order is that of the patch: position and beam come first, intensity second, colour
        // third, and the fourth part is empty. The tests on part names rely on the intensity not
        // being first.
        type->partFamilies = {positionFamily | beamFamily, intensityFamily, colorFamily, 0};
        type->attributes[pan].name = "Pan";
        return *type;
    }
    static QByteArray WriteBody(FixtureClass& fixture) {
        ShowFileStream stream;
        EXPECT_EQ(fixture.Write(stream), "");
        return stream.written();
    }
    // The result is the text of the error, empty when all went well. The nullptr and the version 0
    // stand for a plain read of the present format.
    static QString ReadBody(const QByteArray& body, FixtureClass& fixture, int version = 0) {
        ShowFileStream stream(body);
        return fixture.Read(stream, version, nullptr);
    }
};

// clang-format off
const QByteArray storedFixture = QByteArray::fromHex(
    "04000000" "0400") + "Spot" + QByteArray::fromHex("0000" "0000" "010203"
    "0700001b" "0a000000" "02000000"
    "01000000"
        "0200c081" "14010000" "50c30000" "00000000" "a0860100" "00000000" "e8030000" "00000000") +
    QByteArray(32, '\0') + QByteArray::fromHex("01000005" "03900001" "0000000000000000");
// clang-format on
}  // namespace

TEST_F(FixtureTest, IsStoredAsFilesHaveIt) {
    FixtureClass& fixture = Patch(2);
    EXPECT_EQ(ReadBody(storedFixture, fixture), "");
    EXPECT_EQ(fixture.name, "Spot");
    EXPECT_EQ(fixture.libraryType, movingLight);
    EXPECT_EQ(fixture.inputChannel, 0x05000001U);
    EXPECT_EQ(fixture.room, 0x01009003);
    const AttributeOptionRecord* const options = fixture.GetIntensityAttribute()->options;
    ASSERT_NE(options, nullptr);
    EXPECT_EQ(options->parkValue, 50000);
    EXPECT_EQ(options->offset, 1000);
    // Written again, the record must be the same byte for byte, so a change to the order or size
    // of a field shows here.
    EXPECT_EQ(WriteBody(fixture).toHex(), storedFixture.toHex());
    // Each length from empty to one byte short has to give the error instead of a fixture that is
    // half read.
    for (qsizetype size = 0; size < storedFixture.size(); ++size) {
        EXPECT_EQ(ReadBody(storedFixture.left(size), fixture), "Error reading fixture 0.02") << size;
    }
}

TEST_F(FixtureTest, MendsWhatAFileMayNotSay) {
    FixtureClass& fixture = Patch(5);
    fixture.libraryType = {};
    fixture.inputChannel = 0x0A000001;
    const QByteArray body = WriteBody(fixture);
    EXPECT_EQ(ReadBody(body, fixture), "");
    // A fixture without a type comes back from the file with the default one, and an input channel
    // out of range comes back as none.
    EXPECT_EQ(fixture.libraryType, defaultFixtureType);
    EXPECT_EQ(fixture.inputChannel, 0U);
    EXPECT_EQ(ReadBody(body, fixture, 1), "Old file information found for fixture");
}

TEST_F(FixtureTest, OptionsStayWithTheirOwnFixture) {
    // A fixture that is only looked at in a file has the handle of one in the show, and its record may name others.
    FixtureClass& second = Patch(2);
    // This fixture isn't in the pool. Its handle leads to the patched one all the same, so reading
    // must not attach options by looking the attribute up there.
    FixtureClass looked;
    looked.handle = Handle::Fixture(2);
    EXPECT_EQ(ReadBody(storedFixture, looked), "");
    EXPECT_EQ(second.GetIntensityAttribute()->options, nullptr);
    FixtureClass& third = Patch(3);
    EXPECT_EQ(ReadBody(storedFixture, third), "");
    // The stored record names an attribute of fixture 2, so fixture 3 must drop it rather than
    // keep options that aren't its own.
    EXPECT_TRUE(third.optionRecords.empty());
    EXPECT_EQ(second.GetIntensityAttribute()->options, nullptr);
}

TEST_F(FixtureTest, OptionsWaitForAMissingType) {
    FixtureClass& fixture = Patch(1);
    fixture.libraryType = movingLight;
    const Handle tiltHandle = Handle::Attribute(tilt, 1);
    // The library lacks the type and the fixture has no tilt yet, so the record exists without an
    // attribute. The second argument asks for it to be created; false only looks.
    fixture.GetOptionRecordFor(tiltHandle, true)->flags = AttributeOptionRecord::isInverted;
    fixture.CompactOptionRecords();
    ASSERT_NE(fixture.GetOptionRecordFor(tiltHandle, false), nullptr) << "the library may come back";

    EXPECT_EQ(fixture.AddAttribute(tilt)->GetOptionRecord(), fixture.GetOptionRecordFor(tiltHandle, false));
    AddType();
    fixture.GetOptionRecordFor(Handle::Attribute(pan, 1), true)->flags = AttributeOptionRecord::isInverted;
    // The type is known now, so a record without an attribute has nothing to wait for. Pan goes,
    // while tilt stays because its attribute was added above.
    fixture.CompactOptionRecords();
    EXPECT_EQ(fixture.optionRecords.size(), 1U) << "the type is there and the fixture has no pan";
}

TEST_F(FixtureTest, OptionFlagsFollowTheirValues) {
    AttributeClass& intensity = *Patch(1).GetIntensityAttribute();
    AttributeOptionRecord& options = *intensity.GetOptionRecord();
    options.offset = 5;
    options.profile = Handle(0x0D000008);
    intensity.fixture->CompactOptionRecords();
    // No flag was set by hand: compacting derives these two from the offset and the profile.
    EXPECT_EQ(options.flags, AttributeOptionRecord::hasOffset | AttributeOptionRecord::hasProfile);
    options.offset = 0;
    // This handle counts as no profile. With the offset at 0 too, no flag is left and the record
    // is removed, so the reference to it must not be used from here on.
    options.profile = Handle(0x0D000999);
    intensity.fixture->CompactOptionRecords();
    EXPECT_EQ(intensity.options, nullptr);
    EXPECT_TRUE(intensity.fixture->optionRecords.empty());

    // What overrides the output isn't kept, so neither is the wish to.
    intensity.GetOptionRecord()->flags = AttributeOptionRecord::hasOutputOverride | AttributeOptionRecord::isInverted;
    EXPECT_EQ(ReadBody(WriteBody(*intensity.fixture), *intensity.fixture), "");
    EXPECT_EQ(intensity.GetOptionRecord()->flags, AttributeOptionRecord::isInverted);
}

TEST_F(FixtureTest, HaveNumbersFrom1To1048575) {
    // In turn: number 0, a handle without the mark of a fixture, a number one bit beyond the 20
    // that are allowed, and an empty handle.
    for (const std::uint32_t handle : {0x80000000U, 0x00000005U, 0x80100005U, 0U}) {
        EXPECT_EQ(fixturePool->AllocateFixture(Handle(handle)), nullptr) << handle;
    }
    for (const std::uint32_t number : {7U, 0xFFFFFU, 1U}) Patch(number);
    EXPECT_THAT(Numbers(), ElementsAre(1, 7, 0xFFFFF));
    // GetFixtureAt counts places from 0 in the order of the numbers, not in the order of patching,
    // so 7 is at place 1.
    EXPECT_EQ(fixturePool->GetFixture(7), fixturePool->GetFixtureAt(1));
    // GetFixture takes a plain number. A whole handle is refused rather than cut down to its low
    // bits.
    EXPECT_EQ(fixturePool->GetFixture(0x80000007), nullptr);
    EXPECT_EQ(fixturePool->GetFixtureAt(3), nullptr);
    EXPECT_EQ(fixturePool->GetFixtureAttribute(7, intensityId)->handle, Handle(0x81C00007));
}

TEST_F(FixtureTest, CanBeDeletedAndPatchedAgainInOneTick) {
    const AttributeClass* const neighbour = Patch(6).GetIntensityAttribute();
    Patch(5).AddAttribute(pan);
    fixturePool->Remove(Handle::Fixture(5));
    EXPECT_EQ(fixturePool->GetFixture(5), nullptr);
    EXPECT_THAT(Numbers(), ElementsAre(6));

    // The old fixture 5 hasn't been purged yet. The new one takes over its number and handle, and
    // the purge must clear the old attributes without touching those of the new fixture.
    FixtureClass& fixture = Patch(5);
    fixture.name = "New";
    Purge();
    EXPECT_EQ(fixturePool->GetFixture(5), &fixture);
    EXPECT_EQ(fixture.name, "New");
    EXPECT_EQ(fixture.GetIntensityAttribute()->fixture, &fixture);
    EXPECT_EQ(attributePool->Find(Handle::Attribute(pan, 5)), nullptr);
    EXPECT_EQ(fixturePool->GetFixtureAttribute(6, intensityId), neighbour);

    fixturePool->Remove(Handle::Fixture(5));
    Purge();
    // What is left is the intensity of fixture 6, so the new fixture took its own attributes
    // along.
    EXPECT_EQ(attributePool->size(), 1);
}

TEST_F(FixtureTest, TakeTheirPlacesAndMarksFromTypeAndPatch) {
    AddType();
    for (const std::uint32_t number : {1, 2, 3}) Patch(number).libraryType = number == 2 ? Handle() : movingLight;
    EXPECT_EQ(fixturePool->UpdateFixtureIndices(), 3);
    // The place counts from 0 and includes fixtures without a type, so fixture 3 is at 2.
    EXPECT_EQ(fixturePool->GetFixture(3)->listIndex, 2);
    EXPECT_TRUE(fixturePool->GetFixture(3)->hasPan);
    EXPECT_FALSE(fixturePool->GetFixture(2)->hasPan);
    EXPECT_EQ(fixturePool->GetFixture(3)->AddAttribute(pan)->GetName(), "Pan");
    EXPECT_EQ(fixturePool->GetFixture(2)->GetIntensityAttribute()->GetName(), "Intensity");
}

TEST_F(FixtureTest, NameTheirPartsAndOutputs) {
    AddType();
    FixtureClass& fixture = Patch(1);
    fixture.libraryType = {};
    // The outputs below are written by hand. Were a refresh still due, asking for the patch text
    // could rebuild them and lose these numbers.
    refreshFixtureOutputMaps();  // from here on the patch stays as it is
    fixture.partOutputs = {{{12, 45}, {3}}};
    // Without a type the first part counts as the intensity, and the second gives no text although
    // it has an output.
    EXPECT_EQ(fixture.GetPatchText(PatchPart::Intensity), "12+45");
    EXPECT_EQ(fixture.GetPatchText(PatchPart::Second), "");
    EXPECT_EQ(fixture.GetPartKindText(PatchPart::Intensity), "");

    fixture.libraryType = movingLight;
    // The type has its dimmer in the second part, so the two change places: the intensity shows 3,
    // and what is patched first is shown as the second part.
    EXPECT_EQ(fixture.GetPatchText(PatchPart::Intensity), "3");
    EXPECT_EQ(fixture.GetPatchText(PatchPart::Second), "12+45");
    const std::pair<PatchPart, const char*> kinds[] = {{PatchPart::Intensity, "Int"},
                                                       {PatchPart::Second, "Attr"},
                                                       {PatchPart::Third, "Col"},
                                                       {PatchPart::Fourth, "xxx"}};
    for (const auto& [part, text] : kinds) EXPECT_EQ(fixture.GetPartKindText(part), text);
}
