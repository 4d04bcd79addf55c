/*
 * Sets up the panel driver and, where remote hardware is on and the main console has an address,
 * the remote line, whose sending function it installs in mainConsole. Started without hardware it
 * makes neither, so the free functions check panelDriver for null before they use it.
 */
#include "surfaces/panel/HardwareLinkClass.h"

#include <QProcess>

#include "core/EngineState.h"
#include "programming/keys/MainConsole.h"
#include "programming/panel/USBDriverClass.h"
#include "surfaces/panel/RemoteHardwareClient.h"

using namespace std::chrono_literals;

namespace {
void KeepDisplayAwake() { QProcess::startDetached("xdg-screensaver", {"reset"}); }
}  // namespace

HardwareLinkClass::HardwareLinkClass(SessionClass& session) {
    if (noHardware) return;
    panelDriver = std::make_unique<USBDriverClass>(session);
    if (!remoteHardware || mainConsole.address == 0) return;
    remoteLink_ =
        std::make_unique<RemoteHardwareClient>(mainConsole.address, mainConsole.stationNumber, KeepDisplayAwake);
    mainConsole.sendLine = [this](const QByteArray& line, bool isRelease) {
        remoteLink_->SendRemoteLine(line, isRelease);
    };
}

HardwareLinkClass::~HardwareLinkClass() {
    // This function holds the object and uses remoteLink_, which is destroyed after this body, so
    // it is taken away first.
    mainConsole.sendLine = {};
    panelDriver.reset();
}

void HardwareLinkClass::ServeRemoteLink() {
    if (remoteLink_ != nullptr) remoteLink_->ServeRemoteLink();
}

void FollowPanels() {
    if (panelDriver != nullptr) panelDriver->RefreshPageButtons();
}

bool IsHardwareOnline() { return panelDriver != nullptr && nowMs.load().time_since_epoch() <= 3s; }

void PanelsFollowShow::PrepareShow() {
    if (panelDriver != nullptr) panelDriver->StartShow();
}
