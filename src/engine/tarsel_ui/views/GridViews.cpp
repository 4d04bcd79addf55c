/*
 * Paints the cells of the fixture and output grids and sets up the views that hold them. A fixture
 * cell is a stack of optional text bands, drawn through a table of functions, above an optional
 * picture of colour, blades, direction and level. The right-click menu flips bits in the delegate,
 * and these decide both the size hint and what is painted. The band table and the names are
 * indexed by the Detail enum, so all three must keep one order. Levels and angles are divided by
 * 1000 for display.
 */
#include "tarsel_ui/views/GridViews.h"

#include <QMouseEvent>

#include "bramble_ui/widgets/Resources.h"
#include "core/Level.h"
#include "values/ValueSources.h"

namespace {
constexpr int bandHeight = 20;
constexpr int pictureHeight = 50;
constexpr int degree = 16;  ///< as Qt counts the angles of arcs
using Value = FixtureProxy::Value;

// The first match wins. An override is red whatever else is set; a value that is not from a cue is
// dark yellow if it comes from input and yellow otherwise; a cue's value takes the colour of its
// direction.
QColor AttributeStateColor(std::uint32_t flags) {
    if ((flags & ValueFlag::HasOverride) != 0) return Qt::red;
    if ((flags & ValueFlag::FromCue) == 0) return (flags & ValueFlag::FromInput) != 0 ? Qt::darkYellow : Qt::yellow;
    constexpr std::pair<std::uint32_t, Qt::GlobalColor> directions[] = {{ValueFlag::Rising, Qt::cyan},
                                                                        {ValueFlag::Falling, Qt::green},
                                                                        {ValueFlag::Tracked, Qt::magenta},
                                                                        {ValueFlag::Unmoved, Qt::white}};
    for (const auto& [direction, colour] : directions) {
        // The direction is compared as a whole masked field, so a value matches at most one entry;
        // one without a match ends up yellow.
        if ((flags & ValueFlag::Direction) == direction) return colour;
    }
    return Qt::yellow;
}

QString pairText(const Value& first, const Value& second) {
    // Values of 45000 and -12000 read 45:-12.
    return QString("%1:%2").arg(first.value / 1000).arg(second.value / 1000);
}

void drawSmallText(QPainter* painter, const QRect& band, const QColor& colour, const QString& text) {
    // Lifts the bottom edge by 4 pixels, a fifth of the band, so that the small letters stand
    // clear of it.
    drawText(painter, band.adjusted(0, 0, 0, -bandHeight / 5), Qt::AlignHCenter | Qt::AlignBottom, colour, 8, text);
}

// --- The text bands ---

void drawNumber(QPainter* painter, const QRect& band, const FixtureProxy& fixture) {
    drawText(painter, band, Qt::AlignCenter, Qt::white, 12, QString::number(fixture.key));
}

void drawIntensity(QPainter* painter, const QRect& band, const FixtureProxy& fixture) {
    const auto [level, flags] = fixture.intensity.value_or(Value());
    // A level of zero is still written when some flag is set, for instance when a cue holds the
    // fixture at zero.
    if (level == 0 && flags == 0) return;
    const bool isInHand = (flags & ValueFlag::Selected) != 0 && (flags & ValueFlag::Held) != 0;
    if (isInHand) {
        const QRect box = band.adjusted(2, 2, -2, -2);
        painter->setPen(Qt::red);
        painter->setBrush(Qt::red);
        painter->drawRoundedRect(box, box.height() / 5.0, box.height() / 5.0);
    }
    // White stays readable on the red box, where the red of an override would vanish.
    drawText(painter, band, Qt::AlignCenter, isInHand ? Qt::white : AttributeStateColor(flags), 12,
             level == fullLevel ? "FL" : QString::number(level / 1000));
}

void drawPosition(QPainter* painter, const QRect& band, const FixtureProxy& fixture) {
    if (!fixture.pan || !fixture.tilt) return;
    // The pair gets one colour, and that is taken from the tilt.
    drawSmallText(painter, band, AttributeStateColor(fixture.tilt->flags), pairText(*fixture.pan, *fixture.tilt));
}

void drawColour(QPainter* painter, const QRect& band, const FixtureProxy& fixture) {
    painter->setPen(grey(50));
    painter->setBrush(QColor(fixture.colour));
    painter->drawRoundedRect(band, bandHeight / 5.0, bandHeight / 5.0);
}

void drawBlades(QPainter* painter, const QRect& band, const FixtureProxy& fixture) {
    // In the order of fixture.blades: top, bottom, left, right. The angles in drawBladeChords
    // follow the same order.
    constexpr Qt::Alignment places[] = {Qt::AlignTop | Qt::AlignHCenter, Qt::AlignBottom | Qt::AlignHCenter,
                                        Qt::AlignLeft | Qt::AlignVCenter, Qt::AlignRight | Qt::AlignVCenter};
    // The loop dereferences each thrust and angle and relies on this check.
    if (!fixture.hasAllBlades()) return;
    for (std::size_t i = 0; const auto& [thrust, angle] : fixture.blades) {
        drawText(painter, band, places[i++].toInt(), AttributeStateColor(thrust->flags), 6, pairText(*thrust, *angle));
    }
}

/// By FixtureGridDelegate::Detail.
const struct {
    // Painted before draw is called, so a function that returns early leaves a plain band in this
    // colour.
    QColor fill;
    void (*draw)(QPainter*, const QRect& band, const FixtureProxy&);
} bands[] = {
    {grey(5), drawNumber},
    {Qt::black, drawIntensity},
    {grey(10), drawPosition},
    {Qt::black, drawColour},
    {{160, 200, 160},
     [](QPainter* painter, const QRect& band, const FixtureProxy&) {
         drawSmallText(painter, band, Qt::yellow, "Gobo");
     }},
    {grey(10), drawBlades},
    {{255, 128, 128},
     [](QPainter* painter, const QRect& band, const FixtureProxy&) {
         drawSmallText(painter, band, Qt::yellow, "Spec");
     }},
};

// --- The picture ---

void drawBladeChords(QPainter* painter, const QRect& area, const FixtureProxy& fixture) {
    // Qt counts from three o'clock and counter-clockwise, so these are top, bottom, left and
    // right.
    constexpr int sides[] = {90, -90, 180, 0};
    const int rotation = fixture.bladeRotation.value_or(Value()).value / 1000;
    painter->setPen(grey(60));
    painter->setBrush(grey(60));
    for (std::size_t i = 0; const auto& [thrust, angle] : fixture.blades) {
        // Full thrust spans 360 degrees and covers the disc, half thrust spans 180 and covers half
        // of it.
        const int span = int(thrust->value / double(fullLevel) * 360 * degree);
        // Taking off half the span centres the chord on its side: the top blade at half thrust,
        // with neither angle nor rotation, starts at 90 - 90 = 0 degrees and ends at 180.
        const int start = (rotation - angle->value / 1000 + sides[i++]) * degree - span / 2;
        painter->drawChord(area.adjusted(3, 3, -3, -3), start, span);
    }
}

/// A pointer that leaves the middle as the lamp tilts, and turns with its pan.
void drawPointer(QPainter* painter, const QRectF& area, int pan, int tilt) {
    const int degrees = std::abs(tilt) / 1000;
    const bool isOver = degrees > 90;
    // Runs from 0 at no tilt to 1 at 90 degrees and back again beyond that: 45 gives 0.5, and 120
    // gives 60 / 90, about 0.67.
    const double reach = (isOver ? 180 - degrees : degrees) / 90.0;
    QPixmap pointer = ui::icon(":/grid/images/Grid/GridTri64x64.png", {16, 16});
    if (isOver) pointer = pointer.transformed(QTransform().rotate(180));
    // The moved and turned coordinates must not reach the level arc, which is drawn afterwards in
    // those of the cell.
    painter->save();
    painter->translate(area.center());
    // The reach comes from the absolute tilt, so a tilt to the other side is made by half a turn.
    painter->rotate(pan / 1000 + (tilt < 0 ? 180 : 0));
    // The origin is now the middle of the area: -8 centres the 16-pixel picture across, and a
    // negative y moves it outwards.
    painter->drawPixmap(-8, int(-area.height() * reach / 2 - 12), pointer);
    painter->restore();
}

// The menu is built by index from these. They are only marked for translation here and pass
// through tr() there.
constexpr const char* detailNames[FixtureGridDelegate::DetailCount] = {
    QT_TRANSLATE_NOOP("FixtureGridView", "Channel Number"), QT_TRANSLATE_NOOP("FixtureGridView", "Intensity"),
    QT_TRANSLATE_NOOP("FixtureGridView", "Position"),       QT_TRANSLATE_NOOP("FixtureGridView", "Color"),
    QT_TRANSLATE_NOOP("FixtureGridView", "Gobo"),           QT_TRANSLATE_NOOP("FixtureGridView", "Lens"),
    QT_TRANSLATE_NOOP("FixtureGridView", "Special"),        QT_TRANSLATE_NOOP("FixtureGridView", "Intensity Image"),
    QT_TRANSLATE_NOOP("FixtureGridView", "Position Image"), QT_TRANSLATE_NOOP("FixtureGridView", "Color Image"),
    QT_TRANSLATE_NOOP("FixtureGridView", "Lens Image"),
};
}  // namespace

