#pragma once

#include <QImage>

#include "bramble_ui/widgets/GraphicsItemRect.h"

/// The colour picker: five ways of spreading a colour over the selection along the top; a field with hue across and,
/// downwards, white to full colour to black; a hue strip below it; the amount of spread at the left, over a swatch.
/// Encoders A to D turn mode, hue, saturation and value, and amount. Whatever the operator changes emits colorSelected.
class GraphicsItemColorControl : public GraphicsItemRect {
    Q_OBJECT

  public:
    enum class Mode { SingleColor, RainbowMirrorLeft, RainbowMirrorRight, Rainbow, Spread };

    GraphicsItemColorControl(const QRectF& rect, QGraphicsItem* parent, const QVariant& id = {});

    /// It has a hue even when it is white or black: the one last chosen.
    QColor color() const { return QColor::fromHsv(hue_, saturation_, value_); }
    void setColor(const QColor& color);
    Mode mode() const { return mode_; }
    /// 0 to 1.
    qreal amount() const { return amountPercent_ / 100.0; }

    void encoderTick(int encoder, int ticks);
    QString encoderText(int encoder) const;

    QRectF modeButton(Mode mode) const;
    QRectF colourField() const;
    QRectF bottomBar() const;
    QRectF sideBar() const;

    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

  signals:
    void colorSelected();

  protected:
    void mousePressEvent(QGraphicsSceneMouseEvent* event) override;
    void mouseMoveEvent(QGraphicsSceneMouseEvent* event) override;
    void wheelEvent(QGraphicsSceneWheelEvent* event) override;

  private:
    /// In the order of the encoders that turn them.
    enum class Zone { Modes, Hue, Field, Amount, None };

    Zone zoneAt(QPointF place) const;
    QRectF amountTrack() const;
    /// The row of the field: 0 white, 255 the full colour, 511 black.
    int depth() const;
    void setDepth(int depth);
    void announce();
    void paintModes(QPainter* painter) const;
    void paintPickers(QPainter* painter) const;
    void paintAmount(QPainter* painter) const;

    Mode mode_ = Mode::SingleColor;
    Zone held_ = Zone::None;
    int hue_ = 0, saturation_ = 0, value_ = 255;
    int amountPercent_ = 50;
    int wheelRemainder_ = 0;
};
