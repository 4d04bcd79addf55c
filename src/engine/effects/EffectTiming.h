#pragma once

#include "effects/EffectsClass.h"

// What a running effect sets up once and keeps from step to step.

/// After a start: finds the effect's fixtures and has its source hold their values. False when there are none.
bool BindElements(EffectsClass& effect, const EffectsDLLBaseClass& type, double now);
/// After that, and after a change of the timing: puts the elements into groups, gives them their offsets, durations and
/// release times, and lets a new cycle begin.
void LayOutElements(EffectsClass& effect, const EffectsDLLBaseClass& type, double now);

void DrawOffsets(RunningEffectsDataClass& data);

/// How a number is spread over the elements, between two bounds.
enum class Spread { Increase, Decrease, Hill, Valley, Random };
/// The spread runs over all elements, of which the first group takes its share and the others repeat that.
void SpreadOverElements(RunningEffectsDataClass& data, double EffectElement::*field, Spread spread, double low,
                        double high);
void SetAllElements(RunningEffectsDataClass& data, double EffectElement::*field, double value);
