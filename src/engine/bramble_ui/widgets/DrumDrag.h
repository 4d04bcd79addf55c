#pragma once

#include <QtGlobal>

/// Turns the drag of a finger along a wheel into steps, one for every two pixels; upwards counts up.
class DrumDrag {
  public:
    void begin(qreal y) { counted_ = y; }
    /// The whole steps since the last call; the rest of the way is kept for the next.
    int moveTo(qreal y) {
        const int steps = int((counted_ - y) / pixelsPerStep);
        counted_ -= steps * pixelsPerStep;
        ribOffset_ -= steps * pixelsPerStep;
        return steps;
    }
    /// For ui::drawDrum.
    qreal ribOffset() const { return ribOffset_; }

  private:
    static constexpr qreal pixelsPerStep = 2;
    qreal counted_ = 0;
    qreal ribOffset_ = 0;
};
