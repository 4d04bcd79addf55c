// Draws and synthesises the resources that are not kept as files:
//   resource_maker compiled <sources> <target>   pictures and clicks, listed in <target>/made.qrc
//   resource_maker hints <sources> <target>      the help hints
//   resource_maker guide <sources> <target>      the user guide and the help pages
#include <QGuiApplication>
#include <iostream>

#include "Makers.h"
#include "Table.h"

namespace {
void MakeCompiledResources(const QString& sources, const QString& target) {
    QString list = "<RCC><qresource prefix=\"/\">\n";
    for (const QString& name : MakePictures(sources, target) + MakeClicks(target)) {
        list += "<file>" + name.toHtmlEscaped() + "</file>\n";
    }
    WriteFile(target + "/made.qrc", (list + "</qresource></RCC>\n").toUtf8());
}

constexpr struct {
    const char* name;
    void (*make)(const QString& sources, const QString& target);
} jobs[] = {
    {"compiled", MakeCompiledResources},
    {"hints", MakeHints},
    {"guide", MakeGuide},
};
}  // namespace

int main(int argc, char** argv) try {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(argc, argv);
    const QStringList arguments = QCoreApplication::arguments();
    const auto job = std::ranges::find_if(jobs, [&](const auto& known) { return arguments.value(1) == known.name; });
    if (arguments.size() != 4 || job == std::end(jobs)) Fail("usage: resource_maker <job> <sources> <target>");
    job->make(arguments[2], arguments[3]);
} catch (const std::exception& error) {
    std::cerr << error.what() << '\n';
    return 1;
}
