/*
 * Tests how attribute values become DMX bytes and how bytes become values again. Most tests write
 * a small library as text, patch a fixture of one of its types, set values by name and compare the
 * bytes that its channels send. No tick runs here, so the helpers write the final and the sent
 * values themselves. The last tests go through the whole real library: once to send back what was
 * read, and once with random damage.
 */
#include <gmock/gmock.h>

#include <random>

#include "library/LibraryChoice.h"
#include "library/LibrarySupport.h"
#include "values/ChannelConversion.h"
#include "values/ColorMixing.h"
#include "values/SessionState.h"
#include "values/ShowPools.h"

namespace {
using testing::ElementsAre;
using Bytes = std::vector<int>;

// The tag is a bit above the largest component, 100000, so it can be put on with a plain or and
// leaves the number as it is.
constexpr std::int32_t rgbTag = 0x200000;

// Holds the pools and the helpers that stand between a test and the conversion: patching, setting
// by name, sending a part and building single rows.
struct ConversionTest : testing::Test, ShowPools {
    /// A fixture of a type that the test's library has.
    static FixtureClass& PatchType(int number, std::uint32_t fixtureNumber = 1) {
        FixtureClass& fixture = Patch(fixtureNumber);
        // The type has to be in place before it is applied, since applying it gives the fixture
        // the attributes that the loop below goes through.
        fixture.libraryType = TestLibrary::Type(number).handle;
        fixture.ApplyLibraryType();
        // Nothing evaluates the attributes in these tests, so each starts from its default, as a
        // fixture that nothing drives.
        for (AttributeClass* attribute : fixture.attributes) {
            attribute->finalValue = attribute->sentValue = attribute->defaultValue;
        }
        return fixture;
    }
    static void Set(const FixtureClass& fixture, const char* name, std::int32_t value) {
        for (AttributeClass* attribute : fixture.attributes) {
            // A name that the fixture doesn't have changes nothing and raises no error. A misspelt
            // one shows only in the bytes.
            if (attribute->GetName() == name) attribute->finalValue = attribute->sentValue = value;
        }
    }
    static void SetColor(const FixtureClass& fixture, std::int32_t a, std::int32_t b, std::int32_t c,
                         std::int32_t tag = rgbTag) {
        Set(fixture, "Color A", a | tag);
        Set(fixture, "Color B", b | tag);
        Set(fixture, "Color C", c | tag);
    }
    /// What the fixture sends on the channels of a part.
    static Bytes Send(const FixtureClass& fixture, int part = 1) {
        Bytes bytes;
        // Parts and channels count from 1, but the array of parts from 0. The last channel of the
        // part gives the length of the result.
        const int last = fixture.boundType->partChannels[static_cast<std::size_t>(part - 1)].last;
        for (int channel = 1; channel <= last; ++channel) {
            bytes.push_back(ChannelDmxByte(fixture.FindChannelRows(part, channel), fixture, liveBuffer, 77));
        }
        return bytes;
    }
    /// A row of its own, with the attributes of a fixture's type.
    static LibraryChannel MakeRow(const FixtureClass& fixture, ChannelKind kind, std::vector<std::int32_t> values,
                                  std::array<std::uint32_t, 4> ids, const char* name = "") {
        LibraryChannel row;
        row.kind = kind;
        row.values = std::move(values);
        row.attributeIds = ids;
        row.name = name;
        // Comes after the fields above, because what the row derives can depend on them.
        row.Derive();
        for (std::size_t i = 0; i < ids.size(); ++i) {
            const auto& attributes = fixture.boundType->fixtureAttributes;
            // A place is the index of the attribute in the type's list. An id that the type lacks
            // keeps the place the row was made with, which lets a test build rows for attributes
            // that don't exist.
            const auto place = std::ranges::find(attributes, ids[i]);
            if (place != attributes.end()) row.places[i] = static_cast<std::int16_t>(place - attributes.begin());
        }
        return row;
    }
};
}  // namespace

