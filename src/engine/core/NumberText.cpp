/*
 * Converts between numbers and the text an operator types or reads, in integers of thousandths or
 * milliseconds. Parsing is lenient: it stops at or skips what it cannot use and limits large
 * values instead of reporting an error. Lists are walked by a position that the range reader moves
 * forward, so the walker sees what stands behind a range.
 */
#include "core/NumberText.h"

#include <algorithm>
#include <cstdint>
#include <limits>

#include "core/Handle.h"

namespace {
QString TwoDigits(int value) { return QString("%1").arg(value, 2, 10, QChar('0')); }

/// A number of a list, at the place of the text; stops growing where fixture numbers end.
int TakeNumber(const QString& text, qsizetype& at) {
    constexpr int top = Handle::maxFixtureNumber;
    int value = 0;
    while (at < text.size() && text[at] >= '0' && text[at] <= '9' && value < top) {
        value = value * 10 + (text[at++].unicode() - '0');
    }
    // The last digit can carry the value past the top. Digits after that stay unread, which ends a
    // list there.
    return std::min(value, top);
}
}  // namespace

int Saturate(double value) {
    // The negated comparison also catches NaN, the one value unequal to itself. Both limits are
    // dealt with before the cast, which is undefined for a double outside the range of int.
    if (!(value > std::numeric_limits<int>::min())) return value == value ? std::numeric_limits<int>::min() : 0;
    return value < std::numeric_limits<int>::max() ? static_cast<int>(value) : std::numeric_limits<int>::max();
}

int LeadingInteger(const QString& text) {
    return Saturate(static_cast<double>(std::strtoll(text.toLatin1().constData(), nullptr, 10)));
}

int InterpolateLevel(int a, int b, int fraction) {
    const double f = fraction / 1000.0 / 100.0;
    // With a = 100000, b = 0 and fraction = 25000, f is 0.25 and the result 25000.
    return Saturate((b / 1000.0 * (1 - f) + f * (a / 1000.0)) * 1000);
}

QString FormatFractionThousandths(int fraction) {
    if (fraction == 0) return {};
    // Padding keeps the place value: 50 becomes "050", then ".05".
    QString digits = QString("%1").arg(fraction, 3, 10, QChar('0'));
    while (digits.endsWith('0')) digits.chop(1);
    return "." + digits;
}

QString FormatThousandths(int value) {
    return QString::number(value / 1000) + FormatFractionThousandths(std::abs(value % 1000));
}

QString FormatRecordNumber(int value) { return QString::number(value / 1000) + "." + TwoDigits(value % 1000); }

int ParseThousandths(const QString& text) {
    std::int64_t whole = 0;
    qsizetype at = 0;
    for (; at < text.size() && text[at] != '.'; ++at) {
        if (text[at] < '0' || text[at] > '9') continue;
        // Limited after each digit, so that a long row of digits cannot overflow the 64 bits.
        whole = std::min<std::int64_t>(whole * 10 + (text[at].unicode() - '0'), std::numeric_limits<int>::max());
    }
    int fraction = 0;
    // The first ++at steps over the point. The scale runs 100, 10, 1, so a fourth decimal is
    // ignored: "1.2345" gives 1234.
    for (int scale = 100; scale > 0 && ++at < text.size() && text[at] >= '0' && text[at] <= '9'; scale /= 10) {
        fraction += scale * (text[at].unicode() - '0');
    }
    return static_cast<int>(std::min<std::int64_t>(whole * 1000 + fraction, std::numeric_limits<int>::max()));
}

QString FormatMilliseconds(int ms, bool emptyWhenZero) {
    if (ms == 0) return emptyWhenZero ? QString() : "0";
    const int fields[] = {ms / 86400000, ms / 3600000 % 24, ms / 60000 % 60, ms / 1000 % 60};
    // The search stops before the seconds, which are shown even when 0: 500 ms is "0.5", and 61000
    // ms is "1:01".
    const int* field = std::find_if(std::begin(fields), std::end(fields) - 1, [](int value) { return value > 0; });
    QString text = QString::number(*field);
    while (++field != std::end(fields)) text += ":" + TwoDigits(*field);
    return text + FormatFractionThousandths(std::abs(ms % 1000));
}

QString FormatMillisecondsAsFrames(int ms, bool emptyWhenZero) {
    if (ms == 0) return emptyWhenZero ? QString() : "0";
    // Hours are shown even when 0: 500 ms lies in frame 501 / 33 = 15 and gives "0:00:00.15".
    return QString::number(ms / 3600000 % 24) + ":" + TwoDigits(ms / 60000 % 60) + ":" + TwoDigits(ms / 1000 % 60) +
           "." + TwoDigits(FrameAt(ms));
}

std::optional<NumberRange> TakeNumberRange(const QString& text, qsizetype& at) {
    if (at >= text.size() || text[at] < '0' || text[at] > '9') return {};
    NumberRange range;
    range.first = range.last = TakeNumber(text, at);
    if (at < text.size() && text[at] == '/') range.last = TakeNumber(text, ++at);
    return range;
}

void ForEachNumberInList(const QString& list, const std::function<bool(int)>& callback) {
    // A "/" still being typed at the end would otherwise make "5/" count from 5 down to 0.
    const QString text = list.endsWith('/') ? list.chopped(1) : list;  // no range
    qsizetype at = 0;
    while (at < text.size()) {
        if (text[at] == '+') {
            ++at;
        } else if (at > 0) {
            // Behind a range only "+" leads on; anything else ends the list, after the numbers
            // before it were called back.
            return;
        }
        const std::optional<NumberRange> range = TakeNumberRange(text, at);
        if (!range) return;
        const int step = range->first <= range->last ? 1 : -1;
        // Ends one step past the last number, so both ends are included: "5/3" gives 5, 4, 3.
        for (int number = range->first; number != range->last + step; number += step) {
            if (!callback(number)) return;
        }
    }
}

int CountDelimitedFields(const QString& text, QChar separator) {
    if (text.isEmpty()) return 0;
    // A separator at the end opens no further field: "a;b" and "a;b;" both count 2.
    return static_cast<int>(text.count(separator)) + (text.endsWith(separator) ? 0 : 1);
}

QString GetDelimitedField(const QString& text, QChar separator, int index) {
    // An index below 1 gives the first field, one past the end an empty text.
    return text.section(separator, std::max(index, 1) - 1, std::max(index, 1) - 1);
}
