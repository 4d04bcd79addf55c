/*
 * Keeps the points of a curve in order, works out what they can be used for, and looks up places
 * on the curve. Read and SetPoints both end in Finalize, which filters and sorts the points before
 * FindKind classifies them; the lookups rely on that order and kind. Interpolate and MapPercent go
 * from x to y for fades, while the slot lookups treat x as a slot number and y as its place in
 * percent.
 */
#include "library/ProfileClass.h"

#include <algorithm>
#include <cmath>

#include "core/Level.h"
#include "core/LogFileClass.h"
#include "core/NumberText.h"
#include "records/ShowFileStream.h"

namespace {
constexpr Handle snapAtStart(0x0D000002), snapAtEnd(0x0D000003), nonDim(0x0D00000F);
constexpr Handle customProfiles(0x01002102);  ///< the group that the import dialog shows them in
constexpr double samePlace = 0.00001;
/// Where between two slots a value takes the name of the later one.
constexpr double nearerToNext = 0.509;

bool IsPercent(double value) { return value >= 0 && value <= 100; }

bool IsSlotNumber(const ProfilePoint& point, int last, double tolerance) {
    return point.x >= 1 && point.x <= last && point.x - std::floor(point.x) <= tolerance;
}

/// The first two neighbours that hold a value between them.
template <class KeyOf>
const ProfilePoint* FindSegment(const std::vector<ProfilePoint>& points, double value, const KeyOf& keyOf) {
    // Each span includes its start but not its end, so the last point matches nothing and callers
    // answer it beforehand. The result is never the last point, which makes from[1] valid.
    const auto found = std::ranges::adjacent_find(points, [&](const ProfilePoint& from, const ProfilePoint& to) {
        return keyOf(from) <= value && value < keyOf(to);
    });
    return found == points.end() ? nullptr : &*found;
}

QString NameOf(const ProfilePoint& slot) {
    return slot.label.isEmpty() ? QString::number(Saturate(slot.x)) : slot.label;
}
}  // namespace

void ProfilePoint::Transfer(ShowFileStream& stream) { stream(x, y, label, Zeros{16}); }

void ProfileClass::OnAllocate() {
    name.clear();
    isBuiltIn = false;
    points_.clear();
    kind_ = ProfileKind::None;
}

void ProfileClass::SetPoints(std::vector<ProfilePoint> points) {
    points_ = std::move(points);
    Finalize();
}

void ProfileClass::Finalize() {
    // A NaN has no order and would upset the sort, so such points go first.
    std::erase_if(points_,
                  [](const ProfilePoint& point) { return !std::isfinite(point.x) || !std::isfinite(point.y); });
    std::ranges::stable_sort(points_, {}, &ProfilePoint::x);
    // The sort is stable and unique keeps the first of a run, so of (50, 10) and (50, 80), given
    // in that order, the first stays. Interpolate may then divide by the gap between two x.
    const auto doubles = std::ranges::unique(points_, {}, &ProfilePoint::x);
    points_.erase(doubles.begin(), doubles.end());
    kind_ = FindKind();
    if (profilePool != nullptr) NextSequenceNumber(profilePool->changeStamp);
}

// The tests run from narrow to wide. (1, 0), (2, 40), (3, 100) is a Wheel; with a y of 120 it
// would be Slots. (0, 0), (100, 100) is a Fade, (0, 10), (100, 100) a Dimmer. Without points the
// first test holds, so front and back are not reached; the count in IsWheel keeps such a profile
// out of the slot lookups.
ProfileKind ProfileClass::FindKind() const {
    const auto all = [&](auto test) { return std::ranges::all_of(points_, test); };
    const bool isInPercent = all([](const ProfilePoint& point) { return IsPercent(point.y); });
    if (isInPercent && all([](const ProfilePoint& point) { return IsSlotNumber(point, 70, 0.000001); })) {
        return ProfileKind::Wheel;
    }
    if (all([](const ProfilePoint& point) { return IsSlotNumber(point, 50, samePlace); })) return ProfileKind::Slots;
    const ProfilePoint& first = points_.front();
    const ProfilePoint& last = points_.back();
    if (!isInPercent || first.x != 0 || last.x != 100) return ProfileKind::Curve;
    return first.y == 0 && last.y == 100 ? ProfileKind::Fade : ProfileKind::Dimmer;
}

QString ProfileClass::Read(ShowFileStream& stream, int, ShowObjectList* list) {
    const QString error = Transfer(stream);
    // Runs after a failed read too, and replaces the kind_ that came from the stream with one
    // found from the points.
    Finalize();
    if (list != nullptr && !isBuiltIn) {
        list->push_back({handle, customProfiles, static_cast<int>(handle.value()), ShowObjectInfoClass::Kind::Item,
                         "Profile: " + name, name});
    }
    return error;
}

QString ProfileClass::Write(ShowFileStream& stream) { return Transfer(stream); }

QString ProfileClass::Transfer(ShowFileStream& stream) {
    stream(name, kind_, isBuiltIn, Zeros{64}, points_);
    return stream.ErrorFor("profile");
}

