/*
 * Pins down the bytes in which patches and output devices are stored, for version 4 and the older
 * versions 0 to 3. The bodies are put together from hex text and small helpers; ReadBody loads one
 * into fresh global devices, whose outputs and routes are then checked, and WriteBody gives the
 * bytes back for comparison. Writing uses the layout of version 4 whatever was read, so only a
 * body of that version can return unchanged. Other tests cut or alter the bodies, or read them
 * into a temporary object that must leave the open show as it is.
 */
#include <gmock/gmock.h>

#include "Support.h"
#include "library/ProfileClass.h"
#include "outputs/OutputsTest.h"
#include "records/ShowFileStream.h"

using testing::ElementsAre;

namespace {
/// Blanks in the text are skipped.
QByteArray Hex(const char* hex) { return QByteArray::fromHex(hex); }
QByteArray Nulls(int count) { return QByteArray(count, '\0'); }
// Takes the four bytes as they lie in memory, lowest first on a little-endian machine: 512 becomes
// 00 02 00 00.
QByteArray Number(int value) { return QByteArray(reinterpret_cast<const char*>(&value), 4); }
// The first output serves as the first channel too, and the 1 after it is the source. The length
// of the notes takes only the lower two bytes of a number, so ten letters give 0a 00.
QByteArray Route(int id, int firstOutput, int lastOutput, const QByteArray& notes) {
    return Number(id) + Number(firstOutput) + Number(lastOutput) + Number(firstOutput) + Number(1) +
           Number(int(notes.size())).first(2) + notes + Nulls(32);
}
// The setting and the 36 nulls behind it form the 40 bytes of settings, followed by the number of
// routes.
QByteArray Device(int type, int setting = 0, const QByteArrayList& routes = {}) {
    return Number(type) + Number(setting) + Nulls(36) + Number(int(routes.size())) + routes.join() + Nulls(292);
}

// clang-format off
const QByteArray storedPatch =
    Hex("0400") + "Main" + Hex("02000000") +
        // fixture, part, channel, profile, flags, proportion, park, minimum, maximum, input
        Hex("07000000 01000000 02000000 0200000d 0a000000 50c30000 a0860100 10270000 905f0100 01000005") + Nulls(32) +
        Hex("00000000 00000000 00000000 0100000d 00000000 a0860100 00000000 00000000 a0860100 00000000") + Nulls(32) +
    Nulls(292);
// The devices stand in the order in which they are written, which isn't that of their type
// numbers.
const QByteArray storedBody =
    Hex("01000000") + storedPatch +
    Hex("07000000") +
        // type, settings, routes: id, first output, last output, channel, source, notes
        Hex("01000000 02000000") + Nulls(36) + Hex("01000000") +
            Hex("09000000 01000000 00020000 01000000 01000000 0a00") + "DMX Port A" + Nulls(32) +
            Nulls(292) +
        Device(3) + Device(5) + Device(9) + Device(2) + Device(4) + Device(6) +
    // current patch, active park groups, route ids
    Hex("00000000 fdffff00 09000000") + Nulls(102);

// Older versions.
const QByteArray fixture4 = Hex("04000000"), fixture8 = Hex("08000000");
// profile, proportion, park mode, park level, minimum, maximum
const QByteArray bounds = Hex("00000000 32000000 03000000 28000000 0a 5a") + Nulls(34);
// Older versions store whole percents where version 4 has thousandths of a percent: the 0x32 above
// is 50 and is read as 50000. The zeros here stand for values that aren't set, so proportion and
// maximum are read as 100000.
const QByteArray noBounds = Hex("0300000d 00000000 01000000 00000000 00 00") + Nulls(34);
const QByteArray oldDevices =
    Hex("02000000") +
        // type, channel, last output, settings
        Hex("08000000 01000000 00020000") + Nulls(40 + 292) +
        Hex("04000000 01020000 00040000 05000000") + Nulls(36 + 292) +
    Hex("01000000 0100") + "a" + Hex("0000 0100") + "b";
const QByteArray version0 = Hex("02000000") + fixture4 + Nulls(4) + Nulls(292);
const QByteArray version1 =
    Hex("02000000") + Nulls(4) + fixture4 + bounds + Nulls(4) + fixture8 + noBounds + Nulls(292);
// The fixtures follow each other directly, while version 1 has four more bytes in front of each.
// Of the bodies up to here, this is the first with devices.
const QByteArray version2 =
    Hex("02000000") + fixture4 + bounds + fixture8 + noBounds + Nulls(292) + oldDevices + Nulls(118);
const QByteArray version3 =
    Hex("01000000") + storedPatch + oldDevices + Hex("05000000 00000000 0100") + "c" + Nulls(108);
// clang-format on

struct DevicesRecordTest : OutputsTest {
    /// Reads a body into new devices of the show; a sound one is used up to its end.
    static QString ReadBody(const QByteArray& body, int version = 4) {
        // New devices each time, so nothing of a body read earlier can make a result look right.
        outputDevices = std::make_unique<StreamingDevicesClass>();
        ShowFileStream stream(body);
        const QString error = outputDevices->Read(stream, version, nullptr);
        EXPECT_TRUE(stream.AtEnd() || !error.isEmpty());
        return error;
    }
    static QByteArray WriteBody() {
        ShowFileStream stream;
        EXPECT_EQ(outputDevices->Write(stream), "");
        return stream.written();
    }
};
}  // namespace

