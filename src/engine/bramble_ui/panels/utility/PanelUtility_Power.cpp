/*
 * Runs the exit countdown and the buttons around it. A QTimer drives shutdownTimerTick(), which
 * shows the seconds, switches the console off at zero and ends the program one short tick later.
 * Other code can borrow the countdown through countDownTo(): its function is kept in end_, and
 * while that is set the tick calls it instead of saving, powering off and ending the program.
 * showButtons() derives what can be seen from whether the timer is active, so it runs after a
 * start or stop, not before.
 */
#include "bramble_ui/panels/utility/PanelUtility_Power.h"

#include "bramble_ui/facade/OutputApi.h"
#include "bramble_ui/facade/ShowApi.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/frame/PanelHost.h"
#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/EngineState.h"
#include "surfaces/hardware/HardwareInterface.h"

namespace {
constexpr std::chrono::milliseconds oneSecond{1000};
/// Time for the last text to be painted and the dark lamps to be sent.
constexpr std::chrono::milliseconds lastMoment{50};
}  // namespace

PanelUtility_Power::PanelUtility_Power(const QRectF& rect, QGraphicsItem* parentItem)
    : BasePanel(nullptr, rect, parentItem) {
    mainRegion()->setBrush(theme().backgroundColor);
    connect(&countdown_, &QTimer::timeout, this, &PanelUtility_Power::shutdownTimerTick);
}

void PanelUtility_Power::build() {
    const auto addText = [this](QPointF place, const QFont& font) {
        auto* const text = new QGraphicsSimpleTextItem(mainRegion());
        text->setPos(place);
        text->setFont(font);
        text->setBrush(theme().valueColor);
        return text;
    };
    const auto addButton = [this](qreal x, const QString& text, const char* value, const char* name) {
        auto* const button = new GraphicsButton({x, 215, 100, 50}, mainRegion(), text, value, name);
        connect(button, &GraphicsButton::buttonDown, this, &BasePanel::buttonDown);
        return button;
    };
    showText_ = addText({0, 0}, theme().font18px);
    countdownText_ = addText({300, 175}, theme().font22px);
    exit_ = addButton(240, {}, "OFF", "");
    exit_->setPenUp(QPen(Qt::green, 2));
    setup_ = addButton(350, tr("Setup"), "SETUP", "");
    outputs_ = addButton(460, tr("Outputs\nEnable"), "outputs", "Power Outputs");
    cancel_ = addButton(460, tr("Cancel"), "CANCEL", "Power CANCEL Shutdown");
    cancel_->setPenUp(QPen(Qt::red, 2));

    const QPointF corner(mainWidth() - iconButtonSize, mainHeight() - iconButtonSize);
    done_ = addIconButton(this, mainRegion(), corner, {":/images/icons/ok.png", tr("Done"), "CANCEL", "Power Cancel"});
    help_ = addIconButton(this, mainRegion(), {2, 25}, {":/images/icons/enterhelp.png", {}, "?", "Power Help"});
    lock_ = addIconButton(this, mainRegion(), {corner.x(), 0},
                          {":/images/icons/lock.png", tr("Lock"), "lock", "Power Lock"});
    showButtons();
}

void PanelUtility_Power::activate(QVariant) {
    isAboveLock_ = consoleDisplay->host()->isLocked();
    showText_->setText(QFontMetricsF(showText_->font())
                           .elidedText(tr("Current Show") + ": " + ShowApi::currentShowName(), Qt::ElideMiddle,
                                       mainWidth() - iconButtonSize));
    consoleDisplay->setKeyColor(ConsoleKey::power, theme().ledGreen);
    consoleDisplay->setKeyColor(ConsoleKey::release, theme().ledRed);
    for (GraphicsButton* const button : {exit_, done_, setup_}) button->setDown(false, true);
    showButtons();
    timerInterrupt();
    // A failed save opens a message, whose closing activates this pop-up again: trying anew would never let go.
    if (!isVisible()) ShowApi::startSave();
}

