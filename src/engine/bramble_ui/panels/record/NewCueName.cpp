/*
 * Works out names for new cues by splitting a trailing number from a neighbouring name and
 * counting on from it.
 */
#include "bramble_ui/panels/record/NewCueName.h"

#include <QRegularExpression>
#include <cmath>
#include <optional>

namespace {
struct NumberedName {
    QString prefix;
    double number;
};

// "Cue 12" gives "Cue " and 12. Whitespace must precede the digits, so "Cue12" and a bare "12"
// give nothing.
std::optional<NumberedName> split(const QString& name) {
    static const QRegularExpression pattern(R"(^(.*\s)(\d+(\.(\d*))?)$)");
    const QRegularExpressionMatch match = pattern.match(name);
    if (!match.hasMatch()) return {};
    return NumberedName{match.captured(1), match.captured(2).toDouble()};
}
}  // namespace

QString nameForCueAtEnd(const QStringList& names) {
    const auto last = split(names.value(names.size() - 1));
    // The fraction is cut off first: "Cue 2.5" leads to "Cue 3". An empty list gives "Cue 1".
    return last ? last->prefix + QString::number(std::trunc(last->number) + 1, 'f', 0)
                : QString("Cue %1").arg(names.size() + 1);
}

QString nameForCueBeside(const QStringList& names, int entry, bool isAfter) {
    constexpr double tenth = 0.1;
    constexpr double roundingError = 1e-9;
    const QString name = names.value(entry);
    const auto own = split(name);
    if (!own) return (isAfter ? "After " : "Before ") + name;

    const int side = isAfter ? 1 : -1;
    double number = own->number + side * tenth;
    if (const auto neighbour = split(names.value(entry + side))) {
        const double gap = (neighbour->number - own->number) * side;
        // After 2, a next cue 3 gives 2.5 and a next cue 2.5 gives 2.4. With 2.1 next, no tenth is
        // free, and -1 selects the worded name.
        if (gap >= 1 - roundingError || gap < 0) {
            number = own->number + side * 0.5;
        } else {
            number = gap > tenth + roundingError ? neighbour->number - side * tenth : -1;
        }
    }
    if (number < 0) return (isAfter ? "Item AFTER " : "Item BEFORE ") + name;
    return own->prefix + QString::number(number);
}
