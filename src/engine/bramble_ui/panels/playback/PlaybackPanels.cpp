#include "bramble_ui/panels/PanelTables.h"

PanelRows playbackPanels() { return {}; }
