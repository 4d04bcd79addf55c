/*
 * Lists the IPv4 addresses of the usable networks and stores the chosen one as a machine setting.
 * The list is rebuilt whenever the dialog is shown, with the stored network preselected. Each
 * entry carries the interface's name and address as its data, which ok reads back and stores. The
 * running engine is not switched over: the operator is asked to restart.
 */
#include "tarsel_ui/dialogs/NicSelector.h"

#include <QFormLayout>
#include <QMessageBox>
#include <QNetworkInterface>
#include <QPushButton>

#include "core/SettingsStore.h"

namespace {
bool IsUsable(const QNetworkInterface& network) {
    // All four flags must be set together, hence the comparison with the whole mask instead of a
    // test for any bit.
    constexpr auto needed = QNetworkInterface::IsUp | QNetworkInterface::IsRunning | QNetworkInterface::CanBroadcast |
                            QNetworkInterface::CanMulticast;
    return (network.flags() & needed) == needed && !network.flags().testFlag(QNetworkInterface::IsLoopBack);
}
}  // namespace

NicSelector::NicSelector() : networks_(new QComboBox(this)) {
    auto* const layout = new QFormLayout(this);
    layout->addRow(tr("Choose an interface"), networks_);
    const auto addButton = [&](const QString& text, auto action) {
        auto* const button = new QPushButton(text, this);
        connect(button, &QPushButton::clicked, this, action);
        layout->addRow(button);
    };
    addButton(tr("OK"), &NicSelector::ok);
    addButton(tr("Cancel"), &QWidget::hide);
}

void NicSelector::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    networks_->clear();
    const QString chosen = GetMachineSetting("BindNicName").toString();
    // Stays at the first entry when nothing was stored or the stored network isn't there now.
    int preselected = 0;
    for (const QNetworkInterface& network : QNetworkInterface::allInterfaces()) {
        if (!IsUsable(network)) continue;
        for (const QNetworkAddressEntry& entry : network.addressEntries()) {
            if (entry.ip().protocol() != QAbstractSocket::IPv4Protocol) continue;
            const QString address = entry.ip().toString();
            // The count before the entry is added is the index it will get: with two entries
            // listed, the third gets 2.
            if (network.name() == chosen) preselected = networks_->count();
            networks_->addItem(network.humanReadableName() + " (" + address + ")",
                               QStringList{network.name(), address});
        }
    }
    networks_->setCurrentIndex(preselected);
    adjustSize();
}

void NicSelector::ok() {
    hide();
    const QStringList choice = networks_->currentData().toStringList();
    // Without a usable network the box is empty and so is its data. Leaving here keeps the stored
    // setting and protects the two element accesses below.
    if (choice.isEmpty()) return;
    const bool isStored = SetMachineSetting("BindNicName", choice[0]) && SetMachineSetting("BindNicAddress", choice[1]);
    if (!isStored) {
        QMessageBox::warning(this, tr("Network Interface"), tr("The choice could not be stored."));
        return;
    }
    QMessageBox::information(this, tr("Restart Required!"),
                             tr("Choosing a network interface requires a restart\nPlease restart the software."));
}
