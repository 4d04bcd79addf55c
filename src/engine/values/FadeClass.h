#pragma once

#include <array>
#include <memory>

#include "core/EngineClock.h"
#include "core/PtrMapClass.h"
#include "library/ProfileClass.h"

class AttributeClass;
class FadeClass;

/// One movement of a fade: where it goes, how, and who wants it.
struct FadeMovement {
    std::int32_t endValue = 0;
    std::int32_t delayMs = 0;
    std::int32_t fadeMs = 0;
    std::int32_t elapsedMs = 1;  ///< since the start, the delay included
    Handle item;                 ///< what drives the value: a cue, a look, an effect, the programmer
    Handle parent;               ///< the list or page of that item
    Handle profile = linearProfile;
    Handle effect;  ///< a running effect that the movement brings in
    EngineTime start;
};

/// The state of a fade; as it stands here it is complete and does nothing. What every tick touches comes first.
struct FadeData {
    AttributeClass* attribute = nullptr;   ///< null for masters, levels and the parameters of effects
    FadeClass* nextOfAttribute = nullptr;  ///< the attribute's next fade
    Handle buffer;                         ///< where the value counts: on stage or blind
    /// 0x1 selected, 0x2 held, 0x4 changed, 0x8 captured; 0xF0 the direction: 0x10 rising, 0x20 falling, 0x30 as
    /// tracked, 0x40 unmoved; 0x20000 the value of a later cue; 0x40000000 made by a look-up, without a value of its
    /// own.
    std::uint32_t state = 0;

    FadeMovement movement;
    std::int32_t startValue = 0;
    std::int32_t currentValue = 0;
    std::int32_t percentComplete = 0;  ///< of the time, in thousandths of a percent
    bool isRunning = true;             ///< stepped into the movement
    bool isRemovedWhenDone = true;
    bool isReleasing = false;
    bool hasPending = false;
    EngineTime lastStep;
    EngineTime previousStep;

    FadeMovement pending;            ///< takes over when its delay has passed or the movement ends
    std::int32_t previousValue = 0;  ///< at the first step of the tick
    EngineTime previousValueTime;
    EngineTime lastMoved;
    EngineTime pausedSince;
    std::chrono::milliseconds pausedTotal{};
    EngineTime previousStart;
    EngineTime riseStart;  ///< of the last movement upwards

    /// What brings running effects into the value and takes the one before out. The spare ones wait for the next.
    FadeClass* effectIn = nullptr;
    FadeClass* effectOut = nullptr;
    std::array<FadeClass*, 2> effectSpares{};
    std::int32_t effectOutEnd = 0;
    std::uint32_t effectStep = 0;  ///< the effect's step when an effect's fade was started

    std::int32_t beginEndValue = 0;  ///< the end value when the movement began
    std::int32_t preManualValue = noPreManualValue;
    std::uint32_t stateOverride = 0;  ///< a direction to show in place of the true one
    bool hasStateOverride = false;
    bool hasValueTiming = false;
    std::uint8_t timingPart = 0;     ///< the part of the cue that started the fade
    bool isCueTiming = false;        ///< runs with a whole cue, over its longest time
    std::int32_t valueDelayMs = -1;  ///< the value's own times, which travel with it
    std::int32_t valueTimeMs = -1;
    std::int32_t cueDelayMs = 0;  ///< the times that the change of cues used
    std::int32_t cueTimeMs = 0;
    Handle upTimeFade;  ///< of a cue's timing: its two halves
    Handle downTimeFade;
    Handle releasedItem;
    Handle releasedParent;
    Handle referredItem;  ///< the cue or look that the value refers to
    Handle markCue;       ///< the cue that moves the dark lamp ahead of a later one
    std::uint32_t markValue = 0;
    double arcStart = 0;  ///< pan: x, tilt: y of the point that the beam meets
    double arcEnd = 0;

    static constexpr std::int32_t noPreManualValue = -1000123;
};

/// The one moving value of the engine. It runs from one value to another over a delay and a time; what shall change
/// on stage, masters and levels of looks included, is a fade. Values are thousandths of a percent or of a degree; a
/// colour component carries its model. Guarded by the engine lock.
class FadeClass : public HandleObjectClass, public FadeData {
  public:
    void OnAllocate() override { static_cast<FadeData&>(*this) = {}; }
    /// Leaves its attribute, and removes the fades that bring effects into it.
    void OnRelease() override;
};

class MapFadesClass : public PoolOf<FadeClass> {
  public:
    MapFadesClass() : PoolOf(5000, Handle(0x0F000001)) {}
    /// The fade does nothing any more from now on.
    void Remove(Handle handle) override;
};

inline std::unique_ptr<MapFadesClass> fadePool;
