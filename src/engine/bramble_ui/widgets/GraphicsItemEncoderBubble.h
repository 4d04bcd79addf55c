#pragma once

#include <optional>

#include "bramble_ui/widgets/DrumDrag.h"
#include "bramble_ui/widgets/GraphicsButton.h"

/// What one encoder controls: a label, a value (the button's text) and two small texts beside the encoder's knob.
/// Where the console has encoders it is a momentary button. In the compact editions it stands in for the encoder: it
/// has zones for the list of values, home, one up and one down, and a wheel strip whose drag emits mouseWheel.
class GraphicsItemEncoderBubble : public GraphicsButton {
    Q_OBJECT

  public:
    GraphicsItemEncoderBubble(const QRectF& rect, QGraphicsItem* parent, const QString& text = {},
                              const QVariant& value = {});

    void setKnobNumber(int encoder) { change(knobNumber_, encoder); }
    bool isKnobLeft() const { return isLabelLeft(); }
    /// Knob and label go to the left, the small texts to the right; the compact editions' texts stay.
    void setKnobLeft(bool left);
    /// The small texts, in the corners away from the knob.
    void setUpperText(const QString& text);
    void setLowerText(const QString& text);
    void setListShown(bool shown) { change(listShown_, shown); }
    void setHomeShown(bool shown) { change(homeShown_, shown); }

    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

  signals:
    void listPressed(QVariant value);
    void homePressed(QVariant value);
    void incrementValue(QVariant id);
    void decrementValue(QVariant id);

  protected:
    void mousePressEvent(QGraphicsSceneMouseEvent* event) override;
    void mouseMoveEvent(QGraphicsSceneMouseEvent* event) override;
    void mouseReleaseEvent(QGraphicsSceneMouseEvent* event) override;
    void touchEnded() override;

  private:
    enum class Zone { Knob, List, Home, Increment, Decrement };

    QRectF zoneRect(Zone zone) const;
    bool textsOnTheRight() const;
    void paintZones(QPainter* painter) const;

    std::optional<Zone> pressed_;
    DrumDrag drum_;
    int knobNumber_ = -1;
    bool listShown_ = true;
    bool homeShown_ = true;
};
