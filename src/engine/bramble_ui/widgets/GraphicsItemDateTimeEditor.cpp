/*
 * Edits a date, a clock and a set of weekdays on stacked pages of equal height; currentPage_
 * counts the enabled pages from the top. An encoder tick goes through encoderTick to stepDate or
 * stepTime, which clamp the field and store it, while a tap on a spinner stores nothing and only
 * emits encoderEvent. frameRate_ decides whether clock_ is a timecode, and with it what the fourth
 * encoder does. Touch and drawing take their places from the same helpers, pageRect, activeFields
 * and spinnerRect.
 */
#include "bramble_ui/widgets/GraphicsItemDateTimeEditor.h"

#include <QGraphicsSceneEvent>
#include <QLocale>

#include "bramble_ui/widgets/EditableProperty.h"
#include "bramble_ui/widgets/Painting.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/ConsoleControls.h"
#include "core/EngineState.h"

namespace {
// The values are encoder numbers and also indices into clock_, so their order is fixed.
enum ClockField { Hour, Minute, Second, Frame };
enum DateEncoder { Month = 1, Day, Year };
constexpr int firstYear = 1970, lastYear = 4000;
constexpr qreal spinnerSide = 40;
constexpr qreal spinnerDistance = 80;
constexpr qreal weekdayLineHeight = 30;

/// The usual one would glare on so large a face, and end across the digits: this one fades out on all sides.
QBrush softGloss() {
    QRadialGradient shine(0.5, 0, 0.5);
    shine.setCoordinateMode(QGradient::ObjectBoundingMode);
    shine.setColorAt(0, QColor(255, 255, 255, 60));
    shine.setColorAt(1, Qt::transparent);
    return shine;
}

// The middle of the encoder's third: at a width of 600, encoders 1 to 3 give 100, 300 and 500.
qreal dateFieldX(int encoder, qreal width) { return width * (2 * encoder - 1) / 6; }
}  // namespace

GraphicsItemDateTimeEditor::GraphicsItemDateTimeEditor(const QRectF& rect, QGraphicsItem* parent)
    : GraphicsItemRoundedRect(rect, parent) {
    setRadius(theme().cornerRadius);
}

QTime GraphicsItemDateTimeEditor::time() const {
    // QTime takes no more than 999 ms, hence the cap. At 25 frames a second a frame lasts 40 ms,
    // so frame 24 becomes 960, which setTimecode turns back into 24.
    const int milliseconds = hasFrames() ? std::min(clock_[Frame] * frameMs(), 999) : 0;
    return {clock_[Hour], clock_[Minute], clock_[Second], milliseconds};
}

void GraphicsItemDateTimeEditor::setDate(QDate date) {
    // An invalid date leaves the old one in place, whereas setTimecode turns an invalid time into
    // midnight.
    if (date.isValid()) change(date_, date);
}

void GraphicsItemDateTimeEditor::setTime(QTime time) { setTimecode(time, 0); }

void GraphicsItemDateTimeEditor::setDateTime(const QDateTime& dateTime) {
    setDate(dateTime.date());
    setTime(dateTime.time());
}

void GraphicsItemDateTimeEditor::setTimecode(QTime time, double framesPerSecond) {
    if (!time.isValid()) time = QTime(0, 0);
    // The rate has to be stored first, for hasFrames and frameMs read it in the next line. At 25
    // frames a second, 500 ms then become frame 12.
    change(frameRate_, framesPerSecond);
    change(clock_, {time.hour(), time.minute(), time.second(), hasFrames() ? time.msec() / frameMs() : 0});
}

void GraphicsItemDateTimeEditor::setTwelveHourMode(bool twelveHour) { change(twelveHour_, twelveHour); }

QString GraphicsItemDateTimeEditor::timeText() const {
    if (hasFrames()) return time().toString("hh:mm:ss") + QString::asprintf(".%02d", clock_[Frame]);
    return time().toString(twelveHour_ ? "hh:mm:ss a" : "hh:mm:ss");
}

std::vector<GraphicsItemDateTimeEditor::Page> GraphicsItemDateTimeEditor::pages() const {
    std::vector<Page> shown;
    if (dateEnabled_) shown.push_back(Page::Date);
    if (timeEnabled_) shown.push_back(Page::Time);
    if (daysEnabled_) shown.push_back(Page::Weekdays);
    return shown;
}

