#pragma once

#include <QString>

class FadeClass;
class RunItemClass;

// Where the value of a fade comes from. A fade keeps only handles; the words are made when somebody asks, so they
// follow every change of a name or number and cost a running cue nothing. Guarded by the engine lock.

/// "12 - Warm", or with the name of its list or page, "Colors 12", for an item without a label. Empty for null.
QString DescribeSourceItem(const RunItemClass* item);
/// The palette or cue that the value refers to; empty for a plain value.
QString DescribeFadeSource(const FadeClass& fade);

/// A cue or look has gone since the last RefreshFadeOwners.
inline bool fadeOwnersDirty = false;
/// Called once a tick, after the pools have purged. A value that referred to an item that has gone is a plain value
/// from then on: it is recorded as what it shows, and doesn't follow the next item that gets the same handle.
void RefreshFadeOwners();
