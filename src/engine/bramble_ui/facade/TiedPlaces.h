#pragma once

#include <vector>

#include "core/Handle.h"

// The locked console, the DMX input, the contacts and the stations that belong to no room name what they play by its
// place in the list, in settings and show files too. These keep them with it when others come and go. What is tied to a
// page or playlist that has gone plays nothing; it has a handle in place of the place, and so finds the page again when
// the deletion is undone.

/// For the GUI thread, after every change of the list, without the engine lock.
void followTiedPages(const std::vector<Handle>& before, const std::vector<Handle>& now);
void followTiedPlaylists(const std::vector<Handle>& before, const std::vector<Handle>& now);
