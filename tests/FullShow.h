/*
 * Fills the show that is already open with moving lights, a long cue, effects and a timecode. The
 * lights are patched and routed first, since the cue collects its values from the fixtures in the
 * pool. The cue runs before the levels are set and the effects are laid over the same lights.
 */
#pragma once

#include "effects/EffectsClass.h"
#include "lua/LuaSessionClass.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/cues/CueListClass.h"
#include "triggers/timecode/TimecodeClocksClass.h"
#include "values/FixtureClass.h"

inline void PatchMovingLights(int count) {
    // Fixture 1 gets its type by script first, because the channel count and library type for the
    // whole range are read back from it.
    luaSession->Run("KX.SetFixtureType(1, 'Generic', 'Moving Spot', '16 bit')");
    const FixtureClass& first = *fixturePool->GetFixture(1);
    // Ten lights of 16 channels would need 160 outputs, and the one route covers exactly these.
    const int outputs = count * first.boundType->channelCount;
    outputDevices->SetOutputCount(outputs);
    outputDevices->PatchFixtureRange(QString("1/%1").arg(count), first.libraryType, 1, 1);
    outputDevices->ClearAllRoutes();
    RouteEntry route;
    route.firstOutput = route.deviceStart = 1;
    route.lastOutput = outputs;
    route.source = RouteSource::Live;
    outputDevices->FindDevice(ProtocolType::Sacn)->AddRoute(route);
}

inline void RunLongCue() {
    constexpr int fadesEach = 5;
    CueListClass& list = *cueListPool->CreateList("Evening");
    CueClass& cue = *list.FindOrCreateItem(1000);
    for (const FixtureClass* fixture : fixturePool->fixtures()) {
        // A fixture with fewer attributes adds only those it has.
        for (const AttributeClass* attribute : fixture->attributes | std::views::take(fadesEach)) {
            cue.values.AddToRanges(attribute->handle.value(), 70000U);
        }
    }
    cue.parts[0].groups[RunItemPartClass::Up].time = 1'200'000;
    cue.SetChangedFlags();
    cue.Recompute(false);
    list.Go(nullptr);
}

/// Makes the open show one with everything on: moving lights that are patched and routed to sACN, five fades each, an
/// effect on every twenty of them, and a running timecode.
inline void RunFullShow(int lights) {
    constexpr int lightsPerEffect = 20;
    PatchMovingLights(lights);
    RunLongCue();
    // On dark lights a wave changes nothing.
    luaSession->Run("API.SetLevel('1/" + std::to_string(lights) + "', '80%')");
    // With 40 lights this makes two effects, on 1/20 and 21/40.
    for (int first = 1; first <= lights; first += lightsPerEffect) {
        const QString fixtures = QString("%1/%2").arg(first).arg(first + lightsPerEffect - 1);
        CreateProgrammerEffect(*consoleSessionState, {EffectType::Wave, intensityId, fixtures})->ApplySimpleDefaults();
    }
    timecodeClocks.Start(ClockId::Internal(0));
}
