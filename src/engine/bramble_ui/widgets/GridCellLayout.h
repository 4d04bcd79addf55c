#pragma once

#include <QFont>
#include <QHash>
#include <QPixmap>
#include <array>

#include "bramble_ui/facade/DisplayValues.h"

/// One density of the fixture grid: the size of its cells, their font, and what they have room to show.
/// GridCellLayoutCache owns all seven; a pointer to one stays good for the whole run.
struct GridCellLayout {
    enum Element {
        ColorDot = 1,  ///< the light's colour as a disc
        ColorBar = 2,  ///< or as an upright bar, in narrow cells
        Position = 4,
        Wheel = 8,
        FamilyIcons = 16,
        FamilyFrames = 32,
        Name = 64,
        Degrees = 128,
    };

    /// The layout of that grid size, or with `second` the second such; the first of all if there is none.
    static const GridCellLayout* find(int rows, int columns, bool second = false);
    /// The first whose cells are within 4 pixels of this size; the first of all if there is none.
    static const GridCellLayout* findBySize(int cellWidth, int cellHeight);

    bool shows(Element element) const { return elements & element; }

    int rows, columns;
    int margin;  ///< around the disc
    int inset;   ///< from the cell's edge to its contents
    int cellRadius;
    QFont font;
    QFont levelFont;
    int iconSize;
    int elements;
    int cellWidth = 0, cellHeight = 0;
};

/// "--" for 0, "FL" for 100, else the number.
QString levelText(int percent);

/// The seven layouts, and the level texts of their cells as pictures, each drawn once. GUI thread only.
class GridCellLayoutCache {
  public:
    static GridCellLayoutCache& instance();

    /// The first call sizes all layouts for a grid of this size; later ones only the last, the second display's.
    void build(int width, int height);
    const std::array<GridCellLayout, 7>& layouts() const { return layouts_; }
    /// The level on a dark plate, in the colour of its source.
    QPixmap levelPicture(const GridCellLayout& layout, LevelSource source, int percent, qreal pixelRatio);

  private:
    GridCellLayoutCache();

    std::array<GridCellLayout, 7> layouts_;
    QHash<int, QPixmap> levelPictures_;
    bool built_ = false;
};
