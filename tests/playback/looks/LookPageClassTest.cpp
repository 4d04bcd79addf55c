/*
 * Checks how looks and their pages are stored, listed, named and coloured. The storage tests build
 * the bytes of a record by hand, read them into an object and compare both its fields and the
 * bytes it writes back; LookStart() supplies the part that comes before a look's type. Other tests
 * cover the priorities of the types, the pages of gels that are made without an operator, and the
 * swatch and wheel values, which need a TestLibrary alive while they run.
 */
#include "core/EngineState.h"
#include "library/LibrarySupport.h"
#include "playback/PlaybackSupport.h"
#include "records/ShowFileStream.h"
#include "values/ShowPools.h"

namespace {
using testing::ElementsAre;

/// A look without timing, effects or values, as far as what every item has.
Body LookStart(Handle page, std::uint32_t number, int version) {
    Body body = Body().Ints({page.value(), 0, number}).Text("Blue").Text("").Ints({0, 100000});
    body.Ints({static_cast<std::uint32_t>(-1), 0, 0});
    // Records before version 2 have one plain block of 56 bytes here, two numbers and 48 zeros,
    // instead of the longer part below.
    if (version < 2) return body.Ints({0, 0}).Zeros(56 - 8);
    body.Ints({1, 0, 0, 0});
    for (int group = 1; group < 7; ++group) body.Ints({0, static_cast<std::uint32_t>(-1000)});
    body.Bytes({1, 1, 1, 1, 1, 1, 1}).Text("").Zeros(7 + 12 + 88);
    return body.Ints({0, 0, 8, 0}).Zeros(20);
}

struct LookTest : PlaybackTest {
    LookPageClass* page = lookPagePool->CreateList("Colours");
    LookClass* NewLook(int number) { return page->FindOrCreateItem(number); }
    /// Gives a fixture's colour to a look.
    static void SetColour(LookClass* look, std::uint32_t fixture, std::array<std::uint32_t, 3> colour) {
        // The three parts of a colour are the attributes 11, 12 and 13 of the fixture.
        for (std::uint32_t i = 0; i < 3; ++i) {
            look->values.AddToRanges(Handle::Attribute(11 + i, fixture).value(), colour[i]);
        }
    }
};
}  // namespace

TEST_F(LookTest, IsStoredFieldByField) {
    LookClass* const look = NewLook(12500);
    Body body = LookStart(page->handle, 12500, 5);
    // Starts with type 2, which reads as inhibitive. The numbers 0, 1, 2, 0, 1, 2 are the modes of
    // the six groups, and 65 after them is the priority. They differ so that swapped fields show
    // up.
    body.Ints({2, 90000, 0, 1, 2, 0, 1, 2, 65}).Bytes({0}).Ints({0x04000011, 3}).Text("Solo").Ints({1, 2, 3, 4});
    body.Ints({2, 50, 4, 0}).Zeros(30).Ints({0, 1, 1}).Text("Hi").Text("").Zeros(62).Ints({0}).Zeros(30);
    body.Ints({700, 800}).Zeros(64);
    ShowObjectList entries;
    EXPECT_EQ(ReadBody(*look, body, 5, &entries), "");
    EXPECT_TRUE(look->IsInhibitive());
    EXPECT_THAT(look->groupModes, ElementsAre(0, 1, 2, 0, 1, 2));
    EXPECT_EQ(look->bumpMode, BumpMode::BumpRadio);
    EXPECT_EQ(look->buttonMacros.at(0).level, 50);
    EXPECT_EQ(look->buttonMacros.at(1).macro.message, "Hi");
    EXPECT_EQ(look->downTime, 800);
    // Writing has to give the very bytes that were read, so a field that is dropped or moved on
    // either side is noticed. Hex makes the difference readable.
    EXPECT_EQ(WriteBody(*look).toHex(), body.bytes().toHex());
    EXPECT_EQ(entries.at(0).description, "Memory 12.5 - Blue");
    EXPECT_EQ(entries.at(0).name, "Blue");

    // One missing byte at the end is enough for an error, which names the look by its number,
    // 12500 as 12.500.
    ShowFileStream cut(body.bytes().chopped(1));
    EXPECT_EQ(look->Read(cut, 5, nullptr), "Error reading Look 12.500");
    // Version 5 is the newest that a look reads; a higher one is refused.
    EXPECT_EQ(ReadBody(*look, body, 6), "Old file information found for cue");
}

