#pragma once

#include <QGraphicsScene>

#include "bramble_ui/prompts/PanelUtility_MessageBox.h"
#include "bramble_ui/widgets/GraphicsButton.h"

/// What the message box on the screen says; empty while none is open.
inline QString ShownMessage(const QGraphicsScene& scene) {
    for (QGraphicsItem* item : scene.items()) {
        const auto* const box = dynamic_cast<PanelUtility_MessageBox*>(item);
        if (box == nullptr || !box->isVisible()) continue;
        for (QGraphicsItem* part : box->mainRegion()->childItems()) {
            if (const auto* const text = dynamic_cast<GraphicsButton*>(part)) return text->text();
        }
    }
    return {};
}
