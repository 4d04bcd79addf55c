#pragma once

// The lamps that mean the same whichever panel is on screen.

/// Of the left or the right playback, by a playlist's RunState.
void lightGoAndBackKeys(bool right, int runState);
/// DBO and Blackout: blinking red while dark, red while their master is below full, else blue.
void lightBlackoutKeys();
/// These two, and those that never change on a tab: Power, Shift, Record and Help.
void lightRestingKeys();
