/*
 * Checks profiles, which are lists of points that shape a fade or name the slots of a wheel.
 * SetPoints sorts and sifts the points, and these alone decide the kind of the profile. MapPercent
 * reads them as a curve in thousandths of a percent, while the slot methods convert between
 * positions and slot numbers. Each test gets a new profilePool with the built-in profiles, and
 * SetPoints changes its changeStamp even for a profile outside the pool.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "Support.h"
#include "library/ProfileClass.h"
#include "records/ShowFileStream.h"

namespace {
using Points = std::vector<ProfilePoint>;

struct ProfileTest : testing::Test {
    ProfileTest() { profilePool = std::make_unique<MapProfileClass>(); }
    ~ProfileTest() override { profilePool.reset(); }
    static ProfileClass Make(Points points) {
        ProfileClass profile;
        profile.SetPoints(std::move(points));
        return profile;
    }
};

// Slots 1 to 3 at 0, 20 and 40, out of order so that the lookups depend on the sorting.
Points wheel = {{3, 40, ""}, {1, 0, "Open"}, {2, 20, "L106"}};
}  // namespace

TEST_F(ProfileTest, BuiltInOnesShapeFades) {
    struct {
        std::uint32_t handle;
        const char* name;
        // Pairs of input and result, both in thousandths: 37500 is 37.5 percent. The snaps are
        // tried right beside their edge, and -1 shows that input below the first point gets that
        // point's value.
        std::vector<std::pair<int, int>> mapped;
    } const cases[] = {
        {0x0D000001, "Linear", {{37500, 37500}}},
        {0x0D000002, "Snap At Start", {{0, 0}, {1, 100000}}},
        {0x0D000003, "Snap At End", {{99999, 0}, {100000, 100000}}},
        {0x0D000007, "Square Law Curve", {{7500, 22000}, {5000, 15000}, {100000, 100000}}},
        {0x0D000008, "Invert", {{25000, 75000}, {-1, 100000}}},
        {0x0D00000F, "Non-Dim", {{0, 0}, {500, 100000}}},
    };
    EXPECT_EQ(profilePool->size(), 13);
    for (const auto& [handle, name, mapped] : cases) {
        const ProfileClass* const profile = profilePool->Find(Handle(handle));
        ASSERT_NE(profile, nullptr);
        EXPECT_EQ(profile->name, name);
        // "Invert" begins at 100 percent and ends at 0, so it is no fade.
        EXPECT_EQ(profile->kind(), profile->name == "Invert" ? ProfileKind::Dimmer : ProfileKind::Fade);
        for (const auto& [percent, shown] : mapped) EXPECT_EQ(profile->MapPercent(percent), shown) << name;
    }
    // A new profile takes a handle from firstShowProfile on and not the next one after the 13
    // built-in ones.
    EXPECT_EQ(profilePool->Allocate()->handle, firstShowProfile) << "files keep no others";
}

TEST_F(ProfileTest, PointsTellWhatItIsFor) {
    // A fade runs from 0 to 100, a dimmer curve may start higher, and a value of 101 leaves only a
    // plain curve. Whole slot numbers make a wheel, or slots once a position goes beyond 100; a
    // slot 2.5 or 80 makes it a curve again.
    const std::pair<Points, ProfileKind> cases[] = {
        {{{50, 80, ""}, {0, 0, ""}, {50, 20, ""}, {100, 100, ""}}, ProfileKind::Fade},
        {{{0, 10, ""}, {100, 100, ""}}, ProfileKind::Dimmer},
        {{{0, 0, ""}, {50, 101, ""}, {100, 100, ""}}, ProfileKind::Curve},
        {{{1, 0, ""}, {2, 20, ""}, {60, 100, ""}}, ProfileKind::Wheel},
        {{{1, 0, ""}, {2, 200, ""}}, ProfileKind::Slots},
        {{{1, 0, ""}, {2.5, 20, ""}}, ProfileKind::Curve},
        {{{1, 0, ""}, {80, 20, ""}}, ProfileKind::Curve},
    };
    for (std::size_t i = 0; i < std::size(cases); ++i) {
        const int stamp = profilePool->changeStamp;
        EXPECT_EQ(Make(cases[i].first).kind(), cases[i].second) << i;
        EXPECT_NE(profilePool->changeStamp, stamp);
    }
    // The first case has two points at 50, of which one is dropped.
    EXPECT_EQ(Make(cases[0].first).points().size(), 3U);
    const auto size = [](ProfileKind kind) { return profilePool->CollectProfilesOfKind(kind).size(); };
    EXPECT_EQ(size(ProfileKind::Fade), 12U);
    // The twelve fades and "Invert": what can shape a fade can serve a dimmer too. Profiles from
    // Make() are not in the pool, so there is no wheel.
    EXPECT_EQ(size(ProfileKind::Dimmer), 13U);
    EXPECT_EQ(size(ProfileKind::Wheel), 0U);
}

TEST_F(ProfileTest, FindsTheSlotsOfAWheel) {
    const ProfileClass profile = Make(wheel);
    // 30 lies halfway between slot 2 at 20 and slot 3 at 40.
    EXPECT_EQ(profile.SlotAtValue(30)->number, 2);
    EXPECT_DOUBLE_EQ(profile.SlotAtValue(30)->fraction, 0.5);
    EXPECT_EQ(profile.SlotAtValue(40)->number, 3);
    // Outside the slots there is no answer, neither past the last position nor before slot 1.
    EXPECT_FALSE(profile.SlotAtValue(41));
    EXPECT_DOUBLE_EQ(*profile.ValueAtSlot(2.5), 30);
    EXPECT_DOUBLE_EQ(*profile.ValueAtSlot(3), 40);
    EXPECT_FALSE(profile.ValueAtSlot(0.5));
    EXPECT_FALSE(profile.ValueAtSlot(3.1));

    EXPECT_EQ(profile.SlotNameAt(31)->name, "3") << "a slot without a label is called by its number";
    // 31 is slot 2.55, which is nearer to 3. Exactly halfway, as at 30, the lower slot gives the
    // name.
    EXPECT_NEAR(profile.SlotNameAt(31)->offset, -0.45, 1e-9);
    EXPECT_EQ(profile.SlotNameAt(30)->name, "L106");
    EXPECT_EQ(profile.SlotNameAt(40)->number, 3);
    EXPECT_EQ(profile.LabelAt(1), "Open");
    EXPECT_FALSE(profile.LabelAt(4));
    EXPECT_FALSE(profilePool->Find(linearProfile)->SlotAtValue(50)) << "no wheel";

    // Stands in for the gel tables. A label without a colour, like the empty one of slot 3, can't
    // be the closest.
    const auto findGel = [](const QString& name) {
        return name == "Open"   ? std::optional(qRgb(255, 255, 255))
               : name == "L106" ? std::optional(qRgb(180, 0, 10))
                                : std::nullopt;
    };
    // The result is the position of the slot in thousandths, 20 for "L106".
    EXPECT_EQ(profile.FindClosestGel(qRgb(255, 0, 0), findGel), 20000);
    EXPECT_EQ(profile.FindClosestGel(qRgb(250, 250, 0), findGel), 0);
    EXPECT_FALSE(Make({{1, 0, "Fog"}}).FindClosestGel(qRgb(255, 0, 0), findGel));
}

TEST_F(ProfileTest, IsStoredAsFilesHaveIt) {
    // clang-format off
    const QByteArray stored = QByteArray::fromHex("0300") + "Fog" + QByteArray::fromHex("02000000" "00") +
        QByteArray(64, '\0') + QByteArray::fromHex("02000000"
        "0000000000000000" "000000000000e03f" "0000") + QByteArray(16, '\0') + QByteArray::fromHex(
        "0000000000005940" "0000000000005940" "0100") + "x" + QByteArray(16, '\0');
    // clang-format on
    ProfileClass profile;
    profile.handle = Handle(0x0D000801);
    ShowFileStream stream(stored);
    // Read adds an entry that describes the profile; without a list it gets null, as in the loop
    // below.
    ShowObjectList list;
    EXPECT_EQ(profile.Read(stream, 0, &list), "");
    EXPECT_EQ(profile.points().back().label, "x");
    ASSERT_EQ(list.size(), 1U);
    EXPECT_EQ(list[0].description, "Profile: Fog");
    ShowFileStream written;
    EXPECT_EQ(profile.Write(written), "");
    EXPECT_EQ(written.written().toHex(), stored.toHex());
    // Cuts the record at each length short of the whole. Read has to report an error each time and
    // can't have got the second point.
    for (qsizetype size = 0; size < stored.size(); ++size) {
        ShowFileStream cut(stored.left(size));
        ProfileClass part;
        EXPECT_NE(part.Read(cut, 0, nullptr), "") << size;
        EXPECT_LT(part.points().size(), 2U);
    }
}

TEST_F(ProfileTest, LeavesOutPointsThatAreNoNumbers) {
    constexpr double infinite = std::numeric_limits<double>::infinity();
    // Only the first and the last point stay, the others having a part that is not finite. 1e300
    // is finite but far too large for an int, so the result has to stop at the greatest one.
    const ProfileClass profile =
        Make({{0, 0, ""}, {NAN, 5, ""}, {20, infinite, ""}, {-infinite, 0, ""}, {50, 1e300, ""}});
    EXPECT_EQ(profile.points().size(), 2U);
    EXPECT_EQ(profile.MapPercent(50000), std::numeric_limits<int>::max());
    // Without points there is nothing to map by, and the result is 0.
    EXPECT_EQ(Make({}).MapPercent(50000), 0);
}
