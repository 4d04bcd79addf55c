#pragma once

#include <QTimer>

#include "bramble_ui/widgets/DrumDrag.h"
#include "bramble_ui/widgets/GraphicsItemRoundedRect.h"

class GraphicsButton;

// The small upright controls that show or set one level.

/// A level as a bar in the light's colour.
class GraphicsItemBargraph : public GraphicsItemRoundedRect {
    Q_OBJECT

  public:
    GraphicsItemBargraph(const QRectF& rect, QGraphicsItem* parent);

    qreal level() const { return level_; }
    void setLevel(qreal level) { change(level_, std::clamp(level, 0.0, 1.0)); }
    QColor color() const { return color_; }
    /// Black, or none, shows as a dark grey.
    void setColor(const QColor& color);

    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

  private:
    qreal level_ = 0;
    QColor color_ = Qt::yellow;
};

/// A fader with a handle, from 0 to 1. A touch beside the handle brings it under the finger.
class GraphicsItemSlider : public GraphicsItemRoundedRect {
    Q_OBJECT

  public:
    GraphicsItemSlider(const QRectF& rect, QGraphicsItem* parent, const QString& topText = {},
                       const QString& bottomText = {}, qreal value = 0);

    void setSliderId(int sliderId) { sliderId_ = sliderId; }
    qreal value() const { return value_; }
    /// Ignored while a finger holds the handle.
    void setValue(qreal value);
    void setFillColor(const QColor& color) { change(fillColor_, color); }
    QRectF handleRect() const;

    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

  signals:
    void sliderValue(int sliderId, qreal value);

  protected:
    void mousePressEvent(QGraphicsSceneMouseEvent* event) override;
    void mouseMoveEvent(QGraphicsSceneMouseEvent* event) override;
    void touchEnded() override { change(grip_, {}); }

  private:
    QString topText_, bottomText_;
    QColor fillColor_;
    qreal value_;
    std::optional<qreal> grip_;  ///< how far below its top the handle is held
    int sliderId_ = -1;
};

/// A strip whose upper half raises and whose lower half lowers. Held, it repeats, in ever larger steps.
class GraphicsItemTouchRaiseLower : public GraphicsItemRoundedRect {
    Q_OBJECT

  public:
    GraphicsItemTouchRaiseLower(const QRectF& rect, QGraphicsItem* parent, const QVariant& id = {});

    void setLabel(const QString& label) { change(label_, label); }

    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

  signals:
    void raise(int controlId, int delta);
    void lower(int controlId, int delta);

  protected:
    void mousePressEvent(QGraphicsSceneMouseEvent* event) override;
    void touchEnded() override;
    void wheelEvent(QGraphicsSceneWheelEvent* event) override;

  private:
    void step(int delta);

    QString label_;
    QTimer repeatTimer_;
    int controlId_;
    int direction_ = 0;  ///< of the half that is held
    int repeats_ = 0;
    int wheelRemainder_ = 0;
};

/// A wheel between the buttons FULL and OUT; dragging it emits mouseWheel.
class GraphicsItemLevelWheel : public GraphicsItemRoundedRect {
    Q_OBJECT

  public:
    GraphicsItemLevelWheel(const QRectF& rect, QGraphicsItem* parent);

    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

  signals:
    void full();
    void out();

  protected:
    void resized() override;
    void mousePressEvent(QGraphicsSceneMouseEvent* event) override;
    void mouseMoveEvent(QGraphicsSceneMouseEvent* event) override;

  private:
    GraphicsButton *fullButton_, *outButton_;
    DrumDrag drum_;
};

/// Lays a raise/lower strip and a slider side by side around the middle of `column`, as children of `parent`.
struct SliderColumn {
    SliderColumn(const QRectF& column, QGraphicsItem* parent, int id, const QString& label, const QColor& color);

    GraphicsItemTouchRaiseLower* raiseLower;
    GraphicsItemSlider* slider;
};
