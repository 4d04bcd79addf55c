#pragma once

// What the triggers do in a tick, and for a show that opens or closes.

void ApplyVariables();
void RunTimecode();
void RunTimeEvents();

/// Binds the variable pages, gives the variables their defaults, and draws up the timecode triggers.
void PrepareTriggers();
/// No input leads to an object of the closed show any more.
void ForgetTriggers();
