#include <dlfcn.h>
#include <sys/file.h>

#include <QApplication>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDir>
#include <QMessageBox>
#include <QScopedValueRollback>
#include <QSplashScreen>
#include <clocale>
#include <csignal>
#include <cstdlib>
#include <iostream>

#include "bramble_ui/facade/FacadeCore.h"
#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/screen/KeyHelper.h"
#include "bramble_ui/screen/QueuedScreenLink.h"
#include "bramble_ui/screen/SimulationConsole.h"
#include "bramble_ui/screen/UserInterface.h"
#include "core/CrashHandler.h"
#include "core/Edition.h"
#include "core/EngineState.h"
#include "core/FreedMemory.h"
#include "core/LogFileClass.h"
#include "qvengine_qt.h"
#include "show/ShowFiles.h"
#include "tarsel_ui/EngineWindow.h"

namespace {
/// An exception that leaves the handling of an event ends there, and the show goes on.
class TessaryApplication : public QApplication {
  public:
    using QApplication::QApplication;
    bool notify(QObject* receiver, QEvent* event) override {
        try {
            return QApplication::notify(receiver, event);
        } catch (const std::exception& error) {
            std::cout << error.what() << std::endl;
        } catch (...) {
        }
        return true;
    }
};

/// Shows the operator a message while there is no other window. The last of the buttons is the default one; it is the
/// answer where nobody can see the message but in a terminal.
int ShowMessage(const QString& text, const QString& details,
                std::initializer_list<QMessageBox::StandardButton> buttons) {
    std::cerr << text.toStdString() << ' ' << details.toStdString() << std::endl;
    if (QGuiApplication::platformName() == "offscreen") return std::data(buttons)[buttons.size() - 1];
    QMessageBox message;
    message.setText(text);
    message.setInformativeText(details);
    for (const auto button : buttons) message.setDefaultButton(message.addButton(button));
    return message.exec();
}

/// A file that stands while the program runs. One that stands already belongs to another copy, or to one that did not
/// end in good order: the operator knows which.
class InstanceFile {
  public:
    /// False when the operator doesn't want this copy to run.
    bool Claim() {
        const bool isNew = file_.open(QIODevice::WriteOnly | QIODevice::NewOnly | QIODevice::Unbuffered);
        if (isNew) file_.write("TESSARY");
        const bool isOpen = isNew || file_.open(QIODevice::ReadOnly);
        const bool isHeld = isOpen && flock(file_.handle(), LOCK_EX | LOCK_NB) != 0;
        if (isNew || !file_.exists()) return true;
        // Where nobody can be asked, a console comes back by itself after a power cut.
        if (isOpen && !isHeld && QGuiApplication::platformName() == "offscreen") return true;
        std::cerr << "Found " << file_.fileName().toStdString() << ". ";
        const QString warning =
            "Another copy does run: both would send light, and each would save over the other's show.\n";
        return ShowMessage("It appears that the program is already running.",
                           (isHeld ? warning : "") + "Do you want to run anyway?",
                           {QMessageBox::Yes, QMessageBox::No}) == QMessageBox::Yes;
    }
    void Remove() { file_.remove(); }

