/*
 * Tests the stored settings and the small helpers around them: password hashes, whole-file
 * replacement, the show's changed state and random numbers. The settings must not hold up readers
 * during a slow write, must keep changes made at the same time and must hold their old values when
 * a write finds no room. They are shared by the whole process, so some tests empty the store at
 * their end.
 */
#include <gtest/gtest.h>

#include <QFile>
#include <future>

#include "FullDisk.h"
#include "Support.h"
#include "core/EngineClock.h"
#include "core/PasswordHash.h"
#include "core/Random.h"
#include "core/SafeFile.h"
#include "core/SettingKeys.h"
#include "core/ShowModified.h"

namespace {
// Handshake between the test and SlowValue's stream operator: the first says that a write is under
// way, the second lets it finish.
std::atomic<bool> isBeingWritten, mayBeWritten;

/// Stands in for a slow disk.
struct SlowValue {};
QDataStream& operator<<(QDataStream& stream, const SlowValue&) {
    isBeingWritten = true;
    isBeingWritten.notify_all();
    mayBeWritten.wait(false);
    return stream;
}
QDataStream& operator>>(QDataStream& stream, SlowValue&) { return stream; }
}  // namespace

TEST(SettingsStore, ReadingDoesNotWaitForADiskAndNoChangeIsLost) {
    const auto begin = [](void (*work)()) { return std::async(std::launch::async, work); };
    isBeingWritten = mayBeWritten = false;
    SetSettingUInt("Count", 1);
    // The futures need names: one from std::async waits in its destructor for its work, and a
    // nameless one would stop the test here for good.
    const auto slow = begin([] { SetSetting("Slow", QVariant::fromValue(SlowValue())); });
    isBeingWritten.wait(false);
    const auto quick = begin([] { SetSettingUInt("Count", 2); });
    // Must see 1: the change to 2 is still behind the slow write.
    const auto read = begin([] { EXPECT_EQ(GetSetting("Count").toInt(), 1); });
    // Expected, not asserted, so that the slow writer is let go below even when the read hangs.
    EXPECT_EQ(read.wait_for(std::chrono::seconds(20)), std::future_status::ready);
    mayBeWritten = true;
    mayBeWritten.notify_all();
    slow.wait();
    quick.wait();
    EXPECT_TRUE(GetSetting("Slow").isValid());
    EXPECT_EQ(GetSetting("Count").toInt(), 2);
    ClearSettings();
}

TEST(SettingsStore, TellsMissingKeysFromZero) {
    unsigned number = 5;
    bool flag = true;
    EXPECT_FALSE(GetSettingUInt("ConsoleLight-0", number));
    // A missing key overwrites the 5 with 0, so only the return value tells it from a stored 0.
    EXPECT_EQ(number, 0U);
    SetSettingUInt("ConsoleLight-0", 40);
    SetSettingBool("EnableWebServer", false);
    EXPECT_TRUE(GetSettingUInt("ConsoleLight-0", number));
    EXPECT_EQ(number, 40U);
    EXPECT_TRUE(GetSettingBool("EnableWebServer", flag));
    EXPECT_FALSE(flag);
    // Looks into the file itself: the change is there as soon as the setter has returned.
    EXPECT_TRUE(
        ReadWholeFile(qEnvironmentVariable("XDG_CONFIG_HOME") + "/Meridax/2.0.ini").contains("ConsoleLight-0=40"));
    RemoveSetting("ConsoleLight-0");
    EXPECT_FALSE(GetSettingUInt("ConsoleLight-0", number));
}

TEST(SettingsStore, WhatAHandHasWrittenIsOnOnlyWhenItSaysSo) {
    for (const char* text : {"true", "1", "Yes", "on"}) EXPECT_TRUE(IsSwitchedOn(QString(text))) << text;
    for (const char* text : {"false", "0", "no", "off", "disabled", ""}) EXPECT_FALSE(IsSwitchedOn(QString(text)));
}

