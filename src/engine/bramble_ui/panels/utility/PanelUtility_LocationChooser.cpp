/*
 * Lays the choices out as rows of buttons and, when one is pressed, finds its choice by the value
 * and runs its function.
 */
#include "bramble_ui/panels/utility/PanelUtility_LocationChooser.h"

#include "bramble_ui/widgets/GraphicsButton.h"

PanelUtility_LocationChooser::PanelUtility_LocationChooser(BasePanel* page, std::vector<Choice> choices)
    : BasePanel(nullptr, page->rect(), page), choices_(std::move(choices)) {
    // Has no function, so pressing it just hides the panel.
    choices_.push_back({"Cancel", tr("Cancel")});
    hide();
}

void PanelUtility_LocationChooser::build() {
    constexpr int pitch = 60;
    // Cancel counts too: two choices make three rows, which start 120 above the middle; four or
    // more start 180 above it.
    QRectF row(0.1 * mainWidth(), mainHeight() / 2 - (choices_.size() > 3 ? 3 : 2) * pitch, 0.8 * mainWidth(), pitch);
    for (const Choice& choice : choices_) {
        if (!choice.value.isEmpty()) {
            auto* const button =
                new GraphicsButton(row.adjusted(1, 1, -1, -1), mainRegion(), choice.label, choice.value);
            connect(button, &GraphicsButton::buttonDown, this, &BasePanel::buttonDown);
        }
        row.translate(0, pitch);
    }
}

void PanelUtility_LocationChooser::buttonDown(QVariant value) {
    // Hidden first, so the chosen function may show something else or this panel again.
    hide();
    const auto choice = std::ranges::find(choices_, value.toString(), &Choice::value);
    if (choice != choices_.end() && choice->chosen) choice->chosen();
}
