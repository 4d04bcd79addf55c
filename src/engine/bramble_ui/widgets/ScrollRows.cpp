/*
 * Scrolls, pages, edits and rearranges a column of equally high rows that lie on one sliding item;
 * scrolling moves that item, not the rows. A row turns a finger's press, moves and release into
 * one gesture and calls the list to scroll, to float and drop a row, or to delete. Each change of
 * offset goes through setOffset, whether it comes at once or from the glide animation, so the page
 * buttons follow it. Rows keep their index for life: a move or a deletion is only reported by
 * signal, and whoever owns the data fills the rows again.
 */
#include "bramble_ui/widgets/ScrollRows.h"

#include <QApplication>
#include <QGraphicsSceneEvent>

#include "bramble_ui/widgets/GraphicsButton.h"
#include "bramble_ui/widgets/Painting.h"
#include "bramble_ui/widgets/Resources.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace {
// Also the sideways distance a finger must cover before a row is dragged out of the list.
constexpr qreal handleZone = 40;  ///< the badge's at the left, the grip's at the right
constexpr qreal deleteZone = 50;
constexpr int handlesMs = 250;
constexpr int multiClickMs = 500;

constexpr qreal stripWidth = 60;
constexpr QSize stripIconSize(48, 48);
constexpr qreal pageStep = 60;
constexpr int pageRepeatMs = 200;
// Longer than pageRepeatMs, so a held page button sets its next target while the last glide still
// runs.
constexpr int glideMs = 500;
constexpr int edgeScrollMs = 50;
constexpr qreal edgeScrollStep = 15;
constexpr qreal markerHeight = 3;
// Above the rows, which lie at 0; the row being moved covers the marker.
constexpr qreal markerZ = 999, floatingZ = 1000;

/// What the rows lie on. Like theirs, its touches are decided at their end.
class Ground : public GraphicsItemRect {
  public:
    using GraphicsItemRect::GraphicsItemRect;

  protected:
    // Doing nothing leaves the press accepted, and Qt sends the release only to the item that
    // accepted the press.
    void mousePressEvent(QGraphicsSceneMouseEvent*) override {}
    void mouseReleaseEvent(QGraphicsSceneMouseEvent* event) override {
        if (isTap(event)) emit buttonPress(id());
    }
};
}  // namespace

ScrollRow::ScrollRow(ScrollRows& list) : GraphicsItemRoundedRect({}), list_(list) {
    setAcceptDrops(true);
    setGlossVisible(false);
    setRadius(theme().listRowRadius);
}

// The handles glide only where they can be seen; a hidden or scrolled-off row switches at once.
void ScrollRow::setEditMode(bool on) {
    if (on == edit_.isOn()) return;
    hideDelete();
    const bool inSight = isVisible() && list_.rect().intersects(mapRectToItem(&list_, rect()));
    edit_.glideTo(on, inSight ? handlesMs : 0);
}

// Only the grip and the plain face begin a gesture. After a press on the badge or on "Delete" it
// stays None, so the moves and the release that follow do nothing.
void ScrollRow::mousePressEvent(QGraphicsSceneMouseEvent* event) {
    const qreal fromRight = width() - event->pos().x();
    finger_ = list_.mapFromScene(event->scenePos());
    if (isEditMode() && event->pos().x() < handleZone) {
        delete_.glideTo(!delete_.isOn(), handlesMs);
    } else if (isEditMode() && fromRight < handleZone) {
        gesture_ = Gesture::Move;
        list_.floatRow(*this, finger_.y());
    } else if (isDeleteShown() && fromRight < handleZone + deleteZone) {
        list_.deleteMarkedRows();
    } else {
        gesture_ = Gesture::Touch;
    }
}

void ScrollRow::touched(QPointF) {
    const bool follows = !isEditMode() && sinceLastClick_.isValid() && sinceLastClick_.elapsed() < multiClickMs;
    // Runs 1, 2, 3, 1 and so on, with the time measured from the previous touch. A double click
    // has therefore already sent buttonPress, and a triple click both others.
    clickCount_ = follows ? clickCount_ % 3 + 1 : 1;
    sinceLastClick_.start();
    if (clickCount_ == 1) {
        emit buttonPress(id());
    } else if (clickCount_ == 2) {
        emit doubleClick(id());
    } else {
        emit tripleClick(id());
    }
}

