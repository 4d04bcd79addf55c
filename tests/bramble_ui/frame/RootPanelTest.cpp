/*
 * Checks how hint pictures are read from a JSON file and how they follow the controls on screen.
 * The fixture writes the file into the hints folder of the current edition and undoes the global
 * flags, files and setting afterwards. One test reads the file directly for four combinations of
 * edition flags. The other drives a root panel whose overlay is replaced by a remembered file
 * name, and waits on the event loop because changes of the controls reach the overlay later.
 */
#include <gtest/gtest.h>

#include <QTest>

#include "Support.h"
#include "bramble_ui/frame/BasePanel.h"
#include "bramble_ui/frame/RootPanel.h"
#include "core/Edition.h"
#include "core/EngineState.h"
#include "core/SettingsStore.h"

namespace {
class Screen : public BasePanel, public RootPanel {
  public:
    Screen() : BasePanel(nullptr, {}, nullptr) {}
    QString picture;
    // Counts calls to show, so that a test can tell one update from several that end on the same
    // picture.
    int showings = 0;

  private:
    void hideHintOverlay() override { picture.clear(); }
    void showHintOverlay(const QString& path) override {
        picture = QFileInfo(path).fileName();
        ++showings;
    }
};

class Hints : public testing::Test {
  protected:
    ~Hints() override {
        // Both flags are global and would otherwise carry over into the tests that follow.
        editionFlag = vastroEdition = false;
        for (const QString& file : files_) QFile::remove(file);
        RemoveSetting("Help");
    }
    // The path depends on the product name, so the edition flags have to be set before a file is
    // written or a path compared.
    static QString folder() { return QDir::homePath() + '/' + ProductDisplayName() + "/Hints/"; }
    void write(const QByteArray& text) {
        QDir().mkpath(folder());
        WriteWholeFile(files_.emplace_back(folder() + "Hints.json"), text);
    }
    static QByteArray image(int control, int mode, int order, const char* file) {
        return QString(R"({"control_id": %1, "control_mode": %2, "hint_order": %3, "filename": "%4"})")
            .arg(control)
            .arg(mode)
            .arg(order)
            .arg(file)
            .toUtf8();
    }
    static QByteArray group(int root, const QByteArrayList& images) {
        return R"({"root_panel": )" + QByteArray::number(root) + R"(, "images": [)" + images.join(',') + "]}";
    }
    void writeGroups(const QByteArrayList& groups) { write(R"({"help_overlays": [)" + groups.join(',') + "]}"); }

  private:
    QStringList files_;
};
}  // namespace

TEST_F(Hints, EachEditionFindsItsPictures) {
    // The flags, then the file names expected in order. Of two dervan entries the later wins,
    // which gives b and not x; w needs both flags.
    const std::tuple<bool, bool, QString> editions[] = {
        {false, false, "a t"}, {true, false, "b"}, {false, true, "a t"}, {true, true, "b w"}};
    SetSetting("Help", "it_IT");
    for (const auto& [isDervan, isVastro, pictures] : editions) {
        editionFlag = isDervan;
        vastroEdition = isVastro;
        // Root 2 is asked for and -1 fits it too. Root 3, a group without a root and an image
        // without a mode are left out.
        writeGroups({group(2, {image(1, -1, 1, "a|dervan=x|dervan=b|vawm="), image(1, -1, 2, "tessary=t"),
                               R"({"control_id": 1, "hint_order": 1, "filename": "no mode"})"}),
                     group(-1, {image(1, -1, 3, "vawm=w")}), group(3, {image(1, -1, 3, "another tab")}),
                     R"({"images": [)" + image(1, -1, 3, "no tab") + "]}"});
        QStringList found;
        const std::vector<Hint> hints = readHintsFile(2).value();
        // Taken by value, because remove() cuts the folder off the string in place.
        for (Hint hint : hints) found += hint.imagePath.remove(folder() + "it_IT/");
        EXPECT_EQ(found.join(' '), pictures) << ProductDisplayName().toStdString();
    }
}

TEST_F(Hints, FollowTheControlsOnScreen) {
    writeGroups({group(
        0, {image(1, -1, 5, "early"), image(1, -1, 5, "late"), image(1, 3, 1, "mode 3"), image(2, 7, 9, "second")})});
    Screen screen;
    screen.setHintRootId(0);
    write("{ broken");
    screen.setHintRootId(1);  // leaves the hints that it has
    BasePanel first(&screen, {}, nullptr);
    first.setHintControlId(1);
    first.activate({});
    const auto next = [&] { return screen.showNextHint(), screen.picture; };
    // Registration takes effect later, so this asks again until a picture comes and stops at the
    // first one.
    ASSERT_TRUE(QTest::qWaitFor([&] { return !next().isEmpty(); }));
    // With equal hint_order the entry written later in the file is shown first.
    EXPECT_EQ(screen.picture, "late");
    EXPECT_EQ(next(), "early");
    screen.hideHints();
    // Hiding keeps the place: the picture last shown returns before the round goes on to the
    // other.
    EXPECT_EQ(next(), "early");
    EXPECT_EQ(next(), "late");

    const auto comes = [&](const QString& picture) {
        return QTest::qWaitFor([&] { return screen.picture == picture; });
    };
    screen.showings = 0;
    for (const int mode : {5, 6, 7}) screen.registerControl(2, mode);
    EXPECT_TRUE(comes("second"));
    // Three registrations in a row lead to one showing, for mode 7, the last and the one with a
    // picture.
    EXPECT_EQ(screen.showings, 1);
    first.changeHintControlMode(3);
    EXPECT_TRUE(comes("mode 3"));
    first.deactivate();
    screen.unregisterControl(2);
    // With neither control left the overlay is taken away without a call to hideHints().
    EXPECT_TRUE(comes(""));
    EXPECT_FALSE(screen.areHintsShowing());
}
