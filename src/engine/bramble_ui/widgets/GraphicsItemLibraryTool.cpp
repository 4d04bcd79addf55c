/*
 * Keeps two lists with a current index each, and turns presses, drags and wheel ticks into calls
 * of setManufacturer and setFixture, which clamp, store and emit. Choosing a manufacturer restores
 * its remembered type and lets the receiver of the signal refill the types before the index is
 * clamped to them. The rectangles come from rowHeight, rowRect and jumpZone, which hit testing and
 * painting share, so a change of layout belongs there.
 */
#include "bramble_ui/widgets/GraphicsItemLibraryTool.h"

#include <QGraphicsSceneEvent>

#include "bramble_ui/widgets/Painting.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/EngineState.h"

namespace {
constexpr qreal stripWidth = 60;  ///< and the height of its arrows
// With the header these are the six rows that rowHeight() divides the height into; the numbers
// have to change together.
constexpr int shownRows = 5, middleRow = 2;

QString initialOf(const QString& name) { return name.left(1).toUpper(); }
}  // namespace

GraphicsItemLibraryTool::GraphicsItemLibraryTool(const QRectF& rect, QGraphicsItem* parent)
    : GraphicsItemRoundedRect(rect, parent) {
    setBrush(theme().groupDark);
    setRadius(theme().cornerRadius);
    setGlossVisible(false);
}

void GraphicsItemLibraryTool::addManufacturer(const QString& name) {
    manufacturers_.push_back({name, 0});
    update();
}

void GraphicsItemLibraryTool::finishManufacturers() {
    letterIndex_.clear();
    for (int index = 1; index < std::ssize(manufacturers_); ++index) {
        // Only neighbours are compared, so names with the same initial must have been added next
        // to each other. After the favourites, "Ab", "ac" and "Ba" give the indices 1 and 3.
        if (index == 1 || initialOf(manufacturers_[index].name) != initialOf(manufacturers_[index - 1].name)) {
            letterIndex_.push_back(index);
        }
    }
    update();
}

void GraphicsItemLibraryTool::addFixtureType(const QString& name, const QString& mode, int slotCount, qreal value,
                                             bool favourite) {
    types_.push_back({name, mode, slotCount, value, favourite});
    update();
}

void GraphicsItemLibraryTool::clear() {
    // currentFixture_ stays, and may lie beyond the end until the list is filled again; painting
    // copes with that.
    types_.clear();
    update();
}

void GraphicsItemLibraryTool::clearAll() {
    manufacturers_.clear();
    letterIndex_.clear();
    clear();
}

void GraphicsItemLibraryTool::resetPositions() {
    change(currentManufacturer_, 0);
    change(currentFixture_, 0);
}

void GraphicsItemLibraryTool::setManufacturer(int index) {
    if (manufacturers_.empty()) return;
    change(currentManufacturer_, std::clamp(index, 0, int(manufacturers_.size()) - 1));
    // Set before the signal, whose receiver may refill types_; the index can be checked against
    // the new list only afterwards. If 7 was remembered and 5 types are left, 4 becomes current
    // while the remembered 7 stays.
    change(currentFixture_, manufacturers_[currentManufacturer_].rememberedFixture);
    emit manufacturerSelected(currentManufacturer_);
    // The favourites may have become fewer since this manufacturer was last shown.
    if (!types_.empty()) currentFixture_ = std::min(currentFixture_, int(types_.size()) - 1);
    emit fixtureSelected(currentFixture_);
}

void GraphicsItemLibraryTool::setFixture(int index) {
    if (types_.empty()) return;
    change(currentFixture_, std::clamp(index, 0, int(types_.size()) - 1));
    // Types can be listed while there are no manufacturers; then there is nowhere to remember the
    // choice.
    if (currentManufacturer_ < std::ssize(manufacturers_)) {
        manufacturers_[currentManufacturer_].rememberedFixture = currentFixture_;
    }
    emit fixtureSelected(currentFixture_);
}

bool GraphicsItemLibraryTool::isInStrip(QPointF place) const {
    return place.x() < stripWidth || place.x() > width() - stripWidth;
}

int GraphicsItemLibraryTool::arrowAt(QPointF place) const {
    // Only the height decides here, so callers check isInStrip first. At the height of the header
    // the result is 0, as in the jump zone.
    const QRectF zone = jumpZone(sideAt(place));
    return place.y() > rowHeight() && place.y() < zone.top() ? -1 : place.y() > zone.bottom() ? 1 : 0;
}

