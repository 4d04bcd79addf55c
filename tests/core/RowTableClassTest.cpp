/*
 * Tests a table kept as one flat list of cells, row after row, in two uses: sorted keys with a
 * payload, and runs of consecutive values stored as first value, count and payload. Fixed examples
 * show the cells themselves; random rounds compare the runs with a std::map and a RangeEdit with
 * single calls. The seeds are fixed, so a failure comes again with the same numbers.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <map>
#include <random>

#include "core/RangeEdit.h"

namespace {
using testing::ElementsAre;
using Cell = RowTableClass::Cell;

RowTableClass Ranges(std::initializer_list<Cell> values) {
    RowTableClass list = RowTableClass::RangeList();
    for (const Cell value : values) list.AddToRanges(value);
    return list;
}
}  // namespace

TEST(RowTable, KeysStayInUnsignedOrder) {
    RowTableClass table = RowTableClass::KeyTable(1);
    for (const Cell key : {0x80000001U, 5U, 0x7F000001U, 9U}) table.SetKey(key, {key + 1});
    // Returns the row, 1, and replaces the old value 10 by 77.
    EXPECT_EQ(table.SetKey(9, {77}), 1) << "a key that exists keeps its row";
    EXPECT_THAT(table.cells(), ElementsAre(5, 6, 9, 77, 0x7F000001U, 0x7F000002U, 0x80000001U, 0x80000002U));
    EXPECT_EQ(table.FindKey(9), 1);
    EXPECT_EQ(table.FindKey(10), -1);
    EXPECT_EQ(table.ValueByKey(9), 77U);
    // A missing key gives 0, as a stored 0 would; FindKey tells them apart.
    EXPECT_EQ(table.ValueByKey(4), 0U);
    EXPECT_TRUE(table.DeleteKey(5));
    EXPECT_FALSE(table.DeleteKey(5));
    EXPECT_EQ(table.RowCount(), 3);
}

TEST(RowTable, KeysMayBeMadeFromTheCell) {
    // Items ordered by a number that another place keeps.
    const std::map<Cell, Cell> numbers = {{101, 3000}, {102, 1000}, {103, 2000}};
    const auto numberOf = [&](Cell item) { return numbers.at(item); };
    RowTableClass items = RowTableClass::KeyTable();
    for (const auto& [item, number] : numbers) {
        // The table holds only the items; the comparison looks up their numbers and answers below
        // zero for a row that belongs before the new item, above zero for one after it.
        items.InsertSorted(std::array{item}, {}, [&, number = number](RowTableClass::Row row) {
            return numberOf(row[0]) < number ? -1 : numberOf(row[0]) > number;
        });
    }
    EXPECT_THAT(items.cells(), ElementsAre(102, 103, 101));
    EXPECT_EQ(items.FindKey(2000, numberOf), 1);
}

TEST(RowTable, RangesJoinAndSplitWithTheirPayload) {
    EXPECT_THAT(Ranges({1, 2, 3, 5}).cells(), ElementsAre(1, 3, 5, 1));
    // 4 closes the gap between the run 1 to 3 and the run of 5, leaving one run of five.
    EXPECT_THAT(Ranges({1, 2, 3, 5, 4}).cells(), ElementsAre(1, 5));

    RowTableClass list = RowTableClass::RangeList(1);
    for (Cell value = 1; value <= 5; ++value) list.AddToRanges(value, 10);
    std::vector<Cell> old;
    const Cell payload = 20;
    // Another payload inside the run 1 to 5 splits it in three: 1 and 2, then 3 alone, then 4 and
    // 5. True means that the value was there already, and old receives its former payload.
    EXPECT_TRUE(list.AddToRanges(3, RowTableClass::Row(&payload, 1), &old));
    EXPECT_THAT(old, ElementsAre(10));
    EXPECT_THAT(list.cells(), ElementsAre(1, 2, 10, 3, 1, 20, 4, 2, 10));
    EXPECT_TRUE(list.RemoveFromRanges(5));
    EXPECT_FALSE(list.RemoveFromRanges(5));
    EXPECT_TRUE(list.AddToRanges(3, 10));
    EXPECT_THAT(list.cells(), ElementsAre(1, 4, 10));
}

TEST(RowTable, RangesHoldWhatAMapWould) {
    std::mt19937 random(7);
    std::map<Cell, Cell> expected;
    RowTableClass list = RowTableClass::RangeList(1);
    for (int i = 0; i < 5000; ++i) {
        const Cell value = random() % 60;
        const Cell payload = random() % 3;
        // 0 stands for a removal here, so stored payloads are 1 or 2.
        if (payload == 0) {
            EXPECT_EQ(list.RemoveFromRanges(value), expected.erase(value) > 0);
        } else {
            EXPECT_EQ(list.AddToRanges(value, payload), expected.contains(value));
            expected[value] = payload;
        }
        std::map<Cell, Cell> held;
        list.ForEachValue([&](Cell number, RowTableClass::Row cells) { held[number] = cells[0]; });
        ASSERT_EQ(held, expected);
        for (int row = 0; row + 1 < list.RowCount(); ++row) {
            const auto run = list.GetRange(row);
            const auto next = list.GetRange(row + 1);
            ASSERT_TRUE(run.first + run.count < next.first || run.payload[0] != next.payload[0]) << "runs are joined";
        }
    }
}

TEST(RowTable, AnEditChangesWhatSingleCallsWould) {
    std::mt19937 random(11);
    for (int round = 0; round < 300; ++round) {
        RowTableClass edited = RowTableClass::RangeList(1);
        for (unsigned i = random() % 20; i > 0; --i) edited.AddToRanges(random() % 40, random() % 2);
        RowTableClass expected = edited;
        {
            // Lives in its own block so that the edit is over before the lists are compared.
            RangeEdit edit(edited);
            for (Cell value = random() % 50; value < 50; value += 1 + random() % 6) {
                if (random() % 2 == 0) {
                    edit.Remove(value);
                    expected.RemoveFromRanges(value);
                } else {
                    const Cell payload = random() % 2;
                    edit.Set(value, {payload});
                    expected.AddToRanges(value, payload);
                }
            }
        }
        ASSERT_EQ(edited, expected);
    }
}

TEST(RowTable, AnswersForRowsThatDoNotExist) {
    RowTableClass table(1, 2);
    EXPECT_TRUE(table.RowAt(0).empty());
    EXPECT_FALSE(table.SetPayload(0, {}));
    EXPECT_FALSE(table.DeleteRow(-1));
    EXPECT_EQ(table.KeyAt(3), 0U);
    // Rows have 1 + 2 = 3 cells. Place 99 is past the end, so the row lands at the end, row 0 of
    // an empty table.
    EXPECT_EQ(table.InsertRow(99, {3, 1, 2}), 0);
    // Two cells given, so the third is filled with 0.
    EXPECT_EQ(table.AppendRow({1, 9}), 1);
    EXPECT_THAT(table.cells(), ElementsAre(3, 1, 2, 1, 9, 0));
    EXPECT_FALSE(table.SetCells({1, 2}));
}
