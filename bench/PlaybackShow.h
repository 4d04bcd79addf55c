#pragma once

#include "core/EngineState.h"
#include "playback/CueListClass.h"
#include "playback/LookPageClass.h"
#include "playback/PlaybackTick.h"
#include "values/FixtureClass.h"
#include "values/ShowPools.h"
#include "values/ValuesTick.h"

/// Fixtures, cue lists and looks without the rest of a show, on a clock that moves tick by tick.
class PlaybackShow : ShowPools {
  public:
    PlaybackShow() {
        cueListPool = std::make_unique<MapCueListClass>();
        cuePool = std::make_unique<MapCuesClass>();
        lookPagePool = std::make_unique<MapLookPageClass>();
        lookPool = std::make_unique<MapLooksClass>();
    }
    ~PlaybackShow() {
        lookPool.reset();
        lookPagePool.reset();
        cuePool.reset();
        cueListPool.reset();
    }

    /// What a tick does to values, cues and looks.
    void Tick() {
        clock_.Advance(std::chrono::milliseconds(loopPeriodMs));
        nowMs = GetEngineTimeMs();
        StepFades();
        RunCueLists();
        EvaluateAttributes();
        FinishFades();
        MoveInBlack();
        CountFullPass();
        RunLooks();
        Purge();
    }

  private:
    HeldClock clock_;
};
