/*
 * Turns the copied records into the text that the views show. For a cue part, timeText picks the
 * families of a mask and timingText writes the times of each: the set ones, or what is left while
 * the part runs.
 */
#include "tarsel_ui/models/Records.h"

#include <QCoreApplication>

namespace {
QString seconds(int ms) { return QString::number(ms / 1000.0); }

QString timingText(const CuePartProxy& part, std::size_t family) {
    if (!part.remaining) {
        // Set times are written in seconds, the wait before the slash: 1000 and 2500 give "1/2.5".
        const auto [wait, fade] = part.times[family];
        return (wait > 0 ? seconds(wait) + "/" : "") + (fade >= 0 ? seconds(fade) : "");
    }
    const auto& left = (*part.remaining)[family];
    if (!left) return {};
    // What is left is cut to whole seconds, so 2900 ms reads "~2~".
    return "~" + (left->waitMs > 0 ? QString::number(left->waitMs / 1000) + "/" : "") +
           QString::number(left->fadeMs / 1000) + "~";
}
}  // namespace

QString CueListRecord::displayText() const {
    return name.isEmpty() ? QCoreApplication::translate("CueListMapProxy", "Cue List") : name;
}

QString CuePartProxy::timeText(unsigned families) const {
    // The order is that of Family. Up and Down share bit 1, so a mask with it writes both.
    constexpr std::pair<unsigned, const char*> prefixes[FamilyCount] = {{1, "UP "}, {1, " DN "}, {2, "P "}, {4, "C "},
                                                                        {8, "G "},  {16, "L "},  {32, "S "}};
    QString text;
    for (std::size_t family = 0; family < FamilyCount; ++family) {
        if ((families & prefixes[family].first) != 0) text += prefixes[family].second + timingText(*this, family);
    }
    return text;
}

bool FixtureProxy::hasAllBlades() const {
    return std::ranges::all_of(blades, [](const Blade& blade) { return blade.thrust && blade.angle; });
}

QString FixtureProxy::displayText() const {
    // An intensity of 55900 reads 55%, and a fixture without one reads 0%.
    return QString("%1 - %2%").arg(key).arg(intensity.value_or(Value()).value / 1000);
}
