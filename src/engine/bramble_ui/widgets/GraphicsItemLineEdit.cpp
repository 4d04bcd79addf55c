/*
 * Edits one line of text with a cursor, an anchor and a horizontal scroll. Text between anchor and
 * cursor is selected; when they are equal there is no selection. Typed keys are checked by the
 * validator before replaceText stores the result, and every change of text or cursor ends in
 * moveCursor, which restores the ranges, scrolls, repaints and emits. Painting and hit testing
 * both measure with distanceTo.
 */
#include "bramble_ui/widgets/GraphicsItemLineEdit.h"

#include <QGraphicsSceneEvent>
#include <QKeyEvent>

#include "bramble_ui/widgets/Painting.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace {
constexpr qreal sidePadding = 10;
constexpr qreal cursorWidth = 2;
constexpr qreal textShare = 0.7;  ///< of the entry's height, at most

// Of the dead keys, from Qt::Key_Dead_Grave on: the accent that a letter gets, and what comes with a space.
constexpr std::u16string_view accents =
    u"\u0300\u0301\u0302\u0303\u0304\u0306\u0307\u0308\u030A\u030B\u030C\u0327\u0328";
// Has to keep the order and length of accents, since withAccent uses one index for both.
constexpr std::u16string_view loneAccents = u"`'^~¯˘˙\"°˝ˇ¸˛";
}  // namespace

GraphicsItemLineEdit::GraphicsItemLineEdit(const QRectF& rect, QGraphicsItem* parent)
    : GraphicsItemRoundedRect(rect, parent), font_(theme().font22px) {
    setFlag(ItemIsFocusable);
    setGlossVisible(false);
    setRadius(theme().cornerRadius);
    setBrush(theme().entryColor);
}

QString GraphicsItemLineEdit::displayText() const {
    // One dot for each UTF-16 unit, so that positions in text_ also hold in the shown text.
    return echoMode_ == EchoMode::Password ? QString(text_.size(), u'•') : text_;
}

QValidator::State GraphicsItemLineEdit::judge(QString& text) const {
    // The validator may correct the text in place; where it would put the cursor is dropped.
    int position = cursor_;
    return validator_ ? validator_->validate(text, position) : QValidator::Acceptable;
}

void GraphicsItemLineEdit::setText(const QString& text) {
    QString corrected = text;
    // Stricter than insert, which also lets Intermediate text through because typing has to pass
    // through it.
    if (judge(corrected) == QValidator::Acceptable) replaceText(corrected, cursor_);
}

void GraphicsItemLineEdit::insert(const QString& text) {
    const int start = std::min(anchor_, cursor_);
    // Without a selection the replaced length is 0, which makes this a plain insertion at the
    // cursor.
    QString result = QString(text_).replace(start, selectedText().size(), text);
    if (judge(result) != QValidator::Invalid) return replaceText(result, start + int(text.size()));
    change(isKeyRefused_, true);
}

void GraphicsItemLineEdit::backspace() {
    const int end = std::max(anchor_, cursor_);
    if (end == 0) return;
    // A character outside the basic plane takes two units, and both must go: with the cursor at 4
    // behind such a pair, start is 2. The result isn't judged, so deleting is not refused.
    const int start = hasSelectedText() ? selectionStart() : end - (end > 1 && text_[end - 1].isLowSurrogate() ? 2 : 1);
    replaceText(QString(text_).remove(start, end - start), start);
}

void GraphicsItemLineEdit::setCursorPosition(int position, bool clearSelection) {
    if (position < 0 || position > text_.size()) return;
    moveCursor(position, clearSelection || !hasSelectedText() ? position : anchor_);
}

void GraphicsItemLineEdit::cursorForward(bool mark, int steps) {
    // Without mark both ends go to the new place, which drops a selection.
    moveCursor(cursor_ + steps, mark ? anchor_ : cursor_ + steps);
}

// The cursor goes to the start and the anchor to the end, so scrolling brings the start into view.
void GraphicsItemLineEdit::setSelection(int start, int length) { moveCursor(start, start + length); }

void GraphicsItemLineEdit::replaceText(const QString& text, int cursor) {
    // Stored first, because moveCursor clamps and scrolls by the new length.
    text_ = text;
    if (text.isEmpty()) isKeyRefused_ = false;
    moveCursor(cursor, cursor);
}

void GraphicsItemLineEdit::moveCursor(int cursor, int anchor) {
    // Moving or editing ends a pending accent.
    deadKey_ = 0;
    const int length = int(text_.size());
    cursor_ = std::clamp(cursor, 0, length);
    anchor_ = std::clamp(anchor, 0, length);

    const qreal room = textArea().width() - cursorWidth;
    // Brings the cursor in from the left and leaves no gap after the text; the next line brings it
    // in from the right. With room for 100 and the cursor at the end of 250, the scroll goes from
    // 0 to 150.
    scroll_ = std::min({scroll_, distanceTo(cursor_), std::max(0.0, distanceTo(length) - room)});
    scroll_ = std::max(scroll_, distanceTo(cursor_) - room);
    update();
    emit cursorPositionChanged();
}

