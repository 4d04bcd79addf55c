#pragma once

#include "bramble_ui/frame/PanelHost.h"

// Each folder offers its panels to the tab panel in one table, in the file named after its function.

PanelRows commonPanels();
PanelRows manualPanels();
PanelRows recordPanels();
PanelRows playbackPanels();
PanelRows setupPanels();
PanelRows utilityPanels();
