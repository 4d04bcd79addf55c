/*
 * Reads the sources as text and checks that each layer of the engine includes only from itself or
 * from layers before it. The order comes from the build file, so the two cannot drift apart. The
 * paths are relative, so the test must run from the root of the sources.
 */
#include <gtest/gtest.h>

#include <QDirIterator>
#include <QRegularExpression>

#include "Support.h"

namespace {
const QString engineFolder = "src/engine/";

/// The layers in their order, foundations first, as the build knows them.
QStringList Layers() {
    const QString build = ReadWholeFile(engineFolder + "CMakeLists.txt");
    const auto list = QRegularExpression(R"(set\(layers\s+([^)]*)\))").match(build);
    return list.captured(1).split(QRegularExpression(R"(\s+)"), Qt::SkipEmptyParts);
}
}  // namespace

TEST(Layers, IncludeOnlyTheirFoundations) {
    const QStringList layers = Layers();
    ASSERT_EQ(layers.size(), 15);
    // Captures the first part of a quoted path: "core" from "core/EngineLock.h", but the whole
    // name when there is no folder.
    static const QRegularExpression include(R"re(^\s*#\s*include\s*"([^"/]+)/?[^"]*")re",
                                            QRegularExpression::MultilineOption);
    int includes = 0;
    QDirIterator files(engineFolder, {"*.cpp", "*.h"}, QDir::Files, QDirIterator::Subdirectories);
    while (files.hasNext()) {
        const QString path = files.next();
        const QString relative = path.mid(engineFolder.size());
        // The files beside the layers stand on all of them.
        const qsizetype own = relative.contains('/') ? layers.indexOf(relative.section('/', 0, 0)) : layers.size();
        EXPECT_GE(own, 0) << path.toStdString() << " lies in a folder that is no layer";
        auto found = include.globalMatch(QString(ReadWholeFile(path)));
        while (found.hasNext()) {
            const QString target = found.next().captured(1);
            // A header without a folder ranks above every layer, so only files beside the layers
            // may include it. An unknown folder gives -1 and fails.
            const qsizetype layer = target.endsWith(".h") ? layers.size() : layers.indexOf(target);
            EXPECT_TRUE(layer >= 0 && layer <= own) << path.toStdString() << " includes from " << target.toStdString();
            ++includes;
        }
    }
    EXPECT_GT(includes, 20);
}
