/*
 * Passes input inward to the panel host and lamp changes outward to the surface. Keys, encoders
 * and faders reach the host unchanged, and are dropped while there is none. The setters for key
 * and ring lamps all end in setKeyLight, which compares with the simulated key, stores the new
 * light there and then sends it to the hardware. The simulated keys are thus the record of what
 * the lamps show, and a lamp without a simulated key cannot be lit this way.
 */
#include "bramble_ui/frame/ConsoleDisplay.h"

#include <QApplication>
#include <QKeyEvent>

#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/frame/PanelHost.h"
#include "bramble_ui/frame/surface/SimulationButton.h"
#include "bramble_ui/frame/surface/SimulationEncoder.h"
#include "bramble_ui/frame/surface/SimulationSlider.h"
#include "bramble_ui/widgets/GraphicsItemPlaylist.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/SettingKeys.h"
#include "surfaces/hardware/HardwareInterface.h"

namespace {
constexpr int indicatorCount = 3;

void sendLamp(const SimulationButton& key) {
    // Without hardware the simulated key alone shows the light.
    if (hardwareInterface == nullptr) return;
    hardwareInterface->setLed(ConsoleKey::Index(key.code()), key.ledColor(), static_cast<quint8>(key.blinkPattern()));
}
}  // namespace

ConsoleDisplay::ConsoleDisplay(const SimulatedControls& controls, QWidget* parent)
    : QWidget(parent), controls_(controls), view_(new QGraphicsView(this)) {
    consoleDisplay = this;
    // Installed on the application, the filter sees key events before the widget that has the
    // focus.
    qApp->installEventFilter(this);
    setFocusPolicy(Qt::StrongFocus);
    setFixedSize(ConsoleDisplay::sizeHint());

    view_->setGeometry(QRect({bezelWidth, bezelWidth}, screenSize));
    view_->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    view_->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    view_->setFrameShape(QFrame::NoFrame);
    view_->setStyleSheet("border: none");
    view_->setFocusPolicy(Qt::NoFocus);
    view_->setBackgroundBrush(theme().backgroundColor);
    view_->setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform | QPainter::TextAntialiasing);

    applyHardwareSettings();
    // From here on only changes are sent.
    for (const SimulationButton* key : controls_.keys) {
        // setKeyLight skips a light that equals the stored one, so without this pass the hardware
        // would not learn the colours the keys start with.
        if (key != nullptr) sendLamp(*key);
    }
}

// Key taker and host go first, so that nothing is forwarded to panels while the scene deletes
// them. The global pointer is cleared last and is still valid in the panels' destructors.
ConsoleDisplay::~ConsoleDisplay() {
    keyEventTaker_ = {};
    host_ = nullptr;
    scene_.reset();
    consoleDisplay = nullptr;
}

void ConsoleDisplay::applyHardwareSettings() {
    if (hardwareInterface == nullptr) return;
    const int percent = std::clamp(ReadSetting(SettingKeys::backlight), 0, 100);
    // Scales 0 to 100 percent to 0 to 255 in whole numbers, rounding to the nearest with halves
    // going down: 1 gives 3049 / 1000 = 3, 50 gives 127999 / 1000 = 127, 100 gives 255.
    hardwareInterface->setBacklight((percent * 2550 + 499) / 1000);
    hardwareInterface->setDMXFlavor(ReadSetting(SettingKeys::dmxFlavor));
}

void ConsoleDisplay::setScene(std::unique_ptr<QGraphicsScene> scene) {
    // The assignment deletes an earlier scene together with its items, so pointers to the old
    // panels, the host among them, must not be used afterwards.
    scene_ = std::move(scene);
    view_->setScene(scene_.get());
}

void ConsoleDisplay::buttonDown(const QVariant& key) {
    if (host_ != nullptr) host_->buttonDown(key);
}

void ConsoleDisplay::buttonUp(const QVariant& key) {
    if (host_ != nullptr) host_->buttonUp(key);
}

void ConsoleDisplay::encoderTick(const QVariant& encoder, int ticks) {
    if (host_ != nullptr) host_->encoderTick(encoder, ticks);
}

void ConsoleDisplay::sliderValue(const QVariant& fader, int value) {
    if (host_ != nullptr) host_->sliderValue(fader, value);
}

void ConsoleDisplay::displayPopup(PanelId id) {
    if (host_ != nullptr) host_->showPopup(host_->panel(id));
}

void ConsoleDisplay::displayPowerPanel() { displayPopup(PanelId::Power); }

void ConsoleDisplay::displayNetworkDeviceSelector() { displayPopup(PanelId::NetworkDeviceSelector); }

void ConsoleDisplay::displayHardwareTest(bool userTest) {
    displayPopup(userTest ? PanelId::UserTest : PanelId::HardwareTest);
}

void ConsoleDisplay::displayLockPanel() {
    if (host_ != nullptr) host_->displayLockPanel();
}

