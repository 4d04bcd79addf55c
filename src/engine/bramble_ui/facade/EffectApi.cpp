#include "bramble_ui/facade/EffectApi.h"

#include "bramble_ui/facade/EngineAccess.h"
#include "effects/EffectOperations.h"

void EffectApi::runningEffects(int family, QStringList& descriptions, QList<int>& effects) {
    descriptions.clear();
    effects.clear();
    const EngineAccess engine;
    for (const RunningEffectInfo& effect : ListRunningEffects(familyMask(family))) {
        descriptions.append(effect.Describe());
        effects.append(static_cast<int>(effect.handle.value()));
    }
}

void EffectApi::stopEffect(int effect) {
    const EngineAccess engine;
    StopEffect(Handle(static_cast<std::uint32_t>(effect)));
}
