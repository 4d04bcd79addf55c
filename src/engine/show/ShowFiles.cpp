#include "show/ShowFiles.h"

#include "core/EngineLock.h"
#include "core/MessageLogClass.h"
#include "show/ShowFileClass.h"
#include "show/ShowSetup.h"

QString FolderOfPath(const QString& path) {
    const qsizetype cut = path.lastIndexOf('\\');
    return cut < 0 ? path : path.left(cut);
}

QString FileNameOfPath(const QString& path) {
    const qsizetype cut = path.lastIndexOf('\\');
    if (cut == 0) return {};
    return path.mid(cut + 1);
}

void CloseShow() {
    EngineGuard guard;
    if (openShow == nullptr) return;
    const QString name = FileNameOfPath(currentShowPath);
    PostToConsole("Show " + (name.isEmpty() ? currentShowPath : name) + " closed (" + FolderOfPath(currentShowPath) +
                  ")");
    ClearShowData();
}

void NewShow() {
    EngineGuard guard;
    CloseShow();
    openShow = std::make_unique<ShowFileClass>();
    engineInitSettings({}, {});
    PostToConsole("New show created");
}
