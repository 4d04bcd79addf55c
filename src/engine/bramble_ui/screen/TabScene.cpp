#include "bramble_ui/screen/TabScene.h"

#include <QApplication>
#include <QGraphicsSceneMouseEvent>
#include <QStyleHints>

#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/screen/TabPanel.h"

TabScene::TabScene(const PanelRows& panels) : QGraphicsScene(QRectF({}, ConsoleDisplay::screenSize)) {
    // Most items are hidden at any time, and an index would keep them all.
    setItemIndexMethod(NoIndex);
    auto* const tabPanel = new TabPanel(panels, sceneRect());
    addItem(tabPanel);
    tabPanel->build();
    tabPanel->activate({});
}

void TabScene::mousePressEvent(QGraphicsSceneMouseEvent* event) {
    if (isMeantForWhatHasGone(*event)) return;
    QGraphicsScene::mousePressEvent(event);
    lastTouch_ = {mouseGrabberItem(), event->scenePos(), event->timestamp()};
}

void TabScene::mouseDoubleClickEvent(QGraphicsSceneMouseEvent* event) {
    if (isMeantForWhatHasGone(*event)) return;
    QGraphicsScene::mouseDoubleClickEvent(event);
    lastTouch_ = {mouseGrabberItem(), event->scenePos(), event->timestamp()};
}

void TabScene::mouseReleaseEvent(QGraphicsSceneMouseEvent* event) {
    // Who sweeps through a list begins each time at the same place, and on another row.
    const QPointF way = event->scenePos() - event->buttonDownScenePos(Qt::LeftButton);
    if (way.manhattanLength() > QApplication::startDragDistance()) lastTouch_.time = 0;
    QGraphicsScene::mouseReleaseEvent(event);
}

/// Texts and pictures leave touches to the widget that they lie on. As the view does, it takes a whole pixel.
const QGraphicsItem* TabScene::touchedAt(QPointF place) const {
    for (const QGraphicsItem* const item : items(QRectF(place, QSizeF(1, 1)))) {
        const bool isWidget = dynamic_cast<const GraphicsItemRoundedRect*>(item) != nullptr;
        if (isWidget && item->acceptedMouseButtons() != Qt::NoButton) return item;
    }
    return nullptr;
}

/// The pause counts from the touch that took effect: who goes on tapping is heard again.
bool TabScene::isMeantForWhatHasGone(const QGraphicsSceneMouseEvent& touch) const {
    const auto longestPause = static_cast<quint64>(QGuiApplication::styleHints()->mouseDoubleClickInterval());
    const bool isQuick = touch.timestamp() - lastTouch_.time < longestPause;
    const bool isNear = (touch.scenePos() - lastTouch_.place).manhattanLength() < iconButtonSize / 2.0;
    return isQuick && isNear && touchedAt(lastTouch_.place) != lastTouch_.item;
}
