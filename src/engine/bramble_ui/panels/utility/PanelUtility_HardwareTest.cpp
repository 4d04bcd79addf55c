/*
 * Connects the test board, the factory's sequence and a timer. The board's signal starts the
 * sequence, and each tick then makes one step until the sequence reports its end or Done stops the
 * timer.
 */
#include "bramble_ui/panels/utility/PanelUtility_HardwareTest.h"

#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/prompts/FormRows.h"
#include "surfaces/hardware/HardwareInterface.h"

using namespace std::chrono_literals;

void PanelUtility_HardwareTest::build() {
    board_ = new GraphicsItemHardwareTest(mainRegion()->rect(), mainRegion());
    board_->setGlossVisible(false);
    // Made here because it needs the board; sequence() must not be called before build().
    sequence_.emplace(*board_);
    const qreal bottom = mainHeight() - iconButtonSize;
    addIconButton(this, mainRegion(), QPointF(mainWidth() - iconButtonSize, bottom),
                  {":/images/icons/ok.png", tr("Done"), "DONE", "HardwareTestDone"});
    addIconButton(this, mainRegion(), QPointF(0, bottom),
                  {":/images/icons/release.png", tr("Reboot"), "REBOOT", "HardwareTestReboot"});
    addIconButton(this, mainRegion(), QPointF(iconButtonSize, bottom),
                  {":/images/icons/cancel.png", tr("Shut Down"), "SHUTDOWN", "HardwareTestShutDown"});
    connect(board_, &GraphicsItemHardwareTest::startFactoryTest, this, &PanelUtility_HardwareTest::startFactoryTest);
    connect(&timer_, &QTimer::timeout, this, &PanelUtility_HardwareTest::testTimer);
}

void PanelUtility_HardwareTest::startFactoryTest() {
    setHardwareTestActive(true);
    sequence_->start();
    timer_.start(200ms);
}

void PanelUtility_HardwareTest::testTimer() {
    // With the timer stopped, step() isn't called at all, so a stray call doesn't move the
    // sequence on.
    if (!isRunning() || !sequence_->step()) timer_.stop();
}

void PanelUtility_HardwareTest::buttonDown(QVariant value) {
    if (value == "DONE") {
        timer_.stop();  // the jig's patterns must not reach the lights of the show
        // Puts the board back for the next visit, which would otherwise find it as this test left
        // it.
        board_->setMode(GraphicsItemHardwareTest::Mode::Targets);
        endTest();
    } else if (value == "REBOOT" || value == "SHUTDOWN") {
        // The interface may be missing; the program then ends without a request to the hardware.
        if (hardwareInterface) {
            value == "REBOOT" ? hardwareInterface->requestRestart() : hardwareInterface->requestPowerOff();
        }
        consoleDisplay->endProgram();
    }
}
