#pragma once

#include <QGraphicsRectItem>
#include <QObject>
#include <QVariant>

#include "bramble_ui/widgets/GraphicsItemRoundedRect.h"

/// The rectangle from which every panel is made. It divides itself into five black regions: a header, a footer, a
/// left and a right column, and the main region, which takes what remains. A region without extent is hidden. The
/// parent item owns the panel, and the panel its regions. GUI thread only, as is the whole frame.
class GraphicsPanel : public QObject, public QGraphicsRectItem {
    Q_OBJECT

  public:
    GraphicsPanel(const QRectF& rect, QGraphicsItem* parent);

    /// Makes the panel's items; its owner calls it once, after construction.
    virtual void build() {}
    /// The panel comes on screen. It may be told so twice in a row, and again whenever a pop-up above it closes.
    virtual void activate(QVariant /*context*/) {}
    virtual void deactivate() {}
    /// Places the regions; a new rectangle of the panel takes effect here.
    virtual void relayout();

    // Each lays the panel out at once, and ignores a negative number.
    void setHeaderHeight(int height) { setExtent(headerHeight_, height); }
    void setFooterHeight(int height) { setExtent(footerHeight_, height); }
    void setLeftWidth(int width) { setExtent(leftWidth_, width); }
    void setRightWidth(int width) { setExtent(rightWidth_, width); }
    /// The gap between the main region and the others, and above and below the columns.
    void setSpacing(int spacing) { setExtent(spacing_, spacing); }

    GraphicsItemRoundedRect* headerRegion() const { return header_; }
    GraphicsItemRoundedRect* footerRegion() const { return footer_; }
    GraphicsItemRoundedRect* leftRegion() const { return left_; }
    GraphicsItemRoundedRect* rightRegion() const { return right_; }
    GraphicsItemRoundedRect* mainRegion() const { return main_; }
    int mainWidth() const { return static_cast<int>(main_->width()); }
    int mainHeight() const { return static_cast<int>(main_->height()); }

  private:
    GraphicsItemRoundedRect* makeRegion(const char* id);
    void setExtent(int& extent, int pixels);

    GraphicsItemRoundedRect *header_, *footer_, *left_, *right_, *main_;
    int headerHeight_ = 0, footerHeight_ = 0, leftWidth_ = 0, rightWidth_ = 0, spacing_ = 0;
};
