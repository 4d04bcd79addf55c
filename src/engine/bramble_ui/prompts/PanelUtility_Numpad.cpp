/*
 * Takes a value by keypad in the form that the field's format allows. display turns the value into
 * an opening text and starts the edit; the keys then change the entry, whose text judge tests
 * against the format. Half-typed text has to pass that test, so it is only at accept that valueOf
 * decides whether the text amounts to a value. That value leaves by editingComplete, while a time
 * that cannot be read cancels the edit.
 */
#include "bramble_ui/prompts/PanelUtility_Numpad.h"

#include "core/LogFileClass.h"
#include "core/NumberText.h"
#include "core/TimeText.h"

using namespace std::chrono_literals;
using Rule = FieldFormat::Rule;

namespace {
constexpr int hintControl = 4005;
const QRegularExpression signs("[+-]");

/// Cut after the fourth decimal; a number of up to four keeps its digits, which a double holds only nearly.
QString degreesText(double degrees) {
    // The tiny nudge away from zero lifts a product that falls just short of a whole, such as
    // 28999.9999999999 for 2.9, before the rest is cut. So 12.34567 becomes 123456 units and the
    // text "12.3456"; copysign makes it work alike below zero.
    const int units = Saturate(degrees * 10000 + std::copysign(1e-6, degrees));
    return QString::number(units / 10000.0, 'f', QLocale::FloatingPointShortest);
}

QString openingText(const QVariant& value, const FieldFormat& format) {
    switch (format.rule) {
        case Rule::Time:
            return FormatSecondsAsTime(std::clamp(value.toDouble(), format.minimum, format.maximum));
        case Rule::Integer:
            // Text that is no number counts as 0 and is then brought into the range: with a
            // minimum of 1 the entry opens with "1".
            return QString::number(std::clamp(value.toString().toInt(), int(format.minimum), int(format.maximum)));
        case Rule::Decimal:
            return degreesText(value.toDouble());
        default:
            return value.toString();
    }
}

bool isAllowed(const QString& text, const FieldFormat& format) {
    static const QRegularExpression integer(R"(\A\d+\z)");
    static const QRegularExpression decimal(R"(\A-?\d*(\.\d*)?\z)");
    static const QRegularExpression address(R"(\A(\d{1,3}\.){0,3}\d{0,3}\z)");
    const bool isInRange = text.toDouble() >= format.minimum && text.toDouble() <= format.maximum;
    switch (format.rule) {
        case Rule::Time: {
            // "1:" and "1:3" are on the way to "1:30".
            const qsizetype digits = text.contains(':') ? text.size() - 1 - text.lastIndexOf(':') : 2;
            // Missing digits after the last colon are filled with zeros for the test: "1:" is
            // tried as "1:00" and "1:3" as "1:30". Without a colon nothing is added, and max keeps
            // the count from going negative when an offset follows, as in "1:30+5".
            return PanelUtility_Numpad::parseTimeEntry(text + QString(std::max<qsizetype>(2 - digits, 0), '0')) >= 0;
        }
        case Rule::Integer:
            return integer.match(text).hasMatch() && isInRange;
        case Rule::Decimal:
            return decimal.match(text).hasMatch() && isInRange;
        case Rule::IpAddress:
            return address.match(text).hasMatch() &&
                   std::ranges::all_of(text.split('.'), [](const QString& part) { return part.toInt() <= 255; });
        default:
            return false;
    }
}
}  // namespace

PanelUtility_Numpad::PanelUtility_Numpad(const QRectF& rect, QGraphicsItem* parentItem)
    : EntryPanel(rect, parentItem, hintControl, {250ms, 250ms}) {}

void PanelUtility_Numpad::build() {
    EntryPanel::build();
    const int width = mainWidth() / 6;
    const int height = (mainHeight() - entryHeight) / 4;
    // Column 0 begins two cells left of the middle, and the rows start below the entry.
    const auto cell = [&](int column, int row, int columns = 1) {
        return QRectF(rect().width() / 2 + (column - 2) * width, entryHeight + row * height, columns * width, height);
    };
    // Puts 7, 8 and 9 in the top row: 5 gives column 1, row 1, and 1 gives column 0, row 2.
    for (int digit = 1; digit <= 9; ++digit) addKey(cell((digit - 1) % 3, 2 - (digit - 1) / 3), QString::number(digit));
    addKey(cell(0, 3, 2), "0");
    addKey(cell(3, 0), "BACK", ":/images/backspace key.png");
    addKey(cell(3, 1), "LEFT", ":/images/left arrow key.png");
    addKey(cell(4, 1), "RIGHT", ":/images/right arrow key.png");
    pointKey_ = addKey(cell(2, 3), ".");
    colonKey_ = addKey(cell(3, 2), ":");
    signKey_ = addKey(cell(3, 3), "PLUSMINUS", ":/images/plus minus key.png");
    addAnswerKey(cell(4, 2), Cancel);
    addAnswerKey(cell(4, 3), Ok);
}

