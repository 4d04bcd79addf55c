#pragma once

#include "RunningConsole.h"
#include "WaitFor.h"
#include "outputs/protocols/NetworkSupervisorThread.h"

/// A running console with its network thread, for tests that meet it through sockets. The test still runs the ticks.
class NetworkedConsole : public RunningConsole {
  protected:
    explicit NetworkedConsole(ScreenLink& screen = noScreen) : RunningConsole(screen) {
        outputsEnabled = true;
        StartNetwork();
    }
    ~NetworkedConsole() override { networkThread.reset(); }

    /// Anew, with the settings as they are now and the parts that the caller adds.
    static void StartNetwork(const std::function<void()>& addParts = [] {}) {
        networkThread.reset();
        networkThread = std::make_unique<NetworkSupervisorThread>();
        addParts();
        networkThread->Start();
    }
    /// Ticks until something is so; false when it never is.
    template <class Condition>
    bool TickUntil(const Condition& condition) {
        return WaitFor([&] {
            Tick();
            return condition();
        });
    }
};
