/*
 * Leads from a prompt through a countdown to the calibration tool and the end of the program. The
 * running timer_ is what marks a countdown as under way: buttonDown() starts it, and tickTimer()
 * chooses text and action by the seconds left. Cancelling or a failed start of the tool stops the
 * timer, and with it the way to endProgram().
 */
#include "bramble_ui/panels/utility/PanelUtility_Calibrate.h"

#include <QFileInfo>
#include <QProcess>

#include "bramble_ui/facade/ShowApi.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/panels/common/ConsolePaths.h"
#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/widgets/UiTheme.h"

using namespace std::chrono_literals;

namespace {
// The countdown runs over the sum of both: 10 to 6 are the warning, and from 5 on the tool has the
// screen.
constexpr int warningSeconds = 5;
constexpr int toolSeconds = 5;
}  // namespace

PanelUtility_Calibrate::PanelUtility_Calibrate(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem)
    : BasePanel(rootPanel, rect, parentItem) {
    setRightWidth(iconButtonSize);
    connect(&timer_, &QTimer::timeout, this, &PanelUtility_Calibrate::tickTimer);
}

void PanelUtility_Calibrate::build() {
    text_ = new QGraphicsTextItem(mainRegion());
    text_->setTextWidth(mainWidth());
    text_->setFont(theme().font18px);
    text_->setDefaultTextColor(theme().valueColor);
    const QRectF middle(mainWidth() / 3, (mainHeight() - iconButtonSize) / 2, mainWidth() / 3, iconButtonSize);
    calibrate_ = new GraphicsButton(middle, mainRegion(), tr("Calibrate"), "calibrate");
    connect(calibrate_, &GraphicsButton::buttonDown, this, &BasePanel::buttonDown);
    cancel_ = addIconButton(this, rightRegion(), QPointF(0, mainHeight() - iconButtonSize),
                            {":/images/icons/cancel.png", tr("Cancel"), "cancel", "Calibrate Cancel"});
}

// A call while the panel is shown is ignored, so it can't put the prompt over a running countdown.
// The buttons are shown again because an earlier run may have hidden them.
void PanelUtility_Calibrate::activate(QVariant) {
    if (isVisible()) return;
    cancel_->show();
    calibrate_->show();
    showText(tr("Screen Calibration"), {tr("Press Cancel or the release key to cancel."),
                                        tr("Press Calibrate or any other key to recalibrate the touch screen."),
                                        tr("Warning: Tessary must restart to complete calibration.")});
    // Done before any key is pressed, so the show is saved even if the operator then cancels.
    ShowApi::saveFile();
}

// Heading and lines go in as HTML; text from elsewhere must be escaped by the caller, as fail()
// does.
void PanelUtility_Calibrate::showText(const QString& heading, const QStringList& lines) {
    text_->setHtml("<div align='center'><H1>" + heading + "</H1><br/>" + lines.join("<br/>") + "</div>");
}

void PanelUtility_Calibrate::buttonDown(QVariant value) {
    if (value == "cancel" || value == ConsoleKey::release) {
        timer_.stop();
        emit calibrateComplete();
    } else if (!timer_.isActive()) {
        countdown_ = warningSeconds + toolSeconds;
        calibrate_->hide();
        timer_.start(1s);
        // The first tick is made by hand, or the old prompt would stay for another second.
        tickTimer();
    }
}

void PanelUtility_Calibrate::tickTimer() {
    if (!timer_.isActive()) return;
    // The first tick sees 10 and shows 5 seconds. The one that sees 5 starts the tool, 0 shows the
    // closing text, and -1, a second later, ends the program, which leaves time to read it.
    const int left = countdown_--;
    if (left > toolSeconds) {
        showText(
            tr("Calibrating in %1 Seconds.").arg(left - toolSeconds),
            {tr("Remove all items touching the screen"), tr("Tessary will restart when calibration has completed.")});
    } else if (left > 0) {
        showText(tr("Calibration in progress"), {tr("Tessary will restart in %1 Seconds.").arg(left)});
        // Must follow showText(): if the start fails, fail() puts its reason in place of this
        // text.
        if (left == toolSeconds) startCalibration();
    } else if (left == 0) {
        showText(tr("Calibration complete.") + "<br/>" + tr("System will now restart."));
    } else {
        timer_.stop();
        emit calibrateComplete();
        consoleDisplay->endProgram();
    }
}

void PanelUtility_Calibrate::startCalibration() {
    cancel_->hide();
    if (!QFileInfo::exists(consolePaths.calibrationTool)) {
        return fail(tr("%1 is not installed.").arg(consolePaths.calibrationTool));
    }
    // On its own: the program doesn't wait for it, and must not take it along when it ends.
    if (!QProcess::startDetached(consolePaths.sudo, {consolePaths.calibrationTool})) {
        fail(tr("%1 could not be started.").arg(consolePaths.sudo));
    }
}

// Stopping the timer keeps the program from ending. Both buttons return, so the operator can try
// again or leave.
void PanelUtility_Calibrate::fail(const QString& reason) {
    timer_.stop();
    cancel_->show();
    calibrate_->show();
    showText(tr("The screen cannot be calibrated"), {reason.toHtmlEscaped()});
}