TEST_F(DevicesRecordTest, IsStoredAsFilesHaveIt) {
    EXPECT_EQ(ReadBody(storedBody), "");
    EXPECT_EQ(Output(1).source, (FixtureChannel{7, 1, 2}));
    // Only the minimum is flagged, but the stored maximum of 90000 is kept nevertheless.
    EXPECT_EQ(Output(1).flags, 2U | OutputEntry::hasMinimum);
    EXPECT_EQ(Output(1).proportion, 50000);
    EXPECT_EQ(Output(1).parkLevel, 100000);
    EXPECT_EQ(Output(1).minimumLevel, 10000);
    EXPECT_EQ(Output(1).maximumLevel, 90000);
    EXPECT_EQ(Output(1).inputAddress, 0x05000001U);
    EXPECT_THAT(Routes(), ElementsAre("1: 1-512 to 1, 1, DMX Port A"));
    EXPECT_NE(fixturePool->GetFixture(7), nullptr) << "what is patched exists";

    // Compared as hex, so that a difference can be read in the report.
    EXPECT_EQ(WriteBody().toHex(), storedBody.toHex());
    ShowFileStream record;
    EXPECT_EQ(outputDevices->WriteRecord(record), "");
    // The record puts its tag at both ends and the version in front of the body.
    EXPECT_EQ(record.written(), "!OUT" + Hex("04000000 00000000") + storedBody + "!OUT");
}

TEST_F(DevicesRecordTest, ANewShowStoresAHundredDimmers) {
    productMode = true;
    outputDevices->SetOutputCount(512);
    outputDevices->PatchFixtureRange("1/100", defaultFixtureType, 1, 1);
    // An entry without settings, after the twelve bytes of its source: proportion and maximum are
    // 100000, which is a0 86 01 00, and the rest is zero. These 60 bytes and the source make 72
    // for an output.
    const QByteArray empty = Hex("00000000 00000000 a0860100 00000000 00000000 a0860100 00000000") + Nulls(32);
    QByteArray body = Hex("01000000 0d00") + "Default Patch" + Number(512);
    for (int fixture = 1; fixture <= 100; ++fixture) body += Number(fixture) + Number(1) + Number(1) + empty;
    for (int output = 101; output <= 512; ++output) body += Nulls(12) + empty;
    body += Nulls(292) + Number(7);
    // Route ids don't follow the order of the devices: they run 9, 10, 13, 11, 12.
    body += Device(1, 2, {Route(9, 1, 512, "DMX Port A"), Route(10, 513, 2048, "DMX Port B")});
    body += Device(3) + Device(5, 0, {Route(13, 1, 2048, "E1.31 2 Universes")}) + Device(9);
    body += Device(2, 0, {Route(11, 1, 2048, "Quillnet 2 Universes")});
    body += Device(4, 0, {Route(12, 1, 2048, "Artnet 2 Universes")}) + Device(6);
    // The current patch, a mask with 24 park groups on, and the last route id given out.
    body += Number(0) + Number(0xFFFFFF) + Number(13) + Nulls(102);
    EXPECT_EQ(WriteBody().toHex(), body.toHex());
}

