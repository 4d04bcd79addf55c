/*
 * Lets other code ask for one row of the network device list and answers through a callback.
 * choose() stores the asker and its callback in the hosted panel before displaying it, activate()
 * reads the list afresh, and keys and encoder ticks both move the highlight through highlight().
 * Ok and Cancel close it with the same signal, and only a picked row reaches the callback.
 */
#include "bramble_ui/panels/utility/PanelUtility_NetworkDeviceSelector.h"

#include "bramble_ui/facade/RoomApi.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/frame/PanelHost.h"
#include "bramble_ui/panels/common/HtmlList.h"
#include "bramble_ui/panels/utility/ListParts.h"
#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/widgets/UiTheme.h"

void PanelUtility_NetworkDeviceSelector::choose(QObject* asker, RowTaker chosen) {
    auto* const selector =
        consoleDisplay->host()->panelAs<PanelUtility_NetworkDeviceSelector>(PanelId::NetworkDeviceSelector);
    selector->asker_ = asker;
    selector->chosen_ = std::move(chosen);
    consoleDisplay->displayNetworkDeviceSelector();
}

void PanelUtility_NetworkDeviceSelector::build() {
    setHeaderHeight(60);
    addChoiceFooter(this);
    mainRegion()->setBrush(theme().backgroundColor);
    auto* const title = new GraphicsButton({0, 0, headerRegion()->width(), headerRegion()->height()}, headerRegion(),
                                           tr("Choose a Network Device"));
    title->setMode(GraphicsButton::Mode::Passive);
    title->setInverted(true);
    text_ = addListText(this);
}

void PanelUtility_NetworkDeviceSelector::activate(QVariant) {
    rows_ = RoomApi::networkDeviceList();
    highlight(index_);
    consoleDisplay->setKeyColor(ConsoleKey::encoderA, theme().keyActiveColor, consoleEncoderCount);
    lightEncoders(0b1111);
}

void PanelUtility_NetworkDeviceSelector::highlight(int index) {
    // The inner max keeps the upper bound at 0 for an empty list, since std::clamp needs low <=
    // high. With 3 rows, index 5 becomes 2 and -1 becomes 0.
    index_ = std::clamp(index, 0, std::max(static_cast<int>(rows_.size()) - 1, 0));
    text_->setHtml(htmlList(rows_, index_, static_cast<int>(rows_.size())));
}

void PanelUtility_NetworkDeviceSelector::buttonDown(QVariant value) {
    if (value == "up" || value == "down") return highlight(index_ + (value == "up" ? -1 : 1));
    const QString row = value == "ok" ? rows_.value(index_) : QString();
    if (row.isEmpty() && value != "cancel") return;
    // Taken out before the signal, so a callback is used once at most and may itself call choose()
    // again. If the asker has been destroyed meanwhile, asker_ is null and the row is dropped.
    const RowTaker chosen = std::exchange(chosen_, {});
    emit cancelPressed();
    if (!row.isEmpty() && chosen && asker_ != nullptr) chosen(row);
}

void PanelUtility_NetworkDeviceSelector::encoderTick(QVariant, int ticks) { highlight(index_ + ticks); }
