#pragma once

#include <QGraphicsView>
#include <QStringList>
#include <functional>
#include <memory>

#include "bramble_ui/frame/softkeys/SoftkeyList.h"
#include "bramble_ui/frame/surface/SimulatedControls.h"
#include "core/ConsoleControls.h"

class PanelHost;
enum class PanelId;
enum class Tab;

/// The touch screen in its bezel. Every key, encoder and fader of the console, real or simulated, enters here on its
/// way to the panels; and through here the panels light the console's lamps, on the simulated surface and on the
/// hardware alike, and ask for pop-ups. A lamp that is set to what it shows costs nothing. There is one, reached
/// through `consoleDisplay`; it owns the scene, and so every panel. GUI thread only.
class ConsoleDisplay : public QWidget {
    Q_OBJECT

  public:
    static constexpr QSize screenSize{800, 480};
    static constexpr int bezelWidth = 20;

    /// The controls outlive the display.
    ConsoleDisplay(const SimulatedControls& controls, QWidget* parent);
    ~ConsoleDisplay() override;

    // --- Put together by the main window ---

    /// The tab panel names itself before it makes the panels, which may then ask for it.
    void setHost(PanelHost* host) { host_ = host; }
    void setScene(std::unique_ptr<QGraphicsScene> scene);
    /// Is offered every key of the PC keyboard before any widget, and says whether it took it.
    void setKeyEventTaker(std::function<bool(QKeyEvent*)> taker) { keyEventTaker_ = std::move(taker); }

    PanelHost* host() const { return host_; }
    QGraphicsView* view() const { return view_; }

    // --- Pop-ups and tabs; keyboard, keypad, date editor and message box are the Prompt's ---

    void displayPopup(PanelId id);
    void displayPowerPanel();
    void displayNetworkDeviceSelector();
    void displayHardwareTest(bool userTest);
    /// In place of the top pop-up.
    void displayLockPanel();
    /// Closes the main window, which ends the program in good order.
    void endProgram() { window()->close(); }

    // --- Lamps and texts of the surface. A code, id or index that names no control changes nothing ---

    void setKeyColor(ConsoleKeyCode firstKey, const QColor& color, int count = 1);
    void setKeyBlink(ConsoleKeyCode firstKey, quint32 pattern, int count = 1);
    void setKeyLight(ConsoleKeyCode key, const QColor& color, quint32 pattern);
    void resetHelpKeyColor();
    /// The ring, always steady.
    void setEncoderColor(int index, const QColor& color);
    void clearAllLeds();
    /// Of a simulated key or fader.
    void setKeyText(int code, const QString& text);
    void setEncoderLabel(int index, const QString& text);
    void setEncoderText(int index, const QString& text);

    // --- The surface's own state ---

    const SimulatedControls& controls() const { return controls_; }
    bool shiftState() const;
    /// The one way to change it: the hardware link, the facade and the widgets all hear of it.
    void setShiftState(bool isHeld);
    /// Turns the simulated encoder, whose ticks come back as those of any turn; false when there is no such encoder.
    bool turnEncoder(int index, int ticks);
    /// Where the fader stands, 0 to fullLevel.
    int faderValue(ConsoleFaderId id) const;
    /// Where the fader stood before its last move, whoever has heard of it.
    int faderValueBefore(ConsoleFaderId id) const;

    /// For a panel to bind buttons to.
    ProgrammingSoftkeys programmingSoftkeys;
    /// The family that the encoders work on: 0 intensity, 1 colour, 2 position, 3 shape.
    int encoderFamily = 0;
    /// What the encoder view on screen calls the four encoders.
    QStringList encoderLabels = QStringList(consoleEncoderCount);

    QSize sizeHint() const override { return screenSize + 2 * QSize(bezelWidth, bezelWidth); }

  public slots:
    void buttonDown(const QVariant& key);
    void buttonUp(const QVariant& key);
    void encoderTick(const QVariant& encoder, int ticks);
    void sliderValue(const QVariant& fader, int value);
    void mainSceneStateChanged(int state) { emit displayStateChanged(state); }

  signals:
    /// One of DisplayState.
    void displayStateChanged(int state);
    /// A button of the screen that stands for a key of the console takes the same road as that key.
    void touchKeyDown(const QVariant& key);
    void touchKeyUp(const QVariant& key);

  protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

  private:
    void applyHardwareSettings();

    const SimulatedControls& controls_;
    QGraphicsView* view_;
    std::unique_ptr<QGraphicsScene> scene_;
    PanelHost* host_ = nullptr;
    std::function<bool(QKeyEvent*)> keyEventTaker_;
    bool isShiftHeld_ = false;
};

/// What the keys are good for on the tab that is shown; the tool tips of the simulated keys follow it.
namespace DisplayState {
inline constexpr int programming = 1;
inline constexpr int recording = 33;
inline constexpr int playing = 41;
}  // namespace DisplayState

/// Null while there is no touch screen.
inline ConsoleDisplay* consoleDisplay = nullptr;
