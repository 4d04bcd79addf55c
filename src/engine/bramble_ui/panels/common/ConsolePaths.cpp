/*
 * Takes the first "sd*" folder by name under media as the USB stick.
 */
#include "bramble_ui/panels/common/ConsolePaths.h"

#include <QDir>

QString ConsolePaths::usbStickFolder() const {
    const QFileInfoList sticks = QDir(media).entryInfoList({"sd*"}, QDir::Dirs);
    return sticks.isEmpty() ? QString() : sticks.front().filePath();
}
