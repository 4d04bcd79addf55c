/*
 * Lays down a show header byte by byte and holds ShowHeaderClass to it in both directions. One
 * builder makes the bytes, with or without the variables and with a chosen version, and one helper
 * reads them through a stream and checks that an accepted header was read to its end. The tests
 * then compare single fields, write the header back, cut it short, change its version and file
 * name, and zero values that the reader has to fill in. The last test needs no file and looks at
 * the place that new settings name.
 */
#include <gtest/gtest.h>

#include <QTimeZone>

#include "Support.h"
#include "core/EngineState.h"
#include "records/ShowFileStream.h"
#include "show/ShowFiles.h"
#include "show/ShowHeaderClass.h"

namespace {
/// A header record as the file format lays it down, with a different value in every field. Without the variables it is
/// that of an older program.
QByteArray HeaderAsLaidDown(bool hasVariables = true, std::array<int, 3> version = {1, 2003, 1}) {
    ByteWriter file;
    const auto numbers = [&](std::initializer_list<std::int32_t> list) {
        for (const std::int32_t value : list) file.Little(value);
    };
    // The length stands before the text in 16 bits and counts bytes, so "Bob" becomes 03 00 and
    // three letters, and an empty text is just two zero bytes.
    const auto text = [&](QByteArray bytes) {
        file.Little(static_cast<std::uint16_t>(bytes.size()));
        file.Put(bytes);
    };
    const auto macro = [&](const QByteArray& message) {
        numbers({1});
        text(message);
        text("");
        file.Zeros(62);
        numbers({0});
    };
    numbers({2, 0x08000103, 5, 0x7F000006, 3, 0x09000104, 7, 0x7E000008});  // pools: count, next handle
    file.Zeros(16);
    numbers({2, 0x08000002, 0x08000001, 1, 0x09000101, 0});  // orders of lists and pages
    file.Zeros(4);
    file.Put(QByteArray::fromHex("0b15161f29333d4748000000"));
    file.Zeros(32);
    numbers({2, 1001, 2001, 1002, 1003, 3001, 301, 11});
    file.Put(QByteArray::fromHex("00010001"));
    numbers({1004, 2002, 0x200000, 81, 20001});
    file.Put(
        QByteArray::fromHex("0100"
                            "0200"));
    numbers({-5, 0x09000101});
    file.Zeros(32 + 3 * 2);
    numbers({0x09000102, 0});
    text("/backups");
    numbers({4});
    text("/mirror");
    numbers({2});
    file.Put("\x01");
    numbers({0x112233, 0x445566});
    for (const int part : version) file.Little(static_cast<std::int16_t>(part));
    // The last pair shows the order within a pair: 26 and then 25 in the file must come out as
    // ContactMemory{25, 26}. Since no two of these numbers are alike, a reader that swaps them is
    // found out.
    numbers({9, 3, 99, 22, 21, 24, 23, 26, 25});
    file.Zeros(100);
    for (const char* showText : {"Hamlet", "Ann", "Bob", "Old Vic", "Cy"}) text(showText);
    numbers({1700000000, -1167, 515000});
    text("London");
    file.Zeros(76);
    numbers({2, 5});
    file.Zeros(1);
    numbers({2, 31, 32, 33});
    file.Zeros(64 + 1);
    numbers({4, 41, 42, 43});
    file.Zeros(64);
    macro("A down");
    macro("B down");
    numbers({11, 0, 0});
    macro("A up");
    macro("B up");
    file.Put(QByteArray::fromHex("0101"));
    numbers({12, 0x0400000D});
    macro("both");
    numbers({1, 0x06000002, 1, 0x06000001, 6, 0x05000007, 15});
    // Both forms bear the same version unless a test asks for another, so the reader can tell an
    // older header only by what follows here.
    if (!hasVariables) {
        file.Zeros(2);
        return file.bytes();
    }
    file.Put(QByteArray::fromHex("00AB"));
    numbers({1, 0x0C000002, 1, 0x0C000001, 12, 0x0B00000D});
    file.Zeros(109);
    return file.bytes();
}

QString ReadHeader(const QByteArray& bytes, ShowHeaderClass& header) {
    ShowFileStream stream(bytes);
    const QString error = header.Read(stream, 0, nullptr);
    // Bytes left over would mean that the reader lost count somewhere, even if the fields that are
    // compared look right. After an error the position doesn't matter.
    EXPECT_TRUE(!error.isEmpty() || stream.AtEnd());
    return error;
}
}  // namespace

