#pragma once

#include <QColor>
#include <QString>

class BaseGridPanel;
class GraphicsButton;
struct PaletteEntry;
struct PalettePage;

// The buttons that stand for palettes and groups.

/// Up to the last one that is recorded.
int usedSlots(const PalettePage& library);
/// Fills the grid with them; a touch tells the cell's value, which at first is its place.
QList<GraphicsButton*> addPaletteCells(BaseGridPanel& grid, const std::function<void(int value)>& touched);
/// The name stands word under word, in black or white as the colour asks.
void showOnCell(GraphicsButton& cell, QString name, const QColor& color);
/// In its own colour, else in that of its family.
void showOnCell(GraphicsButton& cell, const PaletteEntry& entry, int family);
