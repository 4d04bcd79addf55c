#pragma once

#include <QGraphicsScene>

#include "bramble_ui/frame/PanelHost.h"

/// The scene of the touch screen. Its one item is the tab panel, which it owns.
class TabScene : public QGraphicsScene {
  public:
    explicit TabScene(const PanelRows& panels);
};
