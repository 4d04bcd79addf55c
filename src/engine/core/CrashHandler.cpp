#include "core/CrashHandler.h"

#include <cxxabi.h>
#include <elfutils/libdwfl.h>
#include <execinfo.h>
#include <fcntl.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <QDateTime>
#include <QFileInfo>
#include <QProcess>
#include <QTextStream>
#include <atomic>
#include <charconv>
#include <climits>
#include <csignal>
#include <cstring>

#include "core/EngineClock.h"
#include "core/SafeFile.h"

namespace {
constexpr int deepestFrame = 64;
constexpr char helperSwitch[] = "--crash-helper";
constexpr char thisProgram[] = "/proc/self/exe";  // leads to a program that was replaced on disk meanwhile, too

// --- In the crashed program: its heap and locks may be broken, so only system calls and memory that was there before

char dumpFolder[PATH_MAX];
char plainDumpPath[PATH_MAX];
std::atomic_flag hasCrashed;

struct NumberText {
    explicit NumberText(std::uintptr_t number) { *std::to_chars(digits, std::end(digits) - 1, number).ptr = '\0'; }
    char digits[24];
};

/// Starts the helper and lets it look into this process.
pid_t StartHelper(int signal, const void* address) {
    const NumberText process(getpid()), thread(gettid()), signalNumber(signal),
        place(reinterpret_cast<std::uintptr_t>(address));
    const char* const arguments[] = {thisProgram,         helperSwitch, process.digits, thread.digits,
                                     signalNumber.digits, place.digits, dumpFolder,     nullptr};
    int gate[2];
    if (pipe2(gate, O_CLOEXEC) != 0) return -1;
    const pid_t helper = _Fork();  // fork would take the heap's locks
    if (helper == 0) {
        char nothing;
        close(gate[1]);
        if (read(gate[0], &nothing, 1) != 0) _exit(1);
        sigset_t none;
        sigemptyset(&none);
        sigprocmask(SIG_SETMASK, &none, nullptr);
        close_range(3, ~0U, 0);
        execv(thisProgram, const_cast<char* const*>(arguments));
        _exit(1);
    }
    if (helper > 0) prctl(PR_SET_PTRACER, helper, 0, 0, 0);
    close(gate[0]);
    close(gate[1]);  // the gate opens
    return helper;
}

/// False when the helper failed or took more than ten seconds.
bool WaitForHelper(pid_t helper) {
    constexpr timespec pause{0, 10'000'000};
    for (int tries = 0; tries < 1000; ++tries) {
        int status;
        if (waitpid(helper, &status, WNOHANG) == helper) return WIFEXITED(status) && WEXITSTATUS(status) == 0;
        nanosleep(&pause, nullptr);
    }
    kill(helper, SIGKILL);
    return false;
}

/// The crashed thread's stack without names of files, for when the helper could not work.
void WritePlainDump() {
    const int file = open(plainDumpPath, O_WRONLY | O_CREAT | O_TRUNC, 0644);
    if (file < 0) return;
    void* frames[deepestFrame];
    backtrace_symbols_fd(frames, backtrace(frames, deepestFrame), file);
    close(file);
}

void OnCrash(int signal, siginfo_t* info, void*) {
    while (hasCrashed.test_and_set()) pause();  // a second thread crashed meanwhile; the program ends with the first
    const pid_t helper = StartHelper(signal, info->si_addr);
    if (helper < 0 || !WaitForHelper(helper)) WritePlainDump();
    // Once more without the handler: for the true exit status, and a core file where the system keeps them.
    std::signal(signal, SIG_DFL);
    raise(signal);
}

// --- In the helper, a healthy process

struct StackWriter {
    QTextStream& out;
    pid_t crashedThread;
    int frame = 0;
    bool hasCrashedStack = false;
};

QString FunctionName(const char* symbol) {
    if (symbol == nullptr) return "?";
    char* const name = abi::__cxa_demangle(symbol, nullptr, nullptr, nullptr);
    const QString text = name != nullptr ? name : symbol;
    free(name);
    return text;
}

int WriteFrame(Dwfl_Frame* frame, void* argument) {
    auto& writer = *static_cast<StackWriter*>(argument);
    Dwarf_Addr address;
    bool isExact;
    if (!dwfl_frame_pc(frame, &address, &isExact)) return DWARF_CB_ABORT;
    if (!isExact) --address;  // from where the call returns to into the call itself
    const char* object = "?";
    const char* function = nullptr;
    const char* file = "?";
    int line = 0;
    Dwarf_Addr base = 0;
    if (Dwfl_Module* module = dwfl_addrmodule(dwfl_thread_dwfl(dwfl_frame_thread(frame)), address)) {
        object = dwfl_module_info(module, nullptr, &base, nullptr, nullptr, nullptr, nullptr, nullptr);
        function = dwfl_module_addrname(module, address);
        Dwfl_Line* source = dwfl_module_getsrc(module, address);
        if (source != nullptr) file = dwfl_lineinfo(source, nullptr, &line, nullptr, nullptr, nullptr);
    }
    writer.out << "  #" << writer.frame << ' ' << FunctionName(function) << " (" << file << ':' << line << ") "
               << object << "+0x" << QString::number(address - base, 16) << '\n';
    return ++writer.frame < deepestFrame ? DWARF_CB_OK : DWARF_CB_ABORT;
}

int WriteThread(Dwfl_Thread* thread, void* argument) {
    auto& writer = *static_cast<StackWriter*>(argument);
    const pid_t id = dwfl_thread_tid(thread);
    writer.out << "\nThread " << id << (id == writer.crashedThread ? " crashed" : "") << '\n';
    writer.frame = 0;
    dwfl_thread_getframes(thread, WriteFrame, argument);
    if (id == writer.crashedThread) writer.hasCrashedStack = writer.frame > 0;
    return DWARF_CB_OK;
}

/// False when the system doesn't let this process look into the other.
bool WriteStacks(QTextStream& out, pid_t process, pid_t crashedThread) {
    static constexpr Dwfl_Callbacks callbacks{dwfl_linux_proc_find_elf, dwfl_standard_find_debuginfo, nullptr, nullptr};
    const std::unique_ptr<Dwfl, decltype(&dwfl_end)> stacks(dwfl_begin(&callbacks), dwfl_end);
    StackWriter writer{out, crashedThread};
    if (dwfl_linux_proc_report(stacks.get(), process) != 0 || dwfl_report_end(stacks.get(), nullptr, nullptr) != 0 ||
        dwfl_linux_proc_attach(stacks.get(), process, false) != 0) {
        return false;
    }
    dwfl_getthreads(stacks.get(), WriteThread, &writer);
    return writer.hasCrashedStack;
}
}  // namespace

