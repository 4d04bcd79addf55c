#include "bramble_ui/panels/common/ConsolePaths.h"

#include <QDir>
#include <QStorageInfo>

QString ConsolePaths::usbStickFolder() const {
    const QFileInfoList sticks = QDir(media).entryInfoList({"sd*"}, QDir::Dirs);
    if (!sticks.isEmpty()) return sticks.front().filePath();
    // A desktop mounts them under the user's name and their own.
    for (const QStorageInfo& volume : QStorageInfo::mountedVolumes()) {
        const QString root = volume.rootPath();
        if (root != memoryCard && (root.startsWith(media + "/") || root.startsWith("/run" + media + "/"))) return root;
    }
    return {};
}