TEST_F(ConversionTest, DimmersFollowTheirCurve) {
    const TestLibrary library(
        "type 5 Generic Dimmer A\n1 Intensity\n type 6 Generic Dimmer B\n1+2 Intensity\n"
        "type 7 Generic Lamp A\n1 Intensity 20 80\n");
    const FixtureClass& dimmer = PatchType(5);
    const FixtureClass& fine = PatchType(6, 2);
    const FixtureClass& narrow = PatchType(7, 3);
    for (const FixtureClass* fixture : {&dimmer, &fine, &narrow}) Set(*fixture, "Intensity", 50000);
    // Half of 255 is 127.5 and is cut to 127. With two channels half of 65535 gives the word
    // 32767, which is 127 and 255.
    EXPECT_THAT(Send(dimmer), ElementsAre(127));
    EXPECT_THAT(Send(fine), ElementsAre(127, 255));
    // This lamp's range is 20 to 80, so 50 is again the middle. Values outside stop at the ends:
    // 10 sends 0 and 90 sends 255.
    EXPECT_THAT(Send(narrow), ElementsAre(127));
    Set(narrow, "Intensity", 10000);
    EXPECT_THAT(Send(narrow), ElementsAre(0));
    Set(narrow, "Intensity", 90000);
    EXPECT_THAT(Send(narrow), ElementsAre(255));
    // The offset is added before the curve: 50000 + 10000 is 60 %, and 60 % of 255 is 153.
    dimmer.attributes[0]->GetOptionRecord()->offset = 10000;
    EXPECT_THAT(Send(dimmer), ElementsAre(153));
}

TEST_F(ConversionTest, ColorsMixInTheModelThatTheyAreGivenIn) {
    const TestLibrary library(
        "type 5 Generic RGB A\n1 Red\n2 Green\n3 Blue\n"
        "type 6 Generic RGB B\n1 Intensity\n2 Red\n3 Green\n4 Blue\n"
        "type 7 Generic CMY A\n1+2 Cyan\n3+4 Magenta\n5+6 Yellow\n");
    const FixtureClass& dimmed = PatchType(5);
    const FixtureClass& withDimmer = PatchType(6, 2);
    const FixtureClass& subtractive = PatchType(7, 3);
    EXPECT_THAT(Send(dimmed), ElementsAre(0, 0, 0)) << "dark until its intensity comes up";
    for (const FixtureClass* fixture : {&dimmed, &withDimmer, &subtractive}) {
        Set(*fixture, "Intensity", 50000);
        SetColor(*fixture, 100000, 50000, 0);
    }
    // Without a dimmer channel the intensity goes into the colours: red is half of 255, green half
    // of that, 63.75, cut to 63. The type with a dimmer sends the 127 there and leaves the colours
    // whole.
    EXPECT_THAT(Send(dimmed), ElementsAre(127, 63, 0));
    EXPECT_THAT(Send(withDimmer), ElementsAre(127, 255, 127, 0));
    // Flags cannot dim, so the intensity of 50 % stays out: full red means no cyan at all, and no
    // blue means all of the yellow.
    EXPECT_THAT(Send(subtractive), ElementsAre(0, 0, 127, 128, 255, 255));
    int before = 65535;
    // Green falls in small steps, so magenta rises and the word turned round may only fall. If the
    // coarse byte changed a step before or after the fine one, the word would jump back by up to
    // 256.
    for (int level = 100000; level >= 0; level -= 7) {
        Set(subtractive, "Color B", level | rgbTag);
        const Bytes sent = Send(subtractive);
        const int word = 65535 - (sent[2] << 8 | sent[3]);
        EXPECT_LE(word, before) << "both bytes change in the same moment, at " << level;
        before = word;
    }
    // The same colour given as cyan, magenta and yellow: 0, 50000 and 100000 are full red, half
    // green and no blue.
    SetColor(withDimmer, 0, 50000, 100000, 0x100000);
    EXPECT_THAT(Send(withDimmer), ElementsAre(127, 255, 127, 0));
    // Here the first component is a hue. A third of the circle at full saturation and brightness
    // is pure green.
    SetColor(withDimmer, 33333, 100000, 100000, 0x500000);
    EXPECT_THAT(Send(withDimmer), ElementsAre(127, 0, 255, 0)) << "a hue of 120 degrees";
}

