#pragma once

#include <QGraphicsScene>

#include "bramble_ui/frame/PanelHost.h"

/// The scene of the touch screen. Its one item is the tab panel, which it owns.
///
/// Who taps "Done" twice in a hurry doesn't mean what comes into its place: a quick further touch there is dropped when
/// the first one has brought something else under the finger.
class TabScene : public QGraphicsScene {
  public:
    explicit TabScene(const PanelRows& panels);

  protected:
    void mousePressEvent(QGraphicsSceneMouseEvent* event) override;
    void mouseDoubleClickEvent(QGraphicsSceneMouseEvent* event) override;
    void mouseReleaseEvent(QGraphicsSceneMouseEvent* event) override;

  private:
    const QGraphicsItem* touchedAt(QPointF place) const;
    bool isMeantForWhatHasGone(const QGraphicsSceneMouseEvent& touch) const;

    struct {
        const QGraphicsItem* item = nullptr;  ///< that holds it, if the touch hasn't hidden it; it may be deleted since
        QPointF place;
        quint64 time = 0;
    } lastTouch_;
};
