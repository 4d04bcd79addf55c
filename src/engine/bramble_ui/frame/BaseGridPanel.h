#pragma once

#include "bramble_ui/frame/BasePanel.h"

/// Places the items that are appended to it row by row in equal cells of its main region. The setters only store:
/// everything takes effect at the next relayout. Items beyond the last cell stay where they are.
class BaseGridPanel : public BasePanel {
    Q_OBJECT

  public:
    BaseGridPanel(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem, int rows, int columns);

    void build() override { relayout(); }
    void relayout() override;

    void setRows(int rows) { rows_ = rows; }
    void setColumns(int columns) { columns_ = columns; }
    int rows() const { return rows_; }
    int columns() const { return columns_; }
    /// The item stays its parent's, and must live as long as it stands here.
    void appendItem(QGraphicsItem* item) { items_.append(item); }
    void clearItems() { items_.clear(); }
    const QList<QGraphicsItem*>& items() const { return items_; }
    /// Pixels left free on each side of an item within its cell.
    void setColumnSpacing(int pixels) { columnSpacing_ = pixels; }
    void setRowSpacing(int pixels) { rowSpacing_ = pixels; }

  private:
    QList<QGraphicsItem*> items_;
    int rows_, columns_;
    int columnSpacing_ = 2, rowSpacing_ = 2;
};
