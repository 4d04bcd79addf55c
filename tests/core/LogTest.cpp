/*
 * Tests two logs: LogFileClass, which writes numbered files and whose Write must return even while
 * the disk hangs, and MessageLogClass, which holds a bounded list of coloured messages in memory.
 * The file tests read their results after Close, since a line may reach the file later than Write
 * returns.
 */
#include <fcntl.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <QFile>
#include <future>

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
    // The newest run is number 1, so after twelve runs file 10 holds run 12 - 9 = 3, and runs 1
    // and 2 are gone.
    EXPECT_TRUE(ReadWholeFile(folder.path("System-1.log")).endsWith("\trun 12\n"));
    EXPECT_TRUE(ReadWholeFile(folder.path("System-10.log")).endsWith("\trun 3\n"));
    EXPECT_FALSE(QFile::exists(folder.path("System-11.log")));
}

TEST(LogFile, BeginsAnewWhenItIsLong) {
    TestFolder folder;
    LogFileClass log;
    log.Open(folder.path("System"));
    // Lets the opening line reach the file before its size is changed from outside.
    log.Finish();
    QFile(folder.path("System-1.log")).resize(100'000'000);
    log.Write("next", LogCode::Software);
    log.Close();
    EXPECT_EQ(QFile(folder.path("System-2.log")).size(), 100'000'000);
    EXPECT_TRUE(ReadWholeFile(folder.path("System-1.log")).endsWith("\tnext\n"));
}

TEST(LogFile, KeepsNobodyWaitingForItsDisk) {
    const TestFolder folder;
    LogFileClass log;
    log.Open(folder.path("System"));
    // In the file's place a full pipe, which holds up whoever writes as a disk does that hangs.
    int file = 0, pipe[2];
    // Asks /proc what a descriptor points to; the loop counts up from 0 until it meets the log
    // file's own.
    const auto name = [&] { return QFile::symLinkTarget("/proc/self/fd/" + QString::number(file)); };
    while (name() != folder.path("System-1.log")) ASSERT_LT(++file, 1000);
    ASSERT_EQ(pipe2(pipe, O_CLOEXEC), 0);
    // F_SETPIPE_SZ returns the real capacity, which may exceed 4096, so these bytes fill the pipe
    // to the brim.
    QByteArray bytes(fcntl(pipe[1], F_SETPIPE_SZ, 4096), '.');
    ASSERT_EQ(write(pipe[1], bytes.data(), bytes.size()), bytes.size());
    // The pipe takes over the log's descriptor number, so the log goes on writing without
    // noticing.
    dup3(pipe[1], file, O_CLOEXEC);
    close(pipe[1]);

    const std::future<void> speaker = std::async(std::launch::async, [&] {
        for (const char* line : {"first", "second"}) log.Write(line, LogCode::Software);
    });
    EXPECT_EQ(speaker.wait_for(std::chrono::seconds(5)), std::future_status::ready);
    // Emptying the pipe lets the held-up writer go on; after that Close can finish and leave both
    // lines for the next read.
    EXPECT_EQ(read(pipe[0], bytes.data(), bytes.size()), bytes.size());
    speaker.wait();
    log.Close();
    bytes.truncate(read(pipe[0], bytes.data(), bytes.size()));
    close(pipe[0]);
    EXPECT_TRUE(bytes.contains("\tfirst\n") && bytes.endsWith("\tsecond\n")) << bytes.toStdString();
}

TEST(LogFile, WritesEachLineOnceWithItsWords) {
    TestFolder folder;
    HeldClock clock(QDateTime(QDate(2026, 3, 5), QTime(7, 8, 9, 45)));
    LogFileClass log;
    log.Open(folder.path("System"));
    log.Write("Panel", LogCode::Quendal);
    // Same text as the line before, so nothing is written although the code differs; after Odd,
    // Panel is written again.
    log.Write("Panel", LogCode::CriticalSoftware);
    log.Write("Odd", static_cast<LogCode>(999));
    log.Write("Panel", LogCode::StatusLog);
    log.Close();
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
    // Unknown words are passed over, case does not matter and a later colour beats an earlier one.
    // Without the closing bracket the words still count, but the text stays whole.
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
    // Cue numbers are in thousandths: 12500 prints as 12.5. An empty name, as in the next call,
    // takes its blank along.
    log.PostCueMessage("Cue ", {12500, "Intro", "Main"});
    log.PostCueMessage("Cue ", {12500, "", "Main"}, MessageColour::Plain, false, false, " done");
    EXPECT_EQ(log.entries()[0].text, "Cue 12.5 Intro, Main");
    EXPECT_EQ(log.entries()[1].text, "Cue 12.5, Main done");
}
