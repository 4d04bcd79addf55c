/*
 * Checks what a fixture type works out for itself while it is read. Each test fills a plain
 * LibraryFixtureClass by hand, with MakeAttribute and MakeRow for its parts, and passes it to
 * ReadType, which writes it to a stream and reads that into itself. The expectations look at the
 * copy: value modes, order of encoders, partner channels, an added dimmer and the kind of
 * emitters. The source can be changed and read again, as each ReadType is a new object.
 */
#include <gmock/gmock.h>

#include "core/EngineState.h"
#include "library/LibrarySupport.h"
#include "records/ShowFileStream.h"

namespace {
using testing::ElementsAre;

/// A type as the console has it that reads this one from a library.
struct ReadType : LibraryFixtureClass {
    explicit ReadType(LibraryFixtureClass& source) {
        ShowFileStream written;
        source.Write(written);
        ShowFileStream stream(written.written());
        Read(stream, 0, nullptr);
        // Fails if Read leaves over a part of what Write has put out, so the two must change
        // together. A constructor can't use ASSERT, hence EXPECT.
        EXPECT_TRUE(stream.AtEnd());
    }
};

LibraryTypeAttribute MakeAttribute(std::uint32_t id, const char* name, std::vector<LibraryValueRange> ranges = {}) {
    LibraryTypeAttribute attribute;
    attribute.id = id;
    attribute.name = name;
    attribute.ranges = std::move(ranges);
    return attribute;
}

// The values are the same for each row, so that the tests differ only in place, kind and
// attribute.
LibraryChannel MakeRow(int part, int channel, ChannelKind kind, std::uint32_t id, int row = 1) {
    LibraryChannel made;
    made.part = part;
    made.channel = channel;
    made.row = row;
    made.kind = kind;
    made.attributeIds = {id};
    made.values = {1000, 0, 10000, 100000, 200000};
    return made;
}
}  // namespace

TEST(LibraryFixture, DrawsFromItsAttributesWhatTheyMean) {
    LibraryFixtureClass source;
    source.attributes[zoomId] = MakeAttribute(zoomId, "Zoom", {{"", false, 50000, 10000, -1000, -100}});
    // 0x7D0003E8 is the base 0x7D000000 plus 1000. The home value set next is the bare base, which
    // lies outside this range of a single mode.
    source.attributes[30] = MakeAttribute(30, "Lamp", {{"", false, 0x7D0003E8, 0x7D0003E8, 0, 0}});
    source.attributes[30].homeValue = 0x7D000000;
    source.attributes[30].modeIds = {0x7D0007D0};
    source.attributes[280] = MakeAttribute(280, "Color Wheel 2");
    source.attributes[12] = MakeAttribute(12, "Color B", {{"", false, 0x200000, 0x2186A0, 0, 0}});
    const ReadType type(source);
    // Stored as -1000; the sign is gone after reading.
    EXPECT_EQ(type.FindAttribute(zoomId)->ranges[0].number1, 1000);
    // The range runs down from 50000 to 10000, and the smaller end counts as the least.
    EXPECT_EQ(type.FindAttribute(zoomId)->minValue, 10000);
    EXPECT_EQ(type.FindAttribute(30)->mode, ValueMode::Switch);
    // The home moved to the one mode that the range has, and without the base.
    EXPECT_EQ(type.FindAttribute(30)->homeValue, 1000);
    // The mode of the range is added behind the one that was stored.
    EXPECT_THAT(type.FindAttribute(30)->modeIds, ElementsAre(0x7D0007D0, 0x7D0003E8));
    EXPECT_EQ(type.FindAttribute(280)->mode, ValueMode::Wheel);
    ASSERT_NE(type.FindAttribute(alphaId), nullptr) << "what mixes colour has an Alpha";
    // 0x2186A0 less 0x200000 is 100000, in thousandths 100.
    EXPECT_EQ(type.GetAttributeRange(12)->greatest, 100);
    EXPECT_EQ(type.GetAttributeRange(zoomId)->least, 10);
    // The source lists no intensity and still gets its range, while Pan, which is missing as well,
    // has none.
    EXPECT_EQ(type.GetAttributeRange(intensityId)->greatest, 100);
    EXPECT_FALSE(type.GetAttributeRange(panId));
}

