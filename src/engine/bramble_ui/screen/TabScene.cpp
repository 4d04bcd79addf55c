#include "bramble_ui/screen/TabScene.h"

#include <QGraphicsSceneMouseEvent>
#include <QGuiApplication>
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

/// Texts and pictures leave touches to the widget that they lie on.
const QGraphicsItem* TabScene::touchedAt(QPointF place) const {
    for (const QGraphicsItem* const item : items(place)) {
        const bool isWidget = dynamic_cast<const GraphicsItemRoundedRect*>(item) != nullptr;
        if (isWidget && item->acceptedMouseButtons() != Qt::NoButton) return item;
    }
    return nullptr;
}

bool TabScene::isMeantForWhatHasGone(const QGraphicsSceneMouseEvent& touch) {
    const auto longestPause = static_cast<quint64>(QGuiApplication::styleHints()->mouseDoubleClickInterval());
    const bool isQuick = touch.timestamp() - lastTouch_.time < longestPause;
    const bool isNear = (touch.scenePos() - lastTouch_.place).manhattanLength() < iconButtonSize / 2.0;
    if (!isQuick || !isNear || touchedAt(lastTouch_.place) == lastTouch_.item) return false;
    lastTouch_.time = touch.timestamp();
    return true;
}
