#pragma once

#include <QString>
#include <cstddef>

// A crash leaves a dump: a text that names the signal and shows the stack of every thread, with functions, files and
// lines. Because nothing in a crashed program can be relied on, a fresh process of the same program reads the stacks
// from outside and writes the dump; the other threads run on meanwhile, and the stage keeps its light.

/// The first call in main: writes the dump and ends the process when this process was started for that, returns
/// otherwise.
void crashHelperMain(int argc, char** argv);

/// Dumps go to this folder from now on, as "2026-06-01-200000_tessary_windows_version.dmp"; "lastDumpFile.txt" beside
/// them names the latest. Afterwards "crashreporter" is started when it lies beside the program. A second call does
/// nothing.
void installCrashHandler(const QString& folder);

/// The stack on which its thread handles a crash; without it, an endless recursion leaves no dump. One lives in each
/// thread's run, from the first line on; the run is noexcept, for Qt would catch an exception and lose its stack. The
/// main thread has its own from installCrashHandler.
class CrashStack {
  public:
    CrashStack();
    ~CrashStack();
    CrashStack(const CrashStack&) = delete;
    CrashStack& operator=(const CrashStack&) = delete;

  private:
    static constexpr std::size_t size = 64 * 1024;
    void* memory_;
};
