/*
 * Shows the entries of a playlist as rows, keeps their selection and marks where a new entry is to
 * go. showPlaylist brings in the entries and compares each with the row's old one before replacing
 * it, to notice a start. A touch is tried on the row's add arrows first, and only then handed to
 * ScrollRow. The rows read the insertion place from the list's insertAbove_, so the arrows and the
 * marker agree.
 */
#include "bramble_ui/widgets/GraphicsItemPlaylist.h"

#include <QGraphicsSceneEvent>

#include "bramble_ui/widgets/EditableProperty.h"
#include "bramble_ui/widgets/Painting.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/LogFileClass.h"
#include "core/NumberText.h"

namespace {
constexpr qreal markSide = 18;
constexpr qreal numberWidth = 26;
constexpr qreal addArrowWidth = 42;
constexpr qreal twoLineHeight = 40;
constexpr qreal narrowestName = 60;  ///< the times give way before the name gets less

// These are compared with the followMode of an entry, so their order fixes the values: Wait is 0,
// AtOnce 3.
enum FollowMode { Wait, AfterFade, AfterTime, AtOnce };
enum RunState { Fading = 2, OnStage = 3, Halted = 5 };

bool isPlayed(const PlaylistRowData& entry) {
    return entry.runState == Fading || entry.runState == OnStage || entry.runState == Halted;
}

/// By Go, or anew by Shift and Go.
bool hasStarted(const PlaylistRowData& before, const PlaylistRowData& now) {
    // From not played to any played state is a start, and so is a return to Fading from OnStage or
    // Halted. The step from Fading to OnStage is only the fade's end and doesn't count.
    return isPlayed(now) && (!isPlayed(before) || (before.runState != Fading && now.runState == Fading));
}

using TextPainter = void (*)(QPainter*, const QRectF&, const QString&, const QFont&, const QColor&, Qt::Alignment);

/// White alone would not read on the yellow row.
void drawShadowed(TextPainter draw, QPainter* painter, const QRectF& rect, const QString& text, const QFont& font,
                  const QColor& color, Qt::Alignment side) {
    // The shadow goes first, or it would cover the letters.
    draw(painter, rect.translated(1, 1), text, font, theme().backgroundColor, side | Qt::AlignVCenter);
    draw(painter, rect, text, font, color, side | Qt::AlignVCenter);
}
}  // namespace

GraphicsItemPlaylistItem::GraphicsItemPlaylistItem(GraphicsItemPlaylist& playlist)
    : ScrollRow(playlist), playlist_(playlist) {
    applyLook();
}

void GraphicsItemPlaylistItem::setEntry(const PlaylistRowData& entry) {
    if (change(entry_, entry)) applyLook();
}

void GraphicsItemPlaylistItem::setSelected(bool selected) {
    if (change(selected_, selected)) applyLook();
}

void GraphicsItemPlaylistItem::applyLook() {
    setBrush(theme().playlistLook(entry_.runState).middle);
    setPen(selected_ ? theme().highlightPen() : theme().playlistPen(entry_.runState));
}

QString GraphicsItemPlaylistItem::dragText() const {
    return "PlaylistItem:" + label() + QString(":%1:%2").arg(playlist_.playlist_).arg(index());
}

QString GraphicsItemPlaylistItem::dragOutText() const {
    return playlist_.rowDragEnabled_ && !isEditMode() ? dragText() : QString();
}

bool GraphicsItemPlaylistItem::showsAddArrows() const {
    return playlist_.addArrowsVisible_ && selected_ && !isEditMode();
}

QRectF GraphicsItemPlaylistItem::addArrowRect(bool after) const {
    // The arrow for "before" stands left of the one for "after": in a row 300 wide with a gap of 4
    // they begin at 212 and 254.
    return {width() - theme().gap - (after ? 1 : 2) * addArrowWidth, 0, addArrowWidth, height()};
}

void GraphicsItemPlaylistItem::touched(QPointF place) {
    for (const bool after : {false, true}) {
        if (!showsAddArrows() || !addArrowRect(after).contains(place)) continue;
        // As a number, after is 0 or 1: in row 3 the arrows stand for the places above row 3 and
        // above row 4. A touch on the arrow whose place is already marked takes the mark back.
        if (playlist_.insertAbove_ == index() + after) return playlist_.playlistItemAddNone();
        return after ? playlist_.playlistItemAddAfter(id()) : playlist_.playlistItemAddBefore(id());
    }
    // A touch elsewhere on the row withdraws a waiting insertion before it does its usual work.
    if (playlist_.insertAbove_ >= 0) playlist_.playlistItemAddNone();
    ScrollRow::touched(place);
}