TEST_F(DevicesRecordTest, ReadsOlderOutputs) {
    EXPECT_EQ(ReadBody(version0, 0), "");
    EXPECT_THAT(Patched(), ElementsAre("1: 4.1.1"));
    EXPECT_EQ(Output(1).proportion, 100000);
    EXPECT_EQ(Output(1).flags, 0U);
    for (const int version : {1, 2}) {
        EXPECT_EQ(ReadBody(version == 1 ? version1 : version2, version), "");
        EXPECT_THAT(Patched(), ElementsAre("1: 4.1.1", "2: 8.1.1"));
        EXPECT_EQ(Output(1).profile, linearProfile);
        EXPECT_EQ(Output(1).proportion, 50000);
        EXPECT_EQ(Output(1).parkLevel, 40000);
        EXPECT_EQ(Output(1).minimumLevel, 10000);
        EXPECT_EQ(Output(1).maximumLevel, 90000);
        EXPECT_EQ(Output(1).flags, 1U | OutputEntry::hasMinimum | OutputEntry::hasMaximum);
        EXPECT_EQ(Output(2).profile, Handle(0x0D000003));
        EXPECT_EQ(Output(2).proportion, 100000);
        EXPECT_EQ(Output(2).parkLevel, 100000);
        EXPECT_EQ(Output(2).maximumLevel, 100000);
        EXPECT_EQ(Output(2).flags, 1U);
    }
    // Version 2 names a fixture only at its first channel, and the library is opened after the show is read.
    libraryFixturePool->Allocate(defaultFixtureType)->partChannels[0] = {1, 3};
    // Now that the type has three channels, fixture 8 extends from output 2 to outputs 3 and 4,
    // while fixture 4 keeps its single output in front of it.
    outputDevices->LinkFixtures();
    EXPECT_THAT(Patched(), ElementsAre("1: 4.1.1", "2: 8.1.1", "3: 8.1.2", "4: 8.1.3"));
}

TEST_F(DevicesRecordTest, ChecksAFileBeforeAnyShowIsOpen) {
    // Reading may not count on a pool of fixtures, since there is none at this point.
    fixturePool.reset();
    for (const auto& [version, body] : {std::pair(0, version0), {1, version1}, {2, version2}, {3, version3}}) {
        ShowFileStream stream(body);
        EXPECT_EQ(StreamingDevicesClass().Read(stream, version, nullptr), "");
    }
}

TEST_F(DevicesRecordTest, ReadsOlderDevices) {
    EXPECT_EQ(ReadBody(version2, 2), "");
    // The old device stores channel 01 02 00 00, which is 513, and last output 00 04 00 00, which
    // is 1024; a single route takes their place.
    EXPECT_TRUE(Routes().contains("4: 1-1024 to 513, 1, converted from old show"));
    EXPECT_EQ(ReadBody(version3, 3), "");
    EXPECT_THAT(Routes(), ElementsAre("4: 1-1024 to 513, 1, converted from old show"));
    EXPECT_EQ(outputDevices->FindDevice(ProtocolType::ArtNet)->settings[0], 5);
    EXPECT_EQ(Output(1).source.fixture, 7);
    // The last 102 bytes are nulls, and the twelve before them hold the current patch, the park
    // groups and the route ids. The stored patch number 5 becomes 0, and an empty mask of park
    // groups becomes a full one.
    EXPECT_EQ(WriteBody().last(102 + 12).first(8), Hex("00000000 ffffff00")) << "there is no patch 5, and a park group";
    // The body itself is sound; the version number alone has it refused.
    ShowFileStream newer(storedBody);
    EXPECT_EQ(outputDevices->Read(newer, 5, nullptr), "Old file information found for fixture");
}