TEST_F(ConversionTest, TheConsoleMixesWhiteAndAmberIn) {
    const TestLibrary library("type 5 Generic RGBAW A\n1 Red\n2 Green\n3 Blue\n4 Amber\n5 White\n");
    const FixtureClass& fixture = PatchType(5);
    Set(fixture, "Intensity", 100000);
    SetColor(fixture, 100000, 100000, 100000);
    EXPECT_THAT(Send(fixture), ElementsAre(255, 255, 255, 0, 0)) << "each emitter on its own";
    // With this mix white no longer comes from red, green and blue alone. Amber and white are
    // full, and red and blue step back to 163 and 58 to keep the colour.
    Set(fixture, "Emitter Mix", 0x7D000000 + 423000);
    Set(fixture, "Color Temp", 3200000);
    EXPECT_THAT(Send(fixture), ElementsAre(163, 255, 58, 255, 255)) << "white, from all of them";
    // Pure red has no part that amber or white could take over, so both stay at 0 although the mix
    // is still on.
    SetColor(fixture, 100000, 0, 0);
    EXPECT_THAT(Send(fixture), ElementsAre(255, 0, 0, 0, 0));
    Set(fixture, "Intensity", 0);
    EXPECT_THAT(Send(fixture), ElementsAre(0, 0, 0, 0, 0));
}

TEST_F(ConversionTest, PositionsTurnWithTheLamp) {
    const TestLibrary library("type 5 Generic Spot A\n1+2 Pan -270 270\n3 Tilt -135 135\n");
    FixtureClass& fixture = PatchType(5);
    // Pan 0 lies in the middle of -270 to 270, which is the word 32767, sent as 127 and 255.
    EXPECT_THAT(Send(fixture), ElementsAre(127, 255, 127)) << "the middle";
    Set(fixture, "Pan", 270000);
    Set(fixture, "Tilt", -135000);
    EXPECT_THAT(Send(fixture), ElementsAre(255, 255, 0));
    fixture.panTiltFlags = FixtureData::invertPan;
    EXPECT_THAT(Send(fixture), ElementsAre(0, 0, 0));
    fixture.panTiltFlags = FixtureData::swapPanTilt;
    // The pan channel shows the tilt of -135 within its own range: 135 of 540 degrees is a
    // quarter, the word 16383, so 63 and 255. The tilt channel gets 270 degrees, more than it
    // reaches, and stops at 255.
    EXPECT_THAT(Send(fixture), ElementsAre(63, 255, 255)) << "pan shows the tilt and the other way round";
    fixture.panTiltFlags = 0;
    // Inverting can also be set on a single attribute. Tilt at its lower end now sends 255, and
    // pan is not affected.
    fixture.GetAttribute(tiltId)->GetOptionRecord()->flags = AttributeOptionRecord::isInverted;
    EXPECT_THAT(Send(fixture), ElementsAre(255, 255, 255));
}

TEST_F(ConversionTest, AModeDecidesWhatAWheelDoes) {
    const TestLibrary library(
        "type 5 Generic Spot A\n1 Gobo\nat 0-9 Open\nat 10-19 Dots\nat 20-29 Star\nat 128-255 \"Gobo Spin\" -100 100\n"
        "2 \"Gobo Index\"\nat 0-127 0 360\nat 128-255 \"Gobo Rotate\" -100 100\n");
    const FixtureClass& fixture = PatchType(5);
    EXPECT_THAT(Send(fixture), ElementsAre(0, 0));
    // Slots count in thousands: 3000 is the third, Star, and the first byte of its range, 20, is
    // sent. The angle of 180 degrees is half of 0 to 127, cut to 63.
    Set(fixture, "Gobo", 3000);
    Set(fixture, "Gobo Index", 180000);
    EXPECT_THAT(Send(fixture), ElementsAre(20, 63));
    Set(fixture, "Gobo Rotate", 100000);
    EXPECT_THAT(Send(fixture), ElementsAre(20, 63)) << "it holds its angle";
    // Both channels have two uses and the mode picks between them. This mode turns to Gobo Rotate,
    // whose 100000 was set before without effect and now gives 255.
    Set(fixture, "Gobo Mode", 0x7D000000 + 2000);
    EXPECT_THAT(Send(fixture), ElementsAre(20, 255));
    Set(fixture, "Gobo Mode", 0x7D000000 + 3000);
    // In this mode the wheel itself spins. Gobo Spin is at 0, the middle of 128 to 255, which is
    // 191, and the second channel shows the angle again.
    EXPECT_THAT(Send(fixture), ElementsAre(191, 63));
}

