#include "bramble_ui/panels/setup/SetupFormPage.h"

#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/prompts/FormRows.h"

void SetupFormPage::build() {
    setRightWidth(0);
    BaseSettingsPanel::build();
    fields()->clampsNumbers = true;
    for (GraphicsItemIconButton* const key : {applyKey(), cancelKey()}) {
        key->setParentItem(mainRegion());
        key->setX(mainWidth());
    }
}

void SetupFormPage::setFormVisible(bool isVisible) {
    form()->setVisible(isVisible);
    applyKey()->setVisible(isVisible);
    cancelKey()->setVisible(isVisible);
}

GraphicsItemIconButton* SetupFormPage::addFooterButton(int place, const IconButtonRow& row) {
    return addIconButton(this, footerRegion(), QPointF(mainWidth() / 2 + (place - 1.5) * iconButtonSize, 0), row);
}

void SetupFormPage::setOptions(int row, const QStringList& options) {
    form()->setPropertyOptions(row, options);
    form()->setPropertyRange(row, 0, std::max(static_cast<int>(options.size()) - 1, 0));
}

QStringList memoryPageNames() {
    QStringList names;
    for (int page = 0; page < MemoryApi::memoryPageCount(); ++page) names += MemoryApi::memoryPageName(page);
    return names;
}
