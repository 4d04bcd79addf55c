#include <benchmark/benchmark.h>

#include <QApplication>
#include <QMouseEvent>

#include "ConsoleObjects.h"
#include "EngineTick.h"
#include "bramble_ui/facade/EngineInterface.h"
#include "bramble_ui/frame/PanelHost.h"
#include "bramble_ui/frame/PanelInterfaces.h"
#include "bramble_ui/screen/QueuedScreenLink.h"
#include "bramble_ui/screen/SimulationConsole.h"
#include "bramble_ui/screen/TabPanel.h"
#include "bramble_ui/screen/UserInterface.h"
#include "core/EngineClock.h"
#include "core/EngineState.h"
#include "library/LibraryFixtureClass.h"
#include "lua/LuaSessionClass.h"
#include "outputs/StreamingDevicesClass.h"

namespace {
/// The whole touch screen over the default show, with all its lights selected and lit.
class ScreenOnTab {
  public:
    explicit ScreenOnTab(benchmark::State& state) {
        productMode = true;
        StartUserInterface(nullptr, true, link_);
        luaSession->Run("KX.UIMacro('1/100{@}50{enter}')");
        static_cast<TabPanel*>(consoleDisplay->host())->setCurrentTab(static_cast<Tab>(state.range(0)));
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

/// 680 colour lights, all selected and lit, in the densest grid.
class FullRig : HeldClock, ScreenOnTab {
  public:
    static constexpr int lightCount = 680;

    explicit FullRig(benchmark::State& state) : ScreenOnTab(state) {
        const Handle type = libraryFixturePool->FindByNames({}, "LED RGB", "8 bit")->handle;
        outputDevices->SetOutputCount(2048);
        outputDevices->PatchFixtureRange(QString("1/%1").arg(lightCount), type, 1, 1);
        SelectionApi::selectGroup(GroupId::all);
        ProgrammerApi::setSelectedIntensity(50, 0);
        auto* const grid = consoleDisplay->host()->panelAs<ZoomablePanel>(PanelId::FixtureGrid);
        while (grid != nullptr && grid->canZoomOut()) grid->zoomOut(1);
        Refresh();
        if (grid == nullptr || SelectionApi::selectedFixtureCount() != lightCount) state.SkipWithError("no full rig");
    }
    static void Refresh() {
        EngineInterface::followEngine();
        consoleDisplay->host()->timerInterrupt();
    }
    /// One step of the level of all lights, up and down in turn.
    void Turn() { ProgrammerApi::adjustSelectedAttribute(0, direction_ = -direction_); }
    void Tick() {
        Advance(std::chrono::milliseconds(100));
        engineTick();
    }

  private:
    int direction_ = 1;
};

/// A refresh after a turn, lock or no lock. The budget for the part under the engine lock is 0.5 ms.
void FullRigRefresh(benchmark::State& state) {
    FullRig rig(state);
    for (auto _ : state) {
        state.PauseTiming();
        rig.Turn();
        rig.Tick();
        state.ResumeTiming();
        FullRig::Refresh();
    }
}

void FullRigTurn(benchmark::State& state) {
    FullRig rig(state);
    for (auto _ : state) rig.Turn();
}

/// From a finger on a cell to the painted screen, while all levels move. The budget is 50 ms.
void FullRigTouch(benchmark::State& state) {
    FullRig rig(state);
    QWidget* const glass = consoleDisplay->view()->viewport();
    const QPointF cell(200, 100);
    for (auto _ : state) {
        state.PauseTiming();
        SelectionApi::selectGroup(GroupId::all);
        rig.Turn();
        rig.Tick();
        state.ResumeTiming();
        for (const QEvent::Type type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
            const Qt::MouseButtons held = type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton;
            QMouseEvent touch(type, cell, glass->mapToGlobal(cell), Qt::LeftButton, held, {});
            QApplication::sendEvent(glass, &touch);
        }
        FullRig::Refresh();
        glass->repaint();
        if (SelectionApi::selectedFixtureCount() != FullRig::lightCount) continue;
        state.SkipWithError("the touch met no cell");
        break;
    }
}
}  // namespace

BENCHMARK(ScreenRefresh)->ArgName("tab")->DenseRange(0, tabCount - 1)->Unit(benchmark::kMicrosecond);
BENCHMARK(ScreenPaint)->ArgName("tab")->DenseRange(0, tabCount - 1)->Unit(benchmark::kMicrosecond);
BENCHMARK(FullRigRefresh)->ArgName("tab")->Arg(int(Tab::Select))->Arg(int(Tab::Control))->Unit(benchmark::kMicrosecond);
BENCHMARK(FullRigTurn)->ArgName("tab")->Arg(int(Tab::Select))->Unit(benchmark::kMicrosecond);
BENCHMARK(FullRigTouch)->ArgName("tab")->Arg(int(Tab::Select))->Unit(benchmark::kMillisecond);