void FixtureGridDelegate::toggle(Detail detail) {
    // Flips first and tests afterwards, so a cell always shows something; switching off the number
    // when it stands alone brings it straight back.
    if (shown_.flip(detail).none()) shown_.set(Number);
    // Names no single row, because the new size applies to every cell.
    emit sizeHintChanged({});
}

QSize FixtureGridDelegate::sizeHint(const QStyleOptionViewItem&, const QModelIndex&) const {
    if (isSwatch()) return {10, 10};
    // The shift drops the seven text bits, so the difference counts the bands alone. Number,
    // Intensity and ColorImage give 3 - 1 = 2 bands and a height of 2 * 20 + 50 = 90.
    const int bandCount = int(shown_.count() - (shown_ >> IntensityImage).count());
    return {hasPicture() ? 50 : 40, bandCount * bandHeight + (hasPicture() ? pictureHeight : 0)};
}

void FixtureGridDelegate::paintRecord(QPainter* painter, const QRect& rect, const FixtureProxy& fixture, bool) const {
    QRect band(rect.topLeft(), QSize(rect.width(), bandHeight));
    for (std::size_t i = 0; i < std::size(bands); ++i) {
        if (!shown_[i]) continue;
        painter->fillRect(band, bands[i].fill);
        bands[i].draw(painter, band, fixture);
        // Moves on only after a band that is shown, so that no gaps arise and the picture can
        // start at band.top() after the loop.
        band.translate(0, bandHeight);
    }
    if (isSwatch()) {
        painter->fillRect(rect, QColor(fixture.colour));
    } else if (hasPicture()) {
        paintPicture(painter, QRect(rect.left() + 2, band.top() + 2, rect.width() - 4, pictureHeight - 4), fixture);
    }
    if (!fixture.intensity) return;
    const QRect frame = rect.adjusted(1, 1, -1, -1);
    // The frame is drawn last and needs an empty brush, or it would cover the cell with the one
    // used before.
    painter->setBrush(Qt::NoBrush);
    painter->setPen((fixture.intensity->flags & ValueFlag::Selected) != 0 ? Qt::red : grey(20));
    painter->drawRoundedRect(frame, frame.width() / 5.0, frame.width() / 5.0);
}