TEST_F(LookTest, BringsOldLooksUpToDate) {
    // Differs from the 60 in the records, so the result tells whether a priority came from the
    // settings or from the file.
    settings.priorities[static_cast<std::size_t>(ValueSource::HtpLook)] = 71;
    constexpr struct {
        int version;
        std::uint32_t type, priority;
        std::uint8_t mark;
        LookType newType;
        // Up to version 3 the mark decides: type 1 without it becomes additive with the priority
        // of the settings, and with it stays assertive with its own 60. Version 4 takes the type
        // as it stands. A stored priority of 0 becomes 70 for the inhibitive look.
        int newPriority;
    } cases[] = {
        {3, 1, 60, 0, LookType::Additive, 71},
        {3, 1, 60, 1, LookType::Assertive, 60},
        {4, 1, 60, 0, LookType::Assertive, 60},
        {3, 2, 0, 0, LookType::Inhibitive, 70},
    };
    LookClass* const look = NewLook(1000);
    for (const auto& [version, type, priority, mark, newType, newPriority] : cases) {
        // The 24 zero bytes are the modes of the six groups, four bytes each, which stand between
        // the type and the priority.
        Body body = LookStart(page->handle, 1000, version).Ints({type, 0}).Zeros(24).Ints({priority}).Bytes({mark});
        body.Ints({0x0A000001, 0}).Text("").Ints({0, 0, 0, 0, 0}).Zeros(5);
        EXPECT_EQ(ReadBody(*look, body, version), "");
        EXPECT_EQ(look->type, newType);
        EXPECT_EQ(look->priority, newPriority);
        EXPECT_EQ(look->inputAddress, 0U) << "no protocol has that number";
    }
}

TEST_F(LookTest, TakesThePriorityOfItsType) {
    LookClass* const look = NewLook(1000);
    look->SetType(LookType::Exclusive);
    EXPECT_EQ(look->priority, 30);
    look->SetType(LookType::Assertive);
    EXPECT_EQ(look->priority, 60);
    // A priority set by hand lasts until the type really changes.
    look->priority = 5;
    look->SetType(LookType::Assertive);
    EXPECT_EQ(look->priority, 5) << "the same type changes nothing";
}

TEST_F(LookTest, PagesAreStoredFieldByField) {
    const Handle look = NewLook(1000)->handle;
    Body body = Body().Ints({0}).Text("Gels").Text("").Ints({1, 2}).Bytes({0, 4}).Ints({1, look.value()}).Zeros(300);
    body.Bytes({1}).Ints({0x09000102, 3}).Zeros(120);
    ShowObjectList entries;
    EXPECT_EQ(ReadBody(*page, body, 1, &entries), "");
    EXPECT_TRUE(page->systemPage);
    EXPECT_EQ(page->parentPage, Handle(0x09000102));
    EXPECT_EQ(WriteBody(*page).toHex(), body.bytes().toHex());
    EXPECT_TRUE(entries.empty()) << "a room's copy is not imported";
    // Without a parent the same page is one of its own, and reading it back adds an entry.
    page->parentPage = {};
    ReadBody(*page, WriteBody(*page), 1, &entries);
    EXPECT_EQ(entries.at(0).description, "Memory Page: Gels");
    EXPECT_EQ(ReadBody(*page, body, 0), "");
    // The body says 4; reading it as version 0 adds the bits 0xC0.
    EXPECT_EQ(page->filter, 0xC4);
    ShowFileStream cut(body.bytes().chopped(1));
    EXPECT_EQ(page->Read(cut, 1, nullptr), "Error reading look page Gels");
}

TEST_F(LookTest, PagesAreListedByWhatTheyAreFor) {
    page->filter = 4;
    LookPageClass* const memories = lookPagePool->CreateList("Memories", {}, 0);
    LookPageClass* const roomCopy = lookPagePool->CreateList("Colours_#0");
    roomCopy->parentPage = page->handle;
    lookPagePool->CreateList("Chan", channelLookPage)->systemPage = true;
    lookPagePool->CreateGelPages();
    lookPagePool->CreateGelPages();
    // Four pages were made above and four come from the gels. The second call of CreateGelPages()
    // adds none.
    ASSERT_EQ(lookPagePool->orderedLists.size(), 8U);
    const std::vector<Handle> gels(lookPagePool->orderedLists.end() - 4, lookPagePool->orderedLists.end());
    EXPECT_EQ(lookPagePool->Find(gels[0])->name, "Rosco");
    // The copy with a parent page and the system page are left out. A page with filter 0 comes
    // under either mask, but stands after those that match.
    EXPECT_THAT(lookPagePool->CollectPagesByMask(4),
                ElementsAre(page->handle, gels[0], gels[1], gels[2], gels[3], memories->handle));
    EXPECT_THAT(lookPagePool->CollectPagesByMask(2), ElementsAre(memories->handle));

    ShowObjectList entries;
    ReadBody(*lookPagePool->Find(gels[0]), WriteBody(*page), 1, &entries);
    EXPECT_TRUE(entries.empty()) << "the console's own pages are not imported";

    LookClass* const look = NewLook(1000);
    memories->FindOrCreateItem(1000)->values = look->values = [] {
        RowTableClass values = RowTableClass::RangeList(1);
        values.AddToRanges(Handle::Attribute(28, 1).value(), 0);
        return values;
    }();
    // The stored value is 0, and the looks still count as holding the attribute.
    EXPECT_EQ(lookPool->CountLooksWithAttribute(Handle::Attribute(28, 1)), (MapLooksClass::Count{1, 0, 1}));
}

