#pragma once

class CueEffects;
class EffectRunner;

// What values and playback ask of the effects of the open show. Both answer also while there is none.

EffectRunner& GetEffectRunner();
CueEffects& GetCueEffects();
