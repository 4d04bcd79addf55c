/*
 * Fills a grid with buttons and paints palette entries on them. A button carries its place as its
 * value, and that number, from 0, is what `touched` receives.
 */
#include "bramble_ui/panels/common/PaletteCell.h"

#include "bramble_ui/facade/PaletteApi.h"
#include "bramble_ui/frame/BaseGridPanel.h"
#include "bramble_ui/widgets/GraphicsButton.h"
#include "bramble_ui/widgets/Painting.h"
#include "bramble_ui/widgets/UiTheme.h"

// Counts up to the last entry with a look, gaps included: look, none, look, none gives 3.
int usedSlots(const PalettePage& library) {
    auto count = static_cast<int>(library.entries.size());
    while (count > 0 && !library.entries[count - 1].look) --count;
    return count;
}

QList<GraphicsButton*> addPaletteCells(BaseGridPanel& grid, const std::function<void(int value)>& touched) {
    QList<GraphicsButton*> cells;
    for (int place = 0; place < grid.rows() * grid.columns(); ++place) {
        cells += new GraphicsButton({}, grid.mainRegion(), {}, place);
        cells.last()->setTextFont(theme().font14px);
        QObject::connect(cells.last(), &GraphicsButton::buttonDown, &grid,
                         [touched](const QVariant& value) { touched(value.toInt()); });
        grid.appendItem(cells.last());
    }
    return cells;
}

void showOnCell(GraphicsButton& cell, QString name, const QColor& color) {
    // Each space becomes a line break, so "Deep Blue" takes two lines.
    cell.setText(name.replace(' ', '\n'));
    cell.setBrushUp(color);
    cell.setTextBrush(ui::textColorOn(color));
}

void showOnCell(GraphicsButton& cell, const PaletteEntry& entry, int family) {
    // Intensity takes the group colour and doesn't look into `familyColors`. An entry's own valid
    // colour goes before either.
    const QColor usual = family == Family::intensity ? theme().groupColor : theme().familyColors.at(family);
    showOnCell(cell, entry.name, entry.color.isValid() ? entry.color : usual);
}
