#pragma once

#include "values/FadeClass.h"
#include "values/FixtureClass.h"

/// The pools that patched fixtures need, for the length of a test.
struct ShowPools {
    ShowPools() {
        fixturePool = std::make_unique<MapFixturesClass>();
        attributePool = std::make_unique<MapAttributesClass>();
        fadePool = std::make_unique<MapFadesClass>();
        profilePool = std::make_unique<MapProfileClass>();
        libraryFixturePool = std::make_unique<MapLibraryFixturesClass>();
    }
    ~ShowPools() {
        libraryFixturePool.reset();
        profilePool.reset();
        fadePool.reset();
        attributePool.reset();
        fixturePool.reset();
    }

    static FixtureClass& Patch(std::uint32_t number) { return *fixturePool->AllocateFixture(Handle::Fixture(number)); }
    /// What the tick does at its end.
    static void Purge() {
        for (PtrMapClass* pool : poolRegistry) pool->PurgeDeleted();
    }
};
