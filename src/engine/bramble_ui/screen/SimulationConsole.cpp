#include "bramble_ui/screen/SimulationConsole.h"

#include <QScreen>
#include <QSettings>

#include "bramble_ui/facade/EngineInterface.h"
#include "bramble_ui/facade/FixtureApi.h"
#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/facade/OutputApi.h"
#include "bramble_ui/facade/PlaylistApi.h"
#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/frame/PanelInterfaces.h"
#include "bramble_ui/frame/surface/SimulationEncoder.h"
#include "bramble_ui/frame/surface/SimulationSlider.h"
#include "bramble_ui/prompts/Prompt.h"
#include "bramble_ui/screen/KeyboardMap.h"
#include "bramble_ui/screen/SimulatedSurface.h"
#include "bramble_ui/screen/TabScene.h"
#include "bramble_ui/widgets/Resources.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/Edition.h"
#include "core/EngineState.h"
#include "core/Level.h"
#include "core/LogFileClass.h"
#include "surfaces/hardware/HardwareInterface.h"

namespace {
constexpr int flashStepMs = 125;
constexpr char positionKey[] = "WindowPosition";
constexpr QPoint firstPosition(50, 50);
/// In which the keys have their full size.
constexpr QSize comfortableSize(1440, 900);
/// What the window system puts round a window: borders, and a title above it.
constexpr QSize windowFrame(10, 40);

QSettings windowSettings() { return {QDir::homePath() + "/tessary.ini", QSettings::IniFormat}; }

/// Where windows may lie on the screen of that place; on the first one, if that screen has gone.
QRect freeRoomAt(QPoint place) {
    const QScreen* const found = QGuiApplication::screenAt(place);
    const QRect room = (found != nullptr ? found : QGuiApplication::primaryScreen())->availableGeometry();
    return {room.topLeft(), room.size() - windowFrame};
}
}  // namespace

SimulationConsole::SimulationConsole(const PanelRows& panels)
    : isDisplayOnly_(QFile::exists(QDir::homePath() + '/' + ProductDisplayName() + "/ONLYSCREEN")),
      surface_(new SimulatedSurface(this)),
      controls_(surface_->controls()) {
    setWindowTitle(ProductDisplayName() + " Built " + BuildDateText());
    const QPoint lastPosition = windowSettings().value(positionKey, firstPosition).toPoint();
    const QRect room = freeRoomAt(lastPosition);
    if (isDisplayOnly_) {
        surface_->hide();
        setCentralWidget(new sim_base_widget(this));
        centralWidget()->setMinimumSize(ConsoleDisplay::screenSize);
        resize(ConsoleDisplay::screenSize);
    } else {
        setCentralWidget(surface_);
        surface_->fitInto(room.height());
        resize(comfortableSize.boundedTo(room.size()).expandedTo(surface_->minimumSize()));
    }
    // Before it is first shown: later the frame is left out of account, and the window would climb at every start.
    const QPoint furthest = room.bottomRight() - rect().bottomRight();
    move(std::max(room.left(), std::min(lastPosition.x(), furthest.x())),
         std::max(room.top(), std::min(lastPosition.y(), furthest.y())));

    playbackState().setFaders({[this](ConsoleFaderId id) { return faderSlider(id)->value(); },
                               [this](ConsoleFaderId id, int level) { placeFader(id, level); }});
    display_ = std::make_unique<ConsoleDisplay>(controls_, centralWidget());
    connect(display_.get(), &ConsoleDisplay::displayStateChanged, this, &SimulationConsole::consoleDisplayStateChanged);
    connect(display_.get(), &ConsoleDisplay::touchKeyDown, this, &SimulationConsole::buttonDown);
    connect(display_.get(), &ConsoleDisplay::touchKeyUp, this, &SimulationConsole::buttonUp);
    display_->setScene(std::make_unique<TabScene>(panels));
    display_->setFocus();
    keyboard_ = std::make_unique<PcKeyboard>(nullptr);
    connect(keyboard_.get(), &PcKeyboard::keyChanged, this, &SimulationConsole::pressKey);

    if (!isDisplayOnly_) placeMasterFaders();
    connectControls();
    connectHardware();
    flashTimer_.start(flashStepMs);
}

SimulationConsole::~SimulationConsole() { shutDown(); }

void SimulationConsole::shutDown() {
    if (!display_) return;
    savePosition();
    flashTimer_.stop();
    keyboard_.reset();
    hide();
    display_.reset();
    playbackState().setFaders({});
}

// The display is the context of these connections, so that they end with it.

