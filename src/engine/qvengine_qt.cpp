#include "qvengine_qt.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <QCoreApplication>
#include <QDir>
#include <QHostAddress>
#include <QProcess>
#include <QStandardPaths>

#include "SystemStart.h"
#include "core/EngineState.h"
#include "core/LogFileClass.h"
#include "core/LogPlace.h"
#include "core/SettingsStore.h"
#include "programming/keys/MainConsole.h"
#include "show/ShowChange.h"

namespace {
/// Where the maker installs the program on a console's own disk, and keeps its logs there.
constexpr char consoleFolder[] = "/opt/Meridax";

/// Keeps two copies of the program from starting at the same moment; gone when the block ends, or with the program.
class StartGuard {
  public:
    explicit StartGuard(const QString& name) {
        const QString folder = QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation);
        file_ = open(QFile::encodeName(folder + "/" + name).constData(), O_CREAT | O_RDWR | O_CLOEXEC, 0600);
        isAlone_ = file_ < 0 || flock(file_, LOCK_EX | LOCK_NB) == 0;
    }
    ~StartGuard() {
        if (file_ >= 0) close(file_);
    }
    StartGuard(const StartGuard&) = delete;
    StartGuard& operator=(const StartGuard&) = delete;
    bool IsAlone() const { return isAlone_; }

  private:
    int file_;
    bool isAlone_;
};

/// Restarts the computer or switches it off five seconds from now, when this program has ended.
void StartPowerCommand(bool isRestart) {
    const QString notice = isRestart ? "This system will restart. This action can not be canceled."
                                     : "This system will shut down. This action can not be canceled.";
    QProcess::startDetached("sh",
                            {"-c", "sleep 5; exec shutdown \"$1\" now \"$2\"", "sh", isRestart ? "-r" : "-P", notice});
}
}  // namespace

qvengine_qt::qvengine_qt(const QStringList& arguments, ScreenLink& screen) : arguments_(arguments), screen_(screen) {
    connect(&statusTimer_, &QTimer::timeout, this, &qvengine_qt::TimerEvent);
}

qvengine_qt::~qvengine_qt() { CloseEngine(); }

QString qvengine_qt::StartEngine() {
    applicationDir = QCoreApplication::applicationDirPath();
    consoleBuild = applicationDir.compare(consoleFolder, Qt::CaseInsensitive) == 0;
    engineLog.Open(LogBasePath());
    SetSettingBool("DumpInProgress", false);
    ReadSwitches();
    const StartGuard program("MeridaxAppRunningEvent");
    if (!remoteHardware && !program.IsAlone()) return tr("Program already running");
    const StartGuard hardware("MeridaxAppHWEvent");
    if (!noHardware && !hardware.IsAlone()) return tr("Hardware in Use");

    isRunning_ = true;
    SystemStart(screen_, [this](bool isRestart) {
        power_ = isRestart ? Power::Restart : Power::Off;
        RequestEngineExit();
    });
    loopThread_ = std::make_unique<EngineLoopThread>();
    loopThread_->start();
    // A console that lends its keys and faders to another one has no show of its own.
    ReadShowSwitches();
    if (!remoteHardware && !productMode) OpenFirstShow(startChoice);  // in the product the touch screen does it
    statusTimer_.start(1000);
    return {};
}

void qvengine_qt::ReadSwitches() {
    for (qsizetype i = 1; i < arguments_.size(); ++i) {
        const QString argument = arguments_[i].toLower();
        if (argument == "/debug") debugSwitch = true;
        if (argument == "/nohw") noHardware = true;
        if (argument != "/remotehw") continue;
        // The main console's address and this station's number follow it; without both, this is a console of its own.
        remoteHardware = i + 2 < arguments_.size();
        mainConsole.address = QHostAddress(arguments_.value(i + 1)).toIPv4Address();
        mainConsole.stationNumber = arguments_.value(i + 2).toInt();
        i += 2;
    }
}

/// The last path of "--file=" and "--newfile=" counts for both.
void qvengine_qt::ReadShowSwitches() {
    bool opensFile = false;
    for (const QString& argument : arguments_) {
        for (const QString option : {"--file=", "--newfile="}) {
            if (!argument.startsWith(option, Qt::CaseInsensitive)) continue;
            startChoice.path = argument.mid(option.size());
            opensFile |= option == "--file=";
        }
    }
    startChoice.isNew = !startChoice.path.isEmpty() && !opensFile;
}

void qvengine_qt::TimerEvent() {
    if (exitRequested) emit endRequested(!endedBySignal && power_ == Power::Stay);
}

void qvengine_qt::CloseEngine() {
    if (!isRunning_) return;
    isRunning_ = false;
    statusTimer_.stop();
    loopThread_.reset();
    SystemShutdown();
    if (power_ != Power::Stay) StartPowerCommand(power_ == Power::Restart);
}
