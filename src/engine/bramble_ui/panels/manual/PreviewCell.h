#pragma once

#include "bramble_ui/widgets/GraphicsItemFixtureState.h"

/// What a double touch on a light does: the selection goes to full, or out when its first light is at full.
void toggleSelectionFullOrOut();

/// The large cell of the first selected light, in the middle of a tool.
class PreviewCell : public GraphicsItemFixtureState {
  public:
    /// Leaves room for a column of buttons at either side of the region.
    explicit PreviewCell(GraphicsItemRoundedRect* region);

    void refresh();
};
