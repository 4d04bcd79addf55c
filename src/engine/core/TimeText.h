#pragma once

#include <QString>

// The touch screen's time fields, in seconds with tenths: "1:02:03.4".

QString FormatSecondsAsTime(double seconds);
/// -1 for a text that is no time, or one of more than a day.
double ParseTimeText(const QString& text);

/// The masking of passwords in the settings of older versions; applying it twice gives the text back.
QString ScrambleText(const QString& text);