TEST_F(ConversionTest, RowsOfEveryKindFollowTheirFormula) {
    const TestLibrary library("type 5 Generic CXI A\n1 Pan\n2 Tilt\n3 Cyan\n4 Magenta\n5 Yellow\n");
    const FixtureClass& fixture = PatchType(5);
    Set(fixture, "Intensity", 40000);
    Set(fixture, "Pan", 100000);
    // Both curves run from 0 at 0 to the top at 100000. Results count in thousandths, so 255000 is
    // the byte 255 and 65535000 the largest word.
    const std::vector<std::int32_t> byteCurve = {1000, 0, 0, 100000, 255000};
    const std::vector<std::int32_t> wordCurve = {1000, 0, 0, 100000, 65535000};
    const auto byteOf = [&](ChannelKind kind, const std::vector<std::int32_t>& values,
                            std::array<std::uint32_t, 4> ids = {panId}, const char* name = "") {
        const auto byte = ComputeChannelByte(MakeRow(fixture, kind, values, ids, name), fixture, liveBuffer);
        // Turns a missing byte into -1, which no real byte can be, so that both outcomes fit one
        // comparison.
        return byte ? int(*byte) : -1;
    };
    EXPECT_EQ(byteOf(ChannelKind::Fixed, {1000, 42000, 0, 0, 0}), 42);
    EXPECT_EQ(byteOf(ChannelKind::Fixed, {1000, 42000}), -1) << "too few values";
    EXPECT_EQ(byteOf(ChannelKind::Byte, byteCurve), 255);
    EXPECT_EQ(byteOf(ChannelKind::Byte, byteCurve, {99}), -1) << "the fixture has no such attribute";
    // Pan is full and the intensity 40 %: 40 % of 255 is 102, and the inverse kind gives the other
    // 60 %, 153. As words they are 26214 and 39321, whose coarse and fine halves are the same 102
    // and 153.
    EXPECT_EQ(byteOf(ChannelKind::DimmedByte, byteCurve), 102);
    EXPECT_EQ(byteOf(ChannelKind::InverseDimmedByte, byteCurve), 153);
    EXPECT_EQ(byteOf(ChannelKind::DimmedCoarse, wordCurve), 102);
    EXPECT_EQ(byteOf(ChannelKind::InverseDimmedFine, wordCurve), 153);
    EXPECT_EQ(byteOf(static_cast<ChannelKind>(14), byteCurve), -1);

    // The two ends of a blade, which its angle moves apart.
    Set(fixture, "Pan", 39215);
    Set(fixture, "Tilt", 0);
    const std::array<std::uint32_t, 4> blade = {panId, tiltId};
    // At an angle of 0 the end stands where the position puts it: 39215 is just below 100 of 255,
    // cut to 99.
    EXPECT_EQ(byteOf(ChannelKind::AngledPosition, {1000, 2000, 0, 100000, 1000}, blade), 99);
    Set(fixture, "Tilt", 45000);
    // At 45 degrees the two ends move apart by the same distance, up to 112 and down to 87. The
    // sign of the second value gives the direction. At 90 degrees there is no byte at all.
    EXPECT_EQ(byteOf(ChannelKind::AngledPosition, {1000, 2000, 0, 100000, 100}, blade), 112);
    EXPECT_EQ(byteOf(ChannelKind::AngledPosition, {1000, -2000, 0, 100000, 100}, blade), 87);
    Set(fixture, "Tilt", 90000);
    EXPECT_EQ(byteOf(ChannelKind::AngledPosition, {1000, 2000, 0, 100000, 100}, blade), -1);

    SetColor(fixture, 20000, 50000, 30000, 0x100000);
    const std::array<std::uint32_t, 4> colors = {colorModelId, 11, 12, 13};
    // Same colour, same curve: here the name of the row picks what is sent. The byte 127 is half
    // of the range and 51 a fifth. A name that it doesn't know gives no byte.
    EXPECT_EQ(byteOf(ChannelKind::ColorChanger, byteCurve, colors, "Color 1"), 160);
    EXPECT_EQ(byteOf(ChannelKind::ColorChanger, byteCurve, colors, "Color 2"), 127);
    EXPECT_EQ(byteOf(ChannelKind::ColorChanger, byteCurve, colors, "Intensity"), 51);
    EXPECT_EQ(byteOf(ChannelKind::ColorChanger, byteCurve, colors, "Fan"), -1);
}