void ScrollRow::mouseMoveEvent(QGraphicsSceneMouseEvent* event) {
    const QPointF finger = list_.mapFromScene(event->scenePos());
    const QPointF way = finger - finger_;
    if (gesture_ == Gesture::Move) return list_.floatRow(*this, finger.y());
    if (gesture_ == Gesture::Touch && way.manhattanLength() > QApplication::startDragDistance()) {
        // A touch, a swipe and a touch are no double click.
        sinceLastClick_.invalidate();
        const QString text = dragOutText();
        const bool isSideways = std::abs(way.x()) > std::abs(way.y());
        // A hasty finger often begins its way up or down a little sideways.
        if (!text.isEmpty() && isSideways && std::abs(way.x()) < handleZone) return;
        gesture_ = Gesture::Swipe;
        if (!text.isEmpty() && isSideways) return startDrag(event, text);
    }
    if (gesture_ != Gesture::Swipe) return;
    // Each step counts from the last one. The first includes the whole way since the press, so the
    // rows catch up with the finger.
    finger_ = finger;
    list_.scrollBy(-way.y());
}

void ScrollRow::mouseReleaseEvent(QGraphicsSceneMouseEvent* event) {
    // Cleared before dropRow, whose itemMoved may lead to setItemCount and from there to
    // touchEnded on this very row. With the gesture still Move, that would drop a second time,
    // when no row is floating any more.
    const Gesture gesture = std::exchange(gesture_, Gesture::None);
    if (gesture == Gesture::Move) list_.dropRow(true);
    if (gesture == Gesture::Touch) touched(event->pos());
}

void ScrollRow::touchEnded() {
    // A move that is broken off puts the row back and reports nothing.
    if (std::exchange(gesture_, Gesture::None) == Gesture::Move) list_.dropRow(false);
}

void ScrollRow::wheelEvent(QGraphicsSceneWheelEvent* event) { list_.wheelEvent(event); }

void ScrollRow::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) {
    paintFace(painter);
    const qreal handles = handleZone * edit_.value();
    const qreal padding = theme().padding;
    // The contents give way as the handles slide in: fully open, 40 pixels at the left and 90 at
    // the right, the latter with the "Delete" button uncovered. Padding counts only while it is
    // the larger.
    paintContents(painter, rect().adjusted(std::max(padding, handles), 0,
                                           -std::max(padding, handles + deleteZone * delete_.value()), 0));
    if (handles == 0) return;

    const ui::PainterScope scope(painter);
    painter->setOpacity(painter->opacity() * edit_.value());
    const qreal middle = std::round(height() / 2);
    const qreal buttonHeight = std::min(30.0, height() - 4);
    ui::drawDeleteBadge(painter, {handleZone / 2, middle}, delete_.value());
    ui::drawDeleteButton(
        painter, {width() - handleZone - deleteZone + 2, middle - buttonHeight / 2, deleteZone - 2, buttonHeight},
        delete_.value());
    // Three bars, 2 pixels high and 6 apart, centred in the 40 pixels of the grip.
    for (const int line : {-1, 0, 1}) {
        painter->fillRect(QRectF(width() - handleZone + 10, middle - 1 + 6 * line, 20, 2), theme().captionColor);
    }
}

