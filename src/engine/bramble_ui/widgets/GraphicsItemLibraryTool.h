#pragma once

#include <vector>

#include "bramble_ui/widgets/GraphicsItemRoundedRect.h"

/// The browser of the fixture library: manufacturers at the left, the chosen one's light types at the right, the
/// current entry of each in the middle row. Beside each runs a strip with two arrows and, between them, a zone for
/// jumps (by initial, for the manufacturers). Its panel fills the right side on manufacturerSelected. It remembers the
/// type last chosen of each manufacturer; on an empty list nothing is selected or emitted.
class GraphicsItemLibraryTool : public GraphicsItemRoundedRect {
    Q_OBJECT

  public:
    GraphicsItemLibraryTool(const QRectF& rect, QGraphicsItem* parent);

    void addManufacturer(const QString& name);
    /// After the last one: finds where each initial begins. The first entry, the favourites, is none of them.
    void finishManufacturers();
    void addFixtureType(const QString& name, const QString& mode, int slotCount, qreal value, bool favourite);
    /// The light types.
    void clear();
    /// The manufacturers too.
    void clearAll();
    /// Both sides go to their first entry, silently.
    void resetPositions();

    int currentManufacturer() const { return currentManufacturer_; }
    /// The type in the red frame, which is the one that is chosen.
    int currentFixture() const { return currentFixture_; }
    // All four clamp, and emit even when the entry stays the same.
    void setManufacturer(int index);
    void stepManufacturer(int steps) { setManufacturer(currentManufacturer_ + steps); }
    void setFixture(int index);
    void stepFixtureType(int steps) { setFixture(currentFixture_ + steps); }

    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

  signals:
    /// fixtureSelected follows.
    void manufacturerSelected(int index);
    void fixtureSelected(int index);

  protected:
    void mousePressEvent(QGraphicsSceneMouseEvent* event) override;
    void mouseMoveEvent(QGraphicsSceneMouseEvent* event) override;
    void wheelEvent(QGraphicsSceneWheelEvent* event) override;

  private:
    enum Side { Manufacturers, Types };
    struct Manufacturer {
        QString name;
        int rememberedFixture;
    };
    struct FixtureType {
        QString name, mode;
        int slotCount;
        qreal value;
        bool favourite;
    };

    int rowHeight() const { return std::max(1, int(height() / 6)); }
    Side sideAt(QPointF place) const { return place.x() > width() / 2 ? Types : Manufacturers; }
    bool isInStrip(QPointF place) const;
    /// -1 on the strip's upper arrow, 1 on its lower one, else 0.
    int arrowAt(QPointF place) const;
    QRectF jumpZone(Side side) const;
    QRectF rowRect(Side side, int row) const;
    void step(Side side, int steps) { side == Types ? stepFixtureType(steps) : stepManufacturer(steps); }
    void jumpTo(QPointF place);
    void paintSide(QPainter* painter, Side side) const;
    void paintStrip(QPainter* painter, Side side, int current, int count) const;
    void paintType(QPainter* painter, QRectF area, const FixtureType& type) const;

    std::vector<Manufacturer> manufacturers_;
    std::vector<FixtureType> types_;
    std::vector<int> letterIndex_;
    std::array<int, 2> wheelRemainders_{};
    int currentManufacturer_ = 0;
    int currentFixture_ = 0;
};
