/*
 * Turns the painting of a QGraphicsItem and its children into data: the object is both the paint
 * device and its engine, so QPainter's calls end in its own methods instead of in pixels. All the
 * work happens in the constructor, where read walks the items in painting order. Text and pixmaps
 * are put in pieces_ by add, in sheet coordinates, and a later fill removes or marks what it
 * covers. Because of that, the order in which items are read decides the result. lines and
 * collisions merely evaluate the finished list.
 */
#pragma once

#include <QGraphicsItem>
#include <QPaintEngine>
#include <QPainter>
#include <QStyleOptionGraphicsItem>

/// What a person can read of a part of the screen: it is painted on this sheet, which keeps no pixels but each line of
/// text with the room that its letters take, and what is painted over it or lies beneath it.
class ScreenText : QImage, QPaintEngine {
  public:
    // The part must already be in a scene, and scene coordinates serve as sheet coordinates, so
    // the scene's rectangle should begin at 0, 0. AllFeatures makes QPainter hand over coordinates
    // untransformed, which is why the drawing methods map them by state->transform().
    explicit ScreenText(QGraphicsItem& part)
        : QImage(part.scene()->sceneRect().size().toSize(), Format_RGB32), QPaintEngine(AllFeatures) {
        QPainter painter(this);
        read(painter, part);
    }
    QPaintEngine* paintEngine() const override { return const_cast<ScreenText*>(this); }

    /// The lines that something more opaque doesn't hide.
    QStringList lines() const {
        QStringList seen;
        for (const Piece& piece : pieces_) {
            if (!piece.text.isEmpty()) seen += piece.text;
        }
        return seen;
    }
    /// Lines that run over the edge of their place, or into another line or a picture.
    QStringList collisions() const {
        QStringList found;
        for (const Piece& line : pieces_) {
            if (line.text.isEmpty()) continue;
            if (line.isCut) found += "runs out of its place, or beneath something: " + line.text;
            for (const Piece& other : pieces_) {
                // Equal text is no collision, so a line that is painted twice doesn't meet itself.
                // Two different texts that overlap are reported from both sides.
                if (&other == &line || other.text == line.text) continue;
                const QRectF shared = line.place & other.place;
                if (std::min(shared.width(), shared.height()) <= 2 || !other.hasInkIn(shared)) continue;
                const QString what = other.text.isEmpty() ? "a picture" : '"' + other.text + '"';
                found += QString("meets %1 at %2, %3: ").arg(what).arg(shared.x()).arg(shared.y()) + line.text;
            }
        }
        return found;
    }

  private:
    struct Piece {
        QRectF whole;
        QString text{};
        QImage picture{};
        QRectF place{};  ///< what is left of it at the edges
        bool isCut = false;

        bool hasInkIn(const QRectF& part) const {
            if (!text.isEmpty()) return true;
            const QTransform toPicture =
                QTransform::fromTranslate(-whole.left(), -whole.top()) *
                QTransform::fromScale(picture.width() / whole.width(), picture.height() / whole.height());
            const QRect pixels = toPicture.mapRect(part).toRect() & picture.rect();
            int opaque = 0;
            for (int y = pixels.top(); y <= pixels.bottom(); ++y) {
                for (int x = pixels.left(); x <= pixels.right(); ++x) opaque += qAlpha(picture.pixel(x, y)) > 127;
            }
            // At twice the size, 5 by 5 shared units are 10 by 10 pixels, of which more than 10
            // must be opaque. No pixels in common give 0 > 0, thus no ink.
            return opaque > pixels.width() * pixels.height() / 10;
        }
    };

    static void read(QPainter& painter, QGraphicsItem& item) {
        if (!item.isVisible() || item.effectiveOpacity() == 0) return;
        const bool clipsChildren = item.flags() & QGraphicsItem::ItemClipsChildrenToShape;
        painter.save();
        // Children that stack behind come first, and childItems is sorted by stacking order, so
        // fill meets just what lies beneath it.
        const auto readChildren = [&](bool behind) {
            for (QGraphicsItem* child : item.childItems()) {
                if (child->flags().testFlag(QGraphicsItem::ItemStacksBehindParent) == behind) read(painter, *child);
            }
        };
        painter.setTransform(item.sceneTransform());
        if (clipsChildren) painter.setClipPath(item.shape(), Qt::IntersectClip);
        readChildren(true);
        painter.save();
        painter.setTransform(item.sceneTransform());
        painter.setOpacity(item.effectiveOpacity());
        QStyleOptionGraphicsItem option;
        option.exposedRect = item.boundingRect();
        item.paint(&painter, &option, nullptr);
        painter.restore();
        readChildren(false);
        painter.restore();
    }

    QRectF window() const {
        const QRectF sheet = rect();
        // clipBoundingRect is in the item's coordinates and empty without a clip, hence the
        // mapping and the question before it.
        return painter()->hasClipping() ? sheet & state->transform().mapRect(painter()->clipBoundingRect()) : sheet;
    }
    void add(Piece piece) {
        piece.place = piece.whole & window();
        if (piece.place.isEmpty()) return;
        // A list shows half of its first and last row.
        piece.isCut = piece.place.width() < piece.whole.width() - 2;
        pieces_.push_back(std::move(piece));
    }
    /// What lies half beneath it is gone. A gloss and other thin veils hide nothing.
    void fill(const QRectF& area) {
        const QBrush brush = state->brush();
        const QGradient* const gradient = brush.gradient();
        const QColor color = gradient == nullptr ? brush.color() : gradient->stops().last().second;
        if (brush.style() == Qt::NoBrush || color.alphaF() * state->opacity() < 0.5) return;
        const QRectF place = state->transform().mapRect(area) & window();
        // Of a line of 100 by 10, a cover of 30 by 10 leaves the piece but marks it as cut; 60 by
        // 10 is more than half its area and removes it.
        std::erase_if(pieces_, [&](Piece& piece) {
            const QRectF shared = piece.place & place;
            piece.isCut |= std::min(shared.width(), shared.height()) > 2;
            return shared.width() * shared.height() > 0.5 * piece.place.width() * piece.place.height();
        });
    }

    void drawTextItem(const QPointF& origin, const QTextItem& item) override {
        const QRectF letters = QFontMetricsF(item.font()).tightBoundingRect(item.text());
        if (!item.text().trimmed().isEmpty())
            add({state->transform().mapRect(letters.translated(origin)), item.text()});
    }
    void drawPixmap(const QRectF& place, const QPixmap& icon, const QRectF&) override {
        if (state->opacity() >= 0.5) add({.whole = state->transform().mapRect(place), .picture = icon.toImage()});
    }
    void drawPath(const QPainterPath& path) override { fill(path.boundingRect()); }
    void drawPolygon(const QPointF* points, int count, PolygonDrawMode) override {
        fill(QPolygonF(QList(points, points + count)).boundingRect());
    }
    bool begin(QPaintDevice*) override { return true; }
    bool end() override { return true; }
    void updateState(const QPaintEngineState&) override {}
    Type type() const override { return User; }

    std::vector<Piece> pieces_;
};