void SimulationConsole::connectControls() {
    for (SimulationButton* key : controls_.keys) {
        const ConsoleKeyCode code = key->code();
        connect(key, &SimulationButton::pressed, display_.get(), [this, code] { processKey(code, true); });
        connect(key, &SimulationButton::released, display_.get(),
                [this, code] { processKey(code, false, !prompt().isEntryOpen()); });
        flashTimer_.callOnTimeout(key, &SimulationButton::flashTimer);
    }
    for (SimulationSlider* fader : controls_.faders) {
        connect(fader, &SimulationSlider::valueChanged, display_.get(),
                [this, id = fader->sliderId()](int value) { processSlider(id, value); });
    }
    for (SimulationEncoder* knob : controls_.encoders) {
        connect(knob, &SimulationEncoder::encoderTick, display_.get(),
                [this, index = knob->index()](int ticks) { processEncoderTick(index, ticks); });
    }
}

void SimulationConsole::connectHardware() {
    if (hardwareInterface == nullptr) return;
    const HardwareInterface* const hardware = hardwareInterface.get();
    connect(hardware, &HardwareInterface::keyChanged, display_.get(),
            [this](int key, bool isDown) { pressKey(ConsoleKey::first + key, isDown); });
    connect(hardware, &HardwareInterface::faderMoved, display_.get(),
            [this](int index, int level) { moveRealFader(ConsoleFader::first + index, level); });
    connect(hardware, &HardwareInterface::encoderTurned, display_.get(), &ConsoleDisplay::turnEncoder);
    hardwareInterface->reportFaders();
}

/// The masters of the whole stage and of the memories hold from wherever they stand. After a crash the other faders
/// move nothing until a hand moves them: a playlist may have come to its side since that one's fader was pulled down.
void SimulationConsole::moveRealFader(ConsoleFaderId id, int level) {
    SimulationSlider* const fader = faderSlider(id);
    if (fader == nullptr) return;
    auto isFound = isRealFaderFound_[static_cast<std::size_t>(ConsoleFader::Index(id))];
    const bool isMaster = id == ConsoleFader::grandMaster || id == ConsoleFader::memoryMaster;
    if (!isFound && !isMaster && MemoryApi::isTakenUp()) {
        putFader(id, level);
        playbackState().readSliders();
    } else {
        fader->setValue(level);
    }
    isFound = true;
}

/// No hand has moved it, so nobody is told.
void SimulationConsole::putFader(ConsoleFaderId id, int level) {
    if (faderSlider(id)->value() == level) return;
    const QSignalBlocker silence(faderSlider(id));
    reportedValues_.at(ConsoleFader::Index(id)) = level;
    faderSlider(id)->setValue(level);
}

/// Real faders have no motors.
void SimulationConsole::placeFader(ConsoleFaderId id, int level) {
    if (hardwareInterface == nullptr || !hardwareInterface->isConnected()) putFader(id, level);
}

/// After a crash the masters may stand anywhere, and scripts and the main console of a stand-by move them too. The next
/// pull leads on from there.
void SimulationConsole::placeMasterFaders() {
    const auto follow = [this](ConsoleFaderId id, double (*level)(), void (FacadeCore::*change)()) {
        const auto place = [this, id, level] {
            if (!faderSlider(id)->isSliderDown()) placeFader(id, qRound(level() * fullLevel));
        };
        place();
        connect(facadeCore, change, display_.get(), place);
    };
    follow(ConsoleFader::grandMaster, &OutputApi::grandMasterLevel, &FacadeCore::grandMasterChanged);
    follow(ConsoleFader::memoryMaster, &OutputApi::faderMasterLevel, &FacadeCore::faderMasterChanged);
    placeFader(ConsoleFader::leftPlayback, PlaylistApi::playlistMaster(playbackState().playlistIndex(false)));
    placeFader(ConsoleFader::rightPlayback, PlaylistApi::playlistMaster(playbackState().playlistIndex(true)));
}

void SimulationConsole::pressKey(ConsoleKeyCode code, bool isDown) {
    if (SimulationButton* const key = keyButton(code)) key->setPressed(isDown, true);
}

void SimulationConsole::buttonDown(const QVariant& key) { processKey(key.toInt(), true); }

void SimulationConsole::buttonUp(const QVariant& key) { processKey(key.toInt(), false); }

