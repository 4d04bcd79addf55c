/*
 * Records, updates or deletes one numbered slot in the user's library of the current family.
 * places_ keeps page and slot for each family, so a change of family_ brings back where that
 * family stood. Cells, form and buttons all work on slot(), and refreshCells redraws them after
 * changes and on each tick. buttonDown carries out the words; a completed job or a cancel runs
 * finish, which looks for the first free slot and emits the signal.
 */
#include "bramble_ui/panels/record/PanelRecord_Palette.h"

#include "bramble_ui/facade/PaletteApi.h"
#include "bramble_ui/frame/strips/StripCode.h"
#include "bramble_ui/panels/common/PaletteCell.h"
#include "bramble_ui/prompts/FieldEditor.h"
#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/ConsoleControls.h"

namespace {
constexpr int slotCount = 1000;
constexpr int nameRow = 1;
constexpr int paletteHint = 2002;
constexpr int groupHint = 2003;
// Shifted so that a family is simply the code minus this: StripCode::colorLibrary yields
// Family::color, and the codes of the other families must lie around it in Family order.
constexpr int firstLibraryCode = int{StripCode::colorLibrary} - Family::color;

// Indexed by family, so the order must match Family. The macro only marks the texts; tr()
// translates them when they are shown.
constexpr const char* familyNames[Family::count] = {
    QT_TRANSLATE_NOOP("PanelRecord_Palette", "Group"), QT_TRANSLATE_NOOP("PanelRecord_Palette", "Color"),
    QT_TRANSLATE_NOOP("PanelRecord_Palette", "Position"), QT_TRANSLATE_NOOP("PanelRecord_Palette", "Shape")};
}  // namespace

PanelRecord_Palette::PanelRecord_Palette(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem)
    : BaseGridPanel(rootPanel, rect, parentItem, 4, 10) {
    setHintControlId(paletteHint);
    setFooterHeight(70);
    setRightWidth(iconButtonSize);
    mainRegion()->setBrush(theme().recordModeDark);
}

void PanelRecord_Palette::setFixedFamily(int family) {
    family_ = family;
    isFamilyLocked_ = true;
    setHintControlId(family == Family::intensity ? groupHint : paletteHint);
}

void PanelRecord_Palette::build() {
    // The callback reads family_ at the moment of the touch, so one set of cells serves each
    // family. isTouched keeps activate from moving the choice to a free slot.
    cells_ = addPaletteCells(*this, [this](int slot) {
        places_[family_].slot = slot;
        places_[family_].isTouched = true;
        refreshCells();
    });
    BaseGridPanel::build();
    editForm_ = new GraphicsItemEditForm(footerRegion()->rect(), footerRegion());
    editForm_->setBrush(theme().recordModeDark);
    editForm_->setSubColumns(1);
    editForm_->addProperty({.id = nameRow, .label = tr("Name"), .value = QString(), .entryButton = true});
    new FieldEditor(editForm_, this);
    addIconButton(this, rightRegion(), {}, {":/images/icons/trashcan.png", tr("Delete"), "delete", "Palette Delete"});
    DoneAndCancel(this, rightRegion(), "Palette");
    existsDialog_ = ExistsDialog::forItem(this);

    const auto startAfresh = [this] {
        for (int family = 0; family < Family::count; ++family) selectFirstFreeSlot(family);
    };
    connect(facadeCore, &FacadeCore::showFileOpened, this, startAfresh);
    startAfresh();
}

void PanelRecord_Palette::activate(QVariant context) {
    BasePanel::activate(context);
    lightRecordKeys(true);
    // Keys and scripts may have recorded there since it was free.
    for (int family = 0; family < Family::count; ++family) {
        // An untouched slot was picked because it was free and moves on once it is taken. A
        // touched one stays, and "done" then asks before replacing it.
        const Place& place = places_[family];
        if (!place.isTouched && PaletteApi::isPaletteRecorded(family, place.slot)) selectFirstFreeSlot(family);
    }
    refreshCells();
}

