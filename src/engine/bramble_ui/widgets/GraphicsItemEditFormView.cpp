// Where the rows of an edit form lie, how they are drawn, and what a touch or the wheel means there.
#include <QGraphicsSceneEvent>
#include <QPainterPath>
#include <cmath>
#include <map>

#include "bramble_ui/widgets/GraphicsItemEditForm.h"
#include "bramble_ui/widgets/Painting.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/EngineState.h"

namespace {
constexpr qreal columnBarSize = 70;
constexpr qreal columnArrowSide = 40;
constexpr qreal columnArrowZone = 85;
constexpr qreal nominalRowHeight = 50;
constexpr qreal nominalCellWidth = 300;
constexpr qreal entryZoneWidth = 40;
constexpr qreal knobSide = 28;
constexpr qreal twoLineRowHeight = 38;  ///< in a lower row label and value share a line

qreal lineHeight() { return QFontMetrics(theme().font14px).height(); }

/// The rows of each section that is shown, by the section's order.
std::map<int, std::vector<int>> sectionsOf(const std::vector<EditableProperty>& rows, int& sectionCount) {
    // The map is keyed by sectionOrder, so the sections come out in ascending order however the
    // rows are sorted, while the indexes within a section keep the rows' order. Names with an
    // equal order share one entry, filled by the last of them; sectionCount counts the names.
    QStringList names;
    std::map<int, std::vector<int>> sections;
    for (const EditableProperty& first : rows) {
        if (names.contains(first.section)) continue;
        names << first.section;
        std::vector<int>& members = sections[first.sectionOrder] = {};
        for (int row = 0; row < std::ssize(rows); ++row) {
            if (rows[row].section == first.section) members.push_back(row);
        }
    }
    sectionCount = int(names.size());
    return sections;
}
}  // namespace

// Works out all geometry afresh from the item's size and the shown rows. Painting and hit tests
// both come here, so they agree on where a row is. Rows that are not enabled get no cell. A cell
// holds an index into shownRows(), which is good only until the rows change.
std::vector<GraphicsItemEditForm::Section> GraphicsItemEditForm::layOut() const {
    const Column& rows = shownRows();
    int sectionCount = 0;
    const auto members = sectionsOf(rows, sectionCount);

    const qreal margin = lineHeight();
    const qreal bar = hasColumnBar() ? columnBarSize : 0;
    // The height loses a margin above, one below and half a margin before each section. With two
    // sections that is three margins: the boxes start 1.5 and 2 margins down, not counting the
    // lines before them, and one margin stays free below.
    const QSizeF room(width() - (wide_ ? bar : 0) - 2 * margin,
                      height() - (wide_ ? 0 : bar) - margin * (0.5 * sectionCount + 2));
    // A positive height gives at least one line to divide by below. Without room there are no
    // cells, so nothing is drawn or hit.
    if (room.isEmpty()) return {};
    // Rounded, not cut: 740 units of room make 2 cells to a line, 760 make 3.
    const int across = subColumns_ > 0 ? subColumns_ : std::max(1, qRound(room.width() / nominalCellWidth));
    int neededLines = 0;  // each section begins a new one
    for (const auto& [order, indexes] : members) {
        const auto shown = std::ranges::count_if(indexes, [&](int row) { return rows[row].enabled; });
        // Rounds up: 5 enabled rows at 2 to a line make (5 + 1) / 2 = 3 lines. A section without
        // enabled rows still counts as one line, as it does in linesUsed.
        neededLines += std::max(1, int(shown + across - 1) / across);
    }
    // Rounding up makes nominalRowHeight the upper limit: 430 units of room give ceil(8.6) = 9
    // lines of about 47.8. If the sections need 12, the lines shrink to about 35.8, below
    // twoLineRowHeight, and paintRow() sets label and value side by side.
    const qreal lineCount = std::max(std::ceil(room.height() / nominalRowHeight), qreal(neededLines));
    const QSizeF cell(room.width() / across, room.height() / lineCount);

    std::vector<Section> sections;
    int linesUsed = 0;
    for (const auto& [order, indexes] : members) {
        const QPointF corner(margin, margin + 0.5 * margin * qreal(sections.size() + 1) + linesUsed * cell.height());
        Section& section = sections.emplace_back(Section{rows[indexes.front()].section, {}, {}, cell.height()});
        int lines = 0;
        for (const int row : indexes) {
            const auto [line, place] = std::div(int(section.cells.size()), across);
            if (!rows[row].enabled || linesUsed + line >= lineCount) continue;
            section.cells.push_back({row, {corner + QPointF(place * cell.width(), line * cell.height()), cell}});
            lines = line + 1;
        }
        section.box = {corner, QSizeF(room.width(), lines * cell.height())};
        linesUsed += std::max(lines, 1);
    }
    return sections;
}