TEST_F(LookTest, GelsStandOnPagesOfTheirMakers) {
    const TestLibrary library("");
    lookPagePool->CreateGelPages();
    const LookPageClass* const lee = lookPagePool->FindListByName("Lee");
    ASSERT_NE(lee, nullptr);
    EXPECT_EQ(lee->GetItemCount(), std::ssize(fixtureLibrary->gels));
    // Gels have fixed handles in a range of their own, so they can be found without their page.
    const LookClass* const red = lookPool->Find(Handle(0x7EF00000 + 2106));
    ASSERT_NE(red, nullptr);
    EXPECT_EQ(red->label, "L106 Primary Red");
    EXPECT_EQ(red->swatch, qRgb(0xD7, 0, 0));
    // A page is there even if the library has no gels for it.
    EXPECT_EQ(lookPagePool->FindListByName("Gam")->GetItemCount(), 0);
    // Making the pages a second time must not add a gel twice, change its number or use up
    // handles.
    const int number = red->number;
    const Handle nextLook = lookPool->nextHandle();
    lookPagePool->CreateGelPages();
    EXPECT_EQ(lee->GetItemCount(), std::ssize(fixtureLibrary->gels)) << "each once";
    EXPECT_EQ(red->number, number);
    EXPECT_EQ(lookPool->nextHandle(), nextLook) << "looks of the operator count on as before";
}

TEST_F(LookTest, ShowsTheColourOfItsValues) {
    const TestLibrary library("");
    LookClass* const look = NewLook(1000);
    const auto swatch = [&] {
        look->UpdateSwatchFromValues();
        return look->swatch;
    };
    EXPECT_EQ(swatch(), 0U);
    SetColour(look, 5, {0x100000, 0x100000, 0x100000});
    EXPECT_EQ(swatch(), 0U) << "white says nothing";
    // Fixture 5 is still in the look, but its white is passed over. The low part of each number is
    // the level: 100000 gives 255, and 50196 gives 127.99, cut off to 127.
    SetColour(look, 6, {0x200000 | 100000, 0x200000 | 50196, 0x200000});
    EXPECT_EQ(swatch(), qRgb(255, 127, 0));
    // The colours of before have to go, so that the swatch can come from the wheel alone.
    look->values = RowTableClass::RangeList(1);
    look->values.AddToRanges(Handle::Attribute(24, 1).value(), 0x7B000000 + 12000 + 500);
    EXPECT_EQ(swatch(), qRgb(0, 0x32, 0xFF)) << "blue, and half way to the next slot";
}

TEST_F(LookTest, StandsByNameForItsValues) {
    // Without a label the name is made of the number, 1500 as 1.5. A handle that belongs to no
    // item gives an empty name.
    const Handle look = NewLook(1500)->handle;
    EXPECT_EQ(NameOfRunItem(look), "Look 1.5");
    lookPool->Find(look)->label = "Sunset";
    EXPECT_EQ(NameOfRunItem(look), "Sunset");
    EXPECT_EQ(NameOfRunItem(Handle(0x7F000099)), "");
}

TEST_F(LookTest, KeepsWhatAWheelShowsNotWhere) {
    const TestLibrary library("type 5 Generic Spot A\n1 Gobo\nat 0-9 Open\nat 10-19 Dots\nat 20-29 Star\n2 Strobe\n");
    FixtureClass& fixture = Patch(1);
    fixture.libraryType = TestLibrary::Type(5).handle;
    fixture.ApplyLibraryType();
    LookClass* const look = NewLook(1000);
    // Records a value, normalises the look and returns what is stored then. Recording the same
    // attribute again replaces its value.
    const auto record = [&](std::uint32_t id, std::uint32_t value) {
        const RowTableClass::Cell attribute = Handle::Attribute(id, 1).value();
        look->values.AddToRanges(attribute, value);
        look->NormalizeValues();
        return look->values.GetPayload(look->values.FindInRanges(attribute))[0];
    };
    // 3250 is slot 3 and a quarter of the way on. The slot's number is replaced by one for what it
    // shows, 11 for this gobo, and the 250 is kept.
    EXPECT_EQ(record(goboWheelId, 3250), 0x7C000000U + 11250);
    // Slot 4 doesn't exist on this wheel, so there is nothing to replace it by and the number
    // stays.
    EXPECT_EQ(record(goboWheelId, 4000), 4000U) << "the wheel has three slots";
    EXPECT_EQ(record(14, 2000), 2000U);
}
