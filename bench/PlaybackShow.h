#pragma once

#include "EngineTick.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "values/FixtureClass.h"
#include "values/ShowPools.h"

/// An empty show on a clock that moves tick by tick.
class PlaybackShow : ShowPools {
  public:
    PlaybackShow() { engineReady = true; }

    void Tick() {
        clock_.Advance(std::chrono::milliseconds(loopPeriodMs));
        engineTick();
    }

  private:
    HeldClock clock_;
};
