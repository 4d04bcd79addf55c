/*
 * Draws the help overlays from hints.tsv and lists them in Hints.json. MakeHints groups the rows
 * whose cells before Box agree into one picture, named after those cells, and draws each language
 * in a thread of its own. Drawing calls Fail for bubbles that overlap or leave the screen, so
 * errors in the table show up while the resources are made. The JSON follows once all threads are
 * done and names the files without their language folder.
 */
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QPainter>
#include <future>

#include "Makers.h"
#include "Table.h"

namespace {
// In the order of the table's columns; Box must stay right after the cells that make up a
// picture's name.
enum Column { Tab, Control, Mode, Order, Editions, Box, Target, English, Italian, ColumnCount };
constexpr std::pair<const char*, Column> languages[] = {{"en_US", English}, {"it_IT", Italian}};
constexpr QRect screen(0, 0, 800, 480);
/// The masters in the status bar and the topmost side buttons.
constexpr QRect buttonCorners[] = {{0, 0, 100, 17}, {0, 0, 51, 71}, {700, 0, 100, 17}, {749, 0, 51, 71}};
constexpr std::size_t mostBubbles = 4;
using Bubbles = std::vector<QStringList>;

int Number(const QString& list, int place) { return list.section(',', place, place).toInt(); }

/// Returns its place.
QRect DrawBubble(QPainter& painter, const QStringList& row, Column language) {
    constexpr int padding = 10, layout = Qt::AlignCenter | Qt::TextWordWrap;
    const QColor accent(231, 173, 0);
    // Starts as high as the screen so that the text can wrap to the given width; the height is
    // then cut to the text.
    QRect box(Number(row[Box], 0), Number(row[Box], 1), Number(row[Box], 2), screen.height());
    const QRect text = painter.boundingRect(box.adjusted(padding, 0, -padding, 0), layout, row[language]);
    box.setHeight(text.height() + padding);
    if (!screen.contains(box)) Fail("this hint leaves the screen: " + row[language]);
    painter.setPen(QPen(accent, 2));
    if (row[Target] != "-") {
        const QPoint target(Number(row[Target], 0), Number(row[Target], 1));
        // The line ends at the point of the inner box nearest to the target, and the bubble is
        // painted over that end. With an inner box from 110 to 289 across, a target at x = 50
        // gives 110 and one at 200 stays 200.
        const QRect inner = box.adjusted(padding, padding, -padding, -padding);
        painter.drawLine(target, QPoint(std::clamp(target.x(), inner.left(), inner.right()),
                                        std::clamp(target.y(), inner.top(), inner.bottom())));
        painter.setBrush(accent);
        painter.drawEllipse(target, 3, 3);
    }
    painter.setBrush(QColor(0x141414));
    painter.drawRoundedRect(box, padding, padding);
    painter.setPen(Qt::white);
    painter.drawText(box.adjusted(padding, 0, -padding, 0), layout, row[language]);
    return box;
}

QImage Draw(const Bubbles& bubbles, Column language, const QFont& font) {
    if (bubbles.size() > mostBubbles) Fail("too many bubbles beside: " + bubbles.front()[English]);
    // 1600 x 960 pixels; the scale of 2 below lets the table keep its coordinates of 800 x 480.
    QImage picture(screen.size() * 2, QImage::Format_ARGB32_Premultiplied);
    picture.fill(QColor(0, 0, 0, 110));
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.scale(2, 2);
    painter.setFont(font);
    // The overlay's two buttons are translucent, and would be lost among what lies beneath them.
    QRegion taken;
    for (const QRect& corner : buttonCorners) {
        painter.fillRect(corner, Qt::black);
        taken += corner;
    }
    for (const QStringList& row : bubbles) {
        const QRect box = DrawBubble(painter, row, language);
        if (taken.intersects(box)) Fail("this hint lies on another, or on a button: " + row[language]);
        taken += box;
    }
    return picture;
}

/// A file for every edition stands alone; else each edition's key stands before it.
QString FileChoice(const QString& editions, const QString& file) {
    if (editions == "all") return file;
    // For the editions a,b and the file x.png the result is a=x.png|b=x.png.
    QStringList choices;
    for (const QString& edition : editions.split(',')) choices += edition + "=" + file;
    return choices.join('|');
}
}  // namespace

void MakeHints(const QString& sources, const QString& target) {
    QFont font(LoadFont(sources + "/fonts/PatrickHand-Regular.ttf"));
    font.setPixelSize(22);
    std::map<QString, Bubbles> pictures;
    for (const QStringList& row : ReadTable(sources + "/hints.tsv", ColumnCount)) {
        pictures["hint_" + row.first(Box).join('_').replace(',', '_') + ".png"].push_back(row);
    }
    std::vector<std::future<void>> drawing;
    for (const auto& language : languages) {
        // The threads share pictures and font, which must not change until they are done. language
        // refers to an element of the constant array, so it outlives its pass of the loop.
        drawing.push_back(std::async(std::launch::async, [&] {
            for (const auto& [file, bubbles] : pictures) {
                WritePicture(target + "/" + language.first + "/" + file, Draw(bubbles, language.second, font));
            }
        }));
    }
    // Waits for the thread, and rethrows an exception that ended it.
    for (auto& language : drawing) language.get();

    std::map<int, QJsonArray> imagesOfTab;
    for (const auto& [file, bubbles] : pictures) {
        // Any row would do, as the cells read here are the same in all rows of a picture.
        const QStringList& row = bubbles.front();
        imagesOfTab[row[Tab].toInt()] += QJsonObject{{"control_id", row[Control].toInt(nullptr, 0)},
                                                     {"control_mode", row[Mode].toInt(nullptr, 0)},
                                                     {"hint_order", row[Order].toInt()},
                                                     {"filename", FileChoice(row[Editions], file)}};
    }
    QJsonArray overlays;
    for (const auto& [tab, images] : imagesOfTab) overlays += QJsonObject{{"root_panel", tab}, {"images", images}};
    WriteFile(target + "/Hints.json", QJsonDocument(QJsonObject{{"help_overlays", overlays}}).toJson());
}