ScrollRows::ScrollRows(const QRectF& rect, QGraphicsItem* parent, bool showButtons, bool scrollLocked)
    : GraphicsItemRect(rect, parent),
      sliding_(new Ground({}, this)),
      insertMarker_(new GraphicsItemRect({}, sliding_)),
      pageUp_(new GraphicsButton({}, this, {}, -1, "scroll+")),
      pageDown_(new GraphicsButton({}, this, {}, 1, "scroll-")),
      lock_(new GraphicsButton({}, this, {}, "LOCK")),
      showButtons_(showButtons) {
    setFlag(ItemClipsChildrenToShape);
    sliding_->setAcceptDrops(true);
    connect(sliding_, &GraphicsItemRect::buttonPress, this, &ScrollRows::playlistClicked);
    connect(sliding_, &GraphicsItemRect::dropReceived, this, &ScrollRows::dropReceived);
    connect(sliding_, &GraphicsItemRect::mouseWheel, this,
            [this](const QVariant&, int ticks) { scrollBy(-ticks * wheelNotch); });
    insertMarker_->setColor(theme().highlightColor);
    insertMarker_->setZValue(markerZ);
    // Otherwise the marker would catch touches meant for the row beneath it.
    insertMarker_->setAcceptedMouseButtons(Qt::NoButton);
    insertMarker_->hide();

    for (GraphicsButton* button : {pageUp_, pageDown_}) {
        connect(button, &GraphicsButton::buttonDown, this, [this](const QVariant& direction) {
            pageDirection_ = direction.toInt();
            pageTimer_.start(pageRepeatMs);
            page();
        });
        connect(button, &GraphicsButton::buttonUp, &pageTimer_, &QTimer::stop);
    }
    lock_->setMode(GraphicsButton::Mode::Toggle);
    lock_->setPixmap(ui::icon(":/images/icons/scrolllock_inactive.png", stripIconSize));
    lock_->setPixmapDown(ui::icon(":/images/icons/scrolllock_active.png", stripIconSize));
    // Set before the connection below, so the initial state sets off no scrolling.
    lock_->setDown(scrollLocked, true);
    connect(lock_, &GraphicsButton::buttonDown, this, &ScrollRows::scrollToLockedRow);
    for (GraphicsButton* button : {pageUp_, pageDown_, lock_}) button->setVisible(showButtons);

    glide_.setDuration(glideMs);
    glide_.setEasingCurve(QEasingCurve::OutBack);
    connect(&glide_, &QVariantAnimation::valueChanged, this, [this](const QVariant& offset) {
        // The animation can also report a value while it stands still, as when glideTo replaces
        // its key values; that must not move the rows.
        if (glide_.state() == QAbstractAnimation::Running) setOffset(offset.toReal());
    });
    connect(&pageTimer_, &QTimer::timeout, this, &ScrollRows::page);
    connect(&edgeTimer_, &QTimer::timeout, this, [this] {
        scrollBy(fingerY_ < height() / 2 ? -edgeScrollStep : edgeScrollStep);
        // The finger may be at rest while the rows scroll, so no move event would bring the
        // floating row along.
        followFinger();
    });
    // No row may be made from here, as makeRow has no body until the derived class is constructed;
    // rows wait for setItemCount.
    ScrollRows::resized();
}

void ScrollRows::resized() {
    // Three squares always fit one above the other. At a height of 150 the side is 50, with 5
    // pixels free on either side of the strip, and the tops are at 0, 50 and 100.
    const qreal side = std::min(stripWidth, height() / 3);
    const QRectF top(width() - (stripWidth + side) / 2, 0, side, side);
    pageUp_->setRect(top);
    lock_->setRect(top.translated(0, (height() - side) / 2));
    pageDown_->setRect(top.translated(0, height() - side));
    placeRows();
}

void ScrollRows::placeRows() {
    const qreal rowWidth = width() - (showButtons_ ? stripWidth + theme().gap : 0);
    // One list height more than the rows need, so that the ground still fills the view, and takes
    // touches and drops, when the last row has been paged up to the top.
    sliding_->setSize({rowWidth, height() + pitch_ * count_});
    insertMarker_->setSize({rowWidth, markerHeight});
    for (ScrollRow* row : rows_) {
        row->setRect(QRectF(0, pitch_ * row->index(), rowWidth, pitch_ - theme().gap));
        row->setVisible(row->index() < count_);
    }
    updatePageButtons();
}

void ScrollRows::addRow() {
    // The row's parent item takes over ownership; rows_ only points to it.
    ScrollRow* row = rows_.emplace_back(makeRow().release());
    row->setParentItem(sliding_);
    // The connections below capture this index, so a row must never change its place in rows_.
    const int index = int(rows_.size()) - 1;
    row->setId(index);
    row->hide();
    row->setEditMode(editMode_);
    connect(row, &ScrollRow::buttonPress, this, [this, index] {
        rowClicked(index);
        emit itemSelected(index);
    });
    connect(row, &ScrollRow::doubleClick, this, [this, index] { emit itemDoubleClicked(index); });
    connect(row, &ScrollRow::tripleClick, this, [this, index] { emit itemTripleClicked(index); });
    connect(row, &ScrollRow::dropReceived, this,
            [this, index](const QMimeData* data) { emit itemDropReceived(index, data); });
}