  private:
    QFile file_{QDir::tempPath() + "/Tessary.lock"};
};

/// An edit in Blind that would go with the program.
bool IsBlindEditUnrecorded() {
    return facadeCore != nullptr && ProgrammerApi::isBlindMode() && ProgrammerApi::isProgrammerModified();
}

/// The one end of the program, whoever asks for it: the last save, while the windows still stand. Somebody who sits
/// there may stay when no place takes what he has changed. Only who closes the window is asked about his edit in Blind:
/// a script or the action Power Off may end the program at night, and the Power key has switched the console off by
/// now.
void EndProgram(bool isSomebodyThere, bool isByHand) {
    static bool isEnding = false, isAsking = false;
    if (isAsking && !isSomebodyThere) QCoreApplication::exit(1);  // which closes the question too
    if (std::exchange(isEnding, true)) return;
    const auto agrees = [](const QString& question, const QString& details) {
        const QScopedValueRollback asking(isAsking, true);
        return ShowMessage(question, details, {QMessageBox::Yes, QMessageBox::No}) == QMessageBox::Yes;
    };
    const auto stay = [] { isEnding = exitRequested = false; };
    if (isByHand && IsBlindEditUnrecorded() && agrees(ProgrammerApi::blindUpdateQuestion(), {})) {
        ProgrammerApi::blindModeUpdateItem();
        if (IsBlindEditUnrecorded()) return stay();  // the touch screen says why
    }
    const WaitNotice notice(qvengine_qt::tr("Saving the show.\nPlease wait..."));
    QString problem;
    const bool isKept = KeepOpenShow(&problem);
    if (!problem.isEmpty()) {
        engineLog.Write(QString(problem).replace('\n', ' '), LogCode::Software);
        std::cerr << problem.toStdString() << std::endl;
    }
    if (!isKept && isSomebodyThere && QGuiApplication::platformName() != "offscreen" &&
        !agrees(qvengine_qt::tr("The show could not be saved (%1).").arg(problem),
                qvengine_qt::tr("End all the same?"))) {
        return stay();
    }
    QCoreApplication::exit(isKept ? 0 : 1);  // quit would first ask the open windows, which may refuse
}

/// Qt leaves the main loop by exit() when the display server or the desktop session goes away, as when somebody logs
/// out or switches the computer off. What belongs to the main thread ends first then, so this can keep the show while
/// all else still stands. The next start goes on as after a crash.
struct ShowKeeper {
    ~ShowKeeper() {
        if (instanceFile == nullptr) return;
        engineLog.Write("The desktop has gone", LogCode::Software);
        QString problem;
        KeepOpenShow(&problem);
        engineLog.Close();
        instanceFile->Remove();  // the next start has nothing to ask
        std::_Exit(1);           // an ordinary end would destroy what the other threads still use
    }
    InstanceFile* instanceFile = nullptr;  ///< set while the main loop runs
};
thread_local ShowKeeper showKeeper;

/// On some desktops Qt brings GTK along, which would end the program without exit() when the display server goes away.
void RestoreExitWithoutDisplay() {
    using Handler = int (*)(void*);
    const auto setHandler = reinterpret_cast<Handler (*)(Handler)>(dlsym(RTLD_DEFAULT, "XSetIOErrorHandler"));
    if (setHandler != nullptr) setHandler(nullptr);
}

/// When nobody touches keys and mouse for a while, a desktop locks the screen, and the next Go is a letter of the
/// password; then it sends the computer to sleep, and the stage goes dark. This asks it for neither, without waiting
/// for an answer. The wish ends with the program.
void KeepComputerAwake() {
    if (qEnvironmentVariableIsEmpty("DBUS_SESSION_BUS_ADDRESS")) return;  // no desktop, and Qt would start a bus
    const auto ask = [](const QString& service, const QString& interface, const QVariantList& wish) {
        const QString path = '/' + QString(interface).replace('.', '/');
        QDBusMessage call = QDBusMessage::createMethodCall(service, path, interface, "Inhibit");
        call.setArguments(wish);
        QDBusConnection::sessionBus().send(call);
    };
    const QString name = "Tessary", reason = "The stage needs its light";
    const unsigned noWindow = 0, sleepAndLock = 4 | 8;
    // GNOME, Cinnamon and MATE; KDE; Xfce. What a desktop doesn't know, it passes over.
    ask("org.gnome.SessionManager", "org.gnome.SessionManager", {name, noWindow, reason, sleepAndLock});
    ask("org.freedesktop.ScreenSaver", "org.freedesktop.ScreenSaver", {name, reason});
    ask("org.freedesktop.PowerManagement", "org.freedesktop.PowerManagement.Inhibit", {name, reason});
}

void InstallCrashHandler() {
    const QString folder = QDir::homePath() + "/dump";
    QDir().mkpath(folder);
    installCrashHandler(folder);
}
}  // namespace

