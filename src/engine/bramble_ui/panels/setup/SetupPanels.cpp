#include "bramble_ui/panels/PanelTables.h"

PanelRows setupPanels() { return {}; }
