/*
 * Hands the steps of a tick, and of a show's opening and closing, on to the pools and inputs that
 * do the work.
 */
#include "triggers/TriggersTick.h"

#include "triggers/QzmLinkClass.h"
#include "triggers/TimeEventClass.h"
#include "triggers/VariableClass.h"
#include "triggers/midi/MidiInputClass.h"
#include "triggers/timecode/TimecodeClocksClass.h"
#include "triggers/timecode/TimecodeTriggerTableClass.h"

void ApplyVariables() {
    if (variablePool != nullptr) variablePool->ProcessPending();
}

void RunTimecode() { timecodeClocks.Tick(); }

void RunTimeEvents() {
    if (timeEventPagePool != nullptr) timeEventPagePool->RunDueEvents(GetLocalTime());
}

void PrepareTriggers() {
    variablePagePool->RebuildBindings();
    // The defaults are only queued here; a later ApplyVariables applies them, with the bindings
    // already in place.
    variablePagePool->ResetToDefaults();
    timecodeTriggers.RebuildAll();
}

void ForgetTriggers() {
    qzmLink.ClearBindings();
    midiInput.ClearBindings();
    timecodeTriggers = {};
}