void PanelUtility_Power::showButtons() {
    const bool isCounting = countdown_.isActive();
    // outputs_ and cancel_ lie at the same place, so at most one of them may show: cancel_ while
    // counting, outputs_ otherwise. Of these four only the lock button stays during a countdown,
    // and above the lock screen none does.
    for (GraphicsButton* const button : {help_, setup_, outputs_, lock_}) {
        button->setVisible(!isAboveLock_ && (!isCounting || button == lock_));
    }
    done_->setVisible(!isCounting);
    cancel_->setVisible(isCounting);
    countdownText_->setVisible(isCounting);
    exit_->setText(isCounting ? tr("Exit\nNow") : tr("Exit"));
}

void PanelUtility_Power::buttonDown(QVariant value) {
    // The Power key begins again at 3 even during a countdown. The Exit button during one sets the
    // count to 0 instead and lets a tick 50 ms later finish it.
    if (value == ConsoleKey::power || (value == "OFF" && !countdown_.isActive())) return startCountdown();
    if (value == "OFF") {
        remainingSeconds_ = 0;
        return countdown_.start(lastMoment);
    }
    if (value == ConsoleKey::release || value == "CANCEL") {
        // Read before stop(), which makes isActive() false. Cancelling the panel's own countdown
        // leaves the pop-up open, and a second press closes it; a countdown with end_ closes it at
        // once.
        const bool isLeft = !countdown_.isActive() || end_;
        countdown_.stop();
        showButtons();
        if (isLeft) emit cancelPowerPanel();
        return;
    }
    // Hiding the buttons isn't enough, because the Help key arrives here too. Exit and Cancel are
    // handled above and so still work over the lock screen.
    if (isAboveLock_) return;
    if (value == ConsoleKey::help || value == "?") {
        emit displayHelp();
    } else if (value == "lock") {
        countdown_.stop();  // nobody would see it there
        emit displayLockPanel();
    } else if (value == "SETUP") {
        emit cancelPowerPanel();
        emit displaySetup();
    } else if (value == "outputs") {
        OutputApi::setOutputsEnable(!OutputApi::outputsEnabled());
        timerInterrupt();
    }
}

void PanelUtility_Power::timerInterrupt() { outputs_->setInverted(OutputApi::outputsEnabled()); }

void PanelUtility_Power::countDownTo(std::function<void()> end) {
    startCountdown();
    // Set only after startCountdown(), which clears end_ and runs the first tick at once. With
    // end_ already set, that tick could find the pop-up covered and call countDownTo() again
    // without end.
    end_ = std::move(end);
}

void PanelUtility_Power::startCountdown() {
    end_ = {};
    remainingSeconds_ = 3;
    // Shift counts at the start only, so it may be let go while the seconds run.
    leavesConsoleOn_ = consoleDisplay->shiftState();
    countdown_.start(oneSecond);
    shutdownTimerTick();
    showButtons();
}

// From 3, the immediate tick shows 3 and the next two show 2 and 1. The fourth finds 0, does the
// switching off, shows 0 and leaves -1, and 50 ms later the fifth takes the branch for negative
// counts and ends it.
void PanelUtility_Power::shutdownTimerTick() {
    // Who can't see it behind a message has the whole time afterwards.
    if (end_ && consoleDisplay->host()->topPopup() != this) return countDownTo(std::move(end_));
    if (remainingSeconds_ < 0) {
        countdown_.stop();  // who can't save his changes may choose to stay
        showButtons();
        if (!end_) return consoleDisplay->endProgram();
        emit cancelPowerPanel();
        // end_ is emptied before the call, so the function may start a countdown of its own
        // without losing it.
        return std::exchange(end_, {})();
    }
    if (remainingSeconds_ == 0) {
        // If keepChanges() returns false the console stays on, but the last tick still calls
        // endProgram().
        if (!end_ && ShowApi::keepChanges()) switchConsoleOff();
        countdown_.start(lastMoment);
    }
    countdownText_->setText(tr("Exiting in %1 seconds").arg(remainingSeconds_--));
}

void PanelUtility_Power::switchConsoleOff() {
    consoleDisplay->clearAllLeds();
    if (hardwareInterface == nullptr) return;
    // With editionFlag a restart is requested even if Shift was held; Shift only prevents the
    // power-off.
    if (editionFlag) {
        hardwareInterface->requestRestart();
    } else if (!leavesConsoleOn_) {
        hardwareInterface->requestPowerOff();
    }
    hardwareInterface->tick();
}