void FixtureGridDelegate::paintPicture(QPainter* painter, const QRect& area, const FixtureProxy& fixture) const {
    const QRect disc = area.adjusted(2, 2, -2, -2);
    painter->setBrush(shows(ColorImage) ? QColor(fixture.colour) : Qt::black);
    painter->setPen(roundPen(grey(50)));
    painter->drawEllipse(disc);
    // Each layer covers the ones before it: blades over the disc, the pointer over the blades, the
    // level arc on top.
    if (shows(LensImage) && fixture.hasAllBlades()) drawBladeChords(painter, area, fixture);
    if (shows(PositionImage) && fixture.pan && fixture.tilt)
        drawPointer(painter, area, fixture.pan->value, fixture.tilt->value);
    if (!shows(IntensityImage) || !fixture.intensity) return;
    painter->setPen(roundPen(AttributeStateColor(fixture.intensity->flags)));
    // Begins at twelve o'clock, and the negative span runs clockwise: half level gives -180
    // degrees, the right half of the ring.
    painter->drawArc(disc, 90 * degree, -int(fixture.intensity->value / double(fullLevel) * 360) * degree);
}

void OutputGridDelegate::paintRecord(QPainter* painter, const QRect& rect, const OutputChannelProxy& output,
                                     bool) const {
    painter->setPen(roundPen(grey(40)));
    painter->drawRoundedRect(rect, 0.5, 0.5, Qt::RelativeSize);
    const QRect inside = rect.adjusted(3, 0, -2, 0);
    painter->setPen(Qt::gray);
    painter->drawText(inside, Qt::AlignLeft | Qt::AlignTop, QString::number(output.key));
    const QString patch = output.fixture == 0 ? "---" : QString("%1:%2").arg(output.fixture).arg(output.name);
    painter->drawText(inside, Qt::AlignLeft | Qt::AlignVCenter,
                      painter->fontMetrics().elidedText(patch, Qt::ElideRight, inside.width()));
    // A level of zero keeps the gray set above. The others match AttributeStateColor: green
    // falling, cyan rising, white at rest.
    if (output.level != 0) painter->setPen(output.change < 0 ? Qt::green : output.change > 0 ? Qt::cyan : Qt::white);
    painter->drawText(rect, Qt::AlignHCenter | Qt::AlignBottom, output.displayText());
}

