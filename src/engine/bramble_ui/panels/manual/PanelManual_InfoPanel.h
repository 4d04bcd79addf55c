#pragma once

#include "bramble_ui/facade/InfoApi.h"
#include "bramble_ui/frame/BaseGridPanel.h"
#include "bramble_ui/frame/PanelInterfaces.h"

class GraphicsButton;

/// Covers the fixture grid with a table of one selected light's attributes, or with a report on the show. Paging goes
/// through the selected lights, zooming through the attributes.
class PanelManual_InfoPanel : public BaseGridPanel, public PageablePanel, public ZoomablePanel {
    Q_OBJECT

  public:
    PanelManual_InfoPanel(const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void relayout() override;
    void activate(QVariant context) override;
    void buttonDown(QVariant tab) override;
    void timerInterrupt() override;

    void pageForward(int lights) override;
    void pageBack(int lights) override;
    bool canPageForward() const override;
    bool canPageBack() const override { return position_ > 0; }
    QPixmap pageForwardIcon() const override;
    QPixmap pageBackIcon() const override;

    void zoomIn(int attributes) override;
    void zoomOut(int attributes) override { zoomIn(-attributes); }
    bool canZoomIn() const override { return firstColumn_ + columns() - 1 < attributeCount_; }
    bool canZoomOut() const override { return firstColumn_ > 0; }
    QPixmap zoomInIcon() const override;
    QPixmap zoomOutIcon() const override;

  private:
    void showTab();
    void showTable(const CurrentFixtureAttributeDisplayData& light);

    InfoApi::Report tab_ = InfoApi::lights;
    int position_ = 0;     ///< of the light, in the selection
    int firstColumn_ = 0;  ///< the first attribute in sight
    int attributeCount_ = 0;
    int ticks_ = 0;
    QList<GraphicsButton*> tabs_, cells_;
    GraphicsItemRoundedRect* background_ = nullptr;
    QGraphicsTextItem* textView_ = nullptr;
};
