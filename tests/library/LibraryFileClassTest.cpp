/*
 * Checks which library file the console chooses and how it reads the tables inside.
 * LibraryChoiceTest turns the search towards a temporary tree, MakeLibrary supplies small files of
 * a wanted version for it, and Find() reads back the version of the file that won. The later tests
 * read bytes made by hand or open a library and look up types and gels. They share globals such as
 * HOME, applicationDir, britishSpelling and the library pools, so each test puts back what it
 * changed.
 */
#include <gmock/gmock.h>

#include "core/EngineState.h"
#include "library/LibraryChoice.h"
#include "library/LibrarySupport.h"
#include "records/ShowFileStream.h"

namespace {
using testing::ElementsAre;

/// A library that holds nothing but its version.
QByteArray MakeLibrary(LibraryVersion version) {
    LibraryFileClass library;
    library.version = version;
    ShowFileStream stream;
    library.WriteRecord(stream);
    return stream.written();
}

/// Sets the places where the console looks for libraries to folders of the test's own.
struct LibraryChoiceTest : testing::Test {
    // The members are initialised before this body runs, so home already holds the old HOME when
    // it is replaced here.
    LibraryChoiceTest() {
        for (const char* name : {"program", "show", "home"}) QDir().mkpath(folder.path(name));
        applicationDir = folder.path("program");
        qputenv("HOME", folder.path("home").toLocal8Bit());
        productMode = true;
    }
    ~LibraryChoiceTest() override {
        productMode = false;
        applicationDir.clear();
        qputenv("HOME", home);
    }
    // Null means no show folder at all, which is an empty list and not an empty path.
    LibraryVersion Find(const char* showFolder = "show") {
        LibraryFileClass library;
        ShowFileStream stream(
            FindFixtureLibrary(showFolder == nullptr ? QStringList() : QStringList{folder.path(showFolder)}));
        // Read starts behind the head of the record, so the tag, one word and the handle have to
        // be taken off first; otherwise the fields would be read from the wrong places.
        stream.ReadTag();
        std::int32_t word = 0;
        stream(word, library.handle);
        library.Read(stream, 0, nullptr);
        return library.version;
    }
    TestFolder folder;
    const QByteArray home = qgetenv("HOME");
};
}  // namespace

TEST_F(LibraryChoiceTest, TakesTheNewestLibrary) {
    const auto build = [&] { return Find().build; };
    // Taken while the folders are still empty, as the measure for what follows.
    const LibraryVersion builtIn = Find();
    // Makes 9.200.7 below the older one: the major number decides before the higher minor.
    EXPECT_GE(builtIn.major, 10);

    WriteWholeFile(folder.path("show/Older.tfl"), MakeLibrary({9, 200, 7}));
    EXPECT_EQ(build(), builtIn.build);
    // The zero bytes behind the end must not keep the file from being chosen.
    WriteWholeFile(folder.path("home/Newer.tfl"), MakeLibrary({11, 2, 507}) + QByteArray(9, '\0'));  // padded
    EXPECT_EQ(build(), 507);
    // A compressed file competes like a plain one. Major and minor are equal here, so build 600
    // beats 507.
    WriteWholeFile(folder.path("show/Newest.tfl"), CompressShowFile(MakeLibrary({11, 2, 600})));
    EXPECT_EQ(build(), 600);
    // Without the show folder, the file in the home folder is the newest again.
    EXPECT_EQ(Find(nullptr).build, 507) << "a new show has no folder";

    // What only looks newer.
    WriteWholeFile(folder.path("program/Fixtures.tfl"), CompressShowFile(MakeLibrary({12, 0, 1})).chopped(9));
    // Like the compressed file before it, this one claims version 12 but lacks its last nine
    // bytes.
    WriteWholeFile(folder.path("program/Plain.tfl"), MakeLibrary({12, 0, 2}).chopped(9));
    // Has the right first four bytes and nothing sensible after them.
    WriteWholeFile(folder.path("program/Show.tfl"), "!KRD" + QByteArray(40, '\x7F'));
    // As plain numbers 11.256 is above 11.2, yet the file must lose: 256 doesn't fit in one byte,
    // nor 70000 in two.
    WriteWholeFile(folder.path("program/Wrapped.tfl"), MakeLibrary({11, 256, 70000}));
    EXPECT_EQ(build(), 600);
}

