#pragma once

#include <QColor>
#include <QStringList>
#include <QVariant>

#include "bramble_ui/widgets/PanelFieldDataFormat.h"

enum class PropertyDisplayMode {
    Normal = 0,
    Time = 4,         ///< shown as any other value
    Masked = 5,       ///< a text is shown as a row of X
    NumericIcon = 6,  ///< a text row has the keypad's icon
    Weekdays = 7,     ///< an integer is a mask of days, Monday in bit 0; encoders leave it alone
};

/// The days of the week as Qt numbers them, in the order in which the screen lists them.
inline constexpr std::array weekdayOrder{7, 1, 2, 3, 4, 5, 6};
constexpr int weekdayBit(int day) { return 1 << (day - 1); }

/// One row of an edit form. The type of its value (text, integer, real, date, time, or date and time) decides how it
/// is shown, how it steps and which pop-up edits it.
struct EditableProperty {
    QVariant id{};         ///< rows that share an id change together
    QString section{};     ///< rows of one section share a box
    int sectionOrder = 0;  ///< that of a section's first row places it; of two with the same, only the later shows
    QString label{};
    QVariant value{};
    PanelFieldDataFormat format = PanelFieldDataFormat::Text;
    QVariant minimum{}, maximum{};  ///< invalid: no bound
    int encoder = -1;               ///< negative: none
    bool entryButton = false;
    QStringList options{};                          ///< the texts of the integers from 0 up
    bool timeFormat = false;                        ///< a real is seconds, shown with minutes and hours
    bool smpte = false;                             ///< a time has frames
    QList<std::pair<QVariant, QString>> choices{};  ///< single values that have a text of their own
    PropertyDisplayMode displayMode = PropertyDisplayMode::Normal;
    bool numericEntry = false;  ///< a text is typed on the keypad
    bool enabled = true;        ///< a disabled row takes no place and no steps
    bool colorShown = false;
    QColor color{};
    bool edited = false;     ///< changed by the operator and not yet applied
    bool differing = false;  ///< the selected items don't agree on it
    int wheelRemainder = 0;

    /// Steps the value within its bounds and marks it edited. False if the row is not on this encoder or is of a kind
    /// that doesn't step; true also when it already stood at its bound.
    bool encoderTick(int encoder, int ticks, bool fine);
    void clampValue();
    QString valueText(bool twelveHourClock = false) const;
};

/// "5.5 s", "1:05", "1:02:05.5".
QString durationText(double seconds);
/// Of 30 frames a second, counted from 0.
int timecodeFrame(QTime time);
/// "1:02:03.29": the last number counts frames.
QString timecodeText(QTime time);
