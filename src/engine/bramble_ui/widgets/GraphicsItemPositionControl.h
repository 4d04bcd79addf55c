#pragma once

#include <QTimer>

#include "bramble_ui/widgets/GraphicsItemRoundedRect.h"

/// A field for pan (across) and tilt (upwards). As a bullseye a touch is a position in degrees. As a joystick the
/// lights move for as long as the finger is held off the centre, the faster the further; it springs back.
class GraphicsItemPositionControl : public GraphicsItemRoundedRect {
    Q_OBJECT

  public:
    enum Mode : int { Joystick = 1, Bullseye = 2 };
    /// Degrees from the centre to the edges of the bullseye.
    static constexpr qreal panReach = 270, tiltReach = 135;

    GraphicsItemPositionControl(const QRectF& rect, QGraphicsItem* parent, const QVariant& id = {});

    int mode() const { return mode_; }
    void setMode(int mode) { change(mode_, mode); }
    /// Empty for a mode that it doesn't have.
    static QString modeName(int mode);
    QString modeName() const { return modeName(mode_); }
    void setPosition(qreal pan, qreal tilt) { change(position_, {pan, tilt}); }

    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

  signals:
    /// In tenths: 0.1 is one step of an encoder.
    void positionDelta(qreal pan, qreal tilt);
    void positionAbsolute(qreal pan, qreal tilt);

  protected:
    void mousePressEvent(QGraphicsSceneMouseEvent* event) override { mouseMoveEvent(event); }
    void mouseMoveEvent(QGraphicsSceneMouseEvent* event) override;
    void touchEnded() override;

  private:
    QRectF field() const;
    /// Half the width and height of the area in which the cursor moves.
    QSizeF reach() const;
    void drive();

    QTimer driveTimer_;
    QPointF position_;
    QPointF deflection_;  ///< of the joystick, -1 to 1 each way
    QPointF steps_;       ///< parts of a step that are not yet sent
    int mode_ = Joystick;
};
