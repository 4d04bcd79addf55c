#pragma once

#include <gtest/gtest.h>

#include "EngineTick.h"
#include "Support.h"
#include "core/EngineState.h"
#include "programming/EngineSocketClass.h"
#include "scripting/ScriptTables.h"
#include "show/ShowFiles.h"
#include "values/FixtureClass.h"

using namespace std::chrono_literals;

/// A new show of 100 dimmers, on a clock that the test moves, and what scripts do with it.
class ScriptedShow : public testing::Test {
  protected:
    ScriptedShow() {
        consoleSessionOwner = std::make_unique<EngineSocketClass>();
        consoleSessionOwner->CreateSession();
        luaSession = registerLuaTables();
        NewShow();
        Pass(0ms);
    }
    ~ScriptedShow() override {
        CloseShow();
        luaSession.reset();
        consoleSessionOwner.reset();
    }

    /// What a script prints.
    static std::string Run(const std::string& script) { return luaSession->Run(script); }
    /// What a call of the table KX gives back.
    static std::string Call(const std::string& call) { return Run("print((KX." + call + "))"); }
    /// Lets so much time pass, and what it moves settle.
    void Pass(std::chrono::milliseconds time) {
        for (auto passed = 0ms; passed <= time + 66ms; passed += std::chrono::milliseconds(loopPeriodMs)) {
            clock_.Advance(std::chrono::milliseconds(loopPeriodMs));
            engineTick();
        }
    }
    /// What the outputs get.
    static std::int32_t Value(std::uint32_t fixture, std::uint32_t attribute = intensityId) {
        return fixturePool->GetFixtureAttribute(fixture, attribute)->sentValue;
    }

  private:
    HeldClock clock_;
};