ProfileClass::Place ProfileClass::Interpolate(double x) const {
    if (points_.empty()) {
        engineLog.Write("profile" + SourcePlace(), LogCode::CriticalSoftware);
        return {0, 0, false};
    }
    // For (0, 0), (50, 80), (100, 100) and x 25, next is the second point and the result is 0 + 80
    // * 25 / 50 = 40 at index 0. Outside the points the nearest end's y holds.
    const auto next = std::ranges::lower_bound(points_, x, {}, &ProfilePoint::x);
    const int index = static_cast<int>(next - points_.begin());
    const auto at = [&](const ProfilePoint& point, int i) {
        return Place{point.y, i, std::abs(x - point.x) <= samePlace};
    };
    if (next == points_.begin()) return at(points_.front(), 0);
    const ProfilePoint& from = *(next - 1);
    if (next == points_.end() || std::abs(x - from.x) <= samePlace) return at(from, index - 1);
    if (std::abs(x - next->x) <= samePlace) return at(*next, index);
    return {from.y + (next->y - from.y) * (x - from.x) / (next->x - from.x), index - 1, false};
}

// Four built-in profiles are answered by handle alone, without looking at their points. Others go
// through Interpolate in percent: 25000 asks for x 25, and a y of 40 returns 40000.
int ProfileClass::MapPercent(int percent) const {
    if (handle == linearProfile) return percent;
    if (handle == snapAtStart || handle == nonDim) return percent <= 0 ? 0 : fullLevel;
    if (handle == snapAtEnd) return percent < fullLevel ? 0 : fullLevel;
    return Saturate(Interpolate(percent / 1000.0).y * 1000);
}

std::optional<ProfileClass::Slot> ProfileClass::SlotAtValue(double value) const {
    if (!IsWheel() || !Covers(value)) return {};
    const ProfilePoint& last = points_.back();
    if (value == last.y) return Slot{Saturate(last.x), 0};
    const ProfilePoint* const from = FindSegment(points_, value, [](const ProfilePoint& point) { return point.y; });
    if (from == nullptr) return {};
    // With slots at 0, 40 and 100 percent, 55 lies in slot 2 at (55 - 40) / 60 = 0.25.
    return Slot{Saturate(from->x), (value - from->y) / (from[1].y - from->y)};
}

std::optional<double> ProfileClass::ValueAtSlot(double slot) const {
    if (!IsWheel()) return {};
    if (slot == points_.back().x) return points_.back().y;
    const ProfilePoint* const from = FindSegment(points_, slot, [](const ProfilePoint& point) { return point.x; });
    if (from == nullptr) return {};
    return from->y + (slot - std::floor(slot)) / (from[1].x - from->x) * (from[1].y - from->y);
}

std::optional<ProfileClass::SlotName> ProfileClass::SlotNameAt(double value) const {
    if (!IsWheel() || !Covers(value)) return {};
    const ProfilePoint& last = points_.back();
    if (value == last.y) return SlotName{NameOf(last), 0, Saturate(last.x)};
    // Values come with rounding; hundredths of a percent tell slots apart.
    const auto hundredths = [](double percent) { return std::trunc(percent * 100); };
    const ProfilePoint* const from =
        FindSegment(points_, hundredths(value), [&](const ProfilePoint& point) { return hundredths(point.y); });
    if (from == nullptr) return {};
    const double offset = (value - from->y) / (from[1].y - from->y);
    // On a wheel with slots at 0, 40 and 100 percent, 70 is slot 2 with +0.5, while 76 is 0.6 of
    // the way and so becomes slot 3 with -0.4.
    const bool isNext = offset > nearerToNext;
    const ProfilePoint& chosen = from[isNext ? 1 : 0];
    return SlotName{NameOf(chosen), isNext ? offset - 1 : offset, Saturate(chosen.x)};
}

std::optional<QString> ProfileClass::LabelAt(int slot) const {
    if (kind_ != ProfileKind::Wheel && kind_ != ProfileKind::Slots) return {};
    const auto found = std::ranges::find(points_, slot, &ProfilePoint::x);
    return found == points_.end() ? std::nullopt : std::optional(found->label);
}

std::optional<int> ProfileClass::FindClosestGel(QRgb colour, const GelLookup& findGel) const {
    std::optional<int> place;
    int smallest = std::numeric_limits<int>::max();
    for (const ProfilePoint& point : points_) {
        const std::optional<QRgb> gel = findGel(point.label);
        if (!gel) continue;
        const int red = qRed(*gel) - qRed(colour);
        const int green = qGreen(*gel) - qGreen(colour);
        const int blue = qBlue(*gel) - qBlue(colour);
        const int distance = red * red + green * green + blue * blue;
        if (distance >= smallest) continue;
        smallest = distance;
        place = Saturate(point.y * 1000);
    }
    return place;
}

std::vector<Handle> MapProfileClass::CollectProfilesOfKind(ProfileKind wanted) {
    std::vector<Handle> found;
    ForEach([&](const ProfileClass& profile) {
        const ProfileKind kind = profile.kind();
        // Asked for Dimmer, this collects Dimmer, Fade and Curve; asked for Fade, it leaves out
        // Dimmer, which need not run from nothing to full.
        const bool serves = kind == wanted || kind == ProfileKind::Curve ||
                            (wanted == ProfileKind::Slots && kind == ProfileKind::Wheel) ||
                            (wanted != ProfileKind::Slots && wanted != ProfileKind::Wheel && kind == ProfileKind::Fade);
        if (serves) found.push_back(profile.handle);
    });
    return found;
}
