#pragma once

#include "values/RecordedItems.h"

/// The cues and looks of the open show, as the values see them.
RecordedItems& GetPlaybackItems();
