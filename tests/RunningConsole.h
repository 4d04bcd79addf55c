#pragma once

#include <gtest/gtest.h>

#include "ConsoleObjects.h"
#include "EngineTick.h"
#include "Support.h"
#include "core/EngineState.h"
#include "core/FileWorkerClass.h"
#include "lua/LuaSessionClass.h"
#include "programming/EngineSocketClass.h"
#include "show/ShowFiles.h"
#include "values/FixtureClass.h"

using namespace std::chrono_literals;

/// A console as the system start connects it, with a new show of 100 dimmers, on a clock that the test moves. It has no
/// threads and no ports: the test runs the ticks.
class RunningConsole : public testing::Test {
  protected:
    explicit RunningConsole(ScreenLink& screen = noScreen) : objects_(screen) {
        NewShow();
        Pass(0ms);
    }
    ~RunningConsole() override { CloseShow(); }

    /// What a script prints.
    static std::string Run(const std::string& script) { return luaSession->Run(script); }
    /// What a call of the table KX gives back.
    static std::string Call(const std::string& call) { return Run("print((KX." + call + "))"); }
    HeldClock& clock() { return clock_; }
    void Tick() {
        clock_.Advance(std::chrono::milliseconds(loopPeriodMs));
        engineTick();
    }
    void SetLocalTime(const QDateTime& time) { clock_.SetLocalTime(time); }
    /// Lets so much time pass, and what it moves settle.
    void Pass(std::chrono::milliseconds time) {
        for (auto passed = 0ms; passed <= time + 66ms; passed += std::chrono::milliseconds(loopPeriodMs)) Tick();
        fileWorker.Finish();  // the state file, in a folder that the test may look into or remove
    }
    /// What the outputs get.
    static std::int32_t Value(std::uint32_t fixture, std::uint32_t attribute = intensityId) {
        return fixturePool->GetFixtureAttribute(fixture, attribute)->sentValue;
    }

  private:
    HeldClock clock_;
    ConsoleObjects objects_;
};
