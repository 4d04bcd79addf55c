#pragma once

#include "records/ShowSettings.h"

/// Fills the empty pools of a new show with what every new show has: variables, look pages, a hundred patched fixtures,
/// cue lists, and a page for time events.
void CreateNewShowContent(ShowSettings& settings);

/// Gives a show that was read the pages that files of older programs lack.
void CreateMissingPages();