QRectF GraphicsItemEditForm::propertyRect(const QVariant& id) const {
    for (const Section& section : layOut()) {
        for (const Cell& cell : section.cells) {
            if (sameId(shownRows()[cell.row].id, id)) return cell.rect;
        }
    }
    return {};
}

std::optional<GraphicsItemEditForm::Cell> GraphicsItemEditForm::cellAt(QPointF place) const {
    for (const Section& section : layOut()) {
        for (const Cell& cell : section.cells) {
            if (cell.rect.contains(place)) return cell;
        }
    }
    return std::nullopt;
}

void GraphicsItemEditForm::mousePressEvent(QGraphicsSceneMouseEvent* event) {
    const QPointF place = event->pos();
    // Rows go before arrows, whose zones are larger than the bar and reach 15 units into the rows.
    // Where touchRow() returns false, the touch may still mean an arrow. A locked form skips the
    // rows but still changes columns.
    if (event->button() != Qt::LeftButton || (!locked_ && touchRow(place))) return;

    const QRectF next(width() - columnArrowZone, height() - columnArrowZone, columnArrowZone, columnArrowZone);
    const QRectF previous(wide_ ? QPointF(next.left(), 0) : QPointF(0, next.top()), next.size());
    if (previous.contains(place)) {
        selectColumn(currentColumn_ - 1);
    } else if (next.contains(place)) {
        selectColumn(currentColumn_ + 1);
    }
}

bool GraphicsItemEditForm::touchRow(QPointF place) {
    const std::optional<Cell> cell = cellAt(place);
    if (!cell) return false;
    // A copy, since a slot connected to the signals below may change the rows while this one is
    // still being read.
    const EditableProperty row = shownRows()[cell->row];
    // In a low row the keypad's picture is smaller than a finger, and leaves the rest to the "+".
    const QRectF stepZones = cell->rect.adjusted(0, 0, -std::min(entryZoneWidth, cell->rect.height()), 0);
    // A text has no steps, and who clicks on it means to type.
    const bool isTypedText = row.entryButton && row.value.typeId() == QMetaType::QString;
    if (isTypedText || place.x() >= stepZones.right()) {
        if (row.entryButton) openEditorByValue(row);
        return row.entryButton;
    }
    const int ticks = place.x() >= stepZones.center().x() ? 1 : -1;
    emit mouseWheel(id(), ticks);
    emit wheelEncoder(row.encoder, ticks);
    return true;
}

void GraphicsItemEditForm::wheelEvent(QGraphicsSceneWheelEvent* event) {
    const std::optional<Cell> cell = cellAt(event->pos());
    if (locked_ || event->orientation() != Qt::Vertical || !cell) return;
    // A reference into the column, not a copy: the remainder has to last until the next wheel
    // event, and each row gathers its own.
    EditableProperty& row = columns_[currentColumn_][cell->row];
    const int encoder = row.encoder;
    if (encoder < 0) return;

    // One notch is always held back, so the first one moves nothing.
    row.wheelRemainder += event->delta();
    // Counted in notches: 1 gives no tick and stays, 2 give one tick and leave 1. Turning back
    // from there goes to 0, then to -1, and the third notch gives the tick of -1. Deltas smaller
    // than a notch add up in the remainder until they count.
    const int ticks = (row.wheelRemainder - (row.wheelRemainder > 0 ? 1 : -1)) / wheelNotch;
    row.wheelRemainder -= ticks * wheelNotch;
    if (ticks == 0) return;
    emit mouseWheel(id(), ticks);
    emit wheelEncoder(encoder, ticks);
}

void GraphicsItemEditForm::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) {
    paintFace(painter);
    if (columns_.empty()) return;
    // The title shares its line with a section's header, or with the column's title.
    const bool sharesLine = sectionHeadersVisible_ || (wide_ && hasColumnBar());
    // A third is what paintColumnBar() reckons with too: in a wide form the title ends where the
    // column's title begins.
    const qreal titleWidth = sharesLine ? (width() - columnBarSize) / 3 : width() - 2 * lineHeight();
    ui::drawLine(painter, {lineHeight(), theme().gap, titleWidth, lineHeight()},
                 ui::nameAnd(list_, list_.isEmpty() ? title_ : ' ' + title_, theme().font14px, titleWidth),
                 theme().font14px, theme().valueColor, Qt::AlignLeft | Qt::AlignVCenter);
    for (const Section& section : layOut()) {
        if (!section.cells.empty()) paintSection(painter, section);
    }
    if (hasColumnBar()) paintColumnBar(painter);
}

