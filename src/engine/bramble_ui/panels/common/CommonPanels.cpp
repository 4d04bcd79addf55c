#include "bramble_ui/panels/PanelTables.h"

PanelRows commonPanels() { return {}; }
