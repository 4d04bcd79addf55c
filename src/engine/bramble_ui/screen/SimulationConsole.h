#pragma once

#include <QMainWindow>
#include <QTimer>
#include <bitset>

#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/frame/PanelHost.h"
#include "bramble_ui/screen/EncoderSpeedTracker.h"

class PcKeyboard;
class SimulatedSurface;

/// The main window: the touch screen amid a working model of the control surface. Mouse, PC keyboard and hardware all
/// work the same widgets of that model, whose signals meet here, are logged, and go on to the console display. On the
/// console itself, where a marker file says so, the model is hidden and the screen fills the window.
/// The facade must exist from its construction to shutDown. GUI thread only.
class SimulationConsole : public QMainWindow {
    Q_OBJECT

  public:
    explicit SimulationConsole(const PanelRows& panels);
    ~SimulationConsole() override;

    /// Hides the window and deletes the touch screen with all its panels and timers. What is left does nothing.
    void shutDown();
    /// Somebody wants to end the program. While the console is locked, he has to know the password; while a playlist, a
    /// memory or a light is up, he has three seconds to think better of it.
    void closeByHand();

    SimulationButton* keyButton(ConsoleKeyCode code) const { return controls_.keyButton(code); }
    SimulationSlider* faderSlider(ConsoleFaderId id) const { return controls_.faderSlider(id); }

  public slots:
    void buttonDown(const QVariant& key);
    void buttonUp(const QVariant& key);
    void consoleDisplayStateChanged(int state);

  signals:
    /// The program is to end. By hand, when somebody has closed the window himself.
    void closed(bool isByHand);

  protected:
    void showEvent(QShowEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void changeEvent(QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void keyReleaseEvent(QKeyEvent* event) override;

  private:
    void connectControls();
    void connectHardware();
    void moveRealFader(ConsoleFaderId id, int level);
    void putFader(ConsoleFaderId id, int level);
    void placeFader(ConsoleFaderId id, int level);
    void placeMasterFaders();
    void pressKey(ConsoleKeyCode code, bool isDown);
    void processKey(ConsoleKeyCode code, bool isDown, bool isLogged = true);
    void processEncoderTick(int index, int ticks);
    void processSlider(ConsoleFaderId id, int value);
    void savePosition();
    void endByHand();

    const bool isDisplayOnly_;
    SimulatedSurface* const surface_;
    const SimulatedControls& controls_;
    std::unique_ptr<ConsoleDisplay> display_;
    std::unique_ptr<PcKeyboard> keyboard_;
    std::array<EncoderSpeedTracker, consoleEncoderCount> speeds_;
    std::array<int, ConsoleFader::count> reportedValues_{};
    std::bitset<ConsoleFader::count> isRealFaderFound_;
    QTimer flashTimer_;
    bool isPositionToBeSaved_ = false;
};
