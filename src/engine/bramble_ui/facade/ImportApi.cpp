/*
 * Lists the parts that a show file offers and merges the chosen ones into the open show. The
 * handles that contentsOf puts in its entries are what importShowItems takes back. After a merge,
 * the ties, masters, room pages, routing and active attributes are brought up to date before the
 * two announcements go out, so listeners meet a settled show.
 */
#include "bramble_ui/facade/ImportApi.h"

#include <algorithm>
#include <array>

#include "bramble_ui/facade/EngineAccess.h"
#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/facade/OutputApi.h"
#include "bramble_ui/facade/RoomApi.h"
#include "bramble_ui/facade/SelectionApi.h"
#include "bramble_ui/facade/TiedPlaces.h"
#include "show/ShowFiles.h"

ImportApi::Contents ImportApi::contentsOf(const QString& path) {
    static constexpr std::array wholes{patchImportGroup, stationImportGroup, roomImportGroup};
    ShowImportList list;
    Contents contents{{}, BuildShowImportList(path, list)};
    if (!contents.error.isEmpty()) return contents;
    // Handles run parallel to the texts. The first character's code is the level: a text of code 2
    // and "Wash" becomes level 2, "Wash".
    for (std::size_t index = 0; const QString& text : list.texts) {
        const Handle handle = list.handles[index++];
        const bool isWhole = std::ranges::count(wholes, handle) > 0;
        contents.entries.push_back(
            {text.mid(1), handle.value(), text[0].unicode(), isWhole || list.known.contains(handle)});
    }
    return contents;
}

QString ImportApi::importShowItems(const QString& path, const std::vector<quint32>& handles) {
    std::vector<Handle> pages;
    // Taken before the merge, so that it tells which pages were mastered before the import.
    const std::set<int> mastered = RoomApi::masteredPages();
    const std::vector<Handle> chosen(handles.begin(), handles.end());
    const QString error = ImportShowFile(path, ImportMode::Merge, chosen, &pages);
    if (!error.isEmpty()) return error;
    if (std::ranges::count(chosen, stationImportGroup) > 0) tieImportedStations(pages);
    RoomApi::raiseUnmasteredPages(mastered);
    MemoryApi::syncRoomMemoryPages(true);
    OutputApi::rebuildOutputRouting();
    SelectionApi::determineActiveAttributes();
    const EngineAccess engine;
    engine.announce(&FacadeCore::memoryPagesChanged);
    engine.announce(&FacadeCore::showFileOpened);
    return {};
}
