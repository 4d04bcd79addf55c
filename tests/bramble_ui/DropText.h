#pragma once

#include <QCoreApplication>
#include <QGraphicsScene>
#include <QGraphicsSceneDragDropEvent>
#include <QMimeData>

/// The end of a drag; without a window system there is no way between its start and this.
inline void DropText(QGraphicsScene& scene, QPointF place, const QString& text) {
    QMimeData data;
    data.setText(text);
    for (const auto type : {QEvent::GraphicsSceneDragEnter, QEvent::GraphicsSceneDragMove, QEvent::GraphicsSceneDrop}) {
        QGraphicsSceneDragDropEvent event(type);
        event.setScenePos(place);
        event.setMimeData(&data);
        QCoreApplication::sendEvent(&scene, &event);
    }
}