TEST_F(ConversionTest, DmxBecomesValuesAgain) {
    const TestLibrary library(
        "type 5 Generic Spot A\n1+2 Pan -270 270\n3 Red\n4 Green\n5 Blue\n6 Gobo\nat 0-9 Open\nat 10-19 Dots\n"
        "at 128-255 \"Gobo Spin\" -100 100\n7+8 \"Gobo Index\"\nat 0-32767 0 360\n"
        "at 32768-65535 \"Gobo Rotate\" -100 100\n");
    const LibraryFixtureClass& type = TestLibrary::Type(5);
    // Collects the decoded values by attribute id, so that a test compares the whole result and
    // notices surplus values too. A channel of -1 is one whose byte is not known.
    const auto decode = [&](std::vector<int> dmx, int part = 1) {
        std::map<std::uint32_t, std::int32_t> values;
        ConvertDmxToAttributeValues(type, Handle::Fixture(1), dmx, part).ForEachValue([&](auto handle, auto payload) {
            values[Handle(handle).attributeId()] = static_cast<std::int32_t>(payload[0]);
        });
        return values;
    };
    using Values = std::map<std::uint32_t, std::int32_t>;
    // The word 0x8040 is 32832, and 32832 / 65535 of 540 degrees is 270.531. Less the 270 below
    // the middle that leaves 531 thousandths.
    EXPECT_EQ(decode({0x80, 0x40}), (Values{{panId, 531}}));
    EXPECT_EQ(decode({255, -1}), (Values{{panId, 267898}})) << "the fine byte is not known";
    // Red, green and blue come back with the tag of their model, also where the number is 0. The
    // byte 128 is 50196 of 100000.
    EXPECT_EQ(decode({-1, -1, 255, 0, 128}), (Values{{11, 100000 | rgbTag}, {12, rgbTag}, {13, 50196 | rgbTag}}));
    // A byte in the range of a slot gives two values: the slot, here Dots as 2000, and the mode
    // that makes the channel mean that.
    EXPECT_EQ(decode({-1, -1, -1, -1, -1, 15}), (Values{{3, 0x7D000000 + 1000}, {4, 2000}}));
    EXPECT_EQ(decode({-1, -1, -1, -1, -1, 255}), (Values{{3, 0x7D000000 + 3000}, {5, 100000}}));
    EXPECT_EQ(decode({-1, -1, -1, -1, -1, 15, 64, 0}), (Values{{3, 0x7D000000 + 1000}, {4, 2000}, {7, 180005}}));
    // The second wheel channel is in its rotating range, so the mode becomes that of Gobo Rotate,
    // while the slot read from the first channel stays.
    EXPECT_EQ(decode({-1, -1, -1, -1, -1, 15, 255, 255}), (Values{{3, 0x7D000000 + 2000}, {4, 2000}, {8, 100000}}));
    // Both channels would set the mode. Spinning prevails, and the angle is still reported: 255 of
    // 32767 of a circle is 2.801 degrees.
    EXPECT_EQ(decode({-1, -1, -1, -1, -1, 255, 0, 255}), (Values{{3, 0x7D000000 + 3000}, {5, 100000}, {7, 2801}}));
    EXPECT_EQ(decode({255}, 2), (Values{})) << "the lamp's dimmer is in no other part";
}

/// Its value has fewer steps than the channel, so that it can't tell each of them.
TEST_F(ConversionTest, A16BitZoomSendsNoLessThanItReads) {
    const TestLibrary library("type 5 Generic Spot A\n1+2 Zoom 5 60\n");
    const FixtureClass& fixture = PatchType(5);
    // The zoom has 55000 steps for 65536 words, so the way back can't be exact: it may be one too
    // high but not too low. Steps of 257 take both bytes through the same values, from 0 to 255.
    for (int word = 0; word <= 65535; word += 257) {
        ConvertDmxToAttributeValues(TestLibrary::Type(5), fixture.handle, std::vector{word >> 8, word & 255}, 1)
            .ForEachValue([&](auto, auto payload) { Set(fixture, "Zoom", static_cast<std::int32_t>(payload[0])); });
        const Bytes sent = Send(fixture);
        EXPECT_THAT((sent[0] << 8 | sent[1]) - word, testing::AnyOf(0, 1)) << word;
    }
}

