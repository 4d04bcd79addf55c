/*
 * Converts between times in ms and timecode text, and between frame rates and their names. Parsing
 * takes the text from the front piece by piece and ignores what is left over.
 */
#include "triggers/timecode/TimecodeText.h"

#include <algorithm>
#include <array>

#include "core/NumberText.h"

namespace {
// In the order of FrameRate, whose values serve as the index in both directions.
constexpr std::array rateNames = {"24", "25", "30dr", "30"};

bool Take(QStringView& text, char16_t character) {
    if (!text.startsWith(character)) return false;
    text = text.sliced(1);
    return true;
}

// Gives 0 where no digit stands. A double, since a long row of digits would overflow an int.
double TakeDigits(QStringView& text) {
    double number = 0;
    for (; !text.isEmpty() && text.front() >= u'0' && text.front() <= u'9'; text = text.sliced(1)) {
        number = number * 10 + text.front().digitValue();
    }
    return number;
}
}  // namespace

QString timecodeFormat(int ms, FrameRate rate, bool withFrames, bool withRate) {
    const int seconds = ms / 1000;
    QString text = QString::asprintf("%d:%02d:%02d", seconds / 3600, seconds / 60 % 60, seconds % 60);
    if (withFrames) text += QString::asprintf(".%02d", ms % 1000 / FrameLength(rate));
    const auto code = static_cast<std::size_t>(rate);
    if (withRate && code < rateNames.size()) text += QString(" ") + rateNames[code];
    return text;
}

int timecodeParse(QStringView text, FrameRate rate) {
    double seconds = TakeDigits(text);
    // Each colon moves what was read up by 60: "1:02:03" goes 1, 62, 3723.
    for (int field = 2; field <= 3 && Take(text, u':'); ++field) seconds = seconds * 60 + TakeDigits(text);
    const double frames = Take(text, u'.') ? TakeDigits(text) : 0;
    const int perSecond = FramesPerSecond(rate);
    // Frame 6 at 25 adds 240 ms; a frame number that the rate doesn't have adds nothing.
    return Saturate(seconds * 1000 + (frames < perSecond ? static_cast<int>(frames) * 1000 / perSecond : 0));
}

std::optional<FrameRate> ParseFrameRate(const QString& text) {
    const auto name = std::ranges::find_if(rateNames, [&](const char* candidate) { return text == candidate; });
    if (name == rateNames.end()) return {};
    return static_cast<FrameRate>(name - rateNames.begin());
}