void ScrollRows::setItemCount(int count) {
    count = std::max(count, 0);
    // With the same count, "Delete" marks, a gesture and the offset all stay as they are.
    if (count == count_) return;
    while (std::ssize(rows_) < count) addRow();
    // The rows now stand for other things: none of those was marked for deleting, or meant by a finger.
    for (ScrollRow* row : rows_) {
        row->hideDelete();
        row->touchEnded();
    }
    count_ = count;
    placeRows();
    // Nothing would be left in view. With a pitch of 50 and an offset of 300, shrinking to 5 rows
    // (300 >= 250) glides back to the last one, while 7 rows (300 < 350) leave the offset alone.
    // This replaces the locked row even with the lock off.
    if (offset_ > 0 && offset_ >= pitch_ * count) {
        lockedRow_ = std::max(count - 1, 0);
        scrollToLockedRow();
    }
}

void ScrollRows::setRowHeight(int pitch) {
    // landingRow divides by the pitch, so it must not be 0.
    pitch_ = std::max(pitch, 1);
    placeRows();
}

void ScrollRows::setEditMode(bool on) {
    editMode_ = on;
    for (ScrollRow* row : rows_) row->setEditMode(on);
    // The exchange comes first so that the flag is cleared even with the lock off.
    if (!on && std::exchange(hasMoved_, false) && isScrollLocked()) scrollToLockedRow();
}

void ScrollRows::deleteMarkedRows() {
    QList<int> marked;
    for (int index = 0; index < count_; ++index) {
        if (rows_[index]->isDeleteShown()) marked << index;
        rows_[index]->hideDelete();
    }
    // Sent after the loop, since a receiver may change the number of rows.
    emit itemsDeleted(marked);
}

// --- Scrolling ---

void ScrollRows::setOffset(qreal offset) {
    offset_ = offset;
    sliding_->setY(-std::round(offset));
    updatePageButtons();
}

void ScrollRows::scrollTo(qreal offset) {
    // A glide still running would overwrite the new offset with its next value.
    glide_.stop();
    setOffset(offset);
}

void ScrollRows::glideTo(qreal offset) {
    // Being there already still has to stop a glide that leads elsewhere.
    if (!isVisible() || offset == offset_) return scrollTo(offset);
    glide_.stop();
    glide_.setKeyValues({{0, offset_}, {1, offset}});
    glide_.start();
}

void ScrollRows::scrollBy(qreal distance) {
    if (distance == 0 || (distance > 0 && !canScrollDown())) return;
    const qreal contents = pitch_ * count_;
    // With 20 rows of 50 in a height of 400 the limit is 1000 - 200 = 800, where the last row ends
    // at the middle. Contents lower than the list do not scroll down at all.
    scrollTo(std::clamp(offset_ + distance, 0.0, contents < height() ? 0 : contents - height() / 2));
}

void ScrollRows::scrollToBottom() { scrollTo(std::max(0.0, pitch_ * count_ - height())); }

bool ScrollRows::canScrollDown() const { return offset_ < pitch_ * (count_ - 1); }

bool ScrollRows::isScrollLocked() const { return lock_->isDown(); }

void ScrollRows::setLockedRow(int row, bool isWantedAnew) {
    // The row is stored even with the lock off, so switching the lock on later finds the latest
    // one.
    if ((std::exchange(lockedRow_, row) == row && !isWantedAnew) || !isScrollLocked()) return;
    // Nobody wants to edit a list that runs away.
    editMode_ ? void(hasMoved_ = true) : scrollToLockedRow();
}

void ScrollRows::scrollToLockedRow() { glideToRow(lockedRow_); }

void ScrollRows::glideToRow(int row) {
    const qreal top = pitch_ * std::min(row, count_ - 1);
    // Centres the row: with a pitch of 50 and a height of 400, row 10 has its top at 500 and the
    // offset becomes 325, which shows it from 175 to 225. Rows that begin in the upper half of the
    // list, and an empty list, give 0.
    glideTo(top > height() / 2 ? top - height() / 2 + pitch_ / 2 : 0);
}

void ScrollRows::showEditedRow(int row) {
    const qreal top = pitch_ * row - offset_;
    if (top >= 0 && top + pitch_ <= height()) return;
    glideToRow(row);
    hasMoved_ = true;
}