int main(int argc, char** argv) {
    crashHelperMain(argc, argv);
    KeepFreedMemory();
    // X before Wayland: when a Wayland desktop goes away, Qt calls no exit(), and ShowKeeper couldn't keep the show.
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "xcb;wayland");
    TessaryApplication application(argc, argv);
    std::setlocale(LC_NUMERIC, "C");  // scripts write 70.5 in every country, and Qt has just asked for the local way
    // Closing a window, be it the last one, must not darken the stage.
    QApplication::setQuitOnLastWindowClosed(false);
    InstanceFile instanceFile;
    if (!instanceFile.Claim()) return 1;
    const auto askForExit = [](int) {
        endedBySignal = true;
        RequestEngineExit();
    };
    for (const int signal : {SIGTERM, SIGINT}) std::signal(signal, askForExit);
    // The terminal may go away, which nohup shuts out. That nobody reads what the program prints is no reason to end.
    if (std::signal(SIGHUP, askForExit) == SIG_IGN) std::signal(SIGHUP, SIG_IGN);
    std::signal(SIGPIPE, SIG_IGN);

    const auto isShiftDown = [] { return QGuiApplication::queryKeyboardModifiers().testFlag(Qt::ShiftModifier); };
    const bool wasShiftHeld = isShiftDown();
    KeyHelper keyHelper;
    application.installEventFilter(&keyHelper);

    const QStringList arguments = QCoreApplication::arguments();
    ReadEditionSwitches(arguments);
    QSplashScreen splash(QPixmap(SplashImagePath()), Qt::WindowStaysOnTopHint);
    const auto say = [&](const char* step) { showSplashMessage(&splash, step); };
    splash.show();
    say("Initializing handler");
    InstallCrashHandler();
    say("Loading options");
    QueuedScreenLink screen;
    qvengine_qt engine(arguments, screen);
    say("Starting Engine");
    if (const QString problem = engine.StartEngine(); !problem.isEmpty()) {
        splash.close();  // it would hide the message
        ShowMessage(qvengine_qt::tr("Error initializing application"), problem, {QMessageBox::Ok});
        return 0;
    }
    EngineWindow window;
    for (const QString& argument : arguments) {
        if (argument.compare("--full", Qt::CaseInsensitive) == 0) window.OpenFullWindow();
    }
    QObject::connect(&window, &EngineWindow::CloseChosen,
                     [] { simulationConsole != nullptr ? simulationConsole->closeByHand() : RequestEngineExit(); });
    QObject::connect(&window, &EngineWindow::SecondWindowChosen, ToggleSecondDisplay);
    // A console that only lends its keys to another one has no show to put on a screen.
    if (productMode && !remoteHardware) {
        say("Starting UI");
        // A Shift from before there was a window may have come up unseen.
        StartUserInterface(&splash, keyHelper.isShiftHeld() || (wasShiftHeld && isShiftDown()), screen);
    }
    application.removeEventFilter(&keyHelper);
    say("Starting...");
    splash.close();

    // Only now, for nothing can end an event loop that hasn't begun. A wish from before is repeated every second.
    // Queued, for a timer whose own call asks a question would not call again while that stands.
    QObject::connect(
        &engine, &qvengine_qt::endRequested, &application,
        [](bool isSomebodyThere) { EndProgram(isSomebodyThere, false); }, Qt::QueuedConnection);
    if (simulationConsole != nullptr) {
        QObject::connect(simulationConsole, &SimulationConsole::closed,
                         [](bool isByHand) { EndProgram(true, isByHand); });
    }

    KeepComputerAwake();
    engineLog.Write("Starting Main Loop", LogCode::Software);
    RestoreExitWithoutDisplay();
    showKeeper.instanceFile = &instanceFile;
    const int status = QApplication::exec();
    StopUserInterface();
    showKeeper.instanceFile = nullptr;
    engine.CloseEngine();
    instanceFile.Remove();
    return status;
}
