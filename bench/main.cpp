#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QTemporaryDir>

int main(int argc, char** argv) {
    // The settings of who measures stay as they are.
    const QTemporaryDir home;
    for (const char* name : {"HOME", "XDG_CONFIG_HOME"}) qputenv(name, home.path().toLocal8Bit());
    const QCoreApplication application(argc, argv);
    benchmark::Initialize(&argc, argv);
    if (benchmark::ReportUnrecognizedArguments(argc, argv)) return 1;
    benchmark::RunSpecifiedBenchmarks();
    return 0;
}
