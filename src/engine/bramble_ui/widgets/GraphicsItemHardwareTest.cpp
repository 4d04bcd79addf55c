/*
 * Runs both screens from one mode and one set of touch bits. A press on the squares sets bits
 * until none is missing, which switches to the board and emits the signal; a press on the board
 * only switches back. Item states come from outside through addItem and setItemState, and painting
 * just reads them, so a change has to ask for a repaint.
 */
#include "bramble_ui/widgets/GraphicsItemHardwareTest.h"

#include <QGraphicsSceneEvent>

#include "bramble_ui/widgets/Painting.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace {
constexpr qreal targetSide = 70;
constexpr int boardColumns = 3, boardRows = 6;
}  // namespace

GraphicsItemHardwareTest::GraphicsItemHardwareTest(const QRectF& rect, QGraphicsItem* parent)
    : GraphicsItemRoundedRect(rect, parent) {
    setBrush(theme().testBackground);
    setPen(QPen(theme().highlightColor, 3, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin));
    setGlossVisible(false);
}

void GraphicsItemHardwareTest::addItem(const QString& name) {
    items_[name] = State::NotRun;
    update();
}

GraphicsItemHardwareTest::State GraphicsItemHardwareTest::itemState(const QString& name) const {
    return items_.contains(name) ? items_.at(name) : State::NotRun;
}

void GraphicsItemHardwareTest::setItemState(const QString& name, State state) {
    // An unknown name has to stop here, because items_[name] would add it to the board as a new
    // item.
    if (!items_.contains(name)) return;
    change(items_[name], state);
    if (state == State::NotRun) change(touched_, {});
}

void GraphicsItemHardwareTest::setMode(Mode mode) {
    if (change(mode_, mode)) touched_.reset();
}

QRectF GraphicsItemHardwareTest::targetRect(int index) const {
    // The lower squares end one side above the bottom edge. At 800 x 480, right is 730 and low is
    // 340, so they reach from y = 340 to 410.
    const qreal right = width() - targetSide, low = height() - 2 * targetSide;
    const std::array<QPointF, targetCount> corners{{{0, 0},
                                                    {targetSide, 0},
                                                    {right, 0},
                                                    {right - targetSide, 0},
                                                    {right, low},
                                                    {right - targetSide, low},
                                                    {0, low}}};
    return {corners.at(index), QSizeF(targetSide, targetSide)};
}

void GraphicsItemHardwareTest::mousePressEvent(QGraphicsSceneMouseEvent* event) {
    // The press that leaves the board counts for no square.
    if (mode_ != Mode::Targets) return setMode(Mode::Targets);
    for (int index = 0; index < targetCount; ++index) {
        // There is no break: neighbours share an edge and contains() includes edges, so a touch at
        // x = 70 sets both of the first two.
        if (targetRect(index).contains(event->pos())) touched_.set(index);
    }
    update();
    if (!touched_.all()) return;
    // The mode changes before the signal, so a receiver already finds the board. This also clears
    // the bits for the next round.
    setMode(Mode::Board);
    emit startFactoryTest();
}

void GraphicsItemHardwareTest::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) {
    paintFace(painter);
    ui::drawLine(painter, {0, 0, width(), height() / (boardRows + 2)}, tr("Hardware Test"), theme().font22px,
                 theme().valueColor);
    mode_ == Mode::Targets ? paintTargets(painter) : paintBoard(painter);
}

void GraphicsItemHardwareTest::paintTargets(QPainter* painter) const {
    const UiTheme& look = theme();
    for (int index = 0; index < targetCount; ++index) {
        ui::drawFace(painter, targetRect(index), touched_[index] ? look.backgroundColor : look.testTargetColors[index],
                     pen(), 0);
    }
    const QRectF notice = rect().adjusted(100, 100, -100, -200);
    ui::drawFace(painter, notice, look.backgroundColor, QPen(look.controlLook.border, look.penWidth),
                 look.cornerRadius);
    ui::drawLabel(painter, notice, tr("Touch all of the colors to start") + '\n' + tr("Factory Test"), look.font22px,
                  look.valueColor);
}

void GraphicsItemHardwareTest::paintBoard(QPainter* painter) const {
    const UiTheme& look = theme();
    const QSizeF cell(width() / boardColumns, height() / (boardRows + 2));
    for (int index = 0; const auto& [name, state] : items_) {
        // Columns fill from the top, below the title's row: index 7 gives column 1, row 1. The
        // grid holds 18 items; index 18 would start at the right edge.
        const auto [column, row] = std::div(index++, boardRows);
        const QRectF face = ui::inset({QPointF(column * cell.width(), (row + 1) * cell.height()), cell}, 4).toRect();
        const QColor& fill = look.testStateColors[int(state)];
        ui::drawFace(painter, face, fill, QPen(look.controlLook.border, look.penWidth), look.cornerRadius);
        ui::drawLabel(painter, face.adjusted(36, 0, -36, 0), name, look.font22px, ui::textColorOn(fill));
        // Relies on the order of State: NotRun and Running come before Passed and get no mark.
        if (state < State::Passed) continue;
        // The mark covers 7 to 33 pixels from the right edge, inside the 36 that the name leaves
        // free.
        const QRectF mark = ui::squareAt({face.right() - 20, face.center().y()}, 26);
        ui::drawFace(painter, mark, look.backgroundColor, Qt::NoPen, mark.width() / 2);
        ui::drawIcon(painter, mark, state == State::Passed ? ":/images/icons/ok.png" : ":/images/icons/cancel.png");
    }
    ui::drawLabel(painter, ui::inset({0, height() - cell.height(), width(), cell.height()}, look.padding), statusText_,
                  look.font14px, look.valueColor);
}