QRectF GraphicsItemLibraryTool::jumpZone(Side side) const {
    // Between the arrows, below the header: at a height of 480 it runs from y = 140 to 420. In a
    // low item the height can become negative, which jumpTo catches with isEmpty().
    return {side == Types ? width() - stripWidth : 0, rowHeight() + stripWidth, stripWidth,
            height() - rowHeight() - 2 * stripWidth};
}

/// Row -1 is the header.
QRectF GraphicsItemLibraryTool::rowRect(Side side, int row) const {
    return QRectF(side == Types ? width() / 2 : stripWidth, (row + 1) * rowHeight(), width() / 2 - stripWidth,
                  rowHeight());
}

void GraphicsItemLibraryTool::jumpTo(QPointF place) {
    const Side side = sideAt(place);
    const QRectF zone = jumpZone(side);
    const int count = int(side == Types ? types_.size() : letterIndex_.size());
    if (count == 0 || zone.isEmpty()) return;
    // Rounds to the nearest share and then counts from 0: with 10 entries, the middle of the zone
    // gives int(5.5) - 1 = 4. The clamp covers both ends, where the result can be -1.
    const int entry = std::clamp(int((place.y() - zone.top()) / zone.height() * count + 0.5) - 1, 0, count - 1);
    // For manufacturers the entry is an initial, which letterIndex_ turns into the first name that
    // has it. The favourites can't be reached this way.
    side == Types ? setFixture(entry) : setManufacturer(letterIndex_[entry]);
}

void GraphicsItemLibraryTool::mousePressEvent(QGraphicsSceneMouseEvent* event) {
    const QPointF place = event->pos();
    // On a row, the steps are its distance from the middle one: at a height of 480, y = 330 is row
    // 3 and gives 1. The cast rounds towards zero, so the header acts like the top row and gives
    // -2.
    const int steps = isInStrip(place) ? arrowAt(place) : int((place.y() - rowHeight()) / rowHeight()) - middleRow;
    // No steps means the middle row or the jump zone. The move handler tells them apart and
    // ignores the row, so a press in the zone jumps just as a drag does.
    steps != 0 ? step(sideAt(place), steps) : mouseMoveEvent(event);
}

void GraphicsItemLibraryTool::mouseMoveEvent(QGraphicsSceneMouseEvent* event) {
    if (isInStrip(event->pos()) && arrowAt(event->pos()) == 0) jumpTo(event->pos());
}

void GraphicsItemLibraryTool::wheelEvent(QGraphicsSceneWheelEvent* event) {
    const Side side = sideAt(event->pos());
    // Each side has its own remainder, so that turning the wheel over one list doesn't add to the
    // other.
    if (const int steps = takeWheelTicks(wheelRemainders_[side], event)) step(side, steps);
}

void GraphicsItemLibraryTool::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) {
    paintFace(painter);
    paintSide(painter, Manufacturers);
    paintSide(painter, Types);
}

void GraphicsItemLibraryTool::paintSide(QPainter* painter, Side side) const {
    const UiTheme& look = theme();
    const int current = side == Types ? currentFixture_ : currentManufacturer_;
    const int count = int(side == Types ? types_.size() : manufacturers_.size());
    const QRectF header = rowRect(side, -1);
    ui::drawLabel(painter, header, side == Types ? tr("Light Type") : tr("Manufacturer"), look.font18px,
                  look.valueColor);
    if (!editionFlag)
        ui::drawKnob(painter, ui::squareAt({jumpZone(side).center().x(), header.center().y()}, 32), side + 1);

    const QRectF column(rowRect(side, 0).topLeft(), QPointF(header.right(), height()));
    ui::drawFace(painter, ui::inset(column, look.gap), look.controlLook.middle, Qt::NoPen, look.controlRadius);
    for (int row = 0; row < shownRows; ++row) {
        // The current entry stays in the middle and the list moves around it. With entry 0
        // current, the two rows above have no index and remain empty.
        const int index = current + row - middleRow;
        if (index < 0 || index >= count) continue;
        const QRectF face = ui::inset(rowRect(side, row), look.gap);
        if (row == middleRow) ui::drawFace(painter, face, look.bubbleColor, look.highlightPen(), look.controlRadius);
        const QRectF area = face.adjusted(2 * look.padding, look.gap, -2 * look.padding, -look.gap);
        if (side == Types) {
            paintType(painter, area, types_[index]);
        } else {
            ui::drawLabel(painter, area, manufacturers_[index].name, look.font18px, look.controlLook.text,
                          Qt::AlignLeft | Qt::AlignVCenter);
        }
    }
    paintStrip(painter, side, current, count);
}

