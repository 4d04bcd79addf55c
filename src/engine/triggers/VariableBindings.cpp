// What the entries of a variable page's patch text bind it to.

#include "core/NumberText.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "triggers/QzmLinkClass.h"
#include "triggers/VariableClass.h"
#include "triggers/midi/MidiInputClass.h"

namespace {
/// The number of an entry such as "B12" that begins with these letters.
std::optional<int> NumberBehind(const char* letters, const QString& entry) {
    const auto length = static_cast<qsizetype>(qstrlen(letters));
    // A digit must follow at once, so "Backdrop" is no device and can still be taken for a name.
    if (!entry.startsWith(letters) || entry.size() == length || !entry[length].isDigit()) return {};
    return LeadingInteger(entry.sliced(length));
}

/// The number is the handle of a list, or its place from 1.
void BindByNumber(std::vector<Handle>& bound, const auto& pool, int number) {
    const Handle handle(static_cast<std::uint32_t>(number));
    // A number that carries the pool's kind is a handle already; any other counts as a place, so 3
    // looks up index 2.
    const Handle list = handle.kind() == pool.kind() ? handle : pool.GetListHandleByIndex(number - 1);
    if (list) bound.push_back(list);
}

// The order of the tests decides: device and channel numbers come before names, and names before
// "LP" and "QL" numbers, so a look page that is named "LP3" is found by its name.
void Bind(VariablePageClass& page, const QString& entry) {
    constexpr qsizetype ioAddressAt = 4;
    if (const auto device = NumberBehind(entry.startsWith('V') ? "V" : "B", entry)) {
        // An entry such as "B300" ends here and is not tried as a name.
        if (*device < 1 || *device > 255) return;
        qzmLink.BindDevicePage(static_cast<std::uint8_t>(*device), page.handle);
        page.bound.qzmDevices.push_back(static_cast<std::uint8_t>(*device));
    } else if (const auto channel = NumberBehind("M", entry)) {
        // Channels count from 1 in the text and from 0 here: "M1" gives 0.
        midiInput.BindChannelPage(*channel - 1, page.handle);
    } else if (entry.startsWith("O22") && entry.size() > ioAddressAt) {
        // The address begins after "O22" and one more character, whatever that is.
        variablePagePool->newIoBindings->push_back({entry.sliced(ioAddressAt), page.handle});
    } else if (LookPageClass* const lookPage = lookPagePool->FindListByName(entry)) {
        lookPage->variablePage = page.handle;
        page.bound.lookPages.push_back(lookPage->handle);
    } else if (const CueListClass* const cueList = cueListPool->FindListByName(entry)) {
        page.bound.cueLists.push_back(cueList->handle);
    } else if (const auto lookPageNumber = NumberBehind("LP", entry)) {
        BindByNumber(page.bound.lookPages, *lookPagePool, *lookPageNumber);
    } else if (const auto cueListNumber = NumberBehind("QL", entry)) {
        BindByNumber(page.bound.cueLists, *cueListPool, *cueListNumber);
    }
}
}  // namespace

// Bind only adds, so what earlier bindings left is cleared first.
void MapVariablePageClass::RebuildBindings() {
    qzmLink.ClearBindings();
    midiInput.ClearBindings();
    // This must come before the pages, for Bind writes into the list without asking whether there
    // is one.
    newIoBindings.emplace();
    lookPagePool->ForEach([](LookPageClass& page) { page.variablePage = {}; });
    ForEach([](VariablePageClass& page) {
        page.bound = {};
        for (const QString& entry : page.patchText.split(',', Qt::SkipEmptyParts)) Bind(page, entry);
        page.SendQzmValues();
    });
}
