/*
 * Checks what a new show contains before anybody has touched it, once with the product's settings
 * and once with the engine's own. The global flags decide between the two, so they are set before
 * NewShow. What both have in common is checked by one shared function, and each test adds the
 * pages, cue lists and fixture type that differ. CloseShow ends each test.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "Support.h"
#include "core/EngineState.h"
#include "library/LibraryFileClass.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "show/NewShowContent.h"
#include "show/ShowFileClass.h"
#include "show/ShowFiles.h"
#include "triggers/TimeEventClass.h"
#include "triggers/VariableClass.h"

namespace {
using testing::ElementsAre;
using testing::StartsWith;

// Keeps the order of the handles. Each handle must be in the pool, for the result of Find is used
// unchecked.
template <class Pool>
QStringList Names(const Pool& pool, const std::vector<Handle>& handles) {
    QStringList names;
    for (const Handle handle : handles) names += pool.Find(handle)->name;
    return names;
}

/// What is the same in every new show.
void CheckCommonContent() {
    EXPECT_EQ(Names(*variablePagePool, variablePagePool->orderedPages), QStringList{"Variables"});
    EXPECT_EQ(variablePool->size(), 12);
    EXPECT_EQ(variablePool->Find(Handle(0x0B00000C))->name, "Variable 12");
    EXPECT_EQ(Names(*timeEventPagePool, timeEventPagePool->orderedPages), QStringList{"Time Events"});
    EXPECT_EQ(fixturePool->fixtures().size(), 100U);
    ASSERT_EQ(outputDevices->GetOutputCount(), 512);
    // Entries count from 0, so entry 99 is output 100, fed by fixture 100.
    EXPECT_EQ(outputDevices->GetOutputEntry(99)->source, (FixtureChannel{100, 1, 1}));
    // Five pages of 144 looks, and one look for each gel of the library.
    EXPECT_EQ(lookPool->size(), 5 * 144 + std::ssize(fixtureLibrary->gels));
    // Item numbers count in thousandths, so 144000 is item 144, the last of its page.
    const LookClass& look = *lookPagePool->Find(Handle(0x09000005))->FindItemByNumber(144000);
    EXPECT_EQ(look.label, "Chan 144");
    EXPECT_EQ(look.GetType(), LookType::Additive);
    const ShowSettings& settings = openShow->settings;
    EXPECT_EQ(lookPagePool->Find(settings.currentLookPage)->name, "Group");
    EXPECT_EQ(settings.paletteLists[0].at(0).lookPage, settings.currentLookPage);
}
}  // namespace

TEST(NewShow, OfTheProduct) {
    productMode = britishSpelling = true;
    NewShow();
    CheckCommonContent();
    EXPECT_THAT(Names(*lookPagePool, lookPagePool->orderedLists),
                ElementsAre("Main Page", "Group", "Position", "Colour", "Shape", "Chan", "Scene A", "Scene B",
                            "Scene C", "Scene D", "Rosco", "Gam", "Lee", "Apollo"));
    EXPECT_THAT(Names(*cueListPool, cueListPool->orderedLists), ElementsAre("Playlist 1", "Playlist 2"));
    const FixtureClass& first = *fixturePool->GetFixture(1);
    EXPECT_EQ(first.libraryType, defaultFixtureType);
    ASSERT_NE(first.boundType, nullptr);
    EXPECT_EQ(first.boundType->model, "Dimmer");
    CloseShow();
    EXPECT_EQ(cueListPool, nullptr);
    // The flags are global and would otherwise change the shows of later tests in the same
    // process.
    productMode = britishSpelling = false;
}

TEST(NewShow, OfTheEngineAlone) {
    NewShow();
    CheckCommonContent();
    const QStringList pages = Names(*lookPagePool, lookPagePool->orderedLists);
    // Only the leading pages are compared. Without britishSpelling the page is called Color.
    EXPECT_THAT(pages.first(7),
                ElementsAre("Sub Page 1", "Sub Page 2", "Sub Page 3", "Group", "Position", "Color", "Other"));
    EXPECT_THAT(Names(*cueListPool, cueListPool->orderedLists), ElementsAre("Main Cue List"));
    // Without the product a fixture starts with no library type, which is the empty handle.
    EXPECT_EQ(fixturePool->GetFixture(1)->libraryType, Handle());
    CloseShow();
}
