#pragma once

#include "core/Level.h"

// What the values do in a tick, in the order in which it calls them. Other passes stand between these: cue lists that
// go on by themselves after the fades have moved, the outputs after the values are known.

/// Takes over the levels of the grand masters; a change reaches every light.
void FollowGrandMasters();
void StepFades();
void EvaluateAttributes();
/// Removes the fades that are done, once everybody has seen their last value.
void FinishFades();
/// The tick was a full pass, if one was due.
void CountFullPass();

// The two grand masters, from 0; their keys and faders call these.

/// Where the operator has the first one. It outlives the show, as its fader does. Guarded by the engine lock.
struct GrandMasterPosition {
    int level = fullLevel;
    bool isBlackout = false;
};
inline GrandMasterPosition grandMasterPosition;
/// Holds down the light of a show that opens as that of the last one.
void KeepGrandMaster();

void FadeGrandMaster(int index, int level, int fadeMs);
/// Takes the stage to black at once, and back to where the master stands.
void SetGrandMasterBlackout(int index, bool isOn);
