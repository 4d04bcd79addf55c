/*
 * Computes the rectangles of the five regions from the panel's own rectangle, four extents and one
 * spacing. Nothing is kept between layouts but these numbers, so relayout can be called at any
 * time and as often as needed.
 */
#include "bramble_ui/frame/GraphicsPanel.h"

#include "bramble_ui/widgets/UiTheme.h"

GraphicsPanel::GraphicsPanel(const QRectF& rect, QGraphicsItem* parent)
    : QGraphicsRectItem(rect, parent),
      header_(makeRegion("header")),
      footer_(makeRegion("footer")),
      left_(makeRegion("left")),
      right_(makeRegion("right")),
      main_(makeRegion("main")) {
    // Within the constructor only this class's version can run; a derived relayout first runs
    // after construction.
    GraphicsPanel::relayout();
}

GraphicsItemRoundedRect* GraphicsPanel::makeRegion(const char* id) {
    auto* const region = new GraphicsItemRoundedRect({}, this);
    region->setId(QString(id));
    region->setBrush(theme().backgroundColor);
    region->setGlossVisible(false);
    return region;
}

void GraphicsPanel::setExtent(int& extent, int pixels) {
    if (pixels < 0) return;
    extent = pixels;
    // The call is virtual, so changing an extent also rearranges what a derived panel places in
    // its regions.
    relayout();
}

void GraphicsPanel::relayout() {
    const auto place = [](GraphicsItemRoundedRect* region, const QRectF& area, bool isShown) {
        region->setRect(area);
        region->setVisible(isShown);
    };
    // In a panel of 800 by 480 with header 40, footer 60, left column 100 and spacing 5, the main
    // region starts at (105, 45) and measures 690 by 370.
    const qreal width = rect().width();
    const qreal between = rect().height() - headerHeight_ - footerHeight_;
    const qreal top = headerHeight_ + spacing_;
    const qreal height = between - 2 * spacing_;
    place(header_, QRectF(0, 0, width, headerHeight_), headerHeight_ != 0);
    place(footer_, QRectF(0, rect().height() - footerHeight_, width, footerHeight_), footerHeight_ != 0);
    place(left_, QRectF(0, top, leftWidth_, height), leftWidth_ != 0);
    place(right_, QRectF(width - rightWidth_, top, rightWidth_, height), rightWidth_ != 0);
    place(main_, QRectF(leftWidth_ + spacing_, top, width - leftWidth_ - rightWidth_ - 2 * spacing_, height),
          between != 0);
}
