/*
 * Lays out a set-up page with a full-width form and gives its subclasses helpers for rows, choices
 * and footer buttons. build() comes first, since the helpers work on the form and keys it
 * prepares.
 */
#include "bramble_ui/panels/setup/SetupFormPage.h"

#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/prompts/FormRows.h"

void SetupFormPage::build() {
    // With no right column of its own the form gets the whole width. The two keys then hang on the
    // main region, at its right edge.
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

void SetupFormPage::offerApplyAlone(const QString& name) {
    cancelKey()->hide();
    applyKey()->setY(rect().height() - 2 * iconButtonSize);
    applyKey()->setName(name);
}

void SetupFormPage::addRow(int column, EditableProperty row) {
    if (row.section.isEmpty()) row.section = row.label;
    // The number of rows so far is the order: the third row gets 2.
    row.sectionOrder = static_cast<int>(form()->propertyIds().size());
    form()->addProperty(std::move(row), column);
}

void SetupFormPage::addChoice(int column, int row, const QString& section, const QString& label, int encoder,
                              const QStringList& options) {
    addRow(column, {.id = row, .section = section, .label = label, .value = 0, .encoder = encoder});
    setOptions(row, options);
}

GraphicsItemIconButton* SetupFormPage::addFooterButton(int place, const IconButtonRow& row) {
    // Places 0, 1 and 2 start at -1.5, -0.5 and 0.5 button widths from the middle, so three
    // buttons stand centred.
    return addIconButton(this, footerRegion(), QPointF(mainWidth() / 2 + (place - 1.5) * iconButtonSize, 0), row);
}

void SetupFormPage::setOptions(int row, const QStringList& options) {
    form()->setPropertyOptions(row, options);
    // An empty list gives 0 to 0 instead of an upper limit of -1.
    form()->setPropertyRange(row, 0, std::max(static_cast<int>(options.size()) - 1, 0));
}

void SetupFormPage::showPlace(int row, int place) {
    const EditableProperty& property = *form()->findProperty(row);
    const std::pair<QVariant, QString> gone(place, "---");
    // With ten options, place 12 gets the text "---" and keeps its number; the choice is added
    // just once. The row must exist.
    if (place >= property.options.size() && !property.choices.contains(gone)) {
        form()->addPropertyChoice(row, gone.first, gone.second);
    }
    form()->setPropertyValue(row, place);
}

QStringList memoryPageNames() {
    QStringList names;
    for (int page = 0; page < MemoryApi::memoryPageCount(); ++page) names += MemoryApi::memoryPageName(page);
    return names;
}
