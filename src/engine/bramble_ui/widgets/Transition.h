#pragma once

#include <QVariantAnimation>

class QGraphicsItem;

/// A number between 0 and 1 that glides to either end and repaints its item on the way: how far edit handles or a
/// delete button have appeared.
class Transition {
  public:
    explicit Transition(QGraphicsItem* item);

    /// Starts from the value it has now; with no time it is there at once.
    void glideTo(bool on, int milliseconds);
    qreal value() const { return value_; }
    /// Where it is, or is going.
    bool isOn() const { return on_; }
    /// True as long as anything of it can be seen.
    bool isVisible() const { return on_ || value_ > 0; }

  private:
    void setValue(qreal value);

    QGraphicsItem* item_;
    std::unique_ptr<QVariantAnimation> animation_;  ///< made at the first glide: most rows are never edited
    qreal value_ = 0;
    bool on_ = false;
};