TEST(FixtureLibrary, ReadsTablesAsFilesHaveThem) {
    // A reserved block of 3 bytes, one that claims more than there can be, and two makers of one number.
    const QByteArray text = QByteArray::fromHex("0100") + "A" + QByteArray(6, '\0');
    // Numbers have their lowest byte first, so fb010000 is 0x1FB, the build 507 checked below. A
    // text follows its length in two bytes, as 0500 before "Color".
    const QByteArray header = QByteArray::fromHex(
                                  "21 4b 52 44 00000000 0f200001 0a000000 02000000 fb010000 00000000 03000000 aabbcc"
                                  "02000000") +
                              text + QByteArray::fromHex("07000000 10270000") + QByteArray::fromHex("0100") + "B" +
                              QByteArray(6, '\0') + QByteArray::fromHex("07000000 00000000") +
                              // An attribute whose unit is in degrees.
                              QByteArray::fromHex("01000000 0500") + "Color" +
                              QByteArray::fromHex("01000000 01000000 0700") + "DEGREES" +
                              QByteArray::fromHex("02000000 00000000 00000000 00000000 00000000") +
                              QByteArray::fromHex("ffffffff 00000000 00000000 00000000") + "!KRD";
    libraryFixturePool = std::make_unique<MapLibraryFixturesClass>();
    LibraryFileClass library;
    // Matters only during the reading: it is off again before the lookups, and the name is still
    // "Colour".
    britishSpelling = true;
    library.ReadContents(header);
    britishSpelling = false;
    libraryFixturePool.reset();
    EXPECT_EQ(library.version.build, 507);
    // Both makers have number 7; the first one stays and the second is dropped.
    ASSERT_EQ(library.manufacturers.size(), 1U);
    EXPECT_EQ(library.FindManufacturer(7)->name, "A");
    ASSERT_NE(library.FindAttributeDefinition(0x701), nullptr);
    EXPECT_EQ(library.FindAttributeDefinition(1)->name, "Colour");
    EXPECT_EQ(library.FindAttributeDefinition(1)->unit, "°");
    EXPECT_EQ(library.FindAttributeDefinition(alphaId)->name, "Alpha") << "every library has it";
}

TEST(FixtureLibrary, HasTheDimmerOfNewShows) {
    openFixtureLibrary(FindFixtureLibrary({}));
    // Type() dereferences what the pool finds, so the library has to be open by now.
    const LibraryFixtureClass& dimmer = TestLibrary::Type(0x5B6);
    EXPECT_EQ(dimmer.channelCount, 1);
    ASSERT_EQ(dimmer.channels.size(), 1U);
    EXPECT_THAT(dimmer.channels[0].values, ElementsAre(1000, 0, 0, 100000, 255000));
    EXPECT_EQ(dimmer.GetPartIndex(PatchPart::Intensity), 0);
    // Names are found whatever their case. An empty maker or mode leaves the choice open, while an
    // unknown maker finds nothing.
    const LibraryFixtureClass* const rgb = libraryFixturePool->FindByNames("generic", "led rgb", "8 BIT");
    ASSERT_NE(rgb, nullptr);
    EXPECT_EQ(libraryFixturePool->FindByNames("", "LED RGB", ""), rgb) << "the plain mode is the last one";
    EXPECT_EQ(libraryFixturePool->FindByNames("Nobody", "LED RGB", ""), nullptr);
    fixtureLibrary.reset();
    libraryFixturePool.reset();
}

TEST(FixtureLibrary, FindsGelsByTheirNames) {
    // Adds no types; the gels come with the built-in words, and the entry found below is used
    // while this object lives.
    const TestLibrary library("");
    const GelEntry* const gel = FindGel("l106");
    ASSERT_NE(gel, nullptr);
    EXPECT_EQ(gel->name, "Primary Red");
    EXPECT_EQ(gel->colour, qRgb(0xD7, 0, 0));
    EXPECT_EQ(gel->number, 2106);
    // The number sits in the low bits, 80 being 0x50, and the maker's letter leads to the same
    // code as the full name.
    EXPECT_EQ(GelCodeFromText("R80"), 0x01000050U);
    EXPECT_EQ(GelCodeFromMakerAndCode("Roscolene", "80"), 0x01000050U);
    // Zero says that there is no such code: an unknown letter, a missing number, a number with a
    // letter or sign in it, or one that is too large.
    for (const char* text : {"X80", "R", "Rx1", "G100001", "R+8", ""}) EXPECT_EQ(GelCodeFromText(text), 0U) << text;
}
