#pragma once

#include <QMap>
#include <QStringList>
#include <array>

/// The cities that the console knows, by continent and region, each level in the order of its names. The first
/// continent, "---", has one region and one city of that name: it stands for coordinates that were typed.
class LocationTable {
  public:
    struct Coordinates {
        double latitude = 0, longitude = 0;
    };
    /// The places of a continent, of one of its regions and of one of its cities in their lists.
    using Path = std::array<int, 3>;

    LocationTable();

    /// The names to choose from at that level of the path, 0 for the continents.
    QStringList names(const Path& path, int level) const;
    Coordinates coordinates(const Path& path) const;
    Path nearest(Coordinates place) const;

  private:
    using Cities = QMap<QString, Coordinates>;
    using Regions = QMap<QString, Cities>;

    QMap<QString, Regions> continents_;
};