// Wait and a delay of 0 add nothing, so an entry with neither delay nor follow gives an empty
// text, and paintContents leaves the line out.
QString GraphicsItemPlaylistItem::timingText() const {
    QStringList parts;
    if (entry_.delayTime > 0) parts << tr("Delay %1").arg(durationText(entry_.delayTime));
    if (entry_.followMode == AfterFade) parts << tr("Follow");
    if (entry_.followMode == AfterTime) parts << tr("Follow %1").arg(durationText(entry_.followTime));
    if (entry_.followMode == AtOnce) parts << tr("Follow %1").arg(durationText(0));
    return parts.join("   ");
}

void GraphicsItemPlaylistItem::paintContents(QPainter* painter, QRectF area) const {
    const UiTheme& look = theme();
    const QColor ink = look.playlistLook(entry_.runState).text;
    // Both helpers cut a strip off what is left of the area and return it, so the order of the
    // calls is the layout. From an area of 0 to 200, takeLeft(18) returns 0 to 18 and leaves 18 to
    // 200.
    const auto takeLeft = [&area](qreal width) {
        area.setLeft(area.left() + width);
        return QRectF(area.left() - width, area.top(), width, area.height());
    };
    const auto takeRight = [&area](qreal width) {
        area.setRight(area.right() - width);
        return QRectF(area.right(), area.top(), width, area.height());
    };

    // The strip is taken even without a mark, so the numbers of all rows line up.
    const QRectF runMark = takeLeft(markSide);
    if (entry_.isCurrent) ui::drawIcon(painter, runMark, ":/images/icons/go_high_contrast.png");
    drawShadowed(ui::drawNumber, painter, takeLeft(numberWidth), FormatThousandths(entry_.number), look.font14px, ink,
                 Qt::AlignRight);
    takeLeft(2 * look.padding);

    const QString fade = durationText(entry_.fadeTime);
    // Short times get at least the width of "0.0 s", which keeps the icons beside them in line.
    const qreal fadeWidth = std::max(ui::textWidth(fade, look.font14px), ui::textWidth("0.0 s", look.font14px));
    if (showsAddArrows()) {
        paintAddArrows(painter);
        area.setRight(addArrowRect(false).left());
    }
    // The fade time and the icons go together: with 100 left and a fade time of 40 the name would
    // have just 60, which is not more than the limit, so all of them are left out.
    if (area.width() - fadeWidth > narrowestName) {
        takeRight(look.gap);
        drawShadowed(ui::drawNumber, painter, takeRight(fadeWidth), fade, look.font14px, ink, Qt::AlignRight);
        takeRight(look.padding);
        if (entry_.hasEffects) ui::drawIcon(painter, takeRight(markSide), ":/images/icons/effects.png");
        if (entry_.hasActions) ui::drawIcon(painter, takeRight(markSide), ":/images/icons/gear_position.png");
        takeRight(look.gap);
    }

    if (const QString timing = timingText(); !timing.isEmpty() && height() >= twoLineHeight) {
        // The name keeps the baseline of the number and the fade time.
        drawShadowed(ui::drawNumber, painter, area.adjusted(0, height() / 2 + look.padding, 0, -look.gap), timing,
                     look.font10px, ink, Qt::AlignLeft);
    }
    drawShadowed(ui::drawLine, painter, area, entry_.name, look.font14px, ink, Qt::AlignLeft);
}

void GraphicsItemPlaylistItem::paintAddArrows(QPainter* painter) const {
    for (const bool after : {false, true}) {
        // This is the same test as in touched, so the arrow that looks pressed is the one whose
        // next touch takes the mark back.
        const Look& state = playlist_.insertAbove_ == index() + after ? theme().downLook : theme().upLook;
        const QRectF face = addArrowRect(after).adjusted(1, 4, -1, -4);
        ui::drawFace(painter, face, state.middle, QPen(state.border, theme().penWidth), theme().cornerRadius);
        ui::drawIcon(painter, ui::squareAt(face.center() - QPointF(5, 0), 26),
                     after ? ":/images/icons/arrow_down.png" : ":/images/icons/arrow_up.png");
        ui::drawIcon(painter, ui::squareAt(face.center() + QPointF(10, after ? -8 : 8), 16),
                     ":/images/icons/plus_green.png");
    }
}