TEST(LibraryFixture, PutsEncodersWhereTheHandFindsThem) {
    // Each case has the stored order and the one after reading. Zeros keep their places, the
    // repeated pair changes only in its first half, and the last case stays as it was.
    constexpr std::array<std::uint32_t, 4> cases[][2] = {
        {{9, 22, 29, 0}, {29, 22, 9, 0}},
        {{15, 16, 15, 16}, {16, 15, 15, 16}},
        {{3, 4, 7, 8}, {3, 4, 8, 7}},
        {{1, 2, 51, 0}, {1, 2, 51, 0}},
    };
    for (const auto& [stored, shown] : cases) {
        LibraryFixtureClass source;
        LibraryEncoderPage& page = source.encoderPages[0];
        page.family = beamFamily;
        page.page = 3;
        page.attributeIds = stored;
        const ReadType type(source);
        ASSERT_EQ(type.encoderPages.size(), 1U);
        EXPECT_EQ(type.encoderPages.begin()->second.attributeIds, shown);
        // The one page has number 3 and the count is 3, so the highest page number counts and not
        // how many pages there are.
        EXPECT_THAT(type.pageCounts, ElementsAre(0, 0, 0, 3, 0));
    }
}

TEST(LibraryFixture, FindsTheChannelsThatBelongTogether) {
    LibraryFixtureClass source;
    // Out of order on purpose: the fine row comes before its coarse one, two rows share channel 3
    // of part 1, and the last row has a channel far beyond any real one.
    source.channels = {MakeRow(1, 4, ChannelKind::Fine, panId),      MakeRow(1, 3, ChannelKind::Coarse, panId),
                       MakeRow(3, 1, ChannelKind::Fine, panId),      MakeRow(1, 3, ChannelKind::Byte, tiltId),
                       MakeRow(1, 5, ChannelKind::ColorChanger, 11), MakeRow(0, 1, ChannelKind::Byte, 11),
                       MakeRow(1, 1 << 30, ChannelKind::Byte, 11)};
    const ReadType type(source);
    const LibraryChannel* const coarse = type.FindChannel(1, 3);
    EXPECT_EQ(coarse->kind, ChannelKind::Coarse) << "the first row of a place counts";
    // A partner is given as a channel number and not as an index into the rows.
    EXPECT_EQ(coarse->partner, 4);
    EXPECT_EQ(type.FindChannel(1, 4)->partner, 3);
    EXPECT_EQ(type.FindChannel(3, 1)->partner, nowhere) << "another part";
    EXPECT_EQ(type.FindChannel(1, 5)->dmxHigh, 0);
    EXPECT_EQ(type.FindChannel(1, 9), nullptr);
    EXPECT_TRUE(type.hasPan);
    EXPECT_TRUE(type.hasColorMix);
    // Part 1 has index 0. Its span is 3 to 5, so the row at channel 1 << 30 doesn't stretch it.
    EXPECT_EQ(type.partChannels[0].first, 3);
    EXPECT_EQ(type.partChannels[0].last, 5);
}

TEST(LibraryFixture, StandsOnADimmerUnlessItDimsItself) {
    LibraryFixtureClass source;
    source.channels = {MakeRow(1, 1, ChannelKind::Byte, 46)};
    const ReadType scroller(source);
    // The source has only part 1 and no intensity, so reading adds part 2 with a channel for it.
    // That becomes the main part, index 1.
    ASSERT_NE(scroller.FindChannel(2, 1), nullptr);
    EXPECT_EQ(scroller.FindChannel(2, 1)->name, "Intensity");
    EXPECT_TRUE(scroller.hasIntensity);
    EXPECT_EQ(scroller.GetMainPartIndex(), 1);
    source.dimsItself = true;
    const ReadType lamp(source);
    EXPECT_EQ(lamp.FindChannel(2, 1), nullptr);
    EXPECT_EQ(lamp.GetMainPartIndex(), 0);
    source.dimsItself = false;
    // An intensity in part 3 is enough; no part is added then.
    source.channels.push_back(MakeRow(3, 1, ChannelKind::Byte, intensityId));
    EXPECT_EQ(ReadType(source).FindChannel(2, 1), nullptr) << "it has one in another part";
}

TEST(LibraryFixture, KnowsWhatItsEmittersAreMade) {
    // Attributes 39 and 40 decide the kind, unless the model's name does: amber alone gives 1 for
    // a "Par" but 3 for another model. White and amber together have no kind on a "Par", hence -1.
    constexpr struct {
        const char* model;
        bool hasWhite, hasAmber;
        int kind;
    } cases[] = {{"Par", false, false, 0}, {"Par", false, true, 1}, {"Par", true, false, 2},
                 {"Par", true, true, -1},  {"VLX", false, true, 3}, {"PL1", true, true, 5}};
    for (const auto& [model, hasWhite, hasAmber, kind] : cases) {
        LibraryFixtureClass source;
        source.model = model;
        if (hasWhite) source.attributes[39] = MakeAttribute(39, "White");
        if (hasAmber) source.attributes[40] = MakeAttribute(40, "Amber");
        EXPECT_EQ(ReadType(source).emitterKind, kind) << model;
    }
}
