/*
 * Lists what PaletteApi::updateSources returns for the current playlist as toggle rows, and
 * applies the update to those that are down on OK. activate fills targets_ and targetButtons_
 * together and buttonDown pairs them by index, so both must change as one. OK and cancel end with
 * the same signal.
 */
#include "bramble_ui/panels/record/PanelRecord_UpdatePanel.h"

#include "bramble_ui/facade/PlaylistApi.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/panels/record/RecordPanelParts.h"
#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace {
constexpr int tallestRow = 60;
}

PanelRecord_UpdatePanel::PanelRecord_UpdatePanel(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem)
    : BasePanel(rootPanel, rect, parentItem) {
    setRightWidth(iconButtonSize);
    setHeaderHeight(tallestRow);
}

void PanelRecord_UpdatePanel::build() {
    auto* const title = new GraphicsButton(headerRegion()->rect(), headerRegion(), tr("Select items to update"));
    title->setMode(GraphicsButton::Mode::Passive);
    DoneAndCancel(this, rightRegion(), "Update", tr("OK"));
}

void PanelRecord_UpdatePanel::activate(QVariant) {
    consoleDisplay->setKeyLight(ConsoleKey::record, theme().ledRed, Blink::even);
    consoleDisplay->setKeyLight(ConsoleKey::release, theme().ledRed, Blink::even);
    if (isVisible()) return;  // a message above it has closed: what was chosen stays
    // exchange empties the list before the buttons are deleted, so it holds no dangling pointers.
    qDeleteAll(std::exchange(targetButtons_, {}));
    targets_ = PaletteApi::updateSources(PlaylistApi::currentPlaylist());
    const int count = static_cast<int>(targets_.size());
    for (int index = 0; index < count; ++index) {
        // Rows share the height but grow no taller than 60: in a height of 600, 5 rows get 60 each
        // and 20 rows get 30. An empty list skips the loop, so there is no division by zero.
        const int height = std::min(mainHeight() / count, tallestRow);
        auto* const button = new GraphicsButton(QRectF(0, index * height, mainWidth(), height), mainRegion(),
                                                targets_[index].label, index);
        button->setMode(GraphicsButton::Mode::Toggle);
        button->setCheckMarkShown(true);
        button->setDown(index == 0, true);
        targetButtons_ += button;
    }
}

void PanelRecord_UpdatePanel::buttonDown(QVariant value) {
    if (sameId(value, "done") || sameId(value, ConsoleKey::record)) {
        QList<UpdateTargetEntry> chosen;
        for (qsizetype index = 0; index < targets_.size(); ++index) {
            if (targetButtons_[index]->isDown()) chosen += targets_[index];
        }
        // With nothing chosen, applyUpdate is skipped and the panel finishes as on cancel. A
        // failed update returns before the signal, so the choice stays on screen.
        if (!chosen.isEmpty() && !PaletteApi::applyUpdate(chosen)) return;
    } else if (!sameId(value, "cancel") && !sameId(value, ConsoleKey::release)) {
        return;
    }
    consoleDisplay->setKeyBlink(ConsoleKey::record, Blink::steady);
    emit updatePanelOKCancel();
}
