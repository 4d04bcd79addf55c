/*
 * Keeps one table of grid layouts, sizes their cells to the display and hands out pointers into
 * the table. build() has to run before findBySize() can match the layouts it sizes, as their cells
 * are 0 by 0 until then. The same cache object draws level texts as pixmaps on first use and
 * returns copies of them afterwards.
 */
#include "bramble_ui/widgets/GridCellLayout.h"

#include <QCoreApplication>

#include "bramble_ui/widgets/Painting.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/LogFileClass.h"

namespace {
constexpr int cellGap = 5;
constexpr int sizeTolerance = 4;

// The order matters: the first entry is what both searches fall back to, the last is the one that
// build() sizes again, and the two of 5 by 20 are told apart by which comes first.
std::array<GridCellLayout, 7> layoutTable() {
    using enum GridCellLayout::Element;
    constexpr int full = ColorDot | Position | Wheel | FamilyIcons | FamilyFrames | Name;
    const UiTheme& look = theme();
    return {{
        // rows, columns, margin, inset, radius, font, level font, icon size, elements, fixed size
        {4, 10, 3, 3, 5, look.font12px, look.font14px, 15, full},
        {3, 20, 3, 3, 5, look.font10px, look.font12px, 15, ColorBar | Name},
        {5, 20, 3, 2, 3, look.font10px, look.font12px, 15, ColorBar},
        {2, 10, 3, 3, 5, look.font12px, look.font18px, 20, full},
        {2, 5, 3, 3, 5, look.font18px, look.font22px, 20, full | Degrees},
        {1, 1, 5, 5, 10, look.font18px, look.font22px, 30, full | Degrees, 228, 250},
        {5, 20, 5, 5, 10, look.font18px, look.font18px, 20, full},
    }};
}
}  // namespace

// Only layouts of the right size raise the count. With `second`, 5 by 20 passes the third entry
// and returns the seventh; a size that occurs once then yields the first entry, without a log
// line.
const GridCellLayout* GridCellLayout::find(int rows, int columns, bool second) {
    const auto& layouts = GridCellLayoutCache::instance().layouts();
    int matches = 0;
    for (const GridCellLayout& layout : layouts) {
        if (layout.rows == rows && layout.columns == columns && ++matches == (second ? 2 : 1)) return &layout;
    }
    if (matches == 0) {
        engineLog.Write(QString("The grid layout %1 x %2 doesn't exist.").arg(rows).arg(columns), LogCode::Software);
    }
    return &layouts.front();
}

const GridCellLayout* GridCellLayout::findBySize(int cellWidth, int cellHeight) {
    const auto& layouts = GridCellLayoutCache::instance().layouts();
    const auto match = std::ranges::find_if(layouts, [&](const GridCellLayout& layout) {
        return std::abs(layout.cellWidth - cellWidth) <= sizeTolerance &&
               std::abs(layout.cellHeight - cellHeight) <= sizeTolerance;
    });
    return match != layouts.end() ? &*match : &layouts.front();
}

QString levelText(int percent) { return percent <= 0 ? "--" : percent >= 100 ? "FL" : QString::number(percent); }

GridCellLayoutCache::GridCellLayoutCache() : layouts_(layoutTable()) {
    // No pixmap may outlive the application.
    qAddPostRoutine([] { instance().levelPictures_.clear(); });
}

GridCellLayoutCache& GridCellLayoutCache::instance() {
    // Never deleted, so pointers into the table hold until the process ends, and the post routine
    // above still finds its object.
    static GridCellLayoutCache* const one = new GridCellLayoutCache;
    return *one;
}

void GridCellLayoutCache::build(int width, int height) {
    for (GridCellLayout& layout : layouts_) {
        // The single cell keeps its fixed size from the table, and once built_ is set only the
        // last layout gets past this line.
        if (layout.columns == 1 || (built_ && &layout != &layouts_.back())) continue;
        // The gap comes off after the division: 1280 pixels over 10 columns give 128 each, and so
        // cells of 123.
        layout.cellWidth = width / layout.columns - cellGap;
        layout.cellHeight = height / layout.rows - cellGap;
    }
    built_ = true;
}

QPixmap GridCellLayoutCache::levelPicture(const GridCellLayout& layout, LevelSource source, int percent,
                                          qreal pixelRatio) {
    const QFont& font = layout.levelFont;
    // Clamped before the key is made: the percentage has only the lowest 8 bits to itself, and a
    // negative one would spill into the source and font bits.
    percent = std::clamp(percent, 0, 100);
    // A new key yields a null pixmap to be filled in below. Layouts whose level fonts have the
    // same pixel size share their pictures. The pixel ratio isn't in the key, so a picture of
    // another ratio is drawn anew over the old one.
    QPixmap& picture = levelPictures_[font.pixelSize() << 16 | int(source) << 8 | percent];
    if (!picture.isNull() && picture.devicePixelRatio() == pixelRatio) return picture;

    // All plates of a font are equally wide, so that a fade doesn't make them twitch.
    const QRect plate(0, 0, qRound(ui::textWidth("00", font) + font.pixelSize() / 2.0), font.pixelSize() * 5 / 4);
    picture = QPixmap(plate.size() * pixelRatio);
    // Set before the painter starts, so that plate and text are drawn in logical units.
    picture.setDevicePixelRatio(pixelRatio);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    QColor shade = theme().backgroundColor;
    shade.setAlpha(235);
    ui::drawFace(&painter, plate, shade, Qt::NoPen, theme().cornerRadius);
    ui::drawNumber(&painter, plate, levelText(percent), font, theme().levelTextColors[int(source)]);
    // Ended before the return, because copying a pixmap that is still being painted on makes a
    // deep copy.
    painter.end();
    return picture;
}
