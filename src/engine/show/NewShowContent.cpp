/*
 * Puts the first content of a show into the global pools and notes the handles of its palette
 * pages in the settings. A new show gets everything, with names and numbers that depend on
 * productMode. A show read from a file gets only a page for a pool that has none.
 */
#include "show/NewShowContent.h"

#include "core/EngineState.h"
#include "library/RegionalSpelling.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "triggers/TimeEventClass.h"
#include "triggers/VariableClass.h"
#include "values/FixtureClass.h"

namespace {
Handle CreateLookPage(const QString& name, std::uint8_t filter = 0xFF) {
    LookPageClass* const page = lookPagePool->CreateList(name);
    page->filter = filter;
    return page->handle;
}

/// The operator's own pages; each bank of the button wings begins with one.
void CreateLookPages(ShowSettings& settings) {
    if (productMode) {
        CreateLookPage("Main Page");
    } else {
        for (const char* const name : {"Sub Page 1", "Sub Page 2", "Sub Page 3"}) CreateLookPage(name);
    }
    // This one page serves twice, as the page shown first and as the first palette list.
    settings.currentLookPage = CreateLookPage("Group", 0x01);
    settings.paletteLists[0] = {{2, 0, settings.currentLookPage}};
    settings.paletteLists[1] = {{3, 0, CreateLookPage("Position", 0x12)}};
    settings.paletteLists[2] = {{3, 0, CreateLookPage(ApplyRegionalSpelling("Color"), 0x04)}};
    settings.paletteLists[3] = {{3, 0, CreateLookPage(productMode ? "Shape" : "Other", 0x38)}};
}

/// The channels and the scenes that the console's faders play.
void CreateSystemLookPages() {
    constexpr int looksOnPage = 144;
    // The pages take consecutive handles from channelLookPage on, so the order of the names
    // decides which handle each gets: "Chan" the first, "Scene D" the first plus 4.
    Handle handle = channelLookPage;
    for (const char* const name : {"Chan", "Scene A", "Scene B", "Scene C", "Scene D"}) {
        LookPageClass& page = *lookPagePool->CreateList(name, handle);
        page.systemPage = true;
        for (int number = 1; number <= looksOnPage; ++number) {
            // Look 1 is created under 1000 and look 144 under 144000, which leaves 999 free
            // numbers between neighbours.
            LookClass& look = *page.FindOrCreateItem(number * 1000);
            look.label = QString("Chan %1").arg(number);
            look.SetType(LookType::Additive);
        }
        handle = Handle(handle.value() + 1);
    }
}

void CreateVariables(int count) {
    VariablePageClass& page = *variablePagePool->CreatePage("Variables");
    for (int number = 1; number <= count; ++number) page.CreateVariable()->name = QString("Variable %1").arg(number);
}
}  // namespace

void CreateNewShowContent(ShowSettings& settings) {
    CreateVariables(12);
    CreateLookPages(settings);
    CreateSystemLookPages();
    outputDevices->SetOutputCount(universeSize);
    // Outside productMode the fixtures are patched with an empty handle in place of a type.
    outputDevices->PatchFixtureRange("1/100", productMode ? defaultFixtureType : Handle(), 1, 1);
    if (productMode) {
        // The handles are fixed, and the first cue list has the same one in both modes.
        cueListPool->CreateList("Playlist 1", Handle(0x08000001));
        cueListPool->CreateList("Playlist 2", Handle(0x08000002));
    } else {
        cueListPool->CreateList("Main Cue List", Handle(0x08000001));
    }
    timeEventPagePool->CreatePage("Time Events");
}

void CreateMissingPages() {
    if (timeEventPagePool->orderedPages.empty()) timeEventPagePool->CreatePage("Time Events");
    // The pools are checked separately, and one page is enough: a show with fewer than 8 variables
    // isn't filled up.
    if (variablePagePool->orderedPages.empty()) CreateVariables(8);
}
