#include <benchmark/benchmark.h>

#include "ConsoleObjects.h"
#include "bramble_ui/screen/QueuedScreenLink.h"
#include "bramble_ui/screen/SimulationConsole.h"
#include "bramble_ui/screen/UserInterface.h"
#include "core/EngineState.h"
#include "lua/LuaSessionClass.h"

namespace {
/// The whole touch screen over the default show, with all its lights selected and lit.
class ScreenOnTab {
  public:
    explicit ScreenOnTab(benchmark::State& state) {
        productMode = true;
        StartUserInterface(nullptr, true, link_);
        luaSession->Run("KX.UIMacro('1/100{@}50{enter}')");
        consoleDisplay->setCurrentTab(static_cast<Tab>(state.range(0)));
        QCoreApplication::processEvents();
    }
    ~ScreenOnTab() {
        StopUserInterface();
        productMode = false;
    }

  private:
    QueuedScreenLink link_;
    ConsoleObjects console_{link_};
};

/// All of a refresh, and so more than the time for which it holds the engine lock.
void ScreenRefresh(benchmark::State& state) {
    const ScreenOnTab screen(state);
    for (auto _ : state) consoleDisplay->host()->timerInterrupt();
}

void ScreenPaint(benchmark::State& state) {
    const ScreenOnTab screen(state);
    for (auto _ : state) consoleDisplay->view()->viewport()->repaint();
}
}  // namespace

BENCHMARK(ScreenRefresh)->ArgName("tab")->DenseRange(0, tabCount - 1)->Unit(benchmark::kMicrosecond);
BENCHMARK(ScreenPaint)->ArgName("tab")->DenseRange(0, tabCount - 1)->Unit(benchmark::kMicrosecond);
