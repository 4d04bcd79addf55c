#include "bramble_ui/screen/TabScene.h"

#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/screen/TabPanel.h"

TabScene::TabScene(const PanelRows& panels) : QGraphicsScene(QRectF({}, ConsoleDisplay::screenSize)) {
    // Most items are hidden at any time, and an index would keep them all.
    setItemIndexMethod(NoIndex);
    auto* const tabPanel = new TabPanel(panels, sceneRect());
    addItem(tabPanel);
    tabPanel->build();
    tabPanel->activate({});
}
