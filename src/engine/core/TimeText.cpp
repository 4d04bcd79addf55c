/*
 * Turns seconds into the text of a time field and back, and masks texts with a running XOR. What
 * the formatter writes for 0 to 86400 seconds, the parser accepts.
 */
#include "core/TimeText.h"

#include <QRegularExpression>
#include <array>

namespace {
constexpr double secondsPerDay = 86400;
constexpr double notATime = -1;
}  // namespace

QString FormatSecondsAsTime(double seconds) {
    // Half a tenth is added because the casts cut off: 59.96 becomes 60.01 and shows as "1:00",
    // not "59.9".
    const double rounded = seconds + 0.05;
    const int whole = static_cast<int>(rounded);
    const int tenth = static_cast<int>(rounded * 10) % 10;
    QString text;
    if (whole >= 3600) {
        text = QString::asprintf("%d:%02d:%02d", whole / 3600, whole / 60 % 60, whole % 60);
    } else if (whole >= 60) {
        text = QString::asprintf("%d:%02d", whole / 60, whole % 60);
    } else {
        text = QString::number(whole);
    }
    return tenth > 0 ? text + "." + QString::number(tenth) : text;
}

double ParseTimeText(const QString& text) {
    if (text.isEmpty()) return notATime;
    // All three have the same four groups, hours to tenth. Empty ones count as 0, so one formula
    // serves them all.
    static const std::array patterns = {
        QRegularExpression(R"(\A()()(\d{0,7})(?:\.(\d)?)?\z)"),
        QRegularExpression(R"(\A()(\d{0,2}):(\d\d)(?:\.(\d)?)?\z)"),
        QRegularExpression(R"(\A(\d{0,2}):(\d\d):(\d\d)(?:\.(\d)?)?\z)"),
    };
    for (const QRegularExpression& pattern : patterns) {
        const QRegularExpressionMatch match = pattern.match(text);
        if (!match.hasMatch()) continue;
        const int hours = match.captured(1).toInt();
        const int minutes = match.captured(2).toInt();
        const int seconds = match.captured(3).toInt();
        const bool isPlainSeconds = &pattern == &patterns.front();
        const bool isHours = &pattern == &patterns.back();
        // Plain seconds may pass 59, so "90" is valid but "1:75" is not. Without hours, minutes
        // may too: "90:00" is 5400.
        if ((!isPlainSeconds && seconds > 59) || (isHours && minutes > 59)) return notATime;
        const double value = hours * 3600 + minutes * 60 + seconds + match.captured(4).toInt() / 10.0;
        return value > secondsPerDay ? notATime : value;
    }
    return notATime;
}

QString ScrambleText(const QString& text) {
    constexpr unsigned firstMask = 7;
    constexpr unsigned maskStep = 3;
    QByteArray bytes = text.toLatin1();
    unsigned mask = firstMask;
    for (char& byte : bytes) {
        if (byte == 0) break;
        // The mask runs 7, 10, 13, 16; the low four bits of 16 are 0, so the fourth character
        // stays as it is.
        byte = static_cast<char>(byte ^ (mask & 0x0F));
        mask += maskStep;
    }
    return QString::fromLatin1(bytes);
}