void ConsoleDisplay::setKeyLight(ConsoleKeyCode code, const QColor& color, quint32 pattern) {
    SimulationButton* const key = controls_.keyButton(code);
    // Colour and pattern are compared together, because the hardware gets both in one call; a
    // change of either sends the pair.
    if (key == nullptr || (key->ledColor() == color && key->blinkPattern() == pattern)) return;
    key->setLedColor(color);
    key->setBlinkPattern(pattern);
    sendLamp(*key);
    // A ring finds its knob by its distance from skirtA. An unlit ring is drawn dark gray on the
    // simulated knob, while the hardware still gets black.
    if (SimulationEncoder* const knob = controls_.encoderWidget(code - ConsoleKey::skirtA)) {
        knob->setColor(color == Qt::black ? QColor(Qt::darkGray) : color);
    }
}

// Each key keeps its own blink pattern. Codes in the range that have no simulated key are skipped,
// and a count of 0 or less does nothing.
void ConsoleDisplay::setKeyColor(ConsoleKeyCode firstKey, const QColor& color, int count) {
    for (ConsoleKeyCode code = firstKey; code < firstKey + count; ++code) {
        if (const SimulationButton* key = controls_.keyButton(code)) setKeyLight(code, color, key->blinkPattern());
    }
}

// The counterpart of setKeyColor: each key keeps its colour and takes the new pattern.
void ConsoleDisplay::setKeyBlink(ConsoleKeyCode firstKey, quint32 pattern, int count) {
    for (ConsoleKeyCode code = firstKey; code < firstKey + count; ++code) {
        if (const SimulationButton* key = controls_.keyButton(code)) setKeyLight(code, key->ledColor(), pattern);
    }
}

void ConsoleDisplay::resetHelpKeyColor() { setKeyColor(ConsoleKey::help, theme().keyHelpColor); }

void ConsoleDisplay::setEncoderColor(int index, const QColor& color) {
    // The check keeps a wrong index from lighting another key that lies at that distance from
    // skirtA.
    if (ConsoleKey::IsSkirt(ConsoleKey::skirtA + index)) setKeyLight(ConsoleKey::skirtA + index, color, Blink::steady);
}

void ConsoleDisplay::clearAllLeds() {
    // Only the colour goes black here; a blink pattern stays stored, so a later setKeyColor lets
    // the key blink again. The rings are also set to steady by the loop below.
    setKeyColor(ConsoleKey::first, Qt::black, ConsoleKey::count);
    for (int encoder = 0; encoder < consoleEncoderCount; ++encoder) setEncoderColor(encoder, Qt::black);
    if (hardwareInterface == nullptr) return;
    for (int indicator = 0; indicator < indicatorCount; ++indicator)
        hardwareInterface->setIndicatorLed(indicator, 0, 0);
}

void ConsoleDisplay::setKeyText(int code, const QString& text) {
    // Keys and faders are looked up with the same code, so both are tried.
    if (SimulationButton* const key = controls_.keyButton(code)) key->setText(text);
    if (SimulationSlider* const fader = controls_.faderSlider(code)) fader->setLabel(text);
}

void ConsoleDisplay::setEncoderLabel(int index, const QString& text) {
    if (SimulationEncoder* const knob = controls_.encoderWidget(index)) knob->setName(text);
}

void ConsoleDisplay::setEncoderText(int index, const QString& text) {
    if (SimulationEncoder* const knob = controls_.encoderWidget(index)) knob->setValueText(text);
}

bool ConsoleDisplay::shiftState() const { return isShiftHeld_; }

void ConsoleDisplay::setShiftState(bool isHeld) {
    isShiftHeld_ = isHeld;
    // The facade is told only while its core exists; the flag and the playlist widgets follow in
    // any case.
    if (facadeCore != nullptr) ProgrammerApi::setShiftState(isHeld);
    GraphicsItemPlaylist::setShiftHeld(isHeld);
}

bool ConsoleDisplay::turnEncoder(int index, int ticks) {
    SimulationEncoder* const knob = controls_.encoderWidget(index);
    if (knob != nullptr) knob->rotate(ticks);
    return knob != nullptr;
}

int ConsoleDisplay::faderValue(ConsoleFaderId id) const {
    const SimulationSlider* const fader = controls_.faderSlider(id);
    // A missing fader reads 0, which a caller cannot tell from one that is pulled down.
    return fader != nullptr ? fader->value() : 0;
}

int ConsoleDisplay::faderValueBefore(ConsoleFaderId id) const {
    const SimulationSlider* const fader = controls_.faderSlider(id);
    return fader != nullptr ? fader->valueBefore() : 0;
}

bool ConsoleDisplay::eventFilter(QObject*, QEvent* event) {
    const bool isKey = event->type() == QEvent::KeyPress || event->type() == QEvent::KeyRelease;
    // Returning true ends the event here. Qt runs this filter for each object an event is
    // delivered to, so a key that is not taken may be offered again on its way up the parents.
    return isKey && keyEventTaker_ && keyEventTaker_(static_cast<QKeyEvent*>(event));
}

void ConsoleDisplay::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setBrush(theme().backgroundColor);
    painter.setPen(QColor(80, 80, 80));
    // A line one pixel wide lies half on each side of its path. Half a pixel inward keeps the
    // outer outline within the widget, and half a pixel outward keeps the inner frame from being
    // covered by the view.
    const QMarginsF halfPen(0.5, 0.5, 0.5, 0.5);
    painter.drawRoundedRect(QRectF(rect()) - halfPen, bezelWidth, bezelWidth);
    painter.drawRect(QRectF(view_->geometry()) + halfPen);
}