std::optional<GraphicsItemDateTimeEditor::Page> GraphicsItemDateTimeEditor::activePage() const {
    const std::vector<Page> shown = pages();
    return shown.empty() ? std::nullopt : std::optional(shown[currentPage_]);
}

QRectF GraphicsItemDateTimeEditor::pageRect(int index) const {
    // Needs at least one enabled page, as it divides by their number. The height is cut to whole
    // pixels: 400 over three pages gives 133 each and leaves one over at the bottom.
    const int pageHeight = int(height() / qreal(pages().size()));
    return QRectF(0, index * pageHeight, width(), pageHeight);
}

void GraphicsItemDateTimeEditor::enablePage(bool& flag, bool enabled) {
    if (!change(flag, enabled)) return;
    // With fewer pages the index may lie past the end, and activePage uses it unchecked.
    if (currentPage_ >= std::ssize(pages())) currentPage_ = 0;
}

std::vector<GraphicsItemDateTimeEditor::Field> GraphicsItemDateTimeEditor::activeFields() const {
    std::vector<Field> fields;
    if (activePage() == Page::Date) {
        for (const int encoder : {Month, Day, Year}) fields.push_back({encoder, dateFieldX(encoder, width())});
    } else if (activePage() == Page::Time) {
        const int count = hasFrames() || twelveHour_ ? 4 : 3;
        const qreal textWidth = std::min(ui::textWidth(timeText(), theme().font100px), width());
        for (int encoder = 0; encoder < count; ++encoder) {
            // Splits the centred text into equal parts and takes the middle of each: 400 of text
            // in a width of 600 puts four fields at 150, 250, 350 and 450.
            fields.push_back({encoder, (width() - textWidth) / 2 + textWidth * (encoder + 0.5) / count});
        }
    }
    return fields;
}

int GraphicsItemDateTimeEditor::usedEncoderMask() const {
    int mask = 0;
    // The date page gives 14, as encoder 0 is idle there; a 24-hour clock gives 7, and the
    // weekdays give 0.
    for (const Field& field : activeFields()) mask |= 1 << field.encoder;
    return mask;
}

/// `direction` 1 is the spinner above the field, -1 the one below.
QRectF GraphicsItemDateTimeEditor::spinnerRect(const Field& field, int direction) const {
    const QRectF page = pageRect(currentPage_);
    // On a low page the spinners move inwards to stay within it: a height of 133 gives 46.5 in
    // place of 80.
    const qreal distance = std::min(spinnerDistance, (page.height() - spinnerSide) / 2);
    return ui::squareAt({field.x, page.center().y() - direction * distance}, spinnerSide);
}

void GraphicsItemDateTimeEditor::encoderTick(int encoder, int ticks) {
    if (encoder < Hour || encoder > Frame || ticks == 0) return;
    if (activePage() == Page::Date) stepDate(encoder, ticks);
    if (activePage() == Page::Time) stepTime(encoder, ticks);
}

void GraphicsItemDateTimeEditor::stepDate(int encoder, int ticks) {
    const auto step = [&](int own) { return encoder == own ? ticks : 0; };
    const int year = std::clamp(date_.year() + step(Year), firstYear, lastYear);
    const int month = std::clamp(date_.month() + step(Month), 1, 12);
    // The day is fitted last, to the month and year just found: from 31 January, one tick of the
    // month gives the last day of February. No field carries into another.
    setDate({year, month, std::clamp(date_.day() + step(Day), 1, QDate(year, month, 1).daysInMonth())});
}

void GraphicsItemDateTimeEditor::stepTime(int encoder, int ticks) {
    if (encoder == Frame && !hasFrames()) {
        // Morning and afternoon swap whatever the number or direction of the ticks: 9 becomes 21,
        // and 21 becomes 9.
        if (twelveHour_) change(clock_[Hour], (clock_[Hour] + 12) % 24);
        return;
    }
    // A rate of 29.97 allows frames 0 to 29. Rate 0 would make the last bound -1, below the lower
    // one, which std::clamp forbids; the return above keeps that case out.
    const std::array highest{23, 59, 59, int(std::ceil(frameRate_)) - 1};
    change(clock_[encoder], std::clamp(clock_[encoder] + ticks, 0, highest[encoder]));
}

void GraphicsItemDateTimeEditor::buttonDown(const QVariant& key) {
    const int encoder = key.toInt() - ConsoleKey::encoderA;
    if (hasFrames() && encoder >= Hour && encoder <= Frame) change(clock_[encoder], 0);
}

