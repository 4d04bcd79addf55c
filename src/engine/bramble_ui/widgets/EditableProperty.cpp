/*
 * Steps a property's value by encoder ticks, keeps numbers within their limits and writes values
 * as text. The type held in the QVariant decides both the size of a step and the form of the text,
 * and a type without a rule yields an invalid value or an empty text. encoderTick() computes the
 * next value first and stores it only if the kind can step, marking the row as edited.
 */
#include "bramble_ui/widgets/EditableProperty.h"

#include <QDateTime>
#include <QLocale>
#include <algorithm>
#include <cmath>

#include "core/NumberText.h"

namespace {
// A limit that isn't set doesn't bind. The maximum is applied last, so it wins if the two
// contradict each other.
template <class Number>
Number bounded(Number number, const EditableProperty& row) {
    if (row.minimum.isValid()) number = std::max(number, row.minimum.value<Number>());
    if (row.maximum.isValid()) number = std::min(number, row.maximum.value<Number>());
    return number;
}

/// Tenths added and taken away again must give 0, not 5.5e-17.
double withoutRoundingDust(double number) { return std::round(number * 1e9) / 1e9 + 0.0; }

bool isReal(const QVariant& value) { return value.typeId() == QMetaType::Double || value.typeId() == QMetaType::Float; }

/// Where the lowest value only stands for none, as "---" does, there is nothing between that and 0.
double withoutGap(double number, const EditableProperty& row) {
    // With a lowest value of -1 shown as "---", a fine tick down from 0 gives -0.1 and lands on
    // -1, and a fine tick up from -1 gives -0.9 and lands on 0. From 0.5, a whole step down gives
    // -0.5 and stops at 0 first.
    const double lowest = row.minimum.toDouble();
    const bool isInGap = number > lowest && number < 0 &&
                         std::ranges::any_of(row.choices, [&](const auto& choice) { return choice.first == lowest; });
    if (!isInGap) return number;
    return row.value.toDouble() == 0 ? lowest : 0;
}

/// Invalid for a kind that doesn't step.
QVariant stepped(const EditableProperty& row, int ticks, bool fine) {
    const QVariant& value = row.value;
    if (isReal(value)) {
        const double next = withoutRoundingDust(value.toDouble() + ticks * (fine ? 0.1 : 1));
        return withoutGap(bounded(next, row), row);
    }
    switch (value.typeId()) {
        case QMetaType::Int:
            // Weekdays are a bit mask, in which adding 1 would make no sense. Other integers step
            // by 1, fine or not.
            return row.displayMode == PropertyDisplayMode::Weekdays ? QVariant() : bounded(value.toInt() + ticks, row);
        case QMetaType::QTime:
            // QTime wraps round at midnight: 23:59:30 and one minute more is 00:00:30.
            if (row.smpte) return value.toTime().addMSecs(ticks * (fine ? msPerFrame : 1000));
            return value.toTime().addSecs(ticks * (fine ? 1 : 60));
        case QMetaType::QDate:
            // When the new month is shorter, Qt takes its last day: 31 January and one month gives
            // the end of February.
            return fine ? value.toDate().addMonths(ticks) : value.toDate().addDays(ticks);
        case QMetaType::QDateTime:
            return fine ? value.toDateTime().addDays(ticks) : value.toDateTime().addSecs(ticks * 60);
        default:
            return {};
    }
}

QString weekdaysText(int mask) {
    QString text;
    for (const int day : weekdayOrder) {
        if (mask & weekdayBit(day)) text += QLocale().dayName(day, QLocale::ShortFormat).left(2) + ' ';
    }
    return text;
}

QString numberText(const EditableProperty& row) {
    // A label for a special value goes before any other form, for real numbers as well as
    // integers.
    for (const auto& [value, label] : row.choices) {
        if (value == row.value) return label;
    }
    if (isReal(row.value)) {
        return row.timeFormat ? durationText(row.value.toDouble()) : QString::number(row.value.toDouble(), 'g', 6);
    }
    const int number = row.value.toInt();
    // The integer is an index into the options. One outside them is written as weekdays or as a
    // plain number.
    if (number >= 0 && number < row.options.size()) return row.options[number];
    return row.displayMode == PropertyDisplayMode::Weekdays ? weekdaysText(number) : QString::number(number);
}
}  // namespace

// True means that the tick was taken, even when the value stood at its limit already. A number
// then still counts as edited, while a time or date does so only if it changed.
bool EditableProperty::encoderTick(int turnedEncoder, int ticks, bool fine) {
    if (turnedEncoder != encoder) return false;
    const QVariant next = stepped(*this, ticks, fine);
    if (!next.isValid()) return false;
    const bool isNumber = isReal(value) || value.typeId() == QMetaType::Int;
    if (!isNumber || next != value) {
        value = next;
        edited = true;
    }
    return true;
}

void EditableProperty::clampValue() {
    if (value.typeId() == QMetaType::Int) value = bounded(value.toInt(), *this);
    if (isReal(value)) value = bounded(value.toDouble(), *this);
}

QString EditableProperty::valueText(bool twelveHourClock) const {
    // Real numbers are dealt with first because the switch has no case for them.
    if (isReal(value)) return numberText(*this);
    switch (value.typeId()) {
        case QMetaType::QString:
            // The mask has the same length for any text, so it doesn't tell how long the text is;
            // an empty one stays visibly empty.
            return displayMode == PropertyDisplayMode::Masked && !value.toString().isEmpty() ? "XXXXXXXX"
                                                                                             : value.toString();
        case QMetaType::Int:
            return numberText(*this);
        case QMetaType::QDate:
            return value.toDate().toString(Qt::ISODate);
        case QMetaType::QDateTime:
            return value.toDateTime().toString(twelveHourClock ? "ddd MMM d yyyy h:mm:ss a"
                                                               : "ddd MMM d hh:mm:ss yyyy");
        case QMetaType::QTime:
            if (smpte) return timecodeText(value.toTime());
            return value.toTime().toString(twelveHourClock ? "h:mm:ss a" : "hh:mm:ss");
        default:
            return {};
    }
}

int timecodeFrame(QTime time) {
    constexpr int lastFrame = 29;
    // Held at 29 so that the last milliseconds of a second can't show a frame 30.
    return std::min(FrameAt(time.msec()), lastFrame);
}

QString timecodeText(QTime time) { return time.toString("h:mm:ss.%1").arg(timecodeFrame(time), 2, 10, QChar('0')); }

// 45.5 gives "45.5 s", 65 gives "1:05", and 3725.5 gives one hour, two minutes and a rest of 5.5,
// so "1:02:05.5". The zero before a rest below 10 is added by hand, because the number format
// doesn't pad.
QString durationText(double seconds) {
    const int hours = int(seconds / 3600);
    const int minutes = int((seconds - 3600.0 * hours) / 60);
    const double rest = seconds - 3600.0 * hours - 60.0 * minutes;
    const QString restText = QString::number(rest, 'g', 6);
    if (hours == 0 && minutes == 0) return restText + " s";
    const QString head = hours ? QString::asprintf("%d:%02d:", hours, minutes) : QString::asprintf("%d:", minutes);
    return head + (rest < 10 ? "0" : "") + restText;
}
