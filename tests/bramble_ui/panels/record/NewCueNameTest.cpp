/*
 * Checks the names proposed for new cues as plain work on a list of names, without a console. One
 * function names a cue at the end of the list, the other a cue before or after a given entry.
 */
#include <gtest/gtest.h>

#include "Support.h"
#include "bramble_ui/panels/record/NewCueName.h"

TEST(NewCueNameTest, CountsOnFromTheLastName) {
    EXPECT_EQ(nameForCueAtEnd({}), "Cue 1");
    EXPECT_EQ(nameForCueAtEnd({"Intro", "Act 1 Look 7.9"}), "Act 1 Look 8");
    // The last name ends in no number, so the count decides: two names are there, the new one is
    // the third.
    EXPECT_EQ(nameForCueAtEnd({"Cue 9", "Finale"}), "Cue 3");
    // A number of this size does not fit into 32 bits.
    EXPECT_EQ(nameForCueAtEnd({"Cue 99999999999"}), "Cue 100000000000");
}

TEST(NewCueNameTest, FindsANumberBetweenItsNeighbours) {
    const struct {
        QStringList names;
        int entry;
        bool isAfter;
        const char* name;
    } cases[] = {
        {{"Cue 1", "Cue 3"}, 1, false, "Cue 2.5"},
        {{"Cue 1", "Cue 1.5"}, 1, false, "Cue 1.1"},
        {{"Cue 1", "Cue 1.05"}, 1, false, "Item BEFORE Cue 1.05"},
        {{"Cue 0"}, 0, false, "Item BEFORE Cue 0"},
        {{"Cue 2", "Cue 4"}, 0, true, "Cue 2.5"},
        {{"Cue 2", "Cue 2.5"}, 0, true, "Cue 2.4"},
        {{"Cue 2.3", "Cue 2.4"}, 0, true, "Item AFTER Cue 2.3"},
        {{"Cue 5", "Cue 2"}, 0, true, "Cue 5.5"},
        {{"Cue 5", "Bows"}, 0, true, "Cue 5.1"},
        {{"Intro", "Cue 2"}, 0, true, "After Intro"},
    };
    for (const auto& [names, entry, isAfter, name] : cases) EXPECT_EQ(nameForCueBeside(names, entry, isAfter), name);
}
