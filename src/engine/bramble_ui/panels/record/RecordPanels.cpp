#include "bramble_ui/panels/PanelTables.h"

PanelRows recordPanels() { return {}; }
