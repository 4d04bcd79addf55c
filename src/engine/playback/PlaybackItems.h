#pragma once

#include "values/RecordedItems.h"

/// The cues and looks of the open show, as the values see them.
RecordedItems& GetPlaybackItems();

class RunItemWithAttributesClass;
/// What a cue or look says of an attribute; nothing when it records nothing at all.
std::optional<RecordedItems::Recorded> RecordedOf(const RunItemWithAttributesClass& item, Handle attribute);
/// A cue or look records something of the fixture. Not so a deleted cue, though it stays in its pool while it can still
/// come back.
bool UsesFixture(const RunItemWithAttributesClass& item, Handle fixture);
