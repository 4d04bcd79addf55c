/*
 * Shows one library of palettes in a grid of cells, page by page, and applies the palette that is
 * pressed. The family is read from consoleDisplay, and places_ holds a library and a page for
 * each. turnPages() and stepLibrary() change that place and leave the drawing to
 * refreshPalettes(), which also runs on activation and from the timer, corrects a place that is
 * out of range and fills the footer and the cells made by build().
 */
#include "bramble_ui/panels/manual/PanelManual_PalettePage.h"

#include "bramble_ui/panels/common/PaletteCell.h"
#include "bramble_ui/panels/manual/ToolKeys.h"
#include "bramble_ui/widgets/Anchored.h"
#include "bramble_ui/widgets/Resources.h"
#include "core/LogFileClass.h"

PanelManual_PalettePage::PanelManual_PalettePage(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem)
    : BaseGridPanel(rootPanel, rect, parentItem, 4, 10) {
    setHintControlId(1001);
    setFooterHeight(iconButtonSize);
}

void PanelManual_PalettePage::build() {
    // Family and library are looked up at the press, so the cells need no new connection when
    // either changes.
    cells_ =
        addPaletteCells(*this, [this](int slot) { PaletteApi::applyPalette(family_, places_[family_].library, slot); });
    BaseGridPanel::build();
    footerText_ = new GraphicsItemText(footerRegion(), theme().font18px, tr("PAGE"));
    footerText_->centreInParent();
    for (const int step : {-1, 1}) {
        constexpr qreal side = iconButtonSize - 2;
        const QRectF place(step < 0 ? 1 : footerRegion()->width() - side - 1, 1, side, side);
        libraryButtons_ += new GraphicsButton(place, footerRegion(), {}, step < 0 ? "<" : ">");
        libraryButtons_.last()->setPixmap(
            ui::icon(step < 0 ? ":/images/icons/arrow_up.png" : ":/images/icons/arrow_down.png"));
        connect(libraryButtons_.last(), &GraphicsButton::buttonDown, this, [this, step] { stepLibrary(step); });
    }
}

void PanelManual_PalettePage::activate(QVariant context) {
    BasePanel::activate(context);
    lightToolEncoders(false);
    refreshPalettes();
    logFamilyTool("Libraries", family_);
}

void PanelManual_PalettePage::turnPages(int pages) {
    int& page = places_[family_].page;
    // pageCount_ dates from the last refresh. For an empty library the upper bound is held at 0.
    page = std::clamp(page + pages, 0, std::max(pageCount_ - 1, 0));
    refreshPalettes();
}

void PanelManual_PalettePage::stepLibrary(int step) {
    const int count = std::max(static_cast<int>(PaletteApi::paletteLibraries(family_).size()), 1);
    // Adding count keeps the remainder from going negative: from library 0 of 3, a step of -1
    // gives 2. The page is kept unless the new library is too short for it.
    places_[family_].library = (places_[family_].library + step + count) % count;
    refreshPalettes();
}

void PanelManual_PalettePage::refreshPalettes() {
    // A family out of range would index past places_, so the panel keeps what it last showed.
    if (consoleDisplay->encoderFamily < 0 || consoleDisplay->encoderFamily >= Family::count) return;
    family_ = consoleDisplay->encoderFamily;
    const QList<PalettePage> libraries = PaletteApi::paletteLibraries(family_);
    for (GraphicsButton* button : std::as_const(libraryButtons_)) button->setVisible(libraries.size() > 1);

    // Another show may have fewer of both.
    Place& place = places_[family_];
    if (place.library >= libraries.size()) place.library = 0;
    const PalettePage library = libraries.value(place.library);
    const int cellCount = static_cast<int>(cells_.size());
    // Rounds up: with 40 cells, 41 slots need 2 pages and 0 slots need none.
    pageCount_ = (usedSlots(library) + cellCount - 1) / cellCount;
    if (place.page >= pageCount_) place.page = 0;

    const QString pages = QString(" (%1 %2 %3)").arg(place.page + 1).arg(tr("of")).arg(pageCount_);
    const QString text = library.name + (pageCount_ > 0 ? pages : " ( " + tr("Empty") + " )");
    footerText_->setText(libraries.isEmpty() ? tr("No Libraries Available") : text);

    const int first = place.page * cellCount;
    for (int index = 0; index < cellCount; ++index) {
        const PaletteEntry entry = library.entries.value(first + index);
        GraphicsButton& cell = *cells_[index];
        // The value is the slot in the library, not on the page: with 40 cells, cell 3 of the
        // second page has 43. A slot past the last entry has no look and is hidden below.
        cell.setButtonValue(first + index);
        cell.setVisible(bool(entry.look));
        showOnCell(cell, entry, family_);
    }
}
