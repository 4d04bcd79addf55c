/*
 * Reads the engine's sources as text and compares the folders in their quoted includes with layer
 * lists taken from the engine's CMakeLists.txt. Layers() gives such a list, and the position of a
 * folder in it is its rank: a file may include from its own rank or from a lower one.
 * ForEachInclude hands the includes of one screen to a callback, with which the two later tests
 * apply rules of their own. The paths are relative, so the tests have to run from the folder that
 * holds src.
 */
#include <gtest/gtest.h>

#include <QDirIterator>
#include <QRegularExpression>
#include <functional>

#include "Support.h"

namespace {
const QString engineFolder = "src/engine/";

/// The layers in their order, foundations first, as the build knows them.
QStringList Layers(const QString& name = "layers") {
    const QString build = ReadWholeFile(engineFolder + "CMakeLists.txt");
    // Captures what stands between the name and the next closing parenthesis. Since "set(" has to
    // come right before the name, "layers" doesn't match the list "screen_layers". Without a match
    // the result is an empty list, which the callers' checks of the size catch.
    const auto list = QRegularExpression(R"(set\()" + name + R"(\s+([^)]*)\))").match(build);
    return list.captured(1).split(QRegularExpression(R"(\s+)"), Qt::SkipEmptyParts);
}
}  // namespace

TEST(Layers, IncludeOnlyTheirFoundations) {
    const QStringList layers = Layers();
    // An exact number, so that a list not found or cut short fails here; whoever adds a layer has
    // to raise it.
    ASSERT_EQ(layers.size(), 15);
    // Captures up to the first slash: "core/EngineState.h" gives "core", while "Support.h" has no
    // slash and is captured whole.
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
            // An include without a folder ranks above the last layer, so only files beside the
            // layers may have one. A file in a layer must name the folder even for its own
            // neighbours.
            const qsizetype layer = target.endsWith(".h") ? layers.size() : layers.indexOf(target);
            EXPECT_TRUE(layer >= 0 && layer <= own) << path.toStdString() << " includes from " << target.toStdString();
            ++includes;
        }
    }
    // Without this, a pattern that matches nothing would let the test pass.
    EXPECT_GT(includes, 20);
}

namespace {
/// Calls back with every include of a screen's files, both from its folder on.
void ForEachInclude(const QString& screen,
                    const std::function<void(const QString& path, const QString& target)>& visit) {
    static const QRegularExpression include(R"re(^\s*#\s*include\s*"([^"]+)")re", QRegularExpression::MultilineOption);
    const QString folder = engineFolder + screen;
    QDirIterator files(folder, {"*.cpp", "*.h"}, QDir::Files, QDirIterator::Subdirectories);
    // Leaves only this function when the folder has no sources; the failure is recorded and the
    // caller goes on.
    ASSERT_TRUE(files.hasNext());
    while (files.hasNext()) {
        // The path loses the engine and screen folders, as in "facade/Some.cpp", while the target
        // stays as the source has it.
        const QString path = files.next().mid(folder.size());
        for (const auto& found : include.globalMatch(QString(ReadWholeFile(folder + path)))) {
            visit(path, found.captured(1));
        }
    }
}
}  // namespace

// Only a few sources of each screen see engine objects or take the lock.
TEST(Layers, OfTheScreensReachTheEngineByOneWay) {
    // An include passes if its target matches forAll or if the including file matches door. The
    // lookahead opens core/ except for names that begin with one of the three listed, so
    // "core/EngineLock.h" passes only in a file behind the door.
    const struct {
        QString screen;
        QRegularExpression forAll;  ///< plain values and services
        QRegularExpression door;
    } borders[] = {
        // And the link to the keys and lamps, which lives on the GUI thread.
        {"bramble_ui/",
         QRegularExpression("^(core/(?!EngineLock|PtrMapClass|MessageLogClass)|records/StoredMacroClass|"
                            "records/MacroKind|library/AttributeFamily|surfaces/hardware/HardwareInterface)"),
         QRegularExpression(R"(^facade/.*\.cpp$)")},
        {"tarsel_ui/",
         QRegularExpression("^(core/(?!EngineLock|PtrMapClass|MessageLogClass)|programming/keys/KeyCode|"
                            "values/ValueSources|outputs/DataLog)"),
         QRegularExpression(R"(^session/EngineConnection\.cpp$)")},
    };
    for (const auto& [screen, forAll, door] : borders) {
        ForEachInclude(screen, [&](const QString& path, const QString& target) {
            // The widgets of bramble_ui are open to both screens.
            const bool isScreen = target.startsWith("bramble_ui/widgets/") || target.startsWith(screen);
            EXPECT_TRUE(isScreen || forAll.match(target).hasMatch() || door.match(path).hasMatch())
                << (screen + path + " includes " + target).toStdString();
        });
    }
}

TEST(Layers, OfTheTouchScreenIncludeOnlyTheirFoundations) {
    const QStringList layers = Layers("screen_layers");
    ASSERT_EQ(layers.size(), 6);
    ForEachInclude("bramble_ui/", [&](const QString& path, const QString& target) {
        // A file directly in bramble_ui/ gives its own name here and so fails as lying in no
        // layer.
        const QString layer = path.section('/', 0, 0);
        EXPECT_TRUE(layers.contains(layer)) << path.toStdString() << " lies in a folder that is no layer";
        if (!target.startsWith("bramble_ui/")) return;
        bool isAllowed = layers.indexOf(target.section('/', 1, 1)) <= layers.indexOf(layer);
        // Replaces the result of the order: this header is for two layers only, whatever their
        // ranks.
        if (target.endsWith("/EngineInterface.h")) isAllowed = layer == "facade" || layer == "screen";
        EXPECT_TRUE(isAllowed) << path.toStdString() << " includes " << target.toStdString();
    });
}