void SimulationConsole::processKey(ConsoleKeyCode code, bool isDown, bool isLogged) {
    if (!display_) return;
    if (isLogged) engineLog.Write(ConsoleKeyName(code) + (isDown ? " down" : " up"), LogCode::Button);
    if (ConsoleKey::IsShift(code)) {
        display_->setShiftState(isDown);
        for (const ConsoleKeyCode shift : {ConsoleKey::leftShift, ConsoleKey::rightShift}) {
            display_->setKeyColor(shift, isDown ? theme().ledRed : theme().ledBlue);
        }
    }
    isDown ? display_->buttonDown(code) : display_->buttonUp(code);
}

void SimulationConsole::processEncoderTick(int index, int ticks) {
    ui::playClick(index, ticks < 1);
    // The compact editions have strips for wheels, on which a value goes as far as the finger.
    const int steps = editionFlag ? ticks : speeds_.at(index).accelerate(ticks);
    engineLog.Write(
        QString("Encoder %1 %2 %3").arg(QChar('A' + index)).arg(steps > 0 ? "CW" : "CCW").arg(std::abs(steps)),
        LogCode::Encoder);
    ProgrammerApi::withdrawTypedQuestion();
    display_->encoderTick(index, steps);
}

void SimulationConsole::processSlider(ConsoleFaderId id, int value) {
    const int before = std::exchange(reportedValues_.at(ConsoleFader::Index(id)), value);
    if (before != value) engineLog.Write(ConsoleFaderName(id) + (before < value ? "up" : "down"), LogCode::Slider);
    display_->sliderValue(id, value);
}

void SimulationConsole::consoleDisplayStateChanged(int state) {
    for (SimulationButton* key : controls_.keys) key->setToolTip(keyToolTip(key->code(), state));
    if (SelectionApi::isCopyAttributesActive()) SelectionApi::cancelCopyAttributes();
}

void SimulationConsole::showEvent(QShowEvent* event) {
    QMainWindow::showEvent(event);
    isPositionToBeSaved_ = true;
}

void SimulationConsole::savePosition() {
    if (std::exchange(isPositionToBeSaved_, false)) windowSettings().setValue(positionKey, pos());
}

void SimulationConsole::closeEvent(QCloseEvent* event) {
    event->ignore();  // the window stands until the show is saved
    event->spontaneous() ? closeByHand() : emit closed(false);
}

void SimulationConsole::closeByHand() {
    if (!display_) return;
    PanelHost* const host = display_->host();
    const auto* const power = host->panelAs<ExitPanel>(PanelId::Power);
    if (power != nullptr && power->isCountingDown()) return;
    // The wish may come from the tray: whoever has to answer must see the screen.
    setWindowState(windowState() & ~Qt::WindowMinimized);
    activateWindow();
    auto* const lock = host->isLocked() ? host->panelAs<LockingPanel>(PanelId::Lock) : nullptr;
    lock != nullptr ? lock->askPasswordToEnd([this] { endByHand(); }) : endByHand();
}

/// A running show doesn't end by one wrong click.
void SimulationConsole::endByHand() {
    const auto end = [this] { emit closed(true); };
    auto* const power = display_->host()->panelAs<ExitPanel>(PanelId::Power);
    const bool isAnyUp = PlaylistApi::isAnyUp() || MemoryApi::isAnyUp() || FixtureApi::isAnyUp();
    if (power == nullptr || !isAnyUp) return end();
    display_->displayPowerPanel();
    power->countDownTo(end);
}

void SimulationConsole::resizeEvent(QResizeEvent* event) {
    QMainWindow::resizeEvent(event);
    if (!display_) return;
    if (isDisplayOnly_) {
        // In the middle: where the window has only the size of the touch area, the bezel falls outside it.
        display_->move((width() - display_->width()) / 2, (height() - display_->height()) / 2);
    } else {
        surface_->layoutSurface(size(), *display_);
    }
}

void SimulationConsole::changeEvent(QEvent* event) {
    QMainWindow::changeEvent(event);
    if (event->type() == QEvent::ActivationChange && !isActiveWindow() && keyboard_) keyboard_->releaseAll();
}

void SimulationConsole::keyPressEvent(QKeyEvent* event) {
    const bool isFullScreenKey =
        event->key() == Qt::Key_F && (event->modifiers() & ~Qt::ShiftModifier) == Qt::ControlModifier;
    if (isFullScreenKey && !event->isAutoRepeat()) return setWindowState(windowState() ^ Qt::WindowFullScreen);
    if (!keyboard_ || !keyboard_->press(*event)) QMainWindow::keyPressEvent(event);
}

void SimulationConsole::keyReleaseEvent(QKeyEvent* event) {
    if (!keyboard_ || !keyboard_->release(*event)) QMainWindow::keyReleaseEvent(event);
}