TEST_F(DevicesRecordTest, EndsAtTheFirstDamage) {
    const QString error = "Error reading device data slot";
    // Each length up to 600 is tried, and every seventh beyond.
    for (qsizetype size = 0; size < storedBody.size(); size += size < 600 ? 1 : 7) {
        EXPECT_EQ(ReadBody(storedBody.first(size)), error) << "cut at " << size;
    }
    // The places altered below are counts: of patches at 0, of outputs at 10, behind the 4 bytes
    // of the first count and 6 of the name, then of devices, and of the first device's routes,
    // behind its type and 40 bytes of settings.
    const qsizetype devices = 4 + storedPatch.size();
    for (const qsizetype count : {qsizetype(0), qsizetype(10), devices, devices + 4 + 4 + 40}) {
        // As numbers these are -1 and 2147483647, a negative count and the largest one.
        for (const char* wrong : {"ffffffff", "ffffff7f"}) {
            EXPECT_EQ(ReadBody(QByteArray(storedBody).replace(count, 4, Hex(wrong))), error) << count;
        }
    }
    constexpr int tooMany = maxOutputs + 1;
    const QByteArray count(reinterpret_cast<const char*>(&tooMany), sizeof tooMany);
    // An empty name, one entry too many at 72 bytes each, and the 292 bytes that end a patch. It
    // is read without an error, but the surplus entry isn't kept.
    ShowFileStream large(Hex("0000") + count + QByteArray(tooMany * qsizetype(72) + 292, '\0'));
    OutputPatch patch;
    EXPECT_TRUE(large(patch));
    EXPECT_EQ(patch.entries.size(), maxOutputs);
    // Any byte may be wrong; the sanitisers watch.
    for (const auto& [version, body] : {std::pair(4, storedBody), {3, version3}, {2, version2}, {1, version1}}) {
        for (qsizetype at = 0; at < body.size(); ++at) {
            for (const char byte : {'\xFF', '\x7F', '\x01'}) {
                ShowFileStream stream(QByteArray(body).replace(at, 1, &byte, 1));
                StreamingDevicesClass().Read(stream, version, nullptr);
            }
        }
    }
}

TEST_F(DevicesRecordTest, TheProductKeepsThePatchThatPlays) {
    // Byte 10 comes after the length, the name and the count, so it is the lowest byte of the
    // first fixture number, and 7 becomes 8.
    const QByteArray next = QByteArray(storedPatch).replace("Main", "Next").replace(10, 1, "\x08");
    QByteArray body = Hex("02000000") + storedPatch + next + storedBody.sliced(4 + storedPatch.size());
    // This is the number of the current patch. Counted from zero, 1 selects "Next".
    body[body.size() - 102 - 12] = 1;
    EXPECT_EQ(ReadBody(body), "");
    EXPECT_EQ(Output(1).source.fixture, 8);
    EXPECT_EQ(WriteBody(), body);
    outputDevices->UnpatchOutput(1, PatchCopy::Edit);
    EXPECT_EQ(WriteBody().first(4), Hex("03000000")) << "the engine alone keeps the edit as well";

    productMode = true;
    EXPECT_EQ(ReadBody(body), "");
    EXPECT_EQ(Output(1).source.fixture, 8);
    outputDevices->UnpatchOutput(1, PatchCopy::Edit);
    // In product mode a single patch is written, the one that plays; "Main" and the edit are left
    // out.
    EXPECT_EQ(WriteBody().first(10), Hex("01000000 0400") + "Next");
}

TEST_F(DevicesRecordTest, LookingIntoAFileLeavesTheShowAlone) {
    SetShowModified(false);
    for (const auto& [version, body] : {std::pair(4, storedBody), {2, version2}}) {
        ShowFileStream stream(body);
        // The bodies patch fixtures, but reading them into a temporary object may neither create
        // these nor mark the show as modified.
        EXPECT_EQ(StreamingDevicesClass().Read(stream, version, nullptr), "");
    }
    EXPECT_EQ(fixturePool->size(), 0);
    EXPECT_FALSE(showModified);
}
