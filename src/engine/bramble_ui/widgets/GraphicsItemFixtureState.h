#pragma once

#include "bramble_ui/facade/DisplayValues.h"
#include "bramble_ui/widgets/GraphicsItemRoundedRect.h"

struct GridCellLayout;

/// The cell of one light: number, name and level over a disc in its colour, with marks for position, programmer
/// values, pin and locks, as far as its layout has room; in the patch view its addresses. It is drawn into a cache,
/// and again only when what it shows has changed. A touch counts when the finger lifts where it came down, for the
/// light that it came down on; the second one of a quick pair is only a doubleClick.
class GraphicsItemFixtureState : public GraphicsItemRoundedRect {
    Q_OBJECT

  public:
    /// A cell's id is this plus its light's index.
    static constexpr int firstId = 0x10000;

    GraphicsItemFixtureState(const QRectF& rect, QGraphicsItem* parent, const QVariant& id = {});

    const FixtureCellData& fixture() const { return fixture_; }
    /// Also sets the id.
    void setFixture(const FixtureCellData& fixture);
    /// Without one the cell takes the layout that fits its size.
    void setLayout(const GridCellLayout* layout) { change(layout_, layout); }
    /// The look of blind editing, or of a light in the user's own programmer.
    void setMarked(bool marked) { change(marked_, marked); }
    void setAddressesShown(bool shown) { change(addressesShown_, shown); }
    /// The same addresses in another order change nothing.
    void setAddressList(const QList<int>& addresses);
    /// "1 17 33", or "!" for a light that is not patched.
    QString addressText() const;

    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

  protected:
    void mousePressEvent(QGraphicsSceneMouseEvent*) override { touch_ = {id(), false}; }
    void mouseDoubleClickEvent(QGraphicsSceneMouseEvent*) override { touch_ = {id(), true}; }
    void mouseReleaseEvent(QGraphicsSceneMouseEvent* event) override;

  private:
    const GridCellLayout& layout() const;
    QColor nameColor() const;
    QColor dimmedColor() const;
    QRectF paintName(QPainter* painter, QRectF area) const;
    void paintMarks(QPainter* painter, const QRectF& area) const;
    void paintDisc(QPainter* painter, QRectF area) const;
    void paintFamilies(QPainter* painter, const QRectF& area) const;
    void paintBar(QPainter* painter, const QRectF& area) const;
    void paintLevel(QPainter* painter, QPointF centre) const;

    struct Touch {
        QVariant id;
        bool isSecond = false;  ///< of a quick pair
    };

    FixtureCellData fixture_;
    Touch touch_;
    QList<int> addresses_;
    const GridCellLayout* layout_ = nullptr;
    bool marked_ = false;
    bool addressesShown_ = false;
};
