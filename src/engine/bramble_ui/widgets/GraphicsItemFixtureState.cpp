/*
 * Draws one fixture as a cell of a grid and reports taps on it. setFixture() and setAddressList()
 * store what to show, and the GridCellLayout from layout() decides the form. paint() works on an
 * area that shrinks as it goes: the number at the top, then the name, then the addresses or a
 * picture of the light. Layouts that show the ColorBar count as narrow and get an upright bar; the
 * others get a disc, to which the layout may add details, family icons and the beam's direction.
 */
#include "bramble_ui/widgets/GraphicsItemFixtureState.h"

#include <QGraphicsSceneEvent>
#include <QtMath>

#include "bramble_ui/widgets/GridCellLayout.h"
#include "bramble_ui/widgets/Painting.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace {
constexpr qreal darkestDisc = 0.25;
constexpr qreal pinOpacity = 0.6;
constexpr qreal familyIconOpacity = 0.6;
constexpr qreal tiltAtRim = 135;

// pixelSize() is -1 for a font sized in points, so the fonts used here have to be set in pixels.
qreal lineHeight(const QFont& font) { return font.pixelSize() + 2; }
}  // namespace

GraphicsItemFixtureState::GraphicsItemFixtureState(const QRectF& rect, QGraphicsItem* parent, const QVariant& id)
    : GraphicsItemRoundedRect(rect, parent) {
    setId(id);
    // The cell is painted into a pixmap that is reused until update() is called or the transform
    // changes, so whatever alters its look has to lead to an update.
    setCacheMode(DeviceCoordinateCache);
}

void GraphicsItemFixtureState::setFixture(const FixtureCellData& fixture) {
    // The OR keeps the ids distinct only while fixture numbers stay clear of the bits set in
    // firstId.
    setId(firstId | fixture.fixture);
    change(fixture_, fixture);
}

void GraphicsItemFixtureState::setAddressList(const QList<int>& addresses) {
    const auto isKnown = [this](int address) { return addresses_.contains(address); };
    // Compares the lists as sets, on the premise that no address occurs twice: equal length and
    // all known then means the same addresses. A new order alone changes nothing, and the old list
    // stays.
    if (addresses.size() != addresses_.size() || !std::ranges::all_of(addresses, isKnown))
        change(addresses_, addresses);
}

void GraphicsItemFixtureState::mouseReleaseEvent(QGraphicsSceneMouseEvent* event) {
    if (!isTap(event)) return;
    const auto [light, isSecond] = touch_;
    isSecond ? emit doubleClick(light) : emit buttonPress(light);
}

QString GraphicsItemFixtureState::addressText() const {
    QStringList numbers;
    for (const int address : addresses_) numbers << QString::number(address);
    return numbers.isEmpty() ? "!" : numbers.join(' ');
}

const GridCellLayout& GraphicsItemFixtureState::layout() const {
    // Without a layout of its own the cell goes by its size, so findBySize() has to yield one for
    // every size such a cell is given.
    return layout_ ? *layout_ : *GridCellLayout::findBySize(int(width()), int(height()));
}

QColor GraphicsItemFixtureState::nameColor() const { return marked_ ? theme().valueColor : theme().captionColor; }

QColor GraphicsItemFixtureState::dimmedColor() const {
    const QColor full = fixture_.color.isValid() ? fixture_.color : theme().valueColor;
    // At 0 percent the share is 0.25, at 50 it is 0.625, at 100 it is 1, so a fixture that is out
    // still shows its colour.
    const float share = float(darkestDisc + (1 - darkestDisc) * std::clamp(fixture_.percent, 0, 100) / 100);
    return QColor::fromRgbF(full.redF() * share, full.greenF() * share, full.blueF() * share);
}

