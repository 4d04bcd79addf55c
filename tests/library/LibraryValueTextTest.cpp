/*
 * Checks the texts that an attribute shows for its values: numbers with units, names of ranges,
 * gels and frames of a scroller. The fixture compiles one small type and keeps its library open
 * while a test runs. Text() finds an attribute of that type by name and asks it for the text, with
 * the separator made visible as a bar.
 */
#include "library/LibrarySupport.h"
#include "library/ProfileClass.h"

namespace {
struct ValueTextTest : testing::Test {
    const TestLibrary library{
        "type 5 Generic Spot A\n1 Gobo\nat 0 Open\nat 9 Dots\nat 19 Star\n2 Color\n3 Control\nat 0 \"No Function\"\n"
        "at 9 Reset\n4 Red\n5 Edge\n6 Zoom 10 50\n"};
    QString Text(const char* name, std::int32_t value, bool isDetailed = false, const ProfileClass* profile = nullptr) {
        for (const auto& [id, attribute] : TestLibrary::Type(5).attributes) {
            if (attribute.name == name)
                return attribute.ValueText(value, profile, true, isDetailed).replace(QChar(1), '|');
        }
        // Comes back for a misspelt name, so that the comparison fails with a readable reason.
        return "no such attribute";
    }
};
}  // namespace

TEST_F(ValueTextTest, SaysWhatAValueShows) {
    // Bases to which a number in thousandths is added: color + 2106000 is gel 2106. Plain gobo
    // values count ranges the same way, so 2500 is half a step past the second, "Dots". Percents
    // are cut and not rounded, as 50900 gives "50%".
    constexpr std::int32_t color = 0x7B000000, gobo = 0x7C000000, mode = 0x7D000000;
    const struct {
        const char* name;
        std::int32_t value;
        const char* text;
    } cases[] = {
        {"Edge", 50900, "50%"},
        {"Zoom", 25000, "25°"},
        {"Color A", 0x2186A0, "100% R"},
        {"Color B", 0x100000 | 49600, "50% M"},
        {"Color A", 0x300000 | 50000, "180° H"},
        {"Color C", 0x400000 | 50000, "50% L'"},
        {"Gobo", 3000, "Star"},
        {"Gobo", 2500, "Dots +0.5"},
        {"Gobo", 7000, "??? "},
        {"Gobo", gobo + 2250, "Dots +0.25"},
        {"Gobo", gobo + 999000, "? "},
        {"Edge", color + 2106000, "Primary Red"},
        {"Edge", color + 999000, "?? "},
        {"Control", 2000, "Reset"},
        {"Control", 9000, "Item 9"},
        {"Color Space", mode + 82000, "RGB"},
    };
    for (const auto& [name, value, text] : cases) EXPECT_EQ(Text(name, value), text) << name << " " << value;
}

TEST_F(ValueTextTest, NamesTheNeighboursOnRequest) {
    // The text itself, then its neighbours below and above. For a plain number these are the ends
    // of its range; a blank stands where there is none.
    EXPECT_EQ(Text("Zoom", 25000, true), "25°|10°|50°");
    EXPECT_EQ(Text("Gobo", 1000, true), "Open| |Dots");
    EXPECT_EQ(Text("Gobo", 3000, true), "Star|Dots| ");
}

TEST_F(ValueTextTest, AProfileNamesTheFramesOfAScroller) {
    ProfileClass profile;
    // Frames lie at 0, 20 and 40. The value 31000 is 11/20 of the way from frame 2 to 3, so it is
    // called 3 less 0.45. For "Gobo" the value 2000 picks frame 2 by its number instead.
    profile.SetPoints({{1, 0, "Clear"}, {2, 20, "L106"}, {3, 40, ""}});
    EXPECT_EQ(Text("Color", 20000, false, &profile), "L106-Primary Red");
    EXPECT_EQ(Text("Color", 31000, false, &profile), "3 -0.45");
    EXPECT_EQ(Text("Color", 20000, true, &profile), "L106-Primary Red|Clear|3");
    EXPECT_EQ(Text("Color", 0, true, &profile), "Clear| |L106");
    EXPECT_EQ(Text("Color", 90000, false, &profile), "90%") << "past the last frame";
    EXPECT_EQ(Text("Gobo", 2000, false, &profile), "L106 - Primary Red");
}
