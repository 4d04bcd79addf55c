/*
 * Supplies the defaults of a new show and tells the priority of a value source. The constructor
 * starts from the usual table, adapts it to productMode and consolePersonality, and derives a
 * location from the time zone.
 */
#include "records/ShowSettings.h"

#include "core/ColorModel.h"
#include "core/EngineClock.h"
#include "core/EngineState.h"

namespace {
constexpr std::array<std::uint8_t, 12> usualPriorities = {10, 20, 20, 30, 40, 50, 60, 70, 70, 0, 0, 0};
constexpr std::uint8_t productInputPriority = 40;
}  // namespace

// recordReleaseFixtures copies recordReassert, so it must stay declared behind it.
ShowSettings::ShowSettings()
    : priorities(usualPriorities),
      recordReassert(productMode || consolePersonality == personality::reasserting ||
                     consolePersonality >= personality::standard),
      recordReleaseFixtures(recordReassert),
      defaultColourModel(static_cast<std::int32_t>(productMode ? ColorModel::Rgb : ColorModel::Cmy)) {
    // Lowers the number from 50 to 40, level with the programmer.
    if (productMode) priorities[static_cast<std::size_t>(ValueSource::InputLevel)] = productInputPriority;
    grandMasters[0].kind = 1;
    grandMasters[1].kind = 3;
    SetDefaultLocation();
}

void ShowSettings::SetDefaultLocation() {
    struct Place {
        int firstHour, lastHour;  // hours west of UTC, without summer time
        std::int32_t longitude, latitude;
        const char* name;
    };
    static constexpr Place places[] = {
        {5, 5, -739942, 407517, "New York, NY"},
        {6, 6, -967936, 327858, "Dallas, TX"},
        {7, 7, -1049890, 397494, "Denver, CO"},
        {8, 8, -1182410, 340542, "Los Angeles, CA"},
        {9, 20, -1140830, 510500, "Canada - Alberta:Calgary"},
    };
    static constexpr Place elsewhere = {0, 0, -1167, 515000, "London, England"};
    const QDateTime now = GetLocalTime();
    // Summer time is added back so that a place matches all year: New York in summer is 4 hours
    // west, plus 1 gives 5. East of UTC the result is negative and London stays.
    const int hoursWest = -now.offsetFromUtc() / 3600 + (now.isDaylightTime() ? 1 : 0);
    Place place = elsewhere;
    for (const Place& candidate : places) {
        if (hoursWest >= candidate.firstHour && hoursWest <= candidate.lastHour) place = candidate;
    }
    longitude = place.longitude;
    latitude = place.latitude;
    locationName = place.name;
}

int PriorityOf(ValueSource source) {
    return (showSettings == nullptr ? usualPriorities : showSettings->priorities)[static_cast<std::size_t>(source)];
}
