#include "bramble_ui/panels/PanelTables.h"

PanelRows utilityPanels() { return {}; }
