/*
 * Swaps American spellings for British ones, at most once per pair, when britishSpelling is set.
 */
#include "library/RegionalSpelling.h"

#include "core/EngineState.h"

QString ApplyRegionalSpelling(QString text) {
    static constexpr struct {
        QLatin1StringView american, british;
    } spellings[] = {
        {QLatin1StringView("color"), QLatin1StringView("colour")},
        {QLatin1StringView("Color"), QLatin1StringView("Colour")},
        {QLatin1StringView("ccw"), QLatin1StringView("acw")},
        {QLatin1StringView("CCW"), QLatin1StringView("ACW")},
        {QLatin1StringView("Colour Kinetics"), QLatin1StringView("Color Kinetics")},  // a maker's name
    };
    if (!britishSpelling) return text;
    // The order counts: the last pair undoes what the second did to the maker's name, so it must
    // stay behind it.
    for (const auto& [american, british] : spellings) {
        const qsizetype at = text.indexOf(american);
        if (at >= 0) text.replace(at, american.size(), british);
    }
    return text;
}
