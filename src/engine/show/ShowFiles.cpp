#include "show/ShowFiles.h"

#include <QFileInfo>
#include <map>

#include "core/EngineLock.h"
#include "core/EngineState.h"
#include "core/LogFileClass.h"
#include "core/MessageLogClass.h"
#include "library/LibraryChoice.h"
#include "library/LibraryFileClass.h"
#include "show/FileWorkerClass.h"
#include "show/ShowFileClass.h"
#include "show/ShowFileNames.h"
#include "show/ShowRecords.h"
#include "show/ShowSetup.h"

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

void PostOpened(const QString& name) {
    const auto [major, minor, build] = openShow->fileVersion;
    PostToConsole("Show " + name + " opened (" + FolderOfPath(currentShowPath) + ")");
    PostToConsole(QString("Show File Version %1.%2.%3").arg(major).arg(minor % 1000).arg(build));
    if (!productMode) {
        const auto [engineMajor, engineMinor, engineBuild] = engineVersion;
        PostToConsole(QString("Running Engine Version %1.%2.%3").arg(engineMajor).arg(engineMinor).arg(engineBuild));
    }
    const auto [libraryMajor, libraryMinor, libraryBuild] = fixtureLibrary->version;
    const QString date = QDateTime::fromSecsSinceEpoch(fixtureLibrary->date).toString("MMMM d yyyy H:mm");
    PostToConsole(QString("Fixture Library Version %1.%2.%3 Date %4")
                      .arg(libraryMajor)
                      .arg(libraryMinor)
                      .arg(libraryBuild)
                      .arg(date));
}

void EndShow() {
    if (openShow == nullptr) return;
    const QString name = FileNameOfPath(currentShowPath);
    PostToConsole("Show " + name + " closed (" + FolderOfPath(currentShowPath) + ")");
    if (const QString checkpoint = openShow->checkpoint; !checkpoint.isEmpty()) {
        fileWorker.Start([checkpoint] { QFile::remove(checkpoint); });
    }
    ClearShowData();
}
}  // namespace

void CloseShow() {
    {
        EngineGuard guard;
        EndShow();
    }
    fileWorker.Finish();
}

void NewShow() {
    const QByteArray library = FindFixtureLibrary({});
    EngineGuard guard;
    EndShow();
    openShow = std::make_unique<ShowFileClass>();
    openShow->CreateContent();
    engineInitSettings(library, {});
    PostToConsole("New show created");
}

QString OpenShow(const QString& path) {
    const ShowFileContents file = ReadShowFile(path);
    const QByteArray library = FindFixtureLibrary(QFileInfo(path).path());
    EngineGuard guard;
    EndShow();
    openShow = std::make_unique<ShowFileClass>();
    const QString error = showFileRead(path, file, ShowReadMode::Full);
    if (!error.isEmpty()) {
        engineLog.Write(error, LogCode::Software);
        currentShowPath.clear();  // no save may replace the damaged file by what could be read of it
        return error;
    }
    openShow->earlierSaveTime = std::exchange(openShow->settings.lastSaveTime, FileModifiedTime(path));
    const qsizetype nameAt = path.lastIndexOf('/') > 0 ? path.lastIndexOf('/') + 1 : 0;
    engineInitSettings(library, path);
    PostOpened(path.mid(nameAt));
    return {};
}

QString CheckShowFile(const QString& path) {
    ShowObjectList objects;
    return showFileRead(path, ReadShowFile(path), ShowReadMode::Scan, &objects);
}

QString BuildShowImportList(const QString& path, ShowImportList& list) {
    const ShowFileContents file = ReadShowFile(path);
    {
        EngineGuard guard;
        if (consoleMessageLog != nullptr) consoleMessageLog->Clear();  // as with every show that is looked into
    }
    ShowObjectList objects;
    const QString error = showFileRead(path, file, ShowReadMode::Scan, &objects);
    for (const auto& [handle, text] : importGroups) {
        objects.push_back({handle, handle, 0, ShowObjectInfoClass::Kind::Group, text, text});
    }
    // A group stands before its items, which are in the order of their numbers.
    std::map<std::pair<Handle, unsigned>, const ShowObjectInfoClass*> rows;
    for (const ShowObjectInfoClass& object : objects) {
        rows[{object.parent, static_cast<unsigned>(object.order)}] = &object;
    }
    for (auto row = rows.begin(); row != rows.end(); ++row) {
        const ShowObjectInfoClass& object = *row->second;
        const auto next = std::next(row);
        const bool isEmpty = next == rows.end() || next->second->parent != object.parent;
        if (object.kind == ShowObjectInfoClass::Kind::Group && IsDroppedWhenEmpty(object.parent) && isEmpty) continue;
        list.handles.push_back(object.handle);
        list.texts.push_back(QChar(static_cast<char16_t>(object.kind)) + object.description);
    }
    return error;
}
