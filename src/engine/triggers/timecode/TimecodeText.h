#pragma once

#include <QString>
#include <optional>

/// Frames a second, numbered as MIDI timecode does.
enum class FrameRate { Fps24, Fps25, Fps30Drop, Fps30 };

constexpr int FramesPerSecond(FrameRate rate) {
    return rate == FrameRate::Fps24 ? 24 : rate == FrameRate::Fps25 ? 25 : 30;
}
/// In whole ms: 41, 40 or 33.
constexpr int FrameLength(FrameRate rate) { return 1000 / FramesPerSecond(rate); }
constexpr int TimecodeMs(int hours, int minutes, int seconds) { return (seconds + 60 * minutes + 3600 * hours) * 1000; }

/// Timecode begins again after so many ms.
inline constexpr int timecodeDay = TimecodeMs(24, 0, 0);

/// "1:02:03", with frames "1:02:03.06", with the rate "1:02:03.06 25".
QString timecodeFormat(int ms, FrameRate rate, bool withFrames = true, bool withRate = false);
/// Reads "h:m:s", "m:s" or "s", and frames behind a dot, as far as the text makes sense; in ms.
int timecodeParse(QStringView text, FrameRate rate);
/// "24", "25", "30dr" or "30".
std::optional<FrameRate> ParseFrameRate(const QString& text);
