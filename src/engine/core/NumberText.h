#pragma once

#include <QString>
#include <algorithm>
#include <cstdint>
#include <functional>
#include <limits>
#include <optional>
#include <vector>

// Numbers, times and number lists as the operator reads and types them. Cue numbers and other thousandths are
// integers: 1500 is "1.5".

/// The whole part; the nearest int for a number that is too large for one, and 0 for what is no number.
int Saturate(double value);
/// The whole number that a text begins with, as C reads it; 0 when there is none.
int LeadingInteger(const QString& text);

/// value x level / 100000, where 100000 is full, cut towards zero.
constexpr int ScaleByLevel(int value, int level) {
    const std::int64_t scaled = static_cast<std::int64_t>(value) * level / 100000;
    return static_cast<int>(
        std::clamp<std::int64_t>(scaled, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}
/// b at fraction 0, a at fraction 100000.
int InterpolateLevel(int a, int b, int fraction);

/// "" for 0, else "." and the digits of the thousandths without trailing zeros: 500 gives ".5".
QString FormatFractionThousandths(int fraction);
QString FormatThousandths(int value);
int ParseThousandths(const QString& text);
/// The number as messages about a damaged record give it, with at least two places: 12005 is "12.05".
QString FormatRecordNumber(int value);

/// "1:02:03.25"; leading fields that are 0 are left out.
QString FormatMilliseconds(int ms, bool emptyWhenZero = false);
/// Of a frame, where 30 make a second.
inline constexpr int msPerFrame = 33;
/// The frame in which a time lies, counted from the beginning of its second. The last few ms make one of their own, 30.
constexpr int FrameAt(int ms) { return (ms % 1000 + 1) / msPerFrame; }
/// "1:02:03.07", the last field counting frames; days are dropped.
QString FormatMillisecondsAsFrames(int ms, bool emptyWhenZero = false);

/// Numbers from one to another; downwards when the last is the smaller.
struct NumberRange {
    int first = 0;
    int last = 0;
};
/// Reads "8" or "1/5" at a place of a text and moves on behind it. Nothing when no digit stands there; a "/" with
/// nothing behind it leads down to 0.
std::optional<NumberRange> TakeNumberRange(const QString& text, qsizetype& at);

/// Calls back for every number of a list such as "1/5+8" (1 to 5, and 8) in text order, until it returns false.
void ForEachNumberInList(const QString& text, const std::function<bool(int)>& callback);

// Fields of a text that a separator cuts; the first has the index 1.
int CountDelimitedFields(const QString& text, QChar separator);
QString GetDelimitedField(const QString& text, QChar separator, int index);
