#pragma once

#include <QString>
#include <vector>

#include "core/Handle.h"

// The locked console, the DMX input, the contacts and the stations that belong to no room name what they play by its
// place in the list. These keep them with it when others come and go. What is tied to a page or playlist that has gone
// plays nothing; it has a handle in place of the place, and so finds the page again when the deletion is undone.
//
// The console's own settings hold for every show. So they keep the place that was chosen; and for each show whose list
// has changed since, the handle of what stood there. All of these are for the GUI thread, without the engine lock.

/// After every change of the list.
void followTiedPages(const std::vector<Handle>& before, const std::vector<Handle>& now);
void followTiedPlaylists(const std::vector<Handle>& before, const std::vector<Handle>& now);

/// The stations came from a show whose memory pages are now these.
void tieImportedStations(const std::vector<Handle>& pages);

/// Where that stands now to which a setting is tied.
int tiedPlace(const char* setting);
/// The operator has chosen another place.
void tieToPlace(const char* setting, int place);

/// A show from elsewhere is open: what had gone from the one that had its name before counts no more.
void forgetGonePlaces();
/// The open show has another name than before.
void keepTiedPlaces(const QString& formerName);
