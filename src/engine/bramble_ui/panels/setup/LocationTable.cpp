/*
 * Reads the city list from a resource into nested sorted maps and answers questions about it by
 * position. A path holds three indices, and each one counts within the map chosen by those before
 * it.
 */
#include "bramble_ui/panels/setup/LocationTable.h"

#include <QFile>
#include <cmath>

namespace {
template <class Map>
const auto& at(const Map& map, int index) {
    // An index outside the map is pulled to its nearest end, so a path left over from a longer
    // list still finds an entry. The map must not be empty.
    return *std::next(map.begin(), std::clamp(index, 0, static_cast<int>(map.size()) - 1));
}
}  // namespace

LocationTable::LocationTable() {
    // Entered before the file is opened, so the lookups have an entry even if the resource can't
    // be read.
    continents_["---"]["---"]["---"] = {};
    QFile file(":/Resources/location_data.txt");
    if (!file.open(QIODevice::ReadOnly)) return;
    while (!file.atEnd()) {
        const QStringList fields = QString::fromUtf8(file.readLine()).trimmed().split('\t');
        if (fields.size() < 5) continue;
        continents_[fields[0].trimmed()][fields[1].trimmed()][fields[2]] = {fields[3].toDouble(), fields[4].toDouble()};
    }
}

QStringList LocationTable::names(const Path& path, int level) const {
    const Regions& regions = at(continents_, path[0]);
    return level == 0 ? continents_.keys() : level == 1 ? regions.keys() : at(regions, path[1]).keys();
}

LocationTable::Coordinates LocationTable::coordinates(const Path& path) const {
    return at(at(at(continents_, path[0]), path[1]), path[2]);
}

LocationTable::Path LocationTable::nearest(Coordinates place) const {
    Path best{}, path{};
    // About 402.5, the distance in degrees between opposite corners of the map. Degrees are
    // compared as on a flat sheet, and on a tie the earlier city stays.
    double shortest = std::hypot(180, 360);
    for (const Regions& regions : continents_) {
        for (path[1] = 0; const Cities& cities : regions) {
            for (path[2] = 0; const Coordinates& city : cities) {
                const double distance = std::hypot(city.latitude - place.latitude, city.longitude - place.longitude);
                if (distance < shortest) {
                    shortest = distance;
                    best = path;
                }
                ++path[2];
            }
            ++path[1];
        }
        ++path[0];
    }
    return best;
}