void PanelUtility_Numpad::display(const QString& title, const QVariant& value, PanelFieldDataFormat code) {
    engineLog.Write("Display Numpad " + title + " [" + value.toString() + "]", LogCode::Input);
    begin(title, openingText(value, fieldFormat(code)), code);
    if (!isRangedFieldFormat(code)) return;
    signKey_->setEnabled(format().hasSignKey());
    pointKey_->setEnabled(format().hasPointKey());
    colonKey_->setEnabled(format().hasColonKey());
}

double PanelUtility_Numpad::parseTimeEntry(const QString& text) {
    const QStringList parts = text.split(signs);
    // A sign in front leaves the first part empty, and a second sign makes a third part; both are
    // refused.
    if (parts.front().isEmpty() || parts.size() > 2) return -1;
    const double base = ParseTimeText(parts.front());
    // No offset, or a sign with nothing behind it yet, counts as 0, so "1:30+" stays valid while
    // the offset is being typed.
    const double offset = parts.value(1).isEmpty() ? 0 : ParseTimeText(parts[1]);
    // The difference can fall below zero even when both parts are good: 10 seconds less 20 gives
    // -10, and so -1 is returned.
    const double seconds = text.contains('-') ? base - offset : base + offset;
    const bool isTime = base >= 0 && offset >= 0 && seconds >= 0;
    return isTime && seconds <= PanelFieldDataFormatMaximum(PanelFieldDataFormat::Seconds) ? seconds : -1;
}

QValidator::State PanelUtility_Numpad::judge(QString& text) const {
    text.replace(',', '.');  // the decimal key of many countries' number pads
    return isAllowed(text, format()) ? QValidator::Acceptable : QValidator::Invalid;
}

void PanelUtility_Numpad::typeKey(const QString& id) { id == "PLUSMINUS" ? typeSign() : EntryPanel::typeKey(id); }

/// Before a coordinate a minus; behind a time, plus and minus in turn for an offset.
void PanelUtility_Numpad::typeSign() {
    const QString text = entry().text();
    // What would remain if the selection, starting at the cursor's place 0, were replaced. With
    // all of "-45" selected nothing remains and a new minus may begin; with nothing selected the
    // text has its minus already and gets no second one.
    const QString kept = text.mid(entry().selectedText().size());
    if (format().rule == Rule::Decimal && entry().cursorPosition() == 0 && !kept.startsWith('-')) entry().insert("-");
    if (format().rule != Rule::Time) return;
    // Drops an offset typed so far and changes the sign: "1:30" becomes "1:30+", "1:30+5" becomes
    // "1:30-".
    entry().setText(text.section(signs, 0, 0) + (text.contains('+') ? '-' : '+'));
    entry().setCursorPosition(int(entry().text().size()));
}

QVariant PanelUtility_Numpad::valueOf(const QString& text) const {
    static const QRegularExpression address(R"(\A(\d{1,3}\.){3}\d{1,3}\z)");
    // Comes before the test for empty text, because an address has no default: all four parts must
    // be there.
    if (format().rule == Rule::IpAddress) return address.match(text).hasMatch() ? text : QVariant();
    // An empty entry still has a value: -1 for an optional field, else the lowest one allowed.
    if (text.isEmpty()) return format().has(FieldFormat::Optional) ? QVariant(-1) : QVariant(format().minimum);
    if (format().rule == Rule::Decimal) return text.toDouble();
    if (format().rule != Rule::Time) return text.toInt();
    return parseTimeEntry(text) < 0 ? QVariant() : parseTimeEntry(text);
}

void PanelUtility_Numpad::accept() {
    const QString text = entry().text();
    if (const QVariant value = valueOf(text); value.isValid()) {
        emit editingComplete(value);
    } else if (format().rule == Rule::Time) {
        emit editingCancelled();
    }
    engineLog.Write("Numpad edit complete  [" + text + "]", LogCode::Input);
}