void GraphicsItemLibraryTool::paintType(QPainter* painter, QRectF area, const FixtureType& type) const {
    constexpr qreal starSide = 20;
    const UiTheme& look = theme();
    QRectF name(area.left(), area.top() + 1, area.width(), area.height() * 0.55);
    const QRectF details = area.adjusted(0, name.height(), 0, -look.gap);
    if (type.favourite) {
        // Shortened before the star is placed, so that topRight() is where the star begins and the
        // name can't run under it.
        name.setRight(name.right() - starSide);
        ui::drawIcon(painter, {name.topRight(), QSizeF(starSide, name.height())}, ":/images/icons/star.png");
    }
    const QString slotText = (type.slotCount == 1 ? tr("%1 DMX Slot") : tr("%1 DMX Slots")).arg(type.slotCount);
    const Qt::Alignment left = Qt::AlignLeft | Qt::AlignVCenter;
    ui::drawLabel(painter, name, type.name, look.font18px, look.controlLook.text, left);
    ui::drawLine(painter, details, slotText, look.font12px, look.captionColor, Qt::AlignRight | Qt::AlignVCenter);
    // The mode gets only the width that the slot count at the right leaves, less some padding.
    ui::drawLine(painter, details.adjusted(0, 0, -ui::textWidth(slotText, look.font12px) - look.padding, 0), type.mode,
                 look.font12px, look.captionColor, left);
}

void GraphicsItemLibraryTool::paintStrip(QPainter* painter, Side side, int current, int count) const {
    const UiTheme& look = theme();
    const QRectF zone = jumpZone(side);
    for (const bool down : {false, true}) {
        const QRectF face =
            ui::inset({zone.left(), down ? zone.bottom() : zone.top() - stripWidth, stripWidth, stripWidth}, look.gap);
        ui::drawFace(painter, face, look.upLook.middle, QPen(look.upLook.border, look.penWidth), look.cornerRadius);
        ui::drawGloss(painter, ui::inset(face, 1), look.cornerRadius);
        // Merely dims the arrow at an end of the list; a press on it still goes through the
        // clamping setters.
        const bool usable = down ? current < count - 1 : current > 0;
        ui::drawIcon(painter, ui::squareAt(face.center(), 40),
                     down ? ":/images/icons/arrow_down.png" : ":/images/icons/arrow_up.png", usable ? 1 : 0.3);
    }
    const QRectF track = ui::inset(zone, look.gap);
    ui::drawFace(painter, track, look.controlLook.middle, Qt::NoPen, look.controlRadius);
    // Holds for an empty list and for an index left over from a longer one;
    // manufacturers_[current] below would be out of range.
    if (current >= count) return;

    // The thumb stands where a finger would have to be to get this entry.
    const auto initialsUpTo = std::ranges::upper_bound(letterIndex_, current) - letterIndex_.begin();
    // Manufacturers are placed by initial, as in jumpTo. With letterIndex_ {1, 3, 8}, entry 4 has
    // two initials up to it, so the share is (2 - 1) / (3 - 1) = 0.5. The favourites have none and
    // stay at the top; the lower bound of 1 avoids a division by zero.
    const qreal share = side == Types
                            ? qreal(current) / std::max(count - 1, 1)
                            : std::max<qreal>(initialsUpTo - 1, 0) / std::max<qreal>(std::ssize(letterIndex_) - 1, 1);
    QRectF thumb = ui::inset(track, look.gap);
    const qreal travel = thumb.height() - 26;
    // Moves the top down and the bottom up so that 26 pixels remain: with a travel of 240 and a
    // share of 0.5, both move by 120.
    thumb.adjust(0, std::round(travel * share), 0, std::round(travel * share) - travel);
    ui::drawFace(painter, thumb, look.greyControlLook.middle, Qt::NoPen, look.controlRadius);
    ui::drawNumber(
        painter, thumb,
        side == Types ? QString("%1/%2").arg(current + 1).arg(count) : initialOf(manufacturers_[current].name),
        look.font14px, look.valueColor);
}
