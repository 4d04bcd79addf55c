#pragma once

#include "programming/SessionClass.h"
#include "programming/panel/Lamp.h"

class LookClass;

// What the lamps of several kinds of panels ask of the console. Everything counts from 0.

const LookClass* FindLookAt(Handle page, int index);
/// Bumped, or above nothing.
bool IsPlaying(const LookClass* look);
Lamp GetPageButtonLamp(int index);

const CueListClass* FindCueListAt(int index);
bool IsLiveOrBlind(const SessionClass& session);
/// The session programs, and in this list.
bool IsSelected(const SessionClass& session, const CueListClass& list);

/// On where the key has a label.
Lamp GetSoftKeyLamp(const SessionClass& session, SoftKeysClass::Row row, int key);
/// Blinks while a tool changes what the other controls do: fan, highlight, or learning timecode.
Lamp GetToolLamp(const SessionClass& session);
