/*
 * Builds the engine's small window around the status read-out and one menu, which the tray icon
 * opens and, on a desktop without a tray, a menu bar holds. The menu leads to the dialogs, to
 * signals that the window's owner has to answer, and to a window of output levels that is built on
 * first use and kept. A timer asks for the hardware state once a second and puts a change in the
 * tooltip. A request to close only hides or minimises the window.
 */
#include "tarsel_ui/EngineWindow.h"

#include <QCloseEvent>
#include <QGridLayout>
#include <QMenuBar>

#include "core/EngineState.h"
#include "tarsel_ui/dialogs/StatusDialog.h"
#include "tarsel_ui/session/EngineConnection.h"

EngineWindow::EngineWindow() {
    auto* const layout = new QGridLayout(this);
    layout->addWidget(new StatusDialog(this), 0, 0);
    CreateTrayMenu();
    trayIcon_.show();
    connect(&hardwareTimer_, &QTimer::timeout, this, &EngineWindow::FollowHardware);
    hardwareTimer_.start(1000);
    // With a tray the window stays hidden after construction. What follows is for a desktop
    // without one.
    if (QSystemTrayIcon::isSystemTrayAvailable()) return;
    auto* const menuBar = new QMenuBar(this);
    menuBar->addMenu(&menu_);
    layout->setMenuBar(menuBar);
    productMode ? showMinimized() : show();  // not in the way of the touch screen
}

void EngineWindow::CreateTrayMenu() {
    menu_.setTitle(tr("Engine"));
    if (productMode) menu_.addAction(tr("Second Window"), this, &EngineWindow::SecondWindowChosen);
    QAction* const selectNetwork = menu_.addAction(tr("Select Network Interface"), &nicSelector_, &QWidget::show);
    // The lock can come and go while the menu exists, so the entry is set anew each time the menu
    // opens.
    connect(&menu_, &QMenu::aboutToShow, this,
            [selectNetwork] { selectNetwork->setEnabled(!EngineConnection::isConsoleLocked()); });
    menu_.addAction(tr("Details"), this, &QWidget::showNormal);
    if (productMode) menu_.addAction(tr("Output Levels"), this, &EngineWindow::ShowOutputs);
    menu_.addAction(tr("Hide"), this, &QWidget::close);
    menu_.addAction(tr("Log DMX") + "...", &dataLogDialog_, &QWidget::show);
    menu_.addAction(tr("Close"), this, &EngineWindow::CloseChosen);
    trayIcon_.setContextMenu(&menu_);
    trayIcon_.setIcon(QIcon(":/qvengine_qt/images/dmxok64x64.png"));
}

void EngineWindow::OpenFullWindow() { fullWindows_.emplace_back(std::make_unique<MainWindow>())->show(); }

void EngineWindow::ShowOutputs() {
    if (outputsWindow_ == nullptr) {
        outputsWindow_ = std::make_unique<ConsoleWindow>(std::make_shared<UISession>(UISession::Refresh::OutputsOnly));
        outputsWindow_->setGeometry(100, 100, 600, 600);
        outputsWindow_->hideToolBar();
        outputsWindow_->addOutputGrid();
    }
    outputsWindow_->show();
    outputsWindow_->activateWindow();
}

void EngineWindow::FollowHardware() {
    // The exchange stores the new state and hands back the old one. After a change the tooltip
    // therefore lasts until the next timeout that finds the same state. The stored state begins as
    // false, so hardware present at the first timeout counts as a change.
    const bool wasOnline = std::exchange(isHardwareOnline_, EngineConnection::isHardwareOnline());
    const QString change = isHardwareOnline_ ? tr("Console Hardware Online ") : tr("No Hardware Detected ");
    trayIcon_.setToolTip(wasOnline == isHardwareOnline_ ? QString() : change);
}

void EngineWindow::closeEvent(QCloseEvent* event) {
    QSystemTrayIcon::isSystemTrayAvailable() ? hide() : showMinimized();
    // An accepted event would let Qt go on with the close.
    event->ignore();
}

void EngineWindow::changeEvent(QEvent* event) {
    QWidget::changeEvent(event);
    if (debugSwitch && event->type() == QEvent::WindowStateChange && isMinimized()) showNormal();
}
