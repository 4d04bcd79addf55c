/*
 * Saves a show to a file, changes the open one, and imports chosen parts of the file back into it.
 * Because both shows use the same handles for different things, each test can tell whether a
 * reference was led to the imported item, to one that is here, or to nothing. Cues arrive in new
 * lists, while looks and profiles go to new places or replace what is there, depending on the
 * mode. The later tests import while lights are playing and check that levels, positions and
 * precedence hold. The last one imports from a damaged file.
 */
#include "AutomatedShow.h"
#include "FullShow.h"
#include "core/ShowModified.h"
#include "effects/EffectIds.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/cues/CueEffects.h"
#include "playback/rooms/MemoryControl.h"
#include "playback/rooms/SystemRoomsClass.h"
#include "records/ShowFileStream.h"

using testing::ElementsAre;

namespace {
/// The other show is this one as it was saved: its cue 2 takes fixture 2 from the look, and cue 3 loops to it. What
/// they refer to is something else here.
struct ShowImportTest : AutomatedShow {
    // What is done before SaveShow goes into the file, what is done after it changes only the open
    // show. So a handle from the file finds another level in the look, another profile name, no
    // effects and no rooms here, and a mix-up shows as a wrong value.
    ShowImportTest() {
        // A handle in the place of a level makes the cue take its value from that look.
        Cue(2).values.AddToRanges(second.value(), look->handle.value());
        Cue(2).values.AddToRanges(colour.value(), gel.value());
        cueEffects->SetEffects(Cue(2), {{intensityId, static_cast<std::uint32_t>(EffectType::Wave), "5"}});
        Cue(3).loopTarget = Cue(2).handle;
        Cue(3).parts.front().groups[RunItemPartClass::Down].profile = profile->handle;
        for (const Handle target : {Cue(1).handle, Cue(2).handle, list->handle, look->handle}) {
            Cue(3).cueMacro.steps.push_back({0, {}, {{static_cast<std::int32_t>(target.value()), "Theirs"}}});
        }
        profile->name = "Theirs";
        fixturePool->GetFixture(1)->name = "Their light";
        systemRooms->items = {{"Foyer", 0, Handle(0x01009000)}};
        EXPECT_EQ(SaveShow(other), "");
        cueEffects->SetEffects(Cue(2), {});
        effectPool->PurgeDeleted();
        profile->name = "Ours";
        systemRooms->items.clear();
        SetLook(40000);
    }
    void SetLook(std::uint32_t level) const {
        RowTableClass values = RowTableClass::RangeList(1);
        values.AddToRanges(second.value(), level);
        look->SetValues(values);
    }

    // Members are set up in the order in which they stand, so the folder has to come before the
    // path inside it. All of them are ready when the constructor's body runs.
    const TestFolder folder;
    const QString other = folder.path("Other.tsy");
    /// What the steps of a macro are about.
    static std::vector<Handle> Targets(const StoredMacroClass& macro) {
        std::vector<Handle> targets;
        // Each step needs at least one argument. A reference that the import has emptied holds 0
        // and comes out as Handle().
        for (const StoredMacroClass::Step& step : macro.steps)
            targets.emplace_back(static_cast<std::uint32_t>(step.arguments[0].value));
        return targets;
    }
    static std::uint32_t Recorded(const CueClass& cue, Handle attribute) {
        // The attribute must be in the cue, for the place that the search finds is used as it is.
        return cue.values.GetPayload(cue.values.FindInRanges(attribute.value()))[0];
    }

    const Handle second = Handle::Attribute(intensityId, 2);
    const Handle colour = Handle::Attribute(firstColorId, 3);
    const Handle gel = lookPagePool->Find(Handle(0x09F00002))->GetItemHandle(0);
    ProfileClass* const profile = profilePool->Allocate(Handle(0x0D001001));
};
}  // namespace

TEST_F(ShowImportTest, CuesAndLooksGoToNewListsAndReferToEachOther) {
    const std::vector chosen = {Cue(2).handle, Cue(3).handle, look->handle, profile->handle};
    ASSERT_EQ(ImportShowFile(other, ImportMode::NewPages, chosen), "");
    EXPECT_TRUE(showModified);
    const CueListClass& copy = *cueListPool->FindListByName("Copy 1 Main");
    ASSERT_EQ(copy.GetItemCount(), 2);
    EXPECT_EQ(copy.GetItem(1)->loopTarget, copy.GetItemHandle(0));
    const LookClass& newLook = *lookPagePool->FindItemInNamedList("Stage *", 3000);
    // Cue 3's macro named cue 1, cue 2, the list and the look, in this order. Cue 1 was not
    // chosen, so its place is empty; the other three lead to the copies.
    EXPECT_THAT(Targets(copy.GetItem(1)->cueMacro),
                ElementsAre(Handle(), copy.GetItemHandle(0), copy.handle, newLook.handle));
    // Handle 0x0D001001 belongs to the profile that is here already, so the imported one gets the
    // next, 0x0D001002, and the cue has to follow it there.
    EXPECT_EQ(copy.GetItem(1)->parts.front().groups[RunItemPartClass::Down].profile, Handle(0x0D001002));
    EXPECT_EQ(newLook.GetType(), LookType::Additive);
    EXPECT_EQ(profile->name, "Ours");
    EXPECT_EQ(profilePool->Find(Handle(0x0D001002))->name, "Theirs");
    EXPECT_TRUE(systemRooms->items.empty());

    Call("CueListGo('Copy 1 Main')");
    EXPECT_EQ(Level(1), 20);
    EXPECT_EQ(Level(2), 100) << "the imported look's value, not that of the one here";

    // The name "Copy 1 Main" is "Copy" before "1 Main". As it is taken now, the second import
    // makes "Copy 2" before "1 Main".
    ASSERT_EQ(ImportShowFile(other, ImportMode::NewPages, {Cue(1).handle}), "");
    ReopenShow(folder);
    EXPECT_NE(cueListPool->FindItemInNamedList("Copy 2 1 Main", 1000), nullptr);
}