GraphicsItemPlaylist::GraphicsItemPlaylist(const QRectF& rect, QGraphicsItem* parent, bool showButtons)
    : ScrollRows(rect, parent, showButtons, /*scrollLocked=*/true) {}

void GraphicsItemPlaylist::setPlaylistObject(int playlist) {
    // The same playlist shown again keeps its scroll position and any uncovered "Delete"; only
    // another one starts from the top.
    if (std::exchange(playlist_, playlist) == playlist) return;
    for (int row = 0; row < itemCount(); ++row) itemAt(row)->hideDelete();
    setLockedRow(0);
    scrollToTop();
}

void GraphicsItemPlaylist::showPlaylist(int playlist, std::span<const PlaylistRowData> entries) {
    setPlaylistObject(playlist);
    // Rows that come back later must not bring an old selection along.
    for (int row = int(entries.size()); row < itemCount(); ++row) itemAt(row)->setSelected(false);
    setItemCount(int(entries.size()));
    updatePageButtons();
    for (int row = 0; row < itemCount(); ++row) {
        // This must come before setEntry, which overwrites the state it is compared with.
        const bool isWanted = hasStarted(itemAt(row)->entry(), entries[row]);
        itemAt(row)->setEntry(entries[row]);
        if (entries[row].isCurrent) setLockedRow(row, isWanted);
    }
}

// Without shift, the row is selected alone and becomes the anchor. With shift and one row
// selected, all from the anchor to this row are added; with more, this row alone is switched. A
// touch on 2 and a shift touch on 5 select 2 to 5, and a shift touch on 3 then takes 3 out. The
// anchor stays at 2 throughout.
void GraphicsItemPlaylist::selectItem(int row) {
    const int selected = selectedCount();
    if (!shiftHeld_ || selected == 0 || !itemAt(anchor_)) {
        // A row outside the list, such as -1, matches no index and so clears the selection, but
        // the old anchor is kept.
        for (int index = 0; index < itemCount(); ++index) itemAt(index)->setSelected(index == row);
        if (itemAt(row)) anchor_ = row;
    } else if (itemAt(row) && selected > 1) {
        itemAt(row)->setSelected(!itemAt(row)->isSelected());
    } else if (itemAt(row)) {
        for (int index = std::min(anchor_, row); index <= std::max(anchor_, row); ++index) {
            itemAt(index)->setSelected(true);
        }
    }
}

void GraphicsItemPlaylist::clearSelection() {
    for (const int row : selectedRows()) itemAt(row)->setSelected(false);
}

QList<int> GraphicsItemPlaylist::selectedRows() const {
    QList<int> rows;
    // With rows 1 and 4 selected, the calls start at 0, 2 and 5 and return 1, 4 and -1, which ends
    // the loop. The result is in ascending order.
    for (int row = nextSelected(0); row >= 0; row = nextSelected(row + 1)) rows << row;
    return rows;
}

int GraphicsItemPlaylist::nextSelected(int row) const {
    for (row = std::max(row, 0); row < itemCount(); ++row) {
        if (itemAt(row)->isSelected()) return row;
    }
    return -1;
}

void GraphicsItemPlaylist::rowClicked(int row) {
    selectItem(row);
    engineLog.Write(itemAt(row)->label() + " selected", LogCode::PlayCues);
}

void GraphicsItemPlaylist::setAddCueArrowsVisible(bool visible) { change(addArrowsVisible_, visible); }

void GraphicsItemPlaylist::markInsertion(int aboveRow) {
    // The marker is moved only when the place differs; -1 stands for no insertion.
    if (change(insertAbove_, aboveRow)) showInsertMarker(aboveRow);
}

void GraphicsItemPlaylist::playlistItemAddBefore(const QVariant& row) {
    // The mark is set before the signal, so a slot that calls playlistItemAddNone has the last
    // word.
    markInsertion(row.toInt());
    emit itemAddBefore(row.toInt());
}

void GraphicsItemPlaylist::playlistItemAddAfter(const QVariant& row) {
    // After row 3 is the place above row 4, but the signal still names row 3.
    markInsertion(row.toInt() + 1);
    emit itemAddAfter(row.toInt());
}

void GraphicsItemPlaylist::playlistItemAddNone() {
    markInsertion(-1);
    // This is emitted even if no place was marked.
    emit itemAddNone();
}
