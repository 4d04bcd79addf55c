/*
 * Draws the first selected light and sends the selection to full or out on a double touch. It
 * follows the selection only when refresh() is called.
 */
#include "bramble_ui/panels/manual/PreviewCell.h"

#include "bramble_ui/facade/FixtureApi.h"
#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/facade/SelectionApi.h"

namespace {
constexpr qreal buttonColumnWidth = 60;
constexpr double nearlyFullPercent = 99.5;
constexpr double toggleSeconds = 0.5;
}  // namespace

void toggleSelectionFullOrOut() {
    // A light at 99.6 counts as full and goes out; one at 50 goes to 100.
    const bool isFull = FixtureApi::fixtureIntensity(SelectionApi::selectedFixtureIndex(0)) > nearlyFullPercent;
    ProgrammerApi::setSelectedIntensity(isFull ? 0 : 100, toggleSeconds);
}

PreviewCell::PreviewCell(GraphicsItemRoundedRect* region)
    : GraphicsItemFixtureState(region->rect().adjusted(buttonColumnWidth, 0, -buttonColumnWidth, 0), region) {
    // Behind siblings of the default depth.
    setZValue(-1);
    connect(this, &GraphicsItemRoundedRect::doubleClick, this, toggleSelectionFullOrOut);
}

void PreviewCell::refresh() {
    const QList<FixtureCellData> cells = FixtureApi::fixtureCells({SelectionApi::selectedFixtureIndex(0)});
    setVisible(!cells.isEmpty());
    // front() needs a cell.
    if (cells.isEmpty()) return;
    setFixture(cells.front());
    setMarked(ProgrammerApi::isBlindMode());
}