void GraphicsItemEditForm::paintSection(QPainter* painter, const Section& section) const {
    const UiTheme& look = theme();
    const QRectF box = section.box.toRect();
    // Half a row's height makes a box of one line round at both ends; paintRowIcons() keeps that
    // half free of text.
    const qreal radius = section.rowHeight / 2;
    const QPen rule(look.upLook.middle, look.penWidth);
    ui::drawFace(painter, box, look.backgroundColor, rule, radius);
    {
        // The clip has to end with this block: the header's plate reaches 8 units above the box
        // and would be cut off.
        const ui::PainterScope scope(painter);
        QPainterPath outline;
        outline.addRoundedRect(box, radius, radius);
        painter->setClipPath(outline, Qt::IntersectClip);
        for (const Cell& cell : section.cells) {
            const QRectF edges = cell.rect.toRect();
            // Cells at the lower or right edge of the box get no line there, as the frame already
            // draws one. Box and cells are rounded separately, hence the one unit of slack.
            if (edges.bottom() < box.bottom() - 1)
                painter->fillRect(QRectF(edges.bottomLeft(), QSizeF(edges.width(), 1)), rule.color());
            if (edges.right() < box.right() - 1)
                painter->fillRect(QRectF(edges.topRight(), QSizeF(1, edges.height())), rule.color());
            paintRow(painter, shownRows()[cell.row], cell.rect);
        }
    }
    if (!sectionHeadersVisible_ || section.name.isEmpty()) return;

    // The header stands on the box's upper edge like a legend, for there is only half a line between two boxes.
    const QString header = section.name + ':';
    QRectF plate(0, 0, std::min(ui::textWidth(header, look.font12px) + 2 * look.padding, box.width() / 2), 14);
    plate.moveCenter({box.center().x(), box.top() - 1});
    ui::drawFace(painter, plate, look.upLook.middle, Qt::NoPen, look.cornerRadius);
    ui::drawLine(painter, plate, header, look.font12px, look.valueColor);
}

void GraphicsItemEditForm::paintRow(QPainter* painter, const EditableProperty& row, const QRectF& cell) const {
    const UiTheme& look = theme();
    const QRectF free = paintRowIcons(painter, row, cell);
    const QString text = row.valueText(twelveHourClock_);
    const QColor color = row.edited ? look.editedColor : row.differing ? look.differingColor : look.valueColor;

    QRectF label(free.left(), cell.top() + 3, free.width(), 16);
    QRectF value = free.adjusted(0, label.height(), 0, -1);
    if (cell.height() < twoLineRowHeight) {
        const qreal besideValue = free.width() - ui::textWidth(text, look.font14px) - 2 * look.padding;
        label = free;
        // The label gets its own width at most, and a long value cannot press it below half of the
        // room: of 200 free units with a value of 150, it may still have 100.
        label.setWidth(std::min(ui::textWidth(row.label, look.font14px), std::max(besideValue, free.width() / 2)));
        value = free.adjusted(label.width() + look.padding, 0, 0, 0);
    }
    ui::drawLabel(painter, label, row.label, look.font14px, look.captionColor, Qt::AlignLeft | Qt::AlignVCenter);

    // Values stand in the middle of the cell, whatever icons it has, as long as they fit there.
    const qreal reach = std::min(cell.center().x() - value.left(), value.right() - cell.center().x());
    // With a cell from 0 to 300 and room from 20 to 240, reach is min(130, 90) = 90, and a text up
    // to 180 wide is centred in 60 to 240. A wider one keeps the whole room, off the cell's
    // centre. A negative reach fails the test.
    if (ui::textWidth(text, look.font18px) <= 2 * reach) {
        value.setLeft(cell.center().x() - reach);
        value.setWidth(2 * reach);
    }
    ui::drawLabel(painter, value, text, look.font18px, color);
}

