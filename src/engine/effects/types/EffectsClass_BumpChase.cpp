#include <QScopedValueRollback>
#include <algorithm>
#include <utility>

#include "core/Level.h"
#include "effects/types/BuiltInTypes.h"
#include "effects/types/CommonParameters.h"
#include "playback/cues/CueClass.h"
#include "playback/looks/LookPageClass.h"

using namespace Fx;

namespace {
/// Null for a cue, and for the look that the chase belongs to: letting go of that would end the chase.
LookClass* FindLook(const RunningEffectsDataClass& data, Handle item) {
    LookClass* const look = item == data.parentItem ? nullptr : lookPool->Find(item);
    return look == nullptr || look->isFree ? nullptr : look;
}

/// The chase's looks come up only as far as the cue or look that it belongs to.
int LevelOfOwner(const RunningEffectsDataClass& data) {
    if (const LookClass* const look = lookPool->Find(data.parentItem)) return look->GetLevel();
    const CueClass* const cue = cuePool->Find(data.parentItem);
    return cue != nullptr && cue->run.timingFade ? cue->run.timingFade->GetValue() : fullLevel;
}

/// Presses or releases a look's button, but leaves one alone that somebody else has pressed.
void SetButton(const RunningEffectsDataClass& data, Handle item, bool isPressed, bool isBrief = false) {
    LookClass* const look = FindLook(data, item);
    if (look == nullptr || (look->IsBumpOn() && !look->run.chaseLevel)) return;
    // Macros wait: one of them could close the show while its attributes are being evaluated.
    const QScopedValueRollback deferred(lookPool->areMacrosDeferred, true);
    isBrief ? look->BumpBriefly(LevelOfOwner(data)) : look->Bump(isPressed, LevelOfOwner(data));
}

/// A look with a wait time of its own goes out by itself.
bool IsLatched(const LookClass* look) { return look != nullptr && look->bumpOffWait != 0; }
}  // namespace

EffectsClass_BumpChase::EffectsClass_BumpChase() {
    endMode = EndMode::WhenFinished;
    AddParameters({
        OptionParameter(BumpType, "Type", {{BumpChase, "Chase"}, {BumpBuild, "Build"}}),
        OptionParameter(BumpLevel, "Level",
                        {{Positive, "Positive"}, {Negative, "Negative"}, {PosNeg, "Pos/Neg"}, {NegPos, "Neg/Pos"}}),
    });
    pages.push_back(DurationPage());
    pages.push_back({"Bump Chase", {{1, BumpLevel}, {2, BumpType}}});
    presets = {{"Bump Chase", EffectPreset::Always, {{Source, FromLookPage}}}};
}

void EffectsClass_BumpChase::PrepareCycle(Data& data) const {
    ChaseOrder& chase = data.GetInstance<ChaseOrder>();
    for (const Handle item : chase.order) SetButton(data, item, false);
    chase.bumped.clear();
    chase.lastItem = {};
    ChaseBaseClass::PrepareCycle(data);
}

void EffectsClass_BumpChase::FreeInstanceData(Data& data) const {
    // The looks that go out may start this effect again.
    const std::unique_ptr<EffectInstanceData> instance = std::move(data.instanceData);
    if (instance == nullptr) return;
    const auto& chase = static_cast<const ChaseOrder&>(*instance);
    for (const Handle item : chase.order) SetButton(data, item, false);
}

void EffectsClass_BumpChase::StepChase(const Data& data, ChaseOrder& chase, bool isPositive) {
    const Handle item = chase.lastItem;
    if (!isPositive) {
        chase.bumped = chase.order;
        std::erase(chase.bumped, item);
        for (const Handle other : chase.bumped) SetButton(data, other, true);
        return SetButton(data, item, false);
    }
    for (const Handle before : chase.bumped) {
        const LookClass* const look = FindLook(data, before);
        const bool goesByItself = IsLatched(look) && chase.bumped.size() == 1;
        if (before != item && !goesByItself) SetButton(data, before, false);
    }
    chase.bumped.assign(1, item);
    SetButton(data, item, true, IsLatched(FindLook(data, item)));
}

void EffectsClass_BumpChase::StepBuild(const Data& data, ChaseOrder& chase, bool isPositive) {
    if (chase.bumped.size() < chase.order.size()) {
        SetButton(data, chase.lastItem, isPositive);
        chase.bumped.push_back(chase.lastItem);
        return;
    }
    for (const Handle item : chase.bumped) SetButton(data, item, !isPositive);
    chase.bumped.clear();
    chase.step = data.reverse ? chase.order.size() - 1 : 0;
    chase.lastItem = {};
}

bool EffectsClass_BumpChase::ComputeElement(Data& data, const ElementStep&) const {
    ChaseOrder& chase = data.GetInstance<ChaseOrder>();
    if (chase.order.empty() || IsHalted(data)) return false;
    const int ownerLevel = LevelOfOwner(data);
    for (const Handle item : chase.order) {
        if (LookClass* const look = FindLook(data, item)) look->FollowChase(ownerLevel);
    }
    if (std::exchange(chase.lastItem, chase.ItemAt(0)) == chase.ItemAt(0)) return true;
    const bool isEvenPass = (data.cycleCount - 1) / chase.order.size() % 2 == 0;
    const std::int32_t level = data.parameters[BumpLevel];
    const bool isPositive = level == Positive || level == (isEvenPass ? PosNeg : NegPos);
    if (data.parameters[BumpType] == BumpChase) StepChase(data, chase, isPositive);
    if (data.parameters[BumpType] == BumpBuild) StepBuild(data, chase, isPositive);
    return true;
}