/// What a key types after a dead one: the letter with its accent, if there is such a letter and it may be typed.
QString GraphicsItemLineEdit::withAccent(const QString& letter) {
    // The exchange uses up the dead key. Without one the difference is negative, becomes a huge
    // unsigned number and fails the range check.
    const auto accent = static_cast<std::size_t>(std::exchange(deadKey_, 0) - Qt::Key_Dead_Grave);
    if (accent >= accents.size()) return letter;
    QString composed = letter == " " ? QString(QChar(loneAccents[accent])) : letter + QChar(accents[accent]);
    composed = composed.normalized(QString::NormalizationForm_C);
    // A letter that has no accented form stays two units long after composing, and is then typed
    // plain.
    return composed.size() == letter.size() && judge(composed) != QValidator::Invalid ? composed : letter;
}

void GraphicsItemLineEdit::keyPressEvent(QKeyEvent* event) {
    const bool mark = event->modifiers() & Qt::ShiftModifier;
    event->accept();
    if (event->key() == Qt::Key_Backspace) {
        backspace();
    } else if (event->key() == Qt::Key_Left) {
        cursorBackward(mark);
    } else if (event->key() == Qt::Key_Right) {
        cursorForward(mark);
    } else if (event->key() >= Qt::Key_Dead_Grave && event->key() <= Qt::Key_Dead_Ogonek) {
        // Only stored, without moveCursor, which would clear it again.
        deadKey_ = event->key();
    } else if (!event->text().isEmpty() && event->text().front().category() != QChar::Other_Control) {
        insert(withAccent(event->text()));
    } else {
        // Return, Tab and Escape end up here, as their text is a control character, and are left
        // to others.
        event->ignore();
    }
}

QFont GraphicsItemLineEdit::fittedFont() const {
    QFont font = font_;
    // QFontInfo gives pixels even for a font set in points. At a height of 24, 22 pixels become
    // int(16.8) = 16.
    font.setPixelSize(std::max(1, std::min(QFontInfo(font_).pixelSize(), int(height() * textShare))));
    return font;
}

QRectF GraphicsItemLineEdit::textArea() const {
    // The clear icon takes a square at the right end; mousePressEvent uses the same border.
    return rect().adjusted(sidePadding, 0, clearPixmap_.isNull() ? -sidePadding : -height(), 0);
}

qreal GraphicsItemLineEdit::distanceTo(int position) const {
    return ui::textWidth(displayText().left(position), fittedFont());
}

int GraphicsItemLineEdit::positionAt(qreal x) const {
    const qreal distance = x - textArea().left() + scroll_;
    // Passes a character once x is beyond its middle: with 10 pixel characters, 14 gives position
    // 1 and 16 gives 2.
    int position = 0;
    while (position < text_.size() && (distanceTo(position) + distanceTo(position + 1)) / 2 < distance) ++position;
    return position;
}

void GraphicsItemLineEdit::mousePressEvent(QGraphicsSceneMouseEvent* event) {
    if (!clearPixmap_.isNull() && event->pos().x() > textArea().right()) {
        clear();
    } else {
        setCursorPosition(positionAt(event->pos().x()));
    }
}

void GraphicsItemLineEdit::mouseMoveEvent(QGraphicsSceneMouseEvent* event) {
    // The anchor stays where the press put it, so a drag selects.
    if (const int position = positionAt(event->pos().x()); position != cursor_) moveCursor(position, anchor_);
}

void GraphicsItemLineEdit::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) {
    paintFace(painter);
    if (isKeyRefused_ && echoMode_ == EchoMode::Password) {
        ui::drawFace(painter, ui::inset(rect(), theme().gap), Qt::NoBrush,
                     QPen(theme().highlightColor, 2 * theme().gap), radius());
    }
    const QRectF area = textArea();
    if (!text_.isEmpty()) {
        ui::drawIcon(painter, ui::squareAt({width() - height() / 2, height() / 2}, height() * 2 / 3), clearPixmap_);
    }

    const ui::PainterScope scope(painter);
    // Keeps scrolled text off the margins and the clear icon.
    painter->setClipRect(area, Qt::IntersectClip);
    const QColor ink = ui::textColorOn(brush().color());
    const auto span = [&](int from, qreal width) {
        return QRectF(std::round(area.left() - scroll_ + distanceTo(from)), theme().padding, width,
                      height() - 2 * theme().padding);
    };
    if (hasSelectedText()) {
        // The width is negative when the anchor is left of the cursor, hence normalized().
        painter->fillRect(span(cursor_, distanceTo(anchor_) - distanceTo(cursor_)).normalized(),
                          theme().entrySelectionColor);
    } else {
        painter->fillRect(span(cursor_, cursorWidth), ink);
    }
    ui::drawLine(painter, span(0, distanceTo(int(text_.size())) + 1), displayText(), fittedFont(), ink,
                 Qt::AlignLeft | Qt::AlignVCenter);
}