TEST_F(ShowImportTest, WithoutWhatItRefersToACueLooksAsInItsOwnShow) {
    // The look is not chosen, so the copy can't refer to it and has to hold the level itself: 100,
    // as the look had it in the file. Cues go to a new list in this mode too.
    ASSERT_EQ(ImportShowFile(other, ImportMode::Merge, {Cue(2).handle}), "");
    const CueClass& copy = *cueListPool->FindItemInNamedList("Copy 1 Main", 2000);
    EXPECT_EQ(Recorded(copy, colour), gel.value()) << "every show has the gels";
    const std::vector<StoredEffect> effects = cueEffects->GetEffects(copy);
    ASSERT_EQ(effects.size(), 1U);
    EXPECT_EQ(effects[0].fixtureText, "5");
    EXPECT_TRUE(cueEffects->GetEffects(Cue(2)).empty());

    Call("CueListGo('Copy 1 Main')");
    EXPECT_EQ(Level(2), 100);
    SetLook(30000);
    EXPECT_EQ(Level(2), 100) << "the look of that handle is another one";

    ASSERT_EQ(ImportShowFile(other, ImportMode::Merge, {Cue(3).handle}), "");
    const CueClass& alone = *cueListPool->FindItemInNamedList("Copy 2 1 Main", 3000);
    EXPECT_FALSE(alone.loopTarget);
    // Only the list has a counterpart here, the new one that holds the copy. Cue 1, cue 2 and the
    // look leave empty places, and the text beside them goes too.
    EXPECT_THAT(Targets(alone.cueMacro), ElementsAre(Handle(), Handle(), alone.parentHandle, Handle()));
    EXPECT_EQ(alone.cueMacro.steps[0].arguments[0].text, "");
    EXPECT_EQ(alone.parts.front().groups[RunItemPartClass::Down].profile, linearProfile);
}

TEST_F(ShowImportTest, MergingReplacesWhatIsThereWhileItPlays) {
    look->intensityOrder = {Handle::Fixture(5)};
    look->FadeLevel(50000, 0);
    // Half of the 40 that the look holds here. After the import the same half gives 50, since the
    // file's look holds 100.
    ASSERT_EQ(Level(2), 20);
    const int looks = lookPool->size();
    ShowImportList list;
    ASSERT_EQ(BuildShowImportList(other, list), "");
    EXPECT_THAT(list.known, ElementsAre(look->handle));
    ASSERT_EQ(ImportShowFile(other, ImportMode::Merge, {look->handle, profile->handle}), "");
    EXPECT_EQ(Level(2), 50);
    // The order with fixture 5 was set here after the save, so it has to go with the rest of the
    // look. Printing a plain 2 as well keeps the comparison free of how numbers are printed.
    EXPECT_EQ(Run("print(API.GetProperty('look', 'Stage', '#3', 'fixturesin'))"), Run("print(2)"));
    EXPECT_EQ(lookPool->size(), looks);
    EXPECT_EQ(profile->name, "Theirs");
}

TEST_F(ShowImportTest, TheMemoryThatCameUpLastStillWins) {
    LookClass& later = *look->GetPage()->FindOrCreateItem(9000);
    later.values.AddToRanges(second.value(), 70000);
    for (LookClass* const memory : {look, &later}) {
        memory->SetType(LookType::Assertive);
        memory->FadeLevel(100000, 0);
        Pass(100ms);
    }
    // Moving a fader that is already up doesn't make it the last one, so the 70 of the later
    // memory still shows. An import that puts the looks back in must keep that order.
    look->FadeLevel(90000, 0);
    ASSERT_EQ(Level(2), 70);
    for (const Handle item : {profile->handle, look->handle}) {
        ASSERT_EQ(ImportShowFile(other, ImportMode::Merge, {item}), "");
        EXPECT_EQ(Level(2), 70) << "though the other one was moved since";
    }
}

