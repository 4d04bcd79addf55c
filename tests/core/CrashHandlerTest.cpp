/*
 * Crashes a child process by a write to null, by endless recursion and by an uncaught exception,
 * and reads the dump it leaves. The crash happens in a second thread while the first waits, and
 * the dump must show both.
 */
#include <gtest/gtest.h>

#include <QDir>
#include <QThread>
#include <csignal>

#include "Support.h"
#include "core/CrashHandler.h"

namespace {
// Not inlined, so that its name stands in the dump; unsanitized, so that the write raises a plain
// SIGSEGV instead of a sanitizer's report.
__attribute__((noinline, no_sanitize("undefined"))) void WriteToNowhere() {
    volatile int* volatile nowhere = nullptr;
    *nowhere = 1;
}

// The addition after the call rules out a tail call, and the volatile local gives each depth a
// frame, so the stack does run out.
[[gnu::noinline]] int CallItselfForEver(int depth) {
    const volatile int kept = depth;
    return kept < 0 ? 0 : CallItselfForEver(depth + 1) + kept;
}

void Recurse() { CallItselfForEver(0); }

[[gnu::noinline]] void ThrowToNobody() { throw std::runtime_error("nobody catches this"); }

/// What a test's child process does: it crashes in a second thread, while the first one waits.
void CrashInThread(const QString& dumpFolder, void (*crash)()) {
    installCrashHandler(dumpFolder);
    // noexcept turns the escaping exception into std::terminate and SIGABRT.
    const std::unique_ptr<QThread> thread(QThread::create([crash]() noexcept {
        const CrashStack stack;
        crash();
    }));
    thread->start();
    thread->wait();
}
}  // namespace

TEST(CrashHandler, LeavesADumpThatNamesTheFunction) {
    struct Case {
        void (*crash)();
        int signal;
        const char* function;
    };
    const Case cases[] = {
        {WriteToNowhere, SIGSEGV, "WriteToNowhere"},
        {Recurse, SIGSEGV, "CallItselfForEver"},
#ifdef __clang__  // it unwinds to the thread's first function; the product is built by g++, and CI runs this with both
        {ThrowToNobody, SIGABRT, "std::terminate"},
#else
        {ThrowToNobody, SIGABRT, "ThrowToNobody"},
#endif
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.function);
        TestFolder folder;
        // The crash ends only a child process, so the parent can look into the folder; the empty
        // pattern accepts any error output.
        EXPECT_EXIT(CrashInThread(folder.path(), c.crash), testing::KilledBySignal(c.signal), "");
        const QStringList dumps = QDir(folder.path()).entryList({"*.dmp"});
        ASSERT_EQ(dumps.size(), 1);
        const QString path = folder.path(dumps.front());
        static const QRegularExpression name(R"(/\d{4}-\d\d-\d\d-\d{6}_core_tests_windows_version\.dmp$)");
        EXPECT_TRUE(name.match(path).hasMatch()) << path.toStdString();
        EXPECT_EQ(ReadWholeFile(folder.path("lastDumpFile.txt")), path.toLocal8Bit());
        const QString dump = ReadWholeFile(path);
        const qsizetype crashed = dump.indexOf(" crashed\n");
        ASSERT_GT(crashed, 0) << dump.toStdString();
        // Searched from the crash mark on, so a mention earlier in the dump does not count.
        EXPECT_GT(dump.indexOf(c.function, crashed), 0) << dump.toStdString();
        EXPECT_TRUE(dump.contains("QThread::wait")) << "the other threads";
    }
}
