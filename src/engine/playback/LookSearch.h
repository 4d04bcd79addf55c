#pragma once

#include <QString>
#include <vector>

#include "library/AttributeFamily.h"
#include "playback/LookPageClass.h"

/// The looks of a page in the order in which an operator who types a text wants them: those whose name matches best,
/// or else their number; without a text all, as they stand. "#" asks for those closest to what the selected fixtures
/// of a buffer do, as far as the page's family of values goes.
std::vector<Handle> SortLooks(LookPageClass& page, const QString& text, AttributeFamily family, Handle buffer);