TEST_F(ConversionTest, EveryTypeOfTheLibrarySendsWhatItReads) {
    openFixtureLibrary(FindFixtureLibrary({}));
    int types = 0;
    libraryFixturePool->ForEach([&](const LibraryFixtureClass& type) {
        ++types;
        if (type.model == "Switch") return;  // it knows only on and off
        SCOPED_TRACE(type.model.toStdString() + " " + type.modeName.toStdString());
        // The serial number of the type serves as its number here, and each type in turn is
        // patched to fixture 1.
        const FixtureClass& fixture = PatchType(static_cast<int>(type.handle.serial()));
        const auto decode = [&](std::size_t channel, int byte, int part) {
            // One channel at a time is known and the rest are -1, so the values can come only from
            // the byte under test.
            std::vector<int> dmx(512, -1);
            dmx[channel] = byte;
            return ConvertDmxToAttributeValues(type, fixture.handle, dmx, part);
        };
        for (int part = 1; part <= LibraryFixtureClass::partCount; ++part) {
            const std::size_t channels = Send(fixture, part).size();
            for (std::size_t i = 0; i < channels; ++i) {
                for (int byte = 0; byte <= 255; byte += 5) {
                    const RowTableClass values = decode(i, byte, part);
                    if (values.IsEmpty()) continue;  // the fine half of a pair, or a byte that means nothing
                    // Comes before the decoded values: colours of a type without a dimmer would be
                    // dark otherwise, while a dimmer channel still overwrites it with what was
                    // read.
                    Set(fixture, "Intensity", 100000);
                    values.ForEachValue([&](auto handle, auto payload) {
                        AttributeClass& attribute = *attributePool->Find(Handle(handle));
                        attribute.finalValue = attribute.sentValue = static_cast<std::int32_t>(payload[0]);
                    });
                    const int sent = Send(fixture, part)[i];
                    // Many bytes mean the same, so another byte will do if it reads back as the
                    // same values. In a slot from 20 to 29 a 25 is read, but 20 is sent.
                    EXPECT_TRUE(sent == byte || decode(i, sent, part) == values)
                        << "channel " << i + 1 << " sends " << sent << " for " << byte;
                }
            }
        }
    });
    // Without this the test would also pass on a library with no types in it.
    EXPECT_GT(types, 40);
    // The library is shared by the whole program, so it goes here and later tests don't find it.
    fixtureLibrary.reset();
}

TEST_F(ConversionTest, DamagedLibrariesDoNoHarm) {
    const QByteArray sound = FindFixtureLibrary({});
    // The seed is fixed, so each run damages the same bytes and a failure can be repeated.
    std::minstd_rand random(1);
    for (int round = 0; round < 40; ++round) {
        // Every fourth round also cuts the data off at a random place. After that six random bytes
        // are overwritten in all rounds, and the sound copy stays as it is for the next one.
        QByteArray damaged = sound.left(round % 4 == 0 ? random() % sound.size() : sound.size());
        for (int i = 0; i < 6; ++i) damaged[random() % damaged.size()] = static_cast<char>(random());
        openFixtureLibrary(damaged);
        FixtureClass& fixture = Patch(1);
        libraryFixturePool->ForEach([&](const LibraryFixtureClass& type) {
            fixture.libraryType = type.handle;
            fixture.ApplyLibraryType();
            for (AttributeClass* attribute : fixture.attributes) {
                attribute->sentValue = attribute->defaultValue;
                // Not each attribute needs an entry in the library. Where there is one, its text
                // is made for a random value, which may lie far outside the range.
                if (const LibraryTypeAttribute* const entry = attribute->GetLibraryDefinition()) {
                    entry->ValueText(static_cast<std::int32_t>(random()), nullptr, true, true);
                }
            }
            // Goes through the rows directly, not by channel, so that rows no channel would lead
            // to are computed as well. The results are thrown away: the test passes when nothing
            // crashes.
            for (const LibraryChannel& row : type.channels) ComputeChannelByte(row, fixture, liveBuffer);
            ConvertDmxToAttributeValues(type, fixture.handle, std::vector(30, static_cast<int>(random() % 256)), 0);
        });
    }
    fixtureLibrary.reset();
}
