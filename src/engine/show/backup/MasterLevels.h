#pragma once

#include <utility>
#include <vector>

#include "core/Handle.h"

/// Where the masters stand that hold light down: the grand master, that over the memories, and those of playlists and
/// memory pages. Those at full aren't named. Needs the engine lock and an open show.
using MasterLevels = std::vector<std::pair<Handle, int>>;

MasterLevels FindMasterLevels();
/// Brings all masters there at once; those that aren't named go to full.
void SetMasterLevels(const MasterLevels& levels);
