/*
 * Look pages group looks, and some of them belong to the system, among them a page of gels for
 * each entry of a fixed table. CreateGelPages fills these from the fixture library and can run
 * again at any time: pages and looks are found by their fixed handles and refreshed instead of
 * doubled. CollectPagesByMask picks and orders the pages to offer, and Read leaves system pages
 * out of the list of show objects.
 */
#include "playback/LookPageClass.h"

#include <bit>

#include "core/EngineState.h"
#include "library/LibraryFileClass.h"
#include "records/ShowSettings.h"

namespace {
constexpr struct {
    Handle handle;
    const char* name;
    std::initializer_list<const char*> makers;
} gelPages[] = {
    {Handle(0x09F00005), "Rosco", {"Roscolux", "Roscolene"}},
    {Handle(0x09F00001), "Gam", {"Gam"}},
    {Handle(0x09F00002), "Lee", {"Lee"}},
    {Handle(0x09F00006), "Apollo", {"Apollo"}},
};
constexpr std::uint32_t firstGelLook = 0x7EF00000;
constexpr std::uint8_t colourKind = 4;

/// A look for each gel of the makers; it keeps its handle and place whatever else the library holds.
void AddGelLooks(LookPageClass& page, std::initializer_list<const char*> makers) {
    for (const auto& [id, gel] : fixtureLibrary->colors) {
        const auto isMaker = [&](const char* maker) { return gel.maker.compare(maker, Qt::CaseInsensitive) == 0; };
        if (std::ranges::none_of(makers, isMaker)) continue;
        // The handle comes from the gel's id alone: the top byte is dropped and the rest counted
        // in thousands, so low bits of 12000 give 0x7EF0000C. The largest result is 0x7EF04189.
        const Handle handle(firstGelLook + (id & 0xFFFFFF) / 1000);
        LookClass* look = lookPool->Find(handle);
        // New looks go behind the present ones: on a page with three items the next gets 4000. A
        // look that exists already keeps its place, and only its label and swatch are set anew.
        if (look == nullptr) look = page.FindOrCreateItem((page.GetItemCount() + 1) * 1000, handle);
        // The maker's initial stands before the code: code 80 from Roscolux begins with "R80".
        look->label = gel.maker.left(1) + gel.code + " " + gel.name;
        look->swatch = gel.ToRgb();
    }
}
}  // namespace

bool IsSystemLookPage(Handle page) {
    return (page >= channelLookPage && page <= lastSceneLookPage) ||
           std::ranges::find(gelPages, page, [](const auto& gelPage) { return gelPage.handle; }) != std::end(gelPages);
}

LookPageClass* GetCurrentLookPage() {
    return showSettings == nullptr ? nullptr : PtrMapClass::Find(lookPagePool, showSettings->currentLookPage);
}

void LookPageClass::OnAllocate() {
    RunItemListClass::OnAllocate();
    // Assigning a fresh base part resets all page data to its defaults.
    static_cast<LookPageData&>(*this) = {};
}

QString LookPageClass::Read(ShowFileStream& stream, int version, ShowObjectList* list) {
    const QString error = Transfer(stream, version);
    if (list != nullptr && !IsSystemLookPage(handle)) {
        list->push_back({handle, handle, 0, ShowObjectInfoClass::Kind::Group, "Memory Page: " + name, name});
    }
    return error;
}

QString LookPageClass::Write(ShowFileStream& stream) { return Transfer(stream, recordVersion); }

// Reading and writing share this one sequence, so its order is the layout in the file.
QString LookPageClass::Transfer(ShowFileStream& stream, int version) {
    TransferBody(stream, version);
    stream(systemPage, parentPage, roomIndex, Zeros{120});
    return stream.ErrorFor("look page " + name);
}

std::vector<Handle> MapLookPageClass::CollectPagesByMask(std::uint8_t mask) const {
    constexpr unsigned specialKinds = 0x3E;
    std::vector<Handle> pages;
    ForEachInOrder([&](const LookPageClass& page) {
        const bool isForOperator = !page.systemPage && (shadowVisible || !page.parentPage);
        if ((isForOperator || page.alwaysListed) && (page.filter & mask) != 0) pages.push_back(page.handle);
    });
    // Pages with fewer of the bits 1 to 5 in their filter come first: a filter of 1 counts 0, one
    // of 4 counts 1 and one of 0x3F counts 5. The stable sort keeps the pages' own order among
    // equals.
    std::ranges::stable_sort(pages, {}, [&](Handle page) { return std::popcount(Find(page)->filter & specialKinds); });
    return pages;
}

void MapLookPageClass::CreateGelPages() {
    for (const auto& [handle, name, makers] : gelPages) {
        LookPageClass* page = Find(handle);
        if (page == nullptr) page = CreateList(name, handle);
        // Without a library the pages are still made, but get no looks.
        if (fixtureLibrary != nullptr) AddGelLooks(*page, makers);
        page->systemPage = true;
        // Needed because CollectPagesByMask would otherwise pass over a system page.
        page->alwaysListed = true;
        page->filter = colourKind;
        NextSequenceNumber(page->changeStamp);
    }
}