TEST(PasswordHash, MatchesScryptAndCoversAsManyBytesAsCharacters) {
    EXPECT_EQ(HashPassword("").toHex(), HashPassword(QString()).toHex());
    EXPECT_EQ(HashPassword("secret").toHex(), "8f0aa9c8661a72b8ba7edc81f64e98eda75d17bcd0053565fca7726c98c66275");
    EXPECT_EQ(HashPassword("äb"), HashPassword("äc")) << "two characters, two bytes: both of them the first letter's";

    EXPECT_TRUE(HashWallStationPassword("secret").isEmpty()) << "no salt yet";
    EXPECT_TRUE(SetMachineSetting("WallStationPasswordSalt", QByteArray("NaCl")));
    EXPECT_TRUE(HashWallStationPassword("").isEmpty());
    EXPECT_NE(HashWallStationPassword("secret"), HashPassword("secret"));
    EXPECT_EQ(HashWallStationPassword("secret").size(), 32);
}

TEST(SafeFile, KeepsTheOldFileWhenItCannotWrite) {
    TestFolder folder;
    const QString path = folder.path("Tour.tsy");
    EXPECT_TRUE(ReplaceFile(path, "old"));
    EXPECT_TRUE(ReplaceFile(path, "new"));
    EXPECT_EQ(ReadWholeFile(path), "new");
    QString reason;
    EXPECT_FALSE(ReplaceFile(folder.path("missing/Tour.tsy"), "new", &reason));
    EXPECT_EQ(reason, "No such file or directory");
}

TEST(ShowModified, RemembersTheFirstChangeAcrossMidnight) {
    HeldClock clock(QDateTime(QDate(2026, 5, 1), QTime(23, 58)));
    SetShowModified(false);
    SetShowModified(true);
    // 23:58 plus three minutes is 00:01 of the next day; by the time of day alone the difference
    // would be negative. The next SetShowModified(true) must not restart the count, so 180 seconds
    // remain.
    clock.Advance(std::chrono::minutes(3));
    SetShowModified(true);
    EXPECT_EQ(SecondsSinceFirstChange(), 180);
    SetShowModified(false);
    EXPECT_FALSE(showModified || changedSinceCheckpoint);
}

TEST(Random, StaysInItsBoundsAndReachesThem) {
    bool seen[3] = {};
    for (int i = 0; i < 1000; ++i) {
        // Bounds may come in either order; 5 to 7 map to the places 0 to 2.
        const int value = RandomIntBetween(7, 5);
        ASSERT_TRUE(value >= 5 && value <= 7);
        seen[value - 5] = true;
        const double real = RandomRealBetween(-1, 1);
        ASSERT_TRUE(real >= -1 && real <= 1);
    }
    EXPECT_TRUE(seen[0] && seen[1] && seen[2]);
}

TEST(Settings, StayWhenTheDiskHasNoRoomForAChange) {
    // Even 20 is less than the key AllowEthernetAPIConnections takes, which has 27 letters.
    for (const rlim_t room : {0, 20}) {
        SetSettingBool("AllowEthernetAPIConnections", false);
        SetSettingUInt("Count", 1);
        {
            // Ends before the checks, which then run with room again; the other key must also have
            // survived the failed writes.
            const FullDisk full(room);
            SetSettingUInt("Count", 2);
            RemoveSetting("Count");
        }
        EXPECT_EQ(GetSetting("AllowEthernetAPIConnections").toString(), "false");
        EXPECT_EQ(GetSetting("Count").toInt(), 1);
    }
    for (unsigned count = 2; count < 10; ++count) {
        SetSettingUInt("Count", count);
        EXPECT_EQ(GetSetting("Count").toUInt(), count) << "changes of the same size, in quick succession";
    }
    ClearSettings();
    EXPECT_FALSE(GetSetting("Count").isValid());
}
