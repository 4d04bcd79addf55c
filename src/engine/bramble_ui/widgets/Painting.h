#pragma once

#include <QPainter>

// The drawing that all widgets share, so that a face, a label, a bar and a handle look the same everywhere.
// Every function leaves the painter as it found it.
namespace ui {

/// A rounded rectangle whose outline lies wholly inside `rect`.
void drawFace(QPainter* painter, const QRectF& rect, const QBrush& fill, const QPen& outline, qreal radius);
/// The shine on the upper half of a face.
void drawGloss(QPainter* painter, const QRectF& rect, qreal radius);

/// A text that always stays inside `rect`: too long a one steps down a size, then wraps if there is room, then is
/// elided. Line breaks in the text are kept.
void drawLabel(QPainter* painter, const QRectF& rect, const QString& text, const QFont& font, const QColor& color,
               Qt::Alignment alignment = Qt::AlignCenter);
/// What a text needs when it is wrapped to this width.
qreal labelHeight(const QString& text, const QFont& font, qreal width);
/// One line in exactly this font, elided at the right if need be.
void drawLine(QPainter* painter, const QRectF& rect, const QString& text, const QFont& font, const QColor& color,
              Qt::Alignment alignment = Qt::AlignCenter);
/// The same, running from the bottom of a narrow `rect` to its top.
void drawLineUpwards(QPainter* painter, const QRectF& rect, const QString& text, const QFont& font,
                     const QColor& color);
/// One line that is never elided: the font shrinks until it fits.
void drawNumber(QPainter* painter, const QRectF& rect, const QString& text, const QFont& font, const QColor& color,
                Qt::Alignment alignment = Qt::AlignCenter);
qreal textWidth(const QString& text, const QFont& font);
/// Both in a line of that width, where the name gives way and the rest stays whole.
QString nameAnd(const QString& name, const QString& rest, const QFont& font, qreal width);

/// The picture, as large as fits into `rect` in its own proportions, centred on whole pixels.
void drawIcon(QPainter* painter, const QRectF& rect, const QPixmap& icon, qreal opacity = 1);
void drawIcon(QPainter* painter, const QRectF& rect, const QString& path, qreal opacity = 1);
/// The mark that says "encoder A to D turns this".
void drawKnob(QPainter* painter, const QRectF& rect, int encoder);

/// Fills the lower `level` (0 to 1) of `track`.
void drawBar(QPainter* painter, const QRectF& track, qreal level, const QBrush& fill);
/// A fader's handle, as wide as `track`, at `level`; hollow while it has not picked up the level. Returns its place.
QRectF drawHandle(QPainter* painter, const QRectF& track, qreal level, bool hollow = false);
/// A ring edged in black, for a place in a field.
void drawCursorRing(QPainter* painter, QPointF centre, const QColor& color, qreal radius = 7);
/// A wheel seen from its edge, whose ribs stand `offset` pixels further down than at rest.
void drawDrum(QPainter* painter, const QRectF& rect, qreal offset);

/// The red badge of edit mode; its bar stands upright when `turn` is 1.
void drawDeleteBadge(QPainter* painter, QPointF centre, qreal turn);
/// The "Delete" button that the badge uncovers from left to right.
void drawDeleteButton(QPainter* painter, const QRectF& rect, qreal uncovered);

/// Black or white, whichever reads on `fill`.
QColor textColorOn(const QColor& fill);
QRectF squareAt(QPointF centre, qreal side);
QRectF inset(const QRectF& rect, qreal by);

/// Gives the painter its state back at the end of the scope.
class PainterScope {
  public:
    explicit PainterScope(QPainter* painter) : painter_(painter) { painter_->save(); }
    ~PainterScope() { painter_->restore(); }
    Q_DISABLE_COPY_MOVE(PainterScope)

  private:
    QPainter* painter_;
};

}  // namespace ui
