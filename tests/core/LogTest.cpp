#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <QFile>

#include "Support.h"
#include "core/EngineClock.h"
#include "core/LogFileClass.h"
#include "core/MessageLogClass.h"

TEST(LogFile, KeepsTheLogsOfTenRuns) {
    TestFolder folder;
    for (int run = 1; run <= 12; ++run) {
        LogFileClass log;
        log.Write("before", LogCode::Software);
        log.Open(folder.path("System"));
        log.Write("run " + QString::number(run), LogCode::Software);
        EXPECT_TRUE(log.Close());
        EXPECT_FALSE(log.Close());
        log.Write("after", LogCode::Software);
    }
    EXPECT_TRUE(ReadWholeFile(folder.path("System-1.log")).endsWith("\trun 12\n"));
    EXPECT_TRUE(ReadWholeFile(folder.path("System-10.log")).endsWith("\trun 3\n"));
    EXPECT_FALSE(QFile::exists(folder.path("System-11.log")));
}

TEST(LogFile, BeginsAnewWhenItIsLong) {
    TestFolder folder;
    LogFileClass log;
    log.Open(folder.path("System"));
    QFile(folder.path("System-1.log")).resize(100'000'000);
    log.Write("next", LogCode::Software);
    EXPECT_EQ(QFile(folder.path("System-2.log")).size(), 100'000'000);
    EXPECT_TRUE(ReadWholeFile(folder.path("System-1.log")).endsWith("\tnext\n"));
}

TEST(LogFile, WritesEachLineOnceWithItsWords) {
    TestFolder folder;
    HeldClock clock(QDateTime(QDate(2026, 3, 5), QTime(7, 8, 9, 45)));
    LogFileClass log;
    log.Open(folder.path("System"));
    log.Write("Panel", LogCode::Quendal);
    log.Write("Panel", LogCode::CriticalSoftware);
    log.Write("Odd", static_cast<LogCode>(999));
    log.Write("Panel", LogCode::StatusLog);
    EXPECT_EQ(ReadWholeFile(folder.path("System-1.log")),
              "2026-03-05 7:08:09.045\tDiag\tSoftware\tLog File Version 2.0.0\n"
              "2026-03-05 7:08:09.045\tHardware\tQuendal\tPanel\n"
              "2026-03-05 7:08:09.045\tCrit\t??\tOdd\n"
              "2026-03-05 7:08:09.045\tUser\tStatus Log\tPanel\n");
}

TEST(MessageLog, ReadsTheMarkupInFrontOfAText) {
    struct Case {
        const char* posted;
        const char* text;
        MessageColour colour;
        bool bold;
    };
    const Case cases[] = {
        {"DBO Active", "DBO Active", MessageColour::Plain, false},
        {"<bold;red>DBO Active", "DBO Active", MessageColour::Red, true},
        {"<blue;odd;Green>Go", "Go", MessageColour::Green, false},
        {"<BOLD", "<BOLD", MessageColour::Plain, true},
    };
    for (const Case& c : cases) {
        MessageLogClass log(10);
        log.Post(c.posted);
        const MessageLogClass::Entry& entry = log.entries().front();
        EXPECT_EQ(entry.text, c.text);
        EXPECT_EQ(entry.colour, c.colour) << c.posted;
        EXPECT_EQ(entry.bold, c.bold) << c.posted;
    }
}

TEST(MessageLog, DropsTheOldest) {
    MessageLogClass log(3);
    for (const char* text : {"1", "2", "3", "4"}) log.Post(text);
    EXPECT_EQ(log.entries().front().text, "2");
    log.Clear();
    EXPECT_TRUE(log.entries().empty());
    log.PostCueMessage("Cue ", {12500, "Intro", "Main"});
    log.PostCueMessage("Cue ", {12500, "", "Main"}, MessageColour::Plain, false, false, " done");
    EXPECT_EQ(log.entries()[0].text, "Cue 12.5 Intro, Main");
    EXPECT_EQ(log.entries()[1].text, "Cue 12.5, Main done");
}
