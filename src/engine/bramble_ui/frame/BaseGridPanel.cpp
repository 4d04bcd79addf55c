/*
 * Lays the panel's items out in a grid of equal cells, row by row from the top left.
 */
#include "bramble_ui/frame/BaseGridPanel.h"

BaseGridPanel::BaseGridPanel(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem, int rows, int columns)
    : BasePanel(rootPanel, rect, parentItem), rows_(rows), columns_(columns) {}

void BaseGridPanel::relayout() {
    BasePanel::relayout();
    if (rows_ <= 0 || columns_ <= 0) return;
    const QSizeF cell(mainRegion()->width() / columns_, mainRegion()->height() / rows_);
    const QMarginsF spacing(columnSpacing_, rowSpacing_, columnSpacing_, rowSpacing_);
    // Items beyond the last cell stay where they are.
    const qsizetype placed = std::min<qsizetype>(items_.size(), rows_ * columns_);
    for (int index = 0; index < placed; ++index) {
        // With three columns, index 4 goes to column 1 of row 1.
        const QPointF corner(index % columns_ * cell.width(), index / columns_ * cell.height());
        // The spacing is taken off all four sides, so neighbours stand twice that far apart.
        const QRectF place = QRectF(corner, cell).marginsRemoved(spacing);
        if (auto* const sizable = dynamic_cast<GraphicsItemRoundedRect*>(items_[index])) {
            sizable->setRect(place);
        } else {
            // Other kinds of item keep their size.
            items_[index]->setPos(place.topLeft());
        }
    }
}
