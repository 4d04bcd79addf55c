#pragma once

#include <memory>
#include <vector>

#include "effects/EffectsDLLBaseClass.h"

using EffectTypeLibrary = std::vector<std::unique_ptr<const EffectsDLLBaseClass>>;

/// The seven types, and the ready-made effects that are made of them.
EffectTypeLibrary createBuiltinEffectTypes();

/// Null for an unknown id. The types are made when first asked for, and last as long as the program.
const EffectsDLLBaseClass* FindEffectType(EffectType id);
