#pragma once

#include "bramble_ui/frame/BaseGridPanel.h"

class GraphicsItemIconButton;

/// Covers the fixture grid with a small picture of each of its pages; a touch chooses one. Each tick paints one page.
class PanelManual_AerialView : public BaseGridPanel {
    Q_OBJECT

  public:
    PanelManual_AerialView(const QRectF& rect, QGraphicsItem* parentItem);

    /// Of a grid with so many columns and rows.
    void setPages(QSize grid, int pageCount, int currentPage);
    void activate(QVariant context) override;
    void timerInterrupt() override;

  signals:
    void pageSelected(int page);

  private:
    int cellsPerPage() const { return grid_.width() * grid_.height(); }
    void drawPageThumbnail(int page);

    QSize grid_;
    QList<GraphicsItemIconButton*> buttons_;
    int refreshCursor_ = 0;
};