/// Returns the part of the cell that is left for the texts.
QRectF GraphicsItemEditForm::paintRowIcons(QPainter* painter, const EditableProperty& row, const QRectF& cell) const {
    const qreal side = cell.height();
    const QRectF square(cell.right() - side - theme().padding, cell.top(), side, side);
    QRectF free = cell.adjusted(side / 2, 0, -side / 2, 0);

    if (row.colorShown) {
        ui::drawFace(painter, ui::inset(square, std::min(10.0, side / 5)), row.color.isValid() ? row.color : QBrush(),
                     QPen(theme().controlLook.border, theme().penWidth), theme().gap);
        free.setRight(square.left());
    }
    // A locked form shows the colour but no controls, as mousePressEvent() passes over the rows
    // then.
    if (locked_) return free;

    if (row.entryButton) {
        const bool keyboard = row.value.typeId() == QMetaType::QString && !row.numericEntry &&
                              row.displayMode != PropertyDisplayMode::NumericIcon;
        ui::drawIcon(painter, ui::inset(square, side / 6),
                     keyboard ? ":/images/icons/qwerty.png" : ":/images/icons/numpad.png");
        free.setRight(square.left());
    }
    if (row.encoder < 0) return free;

    const bool spinners = editionFlag || row.encoder >= std::ssize(theme().encoderColors);
    const qreal markSide = spinners ? side / 2 : std::min(knobSide, side - 2);
    // Placed against the square even if that is empty, so that the marks line up in rows with and
    // without an entry button.
    const QRectF mark = ui::squareAt({square.left() - markSide / 2, cell.center().y()}, markSide);
    free.setRight(mark.left() - theme().gap);
    if (spinners) {
        ui::drawIcon(painter, mark, ":/images/icons/spinner_down.png");
        // The two arrows fit touchRow(): the left half of its step zones gives -1, the right half
        // +1.
        ui::drawIcon(painter, QRectF({cell.left() + theme().padding, mark.top()}, mark.size()),
                     ":/images/icons/spinner_up.png");
        free.setLeft(free.left() + 2 * theme().padding);
    } else {
        ui::drawKnob(painter, mark, row.encoder);
    }
    return free;
}

void GraphicsItemEditForm::paintColumnBar(QPainter* painter) const {
    const UiTheme& look = theme();
    // (70 - 40) / 2 = 15 centres the arrow in the bar. The arrows have to stay in the same corners
    // as their touch zones in mousePressEvent().
    const qreal margin = (columnBarSize - columnArrowSide) / 2;
    const QRectF nextArrow(width() - margin - columnArrowSide, height() - margin - columnArrowSide, columnArrowSide,
                           columnArrowSide);
    const QRectF previousArrow(wide_ ? QPointF(nextArrow.left(), margin) : QPointF(margin, nextArrow.top()),
                               nextArrow.size());
    const bool isLast = currentColumn_ >= columnCount() - 1;
    ui::drawIcon(painter, previousArrow, ":/images/icons/arrow_up.png", currentColumn_ == 0 ? 0.2 : 1);
    ui::drawIcon(painter, nextArrow, ":/images/icons/arrow_down.png", isLast ? 0.2 : 1);

    const QString previous = columnTitle(currentColumn_ - 1);
    const QString next = isLast ? QString() : columnTitle(currentColumn_ + 1);
    if (wide_) {
        // The top line is split in thirds for the form's title, the current column and the
        // previous one. The next column's title stands at the bottom, beside its arrow.
        const qreal third = (width() - columnBarSize) / 3;
        const QRectF current(third + lineHeight(), look.gap, third - lineHeight(), lineHeight());
        const QRectF neighbour(2 * third, look.gap, third - margin, lineHeight());
        const Qt::Alignment right = Qt::AlignRight | Qt::AlignVCenter;
        ui::drawLine(painter, current, columnTitle(currentColumn_), look.font14px, look.valueColor);
        ui::drawLine(painter, neighbour, previous, look.font12px, look.captionColor, right);
        ui::drawLine(painter, neighbour.translated(0, height() - lineHeight() - look.gap), next, look.font12px,
                     look.captionColor, right);
        return;
    }
    const QRectF bar(columnBarSize, height() - columnBarSize + look.padding, width() - 2 * columnBarSize,
                     columnBarSize - 2 * look.padding);
    const QColor dim = look.valueColor.darker(175);
    ui::drawLine(painter, bar, columnTitle(currentColumn_), look.font14px, look.valueColor);
    ui::drawLine(painter, bar, previous, look.font12px, dim, Qt::AlignHCenter | Qt::AlignTop);
    ui::drawLine(painter, bar, next, look.font12px, dim, Qt::AlignHCenter | Qt::AlignBottom);
}
