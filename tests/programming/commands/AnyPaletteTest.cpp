/*
 * Plays random steps on four moving lights and compares what is lit just before and just after
 * each edit. A step is either an edit, which must leave the picture as it was, or another action,
 * which may change it. The draws all come from one seeded generator, so a failing sequence can be
 * played again.
 */
#include <random>

#include "programming/TypingOperator.h"

// Somebody colours moving lights and records palettes and cues of them by keys, in any order. No recording, no deletion
// and no Undo changes a light that is on. TESSARY_SEEDS names another number of seeds, and TESSARY_SEED the first one.

namespace {
class AnyPaletteTest : public TypingOperator {
  protected:
    // The count must be above 0; the result runs from 0 to count - 1.
    int Any(int count) { return static_cast<int>(random_() % static_cast<unsigned>(count)); }
    void SetColour(const std::string& lights) {
        for (const char part : {'a', 'b', 'c'}) {
            const std::string level = Any(2) == 0 ? "0" : "100";
            Run("KX.AttributeSetValue('" + lights + "','color " + part + "'," + level + ")");
        }
        Pass(0ms);
    }
    /// The levels of all lights, with the colours of those that are on.
    static std::vector<int> LitColours() {
        std::vector<int> values;
        for (std::uint32_t light = 1; light <= 4; ++light) {
            values.push_back(Value(light));
            // A dark light adds its level alone, so its colours may change unseen, while a light
            // that goes on or off changes the length of the list and the comparison fails.
            for (std::uint32_t id = firstColorId; id < firstColorId + 3 && Value(light) != 0; ++id) {
                values.push_back(Value(light, id));
            }
        }
        return values;
    }

    std::mt19937 random_;
};
}  // namespace

TEST_F(AnyPaletteTest, RecordingMovesNoLight) {
    // Unset variables read as 0, so seeds 1 to 10 are played; a number of seeds below ten is
    // raised to ten.
    const int first = std::max(qEnvironmentVariableIntValue("TESSARY_SEED"), 1);
    const int end = first + std::max(qEnvironmentVariableIntValue("TESSARY_SEEDS"), 10);
    for (int seed = first; seed < end && !HasFailure(); ++seed) {
        random_.seed(static_cast<unsigned>(seed));
        NewShow();
        Run("for n = 1, 4 do KX.SetFixtureType(n, 'Generic', 'Moving Wash', '8 bit') KX.PatchFixture(n, 101 + n * 40) "
            "end");
        Pass(0ms);
        std::string typed = "seed " + std::to_string(seed) + ":";
        for (int step = 0; step < 25 && !HasFailure(); ++step) {
            const std::string light = std::to_string(1 + Any(4));
            const std::string number = std::to_string(1 + Any(3));
            const std::string edits[] = {
                "Record Color " + number + " Enter Enter",
                "Update Color " + number + " Enter Enter",
                "Delete Color " + number + " Enter Enter",
                "Record Cue " + number + " Enter Enter",
                "Update Enter Enter",
                "Undo Record Enter",
                "Undo Delete Enter",
            };
            const std::string others[] = {
                "1 Thru " + light + " At 100 Enter",
                light + " At Color " + number + " Enter",
                "Goto Cue " + number + " At 0 Enter",
                "Undo Undo Undo Undo Undo",
            };
            const bool isEdit = Any(2) == 0;
            const std::string keys = isEdit ? edits[Any(std::size(edits))] : others[Any(std::size(others))];
            // Collects the keys so that a failure shows the whole sequence up to it.
            typed += " " + keys + ";";
            const std::vector<int> before = LitColours();
            Type(keys);
            if (isEdit) EXPECT_EQ(LitColours(), before) << typed;
            if (!isEdit && Any(2) == 0) SetColour(Any(2) == 0 ? light : "1/" + light);
            // Fades get a second to go on before the next step takes its picture.
            Pass(1s);
        }
    }
}