void ScrollRows::page() {
    if (jumpsToEnds()) return pageDirection_ < 0 ? scrollToTop() : scrollToBottom();
    // A held button adds to the glide that is under way.
    const qreal from = glide_.state() == QAbstractAnimation::Running ? glide_.endValue().toReal() : offset_;
    // Unlike scrollBy, paging goes on until the last row is at the top. Two steps from 0 aim at 60
    // and then 120, however far the first glide has come.
    glideTo(std::clamp<qreal>(from + pageDirection_ * pageStep, 0, pitch_ * std::max(count_ - 1, 0)));
}

void ScrollRows::updatePageButtons() {
    const auto show = [](GraphicsButton* button, bool usable, const char* icon) {
        button->setMode(usable ? GraphicsButton::Mode::Momentary : GraphicsButton::Mode::Passive);
        button->setOpacity(usable ? 1 : 0.1);
        button->setPixmap(ui::icon(icon, stripIconSize));
    };
    const bool jumps = jumpsToEnds();
    show(pageUp_, count_ > 0 && offset_ > 0, jumps ? ":/images/icons/step_top.png" : ":/images/icons/arrow_up.png");
    show(pageDown_, canScrollDown(), jumps ? ":/images/icons/step_bottom.png" : ":/images/icons/arrow_down.png");
}

void ScrollRows::wheelEvent(QGraphicsSceneWheelEvent* event) {
    if (event->orientation() == Qt::Vertical) scrollBy(-event->delta());
}

// --- Moving a row ---

void ScrollRows::showInsertMarker(int row) {
    insertMarker_->setVisible(row >= 0);
    // Ends where the row begins: 197 to 200 for row 4 at a pitch of 50. Row 0 would give -3 and is
    // held at 0.
    insertMarker_->setY(std::max(0.0, pitch_ * row - markerHeight));
}

void ScrollRows::floatRow(ScrollRow& row, qreal fingerY) {
    if (floating_ != &row) {
        floating_ = &row;
        // The finger's distance from the row's top. With an offset of 100, a finger at 70 holds
        // row 3, whose top is 150, at 20; a finger at 130 then puts the row at 210.
        grip_ = fingerY + offset_ - row.y();
        row.setOpacity(0.6);
        row.setZValue(floatingZ);
    }
    fingerY_ = fingerY;
    if (fingerY > pitch_ / 2 && fingerY < height() - pitch_ / 2) {
        edgeTimer_.stop();
    } else if (!edgeTimer_.isActive() && std::abs(fingerY + offset_ - grip_ - pitch_ * row.index()) > 1) {
        edgeTimer_.start(edgeScrollMs);
    }
    followFinger();
}

int ScrollRows::landingRow() const {
    // A finger that only rests on the grip trembles, and a row's place begins exactly at its own top.
    const bool hasLeft = std::abs(floating_->y() - pitch_ * floating_->index()) > QApplication::startDragDistance();
    // The floating row's top decides: from row 3 at a pitch of 50, a top at 210 lands on 4 and one
    // at 130 on 2, but 190 is still 3.
    return std::clamp(hasLeft ? int(floating_->y()) / pitch_ : floating_->index(), 0, std::max(count_ - 1, 0));
}

void ScrollRows::followFinger() {
    floating_->setY(std::round(fingerY_ + offset_ - grip_));
    const int to = landingRow();
    // A row moved down lands behind row `to`, so the line belongs above the one after it: from 3
    // to 4 it is drawn above row 5.
    showInsertMarker(to > floating_->index() ? to + 1 : to);
}

void ScrollRows::dropRow(bool accepted) {
    const int from = floating_->index();
    // Must be read before the row is set back to its own place below.
    const int to = landingRow();
    floating_->setOpacity(1);
    floating_->setZValue(0);
    floating_->setY(pitch_ * from);
    floating_ = nullptr;
    edgeTimer_.stop();
    showInsertMarker(-1);
    if (!accepted) return;
    // The marks belong to indexes, which are about to stand for other things.
    for (ScrollRow* row : rows_) row->hideDelete();
    // Sent even when the row lands where it came from, so `from` may equal `to`.
    emit itemMoved(from, to);
    rowLanded(to);
}
