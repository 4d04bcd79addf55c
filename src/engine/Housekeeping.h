#pragma once

#include <functional>

#include "core/EngineState.h"
#include "triggers/TriggerInputs.h"

/// What the housekeeping thread does, each thing at its own interval. Every pass holds the engine lock, so what is
/// slow makes room when the tick waits.
class Housekeeping {
  public:
    explicit Housekeeping(std::function<void(bool isRestart)> requestPower) : requestPower_(std::move(requestPower)) {}

    void BackgroundProcessing();

  private:
    /// True once every interval.
    static bool IsDue(EngineTime& last, int intervalMs);
    void CarryOutPowerRequests();
    void KeepNetwork(int index);
    void FollowBlind();

    const std::function<void(bool isRestart)> requestPower_;
    EngineTime lastStatistics_;
    EngineTime lastRequestCheck_;
    EngineTime lastBlink_;
    EngineTime lastBlindCheck_;
    EngineTime networkSince_;
    int network_ = 0;
    bool wasBlind_ = false;
    int requestChecks_ = 0;
};

/// Tells the operator where a grand master went, once it has come to rest.
void ReportGrandMasters();
