#include "show/ShowFiles.h"

#include <map>

#include "core/EngineLock.h"
#include "core/MessageLogClass.h"
#include "records/ShowFileStream.h"
#include "show/ShowRecords.h"

namespace {
constexpr struct {
    Handle handle;
    const char* text;
} importGroups[] = {
    {profileImportGroup, "Custom Profiles"},
    {patchImportGroup, "Light Settings and Patch"},
    {stationImportGroup, "Network Sliders Buttons"},
    {roomImportGroup, "All System Rooms"},
};

/// Lists, pages and the group of profiles are offered only with something in them.
bool IsDroppedWhenEmpty(Handle group) {
    return group == profileImportGroup || group.kind() == HandleKind::CueList || group.kind() == HandleKind::LookPage;
}
}  // namespace

QString BuildShowImportList(const QString& path, ShowImportList& list) {
    const ShowFileContents file = ReadShowFile(path);
    {
        EngineGuard guard;
        if (consoleMessageLog != nullptr) consoleMessageLog->Clear();  // as with every show that is looked into
    }
    ShowObjectList objects;
    const QString error = showFileRead(path, file, ShowReadMode::Scan, &objects);
    list.known = FindKnownLooks(objects);
    for (const auto& [handle, text] : importGroups) {
        objects.push_back({handle, handle, 0, ShowObjectInfoClass::Kind::Group, text, text});
    }
    // A group stands before its items, which are in the order of their numbers.
    std::map<std::pair<Handle, unsigned>, const ShowObjectInfoClass*> rows;
    for (const ShowObjectInfoClass& object : objects) {
        rows[{object.parent, static_cast<unsigned>(object.order)}] = &object;
    }
    Handle group;
    for (auto row = rows.begin(); row != rows.end(); ++row) {
        const ShowObjectInfoClass& object = *row->second;
        const auto next = std::next(row);
        const bool isEmpty = next == rows.end() || next->second->parent != object.parent;
        const bool isGroup = object.kind == ShowObjectInfoClass::Kind::Group;
        if (isGroup) group = object.handle;
        if (isGroup && IsDroppedWhenEmpty(object.parent) && isEmpty) continue;
        if (object.parent != group) continue;  // memories of a page that the program keeps for a room
        list.handles.push_back(object.handle);
        list.texts.push_back(QChar(static_cast<char16_t>(object.kind)) + object.description);
    }
    return error;
}
