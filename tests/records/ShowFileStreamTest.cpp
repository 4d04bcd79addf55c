/*
 * Checks the binary form of show files: the bytes of each kind of field, reading back what was
 * written, and ending with an error on cut or altered data. A ShowFileStream made from bytes reads
 * and one made from nothing writes, so a record can list its fields once for both directions.
 * WriteSample frames a sample with tag, version, handle and closing tag; ReadSample takes the
 * start of the frame off again and leaves the rest to ReadRecordBody. Further tests cover texts,
 * tag search, whole files, Qt's own streams and macros.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <QRect>

#include "Support.h"
#include "records/FileObjectClass.h"
#include "records/ShowFileStream.h"
#include "records/StoredMacroClass.h"

namespace {
using testing::ElementsAre;

/// A record with a field of every kind.
struct Sample : FileObjectClass {
    Sample() : FileObjectClass("!SMP", 3) {}
    QString Read(ShowFileStream& stream, int, ShowObjectList*) override { return Transfer(stream); }
    QString Write(ShowFileStream& stream) override { return Transfer(stream); }
    // Serves reading and writing alike, so the order here is the order in the file, and any change
    // to it must be matched by the expected bytes below. Failure is asked for once at the end and
    // so has to last from whichever field caused it.
    QString Transfer(ShowFileStream& stream) {
        // The narrow field is an int in memory but takes two bytes in the file. Zeros{3} takes
        // three bytes that belong to no member.
        stream(isLocked, number, StoredAs<std::int16_t>(narrow), rate, label, Zeros{3}, order, parent);
        stream(KeyList{keys}, RowTable{rows}, RangeList{ranges}, Blob{blob});
        return stream.Failed() ? "Error reading sample" : "";
    }
    bool isLocked = true;
    std::int32_t number = -1500;
    int narrow = 7;
    double rate = 0.5;
    QString label = "Großes Finale";
    std::vector<std::int32_t> order = {3, 1};
    Handle parent = Handle(0x08000001);
    RowTableClass keys = RowTableClass::KeyTable();
    RowTableClass rows = RowTableClass::KeyTable(1);
    RowTableClass ranges = RowTableClass::RangeList(1);
    // Null by default, which is stored as the length ffffffff and is not the same as an empty
    // blob.
    QByteArray blob;
};

// The change is applied after the defaults are filled in, so a test can override any of them
// before the record is written.
QByteArray WriteSample(const std::function<void(Sample&)>& change = {}) {
    Sample sample;
    sample.handle = Handle(0x7F000002);
    sample.keys.SetKey(5);
    sample.rows.SetKey(6, {60});
    sample.ranges.AddToRanges(1, 100);
    if (change) change(sample);
    ShowFileStream stream;
    EXPECT_EQ(sample.WriteRecord(stream), "");
    return stream.written();
}

/// Reads a record after its frame's start.
QString ReadSample(const QByteArray& bytes, Sample& sample) {
    // Takes off the 12 bytes of tag, version and handle without checking them; the version from
    // the file is what the body is read with.
    ShowFileStream stream(bytes);
    std::int32_t version = 0;
    stream.ReadTag();
    stream(version, sample.handle);
    return sample.ReadRecordBody(stream, version);
}
}  // namespace

TEST(ShowFileStream, StoresEveryKindOfFieldAsFilesHaveIt) {
    // 14 bytes for 13 characters, since ß takes two in UTF-8; the stored length counts bytes.
    const QByteArray label = QByteArray("Großes Finale");
    // Numbers are little-endian: handle 0x7F000002 becomes 02 00 00 7f and -1500 becomes 24 fa ff
    // ff. Lists begin with their count, so {3, 1} is 2, 3, 1. The range table is stored as three
    // cells with one value per key, then the cells 1, 1, 100.
    const QByteArray expected = QByteArray("!SMP") +
                                QByteArray::fromHex(
                                    "03000000"
                                    "0200007f") +
                                QByteArray::fromHex(
                                    "01"
                                    "24faffff"
                                    "0700"
                                    "000000000000e03f") +
                                char(label.size()) + '\0' + label +
                                QByteArray::fromHex(
                                    "000000"
                                    "02000000"
                                    "03000000"
                                    "01000000"
                                    "01000008") +
                                QByteArray::fromHex(
                                    "01000000"
                                    "05000000") +
                                QByteArray::fromHex(
                                    "02000000"
                                    "01000000"
                                    "01000000"
                                    "06000000"
                                    "3c000000") +
                                QByteArray::fromHex(
                                    "03000000"
                                    "01000000"
                                    "01000000"
                                    "01000000"
                                    "64000000") +
                                QByteArray::fromHex("ffffffff") + "!SMP";
    EXPECT_EQ(WriteSample().toHex(), expected.toHex());
}

TEST(ShowFileStream, ReadsBackWhatItWrote) {
    // Picks values that differ from those of a new Sample, so that a field left unread would show.
    const QByteArray bytes = WriteSample([](Sample& sample) {
        sample.isLocked = false;
        sample.blob = "";
        sample.order = {};
    });
    Sample read;
    EXPECT_EQ(ReadSample(bytes, read), "");
    EXPECT_EQ(read.handle, Handle(0x7F000002));
    EXPECT_FALSE(read.isLocked);
    EXPECT_EQ(read.label, "Großes Finale");
    EXPECT_TRUE(read.order.empty());
    EXPECT_THAT(read.ranges.cells(), ElementsAre(1, 1, 100));
    EXPECT_FALSE(read.blob.isNull());
    ShowFileStream again;
    // Writing the copy again compares the remaining fields too, without naming each of them.
    EXPECT_EQ(read.WriteRecord(again), "");
    EXPECT_EQ(again.written(), bytes);
}

// Cuts begin at 12, behind the part that ReadSample takes off unchecked. Each shorter length must
// give an error, even when just the last byte of the closing tag is gone.
TEST(ShowFileStream, EndsAtTheFirstDamage) {
    const QByteArray whole = WriteSample();
    for (qsizetype size = 12; size < whole.size(); ++size) {
        Sample sample;
        EXPECT_NE(ReadSample(whole.left(size), sample), "") << "cut at " << size;
    }
    QByteArray badEnd = whole;
    badEnd.back() = 'X';
    Sample sample;
    EXPECT_EQ(ReadSample(badEnd, sample), "Error terminating object, expected !SMP");
    // Any byte may be wrong, counts and widths included; the sanitisers watch.
    for (qsizetype at = 12; at < whole.size(); ++at) {
        // FF and 7F in a high byte make counts negative or huge, and 01 makes them slightly wrong.
        // The result is not compared, because a changed byte in a plain number still gives a
        // readable record.
        for (const char byte : {'\xFF', '\x7F', '\x01'}) {
            QByteArray damaged = whole;
            damaged[at] = byte;
            ReadSample(damaged, sample);
        }
    }
}

TEST(ShowFileStream, RefusesTablesOfAnotherShape) {
    // Two values per key against one in the table that reads: the shapes must agree, and the
    // refused table has to stay empty.
    RowTableClass wide = RowTableClass::RangeList(2);
    wide.AddToRanges(1, std::array<std::uint32_t, 2>{1, 2});
    ShowFileStream written;
    written(RangeList{wide});
    RowTableClass narrow = RowTableClass::RangeList(1);
    EXPECT_FALSE(ShowFileStream(written.written())(RangeList{narrow}));
    EXPECT_TRUE(narrow.IsEmpty());
    // Runs that overlap, or that hold more values than there can be.
    for (const char* cells : {"01000000050000000200000001000000", "01000000ffffff7f"}) {
        // The first table has a run of five keys from 1, followed by one from 2 that falls inside
        // it. The second claims 0x7FFFFFFF keys with nothing behind them.
        const QByteArray bytes = QByteArray::fromHex(cells);
        // Low byte of the cell count: 16 bytes make 4 cells, 8 bytes make 2. The next line adds
        // its three upper bytes and a zero for the values per key, to match a plain RangeList().
        QByteArray file(1, static_cast<char>(bytes.size() / 4));
        file += QByteArray(3 + 4, '\0') + bytes;
        RowTableClass ranges = RowTableClass::RangeList();
        EXPECT_FALSE(ShowFileStream(file)(RangeList{ranges}));
    }
}

TEST(ShowFileStream, KeepsTextsOfEveryAge) {
    // A lone FC is not valid UTF-8 and is read as Latin-1; the pair C3 BC below is the same letter
    // in UTF-8.
    EXPECT_EQ(TextFromFile("Gr\xFC n"), "Grü n");
    EXPECT_EQ(TextFromFile("Gr\xC3\xBCn"), "Grün");
    // The length is 16 bits, at most 65535 bytes. One byte is left behind the x's, but ü needs
    // two, so the text ends before it and the '!' goes as well.
    QString longText = QString(65534, 'x') + "ü!";
    ShowFileStream written;
    written(longText);
    QString read;
    EXPECT_TRUE(ShowFileStream(written.written())(read));
    EXPECT_EQ(read, QString(65534, 'x')) << "as much as fits, in whole characters";
}

// The '!' at 2 looks like the start of the tag, which really begins at 3, so a failed match must
// not swallow the second '!'. The position ends behind the tag, at 3 + 4 = 7, and a search without
// a result runs to the end.
TEST(ShowFileStream, FindsATagBehindItsOwnFirstCharacter) {
    ShowFileStream stream("ab!!CUEx");
    EXPECT_TRUE(stream.SkipToTag("!CUE"));
    EXPECT_EQ(stream.Position(), 7);
    EXPECT_FALSE(stream.SkipToTag("!CUE"));
    EXPECT_TRUE(stream.AtEnd());
}

TEST(ShowFile, ReadsPlainAndCompressedFiles) {
    TestFolder folder;
    const QByteArray contents = "!KRD" + QByteArray(100000, 'x');
    WriteWholeFile(folder.path("plain"), contents);
    WriteWholeFile(folder.path("packed"), CompressShowFile(contents));
    // Nine bytes short: the reader has to report that the file is not whole. A file of fewer than
    // four bytes and a path with no file both give empty bytes.
    WriteWholeFile(folder.path("cut"), CompressShowFile(contents).chopped(9));
    WriteWholeFile(folder.path("short"), "!KR");
    EXPECT_EQ(ReadShowFile(folder.path("plain")).bytes, contents);
    EXPECT_EQ(ReadShowFile(folder.path("packed")).bytes, contents);
    EXPECT_TRUE(ReadShowFile(folder.path("packed")).isWhole);
    EXPECT_FALSE(ReadShowFile(folder.path("cut")).isWhole);
    EXPECT_TRUE(ReadShowFile(folder.path("short")).bytes.isEmpty());
    EXPECT_TRUE(ReadShowFile(folder.path("missing")).bytes.isEmpty());
}

TEST(QtFileObject, KeepsQtsOwnStreamInABlob) {
    struct Rooms : QtFileObject {
        Rooms() : QtFileObject("!RMX", 0) {}
        void ReadFromStream(QDataStream& stream, int) override { stream >> names; }
        void WriteToStream(QDataStream& stream) override { stream << names; }
        QStringList names = {"Foyer"};
    } rooms;
    ShowFileStream written;
    EXPECT_EQ(rooms.Write(written), "");
    // The outer length 0x12 is 18: four bytes for the count of one, four for the text length and
    // ten for "Foyer" in UTF-16. These are little-endian, although QDataStream is big-endian by
    // default.
    EXPECT_EQ(written.written().toHex(),
              "12000000"
              "01000000"
              "0a000000"
              "46006f00790065007200");
    ShowFileStream read(written.written());
    Rooms other;
    // A new Rooms already holds "Foyer", so without clearing it the comparison would pass even if
    // nothing was read.
    other.names.clear();
    EXPECT_EQ(other.Read(read, 0, nullptr), "");
    EXPECT_EQ(other.names, rooms.names);
}

TEST(StoredMacro, IsStoredWithItsSteps) {
    StoredMacroClass macro;
    ShowFileStream empty;
    EXPECT_TRUE(macro.Transfer(empty));
    EXPECT_EQ(empty.written(), QByteArray(4, '\0'));

    macro.message = "Curtain";
    macro.steps.push_back({7, "", {{5, ""}, {0, "page"}, {-1, ""}}});
    ShowFileStream written;
    EXPECT_TRUE(macro.Transfer(written));
    // One step comes to 184 bytes. Its three arguments take 46 each whether or not they have a
    // text, so their size is fixed, while the message "Curtain" takes its 7 bytes behind a length
    // of 2.
    const qsizetype step = 4 + 2 + 4 + 3 * 46 + 4 + 32;
    EXPECT_EQ(written.written().size(), 4 + 2 + 7 + 2 + 62 + 4 + step);

    StoredMacroClass read;
    // Starts with two steps, so reading has to replace what is there and not add to it.
    read.steps.resize(2);
    ShowFileStream stream(written.written());
    EXPECT_TRUE(read.Transfer(stream));
    // Stops the test here if the count is wrong, as the next lines index the first step.
    ASSERT_EQ(read.steps.size(), 1U);
    EXPECT_EQ(read.steps[0].arguments[1].text, "page");
    EXPECT_EQ(read.steps[0].arguments[2].value, -1);
    // Any cut from four bytes up must be refused, down to the loss of a single byte at the end.
    for (qsizetype size = 4; size < written.written().size(); ++size) {
        ShowFileStream cut(written.written().left(size));
        EXPECT_FALSE(StoredMacroClass().Transfer(cut));
    }
}