GridView::GridView(QAbstractItemModel* model, QAbstractItemDelegate* delegate) {
    // setItemDelegate() does not take ownership; as a child the delegate is deleted with the view.
    delegate->setParent(this);
    setItemDelegate(delegate);
    setModel(model);
    setPalette(QPalette(Qt::black));
    setMovement(Static);
    setFlow(LeftToRight);
    setWrapping(true);
    setResizeMode(Adjust);
    // Lets the view take one cell's size for all, which holds as long as no delegate's sizeHint
    // looks at its index.
    setUniformItemSizes(true);
}

FixtureGridView::FixtureGridView(KX_UintFixtureMap* model) : GridView(model, new FixtureGridDelegate) {
    // Holds because the constructor has just installed a delegate of this very type.
    auto* const cells = static_cast<FixtureGridDelegate*>(itemDelegate());
    for (int i = 0; i < FixtureGridDelegate::DetailCount; ++i) {
        const auto detail = FixtureGridDelegate::Detail(i);
        QAction* const action = menu_.addAction(tr(detailNames[i]), this, [=] { cells->toggle(detail); });
        action->setCheckable(true);
        // The marks are read anew at each opening, because toggling one detail can also bring the
        // number back.
        connect(&menu_, &QMenu::aboutToShow, action, [=] { action->setChecked(cells->shows(detail)); });
    }
}

void FixtureGridView::mouseReleaseEvent(QMouseEvent* event) {
    // popup() returns at once, and the release of the right button does not reach the list view.
    event->button() == Qt::RightButton ? menu_.popup(QCursor::pos()) : QListView::mouseReleaseEvent(event);
}
