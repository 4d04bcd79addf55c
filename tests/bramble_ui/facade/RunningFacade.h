#pragma once

#include <gmock/gmock.h>

#include <QDir>
#include <QSignalSpy>

#include "RunningConsole.h"
#include "bramble_ui/facade/CueApi.h"
#include "bramble_ui/facade/EngineInterface.h"
#include "bramble_ui/facade/FixtureApi.h"
#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/facade/PaletteApi.h"
#include "core/Level.h"
#include "core/SettingsStore.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/rooms/MemoryControl.h"

using testing::ElementsAre;

/// The product with its facade and without a screen, as it is when it starts for the first time.
class RunningFacade : public RunningConsole {
  protected:
    RunningFacade() {
        productMode = true;
        ClearSettings();
        QDir(ShowApi::showsFolder()).removeRecursively();
        for (const QString& left : QDir::home().entryList({"*.tsc"})) QDir::home().remove(left);
        Start();
    }
    ~RunningFacade() override {
        facade_.reset();
        MemoryControl::SetFaderMaster(fullLevel);
        productMode = false;
    }

    void Stop() { facade_.reset(); }
    void Start(bool cleanStart = false) {
        Stop();
        facade_.emplace(nullptr, cleanStart);
        Pass(0ms);
    }

    /// As touches of the fixtures' cells do.
    static void Select(std::initializer_list<int> fixtures) {
        for (const int fixture : fixtures) SelectionApi::setFixtureSelected(fixture, true);
    }
    void Light(int fixture, double percent) {
        ProgrammerApi::setFixtureIntensity(fixture, percent);
        Pass(0ms);
    }
    void ClearProgrammer() {
        for (int press = 0; press < 4; ++press) ProgrammerApi::release();
        Pass(0ms);
    }
    /// The first three fixtures on stage, in percent, after so much time.
    std::vector<int> Stage(std::chrono::milliseconds time = 4s) {
        Pass(time);
        return {qRound(Value(1) / 1000.0), qRound(Value(2) / 1000.0), qRound(Value(3) / 1000.0)};
    }
    /// The first three fixtures become moving lights that mix colours.
    void PatchMovers() {
        const LibraryFixtureClass* mover = nullptr;
        libraryFixturePool->ForEach([&](const LibraryFixtureClass& type) {
            const bool fits = type.hasPan && type.hasColorMix && type.goboWheelCount > 0 && type.FindAttribute(zoomId);
            if (mover == nullptr && fits) mover = &type;
        });
        ASSERT_NE(mover, nullptr);
        outputDevices->PatchFixtureRange("1/3", mover->handle, 201, 1);
        Pass(0ms);
    }

  private:
    std::optional<EngineInterface> facade_;
};
