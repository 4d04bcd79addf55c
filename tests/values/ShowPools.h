#pragma once

#include "Connections.h"
#include "core/EngineState.h"
#include "core/ShowModified.h"
#include "show/ShowFileClass.h"
#include "values/FadeClass.h"
#include "values/FixtureClass.h"
#include "values/FullPass.h"

/// An empty show, open for the length of a test. Ticks leave it alone until the test sets engineReady.
struct ShowPools {
    const LayerConnections connections;
    ShowSettings& settings = Open();

    ~ShowPools() {
        engineReady = false;
        fullPassCountdown = 0;
        SetShowModified(false);
        openShow.reset();
    }

    static FixtureClass& Patch(std::uint32_t number) { return *fixturePool->AllocateFixture(Handle::Fixture(number)); }
    /// What the tick does at its end.
    static void Purge() {
        for (PtrMapClass* pool : poolRegistry) pool->PurgeDeleted();
    }

  private:
    static ShowSettings& Open() {
        openShow = std::make_unique<ShowFileClass>();
        openShow->TakeHeader(ShowHeaderClass());
        return openShow->settings;
    }
};
