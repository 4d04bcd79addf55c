#pragma once

#include "bramble_ui/frame/PanelHost.h"

class QSplashScreen;
class QueuedScreenLink;
class SimulationConsole;

// The life of the touch screen, all on the GUI thread: it starts after the engine, and stops before it.

/// Every panel that the product has.
PanelRows allPanels();

/// Opens the show through the facade, builds the main window and shows it. A clean start forgets all settings. The
/// splash screen, which tells the steps, may be null. Closing the main window asks the engine to end the program.
void StartUserInterface(QSplashScreen* splash, bool cleanStart, const QueuedScreenLink& engineLink,
                        const PanelRows& panels = allPanels());
/// Hides the main window, deletes all that refreshes itself, then the facade, which saves the show.
void StopUserInterface();
/// While one lives, the touch screen asks for patience; nothing happens where there is none.
class WaitNotice {
  public:
    explicit WaitNotice(const QString& text);
    ~WaitNotice();
    WaitNotice(const WaitNotice&) = delete;
    WaitNotice& operator=(const WaitNotice&) = delete;

  private:
    int notice_ = 0;
};

/// Opens the view for a second monitor, which it fills if there is one beside the console's, or takes it away again. It
/// also goes with that monitor. Nothing happens while the touch screen does not run.
void ToggleSecondDisplay();

/// Shows a step of the start on the splash screen at once.
void showSplashMessage(QSplashScreen* splash, const QString& message);

/// Null before the first start. The window outlives the stop, hidden and idle.
inline SimulationConsole* simulationConsole = nullptr;
