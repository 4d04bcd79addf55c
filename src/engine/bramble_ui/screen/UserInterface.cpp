/*
 * Starts and stops the touch screen and serves what the engine asks of it meanwhile. The start
 * loads style and fonts, then creates the facade, then the main window, and only then connects the
 * engine's signals, since the receivers must exist. The stop takes the second display away first
 * and the facade last. The main window stays behind a stop and is deleted by the next start. Wait
 * notices and the second display do nothing as long as consoleDisplay is null.
 */
#include "bramble_ui/screen/UserInterface.h"

#include <QSaveFile>
#include <QScreen>
#include <QSplashScreen>

#include "bramble_ui/facade/EngineInterface.h"
#include "bramble_ui/facade/PlaybackStateClass.h"
#include "bramble_ui/panels/PanelTables.h"
#include "bramble_ui/prompts/Prompt.h"
#include "bramble_ui/screen/QueuedScreenLink.h"
#include "bramble_ui/screen/SecondDisplay.h"
#include "bramble_ui/screen/SimulationConsole.h"
#include "bramble_ui/widgets/Resources.h"
#include "core/EngineState.h"
#include "core/LogFileClass.h"

namespace {
// Owned here from start to stop. Signals connected with it as their receiver are cut when it is
// deleted, so none of them reaches a facade that has gone.
std::unique_ptr<EngineInterface> facade;
std::unique_ptr<SecondDisplay> secondDisplay;

/// Empty when the file can't be read.
QString ReadTextFile(const QString& path) {
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
}

void LoadStyleSheet() { qApp->setStyleSheet(ReadTextFile(":/style.css")); }

/// As if the operator had pressed Power twice: the pop-up counts down to the end.
void ShowPowerPanel() {
    consoleDisplay->displayPowerPanel();
    consoleDisplay->buttonDown(ConsoleKey::power);
    consoleDisplay->buttonUp(ConsoleKey::power);
}

void saveScreenShot() {
    // The milliseconds in the name keep two pictures taken within one second apart.
    const QString path =
        QDir::homePath() + "/ScreenShot_" + QDateTime::currentDateTime().toString("d_M_yyyy-hh_mm_ss_zzz") + ".png";
    QSaveFile file(path);
    // QSaveFile puts the file in its place only on commit(), so a failed write leaves no half
    // picture behind. A failure at any of the three steps ends in the log.
    if (file.open(QIODevice::WriteOnly) && simulationConsole->grab().save(&file, "PNG") && file.commit()) return;
    engineLog.Write("Could not write " + path, LogCode::Software);
}
}  // namespace

PanelRows allPanels() {
    PanelRows all;
    // The tables are functions, called one after the other; their panels keep this order in the
    // result.
    for (const auto table : {commonPanels, manualPanels, recordPanels, playbackPanels, setupPanels, utilityPanels}) {
        std::ranges::copy(table(), std::back_inserter(all));
    }
    return all;
}

void showSplashMessage(QSplashScreen* splash, const QString& message) {
    if (splash == nullptr) return;
    splash->showMessage(message, Qt::AlignHCenter | Qt::AlignBottom, Qt::white);
    // The start blocks the event loop, so without this the message would not be painted until
    // later.
    QCoreApplication::processEvents();
}

void StartUserInterface(QSplashScreen* splash, bool cleanStart, const QueuedScreenLink& engineLink,
                        const PanelRows& panels) {
    LoadStyleSheet();
    showSplashMessage(splash, QSplashScreen::tr("Loading fonts"));
    ui::fontFamily(ui::Typeface::Text);
    showSplashMessage(splash, QSplashScreen::tr("Opening show"));
    facade = std::make_unique<EngineInterface>(nullptr, cleanStart);
    showSplashMessage(splash, QSplashScreen::tr("Initializing UI"));
    // The pointer is null before the old window is destroyed, so nothing that runs during its
    // destruction can reach it through the global.
    delete std::exchange(simulationConsole, nullptr);  // of a start before this one
    simulationConsole = new SimulationConsole(panels);
    if (secondWindow) ToggleSecondDisplay();
    showSplashMessage(splash, QSplashScreen::tr("Starting JSON"));

    QObject::connect(simulationConsole, &SimulationConsole::closed, RequestEngineExit);
    QObject::connect(&engineLink, &QueuedScreenLink::powerPanelRequested, consoleDisplay, ShowPowerPanel);
    QObject::connect(&engineLink, &QueuedScreenLink::screenShotRequested, consoleDisplay, saveScreenShot);
    // Goes to the last playlist, counted from 0: with three playlists that is 2. With none, max()
    // keeps it at 0 instead of -1.
    QObject::connect(&engineLink, &QueuedScreenLink::playlistsReleased, facade.get(),
                     [] { playbackState().setCurrentPlaylist(std::max(PlaylistApi::playlistCount() - 1, 0)); });
    QObject::connect(&engineLink, &QueuedScreenLink::domainChanged, facade.get(), &EngineInterface::domainChanged);
    QObject::connect(&engineLink, &QueuedScreenLink::quillnetOffsetWritten, facade.get(),
                     SettingsApi::setQuillnetOffset);
    simulationConsole->show();
    simulationConsole->activateWindow();
    // Shown only now, since the prompt needs the touch screen to appear on.
    if (const QString message = ShowApi::takeStartMessage(); !message.isEmpty()) prompt().showMessage(message);
    OutputApi::rebuildOutputRouting();
}

// Can be called without a start: both owners may be empty and the window null.
void StopUserInterface() {
    secondDisplay.reset();
    if (simulationConsole != nullptr) simulationConsole->shutDown();
    facade.reset();
}

WaitNotice::WaitNotice(const QString& text) {
    if (consoleDisplay == nullptr) return;
    notice_ = static_cast<int>(prompt().showWait(text));
    // Input is left out, so that a tap can't set off something new in the middle of the work.
    QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);  // it is painted before the waiting begins
}

WaitNotice::~WaitNotice() {
    if (consoleDisplay != nullptr) prompt().close(Prompt::Notice(notice_));
}

void ToggleSecondDisplay() {
    if (consoleDisplay == nullptr) return;
    // A display that exists but is hidden isn't taken away but replaced by a new one.
    if (secondDisplay && secondDisplay->isVisible()) return secondDisplay.reset();
    secondDisplay = std::make_unique<SecondDisplay>();
    const QList<QScreen*> screens = QGuiApplication::screens();
    const QScreen* const taken = QGuiApplication::screenAt(simulationConsole->geometry().center());
    if (screens.size() > 1) {
        // Takes the first screen that doesn't hold the middle of the console: the second if the
        // console is on the first, otherwise the first.
        const QScreen* const free = screens[screens.front() == taken ? 1 : 0];
        // On the only monitor that is left, it would lie over the console.
        QObject::connect(qApp, &QGuiApplication::screenRemoved, secondDisplay.get(), [free](const QScreen* gone) {
            if (gone == free || QGuiApplication::screens().size() == 1) secondDisplay.reset();
        });
        secondDisplay->setGeometry(free->geometry());
        return secondDisplay->showFullScreen();
    }
    // With one monitor it becomes an ordinary window, starting one pixel to the right of the
    // console's width.
    secondDisplay->setGeometry(QRect({ConsoleDisplay::screenSize.width() + 1, 0}, SecondDisplay::screenSize));
    secondDisplay->showNormal();
}