void PanelRecord_Palette::deactivate() {
    BasePanel::deactivate();
    if (existsDialog_ != nullptr) existsDialog_->hide();
    lightRecordKeys(false);
}

void PanelRecord_Palette::timerInterrupt() {
    memoryKeys.light();
    refreshCells();
}

void PanelRecord_Palette::refreshCells() {
    int shown = places_[family_].page * cellCount();
    const PalettePage library = PaletteApi::userPalettes(family_);
    for (int index = 0; index < cellCount(); ++index, ++shown) {
        GraphicsButton& cell = *cells_[index];
        cell.setButtonValue(shown);
        cell.setPenUp(shown == slot() ? theme().highlightPen() : QPen(theme().upLook.border, theme().penWidth));
        const PaletteEntry entry = library.entries.value(shown);
        entry.look ? showOnCell(cell, entry, family_) : showOnCell(cell, {}, theme().disabledLook.middle);
    }
    const QString number = ' ' + QString::number(slot() + 1);
    editForm_->setTitle(library.name + ": " + (family_ == Family::intensity ? tr("Group") : tr("Palette")) + number);
    const PaletteEntry chosen = library.entries.value(slot());
    // A free slot gets a suggested name: slot 12 of the color family shows "Color 13".
    editForm_->setPropertyValue(nameRow, chosen.look ? chosen.name : tr(familyNames[family_]) + number);
}

bool PanelRecord_Palette::canPageForward() const { return places_[family_].page < slotCount / cellCount(); }

void PanelRecord_Palette::turnPage(int pages) {
    int& page = places_[family_].page;
    page = std::clamp(page + pages, 0, slotCount / cellCount());
    refreshCells();
}

// Looks for the first entry with an empty look: with 0 and 2 taken and 1 empty that is 1. If none
// is empty, the result is the list's size, the slot behind the last. With 40 cells, slot 45 lands
// on page 1. Assigning the whole Place also clears isTouched; with no slot left the old place
// stays.
void PanelRecord_Palette::selectFirstFreeSlot(int family) {
    const QList<PaletteEntry> entries = PaletteApi::userPalettes(family).entries;
    const int free = static_cast<int>(std::ranges::find(entries, Handle(), &PaletteEntry::look) - entries.begin());
    if (free < slotCount) places_[family] = {free / cellCount(), free};
}

void PanelRecord_Palette::buttonDown(QVariant value) {
    if (value.typeId() != QMetaType::QString) return keyDown(value.toInt());
    const QString word = value.toString();
    const QString name = editForm_->propertyValue(nameRow).toString();
    if (word == "back") return existsDialog_->hide();
    // A recorded slot leads to the question, so "done" goes on below only for a free one, and
    // "replace" is the answer that records over it. A refused record or update returns before
    // finish and leaves the panel open.
    if (word == "done" && PaletteApi::isPaletteRecorded(family_, slot())) return existsDialog_->show();
    if (word == "done" || word == "replace") {
        if (!PaletteApi::recordPalette(family_, slot(), name)) return;
    } else if (word == "update") {
        if (!PaletteApi::updatePalette(family_, slot(), name)) return;
    } else if (word == "delete") {
        PaletteApi::deletePalette(family_, slot());
    } else if (word != "cancel") {
        return;
    }
    finish();
}

void PanelRecord_Palette::keyDown(int code) {
    // The text becomes a QString inside the QVariant, so buttonDown treats it as a word and the
    // key asks just as the button does.
    if (code == ConsoleKey::record) buttonDown("done");
    if (code == ConsoleKey::release) buttonDown("cancel");
    if (isFamilyLocked_ || code < firstLibraryCode || code >= firstLibraryCode + Family::count) return;
    family_ = code - firstLibraryCode;
    existsDialog_->hide();  // it asked about a slot of the family before
    refreshCells();
}

// The search runs after the job, so that a slot just filled is passed over and one just deleted
// can be found again.
void PanelRecord_Palette::finish() {
    editForm_->clearEditedFlags();
    existsDialog_->hide();
    selectFirstFreeSlot(family_);
    refreshCells();
    emit recordOperationComplete();
}