void crashHelperMain(int argc, char** argv) {
    if (argc != 7 || std::strcmp(argv[1], helperSwitch) != 0) return;
    const pid_t process = std::atoi(argv[2]), crashedThread = std::atoi(argv[3]);
    const QString folder = QFile::decodeName(argv[6]);
    const QFileInfo program(QFile::symLinkTarget(thisProgram));
    const QString time = GetLocalTime().toString("yyyy-MM-dd-hhmmss");
    const QString path = QString("%1/%2_%3_windows_version.dmp").arg(folder, time, program.baseName());

    qunsetenv("DEBUGINFOD_URLS");  // the names that are here must do: no server is asked for more
    QByteArray text;
    QTextStream out(&text);
    out << time << ": " << strsignal(std::atoi(argv[4])) << " at address 0x"
        << QString::number(std::strtoull(argv[5], nullptr, 10), 16) << '\n';
    const bool hasStacks = WriteStacks(out, process, crashedThread);
    out.flush();
    if (!hasStacks || !ReplaceFile(path, text)) {
        qWarning("Error writing minidump: %s", path.toLocal8Bit().constData());
        _exit(1);
    }
    ReplaceFile(folder + "/lastDumpFile.txt", QFile::encodeName(path));
    QProcess::startDetached(program.path() + "/crashreporter", {""});
    _exit(0);
}

void installCrashHandler(const QString& folder) {
    static bool isInstalled = false;
    if (std::exchange(isInstalled, true)) return;
    static const CrashStack stack;
    qstrncpy(dumpFolder, QFile::encodeName(folder), sizeof dumpFolder);
    qstrncpy(plainDumpPath, QFile::encodeName(folder + "/crash.dmp"), sizeof plainDumpPath);
    void* frame;
    backtrace(&frame, 1);  // its first call loads a library, which a crashed program could not
    struct sigaction action {};
    action.sa_sigaction = OnCrash;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK;
    sigfillset(&action.sa_mask);
    for (const int signal : {SIGSEGV, SIGBUS, SIGILL, SIGFPE, SIGABRT}) sigaction(signal, &action, nullptr);
}

CrashStack::CrashStack() : memory_(mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0)) {
    const stack_t stack{memory_, 0, size};
    sigaltstack(&stack, nullptr);
}

CrashStack::~CrashStack() {
    const stack_t none{nullptr, SS_DISABLE, 0};
    sigaltstack(&none, nullptr);
    munmap(memory_, size);
}
