#include "bramble_ui/panels/PanelTables.h"

PanelRows manualPanels() { return {}; }
