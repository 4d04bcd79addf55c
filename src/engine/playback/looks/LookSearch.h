#pragma once

#include <QString>
#include <vector>

#include "library/AttributeFamily.h"
#include "playback/looks/LookPageClass.h"

/// Finds the looks of a page for a typed text, the best match first: by name or, if no name matches, by number. Without
/// a text these are all looks in the order of the page. "#" finds the looks that come closest to what the selected
/// fixtures of a buffer show, in that family of attributes.
std::vector<Handle> SortLooks(LookPageClass& page, const QString& text, AttributeFamily family, Handle buffer);
