/*
 * Tests variables and their pages as records: the bytes they are stored as, how the entries of a
 * match list are read and numbered, and how an entry moves from one holder to another. The fixture
 * sets up fresh global pools and one page for each test, without a running show. A page refers to
 * its variables by handle, and the variables themselves live in variablePool.
 */
#include <gmock/gmock.h>

#include "RecordSupport.h"
#include "playback/looks/LookPageClass.h"
#include "triggers/VariableClass.h"

namespace {
using testing::ElementsAre;

class VariableTest : public testing::Test {
  protected:
    VariableTest() {
        // The test of the stored bytes expects these first handles, so a change here changes the
        // bytes there.
        variablePagePool = std::make_unique<MapVariablePageClass>(10, Handle(0x0C000001));
        variablePool = std::make_unique<MapVariablesClass>(100, Handle(0x0B000001));
        lookPagePool = std::make_unique<MapLookPageClass>();
        page = variablePagePool->CreatePage("Variables");
    }
    ~VariableTest() override {
        // The pools are globals and would otherwise outlive the test.
        variablePagePool.reset();
        variablePool.reset();
        lookPagePool.reset();
    }

    // Belongs to variablePagePool and is not to be used once the page has been purged.
    VariablePageClass* page;
};
}  // namespace

TEST_F(VariableTest, IsStoredAsFilesHaveIt) {
    VariableClass variable;
    variable.page = page->handle;
    variable.name = "Fog";
    variable.defaultValue = "0";
    variable.type = VariableClass::Type::Radio;
    variable.matchList = "12";
    variable.actions.push_back({50, 4, {}});
    // Numbers are stored low byte first: the page's handle 0x0C000001 opens the body as 01 00 00
    // 0c.
    const QByteArray body = QByteArray::fromHex(
                                "0100000c 0300466f67 010030 02000000 02003132 010001 00000000"
                                "01000000 32000000 04000000 00000000") +
                            QByteArray(30 + 50, '\0');
    EXPECT_EQ(WriteBody(variable), body);
    ExpectRoundTrip<VariableClass>(body);

    // The page's body must list this variable by its handle alone, 0x0B000001, the first of its
    // pool.
    page->CreateVariable();
    page->patchText = "M1";
    const QByteArray pageBody = QByteArray::fromHex("0900") + "Variables" +
                                QByteArray::fromHex("01000000 0100000b 00000000 02004d31") + QByteArray(100, '\0');
    EXPECT_EQ(WriteBody(*page), pageBody);
    ExpectRoundTrip<VariablePageClass>(pageBody);
}

TEST_F(VariableTest, AnswersToTheEntriesOfItsMatchList) {
    VariableClass variable;
    EXPECT_FALSE(variable.MatchesText(""));
    variable.matchList = "Main.3,B5.200,B5.0,61";
    EXPECT_TRUE(variable.MatchesText("Main.3"));
    EXPECT_TRUE(variable.MatchesText("61"));
    // An entry counts as a whole: 6 is merely the start of 61.
    EXPECT_FALSE(variable.MatchesText("6"));
    EXPECT_EQ(variable.ValueForPrefix("Main"), 3);
    // Where no entry has the prefix, the plain number 61 answers. Main is not taken for Mai, nor
    // device 5 for device 50.
    EXPECT_EQ(variable.ValueForPrefix("Mai"), 61);
    EXPECT_EQ(variable.QzmValueForDevice(5), 200);
    EXPECT_EQ(variable.QzmValueForDevice(50), 61);
    // Numbers behind a dot don't count, or the result would be 200.
    EXPECT_EQ(variable.MaxNumber(), 61);
    variable.matchList = "B5.0,B5.7,300";
    EXPECT_EQ(variable.ValueForPrefix("B5"), 0);
    // For a device an entry of 0 is passed over in favour of 7, while ValueForPrefix takes the
    // first one it finds. A plain 300 is no answer for a device, though 61 was.
    EXPECT_EQ(variable.QzmValueForDevice(5), 7);
    EXPECT_EQ(variable.QzmValueForDevice(6), std::nullopt);
}

TEST_F(VariableTest, TakesTheNextFreeNumberOfItsPage) {
    for (const char* matchList : {"1", "5", "3,9"}) page->CreateVariable()->matchList = matchList;
    page->items.push_back(Handle(0x0B000777));  // a damaged show names what it doesn't have
    VariableClass* const variable = page->CreateVariable();
    // One more than the highest number on the page, 9, not the first gap at 2. The handle that
    // leads nowhere is passed over.
    EXPECT_EQ(variable->matchList, "10");
    EXPECT_EQ(page->FindVariableMatching("9"), variablePool->Find(page->items[2]));
    EXPECT_EQ(page->FindVariableMatching("7"), nullptr);
    // The largest 32-bit signed number. The next one must go on to 2147483648 instead of
    // overflowing.
    variable->matchList = "2147483647";
    EXPECT_EQ(page->CreateVariable()->matchList, "2147483648");
}

TEST_F(VariableTest, TakesEntriesFromOthers) {
    VariableClass* const first = page->CreateVariable();
    VariableClass* const second = page->CreateVariable();
    first->SetMatchList("1,Main.3,7");
    second->SetMatchList("7,Main.3,8");
    EXPECT_EQ(first->matchList, "1");
    EXPECT_EQ(second->matchList, "7,Main.3,8");
    // The argument is the very text that this call empties, and it must still arrive whole.
    first->SetMatchList(second->matchList);
    EXPECT_EQ(first->matchList, "7,Main.3,8");
    EXPECT_EQ(second->matchList, "");

    VariablePageClass* const other = variablePagePool->CreatePage("Bar");
    page->SetPatchText("B12,M1");
    // Only a difference is checked later, so the stamp may grow by any amount when patches change.
    const int stamp = variablePagePool->changeStamp;
    other->SetPatchText("M1,O22x10.0.0.7");
    EXPECT_EQ(page->patchText, "B12");
    EXPECT_EQ(other->patchText, "M1,O22x10.0.0.7");
    EXPECT_NE(variablePagePool->changeStamp, stamp);
}

TEST_F(VariableTest, GoesWithItsPage) {
    const Handle first = page->CreateVariable()->handle;
    page->CreateVariable();
    // The page's list must lose the handle at once, before anything is purged.
    EXPECT_TRUE(variablePool->DeleteVariable(first));
    EXPECT_EQ(page->items.size(), 1U);
    // Takes the remaining variable along, which shows once both pools have been purged.
    variablePagePool->Remove(page->handle);
    variablePagePool->PurgeDeleted();
    variablePool->PurgeDeleted();
    EXPECT_EQ(variablePool->size(), 0);
}
