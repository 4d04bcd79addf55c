#pragma once

class EffectsClass;

/// Moves a running effect on to the present tick: gives each of its fixtures a place in the cycle and a size, and lets
/// the type make values of those. False when the effect is over, or nothing carries it any more.
bool stepEffect(EffectsClass& effect);
