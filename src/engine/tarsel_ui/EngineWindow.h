#pragma once

#include <QMenu>
#include <QSystemTrayIcon>
#include <QTimer>
#include <QWidget>

#include "tarsel_ui/dialogs/DataLogDialog.h"
#include "tarsel_ui/dialogs/NicSelector.h"
#include "tarsel_ui/views/Windows.h"

/// The engine's small window: how well it keeps its beat. It is normally hidden; the icon in the system tray opens it
/// and offers what an operator does with a running engine. Closing the window hides it and leaves the engine running.
/// On a desktop without a tray the window itself offers the same, and stays within reach.
class EngineWindow : public QWidget {
    Q_OBJECT

  public:
    EngineWindow();

    /// One more window with the cue lists and fixtures.
    void OpenFullWindow();
    const QMenu& menu() const { return menu_; }

  signals:
    /// The operator asked for the end of the program.
    void CloseChosen();
    void SecondWindowChosen();

  protected:
    void closeEvent(QCloseEvent* event) override;
    void changeEvent(QEvent* event) override;

  private:
    void CreateTrayMenu();
    void ShowOutputs();
    /// The icon's tooltip tells of a change for a second.
    void FollowHardware();

    NicSelector nicSelector_;
    DataLogDialog dataLogDialog_;
    std::unique_ptr<ConsoleWindow> outputsWindow_;
    std::vector<std::unique_ptr<MainWindow>> fullWindows_;
    QMenu menu_;
    QSystemTrayIcon trayIcon_;
    QTimer hardwareTimer_;
    bool isHardwareOnline_ = false;
};
