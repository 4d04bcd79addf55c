#pragma once

#include <QRgb>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "records/FileObjectClass.h"

/// The profile of a fade that has none of its own.
inline constexpr Handle linearProfile(0x0D000001);
/// From here on profiles belong to the show and are kept in its file; those below are built in.
inline constexpr Handle firstShowProfile(0x0D000800);

struct ProfilePoint {
    double x = 0;
    double y = 0;
    QString label;  ///< of a wheel's slot; may name a gel

    void Transfer(ShowFileStream& stream);
};

/// What a profile's points make of it, and so what it can be used for.
enum class ProfileKind : std::int32_t {
    None = 0,
    Curve = 1,
    Dimmer = 2,  ///< from x 0 to x 100, inside 0 to 100
    Fade = 3,    ///< the same, from nothing to full
    Slots = 4,   ///< whole numbers 1 to 50
    Wheel = 5,   ///< the slots of a wheel, 1 to 70, and where in percent each lies
};

/// A named curve through points. It shapes how a fade or dimmer moves, or tells where the slots of a colour or gobo
/// wheel lie. Guarded by the engine lock; running fades read it every tick.
class ProfileClass : public FileObjectClass {
  public:
    /// A place on the curve.
    struct Place {
        double y;
        int index;     ///< of the point there, or of the one before
        bool isPoint;  ///< the curve has a point there
    };
    struct Slot {
        int number;
        double fraction;  ///< of the way to the next slot
    };
    struct SlotName {
        QString name;
        double offset;  ///< of the way to the next slot; below 0 to the one before
        int number;
    };
    /// Finds a gel's colour by its name.
    using GelLookup = std::function<std::optional<QRgb>(const QString&)>;

    ProfileClass() : FileObjectClass("!PRF", 0) {}
    void OnAllocate() override;
    QString Read(ShowFileStream& stream, int version, ShowObjectList* list) override;
    QString Write(ShowFileStream& stream) override;

    /// Ascending by x, no two with the same.
    const std::vector<ProfilePoint>& points() const { return points_; }
    void SetPoints(std::vector<ProfilePoint> points);
    ProfileKind kind() const { return kind_; }

    Place Interpolate(double x) const;
    /// What a fade shows when so much of it is over; both in thousandths of a percent.
    int MapPercent(int percent) const;

    // --- Wheels; others have no answer ---
    std::optional<Slot> SlotAtValue(double value) const;
    std::optional<double> ValueAtSlot(double slot) const;
    std::optional<SlotName> SlotNameAt(double value) const;
    /// Also for the kind Slots.
    std::optional<QString> LabelAt(int slot) const;
    /// The place of the slot whose gel is nearest to a colour, in thousandths of a percent.
    std::optional<int> FindClosestGel(QRgb colour, const GelLookup& findGel) const;

    QString name;
    bool isBuiltIn = false;

  private:
    QString Transfer(ShowFileStream& stream);
    /// Sorts the points and finds out what they make.
    void Finalize();
    ProfileKind FindKind() const;
    bool IsWheel() const { return kind_ == ProfileKind::Wheel && points_.size() >= 2; }
    /// The last point's place counts as inside.
    bool Covers(double value) const { return value >= points_.front().y && value <= points_.back().y; }

    std::vector<ProfilePoint> points_;
    ProfileKind kind_ = ProfileKind::None;
};

/// The profiles of the open show, the built-in ones included.
class MapProfileClass : public PoolOf<ProfileClass> {
  public:
    MapProfileClass();

    /// The profiles that serve where one of a kind is asked for: curves serve nearly everywhere.
    std::vector<Handle> CollectProfilesOfKind(ProfileKind wanted);

    int changeStamp = 1;  ///< moves whenever a profile changes
};

inline std::unique_ptr<MapProfileClass> profilePool;