TEST_F(ShowImportTest, AMemoryThatIsHalfUpLeavesItsLampsWhereTheyPoint) {
    PatchMovingLights(5);
    RowTableClass values = look->values;
    values.AddToRanges(Handle::Attribute(panId, 2).value(), 40000);
    look->SetValues(values);
    ASSERT_EQ(SaveShow(other), "");
    look->FadeLevel(50000, 0);
    Pass(0ms);
    ASSERT_EQ(Value(2, panId), 40000) << "the lamp was dark and went there at once";
    ASSERT_EQ(ImportShowFile(other, ImportMode::Merge, {look->handle}), "");
    Pass(0ms);
    // The lamp is lit by now. If the look were simply played again at half, the lamp would go only
    // part of the way to 40000.
    EXPECT_EQ(Value(2, panId), 40000);
}

TEST_F(ShowImportTest, PatchAndRoomsComeAsAWholeAndTheLightStays) {
    fixturePool->GetFixture(1)->name = "Our light";
    outputDevices->PatchOutput(1, {50, 1, 1});
    outputsEnabled = true;
    look->FadeLevel(100000, 0);
    list->Go(nullptr);
    Run("API.SetLevel('7','70%') KX.AttributeFade(8,80,4)");
    Pass(1s);
    fixturePool->GetFixture(7)->GetOptionRecordFor(fixturePool->GetFixture(7)->intensity->handle, true)->Park(0);
    const int fading = Level(8);
    // The parked level of fixture 7 belongs to the old patch and goes with it, but the 70 set by
    // hand and the running fade of fixture 8 go on.
    ASSERT_EQ(ImportShowFile(other, ImportMode::Merge, {patchImportGroup, roomImportGroup}), "");
    EXPECT_EQ(Level(7), 70);
    EXPECT_EQ(fixturePool->GetFixture(7)->optionRecords.size(), 0);
    EXPECT_GE(Level(8), fading);
    EXPECT_EQ(fixturePool->GetFixture(1)->name, "Their light");
    EXPECT_EQ(systemRooms->items.size(), 1);
    EXPECT_EQ(Level(1), 10);
    // Lamp 1 stands at 10 and lamp 2 at 40: 10% of 255 is 25 without its fraction, and 40% is 102.
    EXPECT_EQ(outputDevices->GetOutputValue(0), 25);
    EXPECT_EQ(outputDevices->GetOutputValue(1), 102);
}

/// Also where this show has the other one's pages already, or never gets them. The copies that it keeps of them for
/// each room are made anew.
TEST_F(ShowImportTest, EachSpacePlaysThePageThatItPlayed) {
    LookPageClass& foyer = *lookPagePool->CreateList("Foyer");
    // These are pages; second hides the attribute of that name in the test class.
    const Handle first = look->parentHandle, second = foyer.handle, empty = lookPagePool->CreateList("Empty")->handle;
    const Handle foyerLook = foyer.FindOrCreateItem(1000)->handle;
    systemRooms->items.resize(2);
    systemSpaceGroups->items = {{{{"1", first}, {"2", second}, {"3", empty}, {"4", Handle()}}, "Joined"}};
    MemoryControl::SyncRoomMemoryPages(true);
    ASSERT_NE(lookPagePool->FindListByName("Foyer_#1"), nullptr);
    ASSERT_EQ(SaveShow(other), "");

    NewShow();
    lookPagePool->CreateList("Guest");
    const Handle stage = lookPagePool->CreateList("Stage")->handle;
    ShowImportList list;
    ASSERT_EQ(BuildShowImportList(other, list), "");
    const QStringList texts(list.texts.begin(), list.texts.end());
    EXPECT_TRUE(texts.filter("_#").isEmpty());
    EXPECT_EQ(texts.filter("Memory 1").size(), 1) << "those of the copies go with them";

    ASSERT_EQ(ImportShowFile(other, ImportMode::Merge, {roomImportGroup, foyerLook}), "");
    std::vector<Handle> pages;
    for (const Space& space : systemSpaceGroups->items.at(0).spaces) pages.push_back(space.lookPage);
    // The first space gets the page Stage that is here, the second the imported Foyer. The page
    // Empty was not brought along and the fourth space had none, so both stay without a page.
    EXPECT_THAT(pages, ElementsAre(stage, lookPagePool->FindListByName("Foyer *")->handle, Handle(), Handle()));
}

TEST_F(ShowImportTest, ADamagedFileChangesNothing) {
    const QByteArray damaged = ReadShowFile(other).bytes.chopped(300);
    WriteWholeFile(other, damaged);
    const int lists = cueListPool->size();
    // The chosen parts are of three kinds, so a part that was taken over before the damage was
    // noticed would show in one of the checks below.
    EXPECT_NE(ImportShowFile(other, ImportMode::Merge, {Cue(1).handle, look->handle, patchImportGroup}), "");
    EXPECT_EQ(cueListPool->size(), lists);
    EXPECT_EQ(look->values.GetPayload(0)[0], 40000);
    EXPECT_EQ(ReadWholeFile(other), damaged);
}