void GraphicsItemDateTimeEditor::mousePressEvent(QGraphicsSceneMouseEvent* event) {
    // The order matters: pageRect divides by the number of pages, and the height tested here is a
    // divisor below.
    if (pages().empty() || pageRect(0).isEmpty()) return;
    const QPointF place = event->pos();
    // A touch on another page only chooses it, and steps or toggles nothing. The clamp catches the
    // pixels left over under the last page.
    if (change(currentPage_, std::clamp(int(place.y() / pageRect(0).height()), 0, int(pages().size()) - 1))) return;
    if (activePage() == Page::Weekdays) {
        const int column = std::clamp(int(place.x() * 7 / width()), 0, 6);
        // Flips this one day and keeps the others; paintWeekdays draws its columns in the same
        // weekdayOrder.
        return setNumber(dayMask_ ^ weekdayBit(weekdayOrder[column]));
    }
    // Also where the knobs are drawn in their place: a mouse needs them.
    for (const Field& field : activeFields()) {
        for (const int direction : {1, -1}) {
            if (spinnerRect(field, direction).contains(place)) emit encoderEvent(field.encoder, direction);
        }
    }
}

void GraphicsItemDateTimeEditor::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) {
    const UiTheme& look = theme();
    for (int index = 0; const Page kind : pages()) {
        const QRectF page = pageRect(index);
        ui::drawFace(painter, page, look.backgroundColor, Qt::NoPen, radius());
        if (kind == Page::Weekdays) paintWeekdays(painter, page);
        // The gloss marks the active page. It lies over the weekday boxes but under the date and
        // time, which are drawn after it.
        if (index++ == currentPage_) ui::drawFace(painter, page, softGloss(), Qt::NoPen, radius());
        if (kind == Page::Date) paintDate(painter, page);
        if (kind == Page::Time) ui::drawNumber(painter, page, timeText(), look.font100px, look.upLook.text);
    }
    for (const Field& field : activeFields()) {
        if (editionFlag) {
            ui::drawIcon(painter, spinnerRect(field, 1), ":/images/icons/spinner_down.png");
            ui::drawIcon(painter, spinnerRect(field, -1), ":/images/icons/spinner_up.png");
        } else {
            ui::drawKnob(painter, spinnerRect(field, 1), field.encoder);
        }
    }
}

void GraphicsItemDateTimeEditor::paintDate(QPainter* painter, const QRectF& page) const {
    const UiTheme& look = theme();
    const QLocale locale;
    const std::array<std::pair<int, QString>, 3> fields{{{Month, "MMM"}, {Day, "d"}, {Year, "yyyy"}}};
    for (const auto& [encoder, format] : fields) {
        // A third of the width, centred on the x that the spinners use, so that each number stands
        // in line with its own.
        const QRectF place(dateFieldX(encoder, width()) - width() / 6, page.top(), width() / 3,
                           page.height() - weekdayLineHeight);
        ui::drawNumber(painter, place, locale.toString(date_, format), look.font70px, look.upLook.text);
    }
    const QRectF below(0, page.center().y() + weekdayLineHeight * 2 / 3, width(), weekdayLineHeight);
    ui::drawLine(painter, below, locale.toString(date_, "(dddd)"), look.font22px, look.captionColor);
}

void GraphicsItemDateTimeEditor::paintWeekdays(QPainter* painter, const QRectF& page) const {
    const UiTheme& look = theme();
    QRectF column(page.topLeft(), QSizeF(page.width() / 7, page.height()));
    for (const int day : weekdayOrder) {
        const bool on = dayMask_ & weekdayBit(day);
        const QRectF face = ui::inset(column, 1).toRect();
        ui::drawFace(painter, face, on ? look.downLook.middle : look.backgroundColor,
                     QPen(on ? look.downLook.border : look.scaleColor, look.penWidth), radius());
        // dayName counts from 1 for Monday to 7 for Sunday, so weekdayOrder has to hold these
        // numbers.
        ui::drawNumber(painter, ui::inset(face, look.gap), QLocale().dayName(day), look.font18px, look.upLook.text);
        ui::drawIcon(painter, ui::squareAt(face.center() - QPointF(0, 30), 20),
                     on ? ":/images/icons/check_include.png" : ":/images/icons/check_exclude.png");
        column.translate(column.width(), 0);
    }
}