void GraphicsItemFixtureState::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) {
    const UiTheme& look = theme();
    const GridCellLayout& cell = layout();
    ui::drawFace(painter, innerRect(), marked_ ? look.groupDark : look.controlLook.middle,
                 fixture_.selected ? look.highlightPen() : QPen(look.scaleColor, look.penWidth), cell.cellRadius);

    QRectF area = ui::inset(innerRect(), cell.inset);
    const QRectF topLine(area.left() + 1, area.top(), area.width() - 2, lineHeight(cell.font));
    const bool narrow = cell.shows(GridCellLayout::ColorBar);
    const QColor ink = addressesShown_ && addresses_.isEmpty() ? look.highlightColor : look.valueColor;
    ui::drawNumber(painter, topLine, QString::number(fixture_.number), cell.font, ink,
                   (narrow ? Qt::AlignHCenter : Qt::AlignLeft) | Qt::AlignVCenter);
    area.setTop(topLine.bottom());
    if (!narrow) area = paintName(painter, area);

    if (addressesShown_) {
        const QFont& font = narrow ? cell.font : cell.levelFont;
        const bool oneToALine = qreal(addresses_.size()) * lineHeight(font) <= area.height();
        ui::drawLabel(painter, area, oneToALine ? addressText().replace(' ', '\n') : addressText(), font, ink);
    } else if (narrow) {
        paintBar(painter, area);
    } else {
        paintDisc(painter, area);
    }
    paintMarks(painter, narrow ? area : topLine);
}

/// Returns what the name leaves of `area`.
QRectF GraphicsItemFixtureState::paintName(QPainter* painter, QRectF area) const {
    const GridCellLayout& cell = layout();
    const qreal line = lineHeight(cell.font);
    // The name gets two lines only if the area less three lines is still higher than wide, for
    // then the width limits the disc. With lines of 14, an area of 60 by 110 has 68 left and the
    // name gets 29; at 60 by 100, 58 are left and it gets 14.
    const qreal height = area.height() - 3 * line > area.width() ? 2 * line + 1 : line;
    area.setBottom(area.bottom() - height);
    const bool fits = ui::textWidth(fixture_.name, cell.font) <= area.width();
    const QFont& font = fits || cell.font.pixelSize() > theme().font12px.pixelSize() ? cell.font : theme().font10px;
    ui::drawLabel(painter, {area.bottomLeft(), QSizeF(area.width(), height)}, fixture_.name, font, nameColor());
    return area;
}

/// From the right along the top line, or down the left edge of a narrow cell.
void GraphicsItemFixtureState::paintMarks(QPainter* painter, const QRectF& area) const {
    const bool downwards = layout().shows(GridCellLayout::ColorBar);
    const qreal side = std::min<qreal>(layout().iconSize, std::round(area.width() / (downwards ? 2 : 5)));
    QRectF place(downwards ? area.left() : area.right() - side, area.top(), side, side);
    const auto mark = [&](bool shown, const char* icon, qreal opacity) {
        // A mark that is not shown takes no place; the next one moves up.
        if (!shown) return;
        if (downwards) ui::drawFace(painter, place, theme().backgroundColor, Qt::NoPen, theme().gap);
        ui::drawIcon(painter, place, icon, opacity);
        place.translate(downwards ? QPointF(0, side) : QPointF(-side, 0));
    };
    mark(fixture_.pinned, ":/images/grid/pin.png", pinOpacity);
    mark(fixture_.deskLocked, ":/images/icons/desk_lock_locked.png", 1);
    mark(fixture_.techLocked, ":/images/icons/tech_lock_locked.png", 1);
}

void GraphicsItemFixtureState::paintDisc(QPainter* painter, QRectF area) const {
    const UiTheme& look = theme();
    const GridCellLayout& cell = layout();
    QStringList details;
    if (cell.shows(GridCellLayout::Degrees) && fixture_.position) {
        details << QString("%1° / %2°").arg(fixture_.position->x()).arg(fixture_.position->y());
    }
    if (cell.shows(GridCellLayout::Wheel) && !fixture_.wheel.isEmpty()) details << fixture_.wheel;
    // The line is kept free in every cell of the layout, so that all discs are of one size.
    const QFont& detailFont = cell.shows(GridCellLayout::Degrees) ? look.font12px : look.font10px;
    // In an area of 80 by 90 with a line of 14, the 76 left are over 60 and the line is drawn. At
    // 80 by 70 only 56 are left, and the details are dropped rather than the disc made smaller.
    if (area.height() - lineHeight(detailFont) > std::min(area.width(), 60.0)) {
        area.setBottom(area.bottom() - lineHeight(detailFont));
        ui::drawLine(painter, {area.bottomLeft(), QSizeF(area.width(), lineHeight(detailFont))}, details.join("  "),
                     detailFont, look.captionColor);
    }

    const qreal radius = (std::min(area.width(), area.height()) - cell.margin) / 2;
    const ui::PainterScope scope(painter);
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setPen(Qt::NoPen);
    painter->setBrush(dimmedColor());
    painter->drawEllipse(area.center(), radius, radius);
    if (cell.shows(GridCellLayout::FamilyIcons)) paintFamilies(painter, area);
    paintLevel(painter, area.center());
    if (!cell.shows(GridCellLayout::Position) || !fixture_.position) return;

    // The beam seen from above: pan turns the dot, tilt moves it out. It keeps to the rim, clear of the level.
    const qreal size = std::clamp(radius / 7, 2.5, 6.0);
    const qreal tilt = std::clamp(fixture_.position->y() / tiltAtRim, -1.0, 1.0);
    // On a disc of radius 36 with a level font of 16, size is 5.1, and the dot runs from 18.6 at
    // tilt 0 to 30.9 at 135 degrees and beyond. On small discs min() keeps the start from passing
    // the rim.
    const qreal nearest = std::min(cell.levelFont.pixelSize() + size / 2, radius - size);
    // reach takes the sign of the tilt: in that example -67.5 degrees put the dot 24.7 out on the
    // opposite side. At tilt 0 it stays at nearest, so the pan can still be read.
    const qreal reach = std::copysign(std::lerp(nearest, radius - size, std::abs(tilt)), tilt);
    const qreal pan = qDegreesToRadians(qreal(fixture_.position->x()));
    painter->setPen(QPen(look.backgroundColor, look.penWidth));
    painter->setBrush(look.valueColor);
    // Pan 0 points up, since y grows downwards, and 90 degrees point to the right.
    painter->drawEllipse(area.center() + reach * QPointF(std::sin(pan), -std::cos(pan)), size, size);
}

