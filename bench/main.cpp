/*
 * Runs the registered benchmarks inside a Qt application without a screen, with a temporary folder
 * as its home.
 */
#include <benchmark/benchmark.h>

#include <QApplication>
#include <QTemporaryDir>

#include "Connections.h"
#include "core/FreedMemory.h"

int main(int argc, char** argv) {
    KeepFreedMemory();
    // The settings of who measures stay as they are.
    const QTemporaryDir home;
    for (const char* name : {"HOME", "XDG_CONFIG_HOME"}) qputenv(name, home.path().toLocal8Bit());
    // Qt chooses its platform while the application is constructed, so this has to be set before.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(argc, argv);
    const LayerConnections connections;
    benchmark::Initialize(&argc, argv);
    if (benchmark::ReportUnrecognizedArguments(argc, argv)) return 1;
    benchmark::RunSpecifiedBenchmarks();
    return 0;
}
