/*
 * Looks up the resource paths quoted in the sources, then checks sizes, a colour and a font name.
 */
#include <gtest/gtest.h>

#include <QDirIterator>

#include "Support.h"
#include "bramble_ui/widgets/Resources.h"

TEST(Resources, HoldEveryFileThatTheSourcesName) {
    static const QRegularExpression path(R"re("(:/?[^"%]+\.(png|ttf|wav|css|qm|txt))")re");
    int paths = 0;
    // The folder is relative, so the test has to run from the project's root; elsewhere it would
    // find no files, which the count at the end notices.
    for (QDirIterator files("src", {"*.cpp", "*.h"}, QDir::Files, QDirIterator::Subdirectories); files.hasNext();) {
        const QString file = files.next();
        for (const auto& found : path.globalMatch(QString(ReadWholeFile(file)))) {
            EXPECT_TRUE(QFile::exists(found.captured(1)))
                << file.toStdString() << " " << found.captured().toStdString();
            ++paths;
        }
    }
    EXPECT_GT(paths, 5);
}

TEST(Resources, GivePicturesInTheSizeAskedFor) {
    EXPECT_EQ(ui::icon(":images/icons/go.png").size(), QSize(40, 40));
    const QImage large = ui::icon(":/images/icons/go.png", {70, 100}).toImage();
    // A square picture keeps its shape within 70 x 100.
    EXPECT_EQ(large.size(), QSize(70, 70));
    EXPECT_EQ(large.pixelColor(35, 35), QColor(0x66e066));
    EXPECT_TRUE(ui::icon(":/images/" + QString("none.png")).isNull());
    EXPECT_EQ(ui::fontFamily(ui::Typeface::Text), "Varela");
}