/// In the four corners that the disc leaves free.
void GraphicsItemFixtureState::paintFamilies(QPainter* painter, const QRectF& area) const {
    constexpr std::array icons{":/images/grid/int_blk.png", ":/images/grid/color_blk.png", ":/images/grid/pos_blk.png",
                               ":/images/grid/shape_blk.png"};
    const qreal side = std::min<qreal>(layout().iconSize, std::round(area.width() / 5));
    // The index is both bit and corner: bits 0 and 1 are the upper corners, 2 and 3 the lower, the
    // even ones on the left. Another order of the icons would change what the bits of heldFamilies
    // show.
    for (int family = 0; family < std::ssize(icons); ++family) {
        const QRectF place(family % 2 ? area.right() - side : area.left(),
                           family / 2 ? area.bottom() - side - 1 : area.top() + 1, side, side);
        if (fixture_.heldFamilies & 1 << family) ui::drawIcon(painter, place, icons[family], familyIconOpacity);
        if (fixture_.timedFamilies & 1 << family && layout().shows(GridCellLayout::FamilyFrames)) {
            ui::drawFace(painter, place.toRect(), Qt::NoBrush, QPen(theme().ownTimeColor, theme().penWidth), 2);
        }
    }
}

void GraphicsItemFixtureState::paintBar(QPainter* painter, const QRectF& area) const {
    const qreal levelLine = lineHeight(layout().levelFont) + 2;
    QRectF track = area.adjusted(area.width() / 4, 1, -area.width() / 4, -levelLine);
    if (layout().shows(GridCellLayout::Name)) {
        track.moveLeft(area.left() + 1);
        const QRectF beside(track.topRight(), QPointF(area.right(), track.bottom()));
        // Narrowed only after the name's place was taken from the old right edge, which leaves the
        // gap between the two.
        track.setWidth(track.width() - theme().gap);
        ui::drawLineUpwards(painter, beside, fixture_.name, layout().font, nameColor());
    }
    const QColor full = fixture_.color.isValid() ? fixture_.color : theme().valueColor;
    // darker(400) divides the brightness by 4, the same floor that darkestDisc sets for the disc.
    ui::drawBar(painter, track, 1, full.darker(int(100 / darkestDisc)));
    ui::drawBar(painter, track, fixture_.percent / 100.0, full);
    paintLevel(painter, {area.center().x(), area.bottom() - levelLine / 2});
}

void GraphicsItemFixtureState::paintLevel(QPainter* painter, QPointF centre) const {
    const QPixmap picture = GridCellLayoutCache::instance().levelPicture(layout(), fixture_.source, fixture_.percent,
                                                                         painter->device()->devicePixelRatioF());
    // The size in logical units; plain size() counts device pixels and would put the picture off
    // centre on a scaled screen.
    const QSizeF size = picture.deviceIndependentSize();
    painter->drawPixmap((centre - QPointF(size.width(), size.height()) / 2).toPoint(), picture);
}