TEST(ShowHeader, ReadsAndWritesEveryFieldInItsPlace) {
    const QByteArray bytes = HeaderAsLaidDown();
    ShowHeaderClass header;
    ASSERT_EQ(ReadHeader(bytes, header), "");
    const ShowSettings& settings = header.settings;
    EXPECT_EQ(header.looks.nextHandle, Handle(0x7E000008));
    EXPECT_EQ(header.cueLists.order, (std::vector{Handle(0x08000002), Handle(0x08000001)}));
    EXPECT_EQ(settings.upDownStepPercent, 11);
    EXPECT_EQ(settings.paletteLists[0].at(0).lookOffset, -5);
    EXPECT_EQ(settings.contactMemories[2], (ShowSettings::ContactMemory{25, 26}));
    EXPECT_EQ(settings.showTexts[3], "Old Vic");
    EXPECT_EQ(settings.grandMasters[1].spareWords[1], 43);
    EXPECT_EQ(settings.triggerMacros[4].message, "both");
    EXPECT_EQ(header.variables.nextHandle, Handle(0x0B00000D));

    ShowFileStream written;
    EXPECT_EQ(header.Write(written), "");
    EXPECT_EQ(written.written(), bytes);
    // The cuts at 0, 7, 14 and more bytes fall into many different fields, and the empty file is
    // among them. None may pass as a whole header.
    for (qsizetype size = 0; size < bytes.size(); size += 7) {
        EXPECT_EQ(ReadHeader(bytes.left(size), header), "Error reading show header");
    }
}

TEST(ShowHeader, ReadsFilesFromBeforeTheVariables) {
    ShowHeaderClass header;
    EXPECT_EQ(ReadHeader(HeaderAsLaidDown(false), header), "");
    EXPECT_TRUE(header.variablePages.order.empty());
}

TEST(ShowHeader, RefusesFilesOfNewerProgramsAndOtherLines) {
    const QString tooNew = "Software Show File Version 1.2003.1 less than version ";
    const QString foreign = "File format is not recognized by Corvane Software";
    // The first number weighs most: 2.2000.7 is newer than 1.2003.1 although 2000 is less than
    // 2003. Version 1.1002.0 is taken only from a file that ends in .kxi, in capitals or not, and
    // has a name before the ending.
    const struct {
        std::array<int, 3> version;
        QString error;
        QString path = "/shows/Tour.tsy";
    } cases[] = {
        {{1, 2002, 5}, ""},
        {{1, 2004, 0}, tooNew + "1.2004.0 from file"},
        {{2, 2000, 7}, tooNew + "2.2000.7 from file"},
        {{1, 1002, 0}, foreign},
        {{1, 1002, 0}, "", "/shows/Tour.KXI"},
        {{1, 1002, 0}, foreign, ".kxi"},
        {{0, 0, 0}, ""},
    };
    for (const auto& [version, error, path] : cases) {
        ShowHeaderClass header(path);
        EXPECT_EQ(ReadHeader(HeaderAsLaidDown(true, version), header), error);
    }
}

TEST(ShowHeader, ReplacesValuesThatOldProgramsLeftOut) {
    ShowHeaderClass old;
    old.settings.priorities[8] = 0;
    old.settings.defaultColourModel = old.settings.remDimPercent = old.settings.arcPlaneDistance = 0;
    old.settings.backupCount = old.settings.defaultCueRecordType = old.settings.defaultLookRecordType = 0;
    old.settings.defaultListTextColour = 0;
    old.settings.longitude = old.settings.latitude = 0;
    old.settings.locationName.clear();
    // These two are not zero like the values above, yet they too must come back as 0.
    old.settings.modeWordA = 13;
    old.settings.modeWordB = 4;
    ShowFileStream written;
    old.Write(written);
    ShowHeaderClass read;
    ASSERT_EQ(ReadHeader(written.written(), read), "");
    const ShowSettings& settings = read.settings;
    EXPECT_EQ(settings.priorities, ShowSettings().priorities);
    EXPECT_EQ(settings.defaultColourModel, 0x100000);
    EXPECT_EQ(settings.remDimPercent, 100);
    EXPECT_EQ(settings.arcPlaneDistance, 20000);
    EXPECT_EQ(settings.backupCount, 1);
    EXPECT_EQ(settings.defaultCueRecordType, 8);
    EXPECT_EQ(settings.defaultLookRecordType, 2);
    EXPECT_EQ(settings.defaultListTextColour, 0xFFFFFF);
    EXPECT_EQ(settings.locationName, ShowSettings().locationName);
    EXPECT_EQ(settings.modeWordA, 0);
    EXPECT_EQ(settings.modeWordB, 0);
    EXPECT_TRUE(settings.mirrorEnabled);
}

TEST(ShowSettings, NameTheSamePlaceAllYear) {
    // New York is five hours behind UTC in January and four in July, so a place chosen by the
    // offset of the moment would change with the season.
    for (const int month : {1, 7}) {
        const HeldClock clock(QDateTime(QDate(2026, month, 15), {12, 0}, QTimeZone("America/New_York")));
        EXPECT_EQ(ShowSettings().locationName, "New York, NY") << month;
    }
}
