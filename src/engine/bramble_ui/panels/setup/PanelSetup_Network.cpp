/*
 * Shows the address, netmask and gateway in a locked form and logs them. The values are read anew
 * at each activate, so a change on the network appears when the page is next opened.
 */
#include "bramble_ui/panels/setup/PanelSetup_Network.h"

#include "bramble_ui/facade/SystemApi.h"
#include "core/LogFileClass.h"

namespace {
constexpr int addressRow = 2, netmaskRow = 3, gatewayRow = 9;
}

void PanelSetup_Network::build() {
    SetupFormPage::build();
    // The form's parts are hidden together, then the form alone is shown again.
    setFormVisible(false);
    form()->show();
    form()->setLocked(true);
    addRow(0, {.id = addressRow, .section = tr("Network"), .label = tr("IP Address")});
    addRow(0, {.id = netmaskRow, .section = tr("Network"), .label = tr("Netmask")});
    addRow(0, {.id = gatewayRow, .section = tr("Network"), .label = tr("Gateway")});
    form()->setTitle(tr("Network"));
}

void PanelSetup_Network::activate(QVariant) {
    // Sets a row and returns the same text for the log. Building the log line below is thus what
    // fills the three rows, and the calls can't be dropped with it.
    const auto showIn = [this](int row, const QString& known) {
        const QString text = known.isEmpty() ? "---.---.---.---" : known;
        form()->setPropertyValue(row, text);
        return text;
    };
    const SystemApi::Network network = SystemApi::network();
    engineLog.Write("Network Mode: Dynamic, IP Address: " + showIn(addressRow, network.address) + " Netmask: " +
                        showIn(netmaskRow, network.netmask) + " Gateway: " + showIn(gatewayRow, network.gateway),
                    LogCode::Setup);
    engineLog.Write("Enter PanelSetup_Network ", LogCode::Setup);
}
