/*
 * Paints a small picture of each page of the fixture grid onto a button of its own and reports the
 * page that is touched. setPages must come before activate and the ticks, since it stores the
 * grid's shape and makes the buttons that drawPageThumbnail indexes by page. Activating then
 * paints all of them at once, while each later tick repaints just one, which spreads the cost.
 */
#include "bramble_ui/panels/manual/PanelManual_AerialView.h"

#include <QPainter>

#include "bramble_ui/facade/FixtureApi.h"
#include "bramble_ui/panels/common/Thumbnail.h"
#include "bramble_ui/widgets/GraphicsItemIconButton.h"
#include "bramble_ui/widgets/GridCellLayout.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/LogFileClass.h"

namespace {
constexpr qreal darkOpacity = 0.2;

/// Columns and rows of buttons.
QSize shapeFor(int pages) {
    // Seven pages give 4 columns of 2 rows. No pages still give one column, so the layout never
    // gets a width of zero.
    if (pages <= 10) return {std::max((pages + 1) / 2, 1), 2};
    if (pages <= 15) return {5, 3};
    if (pages <= 24) return {8, 3};
    // Rounds up to whole rows of 20: 45 pages need 3.
    return {20, (pages + 19) / 20};
}

void paintLight(QPainter& painter, const QRectF& cell, const FixtureCellData& light, const GridCellLayout& layout) {
    // The painter is shared by all lights of a page and keeps its opacity, so it is set for lit
    // ones too.
    painter.setOpacity(light.percent == 0 ? darkOpacity : 1);
    painter.setPen(light.selected ? theme().aerialCellAltPen : theme().aerialCellPen);
    painter.setBrush(theme().backgroundColor);
    // Narrow cells get a thinner margin: 1 for a width of 6, and 2 from a width of 12 on.
    const qreal inset = std::min(2.0, cell.width() / 6);
    painter.drawRoundedRect(cell.adjusted(inset, inset, -inset, -inset), 3, 3);

    painter.setPen(Qt::NoPen);
    painter.setBrush(light.color.isValid() ? light.color : theme().valueColor);
    if (layout.shows(GridCellLayout::ColorDot)) {
        const qreal radius = std::min(cell.width(), cell.height()) / 2 - inset;
        painter.drawEllipse(cell.center(), radius, radius);
    } else if (layout.shows(GridCellLayout::ColorBar)) {
        // Three eighths stay free on either side, so the bar takes the middle quarter: 4 of a
        // width of 16.
        const qreal side = cell.width() * 3 / 8;
        painter.drawRect(cell.adjusted(side, 2 * inset, -side, -2 * inset));
    }
}
}  // namespace

PanelManual_AerialView::PanelManual_AerialView(const QRectF& rect, QGraphicsItem* parentItem)
    : BaseGridPanel(nullptr, rect, parentItem, 2, 5) {}

void PanelManual_AerialView::setPages(QSize grid, int pageCount, int currentPage) {
    grid_ = grid;
    clearItems();
    qDeleteAll(std::exchange(buttons_, {}));
    for (int page = 0; page < pageCount; ++page) {
        // Counted from 1 for the reader: with 50 cells a page, page 2 reads "101 to 150".
        const QString range = tr("%1 to %2").arg(page * cellsPerPage() + 1).arg((page + 1) * cellsPerPage());
        auto* const button = new GraphicsItemIconButton({}, mainRegion(), range, page);
        button->setIconNaturalSize(false);
        button->setInverted(page == currentPage);
        connect(button, &GraphicsButton::buttonDown, this, [this, page] { emit pageSelected(page); });
        buttons_.append(button);
        appendItem(button);
    }
    setColumns(shapeFor(pageCount).width());
    setRows(shapeFor(pageCount).height());
    relayout();
    refreshCursor_ = 0;
}

void PanelManual_AerialView::activate(QVariant context) {
    BasePanel::activate(context);
    for (int page = 0; page < buttons_.size(); ++page) drawPageThumbnail(page);
    engineLog.Write("Display aerial view", LogCode::Control);
}

void PanelManual_AerialView::timerInterrupt() {
    if (buttons_.isEmpty()) return;
    // Steps on before drawing, because activate has just painted every page. Three buttons are
    // refreshed in the order 1, 2, 0.
    refreshCursor_ = (refreshCursor_ + 1) % static_cast<int>(buttons_.size());
    drawPageThumbnail(refreshCursor_);
}

void PanelManual_AerialView::drawPageThumbnail(int page) {
    GraphicsItemIconButton& button = *buttons_[page];
    const QSize size = thumbnailSize(button);
    QPixmap picture = blankThumbnail(size);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    // The result is used unchecked, so a layout must exist for the shape given to setPages. Rows
    // come before columns here.
    const GridCellLayout& layout = *GridCellLayout::find(grid_.height(), grid_.width());
    const QSizeF cell(qreal(size.width()) / grid_.width(), qreal(size.height()) / grid_.height());
    // On the last page the list may be shorter than the grid; the places left over stay blank.
    const QList<int> fixtures = FixtureApi::filteredFixtures().mid(page * cellsPerPage(), cellsPerPage());
    for (int place = 0; const FixtureCellData& light : FixtureApi::fixtureCells(fixtures)) {
        const int row = place / grid_.width(), column = place % grid_.width();
        paintLight(painter, {{column * cell.width(), row * cell.height()}, cell}, light, layout);
        ++place;
    }
    // Painting has to end before the button is given the picture, since a pixmap should not be
    // shared while a painter is still active on it.
    painter.end();
    button.setPixmap(picture);
}
